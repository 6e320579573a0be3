// Validity and set operations of profiles: the planar engine does the work, told which winding numbers count as inside.
#include "base/geometry/Constants.h"
#include "base/geometry/Profile.h"
#include "host/ge/PlanarArrangement.h"

namespace {

void append(std::vector<XoGeEdge2d>& edges, const ZelGeProfile& profile, int group) {
    for (int i = 0; i < profile.ringCount(); ++i) {
        const XoGeRing2d ring = profile.ringAt(i)->edges(group);
        edges.insert(edges.end(), ring.begin(), ring.end());
    }
}

// Every place is outside, or run round once in the given direction.
bool runsOnce(const XoGeArrangement2d& arrangement, int direction) {
    return arrangement.isSimple([=](const int* winding) { return winding[0] == 0 || winding[0] == direction; });
}

XoGeOutcome combine(const ZelGeProfile& a, const ZelGeProfile& b, const XoGeTol& tol,
                    bool (*inside)(bool inA, bool inB), ZelGeProfile& result) {
    std::vector<XoGeEdge2d> edges;
    append(edges, a, 0);
    append(edges, b, 1);
    std::vector<XoGeRing2d> rings;
    const XoGeOutcome outcome =
        XoGeArrangement2d(edges, tol.equalPoint)
            .region([=](const int* winding) { return inside(winding[0] != 0, winding[1] != 0); }, rings);
    if (outcome != XoGeOutcome::done)
        return outcome;
    ZelGeProfile made;
    for (const XoGeRing2d& ring : rings)
        made.addRing(ZelGeRing(ring));
    result.replaceRings(made);
    return outcome;
}

}  // namespace

bool ZelGeRing::selfIntersects() const {
    return !runsOnce(XoGeArrangement2d(edges()), signedArea() < 0 ? -1 : 1);
}

bool ZelGeProfile::isValid() const {
    for (const auto& ring : m_rings)
        if (!ring->isClosed() || std::abs(ring->signedArea()) < ZelGe::smallArea)
            return false;
    std::vector<XoGeEdge2d> edges;
    append(edges, *this, 0);
    return runsOnce(XoGeArrangement2d(edges), area() < 0 ? -1 : 1);
}

bool ZelGeProfile::hasDefect() const {
    ZelGeProfile oriented(*this);
    oriented.orient();
    return !oriented.isValid();
}

XoGeOutcome ZelGeProfile::unite(const ZelGeProfile& a, const ZelGeProfile& b, const XoGeTol& tol,
                                ZelGeProfile& result) {
    return combine(
        a, b, tol, [](bool inA, bool inB) { return inA || inB; }, result);
}
XoGeOutcome ZelGeProfile::subtract(const ZelGeProfile& a, const ZelGeProfile& b, const XoGeTol& tol,
                                   ZelGeProfile& result) {
    return combine(
        a, b, tol, [](bool inA, bool inB) { return inA && !inB; }, result);
}
XoGeOutcome ZelGeProfile::intersect(const ZelGeProfile& a, const ZelGeProfile& b, const XoGeTol& tol,
                                    ZelGeProfile& result) {
    return combine(
        a, b, tol, [](bool inA, bool inB) { return inA && inB; }, result);
}

// What lies in a rectangle that begins at the line and covers the rest of the profile.
XoGeOutcome ZelGeProfile::partLeftOf(const XoGeLine2d& line, ZelGeProfile& result) const {
    const XoGeVector2d along = line.direction().normal();
    const XoGePoint2d centre = box().centre();
    const XoGePoint2d foot = line.pointOnLine() + along * (centre - line.pointOnLine()).dotProduct(along);
    const XoGeVector2d half = along * (box().diagonal() + 1);
    const XoGeVector2d across = along.perpVector() * ((centre - foot).length() + half.length());
    const ZelGeRing left(
        std::vector<XoGePoint2d>{foot - half, foot + half, foot + half + across, foot - half + across});
    return intersect(*this, ZelGeProfile(left), XoGeContext::gTol, result);
}
