#pragma once

#include <optional>

#include "base/automation/PolygonWrapper.h"
#include "base/profiles/Polygon.h"
#include "ui/cmd/keywords/KeywordArray.h"
#include "ui/prompts/create/PromptCreate.h"

// Asks for the vertices of one polygon. Finished edges are shown as temporary lines and the next edge as a rubber band.
// The polygon is created when the user closes the outline.
class ZelUiPromptPolygonCreateEx : public ZelUiPromptCreateStyleBasedEx<ZelDbPolygon, IZelPolygon> {
public:
    ZelUiPromptPolygonCreateEx();
    ~ZelUiPromptPolygonCreateEx() override;

    XoDbEntity* entity() const override { return nullptr; }  // Only the rubber band is dragged.

private:
    int32_t sampler() override;
    bool update() override;
    void doDrag() override;
    const wchar_t* toolName() const override { return L"ZelPolygonAdd"; }
    void loadSaveSettings(bool loads) override;
    void snapshotSettings() override;
    HRESULT OnRequestEdit(int32_t propertyId) override;

    bool canClose() const { return m_vertices.length() >= 3; }
    void preparePrompt();
    bool obeyKeyword(int number);  // Returns true if the keyword closed the outline.
    void takeVertex(const XoGePoint3d& point);
    void doUndo();
    void updateWorkPlane();
    void doStyle();
    void doMatch();
    void clear();

    void showLastEdge();
    void eraseLastEdge();

    void doClose();
    Volo::ErrorStatus place(const XoArray<XoGePoint3d>& outline);

    ZelKeywordArray m_keywords;
    XoArray<XoGePoint3d> m_vertices;       // In the order of the clicks.
    std::optional<XoGePlane> m_workPlane;  // Set by the first corner; later vertices must lie in it.
    XoDbObjectIdArray m_edgeLines;
    XoGePoint3d m_cursor;
    XoGeVector3d m_ucsNormal;
    ZelRmCString m_initialStyleName;
};
