// Knows which command groups serve the objects of a class. It merges their context menus into the one that the host
// shows, sends a picked item back to its group, and offers requests about objects to the groups until one takes them.
//
// Order of a merged menu: the low byte of an item's data is 0xRS, S the section 1 to 15, R the rank within it. Items
// without a section stay in front, as they came; the others follow section by section, parted by separators.
#pragma once

#include <map>
#include <unordered_map>

#include "ui/cmd/CommandGroup.h"

class ZelUiCmdMgr {
public:
    class MenuItem {
    public:
        MenuItem(uint32_t localId, ZelUiCmd* group) : localId(localId), group(group) {}
        uint32_t localId;  // the group's own id of the item
        ZelUiCmd* group;
    };
    using Subentities = ZelUiCmd::Subentities;

    ZelUiCmdMgr() = default;
    ZelUiCmdMgr(const ZelUiCmdMgr&) = delete;
    ZelUiCmdMgr& operator=(const ZelUiCmdMgr&) = delete;

    // Offered to the groups of exactly the first class.
    virtual bool doInplaceEditOperation(XoRxClass* editorClass, XoRxClass* parentClass, ZelInplaceOperation operation,
                                        const ZelInplaceEditIds& ids);
    virtual bool queryInplaceEditOperation(XoRxClass* editorClass, XoRxClass* parentClass, ZelInplaceQuery query,
                                           bool& allowed);
    // The first two go to the groups of exactly the objects' classes, the last to every group of every application.
    virtual bool offerDraftingToolCommand(ZelUiDraftingToolCmdParams& request);
    virtual bool offerDraftingToolMenu(const ZelUiDraftingToolMenuParams& question, bool& isOffered);
    virtual bool offerDraftingToolTargets(ZelLineworkOperation operation, XoDbObjectIdArray& targets, bool& proceeds);
    virtual ~ZelUiCmdMgr() = default;

    void addCommandGroup(ZelUiCmd* group);  // not owned
    void removeCommandGroup(ZelUiCmd* group);
    // Of exactly this class; appended.
    Volo::ErrorStatus getCommandClasses(const XoRxClass* objectClass, std::vector<ZelUiCmd*>& groups) const;

    // --- Context menus; a pick refers to the menu built last ---
    CMenu* buildPopUpMenu(XoRxClass* objectClass, const XoDbObjectIdArray& ids);  // for the caller; null without items
    CMenu* buildPopUpMenu(XoRxClass* objectClass, const XoDbObjectIdArray& ids, const Subentities& subentities);
    void onMenuCommand(uint32_t item);

    // --- Requests, to the groups of the class and then of each of its parents ---
    // False at once for objects of several drawings.
    bool showProperties(XoRxClass* objectClass, const XoDbObjectIdArray& ids, CWnd* parent, bool& handled,
                        bool switchDocument);
    bool selectionHookA(XoRxClass* objectClass, const XoDbObjectIdArray& ids, CWnd* parent, bool& handled);
    bool selectionHookB(XoRxClass* objectClass, const XoDbObjectIdArray& ids);
    bool selectionHookC(XoRxClass* objectClass, const XoDbObjectIdArray& ids);
    bool editDefinitions(XoRxObject* definitions, CWnd* parent, bool& handled);
    bool setDefinitionFromDrawing(XoRxObject* definition, bool queryOnly);
    // NotDone when no group was asked.
    Volo::ErrorStatus setObjectDefaults(XoDbObject* object, XoDbDatabase* db);

private:
    friend class ZelUiCmd;
    struct Selection {
        XoRxClass* objectClass;
        const XoDbObjectIdArray& ids;
        const Subentities* subentities;  // null: the groups' plain menus
    };
    CMenu* build(const Selection& selection);
    bool collect(const Selection& selection, XoRxClass* level, CMenu& menu);
    void copyItem(CMenu& source, int position, CMenu& target, ZelUiCmd* group);
    void attachImages(CMenu& menu);
    bool removeMenuItem(CMenu* menu, int32_t item, uint32_t flags);
    template <class Ask>
    bool offerAlongParents(const XoRxClass* start, Ask ask);
    template <class Ask>
    bool offerToSelection(const XoDbObjectIdArray& selection, Ask ask);

    std::unordered_map<const XoRxClass*, XoArray<ZelUiCmd*>> m_groups;
    uint32_t m_nextItem = 0;
    std::map<uint16_t, MenuItem> m_items;
    ZelUiCmdMenuImages m_images;
};
