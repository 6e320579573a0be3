/*
 * Gathers objects by class or by symbol table, and puts a frame around the work of a pass.
 * UnlockedLayers remembers the layers that it unlocked and locks them again at the end of its
 * scope. runInBulk brackets its steps between beginBulk and endBulk, and succeeded turns a status
 * into a message and a bool.
 */
#include "export/pass/Pass.h"

#include "base/data/Access.h"
#include "base/relations/Updates.h"
#include "base/session/Session.h"
#include "export/ExportTexts.h"
#include "host/db/Opened.h"

using Volo::ErrorStatus;

std::wstring ZelExport::describe(XoDbObjectId id) {
    return xoFormat(L"%s (%s)", id.runtimeClass() ? id.runtimeClass()->name() : L"", Zel::handleText(id));
}

XoDbObjectIdArray ZelExport::liveObjects(XoDbDatabase& database, const XoRxClass* objectClass) {
    XoDbObjectIdArray ids = Zel::objectsOfClass(&database, objectClass);
    std::erase_if(ids, [](XoDbObjectId id) { return id.isErased(true); });
    return ids;
}

// A table that cannot be opened gives an empty list, so a caller that must tell this from an empty
// table has to open the table itself.
XoDbObjectIdArray ZelExport::recordsOf(const XoDbDatabase& database, XoDbTable table) {
    const XoDbOpened<XoDbSymbolTable> opened(database.tableId(table));
    return opened ? opened->records() : XoDbObjectIdArray();
}

bool ZelExport::isOfClass(XoDbObjectId id, const XoRxClass* objectClass) {
    return objectClass && id.runtimeClass() && id.runtimeClass()->isDerivedFrom(objectClass);
}

// Only layers that were locked and did unlock are noted, so the destructor does not lock one that
// was open before.
ZelExport::UnlockedLayers::UnlockedLayers(XoDbDatabase& database) {
    for (const XoDbObjectId id : recordsOf(database, XoDbTable::Layers))
        if (const XoDbOpened<XoDbLayerTableRecord> layer(id); layer && layer->isLocked())
            if (layer->upgradeOpen() == ErrorStatus::Ok && layer->setLocked(false) == ErrorStatus::Ok)
                m_layers.append(id);
}

ZelExport::UnlockedLayers::~UnlockedLayers() {
    for (const XoDbObjectId id : m_layers) {
        const XoDbOpened<XoDbLayerTableRecord> layer(id, XoDb::OpenMode::ForWrite);
        report(ZelExportText::kLayerNotLocked, layer ? layer->setLocked(true) : layer.status());
    }
}

ErrorStatus ZelExport::runInBulk(XoDbDatabase& database, const std::function<ErrorStatus()>& steps,
                                 ErrorStatus withoutProductData) {
    ZelDatabaseDataZelBase* const data = zelBaseDatabaseData(zelBaseSession(), &database);
    if (!data) {
        zelPrintFailure(ZelExportText::kNoProductData);
        return withoutProductData;
    }
    const ZelUpdateHold hold(&database);
    data->beginBulk();
    // The status is kept rather than returned at once, so endBulk also runs after steps that
    // failed.
    const ErrorStatus status = steps();
    data->endBulk();
    return status;
}

bool ZelExport::succeeded(ErrorStatus status, int32_t message) {
    if (status != ErrorStatus::Ok)
        zelPrintFailure(message);
    return status == ErrorStatus::Ok;
}
