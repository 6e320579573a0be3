/*
 * Keeps a ring as a list of segments and answers questions about its size, shape and position.
 * Tests against a point go through the segments directly, while the area and comparisons with
 * other rings use the plain edges that edges() makes from them. The box is calculated on demand
 * and remembered, so code that moves or replaces segments has to empty it through markChanged or
 * setSegments. transformBy and setFromPolyline build a new list first and store it only on
 * success.
 */
#include "base/geometry/Ring.h"

#include "base/geometry/Constants.h"
#include "base/geometry/Meetings.h"
#include "host/db/entities/Polyline.h"
#include "host/ge/PointNumbers.h"

ZelGeRing::ZelGeRing(const XoGeRing2d& edges) : m_segments(edges.begin(), edges.end()) {}

ZelGeRing ZelGeRing::circle(const XoGePoint2d& centre, double radius) {
    const XoGePoint2d right = centre + XoGeVector2d(radius, 0), left = centre - XoGeVector2d(radius, 0);
    ZelGeRing ring;
    // A half circle has a bulge of 1, the tangent of a quarter of its sweep (45 degrees). The
    // positive sign makes both arcs counter-clockwise.
    ring.m_segments = {ZelGeSegment(right, left, 1), ZelGeSegment(left, right, 1)};
    return ring;
}

// ---- segments ----

ZelGeSegment* ZelGeRing::segmentAt(int index) {
    markChanged();
    return index >= 0 && index < segmentCount() ? &m_segments[index] : nullptr;
}

const ZelGeSegment* ZelGeRing::segmentAt(int index) const {
    return index >= 0 && index < segmentCount() ? &m_segments[index] : nullptr;
}

void ZelGeRing::insertSegment(int index, const ZelGeSegment& segment) {
    const ZelGeSegment inserted = segment;  // `segment` can be an element of m_segments
    m_segments.insert(m_segments.begin() + std::clamp(index, 0, segmentCount()), inserted);
    markChanged();
}

void ZelGeRing::removeSegment(int index) {
    if (index < 0 || index >= segmentCount())
        return;
    m_segments.erase(m_segments.begin() + index);
    markChanged();
}

void ZelGeRing::reverse() {
    // Segments AB, BC, CA become CA, BC, AB and then, each turned round, AC, CB, BA, so the ring
    // still starts at A. The box covers the same points and stays valid.
    std::reverse(m_segments.begin(), m_segments.end());
    for (ZelGeSegment& segment : m_segments)
        segment.reverse();
}

XoGeRing2d ZelGeRing::edges(int group) const {
    XoGeRing2d edges;
    edges.reserve(m_segments.size());
    for (const ZelGeSegment& segment : m_segments) {
        edges.push_back(segment.edge());
        edges.back().source = static_cast<int32_t>(edges.size()) - 1;
        edges.back().group = group;
    }
    return edges;
}

bool ZelGeRing::tidy(const XoGeTol& tol) {
    std::vector<ZelGeSegment> kept;
    for (const ZelGeSegment& segment : m_segments)
        if (segment.length() > tol.equalPoint)
            kept.push_back(segment);
    for (size_t i = 0; i < kept.size(); ++i) {
        // Removing a short segment leaves a gap of at most its length.
        const XoGePoint2d& next = kept[(i + 1) % kept.size()].start();
        if (kept[i].end().isEqualTo(next, tol))
            kept[i].setEnd(next);
    }
    // The new list is stored before the area is tested, so the ring has changed even if the result
    // is false.
    setSegments(std::move(kept));
    // Comparing with the perimeter rejects slivers too. With a tolerance of 0.001, a rectangle of
    // 10 by 0.001 has an area of 0.01 but would need more than about 0.02.
    return m_segments.size() >= 2 && std::abs(signedArea()) > tol.equalPoint * perimeter();
}

// A mirroring matrix keeps the order of the vertices, so a counter-clockwise ring becomes
// clockwise and its signed area changes sign.
bool ZelGeRing::transformBy(const XoGeMatrix3d& matrix) {
    std::vector<ZelGeSegment> moved = m_segments;
    if (!ZelGeSegment::transform(moved, matrix))
        return false;
    setSegments(std::move(moved));
    return true;
}

void ZelGeRing::draw(ZelStreamVolo& stream) const {
    for (const ZelGeSegment& segment : m_segments)
        segment.draw(stream);
}

// ---- measures and positions ----

double ZelGeRing::signedArea() const {
    return ::signedArea(edges());
}

double ZelGeRing::perimeter() const {
    double sum = 0;
    for (const ZelGeSegment& segment : m_segments)
        sum += segment.length();
    return sum;
}

XoGeBox2d ZelGeRing::box() const {
    if (m_box.isEmpty())
        for (const ZelGeSegment& segment : m_segments)
            m_box.add(segment.edge().box());
    return m_box;
}

bool ZelGeRing::isFullCircle() const {
    XoGeCircArc2d first, arc;
    double turned = 0;
    for (const ZelGeSegment& segment : m_segments) {
        if (!segment.toCircArc(arc))
            return false;
        if (turned == 0)
            first = arc;
        const double slack = 1e-9 * first.radius();
        if (arc.isClockwise() != first.isClockwise() || arc.center().distanceTo(first.center()) > slack ||
            std::abs(arc.radius() - first.radius()) > slack)
            return false;
        turned += arc.sweep();
    }
    // Two half circles add up to one turn. Arcs that go round the same circle twice are refused,
    // as is a ring without segments, whose sum is 0.
    return std::abs(turned - ZelGe::fullTurn) < 1e-9;
}

bool ZelGeRing::isClosed(const XoGeTol& tol) const {
    for (int i = 0; i < segmentCount(); ++i)
        if (!m_segments[i].end().isEqualTo(m_segments[(i + 1) % segmentCount()].start(), tol))
            return false;
    return segmentCount() >= 2;
}

bool ZelGeRing::intersects(const ZelGeRing& other, std::vector<XoGePoint2d>* points, const XoGeTol& tol) const {
    bool meet = false;
    const double reach = box().soundTolerance(tol.equalPoint);
    XoGePointNumbers number(reach);
    if (box().meets(other.box(), reach))
        ZelGeBorder(other.edges(), tol).forEachMeeting(edges(), [&](int, const XoGePoint2d& point) {
            meet = true;
            // The count is read before number(point) can raise it. With 2 points known, a new one
            // gets the number 2 and is appended, while a repeated one gets 0 or 1 and is skipped.
            const int known = number.count();
            if (points && number(point) == known)
                points->push_back(point);
            return points != nullptr;
        });
    return meet;
}

bool ZelGeRing::contains(const ZelGeRing& other, const XoGeTol& tol) const {
    return segmentCount() > 0 && other.segmentCount() > 0 &&
           !ZelGeBorder(edges(), tol).courseOf(other.edges()).isOutside;
}

int ZelGeRing::windingAround(const XoGePoint2d& point) const {
    int winding = 0;
    for (const ZelGeSegment& segment : m_segments)
        winding += zelWindingBy(segment.edge(), point);
    return winding;
}

ZelGePlace ZelGeRing::place(const XoGePoint2d& point, const XoGeTol& tol) const {
    // The box is widened by the tolerance, since a point just outside it can still count as lying
    // on an edge.
    if (!box().contains(point, tol.at(point).equalPoint))
        return ZelGePlace::outside;
    for (const ZelGeSegment& segment : m_segments)
        if (segment.edge().closestPoint(point).isEqualTo(point, tol))
            return ZelGePlace::onEdge;
    // Any number but 0 counts, so a point within a clockwise ring, which has -1, is inside too.
    return windingAround(point) != 0 ? ZelGePlace::inside : ZelGePlace::outside;
}

// ---- points and polylines ----

void ZelGeRing::setFromPoints(const std::vector<XoGePoint2d>& points) {
    size_t count = points.size();
    // A repeated last point would add a closing segment of zero length. A square given as 5 points
    // gets 4 segments.
    if (count > 1 && points.front().isEqualTo(points.back()))
        --count;
    m_segments.clear();
    for (size_t i = 0; i < count; ++i)
        m_segments.emplace_back(points[i], points[(i + 1) % count]);
    markChanged();
}

bool ZelGeRing::setFromPolyline(const XoDbPolyline& polyline, bool mayClose) {
    const auto& vertices = polyline.vertices();
    if (vertices.size() < 2)
        return false;
    const bool endsAtStart = vertices.front().point.isEqualTo(vertices.back().point);
    if (!polyline.isClosed() && !endsAtStart && !mayClose)
        return false;
    std::vector<ZelGeSegment> segments;
    for (size_t i = 0; i < vertices.size(); ++i) {
        const bool isClosing = i + 1 == vertices.size();
        const XoGePoint2d& next = vertices[isClosing ? 0 : i + 1].point;
        // The segment that closes an open polyline is straight, whatever bulge its last vertex
        // has. Equal neighbours are skipped, which also drops the closing segment if the polyline
        // already ends at its start.
        if (!vertices[i].point.isEqualTo(next))
            segments.emplace_back(vertices[i].point, next, isClosing && !polyline.isClosed() ? 0 : vertices[i].bulge);
    }
    if (segments.size() < 2)
        return false;
    setSegments(std::move(segments));
    return true;
}

std::unique_ptr<XoDbPolyline> ZelGeRing::makePolyline() const {
    std::vector<XoDbPolyline::Vertex> vertices;
    for (const ZelGeSegment& segment : m_segments)
        vertices.push_back({.point = segment.start(), .bulge = segment.bulge()});
    auto polyline = std::make_unique<XoDbPolyline>();
    polyline->setVertices(std::move(vertices));
    // The closed flag supplies the segment from the last vertex to the first. The ring's value and
    // the flags of its segments are not carried over.
    polyline->setClosed(true);
    return polyline;
}
