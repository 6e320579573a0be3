/*
 * Keeps the name of the current profile, and logs and announces each change.
 */
#include "host/ap/ProfileManager.h"

#include "host/ap/EventLog.h"

XoApProfileManagerReactor::~XoApProfileManagerReactor() = default;

void XoApProfileManager::setCurrent(const wchar_t* name) {
    if (!name || !*name || m_current == name)
        return;
    m_current = name;
    xoapEventLog().add(L"currentProfileChanged " + m_current);
    m_reactors.notify([&](XoApProfileManagerReactor& reactor) { reactor.currentProfileChanged(name); });
}

XoApProfileManager* xoapProfileManager() {
    // Is not deleted, so reactors can still be removed while static objects are destroyed.
    static auto* manager = new XoApProfileManager;
    return manager;
}
