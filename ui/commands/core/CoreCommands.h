// The command group of the general drawing tools. It also supplies the context menus of the host's own entities.
#pragma once

#include "ui/cmd/CommandGroup.h"

class ZelUiCmdZelCore : public ZelUiCmd {
public:
    using ZelUiCmd::getContextMenu;

    void registerCommands(XoEdCommandStack* stack, const wchar_t* groupName) override;
    CMenu* getContextMenu(XoRxClass* objectClass, const XoDbObjectIdArray& ids) override;
    int onMenuCommand(int32_t item) override;
};

// The handlers that have files of their own.
namespace ZelCoreCommands {

void sketchByHand();
void editDescription();
void switchDxfNames();
void createHiddenLineBlock();
void quickSlice();
void convertTo3dSolids();
void selectSimilar();
void visualAudit();
void alignUcsToFace();
void countEntities();

}  // namespace ZelCoreCommands
