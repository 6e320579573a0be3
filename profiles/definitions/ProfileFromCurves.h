// Lets the user pick closed curves and makes a profile of them. The first curve is the outer ring and settles the
// plane.
#pragma once

#include <optional>
#include <vector>

#include "base/geometry/Profile.h"
#include "ui/cmd/keywords/KeywordTexts.h"

bool isRingClosed(const ZelGeRing& ring);        // it ends where it starts
bool isValidProfileRing(const ZelGeRing& ring);  // closed, with an area, and not crossing itself

struct ZelProfileCurve {
    XoDbObjectId id;
    bool isHole = false;
};
using ZelProfileCurves = std::vector<ZelProfileCurve>;

// Returns InvalidInput, and prints why, unless the candidate can be a ring beside those picked so far.
Volo::ErrorStatus validateProfileCurve(const ZelProfileCurves& picked, XoDbObjectId candidate);
XoDbObjectId pickProfileCurve(const ZelProfileCurves& picked);  // asks until one fits; null after a cancel
ZelProfileCurves pickProfileCurves(bool allowsFurtherRings);    // empty after a cancel

struct ZelProfilePickOptions {
    bool erasesCurves = false;  // only if they make a valid profile
    bool allowsFurtherRings = true;
};
struct ZelPickedProfile {
    ZelGeProfile profile;
    XoGeMatrix3d worldToProfile;
    XoGePlane plane() const;
};

// All three return nothing after a cancel, and if the rings do not make a valid profile.
std::optional<ZelPickedProfile> buildProfileFromCurves(const ZelProfilePickOptions& options = {});
// The profile also gets an insertion point: the one the user gives, or without `asksForPoint` the origin of the UCS.
std::optional<ZelGeProfile> promptProfileInsertionPoint(const ZelProfilePickOptions& options, bool asksForPoint);
// The same questions, but the insertion point stays at the profile's origin.
std::optional<ZelGeProfile> buildProfileWithInsertionPrompt(const ZelProfilePickOptions& options, bool asksForPoint);

// Asks for a name and stores the profile in a new definition of that name. Returns Ok after a cancel.
Volo::ErrorStatus storeInNewProfileDef(const ZelGeProfile& profile, const XoGePoint2d& insertionPoint,
                                       int32_t nameMessage);

// Asks for a point, which is dropped onto the profile's plane. Enter and the keyword take the profile's centroid.
std::optional<XoGePoint2d> askProfileInsertionPoint(int32_t message, ZelKeywordTexts centroid,
                                                    const ZelPickedProfile& picked);
