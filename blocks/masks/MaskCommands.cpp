/*
 * Runs the commands that place, change, attach and detach masks, and starts and ends the in-place
 * edit of a mask's profile. One table registers the commands and a second lists the keywords of
 * ZelMask; both point to the same static methods, so a command works alike from either. The
 * methods ask their questions first, take a null id or an empty selection as a cancel, and open
 * the target for write only after the last answer. An in-place edit outlives its command:
 * maskProfileEdit starts it, and doInplaceEditOperation saves or discards it later.
 */
#include "blocks/masks/MaskCommands.h"

#include "app/CoreServices.h"
#include "app/subsystems/Masks.h"
#include "base/anchors/ObjectAnchor.h"
#include "base/blocks/MaskBlockDef.h"
#include "base/blocks/MaskProfileEditor.h"
#include "blocks/masks/MaskTexts.h"
#include "blocks/masks/PromptMaskCreate.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/ed/WinMsg.h"
#include "host/ed/input/Guidance.h"
#include "profiles/inplace/InplaceEditHandler.h"
#include "profiles/inplace/InplaceSession.h"
#include "ui/cmd/CommandGroupManager.h"
#include "ui/cmd/keywords/KeywordCommands.h"
#include "ui/prompts/PrEntity.h"
#include "ui/prompts/PrEntitySet.h"
#include "util/commands/TaskDialogs.h"
#include "util/dialogs/DefinitionDialogs.h"
#include "util/dialogs/ModifyDialogs.h"
#include "util/text/CoreTexts.h"
#include "util/text/SharedTexts.h"

using Volo::ErrorStatus;
using XoDb::OpenMode;
using namespace ZelMask;

namespace {

using Group = ZelUiCmdMaskBlock;
using EditHandler = ZelUiInplaceEditorCommandHandler;

constexpr int kCreates = XoEdCommandFlag::CreatesObject, kPickfirst = XoEdCommandFlag::UsePickfirst,
              kRedraw = XoEdCommandFlag::Redraw, kModal = XoEdCommandFlag::Modal;
// These are addresses of functions, not dialogs, which lets the tables below be constexpr. The
// dialog itself is fetched only when a command calls the function.
constexpr auto kModifyDialog = &zelDialog<XoApHostDialogZelUiPromptGenericBlockModify>;
constexpr auto kViewDialog = &zelDialog<XoApHostDialogZelUiDlgSelectView>;
constexpr auto kDefinitionsDialog = &zelDialog<XoApHostDialogZelUiDlgMaskBlockDefDict>;

constexpr ZelUiCmd::CommandRow kCommands[] = {
    {L"ZelMask", Command::kMask, &Group::mask, kCreates | kRedraw},
    {L"ZelMaskAdd", Command::kAdd, &Group::maskAdd, kCreates},
    {L"ZelMaskAnchorAdd", Command::kAnchorAdd, &Group::maskAnchorAdd, kCreates},
    {L"-ZelMaskModify", Command::kModifyCommandLine, &Group::maskModifyCmdLine, kPickfirst, kModifyDialog},
    {L"ZelMaskAttach", Command::kAttach, &Group::maskAttach, kPickfirst, kViewDialog},
    {L"ZelMaskDetach", Command::kDetach, &Group::maskDetach, kPickfirst},
    {L"ZelMaskDefine", Command::kDefine, &Group::maskDefine, kModal, kDefinitionsDialog},
    {L"ZelMaskProps", Command::kProperties, &Group::maskProps, kPickfirst | kRedraw},
    {L"-ZelMaskDefine", Command::kDefineCommandLine, &Group::maskDefineCmdLine, kModal},
    {L"ZelMaskDefEdit", Command::kDefinitionEdit, &Group::maskDefEdit, kPickfirst, kDefinitionsDialog},
    {L"ZelMaskProfileEdit", Command::kProfileEdit, &Group::maskProfileEdit, kPickfirst | kRedraw},
    {L"ZelMaskAddSelected", Command::kAddSelected, &Group::maskAddSelected, kCreates | kPickfirst},
};

// The capitals are the part that has to be typed, so they must differ between rows: A is taken by
// Add, which leaves AT for Attach, and Definitions and Detach share DE, so they need DEF and DET.
constexpr ZelKeywordCommand kKeywords[] = {
    {L"Add", Keyword::kAdd, &Group::maskAdd},
    {L"Modify", Keyword::kModify, &Group::maskModifyCmdLine, kModifyDialog, false},
    {L"Properties", Keyword::kProperties, &Group::maskProps},
    {L"DEFinitions", Keyword::kDefinitions, &Group::maskDefine, kDefinitionsDialog},
    {L"ATtach", Keyword::kAttach, &Group::maskAttach, kViewDialog},
    {L"DETach", Keyword::kDetach, &Group::maskDetach},
};

// These two return null after a cancel.
XoDbObjectId selectMask(Text message, bool rejectsLocked = false) {
    ZelUiPrEntitySetSingle prompt(zelText(message));
    prompt.addAllowedClass(ZelDbMaskBlockRef::desc());
    prompt.setRejectLocked(rejectsLocked);
    // front() needs at least one id, which the result Value is relied on to guarantee.
    return prompt.go() == PromptResult::Value ? prompt.selectedIds().front() : XoDbObjectId();
}

XoDbObjectId pickProductEntity(int32_t message) {
    ZelUiPrEntity prompt(zelText(message));
    prompt.addAllowedClass(ZelDbEntity::desc());
    return prompt.go() == PromptResult::Value ? prompt.objectId() : XoDbObjectId();
}

// Shared by free and anchored placement, which differ only in the prompt class. The drawing is
// checked for definitions first, because a mask cannot be placed without one.
template <class Prompt>
void placeMasks() {
    ZelStrObjIdList definitions;
    Group::collectMaskDefinitions(definitions);
    if (definitions.isEmpty())
        return zelPrintFailure(Text::NoDefinitions);
    Prompt prompt;
    prompt.initStyleName();
    prompt.run();
}

// Returns null without an anchor, and for an anchor to another object as a whole, because that has no separate views.
XoRxClass* anchorClassOf(XoDbObjectId id) {
    const XoDbOpened<ZelDbAnchorableEntity> object(id);
    // The class is read from the anchor's id, so the anchor itself need not be opened.
    XoRxClass* const kind = object ? object->anchorId().runtimeClass() : nullptr;
    return kind == ZelDbObjectAnchor::desc() ? nullptr : kind;
}

bool wantsToKeepChanges() {
    using namespace Zelu::DialogStyle;
    // Any answer but Yes counts as no, and the caller then discards the edit.
    return Zelu::taskDialog(zelText(Text::AskWhetherToKeepChanges).c_str(), kYesNo | kQuestion) ==
           static_cast<int>(WqButton::Yes);
}

}  // namespace

// --- The group ---

std::unique_ptr<ZelUiCmd> newMaskBlockCommands() {
    return std::make_unique<ZelUiCmdMaskBlock>();
}

void ZelUiCmdMaskBlock::registerCommands(XoEdCommandStack*, const wchar_t*) {
    addCommands(kCommands);
}

void ZelUiCmdMaskBlock::getServedClasses(XoArray<XoRxClass*>& classes) {
    for (XoRxClass* const served : {ZelDbMaskBlockRef::desc(), ZelDbMaskBlockDef::desc(),
                                    ZelDbMaskBlockDefDictionary::desc(), ZelDbMaskProfileEditor::desc()})
        classes.append(served);
}

// Takes the first definition in the dictionary of the given database, which need not be the
// working one. Returns InvalidInput if the object is not a mask or the database has no
// definitions.
ErrorStatus ZelUiCmdMaskBlock::setObjectDefaults(XoDbObject* object, XoDbDatabase* db) {
    auto* const mask = xoCast<ZelDbMaskBlockRef>(object);
    XoDbObjectIdArray definitions;
    ZelDbMaskBlockDefDictionary(db).ids(definitions);
    return mask && !definitions.isEmpty() ? mask->setDefinition(definitions.front()) : ErrorStatus::InvalidInput;
}

bool ZelUiCmdMaskBlock::doInplaceEditOperation(XoRxClass* editorClass, XoRxClass* parentClass,
                                               ZelInplaceOperation operation, const ZelInplaceEditIds& ids) {
    // False tells the caller that the edit is not one of a mask profile. True means that the
    // operation was recognised and passed on, whatever came of it.
    if (editorClass != ZelDbMaskProfileEditor::desc() || parentClass != ZelDbMaskBlockRef::desc())
        return false;
    switch (operation) {
        case ZelInplaceOperation::Discard:
            EditHandler(ids.parent).discardEdit();
            return true;
        case ZelInplaceOperation::Save:
            EditHandler(ids.parent).commitEdit();
            return true;
        // Of the four operations this is the only one that asks the user whether to save or to
        // discard.
        case ZelInplaceOperation::ComponentHandedOver:
            wantsToKeepChanges() ? EditHandler(ids.parent).commitEdit() : EditHandler(ids.parent).discardEdit();
            return true;
        case ZelInplaceOperation::EndFromOutside:
            endInplaceEditSession(ids.parent);
            return true;
        default:
            return false;
    }
}

// --- Selections ---

XoDbObjectIdArray ZelUiCmdMaskBlock::selectMasks(int32_t message, bool rejectsLocked) {
    // Commands that change the masks themselves pass true for rejectsLocked. Attaching and editing
    // a definition pass false, since there the selected masks only serve to name what is worked
    // on.
    ZelUiPrEntitySet prompt(zelText(message));
    prompt.addAllowedClass(ZelDbMaskBlockRef::desc());
    prompt.setRejectLocked(rejectsLocked);
    return prompt.go() == PromptResult::Value ? prompt.selectedIds() : XoDbObjectIdArray();
}

void ZelUiCmdMaskBlock::collectMaskDefinitions(ZelStrObjIdList& definitions) {
    ZelDbMaskBlockDefDictionary(xodbWorkingDatabase()).fill(definitions);
}

// --- Commands ---

void ZelUiCmdMaskBlock::mask() {
    zelRunKeywordCommands(Text::MaskKeywords, kKeywords);
}

void ZelUiCmdMaskBlock::maskAdd() {
    placeMasks<ZelUiPromptMaskCreate>();
}

void ZelUiCmdMaskBlock::maskAnchorAdd() {
    placeMasks<ZelUiPromptGenericBlockAnchorCreateEx>();
}

void ZelUiCmdMaskBlock::maskAddSelected() {
    const XoDbObjectId pattern = selectMask(Text::SelectPattern);
    if (pattern.isNull())
        return;
    ZelUiPromptMaskCreate prompt;
    // The pattern is set before initStyleName, so the prompt already knows the mask to follow when
    // its style is initialised.
    prompt.setFromObject(pattern);
    prompt.initStyleName();
    prompt.run(false);
}

void ZelUiCmdMaskBlock::maskModifyCmdLine() {
    // The dialog gets a pointer to this local, so it must be finished with it when showDialog
    // returns.
    ZelUiPromptGenericBlockModifyParams request;
    request.ids = selectMasks(Text::SelectMasks, true);
    if (!request.ids.isEmpty())
        kModifyDialog()->showDialog(&request);
}

void ZelUiCmdMaskBlock::maskProps() {
    const XoDbObjectIdArray masks = selectMasks(Text::SelectMasks, true);
    bool isShown = false;
    if (!masks.isEmpty())
        zelCommandGroupManager()->showProperties(ZelDbMaskBlockRef::desc(), masks, VoloGetCurrentDwgView(), isShown,
                                                 true);
}

void ZelUiCmdMaskBlock::maskAttach() {
    // The object is asked for only if masks were selected, and a cancel at either question leaves
    // target null, so one test covers both.
    const XoDbObjectIdArray masks = selectMasks(Text::SelectMasksToAttach, false);
    const XoDbObjectId target =
        masks.isEmpty() ? XoDbObjectId() : pickProductEntity(ZelSharedText::kSelectObjectToMask);
    if (target.isNull())
        return;
    ZelUiDlgSelectViewParams request;
    // The classes of the target and of its anchor go into the request, and the chosen view comes
    // back in selectedView, which is read only after Ok.
    request.objectClass = target.runtimeClass();
    request.anchorClass = anchorClassOf(target);
    if (kViewDialog()->showDialog(&request) != ErrorStatus::Ok)
        return;
    // Opened only now, so that the object is not held open for write while the dialog is up.
    const XoDbOpened<ZelDbEntity> object(target, OpenMode::ForWrite);
    zelBaseReportStatus(object.status());
    int attached = 0;
    // Each success adds 1, so three masks of which one is refused give 2. If the object could not
    // be opened, the test stops before attachMask and the count stays 0.
    for (const XoDbObjectId mask : masks)
        attached += object && Zel::attachMask(*object, mask, request.selectedView) == ErrorStatus::Ok;
    zelPrint(Text::Attached, attached);
}

void ZelUiCmdMaskBlock::maskDetach() {
    const XoDbObjectId mask = selectMask(Text::SelectMask);
    // A cancelled first prompt passes its null id on as the target, which skips the second prompt
    // and ends the command below.
    const XoDbObjectId target = mask.isNull() ? mask : pickProductEntity(Text::PickMaskedObject);
    if (target.isNull())
        return;
    // The second prompt does not exclude the mask that was picked first, so that case is caught
    // here, before anything is opened.
    if (target == mask)
        return zelPrintFailure(Text::CannotDetachFromItself);
    const XoDbOpened<ZelDbEntity> object(target, OpenMode::ForWrite);
    zelBaseReportStatus(object.status());
    zelPrint(Text::Detached, object ? Zel::detachMask(*object, mask) : 0);
}

void ZelUiCmdMaskBlock::maskProfileEdit() {
    // After a cancel the handler is built with a null parent, and the test of parentId below keeps
    // it from being executed. The editor must be in place before execute() runs.
    EditHandler handler(selectMask(Text::SelectMask, true), EditHandler::State::Start);
    handler.editData = std::make_unique<ZelDbMaskProfileEditor>();
    if (!handler.parentId.isNull() && handler.execute())
        xoedGuide(L"Points are typed in the axes of the mask until ZelInplaceEditSaveAll or ZelInplaceEditDiscard.");
}
