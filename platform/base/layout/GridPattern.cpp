#include "base/layout/GridPattern.h"

#include <cmath>
#include <optional>

#include "base/display/Markers.h"
#include "base/geometry/Constants.h"
#include "base/geometry/Meetings.h"
#include "base/geometry/Profile.h"
#include "host/ge/PointNumbers.h"

namespace {

constexpr int64_t kXLineMarker = ZelMarker::kFirstComponent, kYLineMarker = kXLineMarker + 1;

// A pattern whose nodes and cells are all combinations of those of two axes.
class AxisPattern : public ZelGridPattern {
public:
    explicit AxisPattern(const ZelLayoutAxes& axes) : m_x(axes[kZelAxisX]), m_y(axes[kZelAxisY]) {}

    int32_t nodeCount() const override { return m_x.lineCount() * m_y.lineCount(); }
    int32_t cellCount() const override { return m_x.bayCount() * m_y.bayCount(); }

protected:
    struct Bay {
        double middle, size;
    };

    static double line(const ZelLayoutAxis& axis, int32_t index) { return axis.lines()[static_cast<size_t>(index)]; }
    static Bay bay(const ZelLayoutAxis& axis, int32_t index) {
        const double from = line(axis, index), to = line(axis, index + 1);
        return {(from + to) / 2, to - from};
    }

    double xOfNode(int32_t index) const { return line(m_x, index % m_x.lineCount()); }
    double yOfNode(int32_t index) const { return line(m_y, index / m_x.lineCount()); }
    Bay xOfCell(int32_t index) const { return bay(m_x, index % m_x.bayCount()); }
    Bay yOfCell(int32_t index) const { return bay(m_y, index / m_x.bayCount()); }
    int32_t nodeIndex(int32_t x, int32_t y) const { return x < 0 || y < 0 ? -1 : y * m_x.lineCount() + x; }
    int32_t cellIndex(int32_t x, int32_t y) const { return x < 0 || y < 0 ? -1 : y * m_x.bayCount() + x; }

    ZelLayoutAxis m_x, m_y;
};

class RectangularPattern final : public AxisPattern {
public:
    using AxisPattern::AxisPattern;

    std::vector<ZelGridLine> lines() const override {
        std::vector<ZelGridLine> all;
        for (const double x : m_x.lines())
            all.push_back({{{x, 0}, {x, m_y.span()}}, kXLineMarker});
        for (const double y : m_y.lines())
            all.push_back({{{0, y}, {m_x.span(), y}}, kYLineMarker});
        return all;
    }

    XoGePoint2d node(int32_t index) const override { return {xOfNode(index), yOfNode(index)}; }
    int32_t nearestNode(const XoGePoint2d& point) const override {
        return nodeIndex(m_x.nearestLine(point.x), m_y.nearestLine(point.y));
    }
    double smallestBayAt(int32_t) const override { return std::min(m_x.smallestBay(), m_y.smallestBay()); }

    Cell cell(int32_t index) const override {
        const Bay x = xOfCell(index), y = yOfCell(index);
        return {{x.middle, y.middle}, XoGeVector2d::kXAxis, {x.size, y.size}};
    }
    int32_t cellAt(const XoGePoint2d& point, double tolerance) const override {
        return cellIndex(m_x.bayAt(point.x, tolerance), m_y.bayAt(point.y, tolerance));
    }
};

class RadialPattern final : public AxisPattern {
public:
    using AxisPattern::AxisPattern;

    std::vector<ZelGridLine> lines() const override {
        std::vector<ZelGridLine> all;
        for (const double radius : m_x.lines())
            if (radius > ZelGe::smallLength)
                appendArc(radius, all);
        const double inside = std::min(m_x.startOffset(), m_x.lineCount() > 0 ? line(m_x, 0) : m_x.span());
        for (const double angle : m_y.lines())
            if (!isFullTurn(angle - line(m_y, 0)) && inside < m_x.span())
                all.push_back({{polar(inside, angle), polar(m_x.span(), angle)}, kYLineMarker});
        return all;
    }

    XoGePoint2d node(int32_t index) const override { return polar(xOfNode(index), yOfNode(index)); }
    int32_t nearestNode(const XoGePoint2d& point) const override {
        if (nodeCount() == 0)
            return -1;
        const int32_t ring = m_x.nearestLine(point.asVector().length());
        if (line(m_x, ring) <= ZelGe::smallLength)
            return nodeIndex(ring, 0);
        // The first and the last ray are neighbours across the X axis.
        int32_t nearest = nodeIndex(ring, 0);
        for (const int32_t ray : {m_y.nearestLine(point.asVector().angle()), m_y.lineCount() - 1})
            if (const int32_t other = nodeIndex(ring, ray);
                node(other).distanceTo(point) < node(nearest).distanceTo(point) - ZelGe::smallLength)
                nearest = other;
        return nearest;
    }
    double smallestBayAt(int32_t index) const override {
        const double alongArc = xOfNode(index) * m_y.smallestBay();
        return alongArc > ZelGe::smallLength ? std::min(m_x.smallestBay(), alongArc) : m_x.smallestBay();
    }

    Cell cell(int32_t index) const override {
        const Bay radius = xOfCell(index), angle = yOfCell(index);
        return {polar(radius.middle, angle.middle),
                XoGeVector2d::kXAxis.rotateBy(angle.middle),
                {radius.size, radius.middle * angle.size}};
    }
    int32_t cellAt(const XoGePoint2d& point, double tolerance) const override {
        const double radius = point.asVector().length(), angle = point.asVector().angle();
        const double angleTolerance = tolerance / std::max(radius, tolerance);
        int32_t sector = m_y.bayAt(angle, angleTolerance);
        if (sector < 0)
            sector = m_y.bayAt(angle - ZelGe::fullTurn, angleTolerance);
        return cellIndex(m_x.bayAt(radius, tolerance), sector);
    }

private:
    static XoGePoint2d polar(double radius, double angle) {
        return {radius * std::cos(angle), radius * std::sin(angle)};
    }
    static bool isFullTurn(double angle) { return angle >= ZelGe::fullTurn - ZelGe::smallLength; }

    // An edge cannot end where it starts, so a circle takes two.
    void appendArc(double radius, std::vector<ZelGridLine>& all) const {
        const int pieces = isFullTurn(m_y.span()) ? 2 : 1;
        const double sweep = m_y.span() / pieces;
        for (int i = 0; i < pieces; ++i)
            all.push_back(
                {{polar(radius, i * sweep), polar(radius, (i + 1) * sweep), std::tan(sweep / 4)}, kXLineMarker});
    }
};

// Drawing needs neither nodes nor cells, so each list is worked out when it is first needed.
class CustomPattern final : public ZelGridPattern {
public:
    explicit CustomPattern(const std::vector<ZelGridLine>& lines) : m_lines(lines) {
        for (const ZelGridLine& line : lines)
            m_edges.push_back(line.edge);
    }

    std::vector<ZelGridLine> lines() const override { return m_lines; }

    int32_t nodeCount() const override { return static_cast<int32_t>(nodes().size()); }
    XoGePoint2d node(int32_t index) const override { return nodes()[static_cast<size_t>(index)]; }
    int32_t nearestNode(const XoGePoint2d& point) const override {
        const auto nearest = std::min_element(nodes().begin(), nodes().end(), [&](const auto& a, const auto& b) {
            return a.distanceTo(point) < b.distanceTo(point);
        });
        return nodes().empty() ? -1 : static_cast<int32_t>(nearest - nodes().begin());
    }
    double smallestBayAt(int32_t index) const override {
        double smallest = boxOf(m_edges).diagonal();
        for (int32_t other = 0; other < nodeCount(); ++other)
            if (other != index)
                smallest = std::min(smallest, node(other).distanceTo(node(index)));
        return smallest;
    }

    int32_t cellCount() const override { return static_cast<int32_t>(areas().size()); }
    Cell cell(int32_t index) const override {
        const ZelGeProfile& area = areas()[static_cast<size_t>(index)];
        const XoGeBox2d box = area.box();
        return {area.centroid(), XoGeVector2d::kXAxis, {box.maxX - box.minX, box.maxY - box.minY}};
    }
    int32_t cellAt(const XoGePoint2d& point, double tolerance) const override {
        const auto found = std::find_if(areas().begin(), areas().end(), [&](const ZelGeProfile& area) {
            return area.place(point, {tolerance}) != ZelGePlace::outside;
        });
        return found == areas().end() ? -1 : static_cast<int32_t>(found - areas().begin());
    }

private:
    // Returns the pairs of lines whose boxes touch, the later line first, in ascending order.
    std::vector<std::pair<size_t, size_t>> neighbouringLines() const {
        const double reach = boxOf(m_edges).soundTolerance(ZelGe::smallLength);
        std::vector<XoGeBox2d> boxes;
        for (const XoGeEdge2d& edge : m_edges) {
            const XoGeBox2d box = edge.box();
            boxes.push_back({box.minX - reach, box.minY - reach, box.maxX + reach, box.maxY + reach});
        }
        std::vector<std::pair<size_t, size_t>> pairs;
        XoGeBoxTree(boxes).visitPairs([&](size_t a, size_t b) { pairs.emplace_back(std::max(a, b), std::min(a, b)); });
        std::sort(pairs.begin(), pairs.end());
        return pairs;
    }

    // The nodes of a line come after those of all earlier lines, so adding a line leaves the numbers as they are.
    const std::vector<XoGePoint2d>& nodes() const {
        if (m_nodes)
            return *m_nodes;
        m_nodes.emplace();
        XoGePointNumbers known(boxOf(m_edges).soundTolerance(ZelGe::smallLength));
        for (const auto& [later, earlier] : neighbouringLines())
            for (const XoGePoint2d& point : zelCommonPoints(m_edges[later], m_edges[earlier]))
                if (static_cast<size_t>(known(point)) == m_nodes->size())
                    m_nodes->push_back(point);
        return *m_nodes;
    }

    const std::vector<ZelGeProfile>& areas() const {
        if (m_areas)
            return *m_areas;
        m_areas.emplace();
        std::vector<std::vector<XoGeRing2d>> faces;
        if (XoGeArrangement2d(m_edges).faces(faces) == XoGeOutcome::done)
            for (const std::vector<XoGeRing2d>& rings : faces) {
                ZelGeProfile& area = m_areas->emplace_back();
                for (const XoGeRing2d& ring : rings)
                    area.addRing(ZelGeRing(ring));
            }
        return *m_areas;
    }

    std::vector<ZelGridLine> m_lines;
    std::vector<XoGeEdge2d> m_edges;
    mutable std::optional<std::vector<XoGePoint2d>> m_nodes;
    mutable std::optional<std::vector<ZelGeProfile>> m_areas;
};

}  // namespace

std::unique_ptr<ZelGridPattern> ZelGridPattern::rectangular(const ZelLayoutAxes& axes) {
    return std::make_unique<RectangularPattern>(axes);
}

std::unique_ptr<ZelGridPattern> ZelGridPattern::radial(const ZelLayoutAxes& axes) {
    return std::make_unique<RadialPattern>(axes);
}

std::unique_ptr<ZelGridPattern> ZelGridPattern::custom(const std::vector<ZelGridLine>& lines) {
    return std::make_unique<CustomPattern>(lines);
}
