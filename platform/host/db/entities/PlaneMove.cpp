/*
 * Works out how a matrix acts on a plane by sending the plane's axes through it and measuring the
 * results.
 */
#include "host/db/entities/PlaneMove.h"

XoDbPlaneMove::XoDbPlaneMove(const XoGeMatrix3d& matrix, const XoGeVector3d& normal) {
    constexpr double kEvenness = 1e-9;
    const XoGeMatrix3d planeToWorld = XoGeMatrix3d::planeToWorld(normal);
    XoGePoint3d origin;
    XoGeVector3d x, y, z;
    (matrix * planeToWorld).getCoordSystem(origin, x, y, z);
    // Mirroring X turns the axes into (-1,0,0), (0,1,0) and (0,0,1). The cross product is (0,0,-1)
    // and the height scale -1, so both signs are flipped and the normal stays (0,0,1).
    m_normal = x.crossProduct(y).normal();
    m_heightScale = z.dotProduct(m_normal);
    m_isMirrored = m_heightScale < 0;
    if (m_isMirrored) {
        m_normal = -m_normal;
        m_heightScale = -m_heightScale;
    }
    m_scale = x.length();
    m_isValid = m_heightScale > 0 && m_scale > 0 && std::isfinite(m_scale) && std::isfinite(m_heightScale);
    // Circles survive only if both axes keep equal lengths and stay perpendicular.
    m_isEven = std::abs(y.length() - m_scale) <= kEvenness * m_scale &&
               std::abs(x.dotProduct(y)) <= kEvenness * m_scale * m_scale;
    // Needs a usable new normal, so the map is left at its default for an invalid move.
    if (m_isValid)
        m_map = XoGeMatrix3d::planeToWorld(m_normal).inverse() * matrix * planeToWorld;
}

double XoDbPlaneMove::angle(double angle) const {
    return (m_map * XoGeVector3d(std::cos(angle), std::sin(angle), 0)).convert2d().angle();
}
