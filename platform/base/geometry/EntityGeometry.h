// From drawing objects to profiles and linework, and back. New entities are not in a drawing.
#pragma once

#include <memory>

#include "base/geometry/Linework.h"
#include "base/geometry/Profile.h"

class XoDbEntity;
class XoDbHatch;

namespace Zel {

// A polyline, circle, ellipse or spline that is closed, planar and gives a ring without crossing itself.
bool isProfileCurve(XoDbObjectId id);

// Of a line, an arc or an open polyline; null for anything else. A line's plane comes from the normal it stores.
std::unique_ptr<ZelGeLinework> lineworkFromEntity(const XoDbEntity& entity, XoGeMatrix3d& planeToOwner);

// Of closed curves, hatches, texts (their boxes) and product entities with a profile. NotApplicable for anything else.
Volo::ErrorStatus profileFromEntity(const XoDbEntity& entity, ZelGeProfile& profile, XoGeMatrix3d& planeToOwner);

// One profile of many objects, in the plane of the first planar one; the others must be parallel to it. Closed shapes
// count with their holes, all open linework together with the outline of its loops. InvalidInput when no ring results.
Volo::ErrorStatus profileFromObjects(const XoDbObjectIdArray& ids, ZelGeProfile& profile, XoGeMatrix3d& planeToWorld);

// One line or arc gives a line, an arc or a circle, anything longer a polyline.
std::unique_ptr<XoDbEntity> entityFromCurve(const XoGeCurve3d& curve);
std::unique_ptr<XoDbEntity> entityFromLinework(const ZelGeLinework& linework);

// In the hatch's own plane. Null for a hatch without a loop that has an area.
std::unique_ptr<ZelGeProfile> hatchProfile(const XoDbHatch& hatch);
void setHatchBoundary(XoDbHatch& hatch, const ZelGeProfile& profile);

inline bool isMirrored(const XoGeMatrix3d& matrix) {
    return matrix.det() < 0;
}

}  // namespace Zel
