// Commands that change a polygon's outline one vertex at a time, and that hide or show its edges.
#include "app/reactors/CommandSteps.h"
#include "base/app/EditorServices.h"
#include "base/data/Access.h"
#include "base/profiles/Polygon.h"
#include "base/session/Session.h"
#include "base/units/Ucs.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/ed/CommandVariable.h"
#include "profiles/polygons/PolygonCommands.h"
#include "profiles/polygons/PolygonTexts.h"
#include "profiles/vertices/EdgePicking.h"
#include "ui/cmd/keywords/KeywordCommands.h"
#include "ui/prompts/PrValues.h"
#include "util/text/CoreTexts.h"
#include "util/view/ClickInPlane.h"
#include "util/view/Highlight.h"

using Volo::ErrorStatus;
using namespace ZelPolygon;

namespace {

constexpr ZelKeywordCommand kKeywords[] = {
    {L"Add", Keyword::kAddVertex, &ZelUiCmdPolygon::polygonAddVertex},
    {L"Remove", Keyword::kRemoveVertex, &ZelUiCmdPolygon::polygonRemoveVertex},
};

// Changes one vertex of the polygon, or prints why it can't. Returns false if no further change is possible.
using VertexChange = bool(ZelDbPolygon& polygon, std::unique_ptr<ZelGeProfile> outline, const XoGePoint2d& at);

bool addVertex(ZelDbPolygon& polygon, std::unique_ptr<ZelGeProfile> outline, const XoGePoint2d& at) {
    outline->addVertex(at);
    if (polygon.setProfile(std::move(outline)) != ErrorStatus::Ok)
        zelPrintFailure(Text::AddRefused);
    return true;
}

bool removeVertex(ZelDbPolygon& polygon, std::unique_ptr<ZelGeProfile> outline, const XoGePoint2d& at) {
    if (outline->removeVertex(at) == ErrorStatus::Ok) {
        if (polygon.setProfile(std::move(outline)) != ErrorStatus::Ok)
            zelPrintFailure(Text::RemoveRefused);
        return true;
    }
    const bool hasHoles = outline->ringCount() > 1, isSmallest = !hasHoles && outline->segmentCount() < 4;
    if (hasHoles)
        zelPrintFailure(Text::RingTooSmall);
    if (isSmallest)
        zelPrintFailure(Text::OutlineTooSmall);
    return !isSmallest;
}

// Applies the change at each point that the user gives, until the user gives none.
void changeVertices(Text question, VertexChange change) {
    XoDbObjectId id;
    if (!ZelUiCmdPolygon::selectPolygon(Text::SelectPolygon, id))
        return;
    // What lies along the polygon must first follow the vertices that this command has changed before.
    ZelCommandSteps::updateDependentObjects(*id.database());
    const ZelHighlight highlight(id);
    for (bool goesOn = true; goesOn;) {
        ZelUiPrPoint prompt(zelText(question));
        prompt.setNullAllowed(true);
        if (prompt.go() != PromptResult::Value)
            return;
        // What lies along the polygon stays on it, as with grips. A transparent command makes the anchors forget which
        // polygon this is, so it is named for each point.
        if (ZelAppEditorServices* const services = ZelAppEditorServices::get()) {
            services->setStretchActive(id.database(), true);
            services->setAnchorRememberedId(id);
        }
        const XoDbOpened<ZelDbPolygon> polygon(id, XoDb::OpenMode::ForWrite);
        if (!polygon || !polygon->profile())
            return zelBaseReportStatus(polygon.status());
        const XoGePoint2d at = Zelu::clickInPlane(Zel::ucsToWcs(prompt.point()), polygon->localToWorld());
        goesOn = change(*polygon, std::make_unique<ZelGeProfile>(*polygon->profile()), at);
    }
}

bool hasHiddenEdges(const ZelGeProfile& profile) {
    for (int i = 0; i < profile.ringCount(); ++i)
        if (!std::ranges::all_of(profile.ringAt(i)->segments(), &ZelGeSegment::visible))
            return true;
    return false;
}

void redrawHiddenEdges() {
    XoDbObjectIdArray polygons = Zel::objectsOfClass(xodbWorkingDatabase(), ZelDbPolygon::desc());
    std::erase_if(polygons, [](XoDbObjectId id) {
        const XoDbOpened<ZelDbPolygon> polygon(id);
        return !polygon || !polygon->profile() || !hasHiddenEdges(*polygon->profile());
    });
    xodbQueueForRegen(polygons);
}

// Until it is destroyed, polygons draw their hidden edges too, so that these can be picked.
class EdgePickingScope {
public:
    EdgePickingScope() {
        m_isOn.emplace(zelBaseSession()->edgePicking, true);
        redrawHiddenEdges();
    }
    ~EdgePickingScope() {
        m_isOn.reset();
        redrawHiddenEdges();
    }
    EdgePickingScope(const EdgePickingScope&) = delete;
    EdgePickingScope& operator=(const EdgePickingScope&) = delete;

private:
    std::optional<XoEdTemporaryValue<bool>> m_isOn;
};

}  // namespace

void ZelUiCmdPolygon::polygonVertex() {
    zelRunKeywordCommands(Text::VertexKeywords, kKeywords);
}

void ZelUiCmdPolygon::polygonAddVertex() {
    changeVertices(Text::PointToAdd, &addVertex);
}
void ZelUiCmdPolygon::polygonRemoveVertex() {
    changeVertices(Text::PointToRemove, &removeVertex);
}
void ZelUiCmdPolygon::polygonHideEdge() {
    editEdgeVisibility(true);
}
void ZelUiCmdPolygon::polygonShowEdge() {
    editEdgeVisibility(false);
}

void ZelUiCmdPolygon::editEdgeVisibility(bool hide) {
    const EdgePickingScope picksEdges;
    XoDbObjectId id;
    if (!selectPolygon(Text::SelectOnePolygon, id, false))
        return;
    ZelUiPromptPickPolygonEdge prompt(zelText(hide ? Text::PickToHide : Text::PickToShow));
    ZelPolygonProfileEdgeMonitor edges(id);
    int answer = prompt.run();
    for (; answer == PromptResult::Value; answer = prompt.run())
        edges.setEdgeVisibleAt(prompt.pickedPoint(), hide);
    if (answer == PromptResult::Empty)
        zelBaseReportStatus(edges.commitEdgeVisibility());
}
