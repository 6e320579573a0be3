// The user coordinate system of the current drawing, and conversions between it, the world and the display.
#pragma once

#include "host/ge/Matrix3d.h"
#include "host/ge/PointsAndVectors.h"
#include "host/rx/ResultBuffer.h"

enum class XoEdSystem { World = 0, Ucs = 1, Display = 2 };

// Between systems named by their codes in buffers of type Short. A displacement ignores the origins. `out` may be
// `from`'s own point.
int xoedTrans(const XoGePoint3d& point, const resbuf* from, const resbuf* to, bool isDisplacement, XoGePoint3d& out);
XoGePoint3d xoedTrans(const XoGePoint3d& point, XoEdSystem from, XoEdSystem to, bool isDisplacement = false);

// The matrix takes UCS points to the world.
int xoedGetCurrentUCS(XoGeMatrix3d& ucsToWorld);
int xoedSetCurrentUCS(const XoGeMatrix3d& ucsToWorld);  // Error for axes that are no right-handed unit frame

double xoedElevation();  // of the current space
// Points of a question: typed x and y get the current elevation.
XoGePoint3d xoedUcsToWorld(const XoGePoint3d& point);
XoGePoint3d xoedWorldToUcs(const XoGePoint3d& point);

// "_Near": the nearest point on the object under the UCS point. Normal, or Error when nothing lies there or for another
// snap.
int xoedSnapToObject(const XoGePoint3d& point, const wchar_t* snap, XoGePoint3d& out);
