// A filer that collects the ids that an object files and ignores all other data.
#pragma once

#include "host/db/filing/DwgFiler.h"

class ZelReferenceFiler : public XoDbDwgFiler {
    XO_CLASS(ZelReferenceFiler)

public:
    Volo::ErrorStatus writeHardOwnerId(XoDbObjectId id) override;
    Volo::ErrorStatus writeSoftOwnerId(XoDbObjectId id) override;
    Volo::ErrorStatus writeHardPointerId(XoDbObjectId id) override;
    Volo::ErrorStatus writeSoftPointerId(XoDbObjectId id) override;

    // The objects that this one cannot exist without, which are its hard owned and hard pointer ids, in the order they
    // are filed. None of the lists contains null ids.
    XoDbObjectIdArray needed;
    XoDbObjectIdArray softOwned, hardPointers, softPointers;
};
