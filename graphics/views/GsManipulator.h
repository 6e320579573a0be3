// Called only by other modules.
// Zooms, pans and orbits two graphics-system views in lockstep from mouse input. The second view is the one that is
// read. Pixel positions count y from the top.
#pragma once

#include "host/ge/Extents.h"
#include "host/gs/GraphicsManager.h"
#include "host/rx/ErrorStatus.h"
#include "system/windows/DeviceContext.h"

class ZelGsManipulator {
public:
    enum class StandardView { Top, Bottom, Left, Right, Front, Back, SouthWest, SouthEast, NorthEast, NorthWest };
    enum class OrbitMode { Trackball = 0, None = 1, AboutHorizontal = 2, AboutVertical = 4 };

    // Both views must outlive it. `extents` is what zoomExtents shows. With `enforcesLimits`, zooms and pans beyond the
    // 2D limits of the current viewport are refused.
    ZelGsManipulator(XoGsView& first, XoGsView& second, int32_t width, int32_t height, const XoDbExtents& extents,
                     bool enforcesLimits);
    virtual ~ZelGsManipulator() = default;

    // Takes scale, up vector and projection from the current document, and looks at the centre of the extents along the
    // first view's line of sight. Leaves the views alone if the view variables cannot be read.
    Volo::ErrorStatus setUpFromViewVariables();

    void zoom(double factor);
    // A drag upwards by half the view's height doubles the size.
    void zoomByDrag(CPoint start, CPoint end);
    void zoomTowardTarget(CPoint start, CPoint end);        // Also moves the eye.
    void zoomWindow(CPoint corner, CPoint oppositeCorner);  // Equal corners do nothing.
    void recenter(CPoint center);
    // Leaves a margin of three pixels, for a view that reaches from one row to the other.
    void zoomExtents(int32_t topRow, int32_t bottomRow);
    void pan(CPoint start, CPoint end);
    // About an axis, a drag of `pixelsPerQuarterTurn` turns by 90 degrees. The trackball does not use it.
    void orbit(CPoint start, CPoint end, double pixelsPerQuarterTurn, OrbitMode mode);
    void setStandardView(StandardView view);                                           // Also zooms to the extents.
    const XoGeVector3d& standardViewDirection() const { return m_standardDirection; }  // From the target to the eye.
    void update();                                                                     // Redraws the first view.

    bool isLimitReached() const { return m_isLimitReached; }  // Since the last zoomExtents.

private:
    template <class Change>
    void changeBoth(Change change);
    void setBoth(XoGePoint3d eye, XoGePoint3d target, XoGeVector3d up, double fieldWidth, double fieldHeight);
    bool isWithinLimits(const XoGePoint3d& target, double fieldHeight);
    void moveAndZoom(const XoGeVector2d& pixels, double factor);
    void zoomOnto(const XoGePoint2d& center, double factor);
    void rollTrackball(CPoint start, CPoint end);

    XoGePoint2d fromBottom(CPoint pixel) const { return {double(pixel.x), m_height - pixel.y - 1}; }
    double dragFactor(CPoint start, CPoint end) const;
    XoGePoint3d besideTarget(const XoGeVector2d& pixels) const;
    XoGeVector3d onTrackball(CPoint pixel) const;

    XoGsView &m_first, &m_second;
    XoDbExtents m_extents;
    XoGs2dViewLimits m_limits;
    double m_width, m_height;
    bool m_enforcesLimits, m_isLimitReached = false;
    XoGeVector3d m_standardDirection = XoGeVector3d::kZAxis;
};
