// The user coordinate system of a drawing: the axes in which the user works, as seen by the product's objects.
#pragma once

#include "host/ge/Matrix3d.h"
#include "host/ge/Plane.h"
#include "system/text/Arrays.h"

class XoDbDatabase;
class XoDbEntity;

namespace Zel {

inline constexpr const wchar_t* kUcsObjectKeyword = L"OBject";  // of the command that sets the system
inline constexpr double kSmallestPixel = 1e-6;

// Without a drawing these mean the working one. Drawings that nobody works in have the world's system.
XoGeMatrix3d ucsToWorldMatrix(const XoDbDatabase* db = nullptr);
XoGeMatrix3d worldToUcsMatrix(const XoDbDatabase* db = nullptr);
XoGePoint3d ucsToWcs(const XoGePoint3d& point, const XoDbDatabase* db = nullptr);
XoGeVector3d ucsToWcs(const XoGeVector3d& vector, const XoDbDatabase* db = nullptr);
void ucsToWcs(XoArray<XoGePoint3d>& points, const XoDbDatabase* db = nullptr);
XoGePoint3d wcsToUcs(const XoGePoint3d& point, const XoDbDatabase* db = nullptr);
XoGeVector3d wcsToUcs(const XoGeVector3d& vector, const XoDbDatabase* db = nullptr);
void wcsToUcs(XoArray<XoGePoint3d>& points, const XoDbDatabase* db = nullptr);
XoGePlane ucsPlane(const XoDbDatabase* db = nullptr);
XoGeVector3d ucsNormal(const XoDbDatabase* db = nullptr);

// Takes world coordinates to the axes of the user's system with the world point as origin.
XoGeMatrix3d placementTransform(const XoGePoint3d& origin, const XoDbDatabase* db = nullptr);

// Takes an entity that was made in user coordinates to the world. Nothing else: its layer stays as it is.
void setUpNewEntity(XoDbEntity& entity, const XoDbDatabase* db = nullptr);

// From the system's X axis back to the reference direction of its normal: -30 degrees in a system turned by +30. What a
// user types as rotation is an object's rotation minus this.
double ucsAngle(const XoDbDatabase* db = nullptr);

// Modes: 0 as it is, 1 always 0, 2 turned so that a text reads from below or from the right: above -90 to 90 degrees.
double readableAngle(double angle, int mode);
bool isLeftHanded(const XoGeVector3d& x, const XoGeVector3d& y, const XoGeVector3d& z);

}  // namespace Zel

XoGePoint3d zelBaseUcsToWcsPoint(const XoGePoint3d& point);
