#include "profiles/inplace/RingEdits.h"

namespace {

bool isHole(const ZelGeRing& ring) {
    return ring.signedArea() < 0;
}

template <class Test>
bool anyRing(const ZelGeProfile& profile, Test test) {
    for (int i = 0; i < profile.ringCount(); ++i)
        if (test(*profile.ringAt(i)))
            return true;
    return false;
}

void prepare(ZelGeRing& ring, bool asHole, std::optional<int> ringValue) {
    if (isHole(ring) != asHole)
        ring.reverse();
    ring.setValue(ringValue.value_or(ring.value()));
}

}  // namespace

bool ZelRingEdits::crossesAnyRing(const ZelGeProfile& profile, const ZelGeRing& ring, const XoGeTol& tol) {
    return anyRing(profile, [&](const ZelGeRing& other) { return other.intersects(ring, nullptr, tol); });
}

bool ZelRingEdits::holdsHole(const ZelGeProfile& profile, int ringIndex) {
    const ZelGeRing& ring = *profile.ringAt(ringIndex);
    return !isHole(ring) &&
           anyRing(profile, [&](const ZelGeRing& other) { return isHole(other) && ring.contains(other); });
}

ZelGeProfile ZelRingEdits::joinOrSubtractRing(const ZelGeProfile& profile, bool joins, const ZelGeRing& ring,
                                              std::optional<int> ringValue, const XoGeTol& tol) {
    ZelGeProfile result;  // stays empty unless the operation is done
    (joins ? &ZelGeProfile::unite : &ZelGeProfile::subtract)(profile, ZelGeProfile(ring), tol, result);
    for (int i = 0; ringValue && i < result.ringCount(); ++i)
        result.ringAt(i)->setValue(*ringValue);
    result.setInsertionPoint(profile.insertionPoint());
    return result;
}

ZelGeProfile ZelRingEdits::addRingToProfile(const ZelGeProfile& profile, ZelGeRing ring, std::optional<int> ringValue) {
    const bool isInside =
        anyRing(profile, [&](const ZelGeRing& other) { return !isHole(other) && other.contains(ring); });
    prepare(ring, isInside, ringValue);
    ZelGeProfile result = profile;
    result.addRing(ring);
    return result;
}

ZelGeProfile ZelRingEdits::replaceRing(const ZelGeProfile& profile, int ringIndex, ZelGeRing ring,
                                       std::optional<int> ringValue) {
    prepare(ring, isHole(*profile.ringAt(ringIndex)), ringValue);
    ZelGeProfile result = profile;
    *result.ringAt(ringIndex) = std::move(ring);
    return result;
}
