// Ties surface hatch overrides to the faces that a body stream has collected from their entity.
#pragma once

#include "base/materials/MaterialOverrides.h"

class ZelStreamBody;
struct ZelBodyFace;

namespace ZelSurfaceHatch {

// The face and the point are in world coordinates.
ZelDbSurfaceHatchOverride onFace(const ZelBodyFace& face, const XoGePoint3d& point, const XoGeMatrix3d& worldToEntity);
// Moves each override of the entity, which is open for write, to where its face is now. Removes those whose face is
// gone, and returns their number.
int refitAll(ZelDbEntity& entity, const ZelStreamBody& bodies);

}  // namespace ZelSurfaceHatch
