#include "base/geometry/Meetings.h"

namespace {

// Above 0 when the point lies left of the edge's chord. On the chord the point counts as moved to the right by next to
// nothing, and up by still less, so that every test answers for the same place.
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

}  // namespace

std::vector<XoGePoint2d> Zel::commonPoints(const XoGeEdge2d& edge, const XoGeEdge2d& other, const XoGeTol& tol) {
    const auto withCurve = [](const XoGeEdge2d& of, const auto& use) {
        if (const XoGeCircArc2d arc(of.start, of.end, of.bulge); arc.isValid())
            return use(arc);
        return use(XoGeLineSeg2d(of.start, of.end));
    };
    return withCurve(edge, [&](const XoGeCurve2d& first) {
        return withCurve(other, [&](const XoGeCurve2d& second) { return first.intersectWith(second, tol); });
    });
}

void Zel::forEachMeeting(const std::vector<XoGeEdge2d>& chain, const std::vector<XoGeEdge2d>& other, const XoGeTol& tol,
                         const std::function<bool(int, int, const XoGePoint2d&)>& visit) {
    struct Boxed {
        int index;
        XoGeBox2d box;
    };
    const auto within = [&](const std::vector<XoGeEdge2d>& edges, const XoGeBox2d& area) {
        std::vector<Boxed> found;
        for (int i = 0; i < static_cast<int>(edges.size()); ++i)
            if (const XoGeBox2d box = edges[i].box(); box.meets(area, tol.equalPoint))
                found.push_back({i, box});
        return found;
    };
    const std::vector<Boxed> near = within(other, boxOf(chain));
    for (const Boxed& a : within(chain, boxOf(other)))
        for (const Boxed& b : near)
            if (a.box.meets(b.box, tol.equalPoint))
                for (const XoGePoint2d& point : commonPoints(chain[a.index], other[b.index], tol))
                    if (!visit(a.index, b.index, point))
                        return;
}

Zel::ChainPlace Zel::placeOfChain(const std::vector<XoGeEdge2d>& chain, const std::vector<XoGeEdge2d>& border,
                                  const std::function<ZelGePlace(const XoGePoint2d&)>& place) {
    ChainPlace found;
    const auto ask = [&](const XoGePoint2d& point) {
        const ZelGePlace at = place(point);
        found.hasInside |= at == ZelGePlace::inside;
        found.hasOutside |= at == ZelGePlace::outside;
    };
    // The side changes at common points only: edges without one run on the side of those before them.
    std::map<int, std::vector<double>> cuts;
    forEachMeeting(chain, border, XoGeContext::gTol, [&](int i, int, const XoGePoint2d& point) {
        cuts[i].push_back(chain[i].fractionAt(point));
        return true;
    });
    if (cuts.empty() && !chain.empty())
        ask(chain.front().start);
    for (auto& [edge, fractions] : cuts) {
        fractions.insert(fractions.end(), {0, 1});
        std::sort(fractions.begin(), fractions.end());
        for (size_t k = 1; k < fractions.size(); ++k)
            if (fractions[k] > fractions[k - 1])
                ask(chain[edge].at((fractions[k - 1] + fractions[k]) / 2));
    }
    return found;
}

int Zel::windingAround(const std::vector<XoGeEdge2d>& ring, const XoGePoint2d& point) {
    // Round the polygon of the chords, then round each area between an arc and its chord.
    int winding = 0;
    for (const XoGeEdge2d& edge : ring) {
        const bool startsBelow = edge.start.y <= point.y, endsBelow = edge.end.y <= point.y;
        if (startsBelow && !endsBelow && sideOfChord(edge, point) > 0)
            ++winding;
        else if (!startsBelow && endsBelow && sideOfChord(edge, point) < 0)
            --winding;
        if (!edge.isLine() && isBetweenArcAndChord(edge, point))
            winding += edge.bulge > 0 ? 1 : -1;
    }
    return winding;
}
