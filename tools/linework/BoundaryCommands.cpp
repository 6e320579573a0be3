// Subtract, Crop, Obscure and Merge, which cut linework with selected objects or with a rectangle.
#include "host/db/entities/Arcs.h"
#include "host/db/entities/Polyline.h"
#include "tools/drafting/DraftingTexts.h"
#include "tools/drafting/DraftingTools.h"
#include "tools/linework/LineworkRequests.h"
#include "ui/prompts/PrEntitySet.h"
#include "ui/prompts/utilities/PromptUtilities.h"
#include "util/text/CoreTexts.h"

using namespace ZelDrafting;
using Operation = ZelLineworkOperation;
using Tools = ZelUiCmdDraftingTools;

namespace {

// Describes one command as data, so that run() can serve all four. The constants below fill it by
// position, so a new field in the middle would shift their texts.
struct BoundaryCommand {
    Operation operation;
    Text targets, boundary, failure;
    // Without a question, the boundary objects are kept.
    std::optional<Text> eraseQuestion{};
    // Only commands with this prompt work on the profile of a wall end cap, or take their targets from other groups.
    std::optional<Text> endcapProfile{};
};

constexpr BoundaryCommand kSubtract{Operation::Subtract, SubtractTargets, SubtractBoundary,
                                    SubtractFailed,      EraseBoundary,   SubtractProfile};
// Without an end cap prompt, this command and Obscure stop in askTargets() while a wall end cap is
// being edited.
constexpr BoundaryCommand kCrop{Operation::Crop, CropTargets, CropBoundary, CropFailed, EraseCropBoundary};
constexpr BoundaryCommand kObscure{Operation::Obscure, ObscureTargets, ObscureBoundary, ObscureFailed};
constexpr BoundaryCommand kMerge{Operation::Merge, MergeTargets,  MergeBoundary,
                                 MergeFailed,      EraseBoundary, MergeProfile};

struct BoundaryAnswer {
    XoDbObjectIdArray objects{};  // Empty for a rectangle.
    bool erases = false;
};

bool askTargets(const BoundaryCommand& command, XoDbObjectIdArray& targets) {
    // An empty result means that other groups do not decide the matter and the usual prompts
    // follow. Otherwise its value says whether the command goes on with the targets found.
    if (command.endcapProfile)
        if (const auto proceeds = targetsFromOtherGroups(command.operation, targets))
            return *proceeds;
    if (Tools::isWallEndcapEditing())
        return command.endcapProfile && promptInplaceProfiles(*command.endcapProfile, targets, true);
    return promptLineworkTargets(command.targets, targets, command.operation == Operation::Merge);
}

// Has two kinds of empty result: no answer at all means cancelled, while an answer without objects
// means that the user pressed Enter to use a rectangle.
std::optional<BoundaryAnswer> askBoundary(const BoundaryCommand& command) {
    ZelUiPrEntitySet prompt(zelText(command.boundary));
    // Objects selected before the command could otherwise be taken as the boundary without the
    // user being asked.
    prompt.setIgnorePickfirst(true);
    // During these two edits, only polylines and circles can serve as the boundary.
    if (command.endcapProfile && (Tools::isWallEndcapEditing() || Tools::isWallCleanupEditing())) {
        prompt.addAllowedClass(XoDbPolyline::desc());
        prompt.addAllowedClass(XoDbCircle::desc());
    }
    const int result = prompt.go();
    if (result == PromptResult::Empty)
        return BoundaryAnswer{};
    if (result != PromptResult::Value)
        return {};
    BoundaryAnswer answer{.objects = prompt.selectedIds()};
    // Cancelling this question cancels the whole command, not just the erasing.
    if (command.eraseQuestion &&
        Zelu::getYesNo(zelText(*command.eraseQuestion).c_str(), answer.erases) != PromptResult::Value)
        return {};
    return answer;
}

void run(const BoundaryCommand& command) {
    XoDbObjectIdArray targets;
    auto boundary = askTargets(command, targets) ? askBoundary(command) : std::nullopt;
    if (!boundary)
        return;
    // An object chosen in both prompts counts as a target only: targets A, B and boundary B, C
    // leave C as the boundary. Otherwise B would be cut with itself, and could be erased as a
    // boundary.
    if (command.operation == Operation::Subtract) {
        const std::unordered_set<XoDbObjectId> isTarget(targets.begin(), targets.end());
        std::erase_if(boundary->objects, [&](XoDbObjectId id) { return isTarget.contains(id); });
    }
    ZelUiDraftingToolCmdParams request(targets, boundary->objects, command.operation, nullptr, nullptr,
                                       boundary->erases);
    // If the user cancels the rectangle, the request is passed on without one, and the code that performs it asks
    // again.
    XoDbObjectIdArray skipped;
    // The request is performed only if getBoundary() did not report a missing boundary. Either
    // step can lead to the failure text of the command; other results print nothing here.
    if (request.getBoundary() == ZelLineworkResult::NoBoundary ||
        performRequest(request, skipped) == ZelLineworkResult::NoBoundary)
        zelPrintFailure(command.failure);
}

}  // namespace

void ZelUiCmdDraftingTools::lineworkSubtract() {
    run(kSubtract);
}

void ZelUiCmdDraftingTools::lineworkCrop() {
    run(kCrop);
}

void ZelUiCmdDraftingTools::lineworkObscure() {
    run(kObscure);
}

void ZelUiCmdDraftingTools::lineworkMerge() {
    run(kMerge);
}
