/*
 * Turns a flat polygon in window space into an occluder that tells which stretches of a line it
 * hides. Its plane is kept as an origin and a slope, next to its edges; outlines with many edges
 * also get a tree over them. coversOf() finds where the polygon lies beside one side of a line,
 * regardless of depth, and nearerPart() then cuts such a cover down to where the polygon is in
 * front. hidesAllOf() and intersect() compare two polygons.
 */
#include "siblings/hiddenline/Occluder.h"

namespace HiddenLine {

namespace {

constexpr size_t kManyEdges = 32;
// Lines often start on an edge. A point this many tolerances before the start is unlikely to lie on one.
constexpr double kOvershoot = 3.7;

// Returns twice the directed area.
XoGeVector3d areaVector(std::span<const XoGePoint3d> outline) {
    XoGeVector3d sum;
    // The triangles fan out from the first vertex. Where the outline is concave some of them count
    // negatively, so the sum is still right.
    for (size_t i = 2; i < outline.size(); ++i)
        sum += (outline[i - 1] - outline[0]).crossProduct(outline[i] - outline[0]);
    return sum;
}

// Triangles and quadrangles are convex if they always turn the same way. Larger polygons are not looked at.
int convexTurnOf(std::span<const XoGePoint3d> outline, double signedArea) {
    const size_t count = outline.size();
    if (count > 4)
        return 0;
    for (size_t i = 0; i < count; ++i) {
        const XoGePoint3d &a = outline[i], &b = outline[(i + 1) % count], &c = outline[(i + 2) % count];
        if ((b - a).convert2d().crossProduct((c - b).convert2d()) * signedArea < 0)
            return 0;
    }
    return signedArea > 0 ? 1 : -1;
}

// Finds where an edge passes a parallel of the line, one tolerance to the given side, so that an
// edge on the line itself doesn't count. With a tolerance of 1, an edge from offset -4 at 0 to
// offset 4 at 8 passes the parallel at 5 and the line at 4. A vertex exactly at the tolerance
// counts as below, so a closed outline gives an even number of crossings.
std::optional<Crossing> crossingOf(const Line& line, Side side, XoGePoint2d low, XoGePoint2d high, double tolerance) {
    double lowOffset = static_cast<int>(side) * line.distanceLeft(low);
    double highOffset = static_cast<int>(side) * line.distanceLeft(high);
    if ((lowOffset > tolerance) == (highOffset > tolerance))
        return std::nullopt;
    if (lowOffset > highOffset) {
        std::swap(low, high);
        std::swap(lowOffset, highOffset);
    }
    const double from = line.distanceAlong(low);
    const double run = (line.distanceAlong(high) - from) / (highOffset - lowOffset);
    // If the lower end is within the tolerance of the line, its own place is taken, since the edge
    // may end before it reaches the line.
    return Crossing{from + run * (tolerance - lowOffset), lowOffset >= -tolerance ? from : from - run * lowOffset};
}

// Returns the part of the endless line through the point that lies within the box.
std::optional<Span> spanInBox(const XoGePoint2d& point, const XoGeVector2d& direction, const XoGeBox2d& box) {
    Span span{-kXoGeEndless, kXoGeEndless};
    const auto narrow = [&](double at, double step, double low, double high) {
        if (step == 0)
            return at >= low && at <= high;
        const double first = (low - at) / step, second = (high - at) / step;
        span = {std::max(span.from, std::min(first, second)), std::min(span.to, std::max(first, second))};
        return span.from < span.to;
    };
    const bool isInBox =
        narrow(point.x, direction.x, box.minX, box.maxX) && narrow(point.y, direction.y, box.minY, box.maxY);
    return isInBox ? std::optional(span) : std::nullopt;
}

}  // namespace

std::optional<Occluder> Occluder::of(std::span<const XoGePoint3d> outline, const Tolerance& tolerance) {
    Occluder made;
    for (const XoGePoint3d& point : outline)
        made.m_box.addPoint(point);
    const XoGeVector3d normal = areaVector(outline);
    // Twice the window area must exceed the border tolerance times the diagonal of the box, which
    // refuses slivers and polygons seen edge on. The negated comparison also refuses an area that
    // is not a number.
    if (!(std::abs(normal.z) > tolerance.border * made.m_box.size().convert2d().length()))
        return std::nullopt;
    made.m_origin = outline.front();
    made.m_slope = normal.convert2d() / -normal.z;
    // A sideways error of one border shifts the depth by up to the slope times as much: with a
    // border of 0.01 and a slope of 3, the depth tolerance grows by 0.03.
    made.m_tolerance = {tolerance.border, tolerance.depth + tolerance.border * made.m_slope.length()};
    made.m_convexTurn = convexTurnOf(outline, normal.z);
    made.m_edges.reserve(outline.size());
    for (size_t i = 0; i < outline.size(); ++i)
        made.m_edges.push_back({outline[i].convert2d(), outline[(i + 1) % outline.size()].convert2d()});
    if (made.m_edges.size() > kManyEdges) {
        // The tree refers to edges by their position in m_edges, so it must be built after they
        // are sorted and dropped.
        made.dropBridges();
        made.indexEdges();
    }
    return made;
}

// The two edges of a bridge cancel out, and their long boxes would slow down every search.
void Occluder::dropBridges() {
    const auto key = [](const Edge& edge) {
        const std::pair start(edge.start.x, edge.start.y), end(edge.end.x, edge.end.y);
        return start < end ? std::pair(start, end) : std::pair(end, start);
    };
    std::sort(m_edges.begin(), m_edges.end(), [&](const Edge& a, const Edge& b) { return key(a) < key(b); });
    std::vector<Edge> kept;
    // Equal edges are neighbours now and cancel in pairs, whatever their direction: of three, one
    // stays. So the number of crossings stays odd or even as before, which decides what is inside.
    for (const Edge& edge : m_edges)
        if (!kept.empty() && key(kept.back()) == key(edge))
            kept.pop_back();
        else
            kept.push_back(edge);
    m_edges = std::move(kept);
}

void Occluder::indexEdges() {
    std::vector<XoGeBox2d> boxes(m_edges.size());
    for (size_t i = 0; i < m_edges.size(); ++i) {
        boxes[i].add(m_edges[i].start);
        boxes[i].add(m_edges[i].end);
    }
    m_edgeTree = std::make_unique<XoGeBoxTree>(boxes);
}

// Counts the edges on a ray along the shorter side of the box.
bool Occluder::encloses(const XoGePoint2d& point) const {
    const bool isAlongX = m_box.size().x < m_box.size().y;
    const auto along = isAlongX ? &XoGePoint2d::x : &XoGePoint2d::y;
    const auto across = isAlongX ? &XoGePoint2d::y : &XoGePoint2d::x;
    const XoGeBox2d ray{point.x, point.y, isAlongX ? kXoGeEndless : point.x, isAlongX ? point.y : kXoGeEndless};
    bool isInside = false;
    m_edgeTree->visitIn(ray, [&](uint32_t index) {
        const XoGePoint2d &a = m_edges[index].start, &b = m_edges[index].end;
        // A vertex level with the ray counts as below it, so that two edges meeting there aren't
        // miscounted. An edge parallel to the ray is skipped too, which keeps the divisor from
        // being zero.
        if ((a.*across > point.*across) == (b.*across > point.*across))
            return;
        const double share = (point.*across - a.*across) / (b.*across - a.*across);
        isInside ^= a.*along + (b.*along - a.*along) * share > point.*along;
    });
    return isInside;
}

void Occluder::coversOf(const Line& line, Side side, std::vector<Cover>& covers) const {
    const double border = m_tolerance.border;
    std::vector<Crossing> crossings;
    if (!m_edgeTree) {
        for (const Edge& edge : m_edges)
            if (const auto crossing = crossingOf(line, side, edge.start, edge.end, border))
                crossings.push_back(*crossing);
    } else {
        const double first = -kOvershoot * border, last = line.length + kOvershoot * border;
        const XoGeVector2d sideways = line.direction.perpVector() * (static_cast<int>(side) * border);
        XoGeBox2d reach;
        reach.add(line.pointAt(first) + sideways);
        reach.add(line.pointAt(last) + sideways);
        m_edgeTree->visitIn(reach, [&](uint32_t index) {
            const auto crossing = crossingOf(line, side, m_edges[index].start, m_edges[index].end, border);
            // The tree can also return edges that pass the line outside this range. Counting them
            // would upset the pairing, because encloses() finds the state at the start separately.
            if (crossing && crossing->beside > first && crossing->beside < last)
                crossings.push_back(*crossing);
        });
        // A line that starts inside gets an artificial crossing at its start. If the number is
        // then odd, the line ends inside and gets another at its end. With one edge crossed at 4,
        // a line starting inside is covered up to 4, and one starting outside is covered from 4
        // on.
        if (encloses(line.pointAt(first) + sideways))
            crossings.push_back({first, first});
        if (crossings.size() % 2 != 0)
            crossings.push_back({last, last});
    }
    std::sort(crossings.begin(), crossings.end(),
              [](const Crossing& a, const Crossing& b) { return a.beside < b.beside; });
    for (size_t i = 0; i + 1 < crossings.size(); i += 2)
        if (crossings[i].onLine < line.length && crossings[i + 1].onLine > 0)
            covers.push_back({crossings[i], crossings[i + 1]});
}

std::optional<Cover> Occluder::nearerPart(const Line& line, Cover cover) const {
    const double from = std::max(cover.from.onLine, 0.0), to = std::min(cover.to.onLine, line.length);
    const double leadAtFrom = line.depthAt(from) - depthAt(line.pointAt(from));
    const double leadAtTo = line.depthAt(to) - depthAt(line.pointAt(to));
    if (std::max(leadAtFrom, leadAtTo) <= m_tolerance.depth)
        return std::nullopt;
    if (std::min(leadAtFrom, leadAtTo) < -m_tolerance.depth) {
        // Both depths are linear along the line, so the lead is too. With leads of -2 at 0 and 6
        // at 10, the line goes behind the polygon at 10 * -2 / (-2 - 6) = 2.5, and the cover
        // starts there.
        const double piercing = from + (to - from) * leadAtFrom / (leadAtFrom - leadAtTo);
        (leadAtFrom < 0 ? cover.from : cover.to) = {piercing, piercing};
    }
    return cover;
}

bool Occluder::hidesAllOf(const Occluder& other) const {
    const auto hides = [&](const Edge& edgeOfOther) {
        const XoGePoint2d& point = edgeOfOther.start;
        const auto isInnerSide = [&](const Edge& edge) {
            const XoGeVector2d run = edge.end - edge.start;
            return m_convexTurn * run.crossProduct(point - edge.start) >= -m_tolerance.border / 2 * run.length();
        };
        return depthAt(point) < other.depthAt(point) - m_tolerance.depth &&
               std::all_of(m_edges.begin(), m_edges.end(), isInnerSide);
    };
    // Testing the vertices is enough, because both polygons are flat and this one is convex. It
    // must be nearer by more than the tolerance, so two polygons in one plane can't hide each
    // other and both be dropped.
    return m_convexTurn != 0 && !other.m_edgeTree && std::all_of(other.m_edges.begin(), other.m_edges.end(), hides);
}

// Returns whether there are vertices on both sides of the other polygon's plane. Large polygons are not looked at.
bool Occluder::reachesThrough(const Occluder& other) const {
    if (m_edgeTree)
        return true;
    const double tolerance = m_tolerance.depth + other.m_tolerance.depth;
    bool isBefore = false, isBehind = false;
    for (const Edge& edge : m_edges) {
        const double lead = other.depthAt(edge.start) - depthAt(edge.start);
        isBefore = isBefore || lead > tolerance;
        isBehind = isBehind || lead < -tolerance;
    }
    return isBefore && isBehind;
}

std::vector<Span> Occluder::spansInside(const Line& line) const {
    const auto spansOn = [&](Side side) {
        std::vector<Cover> covers;
        coversOf(line, side, covers);
        CoverSet set(line.length, m_tolerance.border);
        for (const Cover& cover : covers)
            set.add(cover);
        return set.spans();
    };
    return commonSpans(spansOn(Side::Left), spansOn(Side::Right), m_tolerance.border);
}

void Occluder::intersect(const Occluder& other, std::vector<std::pair<XoGePoint3d, XoGePoint3d>>& segments) const {
    if (!reachesThrough(other) || !other.reachesThrough(*this))
        return;
    const XoGePoint3d &low = m_box.minPoint(), &high = m_box.maxPoint();
    const XoGePoint3d &otherLow = other.m_box.minPoint(), &otherHigh = other.m_box.maxPoint();
    const XoGeBox2d overlap{std::max(low.x, otherLow.x), std::max(low.y, otherLow.y), std::min(high.x, otherHigh.x),
                            std::min(high.y, otherHigh.y)};
    // The difference of the two depths is linear in the window, and zero along the common line of the planes.
    const XoGeVector2d gradient = m_slope - other.m_slope;
    // Planes this close to parallel don't separate clearly within the overlap. Returning here also
    // keeps a zero gradient out of the divisions below.
    if (gradient.length() * overlap.diagonal() <= m_tolerance.depth + other.m_tolerance.depth)
        return;
    const XoGePoint2d centre = overlap.centre();
    // One step along the gradient reaches the common line: with a gradient of (2, 0) and a
    // difference of 6 at the centre, it goes 3 to the left.
    const XoGePoint2d onBoth = centre - gradient * ((depthAt(centre) - other.depthAt(centre)) / gradient.lengthSqrd());
    const XoGeVector2d direction = gradient.perpVector() / gradient.length();
    const auto reach = spanInBox(onBoth, direction, overlap);
    if (!reach || reach->to - reach->from <= m_tolerance.border)
        return;
    // On the flatter polygon, a sideways error changes the depth less.
    const Occluder& flatter = m_slope.lengthSqrd() < other.m_slope.lengthSqrd() ? *this : other;
    const auto lift = [&](const XoGePoint2d& point) { return XoGePoint3d(point.x, point.y, flatter.depthAt(point)); };
    const Line line(lift(onBoth + direction * reach->from), lift(onBoth + direction * reach->to));
    for (const Span& span : commonSpans(spansInside(line), other.spansInside(line), m_tolerance.border))
        segments.emplace_back(lift(line.pointAt(span.from)), lift(line.pointAt(span.to)));
}

}  // namespace HiddenLine
