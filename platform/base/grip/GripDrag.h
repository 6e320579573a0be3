// The drag of a grip, from the click that makes it hot to the one that lets it go.
//
// Every sample computes the object anew from what it was at the start, never from the last sample. The drawing's object
// is written once, at the end; whatever way the drag goes out, modes, planes, dimensions and badges are gone after it.
#pragma once

#include <functional>
#include <memory>
#include <optional>

#include "base/grip/Grip.h"
#include "base/grip/GripTyped.h"
#include "host/ed/input/Jig.h"

class XoEdInputWait;
class ZelGripEditMode;

class ZelGripDrag {
public:
    static constexpr double kDimensionLineOffset = 30;  // pixels

    // The last hot grip is the one clicked: its constraint and dimensions rule, the others go along.
    ZelGripDrag(XoDbObjectId object, const ZelGripPointArray2& hot, XoEdInputWait& wait);
    ~ZelGripDrag();
    ZelGripDrag(const ZelGripDrag&) = delete;
    ZelGripDrag& operator=(const ZelGripDrag&) = delete;

    // By how much the object was moved; none after Esc, or when it could not be changed.
    std::optional<XoGeVector3d> run();

private:
    void begin();
    void noteMode();      // the user may have changed it
    bool announceMode();  // Returns true if it printed the name of a mode that has just begun.
    void sample();        // at the cursor
    void drawFeedback();
    Volo::ErrorStatus move(XoDbEntity* object) const;
    Volo::ErrorStatus moveByTypedValues(XoDbEntity* object, XoGeVector3d& offset);

    enum class Typed { GoesOn, Finishes, GivesPoint };
    Typed takeText(const std::wstring& text);
    std::optional<XoGeVector3d> finish(const std::function<Volo::ErrorStatus(XoDbEntity*, XoGeVector3d&)>& change);
    std::optional<XoGeVector3d> finishAtCursor();

    XoDbObjectId m_object;
    ZelGripPointArray2 m_hot;
    ZelGrip& m_grip;
    XoEdInputWait& m_wait;
    std::unique_ptr<XoDbEntity> m_start;  // null when the object cannot be read
    XoEdRunningDrag m_shown;
    XoEdDimFocus m_focus;
    std::optional<ZelGripTypedValues> m_typed;
    XoGePoint3d m_cursor;
    ZelRefPtr<ZelWorkingPlane> m_ownPlane;  // the grip's own, while no mode brings one
    std::vector<ZelRefPtr<ZelGripConstraint>> m_usedConstraints;
    const ZelGripEditMode* m_announcedMode = nullptr;
    int m_modeChanges = 0;
    bool m_hasModes = false;
};
