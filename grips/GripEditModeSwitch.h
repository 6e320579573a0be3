// The edit modes of a grip. During a drag, the Ctrl key switches to the next one.
#pragma once

#include "base/grip/EditMode.h"
#include "base/grip/WinMessageHandler.h"
#include "grips/SupplementCursorBitmap.h"
#include "host/ed/input/InputPoint.h"

class ZelGripEditModeSwitch;

// Switches to the next mode when Ctrl is released, or to the previous one if Shift is down.
class ZelGripEditModeMessageHandler : public ZelWinMessageHandler {
public:
    void setSwitch(ZelGripEditModeSwitch* modes) { m_switch = modes; }
    void handleMessage(const XoWindowMessage* message) override;

    int32_t steps() const { return m_steps; }  // since the drag began
    void clearSteps() { m_steps = 0; }
    static void postMouseMove();  // makes the drag compute the point again

private:
    ZelGripEditModeSwitch* m_switch = nullptr;
    int32_t m_steps = 0;
};

class ZelGripEditModeSwitch : public ZelGripEditModeSwitchBase {
public:
    explicit ZelGripEditModeSwitch(ZelGrip* grip);
    ZelGripEditModeSwitch(ZelGrip* grip, ZelGripEditModeMessageHandler* handler);  // takes ownership of the handler
    ~ZelGripEditModeSwitch() override;

    Volo::ErrorStatus activate() override;  // returns InvalidInput if there are no modes
    void begin() override;
    void end() override;
    using ZelGripEditModeSwitchBase::addMode;
    // Also returns InvalidInput if the mode's badge can't be loaded; the mode is
    // added nevertheless, but can't be applied while badges are shown.
    Volo::ErrorStatus addMode(int32_t number, ZelGripEditMode* mode) override;
    Volo::ErrorStatus applyCurrentMode() override;

private:
    void stopWatching();
    bool showBadge();

    std::unique_ptr<ZelGripEditModeMessageHandler> m_handler;
    // By mode number. An empty bitmap means that the mode has no badge, a missing one that it can't be loaded.
    std::map<int32_t, CBitmap> m_badges;
    XoDbDatabase* m_watched = nullptr;  // the drawing whose key messages the handler gets
    std::unique_ptr<ZelSupplementCursorBitmap> m_shownBadge;
    std::optional<int32_t> m_shownMode;  // the mode whose badge is shown
    bool m_showsBadges = false;
};

// Does nothing. It is registered as a runtime class, but this module creates no instance.
class ZelGripEditModePointMonitor : public XoEdInputPointMonitor {
    XO_CLASS(ZelGripEditModePointMonitor)

public:
    Volo::ErrorStatus monitorInputPoint(const XoEdInputPoint& input, XoEdInputPointMonitorResult& result) override;
};
