/*
 * Keeps one record per document and finds it from a document, a drawing or the current document.
 * The running command's flags work as a stack: commandStarts() pushes a copy of them, and
 * clearCommandFlags() judges each flag by the newest copy and then drops that copy, so the calls
 * must come in pairs. forgetCommands() makes up for ends that were missed. Recorded objects belong
 * to the drawing's data, so those methods look up its recorder on each call. The remaining code
 * handles edit dialogs, the menu item for layer key overrides, and the registration of this
 * record's class with the document data managers.
 */
#include "app/documents/CoreDocumentData.h"

#include "app/Components.h"
#include "app/CoreServices.h"
#include "app/documents/CoreDatabaseData.h"
#include "app/documents/InputContextReactor.h"
#include "app/documents/OverridesMenu.h"
#include "app/subsystems/Commands.h"
#include "app/subsystems/Profiles.h"
#include "app/subsystems/Schedule.h"
#include "app/subsystems/Tools.h"
#include "base/app/Messages.h"
#include "base/data/ObjectPtr.h"
#include "base/layerkeys/LayerKeys.h"
#include "base/session/ActiveEdits.h"
#include "base/session/Session.h"
#include "base/units/DwgSetup.h"
#include "host/ap/DocumentManager.h"
#include "host/ap/HostServices.h"
#include "host/db/Database.h"
#include "host/ed/UiContext.h"
#include "host/ed/input/InputPoint.h"
#include "host/rx/ResultBuffer.h"
#include "system/windows/Window.h"
#include "util/ClassAnnouncement.h"

ZEL_CORE_CLASS_BODY(ZelDocumentDataZelCore, ZelDocumentData, xorxMake<ZelDocumentDataZelCore>)

ZelDocumentDataZelCore* ZelDocumentDataZelCore::of(XoApDocument* document) {
    const ZelCoreServices* services = zelCoreServices();
    // The cast isn't checked at run time. It relies on the core services handing out packets of
    // the class that newDocumentDataManager() registers. A null packet stays null.
    return services ? static_cast<ZelDocumentDataZelCore*>(services->documentData(document)) : nullptr;
}
ZelDocumentDataZelCore* ZelDocumentDataZelCore::ofDatabase(XoDbDatabase* db) {
    const XoApDocManager* documents = xoapDocManager();
    return documents && db ? of(documents->document(db)) : nullptr;
}
ZelDocumentDataZelCore* ZelDocumentDataZelCore::current() {
    const XoApDocManager* documents = xoapDocManager();
    return documents ? of(documents->curDocument()) : nullptr;
}

ZelDocumentDataZelCore::ZelDocumentDataZelCore() = default;
// Defined here because the header only declares the classes that the unique_ptr members own, and
// deleting them needs the full types.
ZelDocumentDataZelCore::~ZelDocumentDataZelCore() = default;

void ZelDocumentDataZelCore::init() {
    // Must come first: it aborts on a null document, which the lines below dereference.
    ZelDocumentData::init();
    m_inputContext = std::make_unique<ZelEdInputContextReactor>(document());
    m_dynamicUcsFilter = newDynamicUcsFilter(document());
    // The manager gets a bare pointer, so m_dynamicUcsFilter has to keep the filter alive.
    document()->inputPointManager()->addSubSelectFilter(m_dynamicUcsFilter.get());
}

// --- The running command ---

void ZelDocumentDataZelCore::commandStarts() {
    ++commandDepth;
    // Copies only the ZelRunningCommand part of this object, before the new command sets any flags
    // of its own.
    m_flagsAtStart.push_back(*this);
}

void ZelDocumentDataZelCore::clear(bool ZelRunningCommand::*flag) {
    const bool isNested = m_flagsAtStart.size() > 1;
    // The newest copy dates from the start of the command that now ends. If an outer command set
    // trimInProgress, the copy made for a nested one holds true and the flag survives; a flag that
    // the nested command set itself was false in the copy and is cleared. With a single copy, the
    // outermost command is ending and the result is false. A flag that is already false is never
    // turned on again.
    this->*flag = this->*flag && isNested && m_flagsAtStart.back().*flag;
}

void ZelDocumentDataZelCore::clearCommandFlags() {
    using Command = ZelRunningCommand;
    // A new flag in ZelRunningCommand must be listed here too, or it stays set after the command.
    constexpr bool Command::*kFlags[] = {
        &Command::explodeInProgress,     &Command::plotInProgress,          &Command::gripEditInProgress,
        &Command::gripStretchInProgress, &Command::stretchInProgress,       &Command::breakInProgress,
        &Command::refEditInProgress,     &Command::undoInProgress,          &Command::redoInProgress,
        &Command::blockEditInProgress,   &Command::blockCloseInProgress,    &Command::placeViewInProgress,
        &Command::inPlaceEditCommand,    &Command::geometryEditInProgress,  &Command::trimInProgress,
        &Command::auditInProgress,       &Command::pickfirstRefreshPending, &Command::dimLinearInProgress,
        &Command::eraseInProgress,       &Command::orbitInProgress,         &Command::annoScaleChanging,
        &Command::ucsInProgress,         &Command::ucsKeywordPicked,        &Command::unitsScalingInProgress};
    for (const auto flag : kFlags)
        clear(flag);
    // Dropped only after the loop, since clear() reads this copy. commandDepth is left to the
    // caller.
    if (!m_flagsAtStart.empty())
        m_flagsAtStart.pop_back();
}

void ZelDocumentDataZelCore::forgetCommands(int32_t depth) {
    commandDepth = depth;
    // Unwinds from the innermost command outwards. With three copies and a depth of 1, two rounds
    // run and leave the flags that the outermost command had when the second one started. With a
    // depth of 0, the last round clears every flag.
    while (m_flagsAtStart.size() > static_cast<size_t>(depth))
        clearCommandFlags();
}

bool ZelDocumentDataZelCore::isUndoing() const {
    // The input context doesn't exist until init() has run.
    return undoInProgress || (m_inputContext && m_inputContext->wasUndoPicked());
}

bool ZelDocumentDataZelCore::getRenderPoint(XoGePoint3d& point) const {
    // Adds the direction to the origin. Without a rendering, `point` keeps the caller's value.
    if (renderInProgress)
        point = XoGePoint3d() + savedViewDirection;
    return renderInProgress;
}

void ZelDocumentDataZelCore::getLastSelection(XoDbObjectIdArray& ids) const {
    // Keeps the caller's old ids from passing for a selection when there is no input context.
    ids.clear();
    if (m_inputContext)
        ids = m_inputContext->lastSelection();
}

// --- Objects that the drawing's recorder has listed ---

namespace {

// Returns null if the drawing has no data or its data has no recorder. The helpers below turn that
// into an empty list or no action, so their callers needn't check.
ZelPsdAutoAttachObjectsRecorder* recorderOf(const ZelDocumentDataZelCore& data) {
    const ZelDatabaseDataZelCore* drawing = ZelDatabaseDataZelCore::of(data.document()->database());
    return drawing ? drawing->autoAttachRecorder() : nullptr;
}

XoDbObjectIdArray recorded(const ZelDocumentDataZelCore& data, ZelRecorded kind) {
    const ZelPsdAutoAttachObjectsRecorder* recorder = recorderOf(data);
    return recorder ? recordedIds(*recorder, kind) : XoDbObjectIdArray();
}

void clearRecorded(const ZelDocumentDataZelCore& data, ZelRecorded kind) {
    if (ZelPsdAutoAttachObjectsRecorder* recorder = recorderOf(data))
        clearRecordedIds(*recorder, kind);
}

void suspend(const ZelDocumentDataZelCore& data, bool suspended) {
    if (ZelPsdAutoAttachObjectsRecorder* recorder = recorderOf(data))
        suspendRecorder(*recorder, suspended);
}

}  // namespace

XoDbObjectIdArray ZelDocumentDataZelCore::recordedEntities() const {
    return recorded(*this, ZelRecorded::Entities);
}
XoDbObjectIdArray ZelDocumentDataZelCore::recordedDefinitions() const {
    return recorded(*this, ZelRecorded::Definitions);
}
void ZelDocumentDataZelCore::clearRecordedEntities() {
    clearRecorded(*this, ZelRecorded::Entities);
}
void ZelDocumentDataZelCore::clearRecordedDefinitions() {
    clearRecorded(*this, ZelRecorded::Definitions);
}
void ZelDocumentDataZelCore::suspendAutoAttachRecording() {
    suspend(*this, true);
}
void ZelDocumentDataZelCore::resumeAutoAttachRecording() {
    suspend(*this, false);
}

// --- Monitors, edits and their dialogs ---

void ZelDocumentDataZelCore::ensureSpatialTreeMonitor() {
    // A monitor that exists is kept, so pointers from spatialTreeMonitor() stay valid across
    // repeated calls.
    if (!m_spatialTreeMonitor)
        m_spatialTreeMonitor = newSpatialTreeMonitor();
}

void ZelDocumentDataZelCore::installInPlaceEditSelectionReactor(XoApDocument* document) {
    if (!document)
        return;
    // Lets go of the old reactor before the new one is made; a plain assignment would have both
    // exist for a moment. A null document returns earlier and leaves the present reactor in place.
    m_inPlaceEditSelection.reset();
    m_inPlaceEditSelection = newInPlaceEditSelectionReactor(document);
    // The document is given a bare pointer here as well, and m_inPlaceEditSelection holds the
    // ownership.
    if (m_inPlaceEditSelection)
        addSSgetFilterInputContextReactor(document, m_inPlaceEditSelection.get());
}
void ZelDocumentDataZelCore::removeInPlaceEditSelectionReactor() {
    m_inPlaceEditSelection.reset();
}

static void show(const std::unique_ptr<CWnd>& dialog, bool isShown) {
    if (dialog)
        dialog->isShown = isShown;
}
void ZelDocumentDataZelCore::showInPlaceEditModelessDialog() {
    show(inPlaceEditDialog, true);
}
void ZelDocumentDataZelCore::hideInPlaceEditModelessDialog() {
    show(inPlaceEditDialog, false);
}
void ZelDocumentDataZelCore::showEditInViewModelessDialog() {
    show(editInViewDialog, true);
}
void ZelDocumentDataZelCore::hideEditInViewModelessDialog() {
    show(editInViewDialog, false);
}

// --- The menu item that switches layer key overrides ---

namespace {

void showOverrides(bool areOn) {
    zelSetOverridesMenuItem(areOn ? ZelOverridesMenuState::On : ZelOverridesMenuState::Off);
}

// Returns a null pointer if the drawing doesn't have the style.
ZelObjExPtr<ZelDbLayerKeyStyle> openLayerKeyStyle(XoDbDatabase* db, const ZelRmCString& name) {
    const ZelDict styles(ZelDbLayerKeyStyle::kDictionary, ZelDbLayerKeyStyle::desc(), db);
    return {styles.idOf(name.c_str()), XoDb::OpenMode::ForRead};
}

bool hasLayerKeyStyles(XoDbDatabase* db) {
    // Looks at the dictionary alone, so one that is present but empty also counts as having
    // styles.
    return !Zel::namedDictionaryId(ZelDbLayerKeyStyle::kDictionary, db).isErased();
}

// A drawing without layer key styles gets them from the file named in its setup, so the menu shows that file's state.
void showOverridesOfSource(const ZelDwgSetupValues& setup) {
    const std::wstring path = xoapFindFile(setup.layerKeyFile);
    if (path.empty())
        return;
    // The file is read into a temporary drawing that goes away on return. The style is opened in
    // the narrower scope of the `if` below, so it is closed before its drawing is destroyed.
    XoDbDatabase source({.defaultContents = false, .withoutDocument = true});
    if (source.readDwgFile(path.c_str()) != Volo::ErrorStatus::Ok)
        return;
    // The style's name comes from the open drawing's setup, not from the file. If the file lacks
    // that style, the menu item keeps the state that the caller set.
    if (const auto style = openLayerKeyStyle(&source, setup.layerKeyStyle))
        showOverrides(style->overridesOn());
}

}  // namespace

void ZelDocumentDataZelCore::updateLayerKeyOverridesMenu() {
    XoDbDatabase* const db = document()->database();
    if (!db)
        return;
    if (hasLayerKeyStyles(db)) {
        const auto style = openLayerKeyStyle(db, Zel::setupValues(db).layerKeyStyle);
        // A drawing that has styles, but not the one named in its setup, shows Off.
        showOverrides(style && style->overridesOn());
    } else if (!std::exchange(m_isLayerKeyMenuPrepared, true)) {
        // Reached once per document, because reading another file is slow compared with a menu
        // update; later calls leave the item alone until the drawing has styles of its own.
        // NotApplicable is set first, as the state that remains if the file can't be found or
        // read.
        zelSetOverridesMenuItem(ZelOverridesMenuState::NotApplicable);
        showOverridesOfSource(Zel::setupValues(db));
    }
}

void ZelDocumentDataZelCore::refreshLayerKeyOverridesMenu() {
    const XoDbDatabase* db = document()->database();
    // Without a drawing the call goes through and returns at once, so the check for barred
    // commands never gets a null pointer.
    if (!db || !zelBaseProductCommandsBarred(db))
        updateLayerKeyOverridesMenu();
}

// --- For the core services ---

std::shared_ptr<ZelDocumentDataMgr> newDocumentDataManager(const wchar_t* appName) {
    // Registration also creates packets for the documents that are already open and have a
    // drawing.
    const Volo::ErrorStatus status =
        ZelDocumentDataMgrDictionary::registerManager(appName, ZelDocumentDataZelCore::desc());
    if (status != Volo::ErrorStatus::Ok) {
        zelBaseReportStatus(status);
        return nullptr;
    }
    // The dictionary owns the manager, so the deleter unregisters it by name instead of deleting
    // the pointer. That destroys the packets too. The deleter holds its own string because it can
    // run long after `appName` is gone.
    return {ZelDocumentDataMgrDictionary::find(appName), [name = ZelRmCString(appName)](ZelDocumentDataMgr*) {
                ZelDocumentDataMgrDictionary::unregisterManager(name.c_str());
            }};
}

ZelDocumentData* findDocumentData(ZelDocumentDataMgr& manager, XoApDocument* document) {
    return manager.find(document);
}
void findAllDocumentData(ZelDocumentDataMgr& manager, XoArray<ZelDocumentData*>& found) {
    manager.getAll(found);
}
bool isRecordedEntity(ZelDocumentData& packet, XoDbObjectId id) {
    // The packet must be a ZelDocumentDataZelCore; the cast doesn't check it. Without a recorder
    // the answer is false.
    const ZelPsdAutoAttachObjectsRecorder* recorder = recorderOf(static_cast<ZelDocumentDataZelCore&>(packet));
    return recorder && recordedIds(*recorder, ZelRecorded::Entities).contains(id);
}
