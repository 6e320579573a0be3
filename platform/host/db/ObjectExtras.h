// Data that few objects have. It is allocated separately to keep the other objects small.
#pragma once

#include "host/db/ExtendedData.h"
#include "host/db/Object.h"
#include "host/db/Reactors.h"
#include "host/ge/Matrix3d.h"

struct XoDbObject::Extras {
    XoDbObjectId extensionDictionary;
    XoDbObjectIdArray persistentReactors;
    XoDbExtendedData data;
    XoReactorList<XoDbObjectReactor> reactors;
    XoGeMatrix3d frameCorrection;
};
