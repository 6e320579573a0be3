// Who takes part when the host packages drawings together with the files they need.
#pragma once

#include <cstdint>

#include "system/objects/Object.h"
#include "system/text/Arrays.h"

class ZelBundlorAddFileNotificationHandler;
class ZelBundlorDatabaseNotificationHandler;
class ZelBundlorMainDlgCallback;
class ZelBundlorSetupDlgCallback;

// Told when a package is made. Both operations answer HRESULTs; "not implemented" lets the host go on.
class ZelBundlorCreationNotificationHandler : public CObject {
    XO_SERIAL(ZelBundlorCreationNotificationHandler)
public:
    virtual int32_t beginCreation(void* package);
    virtual int32_t endCreation(void* package);
};

class ZelExportToMorvaneBundlorCreationNotificationHandler : public ZelBundlorCreationNotificationHandler {
    XO_SERIAL(ZelExportToMorvaneBundlorCreationNotificationHandler)
public:
    int32_t beginCreation(void* package) override;
    int32_t endCreation(void* package) override;
};

// The lists that the host's callbacks walk. They own nothing.
class ZelBundlorManager {
public:
    virtual ~ZelBundlorManager() = default;

    XoArray<ZelBundlorMainDlgCallback*> mainDialogCallbacks;
    XoArray<ZelBundlorSetupDlgCallback*> setupDialogCallbacks;
    XoArray<ZelBundlorAddFileNotificationHandler*> addFileHandlers;
    XoArray<ZelBundlorDatabaseNotificationHandler*> databaseHandlers;
    XoArray<ZelBundlorCreationNotificationHandler*> creationHandlers;
};
