// What few objects have, kept apart so that the others stay small.
#pragma once

#include "host/db/ExtendedData.h"
#include "host/db/Object.h"
#include "host/db/Reactors.h"

struct XoDbObject::Extras {
    XoDbObjectId extensionDictionary;
    XoDbObjectIdArray persistentReactors;
    XoDbExtendedData data;
    XoReactorList<XoDbObjectReactor> reactors;
};
