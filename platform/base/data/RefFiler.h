// Collects the ids that an object files, and nothing else.
#pragma once

#include "host/db/filing/DwgFiler.h"

class ZelReferenceFiler : public XoDbDwgFiler {
    XO_CLASS(ZelReferenceFiler)

public:
    Volo::ErrorStatus writeHardOwnerId(XoDbObjectId id) override;
    Volo::ErrorStatus writeSoftOwnerId(XoDbObjectId id) override;
    Volo::ErrorStatus writeHardPointerId(XoDbObjectId id) override;
    Volo::ErrorStatus writeSoftPointerId(XoDbObjectId id) override;

    // What the object can't be without: owned and pointed to, in the order filed. Null ids are left out everywhere.
    XoDbObjectIdArray needed;
    XoDbObjectIdArray softOwned, hardPointers, softPointers;
};
