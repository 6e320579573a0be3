/*
 * Registers the schedule commands from one constant table and offers several of them again as
 * keywords of ZelPropertyData. A row ties a command's names to a static handler, its flags and the
 * dialogs it can open, and registerCommands walks the rows. The handler of ZelPropertyData does no
 * work of its own but passes the keyword table to a shared runner. Apart from Hardwire, the
 * keywords lead to handlers that also have a command of their own, so a change to such a handler
 * affects both ways in.
 */
#include "schedule/commands/ScheduleDataCommands.h"

#include "app/subsystems/Schedule.h"
#include "base/entity/AnchorableEntity.h"
#include "base/properties/PropertySetDef.h"
#include "base/properties/ScheduleDataFormat.h"
#include "schedule/ScheduleTexts.h"
#include "ui/cmd/keywords/KeywordCommands.h"
#include "util/dialogs/HostDialogs.h"

using namespace ZelSchedule;
using Group = ZelUiCmdScheduleData;

namespace {

using Dialog = XoApHostDialog* (*)();
// These are addresses of getter functions, not dialogs, so the tables below can be constexpr and a
// dialog is fetched when its getter is called.
constexpr Dialog kWorksheet = &zelDialog<XoApHostDialogZelUiWshtEditScheduleData>,
                 kBrowser = &zelDialog<XoApHostDialogZelUiWshtBrowsePropertyData>,
                 kSetsDialog = &zelDialog<XoApHostDialogZelUiDlgPropertySetDefDict>,
                 kFormatsDialog = &zelDialog<XoApHostDialogZelUiDlgScheduleDataFormatDict>,
                 kRenumberDialog = &zelDialog<XoApHostDialogZelUiDlgScheduleRenumber>,
                 kToolDialog = &zelDialog<XoApHostDialogZelToolScheduleTagGetValue>,
                 kTagWizard = &zelDialog<XoApHostDialogZelUiWshtTagWizard>;
constexpr int32_t kPlain = XoEdCommandFlag::Modal, kPickfirst = XoEdCommandFlag::UsePickfirst;

// The defaults let a row stop after the handler, which gives a plain command without dialogs. A
// row has room for two dialogs, and slots left null are skipped on registration.
struct Row {
    const wchar_t* globalName;
    int32_t localName;
    ZelUiCmd::Handler handler;
    int32_t flags = kPlain;
    Dialog dialogs[2] = {};
};
// The wizard in the row of ZelDefineTag is the dialog that defineTag shows, so a handler that
// starts to use another dialog needs a change here too.
constexpr Row kCommands[] = {
    {L"ZelPropertyData", Command::kMain, &Group::propertyData},
    {L"ZelPropertyDataEdit", Command::kEdit, &Group::editData, kPickfirst, {kWorksheet}},
    {L"ZelPropertyDataReferenced", Command::kReferenced, &Group::editReferencedData, kPlain, {kWorksheet}},
    {L"-ZelPropertyDataEdit", Command::kEditCommandLine, &Group::editDataOnCommandLine, kPickfirst},
    {L"ZelPropertyDataBrowse", Command::kBrowse, &Group::browseData, kPlain, {kBrowser}},
    {L"ZelPropertySetDefine", Command::kSetDefine, &Group::defineSets, kPlain, {kSetsDialog}},
    {L"ZelPropertyFormatDefine", Command::kFormatDefine, &Group::defineFormats, kPlain, {kFormatsDialog}},
    {L"ZelPropertyRenumberData", Command::kRenumber, &Group::renumber, kPlain, {kRenumberDialog}},
    {L"ZelTagAnchor", Command::kTagAnchor, &Group::tagAnchor},
    {L"ZelTagAnchorAdd", Command::kTagAnchorAdd, &Group::addTagAnchors},
    {L"ZelTagAnchorSet", Command::kTagAnchorSet, &Group::setTagAnchors, kPickfirst},
    {L"ZelTagAnchorRelease", Command::kTagAnchorRelease, &Group::releaseTagAnchors, kPickfirst},
    {L"ZelPropertySetAccess", Command::kAccess, &Group::editAccess},
    {L"ZelPropertyDataExt", Command::kExternalData, &Group::editExternalData, kPickfirst},
    {L"ZelScheduleTag", Command::kScheduleTag, &Group::scheduleTag, kPlain, {kWorksheet, kToolDialog}},
    {L"ZelApplyToolPSD", Command::kApplyTool, &Group::applyTool, kPlain, {kWorksheet, kToolDialog}},
    {L"ZelDefineTag", Command::kDefineTag, &Group::defineTag, kPickfirst, {kTagWizard}},
    {L"ZelTagAddSelected", Command::kTagAddSelected, &Group::addSelectedTag, kPickfirst, {kWorksheet}},
    {L"ZelPropertySetDefDump", Command::kDefinitionDump, &Group::dumpDefinitions},
    {L"ZelPropertySetDump", Command::kSetDump, &Group::dumpSets},
    {L"ZelPropertySetDefSync", Command::kSync, &Group::syncDefinitions},
    {L"ZelPropertySetPurge", Command::kPurge, &Group::purgeSets},
    {L"ZelPropertySetClean", Command::kClean, &Group::cleanDefinitions},
    {L"ZelPropertySetDefMerge", Command::kMerge, &Group::mergeDefinitions},
};

// The last two rows name their fields because they skip the dialog. Anchor ends the command, as
// tagAnchor goes on with a keyword prompt of its own. Hardwire is kept out of the list of keywords
// and has no row in kCommands.
constexpr ZelKeywordCommand kMainKeywords[] = {
    {L"Edit", Keyword::kEdit, &Group::editData, kWorksheet},
    {L"Browse", Keyword::kBrowse, &Group::browseData, kBrowser},
    {L"Sets", Keyword::kSets, &Group::defineSets, kSetsDialog},
    {L"Formats", Keyword::kFormats, &Group::defineFormats, kFormatsDialog},
    {L"Renumber", Keyword::kRenumber, &Group::renumber, kRenumberDialog},
    {.keyword = {L"Anchor", Keyword::kAnchor}, .run = &Group::tagAnchor, .endsCommand = true},
    {.keyword = {L"Hardwire", Keyword::kHardwire}, .run = &Group::hardwireSamples, .isListed = false},
};

}  // namespace

std::unique_ptr<ZelUiCmd> newScheduleDataCommands() {
    return std::make_unique<ZelUiCmdScheduleData>();
}

void Group::registerCommands(XoEdCommandStack*, const wchar_t*) {
    for (const Row& row : kCommands) {
        HostDialogList dialogs;
        // The getters are called here, at registration. ZelScheduleTag ends up with a list of two
        // dialogs, ZelTagAnchor with an empty one.
        for (const Dialog dialog : row.dialogs)
            if (dialog)
                dialogs.add(dialog());
        addCommandByResourceId(row.globalName, row.localName, row.handler, row.flags, dialogs);
    }
}

// Being listed here does not guarantee a menu: getContextMenu still returns null for a class that
// is not derived from ZelDbAnchorableEntity.
void Group::getServedClasses(XoArray<XoRxClass*>& classes) {
    classes.append({XoDbEntity::desc(), ZelDbAnchorableEntity::desc(), ZelDbPropertySetDefDictionary::desc(),
                    ZelDbScheduleDataFormatDictionary::desc()});
}

void Group::propertyData() {
    zelRunKeywordCommands(MainKeywords, kMainKeywords);
}
