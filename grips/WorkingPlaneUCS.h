#pragma once

#include "base/grip/WorkingPlane.h"
#include "host/ge/Plane.h"

class XoDbDatabase;
class ZelGrip;

// A working plane that depends on the current UCS: it is the given plane while the UCS is parallel to it, and otherwise
// the XY plane of the UCS. A drawing has at most one active plane; activating another one does nothing.
class ZelWorkingPlaneUCS : public ZelWorkingPlane {
public:
    enum Mode : uint32_t {
        kKeepParallel = 0,  // keeps the given plane while its normal is parallel to the UCS's Z axis
        kKeepSameSide = 1,  // keeps it only while the two also point in the same direction
        kFollow = 2         // always uses the UCS
    };

    explicit ZelWorkingPlaneUCS(const XoGePlane& plane, uint32_t mode = kKeepParallel) : m_plane(plane), m_mode(mode) {}
    // Makes a plane through the grip's base point that contains the grip's X and Y directions. The normal is turned
    // away from the given direction. Returns null without a grip, and if the grip must not be used in a view from
    // there.
    static ZelWorkingPlaneUCS* create(ZelGrip* grip, const XoGeVector3d& direction);
    ~ZelWorkingPlaneUCS() override;

    static bool canActivate();  // returns true if there is a working drawing and it has no active plane

    Volo::ErrorStatus activate() override;
    Volo::ErrorStatus deactivate() override;
    Volo::ErrorStatus getPlane(XoGePlane& plane) override;
    Volo::ErrorStatus setPlane(const XoGePlane& plane) override;
    Volo::ErrorStatus setPlaneInViewport(const XoGePlane& plane) override;
    std::optional<XoGePlane> ownPlane() const override {
        return m_mode == kFollow ? std::nullopt : std::optional(m_plane);
    }

private:
    XoGePlane m_plane;
    uint32_t m_mode;
    int m_viewport = 0;                       // the viewport that was current at the last call of getPlane
    const XoDbDatabase* m_drawing = nullptr;  // the drawing in which the plane is active
};
