/*
 * Translates layers, linetypes and plot styles of one drawing into their counterparts in another.
 * All are matched by name; a missing layer or linetype is cloned, a missing plot style is not.
 * ZelTraitMap remembers the results by id and supplies a fallback if there is no counterpart.
 */
#include "base/data/ForeignTraits.h"

#include "host/db/Opened.h"
#include "host/db/cloning/IdMapping.h"
#include "host/db/objects/Dictionary.h"
#include "host/db/tables/SymbolTables.h"

using Volo::ErrorStatus;

ErrorStatus Zel::mapRecordToDatabase(XoDbObjectId record, XoDbDatabase* db, XoDbObjectId& mapped) {
    if (!db)
        return ErrorStatus::NoDatabase;
    XoDbOpened<XoDbSymbolTableRecord> opened(record);
    if (!opened)
        return opened.status();
    // Whatever is not a layer is taken for a linetype, so no other kind of record may be passed.
    const XoDbTable table = xoCast<XoDbLayerTableRecord>(opened.get()) ? XoDbTable::Layers : XoDbTable::Linetypes;
    const std::wstring name = opened->name();
    // The name and the table are all that is needed, so the record does not stay open during the
    // cloning.
    opened.close();

    // A record of the target maps to itself. Otherwise the name alone decides, even if the
    // settings of the two records differ.
    XoDbObjectId found = record.database() == db ? record : xodbFindRecord(*db, table, name.c_str());
    if (found.isNull()) {
        XoDbIdMapping mapping;
        if (const ErrorStatus status =
                db->wblockCloneObjects({record}, db->tableId(table), mapping, XoDbDatabase::kKeepExisting);
            status != ErrorStatus::Ok)
            return status;
        found = mapping.valueOf(record);
    }
    if (found.isNull())
        return ErrorStatus::KeyNotFound;
    // Written only on success, so the caller's value survives a failure.
    mapped = found;
    return ErrorStatus::Ok;
}

ErrorStatus Zel::mapPlotStyleToDatabase(XoDbObjectId plotStyle, XoDbDatabase* db, XoDbObjectId& mapped) {
    if (!db || !plotStyle.database())
        return ErrorStatus::NoDatabase;
    const XoDbOpened<XoDbDictionary> origin(plotStyle.database()->dictionaryId(XoDbHostDictionary::PlotStyleNames));
    const XoDbOpened<XoDbDictionary> target(db->dictionaryId(XoDbHostDictionary::PlotStyleNames));
    return origin && target ? target->find(origin->nameOf(plotStyle).c_str(), mapped) : ErrorStatus::KeyNotFound;
}

XoDbObjectId Zel::continuousLinetype(const XoDbDatabase& db) {
    return xodbFindRecord(db, XoDbTable::Linetypes, L"Continuous");
}

template <class Map>
XoDbObjectId ZelTraitMap::cached(XoDbObjectId id, Map map) {
    // These ids need no translation or have no target. The test also lets the functions passed as
    // `map` dereference `m_target`.
    if (id.isNull() || !m_target || id.database() == m_target)
        return id;
    const auto [known, isNew] = m_mapped.try_emplace(id);
    // A fallback is stored too, so a mapping that failed is not tried again for the same id.
    if (isNew)
        known->second = map();
    return known->second;
}

XoDbObjectId ZelTraitMap::layer(XoDbObjectId id) {
    return cached(id, [&] {
        XoDbObjectId mapped;
        const bool isMapped = Zel::mapRecordToDatabase(id, m_target, mapped) == ErrorStatus::Ok;
        return isMapped ? mapped : m_target->header().id(XoDbSetting::CurrentLayer);
    });
}

XoDbObjectId ZelTraitMap::linetype(XoDbObjectId id) {
    return cached(id, [&] {
        XoDbObjectId mapped;
        const bool isMapped = Zel::mapRecordToDatabase(id, m_target, mapped) == ErrorStatus::Ok;
        return isMapped ? mapped : Zel::continuousLinetype(*m_target);
    });
}

XoDbObjectId ZelTraitMap::plotStyle(XoDbObjectId id) {
    return cached(id, [&] {
        XoDbObjectId mapped;
        // The fallback is the foreign id itself, not a substitute from the target as for layers.
        return Zel::mapPlotStyleToDatabase(id, m_target, mapped) == ErrorStatus::Ok ? mapped : id;
    });
}
