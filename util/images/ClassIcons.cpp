/*
 * Finds the icon for a class or object by asking for an icon number and a module name, which then
 * go to loadIcon. Where there is no icon, the number becomes -1, and loadIcon answers with a
 * common default icon and InvalidInput. classIconOrDefault builds on this and can create a
 * temporary object of the class to ask it instead.
 */
#include "util/images/ClassIcons.h"

#include "base/app/Decorators.h"
#include "base/app/IconQueries.h"
#include "base/data/DbObject.h"
#include "base/entity/DbEntity.h"
#include "host/rx/Class.h"
#include "system/resources/ResourceModule.h"
#include "util/images/CommonImages.h"

using Volo::ErrorStatus;

namespace {

constexpr int kCommonIcon = 69;        // among the common images
constexpr int32_t kPlainIcon = 13361;  // of the base module
constexpr int kSide = 16;

// In some classes, the objects define the icon. This creates an object to get it.
template <class Object>
std::unique_ptr<XoIcon> iconOfNew(const XoRxClass* objectClass,
                                  ErrorStatus (*iconOf)(const Object*, std::unique_ptr<XoIcon>&)) {
    // The object lives just until the return, while the icon is owned separately. The status isn't
    // needed: if the cast gives null, the icon stays null.
    const std::unique_ptr<XoRxObject> made(objectClass->create());
    std::unique_ptr<XoIcon> icon;
    iconOf(xoCast<Object>(made.get()), icon);
    return icon;
}

using IconQuery = bool (ZelIconQueryPE::*)(const XoDbObject&, int32_t, int&, ZelRmCString&) const;

// Both public queries share this code and differ in the member function they pass. An object
// without the extension is treated like one without an icon.
ErrorStatus iconFrom(IconQuery query, const XoDbObject* object, int32_t number, std::unique_ptr<XoIcon>& icon) {
    if (!object)
        return ErrorStatus::InvalidInput;
    const auto* const icons = xoCast<ZelIconQueryPE>(object->queryX(ZelIconQueryPE::desc()));
    int iconId = -1;
    ZelRmCString module;
    const bool hasIcon = icons && (icons->*query)(*object, number, iconId, module);
    // A failed query may have changed iconId, so -1 is passed explicitly.
    return Zelu::loadIcon(hasIcon ? iconId : -1, module.c_str(), icon);
}

}  // namespace

// Ok means that there was a number to load, not that loading worked: with a missing module, the
// status is Ok and the icon null. Callers that need an icon must test it too.
ErrorStatus Zelu::loadIcon(int32_t number, const wchar_t* moduleName, std::unique_ptr<XoIcon>& icon) {
    if (number == -1) {
        icon = ZelCommonImages().copyIcon(kCommonIcon, kSide, kSide);
        return ErrorStatus::InvalidInput;
    }
    const XoResourceModule* const module = ZelRm::GetResourceHandle(moduleName ? moduleName : L"");
    icon = module ? module->loadIcon(number, kSide, kSide) : nullptr;
    return ErrorStatus::Ok;
}

ErrorStatus Zelu::classIcon(const XoRxClass* objectClass, std::unique_ptr<XoIcon>& icon) {
    int number = -1;
    ZelRmCString module;
    const bool hasIcon = ZelDecoratorManager::classIconData(objectClass, number, module);
    return loadIcon(hasIcon ? number : -1, module.c_str(), icon);
}

ErrorStatus Zelu::productObjectIcon(const ZelDbObject* object, std::unique_ptr<XoIcon>& icon) {
    int number = -1;
    ZelRmCString module;
    if (!object)
        return ErrorStatus::InvalidInput;
    const bool hasIcon = object->iconData(number, module);
    return loadIcon(hasIcon ? number : -1, module.c_str(), icon);
}

ErrorStatus Zelu::productEntityIcon(const ZelDbEntity* entity, std::unique_ptr<XoIcon>& icon) {
    int number = -1;
    ZelRmCString module;
    if (!entity)
        return ErrorStatus::InvalidInput;
    const bool hasIcon = entity->iconData(number, module);
    return loadIcon(hasIcon ? number : -1, module.c_str(), icon);
}

ErrorStatus Zelu::iconFromQueryA(const XoDbObject* object, int32_t number, std::unique_ptr<XoIcon>& icon) {
    return iconFrom(&ZelIconQueryPE::queryA, object, number, icon);
}
ErrorStatus Zelu::iconFromQueryB(const XoDbObject* object, int32_t number, std::unique_ptr<XoIcon>& icon) {
    return iconFrom(&ZelIconQueryPE::queryB, object, number, icon);
}

std::unique_ptr<XoIcon> Zelu::classIconOrDefault(const XoRxClass* objectClass) {
    std::unique_ptr<XoIcon> icon;
    // The steps below are reached just when classIcon fails and leaves the icon null, which means
    // that the common default icon isn't available either.
    if (!objectClass || classIcon(objectClass, icon) == ErrorStatus::Ok || icon)
        return icon;
    if (objectClass->isDerivedFrom(ZelDbObject::desc()))
        return iconOfNew<ZelDbObject>(objectClass, &productObjectIcon);
    if (objectClass->isDerivedFrom(ZelDbEntity::desc()))
        return iconOfNew<ZelDbEntity>(objectClass, &productEntityIcon);
    // The status is ignored, so the result is null if this icon can't be loaded.
    loadIcon(kPlainIcon, L"ZelBase80", icon);
    return icon;
}

std::unique_ptr<XoIcon> Zelu::objectIcon(XoDbObjectId id) {
    return classIconOrDefault(id.runtimeClass());
}
