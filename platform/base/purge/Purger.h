// What takes the product family's data out of a drawing. Each library has a purger for its own kind of data:
//
//   collect    names the objects it is about to take
//   check      says whether that is possible now
//   purge      takes them; the caller has a transaction open and aborts it on failure
#pragma once

#include "host/db/ObjectId.h"
#include "host/rx/ErrorStatus.h"

class ZelPurger {
public:
    virtual ~ZelPurger() = default;
    // All purgers share one list of ids. With `verbose` they print what they do.
    // NotDone: some of the objects are being edited elsewhere. InvalidInput: without a drawing.
    virtual Volo::ErrorStatus check(XoDbDatabase* db, const XoDbObjectIdArray& ids, bool verbose) = 0;
    virtual Volo::ErrorStatus purge(XoDbDatabase* db, const XoDbObjectIdArray& ids, bool verbose) = 0;
    virtual bool isAvailable() = 0;
    virtual void collect(XoDbDatabase* db, XoDbObjectIdArray& ids) = 0;  // appended
};

class ZelPurgerManager {
public:
    const XoArray<ZelPurger*>& purgers() const { return m_purgers; }  // the base library's first, then as they came
    void add(ZelPurger* purger) { m_purgers.append(purger); }
    void remove(ZelPurger* purger) { m_purgers.remove(purger); }

private:
    XoArray<ZelPurger*> m_purgers;
};

ZelPurgerManager* zelBasePurgerManager();  // null while the base application isn't there
