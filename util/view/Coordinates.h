// Where the user works: coordinate systems, elevation, and the current view.
#pragma once

#include "host/ge/Matrix3d.h"
#include "host/ge/PointsAndVectors.h"

class XoDbDatabase;

namespace Zelu {

// Whether the user draws on the sheet of a layout, not in the model through one of its viewports. False without a
// database. `report` also tells it on the command line.
bool isPaperSpaceActive(const XoDbDatabase* database, bool report = false);

double currentElevation();  // of the working database, for new points; 0 without one
// The same on a sheet, else that of the world point in the user's system.
double pointElevation(const XoGePoint3d& point);

// Between the display (dcs), the user's system (ucs) and the world (wcs). Display points have no depth.
XoGePoint3d dcsToUcs(const XoGePoint2d& point);
XoGePoint3d dcsToWcs(const XoGePoint2d& point);
XoGePoint2d ucsToDcs(const XoGePoint3d& point);
XoGePoint2d wcsToDcs(const XoGePoint3d& point);

double pixelSize();                // drawing units for each pixel of the screen's height
XoGeVector3d viewDirection();      // in the world; up without one
XoGePoint3d viewDirectionPoint();  // as the variable holds it, in the user's system
XoGeMatrix3d viewMatrix();         // the view's axes: to the right, up, and towards the viewer

// The user's system of the drawing, raised to its elevation. Null means the working database.
XoGeMatrix3d& elevationMatrix(XoGeMatrix3d& matrix, const XoDbDatabase* database = nullptr);

// A size, or a part of the view: -50 is half of half the view's height, 0 is 2.5 per cent of the whole.
double viewRelativeSize(const void* context, double size);

// For other modules: a level from 1 to 23 that grows with both, where less than 26 counts as ten.
int clampedLevel(int count, double factor);
double defaultFactor();

}  // namespace Zelu
