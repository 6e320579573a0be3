// The commands and context menus of flat layout grids.
#pragma once

#include "ui/cmd/CommandGroup.h"

class ZelUiCmdLayoutGrid2d : public ZelUiCmd {
public:
    using ZelUiCmd::addMenuImages;
    using ZelUiCmd::getContextMenu;
    // Custom grids have a separate menu, and column grids get none from this group.
    CMenu* getContextMenu(XoRxClass* objectClass, const XoDbObjectIdArray& ids) override;
    int onMenuCommand(int32_t item) override;
    int addMenuImages(XoRxClass* objectClass, const XoDbObjectIdArray& ids, ZelUiCmdMenuImages& images) override;
    void registerCommands(XoEdCommandStack* stack, const wchar_t* groupName) override;
    int showProperties(XoRxClass* objectClass, const XoDbObjectIdArray& ids, CWnd* parent, bool& handled) override;
    Volo::ErrorStatus setObjectDefaults(XoDbObject* object, XoDbDatabase* db) override;  // makes it a sample grid
    void getServedClasses(XoArray<XoRxClass*>& classes) override;

    // The commands for grids that are made of linework.
    static void customGridAdd();
    static void customGridAddLines();
    static void customGridRemoveLines();
};
