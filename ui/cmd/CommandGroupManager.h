// Knows which command groups serve the objects of a class. It merges their context menus into the one that the host
// shows, sends a picked item back to its group, and offers requests about objects to the groups until one handles them.
//
// The order of a merged menu: the low byte of an item's data is 0xRS, where S is the section from 1 to 15 and R the
// rank within it. Items without a section come first, in their original order. The others follow by section, with
// separators in between.
#pragma once

#include <map>
#include <unordered_map>

#include "ui/cmd/CommandGroup.h"

class XoRxLibraryRange;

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

    // Only groups that serve exactly the editor's class are asked.
    virtual bool doInplaceEditOperation(XoRxClass* editorClass, XoRxClass* parentClass, ZelInplaceOperation operation,
                                        const ZelInplaceEditIds& ids);
    virtual bool queryInplaceEditOperation(XoRxClass* editorClass, XoRxClass* parentClass, ZelInplaceQuery query,
                                           bool& allowed);
    // The first two ask the groups of exactly the objects' classes, the last one asks all groups of all applications.
    virtual bool offerDraftingToolCommand(ZelUiDraftingToolCmdParams& request);
    virtual bool offerDraftingToolMenu(const ZelUiDraftingToolMenuParams& question, bool& isOffered);
    virtual bool offerDraftingToolTargets(ZelLineworkOperation operation, XoDbObjectIdArray& targets, bool& proceeds);
    virtual ~ZelUiCmdMgr() = default;

    void addCommandGroup(ZelUiCmd* group);  // not owned
    void removeCommandGroup(ZelUiCmd* group);
    size_t removeThoseOf(const XoRxLibraryRange& library);  // returns how many groups those were
    // Appends the groups that serve exactly this class.
    Volo::ErrorStatus getCommandClasses(const XoRxClass* objectClass, std::vector<ZelUiCmd*>& groups) const;

    // --- Context menus; a picked item is looked up in the menu that was built last ---
    // Owned by the caller; null if there are no items.
    CMenu* buildPopUpMenu(XoRxClass* objectClass, const XoDbObjectIdArray& ids);
    CMenu* buildPopUpMenu(XoRxClass* objectClass, const XoDbObjectIdArray& ids, const Subentities& subentities);
    void onMenuCommand(uint32_t item);

    // --- Requests, which are offered to the groups of the class and then to those of each parent class ---
    // Returns false without asking if the objects belong to different drawings.
    bool showProperties(XoRxClass* objectClass, const XoDbObjectIdArray& ids, CWnd* parent, bool& handled,
                        bool switchDocument);
    bool selectionHookA(XoRxClass* objectClass, const XoDbObjectIdArray& ids, CWnd* parent, bool& handled);
    bool selectionHookB(XoRxClass* objectClass, const XoDbObjectIdArray& ids);
    bool selectionHookC(XoRxClass* objectClass, const XoDbObjectIdArray& ids);
    bool editDefinitions(XoRxObject* definitions, CWnd* parent, bool& handled);
    bool setDefinitionFromDrawing(XoRxObject* definition, bool queryOnly);
    // Returns NotDone if there is no group for the class.
    Volo::ErrorStatus setObjectDefaults(XoDbObject* object, XoDbDatabase* db);

private:
    friend class ZelUiCmd;
    struct Selection {
        XoRxClass* objectClass;
        const XoDbObjectIdArray& ids;
        const Subentities* subentities;  // null: the menus for whole objects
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
