/*
 * Declares the commands for materials and surface hatch overrides, and runs the keyword prompt and
 * the editing of material definitions. Two constant tables tie command names and keywords to
 * static functions of the group, so that a new command needs a row here and its function. The
 * group object itself carries the undo watcher, which its constructor hands to the editor.
 */
#include "styles/materials/MaterialCommands.h"

#include "app/CoreServices.h"
#include "app/subsystems/Styles.h"
#include "base/materials/MaterialDef.h"
#include "base/materials/SurfaceHatchEditor.h"
#include "host/ap/HostServices.h"
#include "host/db/Database.h"
#include "host/ed/Editor.h"
#include "styles/materials/MaterialTexts.h"
#include "ui/cmd/CommandGroupManager.h"
#include "ui/cmd/keywords/KeywordCommands.h"
#include "util/dialogs/DefinitionDialogs.h"
#include "util/dialogs/GraphicsDialogs.h"
#include "util/documents/PreparedChanges.h"

using namespace ZelMaterial;

namespace {

using Group = ZelUiCmdMaterialDef;
constexpr int32_t kModal = XoEdCommandFlag::Modal, kPickfirst = XoEdCommandFlag::UsePickfirst;
constexpr auto kDefinitionDialog = &zelDialog<XoApHostDialogZelUiDlgMaterialDefDict>;

// The fields are filled by position, so a row that names a dialog must also state its flags, as
// ZelMaterialDefine does with kModal.
constexpr ZelUiCmd::CommandRow kCommands[] = {
    {L"ZelMaterial", Command::kMaterial, &Group::runMaterial},
    {L"ZelMaterialDefine", Command::kDefine, &Group::defineMaterials, kModal, kDefinitionDialog},
    {L"ZelMaterialList", Command::kList, &Group::listMaterials, kPickfirst},
    {L"ZelMaterialQuery", Command::kQuery, &Group::queryMaterial, kPickfirst,
     &zelDialog<XoApHostDialogZelUiDlgGenericDefId>},
    {L"ZelSurfaceHatchOverrideAdd", Command::kAddHatch, &Group::addSurfaceHatchOverride, kPickfirst},
    {L"ZelSurfaceHatchOverrideEditInPlace", Command::kEditHatchInPlace, &Group::editSurfaceHatchOverrideInPlace,
     kPickfirst, &zelDialog<XoApHostDialogZelUiDlgHatchOverrideEdit>},
    {L"ZelSurfaceHatchOverrideEdit", Command::kEditHatch, &Group::editSurfaceHatchOverride, kPickfirst},
};

// The Hardwire row names its fields because it skips the dialog that the row above gives before
// reaching isListed.
constexpr ZelKeywordCommand kKeywords[] = {
    {L"Define", Keyword::kDefine, &Group::defineMaterials, kDefinitionDialog},
    {.keyword = {L"Hardwire", Keyword::kHardwire}, .run = &Group::hardwireSampleMaterials, .isListed = false},
};

}  // namespace

std::unique_ptr<ZelUiCmd> newMaterialDefCommands() {
    return std::make_unique<ZelUiCmdMaterialDef>();
}

ZelUiCmdMaterialDef::ZelUiCmdMaterialDef() {
    // Without an editor the watcher is not attached, and undo then does not refresh the session's
    // switch.
    if (XoEditor* editor = xoedEditor())
        editor->addReactor(&m_undoWatcher);
}

void ZelUiCmdMaterialDef::registerCommands(XoEdCommandStack*, const wchar_t*) {
    addCommands(kCommands);
}

void ZelUiCmdMaterialDef::getServedClasses(XoArray<XoRxClass*>& classes) {
    classes.insert(classes.end(), {ZelDbMaterialDefDictionary::desc(), ZelDbEntity::desc(),
                                   ZelDbSurfaceHatchEditor::desc(), ZelDbSurfaceHatchComponent::desc()});
}

void ZelUiCmdMaterialDef::runMaterial() {
    zelRunKeywordCommands(Text::MaterialKeywords, kKeywords);
}

void ZelUiCmdMaterialDef::defineMaterials() {
    ZelPreparedChanges preparations(xodbWorkingDatabase());
    ZelDbMaterialDefDictionary materials(xodbWorkingDatabase());
    if (!materials.open())
        return;
    // Reached only once the dictionary is open; the early return above leaves the preparations
    // unkept.
    preparations.keepIfChanged();
    ZelUiCmdMgr* const groups = zelCommandGroupManager();
    CWnd* const parent = xodbHostApplicationServices()->mainWindow();
    // The command groups get the first chance to edit the definitions, and the dialog below
    // appears only if they decline or if there is no group manager.
    if (bool isHandled = false; groups && groups->editDefinitions(&materials, parent, isHandled))
        return;
    ZelUiDlgMaterialDefDictParams request;
    request.definitions = &materials;
    XoApHostDialogZelUiDlgMaterialDefDict::instance()->showDialog(&request);  // the dialog changes the drawing itself
}
