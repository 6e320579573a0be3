// Calculates the lines along which a plane cuts bodies.
#pragma once

#include <memory>
#include <vector>

#include "host/db/ObjectId.h"
#include "host/ge/Curves3d.h"

class XoDbEntity;
namespace Ostrel {
class Body;
}

namespace Zel {

// Returns the outline of the cut. The body is on the left of each line if the plane's normal points towards the viewer.
// A face in the plane counts as cut.
std::vector<XoGeLineSeg3d> bodySection(const Ostrel::Body& body, const XoGePlane& plane);

// Cuts the bodies of the objects with the XY plane of `frame` and appends new lines for the part of the outline whose X
// coordinate is between 0 and `length`. The lines have the traits of their object. Layers, linetypes and plot styles of
// other drawings are replaced by those of `db`.
void slice(const XoDbObjectIdArray& ids, const XoGeMatrix3d& frame, double length, XoDbDatabase* db,
           std::vector<std::unique_ptr<XoDbEntity>>& lines);

}  // namespace Zel
