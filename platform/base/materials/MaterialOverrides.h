// Overrides that give a single entity another material, or another surface hatch than its materials define.
#pragma once

#include <optional>

#include "base/data/Override.h"
#include "host/ge/Polyhedron.h"

class ZelDbEntity;

// Gives one component a material other than that of the entity or its style.
class ZelComponentMaterialOverride : public ZelOverride {
    XO_CLASS(ZelComponentMaterialOverride)

public:
    int16_t component = 0;
    int32_t subNumber = 0;  // distinguishes several instances of the component
    XoDbObjectId material;

    // Returns the index of the entity's first override for the component, or -1.
    static int indexIn(const ZelDbEntity& entity, int component, int32_t subNumber);

    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;
    void relations(ZelRelations& out) const override;
};

// Shows the material's surface hatch on one face or hides it there. All geometry is in the entity's own coordinates.
class ZelDbSurfaceHatchOverride : public ZelOverride {
    XO_CLASS(ZelDbSurfaceHatchOverride)

public:
    int32_t faceTag = 0;                               // 1 to 127
    int32_t bodyId = 0;                                // bodies are numbered from 1 in drawing order
    XoGePoint3d point;                                 // the origin of the pattern on the face
    XoGeVector3d normal{0, 0, 1};                      // if the face is plane
    std::optional<XoGePolyhedron::Cylinder> cylinder;  // if the face is cylindrical
    XoDbObjectId representation;                       // the material representation for which the override applies
    bool isShown = true;
    double rotation = 0;         // added to the angle of the material's hatch
    bool keepsGeometry = false;  // if set, refitting doesn't change `normal` and `cylinder`

    // Returns the index of the entity's surface hatch override with the number, or -1.
    static int indexIn(const ZelDbEntity& entity, int32_t number);
    static bool isAnyIn(const ZelDbEntity& entity);

    XoRxObject* clone() const override { return new ZelDbSurfaceHatchOverride(*this); }
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;
    void transformWithSizes(const XoGeMatrix3d& matrix) override;
};
