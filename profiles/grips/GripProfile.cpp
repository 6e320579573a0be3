/*
 * Turns drags of the grips on a profile's vertices and edges, and values typed into their
 * dimensions, into changes of the object's profile. A drag enters through moveObject, which for
 * these two kinds first drops the outline refused before, then picks an operation by the current
 * edit mode. The operation makes a changed copy of the profile, and applyProfile hands that copy
 * to the factory, which sets it on the object. Offsets arrive in world coordinates and are
 * converted to the profile's plane where an operation needs them. Hovering takes a separate path
 * that builds thin faces along the edges.
 */
#include "profiles/grips/GripProfile.h"

#include "base/geometry/Profile.h"
#include "base/grip/EditMode.h"
#include "grips/GripAdditionalGraphicsProfile.h"
#include "grips/dimensions/DimensionsLength.h"
#include "host/db/entities/Entity.h"
#include "profiles/grips/GripFactoryProfile.h"
#include "profiles/grips/ProfileEdits.h"
#include "siblings/modeler/Ostrel.h"
#include "util/ClassAnnouncement.h"

using Volo::ErrorStatus;

ZEL_CORE_CLASS_BODY(ZelGripProfile, ZelGrip, nullptr)
ZEL_CORE_CLASS_BODY(ZelGripProfileVertex, ZelGripProfile, nullptr, ZelClassIcon::ProfileVertex)
ZEL_CORE_CLASS_BODY(ZelGripProfileEdge, ZelGripProfile, nullptr, ZelClassIcon::ProfileEdge)

namespace {

constexpr int32_t kNoMode = ZelGripEditModeSwitchBase::kNoMode;

int32_t modeOf(const ZelGrip& grip) {
    // A grip without a mode switch reports kNoMode, which has no case of its own in the moveObject
    // overrides.
    return grip.editModeSwitch() ? grip.editModeSwitch()->currentModeNumber() : kNoMode;
}

}  // namespace

// ---- what both kinds share ----

ZelGripProfile::ZelGripProfile(ZelGripFactoryProfile* factory, XoDbEntity* object, int32_t pointIndex)
    : ZelGrip(factory, object, pointIndex) {}
ZelGripProfile::~ZelGripProfile() = default;

ZelGripFactoryProfile* ZelGripProfile::profileFactory() const {
    // The cast relies on the constructor taking a ZelGripFactoryProfile. It does not test for
    // null, so the methods here check factory() before they use the result.
    return static_cast<ZelGripFactoryProfile*>(factory());
}
std::shared_ptr<const ZelGeProfile> ZelGripProfile::objectProfile(XoDbEntity* object) const {
    return factory() ? profileFactory()->profileAt(object, profileIndex) : nullptr;
}
XoGeMatrix3d ZelGripProfile::worldToProfile(XoDbEntity* object) const {
    XoGeMatrix3d matrix;
    if (factory())
        profileFactory()->worldToProfile(object, profileFactory()->viewDirection(), profileIndex, matrix);
    return matrix;
}
XoGeVector2d ZelGripProfile::toProfile(XoDbEntity* object, const XoGeVector3d& offset) const {
    return (worldToProfile(object) * offset).convert2d();
}

ErrorStatus ZelGripProfile::moveObject(XoDbEntity* object, const XoGeVector3d& offset) {
    const auto profile = objectProfile(object);
    // An object without a profile counts as nothing to do here, whereas the vertex and edge
    // operations return InvalidInput for it.
    if (!profile || offset.isZeroLength())
        return ErrorStatus::Ok;
    // The profile that objectProfile returns is shared and const, so the point is moved in a copy.
    // If movePoints fails, its status goes back to the caller and the object is not touched.
    auto copy = std::make_unique<ZelGeProfile>(*profile);
    const ErrorStatus status = copy->movePoints({pointIndex()}, toProfile(object, offset));
    return status == ErrorStatus::Ok ? applyProfile(object, std::move(copy)) : status;
}

// Null means that an operation changed nothing, and gives Ok. An invalid profile gives Ok too, so
// the status doesn't tell the caller that the outline was refused; the additional graphics show it
// instead.
ErrorStatus ZelGripProfile::applyProfile(XoDbEntity* object, std::unique_ptr<ZelGeProfile> profile) {
    if (!profile)
        return ErrorStatus::Ok;
    if (!factory())
        return ErrorStatus::InvalidInput;
    ZelGripFactoryProfile& shapes = *profileFactory();
    if (profile->isValid()) {
        // A drag can turn the outline inside out. Reversing it keeps the orientation of what is
        // set from being negative, and the side that counts as positive for offsets depends on
        // that direction.
        if (profile->orientation() < 0)
            profile->reverse();
        return shapes.setProfileAt(object, *profile, profileIndex);
    }
    if (shapes.applyInvalidProfiles())
        shapes.setProfileAt(object, *profile, profileIndex);
    else
        shapes.rejectProfile(object, *profile);
    // This comes last because the move empties `profile`, which the factory calls above still
    // read.
    if (ZelGripAdditionalGraphicsProfile* const shown = profileAdditionalGraphics())
        shown->addGraphics(std::move(profile));
    return ErrorStatus::Ok;
}

ZelGripAdditionalGraphicsProfile* ZelGripProfile::profileAdditionalGraphics() const {
    return xoCast<ZelGripAdditionalGraphicsProfile>(additionalGraphics());
}
void ZelGripProfile::clearRefused() {
    if (ZelGripAdditionalGraphicsProfile* const shown = profileAdditionalGraphics())
        shown->clearGraphics();
}

void ZelGripProfile::updateHoverGraphics(XoDbEntity* object, ZelGripStatus status, Hover edges) {
    ZelGrip::setGripStatus(object, status);
    // The old highlights go first, whatever the new status is. Otherwise they would pile up on
    // repeated hovering and stay after the cursor has left.
    deleteFaceHovers(m_hovers);
    const auto profile = status == ZelGripStatus::Hovered && object ? objectProfile(object) : nullptr;
    if (profile)
        buildHoverGraphics(edges, *profile, pointIndex(), m_hovers, worldToProfile(object).inverse());
}

void ZelGripProfile::buildHoverGraphics(Hover edges, const ZelGeProfile& profile, int32_t pointIndex,
                                        ZelFaceHoverList& hovers, const XoGeMatrix3d& profileToWorld) {
    std::vector<Ostrel::Face> faces;
    if (edges == Hover::WholeProfile) {
        for (int i = 0; i < profile.ringCount(); ++i)
            for (const ZelGeSegment& each : profile.ringAt(i)->segments())
                addSegmentFaces(faces, each);
    } else if (const auto place = ZelProfileEdits::find(profile, pointIndex / 2)) {
        // Two successive points share a segment number: points 4 and 5 both give segment 2. A
        // number that the profile doesn't have leaves `faces` empty.
        addSegmentFaces(faces, place->segment());
        if (edges == Hover::EdgesAtVertex)
            addSegmentFaces(faces, place->previous());
    }
    createFaceHovers(hovers, faces, profileToWorld);
}

void ZelGripProfile::addSegmentFaces(std::vector<Ostrel::Face>& faces, const ZelGeSegment& segment) {
    constexpr double kHeight = 0.001;
    XoArray<XoGePoint2d> points;
    segment.tessellate(points, true);
    // Starts at 1 because each face joins a point to the one before it. Equal neighbours are
    // skipped, as they would give a face without width.
    for (size_t i = 1; i < points.size(); ++i)
        if (!points[i - 1].isEqualTo(points[i]))
            addFenceFace(faces, points[i - 1], points[i], kHeight);
}

void ZelGripProfile::addFenceFace(std::vector<Ostrel::Face>& faces, const XoGePoint2d& from, const XoGePoint2d& to,
                                  double height) {
    // The corners run along the bottom and back along the top, so that the boundary doesn't cross
    // itself.
    faces.emplace_back(
        std::vector<XoGePoint3d>{{from.x, from.y, 0}, {to.x, to.y, 0}, {to.x, to.y, height}, {from.x, from.y, height}});
}

// ---- vertices ----

XoRxClass* ZelGripProfileVertex::additionalGraphicsClass() {
    return ZelGripAdditionalGraphicsProfile::desc();
}
void ZelGripProfileVertex::setGripStatus(XoDbEntity* object, ZelGripStatus status) {
    updateHoverGraphics(object, status, Hover::EdgesAtVertex);
}

ErrorStatus ZelGripProfileVertex::moveObject(XoDbEntity* object, const XoGeVector3d& offset) {
    // The outline refused at the previous step has to go before the new one is tried, or both
    // would be shown.
    clearRefused();
    const int32_t mode = modeOf(*this);
    if (mode != kRemove && mode != kOffsetEdges)
        return ZelGripProfile::moveObject(object, offset);
    return mode == kRemove ? removeVertex(object) : offsetAdjacentEdges(object, offset);
}

ErrorStatus ZelGripProfileVertex::removeVertex(XoDbEntity* object) {
    const auto profile = objectProfile(object);
    // If the vertex can't be removed, the copy is null and applyProfile returns Ok without a
    // change.
    return profile ? applyProfile(object, profileWithoutVertex(*profile)) : ErrorStatus::InvalidInput;
}

std::unique_ptr<ZelGeProfile> ZelGripProfileVertex::profileWithoutVertex(const ZelGeProfile& profile) const {
    return ZelProfileEdits::profileWithoutVertex(profile, segmentNumber());
}

ErrorStatus ZelGripProfileVertex::offsetAdjacentEdges(XoDbEntity* object, const XoGeVector3d& offset) {
    const auto profile = objectProfile(object);
    // The vertex is looked up before the offset is tested, so a vertex that no longer exists is
    // reported even for a zero offset.
    if (!profile || !ZelProfileEdits::find(*profile, segmentNumber()))
        return ErrorStatus::InvalidInput;
    if (offset.isZeroLength())
        return ErrorStatus::Ok;
    // The target is a place and not a direction, so the base point is added before the conversion
    // and the origin of the profile's coordinates is taken into account.
    const XoGePoint2d target = (worldToProfile(object) * (basePoint() + offset)).convert2d();
    return applyProfile(object, ZelProfileEdits::offsetAdjacentEdges(*profile, segmentNumber(), target));
}

double ZelGripProfileVertex::signedDistanceToSegment(const ZelGeSegment& segment, const XoGePoint2d& base,
                                                     const XoGeVector2d& offset) {
    return ZelProfileEdits::distanceFrom(segment, base + offset);
}

// ---- edges ----

XoRxClass* ZelGripProfileEdge::additionalGraphicsClass() {
    return ZelGripAdditionalGraphicsProfile::desc();
}
void ZelGripProfileEdge::setGripStatus(XoDbEntity* object, ZelGripStatus status) {
    updateHoverGraphics(object, status, Hover::Edge);
}

ErrorStatus ZelGripProfileEdge::moveObject(XoDbEntity* object, const XoGeVector3d& offset) {
    clearRefused();
    // kBendArc has no case and goes to the default, where moving the segment's middle point bends
    // the arc. Splitting and converting take the offset in the profile's coordinates; the offset
    // modes keep it in world coordinates, because offsetDirection is given in those.
    switch (modeOf(*this)) {
        case kSplitLine:
        case kSplitArc:
            return addVertex(object, toProfile(object, offset));
        case kStraighten:
            return straighten(object);
        case kConvertToArc:
            return convertToArc(object, toProfile(object, offset));
        case kOffsetLine:
        case kOffsetArc:
            return offsetEdge(object, offset, false);
        case kOffsetRing:
            return offsetEdge(object, offset, true);
        default:
            return ZelGripProfile::moveObject(object, offset);
    }
}

ErrorStatus ZelGripProfileEdge::addVertex(XoDbEntity* object, const XoGeVector2d& offset) {
    const auto profile = objectProfile(object);
    return profile ? applyProfile(object, ZelProfileEdits::addVertex(*profile, segmentNumber(), offset))
                   : ErrorStatus::InvalidInput;
}

ErrorStatus ZelGripProfileEdge::convertToArc(XoDbEntity* object, const XoGeVector2d& offset) {
    const auto profile = objectProfile(object);
    return profile ? applyProfile(object, ZelProfileEdits::convertToArc(*profile, segmentNumber(), offset))
                   : ErrorStatus::InvalidInput;
}

ErrorStatus ZelGripProfileEdge::straighten(XoDbEntity* object) {
    const auto profile = objectProfile(object);
    return profile ? applyProfile(object, ZelProfileEdits::straighten(*profile, segmentNumber()))
                   : ErrorStatus::InvalidInput;
}

ErrorStatus ZelGripProfile::offsetEdge(XoDbEntity* object, const XoGeVector3d& offset, bool wholeRing) {
    const auto profile = objectProfile(object);
    if (!profile)
        return ErrorStatus::InvalidInput;
    const auto place = ZelProfileEdits::find(*profile, segmentNumber());
    if (!place || offset.isZeroLength())
        return ErrorStatus::Ok;
    // Only the part of the drag along offsetDirection counts. With offsetDirection (1, 0, 0), an
    // offset of (3, 4, 0) gives a distance of 3.
    const double distance = offset.dotProduct(offsetDirection);
    if (wholeRing)
        return applyProfile(object, profile->offsetRing(profile->ringNumber(place->ring), distance));
    auto changed = offsetSegment(*profile, place->ring, place->index, distance);
    // The dimensions are left alone if the segment could not be offset; applyProfile then gets
    // null and returns Ok.
    if (changed)
        updateParallelDimensions(offset);
    return applyProfile(object, std::move(changed));
}

std::unique_ptr<ZelGeProfile> ZelGripProfile::offsetSegment(const ZelGeProfile& profile, const ZelGeRing* ring,
                                                            int index, double distance) {
    // The ring is looked up by its address first, so it is only dereferenced once it is known to
    // belong to this profile.
    return profile.ringNumber(ring) >= 0 && ring->segmentAt(index)
               ? ZelProfileEdits::offsetSegment(profile, *ring, index, distance)
               : nullptr;
}

// Measures from the former place of the end vertex to the point where the moved edge meets its neighbour.
void ZelGripProfile::updateParallelDimensions(const XoGeVector3d& offset) {
    auto* const dimensions = xoCast<ZelGripDimensionsLength>(parallelDimensions);
    const XoGePoint3d end = point() + endVertexVector;
    // Both lines are infinite, so a part of the offset that runs along the edge makes no
    // difference. With the edge along x, its end at (10, 0), a neighbour direction of (0.6, 0.8)
    // and an offset of (0, 4), they meet at (13, 4), which is 5 from the former end.
    const XoGeLine3d movedEdge(end + offset, xDirection()), neighbour(end, parallelDirection);
    XoGePoint3d meeting;
    if (dimensions && movedEdge.intersectWith(neighbour, meeting))
        dimensions->updatePoints(end, meeting);
}

// ---- typed values ----

ErrorStatus ZelGripDimSetValueEdgeStretchOffset::setValue(XoDbEntity* object, double value) {
    // offsetDirection is a unit vector, so offsetEdge gets `value` back as its distance. The call
    // goes through moveObject and therefore obeys the edge's current mode.
    return m_edge.moveObject(object, m_edge.offsetDirection * value);
}
ErrorStatus ZelGripDimSetValueEdgeStretchParallel::setValue(XoDbEntity* object, double value) {
    // Converts the way along the neighbour into the distance across the edge. With
    // parallelDirection (0.6, 0.8, 0) and offsetDirection (0, 1, 0), a typed 5 moves the edge by
    // 4, and its end slides by 5.
    const double across = (m_edge.parallelDirection * value).dotProduct(m_edge.offsetDirection);
    return m_edge.moveObject(object, m_edge.offsetDirection * across);
}
