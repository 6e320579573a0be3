/*
 * Implements the search, filing and scaling of the two kinds of material override. Both indexIn
 * functions and isAnyIn go through firstIndex, which walks the entity's mixed list of overrides
 * and skips those of other classes. Each fileIn must read exactly the sequence that its fileOut
 * writes: the base class, a version, then the fields.
 */
#include "base/materials/MaterialOverrides.h"

#include "base/entity/DbEntity.h"

using Volo::ErrorStatus;

ZEL_CLASS_BODY(ZelComponentMaterialOverride, ZelOverride, xorxMake<ZelComponentMaterialOverride>)
ZEL_CLASS_BODY(ZelDbSurfaceHatchOverride, ZelOverride, xorxMake<ZelDbSurfaceHatchOverride>)

namespace {

// Shared by both classes, so raising it for a change in one also changes the version that the
// other writes.
constexpr int16_t kOverrideVersion = 1;

// The index counts overrides of every class, so it can be passed directly to overrideAt. If a
// hatch override follows one material override, its index is 1, not 0.
template <class Override, class Matches>
int firstIndex(const ZelDbEntity& entity, Matches matches) {
    for (int i = 0; i < entity.overrideCount(); ++i)
        if (const auto* candidate = xoCast<Override>(entity.overrideAt(i)); candidate && matches(*candidate))
            return i;
    return -1;
}

}  // namespace

// --- Component material ---

int ZelComponentMaterialOverride::indexIn(const ZelDbEntity& entity, int component, int32_t subNumber) {
    // Both numbers must match: an override for another instance of the same component is not
    // found.
    return firstIndex<ZelComponentMaterialOverride>(
        entity, [&](const auto& one) { return one.component == component && one.subNumber == subNumber; });
}

void ZelComponentMaterialOverride::relations(ZelRelations& out) const {
    out.append({material, ZelRelationKind::Style});
}

ErrorStatus ZelComponentMaterialOverride::fileOut(XoDbDwgFiler* filer) const {
    ZelOverride::fileOut(filer);
    ZelClassVersion::write(filer, kOverrideVersion);
    filer->writeInt16(component);
    filer->writeInt32(subNumber);
    return filer->writeHardPointerId(material);
}

ErrorStatus ZelComponentMaterialOverride::fileIn(XoDbDwgFiler* filer) {
    int16_t version = 0;
    ZelOverride::fileIn(filer);
    // The version precedes the fields, so that an unsuccessful check returns before any field of
    // this class is changed.
    if (const ErrorStatus status = ZelClassVersion::read(filer, version, kOverrideVersion); status != ErrorStatus::Ok)
        return status;
    filer->readInt16(component);
    filer->readInt32(subNumber);
    return filer->readHardPointerId(material);
}

// --- Surface hatch ---

int ZelDbSurfaceHatchOverride::indexIn(const ZelDbEntity& entity, int32_t number) {
    return firstIndex<ZelDbSurfaceHatchOverride>(entity, [&](const auto& one) { return one.number() == number; });
}

bool ZelDbSurfaceHatchOverride::isAnyIn(const ZelDbEntity& entity) {
    // Accepts any surface hatch override, including those that hide the hatch.
    return firstIndex<ZelDbSurfaceHatchOverride>(entity, [](const auto&) { return true; }) >= 0;
}

// The geometry is in the entity's own coordinates. The entity's frame is moved and rotated by the matrix, so that only
// its scale must be applied here.
void ZelDbSurfaceHatchOverride::transformWithSizes(const XoGeMatrix3d& matrix) {
    // With a scale of 2, the point (3, 0, 1) becomes (6, 0, 2) and a radius of 0.5 becomes 1. The
    // normal, the cylinder's axis and the rotation are directions or angles, which a uniform scale
    // leaves as they are.
    const XoGeMatrix3d scaling = XoGeMatrix3d::scaling(matrix.scale());
    point = scaling * point;
    if (cylinder) {
        cylinder->origin = scaling * cylinder->origin;
        cylinder->radius *= matrix.scale();
    }
}

ErrorStatus ZelDbSurfaceHatchOverride::fileOut(XoDbDwgFiler* filer) const {
    ZelOverride::fileOut(filer);
    ZelClassVersion::write(filer, kOverrideVersion);
    filer->writeInt32(faceTag);
    filer->writeInt32(bodyId);
    filer->writePoint3d(point);
    filer->writeVector3d(normal);
    // Tells fileIn whether the three values of the cylinder follow. Without it, a plane face's
    // record could not be told from a cylindrical one.
    filer->writeBool(cylinder.has_value());
    if (cylinder) {
        filer->writePoint3d(cylinder->origin);
        filer->writeVector3d(cylinder->axis);
        filer->writeDouble(cylinder->radius);
    }
    filer->writeHardPointerId(representation);
    filer->writeBool(isShown);
    filer->writeDouble(rotation);
    return filer->writeBool(keepsGeometry);
}

ErrorStatus ZelDbSurfaceHatchOverride::fileIn(XoDbDwgFiler* filer) {
    int16_t version = 0;
    ZelOverride::fileIn(filer);
    if (const ErrorStatus status = ZelClassVersion::read(filer, version, kOverrideVersion); status != ErrorStatus::Ok)
        return status;
    bool isCylindrical = false;
    filer->readInt32(faceTag);
    filer->readInt32(bodyId);
    filer->readPoint3d(point);
    filer->readVector3d(normal);
    filer->readBool(isCylindrical);
    // The object can hold a cylinder from before, which must not survive if the filed face is
    // plane.
    cylinder.reset();
    if (isCylindrical) {
        // The optional needs a value before its members can be read into.
        cylinder = XoGePolyhedron::Cylinder{};
        filer->readPoint3d(cylinder->origin);
        filer->readVector3d(cylinder->axis);
        filer->readDouble(cylinder->radius);
    }
    filer->readHardPointerId(representation);
    filer->readBool(isShown);
    filer->readDouble(rotation);
    return filer->readBool(keepsGeometry);
}
