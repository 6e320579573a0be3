/*
 * Stores, draws, transforms and files entities that consist of a ready-made picture of outlines
 * and texts. The derived classes add their runtime class, and the table also a cell selection; the
 * base class does the rest. setPicture or fileIn fills the two lists, and the other methods work
 * on them in place. Grips are numbered through all outlines in list order, so gripPoints and
 * subMoveGripPoints must walk the points in the same way.
 */
#include "host/db/entities/Outlines.h"

#include "host/gi/StrokeFont.h"

using Volo::ErrorStatus;

XO_HOST_CLASS_BODY(XoDbPolygonMesh, XoDbEntity, xorxMake<XoDbPolygonMesh>, L"POLYGONMESH")
XO_HOST_CLASS_BODY(XoDbPolyFaceMesh, XoDbEntity, xorxMake<XoDbPolyFaceMesh>, L"POLYFACEMESH")
XO_HOST_CLASS_BODY(XoDbMline, XoDbEntity, xorxMake<XoDbMline>, L"MLINE")
XO_HOST_CLASS_BODY(XoDbMLeader, XoDbEntity, xorxMake<XoDbMLeader>, L"MLEADER")
XO_HOST_CLASS_BODY(XoDbFcf, XoDbEntity, xorxMake<XoDbFcf>, L"TOLERANCE")
XO_CLASS_BODY_NAMED(XoDbTableEntity, L"XoDbTable", L"XoDbEntity", xorxMake<XoDbTableEntity>, 0, L"TABLE", nullptr)
const XoRxHostClass tableClass(L"XoDbTable", L"XoDbEntity", &XoDbTableEntity::rxInit);

ErrorStatus XoDbOutlineEntity::setPicture(std::vector<Outline> outlines, std::vector<XoGiText> texts) {
    const auto status = assertWritable();
    if (status == ErrorStatus::Ok) {
        // An outline without points would draw nothing and offer no grip, so it is dropped before
        // the picture is stored.
        std::erase_if(outlines, [](const Outline& outline) { return outline.points.empty(); });
        m_outlines = std::move(outlines);
        m_texts = std::move(texts);
    }
    return status;
}
// A singular matrix is refused before assertWritable, so the picture stays as it was.
ErrorStatus XoDbOutlineEntity::subTransformBy(const XoGeMatrix3d& matrix) {
    if (matrix.isSingular())
        return ErrorStatus::InvalidInput;
    const auto status = assertWritable();
    if (status != ErrorStatus::Ok)
        return status;
    for (Outline& outline : m_outlines)
        for (XoGePoint3d& point : outline.points)
            point.transformBy(matrix);
    for (XoGiText& text : m_texts)
        text = xogiTransformed(text, matrix);
    return status;
}
// Appends the points of the first outline, then those of the next. Outlines of 3 and 4 points give
// grips 0 to 2 and 3 to 6. Texts have no grips.
ErrorStatus XoDbOutlineEntity::gripPoints(XoArray<XoGePoint3d>& points) const {
    for (const Outline& outline : m_outlines)
        points.insert(points.end(), outline.points.begin(), outline.points.end());
    return points.empty() ? ErrorStatus::NoExtents : ErrorStatus::Ok;
}
ErrorStatus XoDbOutlineEntity::subMoveGripPoints(const XoArray<int>& indices, const XoGeVector3d& offset) {
    const auto status = assertWritable();
    if (status != ErrorStatus::Ok)
        return status;
    // The set removes repeated indices, so a point moves once and the size can be compared with
    // the number of points below.
    const std::set<int> moved(indices.begin(), indices.end());
    // Counts on across outlines instead of restarting, to match the numbering of gripPoints.
    int index = 0;
    for (Outline& outline : m_outlines)
        for (XoGePoint3d& point : outline.points)
            if (moved.count(index++))
                point += offset;
    // After the loop, index is the total number of points. Texts follow only when as many
    // different grips are moved as there are points, which is a move of the whole picture: with 7
    // points, 6 indices leave the texts in place and 7 move them.
    if (static_cast<int>(moved.size()) >= index)
        for (XoGiText& text : m_texts)
            text.position += offset;
    return status;
}
bool XoDbOutlineEntity::subWorldDraw(XoGiWorldDraw* context) {
    XoGiGeometry& geometry = context->geometry();
    for (const Outline& outline : m_outlines) {
        const int count = static_cast<int>(outline.points.size());
        // An area goes out as a polygon, which is closed by nature, so isClosed matters only for
        // the other outlines.
        if (outline.isArea)
            geometry.polygon(outline.points.data(), nullptr, count);
        else
            geometry.polyline(outline.points.data(), count, outline.isClosed);
    }
    for (const XoGiText& text : m_texts)
        geometry.text(text);
    return true;
}
ErrorStatus XoDbOutlineEntity::fileOut(XoDbDwgFiler* filer) const {
    XoDbEntity::fileOut(filer);
    filer->writeCount(m_outlines.size());
    for (const Outline& outline : m_outlines) {
        // Bit 0 holds isClosed and bit 1 isArea, so a closed area is written as 3. fileIn tests
        // the same bits.
        filer->writeInt8(static_cast<int8_t>(outline.isClosed | outline.isArea << 1));
        filer->writeCount(outline.points.size());
        for (const XoGePoint3d& point : outline.points)
            filer->writePoint3d(point);
    }
    filer->writeCount(m_texts.size());
    for (const XoGiText& text : m_texts) {
        filer->writePoint3d(text.position);
        filer->writeVector3d(text.normal);
        filer->writeVector3d(text.direction);
        // fileIn reads these three values in the same order; change both lists together.
        for (const double value : {text.height, text.widthFactor, text.oblique})
            filer->writeDouble(value);
        filer->writeString(text.string);
    }
    return filer->status();
}
ErrorStatus XoDbOutlineEntity::fileIn(XoDbDwgFiler* filer) {
    XoDbEntity::fileIn(filer);
    size_t count = 0;
    filer->readCount(count);
    // Replaces the old outlines with empty ones to read into, so nothing of an earlier picture
    // remains.
    m_outlines.assign(count, {});
    for (Outline& outline : m_outlines) {
        int8_t flags = 0;
        filer->readInt8(flags);
        outline.isClosed = flags & 1, outline.isArea = flags & 2;
        // Reuses count for the points. This doesn't disturb the outer loop, which runs over the
        // list that is already sized.
        filer->readCount(count);
        outline.points.assign(count, {});
        for (XoGePoint3d& point : outline.points)
            filer->readPoint3d(point);
    }
    filer->readCount(count);
    m_texts.assign(count, {});
    for (XoGiText& text : m_texts) {
        filer->readPoint3d(text.position);
        filer->readVector3d(text.normal);
        filer->readVector3d(text.direction);
        for (double* value : {&text.height, &text.widthFactor, &text.oblique})
            filer->readDouble(*value);
        filer->readString(text.string);
    }
    return filer->status();
}

// Leaves `range` untouched when it returns false.
bool XoDbTableEntity::subSelection(CellRange& range) const {
    if (m_subSelection)
        range = *m_subSelection;
    return m_subSelection.has_value();
}
