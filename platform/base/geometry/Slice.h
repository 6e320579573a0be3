// The lines along which a plane cuts bodies.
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

// Returns the outline of the cut, with the body on the left as seen from the tip of the plane's normal. A face that
// lies in the plane counts as cut.
std::vector<XoGeLineSeg3d> bodySection(const Ostrel::Body& body, const XoGePlane& plane);

// Cuts the bodies of the objects with the XY plane of `frame`, and appends new lines for the part of the linework that
// lies between 0 and `length` along its X axis. The lines have their object's traits, as `db` knows them.
void slice(const XoDbObjectIdArray& ids, const XoGeMatrix3d& frame, double length, XoDbDatabase* db,
           std::vector<std::unique_ptr<XoDbEntity>>& lines);

}  // namespace Zel
