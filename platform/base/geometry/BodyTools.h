// Helpers for facet bodies.
#pragma once

#include "host/ge/Matrix3d.h"

namespace Ostrel {
class Body;
}

namespace Zel {

double polygonArea(const XoGePoint3d* points, int count);  // the area of a plane outline in any position
// Transforms the body by the matrix, removes faces without an area and merges coinciding vertices.
void cleanUpBody(Ostrel::Body& body, const XoGeMatrix3d& matrix = {});
void reportModelerError(int code);  // prints a message for an Ostrel::ErrorCode

}  // namespace Zel
