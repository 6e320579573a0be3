/*
 * Lets callers that know only the extension interface read, check and set the style of a product
 * entity. One shared object without data of its own serves the entities, which are passed in with
 * each call.
 */
#include "base/entity/StyleExtensions.h"

#include "base/data/Dictionaries.h"
#include "base/entity/DbEntity.h"

using Volo::ErrorStatus;

ZEL_CLASS_BODY(ZelDbEntityStyleExBase, XoRxObject, nullptr)
ZEL_CLASS_BODY(ZelDbEntityStyleEx, ZelDbEntityStyleExBase, nullptr)
ZEL_CLASS_BODY(ZelDbEntitySystemDefEx, ZelDbEntityStyleExBase, nullptr)
ZEL_CLASS_BODY(ZelDbEntityRoutingPrefEx, ZelDbEntityStyleExBase, nullptr)

void ZelDbEntityStyleEx::attachToEntities() {
    static ZelDbEntityStyleEx extension;
    ZelDbEntity::desc()->addExtension(desc(), &extension);
}

void ZelDbEntityStyleEx::detachFromEntities() {
    ZelDbEntity::desc()->removeExtension(desc());
}

ErrorStatus ZelDbEntityStyleEx::getStyleId(const XoDbObject& object, XoDbObjectId& style) const {
    const auto* entity = xoCast<ZelDbEntity>(&object);
    if (!entity || !entity->styleDictionaryKey())
        return ErrorStatus::NotApplicable;
    style = entity->styleId();
    return ErrorStatus::Ok;
}

ErrorStatus ZelDbEntityStyleEx::setStyleId(XoDbObject& object, XoDbObjectId style) const {
    const ErrorStatus status = checkStyle(object, style);
    return status == ErrorStatus::Ok ? static_cast<ZelDbEntity&>(object).setStyleId(style) : status;
}

ErrorStatus ZelDbEntityStyleEx::checkStyle(const XoDbObject& object, XoDbObjectId style) const {
    const auto* entity = xoCast<ZelDbEntity>(&object);
    if (!entity || !entity->styleDictionaryKey())
        return ErrorStatus::NotApplicable;
    const ZelDict styles(entity->styleDictionaryKey(), nullptr, entity->database());
    // A style without a name in this dictionary is refused, which keeps out styles of another kind
    // or from another drawing.
    return styles.nameOf(style).isEmpty() ? ErrorStatus::NotApplicable : ErrorStatus::Ok;
}
