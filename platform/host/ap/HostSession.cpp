#include "host/ap/HostSession.h"

#include <filesystem>
#include <unordered_set>

#include "host/ap/HostDialog.h"
#include "host/ap/HostServices.h"
#include "host/db/Database.h"
#include "host/db/ObjectTable.h"
#include "host/db/filing/DrawingFile.h"
#include "host/db/xref/ExternalReferences.h"
#include "host/ed/CommandStack.h"
#include "host/ed/CommandThreads.h"
#include "host/ed/Editor.h"
#include "host/ed/HostLoop.h"
#include "host/ed/Variables.h"
#include "host/ed/WinMsg.h"
#include "host/ed/commands/HostCommands.h"
#include "host/ed/input/IdleInput.h"
#include "host/ed/input/InputQueue.h"
#include "host/gi/TransientManager.h"
#include "host/rx/DatabaseFactory.h"
#include "host/rx/DynamicLinker.h"
#include "host/rx/SystemRegistry.h"
#include "system/com/Com.h"
#include "system/files/Path.h"
#include "system/process/Clock.h"
#include "system/process/DebugOutput.h"
#include "system/process/Failures.h"
#include "system/process/Output.h"
#include "system/process/Random.h"
#include "system/process/Settings.h"
#include "system/windows/Window.h"

using Volo::ErrorStatus;

namespace {

XoHostSession* theSession = nullptr;

// Adds an object to the system registry for the lifetime of this one.
class RegistryEntry {
public:
    RegistryEntry(const wchar_t* key, XoRxObject* object) : m_key(key) { xorxSystemRegistry()->put(key, object); }
    RegistryEntry(const RegistryEntry&) = delete;
    RegistryEntry& operator=(const RegistryEntry&) = delete;
    ~RegistryEntry() { xorxSystemRegistry()->remove(m_key); }

private:
    const wchar_t* m_key;
};

// Collects the output of the session until it is read, and optionally also prints it.
class OutputCapture {
public:
    explicit OutputCapture(bool echoes) : m_echoes(echoes), m_earlier(xoSetOutputSink(sink())) { current = this; }
    OutputCapture(const OutputCapture&) = delete;
    OutputCapture& operator=(const OutputCapture&) = delete;
    ~OutputCapture() {
        current = nullptr;
        xoSetOutputSink(m_earlier);
    }

    std::wstring take() { return std::exchange(m_text, {}); }
    // Puts the session's sink in the place of one that a closing library has set.
    static size_t removeSinkOf(const XoRxLibraryRange& library) {
        XoOutputSink sink = xoSetOutputSink({});
        const bool isGone = library.owns(sink);
        xoSetOutputSink(!isGone ? std::move(sink) : current ? current->sink() : XoOutputSink());
        return size_t{isGone};
    }

private:
    XoOutputSink sink() {
        return [this](std::wstring_view text) {
            m_text += text;
            if (m_echoes) {
                xoutWrite(text);
                std::fflush(stdout);
            }
        };
    }

    inline static OutputCapture* current = nullptr;
    bool m_echoes;
    XoOutputSink m_earlier;
    std::wstring m_text;
};

size_t removeDebugListenerOf(const XoRxLibraryRange& library) {
    XoDebugListener listener = xoSetDebugListener({});
    const size_t count = library.clear(listener);
    xoSetDebugListener(std::move(listener));
    return count;
}

class HomeFolder {
public:
    explicit HomeFolder(const std::wstring& wanted) : m_isTemporary(wanted.empty()) {
        const std::string folder =
            m_isTemporary ? (std::filesystem::temp_directory_path() / "morvane-").string() + xoToUtf8(xoRandomHex(16))
                          : std::filesystem::absolute(xoToUtf8(wanted)).string();
        m_path = xoFromUtf8(folder);
        m_problems = xoUseHome(folder);
        if (xoSettings().home != folder)  // files would be written to another folder
            throw std::runtime_error(xoToUtf8(m_problems));
    }
    HomeFolder(const HomeFolder&) = delete;
    HomeFolder& operator=(const HomeFolder&) = delete;
    ~HomeFolder() {
        std::error_code ignored;  // a temporary folder that remains does no harm
        if (m_isTemporary)
            std::filesystem::remove_all(xoToUtf8(m_path), ignored);
    }

    const std::wstring& path() const { return m_path; }
    const std::wstring& problems() const { return m_problems; }

private:
    bool m_isTemporary;
    std::wstring m_path, m_problems;
};

// Includes erased objects, since undo can restore them.
bool hasObjectsOf(const std::vector<XoRxClass*>& classes) {
    const std::unordered_set<const XoRxClass*> wanted(classes.begin(), classes.end());
    for (const XoDbDatabase* database : xodbLivingDatabases()) {
        bool isFound = std::any_of(wanted.begin(), wanted.end(),
                                   [&](const XoRxClass* record) { return database->dbInstanceCount(record) > 0; });
        database->objects().forEach(
            [&](XoDbHandle, const XoDbObjectSlot& slot) { isFound |= wanted.contains(slot.record); });
        if (isFound)
            return true;
    }
    return false;
}

// Adds the check only once per process, because the linker outlives the sessions.
void addLivingCheck() {
    static const bool isDone = (xorxDynamicLinker()->addLivingCheck(&hasObjectsOf), true);
    (void)isDone;
}

const XoRxLeftoverCheck kLeftoverChecks[] = {
    XoRxLeftoverCheck([](const XoRxLibraryRange& library) {
        XoEdCommandStack* stack = xoedCommandStack();
        return stack ? stack->removeThoseOf(library) : std::vector<std::wstring>();
    }),
    XoRxLeftoverCheck([](const XoRxLibraryRange& library) { return xoedHostLoop().removeThoseOf(library); }),
    XoRxLeftoverCheck(&xoedRemoveWatchesOf),
    XoRxLeftoverCheck(
        [](const XoRxLibraryRange& library) { return XoApHostDialogService::instance().removeThoseOf(library); }),
    XoRxLeftoverCheck(L"a timer",
                      [](const XoRxLibraryRange& library) -> size_t {
                          return XoClock::removeTimers(
                              [&](const void* procedure) { return library.contains(procedure); });
                      }),
    XoRxLeftoverCheck(nullptr,
                      [](const XoRxLibraryRange& library) {
                          return xoRemoveComClasses([&](XoComMaker maker) { return library.owns(maker); });
                      }),
    XoRxLeftoverCheck(L"a window's handler",
                      [](const XoRxLibraryRange& library) {
                          return CWnd::forget([&](const CWnd* window) { return library.owns(window); },
                                              [&](const CWnd::Handler& handler) { return library.owns(handler); });
                      }),
    XoRxLeftoverCheck(
        L"an input handler",
        [](const XoRxLibraryRange& library) { return XoEdInputQueue::instance().removeThoseOf(library); }),
    XoRxLeftoverCheck(L"an output sink", &OutputCapture::removeSinkOf),
    XoRxLeftoverCheck(L"a listener to debug output", &removeDebugListenerOf),
    XoRxLeftoverCheck(L"a graphic on the screen",
                      [](const XoRxLibraryRange& library) {
                          XoGiTransientManager* const graphics = xogiGetTransientManager();
                          return graphics ? graphics->removeThoseOf(library) : 0;
                      }),
};

}  // namespace

// Members are destroyed in reverse order, so that the home folder is removed last.
struct XoHostSession::State {
    explicit State(const XoHostOptions& options)
        : home(options.home),
          output(options.echoOutput),
          editorEntry(L"XoEditor", &editor),
          eventEntry(L"XoRxEvent", &editor),
          stackEntry(L"VOLO_REGISTERED_COMMANDS", &stack) {
        xoutPrint(home.problems());
        xorxSetDatabaseFactory(xodbDatabaseFactory());
        xodbSetEventSink(&editor);
        xodbSetFileFinder([](const wchar_t* name) { return xoapFindSupportFile(name); });
        xoedHostLoop().setPumpStep([] { xoDeliverPostedMessages(); });
        resbuf folders;
        folders.type = XoRb::Text;
        folders.text = xoFromUtf8(xoSettings().resources) + L"/support";
        xoedStoreVar(L"VOLOPREFIX", folders);
        xoedStartInput();
        addLivingCheck();
    }
    ~State() {
        xoedEndInput();
        xoedHostLoop().reset();
        xoedResetSessionVars();
        xodbSetEventSink(nullptr);
        xoapEventLog().clear();
    }

    HomeFolder home;
    OutputCapture output;
    XoEditor editor;
    XoEdCommandStack stack;
    RegistryEntry editorEntry, eventEntry, stackEntry;
    XoApDocManager documents;
    std::wstring failedModule;
};

XoHostSession* xoapHostSession() {
    return theSession;
}

XoHostSession::XoHostSession(const XoHostOptions& options) {
    xorxRegisterHostClasses();
    m_state = std::make_unique<State>(options);
    theSession = this;
    const auto loadAtStart = [&](const std::wstring& file) {
        if (m_state->failedModule.empty() && load(file.c_str()) != ErrorStatus::Ok)
            m_state->failedModule = file;
    };
    for (const std::wstring& file : options.modules)
        loadAtStart(file);
    xoedAddLateCommands();
    if (!options.lateModule.empty())
        loadAtStart(options.lateModule);
}

XoHostSession::~XoHostSession() {
    m_state->editor.notify(L"quitWillStart", [](XoEditorReactor& reactor) { reactor.quitWillStart(); });
    while (!m_state->documents.documents().empty())
        if (closeDocument(m_state->documents.documents().back()) != ErrorStatus::Ok)
            break;
    const std::vector<std::wstring> modules =
        xorxDynamicLinker()->loadedModules();  // includes those that other modules have loaded
    for (auto file = modules.rbegin(); file != modules.rend(); ++file)
        xorxDynamicLinker()->unloadModule(file->c_str());
    theSession = nullptr;
}

const std::wstring& XoHostSession::failedModule() const {
    return m_state->failedModule;
}

ErrorStatus XoHostSession::load(const wchar_t* file) {
    return xorxDynamicLinker()->loadModule(file, true);
}

ErrorStatus XoHostSession::unload(const wchar_t* file) {
    XoEdCommandThreads& threads = XoEdCommandThreads::instance();
    if (!threads.canEndWork(nullptr))
        return ErrorStatus::NotUsableHere;  // its code could be running
    if (const ErrorStatus status = xorxDynamicLinker()->checkUnload(file); status != ErrorStatus::Ok)
        return status;  // no waiting command is cancelled in vain
    threads.endWork(nullptr);
    return xorxDynamicLinker()->unloadModule(file);
}

XoApDocument* XoHostSession::newDocument(bool metric) {
    XoApDocument* made = nullptr;
    m_state->documents.newDocument(metric, &made);
    return made;
}

XoApDocument* XoHostSession::openDocument(const wchar_t* path, bool readOnly) {
    XoApDocument* made = nullptr;
    const ErrorStatus status = m_state->documents.openDocument(path, {.readOnly = readOnly}, &made);
    const auto isOpenHere = [path](const XoApDocument* document) {
        return XoPath::isSame(XoFile::linkTarget(document->fileName()), XoFile::linkTarget(path));
    };
    if (status == ErrorStatus::FileHeld && std::ranges::any_of(m_state->documents.documents(), isOpenHere))
        xoutReportFailure(xoFormat(L"\nCannot open %s: It is open already\n", path));
    else if (status != ErrorStatus::Ok)
        xoutReportFailure(xoFormat(L"\nCannot open %s: %s\n", path, voloErrorStatusText(status)));
    else if (made->isPartlyRead())
        xoutPrintf(L"\n%s is open read-only, so that it stays as it is. SAVEAS stores what could be read.", path);
    else if (xodbIsBackup(path))
        xoutPrintf(L"\n%s is a backup, so it is open read-only. SAVEAS stores it under a name of its own.", path);
    else if (made->isReadOnly() && !readOnly)
        xoutPrintf(L"\n%s cannot be written to, so it is open read-only.", path);
    if (made)
        xoedReportReferenceProblems(*made->database());
    return made;
}

ErrorStatus XoHostSession::closeDocument(XoApDocument* document, bool save) {
    return m_state->documents.closeDocument(document, save);
}

void XoHostSession::type(std::wstring_view text) {
    feed(XoEdInputToken::typed(std::wstring(text)));
}
void XoHostSession::feed(XoEdInputToken token) {
    XoEdInputQueue::instance().feed(std::move(token));
}
void XoHostSession::check(std::function<void()> probe) {
    feed(XoEdInputToken::probe(std::move(probe)));
}
void XoHostSession::run() {
    xoedHostLoop().run();
}
bool XoHostSession::hasQuit() const {
    return xoedHostLoop().hasQuit();
}

void XoHostSession::defineCommand(const wchar_t* globalName, int flags, std::function<void()> handler) {
    m_state->stack.removeCommand(L"TEST", globalName);
    m_state->stack.addCommand(L"TEST", globalName, globalName, flags, std::move(handler));
}

void XoHostSession::advance(int milliseconds) {
    XoClock::advance(static_cast<uint32_t>(std::max(0, milliseconds)));
}

std::wstring XoHostSession::output() {
    return m_state->output.take();
}
XoEventLog& XoHostSession::events() {
    return xoapEventLog();
}
const std::wstring& XoHostSession::home() const {
    return m_state->home.path();
}
