/*
 * Keeps a grip on a chain of curves made from a ring's segments, optionally continued straight
 * past either end. The constructor builds the chain once; updateGeometry derives the plane, the
 * end points and the end tangents from it. constrainPoint compares the chain with the allowed
 * extensions and takes the nearest point, and drawFeedback uses the projected cursor stored there.
 */
#include "grips/constraints/ConstrainToPolyline.h"

#include "base/display/StreamVolo.h"
#include "base/geometry/Ring.h"
#include "base/grip/Grip.h"
#include "grips/constraints/ConstraintGeometry.h"
#include "util/ClassAnnouncement.h"

using Volo::ErrorStatus;
using namespace ZelGripGeometry;

ZEL_CORE_CLASS_BODY(ZelGripConstrainToPolyline, ZelGripConstraintCursorBased, nullptr)

ZelGripConstrainToPolyline::ZelGripConstrainToPolyline(ZelGrip* grip, const ZelGeRing& ring,
                                                       const XoGeMatrix3d& toWorld, bool extendsStart, bool extendsEnd)
    : ZelGripConstraintCursorBased(grip),
      m_normal(toWorld * XoGeVector3d::kZAxis),
      m_start{{}, {}, extendsStart},
      m_end{{}, {}, extendsEnd} {
    std::vector<std::unique_ptr<XoGeCurve3d>> curves;
    for (int i = 0; i < ring.segmentCount(); ++i) {
        // Segments that yield no curve or can't be transformed are left out of the chain.
        if (std::unique_ptr<XoGeCurve3d> curve = ring.segmentAt(i)->curve3d(); curve && curve->transformBy(toWorld))
            curves.push_back(std::move(curve));
    }
    if (!curves.empty())
        m_chain.emplace(std::move(curves));
    updateGeometry();
}

void ZelGripConstrainToPolyline::updateGeometry() {
    drawsCursorToPlane = drawsPlaneToGrip = true;
    drawsGripToBase = false;
    m_plane.reset();
    if (grip->hasBasePoint())
        m_plane.emplace(grip->basePoint(), m_normal);
    if (!m_chain)
        return;
    const XoGeInterval range = m_chain->interval();
    m_start.point = m_chain->evalPoint(range.lowerBound(), m_start.derivative);
    m_end.point = m_chain->evalPoint(range.upperBound(), m_end.derivative);
}

ErrorStatus ZelGripConstrainToPolyline::constrainPoint(XoGePoint3d& point) {
    // Calling updateGeometry wouldn't help here, as it doesn't build the chain.
    if (!m_chain)
        return ErrorStatus::InvalidInput;
    m_projectedCursor = ontoPlane(m_plane, rawPoint);
    point = m_chain->closestPoint(m_projectedCursor);
    const double reach = m_projectedCursor.distanceTo(grip->basePoint());
    // With the end (10,0,0), derivative (10,0,0) and length 6, the segment reaches (70,0,0). A
    // cursor at (14,3,0) gives (14,0,0) at distance 3, which beats the chain's end at distance 5.
    // On a tie the earlier point stays.
    const auto tryExtension = [&](const End& end, double length) {
        if (!end.isExtended)
            return;
        const XoGePoint3d beyond =
            XoGeLineSeg3d(end.point, end.point + end.derivative * length).closestPoint(m_projectedCursor);
        if (beyond.distanceTo(m_projectedCursor) < point.distanceTo(m_projectedCursor))
            point = beyond;
    };
    // The derivative at the start points into the chain, so a negative length is needed to go
    // outwards.
    tryExtension(m_start, -reach);
    tryExtension(m_end, reach);
    return ErrorStatus::Ok;
}

ErrorStatus ZelGripConstrainToPolyline::drawFeedback(ZelStreamVolo* stream) {
    if (isCursorAtBase())
        return ErrorStatus::Ok;
    const XoGePoint3d& current = grip->currentPoint();
    // An extended end is no limit, since the grip can move on past it.
    const auto stopsAt = [&](const End& end) { return !end.isExtended && current.isEqualTo(end.point); };
    beginFeedback(stream, stopsAt(m_start) || stopsAt(m_end));
    if (drawsCursorToPlane)
        drawUnlessEqual(stream, rawPoint, m_projectedCursor);
    if (drawsPlaneToGrip)
        stream->drawLineSegment(m_projectedCursor, current);
    if (drawsGripToBase)
        stream->drawLineSegment(current, grip->basePoint());
    return endFeedback(stream);
}
