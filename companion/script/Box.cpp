/*
 * Makes an axis-aligned mass element from a script directive that names two corners and optionally
 * a material and a height. The size is checked before the drawing is touched. Inside the change
 * the element gets its defaults first, then its location and material, and is appended last, so a
 * material that isn't found stops the box from being added.
 */
#include "base/entity/MassElem.h"
#include "base/materials/MaterialDef.h"
#include "host/ed/script/ScriptEntries.h"

namespace {

void assignMaterial(ZelDbMassElem& box, const std::wstring& name, XoDbDatabase& drawing) {
    constexpr int kBody = 1;
    ZelDbMaterialDefDictionary materials(&drawing);
    materials.open();
    const XoDbObjectId material = materials.idOf(name.c_str());
    if (material.isNull())
        throw XoScriptError{L"no material " + name};
    xoScriptRequire(box.assignComponentMaterials({kBody}, {material}));
}

void addBox(const XoScriptArguments& arguments) {
    XoDbExtents extents;
    extents.addPoint(arguments.point(0));
    extents.addPoint(arguments.point(1));
    // The height works as a third point above the lowest corner, so it can extend the box but not
    // shrink it: corners at z 0 and 5 with height 3 still give 5.
    if (arguments.count() > 3)
        extents.addPoint(extents.minPoint() + XoGeVector3d(0, 0, arguments.real(3)));
    const XoGeVector3d size = extents.size();
    auto box = std::make_unique<ZelDbMassElem>();
    // One infinite or NaN side makes the squared length non-finite as well, so a single test
    // covers the three sides.
    if (!std::isfinite(size.lengthSqrd()) || box->setSize(size.x, size.y, size.z) != Volo::ErrorStatus::Ok)
        throw XoScriptError{L"the corners must differ in x, y and z"};
    xoScriptChangeDrawing([&](XoDbDatabase& drawing) {
        box->initFromDatabase(&drawing);
        // The location is the middle of the base, not of the solid: corners 0,0,0 and 4,2,3 give
        // 2,1,0.
        xoScriptRequire(box->setLocation({extents.centre().x, extents.centre().y, extents.minPoint().z}));
        if (!arguments.optionalWord(2).empty())
            assignMaterial(*box, arguments.word(2), drawing);
        xoScriptAppend(std::move(box));
    });
}
const XoScriptDirective kBox(L"box CORNER CORNER [MATERIAL [HEIGHT]]",
                             L"Makes a solid box along the world axes; with a height, the corners can be x,y.",
                             &addBox);

}  // namespace
