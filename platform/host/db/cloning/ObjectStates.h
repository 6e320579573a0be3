#pragma once

#include <functional>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "host/db/ObjectId.h"

class XoDbDwgFiler;

// Remembers what objects are like, to find out later which of them have changed.
class XoDbObjectStates {
public:
    XoDbObjectStates() = default;
    explicit XoDbObjectStates(const XoDbObjectIdArray& objects);

    // Returns the objects that are new or different, or that contain or use such an object, unless `isChangedAlone`
    // returns true for that one. Of a layer or another table record that is no block, only the name counts.
    std::unordered_set<XoDbObjectId> changedSince(const XoDbObjectStates& former,
                                                  const std::function<bool(XoDbObjectId)>& isChangedAlone) const;
    void forget(const std::unordered_set<XoDbObjectId>& objects);  // they will count as new

    void fileOut(XoDbDwgFiler& filer) const;
    void fileIn(XoDbDwgFiler& filer);

private:
    std::unordered_map<XoDbObjectId, uint64_t> m_sums;  // also those of the objects that they contain or use
    std::unordered_map<XoDbObjectId, std::vector<XoDbObjectId>> m_users;  // not filed
};
