/*
 * Puts small drawing commands into one constant table, which registerCommands hands to the command
 * group when the host registers commands. Handlers take no arguments and fetch the working
 * database themselves, so they act on whatever drawing is current when they run. Two of the rows
 * point to functions declared in the header rather than to local ones. newVersionInfoCommands
 * creates the group and passes its ownership to the caller.
 */
#include "ui/commands/VersionInfo.h"

#include "app/subsystems/Commands.h"
#include "base/app/Application.h"
#include "base/session/Session.h"
#include "base/units/DwgSetup.h"
#include "base/units/UnitConversion.h"
#include "host/db/Opened.h"
#include "system/ui/PopupMenu.h"
#include "ui/commands/GeneralCommandTexts.h"
#include "ui/prompts/PromptImp.h"
#include "ui/prompts/utilities/ConfigurationMenu.h"
#include "ui/prompts/utilities/PromptUtilities.h"
#include "util/documents/PreparedChanges.h"
#include "util/text/CoreTexts.h"

namespace Text = ZelGeneralCommandText;

namespace {

constexpr int32_t kDrawingVersion = 11536, kInsertionUnitsFollow = 12096;

void printProductVersions() {
    for (ZelAppVrk* const application : Zel::loadedApplications())
        application->printVersion();
}

void printDrawingVersion() {
    // A drawing without product data gives null here, and the command then ends without printing
    // anything.
    if (const ZelDatabaseDataZelBase* data = zelBaseDatabaseData(zelBaseSession(), xodbWorkingDatabase()))
        zelPrint(kDrawingVersion, data->version[0], data->version[1], data->version[2], data->version[3]);
}

// Asks whether the host's insertion units follow the units of the drawing.
void askWhetherInsertionUnitsFollow() {
    XoDbDatabase* const db = xodbWorkingDatabase();
    ZelDwgSetupValues values = Zel::setupValues(db);
    // Kept apart because getYesNo writes the answer into the same field that supplies the default.
    const bool before = values.insertionUnitsFollow;
    Zelu::getYesNo(zelText(kInsertionUnitsFollow).c_str(), values.insertionUnitsFollow, before);
    if (values.insertionUnitsFollow == before)
        return;
    // Only a changed answer gets this far, so confirming the default neither creates a setup
    // object nor opens one for writing.
    const XoDbObjectId id = Zel::setupId(db, /*create=*/true);
    if (const XoDbOpened<ZelDbDwgSetup> setup(id, XoDb::OpenMode::ForWrite); setup)
        setup->setValues(values);
    ZelUnitConversion(values.linearUnit, values.linearUnit, db).refresh();
}

constexpr ZelUiCmd::CommandRow kVersionCommands[] = {
    {L"ZelVersion", Text::kVersion, &printProductVersions},
    {L"ZelDwgVersion", Text::kDrawingVersion, &printDrawingVersion},
    {L"ZelDisplayManagerConfigsSelection", Text::kSelectDisplayConfiguration,
     &ZelUiCmdVersionInfo::viewManagerTbConfigs, XoEdCommandFlag::UsePickfirst},
    {L"-ZelDwgUnits", Text::kDrawingUnits, &zelAskDrawingUnits},
    {L"-ZelSyncInsunits", Text::kSyncInsertionUnits, &askWhetherInsertionUnitsFollow},
    {L"ZelSetXrefConfig", Text::kXrefConfiguration, &zelAskXrefConfiguration},
};

}  // namespace

void ZelUiCmdVersionInfo::registerCommands(XoEdCommandStack*, const wchar_t*) {
    addCommands(kVersionCommands);
}

void ZelUiCmdVersionInfo::viewManagerTbConfigs() {
    // Covers filling the menu as well as running the picked item. The preparations are kept only
    // if the menu could be filled and onCommand returned something other than 0.
    ZelPreparedChanges preparations(xodbWorkingDatabase());
    ZelRmConfigsCMenu menu;
    if (menu.fill() && menu.onCommand(xoTrackPopupMenu(menu)) != 0)
        preparations.keep();
}

std::unique_ptr<ZelUiCmd> newVersionInfoCommands() {
    return std::make_unique<ZelUiCmdVersionInfo>();
}
