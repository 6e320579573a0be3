/*
 * Defines the runtime class of ZelDbErasePermission, an abstract protocol extension.
 */
#include "base/anchors/ErasePermission.h"

#include "base/app/Decorators.h"

ZEL_CLASS_BODY(ZelDbErasePermission, XoRxObject, nullptr)
