#pragma once

#include "host/db/ObjectId.h"
#include "host/rx/ErrorStatus.h"

class XoDbIdMapping;
class XoGeMatrix3d;

// Copies entities of a drawing to one of its blocks and transforms the copies. Entities that refuse the transformation,
// such as those whose module is not loaded, are not copied. They are removed from `ids`, and the status of the first of
// them is returned. After any other failure nothing was copied, and `ids` is empty.
Volo::ErrorStatus xodbCopyTransformed(XoDbObjectIdArray& ids, XoDbObjectId block, const XoGeMatrix3d& transform,
                                      XoDbIdMapping& mapping);
