// The commands that define, place, modify and update multi-view blocks, and the context menu of their references.
#pragma once

#include "ui/cmd/CommandGroup.h"

class ZelStrObjIdList;

class ZelUiCmdMvBlockDef : public ZelUiCmd {
public:
    static constexpr const wchar_t* kTestDefinition = L"ZEL_TEST_MVBLOCK";

    void registerCommands(XoEdCommandStack* stack, const wchar_t* groupName) override;
    void getServedClasses(XoArray<XoRxClass*>& classes) override;
    // Gives a reference the drawing's first definition. Returns InvalidInput for other objects, and without a
    // definition.
    Volo::ErrorStatus setObjectDefaults(XoDbObject* object, XoDbDatabase* db) override;

    // --- The context menu (MvBlockMenu.cpp) ---
    using ZelUiCmd::addMenuImages;
    using ZelUiCmd::getContextMenu;
    CMenu* getContextMenu(XoRxClass* objectClass, const XoDbObjectIdArray& ids) override;
    int onMenuCommand(int32_t item) override;
    int addMenuImages(XoRxClass* objectClass, const XoDbObjectIdArray& ids, ZelUiCmdMenuImages& images) override;

    // --- Commands ---
    static void cmdMvBlock();
    static void cmdAdd();
    static void cmdAddCommandLine();
    static void cmdAddSelected();
    static void cmdModifyCommandLine();
    static void cmdProperties();
    static void cmdDefine();
    static void cmdDefineCommandLine();
    static void cmdDefEdit();
    static void cmdEditViewBlockOffsets();
    static void cmdEditAttributes();
    // Both remove any edit state from the selected references.
    static void cmdExitEditViewBlockOffsets();
    static void cmdExitEditAttributes();
    static void cmdElevationLabelModify() { modifyElevationLabels(true); }
    static void cmdElevationLabelModifyCommandLine() { modifyElevationLabels(false); }
    static void cmdElevationLabelClearCache();
    static void modifyElevationLabels(bool useDialog);

    static void collectDefinitions(ZelStrObjIdList& definitions);  // of the working drawing

    // --- A definition with a different block for each direction (TestDefinition.cpp) ---
    static void hardwireTestDefinition();
    // Each finds the block or makes it. Returns false if it cannot be made.
    static bool makeTestTopBlock(XoDbObjectId& block);
    static bool makeTestBottomBlock(XoDbObjectId& block);
    static bool makeTestFrontBlock(XoDbObjectId& block);
    static bool makeTestBackBlock(XoDbObjectId& block);
    static bool makeTestLeftBlock(XoDbObjectId& block);
    static bool makeTestRightBlock(XoDbObjectId& block);
    static bool makeTest3dBlock(XoDbObjectId& block);

    // --- Bringing references up to date with their definitions (UpdateReferences.cpp) ---
    static void runUpdate();
    static const wchar_t* updateSettingsSection() { return L"MVBlockUpdate"; }
    static void loadOrSaveUpdateSettings(bool load);
    static void printUpdateSettings();
    static void promptUpdate();
    static void promptUpdateSettings();
    static void askUpdateTextStyleEffects();
    static void askUpdateAttributeWidth();
    static void updateReferences(const XoDbObjectIdArray& ids);

    static inline bool updateTextStyleEffects = true, updateAttributeWidth = false;
};
