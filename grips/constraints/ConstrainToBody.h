// Called only by other modules.
#pragma once

#include "grips/GripConstraintCursorBased.h"
#include "host/ge/Matrix3d.h"
#include "siblings/modeler/Ostrel.h"

// Keeps a dragged grip inside a solid. If the cursor is outside, the grip is placed where the line from the cursor to
// the body's origin meets the surface.
class ZelGripConstrainToBody : public ZelGripConstraintCursorBased {
    XO_CLASS(ZelGripConstrainToBody)

public:
    ZelGripConstrainToBody(ZelGrip* grip, const Ostrel::Body& body, const XoGeMatrix3d& toWorld);

    Volo::ErrorStatus constrainPoint(XoGePoint3d& point) override;  // InvalidInput for an empty body
    Volo::ErrorStatus drawFeedback(ZelStreamVolo* stream) override;
    bool keepsToPlane() const override { return false; }

private:
    Ostrel::Body m_body;
    XoGeMatrix3d m_toWorld, m_toBody;
};
