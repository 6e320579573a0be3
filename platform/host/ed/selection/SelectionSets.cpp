// Stores selection sets. Selection.cpp fills them.
#include "host/ap/DocumentManager.h"
#include "host/db/OpenObject.h"
#include "host/db/Opened.h"
#include "host/db/entities/Viewport.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/ed/Editor.h"
#include "host/ed/selection/Selection.h"

namespace {

// The second half is the complement of the number, so that members() can tell a real name from
// stray values. Number 5 gives {5, ~5}, while {5, 0} or {5, 5} names no set.
XoEdSetName nameOf(uint64_t number) {
    return {number, ~number};
}

XoDbObjectId idOf(const XoDbEntityName& name) {
    XoDbObjectId id;
    xodbGetObjectId(id, name);  // The id stays null for an unknown name.
    return id;
}

// The user can't select a layout's overall viewport, nor what lies in another space.
bool isSelectable(XoDbObjectId id) {
    // The erased check comes first, so that an erased entity is refused without opening it or its
    // owner.
    if (id.isErased() || XoEdSelectionSets::isElsewhere(id))
        return false;
    if (id.runtimeClass() != XoDbViewport::desc())
        return true;
    const XoDbOpened<XoDbViewport> viewport(id);
    // A viewport that can't be opened counts as selectable. Only one that opens and has the number
    // Sheet is refused.
    return !viewport || viewport->number() != XoDbViewportNumber::Sheet;
}

// Returns a copy, which setFirst() can filter without changing the set. A null pointer and an
// unknown name both give an empty list.
std::vector<XoEdSelected> membersOf(const XoEdSetName* set) {
    const auto* const members = set ? XoEdSelectionSets::instance().members(*set) : nullptr;
    return members ? *members : std::vector<XoEdSelected>();
}

// Builds a linked list of result buffers in the order of the add calls. take() hands the list to
// the caller and must come last, because m_last still points into the list afterwards.
class ItemList {
public:
    resbuf& add(int type) {
        resbuf* const item = xoutNewRb(type);
        (m_last ? m_last->next : m_first) = item;
        // Returns the new item so that the caller can fill in the value that belongs to its type.
        return *(m_last = item);
    }
    void addShort(int value) { add(XoRb::Short).int16 = static_cast<int16_t>(value); }
    void addPoint(double x, double y, double z) { add(XoRb::Point3d).point = {x, y, z}; }
    void addName(XoDbObjectId id) { xodbGetEntityName(add(XoRb::EntityName).name, id); }
    resbuf* take() { return std::exchange(m_first, nullptr); }

private:
    resbuf *m_first = nullptr, *m_last = nullptr;
};

// The pointer leads into the stored list, so it holds only until the set is changed or freed. Null
// means an unknown set or an index outside 0 to size - 1. The sign is checked before the cast,
// which would turn -1 into a huge index.
const XoEdSelected* memberAt(const XoEdSetName& set, int32_t index) {
    const auto* const members = XoEdSelectionSets::instance().members(set);
    const bool exists = members && index >= 0 && static_cast<size_t>(index) < members->size();
    return exists ? &(*members)[static_cast<size_t>(index)] : nullptr;
}

}  // namespace

XoEdSelectionSets& XoEdSelectionSets::instance() {
    static XoEdSelectionSets sets;
    return sets;
}

// True only if the owner can be opened, is a layout and is not the current space of the entity's
// database. An entity inside an ordinary block definition is therefore not elsewhere.
bool XoEdSelectionSets::isElsewhere(XoDbObjectId entity) {
    const XoDbOpened<XoDbObject> object(entity);
    const XoDbOpened<XoDbBlockTableRecord> owner(object ? object->ownerId() : XoDbObjectId());
    return owner && owner->isLayout() && owner->id() != currentSpaceId(entity.database());
}

// Keeps the members as they are, including an entity that occurs twice. add() refuses such
// duplicates, but this doesn't.
XoEdSetName XoEdSelectionSets::make(std::vector<XoEdSelected> members) {
    Set set;
    // The ids must be collected before the move below, which takes the contents of `members`.
    for (const XoEdSelected& member : members)
        set.ids.insert(member.entity);
    set.members = std::move(members);
    // The number only goes up, so the name of a freed set never comes to mean a later one.
    m_sets[++m_lastNumber] = std::move(set);
    return nameOf(m_lastNumber);
}

// Goes through members() first, because erase() looks at the number alone and would accept a name
// whose second half is wrong.
bool XoEdSelectionSets::free(const XoEdSetName& set) {
    return members(set) && m_sets.erase(set[0]) != 0;
}

// Null means that the set is unknown or the halves of the name don't match. The pointer leads into
// m_sets: add() and remove() can invalidate its elements, and free() ends its life.
const std::vector<XoEdSelected>* XoEdSelectionSets::members(const XoEdSetName& set) const {
    const auto at = m_sets.find(set[0]);
    return at != m_sets.end() && set == nameOf(set[0]) ? &at->second.members : nullptr;
}

// Asks the ids instead of walking through the members. at() can't throw here, since members() has
// already found the set.
bool XoEdSelectionSets::has(const XoEdSetName& set, XoDbObjectId entity) const {
    return members(set) && m_sets.at(set[0]).ids.contains(entity);
}

// False means either an unknown set or an entity that is already in it. `members` and `ids` must
// change together, here and in remove(), or has() would contradict the list.
bool XoEdSelectionSets::add(const XoEdSetName& set, const XoEdSelected& member) {
    if (!members(set) || has(set, member.entity))
        return false;
    m_sets[set[0]].members.push_back(member);
    m_sets[set[0]].ids.insert(member.entity);
    return true;
}

bool XoEdSelectionSets::remove(const XoEdSetName& set, XoDbObjectId entity) {
    if (!has(set, entity))
        return false;
    m_sets[set[0]].ids.erase(entity);
    // Removes every occurrence, because make() may have stored the entity more than once.
    return std::erase_if(m_sets[set[0]].members, [&](const XoEdSelected& member) { return member.entity == entity; }) !=
           0;
}

// Looks a document up without creating an entry for it. An unknown document gets the shared
// default, so the getters below need no check of their own.
const XoEdSelectionSets::DocumentSets& XoEdSelectionSets::of(const XoApDocument* document) const {
    static const DocumentSets none;
    const auto at = m_documents.find(document);
    return at == m_documents.end() ? none : at->second;
}

void XoEdSelectionSets::setFirst(const XoApDocument* document, std::vector<XoEdSelected> gripped,
                                 std::vector<XoEdSelected> pickfirst) {
    // Filtering comes before the comparison below. Otherwise a list with an unselectable entity
    // would differ from the stored one each time and notify the editor for nothing.
    for (std::vector<XoEdSelected>* const members : {&gripped, &pickfirst})
        std::erase_if(*members, [](const XoEdSelected& member) { return !isSelectable(member.entity); });
    DocumentSets& sets = m_documents[document];
    // Counts each call, even one that leaves both lists as they were. A caller that compares two
    // values of changes() learns that a selection was set, not that it differs.
    ++sets.changes;
    if (sets.gripped == gripped && sets.pickfirst == pickfirst)
        return;
    sets.gripped = std::move(gripped);
    sets.pickfirst = std::move(pickfirst);
    // The editor is told last, so that whatever it reads in response is already the new selection.
    if (XoEditor* const editor = xoedEditor())
        editor->pickfirstModified();
}

const std::vector<XoEdSelected>& XoEdSelectionSets::pickfirst(const XoApDocument* document) const {
    return of(document).pickfirst;
}
const std::vector<XoEdSelected>& XoEdSelectionSets::gripped(const XoApDocument* document) const {
    return of(document).gripped;
}
const std::vector<XoEdSelected>& XoEdSelectionSets::previous(const XoApDocument* document) const {
    return of(document).previous;
}
int XoEdSelectionSets::changes(const XoApDocument& document) const {
    return of(&document).changes;
}

// Does nothing while the document keeps its pickfirst set. That lasts until setKeepsPickfirst()
// turns it off or the next command starts.
void XoEdSelectionSets::clear(XoApDocument& document) {
    if (!of(&document).keepsPickfirst)
        setFirst(&document, {}, {});
}
void XoEdSelectionSets::setKeepsPickfirst(const XoApDocument* document, bool on) {
    m_documents[document].keepsPickfirst = on;
}

void XoEdSelectionSets::finishSelection(const XoApDocument* document, const std::vector<XoEdSelected>& members,
                                        bool wasPickfirst) {
    DocumentSets& sets = m_documents[document];
    sets.previous = members;
    if (!sets.commands.empty()) {
        sets.commands.back().selection = members;
        // Once a command has taken the pickfirst set, a later selection in the same command
        // doesn't reset this.
        sets.commands.back().hasTakenPickfirst |= wasPickfirst;
    }
}

// The last entry is the innermost command. Null means that no command runs or that it has not
// finished a selection yet; a finished selection without members gives a pointer to an empty list.
const std::vector<XoEdSelected>* XoEdSelectionSets::ofRunningCommand(const XoApDocument* document) const {
    const auto& commands = of(document).commands;
    return !commands.empty() && commands.back().selection ? &*commands.back().selection : nullptr;
}
bool XoEdSelectionSets::hasTakenPickfirst(const XoApDocument* document) const {
    const auto& commands = of(document).commands;
    return !commands.empty() && commands.back().hasTakenPickfirst;
}

// Commands can nest, so each start pushes an entry of its own. When the inner command ends, the
// selection of the outer one counts again.
void XoEdSelectionSets::commandStarts(const XoApDocument* document) {
    m_documents[document].commands.emplace_back();
    m_documents[document].keepsPickfirst = false;
}
void XoEdSelectionSets::commandEnds(const XoApDocument* document) {
    auto& commands = m_documents[document].commands;
    // An end without a matching start is ignored, as pop_back() on an empty list is undefined.
    if (!commands.empty())
        commands.pop_back();
}

// Goes through setFirst() so that the editor hears of it if anything was selected. The entries of
// running commands stay.
void XoEdSelectionSets::leaveSpace(const XoApDocument* document) {
    setFirst(document, {}, {});
    m_documents[document].previous.clear();
    m_documents[document].lastWindow.reset();
}

// Drops everything about the document, including its count of changes, and doesn't notify the
// editor, unlike leaveSpace().
void XoEdSelectionSets::forget(const XoApDocument* document) {
    m_documents.erase(document);
}

// Without a set it makes a new one, and without an entity that set stays empty. Both arguments are
// checked before make(), so a failure leaves no new set behind and `out` untouched.
int xoedSSAdd(const XoDbEntityName* entity, const XoEdSetName* set, XoEdSetName& out) {
    XoEdSelectionSets& sets = XoEdSelectionSets::instance();
    if (set && !sets.members(*set))
        return XoResult::Error;
    XoEdSelected member;
    if (entity) {
        member.entity = idOf(*entity);
        if (member.entity.isNull())
            return XoResult::Error;
    }
    const XoEdSetName target = set ? *set : sets.make();
    // The result of add() is ignored: an entity that is already in the set still counts as
    // success.
    if (entity)
        sets.add(target, member);
    out = target;
    return XoResult::Normal;
}

int xoedSSRemove(const XoDbEntityName& entity, const XoEdSetName& set) {
    return XoEdSelectionSets::instance().remove(set, idOf(entity)) ? XoResult::Normal : XoResult::Error;
}
int xoedSSHas(const XoDbEntityName& entity, const XoEdSetName& set) {
    return XoEdSelectionSets::instance().has(set, idOf(entity)) ? XoResult::Normal : XoResult::Error;
}
// On an error `length` keeps its old value.
int xoedSSLength(const XoEdSetName& set, int32_t& length) {
    const auto* const members = XoEdSelectionSets::instance().members(set);
    if (!members)
        return XoResult::Error;
    length = static_cast<int32_t>(members->size());
    return XoResult::Normal;
}
int xoedSSName(const XoEdSetName& set, int32_t index, XoDbEntityName& entity) {
    const XoEdSelected* const member = memberAt(set, index);
    return member && xodbGetEntityName(entity, member->entity) == Volo::ErrorStatus::Ok ? XoResult::Normal
                                                                                        : XoResult::Error;
}
int xoedSSFree(const XoEdSetName& set) {
    return XoEdSelectionSets::instance().free(set) ? XoResult::Normal : XoResult::Error;
}

// Gives one member as a list of how it was selected, its name and its marker. `out` is only set on
// success, and the caller then holds the list.
int xoedSSNameX(resbuf*& out, const XoEdSetName& set, int32_t index) {
    const XoEdSelected* const member = memberAt(set, index);
    if (!member)
        return XoResult::Error;
    ItemList list;
    list.add(XoRb::ListBegin);
    list.addShort(static_cast<int>(member->how));
    list.addName(member->entity);
    list.addShort(static_cast<int>(member->marker));
    list.add(XoRb::ListEnd);
    out = list.take();
    return XoResult::Normal;
}

int xoedSSNameXEx(resbuf*& out, const XoEdSetName& set, int32_t index, int flags) {
    constexpr int kWithView = 2;
    const XoEdSelected* const member = memberAt(set, index);
    if (!member)
        return XoResult::Error;
    ItemList list;
    list.add(XoRb::ListBegin);
    list.addShort(static_cast<int>(member->how));
    list.addName(member->entity);
    // The marker gets a 64-bit item here, whereas xoedSSNameX() narrows it to 16 bits.
    list.add(XoRb::Long).int64 = member->marker;
    // Only a picked member gets the nested list with its point.
    if (member->how == XoEdSelected::How::Pick) {
        list.add(XoRb::ListBegin);
        list.addShort(0);
        list.addPoint(member->point.x, member->point.y, member->point.z);
        // The flag is a bit: 2 and 3 add the view direction, 1 doesn't.
        if (flags & kWithView)
            list.addPoint(member->viewDirection.x, member->viewDirection.y, member->viewDirection.z);
        list.add(XoRb::ListEnd);
    }
    list.add(XoRb::ListEnd);
    out = list.take();
    return XoResult::Normal;
}

// A null or unknown set clears its part of the selection and still returns Normal. The members are
// copied, so later changes to the sets don't reach the selection.
int xoedSSSetFirst(const XoEdSetName* gripped, const XoEdSetName* pickfirst) {
    const XoApDocument* const document = xoapCurrentDocument();
    if (!document)
        return XoResult::Error;
    XoEdSelectionSets::instance().setFirst(document, membersOf(gripped), membersOf(pickfirst));
    return XoResult::Normal;
}

// Makes new sets on each call, which stay stored until xoedSSFree() gets their names.
int xoedSSGetFirst(XoEdSetName& gripped, XoEdSetName& pickfirst) {
    const XoApDocument* const document = xoapCurrentDocument();
    if (!document)
        return XoResult::Error;
    XoEdSelectionSets& sets = XoEdSelectionSets::instance();
    const auto copy = [&](const std::vector<XoEdSelected>& members) {
        // An empty selection gives a default name and stores no set.
        return members.empty() ? XoEdSetName{} : sets.make(members);
    };
    gripped = copy(sets.gripped(document));
    pickfirst = copy(sets.pickfirst(document));
    return XoResult::Normal;
}

void setAllowDuplicateSelection(XoApDocument* document, bool on) {
    XoEdSelectionSets::instance().setAllowsDuplicates(document, on);
}
void xoedSetKeepPickfirstSelectionSet(bool on) {
    XoEdSelectionSets::instance().setKeepsPickfirst(xoapCurrentDocument(), on);
}

Volo::ErrorStatus xoedGetCurrentSelectionSet(XoDbObjectIdArray& ids) {
    const XoApDocument* const document = xoapCurrentDocument();
    if (!document)
        return Volo::ErrorStatus::NoCurrentDocument;
    const XoEdSelectionSets& sets = XoEdSelectionSets::instance();
    const auto* const ofCommand = sets.ofRunningCommand(document);
    // Cleared only once there is a document, so after NoCurrentDocument the array is unchanged.
    ids.clear();
    // If the running command has finished an empty selection, the result is empty; the pickfirst
    // set doesn't step in.
    for (const XoEdSelected& member : ofCommand ? *ofCommand : sets.pickfirst(document))
        ids.append(member.entity);
    return Volo::ErrorStatus::Ok;
}
