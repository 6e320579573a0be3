// What the product does with facet bodies beside the modeler.
#pragma once

#include "host/ge/Matrix3d.h"

namespace Ostrel {
class Body;
}

namespace Zel {

double polygonArea(const XoGePoint3d* points, int count);  // of a flat outline, anywhere in space
// Moves the body by the matrix, drops faces without an area and joins vertices in one place.
void cleanUpBody(Ostrel::Body& body, const XoGeMatrix3d& matrix = {});
void reportModelerError(int code);  // prints it; the code of an Ostrel::ErrorCode

}  // namespace Zel
