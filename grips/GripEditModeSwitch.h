// The edit modes of a grip, stepped through with the Ctrl key while it is dragged.
#pragma once

#include "base/grip/EditMode.h"
#include "base/grip/WinMessageHandler.h"
#include "grips/SupplementCursorBitmap.h"
#include "host/ed/input/InputPoint.h"

class ZelGripEditModeSwitch;

// Releasing the key goes to the next mode, with Shift to the one before.
class ZelGripEditModeMessageHandler : public ZelWinMessageHandler {
public:
    void setSwitch(ZelGripEditModeSwitch* modes) { m_switch = modes; }
    void handleMessage(const XoWindowMessage* message) override;

    int32_t steps() const { return m_steps; }  // since the drag began
    void clearSteps() { m_steps = 0; }
    static void postMouseMove();  // so that the drag works out the point anew

private:
    ZelGripEditModeSwitch* m_switch = nullptr;
    int32_t m_steps = 0;
};

class ZelGripEditModeSwitch : public ZelGripEditModeSwitchBase {
public:
    explicit ZelGripEditModeSwitch(ZelGrip* grip);
    ZelGripEditModeSwitch(ZelGrip* grip, ZelGripEditModeMessageHandler* handler);  // taken over
    ~ZelGripEditModeSwitch() override;

    Volo::ErrorStatus activate() override;  // InvalidInput without modes
    void begin() override;
    void end() override;
    using ZelGripEditModeSwitchBase::addMode;
    // Also InvalidInput for a mode whose badge can't be loaded; that one stays in the table.
    Volo::ErrorStatus addMode(int32_t number, ZelGripEditMode* mode) override;
    Volo::ErrorStatus applyCurrentMode() override;

private:
    void stopWatching();
    bool showBadge();

    std::unique_ptr<ZelGripEditModeMessageHandler> m_handler;
    std::vector<CBitmap> m_badges;      // one for each mode, in order of adding; empty for a mode without
    XoDbDatabase* m_watched = nullptr;  // whose keys the handler sees
    std::unique_ptr<ZelSupplementCursorBitmap> m_shownBadge;
    int m_shownPosition = -1;
    bool m_showsBadges = false;
};

// Known to the host by its name only.
class ZelGripEditModePointMonitor : public XoEdInputPointMonitor {
    XO_CLASS(ZelGripEditModePointMonitor)

public:
    Volo::ErrorStatus monitorInputPoint(const XoEdInputPoint& input, XoEdInputPointMonitorResult& result) override;
};
