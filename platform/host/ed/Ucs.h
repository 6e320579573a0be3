// The user coordinate system of the current drawing, which the model and the sheets each have for themselves, and
// conversions between it, the world and the display.
#pragma once

#include "host/ge/Matrix3d.h"
#include "host/ge/PointsAndVectors.h"
#include "host/rx/ResultBuffer.h"

enum class XoEdSystem { World = 0, Ucs = 1, Display = 2 };

// Converts a point between coordinate systems. `from` and `to` hold an XoEdSystem as a value of type Short. For a
// displacement, the origins of the systems are ignored.
int xoedTrans(const XoGePoint3d& point, const resbuf* from, const resbuf* to, bool isDisplacement, XoGePoint3d& out);
XoGePoint3d xoedTrans(const XoGePoint3d& point, XoEdSystem from, XoEdSystem to, bool isDisplacement = false);

// The matrix transforms UCS coordinates into world coordinates.
int xoedGetCurrentUCS(XoGeMatrix3d& ucsToWorld);
int xoedSetCurrentUCS(const XoGeMatrix3d& ucsToWorld);  // Returns Error unless the axes are a right-handed set of
                                                        // perpendicular unit vectors.

double xoedElevation();  // of the current space
XoGePoint3d xoedUcsToWorld(const XoGePoint3d& point);
XoGePoint3d xoedWorldToUcs(const XoGePoint3d& point);

// Finds the nearest point on the object at a UCS point. The only supported snap is "_Near". Returns Error for any other
// snap and if no object is there.
int xoedSnapToObject(const XoGePoint3d& point, const wchar_t* snap, XoGePoint3d& out);
