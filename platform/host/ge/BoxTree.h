#pragma once

#include <algorithm>
#include <array>
#include <cstdint>
#include <utility>
#include <vector>

#include "host/ge/PlanarEdge.h"

// Finds boxes in an area, or pairs of boxes that touch. It is a balanced tree over a fixed set of boxes, and is fast
// however unevenly they are distributed.
class XoGeBoxTree {
public:
    explicit XoGeBoxTree(const std::vector<XoGeBox2d>& boxes) : m_items(boxes.size()) {
        if (boxes.empty())
            return;
        sortByPlace(boxes);
        m_boxes.reserve(boxes.size());
        for (const uint32_t item : m_items)
            m_boxes.push_back(boxes[item]);
        size_t nodes = 2;
        for (size_t count = boxes.size(); count > kLeaf; count -= count / 2)
            nodes *= 2;
        m_nodes.resize(nodes);
        surround(root());
    }

    // Calls visit(item) for each box that touches `area`. The visitor can reduce `area` to narrow the search. Boxes
    // farther to the right tend to come first.
    template <class Visit>
    void visitIn(const XoGeBox2d& area, const Visit& visit) const {
        if (!m_items.empty())
            visitIn(root(), area, visit);
    }

    // Calls visit(i, j) once for each pair of boxes that touch.
    template <class Visit>
    void visitPairs(const Visit& visit) const {
        if (!m_items.empty())
            pairsWithin(root(), visit);
    }

private:
    static constexpr uint32_t kLeaf = 8;
    struct Node {
        uint32_t index, begin, end;  // of m_nodes; of m_items
        bool isLeaf() const { return end - begin <= kLeaf; }
        uint32_t middle() const { return begin + (end - begin) / 2; }
        Node left() const { return {2 * index, begin, middle()}; }
        Node right() const { return {2 * index + 1, middle(), end}; }
    };
    Node root() const { return {1, 0, static_cast<uint32_t>(m_items.size())}; }

    // Sorts the boxes along a space-filling curve: the key interleaves the bits of both coordinates of the centre. This
    // takes a quarter of the time of splitting at medians, and searches are as fast.
    void sortByPlace(const std::vector<XoGeBox2d>& boxes) {
        XoGeBox2d all;
        for (const XoGeBox2d& box : boxes)
            all.add(box);
        const double scale = 0x1p31 / std::max({all.maxX - all.minX, all.maxY - all.minY, 1e-300});
        const auto spread = [](uint64_t bits) {  // inserts a zero after each bit
            for (const auto& [shift, mask] : {std::pair<int, uint64_t>{16, 0x0000FFFF0000FFFF},
                                              {8, 0x00FF00FF00FF00FF},
                                              {4, 0x0F0F0F0F0F0F0F0F},
                                              {2, 0x3333333333333333},
                                              {1, 0x5555555555555555}})
                bits = (bits | bits << shift) & mask;
            return bits;
        };
        std::vector<std::pair<uint64_t, uint32_t>> keys(boxes.size());
        for (uint32_t i = 0; i < boxes.size(); ++i) {
            const XoGePoint2d centre = boxes[i].centre();
            keys[i] = {spread(static_cast<uint64_t>((centre.x - all.minX) * scale)) |
                           spread(static_cast<uint64_t>((centre.y - all.minY) * scale)) << 1,
                       i};
        }
        sortKeys(keys);
        for (uint32_t i = 0; i < boxes.size(); ++i)
            m_items[i] = keys[i].second;
    }

    // A radix sort, except for few keys: clearing its tables made small booleans nearly three times slower.
    static void sortKeys(std::vector<std::pair<uint64_t, uint32_t>>& keys) {
        constexpr size_t kFewKeys = 512;
        if (keys.size() < kFewKeys)
            return std::sort(keys.begin(), keys.end());
        std::vector<std::pair<uint64_t, uint32_t>> sorted(keys.size());
        for (int shift = 0; shift < 64; shift += 11) {  // digit by digit, the lowest first
            std::array<uint32_t, 2048> starts{};
            for (const auto& key : keys)
                ++starts[key.first >> shift & 2047];
            uint32_t sum = 0;
            for (uint32_t& start : starts)
                sum += std::exchange(start, sum);
            for (const auto& key : keys)
                sorted[starts[key.first >> shift & 2047]++] = key;
            keys.swap(sorted);
        }
    }

    void surround(const Node& node) {
        XoGeBox2d& box = m_nodes[node.index];
        if (node.isLeaf()) {
            for (uint32_t i = node.begin; i < node.end; ++i)
                box.add(m_boxes[i]);
            return;
        }
        for (const Node& half : {node.left(), node.right()}) {
            surround(half);
            box.add(m_nodes[half.index]);
        }
    }

    template <class Visit>
    void visitIn(const Node& node, const XoGeBox2d& area, const Visit& visit) const {
        if (!m_nodes[node.index].meets(area))
            return;
        if (!node.isLeaf()) {
            visitIn(node.right(), area, visit);
            visitIn(node.left(), area, visit);
            return;
        }
        for (uint32_t i = node.begin; i < node.end; ++i)
            if (m_boxes[i].meets(area))
                visit(m_items[i]);
    }

    template <class Visit>
    void pairsWithin(const Node& node, const Visit& visit) const {
        if (!node.isLeaf()) {
            pairsWithin(node.left(), visit);
            pairsWithin(node.right(), visit);
            pairsBetween(node.left(), node.right(), visit);
            return;
        }
        for (uint32_t i = node.begin; i < node.end; ++i)
            for (uint32_t j = i + 1; j < node.end; ++j)
                if (m_boxes[i].meets(m_boxes[j]))
                    visit(m_items[i], m_items[j]);
    }

    template <class Visit>
    void pairsBetween(const Node& a, const Node& b, const Visit& visit) const {
        if (!m_nodes[a.index].meets(m_nodes[b.index]))
            return;
        if (a.isLeaf() && b.isLeaf()) {
            for (uint32_t i = a.begin; i < a.end; ++i)
                if (m_boxes[i].meets(m_nodes[b.index]))
                    for (uint32_t j = b.begin; j < b.end; ++j)
                        if (m_boxes[i].meets(m_boxes[j]))
                            visit(m_items[i], m_items[j]);
            return;
        }
        const bool splitA = b.isLeaf() || (!a.isLeaf() && a.end - a.begin >= b.end - b.begin);
        pairsBetween(splitA ? a.left() : a, splitA ? b : b.left(), visit);
        pairsBetween(splitA ? a.right() : a, splitA ? b : b.right(), visit);
    }

    std::vector<uint32_t> m_items;
    std::vector<XoGeBox2d> m_boxes;  // in the order of m_items
    std::vector<XoGeBox2d> m_nodes;  // children of i: 2i and 2i + 1
};
