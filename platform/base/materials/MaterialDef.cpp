/*
 * Finds the display properties of a material and the standard material of a drawing, and decides
 * whether an object may use a given material. The checks ask only the id for its class, state and
 * drawing, and do not open the material.
 */
#include "base/materials/MaterialDef.h"

using Volo::ErrorStatus;

ZEL_DB_CLASS_BODY(ZelDbMaterialDef, ZelDbStyle, xorxMake<ZelDbMaterialDef>, L"ZEL_MATERIAL_DEF")
ZEL_CLASS_BODY(ZelDbMaterialDefDictionary, ZelDbDefDictionary, xorxMake<ZelDbMaterialDefDictionary>)

ErrorStatus ZelDbMaterialDef::getDisplayPropsId(XoDbObjectId& id) const {
    // Erased records are passed over. If none is left, the id of the caller stays as it was.
    for (const ZelDisplayPropsRecord& record : appearance().displayRecords())
        if (!record.properties.isErased()) {
            id = record.properties;
            return ErrorStatus::Ok;
        }
    return ErrorStatus::KeyNotFound;
}

ZelDbMaterialDefDictionary::ZelDbMaterialDefDictionary(XoDbDatabase* db)
    : ZelDbDefDictionary(ZelDbMaterialDef::kDictionary, ZelDbMaterialDef::desc(), db) {}

XoDbObjectId Zel::defaultMaterial(XoDbDatabase* db) {
    ZelDbMaterialDefDictionary materials(db);
    materials.open();
    return materials.idOf(kStandardName);
}

bool Zel::isMaterialDef(XoDbObjectId id) {
    // An id may have no class, so the pointer is tested before it is used.
    return id.runtimeClass() && id.runtimeClass()->isDerivedFrom(ZelDbMaterialDef::desc());
}

ErrorStatus Zel::checkMaterial(XoDbObjectId material, const XoDbDatabase* db) {
    // The order decides the answer: an erased object that is not a material gives WrongClass, not
    // WasErased.
    if (material.isNull())
        return ErrorStatus::Ok;
    if (!isMaterialDef(material))
        return ErrorStatus::WrongClass;
    if (material.isErased())
        return ErrorStatus::WasErased;
    return !db || material.database() == db ? ErrorStatus::Ok : ErrorStatus::OtherDocument;
}
