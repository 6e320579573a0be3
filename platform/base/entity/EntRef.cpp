#include "base/entity/EntRef.h"

#include <unordered_set>

#include "base/display/CollectingStreams.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"

using Volo::ErrorStatus;

ZEL_DB_CLASS_BODY(ZelDbEntRef, ZelDbAnchorableEntity, xorxMake<ZelDbEntRef>, L"ZEL_ENT_REF")

namespace {

// The coordinates of any other entity start at its first grip point. In world coordinates, a reference that is moved or
// copied together with its source would move twice as far.
XoGeMatrix3d frameOf(const XoDbEntity& source) {
    if (const auto* const product = xoCast<ZelDbEntity>(&source))
        return product->localToWorld();
    XoArray<XoGePoint3d> points;
    const bool hasPoint = source.gripPoints(points) == ErrorStatus::Ok && !points.isEmpty();
    return hasPoint ? XoGeMatrix3d::translation(points.front().asVector()) : XoGeMatrix3d();
}

XoGeVector3d defaultBaseOffset(const XoDbEntity& source) {
    XoDbExtents box;
    const bool usesExtents = !source.isKindOf(ZelDbEntity::desc()) && source.getGeomExtents(box) == ErrorStatus::Ok;
    return usesExtents ? (frameOf(source).inverse() * box.minPoint()).asVector() : XoGeVector3d();
}

// A hidden source must not hide its references. Otherwise the user could not isolate a reference.
void streamAsVisible(XoDbEntity& source, ZelStreamVolo& stream) {
    if (source.isVisible())
        return stream.streamEntity(&source);
    if (const std::unique_ptr<XoDbEntity> copy(xoCast<XoDbEntity>(source.clone())); copy) {
        copy->setVisible(true);
        stream.streamEntity(copy.get());
    }
}

}  // namespace

ZelDbEntRef::ZelDbEntRef(XoDbObjectId source) {
    setEntityId(source);
}

bool ZelDbEntRef::leadsBackHere(XoDbObjectId source) const {
    for (std::unordered_set<XoDbObjectId> seen; !source.isNull() && seen.insert(source).second;) {
        if (source == id())
            return true;
        const XoDbOpened<ZelDbEntRef> next(source);
        source = next ? next->entityId() : XoDbObjectId();
    }
    return false;
}

ErrorStatus ZelDbEntRef::setEntityId(XoDbObjectId id) {
    if (leadsBackHere(id))
        return ErrorStatus::InvalidInput;
    const XoDbOpened<XoDbEntity> source(id);
    if (!source)
        return source.status();
    const ErrorStatus status = assertWritable();
    if (status == ErrorStatus::Ok && id != m_source) {
        m_source = id;
        m_baseOffset = defaultBaseOffset(*source);
    }
    return status;
}

ErrorStatus ZelDbEntRef::placeOverSource(const XoGePoint3d& point) {
    const XoDbOpened<XoDbEntity> source(m_source);
    if (!source)
        return source.status();
    const XoGeMatrix3d frame = frameOf(*source);
    const XoGeVector3d offset = (frame.inverse() * point).asVector();
    const ErrorStatus status = setCoordinateSystem(frame * XoGeMatrix3d::translation(offset));
    if (status == ErrorStatus::Ok)
        m_baseOffset = offset;
    return status;
}

// --- Drawing ---

void ZelDbEntRef::drawSource(ZelStreamVolo& stream) const {
    if (std::exchange(m_isDrawing, true))
        return;  // the source contains this reference
    if (const XoDbOpened<XoDbEntity> source(m_source); source) {
        stream.pushModelTransform(XoGeMatrix3d::translation(-m_baseOffset) * frameOf(*source).inverse());
        streamAsVisible(*source, stream);
        stream.popModelTransform();
    }
    m_isDrawing = false;
}

void ZelDbEntRef::draw(ZelStreamVolo& stream) {
    stream.pushModelTransform(localToWorld());
    drawSource(stream);
    stream.popModelTransform();
    ZelDbAnchorableEntity::draw(stream);
}

XoDbExtents ZelDbEntRef::anchoredExtents() const {
    ZelStreamExtents stream(database() ? database() : xodbWorkingDatabase());
    stream.setHonourLayers(false);
    stream.setHonourMasks(false);
    drawSource(stream);
    return stream.extents();
}

bool ZelDbEntRef::localExtents(XoGePoint3d& corner, XoGeVector3d (&edges)[3]) const {
    const XoDbExtents box = anchoredExtents();
    if (box.isEmpty())
        return false;
    corner = box.minPoint();
    edges[0] = {box.size().x, 0, 0};
    edges[1] = {0, box.size().y, 0};
    edges[2] = {0, 0, box.size().z};
    return true;
}

// --- Following the source ---

void ZelDbEntRef::relations(ZelRelations& out) const {
    ZelDbAnchorableEntity::relations(out);
    if (!m_source.isNull())
        out.append({m_source, ZelRelationKind::Dependence});
}

void ZelDbEntRef::follow(XoDbObjectId cause) {
    if (assertWritable() == ErrorStatus::Ok)
        ++m_sourceChanges;
    ZelDbAnchorableEntity::follow(cause);
}

// --- Filing ---

ErrorStatus ZelDbEntRef::fileOut(XoDbDwgFiler* filer) const {
    ZelDbAnchorableEntity::fileOut(filer);
    ZelClassVersion::write(filer, 1);
    filer->writeSoftPointerId(m_source);
    filer->writeVector3d(m_baseOffset);
    return filer->writeInt64(m_sourceChanges);
}

ErrorStatus ZelDbEntRef::fileIn(XoDbDwgFiler* filer) {
    int16_t version = 0;
    ErrorStatus status = ZelDbAnchorableEntity::fileIn(filer);
    if (status == ErrorStatus::Ok)
        status = ZelClassVersion::read(filer, version, 1);
    if (status != ErrorStatus::Ok)
        return status;
    filer->readSoftPointerId(m_source);
    filer->readVector3d(m_baseOffset);
    return filer->readInt64(m_sourceChanges);
}
