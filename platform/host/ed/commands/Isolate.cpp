/*
 * Hides entities of the current drawing, shows them again, and keeps the list of them in the
 * drawing. Hiding filters the candidates, stores the longer list and only then changes visibility;
 * showing works through that list and empties it. A reactor to long transactions carries the state
 * over when objects edited in place return to their block or file. A service gives other modules
 * the counts. Adding and removing the service also adds and removes the reactor, so the two calls
 * belong together.
 */
#include "host/ed/commands/Isolate.h"

#include <unordered_set>

#include "host/ap/LongTransactionManager.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/db/entities/Viewport.h"
#include "host/db/objects/HiddenObjects.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/rx/SymbolService.h"
#include "host/rx/SystemRegistry.h"
#include "system/process/Output.h"

using Volo::ErrorStatus;
using XoDb::OpenMode;

namespace {

// --- Entities ---

bool isHidden(XoDbObjectId id) {
    const XoDbOpened<XoDbEntity> entity(id);
    return entity && !entity->isVisible();
}

// Entities that are invisible already are refused, so that they do not get into the list and
// UNISOLATEOBJECTS does not reveal what was invisible for another reason.
bool canBeHidden(XoDbObjectId id) {
    const XoDbOpened<XoDbEntity> entity(id);
    return entity && entity->isVisible() && !entity->isKindOf(XoDbViewport::desc());
}

// A locked layer protects the geometry of its entities, not their visibility. Returns the number changed.
int setVisible(const XoDbObjectIdArray& ids, bool isVisible) {
    int changed = 0;
    // Entities that cannot be opened, such as erased ones, are skipped and not counted.
    for (const XoDbObjectId id : ids)
        if (const XoDbOpened<XoDbEntity> entity(id, OpenMode::ForWrite, {.onLockedLayer = true}); entity)
            changed += entity->setVisible(isVisible) == ErrorStatus::Ok;
    return changed;
}

// Returns whether the object is in a block that nothing shows, as after the only reference to it was exploded.
bool isInUnusedBlock(XoDbObjectId id) {
    const XoDbOpened<XoDbEntity> entity(id);
    const XoDbOpened<XoDbBlockTableRecord> block(entity ? entity->ownerId() : XoDbObjectId());
    XoDbObjectIdArray references;
    // If the references cannot be read, the block counts as used.
    return block && !block->isLayout() && block->referenceIds(references) == ErrorStatus::Ok && references.isEmpty();
}

// The list is stored first, so that nothing is hidden that could not be found again.
void hide(XoDbObjectIdArray ids) {
    std::erase_if(ids, [](XoDbObjectId id) { return !canBeHidden(id); });
    // The new objects are added to the earlier ones, so hiding twice and then showing once brings
    // back both groups.
    XoDbObjectIdArray listed = xodbHiddenObjects(*xodbWorkingDatabase());
    listed.append(ids);
    if (const ErrorStatus status = xodbSetHiddenObjects(*xodbWorkingDatabase(), listed); status != ErrorStatus::Ok)
        return xoedReport(status);
    xoutPrintf(L"\nObjects hidden: %d.", setVisible(ids, false));
}

// --- Commands ---

void hideObjects() {
    if (XoDbObjectIdArray ids; XoEdAsk::forObjects(ids))
        hide(std::move(ids));
}

void isolateObjects() {
    XoDbObjectIdArray selected, others;
    if (!XoEdAsk::forObjects(selected))
        return;
    if (const XoDbOpened<XoDbBlockTableRecord> space(currentSpaceId()); space)
        others = space->entityIds();
    // A set keeps the lookup fast, since each object of the space is tested against the selection.
    const std::unordered_set<XoDbObjectId> kept(selected.begin(), selected.end());
    std::erase_if(others, [&](XoDbObjectId id) { return kept.contains(id); });
    hide(std::move(others));
}

void unisolateObjects() {
    const XoDbObjectIdArray listed = xodbHiddenObjects(*xodbWorkingDatabase());
    int shown = 0;
    // Objects are shown one at a time, since the count leaves out those in unused blocks. These
    // are made visible all the same, because setVisible runs first.
    for (const XoDbObjectId id : listed)
        shown += setVisible({id}, true) > 0 && !isInUnusedBlock(id);
    xoutPrintf(L"\nObjects shown again: %d.", shown);
    // An empty list is not written again, so the command then leaves the drawing unchanged.
    if (!listed.isEmpty())
        xoedReport(xodbSetHiddenObjects(*xodbWorkingDatabase(), {}));
}

constexpr XoEdHostCommand kIsolateCommands[] = {
    {L"ISOLATEOBJECTS", XoEdCommandFlag::UsePickfirst, &isolateObjects},
    {L"HIDEOBJECTS", XoEdCommandFlag::UsePickfirst, &hideObjects},
    {L"UNISOLATEOBJECTS", XoEdCommandFlag::Modal, &unisolateObjects},
};

bool countHiddenObjects(XoDbDatabase* database, int32_t& listed, int32_t& hidden) {
    if (!database)
        return false;
    const XoDbObjectIdArray ids = xodbHiddenObjects(*database);
    listed = ids.length();
    // This can be less than `listed`, since the state of each entity is looked up now.
    hidden = static_cast<int32_t>(std::count_if(ids.begin(), ids.end(), &isHidden));
    return true;
}

// Objects that are hidden while they are edited in place are not hidden in their block or file, unless they were so
// before. What is hidden in a block that was added stays so.
class ShownOriginals : public XoApLongTransactionReactor {
public:
    // The mapping leads from the edited objects to their originals in the target. An original that
    // the edit hid is shown if its object lies directly in the edited block; one deeper down, in
    // an added block, joins the target's list instead.
    void convertAdded(XoDbLongTransaction& edit, const XoDbIdMapping& copies) override {
        const XoDbDatabase* const target = copies.destinationDatabase();
        if (!target)
            return;  // Nothing was copied.
        XoDbObjectIdArray listed = xodbHiddenObjects(*target), shown;
        // This copy is needed because `listed` grows in the loop, while the test is about the
        // state before it.
        const std::unordered_set<XoDbObjectId> wasHidden(listed.begin(), listed.end());
        const size_t before = listed.size();
        for (const XoDbObjectId hidden : xodbHiddenObjects(*edit.database()))
            if (const XoDbObjectId original = copies.valueOf(hidden);
                !original.isNull() && isHidden(hidden) && !wasHidden.contains(original))
                (isIn(hidden, edit.destinationBlock()) ? shown : listed).append(original);
        setVisible(shown, true);
        // The list is written only if it grew, so that the target is not changed without need.
        if (listed.size() > before)
            xoedReport(xodbSetHiddenObjects(*target, listed));
    }

private:
    static bool isIn(XoDbObjectId id, XoDbObjectId block) {
        const XoDbOpened<XoDbEntity> entity(id);
        return entity && entity->ownerId() == block;
    }
};

ShownOriginals& shownOriginals() {
    // Adding and removing must pass the same reactor, which this single static object ensures.
    static ShownOriginals reactor;
    return reactor;
}

}  // namespace

const XoEdHostCommands xoedIsolateCommands = kIsolateCommands;

void xoedAddApplicationService() {
    // The dictionary gets a pointer to the service, so the object must outlive this call.
    static XoRxSymbolService service;
    service.setSymbol<XoEdHiddenObjectsCount>(kXoEdHiddenCountSymbol, &countHiddenObjects);
    if (XoRxDictionary* const services = xorxServiceDictionary())
        services->put(kXoEdApplicationService, &service);
    xoapLongTransactionManagerPtr()->addReactor(&shownOriginals());
}

void xoedRemoveApplicationService() {
    xoapLongTransactionManagerPtr()->removeReactor(&shownOriginals());
    if (XoRxDictionary* const services = xorxServiceDictionary())
        services->remove(kXoEdApplicationService);
}
