// A command group registers the commands of one area with the host, and supplies the context menus of the objects that
// it serves. Groups derive from ZelUiCmd and override what they need.
//
//   constexpr ZelUiCmd::CommandRow kCommands[] = {{L"ZelPolygonAdd", Command::kAdd, &addPolygon}};
//
//   void ZelUiCmdPolygon::registerCommands(XoEdCommandStack*, const wchar_t*) { addCommands(kCommands); }
#pragma once

#include <span>

#include "host/ap/HostDialog.h"
#include "host/ed/CommandStack.h"
#include "system/resources/Menu.h"
#include "ui/cmd/InplaceOperations.h"
#include "ui/cmd/MenuImages.h"

class CWnd;
class XoDbFullSubentPath;
class XoDbObject;
class ZelAppQpo;
class ZelUiDraftingToolCmdParams;
class ZelUiDraftingToolMenuParams;
enum class ZelLineworkOperation : int32_t;

class ZelUiCmd {
public:
    using Handler = void (*)();

    class HostDialogList : public XoArray<XoApHostDialog*> {
    public:
        HostDialogList& add(XoApHostDialog* dialog) {
            append(dialog);
            return *this;
        }
        bool areAvailable() const;  // returns whether all of them are
    };
    // A command that needs host dialogs. It is only registered if all of them are available.
    struct CommandRecord {
        const wchar_t* globalName;  // not copied: callers pass literals
        ZelRmCString localName;
        Handler handler;
        int32_t flags;
        HostDialogList dialogs;
        bool isRegistered;
    };
    using Subentities = XoArray<XoDbFullSubentPath>;

    ZelUiCmd() = default;
    ZelUiCmd(const ZelUiCmd&) = delete;
    ZelUiCmd& operator=(const ZelUiCmd&) = delete;

    virtual ~ZelUiCmd() = default;

    // --- What a group overrides; by default, a group handles nothing ---
    // A group that handles a request returns true, or a number other than 0; the other groups are then not asked. The
    // menu functions get the class that the group serves, all others the class of the objects. Menu items have ids of
    // the group's choice, and their data holds an ordering byte (see ZelUiCmdMgr).
    virtual CMenu* getContextMenu(XoRxClass* objectClass, const XoDbObjectIdArray& ids, const Subentities& subentities);
    virtual CMenu* getContextMenu(XoRxClass* objectClass, const XoDbObjectIdArray& ids);
    virtual void onMenuBuilt(CMenu* menu);  // called when the menu holds the items of all groups of this class
    // Runs a menu item, as a rule with sendCommand: then reactors are notified, and objects that follow others are
    // updated. What the function changes itself is an undo step of its own.
    virtual int onMenuCommand(int32_t item);
    virtual void registerCommands(XoEdCommandStack* stack, const wchar_t* groupName);
    virtual void spareHook();  // reserved, like spareQuery: nothing calls them
    virtual int editDefinitions(XoRxObject* definitions, CWnd* parent, bool& handled);
    virtual int showProperties(XoRxClass* objectClass, const XoDbObjectIdArray& ids, CWnd* parent, bool& handled);
    // Requests about selected objects that other modules define and send.
    virtual int selectionHookA(XoRxClass* objectClass, const XoDbObjectIdArray& ids, CWnd* parent, bool& handled);
    virtual int selectionHookB(XoRxClass* objectClass, const XoDbObjectIdArray& ids);
    virtual int selectionHookC(XoRxClass* objectClass, const XoDbObjectIdArray& ids);
    // Lets the user pick objects whose look the definition takes over. With `queryOnly`, only says whether the group
    // serves this kind of definition.
    virtual int setDefinitionFromDrawing(XoRxObject* definition, bool queryOnly);
    // InvalidInput: the group doesn't serve this object.
    virtual Volo::ErrorStatus setObjectDefaults(XoDbObject* object, XoDbDatabase* db);
    virtual void getServedClasses(XoArray<XoRxClass*>& classes);  // appends them; by default, all entities
    virtual bool doInplaceEditOperation(XoRxClass* editorClass, XoRxClass* parentClass, ZelInplaceOperation operation,
                                        const ZelInplaceEditIds& ids);
    virtual bool queryInplaceEditOperation(XoRxClass* editorClass, XoRxClass* parentClass, ZelInplaceQuery query,
                                           bool& allowed);
    // Drafting tools edit linework. A group can handle the requests that concern its own objects
    // (DraftingToolRequests.h).
    virtual bool doDraftingToolCommand(ZelUiDraftingToolCmdParams& request);
    virtual bool checkDraftingToolMenu(const ZelUiDraftingToolMenuParams& question, bool& isOffered);
    virtual bool getDraftingToolTargets(ZelLineworkOperation operation, XoDbObjectIdArray& targets, bool& proceeds);
    virtual int addMenuImages(XoRxClass* objectClass, const XoDbObjectIdArray& ids, const Subentities& subentities,
                              ZelUiCmdMenuImages& images);
    virtual int addMenuImages(XoRxClass* objectClass, const XoDbObjectIdArray& ids, ZelUiCmdMenuImages& images);
    virtual bool spareQuery();

    // --- Commands ---
    void addCommand(const wchar_t* globalName, const ZelRmCString& localName, Handler handler, int32_t flags,
                    const HostDialogList& dialogs = {});
    // Adds nothing if the local name has no text.
    void addCommandByResourceId(const wchar_t* globalName, int32_t localNameId, Handler handler, int32_t flags,
                                const HostDialogList& dialogs = {});
    // A row of a group's command table.
    struct CommandRow {
        const wchar_t* globalName;
        int32_t localNameId;
        Handler handler;
        int32_t flags = XoEdCommandFlag::Modal;
        // The dialog that it needs, such as &zelDialog<XoApHostDialogZelUiDlgSymbolName>.
        XoApHostDialog* (*dialog)() = nullptr;
    };
    void addCommands(std::span<const CommandRow> rows);
    // Sends one of the application's texts to the current document as a command. If no loaded module has that command,
    // prints a message instead. Returns false only if there is no such text.
    bool sendCommand(int32_t textId, bool wrapUpInactive);
    // Reports how many were kept because their layers are locked.
    static void eraseObjects(const XoDbObjectIdArray& ids);

    ZelRmCString loadString(int32_t number) const;
    CMenu* loadMenu(int32_t number) const;  // owned by the caller; null if there is no such menu

    // --- The sub-menu for annotation scales that several kinds of objects share ---
    static bool isSharedSubMenuItem(int32_t item);
    static bool insertSharedSubMenu(CMenu* menu, int32_t placeholder, bool allowed, bool allowLastItem);
    static bool onSharedSubMenuCommand(int32_t item, bool wrapUpInactive);

    // --- Pictures of menu items ---
    static bool addClassImage(int32_t item, XoRxClass* objectClass, ZelUiCmdMenuImages& images);
    static bool addClassNameImage(int32_t item, const wchar_t* className, ZelUiCmdMenuImages& images);

protected:
    static int addImage(int32_t item, int sharedImage, ZelUiCmdMenuImages& images);
    static int removeMenuItem(CMenu* menu, int32_t item, uint32_t flags);

private:
    friend class ZelAppQpo;
    ZelAppQpo* m_application = nullptr;
    std::vector<CommandRecord> m_records;
};

template <class Dialog>
XoApHostDialog* zelDialog() {
    return Dialog::instance();
}
