// Commands that change a polygon's outline one vertex at a time, and that hide or show its edges.
#include "base/profiles/Polygon.h"
#include "base/session/Session.h"
#include "base/units/Ucs.h"
#include "host/db/Opened.h"
#include "profiles/polygons/PolygonCommands.h"
#include "profiles/vertices/EdgePicking.h"
#include "ui/cmd/keywords/KeywordCommands.h"
#include "ui/prompts/PrValues.h"
#include "util/text/CoreTexts.h"
#include "util/view/Highlight.h"

using Volo::ErrorStatus;

namespace {

enum Message : int32_t {
    kAddRefused = 8955,
    kRingTooSmall = 8956,
    kRemoveRefused = 8957,
    kOutlineTooSmall = 8958,
    kSelectPolygon = 8977,
    kVertexKeywords = 10300,
    kSelectForEdges = 10609,
    kPointToAdd = 10694,
    kPointToRemove = 10695,
    kPickToHide = 11585,
    kPickToShow = 11586
};

constexpr ZelKeywordCommand kKeywords[] = {
    {L"Add", 9886, 9452, &ZelUiCmdPolygon::polygonAddVertex},
    {L"Remove", 9887, 9453, &ZelUiCmdPolygon::polygonRemoveVertex},
};

// Gives the polygon its outline with one vertex changed, or tells why not. False: nothing more can be changed.
using VertexChange = bool(ZelDbPolygon& polygon, std::unique_ptr<ZelGeProfile> outline, const XoGePoint2d& at);

bool addVertex(ZelDbPolygon& polygon, std::unique_ptr<ZelGeProfile> outline, const XoGePoint2d& at) {
    outline->addVertex(at);
    if (polygon.setProfile(std::move(outline)) != ErrorStatus::Ok)
        zelPrint(kAddRefused);
    return true;
}

bool removeVertex(ZelDbPolygon& polygon, std::unique_ptr<ZelGeProfile> outline, const XoGePoint2d& at) {
    if (outline->removeVertex(at) == ErrorStatus::Ok) {
        if (polygon.setProfile(std::move(outline)) != ErrorStatus::Ok)
            zelPrint(kRemoveRefused);
        return true;
    }
    const bool hasHoles = outline->ringCount() > 1, isSmallest = !hasHoles && outline->segmentCount() < 4;
    if (hasHoles)
        zelPrint(kRingTooSmall);
    if (isSmallest)
        zelPrint(kOutlineTooSmall);
    return !isSmallest;
}

// At one point after the other, until the user gives none.
void changeVertices(Message question, VertexChange change) {
    XoDbObjectId id;
    if (!ZelUiCmdPolygon::selectPolygon(kSelectPolygon, id))
        return;
    const ZelHighlight highlight(id);
    for (bool goesOn = true; goesOn;) {
        ZelUiPrPoint prompt(zelText(question).c_str(), nullptr);
        prompt.setNullAllowed(true);
        if (prompt.go() != PromptResult::Value)
            return;
        const XoDbOpened<ZelDbPolygon> polygon(id, XoDb::OpenMode::ForWrite);
        if (!polygon || !polygon->profile())
            return zelBaseReportStatus(polygon.status());
        const XoGePoint3d at = polygon->worldToLocal() * Zel::ucsToWcs(prompt.point());
        goesOn = change(*polygon, std::make_unique<ZelGeProfile>(*polygon->profile()), at.convert2d());
    }
}

// Objects are picked by their edges while it lives.
class EdgePickingScope {
public:
    EdgePickingScope() { zelBaseSession()->edgePicking = true; }
    ~EdgePickingScope() { zelBaseSession()->edgePicking = false; }
    EdgePickingScope(const EdgePickingScope&) = delete;
    EdgePickingScope& operator=(const EdgePickingScope&) = delete;
};

}  // namespace

void ZelUiCmdPolygon::polygonVertex() {
    zelRunKeywordCommands(kVertexKeywords, kKeywords);
}

void ZelUiCmdPolygon::polygonAddVertex() {
    changeVertices(kPointToAdd, &addVertex);
}
void ZelUiCmdPolygon::polygonRemoveVertex() {
    changeVertices(kPointToRemove, &removeVertex);
}
void ZelUiCmdPolygon::polygonHideEdge() {
    editEdgeVisibility(true);
}
void ZelUiCmdPolygon::polygonShowEdge() {
    editEdgeVisibility(false);
}

void ZelUiCmdPolygon::editEdgeVisibility(bool hide) {
    XoDbObjectId id;
    if (!selectPolygon(kSelectForEdges, id, false))
        return;
    const EdgePickingScope picksEdges;
    ZelUiPromptPickPolygonEdge prompt(zelText(hide ? kPickToHide : kPickToShow).c_str());
    ZelPolygonProfileEdgeMonitor edges(id);
    int answer = prompt.run();
    for (; answer == PromptResult::Value; answer = prompt.run())
        edges.setEdgeVisibleAt(prompt.pickedPoint(), hide);
    if (answer == PromptResult::Empty)
        zelBaseReportStatus(edges.commitEdgeVisibility());
}
