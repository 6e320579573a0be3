// Trim and Divide, which cut linework along a straight line.
#include <algorithm>

#include "base/app/Messages.h"
#include "base/data/Append.h"
#include "base/relations/ExplodedReferences.h"
#include "base/units/Ucs.h"
#include "host/db/Database.h"
#include "host/db/cloning/IdMapping.h"
#include "host/db/cloning/LongTransaction.h"
#include "host/db/entities/BlockReference.h"
#include "host/db/objects/SortentsTable.h"
#include "host/db/tables/BlockTableRecord.h"
#include "tools/drafting/DraftingTexts.h"
#include "tools/drafting/DraftingTools.h"
#include "tools/linework/LineworkEngine.h"
#include "tools/linework/LineworkRequests.h"
#include "tools/linework/TrimByLineMonitor.h"
#include "tools/picking/ConstructionLineMonitor.h"
#include "ui/prompts/PromptValues.h"
#include "ui/prompts/utilities/PromptUtilities.h"
#include "util/text/CoreTexts.h"
#include "util/text/SharedTexts.h"

using namespace ZelDrafting;
using Volo::ErrorStatus;
using XoDb::OpenMode;
using Tools = ZelUiCmdDraftingTools;

namespace {

struct LinePrompts {
    Text firstPoint, secondPoint, edge;
};

// The line is given in the coordinates of `plane`, which maps them to the world. Its direction
// counts, because the cut keeps what lies to its left.
struct CuttingLine {
    XoGeLine2d line;
    XoGeMatrix3d plane;
};

std::optional<std::pair<XoGePoint3d, XoGePoint3d>> askLinePoints(const LinePrompts& prompts) {
    ZelUiPromptPoint prompt(zelText(prompts.firstPoint));
    prompt.nullAllowed = true;
    const int answer = prompt.go();
    if (answer == PromptResult::Value) {
        // Both ways of answering have to return world coordinates, and the prompt gives its point
        // in the UCS.
        const XoGePoint3d first = Zel::ucsToWcs(prompt.point);
        if (const auto second = Tools::askPoint(prompts.secondPoint, &first))
            return std::pair(first, *second);
    } else if (answer == PromptResult::Empty) {
        ZelConstructionLineMonitor monitor(zelText(EdgeTooltip));
        if (monitor.ask(prompts.edge, ZelConstructionLineMonitor::Enter::Refused) == PromptResult::Value &&
            monitor.checkEdge()) {
            if (monitor.hasStraightEdge())
                return std::pair(monitor.start, monitor.end);
            zelPrintFailure(ZelSharedText::kNothingSelected);
        }
    }
    return {};
}

// Returns nothing also if the two points coincide in the plane of the UCS.
std::optional<CuttingLine> askCuttingLine(const LinePrompts& prompts) {
    const auto points = askLinePoints(prompts);
    if (!points)
        return {};
    const XoGeMatrix3d plane = linePlaneOfUcs(), toPlane = plane.inverse();
    // Mapping into the plane drops the height above it, so points such as (3, 2, 0) and (3, 2, 5)
    // become one when the UCS is that of the world.
    const XoGePoint2d from = (toPlane * points->first).convert2d(), to = (toPlane * points->second).convert2d();
    if (from.isEqualTo(to))
        return {};
    return CuttingLine{.line = {from, to}, .plane = plane};
}

// Keeps what lies to the left of the line, and returns the targets that could not be cut.
XoDbObjectIdArray keepLeftSide(const XoDbObjectIdArray& targets, const CuttingLine& cut, ZelLineworkHalf half) {
    // `half` settles linework that lies wholly on the line: First keeps it and Second drops it, so
    // the two halves of a division don't both contain it.
    ZelUiDraftingToolCmdParams request(targets, {}, ZelLineworkOperation::Line, &cut.line, &cut.plane, false);
    XoDbObjectIdArray skipped;
    performRequest(request, skipped, half);
    return skipped;
}

bool askTrimTargets(XoDbObjectIdArray& targets) {
    if (const auto proceeds = targetsFromOtherGroups(ZelLineworkOperation::Line, targets))
        return *proceeds;
    return Tools::isWallEndcapEditing() ? promptInplaceProfiles(TrimProfiles, targets, false)
                                        : promptLineworkTargets(TrimTargets, targets, false);
}

XoDbObjectIdArray dynamicReferences(XoDbObjectIdArray ids) {
    std::erase_if(ids, [](XoDbObjectId id) {
        const XoDbOpened<XoDbBlockReference> reference(id);
        return !reference || !reference->isDynamic();
    });
    return ids;
}

bool mayMakeStatic() {
    bool agrees = false;
    // Only an explicit yes counts. A cancelled prompt is taken as a no, which ends the trim.
    return Zelu::getYesNo(zelText(MakeBlocksStatic).c_str(), agrees) == PromptResult::Value && agrees;
}

}  // namespace

void ZelUiCmdDraftingTools::lineworkTrim() {
    XoDbObjectIdArray targets;
    if (!askTrimTargets(targets))
        return;
    const XoDbObjectIdArray dynamic = dynamicReferences(targets);
    if (!dynamic.isEmpty() && !mayMakeStatic())
        return;
    auto cut = askCuttingLine({TrimFirstPoint, TrimSecondPoint, TrimEdge});
    bool removesRightSide = true;
    // Wall endcap editing doesn't ask for a side, so there the right of the line as drawn is
    // removed.
    if (!cut || (!isWallEndcapEditing() && !pickTrimSide(cut->line, cut->plane.inverse(), targets, removesRightSide)))
        return;
    // keepLeftSide removes the right, so the line is turned round to remove the left. From (0, 0)
    // to (10, 0) the side with positive y is kept, and after reversing the side with negative y.
    if (!removesRightSide)
        cut->line.reverse();
    // Converted only after the last prompt, so that cancelling any of them leaves the blocks
    // dynamic.
    for (const XoDbObjectId id : dynamic)
        if (const XoDbOpened<XoDbBlockReference> reference(id, OpenMode::ForWrite); reference)
            reference->convertToStatic();
    keepLeftSide(targets, *cut, ZelLineworkHalf::None);
}

void ZelUiCmdDraftingTools::lineworkDivide() {
    XoDbObjectIdArray targets;
    if (isWallEndcapEditing() || !promptLineworkTargets(DivideTargets, targets, false))
        return;
    auto cut = askCuttingLine({DivideFirstPoint, DivideSecondPoint, DivideEdge});
    if (!cut)
        return;
    // A target wholly to the right would otherwise lose its original and live on only as its copy.
    std::erase_if(targets, [&](XoDbObjectId id) { return isOnOneSide(id, cut->line, cut->plane); });
    const Zel::CutScope dividing(xodbWorkingDatabase(), /*hasSeveralHeirs=*/true);
    const XoDbObjectId space = currentSpaceId();
    // Read before cloning and cutting, so that it still shows the places of the whole originals,
    // which the copies take further down.
    const XoDbObjectIdArray drawOrder = xodbDrawOrder(*XoDbOpened<XoDbBlockTableRecord>(space));
    XoDbIdMapping mapping;
    if (const ErrorStatus status = xodbWorkingDatabase()->deepCloneObjects(targets, currentSpaceId(), mapping);
        status != ErrorStatus::Ok)
        return zelBaseReportStatus(status);

    // Prepared while the targets are still whole. The entries match `targets` by index, so that
    // array must not change before the loop that uses them.
    std::vector<std::function<void(XoDbObjectId)>> followCopies;
    for (const XoDbObjectId target : targets)
        followCopies.push_back(Zel::prepareToFollowCopy(target));
    // A target that cannot be cut stays whole, so its copy is not needed.
    for (const XoDbObjectId whole : keepLeftSide(targets, *cut, ZelLineworkHalf::First))
        if (const XoDbOpened<XoDbEntity> copy(mapping.valueOf(whole), OpenMode::ForWrite, {.onLockedLayer = true});
            copy)
            copy->erase();
    XoDbObjectIdArray copies;
    XoDbOrigins origins;
    // Copies erased above because their target stayed whole are passed over, so the second cut
    // doesn't get them.
    for (size_t i = 0; i < targets.size(); ++i)
        if (const XoDbObjectId copy = mapping.valueOf(targets[i]); !copy.isNull() && !copy.isErased()) {
            xodbTakePlaceInEdits({copy}, {targets[i]});
            followCopies[i](copy);
            copies.append(copy);
            origins[copy] = targets[i];
        }
    if (!copies.isEmpty())
        zelBaseReportStatus(xodbTakePlacesOfOrigins(space, drawOrder, origins));
    // With the line turned round, its left is the former right, so the copies keep the other half.
    // A line from (0, 0) to (10, 0), cut upwards at x = 4, ends up as an original from 0 to 4 and
    // a copy from 4 to 10.
    cut->line.reverse();
    keepLeftSide(copies, *cut, ZelLineworkHalf::Second);
}
