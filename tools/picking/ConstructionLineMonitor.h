// Finds the straight or circular edge under the cursor, also inside blocks and product objects, and previews the
// endless line or the full circle through it.
//
//   ZelConstructionLineMonitor monitor(tooltip);
//   if (monitor.ask(message, Enter::Refused) == PromptResult::Value && monitor.hasStraightEdge())
//       use(monitor.start, monitor.end);
#pragma once

#include <optional>

#include "host/ed/input/InputPoint.h"
#include "system/text/Text.h"
#include "util/monitors/PointMonitorLink.h"

class ZelConstructionLineMonitor : public XoEdInputPointMonitor {
    XO_CLASS(ZelConstructionLineMonitor)
public:
    enum class Kind : int32_t { None = 0, Straight = 1, Circular = 2 };
    enum class Enter { Refused, Allowed };

    // Attaches the monitor to the current document.
    explicit ZelConstructionLineMonitor(const ZelRmCString& tooltip);

    // Runs a point prompt and then detaches the monitor, so that the fields stay as they are. Returns a PromptResult.
    int ask(int32_t message, Enter enter);
    // Detaches the monitor and takes the straight edge from two points. Returns false unless both were given.
    bool pickTwoPoints();
    // Returns whether the last sample found an edge, and tells the user if it did not.
    bool checkEdge() const;
    bool hasStraightEdge() const { return kind == Kind::Straight && !start.isEqualTo(end); }

    Volo::ErrorStatus monitorInputPoint(const XoEdInputPoint& input, XoEdInputPointMonitorResult& result) override;

    // The last sample, in world coordinates. The fields of the other kind keep their earlier values.
    Kind kind = Kind::None;
    XoGePoint3d centre;
    XoGeVector3d normal;
    double radius = 0;
    XoGePoint3d start, end;
    XoGePoint3d lastPoint;  // The cursor, when it was last over an object.

    bool rejectParallelToUcsNormal = false;

private:
    void findClosestEdge(const XoEdInputPoint& input);
    void drawPreview(XoGiViewportDraw* context) const;

    ZelRmCString m_tooltip;
    std::optional<ZelPointMonitorLink> m_link;
};
