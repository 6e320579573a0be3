/*
 * Loads modules from shared libraries, sends them messages, and unloads them without leaving
 * pointers into closed code. Loading opens the library, checks that it fits this host and sends
 * Init; only then does the module join the list. Unloading first asks whether anything still needs
 * the module, then goes the opposite way. Modules can also come from a registered entry point or
 * consist of symbols alone; these have no library to open or close. A module's number identifies
 * it in messages and tells which one is at work.
 */
#include "host/rx/DynamicLinker.h"

#include <dlfcn.h>

#include <filesystem>

#include "host/rx/LinkedLibraries.h"
#include "host/rx/SystemRegistry.h"
#include "system/files/File.h"
#include "system/files/Path.h"
#include "system/process/Failures.h"
#include "system/process/Output.h"
#include "system/process/Random.h"
#include "system/resources/ResourceModule.h"

using Volo::ErrorStatus;

XO_HOST_CLASS_BODY(XoRxDLinkerReactor, XoRxObject, nullptr, nullptr)
XO_HOST_CLASS_BODY(XoRxDynamicLinker, XoRxObject, nullptr, nullptr)

struct XoRxDynamicLinker::Module {
    Module() = default;
    Module(const Module&) = delete;
    Module& operator=(const Module&) = delete;
    // Runs after close(), for a failed load as well as for an unload, so the resource folder stays
    // available as long as the library.
    ~Module() {
        if (!resources.empty())
            XoResourceModule::removeFolder(resources);
    }

    // Stays 0 for the modules that the constructor declares, which can't be unloaded. Loaded and
    // declared ones count up from 1.
    int number = 0;
    std::wstring path;
    void* library = nullptr;  // null for modules that are part of another library
    int (*libraryMain)(int, void*) = nullptr;
    XoAppEntry entry = nullptr;
    Symbols symbols;         // only for modules that declareModule added
    std::wstring resources;  // the folder of its own resources; empty if it is beside the host
    std::vector<std::wstring> linkedLibraries;

    std::wstring name() const { return XoPath::name(path); }
};

// Empty for a module that is part of another library.
XoRxLibraryRange XoRxDynamicLinker::rangeOf(const Module& module) {
    // The entry point serves as the address from which the library's range is found. Until it is
    // known, the range is empty.
    return module.library && module.entry ? XoRxLibraryRange::around(reinterpret_cast<const void*>(module.entry))
                                          : XoRxLibraryRange();
}

namespace {

constexpr int kLibraryOpened = 1, kLibraryClosing = 0;  // the reasons for which xorxLibraryMain is called

constexpr const wchar_t* kAlwaysDeclared[] = {L"XoDimX25.dll", L"XoCmUiRes.dll", L"XoHostEditor", L"XoHostGraphics"};

// Returns the folder of the library that contains this function.
std::string folderOfHost() {
    // dladdr tells which library an address belongs to; here it is the address of this function
    // itself.
    Dl_info info;
    if (!dladdr(reinterpret_cast<void*>(&folderOfHost), &info))
        return {};
    const std::string path = info.dli_fname;
    // Keeps the slash: /app/host.so gives /app/. Without a slash, npos + 1 is 0 and the result is
    // empty, which realPath passes on as an empty path.
    return path.substr(0, path.rfind('/') + 1);
}

// Returns the full path of a module's file. A name without a folder is only looked for beside the host, since anybody
// may have put a file of that name into the current folder.
std::string realPath(const std::wstring& path) {
    if (!XoPath::folder(path).empty())
        return XoPath::real(path);
    const std::string folder = folderOfHost();
    return folder.empty() ? folder : XoPath::real(xoFromUtf8(folder) + path);
}

template <class Function>
Function exported(void* library, const char* name) {
    return reinterpret_cast<Function>(dlsym(library, name));
}

bool isInProcess(const std::string& file) {
    // RTLD_NOLOAD returns a handle only if the library is loaded already. That handle counts as a
    // further reference, so it must be closed again, or the library could never be unloaded.
    void* const library = dlopen(file.c_str(), RTLD_NOW | RTLD_NOLOAD);
    if (library)
        dlclose(library);
    return library;
}

// Asks twice, because the second answer depends on the random number of the first call: a module
// that just returns a constant doesn't pass. The module answers with xorxAnswerApiVersion.
bool isMadeForThisHost(uint32_t (*apiVersion)(uint32_t)) {
    uint32_t check = 0;
    // With 0, both expected answers would be the version itself. With XO_API_VERSION, the module
    // would store 0, which means that no exchange has begun, and its second answer would be wrong.
    while (check == 0 || check == XO_API_VERSION)
        check = static_cast<uint32_t>(std::stoul(xoToUtf8(xoRandomHex(8)), nullptr, 16));
    return apiVersion && apiVersion(check) == XO_API_VERSION && apiVersion(0) == (check ^ XO_API_VERSION);
}

void reportLeftover(const std::wstring& what) {
    xoutPrintf(L"\nleft behind: %s", what);
}

}  // namespace

// `check` belongs to the module and keeps its value between the calls; 0 means that no exchange
// has begun. If the version were 5, the argument 12 would store 12 ^ 5 = 9 and return 5. The
// argument 0 would then return 9 and reset `check` for the next exchange.
uint32_t xorxAnswerApiVersion(uint32_t& check, uint32_t argument) {
    uint32_t result;
    if (check == 0) {
        check = argument ^ XO_API_VERSION;
        result = XO_API_VERSION;
    } else {
        result = check ^= argument;
    }
    if (argument == 0)
        check = 0;
    return result;
}

XoRxDynamicLinker::XoRxDynamicLinker() {
    // These names count as loaded from the start, so loadModule answers AlreadyInState for them.
    // They have no entry point and receive no messages.
    for (const wchar_t* name : kAlwaysDeclared) {
        auto& module = m_modules.emplace_back(std::make_unique<Module>());
        module->path = name;
    }
}

XoRxDynamicLinker::~XoRxDynamicLinker() = default;

// Compares file names without regard to folder or case, so two modules with the same name in
// different folders can't be loaded together.
XoRxDynamicLinker::Module* XoRxDynamicLinker::find(const wchar_t* fileName) const {
    const std::wstring name = XoPath::name(fileName ? fileName : L"");
    for (const auto& module : m_modules)
        if (xoEqualNoCase(module->name(), name))
            return module.get();
    return nullptr;
}

ErrorStatus XoRxDynamicLinker::loadModule(const wchar_t* path, bool report, bool) {
    if (find(path))
        return ErrorStatus::AlreadyInState;
    auto module = std::make_unique<Module>();
    module->path = path ? path : L"";
    // A registered entry point is in the process already, so open() is skipped and the module gets
    // no library of its own.
    for (const auto& registered : m_registered)
        if (xoEqualNoCase(registered->name(), module->name()))
            module->entry = registered->entry;
    module->number = ++m_lastNumber;

    m_reactors.notify([&](XoRxDLinkerReactor& reactor) { reactor.moduleWillBeLoaded(path); });
    std::wstring problem;
    ErrorStatus status = module->entry ? ErrorStatus::Ok : open(*module, problem);
    if (status == ErrorStatus::Ok)
        status = start(*module, problem);
    if (status != ErrorStatus::Ok) {
        // open() can fail after dlopen has succeeded, and start() after that, so the library is
        // closed here for each of these cases. Without a library, close() does nothing.
        close(*module);
        m_reactors.notify([&](XoRxDLinkerReactor& reactor) { reactor.moduleLoadAborted(path); });
        if (report)
            xoutPrintf(L"\nCannot load %s: %s\n", path, problem);
        return status;
    }
    // The module joins the list only after Init has succeeded, so until then neither find() nor a
    // broadcast reaches it. The reference stays valid when the list grows, because the list holds
    // pointers.
    Module& loaded = *m_modules.emplace_back(std::move(module));
    m_reactors.notify([&](XoRxDLinkerReactor& reactor) { reactor.moduleWasLoaded(path); });
    if (m_documentVisitor)
        m_documentVisitor([&] { send(loaded, XoAppMessage::LoadDocument); });
    return ErrorStatus::Ok;
}

ErrorStatus XoRxDynamicLinker::open(Module& module, std::wstring& problem) {
    const std::string file = realPath(module.path);
    // Tried before dlopen, so that a missing file gets a status and a message of its own.
    if (XoFile().open(xoFromUtf8(file), XoFileMode::Read) != XoFileStatus::Ok) {
        problem = L"there is no such file";
        return ErrorStatus::FileNotFound;
    }
    // Appending an empty name adds the final slash that folderOfHost() leaves in its result: /app
    // becomes /app/. A module beside the host gets no resource folder of its own.
    if (const auto folder = std::filesystem::absolute(file).parent_path(); folder / "" != folderOfHost()) {
        module.resources = xoFromUtf8((folder / "resources").string());
        XoResourceModule::addFolder(module.resources);
    }
    module.linkedLibraries = xorxLinkedLibraries(file);
    loadLinkedModules(module);
    // RTLD_NOW makes missing symbols fail here instead of at some later call. RTLD_LOCAL keeps the
    // module's symbols from being used by libraries that are loaded afterwards.
    module.library = dlopen(file.c_str(), RTLD_NOW | RTLD_LOCAL);
    if (!module.library) {
        const char* reason = dlerror();
        problem = xoFromUtf8(reason ? reason : "it is no library");
        return ErrorStatus::NotDone;
    }
    module.libraryMain = exported<int (*)(int, void*)>(module.library, "xorxLibraryMain");
    module.entry = exported<XoAppEntry>(module.library, "xorxEntryPoint");
    if (!module.libraryMain || !module.entry) {
        problem = L"it is no module of this host";
        return ErrorStatus::InvalidInput;
    }
    // From here on the library has been told that it is open. If this or a later step fails,
    // close() calls the same function with kLibraryClosing.
    if (module.libraryMain(kLibraryOpened, module.library) != 1) {
        problem = L"its library refused to start";
        return ErrorStatus::InvalidInput;
    }
    if (!isMadeForThisHost(exported<uint32_t (*)(uint32_t)>(module.library, "xorxGetApiVersion"))) {
        problem = L"it is made for another version of the host";
        return ErrorStatus::InvalidInput;
    }
    return ErrorStatus::Ok;
}

// If dlopen opened the other modules along with this one, it would bind them to its symbols, and none of them could be
// closed again.
void XoRxDynamicLinker::loadLinkedModules(const Module& module) {
    for (const std::wstring& name : module.linkedLibraries) {
        const bool isBesideHost = XoFile::exists(xoFromUtf8(realPath(name)));
        const std::string file = isBesideHost ? realPath(name) : xorxFindLinkedLibrary(realPath(module.path), name);
        // Libraries that are in the process already are left alone. A failed load isn't reported
        // here; it is left to the dlopen of the module itself to succeed or fail without it.
        if (!file.empty() && !isInProcess(file))
            loadModule(isBesideHost ? name.c_str() : xoFromUtf8(file).c_str(), false);
    }
}

ErrorStatus XoRxDynamicLinker::start(Module& module, std::wstring& problem) {
    const int result = send(module, XoAppMessage::Init);
    if (result == 0)
        return ErrorStatus::Ok;
    // Lets the module undo what it had set up before it refused.
    send(module, XoAppMessage::Unload);
    problem = L"it refused to start: " + std::wstring(voloErrorStatusText(ErrorStatus(result)));
    return ErrorStatus::InvalidInput;
}

ErrorStatus XoRxDynamicLinker::checkUnload(const wchar_t* path) {
    const Module* const module = find(path);
    if (!module)
        return ErrorStatus::KeyNotFound;
    if (const wchar_t* const reason = reasonNotToUnload(*module)) {
        m_reactors.notify([&](XoRxDLinkerReactor& reactor) { reactor.moduleUnloadAborted(path); });
        xoutPrintf(L"\nCannot unload %s: %s\n", path, reason);
        return ErrorStatus::InvalidInput;
    }
    return ErrorStatus::Ok;
}

ErrorStatus XoRxDynamicLinker::unloadModule(const wchar_t* path, bool) {
    if (const ErrorStatus status = checkUnload(path); status != ErrorStatus::Ok)
        return status;
    Module* const module = find(path);
    // The opposite order of loading: first the documents, then the module as a whole. The module
    // is still in the list and its library open while it handles both messages.
    if (m_documentVisitor)
        m_documentVisitor([&] { send(*module, XoAppMessage::UnloadDocument); });
    m_reactors.notify([&](XoRxDLinkerReactor& reactor) { reactor.moduleWillBeUnloaded(path); });
    send(*module, XoAppMessage::Unload);
    // Searched only now, because handling the messages may have changed the list.
    const auto at = std::find_if(m_modules.begin(), m_modules.end(), [&](const auto& m) { return m.get() == module; });
    // Keeps the module alive until the function ends, since close() and the removal of its
    // application still need it.
    const std::unique_ptr<Module> gone = std::move(*at);
    m_modules.erase(at);
    std::erase(m_applications, gone.get());
    close(*gone);
    m_reactors.notify([&](XoRxDLinkerReactor& reactor) { reactor.moduleWasUnloaded(path); });
    return ErrorStatus::Ok;
}

// Functions of the library are removed before it is closed, because a std::function whose target is gone can't even be
// destroyed. Reactors are checked afterwards, because static ones leave their lists while the library closes.
void XoRxDynamicLinker::close(Module& module) {
    if (!module.library)
        return;
    // The library hears of its closing first, while everything it has registered still exists.
    if (module.libraryMain)
        module.libraryMain(kLibraryClosing, module.library);
    const XoRxLibraryRange range = rangeOf(module);
    const auto isInside = [&](const void* address) { return range.contains(address); };
    const auto isStale = [&](const void* object) { return range.owns(object); };

    XoRxLeftoverCheck::runAll(range, reportLeftover);
    range.eraseFrom(m_livingChecks);
    std::erase_if(m_registered, [&](const auto& entry) { return isInside(reinterpret_cast<void*>(entry->entry)); });
    xorxRemoveNamedHooks(isInside);
    xorxRetireClasses(isInside);
    // Reports once for each extension removed, since the count is all that comes back.
    for (int i = xorxRemoveAdditions(isStale); i > 0; --i)
        reportLeftover(L"a protocol extension");

    const std::string file = realPath(module.path);
    dlclose(module.library);
    module.library = nullptr;
    if (isInProcess(file))
        return;  // The program is linked with it, so its static objects still exist.
    XoReactorListBase::sweep(isStale, [] { reportLeftover(L"a reactor"); });
    for (XoRxDictionary* dictionary : {xorxServiceDictionary(), xorxSystemRegistry()})
        if (dictionary)
            for (const auto& entry : std::vector(dictionary->entries()))
                if (isStale(entry.object)) {
                    reportLeftover(L"\"" + entry.key + L"\"");
                    dictionary->remove(entry.key.c_str());
                }
}

// The order matters: the test for living objects comes last because it notifies reactors, which
// would be pointless for a module that has to stay anyway.
const wchar_t* XoRxDynamicLinker::reasonNotToUnload(const Module& module) {
    return module.number == 0           ? L"it is part of the host"
           : module.number == m_current ? L"it is at work"
           : isNeeded(module)           ? L"another module needs it"
           : hasLivingObjects(module)   ? L"an open drawing has objects of it"
                                        : nullptr;
}

// Asks the checks a second time after moduleHasObjects, because a reactor may have got rid of the
// objects in between. Only objects that are left then prevent the unloading.
bool XoRxDynamicLinker::hasLivingObjects(const Module& module) {
    const XoRxLibraryRange range = rangeOf(module);
    const std::vector<XoRxClass*> classes = xorxClassesOf([&](const void* address) { return range.contains(address); });
    const auto areFound = [&] {
        return std::ranges::any_of(m_livingChecks, [&](const auto& check) { return check(classes); });
    };
    if (!areFound())
        return false;
    m_reactors.notify([&](XoRxDLinkerReactor& reactor) { reactor.moduleHasObjects(module.path.c_str()); });
    return areFound();
}

// A module is needed by modules that are part of the same library and by libraries that are linked with it.
bool XoRxDynamicLinker::isNeeded(const Module& module) const {
    const XoRxLibraryRange range = rangeOf(module);
    for (const auto& other : m_modules) {
        const auto isThisModule = [&](const std::wstring& name) { return xoEqualNoCase(name, module.name()); };
        // The first test finds modules without a library of their own whose registered entry point
        // lies in this one; closing it would take their code away. The second goes by the file
        // names that other libraries are linked with.
        if ((!other->library && range.contains(reinterpret_cast<const void*>(other->entry))) ||
            std::ranges::any_of(other->linkedLibraries, isThisModule))
            return true;
    }
    return false;
}

int XoRxDynamicLinker::send(Module& module, XoAppMessage message) {
    // A module without an entry point can't object, so this counts as success.
    if (!module.entry)
        return 0;
    // Calls can be nested, for instance if a module loads another one during Init. The outer
    // number is put back afterwards, so that reasonNotToUnload again sees the outer module at
    // work.
    const int outer = std::exchange(m_current, module.number);
    int result;
    try {
        result = module.entry(static_cast<int>(message), &module);
    } catch (const std::exception& problem) {
        xoutReportFailure(xoFormat(L"\n%s failed: %s\n", module.name(), problem.what()));
        result = static_cast<int>(ErrorStatus::NotDone);
    }
    m_current = outer;
    return result;
}

int XoRxDynamicLinker::send(int number, XoAppMessage message) {
    // Several modules share the number 0, so it identifies none and gives -1, like an unknown
    // number.
    for (const auto& module : m_modules)
        if (module->number == number && number != 0)
            return send(*module, message);
    return -1;
}

void XoRxDynamicLinker::broadcast(XoAppMessage message) {
    // The numbers are noted first, because a module can load or unload others while it handles the
    // message. The number of one that has gone finds nothing, and one that was added meanwhile is
    // left out.
    std::vector<int> numbers;
    for (const auto& module : m_modules)
        numbers.push_back(module->number);
    // Modules hear of a closing document in reverse, so that later ones, which may depend on
    // earlier ones, go first: 1, 2, 3 becomes 3, 2, 1.
    if (message == XoAppMessage::UnloadDocument)
        std::reverse(numbers.begin(), numbers.end());
    for (const int number : numbers)
        send(number, message);
}

bool XoRxDynamicLinker::isLoaded(const wchar_t* fileName) const {
    return find(fileName) != nullptr;
}

void* XoRxDynamicLinker::symbol(const wchar_t* fileName, const char* name) const {
    const Module* module = find(fileName);
    if (!module || !name)
        return nullptr;
    // A module with a library is asked for its exported symbols; for others, only the names given
    // to declareModule are known.
    if (module->library)
        return dlsym(module->library, name);
    const auto at = module->symbols.find(name);
    return at == module->symbols.end() ? nullptr : at->second;
}

std::vector<std::wstring> XoRxDynamicLinker::loadedModules() const {
    std::vector<std::wstring> paths;
    for (const auto& module : m_modules)
        if (module->number != 0)
            paths.push_back(module->path);
    return paths;
}

void XoRxDynamicLinker::declareApplication(void* application) {
    if (std::find(m_applications.begin(), m_applications.end(), application) == m_applications.end())
        m_applications.push_back(application);
}

// Only notes the entry point, in place of an earlier one for the same file name. Nothing is called
// until loadModule is asked for this module.
void XoRxDynamicLinker::registerEntry(int, const wchar_t*, const wchar_t* fileName, XoAppEntry entry) {
    std::erase_if(m_registered, [&](const auto& known) { return xoEqualNoCase(known->path, fileName); });
    auto& module = m_registered.emplace_back(std::make_unique<Module>());
    module->path = fileName;
    module->entry = entry;
}

// Such a module has symbols but no entry point, so messages to it have no effect. If the name is
// taken already, the new symbols are dropped.
void XoRxDynamicLinker::declareModule(const wchar_t* fileName, Symbols symbols) {
    if (find(fileName))
        return;
    m_reactors.notify([&](XoRxDLinkerReactor& reactor) { reactor.moduleWillBeLoaded(fileName); });
    auto& module = m_modules.emplace_back(std::make_unique<Module>());
    module->number = ++m_lastNumber;
    module->path = fileName;
    module->symbols = std::move(symbols);
    m_reactors.notify([&](XoRxDLinkerReactor& reactor) { reactor.moduleWasLoaded(fileName); });
}

void XoRxDynamicLinker::withdrawModule(const wchar_t* fileName) {
    const Module* module = find(fileName);
    // Spares modules with a library or an entry point, which withdrawing by name must not unload.
    // The usual reasons against unloading still apply.
    if (module && !module->library && !module->entry)
        unloadModule(fileName);
}

void XoRxDynamicLinker::registerService(const wchar_t* name, XoRxService* service) {
    if (XoRxDictionary* services = xorxServiceDictionary())
        services->put(name, service);
}

void XoRxDynamicLinker::unregisterService(const wchar_t* name) {
    if (XoRxDictionary* services = xorxServiceDictionary())
        services->remove(name);
}

void XoRxDynamicLinker::setDocumentVisitor(std::function<void(const std::function<void()>&)> visitor) {
    m_documentVisitor = std::move(visitor);
}

// A check is given the classes of a module and returns whether objects of them exist. Checks from
// a library are removed when it closes.
void XoRxDynamicLinker::addLivingCheck(LivingCheck check) {
    m_livingChecks.push_back(std::move(check));
}

XoRxDynamicLinker* xorxDynamicLinker() {
    return xorxRegistered<XoRxDynamicLinker>(L"DynamicLinker");
}

bool xorxAppIsLoaded(const wchar_t* fileName) {
    // Without a registered linker, no module counts as loaded.
    const XoRxDynamicLinker* linker = xorxDynamicLinker();
    return linker && linker->isLoaded(fileName);
}
