// 1. Polygons without an area in the window are dropped, and so are those that one nearer polygon hides completely.
//    Without that, each line on the outline of a model that is many rows deep would be tested against every row.
// 2. The others go into a tree of boxes, which is searched from near to far.
// 3. For each segment, the polygons on its way add to the covers of its left and of its right side. The search ends as
//    soon as both sides are covered completely. What both sides have in common is hidden.
#include "siblings/hiddenline/HiddenLineEngine.h"

#include "host/ge/BoxTree3d.h"
#include "siblings/hiddenline/Occluder.h"

using namespace HiddenLine;

namespace {

constexpr double kShareOfPolygon = 1e-7;
constexpr double kShareOfCoordinates = 1e-14;
constexpr size_t kWorthCulling = 32;  // polygons

// Returns the value that nine of ten do not exceed, or 0 without values.
double largeValue(std::vector<double>& values) {
    if (values.empty())
        return 0;
    const auto found = values.begin() + static_cast<ptrdiff_t>((values.size() - 1) * 9 / 10);
    std::nth_element(values.begin(), found, values.end());
    return *found;
}

XoGeBoxTree3d treeOf(const std::vector<Occluder>& occluders) {
    std::vector<XoDbExtents> boxes;
    boxes.reserve(occluders.size());
    for (const Occluder& occluder : occluders)
        boxes.push_back(occluder.box());
    return XoGeBoxTree3d(std::move(boxes));
}

class Scene {
public:
    Scene(const std::vector<std::vector<XoGePoint3d>>& polygons, const Tolerance& tolerance) : m_tolerance(tolerance) {
        for (const auto& polygon : polygons)
            if (auto occluder = Occluder::of(polygon, tolerance))
                m_occluders.push_back(std::move(*occluder));
        m_tree = treeOf(m_occluders);
    }

    void dropHiddenPolygons() {
        if (m_occluders.size() < kWorthCulling)
            return;
        std::vector<bool> isDropped;
        for (const Occluder& occluder : m_occluders)
            isDropped.push_back(isHiddenByOnePolygon(occluder));
        std::vector<Occluder> kept;
        for (size_t i = 0; i < m_occluders.size(); ++i)
            if (!isDropped[i])
                kept.push_back(std::move(m_occluders[i]));
        m_occluders = std::move(kept);
        m_tree = treeOf(m_occluders);
    }

    std::vector<std::pair<XoGePoint3d, XoGePoint3d>> intersections() const {
        const XoGeVector3d margin(m_tolerance.border, m_tolerance.border, m_tolerance.depth);
        const auto reachesInto = [&](const XoDbExtents& a, const XoDbExtents& b) {
            const XoGeVector3d overlap = a.maxPoint() - b.minPoint();
            return overlap.x > margin.x && overlap.y > margin.y && overlap.z > margin.z;
        };
        std::vector<std::pair<XoGePoint3d, XoGePoint3d>> segments;
        m_tree.visitPairs(
            [&](const XoDbExtents& a, const XoDbExtents& b) { return reachesInto(a, b) && reachesInto(b, a); },
            [&](uint32_t i, uint32_t k) { m_occluders[i].intersect(m_occluders[k], segments); });
        return segments;
    }

    std::vector<Span> hiddenSpans(const Line& line) const {
        CoverSet left(line.length, m_tolerance.border), right(line.length, m_tolerance.border);
        std::vector<Cover> covers;
        const auto cover = [&](const Occluder& occluder, Side side, CoverSet& set) {
            if (set.isComplete())
                return;
            covers.clear();
            occluder.coversOf(line, side, covers);
            for (const Cover& whole : covers)
                if (const auto nearer = occluder.nearerPart(line, whole))
                    set.add(*nearer);
        };
        m_tree.search([&](const XoDbExtents& box) { return mayHide(box, line); },
                      [&](uint32_t index) {
                          cover(m_occluders[index], Side::Left, left);
                          cover(m_occluders[index], Side::Right, right);
                          return !left.isComplete() || !right.isComplete();
                      });
        return commonSpans(left.spans(), right.spans(), m_tolerance.border);
    }

    // A point is hidden if a very short line through it is.
    bool isHidden(const XoGePoint3d& point) const {
        const XoGeVector3d reach = XoGeVector3d(4.3, 2.9, 0) * m_tolerance.border;
        const Line line(point - reach, point + reach);
        const std::vector<Span> hidden = hiddenSpans(line);
        return hidden.size() == 1 && hidden.front().from == 0 && hidden.front().to == line.length;
    }

private:
    bool mayHide(const XoDbExtents& box, const Line& line) const {
        if (box.minPoint().z >= std::max(line.startDepth, line.endDepth) - m_tolerance.depth)
            return false;
        const XoGeVector2d half = (box.maxPoint() - box.minPoint()).convert2d() / 2;
        const XoGePoint2d centre = box.minPoint().convert2d() + half;
        const XoGeVector2d apart = centre - line.pointAt(line.length / 2);
        const double alongX = std::abs(line.direction.x), alongY = std::abs(line.direction.y);
        const double margin = 2 * m_tolerance.border;
        return std::abs(apart.x) <= half.x + alongX * line.length / 2 + margin &&
               std::abs(apart.y) <= half.y + alongY * line.length / 2 + margin &&
               std::abs(line.distanceLeft(centre)) <= half.x * alongY + half.y * alongX + margin;
    }

    bool isHiddenByOnePolygon(const Occluder& occluder) const {
        const XoGePoint3d &low = occluder.box().minPoint(), &high = occluder.box().maxPoint();
        const double margin = m_tolerance.border;
        const auto isAroundAndNearer = [&](const XoDbExtents& box) {
            return box.minPoint().z < low.z - m_tolerance.depth && box.minPoint().x <= low.x + margin &&
                   box.minPoint().y <= low.y + margin && box.maxPoint().x >= high.x - margin &&
                   box.maxPoint().y >= high.y - margin;
        };
        bool isHidden = false;
        m_tree.search(isAroundAndNearer, [&](uint32_t index) {
            isHidden = m_occluders[index].hidesAllOf(occluder);
            return !isHidden;
        });
        return isHidden;
    }

    Tolerance m_tolerance;
    std::vector<Occluder> m_occluders;
    XoGeBoxTree3d m_tree;
};

// Calls report(piece) for each visible and each hidden piece of the segment, in order.
template <class Report>
void splitByVisibility(const Scene& scene, const HiddenLineEngine::Segment& segment, double border,
                       const Report& report) {
    const XoGePoint3d &start = segment.start, &end = segment.end;
    if (start.convert2d().distanceTo(end.convert2d()) <= 2 * border)
        return report({start, end, segment.tag, scene.isHidden(start.z < end.z ? start : end)});
    const Line line(start, end);
    const auto at = [&](double distance) {
        return distance < line.length ? start + (end - start) * (distance / line.length) : end;
    };
    double done = 0;
    for (const Span& hidden : scene.hiddenSpans(line)) {
        if (hidden.from > done)
            report({at(done), at(hidden.from), segment.tag, false});
        report({at(hidden.from), at(hidden.to), segment.tag, true});
        done = hidden.to;
    }
    if (done < line.length)
        report({at(done), end, segment.tag, false});
}

}  // namespace

bool HiddenLineEngine::extendScene(std::span<const XoGePoint3d> points) {
    const auto isFinite = [](const XoGePoint3d& point) { return std::isfinite(point.x + point.y + point.z); };
    if (!std::all_of(points.begin(), points.end(), isFinite))
        return false;
    for (const XoGePoint3d& point : points)
        m_scene.addPoint(point);
    return true;
}

void HiddenLineEngine::addPolygon(std::span<const XoGePoint3d> outline) {
    if (outline.size() >= 3 && extendScene(outline))
        m_polygons.emplace_back(outline.begin(), outline.end());
}

void HiddenLineEngine::addSegment(const XoGePoint3d& start, const XoGePoint3d& end, uint32_t tag) {
    if (const XoGePoint3d ends[] = {start, end}; extendScene(ends))
        m_segments.push_back({start, end, tag});
}

void HiddenLineEngine::addPoint(const XoGePoint3d& place, uint32_t tag) {
    if (extendScene({&place, 1}))
        m_points.push_back({place, tag});
}

// The sizes of the polygons count, not that of the scene: otherwise a single line far away from a building would make
// the tolerance larger than the thickness of its walls. The few largest polygons are left out for the same reason.
Tolerance HiddenLineEngine::toleranceFor(const Tolerance& resolution) const {
    const XoGePoint3d &low = m_scene.minPoint(), &high = m_scene.maxPoint();
    const double farthest = std::max({-low.x, -low.y, high.x, high.y, 1.0}), deepest = std::max({-low.z, high.z, 1.0});
    std::vector<double> sizes, depths;
    for (const auto& polygon : m_polygons) {
        XoDbExtents box;
        for (const XoGePoint3d& point : polygon)
            box.addPoint(point);
        sizes.push_back(std::max(box.size().x, box.size().y));
        depths.push_back(box.size().z);
    }
    return {std::max({kShareOfPolygon * largeValue(sizes), kShareOfCoordinates * farthest, resolution.border}),
            std::max({kShareOfPolygon * largeValue(depths), kShareOfCoordinates * deepest, resolution.depth})};
}

void HiddenLineEngine::run(const Options& options) {
    m_resultSegments.clear();
    m_resultPoints.clear();
    const Tolerance tolerance = toleranceFor(options.resolution);
    Scene scene(m_polygons, tolerance);

    // Polygons that are hidden completely can only intersect in hidden lines.
    if (!options.hidden)
        scene.dropHiddenPolygons();
    std::vector<std::pair<XoGePoint3d, XoGePoint3d>> intersections;
    if (options.intersections)
        intersections = scene.intersections();
    if (options.hidden)
        scene.dropHiddenPolygons();

    const auto report = [&](const Segment& piece) {
        if (options.hidden || !piece.isHidden)
            m_resultSegments.push_back(piece);
    };
    for (const Segment& segment : m_segments)
        splitByVisibility(scene, segment, tolerance.border, report);
    for (const auto& [start, end] : intersections)
        splitByVisibility(scene, {start, end}, tolerance.border, report);
    for (const Point& point : m_points)
        if (const bool isHidden = scene.isHidden(point.place); options.hidden || !isHidden)
            m_resultPoints.push_back({point.place, point.tag, isHidden});
}
