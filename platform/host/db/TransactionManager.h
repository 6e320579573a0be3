// Transactions of a drawing and its external references. Aborting a transaction takes back all changes that were made
// since it started, including those to objects that were not opened through it.
#pragma once

#include <vector>

#include "host/db/OpenObject.h"

class ChangeJournal;

class XoDbTransactionManager {
public:
    explicit XoDbTransactionManager(ChangeJournal& journal) : m_journal(journal) {}

    Volo::ErrorStatus start();
    Volo::ErrorStatus end();    // returns NotApplicable if no transaction is active
    Volo::ErrorStatus abort();  // returns NotApplicable if no transaction is active
    int depth() const { return static_cast<int>(m_levels.size()); }

    // Opens an object until the transaction that opened it first ends or is aborted. Within transactions an object can
    // be opened any number of times, also for write.
    Volo::ErrorStatus open(XoDbObject*& object, XoDbObjectId id, XoDb::OpenMode mode, bool openErased = false);

private:
    struct Held {
        XoDbObjectId id;
        bool wasReader = false;  // an outer transaction has opened it for read
    };
    void closeAll(const std::vector<Held>& held, bool notifies);

    ChangeJournal& m_journal;
    std::vector<std::vector<Held>> m_levels;
};
