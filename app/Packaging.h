// Who takes part when the host packages drawings together with the files they need.
#pragma once

#include <cstdint>

#include "system/objects/Object.h"
#include "system/text/Arrays.h"

class IPackagingSetup;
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

    // All return HRESULTs. Adding fails for a null handler, removing for one that is not listed.
    int32_t addMainDlgCallback(ZelBundlorMainDlgCallback* handler);
    int32_t addSetupDlgCallback(ZelBundlorSetupDlgCallback* handler);
    int32_t addAddFileNotificationHandler(ZelBundlorAddFileNotificationHandler* handler);
    int32_t addDatabaseNotificationHandler(ZelBundlorDatabaseNotificationHandler* handler);
    int32_t addCreationNotificationHandler(ZelBundlorCreationNotificationHandler* handler);
    int32_t removeMainDlgCallback(ZelBundlorMainDlgCallback* handler);
    int32_t removeSetupDlgCallback(ZelBundlorSetupDlgCallback* handler);
    int32_t removeAddFileNotificationHandler(ZelBundlorAddFileNotificationHandler* handler);
    int32_t removeDatabaseNotificationHandler(ZelBundlorDatabaseNotificationHandler* handler);
    int32_t removeCreationNotificationHandler(ZelBundlorCreationNotificationHandler* handler);

    // The setup with which a package is being made; the caller releases it. Fails while none is being made.
    static int32_t getCurrentSetup(IPackagingSetup** setup);

    XoArray<ZelBundlorMainDlgCallback*> mainDialogCallbacks;
    XoArray<ZelBundlorSetupDlgCallback*> setupDialogCallbacks;
    XoArray<ZelBundlorAddFileNotificationHandler*> addFileHandlers;
    XoArray<ZelBundlorDatabaseNotificationHandler*> databaseHandlers;
    XoArray<ZelBundlorCreationNotificationHandler*> creationHandlers;
};
