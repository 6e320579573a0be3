#pragma once

#include <unordered_set>

#include "host/db/ObjectId.h"

// Marks objects as modified, each once, so that they are redrawn. The contents of containers are included. Objects that
// can't be opened for write are skipped.
class ZelObjectToucher {
public:
    explicit ZelObjectToucher(const XoDbObjectIdArray& ids) { touch(ids); }

    void touch(const XoDbObjectIdArray& ids);
    void touchContainer(XoDbObjectId id);  // touches only the contents

private:
    std::unordered_set<XoDbObjectId> m_touched;
};
