/*
 * Keeps the end points of curves as nodes and finds them again by id or by place. A node lies in
 * the slot at its id minus kFirstId, so slots are cleared but not erased. Two indices cover the
 * nodes: m_index is told of a new node at once and serves this class's own searches, while the
 * index of the base class catches up in prepareQuery. The slots also hold the difference flags,
 * from which showFlagged builds a drawable for one flag value.
 */
#include "graphics/compare/VDiffSpatialTree.h"

#include "graphics/compare/CompareSettings.h"
#include "graphics/compare/VisualCompareDrawable.h"

using Volo::ErrorStatus;
using Tree = ZelVDiffSpatialTree;

ZelVDiffSpatialTree::ZelVDiffSpatialTree(XoDbDatabase* database)
    : ZelSpatialTree(database, ZelPointIndex::cellSizeFor(0)),
      m_index(ZelPointIndex::cellSizeFor(0), [this](ZelPointIndex::Number number) {
          const ZelVDiffNode& node = m_slots[number].node;
          return node.id != 0 ? &node.point : nullptr;
      }) {}

// --- Nodes ---

ZelVDiffNode& Tree::addNode(const ZelVDiffNode& node) {
    ZelVDiffNode& added = m_slots.emplace_back(Slot{node}).node;
    // The new slot is counted already, hence the minus one: the first node gets 67 + 1 - 1 = 67. A
    // deque does not move its elements when it grows at the end, so the partner pointers between
    // nodes stay valid.
    added.id = static_cast<uint32_t>(kFirstId + m_slots.size() - 1);
    m_index.add();
    return added;
}

// The base class has been offered only the first m_countInBase slots: with a count of 3, ids 67 to
// 69. Its entry must go first, because forgetNode clears the id that remove needs.
ErrorStatus Tree::removeNode(ZelVDiffNode* node) {
    if (id(node) != 0 && node->id - kFirstId < m_countInBase)
        remove(XoDbObjectId(node->id));
    return forgetNode(node);
}

ErrorStatus Tree::forgetNode(ZelVDiffNode* node) {
    if (id(node) == 0)
        return ErrorStatus::InvalidInput;
    // The partner may have been paired with another node meanwhile, and then that link has to
    // stay.
    if (node->partner && node->partner->partner == node)
        node->partner->partner = nullptr;
    *node = {};
    return ErrorStatus::Ok;
}

Tree::Nodes Tree::nodes() const {
    Nodes all;
    for (const uint64_t each : ids())
        all.push_back(node(each));
    return all;
}

Tree::Ids Tree::ids() const {
    Ids all;
    for (const Slot& slot : m_slots)
        if (slot.node.id != 0)
            all.push_back(slot.node.id);
    return all;
}

Tree::Slot* Tree::slot(uint64_t id) const {
    const bool isKnown = id >= kFirstId && id - kFirstId < m_slots.size();
    return isKnown ? const_cast<Slot*>(&m_slots[id - kFirstId]) : nullptr;  // Callers may change nodes of a const tree.
}

ZelVDiffNode* Tree::node(uint64_t id) const {
    Slot* const found = slot(id);
    return found && found->node.id != 0 ? &found->node : nullptr;
}

uint64_t Tree::id(const ZelVDiffNode* candidate) const {
    return candidate && node(candidate->id) == candidate ? candidate->id : 0;
}

bool Tree::isRemoved(const ZelVDiffNode* node) const {
    return id(node) == 0 || slot(node->id)->isRemoved;
}

void Tree::markRemoved(const Ids& ids) {
    for (const uint64_t each : ids)
        if (node(each))
            slot(each)->isRemoved = true;
}

// --- The indices. They hold the bare points; the tolerance is in the box of a query. ---

void Tree::collectBounds(const XoDbObjectIdArray& ids, const BoundsCollector& collect) const {
    for (const XoDbObjectId each : ids)
        if (const ZelVDiffNode* found = node(each.value()))
            collect(each, {found->point, found->point});
}

void Tree::prepareQuery() {
    // Moves past forgotten slots too, so each slot is looked at once, and a node that left before
    // its turn never reaches the base class.
    for (; m_countInBase < m_slots.size(); ++m_countInBase)
        if (const uint64_t id = m_slots[m_countInBase].node.id)
            insert(XoDbObjectId(id));
}

XoDbExtents Tree::toleranceBox(const XoGePoint3d& point, bool useCompareTolerance) {
    const double reach = ZelVisualCompare::matchTolerance(useCompareTolerance).at(point).equalPoint;
    const XoGeVector3d corner(reach, reach, reach);
    return {point - corner, point + corner};
}

Tree::Nodes Tree::nodesInBox(const XoDbExtents& box) {
    Nodes found;
    m_index.visitNear(box, [&](ZelPointIndex::Number number) { found.push_back(&m_slots[number].node); });
    return found;
}

// The result is valid until the next call.
const Tree::Nodes& Tree::nodesNear(const XoGePoint3d& point, bool useCompareTolerance) {
    // The cells are sized by the current setting, not by the argument, so calls with different
    // arguments do not resize them in turn. Only the box follows the argument.
    const double tolerance = ZelVisualCompare::matchTolerance(ZelVisualCompare::useCompareTolerance()).equalPoint;
    m_index.setCellSize(ZelPointIndex::cellSizeFor(tolerance));
    m_near.clear();
    m_index.visitNear(toleranceBox(point, useCompareTolerance),
                      [&](ZelPointIndex::Number number) { m_near.push_back(&m_slots[number].node); });
    return m_near;
}

// --- Difference flags ---

uint8_t Tree::differenceFlags(uint64_t id) const {
    const Slot* const found = slot(id);
    return found ? found->differenceFlags : uint8_t{0};
}

void Tree::setDifferenceFlags(uint64_t id, uint8_t flags) {
    if (Slot* const found = slot(id)) {
        found->hasDifferenceFlags = true;
        found->differenceFlags = flags;
    }
}

void Tree::clearDifferenceFlags(const Ids& ids) {
    for (const uint64_t each : ids)
        setDifferenceFlags(each, 0);
}

void Tree::setDifferenceBit(uint64_t id, int bitNumber, bool value) {
    // A number outside the range gives an empty mask, which also avoids an invalid shift. Bit 3
    // gives the mask 8, so flags of 5 become 13 when it is set and 5 again when it is cleared.
    const int bit = bitNumber >= 0 && bitNumber < 8 ? 1 << bitNumber : 0;
    const uint8_t flags = differenceFlags(id);
    setDifferenceFlags(id, static_cast<uint8_t>(value ? flags | bit : flags & ~bit));
}

void Tree::setDifferenceBit(const Ids& ids, int bitNumber, bool value) {
    for (const uint64_t each : ids)
        setDifferenceBit(each, bitNumber, value);
}

size_t Tree::differenceCount() const {
    return static_cast<size_t>(std::count_if(m_slots.begin(), m_slots.end(), [](const Slot& slot) {
        return slot.hasDifferenceFlags && slot.differenceFlags != kInBoth;
    }));
}

// Each curve is drawn from both of its ends.
void Tree::showFlagged(uint8_t flag, const XoCmColor& color) const {
    auto drawable = std::make_unique<ZelVisualCompareDrawable>();
    drawable->color = color;
    for (const auto& [end, isRemoved, hasFlags, flags] : m_slots) {
        if (!hasFlags || flags != flag || end.id == 0)
            continue;
        // An arc is complete in the data of either end. A line needs both ends and is added once:
        // if 70 and 71 both have the flag, only 70 adds it, but if only 71 has it, 71 does.
        if (end.isArc && end.data && end.data->arcData)
            drawable->arcs.push_back(end.data->arcData->toCircArc());
        else if (!end.isArc && end.partner && (end.id < end.partner->id || differenceFlags(end.partner->id) != flag))
            drawable->addLine(end.point, end.partner->point);
    }
    showDrawable(flag, std::move(drawable));
}
