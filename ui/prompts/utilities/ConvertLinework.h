// Converts linework that the user picks into the lines and arcs of a product entity.
#pragma once

#include <memory>
#include <vector>

#include "host/db/ObjectId.h"
#include "host/ge/Curves2d.h"
#include "host/ge/Matrix3d.h"
#include "host/rx/ErrorStatus.h"

class ZelDbEntity;

namespace Zelu {

// Asks for the linework and whether to erase it. The entity must implement ZelLineworkElements, otherwise the result is
// WrongClass. There are two cases:
//   new, in no drawing   it is placed where the linework is and added to the working drawing; `id` is set
//   open for read        the linework is added to its elements, in its own plane
// In both cases, the function closes the entity, or deletes it if it was not added to a drawing. Returns InvalidInput
// without a change if the user cancels or the linework can't be used.
Volo::ErrorStatus convertSelectedEntities(ZelDbEntity* entity, XoDbObjectId& id);
// Also asks for the distance between lines and labels (-1 for no labels), and appends the keys of the new elements.
Volo::ErrorStatus convertSelectedEntities(ZelDbEntity* entity, XoDbObjectId& id, double& labelDistance,
                                          std::vector<int32_t>& elements);

// Returns the objects as line segments followed by arcs, in one plane. With `findsPlane`, the plane is derived from the
// linework and stored in the matrix; InvalidInput if all lines are parallel. Otherwise, the given matrix is used.
//
//   p1 ----------> p2       the first segment gives the origin and X,
//        X   \              the first thing beside its line the plane.
//             p3            Z points up, and Y = X x Z: the plane is left-handed
Volo::ErrorStatus collectPlanarCurves(const XoDbObjectIdArray& ids, std::vector<std::unique_ptr<XoGeCurve2d>>& curves,
                                      XoGeMatrix3d& worldToPlane, bool findsPlane);

// Returns Value with a distance, Keyword for no labels, otherwise Cancelled. The defaults are in inches and in
// millimetres; the drawing's unit decides which one is offered.
int promptLabelDistance(double imperialDefault, double metricDefault, double& distance);

}  // namespace Zelu
