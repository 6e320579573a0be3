// The drafting commands, their part of the context menu of all entities, and the prompts that they share.
#pragma once

#include <optional>

#include "host/db/Opened.h"
#include "host/ge/PointsAndVectors.h"
#include "ui/cmd/CommandGroup.h"

class ZelDbDispRepConfig;

struct ZelReferenceLine {
    XoGePoint3d start, end;  // Never equal.
    bool isFromTwoPoints = false;

    XoGeVector3d direction() const { return (end - start).normal(); }
    XoGePoint3d middle() const { return start + (end - start) / 2; }
    // The unit vector to the left of the line in the plane of the UCS. For a line along the UCS Z axis it is any
    // perpendicular one.
    XoGeVector3d left() const;
};

class ZelUiCmdDraftingTools : public ZelUiCmd {
public:
    using ZelUiCmd::addMenuImages;
    using ZelUiCmd::checkDraftingToolMenu;
    using ZelUiCmd::getContextMenu;
    CMenu* getContextMenu(XoRxClass* objectClass, const XoDbObjectIdArray& ids) override;
    int onMenuCommand(int32_t item) override;
    void registerCommands(XoEdCommandStack* stack, const wchar_t* groupName) override;
    int addMenuImages(XoRxClass* objectClass, const XoDbObjectIdArray& ids, ZelUiCmdMenuImages& images) override;

    // --- DraftingMenu.cpp ---
    // Returns false if a group that serves the objects forbids arranging them.
    static bool checkDraftingToolMenu(const XoDbObjectIdArray& ids);
    static bool isLineworkInplaceProfile(XoDbObjectId profile);

    // --- SharedPrompts.cpp ---
    // Both return false if nothing was selected. Without classes, every entity can be selected.
    static bool selectObjects(int32_t message, XoDbObjectIdArray& ids, std::initializer_list<XoRxClass*> classes = {});
    // Leaves out objects on locked layers, and reports them.
    static bool selectObjectsToChange(int32_t message, XoDbObjectIdArray& ids,
                                      std::initializer_list<XoRxClass*> classes = {});
    // Both return world points. `base` starts a rubber band.
    static std::optional<XoGePoint3d> askPoint(int32_t message, const XoGePoint3d* base = nullptr);
    static std::optional<std::pair<XoGePoint3d, XoGePoint3d>> askTwoPoints(int32_t firstMessage, int32_t secondMessage);
    // Asks for a straight edge or, after Enter, for two different points.
    static std::optional<ZelReferenceLine> pickReferenceLine(int32_t message, int32_t tooltip,
                                                             bool rejectParallelToUcsNormal);
    // Opens the working drawing's current display configuration, and reports a failure.
    static std::unique_ptr<XoDbOpened<ZelDbDispRepConfig>> openCurrentDisplayObject();
    static bool isWallEndcapEditing();
    static bool isWallCleanupEditing();

    // --- tools/linework ---
    static void lineworkSubtract();
    static void lineworkCrop();
    static void lineworkObscure();
    static void lineworkMerge();
    static void lineworkTrim();
    static void lineworkDivide();
    static void lineworkExtend();
    static void lineworkShrinkwrap();

    // --- tools/arranging ---
    static void constructionLine();
    static void repositionFrom();
    static void lineworkArray();
    static void lineworkCenter();
    static void lineworkSpaceEvenly();

    // --- tools/hatches ---
    static void hatchSetOrigin();
    static void hatchSetBoundary();
    static void hatchGenerateBoundary();

    // --- tools/blockdefs ---
    static void setNestedObjectsByBlock();
    static void copyBlockDefAndAssign();
};
