#include "layers/manager/DatabaseData.h"

#include "base/data/Dictionaries.h"
#include "layers/keys/LayerKeyAPI.h"
#include "layers/manager/Reactors.h"
#include "layers/standards/StandardsList.h"
#include "layers/states/ShadowLayerTable.h"
#include "layers/storage/RecordCache.h"

ZelLMgrDatabaseData::ZelLMgrDatabaseData(XoDbDatabase& database) : m_database(database) {}

ZelLMgrDatabaseData::~ZelLMgrDatabaseData() = default;

void ZelLMgrDatabaseData::clear() {
    m_reactor.reset();
    m_shadowTable.reset();
    m_standards.reset();
    m_recordCache.reset();
    m_isBuilt = false;
}

void ZelLMgrDatabaseData::refresh() {
    clear();
    m_isBuilt = true;  // The import may notify a reactor that asks for this data.
    const Zel::Unrecorded unrecorded(&m_database);
    ensureLayerKeyStylesCallback(&m_database);
    m_recordCache = std::make_unique<ZelLayerDwgRecordCache>(&m_database, ZelLayerDwgRecordCache::kDeferring);
    m_standards = std::make_unique<XoZelUkLayerStandardsList>(&m_database);
    m_shadowTable = std::make_unique<ZelLayerShadowLayerTable>(m_database, m_standards.get());
    m_isShadowTableOutOfDate = true;
    m_reactor = std::make_unique<ZelLMgrReactor>(*this);
}

void ZelLMgrDatabaseData::refreshIfNeeded() {
    if (!m_isBuilt)
        refresh();
}

void ZelLMgrDatabaseData::followStandards() {
    if (m_standards && m_standards->reloadIfStale() && m_shadowTable)
        m_shadowTable->captureStandards();
}

XoZelUkLayerStandardsList* ZelLMgrDatabaseData::standardsList() {
    followStandards();
    return m_standards.get();
}

ZelLayerShadowLayerTable* ZelLMgrDatabaseData::shadowLayerTable() {
    if (m_shadowTable && !m_shadowTable->isBusy()) {
        followStandards();
        if (std::exchange(m_isShadowTableOutOfDate, false))
            m_shadowTable->rebuild();
        m_shadowTable->followViewport();
    }
    return m_shadowTable.get();
}

Volo::ErrorStatus ZelLMgrDatabaseData::linetypeName(XoDbObjectId linetype, ZelRmCString& name) const {
    return CLayerStateInfo::linetypeNameOf(linetype, name);
}
