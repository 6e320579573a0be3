#include "tools/conversions/LineworkProfile.h"

// The new ring can only cross the rings near it, and can only change which of these are holes. All rings that contain
// one of them are also near, so their profile alone shows whether the new ring fits, and gives each the right
// direction.
ZelLineworkProfile::Outcome ZelLineworkProfile::add(XoDbObjectId curve) {
    std::unique_ptr<ZelGeRing> ring = ZelGeRing::fromCurve(curve, m_worldToPlane, m_profile.isEmpty());
    if (!ring)
        return Outcome::NoRing;
    const XoGeBox2d box = ring->box();
    const double reach = 2 * box.soundTolerance(XoGeContext::gTol.equalPoint);
    std::vector<int> nearRings;
    ZelGeProfile nearby;
    for (int i = 0; i < m_profile.ringCount(); ++i)
        if (m_boxes[static_cast<size_t>(i)].meets(box, reach)) {
            nearRings.push_back(i);
            nearby.addRing(*m_profile.ringAt(i));
        }
    nearby.addRing(std::move(ring));
    nearby.orient();
    if (!nearby.isValid())
        return Outcome::CrossesOther;

    for (size_t i = 0; i < nearRings.size(); ++i)
        *m_profile.ringAt(nearRings[i]) = *nearby.ringAt(static_cast<int>(i));
    m_profile.addRing(nearby.takeRing(nearby.ringCount() - 1));
    m_boxes.push_back(box);
    m_curves.append(curve);
    return Outcome::Added;
}
