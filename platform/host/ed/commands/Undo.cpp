#include "host/ap/DocumentManager.h"
#include "host/db/ChangeJournal.h"
#include "host/db/Database.h"
#include "host/ed/commands/HostCommands.h"
#include "host/ed/input/GetInput.h"
#include "host/ed/selection/Selection.h"
#include "system/process/Output.h"

namespace {

ChangeJournal& journal() {
    return *xoapDocManager()->curDocument()->database()->journal();
}

void undo(int steps) {
    if (journal().undo(steps) != Volo::ErrorStatus::Ok)
        xoutPrint(L"\nEverything has been undone.");
}
void redo(int steps) {
    if (journal().redo(steps) != Volo::ErrorStatus::Ok)
        xoutPrint(L"\nEverything has been redone.");
}

void askSteps(const wchar_t* prompt, void (*go)(int)) {
    int32_t steps = 1;
    xoedInitGet(XoInit::NoZero | XoInit::NoNegative, nullptr);
    const int result = xoedGetShort(prompt, steps);
    if (result == XoResult::Normal || result == XoResult::None)
        go(steps);
}

constexpr XoEdHostCommand kUndoCommands[] = {
    {L"U", XoEdCommandFlag::Modal, [] { undo(1); }},
    {L"UNDO", XoEdCommandFlag::Modal, [] { askSteps(L"\nEnter the number of operations to undo <1>: ", &undo); }},
    {L"REDO", XoEdCommandFlag::Modal, [] { redo(1); }},
    {L"MREDO", XoEdCommandFlag::Modal, [] { askSteps(L"\nEnter the number of operations to redo <1>: ", &redo); }},
    // A waiting prompt is cancelled by this text. In an idle drawing, it clears the selection.
    {L"CANCELCMD", XoEdCommandFlag::Modal,
     [] { XoEdSelectionSets::instance().clear(*xoapDocManager()->curDocument()); }},
};

}  // namespace

constinit const XoEdHostCommands xoedUndoCommands = kUndoCommands;
