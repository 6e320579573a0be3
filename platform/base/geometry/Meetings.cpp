#include "base/geometry/Meetings.h"

namespace {

// Returns a positive value if the point is left of the edge's chord. So that all tests agree about a point on the
// chord, it is treated as if it were shifted by an infinitely small amount in +X, and by an even smaller one in +Y.
double sideOfChord(const XoGeEdge2d& edge, const XoGePoint2d& point) {
    const XoGeVector2d chord = edge.chord();
    if (const double side = chord.crossProduct(point - edge.start); side != 0)
        return side;
    return chord.y != 0 ? -chord.y : chord.x;
}

bool isBetweenArcAndChord(const XoGeEdge2d& arc, const XoGePoint2d& point) {
    const double side = sideOfChord(arc, point);
    return (arc.bulge > 0 ? side < 0 : side > 0) && point.distanceTo(arc.centre()) < arc.radius();
}

std::vector<XoGeBox2d> boxesOf(const std::vector<XoGeEdge2d>& edges) {
    std::vector<XoGeBox2d> boxes;
    boxes.reserve(edges.size());
    for (const XoGeEdge2d& edge : edges)
        boxes.push_back(edge.box());
    return boxes;
}

}  // namespace

std::vector<XoGePoint2d> zelCommonPoints(const XoGeEdge2d& edge, const XoGeEdge2d& other, const XoGeTol& tol) {
    const auto withCurve = [](const XoGeEdge2d& of, const auto& use) {
        if (const XoGeCircArc2d arc(of.start, of.end, of.bulge); arc.isValid())
            return use(arc);
        return use(XoGeLineSeg2d(of.start, of.end));
    };
    return withCurve(edge, [&](const XoGeCurve2d& first) {
        return withCurve(other, [&](const XoGeCurve2d& second) { return first.intersectWith(second, tol); });
    });
}

double zelRoundingOf(const std::vector<XoGeEdge2d>& edges) {
    constexpr double kSixDecimals = 4e-6;
    constexpr double kConverted = 5e-7;  // relative to the longest edge
    constexpr double kHighest = 2e-3;    // for metres converted to millimetres
    double longest = 0;
    for (const XoGeEdge2d& edge : edges)
        longest = std::max(longest, edge.length());
    return std::clamp(kConverted * longest, kSixDecimals, kHighest);
}

int zelWindingBy(const XoGeEdge2d& edge, const XoGePoint2d& point) {
    // Count the crossings of the chord with a ray in +X. The area between an arc and its chord is counted separately.
    int winding = 0;
    const bool startsBelow = edge.start.y <= point.y, endsBelow = edge.end.y <= point.y;
    if (startsBelow && !endsBelow && sideOfChord(edge, point) > 0)
        ++winding;
    else if (!startsBelow && endsBelow && sideOfChord(edge, point) < 0)
        --winding;
    if (!edge.isLine() && isBetweenArcAndChord(edge, point))
        winding += edge.bulge > 0 ? 1 : -1;
    return winding;
}

ZelGeBorder::ZelGeBorder(std::vector<XoGeEdge2d> edges, const XoGeTol& tol)
    : m_edges(std::move(edges)), m_tol(tol), m_tree(boxesOf(m_edges)) {}

ZelGePlace ZelGeBorder::place(const XoGePoint2d& point) const {
    bool isOnEdge = false;
    forEachNear({point.x, point.y, point.x, point.y}, [&](const XoGeEdge2d& edge) {
        isOnEdge = isOnEdge || edge.closestPoint(point).isEqualTo(point, m_tol);
    });
    if (isOnEdge)
        return ZelGePlace::onEdge;
    int winding = 0;
    constexpr double kFarRight = 1e20;
    forEachNear({point.x, point.y, kFarRight, point.y},
                [&](const XoGeEdge2d& edge) { winding += zelWindingBy(edge, point); });
    return winding != 0 ? ZelGePlace::inside : ZelGePlace::outside;
}

ZelGeBorder::Course ZelGeBorder::courseOf(const std::vector<XoGeEdge2d>& chain) const {
    Course course;
    const auto ask = [&](const XoGePoint2d& point) {
        const ZelGePlace at = place(point);
        course.isInside |= at == ZelGePlace::inside;
        course.isOutside |= at == ZelGePlace::outside;
    };
    // A chain can change sides only at common points, so edges without one need not be tested.
    std::map<int, std::vector<double>> cuts;
    forEachMeeting(chain, [&](int i, const XoGePoint2d& point) {
        cuts[i].push_back(chain[i].fractionAt(point));
        return true;
    });
    if (cuts.empty() && !chain.empty())
        ask(chain.front().start);
    for (auto& [edge, fractions] : cuts) {
        if (course.isInside && course.isOutside)
            break;
        fractions.insert(fractions.end(), {0, 1});
        std::sort(fractions.begin(), fractions.end());
        for (size_t k = 1; k < fractions.size(); ++k)
            if (fractions[k] > fractions[k - 1])
                ask(chain[edge].at((fractions[k - 1] + fractions[k]) / 2));
    }
    return course;
}
