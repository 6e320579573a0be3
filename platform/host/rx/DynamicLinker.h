// Loads modules into the host, sends them messages, and unloads them completely.
//
// A module is a library that exports
//   int xorxLibraryMain(int reason, void* library)      called with 1 on opening and 0 on closing; returns 1 on success
//   uint32_t xorxGetApiVersion(uint32_t check)          see xorxAnswerApiVersion
//   int xorxEntryPoint(int message, void* application)  called with each XoAppMessage; returns 0 on success
#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "host/rx/LibraryRange.h"
#include "host/rx/ReactorList.h"
#include "host/rx/Service.h"

constexpr uint32_t XO_API_VERSION = 0x00290001;

enum class XoAppMessage : int { Init = 1, Unload = 2, LoadDocument = 3, UnloadDocument = 4, InvokeLisp = 5 };
using XoAppEntry = int (*)(int message, void* application);

// Implements a module's xorxGetApiVersion. `check` is a static variable of the module that starts at 0; it keeps the
// random number that the host passes in the first call, which the answer to the second call must contain.
uint32_t xorxAnswerApiVersion(uint32_t& check, uint32_t argument);

class XoRxDLinkerReactor : public XoRxObject, public XoListedReactor {
    XO_CLASS(XoRxDLinkerReactor)
public:
    // The argument is the module's path as the caller wrote it.
    virtual void moduleWillBeLoaded(const wchar_t*) {}
    virtual void moduleWasLoaded(const wchar_t*) {}
    virtual void moduleLoadAborted(const wchar_t*) {}
    virtual void moduleWillBeUnloaded(const wchar_t*) {}
    virtual void moduleWasUnloaded(const wchar_t*) {}
    virtual void moduleUnloadAborted(const wchar_t*) {}
    // Objects of the module keep it from being unloaded. Drawings that are only kept to save time can be deleted here;
    // afterwards the host looks again.
    virtual void moduleHasObjects(const wchar_t*) {}
};

class XoRxDynamicLinker : public XoRxObject {
    XO_CLASS(XoRxDynamicLinker)
public:
    XoRxDynamicLinker();
    ~XoRxDynamicLinker() override;

    // A file name without a folder is first looked up beside the host library. Modules that this one is linked with are
    // loaded before it. Returns AlreadyInState if the module is loaded, FileNotFound, NotDone if the file is not a
    // library, or InvalidInput if it was not built for this host or refuses to start. With `report`, the reason is also
    // printed. `asCommand` is true if the user asked for it.
    Volo::ErrorStatus loadModule(const wchar_t* path, bool report, bool asCommand = false);
    // Returns KeyNotFound if the module is not loaded. Prints the reason and returns InvalidInput while another loaded
    // module needs it or objects of its classes exist.
    Volo::ErrorStatus unloadModule(const wchar_t* path, bool asCommand = false);
    Volo::ErrorStatus checkUnload(const wchar_t* path);  // Returns and prints what unloadModule would refuse with.

    bool isLoaded(const wchar_t* fileName) const;                   // ignores the folder and case
    void* symbol(const wchar_t* fileName, const char* name) const;  // null if the module or the symbol is missing
    std::vector<std::wstring> loadedModules() const;                // paths in the order of loading

    // Called by an application while it starts. `application` is the argument of its entry point.
    void declareApplication(void* application);
    // Registers a module that is part of another library. Loading and unloading it only calls its entry point.
    void registerEntry(int kind, const wchar_t* applicationName, const wchar_t* fileName, XoAppEntry entry);
    // Adds a module that consists only of a name and a table of functions. Reactors are notified as usual.
    using Symbols = std::map<std::string, void*, std::less<>>;
    void declareModule(const wchar_t* fileName, Symbols symbols = {});
    void withdrawModule(const wchar_t* fileName);

    void registerService(const wchar_t* name, XoRxService* service);  // in the service dictionary
    void unregisterService(const wchar_t* name);

    void addReactor(XoRxDLinkerReactor* reactor) { m_reactors.add(reactor); }
    void removeReactor(XoRxDLinkerReactor* reactor) { m_reactors.remove(reactor); }

    // Sends a message to every loaded module, in order of loading (reversed for UnloadDocument).
    void broadcast(XoAppMessage message);
    // The number of the module that is handling a message, so that functions it registers can be assigned to it; 0 if
    // there is none.
    int currentModule() const { return m_current; }
    int setCurrentModule(int module) { return std::exchange(m_current, module); }  // Returns the previous one.
    int send(int module, XoAppMessage message);  // returns -1 if the module is no longer loaded

    // Set by the document manager. The visitor calls its argument once for every open drawing, which is current then.
    void setDocumentVisitor(std::function<void(const std::function<void()>&)> visitor);

    // Code that stores objects which can't simply be removed adds a check. It returns whether there are objects of the
    // given classes; if so, their module can't be unloaded.
    using LivingCheck = std::function<bool(const std::vector<XoRxClass*>& classes)>;
    void addLivingCheck(LivingCheck check);

private:
    struct Module;
    Module* find(const wchar_t* fileName) const;
    Volo::ErrorStatus open(Module& module, std::wstring& problem);
    void loadLinkedModules(const Module& module);
    Volo::ErrorStatus start(Module& module, std::wstring& problem);
    void close(Module& module);
    int send(Module& module, XoAppMessage message);
    static XoRxLibraryRange rangeOf(const Module& module);
    const wchar_t* reasonNotToUnload(const Module& module);  // null if it can be unloaded
    bool isNeeded(const Module& module) const;
    bool hasLivingObjects(const Module& module);

    std::vector<std::unique_ptr<Module>> m_modules;     // in the order of loading
    std::vector<std::unique_ptr<Module>> m_registered;  // added by registerEntry
    std::vector<void*> m_applications;
    std::vector<LivingCheck> m_livingChecks;
    std::function<void(const std::function<void()>&)> m_documentVisitor;
    XoReactorList<XoRxDLinkerReactor> m_reactors;
    int m_current = 0, m_lastNumber = 0;
};

XoRxDynamicLinker* xorxDynamicLinker();         // null if it was removed from the system registry
bool xorxAppIsLoaded(const wchar_t* fileName);  // ignores the folder and case
