// Places endless lines parallel to edges, and circles concentric with arcs.
#include "base/data/Append.h"
#include "base/geometry/Constants.h"
#include "base/layerkeys/LayerKeys.h"
#include "host/db/Database.h"
#include "host/db/entities/Arcs.h"
#include "host/db/entities/Lines.h"
#include "tools/drafting/DraftingTexts.h"
#include "tools/drafting/DraftingTools.h"
#include "tools/picking/ConstructionLineMonitor.h"
#include "tools/picking/OffsetJig.h"
#include "tools/picking/PreviewStream.h"
#include "ui/prompts/PromptImp.h"
#include "util/documents/PreparedChanges.h"
#include "util/text/CoreTexts.h"

using Volo::ErrorStatus;
using Monitor = ZelConstructionLineMonitor;

namespace {

void giveConstructionLook(XoDbEntity& entity) {
    entity.setDatabaseDefaults();
    zelBaseReportStatus(Zel::applyLayerKey(entity, kZelConstructionLayerKey, xodbWorkingDatabase()));
}

std::optional<double> dragOffset(const XoDbEntity& entity, const XoGePoint3d& base, const XoGeVector3d& direction) {
    ZelOffsetJig jig(entity, base, direction, ZelOffsetJig::Mode::SingleStep);
    if (jig.run() == ZelOffsetJig::Result::Cancelled)
        return {};
    return jig.offsetDistance();
}

// A line through two points gets no offset. Returns false if the user cancels.
bool placeLine(const ZelReferenceLine& edge, const XoGePoint3d& picked) {
    const XoGePoint3d base = XoGeLineSeg3d(edge.start, edge.end).closestPoint(picked);
    auto line = std::make_unique<XoDbXline>();
    line->setBasePoint(base);
    line->setUnitDir(edge.direction());
    giveConstructionLook(*line);
    const auto offset = edge.isFromTwoPoints ? 0.0 : dragOffset(*line, base, edge.left());
    if (!offset)
        return false;
    line->setBasePoint(base + edge.left() * *offset);
    zelBaseReportStatus(Zel::appendToCurrentSpace(std::move(line)));
    return true;
}

void placeCircle(const Monitor& arc) {
    auto circle = std::make_unique<XoDbCircle>(arc.centre, arc.normal, arc.radius);
    giveConstructionLook(*circle);
    const XoGePoint3d base = circle->geArc().closestPoint(arc.lastPoint);
    const auto offset = dragOffset(*circle, base, (base - arc.centre).normal());
    if (!offset)
        return;
    if (const double radius = arc.radius + *offset; radius > ZelGe::smallLength)
        circle->setRadius(radius);
    zelBaseReportStatus(Zel::appendToCurrentSpace(std::move(circle)));
}

// Returns true if the command is to ask again.
bool placeOne() {
    const ZelPreparedChanges preparations(xodbWorkingDatabase());
    Monitor monitor(zelText(ZelDrafting::ConstructionTooltip));
    const int answer = monitor.ask(ZelDrafting::ConstructionEdge, Monitor::Enter::Allowed);
    const bool isFromTwoPoints = answer == PromptResult::Empty && monitor.pickTwoPoints();
    if ((answer != PromptResult::Value && !isFromTwoPoints) || !monitor.checkEdge())
        return false;
    if (monitor.kind == Monitor::Kind::Circular) {
        placeCircle(monitor);
        return true;
    }
    return monitor.hasStraightEdge() && placeLine({monitor.start, monitor.end, isFromTwoPoints}, monitor.lastPoint);
}

}  // namespace

void ZelUiCmdDraftingTools::constructionLine() {
    while (placeOne()) {
    }
}
