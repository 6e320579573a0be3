#include "app/Packaging.h"

#include "system/com/Com.h"

XO_SERIAL_BODY(ZelBundlorCreationNotificationHandler, CObject, 0)
XO_SERIAL_BODY(ZelExportToMorvaneBundlorCreationNotificationHandler, ZelBundlorCreationNotificationHandler, 0)

int32_t ZelBundlorCreationNotificationHandler::beginCreation(void*) {
    return E_NOTIMPL;
}
int32_t ZelBundlorCreationNotificationHandler::endCreation(void*) {
    return E_NOTIMPL;
}
int32_t ZelExportToMorvaneBundlorCreationNotificationHandler::beginCreation(void*) {
    return E_NOTIMPL;
}
int32_t ZelExportToMorvaneBundlorCreationNotificationHandler::endCreation(void*) {
    return E_NOTIMPL;
}
