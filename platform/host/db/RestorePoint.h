// The state of a drawing at the start of a command, which is restored if the command breaks off.
#pragma once

#include "host/db/Database.h"

class XoDbRestorePoint {
public:
    // Create this after the undo group has begun. Restore points and transactions must end in reverse order. `isNested`
    // means that another command is running in the drawing, which can keep objects open.
    XoDbRestorePoint(XoDbDatabase& drawing, bool isNested);
    // Ends the transactions that were started since and are still running.
    ~XoDbRestorePoint();
    XoDbRestorePoint(const XoDbRestorePoint&) = delete;
    XoDbRestorePoint& operator=(const XoDbRestorePoint&) = delete;

    // Takes back what undo would, aborts the transactions that are still running, and closes the objects that were left
    // open. What was undone before the command can still be redone.
    void restore();
    bool hasChanges() const;  // whether objects were added or changed since
    bool hasEffect() const;   // the same, but returns false if the drawing is as before

private:
    XoDbDatabase* drawing() const;  // null if it has been closed since
    uint32_t m_drawing;
    bool m_isNested;
    int m_transactions;  // that were running at the start
};
