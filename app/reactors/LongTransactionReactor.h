// Takes part when objects of a block or reference are edited in another drawing or space. The host copies them from
// their origin to the destination (check-out) and back (check-in). This reactor adds related objects, notifies the
// applications, and converts the sizes of product objects between drawings with different units.
#pragma once

#include "app/reactors/EditedData.h"
#include "app/reactors/EditedHosts.h"
#include "host/ap/LongTransactionManager.h"

class ZelBaseLongTransactionReactor : public XoApLongTransactionReactor {
    XO_CLASS(ZelBaseLongTransactionReactor)

public:
    // True while objects are being checked out or in.
    bool isCheckOutRunning() const { return m_isCheckOutRunning; }
    void clearCheckOutFlag() { m_isCheckOutRunning = false; }

    void addFollowers(XoDbLongTransaction& transaction, XoDbObjectIdArray& ids) override {
        appendFollowers(transaction, ids);
    }
    void beginCheckOut(XoDbLongTransaction& transaction, XoDbObjectIdArray& originIds) override;
    void endCheckOut(XoDbLongTransaction& transaction) override;
    void beginCheckIn(XoDbLongTransaction& transaction) override;
    void convertAdded(XoDbLongTransaction& transaction, const XoDbIdMapping& copies) override;
    void originalsChanged(XoDbLongTransaction& transaction) override;
    void endCheckIn(XoDbLongTransaction& transaction) override;
    void checkInFailed(XoDbLongTransaction& transaction) override;
    void abortLongTransaction(XoDbLongTransaction& transaction) override;

private:
    bool m_isCheckOutRunning = false;
    XoDbObjectIdArray m_currentSections;                  // those that a check-in has copied
    XoDbIdMapping m_written;                              // what a check-in has copied
    std::unique_ptr<ZelUnsharedValues> m_unsharedValues;  // of the check-in that is running
};

// Appends the objects of the edited block if it belongs to the same drawing. Returns the type of the transaction if
// that is not kSameDrawing, and otherwise the number of the status of opening the block.
int32_t collectSameDrawingBlockIds(const XoDbLongTransaction& transaction, XoDbObjectIdArray& ids);
