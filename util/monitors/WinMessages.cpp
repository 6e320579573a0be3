#include "util/monitors/WinMessages.h"

#include "base/grip/WinMessageHandler.h"
#include "host/db/Database.h"
#include "host/ed/WinMsg.h"

namespace {

using Watch = std::pair<XoDbDatabase*, ZelWinMessageHandler*>;

// The host's notifications are only turned on while this list has entries.
std::vector<Watch>& watches() {
    static std::vector<Watch> all;
    return all;
}

}  // namespace

void Zelu::processWinMessage(const XoWindowMessage* message) {
    for (const Watch& watch : std::vector(watches())) {  // handlers can add and remove others
        const bool isStillThere = std::find(watches().begin(), watches().end(), watch) != watches().end();
        if (isStillThere && watch.first == xodbWorkingDatabase())
            watch.second->handleMessage(message);
    }
}

void Zelu::addWinMessageHandler(XoDbDatabase* db, ZelWinMessageHandler* handler) {
    if (!db || !handler)
        return;
    if (watches().empty())
        xoedRegisterWatchWinMsg(&processWinMessage);
    watches().emplace_back(db, handler);
}

void Zelu::removeWinMessageHandler(XoDbDatabase* db, ZelWinMessageHandler* handler) {
    const auto found = std::find(watches().begin(), watches().end(), Watch(db, handler));
    if (found == watches().end())
        return;
    watches().erase(found);
    if (watches().empty())
        xoedRemoveWatchWinMsg(&processWinMessage);
}
