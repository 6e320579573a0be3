#pragma once

#include <functional>
#include <memory>
#include <set>
#include <unordered_map>

#include "host/db/ObjectId.h"
#include "host/ge/Extents.h"

class ZelStreamVolo;

// Decides which cells a query returns.
class ZelSpatialTreeQueryPredicate {
public:
    virtual ~ZelSpatialTreeQueryPredicate();
    virtual bool wants(const XoDbExtents& cell) const = 0;
    virtual XoDbExtents searched() const = 0;  // `wants` is called only for cells that touch this box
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

// Finds objects by their position. Space is divided into cubic cells, each of which lists the objects whose bounding
// boxes touch it. The boxes are not determined until the next query, so that many changes in a row cost little.
class ZelSpatialTree {
public:
    struct Node {
        XoDbExtents box;  // the cell; one node for objects that are too large for cells covers all space
        XoDbObjectIdArray ids;
    };

    explicit ZelSpatialTree(XoDbDatabase* db, double cellSize = 16.0);
    virtual ~ZelSpatialTree();
    ZelSpatialTree(const ZelSpatialTree&) = delete;
    ZelSpatialTree& operator=(const ZelSpatialTree&) = delete;

    XoDbDatabase* database() const { return m_db; }
    void insert(XoDbObjectId id);  // must be called again after the object has changed
    void remove(XoDbObjectId id);
    void setCellSize(double size);  // a different size replaces all nodes
    // A pointer to a node is valid while its cell contains objects.
    std::vector<const Node*> query(const ZelSpatialTreeQueryPredicate& predicate);
    void drawNode(const Node& node, ZelStreamVolo& stream) const;  // the twelve edges of the cell

protected:
    // Calls `collect` with the bounding box of each object. Objects without a box are not found by queries. The default
    // uses the extents of entities.
    using BoundsCollector = std::function<void(XoDbObjectId id, const XoDbExtents& box)>;
    virtual void collectBounds(const XoDbObjectIdArray& ids, const BoundsCollector& collect) const;
    // Called at the beginning of each query, so that a subclass can put off inserting its objects until then.
    virtual void prepareQuery() {}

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
    std::unordered_map<XoDbObjectId, XoDbExtents> m_boxes;  // the objects in the tree, with the boxes used
    std::set<XoDbObjectId> m_pending;                       // the objects inserted since the last query
};
