// What layouts, external references and the clone engine may do to blocks and record names. Used inside this folder.
#pragma once

#include "host/db/BlockTableRecord.h"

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
    // Its own list, also of a reference.
    static XoDbObjectIdArray& entities(XoDbBlockTableRecord& block) { return block.m_entities; }
};
