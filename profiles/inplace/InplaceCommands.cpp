/*
 * Registers the commands on a profile that is edited in place, carries out those that concern
 * edges, saving and the view, and gives new profiles their defaults. A command gets its target
 * from a prompt or, if it concerns the whole edit, from the component list of the working drawing.
 * Most then pass an operation and that component to dispatchInplaceEditOperation; zooming is done
 * directly. Nothing is remembered between commands, so each one looks up the edit anew.
 */
#include "profiles/inplace/InplaceCommands.h"

#include "app/subsystems/Profiles.h"
#include "base/inplace/EditInPlaceProfile.h"
#include "base/inplace/InplaceEdits.h"
#include "base/units/Ucs.h"
#include "host/db/Database.h"
#include "profiles/inplace/InplaceSession.h"
#include "profiles/inplace/InplaceTexts.h"
#include "ui/prompts/PrEntitySet.h"
#include "util/dialogs/GraphicsDialogs.h"
#include "util/text/CoreTexts.h"
#include "util/view/ZoomToObjects.h"

using Volo::ErrorStatus;
using namespace ZelInplace;

namespace {

using Group = ZelUiCmdEditInPlaceProfile;
// Lets a command see the objects that were selected before it was started.
constexpr int kPickfirst = XoEdCommandFlag::UsePickfirst;

// Joins each command's name and id to a static method. The context menu refers to the same ids, so
// an id changed here has to stay in step with the menu rows.
constexpr ZelUiCmd::CommandRow kCommands[] = {
    {L"ZelInplaceEditAddVertex", Command::kAddVertex, &Group::addVertex, kPickfirst},
    {L"ZelInplaceEditRemoveVertex", Command::kRemoveVertex, &Group::removeVertex, kPickfirst},
    {L"ZelInplaceEditAddRing", Command::kAddRing, &Group::addRing, kPickfirst},
    {L"ZelInplaceEditRemoveRing", Command::kRemoveRing, &Group::removeRing, kPickfirst},
    {L"ZelInplaceEditReplaceRing", Command::kReplaceRing, &Group::replaceRing, kPickfirst},
    {L"ZelInplaceEditHideEdge", Command::kHideEdge, &Group::hideEdge, kPickfirst},
    {L"ZelInplaceEditShowEdge", Command::kShowEdge, &Group::showEdge, kPickfirst},
    {L"ZelInplaceEditSave", Command::kSave, &Group::save, kPickfirst},
    {L"ZelInplaceEditSaveAs", Command::kSaveAs, &Group::saveAs, kPickfirst},
    {L"ZelInplaceEditDiscard", Command::kDiscard, &Group::discard, kPickfirst},
    {L"ZelInplaceEditSaveAll", Command::kSaveAll, &Group::saveAll, kPickfirst},
    {L"ZelInplaceEditZoomTo", Command::kZoomTo, &Group::zoomTo, kPickfirst},
};

XoRxClass* massElementClass() {
    ZelDbMassElemParams request;
    XoApHostDialogZelDbMassElem::instance()->showDialog(
        &request);  // the class stays null if no module handles the request
    return request.massElementClass;
}

// The list includes erased components, so an edit can be ended after the user has erased all of them.
void offerForFirstComponent(ZelInplaceOperation operation) {
    // The first component stands for the whole edit, so the user is not asked to pick one.
    const XoDbObjectIdArray components = ZelInplaceEdits::components(xodbWorkingDatabase());
    if (components.isEmpty())
        zelPrintFailure(Text::NoEdit);
    else
        dispatchInplaceEditOperation(operation, components.front());
}

// Not every kind of object takes part in every operation.
void offerOptional(ZelInplaceOperation operation, XoDbObjectId component) {
    // A null id means that the pick was cancelled, which needs no message. Only an operation that
    // was offered and not carried out is reported.
    if (!component.isNull() && !dispatchInplaceEditOperation(operation, component))
        zelPrintFailure(Text::OperationNotAllowed);
}

}  // namespace

std::unique_ptr<ZelUiCmd> newEditInPlaceProfileCommands() {
    return std::make_unique<ZelUiCmdEditInPlaceProfile>();
}

void ZelUiCmdEditInPlaceProfile::registerCommands(XoEdCommandStack*, const wchar_t*) {
    addCommands(kCommands);
}

void ZelUiCmdEditInPlaceProfile::getServedClasses(XoArray<XoRxClass*>& classes) {
    // The same class that setObjectDefaults and getContextMenu accept.
    classes.append(ZelDbEditInPlaceProfile::desc());
}

ErrorStatus ZelUiCmdEditInPlaceProfile::setObjectDefaults(XoDbObject* object, XoDbDatabase* db) {
    // The class is checked before anything is changed, so an object of another class is left as it
    // was.
    auto* const component = xoCast<ZelDbEditInPlaceProfile>(object);
    if (!component)
        return ErrorStatus::InvalidInput;
    component->initFromDatabase(db);
    Zel::setUpNewEntity(*component, db);
    // The corners run counter-clockwise from the origin, which gives an area of 100 x 100 = 10000.
    const std::vector<XoGePoint2d> square = {{0, 0}, {100, 0}, {100, 100}, {0, 100}};
    return component->setProfile(ZelGeProfile(ZelGeRing(square)));
}

XoDbObjectId ZelUiCmdEditInPlaceProfile::pickInplaceEditObject(bool isWide) {
    ZelUiPrEntitySetSingle prompt(zelText(isWide ? Text::SelectEditedObject : Text::SelectEditedProfile));
    prompt.setRejectLocked(true);
    prompt.addAllowedClass(ZelDbEditInPlaceProfile::desc());
    // The further class is looked up only for a wide pick. If none is found, the prompt still
    // works and takes profiles alone.
    if (XoRxClass* const further = isWide ? massElementClass() : nullptr)
        prompt.addAllowedClass(further);
    // The selection is read only after a successful prompt, so front() is not called on the empty
    // list of a cancelled one.
    return prompt.go() == PromptResult::Value ? prompt.selectedIds().front() : XoDbObjectId();
}

void ZelUiCmdEditInPlaceProfile::hideEdge() {
    offerOptional(ZelInplaceOperation::HideEdge, pickInplaceEditObject());
}

void ZelUiCmdEditInPlaceProfile::showEdge() {
    offerOptional(ZelInplaceOperation::ShowEdge, pickInplaceEditObject());
}

void ZelUiCmdEditInPlaceProfile::save() {
    // Unlike hideEdge, showEdge and saveAs, this uses the wide pick, so a mass element can be
    // chosen too.
    dispatchInplaceEditOperation(ZelInplaceOperation::Save, pickInplaceEditObject(true));
}

void ZelUiCmdEditInPlaceProfile::saveAs() {
    offerOptional(ZelInplaceOperation::SaveAs, pickInplaceEditObject());
}

void ZelUiCmdEditInPlaceProfile::discard() {
    offerForFirstComponent(ZelInplaceOperation::Discard);
}

void ZelUiCmdEditInPlaceProfile::saveAll() {
    // Sends the same operation as save(), but with the first component of the edit instead of a
    // picked one.
    offerForFirstComponent(ZelInplaceOperation::Save);
}

void ZelUiCmdEditInPlaceProfile::zoomTo() {
    XoDbObjectIdArray components = ZelInplaceEdits::components(xodbWorkingDatabase());
    // Tested before the erased components are dropped. If an edit has three components and all are
    // erased, it still counts as an edit: no message appears and the view stays as it is.
    if (components.isEmpty())
        return zelPrintFailure(Text::NoEdit);
    std::erase_if(components, [](XoDbObjectId id) { return id.isErased(); });
    ZelZoomOptions options(xodbWorkingDatabase());
    if (!components.isEmpty())
        zelBaseReportStatus(Zelu::zoomToObjects(options, components));
}
