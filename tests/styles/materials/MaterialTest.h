// A drawing with the sample materials, seen from a corner.
#pragma once

#include "base/entity/MassElem.h"
#include "base/materials/MaterialDef.h"
#include "tests/styles/StylesTest.h"

using Volo::ErrorStatus;
using XoDb::OpenMode;

class MaterialTest : public StylesTest {
protected:
    // Reading the output at the end discards what the samples printed, so a test sees only the
    // text of its own commands.
    MaterialTest() {
        run(L"ZelMaterial\nHardwire\n\n");
        lookFrom({1, -1, 1});
        output();
    }

    XoDbObjectId material(const wchar_t* name) const { return ZelDbMaterialDefDictionary(database()).idOf(name); }
    XoDbObjectId addBox(const XoGeVector3d& size, const wchar_t* materialName, const XoGeMatrix3d& placement = {}) {
        // The box is sized before it is placed, and component 1 gets the material. Then append
        // takes over ownership.
        auto box = std::make_unique<ZelDbMassElem>();
        box->setSize(size.x, size.y, size.z);
        box->transformBy(placement);
        box->assignComponentMaterials({1}, {material(materialName)});
        return append(std::move(box));
    }
};
