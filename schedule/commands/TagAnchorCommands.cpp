// The commands that tie existing tags to objects, and release them.
#include "base/blocks/MvBlockRef.h"
#include "host/db/Opened.h"
#include "schedule/ScheduleTexts.h"
#include "schedule/commands/ScheduleDataCommands.h"
#include "schedule/tags/TagAnchoring.h"
#include "ui/prompts/KeywordChoice.h"
#include "ui/prompts/PrEntitySet.h"
#include "ui/prompts/PrNestedEntity.h"
#include "ui/prompts/utilities/PromptUtilities.h"
#include "util/commands/Commands.h"
#include "util/selection/Pickfirst.h"
#include "util/text/CoreTexts.h"

using namespace ZelSchedule;
using Volo::ErrorStatus;

namespace {

// The picked object with its containers. The viewport is kept beside it because anchorTag has to
// copy it into the anchor kind.
struct Host {
    ZelObjectEntry object;
    XoDbObjectId viewport;  // through which it was picked
};

std::optional<Host> pickHost() {
    ZelUiPrNestedEntity prompt(zelText(PickTagHost));
    prompt.addAllowedClass(XoDbEntity::desc());
    prompt.setChooseLevel(true);
    prompt.setThroughViewports(true);
    if (prompt.go() != PromptResult::Value)
        return std::nullopt;
    return Host{{prompt.objectId(), prompt.containers()}, prompt.viewport()};
}

// The second question makes sense for a constrained tag alone; without it, rotatesWithObject keeps
// its initial value. Cancelling either question cancels both.
std::optional<ZelTagAnchorKind> askAnchorKind() {
    ZelTagAnchorKind kind;
    if (Zelu::getYesNo(zelText(AskConstrained).c_str(), kind.isConstrained, true) != PromptResult::Value)
        return std::nullopt;
    if (kind.isConstrained &&
        Zelu::getYesNo(zelText(AskRotateWithObject).c_str(), kind.rotatesWithObject, false) != PromptResult::Value)
        return std::nullopt;
    return kind;
}

// The callers treat these differently: NotOpened has already been reported by anchorTag, NoAnchor
// ends the command, and Refused concerns just the one tag.
enum class Outcome { Anchored, NotOpened, NoAnchor, Refused };

// The kind is taken by value, so that setting the viewport leaves the caller's answers unchanged
// for the next tag.
Outcome anchorTag(XoDbObjectId tagId, const Host& host, ZelTagAnchorKind kind) {
    const XoDbOpened<ZelDbAnchorableEntity> tag(tagId, XoDb::OpenMode::ForWrite);
    if (!tag) {
        zelBaseReportStatus(tag.status());
        return Outcome::NotOpened;
    }
    kind.viewport = host.viewport;
    std::unique_ptr<ZelDbTagAnchor> anchor = createTagAnchor(kind, host.object, *tag);
    if (!anchor)
        return Outcome::NoAnchor;
    // The anchor is moved into setAnchor, so it no longer belongs to this function, even if the
    // tag refuses it.
    return tag->setAnchor(std::move(anchor)) == ErrorStatus::Ok ? Outcome::Anchored : Outcome::Refused;
}

}  // namespace

void ZelUiCmdScheduleData::tagAnchor() {
    // The values have to follow the order of Attach and Free in the keyword list. A cancelled
    // prompt gives an empty optional, which equals neither of them, so nothing happens.
    enum Choice : int { kAttach, kFree };
    ZelKeywordArray keywords(kZelCoreName);
    keywords.addKeywords(AnchorKeywordNames, L"Attach/Free", AnchorKeywordTexts);
    const std::optional<int> picked = Zelu::askKeyword(zelText(AnchorKeywords), keywords);
    if (picked == kAttach)
        addTagAnchors();
    else if (picked == kFree)
        releaseTagAnchors();
}

void ZelUiCmdScheduleData::addTagAnchors() {
    ZelUiPrEntity tagPrompt(zelText(SelectTag));
    tagPrompt.addAllowedClass(ZelDbMvBlockRef::desc());
    tagPrompt.setRejectLocked(true);
    std::optional<ZelTagAnchorKind> kind;  // asked once, before the first anchor
    // Cancelling the host prompt leads back to the tag prompt, and cancelling the tag prompt or
    // the questions about the kind ends the command. Tags that are already anchored stay so.
    while (tagPrompt.go() == PromptResult::Value) {
        const std::optional<Host> host = pickHost();
        if (!host)
            continue;
        if (host->object.id == tagPrompt.objectId()) {
            zelPrintFailure(HostIsTag);
            continue;
        }
        // The assignment inside the condition asks the questions on the first pass that gets this
        // far; later passes reuse the answers.
        if (!kind && !(kind = askAnchorKind()))
            return;
        const Outcome outcome = anchorTag(tagPrompt.objectId(), *host, *kind);
        if (outcome == Outcome::Anchored)
            zelPrint(TagAnchored);
        else if (outcome != Outcome::NotOpened)
            zelPrintFailure(TagNotAnchored);
        // Without an anchor the command stops, whereas after a refused or unopened tag the user
        // can pick another.
        if (outcome == Outcome::NoAnchor)
            return;
    }
}

void ZelUiCmdScheduleData::setTagAnchors() {
    ZelUiPrEntitySet tags(zelText(SelectTag));
    tags.addAllowedClass(ZelDbMvBlockRef::desc());
    // The host is asked for after the tags have been selected, so one cancel at either prompt
    // leaves host empty.
    const std::optional<Host> host = tags.go() == PromptResult::Value ? pickHost() : std::nullopt;
    if (!host)
        return;
    // A host among the selected tags rejects the whole selection before any tag is changed.
    if (tags.selectedIds().contains(host->object.id))
        return zelPrintFailure(HostIsTag);
    const std::optional<ZelTagAnchorKind> kind = askAnchorKind();
    if (!kind)
        return;
    // The same host and kind serve every tag. A refused tag is reported and the loop goes on, but
    // a missing anchor ends it and leaves the earlier tags anchored.
    for (const XoDbObjectId tag : tags.selectedIds()) {
        const Outcome outcome = anchorTag(tag, *host, *kind);
        if (outcome == Outcome::NoAnchor)
            return zelPrintFailure(AnchorNotMade);
        if (outcome == Outcome::Refused)
            zelPrintFailure(TagNotAnchored);
    }
}

// Releases nothing itself, but sends the command text that the tag menu also uses for its release
// item.
void ZelUiCmdScheduleData::releaseTagAnchors() {
    // The host keeps a selection that a command has made, so the command that follows finds it.
    XoDbObjectIdArray selected;
    Zelu::getPickfirstIds(selected);
    Zelu::setPickfirstIds(selected);
    Zelu::sendStringToCurrentDocument(zelText(Command::kReleaseAnchor), true, true);
}
