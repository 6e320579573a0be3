#include "host/ap/CurrentState.h"

#include "host/ap/DocumentManager.h"
#include "host/ap/HostServices.h"
#include "host/db/Database.h"

XoApCurrentState XoApCurrentState::now() {
    return {xoapCurrentDocument(), xodbWorkingDatabase()};
}

void XoApCurrentState::restore() const {
    XoApDocManager* const manager = xoapDocManager();
    if (!manager)
        return;
    if (manager->curDocument() != document)
        manager->setCurDocument(manager->isOpen(document) ? document : manager->activeDocument());
    const auto& living = xodbLivingDatabases();
    if (xodbWorkingDatabase() != working && std::find(living.begin(), living.end(), working) != living.end())
        xodbHostApplicationServices()->setWorkingDatabase(working);
}
