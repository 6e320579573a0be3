// Checks objects out of a block or a reference into another block, and back in.
#pragma once

#include "host/db/cloning/IdMapping.h"
#include "host/db/cloning/LongTransaction.h"
#include "host/rx/ReactorList.h"

class XoApDocument;

class XoApLongTransactionReactor : public XoRxObject, public XoListedReactor {
    XO_CLASS(XoApLongTransactionReactor)

public:
    virtual void beginCheckOut(XoDbLongTransaction&, XoDbObjectIdArray& /*originIds: may be lengthened*/) {}
    virtual void endCheckOut(XoDbLongTransaction&) {}
    virtual void beginCheckIn(XoDbLongTransaction&) {}
    virtual void endCheckIn(XoDbLongTransaction&) {}
    virtual void checkInFailed(XoDbLongTransaction&) {}  // Called in place of endCheckIn; the edit continues.
    virtual void abortLongTransaction(XoDbLongTransaction&) {}
};

class XoApLongTransactionManager {
public:
    // How an object gets into the destination follows its owner: from a block definition or another drawing as a copy,
    // from nowhere (an in-place editor) itself; what lies on a layout of this drawing is only listed.
    Volo::ErrorStatus checkOut(XoDbObjectId& transaction, XoDbObjectIdArray& ids, XoDbObjectId destinationBlock,
                               XoDbIdMapping& errors, XoDbObjectId throughReference = {});
    // Copies go back into their originals and are erased unless `keepObjects`; objects that kept their id never are.
    Volo::ErrorStatus checkIn(XoDbObjectId transaction, XoDbIdMapping& errors, bool keepObjects = false);
    Volo::ErrorStatus abort(XoDbObjectId transaction);

    XoDbObjectId current(const XoApDocument* document) const;  // null without one
    XoDbObjectId current(const XoDbDatabase* database) const;
    void addReactor(XoApLongTransactionReactor* reactor);
    void removeReactor(XoApLongTransactionReactor* reactor);
};
XoApLongTransactionManager* xoapLongTransactionManagerPtr();
