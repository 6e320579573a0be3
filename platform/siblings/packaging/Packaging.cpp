/*
 * Plays the part of the packaging component towards its clients. Clients register through the COM
 * classes for the engine and the user interface, which put them into lists in one shared state.
 * The functions of XoPackaging then create, copy, edit and select setups, or make a package, and
 * notify those lists at each stage. The setup in use can be queried only while a package is being
 * made.
 */
#include "siblings/packaging/Packaging.h"

#include <map>

#include "host/db/Database.h"
#include "host/db/xref/ExternalReferences.h"
#include "host/rx/LibraryRange.h"
#include "siblings/packaging/PackagingCallbacks.h"
#include "siblings/packaging/PackagingUi.h"
#include "system/text/Text.h"
#include "system/windows/Controls.h"

using Volo::ErrorStatus;

namespace {

// Links each format to the version used for saving and to its name in the setup dialog.
constexpr struct {
    uint32_t format;
    int version;
    const wchar_t* name;
} kFormats[] = {
    {XoPackagingFormat::k2018, 33, L"2018 drawing format"}, {XoPackagingFormat::k2013, 31, L"2013 drawing format"},
    {XoPackagingFormat::k2010, 29, L"2010 drawing format"}, {XoPackagingFormat::k2007, 27, L"2007 drawing format"},
    {XoPackagingFormat::k2004, 25, L"2004 drawing format"}, {XoPackagingFormat::k2000, 23, L"2000 drawing format"},
};

template <class Interface>
class Clients {
public:
    // Returns E_NOINTERFACE if the client lacks the interface of this list, and E_FAIL if a client
    // to be removed is not in it.
    HRESULT set(IUnknown* client, bool isOn) {
        const XoComPtr<Interface> typed = XoComPtr<IUnknown>(client).query<Interface>();
        if (!typed)
            return E_NOINTERFACE;
        if (!isOn)
            return m_clients.remove(typed) ? S_OK : E_FAIL;
        m_clients.append(typed);
        return S_OK;
    }
    // Returns false if a client failed.
    template <class Call>
    bool notify(Call call) const {
        // The loop runs over a copy of the list, so a client may register or remove handlers
        // during its call. The call stands before the &&, so the remaining clients are still
        // notified after a failure. Success codes other than S_OK also count as fine.
        bool isFine = true;
        for (const XoComPtr<Interface>& client : XoArray<XoComPtr<Interface>>(m_clients))
            isFine = call(*client.get()) >= 0 && isFine;
        return isFine;
    }
    size_t removeThoseOf(const XoRxLibraryRange& library) { return library.eraseFrom(m_clients); }

private:
    XoArray<XoComPtr<Interface>> m_clients;
};

// All objects of the component share this.
struct State {
    Clients<ITransmittalUIMainDlgCallback> mainDialog;
    Clients<ITransmittalUISetupDlgCallback> setupDialog;
    Clients<ITransmittalAddFileNotificationHandler> files;
    Clients<ITransmittalDatabaseNotificationHandler> databases;
    Clients<ITransmittalCreationNotification> creation;
    // Names that differ only in case denote the same setup.
    std::map<std::wstring, XoPackaging::Setup, XoLessNoCase> setups;
    XoPackaging::Setup current;  // null unless a package is being made
} state;

// Removes the library's clients from all five lists and returns how many there were.
const XoRxLeftoverCheck kForgetsClients(L"a packaging handler", [](const XoRxLibraryRange& library) {
    return state.mainDialog.removeThoseOf(library) + state.setupDialog.removeThoseOf(library) +
           state.files.removeThoseOf(library) + state.databases.removeThoseOf(library) +
           state.creation.removeThoseOf(library);
});

class SetupObject : public XoComObject<IPackagingSetup> {
public:
    explicit SetupObject(const wchar_t* name) : m_name(name) {}

    HRESULT name(std::wstring& name) override { return name = m_name, S_OK; }
    HRESULT fileFormat(uint32_t& format) override { return format = m_format, S_OK; }
    HRESULT setFileFormat(uint32_t format) override { return m_format = format, S_OK; }
    HRESULT setProperty(const wchar_t* name, const XoVariant& value) override {
        m_properties[name] = value;
        return S_OK;
    }
    HRESULT getProperty(const wchar_t* name, XoVariant& value) override {
        const auto found = m_properties.find(name);
        // A missing property leaves the caller's value unchanged. Unlike setup names, property
        // names are case-sensitive.
        if (found == m_properties.end())
            return E_FAIL;
        value = found->second;
        return S_OK;
    }

private:
    std::wstring m_name;
    uint32_t m_format = XoPackagingFormat::k2018;
    std::map<std::wstring, XoVariant> m_properties;
};

// One object serves as both the list and its collection, and works directly on the shared setups.
class SetupList : public XoComObject<IPackagingSetupList, IPackagingSetups> {
public:
    HRESULT setups(XoComPtr<IPackagingSetups>& setups) override { return setups = this, S_OK; }
    HRESULT remove(const wchar_t* name) override { return state.setups.erase(name) > 0 ? S_OK : E_FAIL; }
};

// Stands in for the dialog while a setup is being selected. A client asks it for the information
// interface, which is the same object, and may change the flag that selectSetup reads afterwards.
class MainDialog : public XoComObject<IPackagingMainDialog, IPackagingInformation> {
public:
    HRESULT information(XoComPtr<IPackagingInformation>& information) override { return information = this, S_OK; }
    HRESULT setIncludesModuleFiles(bool on) override { return includesModuleFiles = on, S_OK; }

    bool includesModuleFiles = true;
};

// Hands a database to clients without owning it, so it is usable only as long as that database
// exists.
class PackagedDatabase : public XoComObject<IPackagedDatabase> {
public:
    explicit PackagedDatabase(XoDbDatabase& database) : m_database(database) {}
    HRESULT database(XoDbDatabase*& database) override { return database = &m_database, S_OK; }

private:
    XoDbDatabase& m_database;
};

// Holds no data of its own. Handlers added through one engine can therefore be removed through
// another.
class Engine : public XoComObject<IPackagingEngine> {
public:
    HRESULT addFileHandler(IUnknown* handler) override { return state.files.set(handler, true); }
    HRESULT removeFileHandler(IUnknown* handler) override { return state.files.set(handler, false); }
    HRESULT addDatabaseHandler(IUnknown* handler) override { return state.databases.set(handler, true); }
    HRESULT removeDatabaseHandler(IUnknown* handler) override { return state.databases.set(handler, false); }
};

class Ui : public XoComObject<IPackagingUi> {
public:
    HRESULT setSetupDialogCallback(IUnknown* callback, bool isOn) override {
        return state.setupDialog.set(callback, isOn);
    }
    HRESULT setMainDialogCallback(IUnknown* callback, bool isOn) override {
        return state.mainDialog.set(callback, isOn);
    }
    HRESULT setCreationHandler(IUnknown* handler, bool isOn) override { return state.creation.set(handler, isOn); }
    HRESULT currentSetup(IPackagingSetup** setup) override {
        // The caller receives a reference of its own and must release it. Between packages the
        // result is null with E_FAIL.
        if (!setup)
            return E_POINTER;
        *setup = XoPackaging::Setup(state.current).detach();
        return *setup ? S_OK : E_FAIL;
    }
};

// Registers the classes during static initialization, before a client can ask for them.
const struct Registration {
    Registration() {
        xoRegisterComClass(XoIds::kPackagingEngineClass, []() -> IUnknown* { return new Engine; });
        xoRegisterComClass(XoIds::kPackagingUiClass, []() -> IUnknown* { return new Ui; });
        // The object has two interfaces, each derived from IUnknown, so the cast has to name the
        // one to convert through.
        xoRegisterComClass(IPackagingSetupList::kClassId,
                           []() -> IUnknown* { return static_cast<IPackagingSetupList*>(new SetupList); });
    }
} kRegistration;

// The setup must not be null. The preset format remains if the setup does not supply one.
uint32_t formatOf(const XoPackaging::Setup& setup) {
    uint32_t format = XoPackagingFormat::k2018;
    setup->fileFormat(format);
    return format;
}

// Makes the setup the one in use, and notifies the clients of the beginning and the end of the package.
class PackageScope {
public:
    explicit PackageScope(const XoPackaging::Setup& setup) {
        // The setup is made current first, so that clients can already query it from within
        // beginCreation.
        state.current = setup;
        state.creation.notify([](auto& client) { return client.beginCreation(state.current.get()); });
    }
    ~PackageScope() {
        // Clients are told of the end while the setup is still current. As a destructor, this also
        // runs when package returns early with an error.
        state.creation.notify([](auto& client) { return client.endCreation(state.current.get()); });
        state.current.reset();
    }
    // A copy would announce the end of the same package twice.
    PackageScope(const PackageScope&) = delete;
    PackageScope& operator=(const PackageScope&) = delete;
};

bool letClientsConvert(XoDbDatabase& copy, const wchar_t* target, bool& isChanged) {
    const XoComPtr<IUnknown> packaged = new PackagedDatabase(copy);
    const std::wstring source = copy.getFilename();
    // Calls one method of the interface on each database handler. A change reported by a single
    // client is enough to set the flag, and later clients cannot clear it.
    const auto runStep = [&](auto step) {
        return state.databases.notify([&](auto& client) {
            int32_t hasChanged = 0;
            const HRESULT result = (client.*step)(packaged.get(), source.c_str(), target, hasChanged);
            isChanged = isChanged || hasChanged != 0;
            return result;
        });
    };
    // If a client fails in the first step, the second is skipped for all of them. The end is
    // announced in either case, and its result is ignored.
    const bool isFine = runStep(&ITransmittalDatabaseNotificationHandler::beginDrawing) &&
                        runStep(&ITransmittalDatabaseNotificationHandler::convertDrawing);
    state.databases.notify([](auto& client) { return client.endDrawing(); });
    return isFine;
}

}  // namespace

int XoPackagingFormat::versionOf(uint32_t format) {
    for (const auto& row : kFormats)
        if (row.format == format)
            return row.version;
    // A format that is not in the table is saved in the current version.
    return XoDb::kCurrentVersion;
}

XoPackaging::Setup XoPackaging::findSetup(const wchar_t* name) {
    const auto found = state.setups.find(name);
    return found == state.setups.end() ? Setup() : found->second;
}

XoPackaging::Setup XoPackaging::addSetup(const wchar_t* name) {
    // A taken name yields null, and no client is notified.
    if (findSetup(name))
        return {};
    // The setup is stored before the notification, so clients can already find it by name.
    const Setup setup = state.setups[name] = new SetupObject(name);
    state.mainDialog.notify([&](auto& client) { return client.setupCreated(setup.get()); });
    return setup;
}

XoPackaging::Setup XoPackaging::copySetup(const Setup& source, const wchar_t* name) {
    const Setup copy = addSetup(name);
    // By now the clients have been told of the new setup by addSetup, so setupCreated precedes
    // setupCopied. The format is set in between, and is in place when clients copy their own
    // properties.
    if (copy) {
        copy->setFileFormat(formatOf(source));
        state.mainDialog.notify([&](auto& client) { return client.setupCopied(source.get(), copy.get()); });
    }
    return copy;
}

void XoPackaging::editSetup(const Setup& setup, const std::function<bool(CComboBox&)>& answer) {
    CDialog dialog;
    CComboBox list(&dialog);
    // The list starts with the setup's present format selected, or with no selection if the table
    // lacks it. Clients may add entries of their own once the dialog is announced as opened.
    for (const auto& row : kFormats)
        if (const int index = list.addString(row.name, row.format); row.format == formatOf(setup))
            list.setSelection(index);
    state.setupDialog.notify([&](auto& client) { return client.dialogOpened(&dialog, setup.get(), nullptr, &list); });
    const bool isAccepted = answer(list);
    state.setupDialog.notify([](auto& client) { return client.formatSelected(); });
    // Cancelling leaves the setup's format as it was.
    if (!isAccepted) {
        state.setupDialog.notify([](auto& client) { return client.dialogCancelled(); });
        return;
    }
    // Without a selection, the setup keeps its format.
    uint32_t format = list.selection() < 0 ? formatOf(setup) : static_cast<uint32_t>(list.dataAt(list.selection()));
    state.setupDialog.notify([&](auto& client) {
        // Each client works on its own variable, which is taken over only for exactly S_OK. A
        // client that returns another code cannot alter the format, and if several return S_OK,
        // the last one wins.
        uint32_t own = format;
        const HRESULT result = client.chosenFormat(own);
        if (result == S_OK)
            format = own;
        return result;
    });
    // The format is stored before the clients hear of the acceptance, so they can read it from the
    // setup.
    setup->setFileFormat(format);
    state.setupDialog.notify([](auto& client) { return client.dialogAccepted(); });
}

bool XoPackaging::selectSetup(const Setup& setup) {
    // The pointer keeps the dialog object alive until its flag has been read. The flag stays true
    // unless a client changes it.
    const XoComPtr<MainDialog> dialog = new MainDialog;
    state.mainDialog.notify([&](auto& client) { return client.setupSelected(dialog.get(), setup.get()); });
    return dialog->includesModuleFiles;
}

ErrorStatus XoPackaging::package(XoDbDatabase& drawing, const Setup& setup, const wchar_t* target, bool& isChanged) {
    // Set first, so that the caller gets a defined value from the early returns too.
    isChanged = false;
    XoDbDatabase* made = nullptr;
    if (const ErrorStatus status = drawing.wblock(made); status != ErrorStatus::Ok)
        return status;
    // Takes ownership of the new database, so it is deleted on each way out.
    const std::unique_ptr<XoDbDatabase> copy(made);
    if (const ErrorStatus status = xoedXrefResolve(copy.get(), true); status != ErrorStatus::Ok)
        return status;

    // Starts only after the copy and its external references are ready, so clients hear nothing of
    // a package that fails before. Being declared after the copy, it ends first, and endCreation
    // is sent while the copy still exists.
    const PackageScope scope(setup);
    state.files.notify([&](auto& client) { return client.fileFound(drawing.getFilename()); });
    if (!letClientsConvert(*copy, target, isChanged))
        return ErrorStatus::NotDone;
    if (isChanged)
        if (const ErrorStatus status = copy->saveAs(target, false, XoPackagingFormat::versionOf(formatOf(setup)));
            status != ErrorStatus::Ok)
            return status;
    // Reports the file that goes into the package. It is not sent if a client or saving failed.
    state.files.notify([&](auto& client) { return client.fileAdded(isChanged ? target : drawing.getFilename()); });
    return ErrorStatus::Ok;
}
