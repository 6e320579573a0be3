/*
 * Represents one side of a ring as two ends and a bulge, the tangent of a quarter of the sweep,
 * which is 0 for a line. Curve objects are built from these when needed, and setCurve converts one
 * back. Splitting, joining and bending calculate the bulge anew, since it describes an arc only
 * together with its ends. A segment doesn't know its neighbours, so the caller has to keep shared
 * ends equal.
 */
#include "base/geometry/Segment.h"

#include "base/display/StreamVolo.h"

namespace {

constexpr int kChordsPerTurn = 72;

}  // namespace

ZelGeSegment::ZelGeSegment(const XoGePoint2d& start, const XoGePoint2d& end, double bulge) {
    m_edge.start = start, m_edge.end = end, m_edge.bulge = bulge;
}

ZelGeSegment::ZelGeSegment(const XoGeCurve2d& curve) {
    m_edge.start = curve.startPoint(), m_edge.end = curve.endPoint();
    setCurve(curve);
}

std::unique_ptr<XoGeCurve2d> ZelGeSegment::curve() const {
    if (XoGeCircArc2d arc; toCircArc(arc))
        return std::make_unique<XoGeCircArc2d>(arc);
    return std::make_unique<XoGeLineSeg2d>(start(), end());
}

void ZelGeSegment::setCurve(const XoGeCurve2d& curve) {
    // Keep the old ends if they differ only by rounding, so that the segment still meets its neighbours exactly.
    const auto moveIfDifferent = [](XoGePoint2d& vertex, const XoGePoint2d& point) {
        if (!vertex.isEqualTo(point))
            vertex = point;
    };
    moveIfDifferent(m_edge.start, curve.startPoint());
    moveIfDifferent(m_edge.end, curve.endPoint());
    const auto* arc = dynamic_cast<const XoGeCircArc2d*>(&curve);
    // A full circle has no usable bulge, because its ends coincide and the tangent of 90 degrees
    // is unbounded. It gets 0, as does a curve that isn't a circular arc.
    m_edge.bulge = arc && arc->isValid() && !arc->isClosed() ? arc->bulge() : 0;
}

bool ZelGeSegment::toCircArc(XoGeCircArc2d& arc) const {
    const XoGeCircArc2d made(start(), end(), bulge());
    if (made.isValid())
        arc = made;
    return made.isValid();
}

std::unique_ptr<XoGeCurve3d> ZelGeSegment::curve3d() const {
    const auto lift = [](const XoGePoint2d& point) { return XoGePoint3d(point.x, point.y, 0); };
    XoGeCircArc2d arc;
    if (!toCircArc(arc))
        return std::make_unique<XoGeLineSeg3d>(lift(start()), lift(end()));
    const XoGePoint3d centre = lift(arc.center());
    // The normal of a clockwise arc points down, so that its angle still grows from 0 at the start
    // point to the sweep.
    return std::make_unique<XoGeCircArc3d>(centre, XoGeVector3d(0, 0, arc.isClockwise() ? -1 : 1),
                                           lift(start()) - centre, arc.radius(), 0, arc.sweep());
}

bool ZelGeSegment::bendThrough(const XoGePoint2d& point) {
    const XoGeVector2d arriving = point - start(), leaving = end() - point;
    const double chord = m_edge.chord().length(), tol = XoGeContext::gTol.equalPoint;
    if (arriving.length() <= tol || leaving.length() <= tol || chord <= tol)
        return false;
    const double aside = std::abs(m_edge.chord().crossProduct(arriving)) / chord;
    const double turn = std::atan2(arriving.crossProduct(leaving), arriving.dotProduct(leaving));  // half the sweep
    // The point is on the line of the chord but beyond its ends, so the path turns back on itself
    // and no arc fits.
    if (aside <= tol && std::abs(turn) > 1)
        return false;
    // From (0, 0) through (1, -1) to (2, 0) the path turns left by 90 degrees, which gives tan 45
    // = 1, a counter-clockwise half circle.
    m_edge.bulge = aside <= tol ? 0 : std::tan(turn / 2);
    return true;
}

std::optional<ZelGeSegment> ZelGeSegment::splitAt(const XoGePoint2d& point) {
    if (point.isEqualTo(start()) || point.isEqualTo(end()))
        return std::nullopt;
    // Both values are needed from before the end and the bulge are overwritten. A half circle
    // split in the middle has a quarter sweep of 45 degrees, so each part gets tan 22.5, about
    // 0.414.
    const double fraction = m_edge.fractionAt(point), quarterSweep = std::atan(bulge());
    ZelGeSegment second = *this;
    second.m_edge.start = m_edge.end = point;
    second.m_edge.bulge = std::tan(quarterSweep * (1 - fraction));
    m_edge.bulge = std::tan(quarterSweep * fraction);
    return second;
}

bool ZelGeSegment::joinNext(const ZelGeSegment& next) {
    if (!next.start().isEqualTo(end()))
        return false;
    const XoGePoint2d common = end();
    // Two lines that form a corner become one line between their outer ends, not an arc through
    // the corner.
    const bool stayStraight = isLine() && next.isLine();
    m_edge.end = next.end();
    if (stayStraight || !bendThrough(common))
        m_edge.bulge = 0;
    return true;
}

bool ZelGeSegment::transform(std::vector<ZelGeSegment>& segments, const XoGeMatrix3d& matrix) {
    XoGeCircArc2d circle;
    // A trial circle shows what the matrix does. If it would become an ellipse, arcs cannot
    // follow. If it ends up clockwise, the matrix mirrors, and each bulge changes its sign.
    // Moving, turning and even scaling leave a bulge as it is.
    const bool keepsCircles = circle.transformBy(matrix);
    if (!keepsCircles && std::any_of(segments.begin(), segments.end(), [](const auto& s) { return s.isArc(); }))
        return false;
    const auto moved = [&](const XoGePoint2d& point) {
        return (matrix * XoGePoint3d(point.x, point.y, 0)).convert2d();
    };
    for (ZelGeSegment& segment : segments) {
        segment.m_edge.start = moved(segment.start()), segment.m_edge.end = moved(segment.end());
        if (circle.isClockwise())
            segment.m_edge.bulge = -segment.bulge();
    }
    return true;
}

void ZelGeSegment::tessellate(XoArray<XoGePoint2d>& points, bool withEnd) const {
    const double turns = std::abs(m_edge.sweep()) / (2 * std::numbers::pi);
    // A quarter circle gets 18 chords. The small deduction keeps rounding from making that 19, and
    // a line, which has no sweep, still gets 1.
    const int chords = std::max(1, static_cast<int>(std::ceil(turns * kChordsPerTurn - 1e-6)));
    for (int i = 0; i < chords; ++i)
        points.append(m_edge.at(static_cast<double>(i) / chords));
    if (withEnd)
        points.append(end());
}

void ZelGeSegment::draw(ZelStreamVolo& stream) const {
    stream.drawCurve(*curve3d());
}
