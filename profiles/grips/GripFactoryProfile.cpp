/*
 * Makes and moves the grips of objects shaped by profiles, while derived factories read and write
 * the profiles themselves. The creating functions keep the plane's axes and the view direction in
 * members, which must be set before grips are added, as each grip is constrained to those axes.
 * The moving functions sort the touched grips by profile index and hand their point numbers to
 * applyOffsetToProfile, which edits a copy and offers it to the object.
 */
#include "profiles/grips/GripFactoryProfile.h"

#include "base/geometry/Profile.h"
#include "grips/GripAdditionalGraphicsProfile.h"
#include "grips/constraints/ConstrainToPlane.h"
#include "host/db/entities/Entity.h"
#include "profiles/grips/GripProfile.h"
#include "profiles/grips/ProfileEdits.h"
#include "profiles/grips/ProfileGripModes.h"

using Volo::ErrorStatus;

ZelGripFactoryProfile::ZelGripFactoryProfile(const wchar_t* application, XoRxClass* served, uint32_t flag,
                                             bool applyInvalidProfiles)
    : ZelGripFactory(application, served, flag), m_applyInvalidProfiles(applyInvalidProfiles) {}

// ---- defaults that derived factories can override ----

std::shared_ptr<const ZelGeProfile> ZelGripFactoryProfile::profileAt(XoDbEntity* object, int32_t profileIndex) {
    // Knows only the single profile. A factory that lists several has to override this and
    // setProfileAt, whose default passes on negative indexes alone.
    return profileIndex == kSingle ? profile(object) : nullptr;
}
ErrorStatus ZelGripFactoryProfile::profiles(XoDbEntity*, std::vector<IndexedProfile>&, bool) {
    return ErrorStatus::Ok;
}
ErrorStatus ZelGripFactoryProfile::setProfileAt(XoDbEntity* object, const ZelGeProfile& profile, int32_t profileIndex) {
    return profileIndex < 0 ? setProfile(object, profile) : ErrorStatus::Ok;
}
ErrorStatus ZelGripFactoryProfile::rejectProfile(XoDbEntity*, const ZelGeProfile&) {
    return ErrorStatus::Ok;
}
// NotApplicable lets applyOffsetToProfile go on and pass the moved profile to setProfileAt.
ErrorStatus ZelGripFactoryProfile::moveWhole(XoDbEntity*, const XoGeVector3d&) {
    return ErrorStatus::NotApplicable;
}
int32_t ZelGripFactoryProfile::glyphVariant(int32_t) const {
    return 0;
}
// Takes the profile to lie in the XY plane of the entity's own coordinate system. An override
// needs a matching worldToProfile: one places the grips, the other brings drag offsets back.
ErrorStatus ZelGripFactoryProfile::profileToWorld(XoDbEntity* object, const XoGeVector3d&, int32_t,
                                                  XoGeMatrix3d& matrix) {
    matrix = object->getEcs();
    return ErrorStatus::Ok;
}
// applyOffsetToProfile passes an empty vector here, so an override cannot count on the view
// direction.
ErrorStatus ZelGripFactoryProfile::worldToProfile(XoDbEntity* object, const XoGeVector3d&, int32_t,
                                                  XoGeMatrix3d& matrix) {
    matrix = object->getEcs().inverse();
    return ErrorStatus::Ok;
}
bool ZelGripFactoryProfile::acceptsEntity(XoDbEntity*) const {
    return true;
}

// ---- making grips ----

ErrorStatus ZelGripFactoryProfile::collectProfiles(XoDbEntity* object, std::vector<IndexedProfile>& list,
                                                   bool forStretching) {
    if (auto single = profile(object)) {
        list.push_back({std::move(single), kSingle});
        return ErrorStatus::Ok;
    }
    return profiles(object, list, forStretching);
}

// Returns whether the first of the factory's grip classes that derives from `kind` is enabled.
bool ZelGripFactoryProfile::wantsGrips(const XoRxClass* kind) {
    XoArray<XoRxClass*> classes;
    gripClasses(classes);
    const auto first =
        std::find_if(classes.begin(), classes.end(), [&](const XoRxClass* each) { return each->isDerivedFrom(kind); });
    return first != classes.end() && isGripClassEnabled(*first);
}

ErrorStatus ZelGripFactoryProfile::createGrips(XoDbEntity* object, double, const XoGeVector3d& viewDirection,
                                               ZelGripPointArray2& grips) {
    if (!object || !object->isKindOf(servedClass()))
        return ErrorStatus::NullObject;
    if (!acceptsEntity(object))
        return ErrorStatus::Ok;
    m_viewDirection = viewDirection;
    std::vector<IndexedProfile> list;
    ErrorStatus status = collectProfiles(object, list, false);
    if (status != ErrorStatus::Ok)
        return status;

    const bool wantsVertices = wantsGrips(ZelGripProfileVertex::desc());
    const bool wantsEdges = wantsGrips(ZelGripProfileEdge::desc());
    int32_t ordinal = 0;
    for (const IndexedProfile& each : list) {
        if (!each.profile)
            continue;
        XoGeMatrix3d toWorld;
        // A profile without a matrix is skipped and the rest still get grips. The status is that
        // of the last profile in the list that is not null, so a failure followed by a success
        // returns Ok.
        if (profileToWorld(object, viewDirection, each.index, toWorld) != ErrorStatus::Ok) {
            status = ErrorStatus::InvalidInput;
            continue;
        }
        status = ErrorStatus::Ok;
        if (!takeCoordinateSystem(toWorld, viewDirection))
            continue;
        // Counts only profiles that get this far. If the middle one of the indexes 0, 1 and 2 is
        // seen from the side, 0 gets ordinal 1 and 2 gets ordinal 2.
        ++ordinal;
        if (wantsVertices)
            addVertexGrips(object, each, ordinal, toWorld, grips, true);
        if (wantsEdges)
            addEdgeGrips(object, each, ordinal, toWorld, grips, true);
    }
    return status;
}

ErrorStatus ZelGripFactoryProfile::createGrips2(XoDbEntity* object, double, const XoGeVector3d& viewDirection,
                                                ZelGripPointArray2& grips) {
    if (!object || !object->isKindOf(servedClass()))
        return ErrorStatus::NullObject;
    if (!acceptsEntity(object))
        return ErrorStatus::Ok;
    // The default matrix gives the world's axes, which hold for all profiles of the loop; the
    // matrix of each profile serves only to position its grips.
    takeCoordinateSystem({}, viewDirection);  // seen from the side, the grips still move along the plane
    std::vector<IndexedProfile> list;
    ErrorStatus status = collectProfiles(object, list, true);
    int32_t ordinal = 0;
    for (const IndexedProfile& each : list) {
        if (!each.profile)
            continue;
        XoGeMatrix3d toWorld;
        status = profileToWorld(object, viewDirection, each.index, toWorld);
        if (status != ErrorStatus::Ok)
            continue;
        ++ordinal;
        // Unlike createGrips, this does not ask wantsGrips, so grips of disabled classes are made
        // too.
        addVertexGrips(object, each, ordinal, toWorld, grips, false);
        addEdgeGrips(object, each, ordinal, toWorld, grips, false);
    }
    return status;
}

// The axes are stored even when the result is false, which createGrips2 relies on.
bool ZelGripFactoryProfile::takeCoordinateSystem(const XoGeMatrix3d& frame, const XoGeVector3d& viewDirection) {
    XoGePoint3d origin;
    frame.getCoordSystem(origin, m_xAxis, m_yAxis, m_zAxis);
    m_viewDirection = viewDirection;
    return !m_zAxis.isPerpendicularTo(viewDirection);
}

// Seen along (0, 0, -1), a normal of (0, 0, 1) gives -1 and the glyph is flipped. The grip must
// have its display by then, otherwise nothing happens.
void ZelGripFactoryProfile::flipGlyphIfSeenFromBehind(const XoGeVector3d& viewDirection, const XoGeVector3d& normal,
                                                      ZelGrip& grip) {
    if (grip.display() && viewDirection.dotProduct(normal) < 0)
        grip.display()->setSettings(0, 2);
}

void ZelGripFactoryProfile::place(ZelGripProfile& grip, const ZelPlacedProfile& placed, int32_t glyphKind,
                                  double glyphScale) const {
    grip.profileIndex = placed.index;
    grip.profileOrdinal = placed.ordinal;

    auto* const glyph = new ZelGripDisplay(&grip, glyphKind);
    grip.setDisplay(ZelRefPtr<ZelGripDisplay>(glyph));
    glyph->setScale(glyphScale);
    glyph->setSettings(glyphVariant(placed.index), 0);
    if (flipGlyphsSeenFromBehind)
        flipGlyphIfSeenFromBehind(placed.viewDirection, placed.zAxis, grip);

    // Point numbers are even for the start of a segment and odd for its middle: 6 and 7 both
    // belong to segment 3. The result of find is used untested, so the segment number must lie
    // below segmentCount.
    const auto position = ZelProfileEdits::find(placed.profile, grip.segmentNumber());
    const bool isVertex = grip.pointIndex() % 2 == 0;
    const XoGePoint2d point = isVertex ? position->segment().start() : position->segment().middle();
    grip.setPoint(placed.toWorld * XoGePoint3d(point.x, point.y, 0));
    // The axes are those last taken, not those of `toWorld`, so the grips of createGrips2 keep to
    // the world's XY directions.
    grip.setConstraint(ZelRefPtr<ZelGripConstraint>(new ZelGripConstrainToPlane(&grip, placed.xAxis, placed.yAxis)));
}

ZelPlacedProfile ZelGripFactoryProfile::placedProfile(XoDbEntity* object, const IndexedProfile& profile,
                                                      int32_t ordinal, const XoGeMatrix3d& toWorld) const {
    return {object, *profile.profile, profile.index, ordinal, m_viewDirection, toWorld, m_xAxis, m_yAxis, m_zAxis};
}

void ZelGripFactoryProfile::addVertexGrips(XoDbEntity* object, const IndexedProfile& profile, int32_t ordinal,
                                           const XoGeMatrix3d& toWorld, ZelGripPointArray2& grips, bool withModes) {
    if (!profile.profile)
        return;
    const ZelPlacedProfile placed = placedProfile(object, profile, ordinal, toWorld);
    // Each vertex is the start of one segment, so a rectangle gets the points 0, 2, 4 and 6 here,
    // and 1, 3, 5 and 7 in addEdgeGrips.
    for (int32_t i = 0; i < placed.profile.segmentCount(); ++i) {
        ZelGripProfileVertex* const grip = makeVertexGrip(object, 2 * i);
        grips.push_back(ZelRefPtr<ZelGrip>(grip));
        place(*grip, placed, ZelGripGlyph::Square, 1);
        if (withModes)
            addEditModes(*grip, placed);
    }
}

void ZelGripFactoryProfile::addEdgeGrips(XoDbEntity* object, const IndexedProfile& profile, int32_t ordinal,
                                         const XoGeMatrix3d& toWorld, ZelGripPointArray2& grips, bool withModes) {
    if (!profile.profile)
        return;
    const ZelPlacedProfile placed = placedProfile(object, profile, ordinal, toWorld);
    for (int32_t i = 0; i < placed.profile.segmentCount(); ++i) {
        ZelGripProfileEdge* const grip = makeEdgeGrip(object, 2 * i + 1);
        grips.push_back(ZelRefPtr<ZelGrip>(grip));
        place(*grip, placed, ZelGripGlyph::Edge, 2);
        if (withModes)
            addEditModes(*grip, placed);
    }
}

bool ZelGripFactoryProfile::adjacentSegmentsParallel(const ZelGeRing& ring, int segment, XoGeVector2d& direction) {
    const int count = ring.segmentCount();
    // With two segments, the one before and the one after would be the same.
    if (count < 3 || !ring.segmentAt(segment))
        return false;
    // Adding count keeps the index from going negative: of 4 segments, the one before 0 is (0 + 4
    // - 1) % 4 = 3.
    const ZelGeSegment &previous = *ring.segmentAt((segment + count - 1) % count),
                       &next = *ring.segmentAt((segment + 1) % count);
    const XoGeVector2d nextDirection = next.edge().directionAt(0);
    if (previous.isArc() || next.isArc() || !nextDirection.isParallelTo(previous.edge().directionAt(1)))
        return false;
    direction = nextDirection;
    return true;
}

// ---- moving several grips at once ----

namespace {

// Compares positions instead of counting the points that were picked, so any selection that shifts
// the whole outline counts. Both profiles must have the same segments in the same order.
bool movesEveryVertex(const ZelGeProfile& before, const ZelGeProfile& after, const XoGeVector2d& offset) {
    for (int32_t i = 0; i < before.segmentCount(); ++i) {
        const XoGePoint2d start = ZelProfileEdits::find(before, i)->segment().start();
        if (!ZelProfileEdits::find(after, i)->segment().start().isEqualTo(start + offset))
            return false;
    }
    return true;
}

}  // namespace

ErrorStatus ZelGripFactoryProfile::applyOffsetToProfile(XoDbEntity* object, const IndexedProfile& profile,
                                                        const XoArray<int>& points, const XoEdGivenMove& move,
                                                        std::unique_ptr<ZelGeProfile>& refused) {
    refused.reset();
    if (!profile.profile)
        return ErrorStatus::MissingArgument;
    XoGeMatrix3d toProfile;
    worldToProfile(object, {}, profile.index, toProfile);
    // The edit is made on a copy, as the profile is shared and const and movesEveryVertex still
    // needs the state before.
    auto copy = std::make_unique<ZelGeProfile>(*profile.profile);
    const XoGeVector3d normal = toProfile.inverse() * XoGeVector3d::kZAxis;
    // Offsets arrive in world coordinates. For a frame turned 90 degrees about Z, toProfile turns
    // (1, 0, 0) into (0, -1).
    const XoGeVector2d inProfile = (toProfile * move.inPlane(normal, true)).convert2d();
    const ErrorStatus status = copy->movePoints(points, inProfile);
    // A zero offset is left out because every vertex would seem to have moved by it. moveWhole
    // gets the world offset as given, not the part in the plane.
    if (status == ErrorStatus::Ok && profile.index == kSingle && !inProfile.isZeroLength() &&
        movesEveryVertex(*profile.profile, *copy, inProfile))
        if (const ErrorStatus moved = moveWhole(object, move.offset); moved != ErrorStatus::NotApplicable)
            return moved;
    // The status stays Ok here, so callers learn of a refusal from `refused` alone.
    if (status == ErrorStatus::Ok && setProfileAt(object, *copy, profile.index) != ErrorStatus::Ok)
        refused = std::move(copy);
    return status;
}

ErrorStatus ZelGripFactoryProfile::dragGrips(XoDbEntity* object, const ZelGripPointArray2& hot,
                                             const XoGeVector3d& offset) {
    if (hot.size() == 1)
        return ZelGripFactory::dragGrips(object, hot, offset);
    std::vector<IndexedProfile> list;
    ErrorStatus status = collectProfiles(object, list, false);
    if (status != ErrorStatus::Ok)
        return status;

    std::vector<const ZelGripProfile*> picked;
    ZelGripAdditionalGraphicsProfile* shown = nullptr;
    // The first grip that has additional graphics shows the refused shapes of all profiles.
    for (const ZelRefPtr<ZelGrip>& grip : hot)
        if (const auto* own = xoCast<ZelGripProfile>(grip.get())) {
            picked.push_back(own);
            shown = shown ? shown : own->profileAdditionalGraphics();
        }
    if (shown)
        shown->clearGraphics();

    // This is what is returned if no hot grip belongs to a listed profile: an error for a single
    // profile, Ok for several.
    status = !list.empty() && list.front().index == kSingle ? ErrorStatus::InvalidInput : ErrorStatus::Ok;
    for (const IndexedProfile& each : list) {
        // Hot points 2 and 4 of profile 0 and point 3 of profile 1 lead to two calls, with {2, 4}
        // and {3}, so each profile is changed once.
        XoArray<int> points;
        for (const ZelGripProfile* const grip : picked)
            if (grip->profileIndex == each.index)
                points.append(grip->pointIndex());
        std::unique_ptr<ZelGeProfile> refused;
        if (!points.empty())
            status = applyOffsetToProfile(object, each, points, {offset, {}}, refused);
        if (shown)
            shown->addGraphics(std::move(refused));
    }
    return status;
}

ErrorStatus ZelGripFactoryProfile::moveGripPoints(XoDbEntity* object, const ZelGripPointArray2& all,
                                                  const XoArray<int32_t>& picked, const XoGeVector3d& offset) {
    std::vector<IndexedProfile> list;
    ErrorStatus status = collectProfiles(object, list, true);
    // In the view, the vertices of a tilted profile move as far as everything else that is stretched.
    XoEdGivenMove move{offset, {}, true};
    // For an offset that lies in the plane of the grips, `along` becomes the view direction stored
    // when grips were last made, so those must have been created first.
    if (offset.isPerpendicularTo(xoedPlaneOfGrip({}).normal()))
        move.along = viewDirection();
    for (const IndexedProfile& each : list) {
        XoArray<int> vertices;
        for (const int32_t index : picked) {
            const bool exists = index >= 0 && static_cast<size_t>(index) < all.size();
            const auto* const grip =
                exists ? xoCast<ZelGripProfileVertex>(all[static_cast<size_t>(index)].get()) : nullptr;
            if (grip && grip->takesPartInMove() && grip->profileIndex == each.index)
                vertices.append(grip->pointIndex());
        }
        // Dropped after each turn: in contrast to dragGrips, a refused shape is not shown.
        std::unique_ptr<ZelGeProfile> refused;
        if (!vertices.empty())
            status = applyOffsetToProfile(object, each, vertices, move, refused);
    }
    return status;
}
