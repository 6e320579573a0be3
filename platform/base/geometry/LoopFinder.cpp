#include "base/geometry/LoopFinder.h"

#include "host/ge/PointNumbers.h"

namespace {

// A walk over curves that leaves each vertex by one not yet walked. Back at a vertex of the walk, it has come round a
// ring, which is taken out; where it leads no further, it steps back.
class Walk {
public:
    Walk(const std::vector<ZelGeSegment>& curves, double tol) : m_curves(curves), m_tol{tol, tol} {
        XoGePointNumbers vertex(tol), middle(tol);
        std::set<std::array<int, 3>> known;
        for (const ZelGeSegment& curve : curves) {
            const int from = vertex(curve.start()), to = vertex(curve.end());
            m_ends.push_back({from, to});
            // One that is there twice counts once.
            m_isWalked.push_back(
                from == to || !known.insert({std::min(from, to), std::max(from, to), middle(curve.middle())}).second);
        }
        m_curvesAt.resize(vertex.count());
        m_placeOnPath.resize(vertex.count(), -1);
        for (int i = 0; i < static_cast<int>(curves.size()); ++i)
            if (!m_isWalked[i])
                for (const int end : m_ends[i])
                    m_curvesAt[end].push_back(i);
    }

    std::unique_ptr<ZelGeProfile> rings() {
        auto profile = std::make_unique<ZelGeProfile>();
        for (int i = 0; i < static_cast<int>(m_curves.size()); ++i) {
            if (m_isWalked[i])
                continue;
            step(m_ends[i][0], i);
            while (!m_path.empty()) {
                const int here = m_path.back().to;
                if (m_placeOnPath[here] >= 0)
                    takeRing(m_placeOnPath[here], *profile);
                else if (const int next = unwalkedAt(here); next >= 0)
                    step(here, next);
                else
                    stepBack();
            }
        }
        return profile;
    }

private:
    struct Step {
        int curve, from, to;
    };

    int unwalkedAt(int vertex) {
        auto& curves = m_curvesAt[vertex];
        while (!curves.empty() && m_isWalked[curves.back()])
            curves.pop_back();
        return curves.empty() ? -1 : curves.back();
    }
    void step(int from, int curve) {
        m_isWalked[curve] = true;
        m_placeOnPath[from] = static_cast<int>(m_path.size());
        m_path.push_back({curve, from, m_ends[curve][0] == from ? m_ends[curve][1] : m_ends[curve][0]});
    }
    void stepBack() {
        m_placeOnPath[m_path.back().from] = -1;
        m_path.pop_back();
    }
    void takeRing(int first, ZelGeProfile& profile) {
        std::vector<ZelGeSegment> segments;
        for (size_t i = first; i < m_path.size(); ++i) {
            segments.push_back(m_curves[m_path[i].curve]);
            if (m_ends[m_path[i].curve][0] != m_path[i].from)
                segments.back().reverse();
        }
        while (static_cast<int>(m_path.size()) > first)
            stepBack();
        ZelGeRing ring;
        ring.setSegments(std::move(segments));
        if (ring.tidy(m_tol))
            profile.addRing(ring);
    }

    const std::vector<ZelGeSegment>& m_curves;
    XoGeTol m_tol;
    std::vector<std::array<int, 2>> m_ends;    // vertices, by curve
    std::vector<bool> m_isWalked;              // by curve
    std::vector<std::vector<int>> m_curvesAt;  // by vertex
    std::vector<int> m_placeOnPath;            // by vertex
    std::vector<Step> m_path;
};

// As fine as coordinates this far out can be told apart.
double toleranceOf(const std::vector<ZelGeSegment>& curves) {
    double farthest = 0;
    for (const ZelGeSegment& curve : curves)
        for (const double coordinate : {curve.start().x, curve.start().y, curve.end().x, curve.end().y})
            farthest = std::max(farthest, std::abs(coordinate));
    return std::max(XoGeContext::gTol.equalPoint, 1e-12 * farthest);
}

}  // namespace

std::unique_ptr<ZelGeProfile> Zel::profileFromCurves(const std::vector<ZelGeSegment>& curves) {
    return Walk(curves, toleranceOf(curves)).rings();
}
