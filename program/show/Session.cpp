// The subjects of "%show" that describe the session and the editor.
#include "host/ap/DocumentManager.h"
#include "host/ap/EventLog.h"
#include "host/db/Opened.h"
#include "host/db/entities/Entity.h"
#include "host/ed/CommandStack.h"
#include "host/ed/Ucs.h"
#include "host/ed/Variables.h"
#include "host/ed/input/InputPoint.h"
#include "host/ed/input/InputWait.h"
#include "host/ed/input/Jig.h"
#include "host/ed/script/ScriptEntries.h"
#include "host/ed/selection/GripEdit.h"
#include "host/ed/selection/Selection.h"
#include "host/gi/DrawRecorder.h"
#include "host/gi/TransientManager.h"
#include "program/show/Linework.h"
#include "system/text/Format.h"

namespace {

using Arguments = XoScriptArguments;
using Lines = XoScriptLines;

// Marks the active drawing with "* " and the others with two spaces, so the file names stay in one
// column.
void listDocuments(const Arguments&, Lines& lines) {
    for (const XoApDocument* document : xoapDocManager()->documents())
        lines.push_back((document == xoapDocManager()->activeDocument() ? L"* " : L"  ") +
                        std::wstring(document->fileName()));
}

void listEvents(const Arguments&, Lines& lines) {
    lines.insert(lines.end(), xoapEventLog().lines().begin(), xoapEventLog().lines().end());
}

void listCommands(const Arguments& arguments, Lines& lines) {
    // An empty group switches the filter off, and every command on the stack is listed.
    const std::wstring group = arguments.optionalWord(0);
    for (const XoEdCommand* command : xoedCommandStack()->commands())
        if (group.empty() || xoEqualNoCase(command->groupName(), group))
            lines.push_back(command->globalName());
    // Both this test and the sort below work on the whole output list, not just the lines added
    // here. They depend on the list being empty on entry, or an unknown group would go unnoticed
    // and earlier lines would be sorted in.
    if (lines.empty())
        throw XoScriptError{L"no command group " + group};
    std::sort(lines.begin(), lines.end(), XoLessNoCase());
}

// Picks the union member that fits the type code, since reading another one would give meaningless
// data. Reals use %g, which drops trailing zeros, so 2.50 reads "2.5". Kinds without a case of
// their own are read as 16-bit integers.
std::wstring valueText(const resbuf& value) {
    switch (xoutKindOf(value.type)) {
        case XoResbufKind::Text:
            return value.text;
        case XoResbufKind::Real:
            return xoFormat(L"%g", value.real);
        case XoResbufKind::Point:
            return xoScriptPoint({value.point[0], value.point[1], value.point[2]});
        default:
            return std::to_wstring(value.int16);
    }
}

void describeVariable(const Arguments& arguments, Lines& lines) {
    resbuf value;
    if (xoedGetVar(arguments.word(0).c_str(), &value) != XoResult::Normal)
        throw XoScriptError{L"no variable " + arguments.word(0)};
    // The name is looked up as typed and put in capitals only for the output, so "var ltscale"
    // with the value 1.0 prints "LTSCALE = 1".
    lines.push_back(xoUpper(arguments.word(0)) + L" = " + valueText(value));
}

void describeUcs(const Arguments&, Lines& lines) {
    // Called only for its effect, as the returned document is dropped. It comes first because
    // xoedGetCurrentUCS is not told which document to use.
    xoScriptDocument();
    XoGeMatrix3d ucs;
    xoedGetCurrentUCS(ucs);
    XoGePoint3d origin;
    XoGeVector3d x, y, z;
    // Splits the matrix into the origin and the three axis directions, which are then printed
    // separately.
    ucs.getCoordSystem(origin, x, y, z);
    lines.push_back(xoFormat(L"UCS origin %s x %s y %s z %s", xoScriptPoint(origin), xoScriptVector(x),
                             xoScriptVector(y), xoScriptVector(z)));
}

void listSelection(const Arguments&, Lines& lines) {
    const std::vector<XoEdSelected>& selection = XoEdSelectionSets::instance().pickfirst(&xoScriptDocument());
    // The count comes first, so an empty selection still answers with "selected: 0".
    lines.push_back(xoFormat(L"selected: %d", selection.size()));
    for (const XoEdSelected& member : selection)
        lines.push_back(xoScriptSummary(member.entity));
}

void describeTooltip(const Arguments&, Lines& lines) {
    const std::wstring& text = xoScriptDocument().inputPointManager()->tooltip();
    lines.push_back(L"tooltip: " + (text.empty() ? L"none" : text));
}

// Objects whose grips come from a module are described by that module.
void listPlainGrips(const Arguments& arguments, Lines& lines) {
    const XoDbOpened<XoDbEntity> entity(arguments.object(0));
    // The status has to be checked before the entity is used below, because the open can fail.
    xoScriptRequire(entity.status());
    XoArray<XoGePoint3d> points;
    // If another kind of provider supplies the grips, or the points cannot be read, the command
    // prints nothing and raises no error.
    if (xoCast<XoEdPlainGrips>(xoedGripProvider(entity->id())) && entity->gripPoints(points) == Volo::ErrorStatus::Ok)
        for (const XoGePoint3d& point : points)
            lines.push_back(L"grip " + xoScriptPoint(point));
}

void listTransients(const Arguments&, Lines& lines) {
    const XoGiTransientManager* const manager = xogiGetTransientManager();
    // Without a manager the count is 0, and the drag and the preview below are still reported.
    lines.push_back(xoFormat(L"transients: %d", manager ? manager->shown().size() : 0));
    if (manager)
        for (const XoGiTransientManager::Shown& shown : manager->shown())
            lines.push_back(L"transient " + describeLinework(*shown.visiblePicture()));
    // A drag can be running before it has a picture, so both are tested.
    if (const XoEdRunningDrag* const drag = XoEdRunningDrag::current(); drag && drag->picture)
        lines.push_back(L"dragged " + describeLinework(*drag->picture));
    const XoApDocument* const document = xoapCurrentDocument();
    // The cursor's preview is asked for only while the current document is waiting for input.
    // Otherwise the pointer stays null and no preview line appears.
    const XoGiRecorder* const preview = XoEdInputWait::waitingIn(document) ? XoEdCursor::preview(document) : nullptr;
    if (preview && !preview->records().empty())
        lines.push_back(L"preview " + describeLinework(*preview));
}

void listDragDimensions(const Arguments&, Lines& lines) {
    if (const XoEdRunningDrag* const drag = XoEdRunningDrag::current())
        xoScriptListDimensions(drag->dimensions, lines);
}

// Each entry holds the usage, the help text and the function that fills the lines. The word in
// capitals stands for the argument at index 0: GROUP is in brackets because listCommands reads it
// with optionalWord, while NAME and H are read with word and object. Change the usage and the
// function together.
const XoScriptSubject kSessionSubjects[] = {
    {L"commands [GROUP]", L"The commands that can be typed.", &listCommands},
    {L"documents", L"The open drawings.", &listDocuments},
    {L"events", L"All notifications that the host has sent.", &listEvents},
    {L"var NAME", L"A system variable.", &describeVariable},
    {L"ucs", L"The origin and axes of the current UCS.", &describeUcs},
    {L"selection", L"The selected objects.", &listSelection},
    {L"tooltip", L"The text beside the cursor.", &describeTooltip},
    {L"grips H", L"Where the grips of a plain entity are.", &listPlainGrips},
    {L"transients", L"Temporary graphics, previews, and the object that is being dragged.", &listTransients},
    {L"dimensions", L"The dimensions beside the cursor during a drag.", &listDragDimensions},
};

}  // namespace
