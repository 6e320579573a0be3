// Which walls of a drawing meet at their ends. The graph is rebuilt at the first query after a wall has changed.
#pragma once

#include <unordered_map>

#include "base/session/DatabaseData.h"
#include "host/db/Reactors.h"

class ZelConnectionGraph : public XoDbDatabaseReactor {
public:
    explicit ZelConnectionGraph(XoDbDatabase* db);

    static ZelConnectionGraph* of(XoDbDatabase* db);  // Returns null for a drawing without walls.

    // Returns the walls of the same block that share an end point with this one, sorted by id.
    XoDbObjectIdArray connectedTo(XoDbObjectId wall);
    void rebuild(bool onlyIfOutdated);
    int rebuildCount() const { return m_rebuildCount; }

    void objectAppended(XoDbDatabase*, const XoDbObject* object) override { note(object); }
    void objectReAppended(XoDbDatabase*, const XoDbObject* object) override { note(object); }
    void objectUnAppended(XoDbDatabase*, const XoDbObject* object) override { note(object); }
    void objectModified(XoDbDatabase*, const XoDbObject* object) override { note(object); }
    void objectErased(XoDbDatabase*, const XoDbObject* object, bool) override { note(object); }

private:
    void note(const XoDbObject* object);

    XoDbDatabase* m_database;
    std::unordered_map<XoDbObjectId, XoDbObjectIdArray> m_connections;
    bool m_isOutdated = true;
    int m_rebuildCount = 0;
};

// Owns the graph of one drawing. The session registers this class under kName.
class ZelConnectionData : public ZelDatabaseData {
    XO_CLASS(ZelConnectionData)

public:
    static constexpr const wchar_t* kName = L"ZelConnections";

    ZelConnectionGraph& graph();  // It is made at the first call.

private:
    std::unique_ptr<ZelConnectionGraph> m_graph;
};
