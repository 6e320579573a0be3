/*
 * Turns surface hatch overrides into movable symbols and writes the user's changes back.
 * makeComponents places a component on the face for each chosen override, and the component
 * remembers its starting frame. On commit, the editor opens the components, erased ones included,
 * and commitComponent finds the override again, applies the movement to a copy and replaces the
 * original. Component and override are linked by the override's number rather than its index,
 * because indexes shift when an override is removed.
 */
#include "base/materials/SurfaceHatchEditor.h"

#include <numbers>

#include "base/display/DisplayObjects.h"
#include "base/display/StreamVolo.h"
#include "base/materials/MaterialOverrides.h"
#include "host/db/Opened.h"

using Volo::ErrorStatus;
using XoDb::OpenMode;

ZEL_DB_CLASS_BODY(ZelDbSurfaceHatchComponent, ZelDbInplaceComponent, xorxMake<ZelDbSurfaceHatchComponent>,
                  L"ZEL_SURFACE_HATCH_COMPONENT")
ZEL_DB_CLASS_BODY(ZelDbSurfaceHatchEditor, ZelDbInplaceEditor, xorxMake<ZelDbSurfaceHatchEditor>,
                  L"ZEL_SURFACE_HATCH_EDITOR")

namespace {

constexpr int16_t kComponentVersion = 1;
constexpr double kSymbolShare = 0.05;  // radius of the symbol as a fraction of the parent's diagonal

const ZelStandardRepresentation kHatchRepresentation(L"SurfaceHatchComponent",
                                                     ZelStandardRepresentation::kPlanSet |
                                                         ZelStandardRepresentation::kModelSet,
                                                     []() { return new ZelDbDispRep(L"ZelDbSurfaceHatchComponent"); });

// Returns the vector from the cylinder's axis to the point, perpendicular to the axis.
XoGeVector3d radialOffset(const XoGePolyhedron::Cylinder& cylinder, const XoGePoint3d& point) {
    // The axis is normalized first, so the dot product is the length along it. For an axis along Z
    // through the origin, the point (3, 4, 7) gives (3, 4, 0).
    const XoGeVector3d axis = cylinder.axis.normal(), offset = point - cylinder.origin;
    return offset - axis * offset.dotProduct(axis);
}

// On a cylinder, the normal points away from the axis and depends on the override's current point,
// so it changes when the point does.
XoGeVector3d surfaceNormal(const ZelDbSurfaceHatchOverride& hatch) {
    return hatch.cylinder ? radialOffset(*hatch.cylinder, hatch.point).normal() : hatch.normal;
}

XoGePoint3d nearestOnSurface(const ZelDbSurfaceHatchOverride& hatch, const XoGePoint3d& point) {
    if (!hatch.cylinder)
        return XoGePlane(hatch.point, hatch.normal).closestPoint(point);
    // Subtracting the radial part leads to the foot of the point on the axis, from which the
    // radius is measured outwards. With radius 10 and a Z axis through the origin, (3, 4, 7)
    // becomes (6, 8, 7).
    const XoGeVector3d radial = radialOffset(*hatch.cylinder, point);
    return point - radial + radial.normal() * hatch.cylinder->radius;
}

// The sum of the three edges is the diagonal of the parent's box. A box of 3 by 4 by 12 has a
// diagonal of 13 and gets a radius of 0.65. Without extents, the radius is 1.
double symbolRadius(const ZelDbEntity& parent) {
    XoGePoint3d corner;
    XoGeVector3d edges[3];
    return parent.localExtents(corner, edges) ? (edges[0] + edges[1] + edges[2]).length() * kSymbolShare : 1;
}

ErrorStatus commitComponent(const ZelDbSurfaceHatchComponent& component, ZelDbEntity& parent) {
    const int index = ZelDbSurfaceHatchOverride::indexIn(parent, component.overrideNumber());
    // The override can be gone by now, and then there is nothing to update. This counts as
    // success, so the remaining components are still committed.
    if (index < 0)
        return ErrorStatus::Ok;
    // The changes go to a copy, because the parent's own override is replaced as a whole and only
    // once the parent is writable.
    auto hatch =
        std::make_unique<ZelDbSurfaceHatchOverride>(*xoCast<ZelDbSurfaceHatchOverride>(parent.overrideAt(index)));
    // An erased component skips applyChanges. One that has not moved returns here, so the parent
    // isn't opened for writing without need.
    if (!component.isErased() && !component.applyChanges(parent, *hatch))
        return ErrorStatus::Ok;
    // An earlier component of the same commit may already have upgraded the parent, so the upgrade
    // is made only if it is still required.
    if (const ErrorStatus status = parent.isWritable() ? ErrorStatus::Ok : parent.upgradeOpen();
        status != ErrorStatus::Ok)
        return status;
    return component.isErased() ? parent.removeOverrideAt(index) : parent.replaceOverrideAt(index, std::move(hatch));
}

}  // namespace

// --- Component ---

ZelDbSurfaceHatchComponent::ZelDbSurfaceHatchComponent(const ZelDbEntity& parent,
                                                       const ZelDbSurfaceHatchOverride& hatch)
    : m_overrideNumber(hatch.number()), m_radius(symbolRadius(parent)) {
    const XoGePlane plane(hatch.point, surfaceNormal(hatch));
    // The right-hand factor acts first: the symbol is turned about Z by the pattern's rotation and
    // then laid onto the face at the pattern's origin.
    const XoGeMatrix3d onFace =
        XoGeMatrix3d().setCoordSystem(hatch.point, plane.xAxis(), plane.yAxis(), plane.normal()) *
        XoGeMatrix3d::rotation(hatch.rotation, XoGeVector3d::kZAxis, XoGePoint3d::kOrigin);
    setCoordinateSystem(parent.localToWorld() * onFace);
    // The later comparison in applyChanges is against this frame, so it must be taken after the
    // coordinate system is set.
    m_startFrame = localToWorld();
    m_startDirection = onFace * XoGeVector3d::kXAxis;
}

bool ZelDbSurfaceHatchComponent::applyChanges(const ZelDbEntity& parent, ZelDbSurfaceHatchOverride& hatch) const {
    if (localToWorld().isEqualTo(m_startFrame))
        return false;
    const XoGeMatrix3d toParent = parent.worldToLocal() * localToWorld();
    const XoGeVector3d direction = toParent * XoGeVector3d::kXAxis;
    // The signed angle about the surface normal from the starting X axis to the present one: the
    // cross product supplies the sine and the dot product the cosine. From (1, 0, 0) to (0, 1, 0)
    // with normal Z, this is atan2(1, 0), a quarter turn.
    const double turn = std::atan2(m_startDirection.crossProduct(direction).dotProduct(surfaceNormal(hatch)),
                                   m_startDirection.dotProduct(direction));
    // The turn is added to the override's present rotation, which keeps a value set elsewhere
    // since the start. The remainder stays within half a turn either way: 1.5 pi becomes -0.5 pi.
    hatch.rotation = std::remainder(hatch.rotation + turn, 2 * std::numbers::pi);
    // Must follow the computation of the turn, which uses the normal at the old point. The symbol
    // can be dragged off the face, so its origin is brought back to the surface.
    hatch.point = nearestOnSurface(hatch, toParent * XoGePoint3d::kOrigin);
    return true;
}

// Draws a circle with a line along the pattern and a shorter line across it.
void ZelDbSurfaceHatchComponent::displayItems(const ZelDbDispRep&, ZelDispItems& items) const {
    items.push_back(std::make_unique<ZelDispItem>(id(), L"Origin", 1, [radius = m_radius](ZelStreamVolo& stream) {
        stream.drawCircle(XoGePoint3d::kOrigin, radius, XoGeVector3d::kZAxis);
        stream.drawLineSegment({-radius, 0, 0}, {2 * radius, 0, 0});
        stream.drawLineSegment({0, -radius, 0}, {0, radius, 0});
    }));
}

ErrorStatus ZelDbSurfaceHatchComponent::fileOut(XoDbDwgFiler* filer) const {
    ZelDbEntity::fileOut(filer);
    ZelClassVersion::write(filer, kComponentVersion);
    filer->writeInt32(m_overrideNumber);
    filer->writeDouble(m_radius);
    // The starting frame and direction are filed too, so that a component read back still measures
    // its movement from the original position.
    filer->writeMatrix3d(m_startFrame);
    return filer->writeVector3d(m_startDirection);
}

ErrorStatus ZelDbSurfaceHatchComponent::fileIn(XoDbDwgFiler* filer) {
    int16_t version = 0;
    ZelDbEntity::fileIn(filer);
    if (const ErrorStatus status = ZelClassVersion::read(filer, version, kComponentVersion); status != ErrorStatus::Ok)
        return status;
    filer->readInt32(m_overrideNumber);
    filer->readDouble(m_radius);
    filer->readMatrix3d(m_startFrame);
    return filer->readVector3d(m_startDirection);
}

// --- Editor ---

ErrorStatus ZelDbSurfaceHatchEditor::makeComponents(ZelDbEntity& parent) {
    for (int i = 0; i < parent.overrideCount(); ++i) {
        const auto* hatch = xoCast<ZelDbSurfaceHatchOverride>(parent.overrideAt(i));
        // The number 0 selects all surface hatch overrides. Overrides of other classes are skipped
        // in either case.
        if (!hatch || (m_overrideNumber != 0 && hatch->number() != m_overrideNumber))
            continue;
        auto component = std::make_unique<ZelDbSurfaceHatchComponent>(parent, *hatch);
        // The defaults come first, so that the properties taken from the parent replace them.
        component->setDatabaseDefaults(database());
        component->takeProperties(&parent);
        if (const ErrorStatus status = addComponent(std::move(component)); status != ErrorStatus::Ok)
            return status;
    }
    return ErrorStatus::Ok;
}

ErrorStatus ZelDbSurfaceHatchEditor::commit(XoDbObject*) {
    const XoDbOpened<ZelDbEntity> parent(parentId());
    ErrorStatus status = parent.status();
    // If the parent can't be opened, the status keeps the loop from running and the parent from
    // being dereferenced. The first failure ends the loop, and what earlier components changed is
    // not undone here.
    for (int i = 0; i < componentCount() && status == ErrorStatus::Ok; ++i) {
        // Erased components must open as well, because erasing one is how the user removes its
        // override.
        const XoDbOpened<ZelDbSurfaceHatchComponent> component(componentAt(i), OpenMode::ForRead, {.erased = true});
        status = component ? commitComponent(*component, *parent) : component.status();
    }
    return status;
}

ErrorStatus ZelDbSurfaceHatchEditor::fileOut(XoDbDwgFiler* filer) const {
    ZelDbInplaceEditor::fileOut(filer);
    return filer->writeInt32(m_overrideNumber);
}

ErrorStatus ZelDbSurfaceHatchEditor::fileIn(XoDbDwgFiler* filer) {
    ZelDbInplaceEditor::fileIn(filer);
    return filer->readInt32(m_overrideNumber);
}
