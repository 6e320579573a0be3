// The commands on masks and their definitions, the context menu of masks, and the ends of an in-place edit of a mask's
// profile.
#pragma once

#include "host/ge/PointsAndVectors.h"
#include "ui/cmd/CommandGroup.h"

class ZelStrObjIdList;

class ZelUiCmdMaskBlock : public ZelUiCmd {
public:
    // --- MaskCommands.cpp ---
    void registerCommands(XoEdCommandStack* stack, const wchar_t* groupName) override;
    void getServedClasses(XoArray<XoRxClass*>& classes) override;
    Volo::ErrorStatus setObjectDefaults(XoDbObject* object, XoDbDatabase* db) override;  // the first definition
    bool doInplaceEditOperation(XoRxClass* editorClass, XoRxClass* parentClass, ZelInplaceOperation operation,
                                const ZelInplaceEditIds& ids) override;

    static void mask();  // offers the others
    static void maskAdd();
    static void maskAnchorAdd();
    static void maskAddSelected();
    static void maskModifyCmdLine();
    static void maskProps();
    static void maskAttach();
    static void maskDetach();
    static void maskProfileEdit();

    static XoDbObjectIdArray selectMasks(int32_t message, bool rejectsLocked);  // empty after a cancel
    static void collectMaskDefinitions(ZelStrObjIdList& definitions);           // of the working drawing

    // --- MaskMenu.cpp ---
    using ZelUiCmd::addMenuImages;
    using ZelUiCmd::getContextMenu;
    CMenu* getContextMenu(XoRxClass* objectClass, const XoDbObjectIdArray& ids) override;
    int onMenuCommand(int32_t item) override;
    int addMenuImages(XoRxClass* objectClass, const XoDbObjectIdArray& ids, ZelUiCmdMenuImages& images) override;

    // --- MaskDefinitions.cpp ---
    int setDefinitionFromDrawing(XoRxObject* definition, bool queryOnly) override;
    static void maskDefine();
    static void maskDefineCmdLine();
    static void maskDefEdit();
    // Asks for objects and moves them into a new block whose origin is the world point. Returns null if none are
    // selected, and with a message if they cannot be moved, are being edited in place, or would show the definition
    // inside itself.
    static XoDbObjectId collectAdditionalGraphics(const XoGePoint3d& insertionPoint, XoDbObjectId definition);
};
