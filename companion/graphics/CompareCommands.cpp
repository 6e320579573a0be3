/*
 * Puts three comparison commands on the editor's command stack when its object is constructed and
 * takes them off again, as one group, when it is destroyed. A table pairs each name with its
 * handler. Two handlers belong to ZelVisualCompare itself, while the one for COMPARE wraps the
 * dialog to deal with its outcome.
 */
#include "companion/graphics/CompareCommands.h"

#include "graphics/compare/VisualCompare.h"
#include "host/ed/CommandRunner.h"
#include "host/ed/CommandStack.h"
#include "system/process/Output.h"

namespace {

constexpr const wchar_t* kGroup = L"ZELCOMPARE";

// When COMPARE starts, the core library bars exports and some other commands until COMPARECLOSE.
void compareWithDialog() {
    if (!ZelVisualCompare::compareWithDialog())
        xoedCommandRunner().questionAnswered(/*cancelled=*/true);  // A cancelled COMPARE bars nothing.
    else if (!ZelVisualCompare::isSecondPhaseDue())
        xoutPrint(L"\nType COMPARECLOSE to end the comparison.");
}

constexpr struct {
    const wchar_t* name;
    void (*handler)();
} kCommands[] = {
    {L"COMPARE", &compareWithDialog},
    {L"-COMPARE", &ZelVisualCompare::compareWithPrompt},
    {L"COMPARECLOSE", &ZelVisualCompare::closeCompare},
};

}  // namespace

ZelCompanionCompareCommands::ZelCompanionCompareCommands() {
    if (XoEdCommandStack* stack = xoedCommandStack())
        for (const auto& command : kCommands)
            stack->addCommand(kGroup, command.name, command.name, XoEdCommandFlag::Modal, command.handler);
}

ZelCompanionCompareCommands::~ZelCompanionCompareCommands() {
    // The group name must be the one used for adding.
    if (XoEdCommandStack* stack = xoedCommandStack())
        stack->removeGroup(kGroup);
}
