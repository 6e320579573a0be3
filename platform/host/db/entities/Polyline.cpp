/*
 * Implements a flat polyline whose vertices are 2d points in the plane given by a normal and an
 * elevation. A vertex also holds the bulge and widths of the segment that starts there, so
 * editing, reversing and cutting must keep these values with the right segment. planeToWorld leads
 * from the stored points to space, for drawing, grips and curve geometry. Parameters count
 * segments: 2.5 is the middle of segment 2. cutVertex builds the vertices for pieces of segments,
 * which piece and transformedCopy both rely on.
 */
#include "host/db/entities/Polyline.h"

#include "host/db/entities/Chains.h"
#include "host/db/entities/CurveIntersections.h"
#include "host/db/entities/PlaneMove.h"
#include "host/ge/ArcRange.h"
#include "host/gi/DrawContext.h"

using Volo::ErrorStatus;

XO_HOST_CLASS_BODY(XoDbPolyline, XoDbCurve, xorxMake<XoDbPolyline>, L"FLATPOLYLINE")

ErrorStatus XoDbPolyline::setVertices(std::vector<Vertex> vertices) {
    const auto status = assertWritable();
    if (status == ErrorStatus::Ok)
        m_vertices = std::move(vertices);
    return status;
}
// `index` may equal the vertex count, which appends the vertex.
ErrorStatus XoDbPolyline::insertVertex(int index, const XoGePoint2d& point, double bulge, double startWidth,
                                       double endWidth) {
    if (index < 0 || index > vertexCount())
        return ErrorStatus::InvalidInput;
    const auto status = assertWritable();
    if (status == ErrorStatus::Ok)
        m_vertices.insert(m_vertices.begin() + index, {point, bulge, startWidth, endWidth});
    return status;
}
// Refuses to go below two vertices, the fewest that form a segment.
ErrorStatus XoDbPolyline::removeVertex(int index) {
    if (!hasIndex(index) || vertexCount() <= 2)
        return ErrorStatus::InvalidInput;
    const auto status = assertWritable();
    if (status == ErrorStatus::Ok)
        m_vertices.erase(m_vertices.begin() + index);
    return status;
}
// An index out of range gives a default point instead of an error; use hasIndex first where the
// difference matters.
XoGePoint2d XoDbPolyline::pointAt(int index) const {
    return hasIndex(index) ? m_vertices[index].point : XoGePoint2d();
}
XoGePoint3d XoDbPolyline::worldPointAt(int index) const {
    const XoGePoint2d point = pointAt(index);
    return planeToWorld() * XoGePoint3d(point.x, point.y, 0);
}
ErrorStatus XoDbPolyline::setPointAt(int index, const XoGePoint2d& point) {
    return hasIndex(index) ? assign(m_vertices[index].point, point) : ErrorStatus::InvalidInput;
}
double XoDbPolyline::bulgeAt(int index) const {
    return hasIndex(index) ? m_vertices[index].bulge : 0;
}
ErrorStatus XoDbPolyline::widthsAt(int index, double& start, double& end) const {
    if (!hasIndex(index))
        return ErrorStatus::InvalidInput;
    const Vertex& vertex = m_vertices[index];
    // A negative width stands for the constant width. With m_width 2, stored widths of -1 and 5
    // are returned as 2 and 5.
    start = vertex.startWidth < 0 ? m_width : vertex.startWidth;
    end = vertex.endWidth < 0 ? m_width : vertex.endWidth;
    return ErrorStatus::Ok;
}
ErrorStatus XoDbPolyline::setWidthsAt(int index, double start, double end) {
    if (!hasIndex(index))
        return ErrorStatus::InvalidInput;
    // The status of the first assignment decides about the second, so a polyline that can't be
    // written keeps both widths.
    const auto status = assign(m_vertices[index].startWidth, start);
    if (status == ErrorStatus::Ok)
        m_vertices[index].endWidth = end;
    return status;
}
ErrorStatus XoDbPolyline::setConstantWidth(double width) {
    // Written this way round to refuse NaN as well, which `width < 0` would let through.
    if (!(width >= 0))
        return ErrorStatus::InvalidInput;
    const auto status = assign(m_width, width);
    // Resets the vertices' own widths, since these would take precedence over m_width in widthsAt.
    if (status == ErrorStatus::Ok)
        for (Vertex& vertex : m_vertices)
            vertex.startWidth = vertex.endWidth = kDefaultWidth;
    return status;
}
bool XoDbPolyline::hasBulges() const {
    return std::any_of(m_vertices.begin(), m_vertices.end(), [](const Vertex& vertex) { return vertex.bulge != 0; });
}
bool XoDbPolyline::hasWidths() const {
    return m_width > 0 || std::any_of(m_vertices.begin(), m_vertices.end(), [](const Vertex& vertex) {
               return vertex.startWidth > 0 || vertex.endWidth > 0;
           });
}

// A closed polyline has one more segment, from the last vertex to the first: 4 vertices give 4
// segments if closed and 3 if open.
int XoDbPolyline::segmentCount() const {
    return vertexCount() < 2 ? 0 : m_isClosed ? vertexCount() : vertexCount() - 1;
}
XoDbPolyline::SegmentKind XoDbPolyline::segmentKind(int index) const {
    if (index < 0 || index >= segmentCount())
        return SegmentKind::None;
    // Tested before the bulge, because two equal end points don't determine an arc even if the
    // bulge isn't 0.
    if (m_vertices[index].point.isEqualTo(following(index).point))
        return SegmentKind::Coincident;
    return m_vertices[index].bulge == 0 ? SegmentKind::Line : SegmentKind::Arc;
}
ErrorStatus XoDbPolyline::lineSegAt(int index, XoGeLineSeg2d& segment) const {
    if (segmentKind(index) != SegmentKind::Line)
        return ErrorStatus::InvalidInput;
    segment = XoGeLineSeg2d(m_vertices[index].point, following(index).point);
    return ErrorStatus::Ok;
}
ErrorStatus XoDbPolyline::arcSegAt(int index, XoGeCircArc2d& arc) const {
    if (segmentKind(index) != SegmentKind::Arc)
        return ErrorStatus::InvalidInput;
    arc = XoGeCircArc2d(m_vertices[index].point, following(index).point, m_vertices[index].bulge);
    return ErrorStatus::Ok;
}
ErrorStatus XoDbPolyline::lineSegAt(int index, XoGeLineSeg3d& segment) const {
    if (segmentKind(index) != SegmentKind::Line)
        return ErrorStatus::InvalidInput;
    // The remainder leads the closing segment back to the start: with 4 vertices, segment 3 ends
    // at vertex 0.
    segment = XoGeLineSeg3d(worldPointAt(index), worldPointAt((index + 1) % vertexCount()));
    return ErrorStatus::Ok;
}
ErrorStatus XoDbPolyline::arcSegAt(int index, XoGeCircArc3d& arc) const {
    XoGeCircArc2d flat;
    const auto status = arcSegAt(index, flat);
    if (status == ErrorStatus::Ok)
        arc = xodbArcInSpace(flat, planeToWorld());
    return status;
}

// Stored with unit length, because planeToWorld multiplies it by the elevation to get a distance.
ErrorStatus XoDbPolyline::setNormal(const XoGeVector3d& normal) {
    return normal.isZeroLength() ? ErrorStatus::InvalidInput : assign(m_normal, normal.normal());
}
ErrorStatus XoDbPolyline::setElevation(double elevation) {
    return assign(m_elevation, elevation);
}
ErrorStatus XoDbPolyline::setThickness(double thickness) {
    return assign(m_thickness, thickness);
}
ErrorStatus XoDbPolyline::setClosed(bool isClosed) {
    return assign(m_isClosed, isClosed);
}
ErrorStatus XoDbPolyline::setLinetypeGeneration(bool on) {
    return assign(m_hasLinetypeGeneration, on);
}
XoGeMatrix3d XoDbPolyline::getEcs() const {
    return XoGeMatrix3d::planeToWorld(m_normal);
}
// Turns the plane into position first, then shifts it along the normal by the elevation.
XoGeMatrix3d XoDbPolyline::planeToWorld() const {
    return XoGeMatrix3d::translation(m_normal * m_elevation) * getEcs();
}

// Returns null if there is no segment. Coincident segments are kept as lines of zero length, so
// that curve i of the result is still segment i and parameters stay aligned.
std::unique_ptr<XoGeCurve3d> XoDbPolyline::geCurve() const {
    if (segmentCount() == 0)
        return nullptr;
    const XoGeMatrix3d toWorld = planeToWorld();
    std::vector<std::unique_ptr<XoGeCurve3d>> curves;
    for (int i = 0; i < segmentCount(); ++i) {
        const XoGePoint2d from = m_vertices[i].point, to = following(i).point;
        if (segmentKind(i) == SegmentKind::Arc)
            curves.push_back(
                std::make_unique<XoGeCircArc3d>(xodbArcInSpace(XoGeCircArc2d(from, to, m_vertices[i].bulge), toWorld)));
        else
            curves.push_back(std::make_unique<XoGeLineSeg3d>(toWorld * XoGePoint3d(from.x, from.y, 0),
                                                             toWorld * XoGePoint3d(to.x, to.y, 0)));
    }
    return std::make_unique<XoGeCompositeCurve3d>(std::move(curves));
}
XoDbCurve::GeParam XoDbPolyline::toGe(const XoGeCurve3d& curve, double parameter) const {
    double rate;
    const double value = xodbVertexToGe(curve, parameter, rate);
    return {value, rate};
}
double XoDbPolyline::fromGe(const XoGeCurve3d& curve, double geParameter) const {
    return xodbVertexFromGe(curve, geParameter);
}

// Returns the vertex for a piece of a segment that begins at `parameter` and ends at the relative position `upTo`.
static XoDbPolyline::Vertex cutVertex(const XoDbPolyline& polyline, double parameter, double upTo) {
    const int count = polyline.segmentCount();
    // The end of the last segment belongs to that segment: with 3 segments, parameter 3 gives
    // segment 2 and share 1.
    int segment = std::min(static_cast<int>(parameter), count - 1);
    const double share = parameter - segment;
    XoDbPolyline::Vertex vertex = polyline.vertices()[segment];
    double startWidth = 0, endWidth = 0;
    polyline.widthsAt(segment, startWidth, endWidth);
    // If both widths are negative they stay so, and the piece still follows the constant width.
    // Otherwise they are interpolated: widths 2 to 4 cut from 0.25 to 0.75 become 2.5 to 3.5.
    if (vertex.startWidth >= 0 || vertex.endWidth >= 0) {
        vertex.startWidth = startWidth + (endWidth - startWidth) * share;
        vertex.endWidth = startWidth + (endWidth - startWidth) * upTo;
    }
    XoGeCircArc2d arc;
    XoGeLineSeg2d line;
    if (polyline.arcSegAt(segment, arc) == ErrorStatus::Ok) {
        vertex.point = arc.evalPoint(arc.startAng() + arc.sweep() * share);
        // A bulge is the tangent of a quarter of the arc's angle, and its sign gives the
        // direction. Half of a semicircle with bulge 1 covers 90 degrees and gets tan(22.5°),
        // about 0.414.
        vertex.bulge = std::copysign(std::tan(arc.sweep() * (upTo - share) / 4), vertex.bulge);
    } else if (polyline.lineSegAt(segment, line) == ErrorStatus::Ok) {
        vertex.point = line.evalPoint(share);
    }
    // For a coincident segment neither branch applies, and the vertex keeps its own point and
    // bulge.
    return vertex;
}

// Cuts out the part between two parameters as an open polyline with this one's properties. With 4
// segments, a piece from 3.5 to 1.5 becomes 3.5 to 5.5 and gets vertices at 3.5, 0, 1 and 1.5.
// Equal parameters give one full round.
XoDbEntity* XoDbPolyline::piece(double from, double to) const {
    const double count = segmentCount();
    if (to <= from)
        to += count;  // crosses the start
    auto* polyline = static_cast<XoDbPolyline*>(clone());
    polyline->m_isClosed = false;
    polyline->m_vertices.clear();
    // Tolerance for parameters that miss a vertex by rounding. It treats 1.9999999999 as vertex 2
    // instead of cutting a tiny piece before it.
    constexpr double kSame = 1e-9;
    for (double at = from; at < to - kSame;) {
        const double segment = std::floor(at + kSame);
        const double next = std::min(to, segment + 1);
        // The remainder brings parameters past the start back into range, while next - segment
        // stays the relative end within the segment.
        polyline->m_vertices.push_back(cutVertex(*this, std::fmod(std::max(at, segment), count), next - segment));
        at = next;
    }
    const double last = std::fmod(to, count);
    // For an open polyline that is cut up to its end, the remainder would be 0 and give the first
    // vertex, so the segment count is passed instead.
    Vertex end = cutVertex(*this, m_isClosed || to < count ? last : count, 1);
    // No segment starts at the last vertex, so its bulge is cleared and its widths continue those
    // of the piece before it.
    end.bulge = 0;
    end.startWidth = end.endWidth = polyline->m_vertices.back().endWidth;
    polyline->m_vertices.push_back(end);
    return polyline;
}

ErrorStatus XoDbPolyline::extend(bool atStart, const XoGePoint3d& point) {
    if (m_isClosed || segmentCount() == 0)
        return ErrorStatus::NotApplicable;
    // Only the first or last segment matters.
    const int segment = atStart ? 0 : segmentCount() - 1;
    // In plane coordinates, dropping z projects the target onto the plane along the normal.
    const XoGePoint3d inPlane = planeToWorld().inverse() * point;
    const XoGePoint2d target = inPlane.convert2d();
    XoGeLineSeg2d line;
    XoGeCircArc2d arc;
    Vertex& moved = m_vertices[atStart ? 0 : segment + 1];
    if (lineSegAt(segment, line) == ErrorStatus::Ok) {
        // Position of the target's foot on the line, with 0 at the start and 1 at the end. For a
        // line from (0,0) to (4,0) and target (6,3) it is 24 / 16 = 1.5, so the end moves to
        // (6,0). Values that wouldn't lengthen the line at the chosen end are refused.
        const double along = line.direction().dotProduct(target - line.pointOnLine()) / line.direction().lengthSqrd();
        if (atStart ? along >= 0 : along <= 1)
            return ErrorStatus::InvalidInput;
        return assign(moved.point, line.evalPoint(along));
    }
    if (arcSegAt(segment, arc) != ErrorStatus::Ok)
        return ErrorStatus::NotApplicable;
    // Uses the full circle, since the target normally lies beyond the arc. A nearest point that is
    // already on the arc would not extend it.
    const XoGePoint2d onCircle = XoGeCircArc2d(arc.center(), arc.radius()).closestPoint(target);
    if (arc.isOn(onCircle))
        return ErrorStatus::InvalidInput;
    const auto status = assertWritable();
    if (status == ErrorStatus::Ok) {
        // The new arc connects the end that stays with the new one, in the same direction of rotation.
        const XoGePoint2d from = atStart ? onCircle : arc.startPoint(), to = atStart ? arc.endPoint() : onCircle;
        // `turn` is the clockwise angle between the ends, so its sign changes for counterclockwise
        // arcs. Counterclockwise from 0 to 270 degrees, turn is -270, the sweep 270 and the bulge
        // tan(67.5°), about 2.414.
        const double turn = (from - arc.center()).angle() - (to - arc.center()).angle();
        const double sweep = angleFrom(0, arc.isClockwise() ? turn : -turn);
        moved.point = onCircle;
        m_vertices[segment].bulge = std::copysign(std::tan(sweep / 4), m_vertices[segment].bulge);
    }
    return status;
}

ErrorStatus XoDbPolyline::reverse() {
    const auto status = assertWritable();
    if (status != ErrorStatus::Ok || m_vertices.empty())
        return status;
    // Collected in a new list, because the old vertices are still being read.
    std::vector<Vertex> reversed;
    const int count = vertexCount();
    for (int i = 0; i < count; ++i) {
        // Point and segment data come from different vertices, since a segment's data sits at its
        // old start, which is its new end.
        const auto [vertex, segment] = xodbReversedIndices(i, count, m_isClosed);
        const Vertex& beside = m_vertices[segment];
        // Travelling the other way flips the arc's direction and swaps the widths: bulge 0.5 with
        // widths 1 to 3 becomes -0.5 with 3 to 1.
        reversed.push_back({m_vertices[vertex].point, -beside.bulge, beside.endWidth, beside.startWidth});
    }
    m_vertices = std::move(reversed);
    return status;
}

// One offset can yield several chains. Each becomes a clone that keeps the other properties of
// this polyline and takes over the new vertices.
ErrorStatus XoDbPolyline::offset(double distance, XoArray<XoDbEntity*>& curves) const {
    std::vector<XoDbFlatChain> chains;
    const auto status = xodbOffsetChain(m_vertices, m_isClosed, distance, chains);
    if (status != ErrorStatus::Ok)
        return status;
    for (XoDbFlatChain& chain : chains) {
        auto* polyline = static_cast<XoDbPolyline*>(clone());
        polyline->m_vertices = std::move(chain);
        curves.append(polyline);
    }
    return ErrorStatus::Ok;
}

// With fewer than two vertices there is no curve to measure, so the area is 0 and not an error.
ErrorStatus XoDbPolyline::area(double& area) const {
    if (vertexCount() >= 2)
        return XoDbCurve::area(area);
    area = 0;
    return ErrorStatus::Ok;
}

// Both refusals come before anything is changed. An uneven matrix would turn arcs into ellipses,
// which a bulge can't express; transformedCopy handles the NeedsOtherClass that reports this.
ErrorStatus XoDbPolyline::subTransformBy(const XoGeMatrix3d& matrix) {
    const XoDbPlaneMove move(matrix, m_normal);
    if (!move.isValid())
        return ErrorStatus::InvalidInput;
    if (!move.isEven() && hasBulges())
        return ErrorStatus::NeedsOtherClass;
    const auto status = assertWritable();
    if (status == ErrorStatus::Ok) {
        const double elevation = m_elevation;
        for (Vertex& vertex : m_vertices) {
            // The elevation has to go in as z, because a matrix that shears can shift x and y
            // depending on the height.
            const XoGePoint3d point = move * XoGePoint3d(vertex.point.x, vertex.point.y, elevation);
            vertex.point = point.convert2d();
            vertex.bulge = move.isMirrored() ? -vertex.bulge : vertex.bulge;
            // Only positive widths are scaled, so the negative mark for the constant width is
            // kept.
            vertex.startWidth = vertex.startWidth > 0 ? vertex.startWidth * move.scale() : vertex.startWidth;
            vertex.endWidth = vertex.endWidth > 0 ? vertex.endWidth * move.scale() : vertex.endWidth;
        }
        // The whole plane ends up at one new height, so one point of it is enough to find the
        // elevation.
        m_elevation = (move * XoGePoint3d(0, 0, elevation)).z;
        m_width *= move.scale();
        // Thickness runs along the normal, so it takes the height scale and not the scale within
        // the plane.
        m_thickness *= move.heightScale();
        m_normal = move.normal();
    }
    return status;
}
// If arcs prevent the transformation, replaces them by chords in a temporary clone and transforms
// that. The result is still a polyline, but without bulges.
ErrorStatus XoDbPolyline::transformedCopy(const XoGeMatrix3d& matrix, XoDbEntity*& copy) const {
    const auto status = XoDbEntity::transformedCopy(matrix, copy);
    if (status != ErrorStatus::NeedsOtherClass)
        return status;
    std::vector<Vertex> chords;
    for (int i = 0; i < segmentCount(); ++i) {
        XoGeCircArc2d arc;
        const bool isArc = arcSegAt(i, arc) == ErrorStatus::Ok;
        // Uses 72 chords for a full turn, or one for every 5 degrees, and at least 2. An arc of 92
        // degrees needs 18.4, rounded up to 19. A line stays one piece.
        const int steps = isArc ? std::max(2, static_cast<int>(std::ceil(arc.sweep() / kFullTurn * 72))) : 1;
        for (int k = 0; k < steps; ++k) {
            // cutVertex also spreads the segment's widths over its chords. The bulge it computes
            // is then cleared to make the piece straight.
            chords.push_back(cutVertex(*this, i + static_cast<double>(k) / steps, (k + 1.0) / steps));
            chords.back().bulge = 0;
        }
    }
    // An open polyline needs its end point added. In a closed one the last chord runs back to the
    // first vertex by itself.
    if (!m_isClosed || chords.empty())
        chords.push_back(m_vertices.back());
    std::unique_ptr<XoDbPolyline> straight(static_cast<XoDbPolyline*>(clone()));
    straight->m_vertices = std::move(chords);
    // Calls the base class directly, because the override would only repeat this step. Without
    // bulges, the uneven matrix is accepted now.
    return straight->XoDbEntity::transformedCopy(matrix, copy);
}

ErrorStatus XoDbPolyline::explode(XoArray<XoDbEntity*>& pieces) const {
    return xodbExplodeChain(*this, m_normal, m_thickness, pieces);
}
ErrorStatus XoDbPolyline::plane(XoGePlane& plane, int& planarity) const {
    plane = XoGePlane(XoGePoint3d() + m_normal * m_elevation, m_normal);
    planarity = kPlanar;
    return ErrorStatus::Ok;
}
// Grip i is vertex i, which subMoveGripPoints relies on.
ErrorStatus XoDbPolyline::gripPoints(XoArray<XoGePoint3d>& points) const {
    const XoGeMatrix3d toWorld = planeToWorld();
    for (const Vertex& vertex : m_vertices)
        points.append(toWorld * XoGePoint3d(vertex.point.x, vertex.point.y, 0));
    return ErrorStatus::Ok;
}
ErrorStatus XoDbPolyline::subMoveGripPoints(const XoArray<int>& indices, const XoGeVector3d& offset) {
    const auto status = assertWritable();
    if (status != ErrorStatus::Ok)
        return status;
    // Turns the offset into plane axes. getEcs is enough because a vector isn't affected by the
    // elevation.
    const XoGeVector3d inPlane = getEcs().inverse() * offset;
    const std::set<int> moved(indices.begin(), indices.end());
    for (const int index : moved)
        if (hasIndex(index))
            m_vertices[index].point += inPlane.convert2d();
    // The vertices share one elevation, so the part of the offset along the normal counts only
    // when all of them move. Moving fewer grips keeps the polyline in its plane.
    if (static_cast<int>(moved.size()) >= vertexCount())
        m_elevation += inPlane.z;
    return status;
}

bool XoDbPolyline::subWorldDraw(XoGiWorldDraw* context) {
    context->traits().thickness = m_thickness;
    // A single vertex has no segment, so it is drawn as a polyline of one point.
    if (vertexCount() == 1) {
        const XoGePoint3d point = worldPointAt(0);
        context->geometry().polyline(&point, 1);
        return true;
    }
    xodbDrawChain(*this, *context);
    if (hasWidths())
        drawWidths(*context);
    return true;
}

// Draws each segment that has a width as a filled polygon between its two sides.
void XoDbPolyline::drawWidths(XoGiWorldDraw& context) const {
    const XoGeMatrix3d toWorld = planeToWorld();
    for (int i = 0; i < segmentCount(); ++i) {
        double startWidth = 0, endWidth = 0;
        widthsAt(i, startWidth, endWidth);
        XoGeLineSeg2d line;
        XoGeCircArc2d arc;
        const bool isArc = arcSegAt(i, arc) == ErrorStatus::Ok;
        // Coincident segments are left out too: without a direction, there is no side to widen to.
        if ((startWidth <= 0 && endWidth <= 0) || (!isArc && lineSegAt(i, line) != ErrorStatus::Ok))
            continue;
        const XoGeCurve2d& segment = isArc ? static_cast<const XoGeCurve2d&>(arc) : line;
        const int steps = isArc ? std::max(2, static_cast<int>(std::ceil(arc.sweep() / kFullTurn * 72))) : 1;
        std::vector<XoGePoint3d> left, right;
        for (int k = 0; k <= steps; ++k) {
            const double share = static_cast<double>(k) / steps;
            // Maps the share to the curve's own parameter range, so lines and arcs go through the
            // same steps.
            const double t = segment.interval().lowerBound() + segment.interval().length() * share;
            // Half of the interpolated width goes to each side: for widths 2 to 4, the middle of
            // the segment gets 1.5 left and right.
            const XoGeVector2d side =
                segment.derivative(t).normal().perpVector() * ((startWidth + (endWidth - startWidth) * share) / 2);
            const XoGePoint2d at = segment.evalPoint(t), a = at + side, b = at - side;
            left.push_back(toWorld * XoGePoint3d(a.x, a.y, 0));
            right.push_back(toWorld * XoGePoint3d(b.x, b.y, 0));
        }
        // The right side is added backwards, so the outline goes along one side and returns along
        // the other without crossing itself.
        left.insert(left.end(), right.rbegin(), right.rend());
        context.traits().fillType = XoGiFillType::Filled;
        context.geometry().polygon(left.data(), nullptr, static_cast<int>(left.size()));
    }
}

ErrorStatus XoDbPolyline::fileOut(XoDbDwgFiler* filer) const {
    XoDbCurve::fileOut(filer);
    filer->writeVector3d(m_normal);
    filer->writeDouble(m_elevation);
    filer->writeDouble(m_thickness);
    filer->writeDouble(m_width);
    // Bit 0 holds m_isClosed and bit 1 the linetype generation, so 3 means both.
    filer->writeInt8(static_cast<int8_t>(m_isClosed | m_hasLinetypeGeneration << 1));
    filer->writeCount(m_vertices.size());
    for (const Vertex& vertex : m_vertices) {
        filer->writePoint2d(vertex.point);
        filer->writeDouble(vertex.bulge);
        // Written as stored, not resolved by widthsAt, so a vertex that follows the constant width
        // still does after reading.
        filer->writeDouble(vertex.startWidth);
        filer->writeDouble(vertex.endWidth);
    }
    return filer->status();
}
// Reads the values in exactly the order of fileOut. The count has to come before the vertices,
// because it sizes the list they are read into.
ErrorStatus XoDbPolyline::fileIn(XoDbDwgFiler* filer) {
    XoDbCurve::fileIn(filer);
    int8_t flags = 0;
    size_t count = 0;
    filer->readVector3d(m_normal);
    filer->readDouble(m_elevation);
    filer->readDouble(m_thickness);
    filer->readDouble(m_width);
    filer->readInt8(flags);
    filer->readCount(count);
    m_isClosed = flags & 1, m_hasLinetypeGeneration = flags & 2;
    m_vertices.assign(count, {});
    for (Vertex& vertex : m_vertices) {
        filer->readPoint2d(vertex.point);
        filer->readDouble(vertex.bulge);
        filer->readDouble(vertex.startWidth);
        filer->readDouble(vertex.endWidth);
    }
    return filer->status();
}
