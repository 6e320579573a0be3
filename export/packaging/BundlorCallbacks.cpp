// The five objects that the host's packaging component calls. Each forwards to one list of ZelBundlorManager.
#include "app/CoreServices.h"
#include "app/Entry.h"
#include "app/PackagingHandlers.h"
#include "app/subsystems/Export.h"
#include "host/rx/DynamicLinker.h"
#include "siblings/packaging/PackagingUi.h"

namespace {

// UiRegistration connects to the dialogs only while this module is loaded.
constexpr const wchar_t* kManagedModule = L"xomgd.dll";

// Returns a copy, since a handler may leave its list while it is called.
template <class Handler>
XoArray<Handler*> handlers() {
    const ZelCoreServices* const services = zelCoreServices();
    const ZelBundlorManager* const manager = services ? services->bundlorManager() : nullptr;
    // An empty list makes forward return its initial result, so a call that comes without a
    // manager ends like one without handlers.
    if (!manager)
        return {};
    // std::tie builds a tuple of references to the five lists, and std::get picks the one whose
    // type matches Handler. The element types must therefore all differ, and a new kind of handler
    // needs its list added here, or the code doesn't compile.
    return std::get<const XoArray<Handler*>&>(std::tie(manager->mainDialogCallbacks, manager->setupDialogCallbacks,
                                                       manager->addFileHandlers, manager->databaseHandlers,
                                                       manager->creationHandlers));
}

// Calls every handler. The last result that is no failure wins over the initial one.
template <class Handler, class... Parameters, class... Arguments>
HRESULT forward(HRESULT result, HRESULT (Handler::*operation)(Parameters...), Arguments&... arguments) {
    // A failure doesn't stop the loop. Starting from E_FAIL, the results S_OK, E_FAIL and S_FALSE
    // give S_FALSE, and if all handlers fail the result stays E_FAIL. The arguments are passed on
    // as the caller's own variables, so what a handler writes to a reference parameter is seen by
    // the next handler and by the host.
    for (Handler* const handler : handlers<Handler>())
        if (const HRESULT own = (handler->*operation)(arguments...); own >= 0)
            result = own;
    return result;
}

// Calls every handler. Returns S_OK if one of them did, else S_FALSE.
HRESULT askForFormat(uint32_t& format) {
    // forward would not do here, because an S_FALSE from a later handler would hide the S_OK of an
    // earlier one. All handlers get the same variable, so the last one that writes to it decides
    // the format.
    HRESULT result = S_FALSE;
    for (ZelBundlorSetupDlgCallback* const handler : handlers<ZelBundlorSetupDlgCallback>())
        if (handler->chosenFormat(format) == S_OK)
            result = S_OK;
    return result;
}

// Starting from E_FAIL, these methods report a failure unless at least one handler succeeds. A
// handler that has nothing to do for an event must therefore still return a success code to count.
class CTransmittalUIMainDlgCallback : public XoComObject<ITransmittalUIMainDlgCallback> {
    using Handler = ZelBundlorMainDlgCallback;

public:
    HRESULT dialogOpened() override { return forward(E_FAIL, &Handler::dialogOpened); }
    HRESULT dialogAccepted() override { return forward(E_FAIL, &Handler::dialogAccepted); }
    HRESULT dialogCancelled() override { return forward(E_FAIL, &Handler::dialogCancelled); }
    HRESULT fileIncluded(const wchar_t* path) override { return forward(E_FAIL, &Handler::fileIncluded, path); }
    HRESULT fileExcluded(const wchar_t* path) override { return forward(E_FAIL, &Handler::fileExcluded, path); }
    // Starts from S_FALSE, so that a missing or failing handler gives a success code and not an
    // error.
    HRESULT vetoesClosing() override { return forward(S_FALSE, &Handler::vetoesClosing); }
    HRESULT setupCreated(IPackagingSetup* setup) override { return forward(E_FAIL, &Handler::setupCreated, setup); }
    HRESULT setupRenamed(IPackagingSetup* setup) override { return forward(E_FAIL, &Handler::setupRenamed, setup); }
    HRESULT setupCopied(IPackagingSetup* source, IPackagingSetup* copy) override {
        return forward(E_FAIL, &Handler::setupCopied, source, copy);
    }
    HRESULT setupSelected(IPackagingMainDialog* dialog, IPackagingSetup* setup) override {
        return forward(E_FAIL, &Handler::setupSelected, dialog, setup);
    }
    HRESULT setupChanged(IPackagingSetup* setup) override { return forward(E_FAIL, &Handler::setupChanged, setup); }
    HRESULT setupDeleted(IPackagingSetup* setup) override { return forward(E_FAIL, &Handler::setupDeleted, setup); }
    HRESULT setupsOpened() override { return forward(E_FAIL, &Handler::setupsOpened); }
    HRESULT setupsClosed() override { return forward(E_FAIL, &Handler::setupsClosed); }
    HRESULT notesChanged(const wchar_t* notes) override { return forward(E_FAIL, &Handler::notesChanged, notes); }
    HRESULT reportRequested() override { return forward(E_FAIL, &Handler::reportRequested); }
    HRESULT helpRequested() override { return forward(E_FAIL, &Handler::helpRequested); }
};

// Most methods here start from E_NOTIMPL, which tells the dialog that nobody handled the event.
// The exceptions are the question for the format, which has its own loop, and the request for
// help.
class CTransmittalUISetupDlgCallback : public XoComObject<ITransmittalUISetupDlgCallback> {
    using Handler = ZelBundlorSetupDlgCallback;

public:
    // The handlers get the dialog's list itself one after another, so entries that one of them
    // adds are there for the next.
    HRESULT dialogOpened(CWnd* dialog, IPackagingSetup* setup, IPackagingMainDialog* owner,
                         CComboBox* formatList) override {
        return forward(E_NOTIMPL, &Handler::dialogOpened, dialog, setup, owner, formatList);
    }
    HRESULT dialogAccepted() override { return forward(E_NOTIMPL, &Handler::dialogAccepted); }
    HRESULT dialogCancelled() override { return forward(E_NOTIMPL, &Handler::dialogCancelled); }
    HRESULT packageTypeChanged() override { return forward(E_NOTIMPL, &Handler::packageTypeChanged); }
    HRESULT folderChanged() override { return forward(E_NOTIMPL, &Handler::folderChanged); }
    HRESULT formatSelected() override { return forward(E_NOTIMPL, &Handler::formatSelected); }
    HRESULT chosenFormat(uint32_t& format) override { return askForFormat(format); }
    HRESULT helpRequested() override { return forward(E_FAIL, &Handler::helpRequested); }
};

class CTransmittalAddFileNotificationHandler : public XoComObject<ITransmittalAddFileNotificationHandler> {
    using Handler = ZelBundlorAddFileNotificationHandler;

public:
    HRESULT fileFound(const wchar_t* path) override { return forward(E_FAIL, &Handler::fileFound, path); }
    HRESULT fileAdded(const wchar_t* path) override { return forward(E_FAIL, &Handler::fileAdded, path); }
    HRESULT fileMissing(const wchar_t* path) override { return forward(E_FAIL, &Handler::fileMissing, path); }
};

// isChanged is shared by the handlers of a drawing: a handler finds the value that the one before
// it left, and its own assignment replaces that value.
class CTransmittalDatabaseNotificationHandler : public XoComObject<ITransmittalDatabaseNotificationHandler> {
    using Handler = ZelBundlorDatabaseNotificationHandler;

public:
    HRESULT beginDrawing(IUnknown* drawing, const wchar_t* source, const wchar_t* target, int32_t& isChanged) override {
        return forward(E_FAIL, &Handler::beginDrawing, drawing, source, target, isChanged);
    }
    HRESULT endDrawing() override { return forward(E_FAIL, &Handler::endDrawing); }
    HRESULT convertDrawing(IUnknown* drawing, const wchar_t* source, const wchar_t* target,
                           int32_t& isChanged) override {
        return forward(E_FAIL, &Handler::convertDrawing, drawing, source, target, isChanged);
    }
};

// The package pointer is handed through without being looked at.
class CTransmittalCreationNotification : public XoComObject<ITransmittalCreationNotification> {
    using Handler = ZelBundlorCreationNotificationHandler;

public:
    HRESULT beginCreation(void* package) override { return forward(E_FAIL, &Handler::beginCreation, package); }
    HRESULT endCreation(void* package) override { return forward(E_FAIL, &Handler::endCreation, package); }
};

// The callbacks of a part exist exactly while that part is registered.
class EngineRegistration {
public:
    // m_files is the sign that this part is registered, so a repeated call returns before it
    // connects. If the engine can't be created nothing changes, and a later call tries again.
    void add() {
        if (m_files || !connect())
            return;
        const XoComPtr<IUnknown> files = new CTransmittalAddFileNotificationHandler;
        const XoComPtr<IUnknown> databases = new CTransmittalDatabaseNotificationHandler;
        if (m_engine->addFileHandler(files.get()) >= 0 && m_engine->addDatabaseHandler(databases.get()) >= 0) {
            m_files = files;
            m_databases = databases;
        }
    }
    // If the engine refuses a removal, the callbacks are kept, since it may still call them. The
    // engine itself is let go in either case, also when nothing was registered.
    void remove() {
        if (m_files && m_engine && m_engine->removeFileHandler(m_files.get()) >= 0 &&
            m_engine->removeDatabaseHandler(m_databases.get()) >= 0) {
            m_files.reset();
            m_databases.reset();
        }
        m_engine.reset();
    }

private:
    // The component is created once and then reused until remove resets the pointer.
    bool connect() {
        return m_engine || CoCreateInstance(XoIds::kPackagingEngineClass, kXoAnyServer, IPackagingEngine::kIid,
                                            m_engine.receive()) >= 0;
    }

    XoComPtr<IPackagingEngine> m_engine;
    XoComPtr<IUnknown> m_files, m_databases;
};

// Registers the three dialog and creation callbacks as one unit, with m_setupDialog as the sign
// that they exist.
class UiRegistration {
public:
    void add() {
        // The module is tested before connect, so the dialog component isn't created in a session
        // that has not loaded it. The call then has no effect and can be repeated later.
        if (m_setupDialog || !xorxAppIsLoaded(kManagedModule) || !connect())
            return;
        m_setupDialog = new CTransmittalUISetupDlgCallback;
        m_mainDialog = new CTransmittalUIMainDlgCallback;
        m_creation = new CTransmittalCreationNotification;
        if (!setAll(true))
            releaseCallbacks();
    }
    void remove() {
        if (m_setupDialog && m_ui && setAll(false))
            releaseCallbacks();
        m_ui.reset();
    }

private:
    bool connect() {
        return m_ui ||
               CoCreateInstance(XoIds::kPackagingUiClass, kXoAnyServer, IPackagingUi::kIid, m_ui.receive()) >= 0;
    }
    // Switches the callbacks on or off in a fixed order and stops at the first refusal. The result
    // is true if all three calls succeed.
    bool setAll(bool isOn) {
        return m_ui->setSetupDialogCallback(m_setupDialog.get(), isOn) >= 0 &&
               m_ui->setMainDialogCallback(m_mainDialog.get(), isOn) >= 0 &&
               m_ui->setCreationHandler(m_creation.get(), isOn) >= 0;
    }
    // All three go together, because add looks at m_setupDialog alone to decide whether there is
    // work to do.
    void releaseCallbacks() { m_setupDialog.reset(), m_mainDialog.reset(), m_creation.reset(); }

    XoComPtr<IPackagingUi> m_ui;
    XoComPtr<IUnknown> m_setupDialog, m_mainDialog, m_creation;
};

EngineRegistration engineRegistration;
UiRegistration uiRegistration;

}  // namespace

// The two parts don't depend on each other: if the engine is missing, the dialogs are still
// registered. Calling this again leaves a registered part as it is and retries the other, for
// example once the managed module has been loaded.
void registerBundlorHandlers() {
    engineRegistration.add();
    uiRegistration.add();
}

// Also lets go of both components, so a later registration connects anew.
void unregisterBundlorHandlers() {
    engineRegistration.remove();
    uiRegistration.remove();
}
