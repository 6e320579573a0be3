#pragma once

#include "host/db/TransactionScope.h"

// Runs `work` in a transaction, so that the drawing doesn't change if it fails or throws an exception. Returns the
// status of `work`.
template <class Work>
Volo::ErrorStatus xodbAllOrNothing(XoDbDatabase& drawing, Work work) {
    XoDbTransactionScope transaction(drawing);
    if (transaction.status() != Volo::ErrorStatus::Ok)
        return transaction.status();
    const Volo::ErrorStatus status = work();
    if (status == Volo::ErrorStatus::Ok)
        transaction.end();
    return status;
}
