/*
 * Maps classes to the command groups that serve them. For a context menu, the groups are asked
 * from the most general class down to the selected one. Their items are copied into one menu under
 * new numbers, sorted by section, and given their images last. A picked number leads through the
 * item table of the last build back to the group and its own id. Requests such as showing
 * properties go the other way, from the object's class up through its parents. Groups aren't
 * owned, so a group must leave both tables before it is destroyed.
 */
#include "ui/cmd/CommandGroupManager.h"

#include <set>

#include "app/AppQpo.h"
#include "app/CoreServices.h"
#include "base/data/Access.h"
#include "host/ap/DocumentManager.h"
#include "host/db/Object.h"
#include "host/db/SubentityPath.h"
#include "host/rx/LibraryRange.h"
#include "ui/cmd/DraftingToolRequests.h"

using Volo::ErrorStatus;

namespace {

// Item numbers are stored in 16 bits, so one menu has room for 53536 items (12000 to 65535) before
// the numbers wrap.
constexpr uint32_t kFirstItem = 12000;
constexpr int kSections = 15;

// An item taken out of a menu, so that it can be moved around. The shared pointer keeps the item
// copyable although the submenu itself is moved.
struct Item {
    uint32_t state;
    int32_t id;
    ZelRmCString text;
    uintptr_t data;
    std::shared_ptr<CMenu> subMenu;

    bool isSeparator() const { return !subMenu && (state & kMenuSeparator); }
    // Data 0x21 means section 1 and rank 2. Section 0 stands for an item that keeps its place.
    int section() const { return static_cast<int>(data & 0x0F); }
    int rank() const { return static_cast<int>(data >> 4 & 0x0F); }
};
using Items = std::vector<Item>;

// Moves the submenus out of the menu, so the menu is unusable until `order` assigns the rebuilt
// one to it.
Items itemsOf(CMenu& menu) {
    Items items;
    for (int i = 0; i < menu.count(); ++i) {
        CMenu* subMenu = menu.subMenuAt(i);
        items.push_back({menu.stateAt(i), menu.idAt(i), menu.textAt(i), menu.dataAt(i),
                         subMenu ? std::make_shared<CMenu>(std::move(*subMenu)) : nullptr});
    }
    return items;
}

// Moves the submenus on into the new menu, in spite of the const list. The list can be used only
// once for this.
CMenu menuOf(const Items& items) {
    CMenu menu;
    for (const Item& item : items) {
        if (item.subMenu)
            menu.append(item.state, std::move(*item.subMenu), item.text);
        else
            menu.append(item.state, item.id, item.text);
        menu.setDataAt(menu.count() - 1, item.data);
    }
    return menu;
}

// The items behind the index move up by one: index 1 in a, b, c, d gives a, c, d, b.
void moveToEnd(Items& items, size_t index) {
    std::rotate(items.begin() + static_cast<ptrdiff_t>(index), items.begin() + static_cast<ptrdiff_t>(index) + 1,
                items.end());
}

// This is not a stable sort: items of equal rank can change places, and the resulting order is what users know.
void orderByRank(Items& items, int section) {
    // Works only after the section was gathered at the end of the list; otherwise a moved item
    // would leave its section. Ranks 2a, 2b, 1 become 2a, 1, 2b and then 1, 2b, 2a.
    for (size_t i = 0; i + 1 < items.size();) {
        const bool isWrong =
            items[i].section() == section && items[i + 1].section() == section && items[i].rank() > items[i + 1].rank();
        if (isWrong)
            moveToEnd(items, i);
        // A move changes which items are neighbours, so the comparison starts again from the
        // front.
        i = isWrong ? 0 : i + 1;
    }
}

void gatherSection(Items& items, int section) {
    // The new separator has data 0, so it belongs to no section and stays in front of the items
    // that are moved behind it. An empty section leaves it at the end, where the next section uses
    // it.
    if (items.empty() || !items.back().isSeparator())
        items.push_back({kMenuSeparator, 0, {}, 0, nullptr});
    size_t at = 0;
    // Counts the original length instead of testing for the end, because moved items land behind
    // the unvisited ones and would be visited again without end. After a move, `at` already points
    // to the next item.
    for (size_t left = items.size(); left > 0; --left) {
        if (items[at].section() == section)
            moveToEnd(items, at);
        else
            ++at;
    }
    orderByRank(items, section);
}

// Sorts only the top level; submenus keep their order. With A 0x00, B 0x21 and C 0x11, section 1
// gives A, separator, B, C, and the ranks turn this into A, separator, C, B. The separator added
// for section 2 stays last and is removed below.
void order(CMenu& menu) {
    Items items = itemsOf(menu);
    for (int section = 1; section <= kSections; ++section)
        gatherSection(items, section);
    const auto isDouble = [](const Item& a, const Item& b) { return a.isSeparator() && b.isSeparator(); };
    // Items that moved away can leave separators side by side. Once each run is reduced to one, a
    // single removal at either end is enough.
    items.erase(std::unique(items.begin(), items.end(), isDouble), items.end());
    if (!items.empty() && items.front().isSeparator())
        items.erase(items.begin());
    if (!items.empty() && items.back().isSeparator())
        items.pop_back();
    menu = menuOf(items);
}

// Visits the class and its parents, except the root class, until `visit` returns true.
template <class Visit>
bool anyAlongParents(const XoRxClass* start, Visit visit) {
    for (const XoRxClass* level = start; level && level != XoRxObject::desc(); level = level->parent())
        if (visit(level))
            return true;
    return false;
}

// An empty selection passes, so requests without objects still reach the groups.
bool isInOneDrawing(const XoDbObjectIdArray& ids) {
    return ids.isEmpty() || Zel::databaseOf(ids);
}

}  // namespace

// A group can be added twice or name a class twice without being asked twice, because each list
// holds it once.
void ZelUiCmdMgr::addCommandGroup(ZelUiCmd* group) {
    XoArray<XoRxClass*> classes;
    group->getServedClasses(classes);
    for (const XoRxClass* one : classes)
        if (XoArray<ZelUiCmd*>& groups = m_groups[one]; !groups.contains(group))
            groups.append(group);
}

// Asks the group for its classes again, so the group must still be alive and name the same classes
// as when it was added.
void ZelUiCmdMgr::removeCommandGroup(ZelUiCmd* group) {
    XoArray<XoRxClass*> classes;
    group->getServedClasses(classes);
    for (const XoRxClass* one : classes)
        if (const auto at = m_groups.find(one); at != m_groups.end()) {
            at->second.remove(group);
            // No empty list stays in the table, so a class that is found has at least one group.
            if (at->second.isEmpty())
                m_groups.erase(at);
        }
    // Otherwise a pick in a menu that is still open would call the removed group.
    std::erase_if(m_items, [&](const auto& item) { return item.second.group == group; });
}

size_t ZelUiCmdMgr::removeThoseOf(const XoRxLibraryRange& library) {
    size_t count = 0;
    for (auto& [served, groups] : m_groups)
        count += library.eraseFrom(groups);
    // A class of the library must go even if groups of other modules serve it, because its key
    // would point to a class that is gone.
    std::erase_if(m_groups, [&](const auto& entry) { return entry.second.isEmpty() || library.owns(entry.first); });
    library.eraseFrom(m_items, [](const auto& entry) { return entry.second.group; });
    return count;
}
static const XoRxLeftoverCheck kForgetsGroups(L"a command group", [](const XoRxLibraryRange& library) {
    ZelUiCmdMgr* const manager = zelCommandGroupManager();
    return manager ? manager->removeThoseOf(library) : 0;
});

ErrorStatus ZelUiCmdMgr::getCommandClasses(const XoRxClass* objectClass, std::vector<ZelUiCmd*>& groups) const {
    const auto at = m_groups.find(objectClass);
    if (at == m_groups.end())
        return ErrorStatus::InvalidInput;
    // Callers get a copy of the list, so a group that adds or removes groups while it is being
    // asked doesn't disturb their loops. For an unknown class nothing is appended, so callers with
    // an empty list can ignore the status.
    groups.insert(groups.end(), at->second.begin(), at->second.end());
    return ErrorStatus::Ok;
}

// --- Context menus ---

CMenu* ZelUiCmdMgr::buildPopUpMenu(XoRxClass* objectClass, const XoDbObjectIdArray& ids) {
    return build({objectClass, ids, nullptr});
}

CMenu* ZelUiCmdMgr::buildPopUpMenu(XoRxClass* objectClass, const XoDbObjectIdArray& ids,
                                   const Subentities& subentities) {
    return build({objectClass, ids, &subentities});
}

CMenu* ZelUiCmdMgr::build(const Selection& selection) {
    auto menu = std::make_unique<CMenu>();
    // Numbers start over with each build, so the items of an earlier menu can no longer be looked
    // up correctly. The tables are cleared even if no menu results.
    m_nextItem = kFirstItem;
    m_items.clear();
    m_images.clear();
    if (!collect(selection, selection.objectClass, *menu))
        return nullptr;
    // Must come before the images: both use the item's data, and an image pointer would be read as
    // section and rank.
    order(*menu);
    attachImages(*menu);
    return menu.release();
}

// Adds the items for general classes first; each group gets the class that it serves. Returns true if this level or one
// above it added items.
bool ZelUiCmdMgr::collect(const Selection& selection, XoRxClass* level, CMenu& menu) {
    if (!level || level == XoRxObject::desc())
        return false;
    // The recursion runs first, so the items of the parents are already in the menu when this
    // level adds its own.
    bool hasItemsAbove = collect(selection, level->parent(), menu), hasAdded = false;
    std::vector<ZelUiCmd*> groups;
    if (getCommandClasses(level, groups) != ErrorStatus::Ok)
        return hasItemsAbove;
    for (ZelUiCmd* group : groups) {
        const std::unique_ptr<CMenu> own(selection.subentities
                                             ? group->getContextMenu(level, selection.ids, *selection.subentities)
                                             : group->getContextMenu(level, selection.ids));
        if (!own)
            continue;
        ZelUiCmdMenuImages images;
        if (selection.subentities)
            group->addMenuImages(level, selection.ids, *selection.subentities, images);
        else
            group->addMenuImages(level, selection.ids, images);
        m_images.takeAll(images);
        // Puts one separator between the parents' items and this level's first menu. The exchange
        // prevents another one between groups of the same level.
        if (std::exchange(hasItemsAbove, false))
            menu.appendSeparator();
        hasAdded = true;
        for (int i = 0; i < own->count(); ++i)
            copyItem(*own, i, menu, group);
    }
    // Also called for groups that gave no menu. The items already have their new numbers but not
    // yet their final order, so positions seen here can change.
    for (ZelUiCmd* group : groups)
        group->onMenuBuilt(&menu);
    return hasAdded || hasItemsAbove;
}

// Gives each command a new number, since groups choose their ids independently. If a group's item
// 7 comes first, it is shown as 12000, and picking 12000 sends 7 to that group.
void ZelUiCmdMgr::copyItem(CMenu& source, int position, CMenu& target, ZelUiCmd* group) {
    const ZelRmCString text = source.textAt(position);
    const uint32_t state = source.stateAt(position);
    if (CMenu* subMenu = source.subMenuAt(position)) {
        if (subMenu->count() == 0)
            return;
        CMenu copy;
        for (int i = 0; i < subMenu->count(); ++i)
            copyItem(*subMenu, i, copy, group);
        target.append((state & 0xFF) | kMenuPopup, std::move(copy), text);
    } else if (!text.isEmpty()) {
        m_items.insert_or_assign(static_cast<uint16_t>(m_nextItem),
                                 MenuItem(static_cast<uint32_t>(source.idAt(position)), group));
        target.append(state, static_cast<int32_t>(m_nextItem++), text);
    } else if (state & kMenuSeparator) {
        // The data of a separator isn't copied, so a section given there has no effect.
        target.append(state, source.idAt(position));
        return;
    } else {
        return;
    }
    // The data carries section and rank, which `order` reads later.
    target.setDataAt(target.count() - 1, source.dataAt(position));
}

// Finds the images by the groups' own ids. If two groups use the same id, both items get the image that was stored
// first.
void ZelUiCmdMgr::attachImages(CMenu& menu) {
    if (m_images.count() == 0)
        return;
    for (int i = 0; i < menu.count(); ++i) {
        if (CMenu* subMenu = menu.subMenuAt(i)) {
            attachImages(*subMenu);
            continue;
        }
        const auto item = m_items.find(static_cast<uint16_t>(menu.idAt(i)));
        Gdiplus::Bitmap* image = item == m_items.end() ? nullptr : m_images.find(item->second.localId);
        if (image) {
            menu.setOwnerDrawn(i);
            // The menu only points to the bitmap, which stays in `m_images` until the next build
            // clears it.
            menu.setDataAt(i, reinterpret_cast<uintptr_t>(image));
        }
    }
}

void ZelUiCmdMgr::onMenuCommand(uint32_t item) {
    // Only the low 16 bits count, as in the table's keys: 77536 finds item 12000. Unknown numbers
    // are ignored.
    const auto at = m_items.find(static_cast<uint16_t>(item));
    if (at != m_items.end())
        at->second.group->onMenuCommand(static_cast<int32_t>(at->second.localId));
}

bool ZelUiCmdMgr::removeMenuItem(CMenu* menu, int32_t item, uint32_t flags) {
    if (flags & kMenuByPosition)
        return menu->remove(item, kMenuByPosition);
    // A group knows only its own id, so this looks for the number that the item got in the merged
    // menu. The lowest matching number wins.
    for (const auto& [id, origin] : m_items)
        if (origin.localId == static_cast<uint32_t>(item))
            return menu->remove(id);
    return false;
}

// --- Requests ---

template <class Ask>
bool ZelUiCmdMgr::offerAlongParents(const XoRxClass* start, Ask ask) {
    // Asks the nearest class first, so a group for a special class can answer before those of its
    // parents. A group that serves several levels can be asked once per level.
    return anyAlongParents(start, [&](const XoRxClass* level) {
        std::vector<ZelUiCmd*> groups;
        getCommandClasses(level, groups);
        return std::any_of(groups.begin(), groups.end(), ask);
    });
}

bool ZelUiCmdMgr::showProperties(XoRxClass* objectClass, const XoDbObjectIdArray& ids, CWnd* parent, bool& handled,
                                 bool switchDocument) {
    if (!isInOneDrawing(ids))
        return false;
    XoApDocManager* documents = xoapDocManager();
    XoApDocument* document = documents && switchDocument ? documents->document(Zel::databaseOf(ids)) : nullptr;
    // If the drawing can't be activated, no group is asked and `handled` keeps the caller's value.
    if (document && document != documents->curDocument() && documents->activateDocument(document) != ErrorStatus::Ok)
        return false;
    // Set before anyone is asked, so it stays true when there is no group to change it.
    handled = true;
    return offerAlongParents(
        objectClass, [&](ZelUiCmd* group) { return group->showProperties(objectClass, ids, parent, handled) != 0; });
}

bool ZelUiCmdMgr::selectionHookA(XoRxClass* objectClass, const XoDbObjectIdArray& ids, CWnd* parent, bool& handled) {
    if (!isInOneDrawing(ids))
        return false;
    handled = true;
    return offerAlongParents(
        objectClass, [&](ZelUiCmd* group) { return group->selectionHookA(objectClass, ids, parent, handled) != 0; });
}

bool ZelUiCmdMgr::selectionHookB(XoRxClass* objectClass, const XoDbObjectIdArray& ids) {
    return isInOneDrawing(ids) && offerAlongParents(objectClass, [&](ZelUiCmd* group) {
               return group->selectionHookB(objectClass, ids) != 0;
           });
}

bool ZelUiCmdMgr::selectionHookC(XoRxClass* objectClass, const XoDbObjectIdArray& ids) {
    return isInOneDrawing(ids) && offerAlongParents(objectClass, [&](ZelUiCmd* group) {
               return group->selectionHookC(objectClass, ids) != 0;
           });
}

bool ZelUiCmdMgr::editDefinitions(XoRxObject* definitions, CWnd* parent, bool& handled) {
    handled = true;
    return offerAlongParents(
        definitions->isA(), [&](ZelUiCmd* group) { return group->editDefinitions(definitions, parent, handled) != 0; });
}

bool ZelUiCmdMgr::setDefinitionFromDrawing(XoRxObject* definition, bool queryOnly) {
    bool isSet = false;
    // The result of the walk is ignored, because it is also true when the walk stopped at a
    // failure. If a group fails but its query succeeds, the parents' groups aren't asked and the
    // answer is false.
    offerAlongParents(definition->isA(), [&](ZelUiCmd* group) {
        isSet = group->setDefinitionFromDrawing(definition, queryOnly) != 0;
        // The group serves this kind, but failed.
        return isSet || group->setDefinitionFromDrawing(definition, true) != 0;
    });
    return isSet;
}

ErrorStatus ZelUiCmdMgr::setObjectDefaults(XoDbObject* object, XoDbDatabase* db) {
    ErrorStatus status = ErrorStatus::NotDone;
    offerAlongParents(object->isA(), [&](ZelUiCmd* group) {
        // Each answer replaces the one before. If all groups fail, the caller gets the error of
        // the last one asked.
        status = group->setObjectDefaults(object, db);
        return status == ErrorStatus::Ok;
    });
    return status;
}

bool ZelUiCmdMgr::doInplaceEditOperation(XoRxClass* editorClass, XoRxClass* parentClass, ZelInplaceOperation operation,
                                         const ZelInplaceEditIds& ids) {
    std::vector<ZelUiCmd*> groups;
    getCommandClasses(editorClass, groups);
    return std::any_of(groups.begin(), groups.end(), [&](ZelUiCmd* group) {
        return group->doInplaceEditOperation(editorClass, parentClass, operation, ids);
    });
}

// Doesn't preset `allowed`, so the caller must give it a value first.
bool ZelUiCmdMgr::queryInplaceEditOperation(XoRxClass* editorClass, XoRxClass* parentClass, ZelInplaceQuery query,
                                            bool& allowed) {
    std::vector<ZelUiCmd*> groups;
    getCommandClasses(editorClass, groups);
    return std::any_of(groups.begin(), groups.end(), [&](ZelUiCmd* group) {
        return group->queryInplaceEditOperation(editorClass, parentClass, query, allowed);
    });
}

template <class Ask>
bool ZelUiCmdMgr::offerToSelection(const XoDbObjectIdArray& selection, Ask ask) {
    std::set<const XoRxClass*> classes;
    // The classes are collected before any group is asked, so a group may change the selection
    // during the request. A hundred objects of one class need one lookup.
    for (XoDbObjectId id : selection)
        classes.insert(id.runtimeClass());
    std::set<ZelUiCmd*> asked;
    // The set is sorted by address, so nothing may depend on which class comes first.
    for (const XoRxClass* one : classes) {
        std::vector<ZelUiCmd*> groups;
        getCommandClasses(one, groups);
        for (ZelUiCmd* group : groups)
            if (asked.insert(group).second && ask(group))
                return true;
    }
    return false;
}

bool ZelUiCmdMgr::offerDraftingToolCommand(ZelUiDraftingToolCmdParams& request) {
    return offerToSelection(request.targets, [&](ZelUiCmd* group) { return group->doDraftingToolCommand(request); });
}

bool ZelUiCmdMgr::offerDraftingToolMenu(const ZelUiDraftingToolMenuParams& question, bool& isOffered) {
    return offerToSelection(question.ids,
                            [&](ZelUiCmd* group) { return group->checkDraftingToolMenu(question, isOffered); });
}

bool ZelUiCmdMgr::offerDraftingToolTargets(ZelLineworkOperation operation, XoDbObjectIdArray& targets, bool& proceeds) {
    // Goes through the applications' own groups instead of the class table, so a group is asked
    // whatever classes it serves.
    for (ZelAppVrk* app : Zel::loadedApplications())
        if (auto* editorApp = xoCast<ZelAppQpo>(app))
            for (const auto& group : editorApp->commandGroups())
                if (group->getDraftingToolTargets(operation, targets, proceeds))
                    return true;
    return false;
}
