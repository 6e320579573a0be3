/*
 * Registers the multi-view block commands and carries them out on the working drawing. Most
 * commands have the same course: a prompt collects references, an empty result ends the command,
 * and otherwise a request is filled and handed to a dialog or a creation prompt. The tables
 * kCommands and kKeywords lead to the same static functions, so a change to one of these affects
 * both ways in. Commands that edit definitions run inside editWithReminder, which compares the
 * drawing before and after and points the user to the update if references have fallen behind.
 */
#include "blocks/mvblock/MvBlockCommands.h"

#include "app/CoreServices.h"
#include "app/subsystems/Blocks.h"
#include "base/blocks/ElevationLabelAnchor.h"
#include "base/blocks/MvBlockDef.h"
#include "base/blocks/MvBlockRef.h"
#include "base/relations/RelationGraph.h"
#include "base/session/Session.h"
#include "blocks/create/BlockCreateTexts.h"
#include "blocks/create/PromptGenericBlockCreate.h"
#include "blocks/grips/MvBlockEditStates.h"
#include "blocks/mvblock/MvBlockTexts.h"
#include "blocks/mvblock/ScrMvBlockDef.h"
#include "host/ap/DocumentManager.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/ed/WinMsg.h"
#include "ui/cmd/CommandGroupManager.h"
#include "ui/cmd/keywords/KeywordCommands.h"
#include "ui/prompts/PrEntitySet.h"
#include "ui/prompts/utilities/EditStates.h"
#include "util/commands/TaskDialogs.h"
#include "util/dialogs/DefinitionDialogs.h"
#include "util/dialogs/ModifyDialogs.h"
#include "util/text/CoreTexts.h"

using namespace ZelMvBlock;
using Volo::ErrorStatus;

namespace {

using Group = ZelUiCmdMvBlockDef;
using CreatePrompt = ZelUiPromptGenericBlockCreateEx<ZelDbMvBlockRef, IZelMVBlockRef>;

constexpr int kCreates = XoEdCommandFlag::CreatesObject, kPickfirst = XoEdCommandFlag::UsePickfirst,
              kRedraw = XoEdCommandFlag::Redraw, kModal = XoEdCommandFlag::Modal;
// These are addresses of functions, not dialogs. That lets them stand in constexpr tables, and the
// dialog is asked for only when a command makes the call.
constexpr auto kDefinitionsDialog = &zelDialog<XoApHostDialogZelUiDlgMvBlockDefDict>;
constexpr auto kModifyDialog = &zelDialog<XoApHostDialogZelUiPromptGenericBlockModify>;
constexpr auto kLabelDialog = &zelDialog<XoApHostDialogZelUiPromptElevationLabelModify>;
constexpr int32_t kMultiViewBlockKind = 1;

// Each row gives the global name, the text number of the local name, the function and, where
// needed, flags and a dialog. The dialog is the one the function itself shows through showDialog,
// so a function that turns to another dialog needs its row changed too.
constexpr ZelUiCmd::CommandRow kCommands[] = {
    {L"ZelMvBlock", Command::kMvBlock, &Group::cmdMvBlock, kCreates | kRedraw},
    {L"ZelMvBlockAdd", Command::kAdd, &Group::cmdAdd, kCreates},
    {L"ZelMvBlockProps", Command::kProperties, &Group::cmdProperties, kPickfirst | kRedraw},
    {L"ZelMvBlockDefine", Command::kDefine, &Group::cmdDefine, kModal, kDefinitionsDialog},
    {L"ZelMvBlockDefEdit", Command::kDefinitionEdit, &Group::cmdDefEdit, kPickfirst, kDefinitionsDialog},
    {L"-ZelMvBlockDefine", Command::kDefineCommandLine, &Group::cmdDefineCommandLine},
    {L"-ZelMvBlockAdd", Command::kAddCommandLine, &Group::cmdAddCommandLine, kCreates},
    {L"-ZelMvBlockModify", Command::kModifyCommandLine, &Group::cmdModifyCommandLine, kModal, kModifyDialog},
    {L"ZelElevationLabelModify", Command::kElevationLabelModify, &Group::cmdElevationLabelModify, kPickfirst,
     kLabelDialog},
    {L"-ZelElevationLabelModify", Command::kElevationLabelModifyCommandLine, &Group::cmdElevationLabelModifyCommandLine,
     kModal, kLabelDialog},
    {L"ZelMvBlockAddSelected", Command::kAddSelected, &Group::cmdAddSelected, kCreates | kPickfirst},
    {L"ZelMvBlockEditViewBlockOffsets", Command::kEditViewBlockOffsets, &Group::cmdEditViewBlockOffsets,
     kPickfirst | kRedraw},
    {L"ZelMvBlockExitEditViewBlockOffsets", Command::kExitEditViewBlockOffsets, &Group::cmdExitEditViewBlockOffsets,
     kPickfirst | kRedraw},
    {L"ZelMvBlockEditAttributes", Command::kEditAttributes, &Group::cmdEditAttributes, kPickfirst | kRedraw},
    {L"ZelMvBlockExitEditAttributes", Command::kExitEditAttributes, &Group::cmdExitEditAttributes,
     kPickfirst | kRedraw},
};

// The keywords answered in cmdMvBlock. Modify and Hardwire can be run but are marked as not
// listed. Keywords with a dialog name the same one as the command row of their function.
constexpr ZelKeywordCommand kKeywords[] = {
    {L"Add", Keyword::kAdd, &Group::cmdAdd},
    {.keyword = {L"Modify", Keyword::kModify},
     .run = &Group::cmdModifyCommandLine,
     .dialog = kModifyDialog,
     .isListed = false},
    {L"Properties", Keyword::kProperties, &Group::cmdProperties},
    {L"Definitions", Keyword::kDefinitions, &Group::cmdDefine, kDefinitionsDialog},
    {.keyword = {L"Hardwire", Keyword::kHardwire}, .run = &Group::hardwireTestDefinition, .isListed = false},
    {L"Update", Keyword::kUpdate, &Group::runUpdate},
};

// A definition that cannot be opened, a null id included, yields an empty array instead of an
// error.
XoDbObjectIdArray viewBlocksOf(XoDbObjectId id) {
    const XoDbOpened<ZelDbMvBlockDef> definition(id);
    return definition ? definition->viewBlockIds() : XoDbObjectIdArray();
}

constexpr ZelBlockKind kMvBlocks{.dictionaryKey = ZelDbMvBlockDef::kDictionary,
                                 .definitionClass = &ZelDbMvBlockDef::desc,
                                 .toolName = L"MultiViewBlockAdd",
                                 .matchMessage = ZelBlockCreateText::kPickBlockToMatch,
                                 .viewBlocks = &viewBlocksOf};

// Keeps the user from turning to another document.
class ActivationBlock {
public:
    // Construction and destruction form a pair, so activation comes back on every way out of the
    // scope, exceptions included. Copying is deleted because the copy's destructor would switch
    // activation on while the first object still needs it off.
    ActivationBlock() { xoapDocManager()->setActivationEnabled(false); }
    ~ActivationBlock() { xoapDocManager()->setActivationEnabled(true); }
    ActivationBlock(const ActivationBlock&) = delete;
    ActivationBlock& operator=(const ActivationBlock&) = delete;
};

// Looks at the working drawing only, by filling a list and testing whether it stayed empty.
bool hasDefinitions() {
    ZelStrObjIdList definitions;
    Group::collectDefinitions(definitions);
    return !definitions.isEmpty();
}

// Shared by cmdAdd, which asks for the palette, and cmdAddCommandLine, which does not. Both check
// hasDefinitions first, as this function does not.
void placeReferences(bool usesPalette) {
    CreatePrompt prompt(kMvBlocks);
    prompt.initStyleName();
    prompt.run(true, usesPalette);
}

enum class Locked { Rejected, Accepted };
// Any outcome other than a value, such as a cancel, becomes an empty array, so callers test only
// isEmpty(). References on locked layers are rejected unless the caller passes Locked::Accepted,
// which cmdDefEdit does because it edits the definition and not the picked references.
XoDbObjectIdArray selectReferences(int32_t message, Locked locked = Locked::Rejected) {
    ZelUiPrEntitySet prompt(zelText(message));
    prompt.addAllowedClass(ZelDbMvBlockRef::desc());
    prompt.setRejectLocked(locked == Locked::Rejected);
    return prompt.go() == PromptResult::Value ? prompt.selectedIds() : XoDbObjectIdArray();
}

// The request lives on the stack and points to the caller's dictionary, so both must outlast the
// call of showDialog. A null start means that no definition was chosen beforehand.
void showDefinitionsDialog(ZelDbMvBlockDefDictionary& definitions, XoDbObjectId start) {
    ZelUiDlgMvBlockDefDictParams request;
    request.definitions = &definitions;
    request.startDefinition = start;
    kDefinitionsDialog()->showDialog(&request);
}

// The references that lack attributes, since their definition got new view blocks.
ptrdiff_t countOutdatedReferences() {
    // Stays empty without a relation graph. The count is then 0 before and after an edit, and no
    // reminder appears.
    XoDbObjectIdArray ids;
    if (ZelRelationGraph* const graph = zelBaseSession()->relationGraph(xodbWorkingDatabase()))
        graph->objectsOfClass(ZelDbMvBlockRef::desc(), ids);
    return std::ranges::count_if(ids, [](XoDbObjectId id) {
        const XoDbOpened<ZelDbMvBlockRef> reference(id);
        // References that cannot be opened are not counted.
        return reference && !reference->hasAllAttributes();
    });
}

// Placed references are only updated on request, so the user is reminded of that command if an editor makes it
// necessary.
void editWithReminder(const std::function<void()>& edit) {
    // Must be taken before the edit, since only the increase matters. With 3 outdated references
    // before and 5 after, the message reports 2; with 5 before and 3 after, the difference is -2
    // and nothing is printed. The signed type keeps that negative result meaningful.
    const ptrdiff_t before = countOutdatedReferences();
    edit();
    if (const ptrdiff_t added = countOutdatedReferences() - before; added > 0)
        zelPrint(Text::kReferencesOutdated, added);
}

// The four commands for edit states differ only in these two arguments: the class of the state,
// and whether it is entered or left. A failure is reported here, so they need no handling of their
// own.
void switchEditState(XoRxClass* stateClass, bool enters) {
    zelBaseReportStatus(
        Zelu::selectAndApplyEditState(zelText(Text::kSelectToEdit), ZelDbMvBlockRef::desc(), stateClass, enters));
}

bool isElevationLabel(XoDbObjectId id) {
    const XoDbOpened<ZelDbMvBlockRef> reference(id);
    // Compares the exact class, so an anchor of a derived class would not count as an elevation
    // label.
    return reference && reference->anchorId().runtimeClass() == ZelDbElevationLabelAnchor::desc();
}

}  // namespace

// --- The group ---

std::unique_ptr<ZelUiCmd> newMvBlockDefCommands() {
    return std::make_unique<ZelUiCmdMvBlockDef>();
}

void ZelUiCmdMvBlockDef::registerCommands(XoEdCommandStack*, const wchar_t*) {
    addCommands(kCommands);
    // Stands outside kCommands because its local name is written out here, while the table's rows
    // hold text numbers.
    addCommand(L"ZelElevationLabelClearCache", L"ElevationLabelClearCache", &cmdElevationLabelClearCache, kModal);
}

void ZelUiCmdMvBlockDef::getServedClasses(XoArray<XoRxClass*>& classes) {
    classes.append(ZelDbMvBlockRef::desc());
    classes.append(ZelDbMvBlockDefDictionary::desc());
}

ErrorStatus ZelUiCmdMvBlockDef::setObjectDefaults(XoDbObject* object, XoDbDatabase* db) {
    // The cast gives null for objects of other classes, and the chain of conditions below then
    // stops before it uses the pointer.
    auto* const reference = xoCast<ZelDbMvBlockRef>(object);
    XoDbObjectIdArray definitions;
    ZelDbMvBlockDefDictionary(db).ids(definitions);
    const bool isSet =
        reference && !definitions.isEmpty() && reference->setDefinition(definitions.front()) == ErrorStatus::Ok;
    // A failure of setDefinition also ends up as InvalidInput; its own status is not passed on.
    return isSet ? ErrorStatus::Ok : ErrorStatus::InvalidInput;
}

void ZelUiCmdMvBlockDef::collectDefinitions(ZelStrObjIdList& definitions) {
    ZelDbMvBlockDefDictionary(xodbWorkingDatabase()).fill(definitions);
}

// --- Placing and modifying ---

void ZelUiCmdMvBlockDef::cmdMvBlock() {
    zelRunKeywordCommands(Text::kMvBlockKeywords, kKeywords);
}

void ZelUiCmdMvBlockDef::cmdAdd() {
    if (!hasDefinitions())
        return Zel::showFailure(kZelCoreName, Text::kNoDefinitions);
    // Lives until the function returns, thus through the whole placing. It is created after the
    // check, so the failure message appears with activation still enabled.
    const ActivationBlock staysInDocument;
    placeReferences(true);
}

void ZelUiCmdMvBlockDef::cmdAddCommandLine() {
    if (!hasDefinitions())
        return zelPrintFailure(Text::kNoDefinitionsCommandLine);
    placeReferences(false);
}

void ZelUiCmdMvBlockDef::cmdAddSelected() {
    ZelUiPrEntitySetSingle selection(zelText(Text::kSelectPattern));
    selection.addAllowedClass(ZelDbMvBlockRef::desc());
    // The second test protects front() below from an empty selection.
    if (selection.go() != PromptResult::Value || selection.selectedIds().isEmpty())
        return;
    CreatePrompt prompt(kMvBlocks);
    // The picked reference serves as the pattern, so it is handed over before the style name is
    // set and the prompt runs.
    prompt.setFromObject(selection.selectedIds().front());
    prompt.initStyleName();
    prompt.run(false);
}

void ZelUiCmdMvBlockDef::cmdModifyCommandLine() {
    ZelUiPromptGenericBlockModifyParams request;
    request.ids = selectReferences(Text::kSelectToModify);
    request.blockKind = kMultiViewBlockKind;
    // An empty selection ends the command without a message.
    if (!request.ids.isEmpty())
        kModifyDialog()->showDialog(&request);
}

void ZelUiCmdMvBlockDef::cmdProperties() {
    const XoDbObjectIdArray ids = selectReferences(Text::kSelectToModify);
    bool isShown = false;
    if (!ids.isEmpty())
        zelCommandGroupManager()->showProperties(ZelDbMvBlockRef::desc(), ids, VoloGetCurrentDwgView(), isShown, true);
}

// --- Definitions ---

void ZelUiCmdMvBlockDef::cmdDefine() {
    ZelDbMvBlockDefDictionary definitions(xodbWorkingDatabase());
    ZelUiCmdMgr* const groups = zelCommandGroupManager();
    bool isHandled = false;
    // If the dictionary cannot be opened, neither editor appears and no references are counted.
    if (definitions.open())
        editWithReminder([&] {
            // The command group manager gets the first chance to edit the definitions. The dialog
            // of this group follows only if there is no manager or its call returns false.
            if (!(groups && groups->editDefinitions(&definitions, Zelu::getAppMainWindow(), isHandled)))
                showDefinitionsDialog(definitions, {});
        });
}

void ZelUiCmdMvBlockDef::cmdDefineCommandLine() {
    editWithReminder([] { ZelUiScrMvBlockDef(xodbWorkingDatabase()).run(); });
}

void ZelUiCmdMvBlockDef::cmdDefEdit() {
    XoDbObjectId definition;
    // Asks again until the picked references share a definition. Two references with different
    // definitions give a null id and lead to another round; an empty selection is the way out.
    while (definition.isNull()) {
        const XoDbObjectIdArray ids = selectReferences(Text::kSelectToEdit, Locked::Accepted);
        if (ids.isEmpty())
            return;
        definition = Zel::commonDefinition(ids);
    }
    // The definition is opened only to learn whether that works. The temporary object is destroyed
    // at the end of this initialisation, so it is gone before the dialog starts to edit.
    if (const ErrorStatus status = XoDbOpened<ZelDbMvBlockDef>(definition).status(); status != ErrorStatus::Ok)
        return zelBaseReportStatus(status);
    // Taken from the definition's own database, whereas cmdDefine uses the working one.
    ZelDbMvBlockDefDictionary definitions(definition.database());
    editWithReminder([&] { showDefinitionsDialog(definitions, definition); });
}

// --- Edit states ---

void ZelUiCmdMvBlockDef::cmdEditViewBlockOffsets() {
    switchEditState(ZelEditStateGripEditViewBlock::desc(), true);
}

void ZelUiCmdMvBlockDef::cmdExitEditViewBlockOffsets() {
    switchEditState(ZelEditStateGripEditViewBlock::desc(), false);
}

void ZelUiCmdMvBlockDef::cmdEditAttributes() {
    switchEditState(ZelEditStateGripEditAttribute::desc(), true);
}

void ZelUiCmdMvBlockDef::cmdExitEditAttributes() {
    switchEditState(ZelEditStateGripEditAttribute::desc(), false);
}

// --- Elevation labels ---

void ZelUiCmdMvBlockDef::modifyElevationLabels(bool useDialog) {
    ZelUiPromptElevationLabelModifyParams request;
    request.ids = selectReferences(Text::kSelectElevationLabels);
    request.useDialog = useDialog;
    // The prompt can filter by class only, and elevation labels are ordinary references with a
    // special anchor. The others are dropped here: of 5 picked references with 2 labels, the
    // dialog receives 2. If none is left, it is not shown.
    std::erase_if(request.ids, std::not_fn(&isElevationLabel));
    if (!request.ids.isEmpty())
        kLabelDialog()->showDialog(&request);
}

void ZelUiCmdMvBlockDef::cmdElevationLabelClearCache() {
    XoDbObjectIdArray anchors;
    // Asks for the anchors directly, so the references need not be opened. Without a graph the
    // array stays empty and the loop does nothing.
    if (ZelRelationGraph* const graph = zelBaseSession()->relationGraph(xodbWorkingDatabase()))
        graph->objectsOfClass(ZelDbElevationLabelAnchor::desc(), anchors);
    for (const XoDbObjectId id : anchors) {
        // An anchor that cannot be opened is skipped, and the others are still cleared.
        if (const XoDbOpened<ZelDbElevationLabelAnchor> anchor(id); anchor) {
            anchor->clearElevationCache();
            anchor->clearTextCache();
        }
    }
}
