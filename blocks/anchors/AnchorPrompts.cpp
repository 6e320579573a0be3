/*
 * Asks the user for anchored objects, objects to anchor, hosts and values. The selection functions
 * ask again until something fits or the user gives up, while the picks of a single object or host
 * end after one refusal. Giving up shows as an empty array or an empty optional, so callers have
 * to test for it before they go on. fitOf decides what fits, and its answer also selects the
 * message for what does not.
 */
#include "blocks/anchors/AnchorPrompts.h"

#include <algorithm>

#include "base/entity/AnchorableEntity.h"
#include "base/units/Ucs.h"
#include "blocks/anchors/AnchorTexts.h"
#include "host/db/Opened.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/gs/PickEngine.h"
#include "ui/prompts/PrEntity.h"
#include "ui/prompts/PrEntitySet.h"
#include "ui/prompts/PrValues.h"
#include "util/text/CoreTexts.h"

namespace ZelAnchors {

namespace {

enum class Fit { Fits, NotAnchored, OtherKind };

// An entity that cannot be opened counts as not anchored.
Fit fitOf(XoDbObjectId id, const AnchorFilter& filter) {
    const XoDbOpened<ZelDbAnchorableEntity> entity(id);
    if (!entity || !entity->isAnchored())
        return Fit::NotAnchored;
    const XoRxClass* const actual = entity->anchorId().runtimeClass();
    const auto matches = [&](const XoRxClass* wanted) {
        return actual && (filter.matchesDerived ? actual->isDerivedFrom(wanted) : actual == wanted);
    };
    // A filter without classes accepts every anchored object. Otherwise one matching class is
    // enough.
    return filter.classes.empty() || std::ranges::any_of(filter.classes, matches) ? Fit::Fits : Fit::OtherKind;
}

// Rejected objects are counted by reason and reported once per reason: of five objects with two
// unanchored, three are kept and one message gives the number 2.
XoDbObjectIdArray keepFitting(const XoDbObjectIdArray& ids, const AnchorFilter& filter) {
    XoDbObjectIdArray kept;
    int notAnchored = 0, otherKind = 0;
    for (const XoDbObjectId id : ids) {
        const Fit fit = fitOf(id, filter);
        if (fit == Fit::Fits)
            kept.append(id);
        else
            ++(fit == Fit::NotAnchored ? notAnchored : otherKind);
    }
    if (notAnchored > 0)
        zelPrint(Text::kNotAnchoredCount, notAnchored);
    if (otherKind > 0)
        zelPrint(Text::kOtherKindCount, otherKind);
    return kept;
}

}  // namespace

XoDbObjectIdArray selectAnchoredObjects(const AnchorFilter& filter) {
    for (;;) {
        ZelUiPrEntitySet prompt(zelText(Text::kSelectAnchored));
        prompt.setRejectLocked(filter.rejectsLocked);
        if (prompt.go() != PromptResult::Value)
            return {};
        // Only a list with something in it is returned here, so an empty result means that the
        // user ended the prompt.
        if (XoDbObjectIdArray kept = keepFitting(prompt.selectedIds(), filter); !kept.isEmpty())
            return kept;
        zelPrint(Text::kNoneAnchored);
    }
}

std::optional<XoDbObjectId> selectOneAnchoredObject(int32_t message, const XoRxClass* anchorClass) {
    for (;;) {
        ZelUiPrEntitySetSingle prompt(zelText(message));
        prompt.addAllowedClass(ZelDbAnchorableEntity::desc());
        prompt.setRejectLocked(true);
        if (prompt.go() != PromptResult::Value || prompt.selectedIds().isEmpty())
            return std::nullopt;
        // The selection was tested for being empty above, so front is valid.
        const XoDbObjectId id = prompt.selectedIds().front();
        const Fit fit = fitOf(id, {.classes = {anchorClass}});
        if (fit == Fit::Fits)
            return id;
        zelPrint(fit == Fit::NotAnchored ? Text::kNotAnchored : Text::kOtherKind);
    }
}

bool confirmAnchorable(XoDbObjectId id) {
    const XoDbOpened<ZelDbAnchorableEntity> entity(id);
    // Only an entity that opens and declines is refused here; one that cannot be opened passes.
    if (!entity || entity->canBeAnchored())
        return true;
    zelPrintFailure(Text::kCannotBeAnchored);
    return false;
}

std::optional<XoDbObjectId> pickAnchorable(int32_t message) {
    ZelUiPrEntity prompt(zelText(message));
    prompt.addAllowedClass(ZelDbAnchorableEntity::desc());
    prompt.setRejectLocked(true);
    // The object id is read only after the prompt has returned a value. A refusal has already
    // printed its message and comes back like a cancelled prompt.
    const bool isPicked = prompt.go() == PromptResult::Value && confirmAnchorable(prompt.objectId());
    return isPicked ? std::optional(prompt.objectId()) : std::nullopt;
}

// Looks for the first hit on this host that yields a near point. If there is none, the picked
// point itself is returned.
XoGePoint3d HostPick::snappedPoint() const {
    const XoGsPickEngine engine(currentSpaceId());
    XoGePoint3d snapped;
    for (const XoGsHit& hit : engine.at(point, engine.pickAperture()))
        if (hit.topEntity() == id && XoGsPickEngine::near(hit, snapped))
            return snapped;
    return point;
}

std::optional<HostPick> pickHost(int32_t message, XoRxClass* hostClass) {
    ZelUiPrEntity prompt(zelText(message));
    prompt.addAllowedClass(hostClass);
    if (prompt.go() != PromptResult::Value)
        return std::nullopt;
    // The prompt gives the point in user coordinates, while HostPick keeps world coordinates.
    return HostPick{prompt.objectId(), Zel::ucsToWcs(prompt.pickPoint())};
}

// An object cannot be its own host. That case prints a message and returns nothing, as a cancelled
// pick does.
std::optional<HostPick> pickHostFor(XoDbObjectId object, int32_t message, XoRxClass* hostClass) {
    const auto host = pickHost(message, hostClass);
    if (!host || host->id != object)
        return host;
    zelPrintFailure(Text::kHostIsObject);
    return std::nullopt;
}

std::optional<double> askAngle(int32_t message, double byDefault) {
    ZelUiPrAngleDef prompt(zelText(message), {}, PromptAngleMode::Any, byDefault);
    prompt.appendBlankToMessage();
    return prompt.go() == PromptResult::Value ? std::optional(prompt.value()) : std::nullopt;
}

// The default is 0, and promptMode is passed on to the prompt unchanged.
std::optional<double> askDistance(int32_t message, int32_t promptMode) {
    ZelUiPrDistDef prompt(zelText(message), {}, promptMode, 0.0, L"");
    prompt.appendBlankToMessage();
    return prompt.go() == PromptResult::Value ? std::optional(prompt.value()) : std::nullopt;
}

std::optional<XoGePoint3d> askWorldPoint(int32_t message) {
    ZelUiPrPoint prompt(zelText(message));
    return prompt.go() == PromptResult::Value ? std::optional(Zel::ucsToWcs(prompt.point())) : std::nullopt;
}

}  // namespace ZelAnchors
