#include "layers/manager/Reactors.h"

#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/db/objects/Layout.h"
#include "host/db/tables/SymbolTables.h"
#include "host/ed/CommandStack.h"
#include "layers/manager/DatabaseData.h"
#include "layers/manager/Services.h"
#include "layers/states/ShadowLayerTable.h"
#include "util/ClassAnnouncement.h"

ZEL_CORE_CLASS_BODY(ZelLMgrEventReactor, XoRxEventReactor, nullptr)
ZEL_CORE_CLASS_BODY(ZelLMgrReactor, XoDbDatabaseReactor, nullptr)

namespace {

bool isLayerCommand(const wchar_t* name) {
    const XoEdCommandStack* const commands = xoedCommandStack();
    const XoEdCommand* command = commands ? commands->lookupLocal(name) : nullptr;
    if (commands && !command)
        command = commands->lookupGlobal(name);
    const ZelRmCString globalName = command ? command->globalName() : name;
    return globalName.equalsNoCase(L"Layer") || globalName.equalsNoCase(L"ClassicLayer");
}

}  // namespace

void ZelLMgrEventReactor::databaseConstructed(XoDbDatabase* database) {
    if (ZelLMgrServices* const service = ZelLMgrServices::instance())
        service->addDatabase(database);
}

void ZelLMgrEventReactor::databaseToBeDestroyed(XoDbDatabase* database) {
    if (ZelLMgrServices* const service = ZelLMgrServices::instance())
        service->removeDatabase(database);
}

void ZelLMgrEditorReactor::commandWillStart(const wchar_t* name) {
    if (ZelLMgrDatabaseData* const data = isLayerCommand(name) ? m_service.dataFor(xodbWorkingDatabase()) : nullptr)
        data->setShadowTableOutOfDate(true);
}

void ZelLMgrEditorReactor::commandCancelled(const wchar_t* name) {
    if (ZelLMgrDatabaseData* const data = isLayerCommand(name) ? m_service.dataFor(xodbWorkingDatabase()) : nullptr)
        data->refresh();
}

ZelLMgrReactor::ZelLMgrReactor(ZelLMgrDatabaseData& data) : m_data(data) {
    data.database()->addReactor(this);
}

// A table that is out of date reads the whole drawing at its next use, so it follows no single change.
void ZelLMgrReactor::follow(const XoDbObject* object) {
    const auto* const layer = xoCast<XoDbLayerTableRecord>(object);
    if (!layer || m_data.isShadowTableOutOfDate())
        return;
    if (layer->isErased())
        m_data.shadowLayerTable()->dropLayer(*layer);
    else if (const XoDbOpened<XoDbLayerTableRecord> opened(layer->id()); opened)  // Undo reports closed objects.
        m_data.shadowLayerTable()->captureLayer(*opened);
}

void ZelLMgrReactor::objectModified(XoDbDatabase* database, const XoDbObject* object) {
    follow(object);
    if (m_data.isShadowTableOutOfDate())
        return;
    if (object->isKindOf(XoDbLinetypeTableRecord::desc())) {  // The table has linetypes by name.
        const XoDbOpened<XoDbSymbolTable> layers(database->tableId(XoDbTable::Layers));
        for (const XoDbObjectId id : layers ? layers->records() : XoDbObjectIdArray())
            if (const XoDbOpened<XoDbLayerTableRecord> layer(id); layer && layer->linetypeId() == object->id())
                follow(layer.get());
    }
    if (object->isUndoing() && object->id() == xodbGetCurUserViewportId(database))
        m_data.shadowLayerTable()->followViewport();
}
