#pragma once

#include <memory>

#include "base/grip/GripConstraint.h"
#include "grips/SupplementCursorBitmap.h"

// The base class of the constraints in this folder. It can show a badge beside the cursor while the grip is at the
// limit of its movement.
//
// All constraints follow these rules:
// - Geometry that depends on the grip's base point is built when the grip has one. Until then, constrainPoint returns
//   InvalidInput and leaves the point unchanged.
// - A constraint with a plane first projects the cursor onto that plane.
// - Feedback lines are only drawn while the cursor is away from the base point. The owner can switch single lines on
//   or off after construction.
class ZelGripConstraintCursorBased : public ZelGripConstraint {
    XO_CLASS(ZelGripConstraintCursorBased)

public:
    explicit ZelGripConstraintCursorBased(ZelGrip* grip);
    ~ZelGripConstraintCursorBased() override;

    void enableCursor();  // shows the badge, unless the user has switched badges off
    void disableCursor();
    void deactivate() override { disableCursor(); }

protected:
    bool isCursorAtBase() const;
    // Returns the handler's index among the typed values that this constraint locks, or -1 for any other handler and
    // for one without a dimension.
    int32_t indexOfValue(const ZelGripDimSetValue* handler) const;
    void beginLimitFeedback(ZelStreamVolo* stream, bool isAtLimit);  // also shows or hides the badge

private:
    std::unique_ptr<ZelSupplementCursorBitmap> m_badge;
};
