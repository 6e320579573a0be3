// A software camera: one matrix from world to homogeneous clip coordinates, and from there to pixels.
//
// A visible clip point has -w <= x <= w and -w <= y <= w. Its depth z / w is 0 on the near plane and -1 on the far one.
// Setters never rebuild the matrix: change the parameters, then call update().
#pragma once

#include "graphics/bitmap/HomogeneousMath.h"
#include "graphics/bitmap/Rectangle.h"

class ZelGsCamera {
public:
    ZelGsCamera() { update(); }
    ZelGsCamera(const ZelGsCamera&) = default;
    ZelGsCamera& operator=(const ZelGsCamera&) = default;
    virtual ~ZelGsCamera() = default;

    // Stores the viewport and resizes the field to keep the pixels per unit. Returns false if it is the present one.
    virtual bool setViewport(const ZelRectangle& viewport);
    // Copies everything but the matrix, the screen mapping and the viewport.
    virtual void copyParameters(const ZelGsCamera& other) { m_view = other.m_view; }

    bool isPerspective() const { return m_view.isPerspective; }
    const XoGePoint3d& target() const { return m_view.target; }
    const XoGeVector3d& viewDirection() const { return m_view.direction; }  // From the target to the eye.
    const XoGeVector3d& upVector() const { return m_view.up; }
    const XoGePoint3d& viewCenter() const { return m_view.center; }  // The world point on the view axis.
    double focalLength() const { return m_view.focalLength; }
    double fieldWidth() const { return m_view.fieldWidth; }  // In perspective, measured at the focal length.
    double fieldHeight() const { return m_view.fieldHeight; }
    double nearRatio() const { return m_view.nearRatio; }  // Places the near plane while front clipping is off.
    double pixelsPerUnitX() const { return m_view.pixelsPerUnitX; }
    double pixelsPerUnitY() const { return m_view.pixelsPerUnitY; }

    void setPerspective(bool on) { m_view.isPerspective = on; }
    void setTarget(const XoGePoint3d& target) { m_view.target = target; }
    void setViewCenter(const XoGePoint3d& center) { m_view.center = center; }
    // These return false, and store nothing, for a length or value that is not positive.
    bool setViewDirection(const XoGeVector3d& direction);
    bool setUpVector(const XoGeVector3d& up);  // Stores the part that is perpendicular to the view direction.
    bool setFocalLength(double length);
    bool setNearRatio(double ratio);
    bool setPixelsPerUnit(double x, double y);  // Zero is allowed.
    // A field size that is not positive is locked: these then return false, and setViewport leaves it alone.
    bool setFieldWidth(double width);
    bool setFieldHeight(double height);

    // Clip distances are measured from the target, positive towards the eye.
    double frontClipDistance() const { return m_view.frontClipDistance; }
    double backClipDistance() const { return m_view.backClipDistance; }
    bool isFrontClipAtEye() const { return m_view.isFrontClipAtEye; }  // Stored for callers; the projection ignores it.
    bool isFrontClipOn() const { return m_view.isFrontClipOn; }
    bool isBackClipOn() const { return m_view.isBackClipOn; }
    bool isClippingOn() const { return m_view.isClippingOn; }  // The master switch for both planes.
    bool isFrontClipping() const { return isFrontClipOn() && isClippingOn(); }
    bool isBackClipping() const { return isBackClipOn() && isClippingOn(); }
    void setFrontClipDistance(double distance) { m_view.frontClipDistance = distance; }
    void setBackClipDistance(double distance) { m_view.backClipDistance = distance; }
    void setFrontClipAtEye(bool on) { m_view.isFrontClipAtEye = on; }
    void setFrontClipOn(bool on) { m_view.isFrontClipOn = on; }
    void setBackClipOn(bool on) { m_view.isBackClipOn = on; }
    void setClippingOn(bool on) { m_view.isClippingOn = on; }

    int32_t viewportX() const { return m_viewport.x; }
    int32_t viewportY() const { return m_viewport.y; }
    int32_t viewportWidth() const { return m_viewport.width; }
    int32_t viewportHeight() const { return m_viewport.height; }
    void setViewportRect(const ZelRectangle& viewport) { m_viewport = viewport; }  // Leaves the field alone.
    void setViewportRect(int32_t x, int32_t y, int32_t width, int32_t height) { m_viewport = {x, y, width, height}; }

    void update();  // Rebuilds the matrix and the screen mapping.
    const ZelGsMatrix& viewMatrix() const { return m_viewMatrix; }
    // pixel = clip / w * scale + offset, with y from the bottom. Callers may change both after update().
    XoGeVector2d& screenScale() { return m_screenScale; }
    XoGeVector2d& screenOffset() { return m_screenOffset; }

    // The orientation of the view, without the projection.
    ZelGsMatrix worldToView() const;
    ZelGsMatrix viewToWorld() const;

    // Cuts a segment in clip coordinates to its visible part. Returns true if nothing of it is visible.
    static bool clipLine(ZelGsPoint4d& a, ZelGsPoint4d& b, bool clipNear, bool clipFar);

private:
    struct Parameters {
        bool isPerspective = false;
        XoGePoint3d target{0, 0, -1};
        XoGeVector3d direction{0, 0, 1};
        XoGeVector3d up{0, 1, 0};
        XoGePoint3d center{0, 0, -1};
        double focalLength = 1;
        double fieldWidth = 2, fieldHeight = 2;
        double frontClipDistance = 0, backClipDistance = 1;
        bool isFrontClipAtEye = true, isFrontClipOn = false, isBackClipOn = false, isClippingOn = true;
        double nearRatio = 0.0001;
        double pixelsPerUnitX = 1, pixelsPerUnitY = 1;
    };

    XoGePoint3d eye() const { return m_view.target + m_view.direction; }
    ZelGsMatrix rotation() const;
    ZelGsMatrix centering(double sign) const;
    ZelGsMatrix projection() const;

    Parameters m_view;
    ZelGsMatrix m_viewMatrix;
    XoGeVector2d m_screenScale, m_screenOffset;
    ZelRectangle m_viewport{0, 0, 32, 32};
};
