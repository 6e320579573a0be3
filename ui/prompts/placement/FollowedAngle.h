#pragma once

#include "base/units/Ucs.h"
#include "host/ed/input/Jig.h"

// Turns an entity into the UCS and returns its new rotation. An entity with the rotation 0 then lies along the UCS X
// axis.
template <class Entity>
double zelTurnIntoUcs(Entity& entity) {
    entity.setRotation(entity.rotation() - Zel::ucsAngle());
    return entity.rotation();
}

// The rotation of an object that follows the cursor. Angles that are shown or typed are measured from the UCS X axis,
// but rotations from the X axis of the object's own coordinate system.
class ZelEdFollowedAngle {
public:
    explicit ZelEdFollowedAngle(double rotation);

    // Takes the status and the angle that a jig acquired, and returns the status for its sampler. Enter restores the
    // first rotation.
    int32_t take(int32_t status, double angle);
    bool settle();  // returns false if the object already has that rotation
    double rotation() const { return m_rotation; }
    double shownAngle() const { return m_settled + m_reference; }  // in the form in which the user would type it

    static constexpr uint32_t kControls =
        XoEdJig::kOrtho | XoEdJig::kEmptyAccepted | XoEdJig::k3d | XoEdJig::kBlankEnds;

private:
    double m_reference, m_start, m_settled, m_rotation;
};
