#include "base/geometry/LoopFinder.h"

#include "base/geometry/Meetings.h"
#include "host/ge/PointNumbers.h"

namespace {

double toleranceOf(const std::vector<ZelGeSegment>& curves) {
    XoGeBox2d box;
    for (const ZelGeSegment& curve : curves) {
        box.add(curve.start());
        box.add(curve.end());
    }
    return box.soundTolerance(XoGeContext::gTol.equalPoint);
}

// Closes the gaps at dead ends.
//
// An end of a curve is a dead end if no other curve starts there and no other curve is crossed within the gap distance.
// So a line that was drawn a little too far, beyond the line it meets, has no dead end. If a run of short curves leads
// to an end, all of them count as part of that end and are not joined to it.
//
// Lines that join an end to a curve go beyond that by `overlap`, so that they cross it however short they are.
class GapCloser {
public:
    GapCloser(const std::vector<ZelGeSegment>& curves, double tol, double gap, double overlap)
        : m_curves(curves), m_gap(gap), m_overlap(overlap), m_tree(boxesOf(curves)) {
        XoGePointNumbers vertex(tol);
        std::vector<std::vector<int>> curvesAt;
        for (const ZelGeSegment& curve : curves) {
            m_ends.push_back({vertex(curve.start()), vertex(curve.end())});
            curvesAt.resize(vertex.count());
            for (const int end : m_ends.back())
                curvesAt[end].push_back(static_cast<int>(m_ends.size()) - 1);
        }
        for (int i = 0; i < static_cast<int>(curves.size()); ++i)
            for (const int side : {0, 1})
                if (curvesAt[m_ends[i][side]].size() == 1) {
                    DeadEnd end{side ? curves[i].end() : curves[i].start(), ownCurves(curvesAt, i, side)};
                    if (!meetsAnother(end))
                        m_deadEnds.push_back(std::move(end));
                }
    }

    std::vector<ZelGeSegment> lines() {
        // First join dead ends to each other, then the remaining ones to the nearest curve.
        std::vector<Gap> gaps;
        std::vector<XoGeBox2d> surroundings;
        for (const DeadEnd& end : m_deadEnds)
            surroundings.push_back(around(end.point, 0.51 * m_gap));  // two boxes meet if the ends are within the gap
        XoGeBoxTree(surroundings).visitPairs([&](uint32_t a, uint32_t b) {
            const auto [first, second] = std::minmax(a, b);
            if (m_deadEnds[first].own != m_deadEnds[second].own)
                offer(gaps, first, second, m_deadEnds[second].point);
        });
        close(gaps);
        gaps.clear();
        for (size_t i = 0; i < m_deadEnds.size(); ++i)
            if (!m_deadEnds[i].isJoined)
                forEachNear(m_deadEnds[i], [&](const ZelGeSegment& curve) {
                    offer(gaps, i, i, curve.edge().closestPoint(m_deadEnds[i].point));
                });
        close(gaps);
        return std::move(m_lines);
    }

private:
    struct DeadEnd {
        XoGePoint2d point;
        std::set<int> own;  // the curves that are part of this end
        bool isJoined = false;
    };
    struct Gap {
        double width;
        size_t end, otherEnd;  // both are the same if the end is joined to a curve
        XoGePoint2d to;
    };

    static std::vector<XoGeBox2d> boxesOf(const std::vector<ZelGeSegment>& curves) {
        std::vector<XoGeBox2d> boxes;
        for (const ZelGeSegment& curve : curves)
            boxes.push_back(curve.edge().box());
        return boxes;
    }

    static XoGeBox2d around(const XoGePoint2d& p, double reach) {
        return {p.x - reach, p.y - reach, p.x + reach, p.y + reach};
    }

    std::set<int> ownCurves(const std::vector<std::vector<int>>& curvesAt, int curve, int side) const {
        std::set<int> own = {curve};
        for (double length = m_curves[curve].length(); length <= 2 * m_gap; length += m_curves[curve].length()) {
            const int vertex = m_ends[curve][1 - side];
            const auto& there = curvesAt[vertex];
            if (there.size() != 2)
                break;
            curve = there[0] == curve ? there[1] : there[0];
            side = m_ends[curve][0] == vertex ? 0 : 1;
            if (!own.insert(curve).second)
                break;
        }
        return own;
    }

    template <class Visit>
    void forEachNear(const DeadEnd& end, const Visit& visit) const {
        m_tree.visitIn(around(end.point, m_gap), [&](uint32_t curve) {
            if (!end.own.count(static_cast<int>(curve)))
                visit(m_curves[curve]);
        });
    }

    bool meetsAnother(const DeadEnd& end) const {
        bool meets = false;
        forEachNear(end, [&](const ZelGeSegment& other) {
            for (const int own : end.own)
                for (const XoGePoint2d& point : zelCommonPoints(m_curves[own].edge(), other.edge()))
                    meets = meets || point.distanceTo(end.point) <= m_gap;
        });
        return meets;
    }

    void offer(std::vector<Gap>& gaps, size_t end, size_t otherEnd, const XoGePoint2d& to) const {
        if (const double width = m_deadEnds[end].point.distanceTo(to); width <= m_gap)
            gaps.push_back({width, end, otherEnd, to});
    }

    void close(std::vector<Gap>& gaps) {
        std::stable_sort(gaps.begin(), gaps.end(), [](const Gap& a, const Gap& b) {
            return std::tie(a.width, a.end, a.otherEnd) < std::tie(b.width, b.end, b.otherEnd);
        });
        for (const Gap& gap : gaps) {
            if (m_deadEnds[gap.end].isJoined || m_deadEnds[gap.otherEnd].isJoined)
                continue;
            m_deadEnds[gap.end].isJoined = m_deadEnds[gap.otherEnd].isJoined = true;
            const XoGePoint2d& from = m_deadEnds[gap.end].point;
            const double overlap = gap.end == gap.otherEnd ? m_overlap : 0;
            m_lines.emplace_back(from, gap.to + (gap.to - from).normal() * overlap);
        }
    }

    const std::vector<ZelGeSegment>& m_curves;
    double m_gap, m_overlap;
    XoGeBoxTree m_tree;
    std::vector<std::array<int, 2>> m_ends;  // the two vertices, by curve
    std::vector<DeadEnd> m_deadEnds;
    std::vector<ZelGeSegment> m_lines;
};

// Removes duplicates and curves without length.
std::vector<ZelGeSegment> withoutDuplicates(const std::vector<ZelGeSegment>& curves, double tol) {
    XoGePointNumbers vertex(tol), middle(tol);
    std::set<std::array<int, 3>> known;
    std::vector<ZelGeSegment> kept;
    for (const ZelGeSegment& curve : curves) {
        const int from = vertex(curve.start()), to = vertex(curve.end());
        if (from != to && known.insert({std::min(from, to), std::max(from, to), middle(curve.middle())}).second)
            kept.push_back(curve);
    }
    return kept;
}

std::unique_ptr<ZelGeProfile> profileOf(const std::vector<XoGeRing2d>& rings) {
    auto profile = std::make_unique<ZelGeProfile>();
    for (const XoGeRing2d& ring : rings)
        profile->addRing(ZelGeRing(ring));
    return profile;
}

}  // namespace

std::vector<std::unique_ptr<ZelGeProfile>> Zel::findLoops(const std::vector<ZelGeSegment>& curves, double gap) {
    const double tol = toleranceOf(curves);
    std::vector<ZelGeSegment> lines = withoutDuplicates(curves, tol);
    std::vector<XoGeEdge2d> edges;
    for (const ZelGeSegment& line : lines)
        edges.push_back(line.edge());
    const double rounding = zelRoundingOf(edges);  // The steps with `tol` must keep edges as short as this.
    if (gap > tol)
        for (const ZelGeSegment& line : GapCloser(lines, tol, gap, 2 * rounding).lines())
            edges.push_back(line.edge());
    std::vector<std::vector<XoGeRing2d>> faces;
    if (XoGeArrangement2d(edges, rounding).faces(faces) != XoGeOutcome::done)
        return {};

    // The outlines of the faces cover the whole area, because a hole in one face is filled by others.
    std::vector<XoGeEdge2d> borders;
    for (const auto& face : faces)
        borders.insert(borders.end(), face.front().begin(), face.front().end());
    std::vector<XoGeRing2d> outline;
    if (XoGeArrangement2d(borders, rounding).region([](const int* winding) { return *winding > 0; }, outline) !=
        XoGeOutcome::done)
        return {};
    std::vector<std::unique_ptr<ZelGeProfile>> loops;
    loops.push_back(profileOf(outline));
    for (const auto& face : faces)
        loops.push_back(profileOf(face));
    return loops;
}
