/*
 * Turns the angles that a jig acquires into an object's rotation: take stores a candidate, and
 * settle accepts it and reports whether it differs from the last one.
 */
#include "ui/prompts/placement/FollowedAngle.h"

#include <utility>

ZelEdFollowedAngle::ZelEdFollowedAngle(double rotation)
    : m_reference(Zel::ucsAngle()), m_start(rotation), m_settled(rotation), m_rotation(rotation) {}

int32_t ZelEdFollowedAngle::take(int32_t status, double angle) {
    if (status == XoEdJig::kEmpty) {
        m_rotation = m_start;
        return XoEdJig::kNormal;
    }
    if (status != XoEdJig::kNormal)
        return status;
    // With the UCS at 30 degrees, an angle of 90 gives a rotation of 60.
    m_rotation = angle - m_reference;
    return m_rotation == m_settled ? XoEdJig::kNoChange : XoEdJig::kNormal;
}

bool ZelEdFollowedAngle::settle() {
    return std::exchange(m_settled, m_rotation) != m_rotation;
}
