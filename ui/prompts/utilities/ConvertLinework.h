// Turns linework that the user picks into the lines and arcs of which a product entity is made.
#pragma once

#include <memory>
#include <vector>

#include "host/db/ObjectId.h"
#include "host/ge/Curves2d.h"
#include "host/ge/Matrix3d.h"
#include "host/rx/ErrorStatus.h"

class ZelDbEntity;

namespace Zelu {

// Asks for the linework and whether to erase it. The entity offers ZelLineworkElements (else: WrongClass) and is one of
// two:
//   new, in no drawing   it is laid where the linework lies and enters the working drawing; `id` is set
//   open for read        it gets the linework as further elements, in its own plane
// Either way it is taken over: closed, or deleted when it stays without a drawing. InvalidInput when the user gives up
// and for linework that can't be used; nothing has changed then.
Volo::ErrorStatus convertSelectedEntities(ZelDbEntity* entity, XoDbObjectId& id);
// Also asks how far from the lines labels stand, -1 for none, and appends the keys of the new elements.
Volo::ErrorStatus convertSelectedEntities(ZelDbEntity* entity, XoDbObjectId& id, double& labelDistance,
                                          std::vector<int32_t>& elements);

// The objects as line segments, then arcs, in one plane. With `findsPlane` the linework says which, and the matrix is
// set: InvalidInput when it lies on parallel lines only. Else the matrix is used.
//
//   p1 ----------> p2       the first segment gives the origin and X,
//        X   \              the first thing beside its line the plane.
//             p3            Z points up, and Y = X x Z: the plane is left-handed
Volo::ErrorStatus collectPlanarCurves(const XoDbObjectIdArray& ids, std::vector<std::unique_ptr<XoGeCurve2d>>& curves,
                                      XoGeMatrix3d& worldToPlane, bool findsPlane);

// A PromptResult: Value with a distance, Keyword for no labels, else Cancelled. The defaults are in inches and in
// millimetres; the drawing's unit decides.
int promptLabelDistance(double imperialDefault, double metricDefault, double& distance);

}  // namespace Zelu
