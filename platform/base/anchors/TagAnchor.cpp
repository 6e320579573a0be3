/*
 * Placing a tag ends in refilling its texts from the object at the stored path. A free tag records
 * its places before that. A constrained tag is first carried along with its host, within the
 * host's space or, for a tag on a sheet, by way of the viewport. If this first step fails, the
 * texts are not refilled.
 */
#include "base/anchors/TagAnchor.h"

#include "base/anchors/Frames.h"
#include "base/entity/AnchorableEntity.h"
#include "base/properties/LeaderEnds.h"
#include "base/properties/Tags.h"
#include "host/db/Opened.h"
#include "host/db/entities/Viewport.h"
#include "system/text/Format.h"

using Volo::ErrorStatus;

ZEL_DB_CLASS_BODY(ZelDbTagAnchor, ZelDbPathAnchor, nullptr, nullptr)
ZEL_DB_CLASS_BODY(ZelDbFreeTagAnchor, ZelDbTagAnchor, xorxMake<ZelDbFreeTagAnchor>, L"ZEL_FREE_TAG_ANCHOR")
ZEL_DB_CLASS_BODY(ZelDbConstrainedTagAnchor, ZelDbTagAnchor, xorxMake<ZelDbConstrainedTagAnchor>,
                  L"ZEL_CONSTRAINED_TAG_ANCHOR")

ErrorStatus ZelDbTagAnchor::place(ZelDbAnchorableEntity& entity) {
    return Zel::refillTagTexts(entity, storedPath());
}

void ZelDbTagAnchor::relations(ZelRelations& out) const {
    ZelDbPathAnchor::relations(out);
    out.append({storedPath().resolve().value_or(ZelObjectEntry()).id, ZelRelationKind::TaggedObject});
}

void ZelDbTagAnchor::bringAlong(const ZelDbAnchorableEntity& tag, const XoGeMatrix3d& before,
                                const XoGeMatrix3d& hostMotion) {
    Zel::moveLeadersAlong(tag, before, hostMotion);
}

ErrorStatus ZelDbFreeTagAnchor::place(ZelDbAnchorableEntity& entity) {
    const ErrorStatus status = rememberPlaces(entity);
    return status == ErrorStatus::Ok ? ZelDbTagAnchor::place(entity) : status;
}

ZelRmCString ZelDbFreeTagAnchor::describe() const {
    return xoFormat(L"%s, as a free tag", hostText());
}

ZelRmCString ZelDbConstrainedTagAnchor::describe() const {
    return xoFormat(L"%s, as a constrained tag", hostText());
}

ErrorStatus ZelDbConstrainedTagAnchor::place(ZelDbAnchorableEntity& entity) {
    // The call names ZelDbPathAnchor because the override in ZelDbTagAnchor always returns true.
    // Without the qualifier, a tag with no viewport would also be carried by a host in another
    // space.
    const bool isCarried = m_viewport || ZelDbPathAnchor::isInSpaceOf(entity);
    const ErrorStatus status =
        isCarried ? carry(entity, m_hasFixedRotation ? Motion::LocationOnly : Motion::Whole) : ErrorStatus::Ok;
    return status == ErrorStatus::Ok ? ZelDbTagAnchor::place(entity) : status;
}

XoGeMatrix3d ZelDbConstrainedTagAnchor::motionOf(const XoGeMatrix3d& hostBefore, const XoGeMatrix3d& hostNow) const {
    if (!m_viewport)
        return ZelDbTagAnchor::motionOf(hostBefore, hostNow);
    // A viewport that is gone leaves a null id here. The tag then stays put and does not fall back
    // to the motion in the model.
    const XoDbOpened<XoDbViewport> viewport(*m_viewport);
    if (!viewport)
        return XoGeMatrix3d::kIdentity;
    // Both frames go to the sheet before they are compared, so the viewport's scale shortens the
    // distance but does not resize the tag. At 1:50, a host that moves 100 units along X moves the
    // tag by 2.
    const XoGeMatrix3d before = viewport->modelToSheet() * hostBefore, now = viewport->modelToSheet() * hostNow;
    XoGeMatrix3d motion = now * before.inverse();
    if (!(motion * XoGeVector3d::kZAxis).isEqualTo(XoGeVector3d::kZAxis))  // must not turn the tag out of the sheet
        motion = XoGeMatrix3d::translation(Zel::originOf(now) - Zel::originOf(before));
    // Z is passed as 0 so that a change of height cannot lift the tag off the sheet.
    return Zel::frameAt(motion, {motion.translation().x, motion.translation().y, 0});
}

ErrorStatus ZelDbConstrainedTagAnchor::fileOut(XoDbDwgFiler* filer) const {
    ZelDbTagAnchor::fileOut(filer);
    ZelClassVersion::write(filer, 2);
    filer->writeBool(m_hasFixedRotation);
    // The id is written even without a viewport, which keeps the layout fixed. The flag tells that
    // case from a viewport that is gone, as both give a null id.
    filer->writeBool(m_viewport.has_value());
    return filer->writeId(XoDbReferenceKind::SoftPointer, m_viewport.value_or(XoDbObjectId()));
}

ErrorStatus ZelDbConstrainedTagAnchor::fileIn(XoDbDwgFiler* filer) {
    int16_t version = 0;
    ErrorStatus status = ZelDbTagAnchor::fileIn(filer);
    if (status == ErrorStatus::Ok)
        status = ZelClassVersion::read(filer, version, 2);
    if (status == ErrorStatus::Ok)
        status = filer->readBool(m_hasFixedRotation);
    // This comes before the early return, or an object that reads version 1 data would keep its
    // old viewport.
    m_viewport.reset();
    if (status != ErrorStatus::Ok || version < 2)
        return status;
    bool isOnSheet = false;
    XoDbObjectId viewport;
    filer->readBool(isOnSheet);
    status = filer->readId(XoDbReferenceKind::SoftPointer, viewport);
    if (isOnSheet)
        m_viewport = viewport;
    return status;
}
