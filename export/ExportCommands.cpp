/*
 * Groups two export commands, one of which runs the exporter on the command line and the other the
 * 3D print function. The table ties each command name to its text and function, and the group
 * passes it on when it registers.
 */
#include "app/subsystems/Export.h"
#include "export/ExportTexts.h"
#include "export/ObjectExploderImp.h"
#include "export/Print3d.h"
#include "ui/cmd/CommandGroup.h"

namespace {

// The exporter reports its own failures.
void exportOnCommandLine() {
    // A new exporter for each run, so no options or working copy carry over from the run before.
    ZelObjectExploderImp().exportToMorvaneCommandLine();
}

constexpr ZelUiCmd::CommandRow kCommands[] = {
    {L"-ZelExportToMorvane", ZelExportText::kExportCommand, &exportOnCommandLine},
    {L"Zel3dPrint", ZelExportText::kPrintCommand, &ZelExport::print3d},
};

}  // namespace

class ZelUiCmdExportToMorvane : public ZelUiCmd {
public:
    void registerCommands(XoEdCommandStack*, const wchar_t*) override { addCommands(kCommands); }
};

std::unique_ptr<ZelUiCmd> newExportToMorvaneCommands() {
    return std::make_unique<ZelUiCmdExportToMorvane>();
}
