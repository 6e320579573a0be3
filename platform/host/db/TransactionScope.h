#pragma once

#include <utility>

#include "host/db/Database.h"
#include "host/db/TransactionManager.h"

// A transaction that is aborted at the end of the scope unless end() was called, also if an exception ends the scope:
//
//   XoDbTransactionScope transaction(drawing);
//   if (transaction.status() != Volo::ErrorStatus::Ok) ...
//   change objects
//   transaction.end();
class XoDbTransactionScope {
public:
    explicit XoDbTransactionScope(XoDbDatabase& drawing)
        : m_manager(drawing.transactionManager()), m_status(m_manager->start()) {
        if (m_status != Volo::ErrorStatus::Ok)
            m_manager = nullptr;
    }
    ~XoDbTransactionScope() { abort(); }
    XoDbTransactionScope(const XoDbTransactionScope&) = delete;
    XoDbTransactionScope& operator=(const XoDbTransactionScope&) = delete;

    Volo::ErrorStatus status() const { return m_status; }  // the result of starting the transaction
    // These do nothing if the transaction didn't start or is over.
    void end() {
        if (XoDbTransactionManager* const manager = std::exchange(m_manager, nullptr))
            manager->end();
    }
    void abort() {
        if (XoDbTransactionManager* const manager = std::exchange(m_manager, nullptr))
            manager->abort();
    }

private:
    XoDbTransactionManager* m_manager;  // null unless the transaction runs
    Volo::ErrorStatus m_status;
};
