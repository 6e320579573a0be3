// Coordinate systems, the elevation for new points, and the current view.
#pragma once

#include "host/ge/Matrix3d.h"
#include "host/ge/PointsAndVectors.h"

class XoDbDatabase;

namespace Zelu {

// Whether the user works on the sheet of a layout, not in the model through one of its viewports. With `report`, also
// prints a message if so. Returns false for null.
bool isPaperSpaceActive(const XoDbDatabase* database, bool report = false);

double currentElevation();  // in the working database; 0 if there is none
// On a sheet, the current elevation; in the model, the point's Z coordinate in the UCS.
double pointElevation(const XoGePoint3d& point);

// Convert between display (DCS), user (UCS) and world coordinates (WCS). Display points have no depth.
XoGePoint3d dcsToUcs(const XoGePoint2d& point);
XoGePoint3d dcsToWcs(const XoGePoint2d& point);
XoGePoint2d ucsToDcs(const XoGePoint3d& point);
XoGePoint2d wcsToDcs(const XoGePoint3d& point);

double pixelSize();                          // in drawing units
XoGeVector3d viewDirection();                // towards the viewer, in world coordinates; +Z by default
void viewDirection(XoGePoint3d& direction);  // the same as a point
XoGeMatrix3d viewMatrix();                   // the view's axes: to the right, up, and towards the viewer

// The drawing's UCS, moved up to the current elevation. Null means the working database.
XoGeMatrix3d& elevationMatrix(XoGeMatrix3d& matrix, const XoDbDatabase* database = nullptr);

// Converts a size that can depend on the view. Positive sizes are returned unchanged. Negative ones are percentages of
// half the view's height, and 0 means 5 percent of it. `context` is reserved.
double viewRelativeSize(const void* context, double size);

// For other modules. Returns a level from 1 to 23, about count * factor / 100. Counts from 1 to 25 are treated as 10.
int clampedLevel(int count, double factor);
double defaultFactor();

}  // namespace Zelu
