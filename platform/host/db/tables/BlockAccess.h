// What layouts, external references and the clone engine may do to blocks and record names. Used inside this folder.
#pragma once

#include "host/db/objects/Dictionary.h"
#include "host/db/tables/BlockTableRecord.h"

class XoDbBlockAccess {
public:
    using ReferenceKind = XoDbBlockTableRecord::ReferenceKind;

    // Any name, "Ref|Name" and "*Name" too, without asking whether it is taken.
    static void keepName(XoDbSymbolTableRecord& record, const std::wstring& name) { record.keepName(name); }
    static void setLayout(XoDbBlockTableRecord& block, XoDbObjectId layout) { block.m_layout = layout; }
    static void setReference(XoDbBlockTableRecord& block, ReferenceKind kind, const std::wstring& path) {
        block.m_referenceKind = kind;
        block.m_path = path;
    }
    static bool isUnloaded(const XoDbBlockTableRecord& block) { return block.m_isUnloaded; }
    static void setUnloaded(XoDbBlockTableRecord& block, bool isUnloaded) { block.m_isUnloaded = isUnloaded; }
    // Enters a record that has its place already.
    static void addRecord(XoDbSymbolTable& table, XoDbSymbolTableRecord& record) {
        table.index();
        table.m_records.push_back(record.id());
        table.m_byName.add(record.m_name, record.id());
    }
    static std::wstring freeAnonymousName(XoDbSymbolTable& table, const std::wstring& stem) {
        return table.freeAnonymousName(stem);
    }
    static void addEntry(XoDbDictionary& dictionary, const std::wstring& key, XoDbObjectId id) {
        dictionary.m_entries.add(key, id);
    }
    // Takes an object that gets another owner out of the list of its block or dictionary.
    static Volo::ErrorStatus leaveOwner(const XoDbObject& object);
    // Its own list, also of a reference.
    static XoDbObjectIdArray& entities(XoDbBlockTableRecord& block) { return block.m_entities; }
};
