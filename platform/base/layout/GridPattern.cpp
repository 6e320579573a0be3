/*
 * Works out the lines, nodes and cells of a grid, either from two axes or from arbitrary lines.
 * The rectangular and radial patterns compute their answers from the axes at each call and differ
 * in how they read a pair of axis values. The custom pattern finds nodes where lines meet and
 * cells in the areas between them, and matches both with former numbers so that they keep their
 * identity when lines change. Its customNumbers returns the result in the form that a later
 * pattern takes as former numbers, and that form can be scaled and filed.
 */
#include "base/layout/GridPattern.h"

#include <cmath>
#include <optional>

#include "base/display/Markers.h"
#include "base/geometry/Constants.h"
#include "base/geometry/Meetings.h"
#include "base/geometry/Profile.h"
#include "host/db/filing/DwgFiler.h"
#include "host/ge/PointNumbers.h"

using Volo::ErrorStatus;

namespace {

// All lines of one direction share a marker.
constexpr int64_t kXLineMarker = ZelMarker::kFirstComponent, kYLineMarker = kXLineMarker + 1;

using Indices = ZelGridPlaces::Indices;

// A pattern whose nodes and cells are all combinations of those of two axes.
class AxisPattern : public ZelGridPattern {
public:
    explicit AxisPattern(const ZelLayoutGrid& grid) : m_grid(grid) {}

    int32_t nodeCount() const override { return m_grid.nodePlaces().count(); }
    int32_t nodeNumber(int32_t position) const override { return m_grid.nodePlaces().numberAt(position); }
    // A number without a place in the grid gives no node, so callers can pass numbers that they
    // stored earlier.
    std::optional<XoGePoint2d> node(int32_t number) const override {
        const std::optional<Indices> at = m_grid.nodePlaces().find(number);
        return at ? std::optional(nodeOn(*at)) : std::nullopt;
    }

    int32_t cellCount() const override { return m_grid.cellPlaces().count(); }
    int32_t cellNumber(int32_t position) const override { return m_grid.cellPlaces().numberAt(position); }
    std::optional<Cell> cell(int32_t number) const override {
        const std::optional<Indices> at = m_grid.cellPlaces().find(number);
        return at ? std::optional(cellBetween(bay(xAxis(), (*at)[kZelAxisX]), bay(yAxis(), (*at)[kZelAxisY])))
                  : std::nullopt;
    }

protected:
    const ZelLayoutAxis& xAxis() const { return m_grid.axis(kZelAxisX); }
    const ZelLayoutAxis& yAxis() const { return m_grid.axis(kZelAxisY); }

    struct Bay {
        double middle, size;
    };

    // The index is not checked and must belong to an existing line.
    static double line(const ZelLayoutAxis& axis, int32_t index) { return axis.lines()[static_cast<size_t>(index)]; }
    // Bay i lies between lines i and i + 1, so the last line starts none. With lines at 0, 4 and
    // 10, bay 1 has its middle at 7 and a size of 6.
    static Bay bay(const ZelLayoutAxis& axis, int32_t index) {
        const double from = line(axis, index), to = line(axis, index + 1);
        return {(from + to) / 2, to - from};
    }
    XoGePoint2d nodeOn(const Indices& at) const {
        return pointAt(line(xAxis(), at[kZelAxisX]), line(yAxis(), at[kZelAxisY]));
    }
    // The third index is 0 because these grids are flat.
    int32_t nodeNumberOn(int32_t x, int32_t y) const { return m_grid.nodePlaces().numberOf({x, y, 0}); }
    int32_t cellNumberIn(int32_t x, int32_t y) const { return m_grid.cellPlaces().numberOf({x, y, 0}); }

    // A derived pattern has to say only what a pair of axis values means. Numbers and indices are
    // handled here.
    virtual XoGePoint2d pointAt(double x, double y) const = 0;
    virtual Cell cellBetween(const Bay& x, const Bay& y) const = 0;

private:
    // Only a reference is kept, so the grid must outlive the pattern. Later changes of its axes
    // show in the next call.
    const ZelLayoutGrid& m_grid;
};

class RectangularPattern final : public AxisPattern {
public:
    using AxisPattern::AxisPattern;

    std::vector<ZelGridLine> lines() const override {
        std::vector<ZelGridLine> all;
        // A line runs over the whole span of the other axis, not just between that axis's
        // outermost lines. With a span of 10 and Y lines at 2 and 8, an X line still goes from 0
        // to 10.
        for (const double x : xAxis().lines())
            all.push_back({{{x, 0}, {x, yAxis().span()}}, kXLineMarker});
        for (const double y : yAxis().lines())
            all.push_back({{{0, y}, {xAxis().span(), y}}, kYLineMarker});
        return all;
    }

    // The axes are perpendicular, so the nearest line of each can be found on its own.
    int32_t nearestNode(const XoGePoint2d& point) const override {
        return nodeNumberOn(xAxis().nearestLine(point.x), yAxis().nearestLine(point.y));
    }
    // Bays do not change along a straight line, so the answer is the same for every node.
    double smallestBayAt(int32_t) const override { return std::min(xAxis().smallestBay(), yAxis().smallestBay()); }

    int32_t cellAt(const XoGePoint2d& point, double tolerance) const override {
        return cellNumberIn(xAxis().bayAt(point.x, tolerance), yAxis().bayAt(point.y, tolerance));
    }

private:
    XoGePoint2d pointAt(double x, double y) const override { return {x, y}; }
    Cell cellBetween(const Bay& x, const Bay& y) const override {
        return {{x.middle, y.middle}, XoGeVector2d::kXAxis, {x.size, y.size}};
    }
};

// Here the X axis holds radii and the Y axis holds angles in radians, measured from the grid's X
// direction around its origin.
class RadialPattern final : public AxisPattern {
public:
    using AxisPattern::AxisPattern;

    std::vector<ZelGridLine> lines() const override {
        std::vector<ZelGridLine> all;
        // A ring with no radius is just the centre, where an arc would have no length.
        for (const double radius : xAxis().lines())
            if (radius > ZelGe::smallLength)
                appendArc(radius, all);
        // Rays begin at the start offset or at the first ring, whichever is closer to the centre.
        // Without rings, the span takes the place of the first ring.
        const double inside =
            std::min(xAxis().startOffset(), xAxis().lineCount() > 0 ? line(xAxis(), 0) : xAxis().span());
        // A ray one full turn after the first lies on top of it and is left out: rays at 0, 90,
        // 180, 270 and 360 degrees give four lines. Nothing is drawn either if the rays would
        // begin at the outer end.
        for (const double angle : yAxis().lines())
            if (!isFullTurn(angle - line(yAxis(), 0)) && inside < xAxis().span())
                all.push_back({{polar(inside, angle), polar(xAxis().span(), angle)}, kYLineMarker});
        return all;
    }

    int32_t nearestNode(const XoGePoint2d& point) const override {
        // Without nodes, one of the axes can lack lines, and the lookups below need at least one
        // on each.
        if (nodeCount() == 0)
            return 0;
        const int32_t ring = xAxis().nearestLine(point.asVector().length());
        // Ray 0 is the first candidate, and another must be closer by more than smallLength. With
        // rays at 0, 90 and 180 degrees and a point at 350, the angles alone suggest the ray at
        // 180, but ray 0 is closer and stays. In a full circle, the last ray coincides with ray 0,
        // which wins the tie.
        int32_t nearest = 0;
        // The first and the last ray are neighbours across the X axis. All rays meet in the centre.
        if (line(xAxis(), ring) > ZelGe::smallLength)
            for (const int32_t ray : {yAxis().nearestLine(point.asVector().angle()), yAxis().lineCount() - 1})
                if (nodeOn({ring, ray}).distanceTo(point) <
                    nodeOn({ring, nearest}).distanceTo(point) - ZelGe::smallLength)
                    nearest = ray;
        return nodeNumberOn(ring, nearest);
    }
    // The distance between rays grows with the radius: a smallest angle of 0.5 at radius 10 gives
    // 5. In the centre it is zero, which would be no useful size, so only the distance between
    // rings counts there. An unknown number is treated like the centre.
    double smallestBayAt(int32_t number) const override {
        const double radius = node(number).value_or(XoGePoint2d()).asVector().length();
        const double alongArc = radius * yAxis().smallestBay();
        return alongArc > ZelGe::smallLength ? std::min(xAxis().smallestBay(), alongArc) : xAxis().smallestBay();
    }

    int32_t cellAt(const XoGePoint2d& point, double tolerance) const override {
        const double radius = point.asVector().length(), angle = point.asVector().angle();
        // Turns the tolerance into an angle: 0.1 at radius 10 gives 0.01. Closer to the centre
        // than the tolerance, the larger divisor limits the angle to 1.
        const double angleTolerance = tolerance / std::max(radius, tolerance);
        int32_t sector = yAxis().bayAt(angle, angleTolerance);
        // A point just below the X axis has an angle of nearly a full turn. If no sector is there,
        // it is tried as a small negative angle, which can lie within the tolerance of a sector
        // that starts at 0.
        if (sector < 0)
            sector = yAxis().bayAt(angle - ZelGe::fullTurn, angleTolerance);
        return cellNumberIn(xAxis().bayAt(radius, tolerance), sector);
    }

private:
    XoGePoint2d pointAt(double x, double y) const override { return polar(x, y); }
    // The cell is turned so that its first direction points away from the centre. Its second size
    // is the arc length at the middle radius: radii from 4 to 6 and an angle of 0.5 give 2 by 2.5.
    Cell cellBetween(const Bay& radius, const Bay& angle) const override {
        return {polar(radius.middle, angle.middle),
                XoGeVector2d::kXAxis.rotateBy(angle.middle),
                {radius.size, radius.middle * angle.size}};
    }
    static XoGePoint2d polar(double radius, double angle) {
        return {radius * std::cos(angle), radius * std::sin(angle)};
    }
    // The margin absorbs rounding in angles that were added up to a full turn.
    static bool isFullTurn(double angle) { return angle >= ZelGe::fullTurn - ZelGe::smallLength; }

    // An edge cannot end where it starts, so a circle takes two.
    void appendArc(double radius, std::vector<ZelGridLine>& all) const {
        const int pieces = isFullTurn(yAxis().span()) ? 2 : 1;
        const double sweep = yAxis().span() / pieces;
        // The third value of an edge is its bulge, the tangent of a quarter of the arc's angle. A
        // full circle becomes two halves with a bulge of tan(45°) = 1, and a quarter circle has
        // about 0.414.
        for (int i = 0; i < pieces; ++i)
            all.push_back(
                {{polar(radius, i * sweep), polar(radius, (i + 1) * sweep), std::tan(sweep / 4)}, kXLineMarker});
    }
};

// Returns a point inside the area, also if its centroid lies in a hole or beside it.
XoGePoint2d innerPointOf(const ZelGeProfile& area) {
    const XoGePoint2d centroid = area.centroid();
    if (area.place(centroid) == ZelGePlace::inside)
        return centroid;
    const XoGeBox2d box = area.box();
    // If the centroid will not do, the search goes along a horizontal line through it, across the
    // whole box of the area.
    const XoGeEdge2d across{{box.minX, centroid.y}, {box.maxX, centroid.y}};
    std::vector<double> crossings;
    for (int ring = 0; ring < area.ringCount(); ++ring)
        for (const XoGeEdge2d& edge : area.ringAt(ring)->edges())
            for (const XoGePoint2d& point : zelCommonPoints(across, edge))
                crossings.push_back(point.x);
    std::sort(crossings.begin(), crossings.end());
    XoGePoint2d best = centroid;
    double widest = 0;
    // Between two neighbouring crossings the line is either inside or outside, so testing the
    // middle is enough. For a ring with radii 3 and 5 around the origin, the crossings are -5, -3,
    // 3 and 5. The widest gap has its middle in the hole, so the first gap wins with -4, and the
    // last is no wider.
    for (size_t i = 1; i < crossings.size(); ++i) {
        const XoGePoint2d middle((crossings[i - 1] + crossings[i]) / 2, centroid.y);
        const double width = crossings[i] - crossings[i - 1];
        if (width > widest && area.place(middle) == ZelGePlace::inside) {
            widest = width;
            best = middle;
        }
    }
    // This is still the centroid if no gap had its middle inside.
    return best;
}

// Drawing needs neither nodes nor cells, so each list is worked out when it is first needed.
class CustomPattern final : public ZelGridPattern {
public:
    // Lines and former numbers are copied, so the arguments need not outlive the pattern. m_edges
    // has the same order as the lines, on which the numbering of new nodes depends.
    CustomPattern(const std::vector<ZelGridLine>& lines, const ZelCustomGridNumbers& former, bool joinsRoundedEnds)
        : m_lines(lines), m_former(former) {
        for (const ZelGridLine& line : lines)
            m_edges.push_back(line.edge);
        // Without this the rounding stays 0, and the tolerances below fall back to their fixed
        // minimum.
        if (joinsRoundedEnds)
            m_rounding = zelRoundingOf(m_edges);
    }

    std::vector<ZelGridLine> lines() const override { return m_lines; }

    int32_t nodeCount() const override { return static_cast<int32_t>(nodes().entries.size()); }
    // Positions run from 0 to nodeCount() - 1 and are not checked. Numbers can have gaps, because
    // those of vanished nodes are not given out again.
    int32_t nodeNumber(int32_t position) const override {
        return nodes().entries[static_cast<size_t>(position)].number;
    }
    std::optional<XoGePoint2d> node(int32_t number) const override {
        const auto found = withNumber(nodes().entries, number);
        return found == nodes().entries.end() ? std::nullopt : std::optional(found->point);
    }
    int32_t nearestNode(const XoGePoint2d& point) const override {
        const std::vector<Node>& all = nodes().entries;
        const auto nearest = std::min_element(all.begin(), all.end(), [&](const Node& a, const Node& b) {
            return a.point.distanceTo(point) < b.point.distanceTo(point);
        });
        // 0 stands for no node. It cannot be mistaken for a stored number, since fileIn accepts
        // only numbers above 0.
        return nearest == all.end() ? 0 : nearest->number;
    }
    double smallestBayAt(int32_t number) const override {
        const XoGePoint2d point = node(number).value_or(XoGePoint2d());
        // A node without neighbours gets the diagonal of the whole grid, as there is no distance
        // to measure.
        double smallest = boxOf(m_edges).diagonal();
        for (const Node& other : nodes().entries)
            if (other.number != number)
                smallest = std::min(smallest, other.point.distanceTo(point));
        return smallest;
    }

    int32_t cellCount() const override { return static_cast<int32_t>(areas().entries.size()); }
    int32_t cellNumber(int32_t position) const override {
        return areas().entries[static_cast<size_t>(position)].number;
    }
    std::optional<Cell> cell(int32_t number) const override {
        const auto found = withNumber(areas().entries, number);
        if (found == areas().entries.end())
            return std::nullopt;
        const XoGeBox2d box = found->shape.box();
        // The place is the centroid but the size is that of the upright box around the shape, so
        // the two need not share a middle.
        return Cell{found->shape.centroid(), XoGeVector2d::kXAxis, {box.maxX - box.minX, box.maxY - box.minY}};
    }
    int32_t cellAt(const XoGePoint2d& point, double tolerance) const override {
        // A point on a border belongs to the cells on both sides. As the list is sorted, the one
        // with the lower number is returned.
        const auto found = std::find_if(areas().entries.begin(), areas().entries.end(), [&](const Area& area) {
            return area.shape.place(point, {tolerance}) != ZelGePlace::outside;
        });
        return found == areas().entries.end() ? 0 : found->number;
    }

    // Cells are stored with an inner point and not their centroid. takeFormerNumbers later looks
    // for the area that contains the point, and a centroid in a hole would lead it to another cell
    // or to none.
    ZelCustomGridNumbers customNumbers() const override {
        ZelCustomGridNumbers numbers{nodes(), {{}, areas().last}};
        for (const Area& area : areas().entries)
            numbers.cells.entries.push_back({area.number, innerPointOf(area.shape)});
        return numbers;
    }

private:
    using Node = ZelNumberedPoints::Entry;
    struct Area {
        // 0 until a former or a new number is assigned.
        int32_t number = 0;
        ZelGeProfile shape;
    };
    struct Areas {
        std::vector<Area> entries;
        // The highest number given so far, including cells that are gone. New numbers count on
        // from here, so that an old number does not come to mean another cell.
        int32_t last = 0;
    };

    template <class Entry>
    static typename std::vector<Entry>::const_iterator withNumber(const std::vector<Entry>& sorted, int32_t number) {
        // The binary search needs entries in ascending order of their numbers, which is why
        // nodes() and areas() sort their lists before returning them.
        const auto found = std::lower_bound(sorted.begin(), sorted.end(), number,
                                            [](const Entry& entry, int32_t wanted) { return entry.number < wanted; });
        return found != sorted.end() && found->number == number ? found : sorted.end();
    }

    template <class Entry>
    static void sortByNumber(std::vector<Entry>& entries) {
        std::stable_sort(entries.begin(), entries.end(),
                         [](const Entry& a, const Entry& b) { return a.number < b.number; });
    }

    // A tenth, since the whole tolerance would find further cells in stored grids and shift the numbers of the others.
    double tolerance() const { return std::max(XoGeContext::gTol.equalPoint / 10, m_rounding); }

    // Returns the pairs of lines whose boxes touch, the later line first, in ascending order.
    std::vector<std::pair<size_t, size_t>> neighbouringLines() const {
        // The box of a horizontal or vertical line has no height or width. Enlarging all boxes
        // keeps lines that barely touch from being missed.
        const double reach = boxOf(m_edges).soundTolerance(std::max(ZelGe::smallLength, m_rounding));
        std::vector<XoGeBox2d> boxes;
        for (const XoGeEdge2d& edge : m_edges) {
            const XoGeBox2d box = edge.box();
            boxes.push_back({box.minX - reach, box.minY - reach, box.maxX + reach, box.maxY + reach});
        }
        std::vector<std::pair<size_t, size_t>> pairs;
        XoGeBoxTree(boxes).visitPairs([&](size_t a, size_t b) { pairs.emplace_back(std::max(a, b), std::min(a, b)); });
        // New nodes are numbered in the order of these pairs. Sorting makes the numbers
        // independent of the order in which the tree visits its boxes.
        std::sort(pairs.begin(), pairs.end());
        return pairs;
    }

    // Both lists are in the order of their numbers. New nodes are numbered after the known ones, in the order of the
    // lines.
    const ZelNumberedPoints& nodes() const {
        if (m_nodes)
            return *m_nodes;
        // From here on the list counts as present, so a call of nodes() while it is being filled
        // would return it unfinished.
        m_nodes.emplace();
        m_nodes->last = m_former.nodes.last;
        // Where lines meet at a small angle, they can have several common points side by side.
        constexpr double kSpread = 50;  // relative to the rounding
        XoGePointNumbers places(boxOf(m_edges).soundTolerance(std::max(ZelGe::smallLength, kSpread * m_rounding)));
        std::vector<int32_t> numbers;  // of each place, or 0 if it has been listed
        // places() gives a point the index of a known place close to it, or else the next free
        // index. An index equal to the size of the list thus means a new place. Former nodes are
        // entered first so that crossings near them find their numbers. If two of them share a
        // place, the first keeps it.
        for (const Node& node : m_former.nodes.entries)
            if (static_cast<size_t>(places(node.point)) == numbers.size())
                numbers.push_back(node.number);
        for (const auto& [later, earlier] : neighbouringLines())
            for (const XoGePoint2d& point : zelCommonPoints(m_edges[later], m_edges[earlier], {tolerance()})) {
                const auto place = static_cast<size_t>(places(point));
                if (place == numbers.size())
                    numbers.push_back(++m_nodes->last);
                // Taking the number out lists each place just once. If three lines meet in one new
                // point and the last number was 7, the first pair lists node 8 and the other two
                // pairs find 0. Former nodes where no lines meet any more are not listed, yet
                // their numbers stay used up.
                if (const int32_t number = std::exchange(numbers[place], 0); number != 0)
                    m_nodes->entries.push_back({number, point});
            }
        sortByNumber(m_nodes->entries);
        return *m_nodes;
    }

    const Areas& areas() const {
        if (m_areas)
            return *m_areas;
        m_areas.emplace();
        m_areas->last = m_former.cells.last;
        std::vector<std::vector<XoGeRing2d>> faces;
        // If the areas cannot be worked out, the grid has no cells, but the last number is kept
        // for later.
        if (XoGeArrangement2d(m_edges, tolerance()).faces(faces) == XoGeOutcome::done)
            for (const std::vector<XoGeRing2d>& rings : faces) {
                ZelGeProfile& area = m_areas->entries.emplace_back().shape;
                // All rings of a face go into one profile, so a hole is part of the cell around
                // it.
                for (const XoGeRing2d& ring : rings)
                    area.addRing(ZelGeRing(ring));
            }
        // Former numbers have to be assigned first, since the loop below treats every area that
        // still has 0 as new.
        takeFormerNumbers(m_areas->entries);
        for (Area& area : m_areas->entries)
            if (area.number == 0)
                area.number = ++m_areas->last;
        sortByNumber(m_areas->entries);
        return *m_areas;
    }

    // Of the parts of a divided cell, the one with the cell's inner point keeps the number. Cells that became one keep
    // the lowest.
    void takeFormerNumbers(std::vector<Area>& areas) const {
        std::vector<XoGeBox2d> boxes;
        for (const Area& area : areas)
            boxes.push_back(area.shape.box());
        // The tree narrows the search by boxes only. Whether the point really lies in the area is
        // tested on its shape.
        const XoGeBoxTree tree(boxes);
        for (const Node& cell : m_former.cells.entries) {
            Area* found = nullptr;
            tree.visitIn({cell.point.x, cell.point.y, cell.point.x, cell.point.y}, [&](uint32_t i) {
                // Several areas can claim a point on a common border. Taking the one that comes
                // first in the list makes the result independent of the tree's order.
                if ((!found || &areas[i] < found) && areas[i].shape.place(cell.point) != ZelGePlace::outside)
                    found = &areas[i];
            });
            // An area keeps the first number that reaches it. The former cells come in ascending
            // order, so if cells 3 and 5 became one, 3 is assigned and 5 is dropped.
            if (found && found->number == 0)
                found->number = cell.number;
        }
    }

    std::vector<ZelGridLine> m_lines;
    ZelCustomGridNumbers m_former;
    std::vector<XoGeEdge2d> m_edges;
    double m_rounding = 0;
    // Edges and former numbers do not change after construction, so these lists need no renewal.
    // They are filled inside const methods without a lock, so threads must not share a pattern
    // while that can still happen.
    mutable std::optional<ZelNumberedPoints> m_nodes;
    mutable std::optional<Areas> m_areas;
};

}  // namespace

// The pattern refers to the grid, so a temporary must not be passed.
std::unique_ptr<ZelGridPattern> ZelGridPattern::rectangular(const ZelLayoutGrid& grid) {
    return std::make_unique<RectangularPattern>(grid);
}

std::unique_ptr<ZelGridPattern> ZelGridPattern::radial(const ZelLayoutGrid& grid) {
    return std::make_unique<RadialPattern>(grid);
}

std::unique_ptr<ZelGridPattern> ZelGridPattern::custom(const std::vector<ZelGridLine>& lines,
                                                       const ZelCustomGridNumbers& former, bool joinsRoundedEnds) {
    return std::make_unique<CustomPattern>(lines, former, joinsRoundedEnds);
}

// --- The numbers of custom grids ---

void ZelCustomGridNumbers::scaleBy(double factor) {
    // Numbers are matched by position, so the stored points must be scaled along with the lines of
    // the grid. The scaling is about the grid's origin and leaves the numbers alone.
    for (ZelNumberedPoints* const places : {&nodes, &cells})
        for (ZelNumberedPoints::Entry& entry : places->entries)
            entry.point = XoGePoint2d() + entry.point.asVector() * factor;
}

// Nodes come before cells, each list with its last number and its count in front. fileIn relies on
// this order.
void ZelCustomGridNumbers::fileOut(XoDbDwgFiler& filer) const {
    for (const ZelNumberedPoints* const places : {&nodes, &cells}) {
        filer.writeInt32(places->last);
        filer.writeCount(places->entries.size());
        for (const ZelNumberedPoints::Entry& entry : places->entries) {
            filer.writeInt32(entry.number);
            filer.writePoint2d(entry.point);
        }
    }
}

ErrorStatus ZelCustomGridNumbers::fileIn(XoDbDwgFiler& filer) {
    for (ZelNumberedPoints* const places : {&nodes, &cells}) {
        size_t count = 0;
        filer.readInt32(places->last);
        if (const ErrorStatus status = filer.readCount(count); status != ErrorStatus::Ok)
            return status;
        places->entries.assign(count, {});
        for (ZelNumberedPoints::Entry& entry : places->entries) {
            filer.readInt32(entry.number);
            filer.readPoint2d(entry.point);
            // A number above the last one could be given out a second time, and 0 would mean that
            // there is none. Points that are not finite would upset the search for places and
            // areas. One such entry rejects the whole grid as damaged.
            const bool isSound = entry.number > 0 && entry.number <= places->last && std::isfinite(entry.point.x) &&
                                 std::isfinite(entry.point.y);
            if (!isSound)
                return ErrorStatus::DamagedDrawing;
        }
    }
    return filer.status();
}
