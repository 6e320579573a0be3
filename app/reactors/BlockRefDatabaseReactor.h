// Records the display configuration of newly attached references, for drawings that define none themselves.
#pragma once

#include "host/db/Reactors.h"

class ZelBlockRefDatabaseReactor : public XoDbDatabaseReactor {
    XO_CLASS(ZelBlockRefDatabaseReactor)

public:
    explicit ZelBlockRefDatabaseReactor(XoDbDatabase* db);  // attaches itself; `db` can be null
    void objectAppended(XoDbDatabase* db, const XoDbObject* object) override;
};
