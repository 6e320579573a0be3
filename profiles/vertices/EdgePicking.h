// Picking single edges of a polygon, to hide or to show them.
#pragma once

#include "base/geometry/Profile.h"
#include "host/ed/input/InputPoint.h"
#include "ui/prompts/jigs/DynamicPrompts.h"
#include "ui/prompts/jigs/Sheet.h"

// Draws the polygon's visible edges in green and its hidden edges in red. The user's changes are kept here until
// commitEdgeVisibility() writes them.
class ZelPolygonProfileEdgeMonitor : public XoEdInputPointMonitor {
    XO_CLASS(ZelPolygonProfileEdgeMonitor)

public:
    explicit ZelPolygonProfileEdgeMonitor(XoDbObjectId polygon);  // Attaches itself to the current document.
    ~ZelPolygonProfileEdgeMonitor() override;

    Volo::ErrorStatus monitorInputPoint(const XoEdInputPoint& input, XoEdInputPointMonitorResult& result) override;
    // Hides or shows the edge nearest to the click. Prints a message if the edge is already in that state.
    void setEdgeVisibleAt(const XoGePoint3d& point, bool hide);
    Volo::ErrorStatus commitEdgeVisibility() const;

private:
    XoApDocument* m_document;
    XoDbObjectId m_polygon;
    ZelGeProfile m_profile;
    XoGeMatrix3d m_profileToWorld;
};

class ZelUiPromptPickPolygonEdge : public ZelUiPromptSheet {
public:
    explicit ZelUiPromptPickPolygonEdge(const ZelRmCString& message);
    int onValue(ZelUiPrompt* field) override;
    const XoGePoint3d& pickedPoint() const { return m_pickedPoint; }

private:
    ZelUiPromptPointDynamic m_point;
    XoGePoint3d m_pickedPoint;
};
