// The context menu of profiles that are edited in place.
#include "app/CoreServices.h"
#include "base/inplace/EditInPlaceProfile.h"
#include "base/inplace/InplaceEdits.h"
#include "host/db/Opened.h"
#include "profiles/inplace/InplaceCommands.h"
#include "profiles/inplace/InplaceTexts.h"
#include "ui/cmd/CommandGroupManager.h"
#include "ui/cmd/MenuRows.h"

using namespace ZelInplace;
using Query = ZelInplaceQuery;

namespace {

// Counted from 0: the two vertex items are at 0 and 1 with their separator at 2, and the three
// ring items are at 3 to 5 with theirs at 6.
constexpr int kSeparatorAfterVertices = 2, kSeparatorAfterRings = 6;  // positions in the complete menus

// Maps the items of the context menus to the ids under which the commands are registered. Zooming
// has no row here.
constexpr ZelMenuRow kMenuRows[] = {
    {MenuItem::kAddVertex, Command::kAddVertex},     {MenuItem::kRemoveVertex, Command::kRemoveVertex},
    {MenuItem::kAddRing, Command::kAddRing},         {MenuItem::kRemoveRing, Command::kRemoveRing},
    {MenuItem::kReplaceRing, Command::kReplaceRing}, {MenuItem::kSave, Command::kSave},
    {MenuItem::kSaveAs, Command::kSaveAs},           {MenuItem::kDiscard, Command::kDiscard},
    {MenuItem::kSaveAll, Command::kSaveAll},         {MenuItem::kHideEdge, Command::kHideEdge},
    {MenuItem::kShowEdge, Command::kShowEdge},
};

// A menu item and whether it stays in the menu, worked out before anything is removed.
struct Item {
    int32_t id;
    bool isOffered;
};

// Lets the groups that serve the editor change the default.
bool allows(const ZelDbInplaceEditor& editor, Query query, bool byDefault = true) {
    // The parent's class comes from its id, so the parent need not be opened. The manager must
    // exist, which getContextMenu checks.
    zelCommandGroupManager()->queryInplaceEditOperation(editor.isA(), editor.parentId().runtimeClass(), query,
                                                        byDefault);
    return byDefault;
}

// True if no item of the section will stay, in which case its separator has to go as well.
bool isEmpty(std::span<const Item> section) {
    return std::ranges::none_of(section, &Item::isOffered);
}

void removeUnoffered(CMenu& menu, std::span<const Item> section) {
    for (const Item& item : section)
        if (!item.isOffered)
            menu.remove(item.id);
}

// A single ring of at most three straight edges cannot lose a vertex and still enclose an area.
// With an arc among the three edges the answer is false, because two edges can enclose an area if
// one is curved.
bool isTriangle(const ZelGeProfile& profile) {
    return profile.ringCount() == 1 && profile.segmentCount() < 4 &&
           std::ranges::all_of(profile.ringAt(0)->segments(), &ZelGeSegment::isLine);
}

void trimEdgeMenu(CMenu& menu, const ZelDbInplaceEditor& editor) {
    const Item vertices[] = {{MenuItem::kAddVertex, allows(editor, Query::AddVertex)},
                             {MenuItem::kRemoveVertex, allows(editor, Query::RemoveVertex)}};
    const Item edges[] = {{MenuItem::kShowEdge, allows(editor, Query::ShowEdge)},
                          {MenuItem::kHideEdge, allows(editor, Query::HideEdge)}};
    // The separator stands between the two sections, so it is needed only if both keep an item. It
    // is removed while the positions are still those of the complete menu.
    if (isEmpty(vertices) || isEmpty(edges))
        menu.remove(kSeparatorAfterVertices, kMenuByPosition);
    removeUnoffered(menu, vertices);
    removeUnoffered(menu, edges);
}

void trimFullMenu(CMenu& menu, const ZelDbInplaceEditor& editor, const ZelGeProfile& profile) {
    const Item vertices[] = {{MenuItem::kAddVertex, allows(editor, Query::AddVertex)},
                             {MenuItem::kRemoveVertex, !isTriangle(profile) && allows(editor, Query::RemoveVertex)}};
    const Item rings[] = {{MenuItem::kAddRing, allows(editor, Query::AddRing)},
                          {MenuItem::kReplaceRing, allows(editor, Query::ReplaceRing)},
                          {MenuItem::kRemoveRing, profile.ringCount() > 1 && allows(editor, Query::RemoveRing)}};
    // Save and Save All exclude each other, so this section always keeps an item. Save As is off
    // unless a group turns it on.
    const Item endings[] = {{MenuItem::kSave, editor.offersSingleSave()},
                            {MenuItem::kSaveAs, allows(editor, Query::SaveAs, false)},
                            {MenuItem::kSaveAll, !editor.offersSingleSave()}};
    // The separators go from the bottom up and before the items. Removing position 2 first would
    // move the other separator from 6 to 5, and removing items first would shift both.
    if (isEmpty(rings))
        menu.remove(kSeparatorAfterRings, kMenuByPosition);
    if (isEmpty(vertices))
        menu.remove(kSeparatorAfterVertices, kMenuByPosition);
    removeUnoffered(menu, vertices);
    removeUnoffered(menu, rings);
    removeUnoffered(menu, endings);
}

}  // namespace

CMenu* ZelUiCmdEditInPlaceProfile::getContextMenu(XoRxClass* objectClass, const XoDbObjectIdArray& ids) {
    if (objectClass != ZelDbEditInPlaceProfile::desc() || ids.isEmpty())
        return nullptr;
    // The menu for several objects is returned as loaded, without asking the groups.
    if (ids.length() > 1)
        return loadMenu(kMenuOfSeveral);
    const XoDbOpened<ZelDbEditInPlaceProfile> component(ids.front());
    const XoDbOpened<ZelDbInplaceEditor> editor(ZelInplaceEdits::editorOf(ids.front()));
    // All of these are used without a further test below, the manager inside allows().
    if (!component || !component->profile() || !editor || !zelCommandGroupManager())
        return nullptr;
    const bool isFull = component->options().editKind == ZelDbEditInPlaceProfile::EditKind::Full;
    std::unique_ptr<CMenu> menu(loadMenu(isFull ? kFullMenu : kEdgeMenu));
    if (menu)
        isFull ? trimFullMenu(*menu, *editor, *component->profile()) : trimEdgeMenu(*menu, *editor);
    // The caller takes over the menu; it is null if the menu could not be loaded.
    return menu.release();
}

int ZelUiCmdEditInPlaceProfile::onMenuCommand(int32_t item) {
    return zelSendMenuCommand(*this, kMenuRows, item);
}
