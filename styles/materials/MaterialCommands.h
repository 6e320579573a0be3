// The command group of material definitions and surface hatch overrides.
#pragma once

#include "host/ed/EditorReactors.h"
#include "system/com/Com.h"
#include "ui/cmd/CommandGroup.h"

class ZelStreamBody;
class ZelStrObjIdList;

// Names one component of an object, and the style from which the component takes its material.
struct ZelComponentMaterialKey {
    int16_t component = 0;
    int32_t subNumber = 0;
    XoDbObjectId style{};
};

class ZelUiCmdMaterialDef : public ZelUiCmd {
public:
    // Where setComponentMaterial stores the material.
    enum Mode : int { kInStyle = 0, kAsOverride = 1, kInObject = 2 };

    ZelUiCmdMaterialDef();

    void registerCommands(XoEdCommandStack* stack, const wchar_t* groupName) override;
    void getServedClasses(XoArray<XoRxClass*>& classes) override;
    CMenu* getContextMenu(XoRxClass* objectClass, const XoDbObjectIdArray& ids) override;
    int onMenuCommand(int32_t item) override;
    bool doInplaceEditOperation(XoRxClass* editorClass, XoRxClass* parentClass, ZelInplaceOperation operation,
                                const ZelInplaceEditIds& ids) override;
    bool queryInplaceEditOperation(XoRxClass* editorClass, XoRxClass* parentClass, ZelInplaceQuery query,
                                   bool& allowed) override;

    // --- Materials ---
    static void runMaterial();
    static void defineMaterials();
    static void hardwireSampleMaterials();
    static void listMaterials();
    static void queryMaterial();

    // --- Surface hatch overrides ---
    static void addSurfaceHatchOverride();
    static void editSurfaceHatchOverrideInPlace();
    static void editSurfaceHatchOverride();

    // --- For other modules; all work on the working drawing ---
    static void fillMaterialNameMap(ZelStrObjIdList& materials);
    // Streams the entities as the current view shows them. Returns the status of opening the display set.
    static Volo::ErrorStatus streamObjectsInCurrentDisplaySet(ZelStreamBody& stream, const XoDbObjectIdArray& ids);
    // Returns the host's render material of a definition, or NotApplicable.
    static Volo::ErrorStatus getMaterialLinkedId(XoDbObjectId material, XoDbObjectId& linked);
    // With kInStyle the object's override of the component is removed, so that the style's material shows.
    static HRESULT setComponentMaterial(const ZelComponentMaterialKey& key, XoDbObjectId object, XoDbObjectId material,
                                        int mode);

private:
    // Undo and redo end and resume hatch edits without asking the group, so the session's switch is set again.
    struct UndoWatcher : XoEditorReactor {
        void commandEnded(const wchar_t* name) override;
    };
    UndoWatcher m_undoWatcher;
};

// Returns the working drawing's material representation for the current view; in plan, that of a view from a corner.
// Null unless the view's display set has exactly one.
XoDbObjectId findViewMaterialRepresentation();
