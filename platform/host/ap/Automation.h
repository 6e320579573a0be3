// The faces that documents show to automation clients.
#pragma once

#include "host/rx/ErrorStatus.h"

class IVoloDocument {
public:
    virtual ~IVoloDocument() = default;
    // What is changed between the two is one step of undo; inside a command the marks only count.
    virtual Volo::ErrorStatus startUndoMark() = 0;
    virtual Volo::ErrorStatus endUndoMark() = 0;  // InvalidInput without a start
};
