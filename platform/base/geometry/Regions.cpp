// The operations of profiles and rings that use the planar arrangement: validity tests and set operations.
#include "base/geometry/Profile.h"
#include "host/ge/PlanarArrangement.h"

namespace {

// Numbers the edges consecutively as sources, so that new rings start where the old ones did.
void appendEdges(std::vector<XoGeEdge2d>& edges, const ZelGeProfile& profile, int group) {
    for (int i = 0; i < profile.ringCount(); ++i)
        for (XoGeEdge2d edge : profile.ringAt(i)->edges(group)) {
            edge.source = static_cast<int32_t>(edges.size());
            edges.push_back(edge);
        }
}

ZelGeProfile shapeOf(const std::vector<XoGeRing2d>& rings) {
    ZelGeProfile made;
    for (const XoGeRing2d& ring : rings)
        made.addRing(ZelGeRing(ring));
    return made;
}

XoGeOutcome combine(const ZelGeProfile& a, const ZelGeProfile& b, const XoGeTol& tol, ZelGeProfile& result,
                    bool (*isWanted)(bool inA, bool inB)) {
    std::vector<XoGeEdge2d> edges;
    appendEdges(edges, a, 0);
    appendEdges(edges, b, 1);
    const bool hasB = !b.isEmpty();
    std::vector<XoGeRing2d> rings;
    const XoGeOutcome outcome =
        XoGeArrangement2d(edges, tol.equalPoint)
            .region([&](const int* winding) { return isWanted(winding[0], hasB && winding[1]); }, rings);
    if (outcome != XoGeOutcome::done)
        return outcome;
    const ZelGeProfile made = shapeOf(rings);
    // With a coarse tolerance, rings that only touch can end up crossing each other.
    if (tol.equalPoint > XoGeContext::gTol.equalPoint && !made.isValid())
        return combine(a, b, XoGeContext::gTol, result, isWanted);
    result.replaceRings(made);
    return outcome;
}

// Returns true if no edges overlap and the winding number is 0 or 1 everywhere, or -1 if the area is negative.
bool hasNoOverlap(const std::vector<XoGeEdge2d>& edges, double area) {
    const int once = area < 0 ? -1 : 1;
    return XoGeArrangement2d(edges).isSimple([&](const int* winding) { return *winding == 0 || *winding == once; });
}

}  // namespace

bool ZelGeRing::selfIntersects() const {
    return !hasNoOverlap(edges(), signedArea());
}

bool ZelGeProfile::isValid() const {
    const double tol = XoGeContext::gTol.equalPoint;
    for (const auto& ring : m_rings)
        if (!ring->isClosed() || std::abs(ring->signedArea()) <= tol * ring->perimeter())
            return false;
    std::vector<XoGeEdge2d> edges;
    appendEdges(edges, *this, 0);
    return !isEmpty() && hasNoOverlap(edges, area());
}

bool ZelGeProfile::hasDefect() const {
    ZelGeProfile turned(*this);
    turned.orient();
    return !turned.isValid();
}

XoGeOutcome ZelGeProfile::unite(const ZelGeProfile& a, const ZelGeProfile& b, const XoGeTol& tol,
                                ZelGeProfile& result) {
    return combine(a, b, tol, result, [](bool inA, bool inB) { return inA || inB; });
}

XoGeOutcome ZelGeProfile::subtract(const ZelGeProfile& a, const ZelGeProfile& b, const XoGeTol& tol,
                                   ZelGeProfile& result) {
    return combine(a, b, tol, result, [](bool inA, bool inB) { return inA && !inB; });
}

XoGeOutcome ZelGeProfile::intersect(const ZelGeProfile& a, const ZelGeProfile& b, const XoGeTol& tol,
                                    ZelGeProfile& result) {
    return combine(a, b, tol, result, [](bool inA, bool inB) { return inA && inB; });
}

// Intersects the profile with a rectangle that covers everything on the left of the line.
XoGeOutcome ZelGeProfile::partLeftOf(const XoGeLine2d& line, const XoGeTol& tol, ZelGeProfile& result) const {
    const XoGeVector2d along = line.direction().normal(), left = along.perpVector();
    if (along.isZeroLength())
        return XoGeOutcome::failed;
    const XoGeBox2d all = box();
    if (all.isEmpty())
        return XoGeOutcome::empty;
    const double margin = all.diagonal();
    const XoGePoint2d foot = line.closestPoint(all.centre());
    const double height = left.dotProduct(all.centre() - foot) + margin;
    if (height <= 0)
        return XoGeOutcome::empty;
    const XoGeVector2d half = along * margin, up = left * height;
    const ZelGeProfile leftSide(ZelGeRing({foot - half, foot + half, foot + half + up, foot - half + up}));
    return intersect(*this, leftSide, tol, result);
}
