#pragma once

#include <optional>

#include "host/ed/TemporaryUcs.h"
#include "host/ge/Plane.h"
#include "host/rx/ErrorStatus.h"

// The plane in which a grip or a jig works. While it is active, it is the current user coordinate system. It must be
// deactivated before another plane is activated in the same drawing.
class ZelWorkingPlane {
public:
    ZelWorkingPlane() = default;
    ZelWorkingPlane(const ZelWorkingPlane&) = delete;
    ZelWorkingPlane& operator=(const ZelWorkingPlane&) = delete;

    virtual Volo::ErrorStatus activate();    // saves the current coordinate system and sets the plane
    virtual Volo::ErrorStatus deactivate();  // restores the saved one; does nothing while inactive
    virtual ~ZelWorkingPlane();
    virtual Volo::ErrorStatus getPlane(XoGePlane& plane) = 0;
    virtual Volo::ErrorStatus setPlane(const XoGePlane& plane) = 0;
    virtual Volo::ErrorStatus setPlaneInViewport(const XoGePlane& plane) = 0;  // in the viewport of the last getPlane
    // The plane that belongs to the grip whatever the UCS is; none if there is only the plane of the UCS.
    virtual std::optional<XoGePlane> ownPlane() const { return {}; }

    bool isActive() const { return m_isActive; }

private:
    XoGeMatrix3d m_formerUcs;
    std::optional<XoEdTemporaryUcs> m_temporaryUcs;
    bool m_isActive = false;
};
