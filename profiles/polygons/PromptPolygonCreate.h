#pragma once

#include <optional>

#include "base/automation/PolygonWrapper.h"
#include "base/profiles/Polygon.h"
#include "ui/cmd/keywords/KeywordArray.h"
#include "ui/prompts/create/PromptCreate.h"

// Asks for the vertices of one polygon. Edges that are placed show as lines in the drawing until the end, the next one
// as rubber band; the polygon itself is made from them when the user closes the outline.
class ZelUiPromptPolygonCreateEx : public ZelUiPromptCreateStyleBasedEx<ZelDbPolygon, IZelPolygon> {
public:
    ZelUiPromptPolygonCreateEx();
    ~ZelUiPromptPolygonCreateEx() override;

    XoDbEntity* entity() const override { return nullptr; }  // the rubber band is enough

private:
    int32_t sampler() override;
    bool update() override;
    void doDrag() override;
    const wchar_t* toolName() const override { return L"ZelPolygonAdd"; }
    void loadSaveSettings(bool loads) override;
    void snapshotSettings() override;

    bool canClose() const { return m_vertices.length() >= 3; }
    void preparePrompt();
    bool obeyKeyword(int number);  // true: the outline is closed
    void takeVertex(const XoGePoint3d& point);
    void undoVertex();
    void updateWorkPlane();
    void matchStyle();
    void clear();

    void showLastEdge();
    void eraseLastEdge();

    void close();
    Volo::ErrorStatus place(const XoArray<XoGePoint3d>& outline);
    void joinSurroundings(XoDbObjectId polygon);

    ZelKeywordArray m_keywords;
    XoArray<XoGePoint3d> m_vertices;       // world, in the order of clicks
    std::optional<XoGePlane> m_workPlane;  // of the outline, once three vertices settle it; the others must lie in it
    XoDbObjectIdArray m_edgeLines;
    XoGePoint3d m_cursor;
    XoGeVector3d m_ucsNormal;
    ZelRmCString m_styleNameAtStart;
};
