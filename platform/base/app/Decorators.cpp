/*
 * Keeps a list of decorators that grows and shrinks as libraries come and go, and registers their
 * classes on request. registerPending must run after a library's static objects are constructed
 * and before its classes are looked up, because find goes through the host's class record. Icons
 * and display names then start from the decorator that find returns.
 */
#include "base/app/Decorators.h"

#include <typeindex>
#include <unordered_map>

#include "base/session/Session.h"
#include "system/resources/ResourceModule.h"

namespace {

// This is a function-local object because static constructors of other files use it.
std::vector<ZelRxClassDecorator*>& decorators() {
    static std::vector<ZelRxClassDecorator*> all;
    return all;
}

}  // namespace

void* zelBaseInstance = nullptr;

ZelRxClassDecorator::ZelRxClassDecorator(const std::type_info& type, const std::type_info& parent,
                                         XoRxClass* (*rxInit)(), XoRxClass* (*desc)(), void* const* instance,
                                         const XoString& appName, int iconId, int secondId)
    : m_type(type),
      m_parent(parent),
      m_rxInit(rxInit),
      m_desc(desc),
      m_instance(instance),
      m_appName(appName),
      m_iconId(iconId),
      m_secondId(secondId) {
    decorators().push_back(this);
}

ZelRxClassDecorator::~ZelRxClassDecorator() {
    std::erase(decorators(), this);
}

void ZelRxClassDecorator::registerClass() {
    m_registered = true;
    m_rxInit();
}

const ZelRxClassDecorator* ZelDecoratorManager::find(const wchar_t* className) {
    const XoRxClass* record = xorxFindClass(className);
    // The check matters: rxClass is null for a class that is not yet registered, so a null record
    // would match the first such decorator.
    if (record)
        for (const ZelRxClassDecorator* decorator : decorators())
            if (decorator->rxClass() == record)
                return decorator;
    return nullptr;
}

bool ZelDecoratorManager::classIconData(const XoRxClass* record, int& iconId, ZelRmCString& resourceModule) {
    const ZelRxClassDecorator* decorator = record ? find(record->name()) : nullptr;
    // Both outputs keep their values when this returns false.
    if (!decorator || decorator->iconId() < 0)
        return false;
    iconId = decorator->iconId();
    resourceModule = ZelRmCString(decorator->appName());
    return true;
}

void ZelDecoratorManager::registerPending() {
    std::unordered_map<std::type_index, ZelRxClassDecorator*> pending;
    for (ZelRxClassDecorator* decorator : decorators())
        if (!decorator->m_registered)
            pending.emplace(decorator->m_type, decorator);

    // Registers the chain of pending parents from the top down. If C derives from B and B from A,
    // and they are listed as C, B, A, the first call registers A, B and C, and the loop below then
    // skips B and A.
    const std::function<void(ZelRxClassDecorator*)> withParents = [&](ZelRxClassDecorator* decorator) {
        const auto parent = pending.find(decorator->m_parent);
        // The map is not updated during the walk, so a parent found in it may be registered
        // already.
        if (parent != pending.end() && !parent->second->m_registered)
            withParents(parent->second);
        decorator->registerClass();
    };
    for (ZelRxClassDecorator* decorator : decorators())
        if (!decorator->m_registered)
            withParents(decorator);
}

ZelRmCString Zel::displayName(const XoRxClass* record) {
    if (!record)
        return {};
    const ZelBaseSession* const session = zelBaseSession();
    if (session && session->showDxfClassNames && *record->dxfName())
        return record->dxfName();
    const ZelRxClassDecorator* const decorator = ZelDecoratorManager::find(record->name());
    ZelRmCString text;
    // The application's own text takes precedence over the base library's. A module without a
    // resource handle is passed over.
    for (const XoString& module : {decorator ? decorator->appName() : XoString(), XoString(L"ZelBase80")})
        if (const XoResourceModule* resources = module.empty() ? nullptr : ZelRm::GetResourceHandle(module))
            if (resources->loadString(record->name(), text))
                return text;
    return record->name();
}
