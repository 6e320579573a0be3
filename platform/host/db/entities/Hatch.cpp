/*
 * Keeps a hatch as closed loops of points and bulges in the plane of its normal, and works out the
 * fill from them on request. Loops arrive as vertices or are joined from curves by loopFromCurves;
 * an associative hatch keeps the ids of those curves, so that evaluateHatch can rebuild its loops.
 * Area and filled drawing go through filledRings, which resolves overlapping loops, while
 * patternLines passes the loops to hatchLines as they are. Setters, rebuilding and fileIn keep the
 * rule that a stored loop has at least two vertices.
 */
#include "host/db/entities/Hatch.h"

#include "host/db/Database.h"
#include "host/db/ObjectAccess.h"
#include "host/db/entities/Curve.h"
#include "host/db/entities/CurveIntersections.h"
#include "host/db/entities/PlaneMove.h"
#include "host/ge/ArcRange.h"
#include "host/ge/PlanarArrangement.h"
#include "host/gi/DrawContext.h"
#include "host/gi/HatchLines.h"

using Volo::ErrorStatus;

XO_HOST_CLASS_BODY(XoDbHatch, XoDbEntity, xorxMake<XoDbHatch>, L"HATCH")

namespace {

// A bulge belongs to the edge that starts at its vertex. The index wraps, so three vertices give
// three edges, the last from vertex 2 back to vertex 0.
XoGeRing2d edgesOf(const XoDbHatch::Loop& loop) {
    XoGeRing2d edges;
    for (size_t i = 0; i < loop.vertices.size(); ++i) {
        const XoDbHatch::LoopVertex &from = loop.vertices[i], &to = loop.vertices[(i + 1) % loop.vertices.size()];
        edges.push_back({from.point, to.point, from.bulge});
    }
    return edges;
}
std::vector<XoGeRing2d> edgesOf(const std::vector<XoDbHatch::Loop>& loops) {
    std::vector<XoGeRing2d> rings;
    for (const XoDbHatch::Loop& loop : loops)
        rings.push_back(edgesOf(loop));
    return rings;
}

std::vector<XoGePoint2d> chordsOf(const XoGeRing2d& ring) {
    std::vector<XoGePoint2d> chords;
    for (const XoGeEdge2d& edge : ring) {
        // An arc gets a chord for each 5 degrees, rounded up, and at least two: a quarter turn
        // gives 0.25 * 72 = 18. Taking off 1e-9 keeps a rounding error from making that 19.
        const int steps =
            edge.isLine() ? 1
                          : std::max(2, static_cast<int>(std::ceil(std::abs(edge.sweep()) / kFullTurn * 72 - 1e-9)));
        // The end of an edge is left out because the next edge starts there; otherwise the ring
        // would have double points.
        for (int i = 0; i < steps; ++i)
            chords.push_back(edge.at(static_cast<double>(i) / steps));
    }
    return chords;
}

// Returns the outlines of the filled areas: each outer ring is counter-clockwise and followed by its holes, which are
// clockwise. Loops can touch and cross each other.
std::vector<XoGeRing2d> filledRings(const std::vector<XoDbHatch::Loop>& loops) {
    std::vector<XoGeEdge2d> edges;
    XoGeBox2d box;
    for (const XoGeRing2d& loop : edgesOf(loops)) {
        edges.insert(edges.end(), loop.begin(), loop.end());
        box.add(boxOf(loop));
    }
    std::vector<XoGeRing2d> rings;
    // This is the even-odd rule, so the direction of a loop doesn't matter. Inside one loop the
    // winding is 1 or -1 and the area is filled; inside two nested loops it is 2, 0 or -2, which
    // makes a hole.
    const auto isFilled = [](const int* winding) { return *winding % 2 != 0; };
    XoGeArrangement2d(edges, box.soundTolerance(XoGeContext::gTol.equalPoint)).region(isFilled, rings);
    return rings;
}

// During this scope, XoDbDatabase::isInHatchContourCalculation returns true.
class ContourScope {
public:
    // The database may be null. The destructor clears the flag on each early return of
    // loopFromCurves. It sets false and doesn't restore the earlier value, so scopes on one
    // database must not be nested.
    explicit ContourScope(XoDbDatabase* database) : m_database(database) { set(true); }
    ~ContourScope() { set(false); }

private:
    void set(bool isCalculating) {
        if (m_database)
            m_database->setInHatchContourCalculation(isCalculating);
    }
    XoDbDatabase* m_database;
};

}  // namespace

ErrorStatus XoDbHatch::setLoops(std::vector<Loop> loops) {
    // Two vertices are enough, because arcs between them can enclose an area. One loop with fewer
    // refuses the whole set and leaves the old loops in place.
    if (std::any_of(loops.begin(), loops.end(), [](const Loop& loop) { return loop.vertices.size() < 2; }))
        return ErrorStatus::InvalidInput;
    const auto status = assertWritable();
    if (status == ErrorStatus::Ok)
        m_loops = std::move(loops);
    return status;
}
ErrorStatus XoDbHatch::appendLoop(Loop loop) {
    if (loop.vertices.size() < 2)
        return ErrorStatus::InvalidInput;
    const auto status = assertWritable();
    if (status == ErrorStatus::Ok)
        m_loops.push_back(std::move(loop));
    return status;
}
ErrorStatus XoDbHatch::appendLoop(const XoDbObjectIdArray& curves) {
    Loop loop;
    if (!loopFromCurves(curves, loop))
        return ErrorStatus::InvalidInput;
    // Without ids, evaluateHatch passes over the loop, so its outline stays as it is now.
    if (!m_isAssociative)
        loop.sources.clear();
    return appendLoop(std::move(loop));
}

// Connects the curves in order, reversing those that don't start where the previous one ended.
bool XoDbHatch::loopFromCurves(const XoDbObjectIdArray& curves, Loop& loop) const {
    // On failure the loop can be left partly filled, so callers pass a new one and discard it when
    // this returns false.
    const ContourScope scope(database());
    XoDbLinework pieces;
    for (const XoDbObjectId id : curves) {
        const auto* curve = XoDbObjectAccess::peek<XoDbCurve>(id);
        const auto geCurve = curve && !curve->isErased() ? curve->geCurve() : nullptr;
        if (!geCurve)
            return false;
        XoDbLinework own = xodbSegmentsOf(*geCurve);
        // Neighbouring curves may miss each other by up to a thousand times the point tolerance
        // that applies at this place.
        const XoGeTol tol = {1e3 * XoGeContext::gTol.at(own.front()->startPoint()).equalPoint, 1e-9};
        if (!pieces.empty() && !own.front()->startPoint().isEqualTo(pieces.back()->endPoint(), tol)) {
            // This curve has to be reversed. If it is the second one, the first could be the one to reverse.
            const XoGePoint3d end = pieces.back()->endPoint();
            // Both the order of the pieces and the direction of each have to be turned, or the
            // pieces would no longer join.
            const auto reverse = [](XoDbLinework& linework) {
                std::reverse(linework.begin(), linework.end());
                for (const auto& piece : linework)
                    piece->reverse();
            };
            // The first curve can be turned only while it stands alone; later that would break the
            // chain. If it runs from (0,0) to (1,0) and the second from (0,0) to (0,1), neither
            // end of the second is at (1,0). The first is then reversed to end at (0,0), and the
            // second follows as it is.
            if (!own.back()->endPoint().isEqualTo(end, tol) && loop.sources.length() == 1)
                reverse(pieces);
            // The end of the chain is read again here, since reversing the first curve has moved
            // it.
            if (!own.front()->startPoint().isEqualTo(pieces.back()->endPoint(), tol))
                reverse(own);
            if (!own.front()->startPoint().isEqualTo(pieces.back()->endPoint(), tol))
                return false;
        }
        std::move(own.begin(), own.end(), std::back_inserter(pieces));
        loop.sources.append(id);
    }
    // The chain must also close, with a fixed tolerance of 1e-6. A single curve passes if it is
    // closed itself.
    if (pieces.empty() || !pieces.front()->startPoint().isEqualTo(pieces.back()->endPoint(), {1e-6, 1e-9}))
        return false;
    const XoGeMatrix3d toPlane = getEcs().inverse();
    // The height above the plane is dropped, so the curves have no effect on m_elevation.
    const auto inPlane = [&](const XoGePoint3d& point) { return (toPlane * point).convert2d(); };
    for (const auto& piece : pieces) {
        const auto* arc = dynamic_cast<const XoGeCircArc3d*>(piece.get());
        // An arc in a tilted plane would become an ellipse in the plane of the hatch, and a bulge
        // can describe only circular arcs.
        if (arc && !arc->normal().isParallelTo(m_normal, {1e-9, 1e-9}))
            return false;
        // If the normals are opposite, the arc runs the other way round when seen in the hatch's
        // plane, so its bulge changes sign.
        const double side = arc && arc->normal().dotProduct(m_normal) < 0 ? -1 : 1;
        // A full circle has no finite bulge, as tan(360 / 4 degrees) is infinite. It is split into
        // two half circles, each with a bulge of tan(180 / 4 degrees) = 1.
        if (arc && arc->isFullCircle()) {
            loop.vertices.push_back({inPlane(arc->startPoint()), side});
            loop.vertices.push_back({inPlane(arc->evalPoint(arc->startAng() + arc->sweep() / 2)), side});
        } else if (piece->length() > 0) {
            // The bulge is the tangent of a quarter of the sweep: a quarter circle gives tan(22.5
            // degrees), about 0.414. Only the start is stored, as the next vertex supplies the
            // end.
            loop.vertices.push_back({inPlane(piece->startPoint()), arc ? side * std::tan(arc->sweep() / 4) : 0});
        }
    }
    return loop.vertices.size() >= 2;
}

ErrorStatus XoDbHatch::evaluateHatch() {
    if (const auto status = assertWritable(); status != ErrorStatus::Ok)
        return status;
    if (m_isAssociative)
        for (Loop& loop : m_loops)
            if (Loop renewed; !loop.sources.empty() && loopFromCurves(loop.sources, renewed))
                loop = std::move(renewed);
    return ErrorStatus::Ok;
}
ErrorStatus XoDbHatch::setAssociative(bool isAssociative) {
    const auto status = assign(m_isAssociative, isAssociative);
    // Switching association on again doesn't bring the ids back; the loops have to be appended
    // from their curves once more.
    if (status == ErrorStatus::Ok && !isAssociative)
        for (Loop& loop : m_loops)
            loop.sources.clear();
    return status;
}

bool XoDbHatch::isSolidFill() const {
    // The name alone doesn't decide: a user-defined pattern or a gradient called SOLID isn't a
    // solid fill.
    return !m_isGradient && m_patternType != kUserDefined && xoEqualNoCase(m_patternName, L"SOLID");
}
ErrorStatus XoDbHatch::setGradient(const wchar_t* name) {
    // Gradients and patterns share m_patternName, and m_isGradient tells which kind of name it is.
    // setPattern clears that flag.
    const auto status = assign(m_patternName, XoString(name));
    if (status == ErrorStatus::Ok)
        m_isGradient = true;
    return status;
}
ErrorStatus XoDbHatch::setPattern(int type, const wchar_t* name) {
    const XoString wanted(name);
    if (type < kUserDefined || type > kCustomDefined)
        return ErrorStatus::InvalidInput;
    // Only predefined names are looked up. SOLID is let through without a lookup because it is
    // filled and needs no lines.
    if (type == kPreDefined && !wanted.equalsNoCase(L"SOLID") && xogiHatchPattern(wanted).empty())
        return ErrorStatus::InvalidInput;
    const auto status = assign(m_patternName, wanted);
    if (status == ErrorStatus::Ok) {
        m_patternType = static_cast<int8_t>(type);
        m_isGradient = false;
    }
    return status;
}
ErrorStatus XoDbHatch::setPatternAngle(double angle) {
    return assign(m_patternAngle, angle);
}
ErrorStatus XoDbHatch::setPatternScale(double scale) {
    return scale > 0 ? assign(m_patternScale, scale) : ErrorStatus::InvalidInput;
}
ErrorStatus XoDbHatch::setPatternSpace(double space) {
    return space > 0 ? assign(m_patternSpace, space) : ErrorStatus::InvalidInput;
}
ErrorStatus XoDbHatch::setPatternDouble(bool isDouble) {
    return assign(m_isPatternDouble, isDouble);
}
ErrorStatus XoDbHatch::setPatternOrigin(const XoGePoint2d& origin) {
    return assign(m_patternOrigin, origin);
}
ErrorStatus XoDbHatch::setNormal(const XoGeVector3d& normal) {
    return normal.isZeroLength() ? ErrorStatus::InvalidInput : assign(m_normal, normal.normal());
}
ErrorStatus XoDbHatch::setElevation(double elevation) {
    return assign(m_elevation, elevation);
}

bool XoDbHatch::patternLines(std::vector<XoGePoint2d>& points) const {
    // The result holds pairs of points, the start and end of each line. Solid fills and gradients
    // succeed with no points, so false means only that hatchLines gave up.
    points.clear();
    if (isSolidFill() || m_isGradient)
        return true;
    const bool isUserDefined = m_patternType == kUserDefined;
    std::vector<XoGiHatchLine> lines;
    // The scale is 1 for a user-defined pattern, because m_patternSpace already gives the distance
    // between its lines.
    if (!hatchLines(
            edgesOf(m_loops),
            isUserDefined ? xogiUserHatchPattern(m_patternSpace, m_isPatternDouble) : xogiHatchPattern(m_patternName),
            m_patternOrigin, m_patternAngle, isUserDefined ? 1 : m_patternScale, lines))
        return false;
    for (const XoGiHatchLine& line : lines)
        points.insert(points.end(), {line.start, line.end});
    return true;
}

ErrorStatus XoDbHatch::area(double& area) const {
    area = 0;
    // Holes run clockwise and so count as negative: a 4 by 4 square with a 1 by 1 hole gives 16 -
    // 1 = 15.
    for (const XoGeRing2d& ring : filledRings(m_loops))
        area += signedArea(ring);
    return ErrorStatus::Ok;
}

ErrorStatus XoDbHatch::subTransformBy(const XoGeMatrix3d& matrix) {
    const XoDbPlaneMove move(matrix, m_normal);
    if (!move.isValid())
        return ErrorStatus::InvalidInput;
    const bool hasArcs = std::any_of(m_loops.begin(), m_loops.end(), [](const Loop& loop) {
        return std::any_of(loop.vertices.begin(), loop.vertices.end(),
                           [](const LoopVertex& vertex) { return vertex.bulge != 0; });
    });
    // Uneven scaling turns arcs into ellipses, which bulges can't hold. This returns before
    // anything has changed, and transformedCopy uses the status to try again with chords.
    if (hasArcs && !move.isEven())
        return ErrorStatus::NeedsOtherClass;
    if (const auto status = assertWritable(); status != ErrorStatus::Ok)
        return status;
    const auto moved = [&](const XoGePoint2d& point) {
        return (move * XoGePoint3d(point.x, point.y, m_elevation)).convert2d();
    };
    // A mirrored arc turns the other way, so its bulge changes sign but keeps its size.
    for (Loop& loop : m_loops)
        for (LoopVertex& vertex : loop.vertices)
            vertex.point = moved(vertex.point), vertex.bulge = move.isMirrored() ? -vertex.bulge : vertex.bulge;
    m_patternOrigin = moved(m_patternOrigin);
    m_patternAngle = move.angle(m_patternAngle);
    m_patternScale *= move.scale();
    m_patternSpace *= move.scale();
    // The elevation has to change after the points and the pattern origin, because moved reads it
    // for each of them.
    m_elevation = (move * XoGePoint3d(0, 0, m_elevation)).z;
    m_normal = move.normal();
    return ErrorStatus::Ok;
}
ErrorStatus XoDbHatch::transformedCopy(const XoGeMatrix3d& matrix, XoDbEntity*& copy) const {
    const auto status = XoDbEntity::transformedCopy(matrix, copy);
    if (status != ErrorStatus::NeedsOtherClass)
        return status;
    // The second attempt works on a clone whose arcs are replaced by chords, so the arc check in
    // subTransformBy no longer stops it. This hatch keeps its arcs, and the clone is released on
    // return.
    std::unique_ptr<XoDbHatch> straight(static_cast<XoDbHatch*>(clone()));
    for (Loop& loop : straight->m_loops) {
        std::vector<LoopVertex> chords;
        for (const XoGePoint2d& point : chordsOf(edgesOf(loop)))
            chords.push_back({point});
        loop.vertices = std::move(chords);
    }
    return straight->XoDbEntity::transformedCopy(matrix, copy);
}
ErrorStatus XoDbHatch::plane(XoGePlane& plane, int& planarity) const {
    plane = XoGePlane(XoGePoint3d() + m_normal * m_elevation, m_normal);
    planarity = kPlanar;
    return ErrorStatus::Ok;
}
XoGeMatrix3d XoDbHatch::getEcs() const {
    return XoGeMatrix3d::planeToWorld(m_normal);
}
ErrorStatus XoDbHatch::gripPoints(XoArray<XoGePoint3d>& points) const {
    XoGeBox2d box;
    for (const XoGeRing2d& ring : edgesOf(m_loops))
        box.add(boxOf(ring));
    // Without loops there is no centre to put the grip on.
    if (box.isEmpty())
        return ErrorStatus::NoExtents;
    points.append(getEcs() * XoGePoint3d(box.centre().x, box.centre().y, m_elevation));
    return ErrorStatus::Ok;
}
ErrorStatus XoDbHatch::subMoveGripPoints(const XoArray<int>& indices, const XoGeVector3d& offset) {
    // The hatch has a single grip, so any index moves all of it.
    return indices.isEmpty() ? ErrorStatus::Ok : transformBy(XoGeMatrix3d::translation(offset));
}

bool XoDbHatch::subWorldDraw(XoGiWorldDraw* context) {
    XoGiGeometry& geometry = context->geometry();
    // The right-hand matrix applies first: points go from the hatch's plane to the world and are
    // then shifted along the normal. The elevation is in this matrix, so the points are passed
    // with z = 0.
    const XoGeMatrix3d toWorld = XoGeMatrix3d::translation(m_normal * m_elevation) * getEcs();
    const auto inWorld = [&](const XoGePoint2d& point) { return toWorld * XoGePoint3d(point.x, point.y, 0); };
    std::vector<XoGePoint2d> points;
    const bool isFilled = isSolidFill() || m_isGradient;
    if (!isFilled && patternLines(points)) {
        for (size_t i = 0; i + 1 < points.size(); i += 2)
            geometry.lineSegment(inWorld(points[i]), inWorld(points[i + 1]));
        return true;
    }
    // A solid fill, or a pattern too dense to draw.
    context->traits().fillType = isFilled ? XoGiFillType::Filled : XoGiFillType::Outline;
    drawAreas(geometry, toWorld);
    return true;
}

// Draws one shell, whose faces are the filled areas.
void XoDbHatch::drawAreas(XoGiGeometry& geometry, const XoGeMatrix3d& toWorld) const {
    std::vector<int> faces;
    std::vector<XoGePoint3d> points;
    for (const XoGeRing2d& ring : filledRings(m_loops)) {
        const std::vector<XoGePoint2d> chords = chordsOf(ring);
        const bool isHole = signedArea(ring) < 0;
        // Each face starts with its vertex count, negative for a hole in the face before it, and
        // then lists its point indices. A square with a triangular hole gives 4, 0, 1, 2, 3, -3,
        // 4, 5, 6. This relies on filledRings putting holes after their outer ring.
        faces.push_back(static_cast<int>(chords.size()) * (isHole ? -1 : 1));
        for (const XoGePoint2d& point : chords) {
            faces.push_back(static_cast<int>(points.size()));
            points.push_back(toWorld * XoGePoint3d(point.x, point.y, 0));
        }
    }
    if (!points.empty())
        geometry.shell(points.data(), static_cast<int>(points.size()), faces.data(), static_cast<int>(faces.size()));
}

ErrorStatus XoDbHatch::explode(XoArray<XoDbEntity*>& pieces) const {
    std::vector<XoGePoint2d> points;
    // The lines are computed here only to learn whether the pattern can be drawn. Otherwise the
    // hatch would show as areas, which aren't split into pieces.
    if (isSolidFill() || m_isGradient || !patternLines(points))
        return ErrorStatus::NotApplicable;
    return XoDbEntity::explode(pieces);
}

ErrorStatus XoDbHatch::fileOut(XoDbDwgFiler* filer) const {
    XoDbEntity::fileOut(filer);
    filer->writeVector3d(m_normal);
    filer->writeDouble(m_elevation);
    filer->writeString(m_patternName);
    filer->writePoint2d(m_patternOrigin);
    for (const double value : {m_patternAngle, m_patternScale, m_patternSpace})
        filer->writeDouble(value);
    filer->writeInt8(m_patternType);
    // Bit 0 is the double pattern, bit 1 the gradient and bit 2 the association, as fileIn unpacks
    // them. A double, associative pattern is filed as 1 | 4 = 5.
    filer->writeInt8(static_cast<int8_t>(m_isPatternDouble | m_isGradient << 1 | m_isAssociative << 2));
    filer->writeCount(m_loops.size());
    for (const Loop& loop : m_loops) {
        filer->writeCount(loop.vertices.size());
        for (const LoopVertex& vertex : loop.vertices) {
            filer->writePoint2d(vertex.point);
            filer->writeDouble(vertex.bulge);
        }
        filer->writeIds(XoDbReferenceKind::SoftPointer, loop.sources);
    }
    return filer->status();
}
ErrorStatus XoDbHatch::fileIn(XoDbDwgFiler* filer) {
    XoDbEntity::fileIn(filer);
    int8_t flags = 0;
    size_t count = 0;
    filer->readVector3d(m_normal);
    filer->readDouble(m_elevation);
    filer->readString(m_patternName);
    filer->readPoint2d(m_patternOrigin);
    for (double* value : {&m_patternAngle, &m_patternScale, &m_patternSpace})
        filer->readDouble(*value);
    filer->readInt8(m_patternType);
    filer->readInt8(flags);
    m_isPatternDouble = flags & 1, m_isGradient = flags & 2, m_isAssociative = flags & 4;
    filer->readCount(count);
    // The loops are sized before they are read, so count is free to be used again for the vertices
    // of each loop.
    m_loops.assign(count, {});
    for (Loop& loop : m_loops) {
        filer->readCount(count);
        loop.vertices.assign(count, {});
        for (LoopVertex& vertex : loop.vertices) {
            filer->readPoint2d(vertex.point);
            filer->readDouble(vertex.bulge);
        }
        filer->readIds(XoDbReferenceKind::SoftPointer, loop.sources);
    }
    // Filed loops don't pass through setLoops, so its minimum of two vertices is applied here.
    // This waits until the end because the filer has to read past the short loops too.
    std::erase_if(m_loops, [](const Loop& loop) { return loop.vertices.size() < 2; });
    return filer->status();
}
