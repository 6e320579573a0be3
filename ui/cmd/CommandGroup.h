// A command group hands the commands of one area to the host and answers the context menus of the objects it serves.
// Groups derive from ZelUiCmd and override what they need.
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
    };
    // A command that needs host dialogs: registered while all of them are available.
    struct CommandRecord {
        const wchar_t* globalName;  // not copied: callers pass literals
        ZelRmCString localName;
        Handler handler;
        int32_t flags;
        HostDialogList dialogs;
        bool isRegistered;

        bool areDialogsAvailable() const;
    };
    using Subentities = XoArray<XoDbFullSubentPath>;

    ZelUiCmd() = default;
    ZelUiCmd(const ZelUiCmd&) = delete;
    ZelUiCmd& operator=(const ZelUiCmd&) = delete;

    virtual ~ZelUiCmd() = default;

    // --- What a group overrides; the defaults take nothing ---
    // Whoever takes a request answers true, or a number other than 0, and no other group is asked. Menus are asked for
    // the class that the group serves, all else for the class of the objects. In menus, items carry ids of the group's
    // own and an ordering byte in their data (see ZelUiCmdMgr).
    virtual CMenu* getContextMenu(XoRxClass* objectClass, const XoDbObjectIdArray& ids, const Subentities& subentities);
    virtual CMenu* getContextMenu(XoRxClass* objectClass, const XoDbObjectIdArray& ids);
    virtual void onMenuBuilt(CMenu* menu);  // the items of all groups of one class are in
    virtual int onMenuCommand(int32_t item);
    virtual void registerCommands(XoEdCommandStack* stack, const wchar_t* groupName);
    virtual void spareHook();  // never called, as spareQuery
    virtual int editDefinitions(XoRxObject* definitions, CWnd* parent, bool& handled);
    virtual int showProperties(XoRxClass* objectClass, const XoDbObjectIdArray& ids, CWnd* parent, bool& handled);
    // Three requests about selected objects, whose meaning other modules agree on.
    virtual int selectionHookA(XoRxClass* objectClass, const XoDbObjectIdArray& ids, CWnd* parent, bool& handled);
    virtual int selectionHookB(XoRxClass* objectClass, const XoDbObjectIdArray& ids);
    virtual int selectionHookC(XoRxClass* objectClass, const XoDbObjectIdArray& ids);
    // With `queryOnly`: whether the group serves this kind of definition. Else the user picks what it shall look like.
    virtual int setDefinitionFromDrawing(XoRxObject* definition, bool queryOnly);
    virtual Volo::ErrorStatus setObjectDefaults(XoDbObject* object, XoDbDatabase* db);  // InvalidInput: not served
    virtual void getServedClasses(XoArray<XoRxClass*>& classes);  // appended; by default all entities
    virtual bool doInplaceEditOperation(XoRxClass* editorClass, XoRxClass* parentClass, ZelInplaceOperation operation,
                                        const ZelInplaceEditIds& ids);
    virtual bool queryInplaceEditOperation(XoRxClass* editorClass, XoRxClass* parentClass, ZelInplaceQuery query,
                                           bool& allowed);
    // Drafting tools work on linework; a group takes over what is asked of its own objects (DraftingToolRequests.h).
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
    // Without a text for the local name there is no command.
    void addCommandByResourceId(const wchar_t* globalName, int32_t localNameId, Handler handler, int32_t flags,
                                const HostDialogList& dialogs = {});
    // Most groups keep their commands in a table.
    struct CommandRow {
        const wchar_t* globalName;
        int32_t localNameId;
        Handler handler;
        int32_t flags = XoEdCommandFlag::Modal;
        XoApHostDialog* (*dialog)() = nullptr;  // needed by it: &zelDialog<XoApHostDialogZelUiDlgSymbolName>
    };
    void addCommands(std::span<const CommandRow> rows);
    // Sends a text of the application's resources to the current document as a command. Prints a line instead if no
    // loaded module has this command. Returns false only without such a text.
    bool sendCommand(int32_t textId, bool wrapUpInactive);
    static void eraseObjects(const XoDbObjectIdArray& ids);  // says how many locked layers kept

    ZelRmCString loadString(int32_t number) const;
    CMenu* loadMenu(int32_t number) const;  // for the caller; null when there is none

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
