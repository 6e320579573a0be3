/*
 * Finds the editor's service by name in the host's dictionary, and gives null if the dictionary
 * itself is missing.
 */
#include "base/app/EditorServices.h"

#include "base/app/Decorators.h"
#include "host/rx/SystemRegistry.h"

ZEL_CLASS_BODY(ZelAppEditorServices, XoRxService, nullptr)

ZelAppEditorServices* ZelAppEditorServices::get() {
    const XoRxDictionary* services = xorxServiceDictionary();
    return services ? xoCast<ZelAppEditorServices>(services->at(kServiceName)) : nullptr;
}
