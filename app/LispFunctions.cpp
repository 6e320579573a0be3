// LISP functions that menus and scripts can call in every document.
#include "app/CoreApp.h"
#include "app/CoreServices.h"
#include "app/documents/CoreDatabaseData.h"
#include "app/reactors/BaseEditorReactor.h"
#include "base/app/Messages.h"
#include "base/data/ObjectPtr.h"
#include "base/display/DisplayManager.h"
#include "base/entity/DbEntity.h"
#include "base/session/Session.h"
#include "host/db/Opened.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/ed/Lisp.h"

using Volo::ErrorStatus;

namespace {

// Takes the id of a block table and recomputes the product's objects in that drawing's model space.
void zelLispEndCheckinMessage() {
    // Only the first argument is looked at; a call without one, or with one of another type, does
    // nothing.
    const XoResbufPtr arguments(xoedGetArgs());
    if (!arguments || arguments->type != XoRb::Long)
        return;
    XoDbObjectId modelSpace;
    // The id comes from LISP as a 64-bit integer. If the block table can't be opened, modelSpace
    // stays null and the function ends at the next check.
    if (const XoDbOpened<XoDbSymbolTable> blocks(XoDbObjectId(static_cast<uint64_t>(arguments->int64))); blocks)
        blocks->find(L"*Model_Space", modelSpace);
    const XoDbOpened<XoDbBlockTableRecord> space(modelSpace);
    if (!space)
        return;
    for (const XoDbObjectId id : space->entityIds()) {
        // WrongClass is expected for entities that aren't the product's own, so they are skipped
        // silently. Other failures are reported, and the loop goes on.
        const ZelObjExPtr<ZelDbEntity> entity(id, XoDb::OpenMode::ForWrite);
        if (entity) {
            int32_t passes = 0;
            entity->recompute(passes, true);
            entity->refresh(true);
        } else if (entity.status() != ErrorStatus::WrongClass) {
            zelBaseReportStatus(entity.status());
        }
    }
}

// Returns the current display configuration as a list: its entity name and its name.
void zelLispDisplayConfigCurrent() {
    ZelDisplayManager* display = zelBaseDisplayManager(zelBaseSession(), xodbWorkingDatabase());
    const XoDbObjectId id = display ? display->currentConfiguration() : XoDbObjectId();
    ZelRmCString name;
    if (const ZelObjExPtr<ZelDbDispRepConfig> configuration(id, XoDb::OpenMode::ForRead); configuration)
        name = configuration->objectName();
    XoDbEntityName entityName = {};
    // Without an entity name there is nothing to identify the configuration, so the answer is nil.
    // If only the opening above failed, the list is still returned, with an empty name.
    if (xodbGetEntityName(entityName, id) != ErrorStatus::Ok) {
        xoedRetNil();
        return;
    }
    const XoResbufPtr answer(xoutBuildList(XoRb::EntityName, entityName, XoRb::Text, name));
    xoedRetList(answer.get());
}

// A function's code is its index in this table.
struct FunctionRow {
    const wchar_t* name;
    void (*run)();
};
// Definition, removal and dispatch all walk or index this table, so a new function needs only a
// row. Here pux_endcheckin_message has code 0 and ZelDisplayConfigCurrent code 1.
constexpr FunctionRow kFunctions[] = {
    {L"pux_endcheckin_message", &zelLispEndCheckinMessage},
    {L"ZelDisplayConfigCurrent", &zelLispDisplayConfigCurrent},
};

// Makes up for notifications that the host sent before this library's reactor was attached.
void catchUpWithOpening(XoDbDatabase* db) {
    const ZelDatabaseDataZelBase* base = db ? zelBaseDatabaseData(zelBaseSession(), db) : nullptr;
    const ZelDatabaseDataZelCore* core = ZelDatabaseDataZelCore::of(db);
    if (!base || !core)
        return;
    ZelBaseEditorReactor& reactor = *zelCoreServices()->editorReactor();
    // Replays a notification only if the base library has recorded it and this one hasn't, so one
    // that did arrive isn't repeated.
    if (base->initialOpenComplete && !core->initialOpenComplete)
        reactor.initialOpenComplete(db);
    if (base->dxfInComplete && !core->dxfInComplete)
        reactor.dxfInCompleted(db);
}

}  // namespace

// A failed definition ends the loop but not the call: the catch-up still runs and the answer is
// Ok.
ErrorStatus ZelCoreApp::defineLispFunctions() {
    int code = 0;
    for (const FunctionRow& row : kFunctions)
        if (xoedDefun(row.name, code++) != XoResult::Normal)
            break;
    catchUpWithOpening(xodbWorkingDatabase());
    return ErrorStatus::Ok;
}

ErrorStatus ZelCoreApp::undefineLispFunctions() {
    int code = 0;
    for (const FunctionRow& row : kFunctions)
        xoedUndef(row.name, code++);
    return ErrorStatus::Ok;
}

// The base class runs first. A code outside the table, such as 2 with these two rows, answers nil.
ErrorStatus ZelCoreApp::invokeLispFunction() {
    ZelAppQpo::invokeLispFunction();
    const int code = xoedGetFunCode();
    if (code >= 0 && code < static_cast<int>(std::size(kFunctions)))
        kFunctions[code].run();
    else
        xoedRetNil();
    return ErrorStatus::Ok;
}
