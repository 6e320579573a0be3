#include "base/anchors/ObjectAnchor.h"

#include "base/anchors/Frames.h"
#include "base/data/Access.h"
#include "base/entity/AnchorableEntity.h"
#include "base/properties/PathSets.h"
#include "base/relations/FollowingOrder.h"
#include "host/db/Opened.h"
#include "system/text/Format.h"

using Volo::ErrorStatus;

ZEL_DB_CLASS_BODY(ZelDbPathAnchor, ZelDbAnchor, nullptr, nullptr)
ZEL_DB_CLASS_BODY(ZelDbObjectAnchor, ZelDbPathAnchor, xorxMake<ZelDbObjectAnchor>, L"ZEL_OBJECT_ANCHOR")
ZEL_DB_CLASS_BODY(ZelDbRelatedAnchor, ZelDbPathAnchor, xorxMake<ZelDbRelatedAnchor>, L"ZEL_RELATED_ANCHOR")

// --- The host ---

ErrorStatus ZelDbPathAnchor::setHostObjectPath(XoDbObjectId host, const XoDbObjectIdArray& path) {
    if (!host.isKindOf(XoDbEntity::desc()) || Zel::isAnchoredTo(host, ownerId()))
        return ErrorStatus::InvalidInput;
    const bool hadHost = !m_path.isEmpty();
    const ErrorStatus status = setStoredPath(ZelStoredPath(path, host));
    if (status == ErrorStatus::Ok && hadHost) {
        m_hostFrame.reset();
        m_workingPath = {};
    }
    return status;
}

ErrorStatus ZelDbPathAnchor::setHostTransform(const XoGeMatrix3d& hostFrame) {
    return hostFrame.isSingular() ? ErrorStatus::InvalidInput : assign(m_hostFrame, Zel::withUnitAxes(hostFrame));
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
    return Zel::withUnitAxes(entry.toWorld() * host->frame());
}

ZelRmCString ZelDbPathAnchor::hostText() const {
    const ZelObjectEntry host = hostObject();
    if (!host.isPresent())
        return L"an object that cannot be found";
    const ZelRmCString object = xoFormat(L"object %s", Zel::handleText(host.id));
    return host.path.isEmpty() ? object : ZelRmCString(xoFormat(L"%s in %s", object, Zel::pathText(host.path)));
}

ErrorStatus ZelDbPathAnchor::setWorkingPath(const ZelStoredPath& path, bool follows) {
    const ErrorStatus status = assign(m_workingPath, path);
    return status == ErrorStatus::Ok ? assign(m_followsCopy, follows) : status;
}

void ZelDbPathAnchor::relations(ZelRelations& out) const {
    const ZelObjectEntry host = hostObject();
    out.append({host.id.isNull() ? m_path.outermost() : host.id, ZelRelationKind::AnchorHost});
    for (const ZelObjectEntry& entry : {host, presentPath().resolve().value_or(ZelObjectEntry())})
        for (const XoDbObjectId reference : entry.path)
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
    const bool isKnown = knows(hostFrame, entityFrame);
    const ErrorStatus status = isKnown ? ErrorStatus::Ok : assertWritable();
    if (status == ErrorStatus::Ok && !isKnown) {
        m_hostFrame = hostFrame;
        m_entityFrame = entityFrame;
    }
    return status;
}

ErrorStatus ZelDbPathAnchor::rememberPlaces(const ZelDbAnchorableEntity& entity) {
    const auto host = presentHostFrame();
    return host ? remember(*host, entity.localToWorld()) : ErrorStatus::Ok;
}

ErrorStatus ZelDbPathAnchor::takePlaceOf(const ZelDbAnchorableEntity& entity) {
    const auto host = presentHostFrame();
    const std::optional<XoGeMatrix3d> hostBefore = m_hostFrame, before = m_entityFrame;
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
    const std::optional<XoGeMatrix3d> hostBefore = knowsHostFrame ? m_hostFrame : std::nullopt;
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

// One earlier version also stored the shape of a host in another drawing.
static void skipHostShape(XoDbDwgFiler& filer) {
    bool hasShape = false, hasOwnDirection = false;
    std::wstring className;
    XoGeMatrix3d frame;
    XoGePoint3d point;
    size_t count = 0;
    if (filer.readBool(hasShape) != ErrorStatus::Ok || !hasShape)
        return;
    filer.readString(className);
    filer.readMatrix3d(frame);
    filer.readBool(hasOwnDirection);
    filer.readCount(count);
    for (size_t i = 0; i < count; ++i)
        filer.readPoint3d(point);
}

ErrorStatus ZelDbPathAnchor::fileOut(XoDbDwgFiler* filer) const {
    ZelDbAnchor::fileOut(filer);
    ZelClassVersion::write(filer, 3);
    Zel::writeFrame(*filer, m_hostFrame);
    Zel::writeFrame(*filer, m_entityFrame);
    m_path.fileOut(*filer);
    m_workingPath.fileOut(*filer);
    return filer->writeBool(m_followsCopy);
}

ErrorStatus ZelDbPathAnchor::fileIn(XoDbDwgFiler* filer) {
    int16_t version = 0;
    ErrorStatus status = ZelDbAnchor::fileIn(filer);
    if (status == ErrorStatus::Ok)
        status = ZelClassVersion::read(filer, version, 3);
    if (status != ErrorStatus::Ok)
        return status;
    m_hostFrame = Zel::readFrame(*filer);
    if (m_hostFrame)
        m_hostFrame = Zel::withUnitAxes(*m_hostFrame);  // Earlier versions stored the scale of block references.
    m_entityFrame = Zel::readFrame(*filer);
    if (version == 2)
        skipHostShape(*filer);
    status = m_path.fileIn(*filer);
    m_workingPath = {};
    m_followsCopy = false;
    if (version >= 3) {
        m_workingPath.fileIn(*filer);
        status = filer->readBool(m_followsCopy);
    }
    return status;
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

void Zel::adoptCopiedHost(XoDbObjectId original, XoDbObjectId copy) {
    const XoDbOpened<ZelDbPathAnchor> former(original), anchor(copy);
    const ZelStoredPath host = anchor ? anchor->workingPath() : ZelStoredPath();
    if (!former || host == former->workingPath() || anchor->upgradeOpen() != ErrorStatus::Ok)
        return;
    const XoDbObjectId data = findPropertySetHolder(former->storedPath().resolve().value_or(ZelObjectEntry()));
    if (!data.isNull())
        copyPropertySets(data, host);  // The original keeps them outside the edit.
    anchor->setStoredPath(host);
    anchor->setWorkingPath({}, false);
}
