/*
 * Releases users of a service without letting the count fall below zero, and makes dictionaries
 * for callers of the kernel services.
 */
#include "host/rx/Service.h"

XO_HOST_CLASS_BODY(XoRxService, XoRxObject, nullptr, nullptr)
XO_HOST_CLASS_BODY(XoRxKernelServices, XoRxService, nullptr, nullptr)

void XoRxService::removeDependency() {
    if (m_dependencies > 0)
        --m_dependencies;
}

XoRxDictionary* XoRxKernelServices::newDictionary(XoRxClass* elementClass) const {
    return new XoRxDictionary(elementClass, true);
}
