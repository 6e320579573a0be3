// Runs the host's packaging component: what its dialogs and its engine do when a user makes a package.
#pragma once

#include <functional>

#include "host/rx/ErrorStatus.h"
#include "siblings/packaging/PackagingObjects.h"

class CComboBox;

namespace XoPackaging {

using Setup = XoComPtr<IPackagingSetup>;

Setup addSetup(const wchar_t* name);  // null if the name is taken
Setup findSetup(const wchar_t* name);
// The copy has the source's format. Named properties are copied by the clients that own them.
Setup copySetup(const Setup& source, const wchar_t* name);

// Shows the setup dialog. `answer` works on the format list and returns true for OK.
void editSetup(const Setup& setup, const std::function<bool(CComboBox& formatList)>& answer);
// Selects the setup in the main dialog. Returns whether a package made with it includes the files of other modules.
bool selectSetup(const Setup& setup);

// Lets the clients work on a copy of the drawing, which bears the name of the drawing's file. If one of them changed
// it, the copy is written to `target` in the setup's format; otherwise the drawing's own file serves the package.
// Returns NotDone, with nothing written, if a client failed.
Volo::ErrorStatus package(XoDbDatabase& drawing, const Setup& setup, const wchar_t* target, bool& isChanged);

}  // namespace XoPackaging
