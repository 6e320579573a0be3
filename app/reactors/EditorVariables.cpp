// Updates caches and settings when a variable, the pickfirst set or the layout changes.
#include "app/DebugSwitches.h"
#include "app/documents/CoreDatabaseData.h"
#include "app/documents/CoreDocumentData.h"
#include "app/reactors/BaseEditorReactor.h"
#include "app/reactors/QuietTimes.h"
#include "app/subsystems/Profiles.h"
#include "app/subsystems/Schedule.h"
#include "base/app/VariableNames.h"
#include "base/grip/GripManager.h"
#include "base/session/ActiveEdits.h"
#include "base/session/CommandMarks.h"
#include "base/session/Session.h"
#include "base/session/ViewState.h"
#include "host/ap/DocumentManager.h"
#include "host/db/Database.h"
#include "host/ed/Ucs.h"
#include "host/ed/Variables.h"
#include "system/objects/FlagScope.h"
#include "util/archive/DatabaseCache.h"
#include "util/commands/Commands.h"
#include "util/documents/SysVarStack.h"
#include "util/selection/Pickfirst.h"

using Volo::ErrorStatus;

// The value is empty until compareToleranceChanged has run once, which lets a caller tell "not
// read yet" from a real tolerance. Callers get a reference to the one shared value, so writing to
// it changes it for everyone.
std::optional<double>& zelCompareTolerance() {
    static std::optional<double> tolerance;
    return tolerance;
}

// --- Variables ---

namespace {

XoRxVariablesDictionary& runtimeVariables() {
    return *XoRxVariablesDictionary::theDictionary();
}

// Does nothing if no document is current or it has no database.
void notifySettingChanged(const wchar_t* setting) {
    const XoApDocument* document = xoapCurrentDocument();
    if (document && document->database())
        zelBaseNotifyDbVariable(document->database(), setting, 0, true);
}

void compareToleranceChanged(ZelDocumentDataZelCore*) {
    constexpr double kDefaultTolerance = 0.1;
    // The tolerance is shared by the whole process, so the current document is not used. 0.1 is
    // the fallback handed to getReal.
    zelCompareTolerance() = runtimeVariables().getReal(L"ZELVCOMPARETOLERANCE", kDefaultTolerance);
}

void autoAttachChanged(ZelDocumentDataZelCore* data) {
    if (!data)
        return;
    int value = 0;
    Zelu::getSysVar(L"ZELPSDAUTOATTACH", value);
    // During an undo the flag is false whatever the variable says: a value of 1 gives true in
    // normal work and false while undoing.
    data->forceAutoAttach = value != 0 && !zelIsCurrentDocumentUndoing();
    const ZelDatabaseDataZelCore* drawing = ZelDatabaseDataZelCore::of(data->document()->database());
    // The recorder belongs to the drawing and not to the document, and reads the variable for
    // itself.
    if (drawing && drawing->autoAttachRecorder())
        readAutoAttachVariable(*drawing->autoAttachRecorder());
}

void visibilityChanged(ZelDocumentDataZelCore* data) {
    if (data)
        data->psdVisibility = runtimeVariables().getInt16(L"ZELPSDVISIBILITY");
}

void viewportChanged(ZelDocumentDataZelCore*) {
    notifySettingChanged(L"ZELDISPLAY|CONFIGSETONOBJ");
}

void dynamicInputChanged(ZelDocumentDataZelCore*) {
    if (ZelDynamicInput* input = zelBaseDynamicInput(zelBaseSession()))
        input->refresh();
}

void gripColorsChanged(ZelDocumentDataZelCore*) {
    ZelGripManager& manager = ZelGripManager::instance();
    // Starts from the colors in use, because both are set together below. A variable that can't be
    // read then keeps its present color.
    int hover = manager.hoverColor(), hot = manager.hotColor();
    Zelu::getSysVar(L"GRIPHOVER", hover);
    Zelu::getSysVar(L"GRIPHOT", hot);
    manager.setColors(hover, hot);
}

// The dialog is only needed without the ribbon, which has the same buttons.
void ribbonChanged(ZelDocumentDataZelCore* data) {
    if (!data || !zelBaseInPlaceEditActive(data->document()->database()))
        return;
    // Starting from 0 means that the dialog is shown if the variable can't be read.
    int isRibbonOn = 0;
    Zelu::getSysVar(L"RIBBONSTATE", isRibbonOn);
    isRibbonOn > 0 ? data->hideInPlaceEditModelessDialog() : data->showInPlaceEditModelessDialog();
}

struct VariableRow {
    std::wstring_view name;
    // The argument is null when no document is current, so a handler that uses it must test it
    // first.
    void (*changed)(ZelDocumentDataZelCore* current);
};
// Names are compared exactly, including case. A variable found here never reaches the branches in
// sysVarChanged, so adding one of those names would switch its branch off.
constexpr VariableRow kVariables[] = {
    {L"ZELVCOMPARETOLERANCE", &compareToleranceChanged},
    {L"ZELPSDAUTOATTACH", &autoAttachChanged},
    {L"ZELPSDVISIBILITY", &visibilityChanged},
    {L"CVPORT", &viewportChanged},
    {L"DYNMODE", &dynamicInputChanged},
    {L"GRIPHOVER", &gripColorsChanged},
    {L"GRIPHOT", &gripColorsChanged},
    {L"RIBBONSTATE", &ribbonChanged},
};

}  // namespace

// Prepares what sysVarChanged needs afterwards. For the view direction the invalidater is armed
// here and applied there, and for INSBASE the old point is kept for comparison, as it can't be
// read once the change is made.
void ZelBaseEditorReactor::sysVarWillChange(const wchar_t* name) {
    const std::wstring_view variable = name;
    if (variable == Zel::Variable::kViewDirection) {
        m_viewportInvalidater.arm(std::make_unique<ZelViewportInvalidaterStateViewChanged>());
    } else if (variable == L"CANNOSCALE") {
        if (ZelDocumentDataZelCore* data = ZelDocumentDataZelCore::current())
            data->annoScaleChanging = true;
    } else if (variable == L"INSBASE") {
        Zelu::getSysVar(L"INSBASE", m_insertionBase);
    }
}

void ZelBaseEditorReactor::sysVarChanged(const wchar_t* name, bool success) {
    // A rejected change left the variable as it was, so no cache needs updating.
    if (!success)
        return;
    const std::wstring_view variable = name;
    const auto row = std::ranges::find(kVariables, variable, &VariableRow::name);
    if (row != std::end(kVariables)) {
        row->changed(ZelDocumentDataZelCore::current());
    } else if (variable == L"CANNOSCALE") {
        m_viewportInvalidater.arm(std::make_unique<ZelViewportInvalidaterStateCannoScaleChanged>());
        notifySettingChanged(L"ZELDBVARSDWGSETUP|CANNOSCALE");
    } else if (variable == L"INSBASE") {
        XoGePoint3d base;
        Zelu::getSysVar(L"INSBASE", base);
        // Compares by distance with the point tolerance, so setting the same base again, or one
        // that differs only by rounding, does not count. A move from (0,0,0) to (5,0,0) has
        // distance 5 and does.
        if (base.distanceTo(m_insertionBase) > XoGeContext::gTol.equalPoint)
            zelAlertInsertionBaseChange.isOn();  // a place for a breakpoint
    } else if (variable == Zel::Variable::kViewDirection) {
        m_viewportInvalidater.apply();
    }
}

// --- The pickfirst set ---

namespace {

XoDbObjectIdArray pickfirstIds() {
    XoDbObjectIdArray ids;
    Zelu::getPickfirstIds(ids);
    return ids;
}

// Sets the UCS to the axes of the selected object if it is being edited in place.
void setUcsOfEditedObject(const XoDbObjectIdArray& ids) {
    XoGeMatrix3d system;
    if (zelBaseObjectUcs(ids, system) == ErrorStatus::Ok)
        xoedSetCurrentUCS(system);
}

// Replaces picked objects of an in-place edit by the component or edit object they stand for, and returns the new
// selection.
XoDbObjectIdArray redirectSelection(const XoDbObjectIdArray& picked) {
    if (picked.isEmpty())
        return picked;
    const bool isSingle = picked.length() == 1;
    // For a single object the component is tried first, and the edit object only if that fails.
    // The order decides which one wins when both would apply.
    const bool isReplaced = isSingle
                                ? redirectPickfirstToFirstComponent(picked) || redirectPickfirstToEditObject(picked)
                                : redirectPickfirstSetToComponent(picked);
    // The redirection changes the pickfirst set itself, so it is read again. The UCS is then set
    // if one object was not replaced or became several, or if several became one. One object
    // replaced by one, or several left as they were, don't set it.
    const XoDbObjectIdArray ids = isReplaced ? pickfirstIds() : picked;
    // If one object replaced another, the UCS is already set.
    if (isSingle ? !isReplaced || ids.length() != 1 : isReplaced && ids.length() == 1)
        setUcsOfEditedObject(ids);
    return ids;
}

// Gives false if no command name can be obtained. The comparison covers the command-line and
// classic forms too.
bool isArrayRunning(XoApDocument* document) {
    ZelRmCString command;
    return Zelu::getActiveCommandName(document, command) &&
           (command.equalsNoCase(L"-ARRAY") || command.equalsNoCase(L"ARRAY") || command.equalsNoCase(L"ARRAYCLASSIC"));
}

}  // namespace

void ZelBaseEditorReactor::pickfirstModified() {
    ZelDocumentDataZelCore* const data = ZelDocumentDataZelCore::current();
    // Redirecting the selection modifies the pickfirst set and so calls this method again. The
    // flag stops that inner call, which would otherwise redirect the result once more.
    if (m_isChangingPickfirst || !data || data->renderInProgress || isArrayRunning(data->document()))
        return;
    {
        // The inner block ends the scope, so the flag is down again before the update below.
        const XoFlagScope changing(m_isChangingPickfirst);
        data->pickfirstIds = redirectSelection(pickfirstIds());
    }
    if (!zelBasePickfirstSettled())
        zelBasePickfirstUpdate();
}

// --- Layouts ---

void ZelBaseEditorReactor::layoutSwitched(const wchar_t*) {
    // Reports all three settings as changed without comparing old and new values.
    for (const wchar_t* setting :
         {L"ZELDISPLAY|CONFIGSETONOBJ", L"ZELDBVARSDWGSETUP|DWGSCALE", L"ZELDBVARSDWGSETUP|VPSCALE"})
        notifySettingChanged(setting);
}

// Saves the state of the user interface for the old layout and restores that of the new one.
void ZelBaseEditorReactor::layoutToBeSwitched(const wchar_t* oldName, const wchar_t* newName) {
    XoDbDatabase* const db = xodbWorkingDatabase();
    const ZelDatabaseDataZelCore* data = m_keepsUiStates && db ? ZelDatabaseDataZelCore::of(db) : nullptr;
    // The state is needed only if caching is still enabled, a drawing is current and it has a
    // cache. Otherwise the switch goes on without saving or restoring.
    ZelUiState* const state = data && data->uiCache() ? zelBaseUiState(db) : nullptr;
    if (!state)
        return;
    try {
        // One state object serves both layouts, so the order matters: it is saved under the old
        // name, then emptied, then filled for the new one. Resetting first would lose the old
        // layout's state.
        data->uiCache()->save(oldName, *state);
        zelBaseResetUiState(state);
        data->uiCache()->load(newName, *state);
    } catch (const ZelArchiveException& failure) {
        // A state that can't be archived would fail at each switch, so saving is turned off for
        // this reactor. Other archive errors are caught too, but the next switch tries again.
        if (failure.code == ZelArchiveException::kNotArchivable)
            m_keepsUiStates = false;
    }
}
