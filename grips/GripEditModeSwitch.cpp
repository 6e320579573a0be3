/*
 * Turns releases of the Ctrl key during a drag into changes of the edit mode, and shows the badge
 * of the current mode. Modes are added first, activate() enables the switch if badges were stored
 * for them, begin() registers the handler with the working drawing, and end() or the destructor
 * removes it. The handler is owned by the switch and calls back into it, then posts a mouse move
 * for the new mode.
 */
#include "grips/GripEditModeSwitch.h"

#include "host/db/Database.h"
#include "system/process/Output.h"
#include "util/ClassAnnouncement.h"
#include "util/monitors/WinMessages.h"
#include "util/text/CoreTexts.h"
#include "util/windows/CursorMessages.h"

using Volo::ErrorStatus;

ZEL_CORE_CLASS_BODY(ZelGripEditModePointMonitor, XoEdInputPointMonitor, nullptr)

namespace {
constexpr int32_t kBadgeMissing = 23647;
}

ErrorStatus ZelGripEditModePointMonitor::monitorInputPoint(const XoEdInputPoint&, XoEdInputPointMonitorResult&) {
    return ErrorStatus::Ok;
}

// ---- the key ----

void ZelGripEditModeMessageHandler::handleMessage(const XoWindowMessage* message) {
    if (!m_switch || !zelIsKeyRelease(message, kXoEdControlKey))
        return;
    if (Zel::isKeyDownShift()) {
        // A step back from 0 wraps to the last mode: with three modes, 0 becomes 2, and the next
        // step back gives 1. Steps forward aren't wrapped, so the count can exceed the number of
        // modes.
        m_steps = (m_steps != 0 ? m_steps : static_cast<int32_t>(m_switch->modes().size())) - 1;
        m_switch->previousMode();
    } else {
        ++m_steps;
        m_switch->nextMode();
    }
    postMouseMove();
}

void ZelGripEditModeMessageHandler::postMouseMove() {
    CWnd* const view = VoloGetCurrentDwgView();
    CPoint cursor;
    if (!view || !GetCursorPos(&cursor))
        return;
    // Posting lets the current message finish first. Only the reported position is shifted by one
    // pixel; the cursor itself stays where it is.
    PostMessageW(view, WM_MOUSEMOVE, 0, zelMousePosition(*view, {cursor.x + 1, cursor.y + 1}));
}

// ---- the switch ----

ZelGripEditModeSwitch::ZelGripEditModeSwitch(ZelGrip* grip)
    : ZelGripEditModeSwitch(grip, new ZelGripEditModeMessageHandler) {}
ZelGripEditModeSwitch::ZelGripEditModeSwitch(ZelGrip* grip, ZelGripEditModeMessageHandler* handler)
    : ZelGripEditModeSwitchBase(grip), m_handler(handler) {
    if (m_handler)
        m_handler->setSwitch(this);
}
ZelGripEditModeSwitch::~ZelGripEditModeSwitch() {
    stopWatching();
}

ErrorStatus ZelGripEditModeSwitch::addMode(int32_t number, ZelGripEditMode* mode) {
    const ErrorStatus status = ZelGripEditModeSwitchBase::addMode(number, mode);
    if (status != ErrorStatus::Ok)
        return status;
    CBitmap badge;
    if (mode->hasBadge()) {
        badge = ZelSupplementCursorBitmap::load(mode->badgeBitmap(), mode->badgeResources());
        if (badge.isEmpty())
            return ErrorStatus::InvalidInput;
    }
    // Modes without a badge get an entry too, because activate() counts the entries and
    // showBadge() fails without one.
    m_badges[number] = std::move(badge);
    return ErrorStatus::Ok;
}

ErrorStatus ZelGripEditModeSwitch::activate() {
    m_isEnabled = !m_badges.empty();
    return m_isEnabled ? ZelGripEditModeSwitchBase::activate() : ErrorStatus::InvalidInput;
}

void ZelGripEditModeSwitch::begin() {
    if (!m_isEnabled || m_hasBegun)
        return;
    if (!m_handler) {
        m_isEnabled = false;
        return;
    }
    m_showsBadges = ZelSupplementCursorBitmap::areWanted();
    m_watched = xodbWorkingDatabase();
    Zelu::addWinMessageHandler(m_watched, m_handler.get());
    m_handler->clearSteps();
    ZelGripEditModeSwitchBase::begin();
}

void ZelGripEditModeSwitch::end() {
    stopWatching();
    if (m_handler)
        m_handler->clearSteps();
    m_shownBadge.reset();
    // If the old number stayed, the next drag in the same mode would take its badge for shown and
    // create none.
    m_shownMode.reset();
    m_showsBadges = false;
    ZelGripEditModeSwitchBase::end();
}

// Uses the drawing in which the drag began, because another one can be the working drawing by now.
void ZelGripEditModeSwitch::stopWatching() {
    // Clearing m_watched in the same step means that the destructor passes null, not the old
    // drawing, after end() has run.
    Zelu::removeWinMessageHandler(std::exchange(m_watched, nullptr), m_handler.get());
}

ErrorStatus ZelGripEditModeSwitch::applyCurrentMode() {
    // Done before the base class applies the mode. For a cursor-based constraint, this hides its
    // limit badge.
    if (currentMode() && m_activeConstraint)
        m_activeConstraint->deactivate();
    if (currentMode() && m_showsBadges && !showBadge()) {
        xoutPrint(zelText(kBadgeMissing));
        return ErrorStatus::InvalidInput;
    }
    return ZelGripEditModeSwitchBase::applyCurrentMode();
}

// Returns false if the badge of the current mode can't be loaded.
bool ZelGripEditModeSwitch::showBadge() {
    const auto badge = m_badges.find(m_currentMode);
    if (badge == m_badges.end())
        return false;
    if (std::exchange(m_shownMode, m_currentMode) != m_currentMode) {
        // Without this reset, the new badge would be created while the old one still exists.
        m_shownBadge.reset();
        m_shownBadge = std::make_unique<ZelSupplementCursorBitmap>(&badge->second);
    }
    return true;
}
