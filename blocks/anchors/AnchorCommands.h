// The commands that tie product objects to cells, curves, nodes, volumes and other objects, and edit those ties.
#pragma once

#include "ui/cmd/CommandGroup.h"

class ZelUiCmdAnchor : public ZelUiCmd {
public:
    // Object validators registered under this name can refuse a release.
    static constexpr const wchar_t* kReleaseTopic = L"ZelAnchorRelease";

    void registerCommands(XoEdCommandStack* stack, const wchar_t* groupName) override;
    void getServedClasses(XoArray<XoRxClass*>& classes) override;
    using ZelUiCmd::getContextMenu;
    // Returns the menu of the most derived class that all anchors of the selection share, if that class has one.
    CMenu* getContextMenu(XoRxClass* objectClass, const XoDbObjectIdArray& ids) override;
    int onMenuCommand(int32_t item) override;

    // --- Keyword menus (AnchorCommands.cpp) ---
    static void cmdAnchor();
    static void cmdCellAnchor();
    static void cmdCurveAnchor();
    static void cmdLeaderAnchor();
    static void cmdNodeAnchor();
    static void cmdVolumeAnchor();

    // --- Anchors of several kinds (GeneralEdits.cpp) ---
    static void identify();
    static void cmdAnchorRelease();
    static void cmdAnchorFlipX();
    static void cmdAnchorFlipY();
    static void cmdAnchorFlipZ();
    static void cmdAnchorSetRotation();
    static void cmdAnchorSetOffset();
    static void cmdAnchorSetNormal();

    // --- Curves (CurveAnchorCommands.cpp) ---
    static void cmdCurveAnchorAttach();
    static void cmdCurveAnchorSetCurve();
    static void cmdCurveAnchorSetPositionX();
    static void cmdCurveAnchorSetPositionY();
    static void cmdCurveAnchorSetPositionZ();
    static void cmdCurveAnchorSetRotation();
    static void cmdCurveAnchorSetEnd();

    // --- Numbered places: nodes, leaders, cells and volumes (PlaceAnchorCommands.cpp) ---
    static void cmdNodeAnchorAttach();
    static void cmdNodeAnchorSetNode();
    static void cmdNodeAnchorCopyTo();
    static void cmdLeaderAnchorAttach();
    static void cmdLeaderAnchorSetDirection();
    static void cmdLeaderAnchorSetExtensions();
    static void cmdLeaderAnchorCopyTo();
    static void cmdCellAnchorAttach();
    static void cmdCellAnchorSetCell();
    static void cmdCellAnchorSetScaling();
    static void cmdCellAnchorCopyTo();
    static void cmdVolumeAnchorAttach();
    static void cmdVolumeAnchorSetVolume();
    static void cmdVolumeAnchorCopyTo();

    // --- Objects (ObjectAnchorCommands.cpp) ---
    static void cmdObjectAnchorAttach();
    static void cmdConvertToAssocAnchor();
};
