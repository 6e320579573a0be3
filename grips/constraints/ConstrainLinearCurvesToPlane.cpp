/*
 * Moves a grip in a plane and turns its X and Y directions about a pivot. The plane constraint it
 * derives from supplies the position, while gripDirections and drawAngle compare the same two
 * vectors, from the pivot to the base point and to the current point. drawFeedback calls drawAngle
 * between beginFeedback and endFeedback, as the angle goes to the same stream.
 */
#include "grips/constraints/ConstrainLinearCurvesToPlane.h"

#include "base/display/StreamVolo.h"
#include "base/grip/Grip.h"
#include "grips/constraints/ConstraintGeometry.h"
#include "util/ClassAnnouncement.h"

using Volo::ErrorStatus;
using namespace ZelGripGeometry;

ZEL_CORE_CLASS_BODY(ZelGripConstrainLinearCurvesToPlane, ZelGripConstrainToPlane, nullptr)

ZelGripConstrainLinearCurvesToPlane::ZelGripConstrainLinearCurvesToPlane(ZelGrip* grip, const XoGeVector3d& normal,
                                                                         const XoGePoint3d& pivot)
    : ZelGripConstrainToPlane(grip, normal), drawArc(true), drawRadiusLines(true), m_pivot(pivot) {}

ZelGripConstrainLinearCurvesToPlane::ZelGripConstrainLinearCurvesToPlane(ZelGrip* grip, const XoGeVector3d& first,
                                                                         const XoGeVector3d& second,
                                                                         const XoGePoint3d& pivot)
    : ZelGripConstrainToPlane(grip, first, second), m_pivot(pivot) {}

ErrorStatus ZelGripConstrainLinearCurvesToPlane::gripDirections(XoGeVector3d& first, XoGeVector3d& second) {
    const XoGeVector3d toBase = grip->basePoint() - m_pivot, toGrip = grip->currentPoint() - m_pivot;
    if (toBase.isZeroLength() || toGrip.isZeroLength())
        return ErrorStatus::DegenerateGeometry;
    // Only the directions from the pivot count, not the distances. With the pivot at the origin,
    // the normal along Z, the base point at (10,0,0) and the grip at (0,5,0), this is a quarter
    // turn, and an X direction of (1,0,0) becomes (0,1,0). Both results have unit length.
    const double turn = shortTurn(toBase, toGrip, planeNormal());
    first = grip->xDirection().normal().rotateBy(turn, planeNormal());
    second = grip->yDirection().normal().rotateBy(turn, planeNormal());
    return ErrorStatus::Ok;
}

ErrorStatus ZelGripConstrainLinearCurvesToPlane::drawFeedback(ZelStreamVolo* stream) {
    if (isCursorAtBase())
        return ErrorStatus::Ok;
    beginFeedback(stream, false);
    if (drawsCursorToGrip && isOff(plane(), rawPoint))
        stream->drawLineSegment(rawPoint, grip->currentPoint());
    drawAngle(*stream);
    return endFeedback(stream);
}

void ZelGripConstrainLinearCurvesToPlane::drawAngle(ZelStreamVolo& stream) const {
    const XoGeVector3d toBase = grip->basePoint() - m_pivot, toGrip = grip->currentPoint() - m_pivot;
    // At the pivot there is no angle to show, so the feedback goes on without one.
    if (toBase.isZeroLength() || toGrip.isZeroLength())
        return;
    // With the base point 10 from the pivot and the grip 5, the arc has radius 10. The base point
    // is already on it and gets no line; the grip's line runs from 5 to 10.
    const double radius = std::max(toBase.length(), toGrip.length());
    const XoGePoint3d baseOnArc = m_pivot + toBase.normal() * radius, gripOnArc = m_pivot + toGrip.normal() * radius;
    if (drawArc)
        drawSweep(&stream, m_pivot, baseOnArc, gripOnArc, planeNormal());
    if (drawRadiusLines) {
        drawUnlessEqual(&stream, grip->basePoint(), baseOnArc);
        drawUnlessEqual(&stream, grip->currentPoint(), gripOnArc);
    }
}
