/*
 * Asks for the input of a linework command and carries out the finished request. Other command
 * groups get the first chance, both to supply targets and to take over the whole command; what
 * they leave goes to the engine, and the user is then told what was left unchanged.
 */
#include "tools/linework/LineworkRequests.h"

#include "app/CoreServices.h"
#include "base/inplace/EditInPlaceProfile.h"
#include "base/units/Ucs.h"
#include "host/db/entities/Arcs.h"
#include "host/db/entities/BlockReference.h"
#include "host/db/entities/Hatch.h"
#include "host/db/entities/Lines.h"
#include "host/db/entities/Polyline.h"
#include "tools/drafting/DraftingTexts.h"
#include "tools/drafting/DraftingTools.h"
#include "tools/linework/LineworkEngine.h"
#include "ui/cmd/CommandGroupManager.h"
#include "ui/prompts/PrEntitySet.h"
#include "util/text/CoreTexts.h"

// The filter goes by class, and `closedOnly` just leaves out lines and arcs. `ids` is replaced on
// success and untouched otherwise.
bool promptLineworkTargets(int32_t message, XoDbObjectIdArray& ids, bool closedOnly) {
    ZelUiPrEntitySet prompt(zelText(message));
    for (XoRxClass* const allowed :
         {XoDbPolyline::desc(), XoDbCircle::desc(), XoDbHatch::desc(), XoDbBlockReference::desc(), ZelDbEntity::desc()})
        prompt.addAllowedClass(allowed);
    if (!closedOnly) {
        prompt.addAllowedClass(XoDbLine::desc());
        prompt.addAllowedClass(XoDbArc::desc());
    }
    if (prompt.go() != PromptResult::Value)
        return false;
    ids = prompt.selectedIds();
    return true;
}

// A single profile is appended to `ids`, so what the caller already has in it stays.
bool promptInplaceProfiles(int32_t message, XoDbObjectIdArray& ids, bool single) {
    if (!single)
        return ZelUiCmdDraftingTools::selectObjects(message, ids, {ZelDbEditInPlaceProfile::desc()});
    ZelUiPrEntitySetSingle prompt(zelText(message));
    prompt.addAllowedClass(ZelDbEditInPlaceProfile::desc());
    if (prompt.go() != PromptResult::Value)
        return false;
    ids.append(prompt.selectedIds().front());
    return true;
}

// An empty result means that no group took the question and the caller has to find the targets
// itself. Otherwise the value says whether to go on.
std::optional<bool> targetsFromOtherGroups(ZelLineworkOperation operation, XoDbObjectIdArray& ids) {
    ZelUiCmdMgr* const manager = zelCommandGroupManager();
    bool proceeds = false;
    if (manager && manager->offerDraftingToolTargets(operation, ids, proceeds))
        return proceeds;
    return {};
}

bool offerToOtherGroups(ZelUiDraftingToolCmdParams& request) {
    ZelUiCmdMgr* const manager = zelCommandGroupManager();
    return manager && manager->offerDraftingToolCommand(request);
}

ZelLineworkResult performRequest(ZelUiDraftingToolCmdParams& request, XoDbObjectIdArray& skipped,
                                 ZelLineworkHalf half) {
    if (offerToOtherGroups(request))
        return ZelLineworkResult::Done;
    const ZelLineworkResult result = lineworkOperation(&request, &skipped, half);
    zelPrintSkipped(ZelDrafting::TargetsSkipped, skipped.length(), request.targets.length());
    // A boundary that is also a target doesn't count as kept, since the operation may leave it in
    // the drawing as a result.
    const auto isKept = [&](XoDbObjectId id) { return !id.isErased() && !request.targets.contains(id); };
    if (request.eraseBoundary && std::ranges::any_of(request.boundary, isKept))
        zelPrint(ZelDrafting::BoundaryKept);
    return result;
}

// Only the normal of the UCS enters, not its origin or the direction of its X axis.
XoGeMatrix3d linePlaneOfUcs() {
    return XoGeMatrix3d::planeToWorld(Zel::ucsNormal());
}
