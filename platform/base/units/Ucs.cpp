/*
 * Reads the user coordinate system of a drawing as one matrix and derives points, vectors, the
 * plane, its normal and the angles of objects from it. The way from world to user coordinates uses
 * the inverse of that matrix. Nothing is cached here, so a result holds only until the UCS
 * changes.
 */
#include "base/units/Ucs.h"

#include <numbers>

#include "host/db/Database.h"
#include "host/db/entities/Entity.h"

namespace {

constexpr double kPi = std::numbers::pi;

}  // namespace

XoGeMatrix3d Zel::ucsToWorldMatrix(const XoDbDatabase* db) {
    if (!db)
        db = xodbWorkingDatabase();
    return db ? db->spaces().ucs() : XoGeMatrix3d();
}

XoGeMatrix3d Zel::worldToUcsMatrix(const XoDbDatabase* db) {
    return ucsToWorldMatrix(db).inverse();
}
XoGePoint3d Zel::ucsToWcs(const XoGePoint3d& point, const XoDbDatabase* db) {
    return ucsToWorldMatrix(db) * point;
}
XoGeVector3d Zel::ucsToWcs(const XoGeVector3d& vector, const XoDbDatabase* db) {
    return ucsToWorldMatrix(db) * vector;
}
XoGePoint3d Zel::wcsToUcs(const XoGePoint3d& point, const XoDbDatabase* db) {
    return worldToUcsMatrix(db) * point;
}
XoGeVector3d Zel::wcsToUcs(const XoGeVector3d& vector, const XoDbDatabase* db) {
    return worldToUcsMatrix(db) * vector;
}

// The matrix is fetched once for the whole array, and the points are overwritten in place.
void Zel::ucsToWcs(XoArray<XoGePoint3d>& points, const XoDbDatabase* db) {
    const XoGeMatrix3d matrix = ucsToWorldMatrix(db);
    for (XoGePoint3d& point : points)
        point = matrix * point;
}

void Zel::wcsToUcs(XoArray<XoGePoint3d>& points, const XoDbDatabase* db) {
    const XoGeMatrix3d matrix = worldToUcsMatrix(db);
    for (XoGePoint3d& point : points)
        point = matrix * point;
}

XoGePlane Zel::ucsPlane(const XoDbDatabase* db) {
    XoGePoint3d origin;
    XoGeVector3d x, y, z;
    ucsToWorldMatrix(db).getCoordSystem(origin, x, y, z);
    return XoGePlane(origin, x, y);
}

XoGeVector3d Zel::ucsNormal(const XoDbDatabase* db) {
    return ucsPlane(db).normal();
}

// setCoordSystem gives the matrix from the local system to the world, hence the inverse.
XoGeMatrix3d Zel::placementTransform(const XoGePoint3d& origin, const XoDbDatabase* db) {
    const XoGePlane plane = ucsPlane(db);
    return XoGeMatrix3d().setCoordSystem(origin, plane.xAxis(), plane.yAxis(), plane.normal()).inverse();
}

void Zel::setUpNewEntity(XoDbEntity& entity, const XoDbDatabase* db) {
    entity.transformBy(ucsToWorldMatrix(db));
}

double Zel::ucsAngle(const XoDbDatabase* db) {
    return ucsAngle(ucsNormal(db), db);
}

double Zel::ucsAngle(const XoGeVector3d& normal, const XoDbDatabase* db) {
    const XoGeVector3d axis = ucsToWcs(XoGeVector3d::kXAxis, db);
    // Takes away the part of the axis along the normal. This leaves the projection only if the
    // normal has length 1.
    const XoGeVector3d seen = axis - normal * axis.dotProduct(normal);
    if (seen.length() <= XoGeContext::gTol.equalVector)
        return 0;  // the X axis points at the viewer
    const double angle = seen.angleTo(normal.perpVector(), normal);
    // angleTo counts a full turn around the normal. For a UCS turned by 30 degrees it gives 330,
    // which becomes -30.
    return angle > kPi ? angle - 2 * kPi : angle;
}

double Zel::readableAngle(double angle, int mode) {
    if (mode == kKeepAngle)
        return angle;
    if (mode == kZeroAngle)
        return 0;
    const double turned = std::remainder(angle, kPi);  // within a quarter turn either way
    // 135 degrees has become -45 and stays so; 270 has become -90 and is turned to 90. The
    // tolerance also catches angles that rounding has left just above -90.
    return turned <= -kPi / 2 + XoGeContext::gTol.equalVector ? turned + kPi : turned;
}

XoGePoint3d zelBaseUcsToWcsPoint(const XoGePoint3d& point) {
    return Zel::ucsToWcs(point);
}
