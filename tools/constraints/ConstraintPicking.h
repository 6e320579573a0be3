// Lets the host's constraint commands pick edges and points of product objects, and highlights the edge under the
// cursor. The results are stored in ZelConstraintAddingContext.
#pragma once

#include <memory>

#include "host/ed/commands/Constraint.h"
#include "host/ed/input/InputContext.h"
#include "host/ed/input/InputPoint.h"
#include "host/gi/Drawable.h"

// The highlight of one part. It draws nothing if a display filter refuses the part.
class ZelConstraintAddingEdgeSubentDisplay : public XoGiDrawable {
public:
    explicit ZelConstraintAddingEdgeSubentDisplay(XoDbFullSubentPath path) : m_path(std::move(path)) {}

    const XoDbFullSubentPath& path() const { return m_path; }

protected:
    void subViewportDraw(XoGiViewportDraw* context) override;

private:
    XoDbFullSubentPath m_path;
};

class ZelConstraintAddingPointMonitor : public XoEdInputPointMonitor {
    XO_CLASS(ZelConstraintAddingPointMonitor)

public:
    ~ZelConstraintAddingPointMonitor() override;

    Volo::ErrorStatus monitorInputPoint(const XoEdInputPoint& input, XoEdInputPointMonitorResult& result) override;
    void removeHighlight();

private:
    void highlight(const XoDbFullSubentPath& path);

    std::unique_ptr<ZelConstraintAddingEdgeSubentDisplay> m_highlight;
    XoDbFullSubentPath m_lastPath;  // Empty while no part is under the cursor.
};

// Switches the filters and the highlight on for each pick.
class ZelConstraintInputContextReactor : public XoEdInputContextReactor {
public:
    void beginNestedPick(const wchar_t* prompt) override;
    void endNestedPick(int status, XoDbObjectId entity, const XoGePoint3d& ucsPoint, const XoGeMatrix3d& blockToWorld,
                       const wchar_t* keyword) override;

private:
    ZelConstraintAddingPointMonitor m_monitor;
};

class ZelConstraintSelectionCallback : public XoConstraintSelectionCallback {
public:
    void selectionStarted(const XoGePoint3d& point, XoConstraintType type, uint8_t flags) override;
    void subentityPicked(const XoDbFullSubentPath& path) override;
};

namespace ZelUiConstraintUtils {

class ZelDbEntityConstrBarVisibilityPE : public xoedConstrBarVisibilityPE {
    XO_CLASS(ZelDbEntityConstrBarVisibilityPE)

public:
    bool isBarVisible(const XoDbObject* object) const override;
};

}  // namespace ZelUiConstraintUtils

// The module registers this class, and never makes an object of it.
class ZelDimAddingPointMonitor : public XoEdInputPointMonitor {
    XO_CLASS(ZelDimAddingPointMonitor)
};
