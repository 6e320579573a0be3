// The layer manager's data for one drawing. The parts are null until the data is built, and `refresh` replaces
// all of them.
#pragma once

#include <memory>

#include "host/db/ObjectId.h"
#include "host/rx/Class.h"
#include "system/text/Text.h"

class XoDbDatabase;
class XoZelUkLayerStandardsList;
class ZelLayerDwgRecordCache;
class ZelLayerShadowLayerTable;
class ZelLMgrReactor;

class ZelLMgrDatabaseData : public XoRxObject {
public:
    explicit ZelLMgrDatabaseData(XoDbDatabase& database);
    ~ZelLMgrDatabaseData() override;

    XoDbDatabase* database() const { return &m_database; }
    ZelLayerDwgRecordCache* recordCache() const { return m_recordCache.get(); }  // It defers; the user flushes it.
    ZelLMgrReactor* reactor() const { return m_reactor.get(); }
    // Reloads the list if the drawing's standards have changed.
    XoZelUkLayerStandardsList* standardsList();
    // Rebuilds the table if it is out of date, and updates it if the standards or the current viewport have changed.
    ZelLayerShadowLayerTable* shadowLayerTable();
    bool isShadowTableOutOfDate() const { return m_isShadowTableOutOfDate; }
    void setShadowTableOutOfDate(bool isOutOfDate) { m_isShadowTableOutOfDate = isOutOfDate; }

    // Building runs the layer key style check first.
    void refresh();
    void refreshIfNeeded();
    void clear();

    Volo::ErrorStatus linetypeName(XoDbObjectId linetype, ZelRmCString& name) const;

private:
    void followStandards();

    XoDbDatabase& m_database;
    std::unique_ptr<ZelLayerDwgRecordCache> m_recordCache;
    std::unique_ptr<XoZelUkLayerStandardsList> m_standards;
    std::unique_ptr<ZelLayerShadowLayerTable> m_shadowTable;
    std::unique_ptr<ZelLMgrReactor> m_reactor;
    bool m_isShadowTableOutOfDate = false;
    bool m_isBuilt = false;
};
