// The drag of a grip, from the click that makes it hot to the click that ends it.
//
// For every cursor position, the object is recalculated from its state at the start of the drag. The object in the
// drawing is changed once, at the end. However the drag ends, the destructor removes its dimensions and deactivates its
// edit mode and working plane.
#pragma once

#include <functional>
#include <memory>
#include <optional>

#include "base/grip/Grip.h"
#include "base/grip/GripTyped.h"
#include "host/ed/input/GivenMove.h"
#include "host/ed/input/Jig.h"

class XoApDocument;
class XoEdInputWait;
class ZelGripEditMode;

class ZelGripDrag {
public:
    static constexpr double kDimensionLineOffset = 30;  // pixels

    // The last hot grip is the one that was clicked. Its plane and dimensions are used; the others move along. If
    // `movesSeveral` is true, here or on other objects, edit modes don't apply, so that it doesn't matter which was
    // clicked.
    ZelGripDrag(XoDbObjectId object, const ZelGripPointArray2& hot, XoEdInputWait& wait, bool movesSeveral);
    ~ZelGripDrag();
    ZelGripDrag(const ZelGripDrag&) = delete;
    ZelGripDrag& operator=(const ZelGripDrag&) = delete;

    // Returns how far the grips were moved, or nullopt if the user cancelled or the object cannot be opened for write.
    // Asks again if the object refuses the change. Continues at the last place of the cursor if `wait` has had input.
    std::optional<XoEdGivenMove> run();
    // True if `run` ended because the properties palette has changed the object and with it the grips. The caller goes
    // on with the new ones.
    bool isOutdated() const { return m_isOutdated; }
    // Lets the drag in this drawing look at its object again. Does nothing if there is none.
    static void objectsChanged(XoApDocument* document);

    // Moves grips of the object in the drawing. If `change` fails, takes back what it has changed so far and prints the
    // reason.
    enum class Answer { Changed, Unchanged, Refused, NotOpened };
    static Answer changeObject(XoDbObjectId id, const std::function<Volo::ErrorStatus(XoDbEntity*)>& change);
    static constexpr const wchar_t* kNotPossible = L"\nThe object cannot be changed like that.";

    // The plane in which the grip moves: its own one, or the one through its point that is parallel to the UCS.
    static XoGePlane planeOf(const ZelGrip& grip);
    // Whether points given in space are brought onto that plane, too.
    static bool keepsToPlane(const ZelGrip& grip, bool movesSeveral);

private:
    void begin();
    bool refreshStart();     // returns false if the grips of the object have changed
    void applyModeChange();  // must be called after each input, because it can have changed the edit mode
    bool printNewMode();     // returns true if it printed the name of a new mode
    void updatePreview();    // recalculates and shows the object for the cursor position
    void drawFeedback();
    ZelGripConstraint* constraint() const;  // null if the grip can move anywhere in its plane
    XoGePoint3d constrainedPoint() const;
    Volo::ErrorStatus move(XoDbEntity* object) const;
    Volo::ErrorStatus moveByTypedValues(XoDbEntity* object, XoGeVector3d& offset);

    enum class AfterText { Continue, FinishWithValues, FinishAtPoint };
    AfterText handleText(const std::wstring& text);
    XoEdGivenMove moveBy(const XoGeVector3d& offset) const;
    // Both return true if the drag is finished, and set m_move if it has changed the object.
    bool finish(const std::function<Volo::ErrorStatus(XoDbEntity*, XoGeVector3d&)>& change);
    bool finishAtCursor();

    XoDbObjectId m_object;
    ZelGripPointArray2 m_hot;
    const ZelGripPointArray2 m_all;  // the grips of the object at the start
    ZelGrip& m_grip;
    XoEdInputWait& m_wait;
    std::unique_ptr<XoDbEntity> m_start;  // the object at the start; null if it cannot be read
    XoEdRunningDrag m_shown;
    XoEdDimFocus m_focus;
    std::optional<ZelGripTypedValues> m_typed;
    std::optional<XoEdGivenMove> m_move;
    XoGePoint3d m_cursor;
    ZelRefPtr<ZelWorkingPlane> m_ownPlane;  // the grip's own plane, while no mode has set another one
    std::vector<ZelRefPtr<ZelGripConstraint>> m_usedConstraints;
    const ZelGripEditMode* m_printedMode = nullptr;
    int m_modeChanges = 0;
    bool m_hasModes = false, m_movesSeveral, m_isOutdated = false;
};
