// The files that a drawing shows through external references, with check sums of what they hold. A section stores the
// sum of those that it shows, and so notices when they have changed.
//
// Make one object for all sections of a drawing, since it goes through all references.
#pragma once

#include <optional>
#include <unordered_map>
#include <vector>

#include "host/db/ObjectId.h"

class XoDbDatabase;

class ZelShownFiles {
public:
    explicit ZelShownFiles(const XoDbDatabase* drawing);  // null has no files

    // Returns the sum of the files that these objects show. Copies of the files have the same one. Returns 0 if they
    // show none, or if one of them is not loaded.
    uint64_t sumFor(const XoDbObjectIdArray& objects) const;

private:
    std::vector<std::optional<uint64_t>> m_sums;                    // nothing for files that are not loaded
    std::unordered_map<XoDbObjectId, std::vector<size_t>> m_files;  // those that a block reference shows, as indices
};
