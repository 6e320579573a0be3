// Asks for two corners and shows the rectangle between them while the second one is dragged. The rectangle lies in the
// UCS plane at the current elevation or, if it is view-aligned, in the plane of the screen.
#pragma once

#include "ui/cmd/keywords/KeywordArray.h"
#include "ui/prompts/jigs/DynamicPrompts.h"
#include "ui/prompts/jigs/Sheet.h"

class XoDbPolyline;

// A sheet with one field, for the corners of one rectangle.
class ZelUiPromptCorners : public ZelUiPromptSheet {
public:
    ZelUiPromptCorners(const ZelRmCString& firstMessage, const ZelRmCString& secondMessage,
                       const wchar_t* keywordAppName);
    ~ZelUiPromptCorners() override;
    int fieldDraw(ZelUiPrompt* field, ZelStreamVolo& stream) override;
    int onFieldBegin(ZelUiPrompt* field) override;
    int onValue(ZelUiPrompt* field) override;
    void updatePrompt();  // sets the message and the keywords for the next corner

    XoArray<XoGePoint2d> corners;  // picked so far, in the plane
    // In world coordinates: the lower left corner, the upper right, the lower right, then the upper left. Empty if the
    // rectangle has no size.
    XoArray<XoGePoint3d> result;
    ZelKeywordArray keywords;  // offered with the first corner

protected:
    void setPlane(const XoGeMatrix3d& planeToWorld);
    const XoGeMatrix3d& planeToWorld() const { return m_planeToWorld; }
    const XoGeMatrix3d& worldToPlane() const { return m_worldToPlane; }
    virtual void onRectangle() {}  // called when `result` is complete

private:
    XoGePoint2d fieldPoint();
    void buildRubberBand();
    void computeCorners();

    ZelUiPromptPointDynamic m_point;
    XoGeMatrix3d m_planeToWorld, m_worldToPlane;
    std::unique_ptr<XoDbPolyline> m_rubberBand;
    ZelRmCString m_firstMessage, m_secondMessage;
};

class ZelUiPromptRectangle : public ZelUiPromptCorners {
public:
    explicit ZelUiPromptRectangle(bool viewAligned = false);
    ZelUiPromptRectangle(const ZelRmCString& firstMessage, const ZelRmCString& secondMessage, bool viewAligned = false);
    void captureViewTransform();  // call it again after the view or the UCS has changed

    bool isViewAligned;
};
