// Functions with which code runs commands. The arguments answer the prompts of the command first, and then the user.
#pragma once

#include "host/rx/ResultBuffer.h"

// Runs a command to its end before returning. The list holds the command's name and its answers; for the text "\\" the
// user gives one answer. The caller keeps ownership of the list. The last two parameters are ignored.
int xoedCmdS(const resbuf* list, bool = false, void* = nullptr);

template <class... Args>
int xoedCommandS(const Args&... arguments) {
    const XoResbufPtr list(xoutBuildList(arguments...));
    return xoedCmdS(list.get());
}

// Called whenever the arguments of the command are used up, and once more after the command has ended. It can supply
// more arguments by calling xoedCommandC again. After a cancelled command it is called, with `isCancelled` true, only
// if xoedCallBackOnCancel requested that.
using XoEdCommandContinuation = int (*)(void* data, bool isCancelled);

// Schedules the command. It starts when the handler that called this function has returned.
int xoedCommandCList(XoEdCommandContinuation continuation, void* data, const resbuf* list);

template <class... Args>
int xoedCommandC(XoEdCommandContinuation continuation, void* data, const Args&... arguments) {
    const XoResbufPtr list(xoutBuildList(arguments...));
    return xoedCommandCList(continuation, data, list.get());
}
int xoedCallBackOnCancel();  // Applies to the command that was scheduled last.

// Does nothing, because every command has only one version. Callers use it to choose the version that they expect.
void xoedInitCommandVersion(int version);
