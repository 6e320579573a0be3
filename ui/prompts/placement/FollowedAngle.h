#pragma once

#include "base/units/Ucs.h"
#include "host/ed/input/Jig.h"

// Turns an entity into the user's system, and answers its new rotation: what had none lies along his X axis.
template <class Entity>
double zelTurnIntoUcs(Entity& entity) {
    entity.setRotation(entity.rotation() - Zel::ucsAngle());
    return entity.rotation();
}

// The rotation of an object that follows the cursor, and the way back to where it began. Angles that are shown or
// typed count from the X axis of his system, rotations from the direction that belongs to their normal.
class ZelEdFollowedAngle {
public:
    explicit ZelEdFollowedAngle(double rotation);

    // Takes what a jig acquired, and gives the sampler's answer: Enter goes back to the first rotation.
    int32_t take(int32_t status, double angle);
    bool settle();  // false when the object has that rotation already
    double rotation() const { return m_rotation; }
    double shownAngle() const { return m_settled + m_reference; }  // as the user would type it

    static constexpr uint32_t kControls =
        XoEdJig::kOrtho | XoEdJig::kEmptyAccepted | XoEdJig::k3d | XoEdJig::kBlankEnds;

private:
    double m_reference, m_start, m_settled, m_rotation;
};
