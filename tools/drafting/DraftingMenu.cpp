// The drafting tools' part of the context menu. It offers only the tools that suit every selected object.
#include "app/CoreServices.h"
#include "base/blocks/MvBlockRef.h"
#include "base/entity/Prisms.h"
#include "base/inplace/EditInPlaceProfile.h"
#include "base/inplace/InplaceEdits.h"
#include "base/sections/Section2dResult.h"
#include "host/db/entities/Arcs.h"
#include "host/db/entities/BlockReference.h"
#include "host/db/entities/Hatch.h"
#include "host/db/entities/Lines.h"
#include "host/db/entities/OtherClasses.h"
#include "host/db/entities/Polyline.h"
#include "host/db/entities/Viewport.h"
#include "host/db/tables/BlockTableRecord.h"
#include "tools/drafting/DraftingTexts.h"
#include "tools/drafting/DraftingTools.h"
#include "ui/cmd/CommandGroupManager.h"
#include "ui/cmd/DraftingToolRequests.h"
#include "util/images/ClassIcons.h"

using namespace ZelDrafting;

namespace {

// Counted from 0 in the untouched full menu, so it has to change with the menu resource whenever
// an entry above the separator comes or goes.
constexpr int kSeparatorPosition = 9;
constexpr const wchar_t* kIconResources = L"ZelResUI";

// Serves both the lookup of a chosen command and the loading of icons. An item that is missing
// here would do nothing when chosen and show no icon.
constexpr MenuItem kItems[] = {Item::kTrim,           Item::kExtend,      Item::kSubtract, Item::kObscure,
                               Item::kCrop,           Item::kMerge,       Item::kDivide,   Item::kArray,
                               Item::kRepositionFrom, Item::kSpaceEvenly, Item::kCenter,   Item::kEndcapFillet,
                               Item::kEndcapChamfer};

// Objects of these classes, which other modules define, get no drafting tools.
constexpr std::wstring_view kExcludedClassNames[] = {L"ZelDbBdgElevLine", L"ZelDbBdgSectionLine",
                                                     L"ZelDbDimensionGroup"};

// Starts with everything allowed, and each object of the selection takes away what does not suit
// it. The two edit flags work the other way round and bring items back.
struct SelectionTraits {
    bool allowsMenu = true, isLinework = true;
    bool isMergeable = true, isExtendable = true, isObscurable = true, isDivisible = true;
    bool isEndcapEdit = false, isCleanupEdit = false;
};

// Climbs from the object's class to the root and compares names, so classes derived from an
// excluded one are excluded too, and this module needs no link to the modules that define them.
bool isExcluded(const XoDbObject& object) {
    for (const XoRxClass* level = object.isA(); level; level = level->parent())
        if (std::ranges::find(kExcludedClassNames, std::wstring_view(level->name())) != std::end(kExcludedClassNames))
            return true;
    return xoCast<XoDbFrame>(&object) || xoCast<XoDbViewport>(&object) || xoCast<ZelDbSection2dResult>(&object);
}

// An entity without linework support needs no further flags, because the full menu is out of the
// question then.
void noteProductEntity(const ZelDbEntity& entity, SelectionTraits& traits) {
    traits.isObscurable = false;
    if (!entity.supportsLinework()) {
        traits.isLinework = false;
        return;
    }
    // During the editing of a wall's end cap or cleanup, Extend is offered in spite of this;
    // removeUnsuitableItems sees to that.
    traits.isExtendable = false;
    if (!xoCast<ZelDbEditInPlaceProfile>(&entity))
        return;
    traits.isDivisible = false;
    traits.isEndcapEdit = ZelUiCmdDraftingTools::isWallEndcapEditing();
    traits.isCleanupEdit = ZelUiCmdDraftingTools::isWallCleanupEditing();
    // The profile is opened for the last test only if no wall edit is active.
    traits.isLinework =
        traits.isEndcapEdit || traits.isCleanupEdit || ZelUiCmdDraftingTools::isLineworkInplaceProfile(entity.id());
}

// The first branch that fits decides, so the order matters. Conditional expressions on the left
// pick the flag to clear: a closed polyline loses Extend and an open one Merge; a schedule tag
// suppresses the menu, while another multi-view block only stops counting as linework.
void noteObject(const XoDbObject& object, SelectionTraits& traits) {
    if (xoCast<XoDbLine>(&object) || xoCast<XoDbArc>(&object)) {
        traits.isMergeable = false;
    } else if (isExcluded(object)) {
        traits.allowsMenu = false;
    } else if (const auto* block = xoCast<ZelDbMvBlockRef>(&object)) {
        (block->isScheduleTag(true) ? traits.allowsMenu : traits.isLinework) = false;
    } else if (const auto* polyline = xoCast<XoDbPolyline>(&object)) {
        (polyline->isClosed() ? traits.isExtendable : traits.isMergeable) = false;
    } else if (const auto* product = xoCast<ZelDbEntity>(&object)) {
        noteProductEntity(*product, traits);
    } else if (xoCast<XoDbHatch>(&object) || xoCast<XoDbCircle>(&object)) {
        traits.isExtendable = false;
    } else if (object.isA() == XoDbBlockReference::desc()) {
        // The comparison above asks for the exact class, so classes derived from the block
        // reference end in the last branch.
        const XoDbOpened<XoDbBlockTableRecord> definition(xoCast<XoDbBlockReference>(&object)->blockTableRecord());
        traits.isExtendable = false;
        // Only an external reference is refused. A block whose definition cannot be opened still
        // counts as linework.
        traits.isLinework = !definition || !definition->isFromExternalReference();
    } else {
        traits.isLinework = false;
    }
}

SelectionTraits traitsOf(const XoDbObjectIdArray& ids) {
    SelectionTraits traits;
    for (const XoDbObjectId id : ids) {
        // An object that cannot be opened has no influence on the menu.
        if (const XoDbOpened<XoDbObject> object(id); object)
            noteObject(*object, traits);
        // Has to stop here, because noteObject can also set this flag to true, and a later object
        // would then hide that an earlier one is not linework.
        if (!traits.isLinework)
            break;
    }
    return traits;
}

// Items that are not in the list, such as Trim and Subtract, always stay. A single closed polyline
// outside wall edits loses Extend and the two end cap items, but keeps Merge.
void removeUnsuitableItems(CMenu& tools, const SelectionTraits& traits, bool allowsArranging) {
    const bool isWallEdit = traits.isEndcapEdit || traits.isCleanupEdit;
    const std::pair<MenuItem, bool> isOffered[] = {
        {Item::kArray, allowsArranging},
        {Item::kRepositionFrom, allowsArranging},
        {Item::kSpaceEvenly, allowsArranging},
        {Item::kCenter, allowsArranging},
        {Item::kEndcapFillet, traits.isEndcapEdit},
        {Item::kEndcapChamfer, traits.isEndcapEdit},
        {Item::kMerge, traits.isMergeable || isWallEdit},
        {Item::kExtend, traits.isExtendable || isWallEdit},
        {Item::kObscure, traits.isObscurable},
        {Item::kDivide, traits.isDivisible},
        {Item::kCrop, !isWallEdit},
    };
    // Must come before the removals by id. Taking out a single item above the separator would move
    // it from 9 to 8, and position 9 would then hit its neighbour.
    if (!allowsArranging)
        tools.remove(kSeparatorPosition, kMenuByPosition);
    for (const auto& [item, stays] : isOffered)
        if (!stays)
            tools.remove(item.id);
}

}  // namespace

// Ends in one of three ways: no menu, the short one for arranging objects that are not linework,
// or the full one cut down to the selection.
CMenu* ZelUiCmdDraftingTools::getContextMenu(XoRxClass*, const XoDbObjectIdArray& ids) {
    const SelectionTraits traits = traitsOf(ids);
    if (!traits.allowsMenu)
        return nullptr;
    const bool allowsArranging = checkDraftingToolMenu(ids);
    if (!traits.isLinework)
        return allowsArranging ? loadMenu(kShortMenu) : nullptr;
    CMenu* const menu = loadMenu(kFullMenu);
    // The items are in the first submenu of the loaded menu, so the removals go there and not to
    // the menu itself.
    if (CMenu* const tools = menu ? menu->subMenuAt(0) : nullptr)
        removeUnsuitableItems(*tools, traits, allowsArranging);
    return menu;
}

// Returns 1 if the command was sent. An id that is not in the table gives 0 and sends nothing.
int ZelUiCmdDraftingTools::onMenuCommand(int32_t id) {
    const auto* const item = std::ranges::find(kItems, id, &MenuItem::id);
    return item != std::end(kItems) && sendCommand(item->command, true);
}

int ZelUiCmdDraftingTools::addMenuImages(XoRxClass* objectClass, const XoDbObjectIdArray&, ZelUiCmdMenuImages& images) {
    // The menu belongs to the common base class of all entities, so calls for other classes add no
    // images.
    if (objectClass != XoDbEntity::desc())
        return 0;
    int count = 0;
    for (const MenuItem& item : kItems) {
        std::unique_ptr<XoIcon> icon;
        // An icon that fails to load is left out, and the other items still get theirs.
        if (Zelu::loadIcon(item.icon, kIconResources, icon) == Volo::ErrorStatus::Ok)
            count += images.addIcon(static_cast<uint32_t>(item.id), icon.get(), false);
    }
    return count;
}

bool ZelUiCmdDraftingTools::checkDraftingToolMenu(const XoDbObjectIdArray& ids) {
    ZelUiCmdMgr* const manager = zelCommandGroupManager();
    const ZelUiDraftingToolMenuParams question(ids, ZelUiDraftingToolMenuParams::kArrangingItems);
    // Stands for the case that no group answers. Arranging is refused only by an actual answer of
    // false; without a manager it is allowed.
    bool isOffered = true;
    const bool isAnswered = manager && manager->offerDraftingToolMenu(question, isOffered);
    return !isAnswered || isOffered;
}

bool ZelUiCmdDraftingTools::isLineworkInplaceProfile(XoDbObjectId id) {
    const XoDbOpened<ZelDbEditInPlaceProfile> profile(id);
    // A profile limited to its edges does not count as linework, and neither does one that cannot
    // be opened.
    if (!profile || profile->options().editKind == ZelDbEditInPlaceProfile::EditKind::EdgesOnly)
        return false;
    // The profile must also belong to an entity that can be opened and is not a space.
    const XoDbOpened<ZelDbEntity> parent(ZelInplaceEdits::parentOf(id));
    return parent && !xoCast<ZelDbSpace>(parent.get());
}
