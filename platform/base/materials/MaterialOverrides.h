// The overrides by which one entity differs from what its materials prescribe.
#pragma once

#include <optional>

#include "base/entity/Override.h"
#include "host/ge/Polyhedron.h"

class ZelDbEntity;

// Gives one component a material other than that of the entity or its style.
class ZelComponentMaterialOverride : public ZelOverride {
    XO_CLASS(ZelComponentMaterialOverride)

public:
    int16_t component = 0;
    int32_t subNumber = 0;  // which of several instances of the component
    XoDbObjectId material;

    // Returns the index of the entity's first override for the component, or -1.
    static int indexIn(const ZelDbEntity& entity, int component, int32_t subNumber);

    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;
    void relations(ZelRelations& out) const override;
};

// Places the material's surface hatch on one face, or takes it off. All geometry is in the entity's own coordinates.
class ZelDbSurfaceHatchOverride : public ZelOverride {
    XO_CLASS(ZelDbSurfaceHatchOverride)

public:
    int32_t faceTag = 0;                               // 1 to 127
    int32_t bodyId = 0;                                // the entity's bodies count from 1 in drawing order
    XoGePoint3d point;                                 // on the face; the origin of the pattern
    XoGeVector3d normal{0, 0, 1};                      // of a plane face
    std::optional<XoGePolyhedron::Cylinder> cylinder;  // of a cylindrical face
    XoDbObjectId representation;                       // the material representation in which it applies
    bool isShown = true;
    double rotation = 0;         // added to the angle of the material's hatch
    bool keepsGeometry = false;  // refitting leaves `normal` and `cylinder` as they are

    // Returns the index of the entity's surface hatch override with the number, or -1.
    static int indexIn(const ZelDbEntity& entity, int32_t number);
    static bool isAnyIn(const ZelDbEntity& entity);

    XoRxObject* clone() const override { return new ZelDbSurfaceHatchOverride(*this); }
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;
    void transformWithSizes(const XoGeMatrix3d& matrix) override;
};
