// Commands about what a drawing is: its version, its units, what it shows.
#pragma once

#include "ui/cmd/CommandGroup.h"

class ZelUiCmdVersionInfo : public ZelUiCmd {
public:
    void registerCommands(XoEdCommandStack* stack, const wchar_t* groupName) override;

    // Shows the menu of display configurations and applies what the user picks; for toolbars too.
    static void viewManagerTbConfigs();
};

// The steps of "-ZelDwgUnits": asks for the drawing's units and offers to scale it to them. Until the last question
// about the units is answered nothing changes.
void zelAskDrawingUnits();

// The steps of "ZelSetXrefConfig": which display configuration an external reference is shown with.
void zelAskXrefConfiguration();
