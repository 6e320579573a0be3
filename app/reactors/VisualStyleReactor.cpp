#include "app/reactors/VisualStyleReactor.h"

#include "app/reactors/QuietTimes.h"
#include "base/relations/Updates.h"
#include "base/session/Session.h"
#include "host/ap/DocumentManager.h"
#include "host/db/Database.h"
#include "host/db/entities/Viewport.h"
#include "host/db/tables/ViewRecords.h"
#include "util/ClassAnnouncement.h"

ZEL_CORE_CLASS_BODY(ZelVisualStyleReactor, XoDbDatabaseReactor, nullptr)

namespace {

// Returns no value for objects other than viewports.
std::optional<XoDbObjectId> styleOfViewport(const XoDbObject* object) {
    if (!xoCast<XoDbViewportTableRecord>(object) && !xoCast<XoDbViewport>(object))
        return {};
    return xodbViewData(object)->visualStyleId;
}

bool mustKeepStill(const XoDbDatabase* db) {
    const ZelDatabaseDataZelBase* data = zelBaseDatabaseData(zelBaseSession(), db);
    return zelIsCurrentDocumentUndoing() || (data && (data->perCommandFlag || zelIsDrawingBusy(*data)));
}

bool areDocumentsSettled() {
    return !xoapDocManager() || xoapDocManager()->isSettled();
}

}  // namespace

ZelVisualStyleReactor::ZelVisualStyleReactor(XoDbDatabase* db) : m_database(db) {
    if (db)
        db->addReactor(this);
}

void ZelVisualStyleReactor::objectOpenedForModify(XoDbDatabase* db, const XoDbObject* object) {
    const std::optional<XoDbObjectId> style = styleOfViewport(object);
    if (style && areDocumentsSettled() && !mustKeepStill(db))
        m_formerStyle = style;
}

void ZelVisualStyleReactor::objectModified(XoDbDatabase* db, const XoDbObject* object) {
    const std::optional<XoDbObjectId> former = std::exchange(m_formerStyle, {}), style = styleOfViewport(object);
    if (!former || !style || *style == *former || !areDocumentsSettled() || mustKeepStill(db))
        return;
    ZelUpdateController* updates = zelBaseDeferredUpdates(zelBaseSession(), m_database);
    if (!updates)
        return;
    XoDbObjectIdArray watched;
    for (const auto& [id, flag] : watchedObjects)
        watched.append(id);
    updates->visualStyleChanged(watched);
}
