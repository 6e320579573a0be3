// Notes which display configuration a reference brings along, for drawings that have none of their own.
#pragma once

#include "host/db/Reactors.h"

class ZelBlockRefDatabaseReactor : public XoDbDatabaseReactor {
    XO_CLASS(ZelBlockRefDatabaseReactor)

public:
    explicit ZelBlockRefDatabaseReactor(XoDbDatabase* db);  // attaches itself when there is a drawing
    void objectAppended(XoDbDatabase* db, const XoDbObject* object) override;
};
