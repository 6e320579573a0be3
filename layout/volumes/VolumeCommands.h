// The commands and the context menu of grid volumes.
#pragma once

#include "ui/cmd/CommandGroup.h"

class ZelUiCmdLayoutGrid3d : public ZelUiCmd {
public:
    using ZelUiCmd::getContextMenu;
    CMenu* getContextMenu(XoRxClass* objectClass, const XoDbObjectIdArray& ids) override;
    int onMenuCommand(int32_t item) override;
    void registerCommands(XoEdCommandStack* stack, const wchar_t* groupName) override;
    int showProperties(XoRxClass* objectClass, const XoDbObjectIdArray& ids, CWnd* parent, bool& handled) override;
    Volo::ErrorStatus setObjectDefaults(XoDbObject* object, XoDbDatabase* db) override;  // makes it a sample volume
    void getServedClasses(XoArray<XoRxClass*>& classes) override;
};
