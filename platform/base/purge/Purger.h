// Purgers remove the product family's data from a drawing. Each library has one for its own kind of data:
//
//   collect    lists the objects that it is about to remove
//   check      returns whether that is possible now
//   purge      removes them; the caller has a transaction open and aborts it on failure
#pragma once

#include "host/db/ObjectId.h"
#include "host/rx/ErrorStatus.h"
#include "host/rx/ReactorList.h"

class ZelPurger : public XoListedReactor {
public:
    // All purgers get the same list of ids. With `verbose` they print what they do. They return NotDone while objects
    // of the drawing are being edited, and InvalidInput without a drawing.
    virtual Volo::ErrorStatus check(XoDbDatabase* db, const XoDbObjectIdArray& ids, bool verbose) = 0;
    virtual Volo::ErrorStatus purge(XoDbDatabase* db, const XoDbObjectIdArray& ids, bool verbose) = 0;
    virtual bool isAvailable() = 0;
    virtual void collect(XoDbDatabase* db, XoDbObjectIdArray& ids) = 0;  // appends them
};

// Purgers are not owned. They are removed when they are destroyed or their library is unloaded.
class ZelPurgerManager {
public:
    XoArray<ZelPurger*> purgers();  // the base library's first
    void add(ZelPurger* purger) { m_purgers.add(purger); }
    void remove(ZelPurger* purger) { m_purgers.remove(purger); }

private:
    XoReactorList<ZelPurger> m_purgers;
};

ZelPurgerManager* zelBasePurgerManager();  // null while the base application is not running
