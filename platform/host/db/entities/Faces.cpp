/*
 * Implements corner faces, filled four-point areas and faceted bodies. The types with corners hold
 * their points directly and share the two grip helpers. The faceted types hold a constant
 * polyhedron through a shared pointer, and an edit builds a new polyhedron and swaps the pointer.
 * Setters and transforms go through assign or assertWritable before a member changes, while fileIn
 * writes the members directly. fileOut and fileIn must handle the same values in the same order,
 * after the base class has filed its own.
 */
#include "host/db/entities/Faces.h"

#include "host/db/entities/PlaneMove.h"
#include "host/db/filing/PolyhedronFiling.h"
#include "host/gi/DrawContext.h"

using Volo::ErrorStatus;

XO_HOST_CLASS_BODY(XoDbFace, XoDbEntity, xorxMake<XoDbFace>, L"3DFACE")
XO_HOST_CLASS_BODY(XoDbSolid, XoDbEntity, xorxMake<XoDbSolid>, L"SOLID")
XO_HOST_CLASS_BODY(XoDbTrace, XoDbEntity, xorxMake<XoDbTrace>, L"TRACE")
XO_HOST_CLASS_BODY(XoDb3dSolid, XoDbEntity, xorxMake<XoDb3dSolid>, L"BODY")
XO_HOST_CLASS_BODY(XoDbSurface, XoDbEntity, xorxMake<XoDbSurface>, L"SURFACE")

namespace {

template <size_t Count>
void addGrips(const XoGePoint3d (&corners)[Count], XoArray<XoGePoint3d>& points) {
    points.insert(points.end(), corners, corners + Count);
}
// Grip indices are corner indices, because addGrips appends the corners in order. The loop runs
// over the corners and not over the indices, so an index without a corner is ignored and a
// repeated one moves its corner once: {1, 1, 7} moves only corner 1.
template <size_t Count>
void moveGrips(XoGePoint3d (&corners)[Count], const XoArray<int>& indices, const XoGeVector3d& offset) {
    for (size_t i = 0; i < Count; ++i)
        if (indices.contains(static_cast<int>(i)))
            corners[i] += offset;
}

}  // namespace

XoDbFace::XoDbFace(const XoGePoint3d& a, const XoGePoint3d& b, const XoGePoint3d& c, const XoGePoint3d& d)
    : m_corners{a, b, c, d} {}
ErrorStatus XoDbFace::setVertexAt(int index, const XoGePoint3d& point) {
    return index < 0 || index > 3 ? ErrorStatus::InvalidInput : assign(m_corners[index], point);
}
ErrorStatus XoDbFace::setEdgeVisible(int index, bool isVisible) {
    if (index < 0 || index > 3)
        return ErrorStatus::InvalidInput;
    // A set bit hides its edge. Hiding edge 2 when the mask is 0001 gives 0101, and showing edge 0
    // after that gives 0100. The range check above keeps the shift within the low four bits.
    return assign(m_hiddenEdges,
                  static_cast<uint8_t>(isVisible ? m_hiddenEdges & ~(1 << index) : m_hiddenEdges | 1 << index));
}
ErrorStatus XoDbFace::subTransformBy(const XoGeMatrix3d& matrix) {
    const auto status = assertWritable();
    if (status == ErrorStatus::Ok)
        for (XoGePoint3d& corner : m_corners)
            corner.transformBy(matrix);
    return status;
}
ErrorStatus XoDbFace::explode(XoArray<XoDbEntity*>&) const {
    return ErrorStatus::NotApplicable;
}
ErrorStatus XoDbFace::plane(XoGePlane& plane, int& planarity) const {
    XoGePlane found;
    // The fit alone isn't enough: each of the four corners must also lie on the plane within 1e-8.
    // If one doesn't, planarity is still set but the caller's plane stays as it was.
    const bool isFlat = XoGePlane::fit({m_corners, m_corners + 4}, found) &&
                        std::all_of(m_corners, m_corners + 4, [&](const XoGePoint3d& corner) {
                            return found.isOn(corner, {1e-8, 1e-8});
                        });
    planarity = isFlat ? kPlanar : kNonPlanar;
    if (isFlat)
        plane = found;
    return isFlat ? ErrorStatus::Ok : ErrorStatus::NotApplicable;
}
ErrorStatus XoDbFace::gripPoints(XoArray<XoGePoint3d>& points) const {
    addGrips(m_corners, points);
    return ErrorStatus::Ok;
}
ErrorStatus XoDbFace::subMoveGripPoints(const XoArray<int>& indices, const XoGeVector3d& offset) {
    const auto status = assertWritable();
    if (status == ErrorStatus::Ok)
        moveGrips(m_corners, indices, offset);
    return status;
}
bool XoDbFace::subWorldDraw(XoGiWorldDraw* context) {
    // With equal last corners the face is a triangle, and leaving out corner 3 avoids an edge
    // without length.
    const int count = m_corners[2].isEqualTo(m_corners[3]) ? 3 : 4;
    uint8_t flags[4];
    for (int i = 0; i < count; ++i)
        flags[i] = isEdgeVisible(i == count - 1 ? 3 : i);
    context->geometry().polygon(m_corners, flags, count);
    return true;
}
ErrorStatus XoDbFace::fileOut(XoDbDwgFiler* filer) const {
    XoDbEntity::fileOut(filer);
    for (const XoGePoint3d& corner : m_corners)
        filer->writePoint3d(corner);
    return filer->writeInt8(static_cast<int8_t>(m_hiddenEdges));
}
ErrorStatus XoDbFace::fileIn(XoDbDwgFiler* filer) {
    XoDbEntity::fileIn(filer);
    int8_t hidden = 0;
    for (XoGePoint3d& corner : m_corners)
        filer->readPoint3d(corner);
    filer->readInt8(hidden);
    // The mask keeps the value within 0 to 15, also when the filed byte is negative.
    m_hiddenEdges = static_cast<uint8_t>(hidden & 15);
    return filer->status();
}

XoDbFilledArea::XoDbFilledArea(const XoGePoint3d& a, const XoGePoint3d& b, const XoGePoint3d& c, const XoGePoint3d& d)
    : m_corners{a, b, c, d} {}
ErrorStatus XoDbFilledArea::setPointAt(int index, const XoGePoint3d& point) {
    return index < 0 || index > 3 ? ErrorStatus::InvalidInput : assign(m_corners[index], point);
}
ErrorStatus XoDbFilledArea::setNormal(const XoGeVector3d& normal) {
    return normal.isZeroLength() ? ErrorStatus::InvalidInput : assign(m_normal, normal.normal());
}
ErrorStatus XoDbFilledArea::setThickness(double thickness) {
    return assign(m_thickness, thickness);
}
ErrorStatus XoDbFilledArea::subTransformBy(const XoGeMatrix3d& matrix) {
    // The move is worked out from the old normal, so it has to come before the normal is replaced.
    const XoDbPlaneMove move(matrix, m_normal);
    if (!move.isValid())
        return ErrorStatus::InvalidInput;
    // This assignment is also the write check: the corners and the thickness change only if it
    // succeeds, so a refusal leaves the entity whole.
    const auto status = assign(m_normal, move.normal());
    if (status == ErrorStatus::Ok) {
        for (XoGePoint3d& corner : m_corners)
            corner.transformBy(matrix);
        m_thickness *= move.heightScale();
    }
    return status;
}
ErrorStatus XoDbFilledArea::explode(XoArray<XoDbEntity*>&) const {
    return ErrorStatus::NotApplicable;
}
ErrorStatus XoDbFilledArea::plane(XoGePlane& plane, int& planarity) const {
    // Corner 0 and the normal define the plane; the other corners aren't consulted.
    plane = XoGePlane(m_corners[0], m_normal);
    planarity = kPlanar;
    return ErrorStatus::Ok;
}
XoGeMatrix3d XoDbFilledArea::getEcs() const {
    return XoGeMatrix3d::planeToWorld(m_normal);
}
ErrorStatus XoDbFilledArea::gripPoints(XoArray<XoGePoint3d>& points) const {
    addGrips(m_corners, points);
    return ErrorStatus::Ok;
}
ErrorStatus XoDbFilledArea::subMoveGripPoints(const XoArray<int>& indices, const XoGeVector3d& offset) {
    const auto status = assertWritable();
    if (status == ErrorStatus::Ok)
        moveGrips(m_corners, indices, offset);
    return status;
}
bool XoDbFilledArea::subWorldDraw(XoGiWorldDraw* context) {
    // The last two corners change places because the stored order zigzags. Corners (0,0), (1,0),
    // (0,1), (1,1) give the square (0,0), (1,0), (1,1), (0,1); in stored order the sides would
    // cross. For a triangle the first three points are enough, as corners 2 and 3 are equal.
    const XoGePoint3d outline[] = {m_corners[0], m_corners[1], m_corners[3], m_corners[2]};
    context->traits().fillType = XoGiFillType::Filled;
    context->traits().thickness = m_thickness;
    context->geometry().polygon(outline, nullptr, m_corners[2].isEqualTo(m_corners[3]) ? 3 : 4);
    return true;
}
ErrorStatus XoDbFilledArea::fileOut(XoDbDwgFiler* filer) const {
    XoDbEntity::fileOut(filer);
    for (const XoGePoint3d& corner : m_corners)
        filer->writePoint3d(corner);
    filer->writeVector3d(m_normal);
    return filer->writeDouble(m_thickness);
}
ErrorStatus XoDbFilledArea::fileIn(XoDbDwgFiler* filer) {
    XoDbEntity::fileIn(filer);
    for (XoGePoint3d& corner : m_corners)
        filer->readPoint3d(corner);
    filer->readVector3d(m_normal);
    filer->readDouble(m_thickness);
    return filer->status();
}

XoDbFacetEntity::XoDbFacetEntity() {
    // New entities share this one empty polyhedron, so m_body is never null and the other methods
    // use it without a check.
    static const auto kNone = std::make_shared<const XoGePolyhedron>();
    m_body = kNone;
}
ErrorStatus XoDbFacetEntity::setBody(const XoGePolyhedron& body) {
    return body.isSound() ? assign(m_body, std::make_shared<const XoGePolyhedron>(body)) : ErrorStatus::InvalidInput;
}
ErrorStatus XoDbFacetEntity::subTransformBy(const XoGeMatrix3d& matrix) {
    if (matrix.isSingular())
        return ErrorStatus::InvalidInput;
    // Other entities may share the current facets, so the matrix is applied to a private copy.
    auto moved = std::make_shared<XoGePolyhedron>(*m_body);
    moved->transformBy(matrix);
    return assign(m_body, moved);
}
ErrorStatus XoDbFacetEntity::explode(XoArray<XoDbEntity*>& pieces) const {
    // A body with a single face would only yield itself.
    if (m_body->faces.size() < 2)
        return ErrorStatus::NotApplicable;
    for (const XoGePolyhedron::Face& face : m_body->faces) {
        XoGePolyhedron alone;
        for (const XoGePolyhedron::Loop& loop : face.loops) {
            // The first loop creates the only face of the piece and later loops join it. Vertices
            // are copied in loop order and numbered from 0, so loops 7, 3, 9 and 4, 5, 6 become 0,
            // 1, 2 and 3, 4, 5. A vertex used by two loops is copied twice.
            XoGePolyhedron::Loop& renumbered = alone.faces.empty() ? alone.faces.emplace_back().loops.emplace_back()
                                                                   : alone.faces[0].loops.emplace_back();
            for (const int32_t vertex : loop) {
                renumbered.push_back(static_cast<int32_t>(alone.vertices.size()));
                alone.vertices.push_back(m_body->vertices[vertex]);
            }
        }
        alone.faces[0].flags = face.flags;
        auto* surface = new XoDbSurface;
        surface->takeProperties(this);
        surface->setBody(alone);
        pieces.append(surface);
    }
    return ErrorStatus::Ok;
}
ErrorStatus XoDbFacetEntity::gripPoints(XoArray<XoGePoint3d>& points) const {
    if (isNull())
        return ErrorStatus::NoExtents;
    points.append(m_body->extents().centre());
    return ErrorStatus::Ok;
}
ErrorStatus XoDbFacetEntity::subMoveGripPoints(const XoArray<int>& indices, const XoGeVector3d& offset) {
    // There is only one grip, so any index at all moves the whole body.
    return indices.isEmpty() ? ErrorStatus::Ok : transformBy(XoGeMatrix3d::translation(offset));
}
bool XoDbFacetEntity::subWorldDraw(XoGiWorldDraw* context) {
    if (!isNull())
        context->geometry().solid(*m_body);
    return true;
}

ErrorStatus XoDbFacetEntity::fileOut(XoDbDwgFiler* filer) const {
    XoDbEntity::fileOut(filer);
    return xodbWritePolyhedron(*filer, *m_body);
}
ErrorStatus XoDbFacetEntity::fileIn(XoDbDwgFiler* filer) {
    XoDbEntity::fileIn(filer);
    // Reading fills a new polyhedron, because the current one may be shared. It is stored whatever
    // the status, which keeps m_body from being null.
    auto body = std::make_shared<XoGePolyhedron>();
    const ErrorStatus status = xodbReadPolyhedron(*filer, *body);
    m_body = std::move(body);
    return status;
}
