/*
 * Makes the anchors that tie tags to objects, and turns a tag along its object when the kind asks
 * for it. Both entry points get their anchor from newAnchorOn(). createTagAnchor() hands it to the
 * caller and leaves the tag without it, whereas anchorNewTag() sets it on the tag and prints a
 * message on failure.
 */
#include "schedule/tags/TagAnchoring.h"

#include "app/subsystems/Schedule.h"
#include "base/blocks/MvBlockRef.h"
#include "base/properties/TagSettings.h"
#include "base/units/Ucs.h"
#include "host/db/Opened.h"
#include "schedule/tags/TagGeometry.h"
#include "schedule/tags/TagTexts.h"
#include "util/text/CoreTexts.h"

using Volo::ErrorStatus;

namespace {

std::unique_ptr<ZelDbTagAnchor> newAnchorOn(const ZelObjectEntry& object, const ZelTagAnchorKind& kind) {
    std::unique_ptr<ZelDbTagAnchor> anchor = std::make_unique<ZelDbFreeTagAnchor>();
    if (kind.isConstrained) {
        auto constrained = std::make_unique<ZelDbConstrainedTagAnchor>();
        // The anchor stores the opposite of the flag: a tag that turns with its object has no
        // fixed rotation.
        constrained->setFixedRotation(!kind.rotatesWithObject);
        if (!kind.viewport.isNull())
            constrained->setViewport(kind.viewport);
        anchor = std::move(constrained);
    }
    return anchor->attachTo(object.id, object.path) == ErrorStatus::Ok ? std::move(anchor) : nullptr;
}

// Returns the object's frame in the space of its tag.
XoGeMatrix3d frameSeenBy(const ZelTagAnchorKind& kind, const ZelObjectEntry& object) {
    // Applied from right to left: first the object's own axes, then the way to the world, then the
    // viewport. An object that cannot be opened adds no axes of its own.
    const XoGeMatrix3d toTag = viewportToPaperTransformById(kind.viewport) * object.toWorld();
    const XoDbOpened<XoDbEntity> entity(object.id);
    return entity ? toTag * entity->getEcs() : toTag;
}

bool turnsWithObject(const ZelTagAnchorKind& kind) {
    return kind.isConstrained && kind.rotatesWithObject;
}

}  // namespace

std::unique_ptr<ZelDbTagAnchor> createTagAnchor(const ZelTagAnchorKind& kind, const ZelObjectEntry& object,
                                                ZelDbAnchorableEntity& tag) {
    std::unique_ptr<ZelDbTagAnchor> anchor = newAnchorOn(object, kind);
    // Only a tag that accepts the anchor is turned. A refused anchor is still returned, and the
    // tag stays as it was.
    if (!anchor || !turnsWithObject(kind) || tag.checkAnchor(anchor.get()) != ErrorStatus::Ok)
        return anchor;
    ErrorStatus status = ErrorStatus::Ok;
    // A tag without readable settings is not a failure; it is still turned below.
    if (ZelTagSettings settings; settings.read(tag) == ErrorStatus::Ok) {
        settings.constrained = settings.rotatesWithObject = true;
        status = settings.apply(tag);
    }
    const XoGeMatrix3d frame = frameSeenBy(kind, object);
    // Without a viewport the tag lies in the object's own plane. Through a viewport it lies flat
    // on the paper, whatever the object's tilt.
    const XoGeVector3d normal = kind.viewport.isNull() ? frame * XoGeVector3d::kZAxis : XoGeVector3d::kZAxis;
    if (status == ErrorStatus::Ok)
        status = tag.setCoordinateSystem(tagFrameAlong(frame, normal, tag.location()));
    return status == ErrorStatus::Ok ? std::move(anchor) : nullptr;
}

bool anchorNewTag(const ZelTagAnchorKind& kind, const ZelObjectEntry& object, ZelDbAnchorableEntity& tag) {
    std::unique_ptr<ZelDbTagAnchor> anchor = newAnchorOn(object, kind);
    // Checked before the tag is turned, so that a tag that refuses the anchor keeps its direction.
    ErrorStatus status = tag.checkAnchor(anchor.get());
    if (status == ErrorStatus::Ok && turnsWithObject(kind))
        status = tag.setCoordinateSystem(tagFrameAlong(frameSeenBy(kind, object), Zel::ucsNormal(), tag.location()));
    if (status == ErrorStatus::Ok)
        status = tag.setAnchor(std::move(anchor));
    if (status != ErrorStatus::Ok)
        zelPrintFailure(ZelTag::AnchorRefused);
    return status == ErrorStatus::Ok;
}

bool isScheduleTag(const XoDbObject& object, bool anchorSuffices) {
    const auto* const reference = xoCast<ZelDbMvBlockRef>(&object);
    return reference && reference->isScheduleTag(anchorSuffices);
}
