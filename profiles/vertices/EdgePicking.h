// Picking single edges of a polygon, to hide or to show them.
#pragma once

#include "base/geometry/Profile.h"
#include "host/ed/input/InputPoint.h"
#include "ui/prompts/jigs/DynamicPrompts.h"
#include "ui/prompts/jigs/Sheet.h"

// Draws the polygon's edges at the cursor, shown ones green and hidden ones red. What the user changes waits here until
// it is committed.
class ZelPolygonProfileEdgeMonitor : public XoEdInputPointMonitor {
    XO_CLASS(ZelPolygonProfileEdgeMonitor)

public:
    explicit ZelPolygonProfileEdgeMonitor(XoDbObjectId polygon);  // attaches itself to the current document
    ~ZelPolygonProfileEdgeMonitor() override;

    Volo::ErrorStatus monitorInputPoint(const XoEdInputPoint& input, XoEdInputPointMonitorResult& result) override;
    // Of the edge nearest to the world point. Tells the user when it is that way already.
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
    explicit ZelUiPromptPickPolygonEdge(const wchar_t* message);
    int onValue(ZelUiPrompt* field) override;
    const XoGePoint3d& pickedPoint() const { return m_pickedPoint; }  // world

private:
    ZelUiPromptPointDynamic m_point;
    XoGePoint3d m_pickedPoint;
};
