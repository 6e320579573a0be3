/*
 * Keeps polylines as chains of separate vertex objects and derives their geometry from these on
 * demand. Edits visit the vertices opened for write, while most queries collect them through
 * readVertices. The flat class stores plane coordinates, which only its normal and elevation place
 * in the world, and it leaves curves, drawing, splitting, offsets and areas to a temporary
 * XoDbPolyline. The spatial class stores world points and joins them with line segments. Reading
 * must follow the order of writing, with the base class first.
 */
#include "host/db/entities/VertexPolylines.h"

#include "host/db/entities/Chains.h"
#include "host/db/entities/PlaneMove.h"
#include "host/gi/DrawContext.h"

using Volo::ErrorStatus;

XO_HOST_CLASS_BODY(XoDbPolylineVertex, XoDbEntity, xorxMake<XoDbPolylineVertex>, L"VERTEX")
XO_HOST_CLASS_BODY(XoDb2dPolyline, XoDbCurve, xorxMake<XoDb2dPolyline>, L"POLYLINE")
XO_HOST_CLASS_BODY(XoDb3dPolyline, XoDbCurve, xorxMake<XoDb3dPolyline>, L"SPACEPOLYLINE")

ErrorStatus XoDbPolylineVertex::setPosition(const XoGePoint3d& position) {
    return assign(m_position, position);
}
ErrorStatus XoDbPolylineVertex::setBulge(double bulge) {
    return assign(m_bulge, bulge);
}
ErrorStatus XoDbPolylineVertex::setWidths(double start, double end) {
    // The end width is written only after assign has accepted the start width, so a refused call
    // leaves it alone.
    const auto status = assign(m_startWidth, start);
    if (status == ErrorStatus::Ok)
        m_endWidth = end;
    return status;
}
ErrorStatus XoDbPolylineVertex::fileOut(XoDbDwgFiler* filer) const {
    XoDbEntity::fileOut(filer);
    filer->writePoint3d(m_position);
    filer->writeDouble(m_bulge);
    filer->writeDouble(m_startWidth);
    return filer->writeDouble(m_endWidth);
}
ErrorStatus XoDbPolylineVertex::fileIn(XoDbDwgFiler* filer) {
    // The reads must keep the order of fileOut. The result is the filer's status after the last of
    // them.
    XoDbEntity::fileIn(filer);
    filer->readPoint3d(m_position);
    filer->readDouble(m_bulge);
    filer->readDouble(m_startWidth);
    filer->readDouble(m_endWidth);
    return filer->status();
}

ErrorStatus XoDbVertexPolyline::appendVertex(XoDbPolylineVertex* vertex, XoDbObjectId* id) {
    return m_vertices.append(*this, vertex, id);
}
void XoDbVertexPolyline::forEachVertex(XoDb::OpenMode mode,
                                       const std::function<void(XoDbPolylineVertex&)>& call) const {
    // Entities of another class are passed over, so callers that count the calls, such as reverse,
    // count vertices only.
    m_vertices.forEach(mode, [&](XoDbEntity& entity) {
        if (auto* vertex = xoCast<XoDbPolylineVertex>(&entity))
            call(*vertex);
    });
}
void XoDbVertexPolyline::forEachSubentity(const std::function<void(XoDbEntity&)>& call) {
    m_vertices.forEach(XoDb::OpenMode::ForWrite, call);
}
ErrorStatus XoDbVertexPolyline::setClosed(bool isClosed) {
    return assign(m_isClosed, isClosed);
}
// The pointers are borrowed from m_vertices, so the list must not be kept while the chain changes.
std::vector<XoDbPolylineVertex*> XoDbVertexPolyline::readVertices() const {
    std::vector<XoDbPolylineVertex*> vertices;
    forEachVertex(XoDb::OpenMode::ForRead, [&](XoDbPolylineVertex& vertex) { vertices.push_back(&vertex); });
    return vertices;
}

// The vertex objects keep their places in the chain and only their values are exchanged.
ErrorStatus XoDbVertexPolyline::reverse() {
    struct Values {
        XoGePoint3d position;
        double bulge, startWidth, endWidth;
    };
    if (const auto status = assertWritable(); status != ErrorStatus::Ok)
        return status;
    // All values are copied before the first write, since the loop below would otherwise read
    // vertices that it has already overwritten.
    std::vector<Values> values;
    for (const XoDbPolylineVertex* vertex : readVertices())
        values.push_back({vertex->position(), vertex->bulge(), vertex->startWidth(), vertex->endWidth()});
    const int count = static_cast<int>(values.size());
    int i = 0;
    forEachVertex(XoDb::OpenMode::ForWrite, [&](XoDbPolylineVertex& vertex) {
        // Positions and segment data need separate indices, because a bulge and its widths
        // describe the stretch between two vertices. Walked backwards, an arc bends to the other
        // side and its ends swap: bulge 0.5 with widths 1 to 3 becomes bulge -0.5 with widths 3 to
        // 1.
        const auto [source, segment] = xodbReversedIndices(i++, count, m_isClosed);
        vertex.setPosition(values[source].position);
        vertex.setBulge(-values[segment].bulge);
        vertex.setWidths(values[segment].endWidth, values[segment].startWidth);
    });
    return ErrorStatus::Ok;
}
ErrorStatus XoDbVertexPolyline::explode(XoArray<XoDbEntity*>& pieces) const {
    // The cast gives null for a 3D polyline, which has neither a normal nor a thickness, so the Z
    // axis and 0 are passed.
    const auto* flat = xoCast<XoDb2dPolyline>(this);
    return xodbExplodeChain(*this, flat ? flat->normal() : XoGeVector3d::kZAxis, flat ? flat->thickness() : 0, pieces);
}
// Gives one world point per vertex in chain order. subMoveGripPoints relies on the same numbering.
ErrorStatus XoDbVertexPolyline::gripPoints(XoArray<XoGePoint3d>& points) const {
    const XoGeMatrix3d toWorld = verticesToWorld();
    for (const XoDbPolylineVertex* vertex : readVertices())
        points.append(toWorld * vertex->position());
    return ErrorStatus::Ok;
}
ErrorStatus XoDbVertexPolyline::subMoveGripPoints(const XoArray<int>& indices, const XoGeVector3d& offset) {
    if (const auto status = assertWritable(); status != ErrorStatus::Ok)
        return status;
    // The offset is in world coordinates, but a flat polyline stores plane coordinates, so it is
    // converted back before it is added.
    const XoGeVector3d moved = verticesToWorld().inverse() * offset;
    int i = 0;
    forEachVertex(XoDb::OpenMode::ForWrite, [&](XoDbPolylineVertex& vertex) {
        if (indices.contains(i++))
            vertex.setPosition(vertex.position() + moved);
    });
    return ErrorStatus::Ok;
}

XoRxObject* XoDbVertexPolyline::clone() const {
    auto* copy = static_cast<XoDbVertexPolyline*>(XoDbCurve::clone());
    if (copy)
        copy->m_vertices.cloneFrom(m_vertices);
    return copy;
}
ErrorStatus XoDbVertexPolyline::copyFrom(const XoRxObject* other) {
    if (const auto status = assertWritable(); status != ErrorStatus::Ok)
        return status;
    // The own vertices are set aside while the base class copies, then put back whatever the
    // outcome. A failed copy thus keeps the old chain, and a successful one lets replaceFrom work
    // on it.
    XoDbOwnedEntities own = std::exchange(m_vertices, {});
    const auto status = XoDbCurve::copyFrom(other);
    m_vertices = std::move(own);
    if (status == ErrorStatus::Ok)
        m_vertices.replaceFrom(*this, static_cast<const XoDbVertexPolyline*>(other)->m_vertices);
    return status;
}

XoDbCurve::GeParam XoDbVertexPolyline::toGe(const XoGeCurve3d& curve, double parameter) const {
    double rate;
    // The helper fills rate as a second result, so it must run before the pair is built.
    const double value = xodbVertexToGe(curve, parameter, rate);
    return {value, rate};
}
double XoDbVertexPolyline::fromGe(const XoGeCurve3d& curve, double geParameter) const {
    return xodbVertexFromGe(curve, geParameter);
}
bool XoDbVertexPolyline::subWorldDraw(XoGiWorldDraw* context) {
    xodbDrawChain(*this, *context);
    return true;
}
ErrorStatus XoDbVertexPolyline::fileOut(XoDbDwgFiler* filer) const {
    XoDbCurve::fileOut(filer);
    m_vertices.fileOut(filer);
    return filer->writeBool(m_isClosed);
}
ErrorStatus XoDbVertexPolyline::fileIn(XoDbDwgFiler* filer) {
    // XoDb2dPolyline reads its own fields right after these, so a field added here must be added
    // to fileOut at the same place.
    XoDbCurve::fileIn(filer);
    m_vertices.fileIn(filer);
    return filer->readBool(m_isClosed);
}

ErrorStatus XoDb2dPolyline::setNormal(const XoGeVector3d& normal) {
    // The stored normal has length 1, because other methods multiply it by the elevation to get a
    // distance. (0, 0, 5) is kept as (0, 0, 1).
    return normal.isZeroLength() ? ErrorStatus::InvalidInput : assign(m_normal, normal.normal());
}
ErrorStatus XoDb2dPolyline::setElevation(double elevation) {
    return assign(m_elevation, elevation);
}
ErrorStatus XoDb2dPolyline::setThickness(double thickness) {
    return assign(m_thickness, thickness);
}
XoGeMatrix3d XoDb2dPolyline::getEcs() const {
    return XoGeMatrix3d::planeToWorld(m_normal);
}
XoGeMatrix3d XoDb2dPolyline::verticesToWorld() const {
    // The right factor acts first: points are turned into the plane's direction, then shifted
    // along the normal. With normal (0, 0, 1) and elevation 3, the plane's origin lands at (0, 0,
    // 3).
    return XoGeMatrix3d::translation(m_normal * m_elevation) * getEcs();
}

// Each call builds a new copy, so later edits of the vertices don't reach it. The z of the
// vertices is dropped and the elevation takes its place.
std::unique_ptr<XoDbPolyline> XoDb2dPolyline::toPolyline() const {
    std::vector<XoDbPolyline::Vertex> vertices;
    for (const XoDbPolylineVertex* vertex : readVertices())
        vertices.push_back({vertex->position().convert2d(), vertex->bulge(), vertex->startWidth(), vertex->endWidth()});
    auto polyline = std::make_unique<XoDbPolyline>();
    polyline->takeProperties(this);
    polyline->setVertices(std::move(vertices));
    polyline->setNormal(m_normal);
    polyline->setElevation(m_elevation);
    polyline->setThickness(m_thickness);
    polyline->setClosed(isClosed());
    return polyline;
}
std::unique_ptr<XoGeCurve3d> XoDb2dPolyline::geCurve() const {
    return toPolyline()->geCurve();
}
bool XoDb2dPolyline::subWorldDraw(XoGiWorldDraw* context) {
    return toPolyline()->worldDraw(context);
}
ErrorStatus XoDb2dPolyline::split(const std::vector<double>& parameters, XoArray<XoDbEntity*>& pieces) const {
    return toPolyline()->split(parameters, pieces);
}
ErrorStatus XoDb2dPolyline::offset(double distance, XoArray<XoDbEntity*>& curves) const {
    return toPolyline()->offset(distance, curves);
}
ErrorStatus XoDb2dPolyline::area(double& area) const {
    return toPolyline()->area(area);
}
ErrorStatus XoDb2dPolyline::subTransformBy(const XoGeMatrix3d& matrix) {
    const XoDbPlaneMove move(matrix, m_normal);
    if (!move.isValid())
        return ErrorStatus::InvalidInput;
    // Uneven scaling would turn circular arcs into elliptical ones, which a bulge can't express.
    // Without arcs the vertices can simply be moved. The copy is built only for an uneven move.
    if (!move.isEven() && toPolyline()->hasBulges())
        return ErrorStatus::NeedsOtherClass;
    if (const auto status = assertWritable(); status != ErrorStatus::Ok)
        return status;
    forEachVertex(XoDb::OpenMode::ForWrite, [&](XoDbPolylineVertex& vertex) {
        // The stored z doesn't count, so the elevation is put in before the move. The loop needs
        // the old elevation, which is why the field is updated only afterwards.
        const XoGePoint3d at = vertex.position(), moved = move * XoGePoint3d(at.x, at.y, m_elevation);
        vertex.setPosition({moved.x, moved.y, 0});
        vertex.setWidths(vertex.startWidth() * move.scale(), vertex.endWidth() * move.scale());
        if (move.isMirrored())
            vertex.setBulge(-vertex.bulge());
    });
    // One point is enough, as the whole plane shares its height. A lift by 3 along the normal
    // turns an elevation of 2 into 5.
    m_elevation = (move * XoGePoint3d(0, 0, m_elevation)).z;
    m_thickness *= move.heightScale();
    m_normal = move.normal();
    return ErrorStatus::Ok;
}
ErrorStatus XoDb2dPolyline::transformedCopy(const XoGeMatrix3d& matrix, XoDbEntity*& copy) const {
    // When arcs rule out this class, the lightweight copy is transformed instead, so the result
    // may be of another class than this object.
    const auto status = XoDbEntity::transformedCopy(matrix, copy);
    return status == ErrorStatus::NeedsOtherClass ? toPolyline()->transformedCopy(matrix, copy) : status;
}
ErrorStatus XoDb2dPolyline::plane(XoGePlane& plane, int& planarity) const {
    plane = XoGePlane(XoGePoint3d() + m_normal * m_elevation, m_normal);
    planarity = kPlanar;
    return ErrorStatus::Ok;
}
ErrorStatus XoDb2dPolyline::fileOut(XoDbDwgFiler* filer) const {
    XoDbVertexPolyline::fileOut(filer);
    filer->writeVector3d(m_normal);
    filer->writeDouble(m_elevation);
    return filer->writeDouble(m_thickness);
}
ErrorStatus XoDb2dPolyline::fileIn(XoDbDwgFiler* filer) {
    XoDbVertexPolyline::fileIn(filer);
    filer->readVector3d(m_normal);
    filer->readDouble(m_elevation);
    filer->readDouble(m_thickness);
    return filer->status();
}

XoDb3dPolyline::XoDb3dPolyline(const std::vector<XoGePoint3d>& points, bool isClosed) {
    for (const XoGePoint3d& point : points)
        appendVertex(new XoDbPolylineVertex(point));
    m_isClosed = isClosed;
}
std::unique_ptr<XoGeCurve3d> XoDb3dPolyline::geCurve() const {
    const std::vector<XoDbPolylineVertex*> vertices = readVertices();
    // A single point has no segment, so there is no curve.
    if (vertices.size() < 2)
        return nullptr;
    std::vector<std::unique_ptr<XoGeCurve3d>> curves;
    for (size_t i = 1; i < vertices.size(); ++i)
        curves.push_back(std::make_unique<XoGeLineSeg3d>(vertices[i - 1]->position(), vertices[i]->position()));
    // The closing segment is not stored as a vertex. Four vertices give three segments when open
    // and four when closed.
    if (m_isClosed)
        curves.push_back(std::make_unique<XoGeLineSeg3d>(vertices.back()->position(), vertices.front()->position()));
    return std::make_unique<XoGeCompositeCurve3d>(std::move(curves));
}
ErrorStatus XoDb3dPolyline::subTransformBy(const XoGeMatrix3d& matrix) {
    const auto status = assertWritable();
    if (status == ErrorStatus::Ok)
        forEachVertex(XoDb::OpenMode::ForWrite,
                      [&](XoDbPolylineVertex& vertex) { vertex.setPosition(matrix * vertex.position()); });
    return status;
}
XoDbEntity* XoDb3dPolyline::piece(double from, double to) const {
    const auto chain = geCurve();
    const double count = static_cast<const XoGeCompositeCurve3d&>(*chain).curveCount();
    // An end at or before the start means that the piece runs through the closing point. With four
    // segments, 3.5 to 1.5 becomes 3.5 to 5.5.
    to = to <= from ? to + count : to;
    const auto at = [&](double parameter) {
        double rate;
        // Parameters past the end are brought back into the chain: 5.5 of 4 is evaluated at 1.5.
        return chain->evalPoint(xodbVertexToGe(*chain, parameter > count ? parameter - count : parameter, rate));
    };
    std::vector<XoGePoint3d> points{at(from)};
    // Adds the vertices strictly between the ends, here 4 and 5 for 3.5 to 5.5. The tolerance
    // keeps an end that almost meets a vertex from producing the same point twice.
    for (double vertex = std::floor(from + 1e-9) + 1; vertex < to - 1e-9; ++vertex)
        points.push_back(at(vertex));
    points.push_back(at(to));
    auto* polyline = new XoDb3dPolyline(points, false);
    polyline->takeProperties(this);
    return polyline;
}
