// The process-wide table through which the host and its modules find one another's objects.
//
//   "ClassDictionary"            every class record, in order of making (XoRxDictionary)
//   "ServiceDictionary"          services by name (XoRxDictionary)
//   "DynamicLinker"              XoRxDynamicLinker
//   "VOLO_REGISTERED_COMMANDS"   XoEdCommandStack
//   "XoEditor", "XoRxEvent"      one object under two names: XoEditor
#pragma once

#include "host/rx/Dictionary.h"

XoRxDictionary* xorxSystemRegistry();
XoRxDictionary* xorxServiceDictionary();  // null when it was taken out

// The object entered under a name when it is of class T, else null. Look up on every use: entries may come and go.
template <class T>
T* xorxRegistered(const wchar_t* key) {
    return xoCast<T>(xorxSystemRegistry()->at(key));
}

// Functions that modules leave under a name for whoever runs them; those of a closed library are taken out.
using XoNamedHook = void (*)();
std::vector<XoNamedHook>& xorxNamedHooks(const wchar_t* name);
void xorxRemoveNamedHooks(const std::function<bool(const void* function)>& belongs);
