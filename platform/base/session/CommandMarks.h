// Calls with which the editor module reports commands, selections, views, locks and settings to the base library. This
// base library has nothing to update at any of them, so they do nothing.
#pragma once

class XoDbDatabase;
class XoGeVector3d;
class ZelBaseSession;
class ZelDisplayManager;

inline void zelBaseQuickSelectMark(bool /*isRunning*/) {}
inline void zelBaseRefEditMark(ZelBaseSession*, bool /*isRunning*/) {}
inline void zelBaseAnchorSelectionHook() {}
inline void zelBaseStretchEnded(XoDbDatabase*) {}
inline void zelBaseSetLastViewDirection(const XoGeVector3d&) {}
inline void zelBaseMarkLockChange(ZelDisplayManager*, bool /*isComing*/) {}

// Whether the pickfirst set needs no update after a change. If it does, the editor module asks for one.
inline bool zelBasePickfirstSettled() {
    return true;
}
inline void zelBasePickfirstUpdate() {}

// The values shown beside the cursor. There are none without a screen.
class ZelDynamicInput {
public:
    void refresh() {}
};
inline ZelDynamicInput* zelBaseDynamicInput(ZelBaseSession*) {
    return nullptr;
}
