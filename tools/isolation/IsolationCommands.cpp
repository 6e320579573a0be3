// The product's isolation commands. Each selects objects and then queues the host's command, which does the work.
#include "app/subsystems/Tools.h"
#include "host/ed/selection/Selection.h"
#include "tools/isolation/IsolationState.h"
#include "tools/isolation/IsolationTexts.h"
#include "ui/cmd/CommandGroup.h"
#include "util/commands/Commands.h"

namespace {

void queue(const wchar_t* hostCommand) {
    Zelu::sendStringToCurrentDocument(hostCommand, true, true);
}

// Without a selection, the host's command asks for objects itself.
void selectAndQueue(const wchar_t* hostCommand) {
    if (XoEdSetName set; xoedSSGet(nullptr, nullptr, set) == XoResult::Normal)
        setIsolationSelection(set);
    queue(hostCommand);
}

constexpr int32_t kSelects = XoEdCommandFlag::Transparent | XoEdCommandFlag::UsePickfirst;

constexpr ZelUiCmd::CommandRow kCommands[] = {
    {L"ZelIsolateObjects", ZelIsolationText::kIsolateCommand, [] { selectAndQueue(L"_.ISOLATEOBJECTS"); }, kSelects},
    {L"ZelHideObjects", ZelIsolationText::kHideCommand, [] { selectAndQueue(L"_.HIDEOBJECTS"); }, kSelects},
    {L"ZelUnIsolateObjects", ZelIsolationText::kUnisolateCommand, [] { queue(L"_.UNISOLATEOBJECTS"); }},
};

class ZelUiCmdIsolateObjects : public ZelUiCmd {
public:
    void registerCommands(XoEdCommandStack*, const wchar_t*) override { addCommands(kCommands); }
};

}  // namespace

std::unique_ptr<ZelUiCmd> newIsolateObjectsCommands() {
    return std::make_unique<ZelUiCmdIsolateObjects>();
}
