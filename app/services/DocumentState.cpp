// Answers questions about the state of a document from the data that the reactors record.
#include "app/Components.h"
#include "app/CoreServices.h"
#include "app/documents/CoreDatabaseData.h"
#include "app/documents/CoreDocumentData.h"
#include "app/documents/CurrentSelection.h"
#include "app/services/EditorServices.h"
#include "app/subsystems/Blocks.h"
#include "base/app/VariableNames.h"
#include "host/ap/DocumentManager.h"
#include "host/ed/CommandRunner.h"
#include "util/commands/Commands.h"
#include "util/documents/DocLockWrite.h"
#include "util/documents/SysVarStack.h"
#include "util/selection/Pickfirst.h"

using Volo::ErrorStatus;

namespace {

using Command = ZelRunningCommand;

bool isFlagSet(XoDbDatabase* db, bool Command::*flag) {
    const ZelDocumentDataZelCore* data = ZelDocumentDataZelCore::ofDatabase(db);
    return data && data->*flag;
}
// Returns the previous value.
bool setFlag(XoDbDatabase* db, bool Command::*flag, bool value) {
    ZelDocumentDataZelCore* data = ZelDocumentDataZelCore::ofDatabase(db);
    return data && std::exchange(data->*flag, value);
}

bool isAddingDimension(bool ZelAssocDimAddingContext::*step) {
    const ZelDocumentDataZelCore* data = ZelDocumentDataZelCore::current();
    return data && data->dimensionAdding.*step;
}

XoDbObjectIdArray* anchorList(XoDbDatabase* db, ZelAnchorList list) {
    const ZelDatabaseDataZelCore* data = ZelDatabaseDataZelCore::of(db);
    return data && data->anchorReactor() ? anchorIds(*data->anchorReactor(), list) : nullptr;
}

}  // namespace

std::shared_ptr<ZelAppEditorServices> newEditorServices() {
    return std::make_shared<ZelAppEditorServicesVolo>();
}

// --- Selection ---

ErrorStatus ZelAppEditorServicesVolo::getCurrentSelection(XoDbObjectIdArray& ids, XoDbDatabase* db) {
    return Zelu::getCurrentSelection(ids, db);
}

ErrorStatus ZelAppEditorServicesVolo::getPickfirstIdList(XoDbObjectIdArray*& ids, XoDbDatabase* db) {
    ZelDocumentDataZelCore* data = ZelDocumentDataZelCore::ofDatabase(db);
    if (!data)
        return ErrorStatus::NoDocumentData;
    ids = &data->pickfirstIds;
    return ErrorStatus::Ok;
}

void ZelAppEditorServicesVolo::requestPickfirstRefresh(XoDbDatabase* db) {
    setFlag(db, &Command::pickfirstRefreshPending, true);
}
void ZelAppEditorServicesVolo::requestPickfirstRestore(XoDbDatabase* db) {
    if (ZelDocumentDataZelCore* data = ZelDocumentDataZelCore::ofDatabase(db))
        data->restorePickfirstAfterPropertyChange = true;
}

// --- The running command ---

int ZelAppEditorServicesVolo::getCommandDepth() {
    const ZelDocumentDataZelCore* data = ZelDocumentDataZelCore::current();
    return data ? data->commandDepth : 0;
}
int ZelAppEditorServicesVolo::getCommandLevel() {
    return getCommandDepth();
}

ErrorStatus ZelAppEditorServicesVolo::getNamedStringVariable(ZelRmCString& text) {
    Zelu::getSysVar(Zel::Variable::kDrawingName, text);  // on failure, the text is unchanged
    return ErrorStatus::Ok;
}

ErrorStatus ZelAppEditorServicesVolo::getActiveCommandName(ZelRmCString& name) {
    XoApDocument* document = xoapCurrentDocument();
    std::wstring command;
    if (!document || document->isQuiescent() || xoedGetCommandForDocument(document, command) != 0)
        return ErrorStatus::InvalidInput;
    name = command;
    return ErrorStatus::Ok;
}
ErrorStatus ZelAppEditorServicesVolo::getActiveCommand(ZelRmCString& name) {
    return Zelu::getActiveCommandName(xoapCurrentDocument(), name) ? ErrorStatus::Ok : ErrorStatus::InvalidInput;
}

bool ZelAppEditorServicesVolo::getPlotSavedPoint(XoGePoint3d& point, XoDbDatabase* db) {
    const ZelDocumentDataZelCore* data = ZelDocumentDataZelCore::ofDatabase(db);
    if (!data || !data->plotInProgress)
        return false;
    point = XoGePoint3d() + data->savedViewDirection;
    return true;
}
bool ZelAppEditorServicesVolo::getRenderSavedPoint(XoGePoint3d& point, XoDbDatabase* db) {
    const ZelDocumentDataZelCore* data = ZelDocumentDataZelCore::ofDatabase(db);
    return data && data->getRenderPoint(point);
}

bool ZelAppEditorServicesVolo::isUndoActive(XoDbDatabase* db) {
    const ZelDocumentDataZelCore* data = ZelDocumentDataZelCore::ofDatabase(db);
    return data && data->isUndoing();
}
bool ZelAppEditorServicesVolo::isRedoActive(XoDbDatabase* db) {
    return isFlagSet(db, &Command::redoInProgress);
}
bool ZelAppEditorServicesVolo::isGripEditActive(XoDbDatabase* db) {
    return isFlagSet(db, &Command::gripEditInProgress);
}
bool ZelAppEditorServicesVolo::isGeometryEditActive(XoDbDatabase* db) {
    return isFlagSet(db, &Command::geometryEditInProgress);
}
bool ZelAppEditorServicesVolo::isRefEditCommandActive(XoDbDatabase* db) {
    return isFlagSet(db, &Command::refEditInProgress);
}
bool ZelAppEditorServicesVolo::isAuditActive(XoDbDatabase* db) {
    return isFlagSet(db, &Command::auditInProgress);
}
bool ZelAppEditorServicesVolo::isDimLinearActive(XoDbDatabase* db) {
    return isFlagSet(db, &Command::dimLinearInProgress);
}
bool ZelAppEditorServicesVolo::isUcsKeywordChosen(XoDbDatabase* db) {
    return isFlagSet(db, &Command::ucsKeywordPicked);
}
bool ZelAppEditorServicesVolo::isExplodeActive(XoDbDatabase* db) {
    return isFlagSet(db, &Command::explodeInProgress);
}
bool ZelAppEditorServicesVolo::isUnitsScalingActive(XoDbDatabase* db) {
    return isFlagSet(db, &Command::unitsScalingInProgress);
}
bool ZelAppEditorServicesVolo::isAnnotationScaleChanging() {
    const ZelDocumentDataZelCore* data = ZelDocumentDataZelCore::current();
    return data && data->annoScaleChanging;
}

bool ZelAppEditorServicesVolo::isBreakActive(XoDbDatabase* db) {
    return isFlagSet(db, &Command::breakInProgress);
}
bool ZelAppEditorServicesVolo::setBreakActive(XoDbDatabase* db, bool active) {
    return setFlag(db, &Command::breakInProgress, active);
}
bool ZelAppEditorServicesVolo::isTrimActive(XoDbDatabase* db) {
    return isFlagSet(db, &Command::trimInProgress);
}
bool ZelAppEditorServicesVolo::setTrimActive(XoDbDatabase* db, bool active) {
    return setFlag(db, &Command::trimInProgress, active);
}
bool ZelAppEditorServicesVolo::isGripStretchActive(XoDbDatabase* db) {
    return isFlagSet(db, &Command::gripStretchInProgress);
}
bool ZelAppEditorServicesVolo::setGripStretchActive(XoDbDatabase* db, bool active) {
    return setFlag(db, &Command::gripStretchInProgress, active);
}
bool ZelAppEditorServicesVolo::isStretchActive(XoDbDatabase* db) {
    return isFlagSet(db, &Command::stretchInProgress);
}
bool ZelAppEditorServicesVolo::setStretchActive(XoDbDatabase* db, bool active) {
    return setFlag(db, &Command::stretchInProgress, active);
}

// --- Objects processed when the command ends ---

bool ZelAppEditorServicesVolo::isExplodedObject(XoDbObjectId id) {
    const ZelDocumentDataZelCore* data = ZelDocumentDataZelCore::ofDatabase(id.database());
    return data && data->explodedObjectIds.contains(id);
}
void ZelAppEditorServicesVolo::eraseAfterExplode(XoDbObjectId id) {
    ZelDocumentDataZelCore* data = ZelDocumentDataZelCore::ofDatabase(id.database());
    if (data && data->explodeInProgress && !data->explodedObjectIds.contains(id))
        data->explodedObjectIds.append(id);
}

XoDbObjectIdArray* ZelAppEditorServicesVolo::getAnchorIdListA(XoDbDatabase* db) {
    return anchorList(db, ZelAnchorList::Held);
}
XoDbObjectIdArray* ZelAppEditorServicesVolo::getAnchorIdListB(XoDbDatabase* db) {
    return anchorList(db, ZelAnchorList::RecordedHosts);
}
XoDbObjectIdArray* ZelAppEditorServicesVolo::getAnchorIdListC(XoDbDatabase* db) {
    return anchorList(db, ZelAnchorList::UpdateQueue);
}
void ZelAppEditorServicesVolo::setAnchorRememberedId(XoDbObjectId id) {
    const ZelDatabaseDataZelCore* data = ZelDatabaseDataZelCore::of(id.database());
    if (data && data->anchorReactor())
        setAnchorSubject(*data->anchorReactor(), id);
}

// --- Dimensions, documents ---

bool ZelAppEditorServicesVolo::isAssocDimAddingFirst() {
    return isAddingDimension(&ZelAssocDimAddingContext::first);
}
bool ZelAppEditorServicesVolo::isAssocDimAddingSecond() {
    return isAddingDimension(&ZelAssocDimAddingContext::second);
}
bool ZelAppEditorServicesVolo::isAssocDimAddingThird() {
    return isAddingDimension(&ZelAssocDimAddingContext::third);
}

bool ZelAppEditorServicesVolo::hasDocument(XoDbDatabase* db) {
    return xoapDocManager() && db && xoapDocManager()->document(db);
}
ZelDocLockWrite* ZelAppEditorServicesVolo::newDocLockWrite(XoDbDatabase* db) {
    return new ZelDocLockWrite(db);
}
