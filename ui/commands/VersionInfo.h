// Commands for the version, the units and the display configuration of a drawing.
#pragma once

#include "ui/cmd/CommandGroup.h"

class ZelUiCmdVersionInfo : public ZelUiCmd {
public:
    void registerCommands(XoEdCommandStack* stack, const wchar_t* groupName) override;

    // Shows the menu of display configurations and applies the one that the user picks. Toolbars call it, too.
    static void viewManagerTbConfigs();
};

// The steps of "-ZelDwgUnits": asks for the drawing's units and offers to scale it to them. Nothing changes until the
// last question about the units is answered.
void zelAskDrawingUnits();

// The steps of "ZelSetXrefConfig": asks which display configuration an external reference is shown with.
void zelAskXrefConfiguration();
