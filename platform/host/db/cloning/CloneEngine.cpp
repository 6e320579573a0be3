// Copying takes four steps. Its time is linear in the amount of data copied.
//
//   gather   A queue starts with the given ids. The image of each object is taken once. The queue also gets the objects
//            that it owns hard and, when copying into another drawing, those it points to hard. If the target already
//            has a named object (a table record or dictionary entry) of the same name, the original is mapped to it and
//            not copied, unless the request replaces it.
//   fill     New objects are created from the images, still outside the target, and the ids in them are translated. An
//            id without a copy stays as it is within the same drawing. In another drawing it becomes that drawing's
//            counterpart (see findCounterpart), or null.
//   add      Only now the target changes. The new objects are added to it. A record that is replaced keeps its id and
//            takes over the new state, so that references to it stay valid.
//   finish   The copies are transformed, reactors are notified, and the copies are closed.
#include "host/db/cloning/CloneEngine.h"

#include "host/db/DatabaseParts.h"
#include "host/db/EventSink.h"
#include "host/db/ObjectAccess.h"
#include "host/db/cloning/CloneTracker.h"
#include "host/db/cloning/LongTransaction.h"
#include "host/db/filing/DrawingFile.h"
#include "host/db/filing/IdFilers.h"
#include "host/db/filing/ProxyObjects.h"
#include "host/db/objects/Dictionary.h"
#include "host/db/objects/HiddenObjects.h"
#include "host/db/objects/Layout.h"
#include "host/db/objects/SortentsTable.h"
#include "host/db/tables/BlockAccess.h"
#include "host/db/tables/SymbolNames.h"
#include "host/db/xref/AlikeObjects.h"
#include "host/db/xref/ExternalReferences.h"
#include "host/rx/ResultBuffer.h"
#include "system/text/Text.h"

using Volo::ErrorStatus;

namespace {

enum class Role { Requested, Carried, Owned, Needed, Path };

struct Item {
    XoDbObjectId id;                     // of the original
    const XoDbObject* source = nullptr;  // the object to copy; for a forwarded symbol, the "Ref|Name" record
    Role role = Role::Owned;
    XoDbObjectId target;     // id of the copy, known after gathering
    XoDbObjectId replaced;   // the object of the target that takes over the new state; null for a new object
    XoDbObjectId container;  // the owner of the original, or the owner that the request names for the copies
    std::wstring name;       // name or key of the copy in its container
    XoDbObjectImage image;
    std::unique_ptr<XoDbObject> made;
};

// Takes for each node those to which an arrow leads. Returns a number for each node; two nodes have the same number if
// each can be reached from the other. This is Tarjan's algorithm, without recursion because chains can be very long.
std::vector<int> circlesIn(const std::vector<std::vector<int>>& next) {
    const size_t count = next.size();
    std::vector<int> order(count, -1), earliest(count), circle(count, -1), undecided, path;
    std::vector<size_t> followed(count);
    int visited = 0;
    for (size_t start = 0; start < count; ++start) {
        if (order[start] < 0)
            path.push_back(static_cast<int>(start));
        while (!path.empty()) {
            const int node = path.back();
            if (order[node] < 0) {
                order[node] = earliest[node] = visited++;
                undecided.push_back(node);
            }
            if (followed[node] < next[node].size()) {
                const int other = next[node][followed[node]++];
                if (order[other] < 0)
                    path.push_back(other);
                else if (circle[other] < 0)
                    earliest[node] = std::min(earliest[node], order[other]);
                continue;
            }
            path.pop_back();
            if (!path.empty())
                earliest[path.back()] = std::min(earliest[path.back()], earliest[node]);
            while (earliest[node] == order[node] && circle[node] < 0) {
                circle[undecided.back()] = node;
                undecided.pop_back();
            }
        }
    }
    return circle;
}

class Cloning {
public:
    Cloning(const XoDbCloneRequest& request, XoDbIdMapping& mapping)
        : m_request(request),
          m_mapping(mapping),
          m_source(*request.source),
          m_target(*request.target),
          m_isForeign(request.source != request.target) {}

    ErrorStatus run() {
        const XoDbIdMapping formerMapping = m_mapping;
        auto status = gather();
        if (status == ErrorStatus::Ok) {
            nameTargets();
            status = m_next <= xodbHandleLimit ? fill() : ErrorStatus::OutOfRange;
        }
        if (status == ErrorStatus::Ok && putsBlockIntoItself())
            status = ErrorStatus::BlockInsideItself;
        if (status != ErrorStatus::Ok) {
            m_mapping = formerMapping;
            return status;
        }
        addToTarget();
        return finish();
    }

private:
    // ---- gather ----

    ErrorStatus gather() {
        for (const XoDbObjectId id : m_request.ids)
            if (const auto status = add(id, Role::Requested); status != ErrorStatus::Ok)
                return status;
        for (const XoDbObjectId id : m_request.carried)
            if (id.database() == &m_source)
                if (const auto status = add(id, Role::Carried); status != ErrorStatus::Ok)
                    return status;
        for (size_t i = 0; i < m_items.size(); ++i) {  // grows meanwhile
            const XoDbObjectImage& image = m_items[i].image;
            for (size_t at = 0; at < image.ids.size(); ++at) {
                auto status = ErrorStatus::Ok;
                if (image.kind(at) == XoDbReferenceKind::HardOwner)
                    status = add(image.ids[at], Role::Owned);
                else if (image.kind(at) == XoDbReferenceKind::HardPointer && m_isForeign)
                    status = add(objectToCopyFor(image.ids[at]), Role::Needed);
                if (status != ErrorStatus::Ok)
                    return status;
            }
        }
        return ErrorStatus::Ok;
    }

    ErrorStatus add(XoDbObjectId id, Role role) {
        const auto missing = !id.isValid()                ? ErrorStatus::NameNotFound
                             : id.isErased()              ? ErrorStatus::WasErased
                             : id.database() != &m_source ? ErrorStatus::InvalidInput
                                                          : ErrorStatus::Ok;
        if (missing != ErrorStatus::Ok || m_copied.contains(id) || m_mapping.contains(id))
            return role == Role::Requested ? missing : ErrorStatus::Ok;  // only requested objects must exist
        const XoDbObject* object = XoDbObjectAccess::peekOwn(id);
        if (!object)
            return ErrorStatus::DamagedDrawing;
        Item item;
        item.id = id;
        item.source = XoDbObjectAccess::peek(id);
        item.role = role;
        if (role == Role::Requested && !m_request.owner.isNull())
            item.container = m_request.owner;
        else
            item.container = object->ownerId();
        if (const auto replaced = m_request.inPlace.find(id); replaced != m_request.inPlace.end())
            item.replaced = replaced->second;
        else if (role != Role::Owned) {
            if (const bool isKept = findPlace(item); isKept)
                return ErrorStatus::Ok;
            keepNamesApart(item);
        }
        XoDbImageWriter filer(item.image, m_isForeign ? XoDbDwgFiler::kDrawingFiler : XoDbDwgFiler::kCopyFiler);
        if (const auto status = item.source->dwgOut(&filer); status != ErrorStatus::Ok)
            return status;
        m_copied.insert(id);
        m_items.push_back(std::move(item));
        return ErrorStatus::Ok;
    }

    // Returns the name of a table record or the key of a dictionary entry; empty for other objects.
    static std::wstring nameOf(const XoDbObject& object) {
        if (const auto* record = xoCast<XoDbSymbolTableRecord>(&object))
            return record->name();
        const auto* dictionary = XoDbObjectAccess::peek<XoDbDictionary>(object.ownerId());
        return dictionary ? dictionary->nameOf(object.id()) : std::wstring();
    }

    // Looks for an object of the same name in the target. If one is found and kept, maps the original to it and returns
    // true.
    bool findPlace(Item& item) {
        const XoDbObject& object = *item.source;
        item.name = nameOf(object);
        const auto* block = xoCast<XoDbBlockTableRecord>(&object);
        if (item.name.empty() || (block && block->isAnonymous()))
            return false;
        if (m_request.rename && item.role != Role::Requested)
            item.name = m_request.rename(object, item.name);
        XoDbObjectId found = findNamed(item, item.name);
        if (found.isNull() && createStandard(object))
            found = findNamed(item, item.name);
        if (found.isNull())
            return false;
        const XoDbObject* container = XoDbObjectAccess::peek(containerFor(item));
        if (!m_isForeign) {  // the copy can't have the name of the original
            item.name =
                xodbNumberedName(item.name, [&](const std::wstring& name) { return !isTaken(*container, name); });
            return false;
        }
        if (item.role == Role::Needed && block && !findSameReference(item, *block, found))
            return false;
        if (item.role == Role::Needed && m_request.renameTaken && !chooseOther(item, object, found))
            return false;
        const bool isReplaced = item.role == Role::Requested ? m_request.replacesIds
                                : item.role == Role::Carried ? m_request.replacesCarried
                                                             : item.role == Role::Needed && m_request.replacesOthers;
        if (isReplaced && !(block && block->isLayout())) {
            item.replaced = found;
            return false;
        }
        m_mapping.assign(
            {.key = item.id, .value = found, .isCloned = false, .isPrimary = item.role == Role::Requested});
        useBlocksShownAlike(object, *XoDbObjectAccess::peek(found));
        return true;
    }

    // Lets the copies refer to the blocks of the target's record where these look like those of the original record.
    void useBlocksShownAlike(const XoDbObject& record, const XoDbObject& present) {
        XoDbCloneTracker* const tracker = xodbCloneTracker();
        if (!tracker)
            return;
        for (const auto& [original, counterpart] : tracker->blocksShownAlike(record, present))
            if (!m_copied.contains(original) && !m_mapping.contains(original))
                m_mapping.assign({.key = original, .value = counterpart, .isCloned = false});
    }

    // Gives a new record another name if one that was gathered before gets the same.
    void keepNamesApart(Item& item) {
        if (item.name.empty() || item.name.starts_with(L'*') || !item.replaced.isNull())
            return;
        item.name = xodbNumberedName(item.name, [&](const std::wstring& name) {
            const bool isNew = m_newNames.emplace(item.container, xoUpper(name)).second;
            return isNew && (name == item.name || findNamed(item, name).isNull());
        });
    }

    // Returns the object in which the target keeps the copy; null if it has none yet.
    XoDbObjectId containerFor(const Item& item) {
        const bool hasGivenOwner = item.role == Role::Requested && !m_request.owner.isNull();
        return hasGivenOwner ? m_request.owner : counterpartOf(item.container);
    }

    // Returns what has this name in the place where the copy of the item belongs; null if there is nothing.
    XoDbObjectId findNamed(const Item& item, const std::wstring& name) {
        const XoDbObject* container = XoDbObjectAccess::peek(containerFor(item));
        XoDbObjectId found;
        if (const auto* table = xoCast<XoDbSymbolTable>(container))
            table->find(name.c_str(), found);
        else if (const auto* dictionary = xoCast<XoDbDictionary>(container))
            dictionary->find(name.c_str(), found);
        return found;
    }

    // Lets the request refuse the record that the target has under the name of a needed one. Returns true if `found`
    // can be used, perhaps an earlier copy under another name, and false if a new copy gets the name of the item.
    bool chooseOther(Item& item, const XoDbObject& object, XoDbObjectId& found) {
        const std::wstring name = item.name;
        for (int number = 1; !found.isNull(); found = findNamed(item, item.name)) {
            const std::wstring wanted = m_request.renameTaken(object, *XoDbObjectAccess::peek(found), name);
            if (wanted.empty())
                return true;
            const bool isUntried = number == 1 && wanted != item.name;
            item.name = isUntried ? wanted : wanted + L"_" + std::to_wstring(++number);
        }
        return false;
    }

    // Creates the records of this kind that every drawing gets by itself. Returns whether the target can have one of
    // the same name now.
    bool createStandard(const XoDbObject& record) {
        XoDbCloneTracker* const tracker =
            m_isForeign && m_target.journal()->isRecording() ? xodbCloneTracker() : nullptr;
        if (!tracker || !tracker->createStandard(record, m_target))
            return false;
        m_counterparts.clear();  // the target can have new dictionaries
        return true;
    }

    // A reference must not turn into another block that has its name, and the other way round. Returns false if the
    // copy gets a name with a number, and true if `found` can be used, perhaps an earlier copy with such a name.
    bool findSameReference(Item& item, const XoDbBlockTableRecord& block, XoDbObjectId& found) {
        if (!block.isFromExternalReference() &&
            !XoDbObjectAccess::peek<XoDbBlockTableRecord>(found)->isFromExternalReference())
            return true;
        item.name = xodbNumberedName(item.name, [&](const std::wstring& name) {
            found = findNamed(item, name);
            return found.isNull() || xodbAreAlike(block, *XoDbObjectAccess::peek(found), XoDbCompared::ByContents);
        });
        return !found.isNull();
    }

    static bool isTaken(const XoDbObject& container, const std::wstring& name) {
        const auto* table = xoCast<XoDbSymbolTable>(&container);
        return table ? table->has(name.c_str()) : xoCast<XoDbDictionary>(&container)->has(name.c_str());
    }

    // Returns the target's counterpart of an object: the root dictionary, a table, a dictionary with the same keys on
    // the way from the root, a reserved record, or an entity of a block that has the same contents in both drawings.
    // Returns null for other objects.
    XoDbObjectId counterpartOf(XoDbObjectId id) {
        if (!m_isForeign)
            return id;
        if (const auto known = m_counterparts.find(id); known != m_counterparts.end())
            return known->second;
        m_counterparts[id] = {};  // ends the recursion if objects own each other
        return m_counterparts[id] = findCounterpart(id);
    }
    XoDbObjectId findCounterpart(XoDbObjectId id) {
        if (id == m_source.rootDictionaryId())
            return m_target.rootDictionaryId();
        for (size_t i = 0; i < static_cast<size_t>(XoDbTable::Count); ++i)
            if (id == m_source.parts().tables[i])
                return m_target.parts().tables[i];
        if (id == m_source.modelSpaceId())
            return m_target.modelSpaceId();
        if (id == m_source.paperSpaceId())
            return m_target.paperSpaceId();
        const XoDbObject* object = XoDbObjectAccess::peek(id);
        if (!object)
            return {};
        if (const auto* block = XoDbObjectAccess::peek<XoDbBlockTableRecord>(object->ownerId());
            block && !block->isLayout()) {
            findContentsOf(*block);
            return m_counterparts[id];
        }
        const XoDbObject* container = XoDbObjectAccess::peek(counterpartOf(object->ownerId()));
        XoDbObjectId found;
        const auto* record = xoCast<XoDbSymbolTableRecord>(object);
        if (const auto* table = xoCast<XoDbSymbolTable>(container); table && record && record->isReserved())
            table->find(record->name(), found);
        else if (const auto* dictionary = xoCast<XoDbDictionary>(container);
                 dictionary && object->isKindOf(XoDbDictionary::desc()))
            dictionary->find(nameOf(*object).c_str(), found);
        return found;
    }
    // Returns the target's block that takes the place of this one; null if there is none.
    XoDbObjectId counterpartOfBlock(const XoDbBlockTableRecord& block) const {
        const XoDbObjectId mapped = m_mapping.valueOf(block.id());
        return mapped.isNull() ? xodbFindRecord(m_target, XoDbTable::Blocks, block.name()) : mapped;
    }
    // Finds the counterparts of all entities of the block at once. The blocks that it shows are compared on their own.
    void findContentsOf(const XoDbBlockTableRecord& block) {
        const XoDbObjectIdArray ids = block.entityIds();
        XoDbCounterparts shown;
        for (const XoDbObjectId id : ids) {
            const auto* entity = XoDbObjectAccess::peek<XoDbEntity>(id);
            const auto* inner = entity ? XoDbObjectAccess::peek<XoDbBlockTableRecord>(entity->shownBlockId()) : nullptr;
            if (inner && !inner->isFromExternalReference())
                shown[inner->id()] = counterpartOfBlock(*inner);
        }
        const auto* present = XoDbObjectAccess::peek<XoDbBlockTableRecord>(counterpartOfBlock(block));
        XoDbObjectIdArray counterparts;
        if (present && xodbAreAlike(block, *present, XoDbCompared::ByContents, shown))
            counterparts = present->entityIds();
        counterparts.resize(ids.size());
        for (size_t i = 0; i < ids.size(); ++i)
            m_counterparts[ids[i]] = counterparts[i];
    }

    // Returns the object that must be copied so that a pointer to `id` remains valid. That is the table record or
    // dictionary entry that contains the object, but an entity of a layout's block is copied alone.
    XoDbObjectId objectToCopyFor(XoDbObjectId id) const {
        for (int depth = 0; depth < 100; ++depth) {
            const XoDbObject* object = XoDbObjectAccess::peek(id);
            const XoDbObject* owner = object ? XoDbObjectAccess::peek(object->ownerId()) : nullptr;
            const auto* block = xoCast<XoDbBlockTableRecord>(owner);
            const auto* dictionary = xoCast<XoDbDictionary>(owner);
            if (!owner || xoCast<XoDbSymbolTable>(owner) || (block && block->isLayout()) ||
                (dictionary && !dictionary->isHardOwner()))
                break;
            id = owner->id();
        }
        return id;
    }

    // ---- what the target will look like ----

    // If the target lacks the dictionary that contains the object, adds an item that copies it without its entries.
    void addPathTo(size_t index) {
        if (m_items[index].role == Role::Owned || !m_isForeign || m_items[index].container == m_request.owner)
            return;
        const XoDbObjectId id = m_items[index].container;
        const XoDbObject* owner = XoDbObjectAccess::peek(id);
        if (!owner || !owner->isKindOf(XoDbDictionary::desc()) || m_copied.contains(id) || m_mapping.contains(id) ||
            !counterpartOf(id).isNull())
            return;
        Item item;
        item.id = id;
        item.source = owner;
        item.role = Role::Path;
        item.container = owner->ownerId();
        item.name = nameOf(*owner);
        XoDbImageWriter filer(item.image, XoDbDwgFiler::kDrawingFiler);
        owner->dwgOut(&filer);
        m_copied.insert(id);
        m_items.push_back(std::move(item));
    }

    void nameTargets() {
        for (size_t i = 0; i < m_items.size(); ++i)
            addPathTo(i);
        // The path dictionaries were added last, inner ones first. They move to the front in reverse order, so that
        // owners get lower ids than the objects they own.
        std::stable_partition(m_items.begin(), m_items.end(), [](const Item& item) { return item.role == Role::Path; });
        const auto others =
            std::find_if(m_items.begin(), m_items.end(), [](const Item& item) { return item.role != Role::Path; });
        std::reverse(m_items.begin(), others);
        m_next = m_target.objects().nextHandle().value();
        for (Item& item : m_items) {
            item.target =
                item.replaced.isNull() ? XoDbObjectId(m_target.number(), XoDbHandle(m_next++)) : item.replaced;
            m_mapping.assign({.key = item.id, .value = item.target, .isPrimary = item.role == Role::Requested});
        }
    }

    // ---- fill ----

    XoDbObjectId translated(XoDbObjectId id, XoDbReferenceKind kind) {
        if (const XoDbIdPair* pair = m_mapping.find(id))
            return pair->value;
        if (m_isForeign)
            return id.drawingNumber() == m_target.number() ? id : counterpartOf(id);
        const bool isOwned = kind == XoDbReferenceKind::HardOwner || kind == XoDbReferenceKind::SoftOwner;
        return isOwned ? XoDbObjectId() : id;  // the original keeps the objects it owns
    }

    ErrorStatus fill() {
        for (Item& item : m_items) {
            if (!item.replaced.isNull())
                if (const XoDbObjectSlot* slot = XoDbObjectAccess::slotOf(item.replaced);
                    slot->has(XoDbObjectSlot::kWriting) || slot->readers > 0)
                    return ErrorStatus::OpenForReadElsewhere;
            if (item.role == Role::Path)
                for (size_t i = 0; i < item.image.ids.size(); ++i)
                    if (item.image.isOwned(i))
                        item.image.ids[i] = {};
            xodbTranslateIds(item.image,
                             [this](XoDbObjectId id, XoDbReferenceKind kind) { return translated(id, kind); });
            item.made.reset(static_cast<XoDbObject*>(item.source->isA()->create()));
            if (const XoDbProxyData* proxy = xodbProxyData(item.source); proxy && item.made)
                xodbProxyData(item.made.get())->setStored(proxy->storedClass(), proxy->picture());
            const int kind = m_isForeign ? XoDbDwgFiler::kDrawingFiler : XoDbDwgFiler::kCopyFiler;
            const auto status = item.made ? xodbReadImage(*item.made, item.image, kind) : ErrorStatus::NotApplicable;
            if (status != ErrorStatus::Ok)
                return status;
        }
        return ErrorStatus::Ok;
    }

    // Checks the blocks as they will be after copying, so the previous contents of replaced blocks don't count.
    bool putsBlockIntoItself() {
        std::unordered_map<XoDbObjectId, int> numbers;
        std::vector<XoDbObjectId> blocks;
        std::vector<std::vector<int>> holders;  // for each block, those that show it
        const auto numberOf = [&](XoDbObjectId block) {
            const auto [known, isNew] = numbers.try_emplace(block, static_cast<int>(blocks.size()));
            if (isNew) {
                blocks.push_back(block);
                holders.emplace_back();
            }
            return known->second;
        };
        struct Showing {
            int shown, in;
        };
        std::vector<Showing> showings;
        std::unordered_set<XoDbObjectId> replaced;
        std::vector<int> open;  // these blocks and all that show them are searched for a circle
        for (const Item& item : m_items) {
            replaced.insert(item.replaced);
            const auto* entity = xoCast<XoDbEntity>(item.made.get());
            if (!entity || entity->shownBlockId().isNull())
                continue;
            const Showing showing{numberOf(entity->shownBlockId()), numberOf(ownerOf(item))};
            showings.push_back(showing);
            holders[showing.shown].push_back(showing.in);
            open.push_back(showing.in);
        }
        std::unordered_set<int> searched;
        while (!open.empty()) {
            const int block = open.back();
            open.pop_back();
            if (!searched.insert(block).second)
                continue;
            open.insert(open.end(), holders[block].begin(), holders[block].end());
            XoDbObjectIdArray references;
            if (const auto* record = XoDbObjectAccess::peek<XoDbBlockTableRecord>(blocks[block]))
                record->referenceIds(references);
            for (const XoDbObjectId id : references)
                if (const XoDbObjectId in = XoDbObjectAccess::peek(id)->ownerId(); !replaced.contains(in)) {
                    const int holder = numberOf(in);
                    holders[block].push_back(holder);
                    open.push_back(holder);
                }
        }
        const std::vector<int> circles = circlesIn(holders);
        return std::ranges::any_of(
            showings, [&](const Showing& showing) { return circles[showing.shown] == circles[showing.in]; });
    }

    // ---- add ----

    XoDbObjectId ownerOf(const Item& item) {
        return item.role == Role::Requested && !m_request.owner.isNull()
                   ? m_request.owner
                   : translated(item.container, XoDbReferenceKind::SoftPointer);
    }

    void addToTarget() {
        for (Item& item : m_items) {
            if (!item.replaced.isNull()) {
                replace(item);
                continue;
            }
            XoDbObject* object = item.made.release();
            XoDbObjectAccess::place(m_target, *object, ownerOf(item));
            m_added.push_back(object);
        }
        for (size_t i = 0; i < m_items.size(); ++i)
            if (m_items[i].replaced.isNull() && m_items[i].role != Role::Owned)
                listInContainer(m_items[i]);
    }

    // Adds the new object to the list of its container, which the caller can have open.
    void listInContainer(const Item& item) {
        XoDbObject* object = XoDbObjectAccess::peek(item.target);
        XoDbObject* container = XoDbObjectAccess::peek(object->ownerId());
        const XoDbWriteAccess<XoDbObject> opened(object->ownerId());
        if (opened)
            opened->assertWritable(false);
        auto* table = xoCast<XoDbSymbolTable>(container);
        if (auto* record = table ? xoCast<XoDbSymbolTableRecord>(object) : nullptr) {
            const std::wstring name = record->name();
            XoDbBlockAccess::setNameUnchecked(
                *record,
                name.starts_with(L'*') ? XoDbBlockAccess::freeAnonymousName(*table, name.substr(0, 2)) : item.name);
            XoDbBlockAccess::addRecord(*table, *record);
        } else if (auto* dictionary = xoCast<XoDbDictionary>(container)) {
            XoDbBlockAccess::addEntry(*dictionary, item.name.empty() ? dictionary->freeName(L"*A") : item.name,
                                      item.target);
        } else if (auto* block = xoCast<XoDbBlockTableRecord>(container)) {
            XoDbBlockAccess::entities(*block).push_back(item.target);
        }
    }

    // Gives the target's object the new state. It keeps its id, name and owner. The objects it owned are erased.
    void replace(Item& item) {
        XoDbObject* former = XoDbObjectAccess::peek(item.replaced);
        const XoDbObjectId owner = former->ownerId();
        XoDbIdCollector owned;
        former->dwgOut(&owned);
        for (const XoDbObjectId id : owned.hardOwned)
            if (const XoDbWriteScope<XoDbObject> part(id); part)
                part->erase();
        if (former->isA() != item.source->isA()) {
            XoDbObjectSlot& slot = *XoDbObjectAccess::slotOf(item.replaced);
            auto old = XoDbObjectAccess::exchange(slot, std::move(item.made));
            m_target.rootDatabase()->parts().journal.recordReplaced(slot, item.replaced, std::move(old));
            XoDbObjectAccess::notify(*slot.object, XoDbObjectAccess::Notice::Modified);
            return;
        }
        const XoDbWriteScope<XoDbObject> opened(item.replaced);
        xodbReadImage(*former, item.image, m_isForeign ? XoDbDwgFiler::kDrawingFiler : XoDbDwgFiler::kCopyFiler);
        XoDbObjectAccess::setOwner(*former, owner);
        if (auto* record = item.name.empty() ? nullptr : xoCast<XoDbSymbolTableRecord>(former))
            XoDbBlockAccess::setNameUnchecked(*record, item.name);
    }

    // ---- finish ----

    ErrorStatus finish() {
        auto status = ErrorStatus::Ok;
        if (!m_request.transform.isEqualTo(XoGeMatrix3d::kIdentity))
            for (const Item& item : m_items)
                if (auto* entity =
                        item.role == Role::Requested ? XoDbObjectAccess::peek<XoDbEntity>(item.target) : nullptr) {
                    const XoDbWriteScope<XoDbEntity> replaced(item.replaced);  // new ones are open already
                    if (const auto failed = entity->transformBy(m_request.transform); failed != ErrorStatus::Ok)
                        status = failed;
                }
        for (XoDbObject* object : m_added)
            XoDbObjectAccess::announce(*object);
        for (XoDbObject* object : m_added)
            object->close();
        listHidden();
        xodbEventSink()->deepCloneEnded(m_mapping);
        return status;
    }

    // When a reference edit ends, not all that is hidden stays so. Its manager takes care of the list.
    void listHidden() const {
        if (m_mapping.context() == XoDbIdMapping::kReferenceEdit)
            return;
        XoDbObjectIdArray originals, copies;
        for (const Item& item : m_items)
            if (const auto* const copy = XoDbObjectAccess::peek<XoDbEntity>(item.target); copy && !copy->isVisible()) {
                originals.push_back(item.id);
                copies.push_back(item.target);
            }
        xodbListHiddenCopies(originals, copies);
    }

    const XoDbCloneRequest& m_request;
    XoDbIdMapping& m_mapping;
    XoDbDatabase& m_source;
    XoDbDatabase& m_target;
    const bool m_isForeign;
    std::deque<Item> m_items;  // a deque, so that adding items keeps references valid
    std::unordered_set<XoDbObjectId> m_copied;
    std::set<std::pair<XoDbObjectId, std::wstring>> m_newNames;  // with the container of the original
    std::unordered_map<XoDbObjectId, XoDbObjectId> m_counterparts;
    std::vector<XoDbObject*> m_added;
    uint64_t m_next = 0;  // handle of the next copy
};

}  // namespace

ErrorStatus xodbClone(const XoDbCloneRequest& request, XoDbIdMapping& mapping) {
    if (!request.source || !request.target)
        return ErrorStatus::NoDatabase;
    if (!request.owner.isNull() && request.owner.database() != request.target)
        return ErrorStatus::InvalidInput;
    mapping.setDatabases(request.source, request.target);
    return Cloning(request, mapping).run();
}

ErrorStatus xodbCloneModelSpace(XoDbCloneRequest request, XoDbIdMapping& mapping) {
    const auto* space = XoDbObjectAccess::peek<XoDbBlockTableRecord>(request.source->modelSpaceId());
    request.ids = space ? xodbDrawOrder(*space) : XoDbObjectIdArray();  // the drawing can still be empty
    xodbLeaveOutEditedCopies(*request.source, request.ids);
    return xodbClone(request, mapping);
}

// ---- the calls of a drawing ----

ErrorStatus XoDbDatabase::wblock(XoDbDatabase*& out) {
    auto bytes = std::make_shared<std::string>();
    if (const auto status = xodbWriteDrawing(*this, XoDb::kCurrentVersion, *bytes); status != ErrorStatus::Ok)
        return status;
    auto made = std::make_unique<XoDbDatabase>(XoDbDatabaseOptions{.defaultContents = false, .withoutDocument = true});
    const auto status = xodbReadDrawing(*made, std::move(bytes));
    made->setFilename(getFilename());
    if (status == ErrorStatus::Ok)
        out = made.release();
    return status;
}

ErrorStatus XoDbDatabase::wblock(XoDbDatabase*& out, const XoDbObjectIdArray& ids, const XoGePoint3d& base) {
    auto made = std::make_unique<XoDbDatabase>(XoDbDatabaseOptions{.withoutDocument = true});
    made->setFilename(getFilename());
    made->header().copySilently(header());
    made->header().set(XoDbSetting::InsertionBase, XoGePoint3d::kOrigin);  // `base` takes its place
    XoDbCloneRequest request;
    request.source = this;
    request.target = made.get();
    request.ids = ids;
    request.owner = made->modelSpaceId();
    request.replacesCarried = request.replacesOthers = true;  // a new drawing has only default records
    request.transform = XoGeMatrix3d::translation(XoGePoint3d::kOrigin - base);
    if (XoDbCloneTracker* tracker = xodbCloneTracker()) {
        tracker->addNeeded(request.ids);
        tracker->roots(this, request.carried);
    }
    XoDbIdMapping mapping;
    mapping.setContext(XoDbIdMapping::kWblock);
    const auto status = xodbClone(request, mapping);
    if (status != ErrorStatus::Ok)
        return status;
    for (const XoDbObjectId id : request.carried)
        if (const XoDbObjectId copy = mapping.valueOf(id); !copy.isNull())
            made->parts().carried.push_back(copy);
    made->setModified(false);
    out = made.release();
    return ErrorStatus::Ok;
}

ErrorStatus XoDbDatabase::insert(const XoGeMatrix3d& transform, XoDbDatabase* source, bool preserveSource) {
    if (!source || source == this)
        return source ? ErrorStatus::InvalidInput : ErrorStatus::NoDatabase;
    XoDbCloneRequest request;
    request.source = source;
    request.target = this;
    request.owner = modelSpaceId();
    request.carried = source->parts().carried;
    request.replacesCarried = xodbCloneTracker() && xodbCloneTracker()->replaceExisting();
    request.transform = transform;
    XoDbIdMapping mapping;
    mapping.setContext(preserveSource ? XoDbIdMapping::kInsertCopy : XoDbIdMapping::kInsert);
    const auto status = xodbCloneModelSpace(request, mapping);
    return status == ErrorStatus::DamagedDrawing ? ErrorStatus::InsertRefused : status;
}

ErrorStatus XoDbDatabase::insert(XoDbObjectId& block, const wchar_t* name, XoDbDatabase* source, bool preserveSource) {
    if (!source || source == this)
        return source ? ErrorStatus::InvalidInput : ErrorStatus::NoDatabase;
    auto record = std::make_unique<XoDbBlockTableRecord>();
    if (const auto status = record->setName(name); status != ErrorStatus::Ok)
        return status;
    record->setOrigin(source->header().point(XoDbSetting::InsertionBase));
    record->setInsertionUnits(source->header().integer(XoDbSetting::InsertionUnits));
    XoDbObjectId made;
    {
        const XoDbWriteScope<XoDbSymbolTable> blocks(tableId(XoDbTable::Blocks));
        const auto status = blocks ? blocks->add(record.get(), made) : blocks.status();
        if (status != ErrorStatus::Ok)
            return status;
        record.release()->close();
    }
    XoDbCloneRequest request;
    request.source = source;
    request.target = this;
    request.owner = made;
    XoDbIdMapping mapping;
    mapping.setContext(preserveSource ? XoDbIdMapping::kInsertCopy : XoDbIdMapping::kInsert);
    const auto status = xodbCloneModelSpace(request, mapping);
    if (status != ErrorStatus::Ok) {
        XoDbWriteScope<XoDbBlockTableRecord>(made)->erase();
        return status == ErrorStatus::DamagedDrawing ? ErrorStatus::InsertRefused : status;
    }
    block = made;
    return ErrorStatus::Ok;
}

ErrorStatus XoDbDatabase::deepCloneObjects(const XoDbObjectIdArray& ids, XoDbObjectId owner, XoDbIdMapping& mapping,
                                           bool) {
    XoDbCloneRequest request;
    request.source = request.target = this;
    request.ids = ids;
    request.owner = owner;
    return xodbClone(request, mapping);
}

ErrorStatus XoDbDatabase::wblockCloneObjects(const XoDbObjectIdArray& ids, XoDbObjectId owner, XoDbIdMapping& mapping,
                                             int duplicates, bool) {
    XoDbCloneRequest request;
    request.source = ids.empty() ? nullptr : ids.front().database();
    request.target = this;
    request.ids = ids;
    request.owner = owner;
    request.replacesIds = duplicates == kReplaceExisting;
    if (mapping.context() == XoDbIdMapping::kCopy)
        mapping.setContext(XoDbIdMapping::kBetweenDrawings);
    return ids.empty() ? ErrorStatus::Ok : xodbClone(request, mapping);
}

// ---- purge ----

namespace {

// Removes the needed ids from the set. With `together`, what only others of the ids need stays in it.
ErrorStatus removeNeeded(const XoDbDatabase& drawing, std::unordered_set<XoDbObjectId>& ids, bool together) {
    std::vector<XoDbObjectId> needed;
    for (const XoDbObjectId id : ids)
        if (drawing.header().names(id))
            needed.push_back(id);
    std::unordered_map<XoDbObjectId, XoDbObjectId> listed;  // for the objects inside those of the set, which one it is
    std::unordered_map<XoDbObjectId, std::vector<XoDbObjectId>> neededBy;
    const auto status = xodbWalkOwned(
        drawing, XoDbDwgFiler::kIdFiler, [&](XoDbObjectId id, const XoDbObject& object, const XoDbObjectImage& image) {
            const auto owner = listed.find(object.ownerId());
            const XoDbObjectId user = ids.contains(id) ? id : owner != listed.end() ? owner->second : XoDbObjectId();
            if (together && !user.isNull())
                listed[id] = user;
            for (size_t i = 0; i < image.ids.size(); ++i)
                if (image.ids[i] != id && ids.contains(image.ids[i]) &&
                    (image.kind(i) == XoDbReferenceKind::HardOwner || image.kind(i) == XoDbReferenceKind::HardPointer))
                    (together && !user.isNull() ? neededBy[user] : needed).push_back(image.ids[i]);
            return ErrorStatus::Ok;
        });
    while (!needed.empty()) {
        const XoDbObjectId id = needed.back();
        needed.pop_back();
        if (ids.erase(id) > 0)
            needed.insert(needed.end(), neededBy[id].begin(), neededBy[id].end());
    }
    return status;
}

ErrorStatus purgeList(const XoDbDatabase& drawing, XoDbObjectIdArray& ids, bool together) {
    std::unordered_set<XoDbObjectId> unused(ids.begin(), ids.end());
    // A drawing without references can have "Ref|Name" records that were copied along with an object.
    const bool keepsDependents = !xodbReferenceBlocks(drawing).empty();
    for (const XoDbObjectId id : ids) {
        const auto* record = XoDbObjectAccess::peek<XoDbSymbolTableRecord>(id);
        const auto* block = xoCast<XoDbBlockTableRecord>(record);
        if (id.isErased() || (record && (record->isReserved() || (keepsDependents && record->isDependent()))) ||
            (block && block->isFromExternalReference()))
            unused.erase(id);
    }
    const auto status = removeNeeded(drawing, unused, together);
    if (status == ErrorStatus::Ok)
        std::erase_if(ids, [&](XoDbObjectId id) { return !unused.contains(id); });
    return status;
}

}  // namespace

ErrorStatus xodbRemoveNeeded(const XoDbDatabase& drawing, std::unordered_set<XoDbObjectId>& ids) {
    return removeNeeded(drawing, ids, false);
}

ErrorStatus XoDbDatabase::purge(XoDbObjectIdArray& ids) {
    return purgeList(*this, ids, false);
}

ErrorStatus xodbPurgeTogether(XoDbDatabase& drawing, XoDbObjectIdArray& ids) {
    return purgeList(drawing, ids, true);
}
