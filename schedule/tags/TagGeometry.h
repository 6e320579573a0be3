// The geometry of tag placement.
#pragma once

#include "host/db/ObjectId.h"
#include "host/ge/Matrix3d.h"
#include "host/rx/ErrorStatus.h"

class XoDbEntity;
class XoDbViewport;

// These return the middle of the entity's extents, or the status of the failed query. The last two set its z to 0.
Volo::ErrorStatus boxCenter(const XoDbEntity& entity, XoGePoint3d& center);      // in the coordinates of its block
Volo::ErrorStatus extentsCenter(const XoDbEntity& entity, XoGePoint3d& center);  // in the coordinates of its block
Volo::ErrorStatus objectCenter(const XoDbEntity& entity, XoGePoint3d& center);   // in those of its getEcs()

// Returns a right-handed frame at `origin`, in the plane with that normal, that lies along the object's axes. If the
// object is tilted against the plane its Y axis decides, unless that is the normal.
XoGeMatrix3d tagFrameAlong(const XoGeMatrix3d& objectFrame, const XoGeVector3d& normal, const XoGePoint3d& origin);

// Returns the scaling that turns lengths along the axes of the frame into those that the frame shows.
XoGeMatrix3d axisScaling(const XoGeMatrix3d& frame);

// All three return the identity without a viewport.
XoGeMatrix3d viewportViewTransform(const XoDbViewport* viewport);     // from the model to the viewport's display system
XoGeMatrix3d viewportToPaperTransform(const XoDbViewport* viewport);  // from the model to the sheet
XoGeMatrix3d viewportToPaperTransformById(XoDbObjectId viewport);
