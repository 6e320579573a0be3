// What "%show object" prints about materials and surface hatches.
#include "base/entity/DbEntity.h"
#include "base/materials/MaterialOverrides.h"
#include "host/ed/script/ScriptEntries.h"
#include "system/process/Output.h"

namespace {

std::wstring hatchLine(const ZelDbSurfaceHatchOverride& hatch) {
    // The cylinder pointer is null for a surface without one. The line then gives the normal, and
    // otherwise the radius, so the reader can tell the two kinds apart by that word.
    const std::wstring surface = hatch.cylinder ? L"radius " + xoScriptNumber(hatch.cylinder->radius)
                                                : L"normal " + xoScriptVector(hatch.normal);
    // Point and normal are printed as stored, without a transform to world coordinates.
    return xoFormat(L"surface hatch %d face %d at %s %s rotation %s %s", hatch.number(), hatch.faceTag,
                    xoScriptPoint(hatch.point), surface, xoScriptAngle(hatch.rotation),
                    hatch.isShown ? L"shown" : L"hidden");
}

void describeMaterials(const ZelDbEntity& entity, XoScriptLines& lines) {
    XoDbObjectIdArray materials;
    entity.materialIds(materials);
    // An entity without materials adds no line here, and an id that occurs twice is printed twice.
    for (const XoDbObjectId material : materials)
        lines.push_back(L"material " + xoScriptName(material));
    // The list can hold overrides of other kinds. The cast gives null for those, and they are
    // passed over.
    for (int i = 0; i < entity.overrideCount(); ++i)
        if (const auto* hatch = xoCast<ZelDbSurfaceHatchOverride>(entity.overrideAt(i)))
            lines.push_back(hatchLine(*hatch));
}
const XoScriptObjectLines kMaterialLines(L"objects with materials: material, surface hatch (in own coordinates)",
                                         &describeMaterials);

}  // namespace
