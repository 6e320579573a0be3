// The commands that add and edit surface hatch overrides. Adding starts an in-place edit of the new override, which
// ends with the dialog for it.
#include "app/documents/CoreDocumentData.h"
#include "base/display/CollectingStreams.h"
#include "base/display/DisplayManager.h"
#include "base/inplace/InplaceEdits.h"
#include "base/materials/MaterialDef.h"
#include "base/materials/MaterialOverrides.h"
#include "base/materials/SurfaceHatchEditor.h"
#include "base/relations/WriteBracket.h"
#include "base/session/Session.h"
#include "host/ap/DocumentManager.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/ed/CommandVariable.h"
#include "host/ed/Ucs.h"
#include "host/ed/input/InputPoint.h"
#include "profiles/inplace/InplaceEditHandler.h"
#include "profiles/inplace/InplaceSession.h"
#include "profiles/inplace/InplaceTexts.h"
#include "styles/materials/MaterialCommands.h"
#include "styles/materials/MaterialTexts.h"
#include "styles/materials/SurfaceHatchFaces.h"
#include "ui/prompts/subentities/PrSubentity.h"
#include "util/dialogs/GraphicsDialogs.h"
#include "util/documents/Documents.h"
#include "util/documents/PreparedChanges.h"
#include "util/text/CoreTexts.h"

using Volo::ErrorStatus;
using XoDb::OpenMode;
using ZelMaterial::Text;
using EditStep = ZelUiInplaceEditorCommandHandler;
using Hatch = ZelDbSurfaceHatchOverride;

namespace {

// Lets the user pick in the middle of a face, also in a wireframe view.
class FacePickingScope {
public:
    // Tying the switch to the object's lifetime turns forced picking off on each way out of the
    // prompt.
    FacePickingScope() { m_input.forcePicking(true); }
    ~FacePickingScope() { m_input.forcePicking(false); }
    // A copy would switch picking off a second time, possibly while another scope still needs it.
    FacePickingScope(const FacePickingScope&) = delete;
    FacePickingScope& operator=(const FacePickingScope&) = delete;

private:
    // Bound once at construction, so the destructor reaches the same manager even if another
    // document has become current. There must be a current document when the scope begins.
    XoEdInputPointManager& m_input = *xoapCurrentDocument()->inputPointManager();
};

// Sets the session's switch that shows whether a hatch edit is running.
void updateEditSwitch(const XoDbDatabase* db) {
    // Reads the state from the database instead of keeping track of starts and ends, so it also
    // fits after undo and redo. Only the first editor is looked at; an edit of another class sets
    // the switch to false.
    const XoDbObjectId editor = ZelInplaceEdits::firstEditor(db);
    zelBaseSession()->surfaceHatchEdit = editor.runtimeClass() == ZelDbSurfaceHatchEditor::desc();
}

// The switch is set after a failed step too, since it follows what the database holds and not the
// step's result.
bool runStep(EditStep&& step) {
    const bool isDone = step.execute();
    updateEditSwitch(step.parentId.database());
    return isDone;
}

// The number travels in the editor: a value other than 0 marks the override that the add command
// has just made, and takeNewComponent looks for it. With 0 the edit is for the overrides that the
// object already has.
bool startEdit(XoDbObjectId parent, int32_t overrideNumber) {
    EditStep start(parent, EditStep::State::Start);
    start.editData = std::make_unique<ZelDbSurfaceHatchEditor>(overrideNumber);
    return runStep(std::move(start));
}

XoDbObjectId selectOne(int32_t message, XoRxClass* allowedClass) {
    ZelUiPrEntitySetSingle prompt(zelText(message));
    prompt.addAllowedClass(allowedClass);
    prompt.setRejectLocked(true);
    return prompt.go() == PromptResult::Value ? prompt.selectedIds().front() : XoDbObjectId();
}

// Prints a message and returns false if the view shows no body of the object.
bool collectBodies(XoDbObjectId object, ZelStreamBody& bodies) {
    // If the display set cannot be opened, that is reported first, and the empty stream then also
    // leads to the message about the missing body.
    zelBaseReportStatus(ZelUiCmdMaterialDef::streamObjectsInCurrentDisplaySet(bodies, {object}));
    if (bodies.materialCount() == 0)
        zelPrintFailure(Text::NoBody);
    return bodies.materialCount() > 0;
}

// --- Adding ---

struct FacePick {
    XoDbObjectId object;
    XoGePoint3d point;  // in the world
    ZelBodyFace face;
};

// The snap may find a line behind the face that the user sees, so the point is then moved to the front along the view.
bool findPickedFace(const ZelStreamBody& bodies, const XoGeVector3d& towardsViewer, FacePick& pick) {
    // Face snapping is on for this function only; the earlier value returns with the end of the
    // scope.
    const XoEdTemporaryValue snapping(zelBaseSession()->faceSnap, true);
    // The snap works in user coordinates, while the pick and the bodies are in world coordinates,
    // hence the conversion both ways. The snapped point replaces the picked one only if it lies on
    // a face of the bodies.
    if (XoGePoint3d snapped; xoedSnapToObject(xoedWorldToUcs(pick.point), L"_Near", snapped) == XoResult::Normal)
        if (const XoGePoint3d inWorld = xoedUcsToWorld(snapped); bodies.faceAt(inWorld, pick.face))
            pick.point = inWorld;
    // The face nearest the viewer has precedence, even over one that the snap has just found. The
    // face at the point itself is the fallback.
    return bodies.frontFace(pick.point, towardsViewer, pick.face) || bodies.faceAt(pick.point, pick.face);
}

std::optional<FacePick> pickFace() {
    // The session counts as editing a hatch during the pick, although no edit has started yet. The
    // earlier value comes back on every return.
    const XoEdTemporaryValue picking(zelBaseSession()->surfaceHatchEdit, true);
    ZelUiPrSubentity prompt(zelText(Text::SelectFace));
    prompt.addAllowedClass(ZelDbEntity::desc());
    prompt.setRejectLocked(true);
    // The scope lives until the end of this if statement, so forced picking is off again before
    // the bodies are collected.
    if (const FacePickingScope areas; prompt.go() != PromptResult::Value || prompt.markerCount() == 0)
        return std::nullopt;

    FacePick pick{prompt.firstSelectedId(), prompt.pickPointAt(0), {}};
    ZelStreamBody bodies(xodbWorkingDatabase());
    if (!collectBodies(pick.object, bodies))
        return std::nullopt;
    const bool isFound = findPickedFace(bodies, prompt.viewVectorAt(0), pick);
    if (isFound && pick.face.tag() != 0)
        return pick;
    // Tells apart a pick that hit no face from one that hit a face with tag 0, which is refused as
    // well.
    zelPrintFailure(isFound ? Text::FaceWithoutTag : Text::NoFace);
    return std::nullopt;
}

ErrorStatus appendHatch(const FacePick& pick, XoDbObjectId representation, int32_t& number) {
    const XoDbOpened<ZelDbEntity> object(pick.object, OpenMode::ForWrite);
    if (!object)
        return object.status();
    // The pick is in world coordinates, so the object's transformation to local ones goes along
    // with it.
    auto hatch = std::make_unique<Hatch>(ZelSurfaceHatch::onFace(pick.face, pick.point, object->worldToLocal()));
    // Has to be set before the attach, which takes the hatch over and leaves the pointer empty.
    hatch->representation = representation;
    return ZelWriteBracket(*object).attach(std::move(hatch), number);
}

// --- Editing one override ---

// Returns the component of the override that the add command has just made, and only once; otherwise null.
XoDbObjectId takeNewComponent(const XoDbObjectIdArray& components) {
    // With no component or several, none can be told to be the new one, and the caller asks the
    // user.
    if (components.size() != 1)
        return {};
    const XoDbOpened<ZelDbSurfaceHatchEditor> editor(ZelInplaceEdits::editorOf(components.front()), OpenMode::ForWrite);
    // Setting the number back to 0 is what makes the answer come only once: the next call finds 0
    // and treats the component as an existing one. If the reset fails, the component does not
    // count as new either.
    const bool isNew = editor && editor->overrideNumber() != 0 && editor->setOverrideNumber(0) == ErrorStatus::Ok;
    return isNew ? components.front() : XoDbObjectId();
}

XoDbObjectIdArray liveComponents() {
    XoDbObjectIdArray components = ZelInplaceEdits::components(xodbWorkingDatabase());
    // Drops what cannot be opened as a surface hatch component, such as a component of another
    // class.
    std::erase_if(components, [](XoDbObjectId id) { return !XoDbOpened<ZelDbSurfaceHatchComponent>(id); });
    return components;
}

// The dialog gets a copy, so that cancelling leaves the parent's override as it was. Both objects
// are closed again on return, which lets storeHatch open the parent for writing. Null means that
// one of them cannot be opened or that the parent has no override with the component's number.
std::unique_ptr<Hatch> copyOfHatch(XoDbObjectId parentId, XoDbObjectId componentId) {
    const XoDbOpened<ZelDbSurfaceHatchComponent> component(componentId);
    const XoDbOpened<ZelDbEntity> parent(parentId);
    const int index = component && parent ? Hatch::indexIn(*parent, component->overrideNumber()) : -1;
    return index < 0 ? nullptr : std::make_unique<Hatch>(*xoCast<Hatch>(parent->overrideAt(index)));
}

// Hides the window of the in-place edit while the dialog is open. Returns false if the user cancels.
bool showHatchDialog(Hatch& hatch, XoDbDatabase* db) {
    if (auto* data = ZelDocumentDataZelCore::ofDatabase(db))
        data->hideInPlaceEditModelessDialog();
    ZelUiDlgHatchOverrideEditParams request;
    // The dialog writes straight into the caller's hatch, so after a cancel that copy must be
    // thrown away.
    request.hatchOverride = &hatch;
    const ErrorStatus answer = XoApHostDialogZelUiDlgHatchOverrideEdit::instance()->showDialog(&request);
    // The document's data is fetched anew after the dialog instead of being kept across it. While
    // the ribbon is on, the window is not brought back.
    if (auto* data = ZelDocumentDataZelCore::ofDatabase(db); data && !Zelu::isRibbonOn())
        data->showInPlaceEditModelessDialog();
    return answer == ErrorStatus::Ok;
}

// Lets the user pick a face and adds a hatch to it.
std::optional<std::pair<XoDbObjectId, int32_t>> addHatch() {
    ZelPreparedChanges preparations(xodbWorkingDatabase());
    XoDbObjectIdArray representations;
    if (ZelDisplayManager* manager = zelBaseSession()->displayManager(xodbWorkingDatabase()))
        manager->activeReps(ZelDbMaterialDef::desc(), representations);
    // Tested before the pick, so that the user is not asked for a face in vain.
    if (representations.isEmpty()) {
        zelPrintFailure(Text::NoMaterialRepresentation);
        return std::nullopt;
    }
    const std::optional<FacePick> pick = pickFace();
    int32_t number = 0;
    // A missing pick counts as Ok, because pickFace has printed its own message where one is due.
    // The first active representation is the one that the hatch will belong to.
    const ErrorStatus status = pick ? appendHatch(*pick, representations.front(), number) : ErrorStatus::Ok;
    zelBaseReportStatus(status);
    if (!pick || status != ErrorStatus::Ok)
        return std::nullopt;
    // Reached only if a hatch was added; the returns above leave the preparations unkept.
    preparations.keep();
    return std::pair(pick->object, number);
}

ErrorStatus storeHatch(XoDbObjectId parentId, std::unique_ptr<Hatch> hatch) {
    const XoDbOpened<ZelDbEntity> parent(parentId, OpenMode::ForWrite);
    if (!parent)
        return parent.status();
    // The index is looked up again by number, because the parent was not held open during the
    // dialog. The number must be read before the hatch is moved away.
    const int index = Hatch::indexIn(*parent, hatch->number());
    return parent->replaceOverrideAt(index, std::move(hatch));
}

// Handing the erased component back ends the edit and removes the override.
void withdrawComponent(XoDbObjectId parent, XoDbObjectId componentId) {
    // The component is closed at the end of this if statement, before it is handed back. The
    // handover takes place even if the erase fails, so that the edit can still end.
    if (const XoDbOpened<XoDbObject> component(componentId, OpenMode::ForWrite); component)
        zelBaseReportStatus(component->erase());
    handComponentToInplaceEditParent(parent, componentId);
}

// An editor that cannot be opened counts as pending, which keeps the caller from committing.
bool hasPendingItems(XoDbObjectId editorId) {
    const XoDbOpened<ZelDbInplaceEditor> editor(editorId);
    return !editor || editor->pendingItems() != 0;
}

}  // namespace

void ZelUiCmdMaterialDef::UndoWatcher::commandEnded(const wchar_t* name) {
    constexpr std::wstring_view kUndoCommands[] = {L"U", L"UNDO", L"REDO", L"MREDO"};
    // By now the command may have removed an editor or brought one back, so the switch is read
    // again from the working drawing.
    if (std::ranges::count(kUndoCommands, std::wstring_view(name)) > 0)
        updateEditSwitch(xodbWorkingDatabase());
}

// Chains three steps, each of which needs the one before: adding the hatch, starting an edit that
// carries its number, and the edit command, which recognises that number and goes straight to the
// dialog.
void ZelUiCmdMaterialDef::addSurfaceHatchOverride() {
    // The edit belongs to this command, so that one U takes back both.
    if (const auto added = addHatch(); added && startEdit(added->first, added->second))
        editSurfaceHatchOverride();
}

void ZelUiCmdMaterialDef::editSurfaceHatchOverrideInPlace() {
    const XoDbObjectId id = selectOne(Text::SelectOwner, ZelDbEntity::desc());
    XoDbOpened<ZelDbEntity> object(id);
    if (!object)
        return;
    if (!Hatch::isAnyIn(*object))
        return zelPrintFailure(Text::NoOverrides);
    ZelStreamBody bodies(xodbWorkingDatabase());
    if (!collectBodies(id, bodies))
        return;
    // The object stays open for reading up to here, as collectBodies opens it a second time, and
    // the returns above leave it unchanged.
    if (const ErrorStatus status = object->upgradeOpen(); status != ErrorStatus::Ok)
        return zelBaseReportStatus(status);
    // Fits the overrides to the present bodies and gives the number of those removed. Whether any
    // is left has to be asked after this and before the object is closed.
    const int removed = ZelSurfaceHatch::refitAll(*object, bodies);
    const bool isAnyLeft = Hatch::isAnyIn(*object);
    // Closed by hand, because startEdit works on the same object and must not find it still open
    // for writing.
    object.close();

    if (removed > 0)
        zelPrint(Text::OverridesRemoved, removed);
    if (isAnyLeft)
        startEdit(id, 0);
    else
        zelPrint(Text::NoOverridesLeft);
}

// Runs as a command of its own and as the last step of adding. For a new component the dialog
// opens at once and the edit ends with it: accepting commits, cancelling withdraws the override.
// For an existing one the user picks the component, and the edit goes on after the dialog.
void ZelUiCmdMaterialDef::editSurfaceHatchOverride() {
    const XoDbObjectIdArray components = liveComponents();
    if (components.isEmpty())
        return zelPrintFailure(ZelInplace::NoEdit);
    XoDbObjectId component = takeNewComponent(components);
    const bool isNew = !component.isNull();
    if (!isNew)
        component = selectOne(ZelInplace::SelectEditedObject, ZelDbSurfaceHatchComponent::desc());
    const XoDbObjectId parent = ZelInplaceEdits::parentOf(component);
    if (parent.isNull())
        return;

    std::unique_ptr<Hatch> hatch = copyOfHatch(parent, component);
    // Taken down before the hatch is moved into storeHatch. Without a copy no dialog is shown and
    // this is false, so a new component is then committed and not withdrawn.
    const bool isCancelled = hatch && !showHatchDialog(*hatch, parent.database());
    if (hatch && !isCancelled)
        zelBaseReportStatus(storeHatch(parent, std::move(hatch)));
    if (isNew && isCancelled)
        withdrawComponent(parent, component);
    else if (isNew)
        runStep(EditStep(parent, EditStep::State::Commit));
}

// The result tells whether the operation belongs to this group, not whether it succeeded; what
// runStep returns is not passed on.
bool ZelUiCmdMaterialDef::doInplaceEditOperation(XoRxClass* editorClass, XoRxClass*, ZelInplaceOperation operation,
                                                 const ZelInplaceEditIds& ids) {
    if (editorClass != ZelDbSurfaceHatchEditor::desc())
        return false;
    switch (operation) {
        case ZelInplaceOperation::Discard:
            runStep(EditStep(ids.parent, EditStep::State::Discard));
            return true;
        case ZelInplaceOperation::Save:
            runStep(EditStep(ids.parent, EditStep::State::Commit));
            return true;
        case ZelInplaceOperation::ComponentHandedOver:
            // The commit waits until the editor has no pending items left. An earlier handover is
            // accepted without a further step.
            if (!hasPendingItems(ids.editor))
                runStep(EditStep(ids.parent, EditStep::State::Commit));
            return true;
        case ZelInplaceOperation::EndFromOutside:
            // No step runs here that would refresh the switch, so it is cleared directly, before
            // the session ends.
            zelBaseSession()->surfaceHatchEdit = false;
            endInplaceEditSession(ids.parent);
            return true;
        default:
            return false;
    }
}

bool ZelUiCmdMaterialDef::queryInplaceEditOperation(XoRxClass* editorClass, XoRxClass*, ZelInplaceQuery query,
                                                    bool& allowed) {
    constexpr ZelInplaceQuery kShapeEdits[] = {ZelInplaceQuery::AddVertex, ZelInplaceQuery::RemoveVertex,
                                               ZelInplaceQuery::AddRing, ZelInplaceQuery::RemoveRing,
                                               ZelInplaceQuery::ReplaceRing};
    if (editorClass != ZelDbSurfaceHatchEditor::desc())
        return false;
    // Hatch edits refuse changes to vertices and rings. For other queries the caller's value of
    // allowed stays, and the true below says just that the editor class is this group's own.
    if (std::ranges::count(kShapeEdits, query) > 0)
        allowed = false;
    return true;
}
