#pragma once

#include "host/ge/Matrix3d.h"
#include "host/rx/ErrorStatus.h"

class XoGePlane;

// The plane in which a grip or a jig works: while it is active it is the current user coordinate system. One left
// active blocks every later one of its drawing.
class ZelWorkingPlane {
public:
    ZelWorkingPlane() = default;
    ZelWorkingPlane(const ZelWorkingPlane&) = delete;
    ZelWorkingPlane& operator=(const ZelWorkingPlane&) = delete;

    virtual Volo::ErrorStatus activate();    // keeps the coordinate system, then sets the plane
    virtual Volo::ErrorStatus deactivate();  // brings the kept one back; nothing to do while inactive
    virtual ~ZelWorkingPlane();
    virtual Volo::ErrorStatus getPlane(XoGePlane& plane) = 0;
    virtual Volo::ErrorStatus setPlane(const XoGePlane& plane) = 0;
    virtual Volo::ErrorStatus setPlaneInViewport(const XoGePlane& plane) = 0;  // the one of the last getPlane

    bool isActive() const { return m_isActive; }

private:
    XoGeMatrix3d m_formerUcs;
    bool m_isActive = false;
};
