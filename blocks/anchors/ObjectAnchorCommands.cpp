/*
 * Attaches selected objects to another object, which may be nested in containers, and converts
 * existing anchors to associative ones. Attaching takes two prompts, one for the followers and one
 * for the host. A new anchor then receives the path to the host and is handed to its entity. The
 * conversion needs no selection, because it takes the anchors from the relation graph of the
 * working database.
 */
#include <list>

#include "base/anchors/ObjectAnchor.h"
#include "base/relations/RelationGraph.h"
#include "base/session/Session.h"
#include "blocks/anchors/AnchorCommands.h"
#include "blocks/anchors/AnchorEditing.h"
#include "blocks/anchors/AnchorPrompts.h"
#include "blocks/anchors/AnchorTexts.h"
#include "host/db/Database.h"
#include "ui/prompts/PrEntitySet.h"
#include "ui/prompts/PrNestedEntity.h"
#include "util/text/CoreTexts.h"
#include "util/view/Highlight.h"

using namespace ZelAnchors;
using Volo::ErrorStatus;

namespace {

XoDbObjectIdArray selectObjectsToAnchor() {
    ZelUiPrEntitySet prompt(zelText(Text::kSelectObjectsToAnchor));
    prompt.addAllowedClass(ZelDbAnchorableEntity::desc());
    prompt.setRejectLocked(true);
    // A single object that can't be anchored turns down the whole selection, and all_of then asks
    // about no further ones.
    const bool areUsable =
        prompt.go() == PromptResult::Value && std::ranges::all_of(prompt.selectedIds(), &confirmAnchorable);
    return areUsable ? prompt.selectedIds() : XoDbObjectIdArray();
}

std::optional<ZelObjectEntry> pickHostObject(const XoDbObjectIdArray& followers) {
    // Lives until the function returns, so the followers stay highlighted while the host is being
    // picked.
    const std::list<ZelHighlight> highlights(followers.begin(), followers.end());
    ZelUiPrNestedEntity prompt(zelText(Text::kPickHostObject));
    prompt.addAllowedClass(ZelDbAnchorableEntity::desc());
    if (prompt.go() != PromptResult::Value)
        return std::nullopt;
    return ZelObjectEntry{prompt.objectId(), prompt.containers()};
}

}  // namespace

void ZelUiCmdAnchor::cmdObjectAnchorAttach() {
    XoDbObjectIdArray ids = selectObjectsToAnchor();
    const auto host = ids.isEmpty() ? std::nullopt : pickHostObject(ids);
    if (!host)
        return;
    // The host can be among the selected followers. It is dropped from them, and the command fails
    // only if nothing else was selected.
    std::erase(ids, host->id);
    if (ids.isEmpty())
        return zelPrintFailure(Text::kHostIsObject);
    // The anchor reads the host's frame when it first places its object.
    forEachAnchorable(ids, XoDb::OpenMode::ForWrite, [&](ZelDbAnchorableEntity& entity) {
        auto anchor = std::make_unique<ZelDbObjectAnchor>();
        const ErrorStatus status = anchor->setHostObjectPath(host->id, host->path);
        zelBaseReportStatus(status == ErrorStatus::Ok ? entity.setAnchor(std::move(anchor)) : status);
    });
}

void ZelUiCmdAnchor::cmdConvertToAssocAnchor() {
    ZelRelationGraph* const graph = zelBaseSession()->relationGraph(xodbWorkingDatabase());
    if (!graph)
        return;
    XoDbObjectIdArray anchors;
    graph->objectsOfClass(ZelDbRelatedAnchor::desc(), anchors);
    // count_if does the work as well as the counting: its predicate converts an anchor and returns
    // whether to count it. If there are no such anchors, the message says 0.
    zelPrint(Text::kAnchorsConverted,
             static_cast<int>(std::ranges::count_if(anchors, &Zel::convertToAssociativeAnchor)));
}
