// Results are always built in the entity's own plane, so they keep its elevation and normal.
//
// Open linework: a copy is mapped into the boundary's plane to find the positions at which it crosses. The parts
// between them are taken from the original, and each is kept or dropped according to one point in its middle.
//
// Closed shapes: the boundary is mapped into the entity's plane and combined with the shape as an area. For Obscure the
// boundary's segments lose their keep flag first, so the outline that is rebuilt opens where the boundary cut it.
//
// The drawing is changed only after the result for an entity is known. What the cutter leaves whole is never touched.
#include "tools/linework/LineworkEngine.h"

#include "base/app/Messages.h"
#include "base/data/Append.h"
#include "base/entity/DbEntity.h"
#include "base/geometry/Constants.h"
#include "base/geometry/CurveSegments.h"
#include "base/geometry/EntityGeometry.h"
#include "base/geometry/Meetings.h"
#include "host/db/Opened.h"
#include "host/db/entities/Arcs.h"
#include "host/db/entities/BlockReference.h"
#include "host/db/entities/Hatch.h"
#include "host/db/entities/Polyline.h"
#include "host/db/objects/SortentsTable.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/db/tables/BlockWalk.h"
#include "tools/blockdefs/BlockCopy.h"
#include "tools/linework/LineworkPieces.h"
#include "tools/linework/LineworkTargets.h"

using Volo::ErrorStatus;
using Look = ZelPieceWriter::Look;
using Operation = ZelLineworkOperation;
using Segments = std::vector<ZelGeSegment>;

namespace {

// The shape that cuts the targets: a line for the operation Line, and otherwise a profile.
struct Cutter {
    Operation operation = Operation::Subtract;
    XoGeMatrix3d planeToWorld{};
    XoGeLine2d line{};
    ZelLineworkHalf half = ZelLineworkHalf::None;
    ZelGeProfile profile{};
    std::optional<ZelGeBorder> border{};  // The profile's edges, indexed once for all targets.
};

enum class Outcome {
    Skipped,   // The entity cannot be changed in this way.
    Spared,    // Nothing of the entity is to be cut.
    Reshaped,  // The entity takes the new shape, or is erased if that is empty. The pieces are added to it.
    Replaced,  // The pieces replace the entity; there may be none.
};

// What the cutter makes of one entity.
struct Cut {
    ZelPieceWriter pieces;
    ZelGeProfile shape{};
};

XoGeVector3d planeNormal(const XoGeMatrix3d& plane) {
    return (plane * XoGeVector3d::kXAxis).crossProduct(plane * XoGeVector3d::kYAxis).normal();
}

// Returns the mapping between two parallel planes, without any change of height.
XoGeMatrix3d flatMapping(const XoGeMatrix3d& from, const XoGeMatrix3d& to) {
    XoGeMatrix3d mapping = to.inverse() * from;
    mapping(0, 2) = mapping(1, 2) = mapping(2, 0) = mapping(2, 1) = mapping(2, 3) = 0;
    mapping(2, 2) = 1;
    return mapping;
}

void setKeepFlags(ZelGeProfile& profile, bool keep) {
    for (int i = 0; i < profile.ringCount(); ++i)
        for (int k = 0; k < profile.ringAt(i)->segmentCount(); ++k)
            profile.ringAt(i)->segmentAt(k)->setKeep(keep);
}

ZelLineworkResult makeCutter(const ZelUiDraftingToolCmdParams& request, Cutter& cutter) {
    cutter.operation = request.operation;
    if (request.operation == Operation::Line) {
        if (!request.line || !request.linePlane || request.line->direction().isZeroLength())
            return ZelLineworkResult::NoBoundary;
        cutter.line = *request.line;
        cutter.planeToWorld = *request.linePlane;
        return ZelLineworkResult::Done;
    }
    if (request.boundaryProfile && request.boundaryPlane) {
        cutter.profile = *request.boundaryProfile;
        cutter.planeToWorld = *request.boundaryPlane;
    } else if (request.boundary.isEmpty()) {
        ZelUiDraftingToolCmdParams rectangle;
        if (const ZelLineworkResult result = rectangle.getBoundary(); result != ZelLineworkResult::Done)
            return result;
        cutter.profile = *rectangle.boundaryProfile;
        cutter.planeToWorld = *rectangle.boundaryPlane;
    } else if (Zel::profileFromObjects(request.boundary, cutter.profile, cutter.planeToWorld) != ErrorStatus::Ok) {
        return ZelLineworkResult::NoBoundary;
    }
    std::vector<XoGeEdge2d> edges;
    for (int i = 0; i < cutter.profile.ringCount(); ++i)
        for (const ZelGeSegment& segment : cutter.profile.ringAt(i)->segments())
            edges.push_back(segment.edge());
    cutter.border.emplace(std::move(edges));
    return ZelLineworkResult::Done;
}

// --- Pieces ---

// The last vertex of a closed polyline repeats the first.
std::unique_ptr<XoDbEntity> polylineOf(const Segments& chain, bool isClosed) {
    std::vector<XoDbPolyline::Vertex> vertices;
    for (const ZelGeSegment& segment : chain)
        vertices.push_back({.point = segment.start(), .bulge = segment.bulge()});
    vertices.push_back({.point = chain.back().end()});
    auto polyline = std::make_unique<XoDbPolyline>();
    polyline->setVertices(std::move(vertices));
    polyline->setClosed(isClosed);
    return polyline;
}

void addInPlane(ZelPieceWriter& pieces, std::unique_ptr<XoDbEntity> piece, const XoGeMatrix3d& plane, Look look) {
    const bool isPlaced = piece && piece->transformBy(plane) == ErrorStatus::Ok;
    pieces.add(isPlaced ? std::move(piece) : nullptr, look);
}

void addChain(ZelPieceWriter& pieces, const Segments& chain, const XoGeMatrix3d& plane, Look look, bool staysPolyline) {
    addInPlane(
        pieces,
        chain.size() > 1 || staysPolyline ? polylineOf(chain, false) : Zel::entityFromCurve(*chain.front().curve3d()),
        plane, look);
}

void addRing(ZelPieceWriter& pieces, const ZelGeRing& ring, const XoGeMatrix3d& plane) {
    const auto add = [&](std::unique_ptr<XoDbEntity> piece) {
        addInPlane(pieces, std::move(piece), plane, Look::LikeSource);
    };
    Segments segments = ring.segments();
    const auto gap = std::ranges::find(segments, false, &ZelGeSegment::keep);
    if (gap == segments.end()) {
        if (!ring.isFullCircle() || pieces.sourceHasWidths())
            return add(polylineOf(segments, true));
        const XoGeEdge2d& arc = segments.front().edge();
        const XoGePoint3d centre(arc.centre().x, arc.centre().y, 0);
        return add(std::make_unique<XoDbCircle>(centre, XoGeVector3d::kZAxis, arc.radius()));
    }
    std::rotate(segments.begin(), gap + 1,
                segments.end());  // The last segment is now a gap, which ends the last chain.
    Segments chain;
    for (const ZelGeSegment& segment : segments) {
        if (segment.keep())
            chain.push_back(segment);
        else if (!chain.empty())
            add(polylineOf(std::exchange(chain, {}), false));
    }
}

// --- Open linework ---

std::vector<ZelGeLinework::Position> cutPositions(const ZelGeLinework& linework, const Cutter& cutter) {
    std::vector<ZelGeLinework::Position> positions{{0, 0}, {linework.segmentCount() - 1, 1}};
    if (cutter.border) {
        std::vector<XoGeEdge2d> edges;
        for (const ZelGeSegment& segment : linework.segments())
            edges.push_back(segment.edge());
        cutter.border->forEachMeeting(edges, [&](int segment, const XoGePoint2d& point) {
            positions.push_back({segment, edges[segment].fractionAt(point)});
            return true;
        });
    } else {
        std::vector<ZelGeLinework::Crossing> crossings;
        linework.intersect(cutter.line, crossings);
        for (const ZelGeLinework::Crossing& crossing : crossings)
            positions.push_back(crossing.position);
    }
    std::sort(positions.begin(), positions.end());
    return positions;
}

// A crossing at a vertex can leave a segment that is nothing but rounding error.
Segments withoutSlivers(Segments segments) {
    std::erase_if(segments, [](const ZelGeSegment& segment) {
        return segment.length() < std::max(ZelGe::smallLength, XoGeContext::gTol.at(segment.start()).equalPoint);
    });
    return segments;
}

bool isOnLine(const XoGePoint2d& point, const Cutter& cutter) {
    return cutter.operation == Operation::Line && cutter.line.isOn(point, XoGeContext::gTol.at(point));
}

// Returns nothing if the linework at this point of the cutter's plane is removed.
std::optional<Look> lookAt(const XoGePoint2d& point, const Cutter& cutter) {
    if (cutter.operation == Operation::Line) {
        const bool isKept =
            isOnLine(point, cutter) ? cutter.half != ZelLineworkHalf::Second : cutter.line.isLeft(point);
        return isKept ? std::optional(Look::LikeSource) : std::nullopt;
    }
    const ZelGePlace place = cutter.border->place(point);
    if (cutter.operation == Operation::Obscure)
        return place == ZelGePlace::inside ? Look::Hidden : Look::LikeSource;
    const ZelGePlace removed = cutter.operation == Operation::Crop ? ZelGePlace::outside : ZelGePlace::inside;
    return place == removed ? std::nullopt : std::optional(Look::LikeSource);
}

// A part of the linework that is kept or removed as a whole.
struct Run {
    ZelGeLinework::Position from, to;
    std::optional<Look> look;
};

// Returns nothing if an arc would become an ellipse in the cutter's plane.
std::vector<Run> runsOf(const ZelGeLinework& linework, const XoGeMatrix3d& toCutter, const Cutter& cutter) {
    std::vector<Run> runs;
    ZelGeLinework mapped = linework;
    if (!mapped.transformBy(toCutter))
        return runs;
    const auto positions = cutPositions(mapped, cutter);
    bool isUndecided = false;  // whether all of the first run lies on the line between two halves
    for (size_t i = 1; i < positions.size(); ++i) {
        const auto part = linework.part(positions[i - 1], positions[i]);
        const Segments chain = part ? withoutSlivers(part->segments()) : Segments();
        if (chain.empty())
            continue;
        const XoGePoint2d middle = std::ranges::max_element(chain, {}, &ZelGeSegment::length)->middle();
        const XoGePoint2d point = (toCutter * XoGePoint3d(middle.x, middle.y, 0)).convert2d();
        const auto look = lookAt(point, cutter);
        const bool followsOthers = cutter.half != ZelLineworkHalf::None && isOnLine(point, cutter);
        if (isUndecided && !followsOthers)
            runs.front().look = look;
        else if (runs.empty() || (!followsOthers && runs.back().look != look))
            runs.push_back({positions[i - 1], positions[i], look});
        isUndecided = followsOthers && (isUndecided || positions[i - 1] == runs.front().from);
        runs.back().to = positions[i];
    }
    return runs;
}

// An outline that crosses itself encloses no clear area. It is cut like open linework, so that its inner lines stay.
std::unique_ptr<ZelGeLinework> lineworkOf(const XoDbEntity& source, XoGeMatrix3d& plane) {
    if (auto open = Zel::lineworkFromEntity(source, plane))
        return open;
    const auto* const polyline = xoCast<XoDbPolyline>(&source);
    const auto curve = polyline ? polyline->geCurve() : nullptr;
    XoGePlane own;
    int planarity = XoDbEntity::kNonPlanar;
    if (!curve || polyline->plane(own, planarity) != ErrorStatus::Ok || planarity != XoDbEntity::kPlanar)
        return nullptr;
    plane = Zel::entityFrame(own);
    ZelGeRing outline;
    outline.setSegments(withoutSlivers(Zel::segmentsInPlane(*curve, plane.inverse())));
    return outline.selfIntersects() ? std::make_unique<ZelGeLinework>(outline) : nullptr;
}

ZelGeLinework startingAt(const ZelGeLinework& loop, const ZelGeLinework::Position& start) {
    Segments segments = loop.part(start, {loop.segmentCount() - 1, 1})->segments();
    std::ranges::copy(loop.part({0, 0}, start)->segments(), std::back_inserter(segments));
    return ZelGeLinework(std::move(segments));
}

Outcome cutLinework(const XoDbEntity& source, ZelGeLinework linework, const XoGeMatrix3d& plane,
                    const XoGeMatrix3d& toCutter, const Cutter& cutter, ZelPieceWriter& pieces) {
    std::vector<Run> runs = runsOf(linework, toCutter, cutter);
    if (runs.empty())
        return Outcome::Skipped;
    if (std::ranges::all_of(runs, [](const Run& run) { return run.look == Look::LikeSource; }))
        return Outcome::Spared;
    const bool isLoop = linework.start().isEqualTo(linework.end());
    if (isLoop && runs.size() > 1 && runs.front().look == runs.back().look) {  // These two are one piece.
        linework = startingAt(linework, runs.front().to);
        runs = runsOf(linework, toCutter, cutter);
    }
    const bool isPolyline = xoCast<XoDbPolyline>(&source) != nullptr;
    for (const Run& run : runs)
        if (run.look)
            addChain(pieces, withoutSlivers(linework.part(run.from, run.to)->segments()), plane, *run.look, isPolyline);
    return Outcome::Replaced;
}

// --- Closed shapes ---

XoGeOutcome partLeftOf(const ZelGeProfile& shape, const XoGeLine2d& line, const XoGeMatrix3d& toShape,
                       const XoGeTol& tolerance, ZelGeProfile& result) {
    XoGeLine2d mapped = line;
    mapped.transformBy(toShape);
    if (Zel::isMirrored(toShape))
        mapped.reverse();
    return shape.partLeftOf(mapped, tolerance, result);
}

// `changed` becomes the area that the shape loses or gains. Returns `empty` if there is none.
XoGeOutcome combine(Operation operation, const ZelGeProfile& shape, const ZelGeProfile& boundary,
                    const XoGeTol& tolerance, ZelGeProfile& changed, ZelGeProfile& result) {
    using Combining = decltype(&ZelGeProfile::unite);
    const auto run = [&](Combining findChange, Combining findResult) {
        const bool gains = operation == Operation::Merge;
        const XoGeOutcome change = findChange(gains ? boundary : shape, gains ? shape : boundary, tolerance, changed);
        return change == XoGeOutcome::done && findResult(shape, boundary, tolerance, result) == XoGeOutcome::failed
                   ? XoGeOutcome::failed
                   : change;
    };
    if (operation == Operation::Merge)
        return run(&ZelGeProfile::subtract, &ZelGeProfile::unite);
    if (operation == Operation::Crop)
        return run(&ZelGeProfile::subtract, &ZelGeProfile::intersect);
    return run(&ZelGeProfile::intersect, &ZelGeProfile::subtract);
}

bool isOutline(const XoDbEntity& entity) {
    return xoCast<XoDbPolyline>(&entity) || xoCast<XoDbCircle>(&entity);
}

bool hasKeptSegment(const ZelGeProfile& profile) {
    for (int i = 0; i < profile.ringCount(); ++i)
        if (std::ranges::any_of(profile.ringAt(i)->segments(), &ZelGeSegment::keep))
            return true;
    return false;
}

void addHiddenSegments(const ZelGeProfile& inside, const XoGeMatrix3d& plane, ZelPieceWriter& pieces) {
    for (int i = 0; i < inside.ringCount(); ++i)
        for (const ZelGeSegment& segment : inside.ringAt(i)->segments())
            if (segment.keep())
                addChain(pieces, {segment}, plane, Look::Hidden, pieces.sourceHasWidths());
}

// Lets the outlines start where that of the source starts, or next to it, and run in the same direction. What is
// measured along the source then stays where it was. The outline nearest to that place becomes the first one.
void followSource(const XoDbCurve& source, const XoGePoint2d& start, const XoGeMatrix3d& plane, ZelGeProfile& result) {
    ZelGeRing outline;
    outline.setSegments(Zel::segmentsInPlane(*source.geCurve(), plane.inverse()));
    if (outline.signedArea() < 0)
        result.reverse();
    const auto distance = [&](const ZelGeSegment& segment) { return segment.start().distanceTo(start); };
    int nearest = 0;
    double best = ZelGe::noDistance;
    for (int i = 0; i < result.ringCount(); ++i) {
        Segments segments = result.ringAt(i)->segments();
        const auto first = std::ranges::min_element(segments, {}, distance);
        if (distance(*first) < best) {
            nearest = i;
            best = distance(*first);
        }
        std::rotate(segments.begin(), first, segments.end());
        result.ringAt(i)->setSegments(std::move(segments));
    }
    for (int i = 0; i < nearest; ++i)
        result.addRing(result.takeRing(0));
}

// Puts the result into the cut, if an entity of this class can take it.
Outcome rebuildShape(const XoDbEntity& source, const ZelGeProfile& shape, ZelGeProfile result,
                     const XoGeMatrix3d& plane, Cut& cut) {
    if (xoCast<ZelDbEntity>(&source) || xoCast<XoDbHatch>(&source)) {
        cut.shape = std::move(result);
        return Outcome::Reshaped;
    }
    if (!isOutline(source))
        return Outcome::Skipped;
    followSource(*xoCast<XoDbCurve>(&source), shape.ringAt(0)->segmentAt(0)->start(), plane, result);
    for (int i = 0; i < result.ringCount(); ++i)
        if (std::abs(result.ringAt(i)->signedArea()) >= ZelGe::smallArea)
            addRing(cut.pieces, *result.ringAt(i), plane);
    return Outcome::Replaced;
}

Outcome cutShape(const XoDbEntity& source, const ZelLineworkTarget& target, const ZelGeProfile& shape,
                 const XoGeMatrix3d& plane, const Cutter& cutter, Cut& cut) {
    const XoGeMatrix3d placedPlane = target.placement * plane;
    const XoGeMatrix3d toShape = flatMapping(cutter.planeToWorld, placedPlane);
    // Far from the world's origin, this allows for the rounding of what is moved into the shape's plane.
    const XoGeTol tolerance = XoGeContext::gTol.at(placedPlane * XoGePoint3d());
    ZelGeProfile changed, result;
    XoGeOutcome outcome;
    if (cutter.operation == Operation::Line) {
        XoGeLine2d reversed = cutter.line;
        reversed.reverse();
        outcome = partLeftOf(shape, reversed, toShape, tolerance, changed);
        if (outcome == XoGeOutcome::done &&
            partLeftOf(shape, cutter.line, toShape, tolerance, result) == XoGeOutcome::failed)
            return Outcome::Skipped;
    } else {
        ZelGeProfile boundary = cutter.profile;
        if (!boundary.transformBy(toShape))
            return Outcome::Skipped;
        boundary.update();
        if (cutter.operation == Operation::Obscure)
            setKeepFlags(boundary, false);
        // Inside a block, a merge takes in only what it meets.
        if (cutter.operation == Operation::Merge && !target.owner.isNull() &&
            !hasProfileOverlap(shape, boundary, tolerance))
            return Outcome::Spared;
        outcome = combine(cutter.operation, shape, boundary, tolerance, changed, result);
    }
    if (outcome != XoGeOutcome::done)
        return outcome == XoGeOutcome::empty ? Outcome::Spared : Outcome::Skipped;
    if (cutter.operation == Operation::Obscure && isOutline(source) && !hasKeptSegment(changed))
        return Outcome::Spared;
    if (cutter.operation == Operation::Obscure && !xoCast<XoDbHatch>(&source))
        addHiddenSegments(changed, plane, cut.pieces);
    return rebuildShape(source, shape, std::move(result), plane, cut);
}

// --- One target ---

// A straight line lies in many planes. The one that it comes with only shows in which UCS it was drawn.
bool isStraightInPlane(const ZelGeLinework& linework, const XoGeMatrix3d& plane, const XoGeVector3d& normal) {
    return std::ranges::all_of(linework.segments(), [&](const ZelGeSegment& segment) {
        const XoGeVector2d chord = segment.end() - segment.start();
        const XoGeVector3d along = plane * XoGeVector3d(chord.x, chord.y, 0);
        // Far from the world's origin, the ends are rounded.
        const double rounding = XoGeContext::gTol.at(plane * XoGePoint3d()).equalPoint;
        return segment.isLine() && (along.isPerpendicularTo(normal) || std::abs(along.dotProduct(normal)) <= rounding);
    });
}

Outcome cutEntity(const XoDbEntity& source, const ZelLineworkTarget& target, const Cutter& cutter, Cut& cut) {
    XoGeMatrix3d plane;
    ZelGeProfile shape;
    const auto linework = cutter.operation == Operation::Merge ? nullptr : lineworkOf(source, plane);
    if (!linework && Zel::profileFromEntity(source, shape, plane) != ErrorStatus::Ok)
        return Outcome::Skipped;
    const XoGeMatrix3d placedPlane = target.placement * plane;
    const XoGeVector3d normal = planeNormal(cutter.planeToWorld);
    if (!planeNormal(placedPlane).isParallelTo(normal) &&
        !(linework && isStraightInPlane(*linework, placedPlane, normal)))
        return Outcome::Skipped;
    return linework ? cutLinework(source, *linework, plane, flatMapping(placedPlane, cutter.planeToWorld), cutter,
                                  cut.pieces)
                    : cutShape(source, target, shape, plane, cutter, cut);
}

ErrorStatus reshapeProductEntity(ZelDbEntity& entity, const ZelGeProfile& result) {
    ZelGeProfile profile = *entity.profile();
    profile.replaceRings(result);
    setKeepFlags(profile, true);
    const XoGeMatrix3d frame = entity.localToWorld();
    const XoGePlane plane(entity.location(), frame * XoGeVector3d::kXAxis, frame * XoGeVector3d::kYAxis);
    const Zel::CutScope cutting(entity.database());
    const ErrorStatus status = entity.setProfile(profile, plane);
    if (status == ErrorStatus::Ok)
        entity.setCoordinateSystem(frame);  // A plane alone cannot describe a mirrored frame.
    return status;
}

ErrorStatus reshape(XoDbObjectId id, const ZelGeProfile& result) {
    const XoDbOpened<XoDbEntity> entity(id, XoDb::OpenMode::ForWrite);
    if (entity && result.isEmpty())
        return entity->erase();
    if (auto* const product = xoCast<ZelDbEntity>(entity.get()))
        return reshapeProductEntity(*product, result);
    if (auto* const hatch = xoCast<XoDbHatch>(entity.get()))
        Zel::setHatchBoundary(*hatch, result);
    return entity.status();
}

// Returns false if the entity cannot be cut. It then stays as it was.
bool cutTarget(const ZelLineworkTarget& target, const Cutter& cutter, XoDbObjectIdArray& made) {
    XoDbOpened<XoDbEntity> source(target.entity);
    if (!source)
        return false;
    Cut cut{.pieces = {*source, target.owner}};
    const Outcome outcome = cutEntity(*source, target, cutter, cut);
    source.close();
    if (outcome == Outcome::Reshaped)
        return reshape(target.entity, cut.shape) == ErrorStatus::Ok &&
               (cut.pieces.isEmpty() || cut.pieces.putBesideSource(made) == ErrorStatus::Ok);
    if (outcome == Outcome::Replaced)
        return cut.pieces.putInPlaceOfSource(made) == ErrorStatus::Ok;
    return outcome == Outcome::Spared;
}

// Lets the pieces lie where their sources did, in each block.
class PiecesInOrder {
public:
    void aboutToCut(XoDbObjectId block) {
        if (!m_blocks.contains(block))
            if (const XoDbOpened<XoDbBlockTableRecord> record(block); record)
                m_blocks[block].former = xodbDrawOrder(*record);
    }
    void add(XoDbObjectId block, const XoDbObjectIdArray& pieces, XoDbObjectId source) {
        for (const XoDbObjectId piece : pieces)
            if (piece != source)
                m_blocks[block].origins[piece] = source;
    }
    void apply() const {
        for (const auto& [id, block] : m_blocks)
            if (!block.origins.empty())
                zelBaseReportStatus(xodbTakePlacesOfOrigins(id, block.former, block.origins));
    }

private:
    struct Block {
        XoDbObjectIdArray former;
        XoDbOrigins origins;
    };
    std::unordered_map<XoDbObjectId, Block> m_blocks;
};

// What a cutter would do to a target, which can be a block reference.
struct Preview {
    bool leavesSome = false, changesSome = false;  // Both are false if nothing in the target can be cut.

    void add(const Preview& other) {
        leavesSome |= other.leavesSome;
        changesSome |= other.changesSome;
    }
};

Preview previewOf(const XoDbEntity& entity, const ZelLineworkTarget& target, const Cutter& cutter) {
    Cut cut{.pieces = {entity, target.owner}};
    const Outcome outcome = cutEntity(entity, target, cutter, cut);
    if (outcome == Outcome::Skipped)
        return {};
    const bool isGone =
        outcome == Outcome::Replaced ? cut.pieces.isEmpty() : outcome == Outcome::Reshaped && cut.shape.isEmpty();
    return {.leavesSome = !isGone, .changesSome = outcome != Outcome::Spared};
}

// `placement` includes the reference's own transform.
Preview previewOf(const XoDbBlockReference& reference, const XoGeMatrix3d& placement, const Cutter& cutter) {
    Preview all;
    const XoDbOpened<XoDbBlockTableRecord> block(reference.blockTableRecord());
    if (!block || !Zel::isEditableBlock(*block))
        return all;
    const XoDbBlockWalk walk(block->id(), L"some objects are not changed");
    for (const XoDbObjectId id : block->entityIds()) {
        if (!walk.goesOn())
            break;
        const XoDbOpened<XoDbEntity> entity(id);
        if (const auto* const nested = xoCast<XoDbBlockReference>(entity.get()))
            all.add(previewOf(*nested, placement * nested->blockTransform(), cutter));
        else if (entity && isNestedLinework(*entity))
            all.add(previewOf(*entity, {.entity = id, .owner = block->id(), .placement = placement}, cutter));
        if (all.leavesSome && all.changesSome)
            break;
    }
    return all;
}

// --- Afterwards ---

// Returns whether the cutter would change nothing even if the target filled its whole box. Only inside blocks does a
// merge leave alone what it doesn't meet.
bool isOutOfReach(XoDbObjectId target, const Cutter& cutter) {
    const XoDbOpened<XoDbEntity> entity(target);
    XoDbExtents extents;
    if (!entity || entity->getGeomExtents(extents) != ErrorStatus::Ok ||
        (cutter.operation == Operation::Merge && !xoCast<XoDbBlockReference>(entity.get())))
        return false;
    XoGeBox2d box;
    const XoGeMatrix3d toCutter = cutter.planeToWorld.inverse();
    const XoGePoint3d low = extents.minPoint(), high = extents.maxPoint();
    for (const double x : {low.x, high.x})
        for (const double y : {low.y, high.y})
            for (const double z : {low.z, high.z})
                box.add((toCutter * XoGePoint3d(x, y, z)).convert2d());
    const XoGePoint2d corners[] = {
        {box.minX, box.minY}, {box.maxX, box.minY}, {box.maxX, box.maxY}, {box.minX, box.maxY}};
    if (cutter.operation == Operation::Line)
        return std::ranges::all_of(corners, [&](const XoGePoint2d& corner) { return cutter.line.isLeft(corner); });

    std::vector<XoGeEdge2d> sides;
    for (size_t i = 0; i < std::size(corners); ++i)
        sides.push_back({.start = corners[i], .end = corners[(i + 1) % std::size(corners)]});
    const ZelGeBorder::Course course = cutter.border->courseOf(sides);
    if (cutter.operation == Operation::Crop ? course.isOutside : course.isInside)
        return false;
    for (int i = 0; i < cutter.profile.ringCount(); ++i)
        if (box.contains(cutter.profile.ringAt(i)->segmentAt(0)->start()))
            return false;
    return true;
}

// Returns the first failure, and erases the other objects nevertheless.
ErrorStatus eraseBoundaryObjects(const ZelUiDraftingToolCmdParams& request) {
    const std::unordered_set<XoDbObjectId> targets(request.targets.begin(), request.targets.end());
    ErrorStatus result = ErrorStatus::Ok;
    for (const XoDbObjectId id : request.boundary) {
        if (targets.contains(id))
            continue;
        const XoDbOpened<XoDbEntity> entity(id, XoDb::OpenMode::ForWrite);
        const ErrorStatus status = entity ? entity->erase() : entity.status();
        if (result == ErrorStatus::Ok)
            result = status;
    }
    return result;
}

void updateDrawOrder(Operation operation, XoDbObjectIdArray newPieces, const XoDbObjectIdArray& references) {
    XoDbObjectIdArray polygons;
    findOverlappingPolygons(newPieces, polygons);
    if (operation == Operation::Crop || operation == Operation::Obscure) {
        newPieces.append(references);
        zelBaseReportStatus(moveInDrawOrder(newPieces, ZelDrawOrderEnd::Bottom));
    }
    Zel::markModified(references);
    zelBaseReportStatus(moveInDrawOrder(polygons, ZelDrawOrderEnd::Top));
    Zel::markModified(polygons);
}

}  // namespace

ZelLineworkResult lineworkOperation(const ZelUiDraftingToolCmdParams* request, XoDbObjectIdArray* skipped,
                                    ZelLineworkHalf half) {
    if (!request || request->operation == Operation::Extend)
        return ZelLineworkResult::NoBoundary;
    Cutter cutter;
    if (const ZelLineworkResult result = makeCutter(*request, cutter); result != ZelLineworkResult::Done)
        return result;

    cutter.half = half;
    std::unordered_set<XoDbObjectId> cut;  // Includes the targets that the cutter leaves whole.
    const ZelLineworkTargets targets = collectTargetLinework(
        request->targets, [&](const XoDbBlockReference& reference, const XoGeMatrix3d& placement) {
            const Preview preview = previewOf(reference, placement, cutter);
            if (preview.leavesSome && !preview.changesSome)
                cut.insert(reference.id());
            return preview.changesSome;
        });
    XoDbObjectIdArray newPieces;
    bool isBoundaryUsed = request->operation != Operation::Merge;  // A merge can meet nothing in the blocks.
    PiecesInOrder order;
    const XoDbObjectId space = currentSpaceId();
    for (const ZelLineworkTarget& target : targets.entities) {
        const XoDbObjectId block = target.owner.isNull() ? space : target.owner;
        XoDbObjectIdArray made;
        order.aboutToCut(block);
        if (cutTarget(target, cutter, made)) {
            cut.insert(target.selected);
            isBoundaryUsed = true;
        }
        order.add(block, made, target.entity);
        if (target.owner.isNull())
            newPieces.append(made);
    }
    order.apply();
    XoDbObjectIdArray uncut;
    std::ranges::copy_if(request->targets, std::back_inserter(uncut),
                         [&](XoDbObjectId id) { return !cut.contains(id) && !isOutOfReach(id, cutter); });
    if (request->eraseBoundary && uncut.isEmpty() && isBoundaryUsed)
        zelBaseReportStatus(eraseBoundaryObjects(*request));
    if (skipped)
        skipped->append(uncut);
    updateDrawOrder(request->operation, std::move(newPieces), targets.references);
    return ZelLineworkResult::Done;
}

bool isOnOneSide(XoDbObjectId target, const XoGeLine2d& line, const XoGeMatrix3d& planeToWorld) {
    const Cutter cutter{.operation = Operation::Line, .planeToWorld = planeToWorld, .line = line};
    Cutter opposite = cutter;
    opposite.line.reverse();
    const XoDbOpened<XoDbEntity> entity(target);
    const auto* const reference = xoCast<XoDbBlockReference>(entity.get());
    const auto leavesWhole = [&](const Cutter& side) {
        if (isOutOfReach(target, side))
            return true;
        if (!entity)
            return false;
        const Preview preview = reference ? previewOf(*reference, reference->blockTransform(), side)
                                          : previewOf(*entity, {.entity = target}, side);
        return preview.leavesSome && !preview.changesSome;
    };
    return leavesWhole(cutter) || leavesWhole(opposite);
}

bool hideInsideProfile(const XoDbEntity& source, const ZelGeProfile& shape, ZelGeProfile& boundary,
                       const XoGeMatrix3d& profileTransform, const XoGeMatrix3d& plane, XoDbObjectId owner,
                       XoDbObjectIdArray& newPieces) {
    if (xoCast<XoDbHatch>(&source))
        return true;
    setKeepFlags(boundary, false);
    ZelGeProfile inside;
    if (ZelGeProfile::intersect(shape, boundary, XoGeContext::gTol, inside) != XoGeOutcome::done)
        return false;
    ZelPieceWriter pieces(source, owner);
    addHiddenSegments(inside, plane * profileTransform, pieces);
    XoDbObjectIdArray made;
    return pieces.putBesideSource(owner.isNull() ? newPieces : made) == ErrorStatus::Ok;
}

bool hasProfileOverlap(const ZelGeProfile& a, const ZelGeProfile& b, const XoGeTol& tol) {
    for (int i = 0; i < a.ringCount(); ++i)
        for (int k = 0; k < b.ringCount(); ++k)
            if (a.ringAt(i)->intersects(*b.ringAt(k), nullptr, tol))
                return true;
    return false;
}

bool comparePlaneMatrices(const XoGeMatrix3d& a, const XoGeMatrix3d& b, bool& isSameSense) {
    if (!planeNormal(a).isParallelTo(planeNormal(b)))
        return false;
    isSameSense = planeNormal(a).dotProduct(planeNormal(b)) > 0;
    return true;
}
