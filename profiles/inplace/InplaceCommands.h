// The commands on a profile that is edited in place, and its context menu. Rings are changed here. Everything else is
// first offered to the command groups that serve the editor's class, because only they know the parent.
#pragma once

#include "ui/cmd/CommandGroup.h"

class ZelUiCmdEditInPlaceProfile : public ZelUiCmd {
public:
    void registerCommands(XoEdCommandStack* stack, const wchar_t* groupName) override;
    void getServedClasses(XoArray<XoRxClass*>& classes) override;
    Volo::ErrorStatus setObjectDefaults(XoDbObject* object, XoDbDatabase* db) override;  // a square of 100

    // Returns null after a cancel. The wide pick also takes mass elements, which some editors use as components.
    static XoDbObjectId pickInplaceEditObject(bool isWide = false);

    // --- InplaceMenu.cpp ---
    using ZelUiCmd::getContextMenu;
    CMenu* getContextMenu(XoRxClass* objectClass, const XoDbObjectIdArray& ids) override;
    int onMenuCommand(int32_t item) override;

    // --- InplaceCommands.cpp ---
    static void hideEdge();
    static void showEdge();
    static void save();
    static void saveAs();
    static void discard();
    static void saveAll();
    static void zoomTo();

    // --- InplaceShapeCommands.cpp ---
    static void addVertex();
    static void removeVertex();
    static void addRing();
    static void removeRing();
    static void replaceRing();
};
