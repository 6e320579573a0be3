// The commands that apply to anchors of several kinds.
#include <array>

#include "app/CoreServices.h"
#include "base/anchors/CurveAnchor.h"
#include "base/anchors/NodeAnchor.h"
#include "base/anchors/ObjectAnchor.h"
#include "base/units/Ucs.h"
#include "blocks/anchors/AnchorCommands.h"
#include "blocks/anchors/AnchorEditing.h"
#include "blocks/anchors/AnchorPrompts.h"
#include "blocks/anchors/AnchorTexts.h"
#include "ui/prompts/PrValues.h"
#include "util/text/CoreTexts.h"

using namespace ZelAnchors;
using Volo::ErrorStatus;
using XoDb::OpenMode;

namespace {

using Rotations = std::array<double, 3>;
// Rotations that differ by no more than this count as equal in commonRotations.
constexpr double kSameAngle = 1e-8;

XoDbObjectIdArray selectNodeAnchored() {
    return selectAnchoredObjects({.classes = {ZelDbNodeAnchor::desc()}});
}

// `toggle` takes a curve anchor or a node anchor.
template <class Toggle>
void flip(Toggle toggle) {
    const XoDbObjectIdArray ids =
        selectAnchoredObjects({.classes = {ZelDbCurveAnchor::desc(), ZelDbNodeAnchor::desc()}});
    changeAnchors<ZelDbAnchor>(ids, [&](ZelDbAnchor& anchor, ZelDbAnchorableEntity&) {
        // The selection admits just these two classes, so an anchor that isn't a curve anchor must
        // be a node anchor, and the second cast finds it.
        auto* const onCurve = xoCast<ZelDbCurveAnchor>(&anchor);
        return onCurve ? toggle(*onCurve) : toggle(*xoCast<ZelDbNodeAnchor>(&anchor));
    });
}

// Returns, for each axis, the rotation that all the anchors share, or else 0.
Rotations commonRotations(const XoDbObjectIdArray& ids) {
    // Stays empty until the first node anchor is met, whose rotations are then the ones to compare
    // with.
    std::optional<Rotations> common;
    forEachAnchorable(ids, OpenMode::ForRead, [&](const ZelDbAnchorableEntity& entity) {
        const ZelOpenedAnchor<ZelDbNodeAnchor> anchor(entity);
        if (!anchor)
            return;
        const Rotations own{anchor->rotationX(), anchor->rotationY(), anchor->rotationZ()};
        common = common.value_or(own);
        // An axis that was set to 0 stays 0. Rotations of (1.5, 0, 0.7) and (1.5, 0, 0.2) give
        // (1.5, 0, 0), and a third anchor with 0.7 on the last axis differs from that 0 and so
        // leaves it.
        for (size_t axis = 0; axis < own.size(); ++axis)
            if (std::abs((*common)[axis] - own[axis]) > kSameAngle)
                (*common)[axis] = 0;
    });
    return common.value_or(Rotations{});
}

struct Place {
    XoGePoint3d location;
    XoGeVector3d offset;  // of the location from its node
};

std::optional<Place> placeOf(XoDbObjectId id) {
    const XoDbOpened<ZelDbAnchorableEntity> entity(id);
    if (!entity) {
        zelBaseReportStatus(entity.status());
        return std::nullopt;
    }
    const ZelOpenedAnchor<ZelDbNodeAnchor> anchor(*entity);
    // Without a node anchor the offset is zero, as if the object were located right on its node.
    return Place{entity->location(), anchor ? anchor->offset() : XoGeVector3d()};
}

// The point is taken as a vector from the origin of the UCS.
std::optional<XoGeVector3d> askNormal() {
    // Asks again until the point gives a direction or the prompt is cancelled. The origin itself
    // has no direction and is turned down with a message, while (0, 0, 5) becomes (0, 0, 1) before
    // it is converted to the WCS.
    for (;;) {
        ZelUiPrPoint prompt(zelText(Text::kNormal));
        if (prompt.go() != PromptResult::Value)
            return std::nullopt;
        if (const XoGeVector3d normal = prompt.point().asVector().normal(); !normal.isZeroLength())
            return Zel::ucsToWcs(normal);
        zelPrint(Text::kZeroNormal);
    }
}

}  // namespace

void ZelUiCmdAnchor::identify() {
    // Objects on locked layers needn't be turned away, since the command reads the anchors and
    // changes nothing.
    forEachAnchorable(selectAnchoredObjects({.rejectsLocked = false}), OpenMode::ForRead,
                      [](const ZelDbAnchorableEntity& entity) {
                          if (const ZelOpenedAnchor anchor(entity); anchor)
                              zelPrint(Text::kAnchoredTo, anchor->describe());
                          else
                              zelPrint(Text::kNoAnchor);
                      });
}

void ZelUiCmdAnchor::cmdAnchorRelease() {
    // Collected from the anchors before they are released, because afterwards there is no anchor
    // left to ask.
    XoDbObjectIdArray toRefresh;
    forEachAnchorable(selectAnchoredObjects({}), OpenMode::ForWrite, [&](ZelDbAnchorableEntity& entity) {
        // A refusal holds for this entity alone; the loop goes on with the next one.
        if (!zelCoreServices()->objectValidatorManager()->validate(kReleaseTopic, &entity))
            return;
        // The anchor is closed at the end of this statement, before releaseAnchor takes it from
        // the entity.
        if (const ZelOpenedAnchor<ZelDbRelatedAnchor> anchor(entity); anchor)
            toRefresh.append(anchor->relatedObjects());
        zelBaseReportStatus(entity.releaseAnchor());
    });
    // Runs after the loop, so that the related objects are touched when the releases are done.
    for (const XoDbObjectId id : toRefresh)
        if (const XoDbOpened<XoDbObject> related(id, OpenMode::ForWrite); related)
            related->assertWritable();
}

void ZelUiCmdAnchor::cmdAnchorFlipX() {
    // Each anchor is inverted from its own state. In a mixed selection the flipped ones become
    // unflipped and the others flipped, so they don't end up alike. The commands for Y and Z work
    // the same way.
    flip([](auto& anchor) { return anchor.setFlipX(!anchor.flipX()); });
}

void ZelUiCmdAnchor::cmdAnchorFlipY() {
    flip([](auto& anchor) { return anchor.setFlipY(!anchor.flipY()); });
}

void ZelUiCmdAnchor::cmdAnchorFlipZ() {
    flip([](auto& anchor) { return anchor.setFlipZ(!anchor.flipZ()); });
}

void ZelUiCmdAnchor::cmdAnchorSetRotation() {
    const XoDbObjectIdArray ids = selectNodeAnchored();
    if (ids.isEmpty())
        return;
    constexpr int32_t kMessages[] = {Text::kRotationX, Text::kRotationY, Text::kRotationZ};
    Rotations angles = commonRotations(ids);
    // Nothing is written until the three questions are answered, so cancelling one of them leaves
    // the anchors untouched. An axis on which the anchors differ is offered as 0, and accepting
    // that sets it to 0 for the whole selection.
    for (size_t axis = 0; axis < angles.size(); ++axis) {
        const auto answer = askAngle(kMessages[axis], angles[axis]);
        if (!answer)
            return;
        angles[axis] = *answer;
    }
    changeAnchors<ZelDbNodeAnchor>(ids, [&](ZelDbNodeAnchor& anchor, ZelDbAnchorableEntity&) {
        // The three setters have run by the time firstFailure compares their results, so a failure
        // on one axis doesn't keep the others from being set.
        return firstFailure(
            {anchor.setRotationX(angles[0]), anchor.setRotationY(angles[1]), anchor.setRotationZ(angles[2])});
    });
}

void ZelUiCmdAnchor::cmdAnchorSetOffset() {
    const XoDbObjectIdArray ids = selectNodeAnchored();
    const auto first = ids.isEmpty() ? std::nullopt : placeOf(ids.front());
    if (!first)
        return;
    // The prompt works in the UCS, so the location of the first object is converted on the way in
    // and the answer is converted back below.
    ZelUiPrPoint prompt(zelText(Text::kOffsetPoint), {}, Zel::wcsToUcs(first->location));
    if (prompt.go() != PromptResult::Value)
        return;
    // Adds the way from the current location to the new point to the old offset. With an offset of
    // (0, 0, 2) and a location of (5, 5, 2), the point (5, 5, 6) gives (0, 0, 6). The whole
    // selection receives this result, so the other objects get the same offset, not the same
    // shift.
    const XoGeVector3d offset = first->offset + (Zel::ucsToWcs(prompt.point()) - first->location);
    changeAnchors<ZelDbNodeAnchor>(
        ids, [&](ZelDbNodeAnchor& anchor, ZelDbAnchorableEntity&) { return anchor.setOffset(offset); });
}

void ZelUiCmdAnchor::cmdAnchorSetNormal() {
    const XoDbObjectIdArray ids = selectNodeAnchored();
    const auto normal = ids.isEmpty() ? std::nullopt : askNormal();
    if (!normal)
        return;
    changeAnchors<ZelDbNodeAnchor>(ids, [&](ZelDbNodeAnchor& anchor, ZelDbAnchorableEntity&) {
        // An anchor can be set to follow the normal of its host, as newly attached node anchors
        // are. That is switched off first, so that the given normal counts instead.
        return firstFailure({anchor.setUseHostNormal(false), anchor.setNormal(*normal)});
    });
}
