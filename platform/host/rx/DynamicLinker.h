// Loads modules into the host, sends them their messages and lets them go again without a trace.
//
// A module is a library that exports
//   int xorxLibraryMain(int reason, void* library)      1 on opening, 0 on closing; answers 1 when all is well
//   uint32_t xorxGetApiVersion(uint32_t check)          see xorxAnswerApiVersion
//   int xorxEntryPoint(int message, void* application)  XoAppMessage; 0 when all is well
#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "host/rx/ReactorList.h"
#include "host/rx/Service.h"

constexpr uint32_t XO_API_VERSION = 0x00290001;

enum class XoAppMessage : int { Init = 1, Unload = 2, LoadDocument = 3, UnloadDocument = 4, InvokeLisp = 5 };
using XoAppEntry = int (*)(int message, void* application);

// What a module's xorxGetApiVersion answers; `check` is a variable of the module that starts at 0.
uint32_t xorxAnswerApiVersion(uint32_t& check, uint32_t argument);

class XoRxDLinkerReactor : public XoRxObject, public XoListedReactor {
    XO_CLASS(XoRxDLinkerReactor)
public:
    // The text is the module's path as it was given.
    virtual void moduleWillBeLoaded(const wchar_t*) {}
    virtual void moduleWasLoaded(const wchar_t*) {}
    virtual void moduleLoadAborted(const wchar_t*) {}
    virtual void moduleWillBeUnloaded(const wchar_t*) {}
    virtual void moduleWasUnloaded(const wchar_t*) {}
    virtual void moduleUnloadAborted(const wchar_t*) {}
};

// The addresses of one library.
class XoRxLibraryRange {
public:
    static XoRxLibraryRange around(const void* addressInside);

    bool contains(const void* address) const;
    // An object that lies in the library, or whose functions do. Only its first word is read, and that only when the
    // object lies elsewhere, since the library may be closed already.
    bool owns(const void* object) const;
    template <class Result, class... Args>
    bool contains(const std::function<Result(Args...)>& function) const {
        if (auto* plain = function.template target<Result (*)(Args...)>())
            return contains(reinterpret_cast<const void*>(*plain));
        return contains(&function.target_type());
    }

private:
    std::vector<std::pair<uintptr_t, uintptr_t>> m_segments;
};

class XoRxDynamicLinker : public XoRxObject {
    XO_CLASS(XoRxDynamicLinker)
public:
    XoRxDynamicLinker();
    ~XoRxDynamicLinker() override;

    // A bare file name is looked for beside the host library. FileNotFound, NotDone for a file that is no library,
    // InvalidInput when it is not made for this host or refuses; AlreadyInState when it is loaded. With `report` a
    // failure is also printed. `asCommand` tells that the user asked for it.
    Volo::ErrorStatus loadModule(const wchar_t* path, bool report, bool asCommand = false);
    // KeyNotFound when it is not loaded; InvalidInput, with a line for the user, while another loaded module needs it
    // or objects of its classes live.
    Volo::ErrorStatus unloadModule(const wchar_t* path, bool asCommand = false);

    bool isLoaded(const wchar_t* fileName) const;                   // by the last step of the path, without case
    void* symbol(const wchar_t* fileName, const char* name) const;  // null when not loaded or not there
    std::vector<std::wstring> loadedModules() const;                // in order of loading

    // An application announces itself while it is being started; `application` is what its entry was called with.
    void declareApplication(void* application);
    bool isDeclared(const void* application) const;
    // Modules that are part of another library: loaded and unloaded by the messages to their entry alone.
    void registerEntry(int kind, const wchar_t* applicationName, const wchar_t* fileName, XoAppEntry entry);
    // Modules that are only a name and a table of functions. They raise the same notices.
    using Symbols = std::map<std::string, void*, std::less<>>;
    void declareModule(const wchar_t* fileName, Symbols symbols = {});
    void withdrawModule(const wchar_t* fileName);

    void registerService(const wchar_t* name, XoRxService* service);  // in the service dictionary
    void unregisterService(const wchar_t* name);

    void addReactor(XoRxDLinkerReactor* reactor) { m_reactors.add(reactor); }
    void removeReactor(XoRxDLinkerReactor* reactor) { m_reactors.remove(reactor); }

    // Sends a message to every loaded module, in order of loading (reversed for UnloadDocument).
    void broadcast(XoAppMessage message);
    // The module that a message is being sent to, for functions it defines meanwhile; 0 for none.
    int currentModule() const { return m_current; }
    int send(int module, XoAppMessage message);  // -1 when the module is gone

    // The document manager's part: calls its argument once for every open drawing, with that one current.
    void setDocumentVisitor(std::function<void(const std::function<void()>&)> visitor);

    // Whoever keeps functions of modules (commands, timers, callbacks) adds a check. It runs before a library is
    // closed, takes out what still belongs to it and answers a line for each.
    using LeftoverCheck = std::function<std::vector<std::wstring>(const XoRxLibraryRange&)>;
    void addLeftoverCheck(LeftoverCheck check);

    // Whoever keeps objects that can't be taken out adds a check: whether there are any of the classes of a module.
    using LivingCheck = std::function<bool(const std::vector<XoRxClass*>& classes)>;
    void addLivingCheck(LivingCheck check);

private:
    struct Module;
    Module* find(const wchar_t* fileName) const;
    Volo::ErrorStatus open(Module& module, std::wstring& problem);
    Volo::ErrorStatus start(Module& module, std::wstring& problem);
    void close(Module& module);
    int send(Module& module, XoAppMessage message);
    static XoRxLibraryRange rangeOf(const Module& module);
    const wchar_t* reasonToStay(const Module& module) const;  // null when it may go
    bool isNeeded(const Module& module) const;
    bool hasLivingObjects(const Module& module) const;

    std::vector<std::unique_ptr<Module>> m_modules;     // loaded, in order
    std::vector<std::unique_ptr<Module>> m_registered;  // entries that wait to be loaded
    std::vector<void*> m_applications;
    std::vector<LeftoverCheck> m_leftoverChecks;
    std::vector<LivingCheck> m_livingChecks;
    std::function<void(const std::function<void()>&)> m_documentVisitor;
    XoReactorList<XoRxDLinkerReactor> m_reactors;
    int m_current = 0, m_lastNumber = 0;
};

XoRxDynamicLinker* xorxDynamicLinker();         // null when it was taken out of the system registry
bool xorxAppIsLoaded(const wchar_t* fileName);  // by the last step of the path, without case
