/*
 * Builds the graph breadth first from the root drawing, whose node comes first. The list of nodes
 * is also the queue: build() appends a node for a drawing it meets for the first time and later
 * goes through the records of that drawing. The graph owns the nodes, so build() invalidates the
 * pointers handed out before.
 */
#include "host/db/xref/XrefGraph.h"

#include "host/db/DatabaseParts.h"
#include "host/db/ObjectAccess.h"
#include "host/db/xref/ExternalReferences.h"
#include "system/files/Path.h"
#include "system/text/Text.h"

using Volo::ErrorStatus;

XoDbXrefGraphNode* XoDbXrefGraph::xrefNode(const wchar_t* name) const {
    for (const auto& node : m_nodes)
        if (name && xoEqualNoCase(node->m_name, name))
            return node.get();
    return nullptr;
}

XoDbXrefGraphNode* XoDbXrefGraph::xrefNode(const XoDbDatabase* database) const {
    for (const auto& node : m_nodes)
        if (database && node->m_database == database)
            return node.get();
    return nullptr;
}

XoDbXrefGraphNode& XoDbXrefGraph::add() {
    return *m_nodes.emplace_back(std::make_unique<XoDbXrefGraphNode>());
}

// The graph is also built when commands end, so going through all blocks of the drawing is left out where possible.
static XoDbObjectIdArray recordsOf(const XoDbDatabase& drawing, bool includeGhosts) {
    if (includeGhosts)
        return xodbReferenceBlocks(drawing);
    XoDbObjectIdArray loaded;
    for (const auto& [id, state] : drawing.parts().references)
        if (state.loaded && !id.isErased())
            loaded.append(id);
    return loaded;
}

ErrorStatus XoDbXrefGraph::build(XoDbDatabase& database, bool includeGhosts) {
    m_nodes.clear();
    XoDbXrefGraphNode& root = add();
    root.m_name = XoPath::name(database.getFilename());
    root.m_database = &database;
    root.m_status = XoDbBlockTableRecord::kResolved;
    // The nodes are allocated one by one, so `node` and `root` stay valid while the vector grows.
    for (size_t i = 0; i < m_nodes.size(); ++i) {  // the loop adds nodes
        XoDbXrefGraphNode& node = *m_nodes[i];
        if (!node.m_database)
            continue;
        for (const XoDbObjectId id : recordsOf(*node.m_database, includeGhosts)) {
            const auto* block = XoDbObjectAccess::peek<XoDbBlockTableRecord>(id);
            XoDbDatabase* drawing = block->referenceDatabase();
            // For a null drawing this finds nothing, so each record that isn't loaded gets a node
            // of its own.
            XoDbXrefGraphNode* shown = xrefNode(drawing);  // several references can show the same file
            if (!shown && (drawing || includeGhosts)) {
                shown = &add();
                shown->m_name = block->name();
                shown->m_block = id;
                shown->m_database = drawing;
                shown->m_status = block->referenceStatus();
            }
            if (!shown)
                continue;
            // A file shown both by the root and by a nested drawing has one node, and keeps the
            // flag whichever comes first.
            shown->m_flags |= i == 0 ? XoDbXrefGraphNode::kFirstLevel : 0;
            // Two records in one drawing that show the same file enter its node twice, so numOut()
            // counts both.
            node.m_references.push_back(shown);
        }
    }
    if (m_nodes.size() == 1 && root.m_references.empty())
        m_nodes.clear();
    return ErrorStatus::Ok;
}

ErrorStatus xoedGetCurDwgXrefGraph(XoDbDatabase* database, XoDbXrefGraph& graph, bool includeGhosts) {
    return database ? graph.build(*database, includeGhosts) : ErrorStatus::NoDatabase;
}
ErrorStatus xoedGetCurDwgXrefGraph(XoDbXrefGraph& graph, bool includeGhosts) {
    return xoedGetCurDwgXrefGraph(xodbWorkingDatabase(), graph, includeGhosts);
}
