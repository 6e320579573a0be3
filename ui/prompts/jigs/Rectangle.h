// Asks for two corners and shows the rectangle between them while the second is dragged. It lies in the plane of the
// user's system at the current elevation or, view aligned, in that of the screen.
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
    void updatePrompt();  // message and keywords for the corner that comes next

    XoArray<XoGePoint2d> corners;  // picked so far, in the plane
    // World: two opposite corners, the lower left one first, then the lower right and the upper left. Empty unless the
    // rectangle has a size.
    XoArray<XoGePoint3d> result;
    ZelKeywordArray keywords;  // offered with the first corner

protected:
    void setPlane(const XoGeMatrix3d& planeToWorld);
    const XoGeMatrix3d& planeToWorld() const { return m_planeToWorld; }
    const XoGeMatrix3d& worldToPlane() const { return m_worldToPlane; }
    virtual void onRectangle() {}  // the result holds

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
    void captureViewTransform();  // again when the view or the user's system has changed

    bool isViewAligned;
};
