/*
 * Samples the edge under the cursor while a point prompt runs and keeps it in public fields for
 * the caller. During ask, the host calls monitorInputPoint, which searches the picked entities for
 * the closest curve, stores it as a line or a circle and draws the preview. Detaching the monitor
 * freezes the last sample. pickTwoPoints fills the same fields from two prompts, so callers can
 * read either result alike.
 */
#include "tools/picking/ConstructionLineMonitor.h"

#include "base/display/DisplayManager.h"
#include "base/display/DisplayObjects.h"
#include "base/session/Session.h"
#include "base/units/Ucs.h"
#include "graphics/streams/StreamClosestCurve.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/db/entities/Entity.h"
#include "tools/drafting/DraftingTexts.h"
#include "tools/picking/PreviewStream.h"
#include "ui/prompts/PromptValues.h"
#include "util/ClassAnnouncement.h"
#include "util/text/CoreTexts.h"

ZEL_CORE_CLASS_BODY(ZelConstructionLineMonitor, XoEdInputPointMonitor, nullptr)

namespace {

constexpr int kRed = 1;

// Returns the entities inside a block reference that are under the cursor; none for an entity that has no parts.
XoDbObjectIdArray picksInside(XoDbObjectId picked, const XoEdInputPoint& input) {
    // A path runs from the outermost reference to the innermost entity. With A picked, the path A,
    // B, C gives C, while a path that holds only A gives nothing.
    XoDbObjectIdArray ids;
    for (const XoDbObjectIdArray& path : input.nestedPickedEntities())
        if (path.length() > 1 && path.front() == picked)
            ids.append(path.back());
    return ids;
}

}  // namespace

ZelConstructionLineMonitor::ZelConstructionLineMonitor(const ZelRmCString& tooltip) : m_tooltip(tooltip) {
    m_link.emplace(*this);
}

// The link is dropped whatever the answer, so sampling works for one call per monitor. A second
// call would prompt without a preview and leave the fields as they were.
int ZelConstructionLineMonitor::ask(int32_t message, Enter enter) {
    ZelUiPromptPoint prompt(zelText(message));
    prompt.nullAllowed = enter == Enter::Allowed;
    const int answer = prompt.go();
    m_link.reset();
    return answer;
}

bool ZelConstructionLineMonitor::checkEdge() const {
    if (kind == Kind::None)
        zelPrintFailure(ZelDrafting::NothingAtPoint);
    return kind != Kind::None;
}

bool ZelConstructionLineMonitor::pickTwoPoints() {
    m_link.reset();
    ZelUiPromptPoint first(zelText(ZelDrafting::LineFirstPoint));
    first.nullAllowed = true;
    if (first.go() != PromptResult::Value)
        return false;
    ZelUiPromptPoint second(zelText(ZelDrafting::LineSecondPoint), {}, first.point);
    second.nullAllowed = true;
    if (second.go() != PromptResult::Value)
        return false;
    // The prompts answer in UCS coordinates, while the fields hold world coordinates. Two equal
    // points still set Straight, but hasStraightEdge then returns false.
    start = Zel::ucsToWcs(first.point);
    end = Zel::ucsToWcs(second.point);
    kind = Kind::Straight;
    return true;
}

Volo::ErrorStatus ZelConstructionLineMonitor::monitorInputPoint(const XoEdInputPoint& input,
                                                                XoEdInputPointMonitorResult& result) {
    if (!input.drawContext())
        return Volo::ErrorStatus::Ok;
    // Over empty space only `kind` is cleared; the geometry and `lastPoint` keep their values.
    if (input.pickedEntities().isEmpty()) {
        kind = Kind::None;
        return Volo::ErrorStatus::Ok;
    }
    findClosestEdge(input);
    if (kind != Kind::None)
        drawPreview(input.drawContext());
    result.setAdditionalTooltipString(m_tooltip);
    lastPoint = input.rawPoint();
    return Volo::ErrorStatus::Ok;
}

void ZelConstructionLineMonitor::findClosestEdge(const XoEdInputPoint& input) {
    XoDbDatabase* const database = xodbWorkingDatabase();
    ZelDisplayManager* const manager = zelBaseDisplayManager(zelBaseSession(), database);
    const XoDbOpened<ZelDbDispRepConfig> configuration(manager ? manager->currentConfiguration() : XoDbObjectId());
    if (!configuration)
        return;
    // One stream serves all picked entities, so its result is the closest curve among them all.
    ZelStreamClosestCurve stream(database, input.rawPoint());
    stream.pushContext(configuration.get());
    for (const XoDbObjectId id : input.pickedEntities()) {
        stream.setObjectIds(picksInside(id, input));
        stream.streamEntity(XoDbOpened<XoDbEntity>(id).get());
    }

    if (stream.closestKind == ZelStreamClosestCurve::Kind::Arc) {
        centre = stream.closestArc.center();
        normal = stream.closestArc.normal();
        radius = stream.closestArc.radius();
        if (radius > ZelGe::smallLength)
            kind = Kind::Circular;
    } else if (stream.closestKind == ZelStreamClosestCurve::Kind::None ||
               (rejectParallelToUcsNormal && stream.closestLine.direction().isParallelTo(Zel::ucsNormal()))) {
        // An edge along the UCS normal is a mere point in the UCS plane and gives no direction
        // there. The test follows the search, so a farther edge is not tried in its place.
        kind = Kind::None;
    } else {
        start = stream.closestLine.startPoint();
        end = stream.closestLine.endPoint();
        if (!start.isEqualTo(end))
            kind = Kind::Straight;
    }
}

void ZelConstructionLineMonitor::drawPreview(XoGiViewportDraw* context) const {
    ZelPreviewStream stream(context);
    // The colour is needed only when the drawing has no construction layer to take it from.
    if (!stream.useConstructionLayer())
        stream.pushColor(kRed);
    if (kind == Kind::Circular)
        stream.drawCircle(centre, radius, normal);
    else if (hasStraightEdge())
        stream.drawXline(start, end);
}
