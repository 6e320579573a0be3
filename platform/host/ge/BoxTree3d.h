/*
 * Arranges a fixed set of boxes in a binary tree, so that searches can skip whole groups of them.
 * The constructor repeatedly halves a list of item numbers at the median, and each node covers a
 * contiguous range of that list and stores the box around it. Both queries start at the root and
 * drop a branch as soon as the caller's test rejects its box. Visitors get the positions of the
 * boxes in the vector that was passed in.
 */
#pragma once

#include <algorithm>
#include <cstdint>
#include <numeric>
#include <vector>

#include "host/ge/Extents.h"

// Finds boxes in space that pass a test of the caller. It is a balanced tree over a fixed set of boxes. If a box passes
// the test, every box that contains it must pass too.
class XoGeBoxTree3d {
public:
    XoGeBoxTree3d() = default;
    // m_items takes its size from m_boxes after the move, which works because m_boxes is declared
    // first. Keep that order.
    explicit XoGeBoxTree3d(std::vector<XoDbExtents> boxes) : m_boxes(std::move(boxes)), m_items(m_boxes.size()) {
        std::iota(m_items.begin(), m_items.end(), 0u);
        if (!m_items.empty())
            build(0, static_cast<uint32_t>(m_items.size()));
    }

    // Calls visit(item) for each box that passes isWanted(box), until visit returns false. Boxes with a low z tend to
    // come first.
    template <class IsWanted, class Visit>
    void search(const IsWanted& isWanted, const Visit& visit) const {
        // The root is the first node, since build() adds a node before its children. An empty tree
        // has no nodes, hence the check.
        if (!m_nodes.empty())
            search(m_nodes.front(), isWanted, visit);
    }

    // Calls visit(i, j) once for each pair of boxes that passes meet(a, b).
    template <class Meet, class Visit>
    void visitPairs(const Meet& meet, const Visit& visit) const {
        if (!m_nodes.empty())
            pairsWithin(m_nodes.front(), meet, visit);
    }

private:
    static constexpr uint32_t kLeafSize = 4;
    struct Node {
        XoDbExtents box;
        // The range excludes `end`.
        uint32_t begin = 0, end = 0;     // in m_items
        // Both stay 0 in a leaf. No child can have the index 0, as that is the root.
        uint32_t first = 0, second = 0;  // in m_nodes
        bool isLeaf() const { return end - begin <= kLeafSize; }
    };

    uint32_t build(uint32_t begin, uint32_t end) {
        const auto index = static_cast<uint32_t>(m_nodes.size());
        m_nodes.emplace_back();
        // The node is filled as a local copy and stored at the end, because the recursive calls
        // add to m_nodes and can move its elements, which would leave a reference dangling.
        Node node{{}, begin, end};
        if (node.isLeaf()) {
            for (uint32_t i = begin; i < end; ++i)
                node.box.addExt(m_boxes[m_items[i]]);
        } else {
            const uint32_t middle = splitAtMedian(begin, end);
            node.first = build(begin, middle);
            node.second = build(middle, end);
            // Puts the half that reaches lower first, which gives search() its tendency towards a
            // low z. After a swap `first` can cover the later part of m_items.
            if (m_nodes[node.second].box.minPoint().z < m_nodes[node.first].box.minPoint().z)
                std::swap(node.first, node.second);
            node.box = m_nodes[node.first].box;
            node.box.addExt(m_nodes[node.second].box);
        }
        m_nodes[index] = node;
        return index;
    }

    // Splits along the axis on which the centres are spread widest.
    uint32_t splitAtMedian(uint32_t begin, uint32_t end) {
        XoDbExtents centres;
        for (uint32_t i = begin; i < end; ++i)
            centres.addPoint(m_boxes[m_items[i]].centre());
        const XoGeVector3d spread = centres.size();
        // On a tie x goes before y, and y before z.
        const auto axis = spread.x >= std::max(spread.y, spread.z) ? &XoGePoint3d::x
                          : spread.y >= spread.z                   ? &XoGePoint3d::y
                                                                   : &XoGePoint3d::z;
        const auto place = [&](uint32_t item) {
            // This is twice the centre, which sorts the same way without the halving.
            return m_boxes[item].minPoint().*axis + m_boxes[item].maxPoint().*axis;
        };
        // Only ranges of more than four items get here, so neither half is empty: 0 to 5 splits
        // into 0 to 2 and 2 to 5. The split goes by position, so the tree stays balanced even if
        // all centres coincide.
        const uint32_t middle = begin + (end - begin) / 2;
        std::nth_element(m_items.begin() + begin, m_items.begin() + middle, m_items.begin() + end,
                         [&](uint32_t a, uint32_t b) { return place(a) < place(b); });
        return middle;
    }

    // Returns false once visit has asked to stop, and && then skips the remaining branches. A
    // rejected branch returns true, so the search goes on elsewhere.
    template <class IsWanted, class Visit>
    bool search(const Node& node, const IsWanted& isWanted, const Visit& visit) const {
        if (!isWanted(node.box))
            return true;
        if (!node.isLeaf())
            return search(m_nodes[node.first], isWanted, visit) && search(m_nodes[node.second], isWanted, visit);
        for (uint32_t i = node.begin; i < node.end; ++i)
            if (isWanted(m_boxes[m_items[i]]) && !visit(m_items[i]))
                return false;
        return true;
    }

    // Each pair is tested in one place only: both items lie in the first half, both in the second,
    // or one in each, which pairsBetween() handles.
    template <class Meet, class Visit>
    void pairsWithin(const Node& node, const Meet& meet, const Visit& visit) const {
        if (!node.isLeaf()) {
            pairsWithin(m_nodes[node.first], meet, visit);
            pairsWithin(m_nodes[node.second], meet, visit);
            pairsBetween(m_nodes[node.first], m_nodes[node.second], meet, visit);
            return;
        }
        for (uint32_t i = node.begin; i < node.end; ++i)
            for (uint32_t k = i + 1; k < node.end; ++k)
                if (meet(m_boxes[m_items[i]], m_boxes[m_items[k]]))
                    visit(m_items[i], m_items[k]);
    }

    // The nodes can change places on the way down, so `meet` must give the same result for (a, b)
    // and (b, a), and the first item of a visited pair isn't always the lower number.
    template <class Meet, class Visit>
    void pairsBetween(const Node& a, const Node& b, const Meet& meet, const Visit& visit) const {
        if (!meet(a.box, b.box))
            return;
        if (a.isLeaf() && b.isLeaf()) {
            for (uint32_t i = a.begin; i < a.end; ++i)
                for (uint32_t k = b.begin; k < b.end; ++k)
                    if (meet(m_boxes[m_items[i]], m_boxes[m_items[k]]))
                        visit(m_items[i], m_items[k]);
            return;
        }
        // Splitting the node with more items never hits a leaf: if the larger one had at most four
        // items, both would be leaves and handled above. With 4 and 5 items, the 5 are split into
        // 2 and 3.
        const bool splitsA = a.end - a.begin >= b.end - b.begin;
        const Node &larger = splitsA ? a : b, &smaller = splitsA ? b : a;
        pairsBetween(m_nodes[larger.first], smaller, meet, visit);
        pairsBetween(m_nodes[larger.second], smaller, meet, visit);
    }

    std::vector<XoDbExtents> m_boxes;
    std::vector<uint32_t> m_items;
    std::vector<Node> m_nodes;
};
