// Converts drawing objects to profiles and linework, and back. New entities are not in a drawing yet.
#pragma once

#include <memory>

#include "base/geometry/Linework.h"
#include "base/geometry/Profile.h"

class XoDbEntity;
class XoDbHatch;

namespace Zel {

// Returns true for a polyline, circle, ellipse or spline that is closed and planar and doesn't cross itself.
bool isProfileCurve(XoDbObjectId id);

// Converts a line, an arc or an open polyline. Returns null for other entities. The plane of a line is defined by the
// normal that the line stores.
std::unique_ptr<ZelGeLinework> lineworkFromEntity(const XoDbEntity& entity, XoGeMatrix3d& planeToOwner);

// Converts a closed curve, a hatch, a text (to its box) or a product entity that has a profile. Returns NotApplicable
// for other entities.
Volo::ErrorStatus profileFromEntity(const XoDbEntity& entity, ZelGeProfile& profile, XoGeMatrix3d& planeToOwner);

// Unites the areas of many objects in one profile. It is in the plane of the first planar object, to which the others
// must be parallel. Closed shapes keep their holes. All open linework together adds the outline of the loops that it
// forms. Returns InvalidInput if there is no area.
Volo::ErrorStatus profileFromObjects(const XoDbObjectIdArray& ids, ZelGeProfile& profile, XoGeMatrix3d& planeToWorld);

// Both return a line, an arc or a circle for a single segment, and a polyline for several.
std::unique_ptr<XoDbEntity> entityFromCurve(const XoGeCurve3d& curve);
std::unique_ptr<XoDbEntity> entityFromLinework(const ZelGeLinework& linework);

// Returns the area of a hatch in the hatch's own plane, or null if it has none.
std::unique_ptr<ZelGeProfile> hatchProfile(const XoDbHatch& hatch);
void setHatchBoundary(XoDbHatch& hatch, const ZelGeProfile& profile);

inline bool isMirrored(const XoGeMatrix3d& matrix) {
    return matrix.det() < 0;
}

}  // namespace Zel
