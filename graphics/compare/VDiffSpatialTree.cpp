#include "graphics/compare/VDiffSpatialTree.h"

#include "graphics/compare/CompareSettings.h"

using Volo::ErrorStatus;
using Tree = ZelVDiffSpatialTree;

namespace {

constexpr uint64_t kFirstId = 67;

// Cells are as small as the tolerance allows, so that a cell holds few nodes whatever the drawing's unit. Round
// coordinates should not fall on the borders of cells, where a query has to look at both sides.
constexpr double kSmallestCell = 0.000123456789;
constexpr double kTolerancesPerCell = 4.321;

}  // namespace

ZelVDiffSpatialTree::ZelVDiffSpatialTree(XoDbDatabase* database) : ZelSpatialTree(database, kSmallestCell) {}

// --- Nodes ---

ZelVDiffNode& Tree::addNode(const ZelVDiffNode& node) {
    m_slots.push_back({std::make_unique<ZelVDiffNode>(node)});
    ZelVDiffNode& added = *m_slots.back().node;
    added.id = kFirstId + m_slots.size() - 1;
    insert(XoDbObjectId(added.id));
    return added;
}

ErrorStatus Tree::removeNode(ZelVDiffNode* node) {
    if (id(node) != 0)
        remove(XoDbObjectId(node->id));
    return forgetNode(node);
}

ErrorStatus Tree::forgetNode(ZelVDiffNode* node) {
    if (id(node) == 0)
        return ErrorStatus::InvalidInput;
    if (node->partner && node->partner->partner == node)
        node->partner->partner = nullptr;
    m_slots[node->id - kFirstId].node.reset();
    return ErrorStatus::Ok;
}

Tree::Nodes Tree::nodes() const {
    Nodes all;
    for (const Slot& slot : m_slots)
        if (slot.node)
            all.push_back(slot.node.get());
    return all;
}

Tree::Ids Tree::ids() const {
    Ids all;
    for (const ZelVDiffNode* each : nodes())
        all.push_back(each->id);
    return all;
}

ZelVDiffNode* Tree::node(uint64_t id) const {
    return id >= kFirstId && id - kFirstId < m_slots.size() ? m_slots[id - kFirstId].node.get() : nullptr;
}

uint64_t Tree::id(const ZelVDiffNode* candidate) const {
    return candidate && node(candidate->id) == candidate ? candidate->id : 0;
}

bool Tree::isRemoved(const ZelVDiffNode* node) const {
    return id(node) == 0 || m_slots[node->id - kFirstId].isRemoved;
}

void Tree::markRemoved(const Ids& ids) {
    for (const uint64_t each : ids)
        if (node(each))
            m_slots[each - kFirstId].isRemoved = true;
}

// --- The index. It holds the bare points; the tolerance is in the box of a query. ---

void Tree::collectBounds(const XoDbObjectIdArray& ids, const BoundsCollector& collect) const {
    for (const XoDbObjectId each : ids)
        if (const ZelVDiffNode* found = node(each.value()))
            collect(each, {found->point, found->point});
}

XoDbExtents Tree::toleranceBox(const XoGePoint3d& point, bool useCompareTolerance) {
    const double reach = ZelVisualCompare::matchTolerance(useCompareTolerance).at(point).equalPoint;
    const XoGeVector3d corner(reach, reach, reach);
    return {point - corner, point + corner};
}

Tree::Nodes Tree::nodesInBox(const XoDbExtents& box) {
    Nodes found;
    for (const Node* cell : query(ZelSpatialTreeQueryPredicateBox(box)))
        for (const XoDbObjectId each : cell->ids)
            if (ZelVDiffNode* inCell = node(each.value()))
                found.push_back(inCell);
    return found;
}

Tree::Nodes Tree::nodesNear(const XoGePoint3d& point, bool useCompareTolerance) {
    const double tolerance = ZelVisualCompare::matchTolerance(ZelVisualCompare::useCompareTolerance()).equalPoint;
    setCellSize(std::max(kSmallestCell, kTolerancesPerCell * tolerance));
    return nodesInBox(toleranceBox(point, useCompareTolerance));
}

// --- Difference flags ---

uint8_t Tree::differenceFlags(uint64_t id) const {
    const auto found = m_differenceFlags.find(id);
    return found == m_differenceFlags.end() ? uint8_t{0} : found->second;
}

void Tree::clearDifferenceFlags(const Ids& ids) {
    for (const uint64_t each : ids)
        m_differenceFlags[each] = 0;
}

void Tree::setDifferenceBit(uint64_t id, int bitNumber, bool value) {
    uint8_t& flags = m_differenceFlags[id];
    if (bitNumber >= 0 && bitNumber < 8)
        flags = static_cast<uint8_t>(value ? flags | 1 << bitNumber : flags & ~(1 << bitNumber));
}

void Tree::setDifferenceBit(const Ids& ids, int bitNumber, bool value) {
    for (const uint64_t each : ids)
        setDifferenceBit(each, bitNumber, value);
}

size_t Tree::differenceCount() const {
    return static_cast<size_t>(std::count_if(m_differenceFlags.begin(), m_differenceFlags.end(),
                                             [](const auto& entry) { return entry.second != kInBoth; }));
}
