// Extension points for other modules: which parts of their objects can be picked, and how parts under the cursor are
// highlighted.
#pragma once

#include <memory>

#include "host/db/SubentityPath.h"
#include "host/ge/PointsAndVectors.h"

class XoRxClass;

class ZelUiSubentityChecker {
public:
    virtual ~ZelUiSubentityChecker() = default;
    // Returns whether the part with this marker can be picked.
    virtual bool isValid(XoDbObjectId /*object*/, const XoGePoint3d& /*pickPoint*/, int64_t /*marker*/) { return true; }
    static ZelUiSubentityChecker& defaultChecker();  // accepts everything
};

// Handles the objects of one class.
class ZelUiSubentitySSGetFilter {
public:
    explicit ZelUiSubentitySSGetFilter(std::unique_ptr<ZelUiSubentityChecker> checker = nullptr)
        : m_checker(std::move(checker)) {}
    virtual ~ZelUiSubentitySSGetFilter() = default;

    virtual XoRxClass* filteredClass() const { return nullptr; }  // the class itself, without derived ones
    // Can change what the host highlights, or highlight parts itself and return which ones; the prompt later removes
    // that highlight. Returns whether it did either.
    virtual bool rolloverFilter(const XoDbFullSubentPath& /*underCursor*/, XoDbFullSubentPath& /*highlight*/,
                                XoDbObjectId& /*highlightedObject*/, XoArray<int64_t>& /*highlightedMarkers*/) {
        return false;
    }
    ZelUiSubentityChecker& checker() const { return m_checker ? *m_checker : ZelUiSubentityChecker::defaultChecker(); }

private:
    std::unique_ptr<ZelUiSubentityChecker> m_checker;
};
