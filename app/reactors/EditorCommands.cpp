// Commands and expressions: marks at their start, the work that waited for their end.
#include <algorithm>

#include "app/CoreServices.h"
#include "app/documents/CoreDatabaseData.h"
#include "app/documents/CoreDocumentData.h"
#include "app/documents/PathContainers.h"
#include "app/reactors/BaseEditorReactor.h"
#include "app/reactors/LongTransactionReactor.h"
#include "base/app/Messages.h"
#include "base/app/VariableNames.h"
#include "base/data/Access.h"
#include "base/data/ObjectPtr.h"
#include "base/display/DisplayManager.h"
#include "base/entity/DbEntity.h"
#include "base/relations/Updates.h"
#include "base/session/Session.h"
#include "host/ap/DocumentManager.h"
#include "host/ap/LongTransactionManager.h"
#include "host/db/Database.h"
#include "host/db/DrawingHeader.h"
#include "host/db/Opened.h"
#include "host/db/Styles.h"
#include "host/db/ViewRecords.h"
#include "host/db/entities/BlockReference.h"
#include "host/db/entities/Faces.h"
#include "host/ed/CommandRunner.h"
#include "host/ed/Editor.h"
#include "host/ed/InputContext.h"
#include "host/ed/Selection.h"
#include "host/rx/SystemRegistry.h"
#include "util/documents/DocLockWrite.h"
#include "util/documents/SysVarStack.h"
#include "util/view/Coordinates.h"

using Volo::ErrorStatus;

// Turns the editor's notices about commands, expressions and palette operations into marks, and
// does the work that has to wait for an end. commandWillStart leads to startOf, which drops old
// change lists and raises marks for the running command. commandEnded and commandCancelled both go
// through endOf, which brings anchors, then relations, then property sets up to date and clears
// the command marks near its end. What reads those marks must therefore run before endOf, and what
// needs the reduced command depth after it. The state lies in the data of document and drawing,
// and in members of the reactor.
XO_CLASS_BODY(ZelBaseEditorReactor, XoEditorReactor, nullptr)

namespace {

using Command = ZelRunningCommand;

// What a command raises. "Trims" stands for all that shorten or lengthen curves where others meet them.
struct MarkRow {
    std::wstring_view command;
    // A pointer to member, so one table serves any document: raiseMarks applies it to the
    // document's data, which works because that class derives from ZelRunningCommand.
    bool Command::*mark;
    // Null if the command raises a single mark, so it has to be tested before use. BREAK has both
    // and raises breakInProgress and geometryEditInProgress; OFFSET raises geometryEditInProgress
    // alone.
    bool Command::*further = nullptr;
};
constexpr MarkRow kMarks[] = {
    {L"EXPLODE", &Command::explodeInProgress},
    {L"GRIP_STRETCH", &Command::gripEditInProgress, &Command::gripStretchInProgress},
    {L"GRIP_MOVE", &Command::gripEditInProgress},
    {L"GRIP_MIRROR", &Command::gripEditInProgress},
    {L"GRIP_SCALE", &Command::gripEditInProgress},
    {L"GRIP_ROTATE", &Command::gripEditInProgress},
    {L"STRETCH", &Command::stretchInProgress},
    {L"OFFSET", &Command::geometryEditInProgress},
    {L"BREAK", &Command::breakInProgress, &Command::geometryEditInProgress},
    {L"TRIM", &Command::trimInProgress, &Command::geometryEditInProgress},
    {L"EXTEND", &Command::trimInProgress, &Command::geometryEditInProgress},
    {L"ZELFILLET", &Command::trimInProgress, &Command::geometryEditInProgress},
    {L"ZELCHAMFER", &Command::trimInProgress, &Command::geometryEditInProgress},
    {L"ZELWALLCLEANUPL", &Command::trimInProgress, &Command::geometryEditInProgress},
    {L"ZELWALLCLEANUPT", &Command::trimInProgress, &Command::geometryEditInProgress},
    {L"ZELWALLCLEANUPI", &Command::trimInProgress, &Command::geometryEditInProgress},
    {L"ZELWALLREVERSE", &Command::trimInProgress, &Command::geometryEditInProgress},
    {L"U", &Command::undoInProgress},
    {L"UNDO", &Command::undoInProgress},
    {L"REDO", &Command::undoInProgress, &Command::redoInProgress},
    {L"MREDO", &Command::undoInProgress, &Command::redoInProgress},
    {L"BEDIT", &Command::blockEditInProgress},
    {L"-BEDIT", &Command::blockEditInProgress},
    {L"BCLOSE", &Command::blockCloseInProgress},
    {L"PLACEVIEW", &Command::placeViewInProgress},
    {L"REFEDIT", &Command::refEditInProgress},
    {L"REFCLOSE", &Command::refEditInProgress},
    {L"3DORBIT", &Command::orbitInProgress},
    {L"AUDIT", &Command::auditInProgress},
    {L"ERASE", &Command::eraseInProgress},
    {L"DIMLINEAR", &Command::dimLinearInProgress},
    {L"UCS", &Command::ucsInProgress},
};

constexpr std::wstring_view kNavigationCommands[] = {L"3DORBIT", L"3DFORBIT", L"3DCORBIT", L"3DORBITTRANSPARENT",
                                                     L"3DZOOM",  L"NAVSWHEEL"};

// Commands that would change one of the compared drawings, or read them while they are mixed.
constexpr const wchar_t* kRefusedWhileComparing[] = {L"DWGCOMPARE",
                                                     L"DWGCOMPAREPALETTETOGGLE",
                                                     L"RENOVATION",
                                                     L"LIVESECTION",
                                                     L"LIVESECTIONENABLE",
                                                     L"LIVESECTIONDISABLE",
                                                     L"EXPORTTOMORVANE",
                                                     L"EXPORTTOMORVANE2013",
                                                     L"EXPORTTOMORVANE2013DXF",
                                                     L"EXPORTTOMORVANE2018",
                                                     L"EXPORTTOMORVANE2018DXF",
                                                     L"EXPORTTOMORVANE2000",
                                                     L"EXPORTTOMORVANE2000DXF",
                                                     L"EXPORTTOMORVANE2004",
                                                     L"EXPORTTOMORVANE2004DXF",
                                                     L"EXPORTTOMORVANE2007",
                                                     L"EXPORTTOMORVANE2007DXF",
                                                     L"EXPORTTOMORVANE2010",
                                                     L"EXPORTTOMORVANE2010DXF",
                                                     L"EXPORTTOMORVANER14",
                                                     L"EXPORTTOMORVANEDXF",
                                                     L"EXPORTTOMORVANER12DXF"};

// Expressions that hand the model to a renderer.
constexpr std::wstring_view kRenderExpressions[] = {L"(C:RENDER)", L"(C:3DSOUT)", L"(C:RMAT)",  L"(C:MATLIB)",
                                                    L"(C:LIGHT)",  L"(C:FOG)",    L"(C:SETUV)", L"(C:DRENDER)"};

// Compares whole names and minds the case, so "-BEDIT" has to be listed beside "BEDIT". Callers
// pass names in capitals.
template <class... Names>
bool isOneOf(std::wstring_view name, const Names&... names) {
    return ((name == names) || ...);
}

// Of the working drawing; null without one.
ZelDatabaseDataZelBase* workingData() {
    const XoDbDatabase* db = xodbWorkingDatabase();
    return db ? zelBaseDatabaseData(zelBaseSession(), db) : nullptr;
}
ZelUpdateController* workingUpdates() {
    XoDbDatabase* db = xodbWorkingDatabase();
    return db ? zelBaseDeferredUpdates(zelBaseSession(), db) : nullptr;
}

// Runs at the start of a command and again in finishUpdates, so that changes made between two
// commands don't count towards the next one.
void forgetChanges(ZelDatabaseDataZelBase& data) {
    data.modifiedInCommand.clear();
    data.appendedInCommand.clear();
    data.perCommandFlag = false;
}

// The text is taken as typed input, so it must bring its own line ends: each "\n" stands for
// Enter, and a missing one would leave the command waiting for more.
void sendToDocument(const wchar_t* text) {
    xoapDocManager()->executeString(xoapCurrentDocument(), text, false, false, false);
}

}  // namespace

// --- The reactor ---

// One for all documents: they have no data of their own.
namespace {

// Leaves the selection as it is. Both notices serve to call the hook again, whether a filter is
// added or removed.
class ZelAssocAnchorSelectionReactor : public XoEdSSGetFilter {
public:
    void addFilter(int, XoEdSelectionService&, const XoDbObjectIdArray&, const XoDbObjectIdArray&) override {
        zelBaseAnchorSelectionHook();
    }
    void removeFilter(int, XoEdSelectionService&, const XoDbObjectIdArray&, const XoDbObjectIdArray&) override {
        zelBaseAnchorSelectionHook();
    }
};
// Documents get the address of this object, so it has static storage and outlasts the functions
// that install it.
ZelAssocAnchorSelectionReactor anchorSelectionFilter;

}  // namespace

void installAnchorSelectionFilter(XoApDocument* document) {
    zelBaseAnchorSelectionHook();
    addSSgetFilterInputContextReactor(document, &anchorSelectionFilter);
}
// Called at the start and the end of commands, so a command that disturbed the filter or the hook
// doesn't leave the document without them.
void reinstallAnchorSelectionFilter(XoApDocument* document) {
    installAnchorSelectionFilter(document);
}

ZelBaseEditorReactor::ZelBaseEditorReactor() : m_constraintCommands(newConstraintCommandStackReactor()) {
    if (XoEditor* editor = xoedEditor())
        editor->addReactor(this);
    m_recoverCallBack.registerHook(&m_recoverHook);
    if (XoEdCommandStack* stack = xoedCommandStack()) {
        stack->addReactor(m_constraintCommands.get());
        stack->addReactor(&m_exportModes);
    }
}

ZelBaseEditorReactor::~ZelBaseEditorReactor() {
    m_constraintCommands.reset();
    detachConstraintCommandReactors();
    zelStopProgressiveUpdate();
}

std::shared_ptr<ZelBaseEditorReactor> newEditorReactor() {
    return std::make_shared<ZelBaseEditorReactor>();
}

double ZelBaseEditorReactor::currentViewHeight() const {
    // Begins with the remembered height, which remains the answer if the variable gives no value.
    double height = m_viewHeight;
    Zelu::getSysVar(Zel::Variable::kViewHeight, height);
    return height;
}

// --- A command starts ---

void ZelBaseEditorReactor::commandWillStart(const wchar_t* name) {
    XoApDocument* const document = xoapCurrentDocument();
    if (!document)
        return;
    ZelDocumentDataZelCore* const data = ZelDocumentDataZelCore::of(document);
    if (data) {
        // Commands inside an expression skip this. lispEnded refreshes the menu once for all of
        // them, while m_lispActive is still set.
        if (!m_lispActive)
            data->refreshLayerKeyOverridesMenu();
        data->commandStarts();
    }
    // The start is counted in the document's data even without a working database. The rest needs
    // one, because startOf hands it on without a further test.
    if (xodbWorkingDatabase())
        startOf(name, data);
}

// The table comes first, and zelBaseIsTrimCommand is asked just for names that it lacks. A listed
// command thus gets exactly the marks of its row: TRIM raises trimInProgress and
// geometryEditInProgress, while STRETCH raises stretchInProgress and nothing else.
static void raiseMarks(const wchar_t* name, ZelDocumentDataZelCore& data) {
    const auto row = std::ranges::find(kMarks, std::wstring_view(name), &MarkRow::command);
    if (row != std::end(kMarks)) {
        data.*row->mark = true;
        if (row->further)
            data.*row->further = true;
    } else if (zelBaseIsTrimCommand(xodbWorkingDatabase(), name)) {
        data.trimInProgress = data.geometryEditInProgress = true;
    }
}

static void savePlotDirection(ZelDocumentDataZelCore& data) {
    // In paper space neither the mark nor the direction is set, so savedViewDirection keeps what
    // it had and counts only together with plotInProgress or renderInProgress.
    if (Zelu::isPaperSpaceActive(xodbWorkingDatabase()))
        return;  // the sheet is looked at from above
    data.plotInProgress = true;
    data.savedViewDirection = Zelu::viewDirection();
}

// Without a graphics view the answer is 1, which commandEnded counts among the wireframes.
static int currentStyleKind() {
    const XoGsView* view = zelCurrentGraphicsView();
    return view ? zelBaseVisualStyleKind(view) : 1;
}

static void startComparing() {
    // The list holds pointers to string literals, which stay valid as long as the program runs.
    // COMPARECLOSE is not on the list itself, so the comparison can still be closed.
    if (XoEdCommandStack* stack = xoedCommandStack())
        stack->setRefused({std::begin(kRefusedWhileComparing), std::end(kRefusedWhileComparing)}, L"COMPARECLOSE");
    if (ZelCompareSession* compare = zelBaseCompareSession(zelBaseSession()))
        compare->isRunning = true;
}

// Lowers just the running mark; the list of refused commands is not touched here.
static void stopComparing() {
    if (ZelCompareSession* compare = zelBaseCompareSession(zelBaseSession()))
        compare->isRunning = false;
}

// Expects a working database and a name that isn't null. The data of the document, the data of the
// drawing and the update controller may each be missing, so every branch tests the ones it uses.
void ZelBaseEditorReactor::startOf(const wchar_t* name, ZelDocumentDataZelCore* data) {
    const std::wstring_view command = name;
    XoDbDatabase* const db = xodbWorkingDatabase();
    ZelDatabaseDataZelBase* const baseData = workingData();
    ZelUpdateController* const updates = workingUpdates();
    // Must come before the branches below, so that the lists hold nothing but what this command
    // changes.
    if (baseData)
        forgetChanges(*baseData);
    if (data)
        raiseMarks(name, *data);

    if (command == L"ZOOM") {
        // endOf compares the height after the zoom with this one.
        m_viewHeight = currentViewHeight();
    } else if (data && isOneOf(command, L"BEDIT", L"-BEDIT")) {
        data->suspendAutoAttachRecording();
    } else if (data && isOneOf(command, L"REFEDIT", L"REFCLOSE")) {
        // The counterpart is endChange in endWideChange, which finishUpdates calls for the same
        // two commands and for AUDIT. A command added here has to be added there too, or the
        // change would stay open.
        if (updates)
            updates->beginRefEdit();
        zelBaseRefEditMark(zelBaseSession(), true);
    } else if (command == L"QSELECT") {
        zelBaseQuickSelectMark(true);
    } else if (command == L"3DORBIT") {
        // Kept until commandEnded, which regenerates if the orbit went from a wireframe to another
        // kind of style or back.
        m_orbitStyleKind = currentStyleKind();
    } else if (data && baseData && command == L"AUDIT") {
        zelBaseAuditStarted(baseData);
        if (updates)
            updates->beginChange();
    } else if (data && command == L"PLOT") {
        savePlotDirection(*data);
    } else if (command == L"COMPARE") {
        startComparing();
    }

    // Paired with commandEnded and finished in endOf, which run for cancelled and failed commands
    // as well.
    if (baseData)
        baseData->commandWatch.commandStarts();
    // The call needs a place for the kind, but just its yes or no is used here.
    // zelBaseInPlaceEditActive is asked first and spares the second call when no such edit is
    // active.
    int32_t kind = 0;
    if (data && zelBaseInPlaceEditActive(db) && zelBaseInPlaceEditClaimsCommand(db, name, kind))
        data->inPlaceEditCommand = true;
    if (std::ranges::find(kNavigationCommands, command) != std::end(kNavigationCommands))
        startNavigation();
    reinstallAnchorSelectionFilter(xoapCurrentDocument());
}

// A wireframe is drawn coarsely while the user moves through the model.
void ZelBaseEditorReactor::startNavigation() {
    const XoDbOpened<XoDbObject> viewport(xodbCurrentViewId(xodbWorkingDatabase()));
    const XoDbViewData* view = viewport ? xodbViewData(viewport.get()) : nullptr;
    const XoDbOpened<XoDbVisualStyle> style(view ? view->visualStyle : XoDbObjectId());
    // Leaves only if a style could be opened and is something other than a 2D wireframe. Without a
    // viewport or a style, the navigation display is switched on as for a wireframe.
    if (style && style->type() != XoGiVisualStyle::k2dWireframe)
        return;
    zelBaseSetNavigationDisplay(zelBaseDisplayManager(zelBaseSession(), xodbWorkingDatabase()), true);
    // Tells viewChanged that there is something to switch off.
    m_isNavigating = true;
}

void ZelBaseEditorReactor::viewChanged() {
    // The flag is taken down before the database is tested, so the display is switched back once
    // per navigation, and later view changes cost nothing.
    if (std::exchange(m_isNavigating, false) && xodbWorkingDatabase())
        zelBaseSetNavigationDisplay(zelBaseDisplayManager(zelBaseSession(), xodbWorkingDatabase()), false);
}

// --- Work that waited for the end ---

namespace {

// The applications have to know when undo, or the end of a reference edit, goes through a comparison.
void tellCompareUndo(XoDbDatabase* db, std::wstring_view command) {
    // The numbers reach the applications as they are: 1 for undo and redo in a compared drawing, 2
    // for a reference that may not be closed. The two cases exclude each other, because REFCLOSE
    // is not among the undo commands. With 0 nobody is told.
    enum { kNothing, kUndo, kReferenceStays } mode = kNothing;
    const ZelCompareSession* compare = zelBaseCompareSession(zelBaseSession());
    if (compare && compare->activeFor(db) && isOneOf(command, L"U", L"UNDO", L"REDO", L"MREDO"))
        mode = kUndo;
    if (compare && command == L"REFCLOSE" && !compare->mayCloseReference())
        mode = kReferenceStays;
    if (mode == kNothing)
        return;
    XoArray<ZelAppVrk*> applications;
    zelBaseLoadedApplications(applications);
    for (ZelAppVrk* application : applications)
        application->compareUndo(db, mode);
}

// An object that can't be opened is reported and passed over, and the others are still erased.
void eraseExploded(const XoDbObjectIdArray& ids) {
    for (XoDbObjectId id : ids) {
        const XoDbOpened<XoDbObject> object(id, XoDb::OpenMode::ForWrite);
        zelBaseReportStatus(object ? object->erase() : object.status());
    }
}

// Undo may have taken back what belongs to a running edit.
void resumeEdits(XoDbDatabase* db, ZelDocumentDataZelCore& data) {
    beginInplaceEdit(db, data);
    if (!zelBaseEditInViewActive(db))
        return;
    attachEditInViewMessage(db);
    data.showEditInViewModelessDialog();
}

// Setting the variable to another value and back has the host read its selection anew.
void refreshPickfirst(XoDbDatabase* db) {
    int value = 0;
    // Without the present value there would be nothing to put back, so the variable is then left
    // alone. A value of 1 goes to 0 and back to 1, a value of 2 to 0 and back to 2, and 0 to 1 and
    // back to 0.
    if (Zelu::getSysVar(L"PICKFIRST", value, db) != ErrorStatus::Ok)
        return;
    Zelu::setSysVar(L"PICKFIRST", value ? 0 : 1, db);
    Zelu::setSysVar(L"PICKFIRST", value, db);
}

void erasePrintSolids(ZelDocumentDataZelCore& data) {
    // Taking the flag down first makes a second call harmless. The loop runs over a copy of the
    // list, so it doesn't matter if the list changes while solids are erased.
    if (!std::exchange(data.printObjectsPending, false))
        return;
    for (XoDbObjectId id : XoDbObjectIdArray(data.printObjectIds))
        if (const XoDbOpened<XoDb3dSolid> solid(id, XoDb::OpenMode::ForWrite); solid)
            solid->erase();
}

// Situations in which references were opened end with the command in which they began.
void endReferenceContexts(bool isOutermost) {
    // The caller has made sure that there is a context manager, and passes the depth as it is
    // after endOf. Inside another command just the first step is done: a reference edit without an
    // operation is finished. At the outermost level a remaining reference edit is ended, and then
    // whatever is left is reset unless its kind is kKept.
    enum { kKept = 1, kReferenceEdit = 8 };
    constexpr int kNoOperation = 7;
    ZelReferenceContextManager& contexts = *zelBaseReferenceContextManager(zelBaseSession());
    // Asked anew at each step, since finishing or ending a context can change which one is
    // current. Without a context the kind is 0, which matches none of the cases.
    const auto kind = [&] { return contexts.currentContext() ? contexts.currentContext()->contextKind() : 0; };
    const ZelDatabaseDataZelBase* data = workingData();
    if (kind() == kReferenceEdit && data && data->xrefOperation == kNoOperation)
        contexts.currentContext()->finish();
    if (!isOutermost)
        return;
    if (kind() == kReferenceEdit)
        contexts.endContext(true);
    if (contexts.currentContext() && kind() != kKept)
        contexts.resetContexts();
}

// An INSERT that made a block without units gives it the drawing's.
void setInsertedUnits() {
    XoDbDatabase* const db = xodbWorkingDatabase();
    ZelDatabaseDataZelBase* data = workingData();
    XoDbObjectId id;
    // The flag goes down as part of the condition, even if the block isn't found, so that a later
    // INSERT doesn't pick up an old request.
    if (!data || !std::exchange(data->insertUnitsPending, false) ||
        Zel::findRecord(XoDbBlockTableRecord::desc(), data->insertUnitsBlock.c_str(), db, id) != ErrorStatus::Ok)
        return;
    if (const XoDbOpened<XoDbBlockTableRecord> block(id, XoDb::OpenMode::ForWrite); block)
        block->setInsertionUnits(db->header().integer(XoDbSetting::InsertionUnits));
}

void applyPendingXrefDisplayConfigurations() {
    ZelDatabaseDataZelCore* data = ZelDatabaseDataZelCore::of(xodbWorkingDatabase());
    if (!data)
        return;
    // The list is taken out before the loop. Each entry is tried once, and entries added meanwhile
    // go to a new list instead of disturbing the loop. One whose configuration is invalid or whose
    // reference can't be opened is dropped.
    for (const auto& [reference, configuration] : std::exchange(data->pendingXrefDisplayConfigurations, {})) {
        const ZelDisplayManager* display =
            configuration.isValid() ? zelBaseDisplayManager(zelBaseSession(), configuration.database()) : nullptr;
        const XoDbOpened<XoDbBlockReference> opened(reference, XoDb::OpenMode::ForWrite);
        if (opened && display)  // a reference that undo took back isn't there any more
            ZelDisplayManager::setXrefConfiguration(*opened, display->configurations().nameOf(configuration));
    }
}

constexpr const wchar_t* kUpdateRelations = L"OBJRELUPDATEALL\n";

// Objects that came over from the other drawing: schedules and blocks with several views show them too.
void updateAfterImport() {
    sendToDocument(kUpdateRelations);
    const XoRxDictionary* services = xorxServiceDictionary();
    // The remaining commands are sent just where this service is registered.
    if (!services || !services->at(L"VivAvuVeve80"))
        return;
    // Read before the texts are sent, since the first of them sets the variable to 1. If it was 1
    // already, the closing text is left out and it stays 1; if it was 0 or couldn't be read, it
    // ends at 0.
    int isMuted = 0;
    Zelu::getSysVar(L"NOMUTT", isMuted);
    for (const wchar_t* text : {L"NOMUTT\n1\n", L"SCHEDULEUPDATENOW\nALL\n\n", L"MVBLOCK\nUPDATE\nALL\n\n\n"})
        sendToDocument(text);
    if (isMuted != 1)
        sendToDocument(L"NOMUTT\n0\n");
}

void finishComparing(std::wstring_view command) {
    if (isOneOf(command, L"COMPARE", L"-COMPARE")) {
        // After COMPARE the update is a choice and is left out if the variable can't be read. The
        // other branches send it in any case, and COMPARECLOSE lowers the running mark first.
        int isWanted = 0;
        if (Zelu::getSysVar(L"ZELPOSTCOMPAREUPDATE", isWanted) == ErrorStatus::Ok && isWanted)
            sendToDocument(kUpdateRelations);
    } else if (isOneOf(command, L"COMPARECLOSE", L"-COMPARECLOSE")) {
        stopComparing();
        sendToDocument(kUpdateRelations);
    } else if (isOneOf(command, L"XCOMPARE", L"-XCOMPARE", L"XCOMPARECLOSE", L"-XCOMPARECLOSE")) {
        sendToDocument(kUpdateRelations);
    } else if (command == L"COMPAREIMPORT") {
        updateAfterImport();
    }
}

}  // namespace

// --- A command has ended ---

void ZelBaseEditorReactor::commandEnded(const wchar_t* name) {
    // Works in two halves around endOf. Before it, the marks and lists of the command still stand;
    // after it, the command depth no longer counts this command.
    const std::wstring_view command = name;
    XoApDocument* const document = xoapCurrentDocument();
    XoDbDatabase* const db = document ? document->database() : nullptr;
    if (!db)
        return;
    if (ZelDocumentDataZelCore* data = ZelDocumentDataZelCore::of(document)) {
        // Lowered before the exploded objects are erased, so that the erasing doesn't run under
        // the mark of the explosion.
        data->clear(&Command::explodeInProgress);
        tellCompareUndo(db, command);
        // Has to precede endOf, which clears this list at the outermost level.
        if (command == L"EXPLODE" && !data->explodedObjectIds.isEmpty())
            eraseExploded(data->explodedObjectIds);
        if (data->pickfirstRefreshPending)
            refreshPickfirst(db);
        // Asked here because endOf goes on to clear the command marks.
        if (data->undoInProgress || data->redoInProgress)
            resumeEdits(db, *data);
    }
    // Kinds 1 to 3 count as wireframes. An orbit from kind 2 to kind 5 regenerates, since true
    // differs from false; one from 1 to 3 doesn't.
    const auto isWireframe = [](int kind) { return kind >= 1 && kind <= 3; };
    if (ZelUpdateController* updates = workingUpdates();
        updates && command == L"3DORBIT" && isWireframe(currentStyleKind()) != isWireframe(m_orbitStyleKind))
        updates->regenerate();

    endOf(name);

    ZelDocumentDataZelCore* data = ZelDocumentDataZelCore::of(document);
    if (!data || !zelBaseReferenceContextManager(zelBaseSession()))
        return;
    // Counts on endOf having lowered the depth: a command started from the editor is at 0 here,
    // one run inside it at 1 or more.
    const bool isOutermost = data->commandDepth == 0;
    endReferenceContexts(isOutermost);
    // A REFEDIT that succeeded leaves a long transaction open, and the containers then wait for
    // the REFCLOSE. They are merged once no transaction is current.
    if (isOutermost && isOneOf(command, L"REFEDIT", L"REFCLOSE") &&
        xoapLongTransactionManagerPtr()->current(db).isNull())
        mergeContainers(db);
    if (isOneOf(command, L"INSERT", L"-INSERT"))
        setInsertedUnits();
    else if (isOneOf(command, L"XATTACH", L"-XATTACH"))
        applyPendingXrefDisplayConfigurations();
    else if (command == L"3DPRINT")
        erasePrintSolids(*data);
    else
        finishComparing(command);
}

// Shares endOf with a command that succeeded, so marks and depth are put right in the same way.
// Contexts are reset at the outermost level whatever their kind, and work such as setting inserted
// units is not done.
void ZelBaseEditorReactor::commandCancelled(const wchar_t* name) {
    endOf(name);
    ZelDocumentDataZelCore* data = ZelDocumentDataZelCore::current();
    ZelReferenceContextManager* contexts = zelBaseReferenceContextManager(zelBaseSession());
    if (data && contexts && data->commandDepth == 0)
        contexts->resetContexts();
    // startComparing has set the mark already. After a COMPARE that succeeded it stays until
    // COMPARECLOSE.
    if (std::wstring_view(name) == L"COMPARE")
        stopComparing();
    if (data && std::wstring_view(name) == L"3DPRINT")
        erasePrintSolids(*data);
}

void ZelBaseEditorReactor::commandFailed(const wchar_t* name) {
    commandCancelled(name);
}

// --- What every end has in common ---

namespace {

// The recorder notes what commands do, not what is attached here.
void attachPropertySets(ZelDocumentDataZelCore& data) {
    // Recording rests until the lists are cleared, so entries caused by the attaching itself can't
    // come back as work for the next pass. The force flag holds for one pass.
    data.suspendAutoAttachRecording();
    autoAttachPropertySets(data.document(), data.recordedEntities(), data.recordedDefinitions(),
                           std::exchange(data.forceAutoAttach, false));
    data.clearRecordedEntities();
    data.clearRecordedDefinitions();
    data.resumeAutoAttachRecording();
}

void endWideChange(ZelDatabaseDataZelBase& data, ZelUpdateController* updates, const wchar_t* command) {
    if (updates)
        updates->endChange(command);
    zelBaseRefEditMark(zelBaseSession(), false);
    // The list is taken out first, so that ids added while entities refresh are kept for later and
    // don't disturb the loop.
    for (XoDbObjectId id : std::exchange(data.afterEditIds, {}))
        if (const XoDbOpened<ZelDbEntity> entity(id, XoDb::OpenMode::ForWrite); entity)
            entity->refresh(true);
}

// What follows the changed objects follows now.
void finishUpdates(const wchar_t* command) {
    ZelDatabaseDataZelBase* const data = workingData();
    ZelUpdateController* const updates = workingUpdates();
    // The wide change is closed before commandFinished, and the change lists are forgotten after
    // it, so they are still there while the updates run.
    if (data && isOneOf(std::wstring_view(command), L"AUDIT", L"REFCLOSE", L"REFEDIT"))
        endWideChange(*data, updates, command);
    if (updates) {
        updates->commandFinished();
        updates->clearRunning();
    }
    if (data)
        forgetChanges(*data);
    std::wstring running;
    // The controller is told that the editor is idle just when the host answers with an empty
    // command name. At the end of a nested command the outer one is still running.
    if (updates && xoedGetCommandForDocument(xoapCurrentDocument(), running) == 0 && running.empty())
        updates->editorIdle();
}

}  // namespace

// The common end for success, cancelling and failure. It does nothing without a document and
// database, so callers that go on afterwards test their data themselves.
void ZelBaseEditorReactor::endOf(const wchar_t* name) {
    const std::wstring_view command = name;
    XoApDocument* const document = xoapCurrentDocument();
    XoDbDatabase* const db = document ? document->database() : nullptr;
    if (!db)
        return;
    ZelDocumentDataZelCore* const data = ZelDocumentDataZelCore::of(document);
    const ZelDatabaseDataZelCore* const drawing = ZelDatabaseDataZelCore::of(db);
    if (command == L"STRETCH")
        zelBaseStretchEnded(db);
    if (ZelCompareSession* compare = zelBaseCompareSession(zelBaseSession()))
        compare->commandFinished();
    if (data) {
        if (!m_lispActive)
            data->refreshLayerKeyOverridesMenu();
        data->clear(&Command::stretchInProgress);
        // Kept from falling below 0, for an end whose start wasn't counted. Otherwise the next
        // command would end at -1 or so, and the tests for 0 would miss it.
        data->commandDepth = std::max(0, data->commandDepth - 1);
    }
    // Anchored objects first: they know their hosts as they were before the command.
    if (drawing && drawing->anchorReactor())
        flushAnchors(*drawing->anchorReactor());
    finishUpdates(name);
    // References survive this point just while they are being collected and the command isn't the
    // outermost one.
    if ((data && data->commandDepth == 0) || !m_isCollectingReferences)
        forgetReferences();
    m_drawingOpening = false;
    m_viewportInvalidater.apply();
    if (ZelBaseLongTransactionReactor* reactor = zelCoreServices()->longTransactionReactor())
        reactor->clearCheckOutMark();
    if (command == L"ZOOM") {
        const double height = currentViewHeight();
        // Differences within the tolerance are ignored, and the height from the start of the zoom
        // stays.
        if (std::abs(height - m_viewHeight) > XoGeContext::gTol.equalPoint)
            m_viewHeight = height;
    } else if (command == L"QSELECT") {
        zelBaseQuickSelectMark(false);
    }
    if (ZelDatabaseDataZelBase* baseData = workingData()) {
        baseData->commandWatch.commandEnded();
        baseData->commandWatch.finished();
    }
    if (data) {
        // Comes after the updates, so entities recorded during these get their property sets in
        // the same pass.
        attachPropertySets(*data);
        // A nested command leaves the list to the outer one. After a cancelled EXPLODE the list is
        // cleared here without anything being erased.
        if (data->commandDepth == 0)
            data->explodedObjectIds.clear();
        data->clearCommandMarks();
    }
    reinstallAnchorSelectionFilter(document);
}

// --- Expressions and palettes ---

void ZelBaseEditorReactor::lispWillStart(const wchar_t* firstLine) {
    m_lispActive = true;
    ZelDocumentDataZelCore* data = ZelDocumentDataZelCore::current();
    // The first line has to match entirely, parentheses included. For other expressions
    // m_lispActive is all that is set.
    if (!data || std::ranges::find(kRenderExpressions, std::wstring_view(firstLine)) == std::end(kRenderExpressions))
        return;
    data->refreshLayerKeyOverridesMenu();
    data->renderInProgress = true;
    data->savedViewDirection = Zelu::viewDirection();
}

void ZelBaseEditorReactor::lispEnded() {
    if (ZelDocumentDataZelCore* data = ZelDocumentDataZelCore::current()) {
        data->refreshLayerKeyOverridesMenu();
        // Lowered after every expression, whether or not it raised the mark.
        data->renderInProgress = false;
        attachPropertySets(*data);
    }
    m_lispActive = false;
}

static void restorePickfirst(ZelDocumentDataZelCore& data) {
    std::vector<XoEdSelected> members;
    // Objects erased since the selection was stored are passed over. If none is left, the
    // selection becomes empty.
    for (XoDbObjectId id : data.pickfirstIds)
        if (!id.isErased()) {
            members.emplace_back();
            members.back().entity = id;
        }
    XoEdSelectionSets::instance().setFirst(data.document(), members, members);
}

void ZelBaseEditorReactor::modelessOperationEnded(const wchar_t* context) {
    if (ZelCompareSession* compare = zelBaseCompareSession(zelBaseSession()))
        compare->commandFinished();
    XoApDocument* const document = xoapCurrentDocument();
    ZelDocumentDataZelCore* const data = ZelDocumentDataZelCore::of(document);
    // Property sets are attached here just when the document is quiescent; during a command, endOf
    // does it.
    if (document && document->isQuiescent()) {
        refreshDisplayTabHighlight(document, context);
        ZelDocLockWrite access(document);  // tells when it fails; the next pass then finds what was recorded
        if (data && access.lock(true) == ErrorStatus::Ok)
            attachPropertySets(*data);
    }
    // The context is compared first, so other operations leave the flag raised for the property
    // change that it belongs to. This doesn't depend on the lock above.
    if (data && xoEqualNoCase(context, L"OPM_CHGPROP") &&
        std::exchange(data->restorePickfirstAfterPropertyChange, false))
        restorePickfirst(*data);
}
