/*
 * Connects the commands for profile definitions with their dialogs and prompts. Command rows,
 * keywords and menu items lead to the same few static methods, which open the dictionary of the
 * working database and let the user edit or choose a definition. A chosen definition becomes a
 * placement, a profile with its insertion point at the origin plus a matrix to the world, from
 * which polylines are made. The command-line editor works on the same definitions through keywords
 * and shares the drawing prompt with the dialog's edit.
 */
#include "profiles/definitions/ProfileDefCommands.h"

#include "app/CoreServices.h"
#include "app/subsystems/Profiles.h"
#include "base/profiles/ProfileDef.h"
#include "base/units/Ucs.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "profiles/definitions/ProfileDefTexts.h"
#include "profiles/definitions/ProfileFromCurves.h"
#include "profiles/polygons/PolygonCommands.h"
#include "profiles/polygons/PolygonTexts.h"
#include "ui/cmd/CommandGroupManager.h"
#include "ui/cmd/MenuRows.h"
#include "ui/cmd/keywords/KeywordCommands.h"
#include "ui/prompts/PrValues.h"
#include "util/commands/TaskDialogs.h"
#include "util/dialogs/DefinitionDialogs.h"
#include "util/text/CoreTexts.h"

using Volo::ErrorStatus;
using namespace ZelProfileDef;

namespace {

using Group = ZelUiCmdProfileDef;
constexpr int kModal = XoEdCommandFlag::Modal;
// These are function addresses, so the tables below can be constant while the dialog is looked up
// only when a call is made.
constexpr auto kChooserDialog = &zelDialog<XoApHostDialogZelUiDlgGenericDefId>;
constexpr auto kDefinitionsDialog = &zelDialog<XoApHostDialogZelUiDlgProfileDefDict>;

// ZelProfile is missing here because it needs two dialogs and a row names one; registerCommands
// adds it separately. The command with the hyphen works by prompts and has no dialog.
constexpr ZelUiCmd::CommandRow kCommands[] = {
    {L"ZelProfileDefine", Command::kDefine, &Group::profileDefine, kModal, kDefinitionsDialog},
    {L"ZelProfileAsPolyline", Command::kAsPolyline, &Group::profileAsPolyline, kModal, kChooserDialog},
    {L"-ZelProfileDefine", Command::kDefineCommandLine, &Group::profileDefineCmdLine, kModal},
};

constexpr ZelKeywordCommand kKeywords[] = {
    {L"Pline", Keyword::kPolyline, &Group::profileAsPolyline, kChooserDialog},
    {L"Definitions", Keyword::kDefinitions, &Group::profileDefine, kDefinitionsDialog},
};

constexpr ZelMenuRow kMenuRows[] = {{MenuItem::kProfile, Command::kProfile}, {MenuItem::kDefine, Command::kDefine}};

void editGraphics(XoDbObjectId id) {
    // Asked before the definition is opened, so that it isn't open for writing while the user
    // draws. A cancel leaves it unchanged and prints nothing.
    const auto shape = promptProfileInsertionPoint({}, true);
    if (!shape)
        return;
    const XoDbOpened<ZelDbProfileDef> definition(id, XoDb::OpenMode::ForWrite);
    if (!definition || definition->setProfile(*shape, shape->insertionPoint()) != ErrorStatus::Ok)
        zelPrintFailure(Text::ShapeRefused);
}

}  // namespace

int ZelUiCmdProfileDefBase::setDefinitionFromDrawing(XoRxObject* object, bool queryOnly) {
    auto* const definition = xoCast<ZelDbProfileDef>(object);
    // A query returns 1 for whatever object is passed, without prompting. Otherwise an object that
    // isn't a profile definition gives 0.
    if (queryOnly || !definition)
        return queryOnly;
    const auto shape = promptProfileInsertionPoint({}, true);
    // Gives 1 only if the new shape was stored; a cancel and a refused shape both give 0.
    return shape && definition->setProfile(*shape, shape->insertionPoint()) == ErrorStatus::Ok;
}

// --- The group ---

std::unique_ptr<ZelUiCmd> newProfileDefCommands() {
    return std::make_unique<ZelUiCmdProfileDef>();
}

void ZelUiCmdProfileDef::registerCommands(XoEdCommandStack*, const wchar_t*) {
    // The keywords of this command lead to both the chooser and the definitions dialog, so it
    // lists the two.
    addCommandByResourceId(L"ZelProfile", Command::kProfile, &profile, kModal,
                           HostDialogList().add(kChooserDialog()).add(kDefinitionsDialog()));
    addCommands(kCommands);
}

void ZelUiCmdProfileDef::getServedClasses(XoArray<XoRxClass*>& classes) {
    classes.append(ZelDbProfileDefDictionary::desc());
    classes.append(ZelDbProfileDef::desc());
}

int ZelUiCmdProfileDef::onMenuCommand(int32_t item) {
    return zelSendMenuCommand(*this, kMenuRows, item);
}

// --- Commands ---

void ZelUiCmdProfileDef::profile() {
    zelRunKeywordCommands(Text::ProfileKeywords, kKeywords);
}

void ZelUiCmdProfileDef::profileDefine() {
    ZelDbProfileDefDictionary definitions(xodbWorkingDatabase());
    ZelUiCmdMgr* const groups = zelCommandGroupManager();
    bool isHandled = false;
    // The group manager, if there is one, gets the first chance to edit the definitions. The
    // dialog below appears only if it returns false.
    if (!definitions.open() || (groups && groups->editDefinitions(&definitions, Zelu::getAppMainWindow(), isHandled)))
        return;
    ZelUiDlgProfileDefDictParams request;
    // The request points to the local dictionary, so both have to live until showDialog returns.
    request.definitions = &definitions;
    kDefinitionsDialog()->showDialog(&request);
}

void ZelUiCmdProfileDef::profileDefineCmdLine() {
    ZelUiScrProfileDef().run();
}

// Returns a null id both after a cancel and when there is nothing to choose from; only the second
// case prints a message.
XoDbObjectId ZelUiCmdProfileDef::chooseDefinition() {
    ZelDbProfileDefDictionary definitions(xodbWorkingDatabase());
    XoDbObjectIdArray ids;
    definitions.ids(ids);
    if (ids.isEmpty()) {
        zelPrintFailure(Text::NoDefinitions);
        return {};
    }
    ZelUiDlgGenericDefIdParams request(&definitions, XoDbObjectId(), 0);
    request.setCaption(zelText(Text::ChooserTitle));
    request.setPrompt(zelText(Text::ChooserLabel));
    return kChooserDialog()->showDialog(&request) == ErrorStatus::Ok ? request.selectedId() : XoDbObjectId();
}

std::optional<ZelUiCmdProfileDef::Placement> ZelUiCmdProfileDef::askForPlacement() {
    const XoDbObjectId id = chooseDefinition();
    ZelUiPrPoint prompt(zelText(Text::AskWhereToPlace));
    // The null test comes first, so no point is asked for without a definition. Creating the
    // prompt above shows nothing yet; go() does the asking.
    if (id.isNull() || prompt.go() != PromptResult::Value)
        return std::nullopt;
    const XoDbOpened<ZelDbProfileDef> definition(id);
    zelBaseReportStatus(definition.status());
    if (!definition)
        return std::nullopt;
    // The translation applies first, so the picked point is taken in user coordinates, and the
    // result is then carried into the world.
    Placement placement{*definition->profile(),
                        Zel::ucsToWorldMatrix() * XoGeMatrix3d::translation(prompt.point().asVector())};
    // Moves the insertion point to the origin, so that it lands on the picked point. With an
    // insertion point of (5, 2), a vertex at (6, 2) becomes (1, 0) and ends up one unit along the
    // user x axis from that point.
    placement.profile.moveBy(-definition->insertionPoint().asVector());
    return placement;
}

void ZelUiCmdProfileDef::profileAsPolyline() {
    if (const auto placement = askForPlacement())
        zelPrint(ZelPolygon::PolylinesMade, ZelUiCmdPolygon::appendPolylines(placement->profile, placement->toWorld));
}

// --- The command-line editor ---

ZelUiScrProfileDef::ZelUiScrProfileDef()
    : ZelUiScrStyle(std::make_unique<ZelDbProfileDefDictionary>(xodbWorkingDatabase()), false) {}

std::unique_ptr<ZelDbDefDictionary> ZelUiScrProfileDef::createDictionary(XoDbDatabase* db) const {
    return std::make_unique<ZelDbProfileDefDictionary>(db);
}

void ZelUiScrProfileDef::edit(XoDbObjectId definition) {
    // Inside this class, Keyword is the type of a row, so the keyword numbers are spelled with
    // their namespace. The actions capture `definition` by reference and may run only until this
    // method returns.
    const Keyword keywords[] = {
        {L"Name", ZelProfileDef::Keyword::kName, [&] { editName(definition); }},
        {L"Description", ZelProfileDef::Keyword::kDescription, [&] { editDescription(definition); }},
        {L"Graphics", ZelProfileDef::Keyword::kGraphics, [&] { editGraphics(definition); }},
    };
    runKeywords(zelText(Text::EditKeywords), keywords);
}
