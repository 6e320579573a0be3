// Lays nodes along another curve, its base. It stores distances only and reads the base whenever it needs a point, so
// it is never out of date. Without a base that can be read it has no nodes and draws nothing.
#pragma once

#include <optional>

#include "base/layout/Hosts.h"
#include "base/layout/LayoutAxis.h"

struct ZelLayoutNode {
    int32_t key = 0;      // the node's number for anchors; it stays the same when other nodes are removed
    double distance = 0;  // along the base from its start
};

class ZelHostCurve;

class ZelDbLayoutCurve : public ZelDbNodeHost {
    XO_CLASS(ZelDbLayoutCurve)

public:
    XoDbObjectId baseCurveId() const { return m_baseId; }
    // Returns InvalidInput for a curve that is endless, has no length, or itself follows this layout curve.
    Volo::ErrorStatus setBaseCurve(XoDbObjectId id);

    // Unit vectors. X is the direction in which the base starts, and Z is the normal of its plane.
    XoGeVector3d xDirection() const;
    XoGeVector3d yDirection() const;
    XoGeVector3d zDirection() const;

    // The nodes of the former mode become those of the new one, unless that is repeat mode.
    ZelLayoutMode layoutMode() const { return m_mode; }
    Volo::ErrorStatus setLayoutMode(ZelLayoutMode mode);
    // The offsets are not used in manual mode. They may overlap, which leaves no nodes.
    double startOffset() const { return m_startOffset; }
    double endOffset() const { return m_endOffset; }
    Volo::ErrorStatus setStartOffset(double offset);
    Volo::ErrorStatus setEndOffset(double offset);
    bool hasRoomBetween(double startOffset, double endOffset) const;  // true without a base
    double spacing() const { return m_spacing; }
    Volo::ErrorStatus setSpacing(double spacing);  // OutOfRange if it would give too many nodes

    // To be called after a change to repeat mode, once the offsets and the spacing are set. A node that lies on one of
    // the former nodes takes over its key, and with it the anchored objects.
    void takeKeysByPlace(std::vector<ZelLayoutNode> former);

    // Takes the mode, the offsets, the spacing and the nodes of another layout curve.
    Volo::ErrorStatus copyLayoutFrom(const ZelDbLayoutCurve& other);

    // Manual nodes come in the order in which they were added. One that lies beyond a shortened base is kept, but has
    // no point. A single evenly spaced node lies in the middle. On a closed base without offsets, evenly spaced nodes
    // go all the way round, so that the last one does not fall on the first.
    std::vector<ZelLayoutNode> layoutNodes() const;
    int32_t nodeCount() const { return static_cast<int32_t>(layoutNodes().size()); }
    std::optional<ZelLayoutNode> nodeAtIndex(int32_t index) const;
    // These return NotApplicable in repeat mode, and OutOfRange for a distance or an index that the curve lacks.
    // Between evenly spaced nodes, a new one pushes the others apart.
    Volo::ErrorStatus addNode(double distance);
    Volo::ErrorStatus removeNode(int32_t index);
    // Spreads this many nodes. The first ones keep their keys, and new ones get the next higher keys, so that objects
    // return to nodes that were taken away. Returns NotApplicable unless the nodes are evenly spaced.
    Volo::ErrorStatus setNodeCount(int32_t count);
    // Moves a manual node to the place on the base that is nearest to the point.
    Volo::ErrorStatus moveNode(const ZelLayoutNode& node, const XoGePoint3d& point);

    struct PlacedNode {
        ZelLayoutNode node;
        XoGePoint3d point;
    };
    std::vector<PlacedNode> nodesOn(const XoGeCurve3d& base) const;  // as if the base had this shape
    // For a base that was cut into pieces. If this has moved nodes, puts them back and makes them manual. Those that
    // are no longer on the base are kept without a point, and stay so when the base gets longer.
    Volo::ErrorStatus putNodesBack(const std::vector<PlacedNode>& former);

    // Manual nodes follow a stretch of the base like anchored objects, but are kept beyond its ends.
    void followStretch(const ZelHostCurve& formerBase, const ZelHostCurve& base);

    int32_t nodeAt(const XoGePoint3d& point) const override;
    Volo::ErrorStatus nodes(XoArray<int32_t>& numbers) const override;
    Volo::ErrorStatus nodePoint(int32_t number, XoGePoint3d& point) const override;

    // False after the curve was moved or rotated without its base. `returnToBase` puts it back.
    bool isOnBase() const;
    Volo::ErrorStatus returnToBase() { return setCoordinateSystem(frameOnBase()); }
    std::unique_ptr<XoGeCurve3d> getCurve() const override;  // that of the base
    bool hasEdgeOnCurve() const override { return true; }
    Volo::ErrorStatus plane(XoGePlane& plane, int& planarity) const override;  // that of the base
    XoGeMatrix3d getEcs() const override { return frameOnBase(); }
    bool isAnchorHostCurve() const override { return true; }
    bool canBeAnchored() const override { return false; }
    const wchar_t* layerKeyName() const override;
    static constexpr XoGuid kWrapper{"{B7E2F1C4-3A5D-4C86-9E10-6F2D8A47C053}"};
    XoGuid automationClass() const override { return kWrapper; }
    void initFromDatabase(XoDbDatabase* db) override;
    // Draws a cross at each node. Without nodes it draws the base's path, so that it can still be picked.
    void displayItems(const ZelDbDispRep& representation, ZelDispItems& items) const override;
    void relations(ZelRelations& out) const override;
    void neededEntities(XoDbObjectIdArray& ids) const override { ids.append(m_baseId); }
    void follow(XoDbObjectId cause) override;

protected:
    void scaleSizes(double factor) override;
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    struct BaseSize {
        double length = 0;  // 0 without a base
        bool isClosed = false;
    };

    template <class Read>
    auto readBase(const Read& read) const;  // returns what `read` does, or a default value if the base cannot be read
    static BaseSize sizeOf(const XoGeCurve3d* base);
    BaseSize baseSize() const { return sizeOf(getCurve().get()); }
    double baseLength() const { return baseSize().length; }
    XoGeVector3d upOnBase() const;
    XoGeMatrix3d frameOnBase() const;
    bool leadsBackHere(XoDbObjectId id) const;
    size_t nodeCountOn(double length) const;
    ZelLayoutNode nodeOn(const BaseSize& base, size_t index) const;
    std::vector<ZelLayoutNode> layoutNodesOn(const BaseSize& base) const;
    std::vector<PlacedNode> placedNodes() const;
    // In repeat mode, the key of the first node that is not in m_nodes. The next nodes have the next keys.
    int32_t firstOtherKey() const { return m_nodes.empty() ? 1 : m_lastKey + 1; }

    XoDbObjectId m_baseId;
    ZelLayoutMode m_mode = ZelLayoutMode::Manual;
    double m_startOffset = 0, m_endOffset = 0, m_spacing = 1;
    // The distances only count in manual mode. In repeat mode this is empty unless nodes have taken keys by place.
    std::vector<ZelLayoutNode> m_nodes;
    int32_t m_lastKey = 0;
    mutable bool m_isReadingBase = false;  // breaks a ring of bases in a damaged drawing
};
