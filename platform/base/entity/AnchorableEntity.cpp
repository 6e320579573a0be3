#include "base/entity/AnchorableEntity.h"

#include "base/anchors/Anchor.h"
#include "host/db/Database.h"
#include "host/ge/Curves3d.h"

using Volo::ErrorStatus;
using XoDb::OpenMode;

ZEL_DB_CLASS_BODY(ZelDbAnchorableEntity, ZelDbEntity, nullptr, nullptr)

ZelDbAnchorableEntity::ZelDbAnchorableEntity() = default;
ZelDbAnchorableEntity::~ZelDbAnchorableEntity() = default;

// --- Owning the anchor ---

ErrorStatus ZelDbAnchorableEntity::setAnchor(std::unique_ptr<ZelDbAnchor> anchor) {
    if (!anchor)
        return ErrorStatus::NullObject;
    if (!canBeAnchored())
        return ErrorStatus::NotApplicable;
    ErrorStatus status = releaseAnchor();
    if (status == ErrorStatus::Ok)
        status = adoptAnchor(std::move(anchor));
    return status == ErrorStatus::Ok ? updateFromAnchor() : status;
}

ErrorStatus ZelDbAnchorableEntity::adoptAnchor(std::unique_ptr<ZelDbAnchor> anchor) {
    if (const ErrorStatus status = assertWritable(); status != ErrorStatus::Ok)
        return status;
    if (!isPersistent()) {
        m_freeAnchor = std::move(anchor);
        return ErrorStatus::Ok;
    }
    const ErrorStatus status = database()->addObject(anchor.get(), id(), m_anchorId);
    return status == ErrorStatus::Ok ? anchor.release()->close() : status;
}

ErrorStatus ZelDbAnchorableEntity::releaseAnchor() {
    if (!isAnchored())
        return ErrorStatus::Ok;
    if (m_openCount > 0)
        return ErrorStatus::OpenForReadElsewhere;
    if (const ErrorStatus status = assertWritable(); status != ErrorStatus::Ok)
        return status;
    if (const ZelOpenedAnchor anchor(*this, OpenMode::ForWrite); anchor && anchor->isPersistent())
        anchor->erase();
    m_anchorId = {};
    m_freeAnchor.reset();
    return ErrorStatus::Ok;
}

ZelDbAnchor* ZelDbAnchorableEntity::openAnchor() const {
    if (m_openCount == 0) {
        m_openAnchor = m_freeAnchor.get();
        if (!m_openAnchor && xodbOpenObject(m_openAnchor, m_anchorId, OpenMode::ForRead) != ErrorStatus::Ok)
            return nullptr;
    }
    ++m_openCount;
    return m_openAnchor;
}

void ZelDbAnchorableEntity::closeAnchor() const {
    if (m_openCount > 0 && --m_openCount == 0 && m_openAnchor->isPersistent())
        m_openAnchor->close();
}

void ZelDbAnchorableEntity::subAppended() {
    ZelDbEntity::subAppended();
    if (m_freeAnchor)
        adoptAnchor(std::move(m_freeAnchor));  // cannot fail: the entity has just been added and is open for write
}

ErrorStatus ZelDbAnchorableEntity::copyFrom(const XoRxObject* other) {
    const auto* const source = xoCast<ZelDbAnchorableEntity>(other);
    if (!source || source == this || source->isA() != isA())
        return ZelDbEntity::copyFrom(other);
    ErrorStatus status = releaseAnchor();
    if (status == ErrorStatus::Ok)
        status = ZelDbEntity::copyFrom(other);
    const ZelOpenedAnchor anchor(*source);
    if (status != ErrorStatus::Ok || !anchor)
        return status;
    return adoptAnchor(std::unique_ptr<ZelDbAnchor>(xoCast<ZelDbAnchor>(anchor->clone())));
}

// --- Following the anchor ---

ErrorStatus ZelDbAnchorableEntity::updateFromAnchor(bool redraw) {
    refresh(redraw);
    const ZelOpenedAnchor anchor(*this, OpenMode::ForWrite);
    return anchor ? applyAnchor(*anchor) : ErrorStatus::Ok;
}

ErrorStatus ZelDbAnchorableEntity::applyAnchor(ZelDbAnchor& anchor) {
    return anchor.place(*this);
}

ErrorStatus ZelDbAnchorableEntity::refreshAnchor() {
    if (const ZelOpenedAnchor anchor(*this, OpenMode::ForWrite); anchor)
        anchor->hostReplaced();
    return assertWritable();
}

ErrorStatus ZelDbAnchorableEntity::setLocation(const XoGePoint3d& location) {
    ErrorStatus status = ZelDbEntity::setLocation(location);
    const ZelOpenedAnchor anchor(*this, OpenMode::ForWrite);
    if (status == ErrorStatus::Ok && anchor)
        status = anchor->takePlaceOf(*this);
    return status == ErrorStatus::Ok && anchor ? applyAnchor(*anchor) : status;
}

void ZelDbAnchorableEntity::follow(XoDbObjectId) {
    updateFromAnchor();  // if that fails the entity stays where it is
}

std::unique_ptr<XoGeCurve3d> ZelDbAnchorableEntity::getCurve() const {
    XoGePoint3d corner;
    XoGeVector3d edges[3];
    if (!localExtents(corner, edges) || edges[0].isZeroLength())
        return nullptr;
    const XoGePoint3d start = corner + edges[1] * 0.5;
    return std::make_unique<XoGeLineSeg3d>(localToWorld() * start, localToWorld() * (start + edges[0]));
}

// --- Filing ---

ErrorStatus ZelDbAnchorableEntity::fileOut(XoDbDwgFiler* filer) const {
    ZelDbEntity::fileOut(filer);
    ZelClassVersion::write(filer, 1);
    return filer->writeHardOwnerId(m_anchorId);
}

ErrorStatus ZelDbAnchorableEntity::fileIn(XoDbDwgFiler* filer) {
    int16_t version = 0;
    ErrorStatus status = ZelDbEntity::fileIn(filer);
    if (status == ErrorStatus::Ok)
        status = ZelClassVersion::read(filer, version, 1);
    return status == ErrorStatus::Ok ? filer->readHardOwnerId(m_anchorId) : status;
}
