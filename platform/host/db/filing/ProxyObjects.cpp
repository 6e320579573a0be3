#include "host/db/filing/ProxyObjects.h"

#include "host/ge/Curves3d.h"
#include "host/gi/DrawRecorder.h"

using Volo::ErrorStatus;

XO_HOST_CLASS_BODY(XoDbProxyObject, XoDbObject, &xorxMake<XoDbProxyObject>, L"PROXY_OBJECT")
XO_HOST_CLASS_BODY(XoDbProxyEntity, XoDbEntity, &xorxMake<XoDbProxyEntity>, L"PROXY_ENTITY")

bool XoDbProxyData::standsFor(const XoRxClass* objectClass) const {
    if (!m_class || !objectClass)
        return false;
    if (m_class->name == objectClass->name())
        return true;
    for (const std::wstring& parent : m_class->parents)
        if (parent == objectClass->name())
            return true;
    return false;
}

ErrorStatus XoDbProxyData::writeState(XoDbDwgFiler& filer) const {
    filer.writeBytes(m_state.bytes.data(), m_state.bytes.size());
    for (size_t i = 0; i < m_state.ids.size(); ++i)
        filer.writeId(m_state.kind(i), m_state.ids[i]);
    return filer.status();
}

ErrorStatus XoDbProxyData::readState(XoDbDwgFiler& filer) {
    auto* reader = dynamic_cast<XoDbImageReader*>(&filer);
    if (!reader)
        return ErrorStatus::NotApplicable;
    reader->takeRest(m_state);
    return reader->status();
}

ErrorStatus XoDbProxyObject::fileOut(XoDbDwgFiler* filer) const {
    XoDbObject::fileOut(filer);
    return writeState(*filer);
}
ErrorStatus XoDbProxyObject::fileIn(XoDbDwgFiler* filer) {
    XoDbObject::fileIn(filer);
    return readState(*filer);
}
ErrorStatus XoDbProxyObject::subErase(bool erasing) {
    return erasing && !canErase() ? ErrorStatus::NotApplicable : ErrorStatus::Ok;
}

ErrorStatus XoDbProxyEntity::transformBy(const XoGeMatrix3d&) {
    return ErrorStatus::NotApplicable;
}
ErrorStatus XoDbProxyEntity::fileOut(XoDbDwgFiler* filer) const {
    XoDbEntity::fileOut(filer);
    return writeState(*filer);
}
ErrorStatus XoDbProxyEntity::fileIn(XoDbDwgFiler* filer) {
    XoDbEntity::fileIn(filer);
    return readState(*filer);
}
ErrorStatus XoDbProxyEntity::subErase(bool erasing) {
    return erasing && !canErase() ? ErrorStatus::NotApplicable : ErrorStatus::Ok;
}

const XoDbProxyData* xodbProxyData(const XoDbObject* object) {
    if (const auto* entity = xoCast<XoDbProxyEntity>(object))
        return entity;
    return xoCast<XoDbProxyObject>(object);
}
XoDbProxyData* xodbProxyData(XoDbObject* object) {
    return const_cast<XoDbProxyData*>(xodbProxyData(const_cast<const XoDbObject*>(object)));
}

// ---- pictures: lists of primitives in world coordinates ----

namespace {

void writePoints(XoDbDwgFiler& filer, const std::vector<XoGePoint3d>& points) {
    filer.writeCount(points.size());
    for (const XoGePoint3d& point : points)
        filer.writePoint3d(point);
}

std::vector<XoGePoint3d> readPoints(XoDbDwgFiler& filer) {
    size_t count = 0;
    filer.readCount(count);
    std::vector<XoGePoint3d> points(count);
    for (XoGePoint3d& point : points)
        filer.readPoint3d(point);
    return points;
}

void writeRecord(XoDbDwgFiler& filer, const XoGiRecord& record) {
    filer.writeInt8(static_cast<int8_t>(record.kind));
    filer.writeColor(record.traits.color);
    filer.writeInt32(record.traits.lineweight);
    switch (record.kind) {
        case XoGiRecordKind::Arc: {
            const XoGeCircArc3d& arc = *record.arc;
            filer.writePoint3d(arc.center());
            filer.writeVector3d(arc.normal());
            filer.writeVector3d(arc.refVec());
            for (const double value : {arc.radius(), arc.startAng(), arc.endAng()})
                filer.writeDouble(value);
            break;
        }
        case XoGiRecordKind::Text: {
            const XoGiText& text = *record.text;
            filer.writePoint3d(text.position);
            filer.writeVector3d(text.normal);
            filer.writeVector3d(text.direction);
            for (const double value : {text.height, text.widthFactor, text.oblique})
                filer.writeDouble(value);
            filer.writeString(text.string);
            break;
        }
        case XoGiRecordKind::Polygon:
            filer.writeCount(record.edgeFlags.size());
            filer.writeBytes(record.edgeFlags.data(), record.edgeFlags.size());
            writePoints(filer, record.points);
            break;
        default:
            filer.writeBool(record.isClosed);
            writePoints(filer, record.points);
    }
}

void drawRecord(XoDbDwgFiler& filer, XoGiWorldDraw& context) {
    int8_t kind = 0;
    filer.readInt8(kind);
    filer.readColor(context.traits().color);
    filer.readInt32(context.traits().lineweight);
    XoGiGeometry& geometry = context.geometry();
    switch (static_cast<XoGiRecordKind>(kind)) {
        case XoGiRecordKind::Arc: {
            XoGePoint3d centre;
            XoGeVector3d normal, reference;
            double radius = 0, start = 0, end = 0;
            filer.readPoint3d(centre);
            filer.readVector3d(normal);
            filer.readVector3d(reference);
            for (double* value : {&radius, &start, &end})
                filer.readDouble(*value);
            if (filer.status() == ErrorStatus::Ok && radius > 0 && !normal.isZeroLength() && !reference.isZeroLength())
                geometry.circularArc(XoGeCircArc3d(centre, normal, reference, radius, start, end));
            break;
        }
        case XoGiRecordKind::Text: {
            XoGiText text;
            filer.readPoint3d(text.position);
            filer.readVector3d(text.normal);
            filer.readVector3d(text.direction);
            for (double* value : {&text.height, &text.widthFactor, &text.oblique})
                filer.readDouble(*value);
            if (filer.readString(text.string) == ErrorStatus::Ok)
                geometry.text(text);
            break;
        }
        case XoGiRecordKind::Polygon: {
            size_t count = 0;
            filer.readCount(count);
            std::vector<uint8_t> edgeFlags(count);
            filer.readBytes(edgeFlags.data(), count);
            const std::vector<XoGePoint3d> points = readPoints(filer);
            if (filer.status() == ErrorStatus::Ok && (count == 0 || count == points.size()))
                geometry.polygon(points.data(), count ? edgeFlags.data() : nullptr, static_cast<int>(points.size()));
            break;
        }
        default: {
            bool isClosed = false;
            filer.readBool(isClosed);
            const std::vector<XoGePoint3d> points = readPoints(filer);
            if (filer.status() != ErrorStatus::Ok || points.size() < 2)
                break;
            if (kind == static_cast<int8_t>(XoGiRecordKind::Xline))
                geometry.xline(points[0], points[1]);
            else if (kind == static_cast<int8_t>(XoGiRecordKind::Ray))
                geometry.ray(points[0], points[1]);
            else
                geometry.polyline(points.data(), static_cast<int>(points.size()), isClosed);
        }
    }
}

}  // namespace

std::string xodbPictureOf(XoDbObject& object) {
    if (const XoDbProxyData* proxy = xodbProxyData(&object))
        return proxy->picture();
    auto* entity = xoCast<XoDbEntity>(&object);
    if (!entity || xorxIsHostClass(entity->isA()))
        return {};
    XoGiRecorder recorder(entity->database());
    recorder.draw(entity);
    XoDbObjectImage image;
    XoDbImageWriter filer(image, XoDbDwgFiler::kFileFiler);
    filer.writeCount(recorder.records().size());
    for (const XoGiRecord& record : recorder.records())
        writeRecord(filer, record);
    return std::move(image.bytes);
}

bool XoDbProxyEntity::subWorldDraw(XoGiWorldDraw* context) {
    XoDbObjectImage image;
    image.bytes = picture();
    XoDbImageReader filer(image, XoDbDwgFiler::kFileFiler);
    size_t count = 0;
    for (filer.readCount(count); count > 0 && filer.status() == ErrorStatus::Ok; --count)
        drawRecord(filer, *context);
    return true;
}
