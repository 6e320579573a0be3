/*
 * Keeps a leader as a chain of vertices that lie in one plane and derives its curve, drawing and
 * stored record from them. Points given to setPlane, appendVertex and setVertexAt are projected
 * onto m_plane first, so geCurve, the grips and the arrow head can use m_vertices as they are.
 * Changes go through assign, or check assertWritable or isWritable before they touch a member
 * directly. fileIn has to read the fields in exactly the order in which fileOut writes them.
 */
#include "host/db/entities/Leader.h"

#include "host/db/ObjectAccess.h"
#include "host/db/entities/Chains.h"
#include "host/db/entities/Splines.h"
#include "host/db/tables/Styles.h"
#include "host/gi/DrawContext.h"

using Volo::ErrorStatus;

XO_HOST_CLASS_BODY(XoDbLeader, XoDbCurve, xorxMake<XoDbLeader>, L"LEADER")

ErrorStatus XoDbLeader::setPlane(const XoGePlane& plane) {
    // The vertices follow only after the plane was accepted, so a refused write doesn't leave them
    // in a plane that the leader doesn't have.
    const auto status = assign(m_plane, plane);
    if (status == ErrorStatus::Ok)
        for (XoGePoint3d& vertex : m_vertices)
            vertex = plane.closestPoint(vertex);
    return status;
}
XoGePoint3d XoDbLeader::vertexAt(int index) const {
    return index >= 0 && index < vertexCount() ? m_vertices[index] : XoGePoint3d();
}
ErrorStatus XoDbLeader::appendVertex(const XoGePoint3d& point) {
    // Projects before the comparison, because points that differ only along the normal fall on the
    // same place. In the plane z = 0, (1, 2, 5) is refused directly after (1, 2, 0). Only the last
    // vertex counts, so the chain may return to an earlier one.
    const XoGePoint3d inPlane = m_plane.closestPoint(point);
    if (!m_vertices.empty() && m_vertices.back().isEqualTo(inPlane))
        return ErrorStatus::InvalidInput;
    const auto status = assertWritable();
    if (status == ErrorStatus::Ok)
        m_vertices.push_back(inPlane);
    return status;
}
ErrorStatus XoDbLeader::setVertexAt(int index, const XoGePoint3d& point) {
    return index >= 0 && index < vertexCount() ? assign(m_vertices[index], m_plane.closestPoint(point))
                                               : ErrorStatus::InvalidInput;
}
ErrorStatus XoDbLeader::setToSplineLeader() {
    return assign(m_isSplined, true);
}
ErrorStatus XoDbLeader::attachAnnotation(XoDbObjectId annotation) {
    // Detaching goes through releaseAnnotation, not through an invalid id.
    if (!annotation.isValid())
        return ErrorStatus::InvalidInput;
    return assign(m_annotation, annotation);
}
ErrorStatus XoDbLeader::setDimensionStyle(XoDbObjectId style) {
    return assign(m_style, style);
}
ErrorStatus XoDbLeader::setDimscale(double scale) {
    // The comparison is also false for NaN, which is refused like a negative scale.
    return scale >= 0 ? assign(m_scale, scale) : ErrorStatus::InvalidInput;
}
ErrorStatus XoDbLeader::setArrowHead(bool on) {
    return assign(m_hasArrowHead, on);
}
void XoDbLeader::setDatabaseDefaults(XoDbDatabase* database) {
    XoDbCurve::setDatabaseDefaults(database);
    database = database ? database : xodbWorkingDatabase();
    // Writes the member directly, hence the isWritable check that assign would otherwise make
    // unnecessary.
    if (database && m_style.isNull() && isWritable())
        m_style = database->header().id(XoDbSetting::CurrentDimensionStyle);
}

std::unique_ptr<XoGeCurve3d> XoDbLeader::geCurve() const {
    // Callers have to expect null for a leader that has no segment yet.
    if (vertexCount() < 2)
        return nullptr;
    // Two vertices can only give a straight line, so a splined leader bends from the third vertex
    // on and is a plain segment before that.
    if (m_isSplined && vertexCount() > 2)
        return XoDbSpline(m_vertices).geCurve();
    std::vector<std::unique_ptr<XoGeCurve3d>> segments;
    for (size_t i = 1; i < m_vertices.size(); ++i)
        segments.push_back(std::make_unique<XoGeLineSeg3d>(m_vertices[i - 1], m_vertices[i]));
    return std::make_unique<XoGeCompositeCurve3d>(std::move(segments));
}
ErrorStatus XoDbLeader::subTransformBy(const XoGeMatrix3d& matrix) {
    // Works on a copy, so a matrix that the plane rejects leaves the leader unchanged.
    XoGePlane plane = m_plane;
    if (!plane.transformBy(matrix))
        return ErrorStatus::InvalidInput;
    const auto status = assign(m_plane, plane);
    // The same matrix moves plane and vertices, so they stay together without a new projection.
    if (status == ErrorStatus::Ok)
        for (XoGePoint3d& vertex : m_vertices)
            vertex.transformBy(matrix);
    return status;
}
ErrorStatus XoDbLeader::plane(XoGePlane& plane, int& planarity) const {
    plane = m_plane;
    planarity = kPlanar;
    return ErrorStatus::Ok;
}
XoGeMatrix3d XoDbLeader::getEcs() const {
    return XoGeMatrix3d::planeToWorld(m_plane.normal());
}
ErrorStatus XoDbLeader::gripPoints(XoArray<XoGePoint3d>& points) const {
    // Grip i is vertex i. subMoveGripPoints uses the indices in this sense.
    points.insert(points.end(), m_vertices.begin(), m_vertices.end());
    return ErrorStatus::Ok;
}
ErrorStatus XoDbLeader::subMoveGripPoints(const XoArray<int>& indices, const XoGeVector3d& offset) {
    const auto status = assertWritable();
    if (status != ErrorStatus::Ok)
        return status;
    // The set drops repeated indices. Otherwise {0, 0, 2} would move vertex 0 twice, and would
    // count as all the vertices of a leader that has three.
    const std::set<int> moved(indices.begin(), indices.end());
    if (static_cast<int>(moved.size()) >= vertexCount())  // moves the whole leader, also out of its plane
        return transformBy(XoGeMatrix3d::translation(offset));
    // setVertexAt projects each moved vertex, so the part of the offset along the normal has no
    // effect here. It refuses an index out of range, which is then skipped.
    for (const int index : moved)
        setVertexAt(index, vertexAt(index) + offset);
    return status;
}

double XoDbLeader::arrowSize() const {
    const auto* style = XoDbObjectAccess::peek<XoDbDimensionStyleTableRecord>(m_style);
    const XoDbDimensionData data = style ? style->data() : XoDbDimensionData();
    // The scale of the leader wins, then that of the style, then 1. An arrow size of 0.2 with
    // m_scale 0 and a style scale of 2 gives 0.4. The annotation factor isn't included;
    // subWorldDraw multiplies by it.
    return data.arrowSize * (m_scale > 0 ? m_scale : data.scale > 0 ? data.scale : 1);
}

// The arrow head is a filled triangle. It is omitted if the first segment is too short.
bool XoDbLeader::subWorldDraw(XoGiWorldDraw* context) {
    if (vertexCount() < 2)
        return true;
    xodbDrawChain(*this, *context);
    const XoGeVector3d along = m_vertices[1] - m_vertices[0];
    const double size = arrowSize() * m_scales.sizeFactor(*this);
    if (m_hasArrowHead && along.length() >= 2 * size) {
        // The head is as long as its size and a third as wide, a sixth to each side of the line: 3
        // long and 1 wide for size 3. The first segment must then be at least 6 long.
        const XoGeVector3d back = along.normal() * size, side = m_plane.normal().crossProduct(back) / 6;
        const XoGePoint3d corners[] = {m_vertices[0], m_vertices[0] + back + side, m_vertices[0] + back - side};
        // Set after the chain is drawn, so that the fill applies to the arrow head only.
        context->traits().fillType = XoGiFillType::Filled;
        context->geometry().polygon(corners, nullptr, 3);
    }
    return true;
}
ErrorStatus XoDbLeader::fileOut(XoDbDwgFiler* filer) const {
    XoDbCurve::fileOut(filer);
    m_scales.fileOut(*filer);
    filer->writePoint3d(m_plane.origin());
    filer->writeVector3d(m_plane.xAxis());
    filer->writeVector3d(m_plane.yAxis());
    filer->writeHardPointerId(m_style);
    filer->writeSoftPointerId(m_annotation);
    filer->writeDouble(m_scale);
    // Bit 0 is the spline flag and bit 1 the arrow head, so a splined leader with an arrow head
    // stores 3.
    filer->writeInt8(static_cast<int8_t>(m_isSplined | m_hasArrowHead << 1));
    filer->writeCount(m_vertices.size());
    for (const XoGePoint3d& vertex : m_vertices)
        filer->writePoint3d(vertex);
    return filer->status();
}
ErrorStatus XoDbLeader::fileIn(XoDbDwgFiler* filer) {
    XoDbCurve::fileIn(filer);
    m_scales.fileIn(*filer);
    XoGePoint3d origin;
    XoGeVector3d x(1, 0, 0), y(0, 1, 0);
    int8_t flags = 0;
    size_t count = 0;
    filer->readPoint3d(origin);
    filer->readVector3d(x);
    filer->readVector3d(y);
    m_plane = XoGePlane(origin, x, y);
    filer->readHardPointerId(m_style);
    filer->readSoftPointerId(m_annotation);
    filer->readDouble(m_scale);
    filer->readInt8(flags);
    m_isSplined = flags & 1, m_hasArrowHead = flags & 2;
    filer->readCount(count);
    // Replaces vertices that the object had before, and makes room for the ones that follow the
    // count.
    m_vertices.assign(count, {});
    for (XoGePoint3d& vertex : m_vertices)
        filer->readPoint3d(vertex);
    return filer->status();
}
