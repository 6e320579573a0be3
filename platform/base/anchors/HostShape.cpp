#include "base/anchors/HostShape.h"

#include <algorithm>
#include <limits>
#include <utility>

#include "base/anchors/Frames.h"
#include "base/anchors/ObjectAnchor.h"
#include "base/entity/DbEntity.h"
#include "host/db/entities/BlockReference.h"
#include "host/db/entities/Curve.h"
#include "host/db/entities/Faces.h"
#include "host/db/filing/DwgFiler.h"

using Volo::ErrorStatus;

namespace {

// Curves with more pieces, such as ellipses and splines, are described by points at even distances.
constexpr size_t kMostPieces = 100;

void appendPoints(const XoGeCurve3d& piece, int count, std::vector<XoGePoint3d>& points) {
    const std::vector<XoGePoint3d> samples = piece.getSamplePoints(count);
    if (!samples.empty())
        points.insert(points.end(), samples.begin() + (points.empty() ? 0 : 1), samples.end());
}

std::vector<XoGePoint3d> pointsOf(const XoGeCurve3d& curve, size_t mostPieces) {
    std::vector<XoGePoint3d> points;
    const auto* const chain = dynamic_cast<const XoGeCompositeCurve3d*>(&curve);
    const size_t count = chain ? chain->curveCount() : 1;
    if (count > mostPieces)
        appendPoints(curve, 2 * kMostPieces + 1, points);
    else
        for (size_t i = 0; i < count; ++i) {
            const XoGeCurve3d& piece = chain ? chain->curveAt(static_cast<int>(i)) : curve;
            appendPoints(piece, piece.kind() == XoGeCurveKind::circArc ? 5 : 3, points);  // for a full circle
        }
    return points;
}

// Leads from corner to corner of the body. Only a few corners are needed to see how the body was turned.
std::vector<XoGePoint3d> pointsOf(const XoGePolyhedron& body) {
    std::vector<XoGePoint3d> points;
    for (size_t i = 1; i < std::min(body.vertices.size(), kMostPieces); ++i)
        appendPoints(XoGeLineSeg3d(body.vertices[i - 1], body.vertices[i]), 3, points);
    return points;
}

std::unique_ptr<XoGeCurve3d> pieceThrough(const XoGePoint3d& start, const XoGePoint3d& middle, const XoGePoint3d& end) {
    constexpr double kFlat = 1e-7;  // The centre of a flatter arc would be too far away to be accurate.
    const XoGeLineSeg3d line(start, end);
    if (line.distanceTo(middle) <= kFlat * line.length())
        return line.copy();
    return std::make_unique<XoGeCircArc3d>(start, middle, end);
}

}  // namespace

ZelHostShape::ZelHostShape(const XoDbEntity& host, double toOriginalUnit, Detail detail)
    : m_className(host.isA()->name()),
      m_hasOwnDirection(host.isKindOf(ZelDbEntity::desc()) || host.isKindOf(XoDbBlockReference::desc())) {
    const XoGeMatrix3d scaling = XoGeMatrix3d::scaling(toOriginalUnit);
    m_frame = scaling * Zel::frameOfHost(host) * scaling.inverse();
    const auto* const curve = xoCast<XoDbCurve>(&host);
    if (const auto shape = curve && curve->hasEdgeOnCurve() ? curve->geCurve() : nullptr; shape)
        m_points = pointsOf(*shape, detail == Detail::Full ? std::numeric_limits<size_t>::max() : kMostPieces);
    else if (const auto* const facets = dynamic_cast<const XoDbFacetEntity*>(&host))
        m_points = pointsOf(facets->body());
    for (XoGePoint3d& point : m_points)
        point = scaling * point;
}

// Small enough that such a difference can't be seen, and large enough for the arcs that describe an ellipse.
double ZelHostShape::tolerance() const {
    constexpr double kShare = 1e-4;
    return kShare * box().size().length();
}

bool ZelHostShape::isClosed() const {
    return m_points.front().distanceTo(m_points.back()) <= tolerance();
}

std::unique_ptr<XoGeCurve3d> ZelHostShape::curve() const {
    std::vector<std::unique_ptr<XoGeCurve3d>> pieces;
    for (size_t i = 2; i < m_points.size(); i += 2)
        pieces.push_back(pieceThrough(m_points[i - 2], m_points[i - 1], m_points[i]));
    return std::make_unique<XoGeCompositeCurve3d>(std::move(pieces));
}

XoDbExtents ZelHostShape::box() const {
    XoDbExtents box;
    for (const XoGePoint3d& point : m_points)
        box.addPoint(point);
    return box;
}

bool ZelHostShape::isPartOf(const ZelHostShape& other) const {
    const std::unique_ptr<XoGeCurve3d> curve = other.curve();
    const double allowed = std::max(tolerance(), other.tolerance());
    return std::ranges::all_of(m_points, [&](const XoGePoint3d& point) { return curve->distanceTo(point) <= allowed; });
}

// Returns whether a piece of this curve still lies on the other one. If that is only a common edge, with the two curves
// on either side of it like neighbouring rooms, then the curve has moved.
bool ZelHostShape::isPartlyOn(const ZelHostShape& other) const {
    const std::unique_ptr<XoGeCurve3d> curve = other.curve();
    const double allowed = std::max(tolerance(), other.tolerance());
    const bool areClosed = isClosed() && other.isClosed();
    const XoGePoint3d centre = box().centre(), otherCentre = other.box().centre();
    const auto isOn = [&](const XoGePoint3d& point) { return curve->distanceTo(point) <= allowed; };
    for (size_t i = 2; i < m_points.size(); i += 2) {
        const XoGePoint3d &start = m_points[i - 2], &middle = m_points[i - 1];
        const bool isPoint = start.distanceTo(middle) <= allowed;  // as a repeated vertex
        const XoGeVector3d along = (m_points[i] - start).normal(), to = centre - middle, toOther = otherCentre - middle;
        const double across = to.dotProduct(toOther) - to.dotProduct(along) * toOther.dotProduct(along);
        const bool isBetween = areClosed && across < 0;
        if (!isPoint && !isBetween && isOn(middle) && isOn(start) && isOn(m_points[i]))
            return true;
    }
    return false;
}

// Returns whether both are straight lines that cover each other for the most part, as after a cut at one end and an
// extension at the other.
bool ZelHostShape::isLineAlong(const ZelHostShape& other) const {
    if (m_points.size() != 3 || other.m_points.size() != 3)
        return false;
    XoDbExtents common;
    for (const auto& [from, to] : {std::pair(this, &other), std::pair(&other, this)})
        for (const XoGePoint3d& point : from->m_points)
            if (to->curve()->distanceTo(point) <= tolerance())
                common.addPoint(point);
    return common.size().length() > std::max(box().size().length(), other.box().size().length()) / 2;
}

bool ZelHostShape::becomes(const ZelHostShape& now, const XoGeMatrix3d& motion) const {
    const double allowed = tolerance();
    return std::ranges::equal(m_points, now.m_points, [&](const XoGePoint3d& before, const XoGePoint3d& present) {
        return (motion * before).distanceTo(present) <= allowed;
    });
}

// The X axis leads from the start of the curve to the point, and the Z axis up from its plane.
XoGeMatrix3d ZelHostShape::frameThrough(size_t point, double side) const {
    const XoGeVector3d along = (m_points[point] - m_points.front()).normal();
    const XoGeVector3d normal = m_frame * XoGeVector3d::kZAxis;
    const XoGeVector3d across = (along.isParallelTo(normal) ? along.perpVector() : normal.crossProduct(along)).normal();
    return XoGeMatrix3d().setCoordSystem(m_points.front(), along, across * side, along.crossProduct(across));
}

// Returns the motion of a curve that was only turned, mirrored or moved.
std::optional<XoGeMatrix3d> ZelHostShape::turnTo(const ZelHostShape& now) const {
    if (m_points.size() != now.m_points.size())
        return std::nullopt;
    const auto distance = [&](const XoGePoint3d& point) { return point.distanceTo(m_points.front()); };
    const size_t farthest = std::ranges::max_element(m_points, {}, distance) - m_points.begin();
    for (const double side : {1.0, -1.0}) {
        const XoGeMatrix3d motion = now.frameThrough(farthest, side) * frameThrough(farthest, 1).inverse();
        if (becomes(now, motion))
            return motion;
    }
    return std::nullopt;
}

// Returns the motion of a curve that was moved, and also cut or extended at one end. For a line, this can be either
// end. The follower then remains as close to the line as it was.
std::optional<XoGeMatrix3d> ZelHostShape::shiftTo(const ZelHostShape& now, const XoGePoint3d& follower) const {
    const std::unique_ptr<XoGeCurve3d> curve = now.curve();
    std::optional<XoGeMatrix3d> best;
    for (const XoGeVector3d& offset :
         {now.m_points.front() - m_points.front(), now.m_points.back() - m_points.back()}) {
        const XoGeMatrix3d shift = XoGeMatrix3d::translation(offset);
        ZelHostShape moved = *this;
        for (XoGePoint3d& point : moved.m_points)
            point = shift * point;
        const auto distance = [&](const XoGeMatrix3d& motion) { return curve->distanceTo(motion * follower); };
        if ((moved.isPartOf(now) || now.isPartOf(moved)) && (!best || distance(shift) < distance(*best) - tolerance()))
            best = shift;
    }
    return best;
}

// Returns the motion of a host that was moved as a whole, or nothing if the shapes don't show one.
std::optional<XoGeMatrix3d> ZelHostShape::motionTo(const ZelHostShape& now, const XoGePoint3d& follower,
                                                   bool canBeCut) const {
    const XoGeMatrix3d ofFrame = now.m_frame * m_frame.inverse();
    const bool isConverted = m_className != now.m_className;
    if (!isConverted && (m_hasOwnDirection || becomes(now, ofFrame)))
        return ofFrame;
    if (!canBeCut || m_points.empty() || now.m_points.empty())
        return isConverted ? XoGeMatrix3d() : turnTo(now).value_or(ofFrame);
    if (isPartOf(now) || now.isPartOf(*this) || isLineAlong(now))
        return XoGeMatrix3d();
    const std::optional<XoGeMatrix3d> turn = turnTo(now);
    return turn ? turn : shiftTo(now, follower);
}

bool ZelHostShape::isSameAs(const ZelHostShape& other) const {
    return m_className == other.m_className && Zel::isSameFrame(m_frame, other.m_frame) && becomes(other, {});
}

XoGeMatrix3d ZelHostShape::frameChange(const XoDbEntity& host, double toOriginalUnit,
                                       const XoGePoint3d& follower) const {
    const ZelHostShape now(host, toOriginalUnit);
    std::optional<XoGeMatrix3d> motion = motionTo(now, m_frame * follower, host.isKindOf(XoDbCurve::desc()));
    if (!motion) {
        const ZelHostShape allOfIt(host, toOriginalUnit, Detail::Full);
        if (isPartlyOn(allOfIt) || allOfIt.isPartlyOn(*this))
            motion.emplace();
        else
            motion = m_className == now.m_className
                         ? now.m_frame * m_frame.inverse()
                         : XoGeMatrix3d::translation(now.m_points.front() - m_points.front());
    }
    const XoGeMatrix3d change = m_frame.inverse() * motion->inverse() * now.m_frame;
    return Zel::isSameFrame(change, {}) ? XoGeMatrix3d() : change;
}

ErrorStatus ZelHostShape::fileOut(XoDbDwgFiler& filer) const {
    filer.writeString(m_className);
    filer.writeMatrix3d(m_frame);
    filer.writeBool(m_hasOwnDirection);
    filer.writeCount(m_points.size());
    for (const XoGePoint3d& point : m_points)
        filer.writePoint3d(point);
    return filer.status();
}

ErrorStatus ZelHostShape::fileIn(XoDbDwgFiler& filer) {
    filer.readString(m_className);
    filer.readMatrix3d(m_frame);
    filer.readBool(m_hasOwnDirection);
    size_t count = 0;
    filer.readCount(count);
    m_points.clear();
    for (XoGePoint3d point; m_points.size() < count && filer.readPoint3d(point) == ErrorStatus::Ok;)
        m_points.push_back(point);
    if (!m_points.empty() && (m_points.size() < 3 || m_points.size() % 2 == 0))
        filer.setStatus(ErrorStatus::DamagedDrawing);
    return filer.status();
}
