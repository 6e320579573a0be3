/*
 * Decides which points and which parts of lines are visible in a flat grid with a boundary and
 * holes. The constructor turns each usable curve into a border in the grid's plane and skips the
 * others, so a grid without a usable boundary is limited by its holes alone. shownParts cuts a
 * line at the borders and asks shows about the middle of each piece.
 */
#include "base/layout/GridClip.h"

#include "base/geometry/CurveSegments.h"
#include "base/layout/Hosts.h"
#include "host/db/Opened.h"
#include "host/db/entities/Curve.h"

namespace {

// Far from the world's origin, rounding separates curves from the grid lines that they follow.
XoGeTol toleranceOf(const XoGeMatrix3d& worldToGrid) {
    // The inverse matrix takes the grid's origin to its place in the world, and the tolerance is
    // the one that applies there.
    return XoGeContext::gTol.at(worldToGrid.inverse() * XoGePoint3d());
}

// Returns no edges unless the object is a closed curve around an area.
XoGeRing2d outlineOf(XoDbObjectId id, const XoGeMatrix3d& worldToGrid) {
    if (id.isKindOf(ZelDbCellHost::desc()))
        return {};  // In a damaged drawing, the curve of a grid can depend on this outline.
    const XoDbOpened<XoDbCurve> curve(id);
    const auto shape = curve ? curve->geCurve() : nullptr;
    // It is enough if either the entity or its geometry reports that it is closed.
    if (!shape || !(curve->isClosed() || shape->isClosed()))
        return {};
    ZelGeRing ring;
    ring.setSegments(Zel::segmentsInPlane(*shape, worldToGrid));
    return ring.tidy(toleranceOf(worldToGrid)) ? ring.edges() : XoGeRing2d();
}

void appendCrossings(const ZelGeBorder& border, const XoGeEdge2d& line, std::vector<double>& fractions) {
    border.forEachMeeting({line}, [&](int, const XoGePoint2d& point) {
        fractions.push_back(line.fractionAt(point));
        return true;
    });
}

}  // namespace

ZelGridClip::ZelGridClip(XoDbObjectId boundary, const XoDbObjectIdArray& holes, const XoGeMatrix3d& worldToGrid)
    : m_tolerance(toleranceOf(worldToGrid)) {
    if (XoGeRing2d outline = outlineOf(boundary, worldToGrid); !outline.empty())
        m_boundary.emplace(std::move(outline), m_tolerance);
    for (const XoDbObjectId hole : holes)
        if (XoGeRing2d outline = outlineOf(hole, worldToGrid); !outline.empty())
            m_holes.emplace_back(std::move(outline), m_tolerance);
}

bool ZelGridClip::canClip(XoDbObjectId curve, const XoGeMatrix3d& worldToGrid) {
    return !outlineOf(curve, worldToGrid).empty();
}

bool ZelGridClip::shows(const XoGePoint2d& point) const {
    // A hole hides only what is inside it and the boundary only what is outside, so points on a
    // border are shown in both cases.
    const auto hides = [&](const ZelGeBorder& hole) { return hole.place(point) == ZelGePlace::inside; };
    return (!m_boundary || m_boundary->place(point) != ZelGePlace::outside) &&
           std::none_of(m_holes.begin(), m_holes.end(), hides);
}

std::vector<XoGeEdge2d> ZelGridClip::shownParts(const XoGeEdge2d& line) const {
    if (!m_boundary && m_holes.empty())
        return {line};
    // The two ends count as cuts, so a line without crossings is tested as one piece.
    std::vector<double> cuts{0, 1};
    if (m_boundary)
        appendCrossings(*m_boundary, line, cuts);
    for (const ZelGeBorder& hole : m_holes)
        appendCrossings(hole, line, cuts);
    std::sort(cuts.begin(), cuts.end());
    // Converts the tolerance into a fraction of the line: 0.001 on a length of 10 gives 0.0001.
    // The line must have a length.
    const double smallest = m_tolerance.at(line.end).equalPoint / line.length();
    cuts.erase(std::unique(cuts.begin(), cuts.end(), [&](double a, double b) { return b - a <= smallest; }),
               cuts.end());

    // Pieces that follow each other are joined, since a line may only touch a border.
    const auto showsPiece = [&](size_t i) {
        return i + 1 < cuts.size() && shows(line.at((cuts[i] + cuts[i + 1]) / 2));
    };
    std::vector<XoGeEdge2d> parts;
    // With cuts at 0, 0.3, 0.6 and 1 and a hole from 0.3 to 0.6, the first round yields 0 to 0.3.
    // The next starts at 0.6, behind the hidden piece, and yields 0.6 to 1.
    for (size_t first = 0, end = 0; first < cuts.size(); first = ++end) {
        while (showsPiece(end))
            ++end;
        if (end > first)
            parts.push_back(line.part(cuts[first], cuts[end]));
    }
    return parts;
}
