// The host's own commands: tables of names and functions, one for each file of this folder. Each asks through the input
// functions and does its work for real.
#pragma once

#include <memory>
#include <span>

#include "host/db/ObjectId.h"
#include "host/ed/CommandStack.h"
#include "host/ge/Matrix3d.h"

class XoDbEntity;

struct XoEdHostCommand {
    const wchar_t* name;
    int flags;
    void (*run)();
};
using XoEdHostCommands = std::span<const XoEdHostCommand>;

extern const XoEdHostCommands xoedDrawCommands, xoedEditCommands, xoedViewCommands, xoedFileCommands, xoedUndoCommands,
    xoedCutCommands, xoedReferenceCommands;

void xoedAddHostCommands(XoEdCommandStack& stack, std::initializer_list<XoEdHostCommands> tables);

namespace XoEdAsk {

// A selection for a command that works on objects; false when there is none.
bool forObjects(XoDbObjectIdArray& ids);
// "LASTPOINT" follows a point that is answered.
int forPoint(const XoGePoint3d* base, const wchar_t* prompt, XoGePoint3d& out);
// Whether the last input function was answered with this keyword.
bool gaveKeyword(std::wstring_view keyword);

}  // namespace XoEdAsk

// Puts an entity into the current space, on the current layer and so on. The null id, with a line for the user, when
// that fails.
XoDbObjectId xoedAddToCurrentSpace(std::unique_ptr<XoDbEntity> entity);
void xoedReport(Volo::ErrorStatus status);  // silent for Ok
