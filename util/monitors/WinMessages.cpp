#include "util/monitors/WinMessages.h"

#include "base/grip/WinMessageHandler.h"
#include "host/db/Database.h"
#include "host/ed/WinMsg.h"
#include "host/rx/ReactorPointer.h"

namespace {

struct Watch {
    XoDbDatabase* database;
    XoReactorPointer<ZelWinMessageHandler> handler;
    bool operator==(const Watch& other) const { return database == other.database && handler == other.handler.get(); }
};

// The host's notifications are only turned on while this list has entries.
std::vector<Watch>& watches() {
    static std::vector<Watch> all;
    return all;
}

}  // namespace

void Zelu::processWinMessage(const XoWindowMessage* message) {
    std::erase_if(watches(), [](const Watch& watch) { return !watch.handler; });
    for (const Watch& watch : std::vector(watches())) {  // handlers can add, remove and destroy others
        const bool isStillThere = std::find(watches().begin(), watches().end(), watch) != watches().end();
        if (isStillThere && watch.handler && watch.database == xodbWorkingDatabase())
            watch.handler->handleMessage(message);
    }
}

void Zelu::addWinMessageHandler(XoDbDatabase* db, ZelWinMessageHandler* handler) {
    if (!db || !handler)
        return;
    if (watches().empty())
        xoedRegisterWatchWinMsg(&processWinMessage);
    watches().push_back({db, handler});
}

void Zelu::removeWinMessageHandler(XoDbDatabase* db, ZelWinMessageHandler* handler) {
    const auto found = std::find(watches().begin(), watches().end(), Watch{db, handler});
    if (found == watches().end())
        return;
    watches().erase(found);
    if (watches().empty())
        xoedRemoveWatchWinMsg(&processWinMessage);
}
