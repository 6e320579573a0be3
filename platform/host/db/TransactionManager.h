// Transactions over a drawing and its references: all changes made while one runs, also those made with plain open and
// close, stay with its end or are taken back with its abort.
#pragma once

#include <vector>

#include "host/db/OpenObject.h"

class ChangeJournal;

class XoDbTransactionManager {
public:
    explicit XoDbTransactionManager(ChangeJournal& journal) : m_journal(journal) {}

    Volo::ErrorStatus start();
    Volo::ErrorStatus end();    // NotApplicable when none runs
    Volo::ErrorStatus abort();  // the same
    int depth() const { return static_cast<int>(m_levels.size()); }

    // The object is closed by the end or abort of the transaction that opened it first. Opening it again, also for
    // write, works as often as wanted.
    Volo::ErrorStatus open(XoDbObject*& object, XoDbObjectId id, XoDb::OpenMode mode, bool openErased = false);
    // Hands an object that was just added to a drawing over to the transaction.
    Volo::ErrorStatus addNewlyCreated(XoDbObject* object);

private:
    struct Held {
        XoDbObjectId id;
        bool wasReader = false;  // an outer transaction holds it for read
    };
    void closeAll(const std::vector<Held>& held, bool tell);

    ChangeJournal& m_journal;
    std::vector<std::vector<Held>> m_levels;
};
