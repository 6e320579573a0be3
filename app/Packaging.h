// Handlers that take part when the host packages drawings together with the files they need.
#pragma once

#include <cstdint>

#include "system/objects/Object.h"
#include "system/text/Arrays.h"

class IPackagingSetup;
class XoRxLibraryRange;
class ZelBundlorAddFileNotificationHandler;
class ZelBundlorDatabaseNotificationHandler;
class ZelBundlorMainDlgCallback;
class ZelBundlorSetupDlgCallback;

// Notified when a package is created. Both operations return an HRESULT; after E_NOTIMPL the host continues.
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

// The handlers that the host's callbacks notify. They are not owned.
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

    size_t removeThoseOf(const XoRxLibraryRange& library);  // returns how many handlers those were

    // Gets the setup of the package that is being created; the caller releases it. Fails if none is being created.
    static int32_t getCurrentSetup(IPackagingSetup** setup);

    XoArray<ZelBundlorMainDlgCallback*> mainDialogCallbacks;
    XoArray<ZelBundlorSetupDlgCallback*> setupDialogCallbacks;
    XoArray<ZelBundlorAddFileNotificationHandler*> addFileHandlers;
    XoArray<ZelBundlorDatabaseNotificationHandler*> databaseHandlers;
    XoArray<ZelBundlorCreationNotificationHandler*> creationHandlers;
};
