// Commands started by code, and where their input comes from: first the arguments, then the user.
#pragma once

#include "host/rx/ResultBuffer.h"

// Runs a command to its end inside the caller. The list holds its name and its answers as typed values; the text "\\"
// takes one item from the user. The list stays the caller's. The last two arguments have no effect.
int xoedCmdS(const resbuf* list, bool = false, void* = nullptr);

template <class... Args>
int xoedCommandS(const Args&... arguments) {
    const XoResbufPtr list(xoutBuildList(arguments...));
    return xoedCmdS(list.get());
}

// Called whenever the arguments of a started command are used up, and once more after its end. It may hand over more by
// calling xoedCommandC again. After a cancel it is only called, with true, when xoedCallBackOnCancel asked for that.
using XoEdCommandContinuation = int (*)(void* data, bool isCancelled);

// Notes the command; it starts when the calling handler has returned.
int xoedCommandCList(XoEdCommandContinuation continuation, void* data, const resbuf* list);

template <class... Args>
int xoedCommandC(XoEdCommandContinuation continuation, void* data, const Args&... arguments) {
    const XoResbufPtr list(xoutBuildList(arguments...));
    return xoedCommandCList(continuation, data, list.get());
}
int xoedCallBackOnCancel();  // for the command noted last

// Commands behave the same in every version; kept because callers choose one.
void xoedInitCommandVersion(int version);
