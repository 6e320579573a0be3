/*
 * Turns view parameters into one matrix from world to clip coordinates, and cuts segments there
 * before the division by w. The matrix applies, in this order, the shift of the eye to the origin,
 * the rotation, the centering and the projection. In the rotated system z points from the target
 * to the eye, so what lies in front of the eye has a negative z.
 */
#include "graphics/bitmap/GsCamera.h"

#include <array>

namespace {

template <class Value>
bool storeIf(bool isAllowed, Value& field, const Value& value) {
    if (isAllowed)
        field = value;
    return isAllowed;
}

// One value for each plane of the view volume; it is negative if the point lies outside that plane.
std::array<double, 6> boundaryValues(const ZelGsPoint4d& p, bool clipNear, bool clipFar) {
    return {p.w + p.x, p.w - p.x, p.w + p.y, p.w - p.y, clipNear ? -p.z : 0, clipFar ? p.w + p.z : 0};
}

}  // namespace

bool ZelGsCamera::setViewport(const ZelRectangle& viewport) {
    if (viewport == m_viewport)
        return false;
    setFieldWidth(viewport.width / m_view.pixelsPerUnitX);
    setFieldHeight(viewport.height / m_view.pixelsPerUnitY);
    m_viewport = viewport;
    return true;
}

bool ZelGsCamera::setViewDirection(const XoGeVector3d& direction) {
    return storeIf(direction.length() > 0, m_view.direction, direction);
}

bool ZelGsCamera::setUpVector(const XoGeVector3d& up) {
    const XoGeVector3d& direction = m_view.direction;
    // Subtracts the part along the stored direction, so the direction must be set first. For up
    // (0, 1, 1) and direction (0, 0, 2) the factor is 2 / 4, which leaves (0, 1, 0).
    return storeIf(up.length() > 0, m_view.up, up - direction * (up.dotProduct(direction) / direction.lengthSqrd()));
}

bool ZelGsCamera::setFocalLength(double length) {
    return storeIf(length > 0, m_view.focalLength, length);
}

bool ZelGsCamera::setNearRatio(double ratio) {
    return storeIf(ratio > 0, m_view.nearRatio, ratio);
}

bool ZelGsCamera::setPixelsPerUnit(double x, double y) {
    const bool isAllowed = x >= 0 && y >= 0;
    storeIf(isAllowed, m_view.pixelsPerUnitX, x);
    return storeIf(isAllowed, m_view.pixelsPerUnitY, y);
}

bool ZelGsCamera::setFieldWidth(double width) {
    return storeIf(m_view.fieldWidth > 0, m_view.fieldWidth, width);
}

bool ZelGsCamera::setFieldHeight(double height) {
    return storeIf(m_view.fieldHeight > 0, m_view.fieldHeight, height);
}

ZelGsMatrix ZelGsCamera::rotation() const {
    const XoGeVector3d z = m_view.direction.normal(), y = m_view.up.normal();
    // The origin stays at zero, so this is a pure rotation and viewToWorld can use its transpose
    // as the inverse.
    return ZelGsMatrix::frame({}, y.crossProduct(z), y, z);
}

// Moves the view centre onto the view axis (sign -1) or back (sign +1): a shear in perspective, otherwise a shift.
ZelGsMatrix ZelGsCamera::centering(double sign) const {
    const ZelGsPoint4d center(rotation(), m_view.center - eye().asVector());
    if (!m_view.isPerspective)
        return ZelGsMatrix::translation({sign * center.x, sign * center.y, 0});
    // A shear keeps the eye at the origin, as the perspective division needs. For a centre at (2,
    // 0, -4) and sign -1 the entry is 0.5, and x becomes 2 + 0.5 * -4 = 0.
    ZelGsMatrix shear = ZelGsMatrix::scale(1, 1, 1);
    if (center.z != 0) {
        shear.entry[0][2] = sign * center.x / center.z;
        shear.entry[1][2] = sign * center.y / center.z;
    }
    return shear;
}

ZelGsMatrix ZelGsCamera::worldToView() const {
    return centering(-1) * rotation() * ZelGsMatrix::translation(-eye().asVector());
}

ZelGsMatrix ZelGsCamera::viewToWorld() const {
    return ZelGsMatrix::translation(eye().asVector()) * rotation().transposed() * centering(+1);
}

ZelGsMatrix ZelGsCamera::projection() const {
    const double eyeDistance = m_view.direction.length();
    // Both planes are turned into distances from the eye. With the eye at 10, front 2 and back -5
    // they are 8 and 15, and in parallel projection z = -8 gets depth 0 and z = -15 gets -1.
    const double near = isFrontClipping() ? eyeDistance - m_view.frontClipDistance : 0;
    const double far = isBackClipping() ? eyeDistance - m_view.backClipDistance : eyeDistance + near;
    const double scaleX = 2 / m_view.fieldWidth, scaleY = 2 / m_view.fieldHeight;
    if (!m_view.isPerspective)
        return ZelGsMatrix::scale(scaleX, scaleY, 1 / (far - near)) * ZelGsMatrix::translation({0, 0, near});

    // With n = 0 every point would get the depth -1, so the ratio supplies a plane in front of the
    // eye; a ratio of 1 gives 0.5.
    const double n = near == 0 ? m_view.nearRatio / (m_view.nearRatio + 1) : near / far;
    const ZelGsMatrix perspective{{{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1 / (1 - n), n / (1 - n)}, {0, 0, -1, 0}}};
    // After the division by w the far distance cancels out, and half the field width at the focal
    // length lands on x / w = 1.
    const double lens = m_view.focalLength / far;
    return perspective * ZelGsMatrix::scale(scaleX * lens, scaleY * lens, 1 / far);
}

void ZelGsCamera::update() {
    m_viewMatrix = projection() * worldToView();
    m_screenScale = m_screenOffset = {m_viewport.width * 0.5, m_viewport.height * 0.5};
}

bool ZelGsCamera::clipLine(ZelGsPoint4d& a, ZelGsPoint4d& b, bool clipNear, bool clipFar) {
    const auto atA = boundaryValues(a, clipNear, clipFar), atB = boundaryValues(b, clipNear, clipFar);
    // The visible part runs from fraction enters to fraction leaves. Values of -1 at a and 3 at b
    // cross the plane at -1 / (-1 - 3) = 0.25. A plane that is switched off has the value 0 and
    // cuts nothing.
    double enters = 0, leaves = 1;
    for (size_t plane = 0; plane < atA.size(); ++plane) {
        if (atA[plane] < 0 && atB[plane] < 0)
            return true;
        if (atA[plane] < 0)
            enters = std::max(enters, atA[plane] / (atA[plane] - atB[plane]));
        else if (atB[plane] < 0)
            leaves = std::min(leaves, atA[plane] / (atA[plane] - atB[plane]));
    }
    if (leaves < enters)
        return true;
    // Both fractions refer to the whole segment, so its vector is taken before either end moves.
    const ZelGsVector4d along = b - a;
    if (leaves < 1)
        b = a + along * leaves;
    if (enters > 0)
        a = a + along * enters;
    return false;
}
