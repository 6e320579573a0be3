/*
 * Keeps five separate lists of packaging handlers and lets libraries add and remove their own. The
 * public add and remove functions differ only in the list they pick; two templates do the work and
 * turn the outcome into an HRESULT. A check at file level finds the manager through the core
 * services and drops the handlers that belong to a given library. Getting the current setup uses
 * none of the lists: it asks the packaging component through COM.
 */
#include "app/Packaging.h"

#include "app/CoreServices.h"
#include "app/PackagingHandlers.h"
#include "host/rx/LibraryRange.h"
#include "siblings/packaging/PackagingUi.h"

// The second argument names the direct base, which is why the last line differs from the others.
// The first four classes are declared in PackagingHandlers.h, whose functions are otherwise
// inline.
XO_SERIAL_BODY(ZelBundlorMainDlgCallback, CObject, 0)
XO_SERIAL_BODY(ZelBundlorSetupDlgCallback, CObject, 0)
XO_SERIAL_BODY(ZelBundlorAddFileNotificationHandler, CObject, 0)
XO_SERIAL_BODY(ZelBundlorDatabaseNotificationHandler, CObject, 0)
XO_SERIAL_BODY(ZelBundlorCreationNotificationHandler, CObject, 0)
XO_SERIAL_BODY(ZelExportToMorvaneBundlorCreationNotificationHandler, ZelBundlorCreationNotificationHandler, 0)

int32_t ZelBundlorCreationNotificationHandler::beginCreation(void*) {
    // An answer instead of a pure function, so that a handler can override just one of the two
    // operations.
    return E_NOTIMPL;
}
int32_t ZelBundlorCreationNotificationHandler::endCreation(void*) {
    return E_NOTIMPL;
}
// Answers for itself instead of calling the base, so a change to the base's answer doesn't reach
// this class.
int32_t ZelExportToMorvaneBundlorCreationNotificationHandler::beginCreation(void*) {
    return E_NOTIMPL;
}
int32_t ZelExportToMorvaneBundlorCreationNotificationHandler::endCreation(void*) {
    return E_NOTIMPL;
}

namespace {

template <class Handler>
HRESULT addTo(XoArray<Handler*>& list, Handler* handler) {
    // Tested before the append, so that no null enters a list through the add functions.
    if (!handler)
        return E_FAIL;
    list.append(handler);
    return S_OK;
}

template <class Handler>
HRESULT removeFrom(XoArray<Handler*>& list, Handler* handler) {
    // Null needs no test of its own: addTo lets none in, so the search fails and gives E_FAIL.
    return list.remove(handler) ? S_OK : E_FAIL;
}

}  // namespace

int32_t ZelBundlorManager::addMainDlgCallback(ZelBundlorMainDlgCallback* handler) {
    return addTo(mainDialogCallbacks, handler);
}
int32_t ZelBundlorManager::addSetupDlgCallback(ZelBundlorSetupDlgCallback* handler) {
    return addTo(setupDialogCallbacks, handler);
}
int32_t ZelBundlorManager::addAddFileNotificationHandler(ZelBundlorAddFileNotificationHandler* handler) {
    return addTo(addFileHandlers, handler);
}
int32_t ZelBundlorManager::addDatabaseNotificationHandler(ZelBundlorDatabaseNotificationHandler* handler) {
    return addTo(databaseHandlers, handler);
}
int32_t ZelBundlorManager::addCreationNotificationHandler(ZelBundlorCreationNotificationHandler* handler) {
    return addTo(creationHandlers, handler);
}
int32_t ZelBundlorManager::removeMainDlgCallback(ZelBundlorMainDlgCallback* handler) {
    return removeFrom(mainDialogCallbacks, handler);
}
int32_t ZelBundlorManager::removeSetupDlgCallback(ZelBundlorSetupDlgCallback* handler) {
    return removeFrom(setupDialogCallbacks, handler);
}
int32_t ZelBundlorManager::removeAddFileNotificationHandler(ZelBundlorAddFileNotificationHandler* handler) {
    return removeFrom(addFileHandlers, handler);
}
int32_t ZelBundlorManager::removeDatabaseNotificationHandler(ZelBundlorDatabaseNotificationHandler* handler) {
    return removeFrom(databaseHandlers, handler);
}
int32_t ZelBundlorManager::removeCreationNotificationHandler(ZelBundlorCreationNotificationHandler* handler) {
    return removeFrom(creationHandlers, handler);
}

// Every list is cleared, whatever the others held. Two main dialog callbacks and one creation
// handler of the library give 3. A new list has to be added to this sum, or its handlers would
// outlive their library.
size_t ZelBundlorManager::removeThoseOf(const XoRxLibraryRange& library) {
    return library.eraseFrom(mainDialogCallbacks) + library.eraseFrom(setupDialogCallbacks) +
           library.eraseFrom(addFileHandlers) + library.eraseFrom(databaseHandlers) +
           library.eraseFrom(creationHandlers);
}
static const XoRxLeftoverCheck kForgetsHandlers(L"a packaging handler", [](const XoRxLibraryRange& library) {
    // Looked up when the check runs, not captured. Without services or a manager there is no list
    // to clear, and the count is 0.
    ZelCoreServices* const services = zelCoreServices();
    return services && services->bundlorManager() ? services->bundlorManager()->removeThoseOf(library) : 0;
});

int32_t ZelBundlorManager::getCurrentSetup(IPackagingSetup** setup) {
    XoComPtr<IPackagingUi> packaging;
    // COM must be initialized on the calling thread. Whatever the reason for a failure here, the
    // caller sees E_FAIL, and `setup` isn't written.
    if (CoCreateInstance(XoIds::kPackagingUiClass, kXoAnyServer, IPackagingUi::kIid, packaging.receive()) < 0)
        return E_FAIL;
    return packaging->currentSetup(setup);
}
