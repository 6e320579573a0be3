#include "base/app/IconQueries.h"

#include "base/app/Decorators.h"

ZEL_CLASS_BODY(ZelIconQueryPE, XoRxObject, nullptr)
