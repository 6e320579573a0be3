#pragma once

#include <vector>

#include "host/db/ObjectId.h"

// Collects the layers that are read while it exists, in any way. What was made from them must be made again when one of
// them changes. For a layer of a loaded reference that includes the "Ref|Name" record of the root drawing.
class XoDbLayerReads {
public:
    XoDbLayerReads();
    ~XoDbLayerReads();  // an outer object also collects what this one has
    XoDbLayerReads(const XoDbLayerReads&) = delete;
    XoDbLayerReads& operator=(const XoDbLayerReads&) = delete;

    void clear() { m_layers.clear(); }
    const std::vector<XoDbObjectId>& layers();  // sorted, each once

    static bool isCollecting() { return s_innermost != nullptr; }
    static void add(XoDbObjectId layer);

private:
    void append(XoDbObjectId layer);
    void removeDuplicates();

    static inline XoDbLayerReads* s_innermost = nullptr;
    XoDbLayerReads* m_outer;
    std::vector<XoDbObjectId> m_layers;
    size_t m_tidySize = 0;
};
