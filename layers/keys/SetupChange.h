#pragma once

#include "base/units/DwgSetup.h"
#include "host/db/Opened.h"
#include "util/documents/DocLockWrite.h"

namespace Zel {

// Stores one value in the drawing setup, which is made if it is missing. An equal value leaves the drawing unchanged.
template <class Value>
Volo::ErrorStatus storeSetupValue(XoDbDatabase* database, Value ZelDwgSetupValues::*member, const Value& value) {
    ZelDwgSetupValues values = setupValues(database);
    if (values.*member == value)
        return Volo::ErrorStatus::Ok;
    values.*member = value;
    ZelDocLockWrite access(database);
    access.lock(true);  // The lock reports its own failure.
    const XoDbOpened<ZelDbDwgSetup> setup(setupId(database, true), XoDb::OpenMode::ForWrite);
    return setup ? setup->setValues(values) : setup.status();
}

}  // namespace Zel
