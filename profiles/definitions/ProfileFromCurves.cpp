/*
 * Turns curves picked in the drawing into a profile, and can store a profile under a new name.
 * Picking gathers curve ids with a hole flag and tests each candidate against rings made afresh
 * from the earlier picks. After the last pick the rings are made once more, and the matrix found
 * with them later brings UCS points into the profile's coordinates. A cancelled pick travels up as
 * a null id, then an empty list, then nullopt.
 */
#include "profiles/definitions/ProfileFromCurves.h"

#include "base/profiles/ProfileDef.h"
#include "base/units/Ucs.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/db/entities/Entity.h"
#include "profiles/definitions/ProfileDefTexts.h"
#include "ui/cmd/keywords/KeywordArray.h"
#include "ui/prompts/PrValues.h"
#include "ui/prompts/utilities/PromptUtilities.h"
#include "util/dialogs/DefinitionDialogs.h"
#include "util/text/CoreTexts.h"

using Volo::ErrorStatus;
using ZelProfileDef::Text;

namespace {

ErrorStatus refuse(Text reason) {
    zelPrint(reason);
    return ErrorStatus::InvalidInput;
}

std::optional<bool> askYesNo(Text question, bool byDefault) {
    bool answer = byDefault;
    const int result = Zelu::getYesNo(zelText(question).c_str(), answer, byDefault);
    return result == PromptResult::Value ? std::optional(answer) : std::nullopt;
}

// The first curve sets `worldToProfile`. Curves that give no ring in that plane are left out.
ZelGeProfile ringsOf(const ZelProfileCurves& curves, XoGeMatrix3d& worldToProfile) {
    ZelGeProfile profile;
    for (const ZelProfileCurve& curve : curves) {
        // The last argument is true until a ring has been added, so if the first curve gives none,
        // the next one settles the plane.
        auto ring = ZelGeRing::fromCurve(curve.id, worldToProfile, profile.isEmpty());
        // Outer rings get a positive area and holes a negative one. An outer ring of area -6
        // compares true with false and is reversed; a hole of -6 stays.
        if (ring && (ring->signedArea() < 0) != curve.isHole)
            ring->reverse();
        if (ring)
            profile.addRing(std::move(ring));
    }
    return profile;
}

// Dropping z projects the point: (3, 4, 5) in profile coordinates becomes (3, 4).
XoGePoint2d onProfile(const ZelPickedProfile& picked, const XoGePoint3d& ucsPoint) {
    return (picked.worldToProfile * Zel::ucsToWcs(ucsPoint)).convert2d();
}

}  // namespace

bool isRingClosed(const ZelGeRing& ring) {
    // The count comes first because front and back must not be called on an empty ring.
    return ring.segmentCount() > 0 && ring.segments().front().start().isEqualTo(ring.segments().back().end());
}

bool isValidProfileRing(const ZelGeRing& ring) {
    // Two lines enclose nothing, while an arc and its chord do.
    const int fewestSegments = std::ranges::all_of(ring.segments(), &ZelGeSegment::isLine) ? 3 : 2;
    return ring.segmentCount() >= fewestSegments && ring.isClosed() && isRingClosed(ring) && !ring.selfIntersects();
}

// --- Picking ---

ErrorStatus validateProfileCurve(const ZelProfileCurves& picked, XoDbObjectId candidate) {
    if (std::ranges::count(picked, candidate, &ZelProfileCurve::id) > 0)
        return refuse(Text::CurvePickedTwice);
    // With nothing picked yet, the candidate settles the plane itself and the crossing loop does
    // nothing.
    XoGeMatrix3d worldToProfile;
    const ZelGeProfile others = ringsOf(picked, worldToProfile);
    const auto ring = ZelGeRing::fromCurve(candidate, worldToProfile, others.isEmpty());
    if (!ring || !isValidProfileRing(*ring))
        return refuse(Text::CurveIsNoRing);
    for (int i = 0; i < others.ringCount(); ++i)
        if (others.ringAt(i)->intersects(*ring))
            return refuse(Text::CurveCrossesOther);
    return ErrorStatus::Ok;
}

XoDbObjectId pickProfileCurve(const ZelProfileCurves& picked) {
    // A refusal has already printed its reason, so the loop simply asks again until selectCurve
    // returns false.
    for (XoDbObjectId id; Zelu::selectCurve(zelText(Text::SelectCurve), id);)
        if (validateProfileCurve(picked, id) == ErrorStatus::Ok)
            return id;
    return {};
}

ZelProfileCurves pickProfileCurves(bool allowsFurtherRings) {
    ZelProfileCurves curves;
    do {
        const XoDbObjectId id = pickProfileCurve(curves);
        // A cancel here or at the hole question drops the curves picked before, while a cancel at
        // the question for another ring keeps them.
        if (id.isNull())
            return {};
        const std::optional<bool> isHole = curves.empty() ? false : askYesNo(Text::AskWhetherHole, true);
        if (!isHole)
            return {};
        curves.push_back({id, *isHole});
    } while (allowsFurtherRings && askYesNo(Text::AskForAnotherRing, false).value_or(false));
    return curves;
}

// --- The profile ---

XoGePlane ZelPickedProfile::plane() const {
    const XoGeMatrix3d toWorld = worldToProfile.inverse();
    return XoGePlane(toWorld * XoGePoint3d(), toWorld * XoGeVector3d::kXAxis, toWorld * XoGeVector3d::kYAxis);
}

std::optional<ZelPickedProfile> buildProfileFromCurves(const ZelProfilePickOptions& options) {
    const ZelProfileCurves curves = pickProfileCurves(options.allowsFurtherRings);
    if (curves.empty())
        return std::nullopt;
    ZelPickedProfile picked;
    picked.profile = ringsOf(curves, picked.worldToProfile);
    if (picked.profile.isEmpty() || !picked.profile.isValid()) {
        zelPrintFailure(Text::NoValidOutline);
        return std::nullopt;
    }
    // Reached only with a valid profile, so a failed pick leaves the drawing as it was.
    for (const ZelProfileCurve& curve : options.erasesCurves ? curves : ZelProfileCurves())
        if (const XoDbOpened<XoDbEntity> entity(curve.id, XoDb::OpenMode::ForWrite); entity)
            entity->erase();  // the profile is usable even if a curve stays
    return picked;
}

std::optional<XoGePoint2d> askProfileInsertionPoint(int32_t message, ZelKeywordTexts centroid,
                                                    const ZelPickedProfile& picked) {
    ZelKeywordArray keywords(kZelCoreName);
    keywords.addKeyword({L"Centroid", centroid});
    ZelUiPrPoint prompt(zelText(message), keywords.initGetString());
    prompt.setNullAllowed(true);
    const int result = prompt.go();
    // The centroid is already in profile coordinates; a picked point comes in UCS coordinates and
    // has to go through onProfile.
    if (result == PromptResult::Empty || result == PromptResult::Keyword)
        return picked.profile.centroid();
    return result == PromptResult::Value ? std::optional(onProfile(picked, prompt.point())) : std::nullopt;
}

std::optional<ZelGeProfile> promptProfileInsertionPoint(const ZelProfilePickOptions& options, bool asksForPoint) {
    auto picked = buildProfileFromCurves(options);
    if (!picked)
        return std::nullopt;
    const std::optional<XoGePoint2d> point =
        asksForPoint ? askProfileInsertionPoint(Text::AskInsertionPoint, ZelProfileDef::Keyword::kCentroid, *picked)
                     : onProfile(*picked, {});
    if (!point)
        return std::nullopt;
    picked->profile.setInsertionPoint(*point);
    return std::move(picked->profile);
}

// Runs all the prompts, so a cancel still gives nothing, and then replaces the insertion point by
// (0, 0).
std::optional<ZelGeProfile> buildProfileWithInsertionPrompt(const ZelProfilePickOptions& options, bool asksForPoint) {
    auto profile = promptProfileInsertionPoint(options, asksForPoint);
    if (profile)
        profile->setInsertionPoint({});
    return profile;
}

ErrorStatus storeInNewProfileDef(const ZelGeProfile& profile, const XoGePoint2d& insertionPoint, int32_t nameMessage) {
    ZelDbProfileDefDictionary definitions(xodbWorkingDatabase());
    ZelRmCStringArray takenNames;
    definitions.names(takenNames);
    ZelUiDlgSymbolNameParams request;
    request.takenNames = &takenNames;
    request.prompt = zelText(nameMessage);
    // Any result but Ok counts as a cancel, so an Ok from this function does not prove that a
    // definition was stored.
    if (XoApHostDialogZelUiDlgSymbolName::instance()->showDialog(&request) != ErrorStatus::Ok)
        return ErrorStatus::Ok;
    auto definition = std::make_unique<ZelDbProfileDef>();
    ErrorStatus status = definition->setProfile(profile, insertionPoint);
    if (status == ErrorStatus::Ok)
        status = definitions.add(request.newName.c_str(), definition.get());
    // The unique_ptr deletes the definition if a step fails. Once it has been added it must be
    // closed instead, hence the release.
    return status == ErrorStatus::Ok ? definition.release()->close() : status;
}
