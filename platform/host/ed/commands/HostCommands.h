// The host's own commands. Each source file of this folder defines one table of command names and functions.
#pragma once

#include <memory>
#include <span>

#include "host/db/ObjectId.h"
#include "host/ed/CommandStack.h"
#include "host/ge/Matrix3d.h"

class XoApDocument;
class XoDbDatabase;
class XoDbEntity;
class XoTargetFile;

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

// Asks for a selection of objects. Returns false if nothing was selected.
bool forObjects(XoDbObjectIdArray& ids);
// Does the same and returns an XoResult, for commands in which Enter has a meaning and Esc another.
int forSelection(XoDbObjectIdArray& ids);
// Asks for one object, and stores the point at which it was picked. Returns false if there is none at that point.
bool forObject(const wchar_t* prompt, XoDbObjectId& id, XoGePoint3d& point);
// Returns whether the last pick was at a point without an object, and if so prints that.
bool reportMissedPick();
// Asks for the name of a layer, block or file, and drops blanks and quotes around it. Returns false if none was given.
bool forName(const wchar_t* prompt, std::wstring& name);
// Returns whether the user answered the last prompt with this keyword.
bool gaveKeyword(std::wstring_view keyword);

}  // namespace XoEdAsk

// Counts the objects that a command could not change or copy, for one message about all of them.
struct XoEdRefusals {
    int count = 0;
    Volo::ErrorStatus reason = Volo::ErrorStatus::Ok;  // the first one; NotApplicable only if there is no other

    void add(Volo::ErrorStatus status);  // does nothing for Ok
    // The message contains their number, that of the selected objects, and the reason. That some objects do not
    // take part is no failure of the command, such as lines among the objects to explode.
    void report(const wchar_t* message, int selected) const;
};

// Returns whether the document edits an external reference, and if so says that REFCLOSE must end that first. Until
// then the file of the reference lacks the changes.
bool xoedMustCloseReference(const XoApDocument& document);

// Prints which external references of the drawing, also nested ones, are missing or damaged, and whether one is being
// edited.
void xoedReportReferenceProblems(const XoDbDatabase& drawing);

// Returns the name of an existing drawing file, which can be typed without its extension.
std::wstring xoedDrawingFileName(const std::wstring& typed);

// Appends an entity to the current space, with the current layer, colour and so on. If that fails, prints a message and
// returns the null id.
XoDbObjectId xoedAddToCurrentSpace(std::unique_ptr<XoDbEntity> entity);
void xoedReport(Volo::ErrorStatus status);  // silent for Ok

// Asks whether a file that another program has changed may be replaced. Without an answer a script keeps the file,
// since it does not know about the change.
bool xoedMayReplaceChanges(const std::wstring& question);
// Call this before a drawing without a document is written to the file that the user named earlier. From then on nobody
// else can write to that file until the drawing is destroyed. Asks if others have written it since the user named it.
// Returns false, and reports why, if it must stay as it is.
bool xoedTakeTarget(const XoTargetFile& target, XoDbDatabase& drawing);
