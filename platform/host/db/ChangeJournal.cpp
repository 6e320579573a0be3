/*
 * Records changes to a drawing so that they can be undone, redone or rolled back. Commands form a
 * group, on which transactions and parts are stacked as further change sets; the topmost set
 * receives new records. An ended set is merged into the one below, and an ended group becomes an
 * undo step if it had an effect. Each slot points to its latest record and each record to the one
 * before it, so a set stores an object's former state only once. Undo, redo and rollback all go
 * through replay, which swaps stored and present states and thereby makes a set usable in the
 * opposite direction.
 */
#include "host/db/ChangeJournal.h"

#include "host/db/DatabaseParts.h"
#include "host/db/ObjectAccess.h"
#include "host/db/objects/Dictionary.h"
#include "host/db/tables/BlockTableRecord.h"
#include "system/objects/FlagScope.h"
#include "system/process/Memory.h"

using Volo::ErrorStatus;
using Kind = XoDbChange::Kind;
using Notice = XoDbObjectAccess::Notice;

namespace {

// The journal records the drawing's header like an object. This is the id it uses for it.
XoDbObjectId headerId(uint32_t drawing) {
    // A null handle can't be mistaken for an object's, and the drawing number tells the headers of
    // different drawings apart.
    return XoDbObjectId(drawing, XoDbHandle());
}

// Returns the slot of the changed object or header; null for class counts and for objects that no longer exist.
XoDbObjectSlot* slotOf(const XoDbChange& change) {
    // The header has a slot of its own, so the same bookkeeping of records works for it as for
    // objects.
    if (change.kind == Kind::Header) {
        XoDbDatabase* drawing = xodbDrawingByNumber(change.id.drawingNumber());
        return drawing ? &drawing->parts().headerSlot : nullptr;
    }
    return change.kind == Kind::ClassCount ? nullptr : XoDbObjectAccess::slotOf(change.id);
}

// Withdrawn changes stay in a set as Void, so a set can be empty in effect although its list
// isn't.
bool isEmpty(const XoDbChangeSet& set) {
    return std::all_of(set.changes.begin(), set.changes.end(),
                       [](const XoDbChange& change) { return change.kind == Kind::Void; });
}

XoDbImagePtr headerState(XoDbDatabase& drawing) {
    auto state = std::make_shared<XoDbObjectImage>();
    XoDbImageWriter writer(*state, XoDbDwgFiler::kUndoFiler);
    drawing.header().fileOut(writer);
    return state;
}

bool isSameState(const XoDbObjectImage& a, const XoDbObjectImage& b) {
    return a.bytes == b.bytes && a.ids == b.ids;
}

// Blocks and dictionaries keep erased objects in their lists for undo. Returns the state without those, or null.
XoDbImagePtr withoutErased(const XoDbObjectImage& state) {
    const std::unique_ptr<XoRxObject> made(state.record->create());
    auto* const object = xoCast<XoDbObject>(made.get());
    const bool isRead = object && xodbReadImage(*object, state, XoDbDwgFiler::kUndoFiler) == ErrorStatus::Ok;
    return isRead ? xodbImageOf(*object, XoDbDwgFiler::kCopyFiler) : nullptr;
}

// A second look at blocks and dictionaries whose plain states differ. If a line was added to a
// block and erased again, its id is still in the block's undo state, but the states without erased
// objects are equal.
bool hasSameContents(const XoDbObject& object, const XoDbObjectImage& before, const XoDbObjectImage& now) {
    if (!xoCast<XoDbBlockTableRecord>(&object) && !xoCast<XoDbDictionary>(&object))
        return false;
    const XoDbImagePtr formerly = withoutErased(before), present = withoutErased(now);
    return formerly && present && isSameState(*formerly, *present);
}

// An object that was created and erased again within the set doesn't count as added.
bool hasAddedObject(const XoDbChange& change) {
    const XoDbObjectSlot* const slot = change.kind == Kind::Created ? slotOf(change) : nullptr;
    return slot && !slot->has(XoDbObjectSlot::kErased);
}

// Returns false if the changed object or setting is the same as before. Comparing a large block takes time.
bool hasEffect(const XoDbChange& change) {
    const XoDbObjectSlot* const slot = slotOf(change);
    // New objects are judged by hasAddedObject, which also looks at whether they still exist.
    if (change.kind == Kind::Created)
        return false;
    if (change.kind == Kind::Header)
        return slot && !isSameState(*change.state, *headerState(*xodbDrawingByNumber(change.id.drawingNumber())));
    // Replaced objects and class counts have an effect without being compared.
    if (change.kind != Kind::Changed)
        return change.kind != Kind::Void;
    if (!slot || !slot->object)
        return false;
    const XoDbImagePtr now = XoDbObjectAccess::stateOf(*slot->object);
    return now->isErased != change.state->isErased ||
           !(isSameState(*now, *change.state) || hasSameContents(*slot->object, *change.state, *now));
}

// The search for added objects comes first because it only reads flags. Comparing states is needed
// only if it finds none.
bool hasEffect(const XoDbChangeSet& set) {
    return std::ranges::any_of(set.changes, &hasAddedObject) ||
           std::ranges::any_of(set.changes, [](const XoDbChange& change) { return hasEffect(change); });
}

bool isStep(const XoDbChangeSet& set) {
    try {
        return set.isStep || hasEffect(set);
    } catch (...) {  // An object can't be compared. A step without an effect does no harm.
        return true;
    }
}

// Prepares a vector for further elements. Like push_back, it at least doubles the room.
void reserveFor(std::vector<XoDbChange>& changes, size_t added) {
    // Reserving exactly what is needed would move all elements at each merge. With 10 changes,
    // room for 12 and 3 more to come, this reserves 24 rather than 13.
    const size_t needed = changes.size() + added;
    if (needed > changes.capacity())
        changes.reserve(std::max(needed, 2 * changes.capacity()));
}

}  // namespace

ChangeJournal::ChangeJournal(XoDbDatabase& root) : m_root(root) {}
ChangeJournal::~ChangeJournal() = default;

void ChangeJournal::beginGroup(const wchar_t* name) {
    // Groups can be nested, but only the outermost one creates a change set. Inner names are
    // ignored.
    if (m_groupDepth++ > 0)
        return;
    m_root.parts().queuedForRegen.clear();
    m_group = std::make_unique<XoDbChangeSet>();
    m_group->number = nextSetNumber();
    m_group->name = name ? name : L"";
}

void ChangeJournal::endGroup() {
    if (m_groupDepth == 0 || --m_groupDepth > 0)
        return;
    // Moving the group out leaves `m_group` null, so later changes aren't recorded into a finished
    // step.
    const auto ended = std::move(m_group);
    const bool hasEffect = isStep(*ended);
    try {
        if (hasEffect)
            m_undo.push_back(std::move(*ended));
        else
            std::move(m_outdatedRedo.rbegin(), m_outdatedRedo.rend(), std::front_inserter(m_redo));
    } catch (const std::bad_alloc&) {
        forget();  // With a step missing, undo would restore a wrong state.
    }
    m_outdatedRedo.clear();
}

// Returns the former setting, so that the caller can restore it.
bool ChangeJournal::setRecording(bool on) {
    return std::exchange(m_isRecording, on);
}
bool ChangeJournal::isRecording() const {
    return m_isRecording;
}

// Drops the finished steps only. A group or transaction that is still open keeps its records and
// can be rolled back.
void ChangeJournal::forget() {
    m_undo.clear();
    m_redo.clear();
    m_outdatedRedo.clear();
}

// Decides early that the open set is a step. If an object is moved now and moved back later, a
// comparison at the end would find no difference. The flag is passed down when sets are merged.
void ChangeJournal::noteProgress() {
    XoDbChangeSet* const set = topSet(m_isRecording);
    if (set && !set->isStep)
        set->isStep = hasEffect(*set);
}

// Counts the records and the states they hold, for undo and redo. Objects kept by Replaced changes
// are not included.
size_t ChangeJournal::size() const {
    size_t bytes = 0;
    for (const auto* steps : {&m_undo, &m_redo})
        for (const XoDbChangeSet& set : *steps)
            for (const XoDbChange& change : set.changes)
                bytes += sizeof change + (change.state ? change.state->size() : 0);
    return bytes;
}

// ---- recording ----

bool ChangeJournal::isForUndo(XoDbObjectId id) const {
    // Only changes to the root drawing can be undone by the user. Those made while stepping
    // through undo or redo are results of the step and must not become new ones.
    return m_isRecording && !m_isStepping && id.drawingNumber() == m_root.number();
}

bool ChangeJournal::isInTransaction() const {
    // Parts alone don't count, since they serve undo and not a rollback of other drawings.
    return std::ranges::any_of(m_onTop, [](const XoDbChangeSet& set) { return !set.isPart; });
}

// Returns the set that receives a change, or null if it needs no record. Changes that are not for
// undo, such as those to an external reference, are recorded only while a transaction could roll
// them back.
XoDbChangeSet* ChangeJournal::topSet(bool isForUndo) {
    if (!isForUndo && !isInTransaction())
        return nullptr;
    return m_onTop.empty() ? m_group.get() : &m_onTop.back();
}

bool ChangeJournal::needsState(const XoDbObjectSlot& slot, XoDbObjectId id) const {
    // A set needs only the state before its first change to an object. Once the slot names this
    // set, further changes add nothing. topSet changes nothing itself, so the const_cast does no
    // harm.
    const XoDbChangeSet* set = const_cast<ChangeJournal*>(this)->topSet(isForUndo(id));
    return set && slot.recordedSet != set->number;
}

XoDbChange& ChangeJournal::add(XoDbChangeSet& set, XoDbObjectSlot* slot, XoDbObjectId id, Kind kind) {
    XoDbChange& change = set.changes.emplace_back();
    change.kind = kind;
    change.id = id;
    change.isForUndo = isForUndo(id);
    if (slot) {
        // Links the new record to the slot's previous one. popIntoSetBelow, pop and withdraw
        // follow this link back when the record goes away.
        change.outerSet = std::exchange(slot->recordedSet, set.number);
        change.outerAt = std::exchange(slot->recordedAt, static_cast<uint32_t>(set.changes.size() - 1));
    }
    // A new change makes the redo steps outdated. They are set aside rather than deleted because
    // the group may turn out to have no effect, in which case endGroup brings them back. Outside a
    // group nothing could do so, and they are dropped at once.
    if (change.isForUndo && !m_redo.empty()) {
        if (m_outdatedRedo.empty())
            m_outdatedRedo.swap(m_redo);  // Needs no memory.
        else
            std::ranges::move(m_redo, std::back_inserter(m_outdatedRedo));
        m_redo.clear();
        if (!m_group)
            m_outdatedRedo.clear();
    }
    return change;
}

// Gets the memory for the next record in advance, so that adding it to the set can't fail halfway
// through a change. The capacity grows from 0 to 8, then to 16 and so on.
void ChangeJournal::makeRoom(XoDbObjectId id) {
    XoDbChangeSet* const set = topSet(isForUndo(id));
    if (set && set->changes.size() == set->changes.capacity())
        set->changes.reserve(std::max<size_t>(8, 2 * set->changes.size()));
}

void ChangeJournal::recordCreated(XoDbObjectSlot& slot, XoDbObjectId id) {
    if (XoDbChangeSet* set = topSet(isForUndo(id)))
        add(*set, &slot, id, Kind::Created);
}

// `before` is the state from before the change. It is stored only if the current set has no record
// of the object yet.
void ChangeJournal::recordChanged(XoDbObjectSlot& slot, XoDbObjectId id, const XoDbImagePtr& before) {
    if (needsState(slot, id))
        add(*topSet(isForUndo(id)), &slot, id, Kind::Changed).state = before;
}

// Records each replacement, even of an object that the set knows already, because each record owns
// a different former object.
void ChangeJournal::recordReplaced(XoDbObjectSlot& slot, XoDbObjectId id, std::unique_ptr<XoDbObject> former) {
    if (XoDbChangeSet* set = topSet(isForUndo(id)))
        add(*set, &slot, id, Kind::Replaced).object = std::move(former);
}

void ChangeJournal::recordHeader(XoDbDatabase& database) {
    const XoDbObjectId id = headerId(database.number());
    XoDbObjectSlot& slot = database.parts().headerSlot;
    if (needsState(slot, id))
        add(*topSet(isForUndo(id)), &slot, id, Kind::Header).state = headerState(database);
}

// Class counts have no slot, so there is no link to an earlier record and each call adds one.
void ChangeJournal::recordClassCount(XoDbDatabase& database, XoRxClass* record, int32_t forgotten) {
    const XoDbObjectId id = headerId(database.number());
    if (XoDbChangeSet* set = topSet(isForUndo(id))) {
        XoDbChange& change = add(*set, nullptr, id, Kind::ClassCount);
        change.record = record;
        change.count = forgotten;
    }
}

// Takes back a record whose object wasn't changed after all. The slot then points to the record it
// had before.
void ChangeJournal::withdraw(XoDbObjectSlot& slot, const XoDbImagePtr& before) {
    XoDbChangeSet* set = m_onTop.empty() ? m_group.get() : &m_onTop.back();
    if (!set || slot.recordedSet != set->number || slot.recordedAt >= set->changes.size())
        return;
    XoDbChange& change = set->changes[slot.recordedAt];
    // Compares the pointers and not the contents, so only the opening that made the record can
    // withdraw it.
    if (change.state != before)
        return;  // an earlier opening made this record
    slot.recordedSet = change.outerSet;
    slot.recordedAt = change.outerAt;
    // The blank record stays in the list. Removing it would shift the later ones, and the
    // positions stored in their slots would be wrong.
    change = {};
}

// ---- transactions and parts ----

void ChangeJournal::push(bool isPart) {
    XoDbChangeSet& set = m_onTop.emplace_back();
    set.number = nextSetNumber();
    set.isPart = isPart;
    // Remembered so that takeBackPart can leave groups that were begun within the part and not
    // ended.
    set.groupDepth = m_groupDepth;
}

// Changes nothing if there is not enough memory. It needs none if the set below is empty, as at the end of a command.
void ChangeJournal::popIntoSetBelow() {
    const size_t sets = m_onTop.size();
    XoDbChangeSet* const below = sets > 1 ? &m_onTop[sets - 2] : m_group.get();
    const size_t before = below ? below->changes.size() : 0;
    // The room is reserved before anything is modified, so a failure here leaves both sets intact.
    // If the set below is empty, it takes over the whole vector at the end instead.
    if (before > 0)
        reserveFor(below->changes, m_onTop.back().changes.size());
    if (below)
        below->isStep |= m_onTop.back().isStep;
    std::vector<XoDbChange> ended = std::move(m_onTop.back().changes);
    m_onTop.pop_back();
    size_t kept = 0;
    for (XoDbChange& change : ended) {
        if (change.kind == Kind::Void)
            continue;
        // Asks again whether the change needs a record, now that its own set is gone. Changes to
        // another drawing are dropped when the last transaction ends, as they can no longer be
        // rolled back.
        const bool isRecorded = topSet(change.isForUndo);
        XoDbObjectSlot* slot = slotOf(change);
        // The set below already has an older state of this object, and that is the one to return
        // to. The newer record is dropped, unless it holds a replaced object.
        const bool isKnownBelow =
            isRecorded && slot && change.outerSet == below->number && change.kind != Kind::Replaced;
        if (!isRecorded || isKnownBelow) {
            if (slot) {
                slot->recordedSet = change.outerSet;
                slot->recordedAt = change.outerAt;
            }
            continue;
        }
        if (slot) {
            // Points the slot to the record's future position. If the set below has 5 changes and
            // the second of 3 is dropped, the remaining ones get positions 5 and 6.
            slot->recordedSet = below->number;
            slot->recordedAt = static_cast<uint32_t>(before + kept);
        }
        if (&change != &ended[kept])
            ended[kept] = std::move(change);
        ++kept;
    }
    ended.resize(kept);
    if (before > 0)
        std::ranges::move(ended, std::back_inserter(below->changes));
    else if (below)
        below->changes = std::move(ended);
}

// Makes the slots of changes point to the records that they had before, beginning with the last change.
static void forgetRecords(const std::vector<XoDbChange>& changes) {
    // One object can have several records in a set, such as Changed at 4 and Replaced at 7. Going
    // backwards, its slot returns first to 4 and then to the record before the set. Forwards, it
    // would end up pointing to 4 in a set that is gone.
    for (auto change = changes.rbegin(); change != changes.rend(); ++change)
        if (XoDbObjectSlot* slot = slotOf(*change)) {
            slot->recordedSet = change->outerSet;
            slot->recordedAt = change->outerAt;
        }
}

XoDbChangeSet ChangeJournal::pop() {
    XoDbChangeSet set = std::move(m_onTop.back());
    m_onTop.pop_back();
    forgetRecords(set.changes);
    return set;
}

void ChangeJournal::beginTransaction() {
    push(false);
}

void ChangeJournal::endTransaction() {
    popIntoSetBelow();
}

// The set is taken off the stack before it is replayed, so nothing is recorded into it meanwhile.
// It is then discarded, and an aborted transaction can't be redone.
void ChangeJournal::abortTransaction() {
    XoDbChangeSet aborted = pop();
    replay(aborted);
}

// Takes the changes of one drawing out of the top set without replaying them. Blank records stay
// in their places, so the positions of the others remain valid.
XoDbChangeSet ChangeJournal::separateChanges(uint32_t drawing) {
    XoDbChangeSet separated;
    for (XoDbChange& change : m_onTop.back().changes)
        if (change.kind != Kind::Void && change.id.drawingNumber() == drawing)
            separated.changes.push_back(std::exchange(change, {}));
    forgetRecords(separated.changes);
    return separated;
}

void ChangeJournal::beginPart() {
    push(true);
}

void ChangeJournal::endPart() {
    popIntoSetBelow();
}

// Undoes the part and begins an empty one in its place, so that the caller's endPart still finds a
// part on the stack. Replaying counts as stepping, so what reactors change meanwhile doesn't
// become an undo step.
void ChangeJournal::takeBackPart(bool destroysNew) {
    XoDbChangeSet part = pop();
    m_groupDepth = part.groupDepth;
    push(true);
    const XoFlagScope stepping(m_isStepping);
    replay(part);
    if (!destroysNew)
        return;
    // After the replay the new objects are only marked as unappended and erased. They can be
    // destroyed because the part is not kept for redo.
    for (const XoDbChange& change : part.changes)
        if (change.kind == Kind::Created)
            XoDbObjectAccess::destroy(change.id);
}

XoDbObjectIdArray ChangeJournal::changedInPart() const {
    XoDbObjectIdArray changed;
    for (const XoDbChange& change : m_onTop.back().changes)
        if (change.kind == Kind::Created || change.kind == Kind::Changed)
            changed.push_back(change.id);
    return changed;
}

bool ChangeJournal::hasPartEffect() const {
    return isStep(m_onTop.back());
}

// ---- undo and redo ----

bool ChangeJournal::isBusy() const {
    // An open group or part is no obstacle as long as it has recorded nothing, so a command can
    // call undo before it changes anything. During a replay, reactors can't begin another one.
    return m_isReplaying || isInTransaction() || (m_group && !isEmpty(*m_group)) ||
           !std::ranges::all_of(m_onTop, &isEmpty);
}

ErrorStatus ChangeJournal::undo(int steps) {
    if (isBusy())
        return ErrorStatus::NotApplicable;
    const XoFlagScope stepping(m_isStepping);
    for (; steps > 0 && !m_undo.empty(); --steps) {
        // The set is moved to the redo list first and replayed there, since the replay turns it
        // into the matching redo step. Nothing has to be copied.
        m_redo.push_back(std::move(m_undo.back()));
        m_undo.pop_back();
        // The state before the undo is incomplete, so this step and those behind it can't be
        // redone.
        if (!replay(m_redo.back()))
            m_redo.clear();
    }
    // Asking for 3 steps when there are 2 undoes both and returns NotApplicable.
    return steps > 0 ? ErrorStatus::NotApplicable : ErrorStatus::Ok;
}

ErrorStatus ChangeJournal::redo(int steps) {
    if (isBusy())
        return ErrorStatus::NotApplicable;
    const XoFlagScope stepping(m_isStepping);
    for (; steps > 0 && !m_redo.empty(); --steps) {
        m_undo.push_back(std::move(m_redo.back()));
        m_redo.pop_back();
        // As in undo, a step that can't be reversed also makes the ones before it useless.
        if (!replay(m_undo.back()))
            m_undo.clear();
    }
    return steps > 0 ? ErrorStatus::NotApplicable : ErrorStatus::Ok;
}

namespace {

// The notices that a replay sends after it has restored everything.
struct PendingNotices {
    // Ids rather than pointers, because an object may be gone by the time its notice is sent.
    std::vector<std::pair<XoDbObjectId, Notice>> notices;
    // By number of the drawing, since a reference can be unloaded meanwhile.
    std::vector<std::pair<uint32_t, XoDbDrawingHeader>> formerHeaders;
    bool isReversible = true;  // false if the present state of an object could not be stored
};

// Swaps the state stored in the change with the current one. `slot` is null only for class counts.
void swapState(XoDbChange& change, XoDbDatabase& drawing, XoDbObjectSlot* slot, PendingNotices& pending) {
    switch (change.kind) {
        case Kind::Void:
            break;
        case Kind::Created: {
            // Undo and redo share this code. On undo the object is there: it becomes unappended
            // and erased, and the change remembers whether it was erased before. On redo this flag
            // comes back, so an object that the step had created and erased returns as erased.
            const bool isThere = !slot->has(XoDbObjectSlot::kUnappended);
            const bool wasErased = std::exchange(change.wasErased, slot->has(XoDbObjectSlot::kErased));
            slot->set(XoDbObjectSlot::kUnappended, isThere);
            slot->set(XoDbObjectSlot::kErased, isThere || wasErased);
            pending.notices.emplace_back(change.id, isThere ? Notice::UnAppended : Notice::ReAppended);
            break;
        }
        case Kind::Changed: {
            if (!slot->object)
                break;
            XoDbImagePtr present;
            try {
                present = XoDbObjectAccess::stateOf(*slot->object);
            } catch (...) {  // The former state is restored all the same.
                // The stored state takes the place of the unknown one, so the comparisons below
                // find no difference. This is why the notice is added here.
                present = change.state;
                pending.notices.emplace_back(change.id, Notice::Modified);
                pending.isReversible = false;
            }
            XoDbObjectAccess::restoreState(*slot->object, *change.state);
            if (present->isErased != change.state->isErased)
                pending.notices.emplace_back(change.id, Notice::Erased);
            if (present->bytes != change.state->bytes || present->ids != change.state->ids)
                pending.notices.emplace_back(change.id, Notice::Modified);
            change.state = present;
            break;
        }
        case Kind::Replaced:
            // The change takes over the object that was in the slot, so the next replay can swap
            // them back.
            change.object = XoDbObjectAccess::exchange(*slot, std::move(change.object));
            pending.notices.emplace_back(change.id, Notice::Modified);
            break;
        case Kind::Header: {
            pending.formerHeaders.emplace_back(drawing.number(), drawing.header());
            // The present state must be written before `fileIn` overwrites the header.
            XoDbImagePtr present = headerState(drawing);
            XoDbImageReader reader(*change.state, XoDbDwgFiler::kUndoFiler);
            drawing.header().fileIn(reader);
            change.state = std::move(present);
            break;
        }
        case Kind::ClassCount:
            // The sign changes with each replay. A count of 3 adds 3 on undo and subtracts them
            // again on redo.
            drawing.parts().instances[change.record] += change.count;
            change.count = -change.count;
    }
}

void notify(XoDbDatabase& root, const XoDbChangeSet& set, const PendingNotices& pending) {
    XoDbObjectIdArray concerned;
    for (const XoDbChange& change : set.changes)
        if (change.kind == Kind::Created || change.kind == Kind::Changed || change.kind == Kind::Replaced)
            concerned.push_back(change.id);
    // All objects are completed before the first notice goes out, since a reactor may look at any
    // of them.
    for (const XoDbObjectId id : concerned)
        if (XoDbObject* object = XoDbObjectAccess::peekOwn(id))
            XoDbObjectAccess::finishRestore(*object);
    xodbReferencesRestored(root, concerned);
    for (const auto& [id, notice] : pending.notices)
        if (XoDbObject* object = XoDbObjectAccess::peekOwn(id))
            XoDbObjectAccess::notify(*object, notice);
    for (const auto& [number, former] : pending.formerHeaders)
        if (XoDbDatabase* drawing = xodbDrawingByNumber(number))
            drawing->header().notifyChangesSince(former);
    // The marks are removed last, so that during all notices an object can still be recognized as
    // being restored.
    for (const XoDbObjectId id : concerned)
        if (XoDbObjectSlot* slot = XoDbObjectAccess::slotOf(id))
            slot->set(XoDbObjectSlot::kReplaying, false);
}

}  // namespace

// Restores all states first, beginning with the last change. Only then are the objects notified, and after them the
// reactors, so that none of them sees a half restored drawing.
bool ChangeJournal::replay(XoDbChangeSet& set) {
    const XoMemoryReserve::Scope memory(XoMemoryReserve::Use::Allowed);
    PendingNotices pending;
    const XoFlagScope replaying(m_isReplaying);
    // Blank records are only removed now, when the set is off the stack and no slot refers to
    // positions in it.
    std::erase_if(set.changes, [](const XoDbChange& change) { return change.kind == Kind::Void; });
    // The last change must be reverted first. As the reversed order stays in the set, the next
    // replay turns it round again and runs in the original direction.
    std::reverse(set.changes.begin(), set.changes.end());
    for (XoDbChange& change : set.changes) {
        XoDbDatabase* drawing = xodbDrawingByNumber(change.id.drawingNumber());
        XoDbObjectSlot* slot = slotOf(change);
        if (!drawing || (!slot && change.kind != Kind::ClassCount))
            continue;  // belonged to a reference that has been unloaded
        if (slot)
            slot->set(XoDbObjectSlot::kReplaying);
        swapState(change, *drawing, slot, pending);
        drawing->setModified();
    }
    notify(m_root, set, pending);
    return pending.isReversible;
}
