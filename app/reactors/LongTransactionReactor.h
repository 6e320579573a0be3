// Follows the edit of a block's or a reference's objects in another place. The host copies them out of their origin
// into the destination and back; this brings along what belongs to them, tells the applications, and keeps the
// product's objects right where the two drawings have different units.
#pragma once

#include "host/ap/LongTransactionManager.h"

class ZelBaseLongTransactionReactor : public XoApLongTransactionReactor {
    XO_CLASS(ZelBaseLongTransactionReactor)

public:
    // Objects are on their way out or back.
    bool isCheckOutRunning() const { return m_isCheckOutRunning; }
    void clearCheckOutMark() { m_isCheckOutRunning = false; }

    void beginCheckOut(XoDbLongTransaction& transaction, XoDbObjectIdArray& originIds) override;
    void endCheckOut(XoDbLongTransaction& transaction) override;
    void beginCheckIn(XoDbLongTransaction& transaction) override;
    void endCheckIn(XoDbLongTransaction& transaction) override;
    void checkInFailed(XoDbLongTransaction& transaction) override;
    void abortLongTransaction(XoDbLongTransaction& transaction) override;

private:
    void refreshOrigin(const XoDbLongTransaction& transaction);

    bool m_isCheckOutRunning = false;
};

// The live objects of the block that is edited, appended, when it lies in the drawing itself; else nothing.
void collectSameDrawingBlockIds(const XoDbLongTransaction& transaction, XoDbObjectIdArray& ids);
