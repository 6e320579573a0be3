/*
 * Reads a style's texts from its record, or from data handed over at construction. ZelDiImpStyle
 * opens the record by styleId(), which ZelDiImpStyleData overrides to find the id on first demand.
 */
#include "styles/browser/Style.h"

#include "base/data/ObjectPtr.h"
#include "styles/browser/DatabaseCache.h"

using Volo::ErrorStatus;

ZelDiImpStyle::ZelDiImpStyle(ZelDiStyleData data, ZelRmCString fullPath, ZelRmCString name, XoDbObjectId id)
    : ZelDiImpStyleBase(std::move(data)), m_id(id), m_name(std::move(name)), m_fullPath(std::move(fullPath)) {}

ErrorStatus ZelDiImpStyle::getDisplayName(ZelRmCString& text) {
    const ZelObjExPtr<ZelDbDictRecord> record(styleId(), XoDb::OpenMode::ForRead);
    text = record ? record->displayName() : ZelRmCString();
    return record.status();
}

ErrorStatus ZelDiImpStyle::getDescription(XoString& text) {
    const ZelObjExPtr<ZelDbDictRecord> record(styleId(), XoDb::OpenMode::ForRead);
    // On failure the text keeps what the caller had in it, whereas getDisplayName empties it.
    if (record)
        text = record->description().c_str();
    return record.status();
}

ZelDiImpStyleData::ZelDiImpStyleData(ZelDiStyleData data, ZelRmCString fullPath, const ZelDictionaryDataItem& item)
    : ZelDiImpStyle(std::move(data), std::move(fullPath), item.name, {}), m_description(item.description) {}

const XoDbObjectId& ZelDiImpStyleData::styleId() {
    // An id that is still null is looked up again, so a style whose file could not be read can
    // succeed on a later call.
    if (m_id.isNull())
        m_id = data().dictionaryIn(ZelDiImpDatabaseCache::instance().getDatabase(fullPath())).idOf(name().c_str());
    return m_id;
}

ErrorStatus ZelDiImpStyleData::getDescription(XoString& text) {
    text = m_description.c_str();
    return ErrorStatus::Ok;
}
