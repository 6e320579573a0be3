// For as long as this object exists, a filter decides what is highlighted under the cursor in the current document, and
// the host's setting for objects on locked layers is changed. Prompts hold one while they ask for an entity.
#pragma once

#include <optional>

#include "host/ed/input/InputContext.h"

class ZelEdRolloverReactor {
public:
    ZelEdRolloverReactor(XoEdSSGetFilter* filter, bool leavesOutLocked);
    ZelEdRolloverReactor(const ZelEdRolloverReactor&) = delete;
    ZelEdRolloverReactor& operator=(const ZelEdRolloverReactor&) = delete;
    virtual ~ZelEdRolloverReactor();

private:
    XoApDocument* m_document;  // another document can be current at the end
    XoEdSSGetFilter* m_filter;
    std::optional<int> m_savedPreview;
};
