/*
 * Moves control over an object's display between levels by giving the entered level its own
 * properties and, on the way down, removing those of the level that is left. The object is opened
 * for read and raised to write only for a change. Changes to the records go through a write
 * bracket on the level's owner. The functions that add and remove a record lower that owner to
 * read themselves, which changeOwner allows for. The display is regenerated once the changes have
 * succeeded.
 */
#include "base/app/Messages.h"
#include "base/automation/VariantUtils.h"
#include "base/display/DisplayObjects.h"
#include "base/display/DisplayProps.h"
#include "base/entity/DbEntity.h"
#include "base/relations/WriteBracket.h"
#include "host/ap/DocumentManager.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "styles/DocumentLock.h"
#include "styles/display/DisplayControl.h"

using Volo::ErrorStatus;
using XoDb::OpenMode;
using Level = ZelDisplayLevel;

namespace {

const Level* findLevel(const XoArray<Level>& levels, uint32_t number) {
    const auto found =
        std::find_if(levels.begin(), levels.end(), [&](const Level& level) { return level.level == number; });
    return found == levels.end() ? nullptr : &*found;
}

// Returns the properties that would be in force if `level` and the levels above it had none.
XoDbObjectId propertiesBelow(const XoArray<Level>& levels, const Level& level) {
    XoDbObjectId properties;
    // level must be an element of levels and not a copy, because the loop stops at its address.
    // The last match wins: with defaults A and an active middle level B before level, the result
    // is B; if the middle level is inactive, it is A.
    for (const Level* below = levels.data(); below != &level; ++below)
        if (below->level == Level::kDefaults || below->isActive())
            properties = below->properties;
    return properties;
}

// Calls `change` with a bracket on the level's owner. `object` is open for read, and is so again afterwards.
template <class Change>
bool changeOwner(XoDbObject& object, const Level& level, Change change) {
    if (level.level != Level::kObject) {
        const XoDbOpened<XoDbObject> owner(level.owner, OpenMode::ForWrite);
        if (!owner)
            return false;
        ZelWriteBracket bracket(*owner);
        return change(bracket);
    }
    if (object.upgradeOpen() != ErrorStatus::Ok)
        return false;
    ZelWriteBracket bracket(object);
    const bool isDone = change(bracket);
    // A change that added or removed a record has downgraded the object already, while doNothing
    // and the restoring of an erased record leave it writable.
    if (object.isWritable())
        object.downgradeOpen();
    return isDone;
}

bool moveControl(XoDbObject& object, const ZelDbDispRep& representation, uint32_t from, uint32_t to) {
    const XoArray<Level> levels = Zel::displayLevels(object, representation);
    if (levels.isEmpty())
        return false;
    // If neither is kDefaults, going from 3 to 1 moves down and clears level 3, while going from 1
    // to 3 only adds and level 1 keeps its properties.
    const bool movesDown = from != Level::kDefaults && to < from;
    const Level* const left = movesDown ? findLevel(levels, from) : nullptr;
    // Checked first, so that a failure does not leave the lower level with new properties.
    const auto doNothing = [](ZelWriteBracket&) { return true; };
    // doNothing makes changeOwner open the owner for write, which shows before the first change
    // whether the later removal can get that far.
    if (movesDown && !(left && left->isActive() && changeOwner(object, *left, doNothing)))
        return false;

    const Level* const entered = to == Level::kDefaults ? nullptr : findLevel(levels, to);
    const auto add = [&](ZelWriteBracket& bracket) {
        return addDisplayPropsOverride(representation.id(), propertiesBelow(levels, *entered), bracket);
    };
    const auto remove = [&](ZelWriteBracket& bracket) {
        return removeDisplayPropsOverride(representation.id(), left->properties, bracket);
    };
    if (entered && !entered->isActive() && !changeOwner(object, *entered, add))
        return false;
    // Removal comes last, so that if adding fails, the level to be left still has its properties.
    if (left && !changeOwner(object, *left, remove))
        return false;
    regenerateObjectDisplay(object);
    return true;
}

std::unique_ptr<ZelDbDispProps> copyOf(XoDbObjectId source, XoDbObjectId representation) {
    const XoDbOpened<ZelDbDispRep> opened(representation);
    std::unique_ptr<ZelDbDispProps> copy = opened ? opened->preparedDisplayProps() : nullptr;
    if (!copy || !copyDisplayPropsTo(source, *copy))
        return nullptr;
    copy->setRepresentationId(representation);
    return copy;
}

}  // namespace

HRESULT changeDisplayControlLevel(XoDbObjectId id, uint32_t from, uint32_t to) {
    if (from == to)
        return S_OK;
    // Declared before the opened objects, the lock is released only after they are closed.
    const ZelDiDocumentLock lock(nullptr, nullptr, id.database() ? xoapDocManager()->document(id.database()) : nullptr);
    if (lock.status() != ErrorStatus::Ok)
        return E_FAIL;
    const XoDbOpened<XoDbObject> object(id);
    if (!object)
        return E_FAIL;
    XoDbObjectId representationId;
    getDisplayRepForObject(*object, representationId);
    const XoDbOpened<ZelDbDispRep> representation(representationId);
    return representation && moveControl(*object, *representation, from, to) ? S_OK : E_FAIL;
}

HRESULT changeDisplayControlLevel(IUnknown* object, uint32_t from, uint32_t to) {
    // Answered here as well, so that an unchanged level succeeds even without a display tab
    // record.
    if (from == to)
        return S_OK;
    XoDbObjectId id;
    if (const HRESULT result = ZelVariantUtils::getObjectId(object, id); result < 0)
        return result;
    return getDisplayTabRecord(id) ? changeDisplayControlLevel(id, from, to) : E_FAIL;
}

bool addDisplayPropsOverride(XoDbObjectId representation, XoDbObjectId source, ZelWriteBracket& bracket) {
    XoDbObject& owner = bracket.owner();
    if (const ZelAppearance* appearance = Zel::appearanceOf(owner))
        for (const ZelDisplayPropsRecord& record : appearance->displayRecords())
            if (record.representation == representation) {
                // An existing record is reused, so the representation does not get a second one.
                // Opening with erased set also reaches erased properties, and erase(false) brings
                // them back with their own values; source is then ignored.
                const XoDbOpened<ZelDbDispProps> existing(record.properties, OpenMode::ForWrite, {.erased = true});
                return existing && (!existing->isErased() || existing->erase(false) == ErrorStatus::Ok);
            }

    std::unique_ptr<ZelDbDispProps> made = copyOf(source, representation);
    XoDbObjectId id;
    if (!made || !owner.isPersistent() || owner.database()->addObject(made.get(), owner.id(), id) != ErrorStatus::Ok)
        return false;
    // Once addObject has succeeded, the database owns the object and the smart pointer must give
    // it up. On the failures above, the pointer still deletes the copy.
    ZelDbDispProps* const added = made.release();
    const ErrorStatus status = bracket.attach({representation, id});
    // Properties that could not be attached are erased, or they would stay in the database without
    // a record that names them.
    if (status != ErrorStatus::Ok)
        added->erase();
    added->close();
    zelBaseReportStatus(status);
    if (status == ErrorStatus::Ok)
        owner.downgradeOpen();
    return status == ErrorStatus::Ok;
}

bool removeDisplayPropsOverride(XoDbObjectId representation, XoDbObjectId properties, ZelWriteBracket& bracket) {
    const XoDbOpened<ZelDbDispProps> removed(properties, OpenMode::ForWrite, {.erased = true});
    // Detaching comes before erasing, so that a failed detach does not leave the owner with a
    // record of properties just erased.
    if (!removed || bracket.detach({representation, properties}) != ErrorStatus::Ok)
        return false;
    if (!removed->isErased())
        removed->erase();
    bracket.owner().downgradeOpen();
    return true;
}

void regenerateObjectDisplay(XoDbObject& object) {
    const ZelUpdateBracket updates(object.database());
    auto* const entity = xoCast<ZelDbEntity>(&object);
    if (!entity || entity->upgradeOpen() != ErrorStatus::Ok)
        return;
    entity->refresh(true);
    entity->downgradeOpen();
}
