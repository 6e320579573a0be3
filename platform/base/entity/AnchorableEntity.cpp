/*
 * Keeps an entity and its anchor together while the entity is created, copied, moved and filed.
 * The anchor is held in memory until the entity enters a drawing, and from then on it is a
 * database object known by its id. Access to it goes through openAnchor and closeAnchor, which
 * share one pointer and a count between nested users. A new location is settled with the anchor at
 * once, whereas a transformation only queues the entity for a later update.
 */
#include "base/entity/AnchorableEntity.h"

#include "base/anchors/Anchor.h"
#include "base/anchors/Frames.h"
#include "base/app/EditorServices.h"
#include "base/display/CollectingStreams.h"
#include "base/geometry/Constants.h"
#include "base/relations/FollowingOrder.h"
#include "base/session/Session.h"
#include "host/db/Database.h"
#include "host/ge/Curves3d.h"

using Volo::ErrorStatus;
using XoDb::OpenMode;

ZEL_DB_CLASS_BODY(ZelDbAnchorableEntity, ZelDbEntity, nullptr, nullptr)

namespace {

// An oblique direction, in which the stream sees the height that is missing in a view from above.
constexpr XoGeVector3d kModelView(1, 1, 1);

// A conversion of units scales anchors and hosts like their entities, so nothing has to be updated afterwards.
bool isUnderConversion(const XoDbDatabase* db) {
    const ZelDatabaseDataZelBase* const data = zelBaseSession() ? zelBaseSession()->databaseData(db) : nullptr;
    return data && data->underConversion;
}

}  // namespace

ZelDbAnchorableEntity::ZelDbAnchorableEntity() = default;
ZelDbAnchorableEntity::~ZelDbAnchorableEntity() = default;

// --- Owning the anchor ---

ErrorStatus ZelDbAnchorableEntity::checkAnchor(const ZelDbAnchor* anchor) const {
    if (!anchor)
        return ErrorStatus::NullObject;
    if (!canBeAnchored())
        return ErrorStatus::NotApplicable;
    // A host that follows this entity would close a circle in which each one moves the other.
    return Zel::isAnchoredTo(anchor->hostId(), id()) ? ErrorStatus::InvalidInput : ErrorStatus::Ok;
}

// The check comes first, so that a refused anchor leaves the present one in place. The old anchor
// has to go before the new one is adopted, because adoptAnchor overwrites the reference without
// erasing anything.
ErrorStatus ZelDbAnchorableEntity::setAnchor(std::unique_ptr<ZelDbAnchor> anchor) {
    ErrorStatus status = checkAnchor(anchor.get());
    if (status == ErrorStatus::Ok)
        status = releaseAnchor();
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
    // Once added, the anchor belongs to the database, so the pointer is released and the object
    // closed. If adding fails, the unique_ptr still owns the anchor and deletes it.
    const ErrorStatus status = database()->addObject(anchor.get(), id(), m_anchorId);
    return status == ErrorStatus::Ok ? anchor.release()->close() : status;
}

ErrorStatus ZelDbAnchorableEntity::releaseAnchor() {
    if (!isAnchored())
        return ErrorStatus::Ok;
    // Somebody still holds the pointer from openAnchor, which would dangle if the anchor were
    // removed now.
    if (m_openCount > 0)
        return ErrorStatus::OpenForReadElsewhere;
    if (const ErrorStatus status = assertWritable(); status != ErrorStatus::Ok)
        return status;
    // An anchor in the drawing is erased, a free one is deleted by the reset below. The scope must
    // end before that reset, because closeAnchor still reads the open anchor.
    if (const ZelOpenedAnchor anchor(*this, OpenMode::ForWrite); anchor && anchor->isPersistent())
        anchor->erase();
    m_anchorId = {};
    m_freeAnchor.reset();
    return ErrorStatus::Ok;
}

// Only the outermost call opens the anchor, and always for read; ZelOpenedAnchor upgrades it if
// necessary. Two nested scopes raise the count to 2, and the anchor is closed when it is back at
// 0. A failed call leaves the count at 0 and must not be matched by closeAnchor.
ZelDbAnchor* ZelDbAnchorableEntity::openAnchor() const {
    if (m_openCount == 0) {
        m_openAnchor = m_freeAnchor.get();
        if (!m_openAnchor && xodbOpenObject(m_openAnchor, m_anchorId, OpenMode::ForRead) != ErrorStatus::Ok)
            return nullptr;
    }
    ++m_openCount;
    return m_openAnchor;
}

// A free anchor was never opened through the database, so it isn't closed either.
void ZelDbAnchorableEntity::closeAnchor() const {
    if (m_openCount > 0 && --m_openCount == 0 && m_openAnchor->isPersistent())
        m_openAnchor->close();
}

void ZelDbAnchorableEntity::subAppended() {
    ZelDbEntity::subAppended();
    if (!m_freeAnchor)
        return;
    adoptAnchor(std::move(m_freeAnchor));  // cannot fail: the entity has just been added and is open for write
    queueAnchorUpdate();                   // the entity can be a copy that was moved before it was added
}

ErrorStatus ZelDbAnchorableEntity::copyFrom(const XoRxObject* other) {
    const auto* const source = xoCast<ZelDbAnchorableEntity>(other);
    // With a source of another class, or the entity itself, the base class decides alone and the
    // present anchor stays.
    if (!source || source == this || source->isA() != isA())
        return ZelDbEntity::copyFrom(other);
    ErrorStatus status = releaseAnchor();
    if (status == ErrorStatus::Ok)
        status = ZelDbEntity::copyFrom(other);
    const ZelOpenedAnchor anchor(*source);
    if (status != ErrorStatus::Ok || !anchor)
        return status;
    // The clone goes into the drawing or stays free, depending on where this entity is, not on
    // where the source is.
    return adoptAnchor(std::unique_ptr<ZelDbAnchor>(xoCast<ZelDbAnchor>(anchor->clone())));
}

// --- Following the anchor ---

ErrorStatus ZelDbAnchorableEntity::updateFromAnchor(bool redraw) {
    // Comes before the anchor is opened, so that an entity without an anchor is redrawn as well.
    refresh(redraw);
    const ZelOpenedAnchor anchor(*this, OpenMode::ForWrite);
    return anchor ? applyAnchor(*anchor) : ErrorStatus::Ok;
}

ErrorStatus ZelDbAnchorableEntity::applyAnchor(ZelDbAnchor& anchor) {
    // An anchor in another space doesn't move the entity, and that is not an error.
    return anchor.isInSpaceOf(*this) ? anchor.place(*this) : ErrorStatus::Ok;
}

ErrorStatus ZelDbAnchorableEntity::refreshAnchor() {
    if (const ZelOpenedAnchor anchor(*this, OpenMode::ForWrite); anchor)
        anchor->hostReplaced();
    // Marks the entity as modified too, so that it is redrawn with its new host.
    return assertWritable();
}

// First moves the entity freely, then lets the anchor derive its own values from that place, and
// finally lets the anchor place the entity. If (5, 2, 0) is requested and the anchor puts the
// entity at (5, 0, 0), the two points differ and the entity is reported as held.
ErrorStatus ZelDbAnchorableEntity::setLocation(const XoGePoint3d& location) {
    ErrorStatus status = ZelDbEntity::setLocation(location);
    const ZelOpenedAnchor anchor(*this, OpenMode::ForWrite);
    if (status == ErrorStatus::Ok && anchor && anchor->isInSpaceOf(*this))
        status = anchor->takePlaceOf(*this);
    queueAnchorUpdate();  // the same command can still move the host
    if (status != ErrorStatus::Ok || !anchor)
        return status;
    status = applyAnchor(*anchor);
    if (!Zel::isSamePlace(this->location(), location))
        reportAsHeld();
    return status;
}

ErrorStatus ZelDbAnchorableEntity::subTransformBy(const XoGeMatrix3d& matrix) {
    const ErrorStatus status = ZelDbEntity::subTransformBy(matrix);
    // Unlike setLocation, this doesn't pass the new position to the anchor.
    if (status == ErrorStatus::Ok)
        queueAnchorUpdate();
    return status;
}

ErrorStatus ZelDbAnchorableEntity::transformedCopy(const XoGeMatrix3d& matrix, XoDbEntity*& copy) const {
    const ErrorStatus status = ZelDbEntity::transformedCopy(matrix, copy);
    if (status != ErrorStatus::Ok)
        return status;
    // The copy is a clone of this entity and not yet in a drawing, so the cast holds and its
    // anchor, if any, is the free one. The anchor is scaled along with the copy.
    const auto& anchor = static_cast<ZelDbAnchorableEntity&>(*copy).m_freeAnchor;
    return anchor ? anchor->transformWithSizes(matrix) : ErrorStatus::Ok;
}

void ZelDbAnchorableEntity::queueAnchorUpdate() const {
    // A free anchor has no id. Its update is queued by subAppended when the entity enters a
    // drawing.
    if (m_anchorId.isNull() || isUnderConversion(database()))
        return;
    ZelAppEditorServices* const services = ZelAppEditorServices::get();
    if (XoDbObjectIdArray* const queue = services ? services->getAnchorIdListC(database()) : nullptr)
        queue->append(id());
}

void ZelDbAnchorableEntity::reportAsHeld() const {
    ZelAppEditorServices* const services = m_anchorId.isNull() ? nullptr : ZelAppEditorServices::get();
    if (XoDbObjectIdArray* const held = services ? services->getAnchorIdListA(database()) : nullptr)
        held->append(id());
}

void ZelDbAnchorableEntity::follow(XoDbObjectId) {
    // Redraws in any case, because a leader can show the host's position. If this fails, the entity stays where it is.
    updateFromAnchor(isAnchored());
}

// --- Shape ---

void ZelDbAnchorableEntity::draw(ZelStreamVolo& stream) {
    ZelDbEntity::draw(stream);
    // Graphics such as a leader make no sense between different spaces, so they are left out
    // there.
    if (const ZelOpenedAnchor anchor(*this); anchor && anchor->isInSpaceOf(*this))
        anchor->draw(*this, stream);
}

XoDbExtents ZelDbAnchorableEntity::extentsSeenFrom(const XoGeVector3d& toViewer) const {
    return extentsSeenFrom(toViewer, [this](ZelStreamVolo& stream) {
        stream.pushModelTransform(worldToLocal());
        stream.drawRepresentations(*this);
    });
}

XoDbExtents ZelDbAnchorableEntity::extentsSeenFrom(const XoGeVector3d& toViewer,
                                                   const ZelDispItem::Graphics& draw) const {
    // An entity outside a drawing borrows the working database. Layers and masks are ignored, so
    // that hiding a layer doesn't change the box to which anchors align.
    ZelStreamExtents stream(database() ? database() : xodbWorkingDatabase());
    stream.setHonourLayers(false);
    stream.setHonourMasks(false);
    stream.pushViewDirection(toViewer);
    draw(stream);
    return stream.extents();
}

// Takes x and y from the plan and z from the model. If the plan covers (2, 3, 0) to (6, 5, 0) and
// the model reaches from z = 0 to 2.5, the points (2, 3, 0) and (2, 3, 2.5) are added. This
// extends the height without widening the plan. If nothing is visible in the plan, the height is
// added at the origin.
XoDbExtents ZelDbAnchorableEntity::extentsWithHeight(const ZelDispItem::Graphics& draw) const {
    XoDbExtents box = extentsSeenFrom(XoGeVector3d::kZAxis, draw);
    const XoDbExtents model = extentsSeenFrom(kModelView, draw);
    const XoGePoint3d corner = box.isEmpty() ? XoGePoint3d() : box.minPoint();
    if (!model.isEmpty())
        for (const XoGePoint3d& end : {model.minPoint(), model.maxPoint()})
            box.addPoint({corner.x, corner.y, end.z});
    return box;
}

// In contrast to extentsWithHeight, the whole model box is added, so it can also widen the plan.
XoDbExtents ZelDbAnchorableEntity::anchoredExtents() const {
    XoDbExtents box = extentsSeenFrom(XoGeVector3d::kZAxis);
    box.addExt(extentsSeenFrom(kModelView));
    return box;
}

ErrorStatus ZelDbAnchorableEntity::fitToSize(const XoGeVector3d&) {
    return ErrorStatus::Ok;
}

bool ZelDbAnchorableEntity::isSize(const XoGeVector3d& size) {
    // NaN fails the comparisons. As all three are positive, an infinite component cannot cancel
    // out, and testing the sum is enough.
    return size.x > 0 && size.y > 0 && size.z > 0 && std::isfinite(size.x + size.y + size.z);
}

// Values up to smallLength, including negative ones, count as not given. A size of (0, 3, 0) with
// a present size of (1, 2, 4) gives (1, 3, 4).
XoGeVector3d ZelDbAnchorableEntity::sizeOrPresent(const XoGeVector3d& size, const XoGeVector3d& present) {
    const auto choose = [](double wanted, double kept) { return wanted > ZelGe::smallLength ? wanted : kept; };
    return {choose(size.x, present.x), choose(size.y, present.y), choose(size.z, present.z)};
}

std::unique_ptr<XoGeCurve3d> ZelDbAnchorableEntity::getCurve() const {
    XoGePoint3d corner;
    XoGeVector3d edges[3];
    if (!localExtents(corner, edges) || edges[0].isZeroLength())
        return nullptr;
    // For a base of 4 by 2 with its corner at the origin, the line runs from (0, 1, 0) to (4, 1,
    // 0) in own coordinates.
    const XoGePoint3d start = corner + edges[1] * 0.5;
    return std::make_unique<XoGeLineSeg3d>(localToWorld() * start, localToWorld() * (start + edges[0]));
}

// --- Filing ---

ErrorStatus ZelDbAnchorableEntity::fileOut(XoDbDwgFiler* filer) const {
    // fileIn must read in this same order. Only the id is written, so a free anchor is not filed
    // with the entity.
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
