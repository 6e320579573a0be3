// The commands that turn closed linework into mass elements, profile definitions and masks.
#pragma once

#include "ui/cmd/CommandGroup.h"

// The using declarations keep the base class overloads of addMenuImages and getContextMenu
// visible, which the overrides would otherwise hide.
class ZelUiCmdPlineExt : public ZelUiCmd {
public:
    using ZelUiCmd::addMenuImages;
    using ZelUiCmd::getContextMenu;

    CMenu* getContextMenu(XoRxClass* objectClass, const XoDbObjectIdArray& ids) override;
    int onMenuCommand(int32_t item) override;
    void registerCommands(XoEdCommandStack* stack, const wchar_t* groupName) override;
    void getServedClasses(XoArray<XoRxClass*>& classes) override;
    int addMenuImages(XoRxClass* objectClass, const XoDbObjectIdArray& ids, ZelUiCmdMenuImages& images) override;

    static XoArray<XoRxClass*> curveClasses();

    // The handlers are static because registerCommands() passes their plain addresses, so they
    // have no object to work on.
    static void extrudeLinework();
    static void convertToProfileDef();
    static void convertToMaskBlock();
};
