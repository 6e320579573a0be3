#pragma once

#include "base/grip/WorkingPlane.h"
#include "host/ge/Plane.h"

class XoDbDatabase;
class ZelGrip;

// A plane that follows the user: as long as he works in parallel to it, it is the given one, otherwise that of his own
// coordinate system. Of each drawing one is active at most; activating another one meanwhile does nothing.
class ZelWorkingPlaneUCS : public ZelWorkingPlane {
public:
    enum Mode : uint32_t {
        kKeepParallel = 0,  // the given plane while the system's normal is parallel to its own
        kKeepSameSide = 1,  // while it also points the same way
        kFollow = 2
    };

    explicit ZelWorkingPlaneUCS(const XoGePlane& plane, uint32_t mode = kKeepParallel) : m_plane(plane), m_mode(mode) {}
    // Through the grip's base point along its directions. Its normal never points along the given direction. Null
    // without a grip, or when it is not to be seen from there.
    static ZelWorkingPlaneUCS* create(ZelGrip* grip, const XoGeVector3d& direction);
    ~ZelWorkingPlaneUCS() override;

    static bool canActivate();  // the working drawing has no active plane; false without a drawing

    Volo::ErrorStatus activate() override;
    Volo::ErrorStatus deactivate() override;
    Volo::ErrorStatus getPlane(XoGePlane& plane) override;
    Volo::ErrorStatus setPlane(const XoGePlane& plane) override;
    Volo::ErrorStatus setPlaneInViewport(const XoGePlane& plane) override;

private:
    XoGePlane m_plane;
    uint32_t m_mode;
    int m_viewport = 0;                       // seen with the last getPlane
    const XoDbDatabase* m_drawing = nullptr;  // while active
};
