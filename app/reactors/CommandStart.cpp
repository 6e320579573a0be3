// What the editor reactor does when a command starts.
#include <algorithm>

#include "app/documents/CoreDatabaseData.h"
#include "app/documents/CoreDocumentData.h"
#include "app/reactors/BaseEditorReactor.h"
#include "app/reactors/CommandSteps.h"
#include "app/subsystems/Blocks.h"
#include "base/display/DisplayManager.h"
#include "base/relations/Updates.h"
#include "base/session/ActiveEdits.h"
#include "base/session/CommandMarks.h"
#include "base/session/DrawingEvents.h"
#include "base/session/Session.h"
#include "host/ap/DocumentManager.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/db/tables/Styles.h"
#include "host/db/tables/ViewRecords.h"
#include "host/ed/Editor.h"
#include "util/view/Coordinates.h"

using namespace ZelCommandSteps;

namespace {

using Command = ZelRunningCommand;

// The flags that each command sets. trimInProgress covers all commands that shorten or extend curves to meet others.
struct FlagRow {
    // The flags are pointers to members, so that one lookup can set them on the document's data.
    // secondFlag is null for commands that set just one.
    std::wstring_view command;
    bool Command::*flag;
    bool Command::*secondFlag = nullptr;
};
// REDO and MREDO also set undoInProgress, so a test of that flag alone covers both directions. In
// the same way geometryEditInProgress covers OFFSET, BREAK and the commands that trim. Names must
// match exactly, so variants such as -BEDIT need their own row.
constexpr FlagRow kCommandFlags[] = {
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

}  // namespace

// Forgets anchored objects that were moved before this command, by code or because they followed others. Otherwise they
// would not follow their hosts at its end.
static void forgetMovedAnchors(XoApDocument& document) {
    const ZelDatabaseDataZelCore* const drawing = ZelDatabaseDataZelCore::of(document.database());
    if (drawing && drawing->anchorReactor())
        forgetAnchors(*drawing->anchorReactor());
}

// Counts the command in the document's data, then prepares the working drawing for it. The count
// is kept even if there is no working drawing, and finishCommand lowers it again.
void ZelBaseEditorReactor::commandWillStart(const wchar_t* name) {
    XoApDocument* const document = xoapCurrentDocument();
    if (!document)
        return;
    ZelDocumentDataZelCore* const data = ZelDocumentDataZelCore::of(document);
    if (data) {
        if (!m_lispActive)
            data->refreshLayerKeyOverridesMenu();
        // Only a command that the user starts on its own forgets the moves. Inside an expression
        // or another command they are still waiting for the end of that outer operation. The depth
        // is tested before commandStarts enters this command.
        if (!m_lispActive && data->commandDepth == 0)
            forgetMovedAnchors(*document);
        data->commandStarts();
    }
    if (xodbWorkingDatabase())
        prepareCommand(name, data);
}

// Only sets flags; finishCommand clears them. TRIM is found in the table and sets its two flags.
// For a name that isn't there, the base library is asked, and a trimming command gets the same
// two.
static void setCommandFlags(const wchar_t* name, ZelDocumentDataZelCore& data) {
    const auto row = std::ranges::find(kCommandFlags, std::wstring_view(name), &FlagRow::command);
    if (row != std::end(kCommandFlags)) {
        data.*row->flag = true;
        if (row->secondFlag)
            data.*row->secondFlag = true;
    } else if (zelBaseIsTrimCommand(xodbWorkingDatabase(), name)) {
        data.trimInProgress = data.geometryEditInProgress = true;
    }
}

static void savePlotDirection(ZelDocumentDataZelCore& data) {
    if (Zelu::isPaperSpaceActive(xodbWorkingDatabase()))
        return;  // a sheet is always viewed from above
    // The flag and the direction are set together, so in paper space neither of them changes.
    data.plotInProgress = true;
    data.savedViewDirection = Zelu::viewDirection();
}

void ZelBaseEditorReactor::prepareCommand(const wchar_t* name, ZelDocumentDataZelCore* data) {
    const std::wstring_view command = name;
    XoDbDatabase* const db = xodbWorkingDatabase();
    ZelDatabaseDataZelBase* const baseData = workingData();
    ZelUpdateController* const updates = workingUpdates();
    // Must come before the command makes its first change, or that change would be lost from the
    // lists.
    if (baseData)
        forgetChanges(*baseData);
    if (data)
        setCommandFlags(name, *data);

    if (command == L"ZOOM") {
        // The starting height, with which finishCommand compares the height after the zoom.
        m_viewHeight = currentViewHeight();
    } else if (data && isOneOf(command, L"BEDIT", L"-BEDIT")) {
        // The recorder stays suspended for the whole command. attachPropertySets resumes it when
        // finishCommand runs.
        data->suspendAutoAttachRecording();
    } else if (data && isOneOf(command, L"REFEDIT", L"REFCLOSE")) {
        if (updates)
            updates->beginRefEdit();
        // Set even without an update controller. endWideChange takes the mark back when either
        // command ends.
        zelBaseRefEditMark(zelBaseSession(), true);
    } else if (command == L"QSELECT") {
        zelBaseQuickSelectMark(true);
    } else if (command == L"3DORBIT") {
        // Kept because the user can change the visual style during the orbit; commandEnded
        // compares the two kinds.
        m_orbitStyleKind = currentStyleKind();
    } else if (data && baseData && command == L"AUDIT") {
        zelBaseAuditStarted(baseData);
        // endWideChange ends this change once AUDIT has finished, failed or been cancelled.
        if (updates)
            updates->beginChange();
    } else if (data && command == L"PLOT") {
        savePlotDirection(*data);
    } else if (command == L"XATTACH") {
        // References can also be appended by other commands, whose entries nobody has applied.
        // Emptying the map keeps them from being applied at the end of this XATTACH.
        if (ZelDatabaseDataZelCore* const drawing = ZelDatabaseDataZelCore::of(db))
            drawing->pendingXrefDisplayConfigurations.clear();
    } else if (command == L"COMPARE") {
        startComparing();
    }

    if (baseData)
        baseData->commandWatch.commandStarts();
    int32_t kind = 0;
    // The base library is asked about the command only while an in-place edit is active in the
    // drawing.
    if (data && zelBaseInPlaceEditActive(db) && zelBaseInPlaceEditClaimsCommand(db, name, kind))
        data->inPlaceEditCommand = true;
    // A test of its own and not a branch of the chain above, because 3DORBIT needs both: its style
    // kind is stored there and the coarse display starts here.
    if (std::ranges::find(kNavigationCommands, command) != std::end(kNavigationCommands))
        startNavigation();
    reinstallAnchorSelectionFilter(xoapCurrentDocument());
}

// While the user navigates in 3D, a wireframe is drawn in less detail.
void ZelBaseEditorReactor::startNavigation() {
    const XoDbOpened<XoDbObject> viewport(xodbCurrentViewId(xodbWorkingDatabase()));
    const XoDbViewData* view = viewport ? xodbViewData(viewport.get()) : nullptr;
    const XoDbOpened<XoDbVisualStyle> style(view ? view->visualStyleId : XoDbObjectId());
    // Only a style that could be read and isn't 2D wireframe prevents the coarse display. If the
    // viewport, its view data or the style can't be opened, the view is treated as a wireframe.
    if (style && style->type() != XoGiVisualStyle::k2dWireframe)
        return;
    zelBaseSetNavigationDisplay(zelBaseDisplayManager(zelBaseSession(), xodbWorkingDatabase()), true);
    // Lets viewChanged know that there is a coarse display to switch off.
    m_isNavigating = true;
}

void ZelBaseEditorReactor::viewChanged() {
    // The first change of the view after navigation started restores the full display; later ones
    // find the flag cleared and do nothing. The exchange comes first, so the flag is also cleared
    // when there is no working drawing.
    if (std::exchange(m_isNavigating, false) && xodbWorkingDatabase())
        zelBaseSetNavigationDisplay(zelBaseDisplayManager(zelBaseSession(), xodbWorkingDatabase()), false);
}
