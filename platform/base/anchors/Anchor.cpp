/*
 * Keeps the link from an anchor to its host and files it with the drawing. Each class here reports
 * its links through relations(), and referencesObject() answers from that list, so an override
 * which adds hosts of that kind changes the answer too.
 */
#include "base/anchors/Anchor.h"

#include "base/data/Access.h"
#include "base/entity/AnchorableEntity.h"
#include "base/relations/FollowingOrder.h"
#include "host/db/Opened.h"

using Volo::ErrorStatus;

ZEL_DB_CLASS_BODY(ZelDbAnchor, ZelDbObject, nullptr, nullptr)

ErrorStatus ZelDbAnchor::setHostId(XoDbObjectId host) {
    // The owner is the anchored entity. A host that already follows it would close a circle in
    // which each waits for the other.
    return Zel::isAnchoredTo(host, ownerId()) ? ErrorStatus::InvalidInput : assign(m_host, host);
}

bool ZelDbAnchor::referencesObject(XoDbObjectId id) const {
    ZelRelations named;
    relations(named);
    return named.contains({id, ZelRelationKind::AnchorHost});
}

bool ZelDbAnchor::areTogether(XoDbObjectId host, const ZelDbAnchorableEntity& entity) {
    const XoDbOpened<XoDbEntity> opened(host);
    // A host that cannot be opened, or an entity not yet in a drawing, counts as together.
    return !opened || !entity.isPersistent() || opened->ownerId() == entity.ownerId();
}

// An erased host is null once the drawing has been reopened.
ZelRmCString ZelDbAnchor::hostHandle() const {
    const XoDbObjectId host = hostId();
    return host.isNull() || host.isErased() ? ZelRmCString(L"(erased)") : Zel::handleText(host);
}

void ZelDbAnchor::relations(ZelRelations& out) const {
    out.append({m_host, ZelRelationKind::AnchorHost});
}

ErrorStatus ZelDbAnchor::fileOut(XoDbDwgFiler* filer) const {
    ZelDbObject::fileOut(filer);
    // The version stands between the base data and the own data, so fileIn must read in this
    // order.
    ZelClassVersion::write(filer, 1);
    return filer->writeSoftPointerId(m_host);
}

ErrorStatus ZelDbAnchor::fileIn(XoDbDwgFiler* filer) {
    int16_t version = 0;
    ZelDbObject::fileIn(filer);
    const ErrorStatus status = ZelClassVersion::read(filer, version, 1);
    return status == ErrorStatus::Ok ? filer->readSoftPointerId(m_host) : status;
}
