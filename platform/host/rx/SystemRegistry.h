// The process-wide table through which the host and its modules find each other's objects.
//
//   "ClassDictionary"            every class record, in the order they were created (XoRxDictionary)
//   "ServiceDictionary"          services by name (XoRxDictionary)
//   "DynamicLinker"              XoRxDynamicLinker
//   "VOLO_REGISTERED_COMMANDS"   XoEdCommandStack
//   "XoEditor", "XoRxEvent"      one object under two names: XoEditor
#pragma once

#include "host/rx/Dictionary.h"

XoRxDictionary* xorxSystemRegistry();
XoRxDictionary* xorxServiceDictionary();  // null if it was removed

// Returns the object with this key if it is of class T, otherwise null. Don't store it, since entries can be removed.
template <class T>
T* xorxRegistered(const wchar_t* key) {
    return xoCast<T>(xorxSystemRegistry()->at(key));
}

// Functions that modules register under a name for other code to call. Those of a closed library are removed.
using XoNamedHook = void (*)();
std::vector<XoNamedHook>& xorxNamedHooks(const wchar_t* name);
void xorxRemoveNamedHooks(const std::function<bool(const void* function)>& belongs);
