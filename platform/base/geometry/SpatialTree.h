#pragma once

#include <functional>
#include <memory>
#include <set>
#include <unordered_map>

#include "host/db/ObjectId.h"
#include "host/ge/Extents.h"

class ZelStreamVolo;

// Which cells a query wants.
class ZelSpatialTreeQueryPredicate {
public:
    virtual ~ZelSpatialTreeQueryPredicate();
    virtual bool wants(const XoDbExtents& cell) const = 0;
    virtual XoDbExtents searched() const = 0;  // cells outside are not even asked
};

class ZelSpatialTreeQueryPredicatePoint : public ZelSpatialTreeQueryPredicate {
public:
    explicit ZelSpatialTreeQueryPredicatePoint(const XoGePoint3d& point) : m_point(point) {}
    bool wants(const XoDbExtents& cell) const override { return cell.contains(m_point); }
    XoDbExtents searched() const override { return {m_point, m_point}; }

private:
    XoGePoint3d m_point;
};

class ZelSpatialTreeQueryPredicateBox : public ZelSpatialTreeQueryPredicate {
public:
    explicit ZelSpatialTreeQueryPredicateBox(const XoDbExtents& box) : m_box(box) {}
    bool wants(const XoDbExtents& cell) const override { return cell.meets(m_box); }
    XoDbExtents searched() const override { return m_box; }

private:
    XoDbExtents m_box;
};

// Finds objects by place. Space is cut into cubic cells, each with the ids whose boxes touch it. Boxes are asked for
// when a query needs them, so that a burst of changes costs little.
class ZelSpatialTree {
public:
    struct Node {
        XoDbExtents box;  // of the cell; all space for the node of objects too large for cells
        XoDbObjectIdArray ids;
    };

    explicit ZelSpatialTree(XoDbDatabase* db, double cellSize = 16.0);
    virtual ~ZelSpatialTree();
    ZelSpatialTree(const ZelSpatialTree&) = delete;
    ZelSpatialTree& operator=(const ZelSpatialTree&) = delete;

    XoDbDatabase* database() const { return m_db; }
    void insert(XoDbObjectId id);  // again: its box is asked for anew
    void remove(XoDbObjectId id);
    void setCellSize(double size);  // A different size replaces all nodes.
    // Pointers hold while the cell has ids.
    std::vector<const Node*> query(const ZelSpatialTreeQueryPredicate& predicate);
    void drawNode(const Node& node, ZelStreamVolo& stream) const;  // the twelve edges of the cell

protected:
    // Reports the box of each id; ids without one stay outside the tree. By default the extents of the drawing's
    // entities.
    using BoundsCollector = std::function<void(XoDbObjectId id, const XoDbExtents& box)>;
    virtual void collectBounds(const XoDbObjectIdArray& ids, const BoundsCollector& collect) const;

private:
    struct Cell {
        int64_t x, y, z;
        bool operator==(const Cell&) const = default;
    };
    struct CellHash {
        size_t operator()(const Cell& cell) const;
    };
    struct CellRange;

    void bringUpToDate();
    void place(XoDbObjectId id, const XoDbExtents& box);

    XoDbDatabase* m_db;
    double m_cellSize;
    std::unordered_map<Cell, std::unique_ptr<Node>, CellHash> m_cells;
    Node m_everywhere;
    std::unordered_map<XoDbObjectId, XoDbExtents> m_boxes;  // what is in the tree, and under which box
    std::set<XoDbObjectId> m_pending;                       // inserted since the last query
};
