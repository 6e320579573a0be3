// Conversions between world coordinates and the user coordinate system of a drawing.
#pragma once

#include "host/ge/Matrix3d.h"
#include "host/ge/Plane.h"
#include "system/text/Arrays.h"

class XoDbDatabase;
class XoDbEntity;

namespace Zel {

inline constexpr const wchar_t* kUcsObjectKeyword = L"OBject";  // of the UCS command
inline constexpr double kSmallestPixel = 1e-6;

// A null drawing means the working drawing. Without one, the UCS is the world coordinate system.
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

// Returns the matrix from world coordinates to a system with the axes of the UCS and this world point as its origin.
XoGeMatrix3d placementTransform(const XoGePoint3d& origin, const XoDbDatabase* db = nullptr);

// Transforms an entity that was made in user coordinates to world coordinates. It does not set a layer.
void setUpNewEntity(XoDbEntity& entity, const XoDbDatabase* db = nullptr);

// Returns the angle from the X axis of the UCS to the direction in which an object with the same normal and the
// rotation 0 points: -30 degrees for a UCS that is turned by 30. Subtract it from a rotation that the user types to get
// the rotation of the object.
double ucsAngle(const XoDbDatabase* db = nullptr);
// The same for an object with any normal, from the X axis as it is seen along that normal.
double ucsAngle(const XoGeVector3d& normal, const XoDbDatabase* db = nullptr);

// Returns the angle at which a text is shown, for a TextAngleMode. kReadableAngle turns the text by 180 degrees if it
// could not be read from below or from the right; the result is then above -90 and at most 90 degrees.
enum TextAngleMode : int { kKeepAngle = 0, kZeroAngle = 1, kReadableAngle = 2 };
double readableAngle(double angle, int mode);

}  // namespace Zel

XoGePoint3d zelBaseUcsToWcsPoint(const XoGePoint3d& point);
