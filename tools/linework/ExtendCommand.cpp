// Extend, which lengthens lines, arcs and open polylines up to an edge.
#include "base/units/Ucs.h"
#include "host/db/entities/Arcs.h"
#include "host/db/entities/Lines.h"
#include "host/db/entities/Polyline.h"
#include "tools/drafting/DraftingTexts.h"
#include "tools/drafting/DraftingTools.h"
#include "tools/linework/LineworkRequests.h"
#include "tools/picking/ConstructionLineMonitor.h"
#include "ui/prompts/PromptImp.h"
#include "util/text/CoreTexts.h"

using namespace ZelDrafting;
using Volo::ErrorStatus;
using Boundary = ZelConstructionLineMonitor;
using Tools = ZelUiCmdDraftingTools;

namespace {

// Returns the points at which a line or circle in the plane meets the boundary, which is projected onto that plane.
std::vector<XoGePoint2d> meetings(const XoGeCurve2d& carrier, const XoGePlane& plane, const Boundary& boundary) {
    if (boundary.kind == Boundary::Kind::Straight) {
        const XoGeLine2d line(plane.toPlane(boundary.start), plane.toPlane(boundary.end));
        // A boundary line upright on the plane projects to a single point and so has no direction.
        // A parallel line has no single meeting point.
        const bool isParallel =
            carrier.kind() == XoGeCurveKind::line && carrier.derivative(0).isParallelTo(line.direction());
        return line.direction().isZeroLength() || isParallel ? std::vector<XoGePoint2d>() : carrier.intersectWith(line);
    }
    if (boundary.normal.isParallelTo(plane.normal()))
        return carrier.intersectWith(XoGeCircArc2d(plane.toPlane(boundary.centre), boundary.radius));
    // A tilted circle passes through the plane at the two ends of one diameter.
    const XoGeVector3d radius = boundary.normal.crossProduct(plane.normal()).normal() * boundary.radius;
    // The cross product is perpendicular to both normals, so this diameter keeps its full length
    // when projected: with radius 5 along the X axis and a centre at (10, 0), the points are (15,
    // 0) and (5, 0).
    std::vector points{plane.toPlane(boundary.centre + radius), plane.toPlane(boundary.centre - radius)};
    std::erase_if(points, [&](const XoGePoint2d& point) { return !carrier.isOn(point); });
    return points;
}

// Of several points, the one closest to the boundary's last point wins, measured in the plane.
// Where a circle is crossed twice, the place of that point thus decides which crossing is reached.
// Without any point the curve isn't extended.
void extendToNearest(XoDbCurve& curve, bool atStart, const std::vector<XoGePoint2d>& points, const XoGePlane& plane,
                     const Boundary& boundary) {
    const XoGePoint2d picked = plane.toPlane(boundary.lastPoint);
    const auto nearest =
        std::ranges::min_element(points, {}, [&](const auto& point) { return point.distanceTo(picked); });
    // Taken before the extension and put back after it, so that extending cannot leave the curve
    // with another frame.
    const XoGeMatrix3d frame = curve.frame();
    if (nearest != points.end())
        curve.extend(atStart, plane.toWorld(*nearest));  // The curve refuses a point that lies on it already.
    curve.setFrame(frame);
}

void extendStraightEnd(XoDbCurve& curve, const XoGePlane& plane, const XoGeLineSeg3d& segment, bool atStart,
                       const Boundary& boundary) {
    const XoGePoint2d start = plane.toPlane(segment.startPoint()), end = plane.toPlane(segment.endPoint());
    if (start.isEqualTo(end))
        return;
    // The ray leaves the moving end away from the other end, so positive parameters lie beyond the
    // curve. For the end of a segment from (0, 0) to (4, 0), a crossing at (10, 0) is kept, while
    // one at (2, 0) gets a negative parameter and is removed.
    const XoGeLine2d ray = atStart ? XoGeLine2d(start, start - end) : XoGeLine2d(end, end - start);
    auto points = meetings(ray, plane, boundary);
    std::erase_if(points, [&](const XoGePoint2d& point) { return ray.paramOf(point) < 0; });
    extendToNearest(curve, atStart, points, plane, boundary);
}

void extendArcEnd(XoDbCurve& curve, const XoGePlane& plane, const XoGeCircArc3d& arc, bool atStart,
                  const Boundary& boundary) {
    // The extension runs along the arc's own circle, which can be followed to any of its points
    // from either end, so nothing is filtered by direction here.
    const XoGeCircArc2d circle(plane.toPlane(arc.center()), arc.radius());
    extendToNearest(curve, atStart, meetings(circle, plane, boundary), plane, boundary);
}

void extendNearerEnd(XoDbCurve& curve, const XoGePoint3d& near, const Boundary& boundary) {
    XoGePoint3d start, end;
    XoGePlane plane;
    int planarity = XoDbEntity::kNonPlanar;
    if (curve.isClosed() || curve.startPoint(start) != ErrorStatus::Ok || curve.endPoint(end) != ErrorStatus::Ok ||
        curve.plane(plane, planarity) != ErrorStatus::Ok)
        return;
    // A line that runs level in the current UCS is handled in the UCS plane through its start, so
    // the boundary is projected along the UCS normal. Any other line keeps its own plane.
    if (planarity == XoDbEntity::kStraight && (end - start).isPerpendicularTo(Zel::ucsNormal()))
        plane = XoGePlane(start, Zel::ucsNormal());  // A line's own plane only shows in which UCS it was drawn.
    // The comparison is strict, so at equal distances the end moves and not the start.
    const bool atStart = near.distanceTo(end) > near.distanceTo(start);
    if (xoCast<XoDbLine>(&curve)) {
        extendStraightEnd(curve, plane, {start, end}, atStart, boundary);
    } else if (const auto* arc = xoCast<XoDbArc>(&curve)) {
        extendArcEnd(curve, plane, arc->geArc(), atStart, boundary);
    } else if (const auto* polyline = xoCast<XoDbPolyline>(&curve)) {
        // Only the outermost segment at the chosen end matters. Whichever of the two queries
        // succeeds tells whether it is straight or bent; if neither does, the polyline stays as it
        // is.
        const int index = atStart ? 0 : polyline->segmentCount() - 1;
        if (XoGeLineSeg3d straight; polyline->lineSegAt(index, straight) == ErrorStatus::Ok)
            extendStraightEnd(curve, plane, straight, atStart, boundary);
        else if (XoGeCircArc3d bent; polyline->arcSegAt(index, bent) == ErrorStatus::Ok)
            extendArcEnd(curve, plane, bent, atStart, boundary);
    }
}

// The module that edits the wall extends its profile.
void offerExtendRequest(const XoDbObjectIdArray& targets, const Boundary& boundary) {
    const XoGeMatrix3d plane = linePlaneOfUcs();
    const auto inPlane = [toPlane = plane.inverse()](const XoGePoint3d& point) {
        return (toPlane * point).convert2d();
    };
    const bool isStraight = boundary.kind == Boundary::Kind::Straight;
    // Both shapes are computed, but the request gets a pointer only to the one that fits the
    // boundary's kind. The pointers refer to locals, so the request must not outlive this
    // function.
    const XoGeLine2d line(inPlane(boundary.start), inPlane(boundary.end));
    const XoGeCircArc2d circle(inPlane(boundary.centre), boundary.radius);
    ZelUiDraftingToolCmdParams request(targets, {}, ZelLineworkOperation::Extend, isStraight ? &line : nullptr,
                                       isStraight ? nullptr : &circle, inPlane(boundary.lastPoint), &plane, false);
    offerToOtherGroups(request);
}

bool askTargets(XoDbObjectIdArray& targets) {
    // An answer from the other groups is final, whether it is to go on or to stop.
    if (const auto proceeds = targetsFromOtherGroups(ZelLineworkOperation::Extend, targets))
        return *proceeds;
    if (Tools::isWallEndcapEditing())
        return promptInplaceProfiles(ExtendProfiles, targets, false);
    return Tools::selectObjectsToChange(ExtendTargets, targets,
                                        {XoDbPolyline::desc(), XoDbLine::desc(), XoDbArc::desc()});
}

}  // namespace

void ZelUiCmdDraftingTools::lineworkExtend() {
    XoDbObjectIdArray targets;
    if (!askTargets(targets))
        return;
    Boundary boundary(zelText(EdgeTooltip));
    if (boundary.ask(ExtendBoundary, Boundary::Enter::Allowed) != PromptResult::Value || !boundary.checkEdge())
        return;
    if (isWallEndcapEditing() || isWallCleanupEditing())
        return offerExtendRequest(targets, boundary);
    const auto near = askPoint(ExtendEnd);
    if (!near)
        return;
    // One point serves all targets: each curve moves whichever of its own ends is nearer to it. A
    // target that cannot be opened is passed over.
    for (const XoDbObjectId id : targets)
        if (const XoDbOpened<XoDbCurve> curve(id, XoDb::OpenMode::ForWrite); curve)
            extendNearerEnd(*curve, *near, boundary);
}
