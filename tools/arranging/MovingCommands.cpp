// The commands that move objects relative to a reference line: Reposition From, Center and Space Evenly.
#include "base/display/DisplayObjects.h"
#include "host/db/Database.h"
#include "host/db/entities/Lines.h"
#include "tools/arranging/Spacing.h"
#include "tools/drafting/DraftingTexts.h"
#include "tools/drafting/DraftingTools.h"
#include "tools/picking/OffsetJig.h"

using namespace ZelDrafting;
using Tools = ZelUiCmdDraftingTools;

namespace {

struct Prompts {
    Text objects, line, tooltip;
};

// Returns nothing while a wall endcap is edited, or when either prompt gives no result. The ids
// are filled before the line is asked for, so callers use them only if a line comes back.
std::optional<ZelReferenceLine> askObjectsAndLine(const Prompts& prompts, XoDbObjectIdArray& ids) {
    if (Tools::isWallEndcapEditing() || !Tools::selectObjectsToChange(prompts.objects, ids))
        return {};
    return Tools::pickReferenceLine(prompts.line, prompts.tooltip, false);
}

// Both commands take this path and differ only in the ZelSpacing function they pass, which must
// have the signature of ZelSpacing::center.
void arrangeInSpan(const Prompts& prompts, decltype(&ZelSpacing::center) arrange) {
    XoDbObjectIdArray ids;
    const auto line = askObjectsAndLine(prompts, ids);
    if (!line)
        return;
    // A line given by two points already marks the span. Otherwise it supplies only the axis, and
    // the user picks both ends of the span.
    const auto span = line->isFromTwoPoints ? std::pair(line->start, line->end)
                                            : Tools::askTwoPoints(SpanFirstPoint, SpanSecondPoint);
    const auto configuration = span ? Tools::openCurrentDisplayObject() : nullptr;
    if (!configuration)
        return;
    // The objects and the ends of the span are measured on this one axis, so their parameters can
    // be subtracted from each other.
    ZelStreamAxisExtent extent(xodbWorkingDatabase(), {line->start, line->direction()});
    extent.pushContext(configuration->get());
    arrange(ids, extent, extent.axis.paramOf(span->first), extent.axis.paramOf(span->second));
}

}  // namespace

void ZelUiCmdDraftingTools::repositionFrom() {
    XoDbObjectIdArray ids;
    const auto line = askObjectsAndLine({RepositionObjects, RepositionEdge, RepositionTooltip}, ids);
    if (!line)
        return;
    // The jig gets an invisible line with the ends of the reference line to drag.
    XoDbLine dragged(line->start, line->end);
    dragged.setVisible(false);
    const XoGeVector3d direction = line->left();
    ZelOffsetJig jig(dragged, line->middle(), direction, ZelOffsetJig::Mode::ThreeStep);
    if (jig.run() == ZelOffsetJig::Result::Cancelled)
        return;
    // The same vector goes to each object, so the objects keep their positions relative to each
    // other.
    for (const XoDbObjectId id : ids)
        ZelSpacing::move(id, direction * jig.offsetDistance());
}

void ZelUiCmdDraftingTools::lineworkCenter() {
    arrangeInSpan({CenterObjects, CenterAxis, CenterTooltip}, &ZelSpacing::center);
}

void ZelUiCmdDraftingTools::lineworkSpaceEvenly() {
    arrangeInSpan({SpaceObjects, SpaceAxis, SpaceTooltip}, &ZelSpacing::spaceEvenly);
}
