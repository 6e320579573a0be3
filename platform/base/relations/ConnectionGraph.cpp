// End points are sorted into the cells of a plan grid. Two points that meet lie in the same cell or in adjacent ones.
#include "base/relations/ConnectionGraph.h"

#include <cmath>
#include <map>

#include "base/app/Decorators.h"
#include "base/entity/Prisms.h"
#include "base/session/Session.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"

ZEL_CLASS_BODY(ZelConnectionData, ZelDatabaseData, xorxMake<ZelConnectionData>)

namespace {

// This is also the side of a grid cell, so the cells of two points that meet differ by at most one
// in each direction.
constexpr double kLargestGap = 1e-6;

struct WallEnd {
    XoDbObjectId wall, block;
    XoGePoint3d point;

    // The distance is measured in space although the grid is a plan grid: ends that lie above one
    // another share a cell but don't meet.
    bool meets(const WallEnd& other) const {
        return wall != other.wall && block == other.block && point.distanceTo(other.point) <= kLargestGap;
    }
};

std::vector<WallEnd> wallEnds(XoDbDatabase* db) {
    std::vector<WallEnd> ends;
    // Each wall gives two ends, at x = 0 and x = length in its own coordinates, moved to those of
    // its block. A wall that can't be opened gives none.
    db->forEachObject(ZelDbWall::desc(), [&](XoDbObjectId id) {
        if (const XoDbOpened<ZelDbWall> wall(id); wall)
            for (const double x : {0.0, wall->length()})
                ends.push_back({id, wall->ownerId(), wall->localToWorld() * XoGePoint3d(x, 0, 0)});
    });
    return ends;
}

using Cell = std::pair<double, double>;

// Rounding down keeps the cells equally wide on both sides of zero: x = 0.5e-6 gives cell 0 and x
// = -0.5e-6 gives cell -1. The numbers stay doubles because a coordinate of 10000 already gives
// 1e10, too much for a 32-bit integer.
Cell cellOf(const XoGePoint3d& point) {
    return {std::floor(point.x / kLargestGap), std::floor(point.y / kLargestGap)};
}

}  // namespace

ZelConnectionGraph& ZelConnectionData::graph() {
    if (!m_graph)
        m_graph = std::make_unique<ZelConnectionGraph>(database());
    return *m_graph;
}

ZelConnectionGraph::ZelConnectionGraph(XoDbDatabase* db) : m_database(db) {
    db->addReactor(this);
}

ZelConnectionGraph* ZelConnectionGraph::of(XoDbDatabase* db) {
    const ZelDatabaseDataRegistration* const all = ZelDatabaseDataRegistry::registration(ZelConnectionData::kName);
    // The walls are counted before graph() is called, so that no graph is made for a drawing that
    // has none. The result is also null if the data class is not registered or the session has no
    // data for the drawing.
    if (!all || !zelBaseDatabaseData(zelBaseSession(), db) || db->dbInstanceCount(ZelDbWall::desc()) == 0)
        return nullptr;
    auto* const data = xoCast<ZelConnectionData>(all->find(db));
    return data ? &data->graph() : nullptr;
}

// The flag is only raised here and is lowered by rebuild(), so ten changes between two queries
// cost one rebuild.
void ZelConnectionGraph::note(const XoDbObject* object) {
    // Another object can have taken the place of a wall.
    m_isOutdated = m_isOutdated || object->isKindOf(ZelDbWall::desc()) || m_connections.contains(object->id());
}

void ZelConnectionGraph::rebuild(bool onlyIfOutdated) {
    if (onlyIfOutdated && !m_isOutdated)
        return;
    m_connections.clear();
    std::map<Cell, std::vector<WallEnd>> cells;
    const auto connect = [&](const WallEnd& end, const Cell& cell) {
        const auto found = cells.find(cell);
        if (found == cells.end())
            return;
        for (const WallEnd& other : found->second)
            if (end.meets(other)) {
                m_connections[end.wall].append(other.wall);
                m_connections[other.wall].append(end.wall);
            }
    };
    // An end is compared with those stored before it and is stored afterwards. Each meeting pair
    // is thus found once, and connect() enters it for both walls.
    for (const WallEnd& end : wallEnds(m_database)) {
        const Cell home = cellOf(end.point);
        // The neighbours are needed because a border can lie between two ends that meet: x =
        // 0.9e-6 is in cell 0 and x = 1.1e-6 in cell 1.
        for (const double x : {home.first - 1, home.first, home.first + 1})
            for (const double y : {home.second - 1, home.second, home.second + 1})
                connect(end, {x, y});
        cells[home].push_back(end);
    }
    m_isOutdated = false;
    ++m_rebuildCount;
}

XoDbObjectIdArray ZelConnectionGraph::connectedTo(XoDbObjectId wall) {
    rebuild(true);
    const auto found = m_connections.find(wall);
    XoDbObjectIdArray walls = found == m_connections.end() ? XoDbObjectIdArray() : found->second;
    // Two walls that meet at both ends are entered twice. Sorting brings the duplicates together,
    // which std::unique needs, and works on a copy of the stored list.
    std::sort(walls.begin(), walls.end());
    walls.erase(std::unique(walls.begin(), walls.end()), walls.end());
    return walls;
}
