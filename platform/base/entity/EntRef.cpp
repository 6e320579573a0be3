#include "base/entity/EntRef.h"

#include <unordered_set>

#include "base/anchors/Frames.h"
#include "base/app/Messages.h"
#include "base/display/CollectingStreams.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "system/objects/FlagScope.h"

using Volo::ErrorStatus;

ZEL_DB_CLASS_BODY(ZelDbEntRef, ZelDbAnchorableEntity, xorxMake<ZelDbEntRef>, L"ZEL_ENT_REF")

namespace {

// The coordinates of any other entity start at its first grip point or, for an open curve, at the chosen end. In world
// coordinates, a reference that is moved or copied together with its source would move twice as far.
XoGeMatrix3d frameOf(const XoDbEntity& source, bool isAtEnd) {
    if (const auto* const product = xoCast<ZelDbEntity>(&source))
        return product->localToWorld();
    XoArray<XoGePoint3d> points;
    if (source.gripPoints(points) != ErrorStatus::Ok || points.isEmpty())
        return {};
    XoGePoint3d origin = points.front();
    const auto* const curve = isAtEnd ? xoCast<XoDbCurve>(&source) : nullptr;
    if (curve && curve->isClosed())  // It was open; its last vertex is where the end was.
        origin = points.back();
    else if (curve)
        curve->endPoint(origin);
    return XoGeMatrix3d::translation(origin.asVector());
}

bool isNearerToEnd(const XoDbEntity& source, const XoGePoint3d& point) {
    const auto* const curve = source.isKindOf(ZelDbEntity::desc()) ? nullptr : xoCast<XoDbCurve>(&source);
    XoGePoint3d start, end;
    return curve && !curve->isClosed() && curve->startPoint(start) == ErrorStatus::Ok &&
           curve->endPoint(end) == ErrorStatus::Ok && point.distanceTo(end) < point.distanceTo(start);
}

// The lowest corner of the source, or the location of a product entity.
XoGePoint3d defaultBasePoint(const XoDbEntity& source) {
    if (const auto* const product = xoCast<ZelDbEntity>(&source))
        return product->location();
    XoDbExtents box;
    return source.getGeomExtents(box) == ErrorStatus::Ok ? box.minPoint()
                                                         : frameOf(source, false) * XoGePoint3d::kOrigin;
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
        setBasePoint(*source, defaultBasePoint(*source));
    }
    return status;
}

void ZelDbEntRef::setBasePoint(const XoDbEntity& source, const XoGePoint3d& point) {
    m_isBaseAtEnd = isNearerToEnd(source, point);
    m_baseOffset = (frameOf(source, m_isBaseAtEnd).inverse() * point).asVector();
    m_turnBack = {};
}

ErrorStatus ZelDbEntRef::placeOverSource(const XoGePoint3d& point) {
    const XoDbOpened<XoDbEntity> source(m_source);
    if (!source)
        return source.status();
    const XoGeMatrix3d frame = frameOf(*source, false);
    const ErrorStatus status =
        setCoordinateSystem(frame * XoGeMatrix3d::translation((frame.inverse() * point).asVector()));
    if (status == ErrorStatus::Ok)
        setBasePoint(*source, point);
    return status;
}

XoGeMatrix3d ZelDbEntRef::sourceToShown() const {
    const XoDbOpened<XoDbEntity> source(m_source);
    return source ? localToWorld() * sourceToOwn(*source) : XoGeMatrix3d();
}

ErrorStatus ZelDbEntRef::keepShown(const XoGeMatrix3d& sourceToShown) {
    const XoDbOpened<XoDbEntity> source(m_source);
    if (!source)
        return source.status();
    const XoGeMatrix3d toOwn = worldToLocal() * sourceToShown;
    if (Zel::isSameFrame(sourceToOwn(*source), toOwn))
        return ErrorStatus::Ok;
    if (const ErrorStatus status = assertWritable(); status != ErrorStatus::Ok)
        return status;
    m_isBaseAtEnd = isNearerToEnd(*source, toOwn.inverse() * XoGePoint3d::kOrigin);
    const XoGeMatrix3d fromFrame = toOwn * frameOf(*source, m_isBaseAtEnd);
    m_baseOffset = -fromFrame.translation();
    m_turnBack = Zel::frameAt(fromFrame, {});
    return ErrorStatus::Ok;
}

// A plain source has turned in its own coordinates, since these have no directions.
ErrorStatus ZelDbEntRef::transformedWithSource(const XoGeMatrix3d& matrix, bool hasScaledSizes) {
    const XoDbOpened<XoDbEntity> source(m_source);
    if (!source || !matrix.isScaledOrtho())
        return ErrorStatus::Ok;
    const bool isReference = source->isKindOf(ZelDbEntRef::desc());  // its own coordinates turn with it
    const std::unique_ptr<XoDbEntity> before(isReference ? nullptr : xoCast<XoDbEntity>(source->clone()));
    if (!isReference && (!before || before->transformBy(matrix.inverse()) != ErrorStatus::Ok))
        return ErrorStatus::NotApplicable;
    if (const ErrorStatus status = assertWritable(); status != ErrorStatus::Ok)
        return status;
    const XoGeMatrix3d scaling = XoGeMatrix3d::scaling(matrix.scale());
    if (!hasScaledSizes)
        m_baseOffset = scaling * m_baseOffset;
    if (isReference)
        return ErrorStatus::Ok;
    m_turnBack = m_turnBack * (Zel::frameAt(matrix, {}) * scaling.inverse()).inverse();
    const auto originAt = [&](bool isAtEnd) { return Zel::originOf(frameOf(*source, isAtEnd)); };
    const XoGePoint3d origin = matrix * Zel::originOf(frameOf(*before, m_isBaseAtEnd));
    // A mirrored arc begins at its other end.
    if (!Zel::isSamePlace(origin, originAt(m_isBaseAtEnd)) && Zel::isSamePlace(origin, originAt(!m_isBaseAtEnd)))
        m_isBaseAtEnd = !m_isBaseAtEnd;
    m_baseOffset += m_turnBack * (origin - originAt(m_isBaseAtEnd));
    return ErrorStatus::Ok;
}

// Returns whether a reference shows a plain entity, perhaps through other references, and all of them were transformed.
static bool showsTransformedPlainEntity(const ZelDbEntRef& reference,
                                        const std::function<bool(XoDbObjectId)>& isTransformed) {
    XoDbObjectId source = reference.entityId();
    std::unordered_set<XoDbObjectId> seen;
    while (isTransformed(source) && seen.insert(source).second) {
        const XoDbOpened<ZelDbEntRef> next(source);
        if (!next)
            return !source.isKindOf(ZelDbEntity::desc());
        source = next->entityId();
    }
    return false;
}

void Zel::keepShownEntities(const XoDbObjectIdArray& transformed, const XoGeMatrix3d& matrix, bool hasScaledSizes,
                            const std::function<bool(XoDbObjectId)>& isTransformed) {
    if (hasSameAxes(matrix, {}))
        return;
    for (const XoDbObjectId id : transformed)
        if (id.isKindOf(ZelDbEntRef::desc()))
            if (const XoDbOpened<ZelDbEntRef> reference(id, XoDb::OpenMode::ForWrite, {.onLockedLayer = true});
                reference && showsTransformedPlainEntity(*reference, isTransformed))
                zelBaseReportStatus(reference->transformedWithSource(matrix, hasScaledSizes));
}

// --- Drawing ---

// Returns the transform from the world coordinates of the source to those of this reference.
XoGeMatrix3d ZelDbEntRef::sourceToOwn(const XoDbEntity& source) const {
    return XoGeMatrix3d::translation(-m_baseOffset) * m_turnBack * frameOf(source, m_isBaseAtEnd).inverse();
}

void ZelDbEntRef::drawSource(ZelStreamVolo& stream) const {
    const XoFlagScope drawing(m_isDrawing);
    if (drawing.wasSet())
        return;  // the source contains this reference
    if (const XoDbOpened<XoDbEntity> source(m_source); source) {
        stream.pushModelTransform(sourceToOwn(*source));
        streamAsVisible(*source, stream);
        stream.popModelTransform();
    }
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
    ZelClassVersion::write(filer, 3);
    filer->writeSoftPointerId(m_source);
    filer->writeVector3d(m_baseOffset);
    filer->writeInt64(m_sourceChanges);
    filer->writeBool(m_isBaseAtEnd);
    return filer->writeMatrix3d(m_turnBack);
}

ErrorStatus ZelDbEntRef::fileIn(XoDbDwgFiler* filer) {
    int16_t version = 0;
    ErrorStatus status = ZelDbAnchorableEntity::fileIn(filer);
    if (status == ErrorStatus::Ok)
        status = ZelClassVersion::read(filer, version, 3);
    if (status != ErrorStatus::Ok)
        return status;
    filer->readSoftPointerId(m_source);
    filer->readVector3d(m_baseOffset);
    status = filer->readInt64(m_sourceChanges);
    m_isBaseAtEnd = false;
    m_turnBack = {};
    if (version >= 2)
        status = filer->readBool(m_isBaseAtEnd);
    return version >= 3 ? filer->readMatrix3d(m_turnBack) : status;
}
