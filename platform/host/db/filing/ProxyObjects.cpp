#include "host/db/filing/ProxyObjects.h"

#include "host/db/ObjectAccess.h"
#include "host/db/filing/ArcFiling.h"
#include "host/db/tables/SymbolTables.h"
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

ErrorStatus XoDbProxyEntity::subTransformBy(const XoGeMatrix3d&) {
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

// What an entity can draw otherwise than it lies there itself, such as the contents of a block. Empty names stand for
// the entity's own layer and linetype.
struct Look {
    std::wstring layer, linetype;
    XoGiFillType fillType = XoGiFillType::Outline;
    bool operator==(const Look&) const = default;
};
constexpr int8_t kLookEntry = 64;  // In place of a record's kind; the look holds for the records that follow.

std::wstring nameUnlessOwn(XoDbObjectId id, XoDbObjectId own) {
    const auto* record = id == own ? nullptr : XoDbObjectAccess::peek<XoDbSymbolTableRecord>(id);
    return record ? record->name() : L"";
}

Look lookOf(const XoGiTraits& traits, const XoDbEntity& entity) {
    return {nameUnlessOwn(traits.layer, entity.layerId()), nameUnlessOwn(traits.linetype, entity.linetypeId()),
            traits.fillType};
}

void writeLook(XoDbDwgFiler& filer, const Look& look) {
    filer.writeInt8(kLookEntry);
    filer.writeString(look.layer);
    filer.writeString(look.linetype);
    filer.writeInt8(static_cast<int8_t>(look.fillType));
}

// A layer or linetype that has been renamed or purged is replaced by the entity's own.
void readLook(XoDbDwgFiler& filer, const XoDbEntity& entity, XoGiTraits& traits) {
    Look look;
    int8_t fillType = 0;
    filer.readString(look.layer);
    filer.readString(look.linetype);
    filer.readInt8(fillType);
    const auto found = [&](XoDbTable table, const std::wstring& name, XoDbObjectId own) {
        const XoDbObjectId id = name.empty() ? XoDbObjectId() : xodbFindRecord(*entity.database(), table, name.c_str());
        return id.isNull() ? own : id;
    };
    traits.layer = found(XoDbTable::Layers, look.layer, entity.layerId());
    traits.linetype = found(XoDbTable::Linetypes, look.linetype, entity.linetypeId());
    traits.fillType =
        fillType == static_cast<int8_t>(XoGiFillType::Filled) ? XoGiFillType::Filled : XoGiFillType::Outline;
}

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
        case XoGiRecordKind::Arc:
            xodbWriteArc(filer, *record.arc);
            break;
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

void drawEntry(XoDbDwgFiler& filer, const XoDbEntity& entity, XoGiWorldDraw& context) {
    int8_t kind = 0;
    filer.readInt8(kind);
    if (kind == kLookEntry)
        return readLook(filer, entity, context.traits());
    filer.readColor(context.traits().color);
    filer.readInt32(context.traits().lineweight);
    XoGiGeometry& geometry = context.geometry();
    switch (static_cast<XoGiRecordKind>(kind)) {
        case XoGiRecordKind::Arc: {
            XoGeCircArc3d arc;
            if (xodbReadArc(filer, arc) == ErrorStatus::Ok)
                geometry.circularArc(arc);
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
    XoDbObjectImage image, entries;
    XoDbImageWriter filer(image, XoDbDwgFiler::kFileFiler), entryFiler(entries, XoDbDwgFiler::kFileFiler);
    size_t count = recorder.records().size();
    Look current;
    for (const XoGiRecord& record : recorder.records()) {
        if (const Look look = lookOf(record.traits, *entity); look != current) {
            writeLook(entryFiler, look);
            current = look;
            ++count;
        }
        writeRecord(entryFiler, record);
    }
    filer.writeCount(count);
    return image.bytes + entries.bytes;
}

bool XoDbProxyEntity::subWorldDraw(XoGiWorldDraw* context) {
    XoDbObjectImage image;
    image.bytes = picture();
    XoDbImageReader filer(image, XoDbDwgFiler::kFileFiler);
    size_t count = 0;
    for (filer.readCount(count); count > 0 && filer.status() == ErrorStatus::Ok; --count)
        drawEntry(filer, *this, *context);
    return true;
}
