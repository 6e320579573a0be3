/*
 * Builds the process-wide registry on its first use, already filled with the class dictionary, the
 * services and the dynamic linker. Named hooks live outside it, in a map of their own that is also
 * made on demand and never destroyed.
 */
#include "host/rx/SystemRegistry.h"

#include "host/rx/DynamicLinker.h"

namespace {

// Never destroyed, because static objects of modules use the registry until the process ends.
XoRxDictionary* makeRegistry() {
    auto* registry = new XoRxDictionary;
    auto* services = new XoRxDictionary;
    services->put(L"KernelServices", new XoRxKernelServices);
    registry->put(L"ClassDictionary", xorxClassDictionary());
    registry->put(L"ServiceDictionary", services);
    registry->put(L"DynamicLinker", new XoRxDynamicLinker);
    return registry;
}

std::map<std::wstring, std::vector<XoNamedHook>, std::less<>>& namedHooks() {
    static auto* hooks = new std::map<std::wstring, std::vector<XoNamedHook>, std::less<>>;
    return *hooks;
}

}  // namespace

XoRxDictionary* xorxSystemRegistry() {
    static XoRxDictionary* registry = makeRegistry();
    return registry;
}

XoRxDictionary* xorxServiceDictionary() {
    return xorxRegistered<XoRxDictionary>(L"ServiceDictionary");
}

std::vector<XoNamedHook>& xorxNamedHooks(const wchar_t* name) {
    // An unknown name gets an empty list here. The reference stays valid afterwards, because hooks
    // are erased from the lists but names are never erased from the map.
    return namedHooks()[name];
}

void xorxRemoveNamedHooks(const std::function<bool(const void*)>& belongs) {
    for (auto& [name, hooks] : namedHooks())
        std::erase_if(hooks, [&](XoNamedHook hook) { return belongs(reinterpret_cast<const void*>(hook)); });
}
