/*
 * Ties a working plane to the current UCS of a drawing. A shared list of drawings allows one
 * active plane in each: activate adds the working drawing, and deactivate or the destructor takes
 * it off again. getPlane also notes the current viewport, and setPlaneInViewport later uses that
 * viewport.
 */
#include "grips/WorkingPlaneUCS.h"

#include "base/app/VariableNames.h"
#include "base/grip/Grip.h"
#include "host/db/Database.h"
#include "host/db/objects/Layout.h"
#include "host/ed/Ucs.h"
#include "host/ed/Variables.h"

using Volo::ErrorStatus;

namespace {

// The drawings with an active plane.
std::vector<const XoDbDatabase*>& activeDrawings() {
    static std::vector<const XoDbDatabase*> drawings;
    return drawings;
}

int currentViewport() {
    return XoRxVariablesDictionary::theDictionary()->getInt16(Zel::Variable::kViewportNumber);
}
ErrorStatus statusOf(int answer) {
    return answer == XoResult::Normal ? ErrorStatus::Ok : ErrorStatus::NotDone;
}

}  // namespace

ZelWorkingPlaneUCS* ZelWorkingPlaneUCS::create(ZelGrip* grip, const XoGeVector3d& direction) {
    if (!grip || !grip->accept(direction))
        return nullptr;
    const XoGeVector3d &x = grip->xDirection(), &y = grip->yDirection();
    // A negated X direction reverses the normal. With X (1,0,0), Y (0,1,0) and direction (0,0,1),
    // the product is 1, so -X is used and the normal becomes (0,0,-1).
    const bool pointsAlong = x.crossProduct(y).dotProduct(direction) > 0;
    return new ZelWorkingPlaneUCS(XoGePlane(grip->basePoint(), pointsAlong ? -x : x, y));
}

// A plane destroyed while active must leave the list, or canActivate would go on refusing its
// drawing.
ZelWorkingPlaneUCS::~ZelWorkingPlaneUCS() {
    ZelWorkingPlaneUCS::deactivate();
}

bool ZelWorkingPlaneUCS::canActivate() {
    const auto& drawings = activeDrawings();
    return xodbWorkingDatabase() &&
           std::find(drawings.begin(), drawings.end(), xodbWorkingDatabase()) == drawings.end();
}

ErrorStatus ZelWorkingPlaneUCS::activate() {
    // Ok is also returned when the drawing is taken or there is none, so callers need isActive to
    // learn the outcome.
    if (isActive() || !canActivate())
        return ErrorStatus::Ok;
    const ErrorStatus status = ZelWorkingPlane::activate();
    // The drawing is listed only once the plane is active; a failed activation thus doesn't block
    // it.
    if (isActive())
        activeDrawings().push_back(m_drawing = xodbWorkingDatabase());
    return status;
}

ErrorStatus ZelWorkingPlaneUCS::deactivate() {
    if (!isActive())
        return ErrorStatus::Ok;
    // The working drawing may have changed since activation, so the remembered one is removed.
    std::erase(activeDrawings(), m_drawing);
    return ZelWorkingPlane::deactivate();
}

ErrorStatus ZelWorkingPlaneUCS::getPlane(XoGePlane& plane) {
    m_viewport = currentViewport();
    XoGeMatrix3d ucs;
    if (const ErrorStatus status = statusOf(xoedGetCurrentUCS(ucs)); status != ErrorStatus::Ok)
        return status;
    XoGePoint3d origin;
    XoGeVector3d x, y, z;
    ucs.getCoordSystem(origin, x, y, z);
    // Only directions are compared, so a parallel UCS at another height still keeps the given
    // plane. With normals (0,0,1) and (0,0,-1), kKeepParallel keeps it, but kKeepSameSide takes
    // the XY plane of the UCS.
    const bool keeps = (m_mode == kKeepParallel && z.isParallelTo(m_plane.normal())) ||
                       (m_mode == kKeepSameSide && z.isCodirectionalTo(m_plane.normal()));
    plane = keeps ? m_plane : XoGePlane(origin, x, y);
    return ErrorStatus::Ok;
}

ErrorStatus ZelWorkingPlaneUCS::setPlane(const XoGePlane& plane) {
    XoGeMatrix3d ucs;
    ucs.setCoordSystem(plane.origin(), plane.xAxis(), plane.yAxis(), plane.normal());
    return statusOf(xoedSetCurrentUCS(ucs));
}

ErrorStatus ZelWorkingPlaneUCS::setPlaneInViewport(const XoGePlane& plane) {
    const int former = currentViewport();
    if (former == m_viewport)
        return setPlane(plane);
    ErrorStatus status = makeViewportCurrent(m_viewport);
    if (status != ErrorStatus::Ok)
        return status;
    status = setPlane(plane);
    // The former viewport is restored even if setPlane failed, and the earlier error is the one
    // returned.
    const ErrorStatus back = makeViewportCurrent(former);
    return status == ErrorStatus::Ok ? back : status;
}
