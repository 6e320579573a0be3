#pragma once

#include "host/db/Database.h"
#include "host/db/TransactionManager.h"

// Runs `work` in a transaction, so that the drawing doesn't change if it fails. Returns the status of `work`.
template <class Work>
Volo::ErrorStatus xodbAllOrNothing(XoDbDatabase& drawing, Work work) {
    XoDbTransactionManager& transactions = *drawing.transactionManager();
    auto status = transactions.start();
    if (status != Volo::ErrorStatus::Ok)
        return status;
    status = work();
    if (status == Volo::ErrorStatus::Ok)
        transactions.end();
    else
        transactions.abort();
    return status;
}
