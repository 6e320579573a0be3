/*
 * Keeps a hash map from grid cells to the objects whose boxes touch them. Inserting only notes the
 * object; the next query determines the boxes of all noted objects, moves them to their cells and
 * then collects the matching nodes. The stored box of an object is the only record of the cells
 * that list it, so boxes, cells and cell size must change together.
 */
#include "base/geometry/SpatialTree.h"

#include "base/display/StreamVolo.h"
#include "base/geometry/Constants.h"
#include "host/db/Opened.h"
#include "host/db/entities/Entity.h"

namespace {

constexpr double kMostCells = 64;  // an object that touches more cells is listed in the node for all space

}  // namespace

ZelSpatialTreeQueryPredicate::~ZelSpatialTreeQueryPredicate() = default;

// Negative cell numbers wrap around when they become unsigned, which is well defined. Different
// cells can share a hash value, as the map also compares the cells themselves.
size_t ZelSpatialTree::CellHash::operator()(const Cell& cell) const {
    return static_cast<size_t>(cell.x) * 73856093u ^ static_cast<size_t>(cell.y) * 19349663u ^
           static_cast<size_t>(cell.z) * 83492791u;
}

// The cells that a box touches.
struct ZelSpatialTree::CellRange {
    Cell first, last;

    CellRange(const XoDbExtents& box, double size)
        : first{at(box.minPoint().x, size), at(box.minPoint().y, size), at(box.minPoint().z, size)},
          last{at(box.maxPoint().x, size), at(box.maxPoint().y, size), at(box.maxPoint().z, size)} {}

    bool operator==(const CellRange&) const = default;
    // Calculated as a double, because three sides of up to 2e18 cells would overflow an integer
    // when multiplied.
    double count() const { return (last.x - first.x + 1.0) * (last.y - first.y + 1.0) * (last.z - first.z + 1.0); }
    bool holds(const Cell& cell) const {
        return cell.x >= first.x && cell.x <= last.x && cell.y >= first.y && cell.y <= last.y && cell.z >= first.z &&
               cell.z <= last.z;
    }
    template <class Visit>
    void forEach(const Visit& visit) const {
        for (int64_t x = first.x; x <= last.x; ++x)
            for (int64_t y = first.y; y <= last.y; ++y)
                for (int64_t z = first.z; z <= last.z; ++z)
                    visit(Cell{x, y, z});
    }

private:
    // Rounds down rather than towards zero, so that cells on both sides of the origin have the
    // same size: with size 16, -1 is in cell -1 and 16 in cell 1. The limit keeps the conversion
    // to an integer defined, and the difference of two cell numbers within 64 bits.
    static int64_t at(double coordinate, double size) {
        constexpr double kFarthest = 1e18;
        return static_cast<int64_t>(std::clamp(std::floor(coordinate / size), -kFarthest, kFarthest));
    }
};

ZelSpatialTree::ZelSpatialTree(XoDbDatabase* db, double cellSize) : m_db(db), m_cellSize(cellSize) {
    m_everywhere.box = {{-ZelGe::noDistance, -ZelGe::noDistance, -ZelGe::noDistance},
                        {ZelGe::noDistance, ZelGe::noDistance, ZelGe::noDistance}};
}
ZelSpatialTree::~ZelSpatialTree() = default;

void ZelSpatialTree::insert(XoDbObjectId id) {
    m_pending.insert(id);
}

void ZelSpatialTree::remove(XoDbObjectId id) {
    // Without this, an object that was inserted and then removed would come back with the next
    // query.
    m_pending.erase(id);
    place(id, {});
}

void ZelSpatialTree::setCellSize(double size) {
    if (size == m_cellSize)
        return;
    m_cellSize = size;
    // The old boxes can't be used to find the old cells once the size is different, so all nodes
    // are emptied and each object is placed anew by the next query. Pointers to cell nodes from
    // earlier queries become invalid.
    for (const auto& [id, box] : m_boxes)
        m_pending.insert(id);
    m_boxes.clear();
    m_cells.clear();
    m_everywhere.ids.clear();
}

void ZelSpatialTree::collectBounds(const XoDbObjectIdArray& ids, const BoundsCollector& collect) const {
    for (const XoDbObjectId id : ids)
        if (const XoDbOpened<XoDbEntity> entity(id); entity)
            if (XoDbExtents box; entity->getGeomExtents(box) == Volo::ErrorStatus::Ok)
                collect(id, box);
}

void ZelSpatialTree::bringUpToDate() {
    if (m_pending.empty())
        return;
    // Starts with all pending objects and loses those that report a box. What remains has no
    // extents or couldn't be opened, and is taken out of the tree below. The collector gets a copy
    // of the ids, so erasing from the set meanwhile does no harm.
    std::set<XoDbObjectId> withoutBox = std::exchange(m_pending, {});
    collectBounds(XoDbObjectIdArray(withoutBox.begin(), withoutBox.end()),
                  [&](XoDbObjectId id, const XoDbExtents& box) {
                      withoutBox.erase(id);
                      place(id, box);
                  });
    for (const XoDbObjectId id : withoutBox)
        place(id, {});
}

// Updates the cells of an object. An empty box removes the object. Cells that still contain it are not changed, so that
// pointers to their nodes stay valid.
void ZelSpatialTree::place(XoDbObjectId id, const XoDbExtents& box) {
    const auto known = m_boxes.find(id);
    const XoDbExtents before = known != m_boxes.end() ? known->second : XoDbExtents();
    // With size 16, a box that moves from x = 10..40 to x = 20..50 changes from cells 0..2 to
    // 1..3. Only cell 3 gains the object and only cell 0 loses it.
    const CellRange from(before, m_cellSize), to(box, m_cellSize);
    const auto isInCells = [](const XoDbExtents& of, const CellRange& range) {
        // A box of 4 x 4 x 4 cells is still listed in its 64 cells, but one of 5 x 4 x 4 goes to
        // the node for all space.
        return !of.isEmpty() && range.count() <= kMostCells;
    };
    const bool wasInCells = isInCells(before, from), isNowInCells = isInCells(box, to);

    if (isNowInCells)
        to.forEach([&](const Cell& cell) {
            if (wasInCells && from.holds(cell))
                return;
            // Nodes are held by pointer, so they stay where they are when the map grows.
            std::unique_ptr<Node>& node = m_cells[cell];
            if (!node) {
                const XoGePoint3d corner(cell.x * m_cellSize, cell.y * m_cellSize, cell.z * m_cellSize);
                node = std::make_unique<Node>();
                node->box = {corner, corner + XoGeVector3d(m_cellSize, m_cellSize, m_cellSize)};
            }
            node->ids.append(id);
        });
    if (wasInCells)
        from.forEach([&](const Cell& cell) {
            if (isNowInCells && to.holds(cell))
                return;
            // The cell must exist, since the stored box says that the object was listed there.
            const auto at = m_cells.find(cell);
            at->second->ids.remove(id);
            if (at->second->ids.isEmpty())
                m_cells.erase(at);
        });
    const bool wasEverywhere = !before.isEmpty() && !wasInCells, isNowEverywhere = !box.isEmpty() && !isNowInCells;
    if (isNowEverywhere && !wasEverywhere)
        m_everywhere.ids.append(id);
    else if (wasEverywhere && !isNowEverywhere)
        m_everywhere.ids.remove(id);

    // Must come last and match the cells just written, because the next call derives the cells to
    // clear from it.
    if (box.isEmpty())
        m_boxes.erase(id);
    else
        m_boxes[id] = box;
}

// An object can be listed in several of the returned nodes, and a node can list objects that lie
// outside the searched box, so callers must check for both.
std::vector<const ZelSpatialTree::Node*> ZelSpatialTree::query(const ZelSpatialTreeQueryPredicate& predicate) {
    // Must precede the update, so that objects inserted by a subclass are found by this same
    // query.
    prepareQuery();
    bringUpToDate();
    std::vector<const Node*> found;
    const auto ask = [&](const Node& node) {
        if (predicate.wants(node.box))
            found.push_back(&node);
    };
    const CellRange searched(predicate.searched(), m_cellSize);
    // Takes the shorter way: a search of 3 x 3 x 3 cells does 27 lookups if there are 1000 nodes,
    // but goes through the nodes if there are only 10.
    if (searched.count() <= static_cast<double>(m_cells.size())) {
        searched.forEach([&](const Cell& cell) {
            if (const auto at = m_cells.find(cell); at != m_cells.end())
                ask(*at->second);
        });
    } else {
        for (const auto& [cell, node] : m_cells)
            if (searched.holds(cell))
                ask(*node);
        // Gives the same order by x, y and z as the lookups above, instead of the arbitrary order
        // of the hash map.
        std::sort(found.begin(), found.end(), [](const Node* a, const Node* b) {
            const XoGePoint3d &p = a->box.minPoint(), &q = b->box.minPoint();
            return std::tie(p.x, p.y, p.z) < std::tie(q.x, q.y, q.z);
        });
    }
    if (!m_everywhere.ids.isEmpty())
        ask(m_everywhere);
    return found;
}

void ZelSpatialTree::drawNode(const Node& node, ZelStreamVolo& stream) const {
    // Compares addresses, so the node must be the one returned by a query of this tree, not a
    // copy.
    if (&node == &m_everywhere)
        return;  // this node has no edges
    const XoGeVector3d size = node.box.size();
    stream.drawBoundBlock({node.box.minPoint(), {size.x, 0, 0}, {0, size.y, 0}, {0, 0, size.z}});
}
