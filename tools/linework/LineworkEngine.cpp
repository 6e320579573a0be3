// Results are always built in the entity's own plane, so they keep its elevation and normal.
//
// Open linework: a copy is mapped into the boundary's plane to find the positions at which it crosses. The parts
// between them are taken from the original, and each is kept or dropped according to one point in its middle.
//
// Closed shapes: the boundary is mapped into the entity's plane and combined with the shape as an area. For Obscure the
// boundary's segments lose their keep flag first, so the outline that is rebuilt opens where the boundary cut it.
#include "tools/linework/LineworkEngine.h"

#include "base/app/Messages.h"
#include "base/entity/DbEntity.h"
#include "base/geometry/Constants.h"
#include "base/geometry/EntityGeometry.h"
#include "base/geometry/Meetings.h"
#include "host/db/Opened.h"
#include "host/db/entities/Arcs.h"
#include "host/db/entities/Hatch.h"
#include "host/db/entities/Polyline.h"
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
    XoGeMatrix3d planeToWorld;
    XoGeLine2d line;
    ZelGeProfile profile;
    std::optional<ZelGeBorder> border;  // The profile's edges, indexed once for all targets.
};

enum class Outcome {
    Skipped,   // The source cannot be changed in this way, and stays as it was.
    Spared,    // The source stays as it was because nothing of it is to be cut.
    Reshaped,  // The source took the result.
    Replaced,  // The source is to be erased; there may be no pieces.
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

// A single segment becomes a line or an arc, unless it needs a polyline to keep its width.
void addChain(ZelPieceWriter& pieces, const Segments& chain, const XoGeMatrix3d& plane, Look look) {
    addInPlane(pieces,
               chain.size() > 1 || pieces.sourceHasWidths() ? polylineOf(chain, false)
                                                            : Zel::entityFromCurve(*chain.front().curve3d()),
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

// Returns nothing if the linework at this point of the cutter's plane is removed.
std::optional<Look> lookAt(const XoGePoint2d& point, const Cutter& cutter) {
    if (cutter.operation == Operation::Line)
        return cutter.line.isLeft(point) ? std::optional(Look::LikeSource) : std::nullopt;
    const ZelGePlace place = cutter.border->place(point);
    if (cutter.operation == Operation::Obscure)
        return place == ZelGePlace::inside ? Look::Hidden : Look::LikeSource;
    const ZelGePlace removed = cutter.operation == Operation::Crop ? ZelGePlace::outside : ZelGePlace::inside;
    return place == removed ? std::nullopt : std::optional(Look::LikeSource);
}

Outcome cutLinework(const ZelGeLinework& linework, const XoGeMatrix3d& plane, const XoGeMatrix3d& toCutter,
                    const Cutter& cutter, ZelPieceWriter& pieces) {
    ZelGeLinework mapped = linework;
    if (!mapped.transformBy(toCutter))
        return Outcome::Skipped;
    const auto positions = cutPositions(mapped, cutter);
    for (size_t i = 1; i < positions.size(); ++i) {
        const auto part = linework.part(positions[i - 1], positions[i]);
        const Segments chain = part ? withoutSlivers(part->segments()) : Segments();
        if (chain.empty())
            continue;
        const XoGePoint2d middle = std::ranges::max_element(chain, {}, &ZelGeSegment::length)->middle();
        if (const auto look = lookAt((toCutter * XoGePoint3d(middle.x, middle.y, 0)).convert2d(), cutter))
            addChain(pieces, chain, plane, *look);
    }
    return Outcome::Replaced;
}

// --- Closed shapes ---

// Returns `empty` if the shape and the boundary share no area.
XoGeOutcome addHiddenSegments(const XoDbEntity& source, const ZelGeProfile& shape, ZelGeProfile& boundary,
                              const XoGeMatrix3d& plane, const XoGeTol& tolerance, ZelPieceWriter& pieces) {
    if (xoCast<XoDbHatch>(&source))
        return XoGeOutcome::done;
    setKeepFlags(boundary, false);
    ZelGeProfile inside;
    const XoGeOutcome outcome = ZelGeProfile::intersect(shape, boundary, tolerance, inside);
    for (int i = 0; outcome == XoGeOutcome::done && i < inside.ringCount(); ++i)
        for (const ZelGeSegment& segment : inside.ringAt(i)->segments())
            if (segment.keep())
                addChain(pieces, {segment}, plane, Look::Hidden);
    return outcome;
}

XoGeOutcome splitShape(const ZelGeProfile& shape, XoGeLine2d line, const XoGeMatrix3d& toShape,
                       const XoGeTol& tolerance, ZelGeProfile& result) {
    line.transformBy(toShape);
    if (Zel::isMirrored(toShape))
        line.reverse();
    return shape.partLeftOf(line, tolerance, result);
}

// Returns `failed` also for a shape in a block that the boundary of a merge does not touch.
XoGeOutcome combineShapes(Operation operation, const ZelGeProfile& shape, const ZelGeProfile& boundary, bool isInBlock,
                          const XoGeTol& tolerance, ZelGeProfile& result) {
    if (operation == Operation::Crop)
        return ZelGeProfile::intersect(shape, boundary, tolerance, result);
    if (operation != Operation::Merge)
        return ZelGeProfile::subtract(shape, boundary, tolerance, result);
    if (isInBlock && !hasProfileOverlap(shape, boundary, tolerance))
        return XoGeOutcome::failed;
    return ZelGeProfile::unite(shape, boundary, tolerance, result);
}

Outcome reshapeProductEntity(ZelDbEntity& entity, const ZelGeProfile& result) {
    ZelGeProfile profile = *entity.profile();
    profile.replaceRings(result);
    setKeepFlags(profile, true);
    const XoGeMatrix3d frame = entity.localToWorld();
    const XoGePlane plane(entity.location(), frame * XoGeVector3d::kXAxis, frame * XoGeVector3d::kYAxis);
    if (entity.setProfile(profile, plane) != ErrorStatus::Ok)
        return Outcome::Skipped;
    entity.setCoordinateSystem(frame);  // A plane alone cannot describe a mirrored frame.
    return Outcome::Reshaped;
}

Outcome rebuildShape(XoDbEntity& source, const ZelGeProfile& result, const XoGeMatrix3d& plane,
                     ZelPieceWriter& pieces) {
    if (auto* const product = xoCast<ZelDbEntity>(&source))
        return reshapeProductEntity(*product, result);
    if (auto* const hatch = xoCast<XoDbHatch>(&source)) {
        Zel::setHatchBoundary(*hatch, result);
        return Outcome::Reshaped;
    }
    if (!xoCast<XoDbPolyline>(&source) && !xoCast<XoDbCircle>(&source))
        return Outcome::Skipped;
    for (int i = 0; i < result.ringCount(); ++i)
        if (std::abs(result.ringAt(i)->signedArea()) >= ZelGe::smallArea)
            addRing(pieces, *result.ringAt(i), plane);
    return Outcome::Replaced;
}

Outcome cutShape(XoDbEntity& source, const ZelLineworkTarget& target, const ZelGeProfile& shape,
                 const XoGeMatrix3d& plane, const Cutter& cutter, ZelPieceWriter& pieces) {
    const XoGeMatrix3d placedPlane = target.placement * plane;
    const XoGeMatrix3d toShape = flatMapping(cutter.planeToWorld, placedPlane);
    // Far from the world's origin, this allows for the rounding of what is moved into the shape's plane.
    const XoGeTol tolerance = XoGeContext::gTol.at(placedPlane * XoGePoint3d());
    ZelGeProfile result;
    XoGeOutcome outcome;
    if (cutter.operation == Operation::Line) {
        outcome = splitShape(shape, cutter.line, toShape, tolerance, result);
    } else {
        ZelGeProfile boundary = cutter.profile;
        if (!boundary.transformBy(toShape))
            return Outcome::Skipped;
        boundary.update();
        if (cutter.operation == Operation::Obscure) {
            const XoGeOutcome hidden = addHiddenSegments(source, shape, boundary, plane, tolerance, pieces);
            if (hidden != XoGeOutcome::done)
                return hidden == XoGeOutcome::empty ? Outcome::Spared : Outcome::Skipped;
        }
        outcome = combineShapes(cutter.operation, shape, boundary, !target.owner.isNull(), tolerance, result);
    }
    if (outcome == XoGeOutcome::failed || pieces.hasFailed())
        return Outcome::Skipped;
    return outcome == XoGeOutcome::empty ? Outcome::Replaced : rebuildShape(source, result, plane, pieces);
}

// --- One target ---

Outcome cutEntity(XoDbEntity& source, const ZelLineworkTarget& target, const Cutter& cutter, ZelPieceWriter& pieces) {
    XoGeMatrix3d plane;
    ZelGeProfile shape;
    const auto linework = cutter.operation == Operation::Merge ? nullptr : Zel::lineworkFromEntity(source, plane);
    if (!linework && Zel::profileFromEntity(source, shape, plane) != ErrorStatus::Ok)
        return Outcome::Skipped;
    const XoGeMatrix3d placedPlane = target.placement * plane;
    if (!planeNormal(placedPlane).isParallelTo(planeNormal(cutter.planeToWorld)))
        return Outcome::Skipped;
    return linework ? cutLinework(*linework, plane, flatMapping(placedPlane, cutter.planeToWorld), cutter, pieces)
                    : cutShape(source, target, shape, plane, cutter, pieces);
}

// Returns false if the entity cannot be cut. It then stays as it was.
bool cutTarget(const ZelLineworkTarget& target, const Cutter& cutter, XoDbObjectIdArray& newPieces) {
    const XoDbOpened<XoDbEntity> source(target.entity, XoDb::OpenMode::ForWrite);
    if (!source)
        return false;
    ZelPieceWriter pieces(*source, target.owner);
    const Outcome outcome = cutEntity(*source, target, cutter, pieces);
    if (outcome == Outcome::Skipped || pieces.hasFailed())
        return false;
    if (outcome == Outcome::Replaced && source->erase() != ErrorStatus::Ok)
        return false;
    return pieces.commit(newPieces) == ErrorStatus::Ok;
}

// --- Afterwards ---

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

ZelLineworkResult lineworkOperation(const ZelUiDraftingToolCmdParams* request, XoDbObjectIdArray* skipped) {
    if (!request || request->operation == Operation::Extend)
        return ZelLineworkResult::NoBoundary;
    Cutter cutter;
    if (const ZelLineworkResult result = makeCutter(*request, cutter); result != ZelLineworkResult::Done)
        return result;

    const ZelLineworkTargets targets = collectTargetLinework(request->targets);
    XoDbObjectIdArray newPieces;
    std::unordered_set<XoDbObjectId> cut;
    for (const ZelLineworkTarget& target : targets.entities)
        if (cutTarget(target, cutter, newPieces))
            cut.insert(target.selected);
    XoDbObjectIdArray uncut;
    std::ranges::copy_if(request->targets, std::back_inserter(uncut),
                         [&](XoDbObjectId id) { return !cut.contains(id); });
    if (request->eraseBoundary && uncut.isEmpty())
        zelBaseReportStatus(eraseBoundaryObjects(*request));
    if (skipped)
        skipped->append(uncut);
    updateDrawOrder(request->operation, std::move(newPieces), targets.references);
    return ZelLineworkResult::Done;
}

bool hideInsideProfile(const XoDbEntity& source, const ZelGeProfile& shape, ZelGeProfile& boundary,
                       const XoGeMatrix3d& profileTransform, const XoGeMatrix3d& plane, XoDbObjectId owner,
                       XoDbObjectIdArray& newPieces) {
    ZelPieceWriter pieces(source, owner);
    return addHiddenSegments(source, shape, boundary, plane * profileTransform, XoGeContext::gTol, pieces) ==
               XoGeOutcome::done &&
           pieces.commit(newPieces) == ErrorStatus::Ok;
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
