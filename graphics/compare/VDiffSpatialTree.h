// The curves of a snapshot, indexed by their end points, so that touching and matching curves are found without a scan.
//
// The class is spread over two files: VDiffSpatialTree.cpp keeps and shows the nodes, and VDiffMatching.cpp adds,
// merges and compares curves.
//
// A drawing can have millions of curves. Each takes about 120 bytes, because lines with equal traits share them, and
// because the index of the base class is not filled before somebody queries it.
#pragma once

#include <map>

#include "base/geometry/SpatialTree.h"
#include "graphics/compare/PointIndex.h"
#include "graphics/compare/VDiffDisplay.h"
#include "graphics/compare/VDiffNode.h"

class ZelVDiffSpatialTree : public ZelSpatialTree, public ZelVDiffDisplay {
public:
    using Nodes = std::vector<ZelVDiffNode*>;
    using Ids = std::vector<uint64_t>;

    explicit ZelVDiffSpatialTree(XoDbDatabase* database);

    // --- Curves ---
    // Adds the curve, unless the tree has it already, in either direction.
    void addCurve(const ZelVisualRecord& record) { addCurve(record.curve(), record.traits()); }
    void addCurve(const ZelGraphicsVectorCurve& curve, const ZelVisualTraits& traits);
    // A recorded curve takes only 56 bytes and no part in anything else until it is added. Drawings that have recorded
    // the same curves in the same order are equal, and need no nodes for that.
    void recordCurve(const ZelGraphicsVectorCurve& curve, const ZelVisualTraits& traits);
    bool hasRecordedLike(const ZelVDiffSpatialTree& other) const;
    void addRecordedCurves();
    bool containsCurve(const XoGePoint3d& start, const XoGePoint3d& end, const ZelVDiffCurveData& data, bool isArc);
    uint32_t curveCount() const { return m_curveCount; }
    // Joins colinear lines that share an end point. The result does not depend on the order in which they were added.
    void mergeColinearCurves();
    // Joins the node's line with one of the candidates, if one fits. Returns InvalidInput for a null node.
    Volo::ErrorStatus mergeColinearAt(ZelVDiffNode* node, const Nodes& candidates);
    // Replaces the two lines that meet at these nodes by one that covers both and has the data of `a`.
    void joinColinear(ZelVDiffNode& a, ZelVDiffNode& b);

    // Returns null without a match. Of several it prefers one that the running compare has not used, then the nearest.
    ZelVDiffNode* findMatchingCurve(const ZelVDiffNode& foreign);
    // Copies in the geometry of the curves that only `other` has, and flags every node. Returns whether it copied any.
    bool compareWith(ZelVDiffSpatialTree* other);
    // Returns the curves by the lower id of their nodes, and destroys the nodes on the way. The tree still owns the
    // data.
    ZelVDiffCurves takeCurves() &&;
    // Writes a record and a flag byte for each curve, and returns their number. Afterwards all nodes count as removed.
    uint32_t writeCurves(CFile& file);

    // --- Nodes. Ids start at 67 and are never reused. ---
    ZelVDiffNode& addNode(const ZelVDiffNode& node);  // Returns the tree's own copy.
    // Both destroy the node, and return InvalidInput if it is not in this tree. forgetNode leaves its id in the index.
    Volo::ErrorStatus removeNode(ZelVDiffNode* node);
    Volo::ErrorStatus forgetNode(ZelVDiffNode* node);
    Nodes nodes() const;  // By ascending id.
    Ids ids() const;
    ZelVDiffNode* node(uint64_t id) const;
    uint64_t id(const ZelVDiffNode* node) const;  // 0 if it is not in this tree.
    bool isRemoved(const ZelVDiffNode* node) const;
    void markRemoved(const Ids& ids);
    Nodes nodesInBox(const XoDbExtents& box);  // May include nodes close to the box.
    static XoDbExtents toleranceBox(const XoGePoint3d& point, bool useCompareTolerance);

    // --- Difference flags ---
    uint8_t differenceFlags(uint64_t id) const;
    void clearDifferenceFlags(const Ids& ids);
    void setDifferenceBit(uint64_t id, int bitNumber, bool value);  // Bit numbers outside 0 to 7 change nothing.
    void setDifferenceBit(const Ids& ids, int bitNumber, bool value);
    bool hasBit8(uint64_t id) const { return differenceFlags(id) & kHandled; }
    size_t differenceCount() const;  // Of nodes, so two for each curve.

    void showFlagged(uint8_t flag, const XoCmColor& color) const override;

protected:
    void collectBounds(const XoDbObjectIdArray& ids, const BoundsCollector& collect) const override;
    void prepareQuery() override;

private:
    static constexpr uint64_t kFirstId = 67;

    // The flags take no memory of their own, but lie in the unused end of the node.
    struct Slot {
        [[no_unique_address]] ZelVDiffNode node;  // Its id is 0 once it has left the tree.
        bool isRemoved = false;
        bool hasDifferenceFlags = false;
        uint8_t differenceFlags = 0;
    };

    const ZelVDiffCurveData* keepData(const ZelVisualTraits& traits, const std::optional<ZelVDiffArcData>& arc);
    ZelVDiffCurve curveOf(const ZelGraphicsVectorCurve& curve, const ZelVisualTraits& traits);
    void addUnlessKnown(const ZelVDiffCurve& curve);
    ZelVDiffNode& addEnds(const ZelVDiffCurve& curve);
    const Nodes& nodesNear(const XoGePoint3d& point, bool useCompareTolerance);
    bool mayJoin(const ZelVDiffNode& end);
    Slot* slot(uint64_t id) const;  // Null for an id that was never given.
    void setDifferenceFlags(uint64_t id, uint8_t flags);
    void resetDifferenceFlags(uint8_t flags);  // Of all nodes.
    void setCurveFlags(const ZelVDiffNode& end, uint8_t flags);

    std::deque<Slot> m_slots;  // In the order of the ids.
    ZelPointIndex m_index;     // Of the nodes, numbered like the slots.
    size_t m_countInBase = 0;  // The first slots, whose nodes the base class has got.
    Nodes m_near;              // The last result of nodesNear.
    ZelVDiffCurves m_recorded;
    std::map<ZelVisualTraits, ZelVDiffCurveData> m_lineData;  // Shared by all lines with the same traits.
    const ZelVDiffCurveData* m_lastLineData = nullptr;
    std::deque<ZelVDiffCurveData> m_arcData;
    uint32_t m_curveCount = 0;
};
