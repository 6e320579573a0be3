// The context menu of schedule tags.
#include "base/anchors/TagAnchor.h"
#include "base/blocks/MvBlockRef.h"
#include "host/db/Opened.h"
#include "schedule/ScheduleTexts.h"
#include "schedule/commands/ScheduleDataCommands.h"
#include "ui/cmd/MenuRows.h"

using namespace ZelSchedule;

// Pairs each menu item with the command that is sent for it, so the menu does its work through
// commands and not by direct calls.
static constexpr ZelMenuRow kMenuRows[] = {
    {MenuItem::kEditData, Command::kEdit},
    {MenuItem::kReleaseAnchor, Command::kReleaseAnchor},
    {MenuItem::kSetAnchor, Command::kTagAnchorSet},
};

// Every selected object has to be a schedule tag: a single other object, or one that does not
// open, means no menu at all.
CMenu* ZelUiCmdScheduleData::getContextMenu(XoRxClass* objectClass, const XoDbObjectIdArray& ids) {
    if (!objectClass || !objectClass->isDerivedFrom(ZelDbAnchorableEntity::desc()))
        return nullptr;
    bool isAnyAnchored = false;
    for (const XoDbObjectId id : ids) {
        const XoDbOpened<ZelDbMvBlockRef> tag(id);
        if (!tag || !tag->isScheduleTag(true))
            return nullptr;
        // One anchored tag is enough to keep the release item, even if the others in the selection
        // have no anchor.
        isAnyAnchored = isAnyAnchored || ZelOpenedAnchor<ZelDbTagAnchor>(*tag);
    }
    CMenu* const menu = loadMenu(kTagMenu);
    // Loading can fail, so the menu is tested before the item is removed, and null is then passed
    // on.
    if (menu && !isAnyAnchored)
        menu->remove(MenuItem::kReleaseAnchor);
    return menu;
}

int ZelUiCmdScheduleData::onMenuCommand(int32_t item) {
    return zelSendMenuCommand(*this, kMenuRows, item);
}
