/*
 * Carries what the host's commands have in common, from registration to input and messages. The
 * prompt helpers reduce the result codes of the input functions to a yes or no, so that a command
 * can simply return when nothing usable was given. New entities pass from a unique pointer to the
 * drawing, and statuses end up as printed failures. A command that works on many objects gathers
 * its refusals first and reports them once at the end.
 */
#include "host/ed/commands/HostCommands.h"

#include "host/db/Opened.h"
#include "host/db/entities/Entity.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/ed/Variables.h"
#include "host/ed/input/GetInput.h"
#include "host/ed/input/Guidance.h"
#include "host/ed/selection/Selection.h"
#include "system/files/Path.h"
#include "system/process/Failures.h"
#include "system/process/Output.h"
#include "system/ui/TaskDialog.h"

void xoedAddHostCommands(XoEdCommandStack& stack, std::initializer_list<XoEdHostCommands> tables) {
    for (const XoEdHostCommands& commands : tables) {
        for (const XoEdHostCommand& command : commands)
            stack.addCommand(L"HOST", command.name, command.name, command.flags, command.run);
    }
}

bool XoEdAsk::forObjects(XoDbObjectIdArray& ids) {
    return forSelection(ids) == XoResult::Normal;
}

int XoEdAsk::forSelection(XoDbObjectIdArray& ids) {
    XoEdSetName set;
    if (const int result = xoedSSGet(nullptr, nullptr, set); result != XoResult::Normal)
        return result;
    // The scope is made only after the selection succeeded, so that an early return has no set to
    // look after.
    const XoEdSetScope scope(set);
    for (const XoEdSelected& member : *XoEdSelectionSets::instance().members(set))
        ids.append(member.entity);
    return XoResult::Normal;
}

bool XoEdAsk::forObject(const wchar_t* prompt, XoDbObjectId& id, XoGePoint3d& point) {
    XoDbEntityName name;
    const int result = xoedEntSel(prompt, name, point);
    // Only Error can mean a pick at an empty point. Other results, such as a cancelled prompt,
    // leave ERRORNUMBER unread and note no failure.
    if (result == XoResult::Error && reportMissedPick())
        xoutNoteFailure(kXoEdMissedPick);
    return result == XoResult::Normal && xodbGetObjectId(id, name) == Volo::ErrorStatus::Ok;
}

bool XoEdAsk::reportMissedPick() {
    resbuf number;
    const bool isMissed = xoedGetVar(L"ERRORNUMBER", &number) == XoResult::Normal &&
                          number.int16 == static_cast<int16_t>(XoEdErrorNumber::Missed);
    if (isMissed)
        xoedGuide(kXoEdMissedPick);
    return isMissed;
}

bool XoEdAsk::forName(const wchar_t* prompt, std::wstring& name) {
    if (xoedGetString(true, prompt, name) != XoResult::Normal)
        return false;
    // The test for an empty name comes after the cleaning, so an answer of nothing but blanks
    // counts as none.
    name = XoPath::typed(name);
    return !name.empty();
}

bool XoEdAsk::gaveKeyword(std::wstring_view keyword) {
    std::wstring answer;
    return xoedGetInput(answer) == XoResult::Normal && answer == keyword;
}

XoDbObjectId xoedAddToCurrentSpace(std::unique_ptr<XoDbEntity> entity) {
    XoDbObjectId id;
    entity->setDatabaseDefaults();
    const XoDbOpened<XoDbBlockTableRecord> space(currentSpaceId(), XoDb::OpenMode::ForWrite);
    // Until the append succeeds the unique pointer owns the entity and deletes it on the early
    // return.
    const Volo::ErrorStatus status = space ? space->append(entity.get(), id) : space.status();
    if (status != Volo::ErrorStatus::Ok) {
        xoedReport(status);
        return {};
    }
    entity.release()->close();  // The drawing owns it now.
    return id;
}

void XoEdRefusals::add(Volo::ErrorStatus status) {
    if (status == Volo::ErrorStatus::Ok)
        return;
    // NotApplicable gives way to the first other reason. After NotApplicable, OnLockedLayer and
    // NotApplicable, count is 3 and reason is OnLockedLayer.
    if (count++ == 0 || reason == Volo::ErrorStatus::NotApplicable)
        reason = status;
}

void XoEdRefusals::report(const wchar_t* message, int selected) const {
    const std::wstring text = xoFormat(message, count, selected, voloErrorStatusText(reason));
    // With 2 of 5 objects not applicable this is a plain message, with 5 of 5 it is a failure. A
    // count of 0 prints nothing.
    if (count > 0 && count < selected && reason == Volo::ErrorStatus::NotApplicable)
        xoutPrint(text);
    else if (count > 0)
        xoutReportFailure(text);
}

void xoedReport(Volo::ErrorStatus status) {
    if (status != Volo::ErrorStatus::Ok)
        xoutReportFailure(std::wstring(L"\n") + voloErrorStatusText(status));
}

bool xoedMayReplaceChanges(const std::wstring& question) {
    WqHostTaskDialog dialog;
    dialog.setMainText(question);
    dialog.setCommonButtons(WqHostTaskDialog::kYes | WqHostTaskDialog::kNo);
    dialog.setDefaultButton(static_cast<int32_t>(WqButton::No));
    // An answer other than Yes, such as closing the dialog, counts as No.
    return dialog.show() == static_cast<int32_t>(WqButton::Yes);
}
