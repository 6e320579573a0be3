// Gives layouts, external references, the clone engine and the repair of files access to private data of blocks and
// records. Only `host/db` uses it.
#pragma once

#include "host/db/objects/Dictionary.h"
#include "host/db/tables/BlockTableRecord.h"

class XoDbBlockAccess {
public:
    using ReferenceKind = XoDbBlockTableRecord::ReferenceKind;

    // Sets any name, also "Ref|Name" or "*Name", and doesn't check whether it is used.
    static void setNameUnchecked(XoDbSymbolTableRecord& record, const std::wstring& name) {
        record.setNameUnchecked(name);
    }
    // Write and read the name and the values of a record, without what every object has.
    static Volo::ErrorStatus fileOut(const XoDbSymbolTableRecord& record, XoDbDwgFiler& filer) {
        return record.fileOut(&filer);
    }
    static Volo::ErrorStatus fileIn(XoDbSymbolTableRecord& record, XoDbDwgFiler& filer) {
        return record.fileIn(&filer);
    }
    static void setLayout(XoDbBlockTableRecord& block, XoDbObjectId layout) { block.m_layout = layout; }
    static void setReference(XoDbBlockTableRecord& block, ReferenceKind kind, const std::wstring& path) {
        block.m_referenceKind = kind;
        block.m_path = path;
    }
    static bool isUnloaded(const XoDbBlockTableRecord& block) { return block.m_isUnloaded; }
    static void setUnloaded(XoDbBlockTableRecord& block, bool isUnloaded) { block.m_isUnloaded = isUnloaded; }
    // Adds a record that is already in the drawing to the table's list.
    static void addRecord(XoDbSymbolTable& table, XoDbSymbolTableRecord& record) {
        table.index();
        table.m_records.push_back(record.id());
        table.m_byName.add(record.m_name, record.id());
    }
    static void setRecords(XoDbSymbolTable& table, XoDbTable kind, const XoDbObjectIdArray& records) {
        table.m_kind = kind;
        table.m_records = records;
        table.m_isIndexed = false;
    }
    static std::wstring freeAnonymousName(XoDbSymbolTable& table, const std::wstring& stem) {
        return table.freeAnonymousName(stem);
    }
    static void addEntry(XoDbDictionary& dictionary, const std::wstring& key, XoDbObjectId id) {
        dictionary.m_entries.add(key, id);
    }
    // Removes an object that gets another owner from the list of its block or dictionary.
    static Volo::ErrorStatus removeFromOwner(const XoDbObject& object);
    // The block's own list of entities, also for an external reference.
    static XoDbObjectIdArray& entities(XoDbBlockTableRecord& block) { return block.m_entities; }
};
