#pragma once

#include "host/rx/Class.h"

class ZelDbAnchorableEntity;

// A protocol extension for classes whose entities must not be erased when their host curve is cut from under them.
// Entities of a class without it may be erased.
class ZelDbErasePermission : public XoRxObject {
    XO_CLASS(ZelDbErasePermission)

public:
    virtual bool mayErase(const ZelDbAnchorableEntity& entity) const = 0;
};
