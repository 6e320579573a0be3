/*
 * Draws another entity at a second place by streaming it under a transform, so no graphics are
 * stored here. The transform is rebuilt from the source's present frame at each use: sourceToOwn
 * takes the source back to its frame's origin, turns it by m_sourceAxes and shifts it by the base
 * offset, then localToWorld places it. setBasePoint and keepShown fit these fields to a point or
 * to a wanted picture. Both settle m_isBaseAtEnd and m_usesWorldAxes first, because frameOf and
 * scaleOf read them.
 */
#include "base/entity/EntRef.h"

#include <unordered_set>

#include "base/anchors/Frames.h"
#include "base/anchors/HostCurve.h"
#include "base/display/CollectingStreams.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/db/entities/BlockReference.h"
#include "system/objects/FlagScope.h"

using Volo::ErrorStatus;

ZEL_DB_CLASS_BODY(ZelDbEntRef, ZelDbAnchorableEntity, xorxMake<ZelDbEntRef>, L"ZEL_ENT_REF")

namespace {

// The coordinates of an open curve start at one of its ends.
XoGePoint3d originOf(const XoDbEntity& source, bool isAtEnd) {
    if (const auto* const reference = xoCast<XoDbBlockReference>(&source))
        return reference->position();
    // Product entities derive from XoDbCurve too, so the cast would accept them. They are excluded
    // so that their frame counts and not the start of their curve.
    const auto* const curve = source.isKindOf(ZelDbEntity::desc()) ? nullptr : xoCast<XoDbCurve>(&source);
    const auto shape = curve && (isAtEnd || !curve->isClosed()) ? ZelHostCurve::ofBase(*curve) : std::nullopt;
    if (!shape)
        return Zel::originOf(source.frame());
    XoArray<XoGePoint3d> points;
    // Closing a curve moves its end point to its start. If a polyline through (0,0), (4,0) and
    // (4,3) is closed, its last grip point keeps the origin at (4,3).
    const bool wasOpen = curve->isClosed() && curve->gripPoints(points) == ErrorStatus::Ok && !points.isEmpty();
    return wasOpen ? points.back() : isAtEnd ? shape->endPoint() : shape->startPoint();  // its last vertex was its end
}

bool isNearerToEnd(const XoDbEntity& source, const XoGePoint3d& point) {
    const auto* const curve = source.isKindOf(ZelDbEntity::desc()) ? nullptr : xoCast<XoDbCurve>(&source);
    const auto shape = curve && !curve->isClosed() ? ZelHostCurve::ofBase(*curve) : std::nullopt;
    // The start wins a tie, and a source without an open shape gives false.
    return shape && point.distanceTo(shape->endPoint()) < point.distanceTo(shape->startPoint());
}

// The lowest corner of the source, or the location of a product entity.
XoGePoint3d defaultBasePoint(const XoDbEntity& source) {
    if (const auto* const product = xoCast<ZelDbEntity>(&source))
        return product->location();
    XoDbExtents box;
    return source.getGeomExtents(box) == ErrorStatus::Ok ? box.minPoint() : originOf(source, false);
}

// A hidden source must not hide its references. Otherwise the user could not isolate a reference.
void streamAsVisible(XoDbEntity& source, ZelStreamVolo& stream) {
    if (source.isVisible())
        return stream.streamEntity(&source);
    if (const std::unique_ptr<XoDbEntity> copy(xoCast<XoDbEntity>(source.clone())); copy) {
        // The change is made to a temporary copy, so the source itself stays hidden in the
        // drawing.
        copy->setVisible(true);
        stream.streamEntity(copy.get());
    }
}

}  // namespace

ZelDbEntRef::ZelDbEntRef(XoDbObjectId source) {
    setEntityId(source);
}

bool ZelDbEntRef::leadsBackHere(XoDbObjectId source) const {
    // The set ends the walk in a ring of references that doesn't include this one. If A shows B
    // and B shows C, offering A to C visits A, B and C and returns true.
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
    // Choosing the same source again keeps the base point, which placeOverSource may have set.
    if (status == ErrorStatus::Ok && id != m_source) {
        m_source = id;
        setBasePoint(*source, defaultBasePoint(*source));
    }
    return status;
}

void ZelDbEntRef::setBasePoint(const XoDbEntity& source, const XoGePoint3d& point) {
    m_isBaseAtEnd = isNearerToEnd(source, point);
    m_usesWorldAxes = false;
    // These axes cancel the present rotation of a plain source, so it first appears as it stands
    // in the world. A product entity gets the identity and is shown along its own axes.
    m_sourceAxes = source.isKindOf(ZelDbEntity::desc()) ? XoGeMatrix3d() : Zel::frameAt(frameOf(source), {});
    m_baseOffset = {};
    // The offset had to be zero for sourceToOwn to measure from the source's origin. It is stored
    // for scale 1: 4 units at scale 2 become 2, and at scale 3 the shift is 6, still the same
    // point of the source.
    m_baseOffset = (sourceToOwn(source) * point).asVector() * (1 / scaleOf(source));
}

ErrorStatus ZelDbEntRef::placeOverSource(const XoGePoint3d& point) {
    const XoDbOpened<XoDbEntity> source(m_source);
    if (!source)
        return source.status();
    const auto* const product = xoCast<ZelDbEntity>(source.get());
    // This frame must cancel sourceToOwn. For a plain source and the point (5,2,0), one shifts by
    // (5,2,0) and the other by (-5,-2,0).
    const ErrorStatus status =
        setCoordinateSystem(Zel::frameAt(product ? product->localToWorld() : XoGeMatrix3d(), point));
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
    m_usesWorldAxes = false;
    // Solves sourceToOwn for its fields: multiplying by the frame cancels its inverse and leaves
    // the shift and the axes. A translation of (-6,0,0) at scale 2 gives the offset (3,0,0).
    const XoGeMatrix3d fromFrame = toOwn * frameOf(*source);
    m_baseOffset = -fromFrame.translation() * (1 / scaleOf(*source));
    m_sourceAxes = Zel::frameAt(fromFrame, {});
    return ErrorStatus::Ok;
}

void ZelDbEntRef::adoptSourceFrame() {
    if (!m_usesWorldAxes)
        return;
    // Must be taken while the flag is still set, since frameOf and scaleOf answer differently
    // afterwards.
    const XoGeMatrix3d shown = sourceToShown();
    m_usesWorldAxes = false;
    keepShown(shown);  // fails only without a source
}

// --- Drawing ---

XoGeMatrix3d ZelDbEntRef::frameOf(const XoDbEntity& source) const {
    const bool usesWorldAxes = m_usesWorldAxes && !source.isKindOf(ZelDbEntity::desc());
    // Unit axes keep the inverse in sourceToOwn from undoing the source's scale, so a block
    // reference at scale 2 is also shown at that size.
    const XoGeMatrix3d axes = usesWorldAxes ? XoGeMatrix3d() : Zel::withUnitAxes(source.frame());
    return Zel::frameAt(axes, originOf(source, m_isBaseAtEnd));
}

// Product entities keep their size when they are scaled.
double ZelDbEntRef::scaleOf(const XoDbEntity& source) const {
    return m_usesWorldAxes || source.isKindOf(ZelDbEntity::desc()) ? 1 : source.frame().scale();
}

// Returns the transform from the world coordinates of the source to those of this reference.
XoGeMatrix3d ZelDbEntRef::sourceToOwn(const XoDbEntity& source) const {
    return XoGeMatrix3d::translation(-m_baseOffset * scaleOf(source)) * m_sourceAxes * frameOf(source).inverse();
}

// A plain source is scaled itself, and so is a block reference unless its block is.
void ZelDbEntRef::scaleSizes(double factor) {
    // Where scaleOf stays the same, the offset must grow instead. With offset 2 and factor 3 it
    // becomes 6; for a plain source it stays 2 and scaleOf supplies the 3.
    if (m_usesWorldAxes || m_source.isKindOf(ZelDbEntity::desc()) || m_source.isKindOf(XoDbBlockReference::desc()))
        m_baseOffset *= factor;
}
void ZelDbEntRef::scaleWithoutDefinition(double factor) {
    if (m_usesWorldAxes || m_source.isKindOf(ZelDbEntity::desc()))
        m_baseOffset *= factor;
}

void ZelDbEntRef::drawSource(ZelStreamVolo& stream) const {
    // leadsBackHere follows references but doesn't look into blocks, so a block containing this
    // reference can still lead back here while drawing.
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
    return extentsWithHeight([this](ZelStreamVolo& stream) { drawSource(stream); });
}

bool ZelDbEntRef::localExtents(XoGePoint3d& corner, XoGeVector3d (&edges)[3]) const {
    // Streaming drawSource instead of draw leaves out localToWorld, which keeps the box in own
    // coordinates. Without a source the box is empty.
    const XoDbExtents box =
        extentsSeenFrom(XoGeVector3d::kZAxis, [this](ZelStreamVolo& stream) { drawSource(stream); });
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
    // fileIn reads in this same order. A new field belongs at the end, with a higher version in
    // both.
    ZelClassVersion::write(filer, 4);
    filer->writeSoftPointerId(m_source);
    filer->writeVector3d(m_baseOffset);
    filer->writeInt64(m_sourceChanges);
    filer->writeBool(m_isBaseAtEnd);
    filer->writeMatrix3d(m_sourceAxes);
    return filer->writeBool(m_usesWorldAxes);
}

ErrorStatus ZelDbEntRef::fileIn(XoDbDwgFiler* filer) {
    int16_t version = 0;
    ErrorStatus status = ZelDbAnchorableEntity::fileIn(filer);
    if (status == ErrorStatus::Ok)
        status = ZelClassVersion::read(filer, version, 4);
    if (status != ErrorStatus::Ok)
        return status;
    filer->readSoftPointerId(m_source);
    filer->readVector3d(m_baseOffset);
    status = filer->readInt64(m_sourceChanges);
    // These values stand for what older data lacks. Version 2 supplies the end flag but keeps
    // identity axes and m_usesWorldAxes set until adoptSourceFrame is called.
    m_isBaseAtEnd = false;
    m_sourceAxes = {};
    m_usesWorldAxes = true;
    if (version >= 2)
        status = filer->readBool(m_isBaseAtEnd);
    if (version >= 3)
        status = filer->readMatrix3d(m_sourceAxes);
    return version >= 4 ? filer->readBool(m_usesWorldAxes) : status;
}
