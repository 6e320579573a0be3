// Material definitions. Entities and styles assign them to their components; how a material looks is stored in its
// display properties (MaterialDisplayProps.h).
#pragma once

#include "base/data/Dictionaries.h"

class ZelDbMaterialDef : public ZelDbStyle {
    XO_CLASS(ZelDbMaterialDef)

public:
    static constexpr const wchar_t* kDictionary = L"ZEL_MATERIAL_DEFS";

    bool hasStandard() const override { return true; }
    // Returns the first display properties that the definition owns, or KeyNotFound.
    Volo::ErrorStatus getDisplayPropsId(XoDbObjectId& id) const;
};

class ZelDbMaterialDefDictionary : public ZelDbDefDictionary {
    XO_CLASS(ZelDbMaterialDefDictionary)

public:
    explicit ZelDbMaterialDefDictionary(XoDbDatabase* db = nullptr);
    bool protectsStandard() const override { return true; }
};

namespace Zel {

XoDbObjectId defaultMaterial(XoDbDatabase* db);  // "Standard", created on demand
bool isMaterialDef(XoDbObjectId id);
// Whether an object of `db` may use the material: Ok also for the null id, otherwise WrongClass, WasErased or
// OtherDocument. An object outside a drawing (`db` is null) may use the materials of any drawing.
Volo::ErrorStatus checkMaterial(XoDbObjectId material, const XoDbDatabase* db);

}  // namespace Zel
