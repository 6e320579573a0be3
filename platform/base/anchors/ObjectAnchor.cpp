#include "base/anchors/ObjectAnchor.h"

#include <unordered_set>

#include "base/anchors/Frames.h"
#include "base/data/Access.h"
#include "base/entity/AnchorableEntity.h"
#include "base/relations/FollowingOrder.h"
#include "base/relations/RelationGraph.h"
#include "base/relations/Updates.h"
#include "base/session/Session.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/db/entities/Arcs.h"
#include "host/db/entities/BlockReference.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/db/xref/ExternalReferences.h"
#include "system/text/Format.h"

using Volo::ErrorStatus;

ZEL_DB_CLASS_BODY(ZelDbPathAnchor, ZelDbAnchor, nullptr, nullptr)
ZEL_DB_CLASS_BODY(ZelDbObjectAnchor, ZelDbPathAnchor, xorxMake<ZelDbObjectAnchor>, L"ZEL_OBJECT_ANCHOR")
ZEL_DB_CLASS_BODY(ZelDbRelatedAnchor, ZelDbPathAnchor, xorxMake<ZelDbRelatedAnchor>, L"ZEL_RELATED_ANCHOR")

namespace {

// Returns the factor by which the object is drawn larger or smaller because its file was converted to another unit
// after it had been attached. The real size of the object is the same. The files in between don't count: converting
// them also scales the references in them.
double unitFactorOf(const ZelObjectEntry& object) {
    XoDbObjectIdArray references = object.path;
    references.append(object.id);  // can be one too
    double factor = 1;
    for (const XoDbObjectId id : references) {
        const XoDbOpened<XoDbBlockReference> reference(id);
        const XoDbOpened<XoDbBlockTableRecord> block(reference ? reference->blockTableRecord() : XoDbObjectId());
        if (block && block->isFromExternalReference())
            factor = xodbReferenceUnitFactor(*block);
    }
    return factor;
}

bool hasOwnDirection(XoDbObjectId host) {
    return host.isKindOf(ZelDbEntity::desc()) || host.isKindOf(XoDbBlockReference::desc());
}

}  // namespace

// --- The host ---

// The coordinate system of a plain entity has no origin, so its first grip point serves as one.
XoGeMatrix3d Zel::frameOfHost(const XoDbEntity& entity) {
    if (entity.isKindOf(ZelDbEntity::desc()))
        return entity.getEcs();
    if (const auto* const reference = xoCast<XoDbBlockReference>(&entity))
        return reference->blockTransform();
    XoArray<XoGePoint3d> points;
    const bool hasPoint = entity.gripPoints(points) == ErrorStatus::Ok && !points.isEmpty();
    return hasPoint ? frameAt(entity.getEcs(), points.front()) : entity.getEcs();
}

ErrorStatus ZelDbPathAnchor::setHostObjectPath(XoDbObjectId host, const XoDbObjectIdArray& path) {
    if (!host.isKindOf(XoDbEntity::desc()) || Zel::isAnchoredTo(host, ownerId()))
        return ErrorStatus::InvalidInput;
    const bool hadHost = !m_path.isEmpty();
    const ErrorStatus status = setStoredPath(ZelStoredPath(path, host));
    if (status == ErrorStatus::Ok && hadHost) {
        m_hostFrame.reset();
        m_hostShape.reset();
    }
    return status;
}

ErrorStatus ZelDbPathAnchor::replaceHost(const ZelObjectEntry& host, const XoGeMatrix3d& change) {
    const std::optional<XoGeMatrix3d> before = m_hostFrame;
    const ErrorStatus status = setHostObjectPath(host.id, host.path);
    const XoGeMatrix3d unitScale = XoGeMatrix3d::scaling(unitFactorOf(host));
    if (status == ErrorStatus::Ok && before) {
        m_hostFrame = *before * unitScale * change * unitScale.inverse();
        m_hostShape = presentHostShape();
    }
    return status;
}

ErrorStatus ZelDbPathAnchor::hostMoved(const XoGeMatrix3d& motion) {
    const auto host = presentHostFrame();
    return host && m_hostFrame ? assign(m_hostFrame, std::optional(motion.inverse() * *host)) : ErrorStatus::Ok;
}

ErrorStatus ZelDbPathAnchor::setHostTransform(const XoGeMatrix3d& hostFrame) {
    return hostFrame.isSingular() ? ErrorStatus::InvalidInput : assign(m_hostFrame, hostFrame);
}

bool ZelDbPathAnchor::isInSpaceOf(const ZelDbAnchorableEntity& entity) const {
    const ZelObjectEntry host = hostObject();
    return areTogether(host.path.isEmpty() ? host.id : host.path.front(), entity);
}

std::optional<XoGeMatrix3d> ZelDbPathAnchor::presentHostFrame() const {
    const ZelObjectEntry entry = hostObject();
    const XoDbOpened<XoDbEntity> host(entry.id);
    if (!host || !entry.isPresent())
        return std::nullopt;
    return entry.toWorld() * Zel::frameOfHost(*host) * XoGeMatrix3d::scaling(1 / unitFactorOf(entry));
}

std::optional<ZelHostShape> ZelDbPathAnchor::presentHostShape() const {
    const ZelObjectEntry entry = m_path.entersExternalReference() ? hostObject() : ZelObjectEntry();
    const XoDbOpened<XoDbEntity> host(entry.id);
    return host && entry.isPresent() ? std::optional(ZelHostShape(*host, unitFactorOf(entry))) : std::nullopt;
}

bool ZelDbPathAnchor::knowsHostShape() const {
    const std::optional<ZelHostShape> shape = presentHostShape();
    return shape && m_hostShape ? shape->isSameAs(*m_hostShape) : !shape && !m_hostShape;
}

std::optional<XoGeMatrix3d> ZelDbPathAnchor::formerHostFrame() const {
    const bool isInOtherDrawing = m_hostFrame && m_hostShape && m_path.entersExternalReference();
    const ZelObjectEntry entry = isInOtherDrawing ? hostObject() : ZelObjectEntry();
    const XoDbOpened<XoDbEntity> host(entry.id);
    if (!host || !entry.isPresent())
        return m_hostFrame;
    const XoGePoint3d entity = m_entityFrame ? m_hostFrame->inverse() * Zel::originOf(*m_entityFrame) : XoGePoint3d();
    return *m_hostFrame * m_hostShape->frameChange(*host, unitFactorOf(entry), entity);
}

ZelRmCString ZelDbPathAnchor::hostText() const {
    const ZelObjectEntry host = hostObject();
    if (!host.isPresent())
        return L"an object that cannot be found";
    const ZelRmCString object = xoFormat(L"object %s", Zel::handleText(host.id));
    return host.path.isEmpty() ? object : ZelRmCString(xoFormat(L"%s in %s", object, Zel::pathText(host.path)));
}

void ZelDbPathAnchor::relations(ZelRelations& out) const {
    const ZelObjectEntry host = hostObject();
    out.append({host.id.isNull() ? m_path.outermost() : host.id, ZelRelationKind::AnchorHost});
    for (const XoDbObjectId reference : host.path)
        out.append({reference, ZelRelationKind::AnchorHost});
}

// --- Carrying the entity ---

bool ZelDbPathAnchor::knows(const XoGeMatrix3d& hostFrame, const XoGeMatrix3d& entityFrame) const {
    return m_hostFrame && m_entityFrame && Zel::isSameFrame(*m_hostFrame, hostFrame) &&
           Zel::isSameFrame(*m_entityFrame, entityFrame);
}

bool ZelDbPathAnchor::knowsPlaces(const ZelDbAnchorableEntity& entity) const {
    const auto host = presentHostFrame();
    return host && knows(*host, entity.localToWorld());
}

ErrorStatus ZelDbPathAnchor::remember(const XoGeMatrix3d& hostFrame, const XoGeMatrix3d& entityFrame) {
    const bool isKnown = knows(hostFrame, entityFrame) && knowsHostShape();
    const ErrorStatus status = isKnown ? ErrorStatus::Ok : assertWritable();
    if (status == ErrorStatus::Ok && !isKnown) {
        m_hostFrame = hostFrame;
        m_entityFrame = entityFrame;
        m_hostShape = presentHostShape();
    }
    return status;
}

ErrorStatus ZelDbPathAnchor::rememberPlaces(const ZelDbAnchorableEntity& entity) {
    const auto host = presentHostFrame();
    return host ? remember(*host, entity.localToWorld()) : ErrorStatus::Ok;
}

ErrorStatus ZelDbPathAnchor::takePlaceOf(const ZelDbAnchorableEntity& entity) {
    const auto host = presentHostFrame();
    const std::optional<XoGeMatrix3d> hostBefore = formerHostFrame(), before = m_entityFrame;
    const ErrorStatus status = host ? remember(*host, entity.localToWorld()) : ErrorStatus::Ok;
    if (status != ErrorStatus::Ok || !host || !hostBefore || !before)
        return status;
    const bool hasHostMoved = !Zel::isSameFrame(*hostBefore, *host);
    if (hasHostMoved || !Zel::isSameFrame(*before, entity.localToWorld()))
        bringAlong(entity, *before, hasHostMoved ? motionOf(*hostBefore, *host) : XoGeMatrix3d::kIdentity);
    return status;
}

// The host and the entity are scaled together, so there is no motion to make up for afterwards.
ErrorStatus ZelDbPathAnchor::transformWithSizes(const XoGeMatrix3d&) {
    return forgetMotion();
}

ErrorStatus ZelDbPathAnchor::forgetMotion() {
    const ErrorStatus status = assertWritable();
    if (status == ErrorStatus::Ok) {
        m_hostFrame.reset();
        m_entityFrame.reset();
        m_hostShape.reset();
    }
    return status;
}

ErrorStatus ZelDbPathAnchor::bothMoved(const XoGeMatrix3d& motion) {
    const ErrorStatus status = assertWritable();
    if (status == ErrorStatus::Ok && m_hostFrame && m_entityFrame) {
        m_hostFrame = motion * *m_hostFrame;
        m_entityFrame = motion * *m_entityFrame;
    }
    return status;
}

ErrorStatus ZelDbPathAnchor::carry(ZelDbAnchorableEntity& entity, Motion motion) {
    const auto host = presentHostFrame();
    if (!host)
        return ErrorStatus::Ok;
    // Callers know the frame of a product entity only, so for other hosts a given one does not count.
    const bool knowsHostFrame = m_hostFrame && (m_entityFrame || hostId().isKindOf(ZelDbEntity::desc()));
    const std::optional<XoGeMatrix3d> hostBefore = knowsHostFrame ? formerHostFrame() : std::nullopt;
    if (hostBefore && !Zel::isSameFrame(*hostBefore, *host)) {
        const XoGeMatrix3d change = motionOf(*hostBefore, *host);
        const bool hasMovedAlong = m_entityFrame &&
                                   Zel::isSamePlace(Zel::originOf(change * *m_entityFrame), entity.location()) &&
                                   !Zel::isSameFrame(*m_entityFrame, entity.localToWorld());
        const XoGeMatrix3d carried = motion == Motion::Whole
                                         ? change * entity.localToWorld()
                                         : Zel::frameAt(entity.localToWorld(), change * entity.location());
        const XoGeMatrix3d before = hasMovedAlong ? *m_entityFrame : entity.localToWorld();
        const ErrorStatus status = hasMovedAlong ? ErrorStatus::Ok : entity.setCoordinateSystem(carried);
        if (status != ErrorStatus::Ok)
            return status;
        bringAlong(entity, before, change);
    }
    return remember(*host, entity.localToWorld());
}

// --- Filing ---

ErrorStatus ZelDbPathAnchor::fileOut(XoDbDwgFiler* filer) const {
    ZelDbAnchor::fileOut(filer);
    ZelClassVersion::write(filer, 2);
    Zel::writeFrame(*filer, m_hostFrame);
    Zel::writeFrame(*filer, m_entityFrame);
    filer->writeBool(m_hostShape.has_value());
    if (m_hostShape)
        m_hostShape->fileOut(*filer);
    return m_path.fileOut(*filer);
}

ErrorStatus ZelDbPathAnchor::fileIn(XoDbDwgFiler* filer) {
    int16_t version = 0;
    ErrorStatus status = ZelDbAnchor::fileIn(filer);
    if (status == ErrorStatus::Ok)
        status = ZelClassVersion::read(filer, version, 2);
    if (status != ErrorStatus::Ok)
        return status;
    m_hostFrame = Zel::readFrame(*filer);
    m_entityFrame = Zel::readFrame(*filer);
    bool hasShape = false;
    if (version >= 2)
        filer->readBool(hasShape);
    m_hostShape.reset();
    if (hasShape)
        m_hostShape.emplace().fileIn(*filer);
    return m_path.fileIn(*filer);
}

// --- Anchors of older drawings ---

ZelRmCString ZelDbRelatedAnchor::describe() const {
    return xoFormat(L"%s, with %d related objects", hostText(), m_related.length());
}

ErrorStatus ZelDbRelatedAnchor::fileOut(XoDbDwgFiler* filer) const {
    ZelDbPathAnchor::fileOut(filer);
    ZelClassVersion::write(filer, 1);
    return filer->writeIds(XoDbReferenceKind::SoftPointer, m_related);
}

ErrorStatus ZelDbRelatedAnchor::fileIn(XoDbDwgFiler* filer) {
    int16_t version = 0;
    ErrorStatus status = ZelDbPathAnchor::fileIn(filer);
    if (status == ErrorStatus::Ok)
        status = ZelClassVersion::read(filer, version, 1);
    return status == ErrorStatus::Ok ? filer->readIds(XoDbReferenceKind::SoftPointer, m_related) : status;
}

bool Zel::convertToAssociativeAnchor(XoDbObjectId anchor) {
    auto converted = std::make_unique<ZelDbObjectAnchor>();
    XoDbObjectId owner;
    if (const XoDbOpened<ZelDbRelatedAnchor> former(anchor); former) {
        converted->setStoredPath(former->storedPath());
        owner = former->ownerId();
    }
    const XoDbOpened<ZelDbAnchorableEntity> entity(owner, XoDb::OpenMode::ForWrite);
    return entity && entity->anchorId() == anchor && entity->setAnchor(std::move(converted)) == ErrorStatus::Ok;
}

void Zel::settleAnchor(XoDbObjectId id) {
    if (!id.isKindOf(ZelDbPathAnchor::desc()))
        return;
    const XoDbOpened<ZelDbPathAnchor> anchor(id, XoDb::OpenMode::ForWrite);
    const XoDbOpened<ZelDbAnchorableEntity> entity(anchor ? anchor->ownerId() : XoDbObjectId());
    if (entity && !anchor->knowsPlaces(*entity) && anchor->forgetMotion() == ErrorStatus::Ok)
        anchor->takePlaceOf(*entity);
}

void Zel::settleCopiedAnchor(XoDbObjectId original, XoDbObjectId copy) {
    if (!copy.isKindOf(ZelDbPathAnchor::desc()))
        return;
    {
        const XoDbOpened<ZelDbPathAnchor> anchor(copy, XoDb::OpenMode::ForWrite), former(original);
        const XoDbOpened<ZelDbAnchorableEntity> entity(anchor ? anchor->ownerId() : XoDbObjectId()),
            formerEntity(former ? former->ownerId() : XoDbObjectId());
        if (entity && formerEntity && anchor->hostId().isNull()) {
            anchor->bothMoved(entity->localToWorld() * formerEntity->localToWorld().inverse());
            return;
        }
    }
    settleAnchor(copy);
}

// The objects follow their hosts at the end of the command, and remember where these are.
void Zel::keepAnchoredInPlace(XoDbDatabase* db) {
    XoDbObjectIdArray hosts;
    for (const XoDbObjectId id : objectsOfClass(db, ZelDbPathAnchor::desc())) {
        const XoDbOpened<ZelDbPathAnchor> anchor(id, XoDb::OpenMode::ForWrite);
        const XoDbObjectId host = anchor ? anchor->storedPath().outermost() : XoDbObjectId();
        if (host.isKindOf(XoDbBlockReference::desc()) && anchor->forgetMotion() == ErrorStatus::Ok)
            hosts.append(host);
    }
    if (ZelUpdateController* const updates = zelBaseSession() ? zelBaseSession()->updates(db) : nullptr)
        updates->changed(hosts);
}

// Returns a frame at the centre of a circle or an arc whose X axis leads to where the curve starts.
static XoGeMatrix3d startFrame(const XoDbEntity& entity) {
    const auto* const arc = xoCast<XoDbArc>(&entity);
    return arc ? XoGeMatrix3d::rotation(arc->startAngle(), arc->normal(), arc->center()) *
                     Zel::frameAt(arc->getEcs(), arc->center())
               : Zel::frameOfHost(entity);
}

void Zel::noteTransformedInEdits(const XoDbObjectIdArray& transformed, const XoGeMatrix3d& motion,
                                 XoDbNewFrame::Cause cause) {
    std::unordered_map<XoDbObjectId, XoDbNewFrame> frames;
    for (const XoDbObjectId id : transformed) {
        const XoDbOpened<XoDbEntity> entity(hasOwnDirection(id) ? XoDbObjectId() : id);
        const std::unique_ptr<XoDbEntity> before(entity ? xoCast<XoDbEntity>(entity->clone()) : nullptr);
        if (!before || before->transformBy(motion.inverse()) != ErrorStatus::Ok)
            continue;
        XoDbNewFrame& frame = frames[id];
        frame = {.cause = cause, .former = motion * frameOfHost(*before), .now = frameOfHost(*entity)};
        if (cause == XoDbNewFrame::Cause::Turned && (id.isKindOf(XoDbCircle::desc()) || id.isKindOf(XoDbArc::desc())))
            frame.formerAlong = startFrame(*entity) * startFrame(*before).inverse() * frameOfHost(*before);
    }
    xodbNoteNewFramesInEdits(frames);
}

void Zel::followTurnedHosts(const XoDbObjectIdArray& moved, const XoGeMatrix3d& motion) {
    constexpr double kTolerance = 1e-9;
    const bool keepsSizes = motion.isScaledOrtho() && std::abs(motion.scale() - 1) <= kTolerance;
    XoDbDatabase* const drawing = moved.isEmpty() ? nullptr : moved.front().database();
    if (!drawing || (keepsSizes && hasSameAxes(motion, {})))
        return;
    if (motion.isScaledOrtho() && !xodbCurrentLongTransaction(*drawing).isNull())
        noteTransformedInEdits(moved, motion, keepsSizes ? XoDbNewFrame::Cause::Turned : XoDbNewFrame::Cause::Scaled);
    if (!keepsSizes || drawing->dbInstanceCount(ZelDbPathAnchor::desc()) == 0)
        return;
    ZelRelationGraph* const graph = zelBaseSession()->relationGraph(drawing);
    const std::unordered_set<XoDbObjectId> all(moved.begin(), moved.end());
    for (const XoDbObjectId host : moved) {
        XoDbObjectIdArray followers;
        if (graph && !hasOwnDirection(host))
            graph->referringTo(host, followers);
        for (const XoDbObjectId id : followers) {
            const XoDbOpened<ZelDbAnchorableEntity> entity(all.contains(id) ? XoDbObjectId() : id);
            const XoDbOpened<ZelDbPathAnchor> anchor(entity ? entity->anchorId() : XoDbObjectId(),
                                                     XoDb::OpenMode::ForWrite);
            if (anchor && anchor->hostId() == host)
                anchor->hostMoved(motion);  // If this fails, the entity stays where it is.
        }
    }
}
