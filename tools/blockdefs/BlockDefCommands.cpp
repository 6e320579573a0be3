// The commands that change or copy the definitions of selected block references.
#include "base/data/Access.h"
#include "base/relations/ExplodedReferences.h"
#include "host/db/Database.h"
#include "host/db/cloning/IdMapping.h"
#include "host/db/entities/BlockReference.h"
#include "tools/blockdefs/BlockCopy.h"
#include "tools/drafting/DraftingTexts.h"
#include "tools/drafting/DraftingTools.h"
#include "ui/prompts/PrEntitySet.h"
#include "util/commands/TaskDialogs.h"
#include "util/dialogs/DefinitionDialogs.h"
#include "util/dialogs/HostDialogs.h"
#include "util/objects/NameCounter.h"
#include "util/text/CoreTexts.h"

using namespace ZelDrafting;
using Volo::ErrorStatus;
using XoDb::OpenMode;

namespace {

// The numbers by which the host stores "ByBlock" for a lineweight and a colour.
constexpr int kLineweightByBlock = -2, kColorByBlock = 0;
constexpr uint32_t kNameMayBeEmpty = 1;

// Says whether references on locked layers can be selected. Editing a definition accepts them,
// while assigning a copy rejects them, because it has to write a new block into each reference.
enum class LockedLayers { Accepted, Rejected };

// Any result of the prompt other than a selection gives an empty array, on which both commands end
// without a message.
XoDbObjectIdArray selectReferences(LockedLayers locked) {
    ZelUiPrEntitySet prompt(zelText(SelectReferences));
    prompt.addAllowedClass(XoDbBlockReference::desc(), true);
    prompt.setRejectLocked(locked == LockedLayers::Rejected);
    return prompt.go() == PromptResult::Value ? prompt.selectedIds() : XoDbObjectIdArray();
}

// Returns null unless the reference shows a block that may be changed.
XoDbObjectId editableBlockOf(XoDbObjectId id) {
    // A reference or block that cannot be opened also gives a null id, so callers treat it like a
    // block that may not be changed.
    const XoDbOpened<XoDbBlockReference> reference(id);
    const XoDbOpened<XoDbBlockTableRecord> block(reference ? reference->blockTableRecord() : XoDbObjectId());
    return block && Zel::isEditableBlock(*block) ? block->id() : XoDbObjectId();
}

// On layer 0 and with ByBlock properties, the contents take their look from the reference that
// shows them. Only the direct members change; the definition behind a nested reference keeps its
// own contents as they are.
void setContentsByBlock(XoDbObjectId id) {
    const XoDbOpened<XoDbBlockTableRecord> block(id, OpenMode::ForWrite);
    if (!block)
        return;
    for (const XoDbObjectId member : block->entityIds()) {
        if (const XoDbOpened<XoDbEntity> entity(member, OpenMode::ForWrite); entity) {
            entity->setLayer(L"0");
            entity->setLinetype(L"ByBlock");
            entity->setColorIndex(kColorByBlock);
            entity->setLineweight(kLineweightByBlock);
            entity->setPlotStyle(XoDbEntity::PlotStyleType::ByBlock);
        }
    }
    // The references themselves were not edited, so they have to be flagged to show the new look
    // of their block.
    XoDbObjectIdArray references;
    block->referenceIds(references);
    Zel::markModified(references);
}

// Returns an empty name for an anonymous copy, and nothing if the user cancels.
std::optional<ZelRmCString> askNameOfCopy(XoDbObjectId source) {
    // The name stays empty for an anonymous block and for one that cannot be opened, and both lead
    // to the question below.
    ZelRmCString sourceName;
    if (const XoDbOpened<XoDbBlockTableRecord> block(source); block && !block->isAnonymous())
        sourceName = block->name();
    if (sourceName.isEmpty()) {
        namespace Style = Zelu::DialogStyle;
        const int button = Zelu::taskDialog(zelText(KeepAnonymous).c_str(), Style::kYesNoCancel | Style::kQuestion);
        if (button == static_cast<int>(WqButton::Cancel))
            return {};
        // Yes ends here with an empty name, which stands for an anonymous copy. Only No goes on to
        // ask for a name.
        if (button != static_cast<int>(WqButton::No))
            return ZelRmCString();
    }
    ZelRmCStringArray taken;
    Zel::blockNames(source.database(), taken, false);
    // The comparison ignores case, so "DOOR" is not offered as free when "Door" exists.
    const std::set<ZelRmCString, XoLessNoCase> takenSet(taken.begin(), taken.end());

    ZelUiDlgSymbolNameParams question;
    // The dialog gets a pointer to the local array, which must stay alive until showDialog has
    // returned.
    question.takenNames = &taken;
    question.flag = kNameMayBeEmpty;
    question.prompt = zelText(NewBlockName);
    // A named source gives the first free name derived from its own as a suggestion; an anonymous
    // one gives none.
    if (!sourceName.isEmpty())
        question.currentName =
            Zelu::firstFreeName(sourceName, [&](const ZelRmCString& name) { return takenSet.contains(name); });
    if (XoApHostDialogZelUiDlgSymbolName::instance()->showDialog(&question) != ErrorStatus::Ok)
        return {};
    // An empty name is passed on as it is, and copyBlockDefinition then makes an anonymous copy.
    return question.newName;
}

}  // namespace

void ZelUiCmdDraftingTools::setNestedObjectsByBlock() {
    const XoDbObjectIdArray references = selectReferences(LockedLayers::Accepted);
    if (references.isEmpty())
        return;
    // Several references may show one block, and the set makes sure that it is processed once.
    // With four references to one editable block and one to a layout, one definition is changed
    // and one reference is skipped.
    std::set<XoDbObjectId> blocks;
    int skipped = 0;
    for (const XoDbObjectId reference : references) {
        const XoDbObjectId block = editableBlockOf(reference);
        if (block.isNull())
            ++skipped;
        else if (blocks.insert(block).second)
            setContentsByBlock(block);
    }
    zelPrintSkipped(ReferencesSkipped, skipped, references.length());
    zelPrint(DefinitionsChanged, static_cast<int>(blocks.size()));
}

void ZelUiCmdDraftingTools::copyBlockDefAndAssign() {
    const XoDbObjectIdArray references = selectReferences(LockedLayers::Rejected);
    if (references.isEmpty())
        return;
    // The first reference sets the block that all others must show. A single mismatch ends the
    // command before anything is asked or changed.
    const XoDbObjectId source = editableBlockOf(references.front());
    if (source.isNull() ||
        !std::ranges::all_of(references, [&](XoDbObjectId reference) { return editableBlockOf(reference) == source; }))
        return zelPrintFailure(NotOneDefinition);
    const auto name = askNameOfCopy(source);
    if (!name)
        return;

    XoDbObjectId copy;
    const XoDbOpened<XoDbBlockTableRecord> block(source);
    // Filled once by the cloning and then used for every reference that changes to the copy.
    XoDbIdMapping contents;
    const ErrorStatus status = block ? Zel::copyBlockDefinition(*block, *name, copy, contents) : block.status();
    if (status != ErrorStatus::Ok)
        return zelBaseReportStatus(status);
    int assigned = 0;
    for (const XoDbObjectId id : references) {
        XoDbOpened<XoDbBlockReference> reference(id, OpenMode::ForWrite);
        // A reference that cannot be opened or refuses the new block keeps its old one and is left
        // out of the printed count.
        if (!reference || reference->setBlockTableRecord(copy) != ErrorStatus::Ok)
            continue;
        ++assigned;
        // Closed first, so that handOverToCopies, which gets only the id, does not find the
        // reference still open for writing.
        reference.close();
        Zel::handOverToCopies(id, contents);
    }
    zelPrint(ReferencesAssigned, assigned);
}
