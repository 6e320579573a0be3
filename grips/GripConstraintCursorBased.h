#pragma once

#include <memory>

#include "base/grip/GripConstraint.h"
#include "grips/SupplementCursorBitmap.h"

// The base of all constraints here. It marks the cursor with a badge while the grip stands at an end of where it may
// go.
//
// What they have in common:
// - Whatever passes through the grip's base point is built once the grip has one. Before that constrainPoint answers
//   InvalidInput and leaves the point alone.
// - A constraint with a plane first takes the cursor to the plane's closest point.
// - Feedback is drawn only while the cursor is away from the base point. Which of its lines are drawn is for the owner
//   to change after construction.
class ZelGripConstraintCursorBased : public ZelGripConstraint {
    XO_CLASS(ZelGripConstraintCursorBased)

public:
    explicit ZelGripConstraintCursorBased(ZelGrip* grip);
    ~ZelGripConstraintCursorBased() override;

    void enableCursor();  // shows the badge, unless the user wants none
    void disableCursor();
    void deactivate() override { disableCursor(); }

protected:
    bool isCursorAtBase() const;
    // Of a handler among the typed values that this constraint locks; -1 for any other, and for one without a
    // dimension.
    int32_t indexOfValue(const ZelGripDimSetValue* handler) const;
    void beginLimitFeedback(ZelStreamVolo* stream, bool isAtLimit);  // and the badge with it

private:
    std::unique_ptr<ZelSupplementCursorBitmap> m_badge;
};
