/*
 * Works out which display representation and which display properties apply to an object, and
 * lists the levels that can decide them. The queries build on one another: the display manager of
 * the object's database gives the active representations, the display tab's record or the display
 * name picks one of them, and the properties are then looked up for that one. Ids go out through
 * reference parameters, which keep the caller's value where nothing is found. The display tab's
 * record also holds the highlighted components, which are highlighted again after certain
 * commands.
 */
#include "app/documents/CoreDocumentData.h"
#include "base/display/DisplayManager.h"
#include "base/display/DisplayProps.h"
#include "base/entity/DbEntity.h"
#include "base/session/Session.h"
#include "host/db/Opened.h"
#include "styles/display/DisplayControl.h"
#include "util/dialogs/GraphicsDialogs.h"

using Volo::ErrorStatus;
using Level = ZelDisplayLevel;

namespace {

// The host's internal commands after which the highlight of single components is lost.
constexpr std::wstring_view kGripEdit = L"#GRIP_EDIT";
constexpr std::wstring_view kHighlightingCommands[] = {L"#PARTIALREGEN", kGripEdit, L"#PPGETVOLOINPUT", L"OPM_CHGPROP"};

// Null for an object outside a database as well as for a missing session, so callers have one
// pointer to test.
ZelDisplayManager* displayManagerOf(XoDbDatabase* db) {
    return db && zelBaseSession() ? zelBaseSession()->displayManager(db) : nullptr;
}

// Takes the smallest display name, so the order of the array matters only between equal names,
// where the earlier one stays. Representations that cannot be opened or have no name are passed
// over; if that leaves none, the result is null.
XoDbObjectId firstByName(const XoDbObjectIdArray& representations) {
    XoDbObjectId first;
    ZelRmCString firstName;
    for (const XoDbObjectId id : representations) {
        const XoDbOpened<ZelDbDispRep> representation(id);
        const ZelRmCString name = representation ? representation->displayName() : ZelRmCString();
        if (!name.isEmpty() && (first.isNull() || name < firstName)) {
            first = id;
            firstName = name;
        }
    }
    return first;
}

// Returns null if the display tab shows the object but has no selection for it.
XoDbObjectId representationToList(const XoDbObject& object, bool& isChosenInDisplayTab) {
    XoDbObjectId representation;
    const ZelDisplayTabRecord* const record = getDisplayTabRecord(object.id());
    // A record counts only while it is in use. Otherwise the choice is made as for objects without
    // a record, and the flag keeps the caller's value.
    if (!record || !record->isInUse) {
        getDisplayRepForObject(object, representation);
    } else if (!record->selections.isEmpty()) {
        representation = record->selections.front();
        isChosenInDisplayTab = !representation.isNull();
    }
    return representation;
}

// Holds one flag for each level number up to kObject. Higher numbers are dropped in the
// constructor, since they would index past the array.
struct ActiveLevels {
    explicit ActiveLevels(const XoArray<Level>& levels) {
        for (const Level& level : levels)
            if (level.level <= Level::kObject)
                isActive[level.level] = level.isActive();
    }

    // Walks down from kObject to the first active level. It stops at kDefaults without testing
    // that flag, so kDefaults is also the answer if no level is active.
    uint32_t inForce() const {
        uint32_t level = Level::kObject;
        while (level > Level::kDefaults && !isActive[level])
            --level;
        return level;
    }
    // Removing the top level must reach a level, so one that lies below two active ones is not offered.
    bool offers(uint32_t level) const {
        // Counts the active levels strictly above the given one. With kObject alone active above
        // it, a low level is offered; with a second active level in between, removing kObject
        // would only reach that one, so the low level is left out.
        return level >= Level::kDefinition || std::count(isActive.begin() + level + 1, isActive.end(), true) < 2;
    }

    std::array<bool, Level::kObject + 1> isActive{};
};

}  // namespace

// --- The display tab's records ---

ZelDisplayTabRecord* getDisplayTabRecord(XoDbObjectId object) {
    ZelDisplayManager* const manager = displayManagerOf(object.database());
    // The session needs no test of its own here, because a manager that is not null proves that
    // there is one. Keep the manager as the first condition.
    return manager && zelBaseSession()->displayTabNotification ? manager->findDisplayTabRecord(object) : nullptr;
}

// Narrower than getDisplayTabRecord: an object that is no ZelDbEntity, or that does not want the
// display tab, has no record here.
ZelDisplayTabRecord* getDisplayTabRecordForObject(const XoDbObject* object) {
    const auto* entity = xoCast<ZelDbEntity>(object);
    return entity && entity->wantsDisplayTab() ? getDisplayTabRecord(entity->id()) : nullptr;
}

void refreshDisplayTabHighlight(XoApDocument* document, const wchar_t* commandOrContext) {
    // A null pointer must not reach the string view; as an empty text it matches no command and
    // the function returns.
    const std::wstring_view command = commandOrContext ? commandOrContext : L"";
    if (std::count(std::begin(kHighlightingCommands), std::end(kHighlightingCommands), command) == 0)
        return;
    const ZelDocumentDataZelCore* const data = ZelDocumentDataZelCore::of(document);
    if (!data || data->pickfirstIds.isEmpty())
        return;
    const ZelDisplayTabRecord* const record = getDisplayTabRecord(data->pickfirstIds.front());
    if (!record || !record->isInUse)
        return;
    const XoDbOpened<ZelDbEntity> entity(data->pickfirstIds.front());
    if (!entity)
        return;
    // Balances the unhighlight below, which would otherwise take one more off the count than was
    // put on. After a grip edit the unhighlight runs without this partner.
    if (command != kGripEdit)
        entity->highlight();
    entity->unhighlight();
    entity->highlightParts(record->highlightedComponents, false);  // highlights are counted and must not pile up
    entity->highlightParts(record->highlightedComponents, true);
}

// --- Representations ---

bool getActiveDisplayReps(const XoDbObject& object, XoDbObjectIdArray& representations) {
    if (ZelDisplayManager* manager = displayManagerOf(object.database()))
        manager->activeReps(object.isA(), representations);
    // Judges the array and not the search, so pass an empty one: without a manager, a filled array
    // would also give true.
    return !representations.isEmpty();
}

// Prefers the record's representation, provided it is still active. Next comes a single active
// one, which is taken even if it has no name, and last the first by name among several.
void getDisplayRepForObject(const XoDbObject& object, XoDbObjectId& representation) {
    XoDbObjectIdArray active;
    if (!getActiveDisplayReps(object, active))
        return;
    const ZelDisplayTabRecord* const record = getDisplayTabRecordForObject(&object);
    if (record && active.contains(record->representation))
        representation = record->representation;
    else if (const XoDbObjectId first = active.size() == 1 ? active.front() : firstByName(active); !first.isNull())
        representation = first;
}

// --- Reading the levels ---

void getDefaultLevelName(XoDbObject* object, ZelRmCString& name) {
    ZelDisplayTabNotificationManagerParams request;
    request.object = object;
    // The answer is written into the request. With any other status the name passed in stays,
    // which is the level's own display name.
    if (XoApHostDialogZelDisplayTabNotificationManager::instance()->showDialog(&request) == ErrorStatus::Ok)
        name = request.text;
}

// Returns false with kDefaults in force if there is no object or its representation cannot be
// opened; isChosenInDisplayTab may be true even then. Entries are appended, so levels already in
// the array stay.
bool getDisplayControlledBy(XoDbObject* object, XoArray<ZelUiDispRepDisplayControlledByInfo>& levels,
                            uint32_t& levelInForce, bool& isChosenInDisplayTab) {
    levelInForce = Level::kDefaults;
    isChosenInDisplayTab = false;
    if (!object)
        return false;
    const XoDbOpened<ZelDbDispRep> representation(representationToList(*object, isChosenInDisplayTab));
    if (!representation)
        return false;

    const XoArray<Level> all = Zel::displayLevels(*object, *representation);
    const ActiveLevels active(all);
    levelInForce = active.inForce();
    for (const Level& level : all) {
        ZelRmCString name = level.displayName();
        // A level without a name is not listed, but it has already counted in the flags. So
        // levelInForce can name a level that is missing from the list.
        if (name.isEmpty() || !active.offers(level.level))
            continue;
        if (level.level == Level::kDefaults)
            getDefaultLevelName(object, name);
        levels.append(ZelUiDispRepDisplayControlledByInfo{name, level.level, level.isActive()});
    }
    return true;
}

// The result is true on every path, here and in getEffectiveDisplayPropsForRep, so only the ids
// show whether something was found. Set both to null before the call; representation may be filled
// while properties is not.
bool getEffectiveDisplayProps(const XoDbObject& object, XoDbObjectId& representation, XoDbObjectId& properties) {
    XoDbObjectId found;
    getDisplayRepForObject(object, found);
    if (found.isNull())
        return true;
    representation = found;
    return getEffectiveDisplayPropsForRep(object, found, properties);
}

bool getEffectiveDisplayPropsForRep(const XoDbObject& object, XoDbObjectId representation, XoDbObjectId& properties) {
    if (const XoDbOpened<ZelDbDispRep> opened(representation); opened)
        if (const XoDbObjectId found = Zel::effectiveDisplayProps(object, *opened); !found.isNull())
            properties = found;
    return true;
}

// False covers a source that cannot be opened as well as a failed copy. Opening and closing the
// target stays with the caller.
bool copyDisplayPropsTo(XoDbObjectId properties, XoDbObject& target) {
    const XoDbOpened<ZelDbDispProps> source(properties);
    return source && target.copyFrom(source.get()) == ErrorStatus::Ok;
}
