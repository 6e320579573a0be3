/*
 * Explodes the product objects inside a given drawing. explodeInPlace sets up the options, locks
 * the document and calls explodeDatabase, which deals with external references and then runs the
 * explode, the shortening of names and the clean-up as one bulk operation. Nearly every step is
 * switched by a member of m_options, so setUpOptions decides the path. useTracker matters most:
 * with it, objects are exploded through the block references and no question about unbound
 * references comes up, and without it they are exploded definition by definition.
 */
#include "export/older/ObjectExploderImpOld.h"

#include "app/ExplodeTypeScope.h"
#include "base/data/Access.h"
#include "base/entity/DbEntity.h"
#include "base/entity/EntRef.h"
#include "base/purge/ProductClasses.h"
#include "export/ExportPrompts.h"
#include "export/ExportSettings.h"
#include "export/ExportTexts.h"
#include "export/older/OwnerGroups.h"
#include "export/pass/BlockReferences.h"
#include "export/pass/CleanUp.h"
#include "export/pass/ObjectExplode.h"
#include "export/pass/SymbolNames.h"
#include "export/pass/ViewportBlocks.h"
#include "export/pass/Xrefs.h"
#include "host/ap/DocumentManager.h"
#include "host/db/Opened.h"
#include "host/db/entities/Viewport.h"
#include "host/ed/WinMsg.h"
#include "system/files/Pal.h"
#include "system/process/DebugOutput.h"
#include "system/ui/TaskDialog.h"
#include "ui/prompts/PromptImp.h"
#include "ui/prompts/utilities/PromptUtilities.h"
#include "util/documents/DocLockWrite.h"

using Volo::ErrorStatus;
using namespace ZelExport;
namespace Text = ZelExportText;

const wchar_t* ZelObjectExploderImpOld::defaultPrefix = L"VOLO-";

namespace {

constexpr const wchar_t* kReservedBlock = L"PUVERO_ZZ";  // References to it are not the user's content.

ErrorStatus confirmUnboundInDialog() {
    enum Button : int32_t { kContinue = 1000, kStop = 1001 };
    WqHostTaskDialog dialog(kZelCoreName, VoloGetCurrentDwgView());
    dialog.setFlags(WqHostTaskDialog::kCommandLinks);
    dialog.setMainText(zelText(Text::kUnboundInstruction));
    dialog.setContentText(zelText(Text::kUnboundContent));
    dialog.addButton(kStop, zelText(Text::kUnboundStop), zelText(Text::kUnboundStopNote));
    dialog.addButton(kContinue, zelText(Text::kUnboundContinue), zelText(Text::kUnboundContinueNote));
    dialog.setDefaultButton(kStop);
    // Only the button for going on gives Ok. Closing the dialog in another way counts as a
    // refusal, in line with the default button.
    return dialog.show() == kContinue ? ErrorStatus::Ok : ErrorStatus::RefusedByUser;
}

ErrorStatus confirmUnboundOnCommandLine() {
    bool goesOn = true;
    // No answer gives InvalidInput and a plain no gives RefusedByUser. Unlike in the dialog, the
    // default here is to go on.
    if (Zelu::getYesNo(zelText(Text::kAskLeaveUnbound).c_str(), goesOn, true) != PromptResult::Value)
        return ErrorStatus::InvalidInput;
    return goesOn ? ErrorStatus::Ok : ErrorStatus::RefusedByUser;
}

XoDbObjectIdArray pendingProductEntities(XoDbDatabase& database, const std::unordered_set<XoDbObjectId>& done) {
    XoDbObjectIdArray ids = liveObjects(database, ZelDbEntity::desc());
    // Leaves the product entities that are still alive and not yet handled. With an empty set
    // these are all that remain in the drawing.
    std::erase_if(ids, [&](XoDbObjectId id) { return done.contains(id); });
    return ids;
}

// Entity references come first: once a definition holds both its objects and their pieces, they would show both.
ErrorStatus explodeDefinitions(Pass& pass, std::unordered_set<XoDbObjectId>& done) {
    const XoDbObjectIdArray references = liveObjects(pass.database, ZelDbEntRef::desc());
    const ErrorStatus status = explodeGroups(pass, groupByOwner(references, done));
    // The second list is collected only now, so it includes product objects that the first round
    // has put into the drawing. If that round fails, its status is returned and the second is
    // skipped.
    return status == ErrorStatus::Ok
               ? explodeGroups(pass, groupByOwner(pendingProductEntities(pass.database, done), done))
               : status;
}

}  // namespace

ErrorStatus ZelObjectExploderImpOld::explodeInPlace(int version, XoDbDatabase* database) {
    // Lives until the function returns, so that each step below runs under this explode type.
    const ZelExplodeTypeScope explodeType(kExplodingInPlace);
    // A null database is refused here, while explodeDatabase would take the current document's
    // drawing instead.
    if (!database || refEditActive())
        return ErrorStatus::InvalidInput;
    m_options.commandLine = false;
    setUpOptions(*database, version);
    ZelDocLockWrite access(database);
    const ErrorStatus status = access.lockAndSetCurrent(true);
    return status == ErrorStatus::Ok ? explodeDatabase(database) : status;
}

void ZelObjectExploderImpOld::setUpOptions(XoDbDatabase& database, int version) {
    // The common set-up comes first, so that the fixed values below have the last word over what
    // it chose.
    ZelExport::setUpOptions(m_options, database, version);
    // Called for its side effect: it stores the description of the space in m_options. The
    // returned mode is not needed here.
    spaceMode(&database);
    m_options.hasExportLayers = hasExportLayers(&database);
    m_options.hasPaperSpaceContent = hasPaperSpaceContent(&database);
    // References stay unbound, and as useTracker is set below, bindXrefs does not ask the user
    // about it.
    m_options.modelSpaceToo = m_options.bindXrefs = false;
    m_options.bindType = kInsert;
    m_options.explodeObjects = m_options.namesAsFormatted = m_options.cleanUp = m_options.useTracker = true;
}

ErrorStatus ZelObjectExploderImpOld::explodeDatabase(XoDbDatabase* database) {
    if (!database && xoapCurrentDocument())
        database = xoapCurrentDocument()->database();
    if (!database)
        return ErrorStatus::NoDatabase;
    if (m_options.hasResolvedXrefs)
        if (const ErrorStatus status = bindXrefs(*database); !mayContinueAfterBinding(status))
            return status;
    // Declared outside the bulk run, so the layers stay unlocked until that has ended, and after
    // the binding, which can add layers.
    const UnlockedLayers unlocked(*database);
    return runInBulk(*database, [&] { return explodeAndCleanUp(*database); });
}

ErrorStatus ZelObjectExploderImpOld::bindXrefs(XoDbDatabase& database) {
    const ZelStrObjIdList references = collectTopLevelXrefs(database);
    // The user is asked only if references exist that would stay unbound and no tracker is used.
    // Each answer but going on ends the export before anything is bound.
    if (!m_options.useTracker && !m_options.bindXrefs && !references.isEmpty()) {
        // The dialog needs both conditions. If either fails, the question goes to the command
        // line.
        const bool usesDialog = !m_options.commandLine && !Brennix::Morvane::PAL::Process::isWuvik();
        if (const ErrorStatus status = usesDialog ? confirmUnboundInDialog() : confirmUnboundOnCommandLine();
            status != ErrorStatus::Ok)
            return status;
    }
    // Also reached when nothing is to be bound. The options passed along carry that choice.
    return ZelExport::bindXrefs(database, references, m_options);
}

// Each of the three steps has its own switch, and the first one to fail ends the run. Names are
// shortened after the explode, so that blocks made by it are covered too.
ErrorStatus ZelObjectExploderImpOld::explodeAndCleanUp(XoDbDatabase& database) {
    if (m_options.explodeObjects)
        if (const ErrorStatus status = explodeObjects(database); !succeeded(status, Text::kExplodeFailed))
            return status;
    if (m_options.shortNames)
        if (const ErrorStatus status = shortenSymbolNames(database, m_options);
            !succeeded(status, Text::kShorteningFailed))
            return status;
    if (m_options.cleanUp) {
        const CleanUpRules rules{.verbose = m_options.verbose, .takesSiblingProducts = false};
        if (const ErrorStatus status = cleanUp(database, rules); !succeeded(status, Text::kCleanUpFailed))
            return status;
        // Belongs to the clean-up and is skipped with it, since the objects left in the drawing
        // still need their classes.
        Zel::forgetProductClasses(database);
    }
    // Does not depend on the switches above, so it runs even if all three steps are turned off.
    clearViewportDisplayConfigurations(database);
    return ErrorStatus::Ok;
}

// Explodes without binding references, shortening names or cleaning up. It takes no document lock,
// unlike explodeInPlace, so that is up to the caller.
ErrorStatus ZelObjectExploderImpOld::explodeProductObjects(XoDbDatabase& database) {
    const UnlockedLayers unlocked(database);
    return runInBulk(
        database, [&] { return explodeObjects(database); }, ErrorStatus::InvalidInput);
}

ErrorStatus ZelObjectExploderImpOld::explodeObjects(XoDbDatabase& database) {
    Pass pass{database, m_options, m_blockNumbers, true};
    ErrorStatus status = prepareViewportBlocks(pass, {m_options.modelSpaceToo, m_options.namesAsFormatted});
    if (status != ErrorStatus::Ok)
        return status;
    // Created after the viewport blocks are ready and kept until the end, as the last step below
    // still needs it.
    const StoppedScheduleTables tables(database);
    std::unordered_set<XoDbObjectId> done;
    // Only the way by definitions gets the set of handled objects. With the tracker it stays
    // empty, so the check below then looks at every product entity left.
    status = m_options.useTracker ? explodeBlockReferences(pass) : explodeDefinitions(pass, done);
    // Objects that remain are merely reported to the debug output and do not change the status.
    if (!pendingProductEntities(database, done).isEmpty())
        xoDebugPrint(zelText(Text::kObjectsRemain));
    // The tables are restarted when no clean-up will follow, either because it is turned off or
    // because the explode failed. After a success with cleanUp set, explodeAndCleanUp goes on to
    // the clean-up and no restart is made.
    if (!m_options.cleanUp || status != ErrorStatus::Ok)
        tables.restart();
    return status;
}

ErrorStatus ZelObjectExploderImpOld::exportToMorvane(int, FileKind kind, bool usesDialog) {
    if (refEditActive())
        return ErrorStatus::InvalidInput;
    m_options.commandLine = !usesDialog;
    m_options.maintain = ZelExportSettings::load().maintain;
    std::wstring name;
    const ErrorStatus status = getFilenameFromUser(name, kind, false);
    return status == ErrorStatus::Ok ? ErrorStatus::InvalidInput : status;
}

void ZelObjectExploderImpOld::askBindXrefs() {
    // The order of the conditions matters: the question writes its answer to bindXrefs, which is
    // read afterwards. The bind type is therefore asked only after a yes, and nothing is asked
    // without resolved references.
    if (m_options.hasResolvedXrefs &&
        Zelu::getYesNo(zelText(Text::kAskBind).c_str(), m_options.bindXrefs, m_options.bindXrefs) ==
            PromptResult::Value &&
        m_options.bindXrefs)
        askBindType(m_options);
}

int32_t ZelObjectExploderImpOld::spaceMode(const XoDbDatabase* database) {
    // Indexed by the mode that ZelExport::spaceMode returns, so the order must follow its values.
    constexpr int32_t kDescriptions[] = {Text::kModelSpace, Text::kPaperSpace, Text::kModelThroughViewport};
    const int32_t space = ZelExport::spaceMode(database);
    // kNoDatabase is no index into the table. In that case the description keeps its former text.
    if (space != kNoDatabase)
        m_options.spaceDescription = zelText(kDescriptions[space]);
    return space;
}

bool ZelObjectExploderImpOld::hasExportLayers(const XoDbDatabase* database) {
    return database && std::ranges::any_of(recordsOf(*database, XoDbTable::Layers), [](XoDbObjectId id) {
               const XoDbOpened<XoDbSymbolTableRecord> layer(id);
               // Upper case makes the test ignore the case of the name, so a layer "x_walls"
               // counts. A layer that cannot be opened gets an empty name and matches nothing.
               const std::wstring name = xoUpper(layer ? layer->name() : L"");
               return name.starts_with(L"X_") || name.starts_with(L"ZELOBJEXPLODE_");
           });
}

bool ZelObjectExploderImpOld::hasPaperSpaceContent(const XoDbDatabase* database) {
    if (!database)
        return false;
    const XoDbObjectId reserved = xodbFindRecord(*database, XoDbTable::Blocks, kReservedBlock);
    for (const XoDbObjectId layout : collectLayoutBlocks(*database, false)) {
        XoDbObjectIdArray ids;
        Zel::blockEntityIds(layout, ids);
        // Starts anew for each layout, since each has a viewport of its own for the sheet.
        bool hasMetViewport = false;
        for (const XoDbObjectId id : ids) {
            const XoDbOpened<XoDbEntity> entity(id);
            if (!entity)
                return false;
            // The first viewport of a layout is the sheet itself and not content. The exchange
            // runs only for viewports, so other entities in front do not use up the flag. Of two
            // viewports, the first is skipped and the second counts.
            const bool isSheet = xoCast<XoDbViewport>(entity.get()) && !std::exchange(hasMetViewport, true);
            // If the reserved block does not exist, everything but the sheet counts. Without the
            // test for null, an entity whose shownBlockId is null would pass for a reference to
            // it.
            if (!isSheet && (reserved.isNull() || entity->shownBlockId() != reserved))
                return true;
        }
    }
    return false;
}

ErrorStatus ZelObjectExploderImpOld::getFilenameFromUser(std::wstring& name, FileKind kind, bool asksBeforeOverwrite) {
    std::optional<XoTargetFile> target;
    const ErrorStatus status = ZelExport::getFilenameFromUser(
        target, m_options, {.kind = kind, .asksBeforeOverwrite = asksBeforeOverwrite, .isOlderForm = true});
    // The name is written only on success. Otherwise the caller's text stays as it was.
    if (status == ErrorStatus::Ok)
        name = target->path();
    return status;
}

// The summary information travels with the file.
ErrorStatus ZelObjectExploderImpOld::saveAndReload(Database& database, FileKind kind, std::wstring& file) {
    // The caller learns the name of the temporary file through `file`. Without such a name,
    // nothing is saved and the database is left alone.
    const ErrorStatus status = getTempFileName(file, kind);
    return status == ErrorStatus::Ok ? ZelExport::saveAndReload(database, file) : status;
}
