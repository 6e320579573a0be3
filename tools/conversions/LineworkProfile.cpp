#include "tools/conversions/LineworkProfile.h"

ZelLineworkProfile::Outcome ZelLineworkProfile::add(XoDbObjectId curve) {
    std::unique_ptr<ZelGeRing> ring = ZelGeRing::fromCurve(curve, m_worldToPlane, m_profile.isEmpty());
    if (!ring)
        return Outcome::NoRing;
    m_profile.addRing(std::move(ring));
    if (m_profile.hasDefect()) {
        m_profile.takeRing(m_profile.ringCount() - 1);
        return Outcome::CrossesOther;
    }
    m_profile.orient();
    m_curves.append(curve);
    return Outcome::Added;
}
