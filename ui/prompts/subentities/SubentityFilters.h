// What other modules say about the parts of their objects while the user picks some: which count, and how those under
// the cursor are highlighted.
#pragma once

#include <memory>

#include "host/db/SubentityPath.h"
#include "host/ge/PointsAndVectors.h"

class XoRxClass;

class ZelUiSubentityChecker {
public:
    virtual ~ZelUiSubentityChecker() = default;
    // Whether the part under the marker may be picked.
    virtual bool isValid(XoDbObjectId /*object*/, const XoGePoint3d& /*pickPoint*/, int64_t /*marker*/) { return true; }
    static ZelUiSubentityChecker& defaultChecker();  // takes everything
};

// Serves the objects of one class.
class ZelUiSubentitySSGetFilter {
public:
    explicit ZelUiSubentitySSGetFilter(std::unique_ptr<ZelUiSubentityChecker> checker = nullptr)
        : m_checker(std::move(checker)) {}
    virtual ~ZelUiSubentitySSGetFilter() = default;

    virtual XoRxClass* filteredClass() const { return nullptr; }  // exactly this one
    // May change what the host highlights, or highlight parts itself and tell which: the prompt ends that. False: the
    // host's highlight stays.
    virtual bool rolloverFilter(const XoDbFullSubentPath& /*underCursor*/, XoDbFullSubentPath& /*highlight*/,
                                XoDbObjectId& /*highlightedObject*/, XoArray<int64_t>& /*highlightedMarkers*/) {
        return false;
    }
    ZelUiSubentityChecker& checker() const { return m_checker ? *m_checker : ZelUiSubentityChecker::defaultChecker(); }

private:
    std::unique_ptr<ZelUiSubentityChecker> m_checker;
};
