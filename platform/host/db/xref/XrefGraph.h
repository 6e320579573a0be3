// A graph of the external references of a drawing, including nested ones.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "host/db/ObjectId.h"
#include "host/rx/ErrorStatus.h"

class XoDbXrefGraphNode {
public:
    enum Flag : int { kFirstLevel = 0x10 };

    const wchar_t* name() const { return m_name.c_str(); }  // name of the reference; file name for the root
    XoDbObjectId btrId() const { return m_block; }          // its block record; null for the root
    XoDbDatabase* database() const { return m_database; }   // null if it is not loaded
    int xrefStatus() const { return m_status; }             // an XoDbBlockTableRecord::ReferenceStatus
    int flags() const { return m_flags; }
    bool isGhost() const { return !m_database; }
    bool isMarked() const { return m_isMarked; }
    void setMarked(bool isMarked) { m_isMarked = isMarked; }
    int numOut() const { return static_cast<int>(m_references.size()); }  // number of references it contains
    XoDbXrefGraphNode* out(int index) const { return m_references[static_cast<size_t>(index)]; }

private:
    friend class XoDbXrefGraph;
    std::wstring m_name;
    XoDbObjectId m_block;
    XoDbDatabase* m_database = nullptr;
    int m_status = 0, m_flags = 0;
    bool m_isMarked = false;
    std::vector<XoDbXrefGraphNode*> m_references;
};

class XoDbXrefGraph {
public:
    bool isEmpty() const { return m_nodes.empty(); }
    int numNodes() const { return static_cast<int>(m_nodes.size()); }
    XoDbXrefGraphNode* xrefNode(int index) const { return m_nodes[static_cast<size_t>(index)].get(); }
    XoDbXrefGraphNode* xrefNode(const wchar_t* name) const;           // null if there is none
    XoDbXrefGraphNode* xrefNode(const XoDbDatabase* database) const;  // null if there is none
    XoDbXrefGraphNode* hostDwg() const { return isEmpty() ? nullptr : m_nodes.front().get(); }

    // The graph is empty if the drawing has no references. `includeGhosts` adds references that are not loaded.
    Volo::ErrorStatus build(XoDbDatabase& database, bool includeGhosts);

private:
    XoDbXrefGraphNode& add();
    std::vector<std::unique_ptr<XoDbXrefGraphNode>> m_nodes;
};
