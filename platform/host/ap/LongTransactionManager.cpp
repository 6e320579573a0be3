#include "host/ap/LongTransactionManager.h"

#include "host/ap/Document.h"
#include "host/db/DatabaseParts.h"
#include "host/db/ObjectAccess.h"
#include "host/db/cloning/CloneEngine.h"
#include "host/db/entities/BlockReference.h"
#include "host/db/objects/Dictionary.h"
#include "host/db/objects/SortentsTable.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/ed/XrefFileLock.h"

using Volo::ErrorStatus;

XO_HOST_CLASS_BODY(XoApLongTransactionReactor, XoRxObject, nullptr, nullptr)

namespace {

constexpr wchar_t kSavedOrderKey[] = L"VOLO_REFEDIT";

XoReactorList<XoApLongTransactionReactor>& reactors() {
    static XoReactorList<XoApLongTransactionReactor> all;
    return all;
}

// Locks the file of an external reference that is being edited. The file is released when the transaction is erased,
// which undo can also cause, or the drawing is closed. If redo restores the transaction, the next check-in locks the
// file again.
class HeldFile : public XoDbDatabaseReactor {
public:
    explicit HeldFile(XoDbDatabase& drawing) { drawing.addReactor(this); }

    ErrorStatus lock(XoDbObjectId referenceBlock) {
        int result = 0;
        const auto refused = m_lock.isLocked() ? ErrorStatus::Ok : m_lock.lockFile(referenceBlock, result);
        if (refused != ErrorStatus::Ok)
            return refused;
        m_lock.checkConsistency(referenceBlock, result);
        if (result == XoEdXrefFileLock::kConsistent)
            return ErrorStatus::Ok;
        letGo(false);
        return ErrorStatus::FileChanged;  // changes by others would be lost
    }
    ErrorStatus letGo(bool save) {
        int result = 0;
        return m_lock.releaseFile(save, result);
    }

    void objectErased(XoDbDatabase*, const XoDbObject* object, bool isErased) override {
        if (isErased && object->id() == m_transaction)
            letGo(false);
    }
    void objectUnAppended(XoDbDatabase* drawing, const XoDbObject* object) override {
        objectErased(drawing, object, true);
    }
    void goodbye(XoDbDatabase*) override { letGo(false); }

    // Objects that a check-in added to the reference stay there if the check-in is undone. They are then the originals
    // of the copies from which they were made.
    void keepAdded(XoDbObjectId copy, XoDbObjectId object) { m_added[copy] = object; }
    XoDbObjectId addedFor(XoDbObjectId copy) const {
        const auto at = m_added.find(copy);
        return at == m_added.end() ? XoDbObjectId() : at->second;
    }

private:
    friend HeldFile& keepHeld(XoDbObjectId, std::unique_ptr<HeldFile>);
    XoDbObjectId m_transaction;
    XoEdXrefFileLock m_lock;
    std::unordered_map<XoDbObjectId, XoDbObjectId> m_added;
};

// Returns the HeldFile of a transaction, which is `made` unless it already had one.
HeldFile& keepHeld(XoDbObjectId transaction, std::unique_ptr<HeldFile> made) {
    static std::map<XoDbObjectId, std::unique_ptr<HeldFile>> held;
    std::erase_if(held, [](const auto& entry) { return !entry.first.isValid(); });
    made->m_transaction = transaction;
    return *held.try_emplace(transaction, std::move(made)).first->second;
}

enum class Road { Copied, Listed, Moved };

// Returns how an object is brought into the destination block; see checkOut.
Road roadOf(const XoDbObject& object, const XoDbDatabase& destination) {
    const auto* block = XoDbObjectAccess::peek<XoDbBlockTableRecord>(object.ownerId());
    if (object.database() != &destination || (block && !block->isLayout()))
        return Road::Copied;
    return block ? Road::Listed : Road::Moved;
}

// Returns the transform from a block's coordinates to those of the destination. It goes through the first reference to
// each enclosing block.
XoGeMatrix3d pathTransform(XoDbObjectId block, XoDbObjectId destination, XoDbObjectId throughReference) {
    XoGeMatrix3d transform;
    std::unordered_set<XoDbObjectId> visited;
    while (block != destination && visited.insert(block).second) {
        XoDbObjectIdArray references;
        if (const auto* record = XoDbObjectAccess::peek<XoDbBlockTableRecord>(block))
            record->referenceIds(references);
        const XoDbObjectId id = visited.size() == 1 && !throughReference.isNull() ? throughReference
                                : references.empty()                              ? XoDbObjectId()
                                                                                  : references.front();
        const auto* reference = XoDbObjectAccess::peek<XoDbBlockReference>(id);
        if (!reference)
            break;
        transform.preMultBy(reference->blockTransform());
        block = reference->ownerId();
    }
    return transform;
}

ErrorStatus placeTransaction(XoDbDatabase& drawing, XoDbLongTransaction* transaction, XoDbObjectId& id) {
    XoDbObjectId home = drawing.dictionaryId(XoDbHostDictionary::LongTransactions);
    if (home.isNull()) {
        const XoDbWriteScope<XoDbDictionary> root(drawing.rootDictionaryId());
        auto made = std::make_unique<XoDbDictionary>();
        const auto refused =
            root ? root->add(xodbDictionaryKey(XoDbHostDictionary::LongTransactions), made.get(), home) : root.status();
        if (refused != ErrorStatus::Ok)
            return refused;
        made.release()->close();
    }
    const XoDbWriteScope<XoDbDictionary> transactions(home);
    return transactions ? transactions->add(transactions->freeName(L"T").c_str(), transaction, id)
                        : transactions.status();
}

// ---- the draw order of the destination, of which a copy is stored during the edit ----

void keepDrawOrder(XoDbObjectId block) {
    const auto* record = XoDbObjectAccess::peek<XoDbBlockTableRecord>(block);
    const auto* found = XoDbObjectAccess::peek<XoDbDictionary>(record->extensionDictionaryId());
    XoDbObjectId order;
    if (!found || found->find(kXoDbSortentsKey, order) != ErrorStatus::Ok || found->has(kSavedOrderKey))
        return;
    std::unique_ptr<XoDbObject> copy(xoCast<XoDbObject>(XoDbObjectAccess::peek(order)->clone()));
    const XoDbWriteScope<XoDbDictionary> dictionary(found->id());
    XoDbObjectId id;
    if (dictionary && copy && dictionary->add(kSavedOrderKey, copy.get(), id) == ErrorStatus::Ok)
        copy.release()->close();
}

void dropKeptDrawOrder(XoDbObjectId block) {
    const auto* record = XoDbObjectAccess::peek<XoDbBlockTableRecord>(block);
    const auto* dictionary = record ? XoDbObjectAccess::peek<XoDbDictionary>(record->extensionDictionaryId()) : nullptr;
    XoDbObjectId copy;
    if (dictionary && dictionary->find(kSavedOrderKey, copy) == ErrorStatus::Ok)
        if (const XoDbWriteScope<XoDbObject> opened(copy); opened)
            opened->erase();
}

// Returns whether an entity can be transformed and back again. An unevenly scaled reference would turn circles into
// ellipses.
bool canTakeTransform(const XoDbEntity& entity, const XoGeMatrix3d& matrix) {
    if (matrix.isScaledOrtho())
        return true;
    const std::unique_ptr<XoRxObject> copy(entity.clone());
    auto* const probe = xoCast<XoDbEntity>(copy.get());
    return probe && probe->transformBy(matrix) == ErrorStatus::Ok &&
           probe->transformBy(matrix.inverse()) == ErrorStatus::Ok;
}

void eraseObject(XoDbObjectId id, bool isErased = true) {
    if (const XoDbOpened<XoDbObject> object(id, XoDb::OpenMode::ForWrite, true, true); object)
        object->erase(isErased);
}

}  // namespace

XoApLongTransactionManager* xoapLongTransactionManagerPtr() {
    static XoApLongTransactionManager manager;
    return &manager;
}

void XoApLongTransactionManager::addReactor(XoApLongTransactionReactor* reactor) {
    reactors().add(reactor);
}
void XoApLongTransactionManager::removeReactor(XoApLongTransactionReactor* reactor) {
    reactors().remove(reactor);
}

XoDbObjectId XoApLongTransactionManager::current(const XoDbDatabase* database) const {
    return database ? xodbCurrentLongTransaction(*database) : XoDbObjectId();
}
XoDbObjectId XoApLongTransactionManager::current(const XoApDocument* document) const {
    return document ? current(document->database()) : XoDbObjectId();
}

ErrorStatus XoApLongTransactionManager::checkOut(XoDbObjectId& transaction, XoDbObjectIdArray& ids,
                                                 XoDbObjectId destinationBlock, XoDbIdMapping& errors,
                                                 XoDbObjectId throughReference) {
    XoDbDatabase* destination = destinationBlock.database();
    if (!destination || !XoDbObjectAccess::peek<XoDbBlockTableRecord>(destinationBlock))
        return ErrorStatus::InvalidInput;
    const XoDbObject* firstCopied = nullptr;
    for (const XoDbObjectId id : ids)
        if (const XoDbObject* object = firstCopied ? nullptr : XoDbObjectAccess::peek(id);
            object && roadOf(*object, *destination) == Road::Copied)
            firstCopied = object;

    auto made = std::make_unique<XoDbLongTransaction>();
    made->m_originBlock = firstCopied ? firstCopied->ownerId() : destinationBlock;
    made->m_destinationBlock = destinationBlock;
    made->m_throughReference = throughReference;
    made->m_transform = pathTransform(made->m_originBlock, destinationBlock, throughReference);
    XoDbDatabase* origin = made->m_originBlock.database();
    auto file = std::make_unique<HeldFile>(*destination);
    if (origin != destination) {
        made->m_type = XoDbLongTransaction::kExternalReference;
        if (const auto refused = file->lock(origin->xrefBlockId()); refused != ErrorStatus::Ok)
            return refused;
    }
    XoDbObjectId id;
    if (const auto refused = placeTransaction(*destination, made.get(), id); refused != ErrorStatus::Ok)
        return refused;
    XoDbLongTransaction& edit = *made.release();
    keepHeld(id, std::move(file));
    reactors().notify([&](XoApLongTransactionReactor& reactor) { reactor.beginCheckOut(edit, ids); });

    // Blocks that the copies use are copied from another drawing too, with unused names. Within a drawing they are
    // shared.
    XoDbCloneRequest request;
    request.source = origin;
    request.target = destination;
    request.owner = destinationBlock;
    request.transform = edit.m_transform;
    request.rename = [&](const XoDbObject& object, const std::wstring& name) {
        const auto* block = xoCast<XoDbBlockTableRecord>(&object);
        return block && !block->isLayout() ? xodbFreeRecordName(*destination, XoDbTable::Blocks, name) : name;
    };
    std::unordered_set<XoDbObjectId> seen;
    for (const XoDbObjectId object : ids) {
        const auto* entity = seen.insert(object).second ? XoDbObjectAccess::peek<XoDbEntity>(object) : nullptr;
        const bool isFromElsewhere = entity && entity->database() != destination && entity->database() != origin;
        if (!entity || entity->isErased() || isFromElsewhere) {
            if (!object.isNull() && (!entity || isFromElsewhere))
                errors.assign({object, {}, false, true, false});
            continue;
        }
        switch (roadOf(*entity, *destination)) {
            case Road::Copied:
                if (canTakeTransform(*entity, edit.m_transform))
                    request.ids.push_back(object);
                else
                    errors.assign({object, {}, false, true, false});
                break;
            case Road::Moved: {
                const XoDbWriteScope<XoDbBlockTableRecord> block(destinationBlock);
                if (!block || block->takeOver(object) != ErrorStatus::Ok) {
                    errors.assign({object, {}, false, true, false});
                    break;
                }
                [[fallthrough]];
            }
            case Road::Listed:
                edit.m_members.push_back({object, object, false, false});
        }
    }
    XoDbIdMapping mapping;
    mapping.setContext(XoDbIdMapping::kReferenceEdit);
    const auto failed = request.ids.empty() ? ErrorStatus::Ok : xodbClone(request, mapping);
    if (failed != ErrorStatus::Ok && mapping.length() == 0) {
        reactors().notify([&](XoApLongTransactionReactor& reactor) { reactor.abortLongTransaction(edit); });
        edit.erase();
        edit.close();
        return failed;
    }
    for (const XoDbIdPair& pair : mapping) {
        const auto* entity = pair.isCloned ? XoDbObjectAccess::peek<XoDbEntity>(pair.value) : nullptr;
        const bool isInBlock = entity && XoDbObjectAccess::peek<XoDbBlockTableRecord>(entity->ownerId());
        if (isInBlock)  // vertices and attributes belong to their owner
            edit.m_members.push_back({pair.value, pair.key, false, !pair.isPrimary});
        else if (pair.isCloned && XoDbObjectAccess::peek<XoDbBlockTableRecord>(pair.value))
            edit.m_blocks.push_back({pair.value, pair.key});
        else if (pair.isCloned && !entity)
            edit.m_definitions.push_back(pair.value);
    }
    edit.m_firstNewHandle = static_cast<int64_t>(destination->objects().nextHandle().value());
    edit.markOriginals(true);
    keepDrawOrder(destinationBlock);
    transaction = id;
    reactors().notify([&](XoApLongTransactionReactor& reactor) { reactor.endCheckOut(edit); });
    return edit.close();
}

namespace {

// What a check-in copies back: edited copies into their originals, and new objects into the origin block.
struct WayBack {
    XoDbCloneRequest primary, secondary;  // `secondary` has the contents of copied blocks, which are not transformed
    XoDbObjectIdArray copies;             // to be erased afterwards
};

void sortMembers(XoDbWorkSetIterator& members, const HeldFile& file, bool takesNew, WayBack& back) {
    for (; !members.done(); members.step()) {
        const XoDbObjectId id = members.id();
        const XoDbObjectId original = members.originId().isNull() ? file.addedFor(id) : members.originId();
        const bool hasOriginal = !original.isNull() && original != id;
        if (hasOriginal)
            back.copies.push_back(id);
        if (hasOriginal && members.isRemoved()) {
            eraseObject(original);
        } else if (hasOriginal) {
            XoDbCloneRequest& way = members.isSecondary() ? back.secondary : back.primary;
            if (original.isErased())
                eraseObject(original, false);
            way.ids.push_back(id);
            way.inPlace[id] = original;
        } else if (original.isNull() && !members.isRemoved() && takesNew) {
            back.primary.ids.push_back(id);
            back.copies.push_back(id);
        }
    }
}

ErrorStatus copyBack(const WayBack& back, XoDbIdMapping& mapping, XoDbIdMapping& errors) {
    auto answer = ErrorStatus::Ok;
    for (const XoDbCloneRequest* way : {&back.secondary, &back.primary})
        if (const auto failed = way->ids.empty() ? ErrorStatus::Ok : xodbClone(*way, mapping);
            failed != ErrorStatus::Ok) {
            answer = failed;
            for (const XoDbObjectId id : way->ids)
                if (!mapping.contains(id))
                    errors.assign({id, {}, false, true, false});
        }
    return answer;
}

}  // namespace

ErrorStatus XoApLongTransactionManager::checkIn(XoDbObjectId transaction, XoDbIdMapping& errors, bool keepObjects) {
    const XoDbWriteScope<XoDbLongTransaction> edit(transaction);
    if (!edit)
        return edit.status();
    XoDbDatabase* origin = edit->m_originBlock.database();
    XoDbDatabase* destination = edit->m_destinationBlock.database();
    if (!origin)
        return ErrorStatus::NoDatabase;
    const bool isExternal = edit->type() == XoDbLongTransaction::kExternalReference;
    HeldFile& file = keepHeld(transaction, std::make_unique<HeldFile>(*destination));
    if (const auto refused = isExternal ? file.lock(origin->xrefBlockId()) : ErrorStatus::Ok;
        refused != ErrorStatus::Ok)
        return refused;
    reactors().notify([&](XoApLongTransactionReactor& reactor) { reactor.beginCheckIn(*edit); });
    const bool wasForwarding = origin->restoreOriginalXrefSymbols() == ErrorStatus::Ok;
    const std::unique_ptr<XoDbWorkSetIterator> members(edit->workSet(true, true));

    XoDbIdMapping mapping;
    mapping.setContext(XoDbIdMapping::kReferenceEdit);
    for (const auto& [copy, original] : edit->m_blocks)
        mapping.assign({copy, original, false, false, true});
    WayBack back;
    back.primary.source = destination;
    back.primary.target = origin;
    back.primary.rename = [](const XoDbObject&, const std::wstring& name) {
        const size_t bar = name.find(L'|');  // the host drawing names symbols of a reference "Reference|Name"
        return bar == std::wstring::npos ? name : name.substr(bar + 1);
    };
    back.secondary = back.primary;
    back.primary.owner = edit->m_originBlock;
    back.primary.transform = edit->m_transform.inverse();
    sortMembers(*members, file, edit->m_originBlock != edit->m_destinationBlock, back);
    auto answer = copyBack(back, mapping, errors);
    if (wasForwarding)
        origin->restoreForwardingXrefSymbols();
    if (answer != ErrorStatus::Ok) {
        reactors().notify([&](XoApLongTransactionReactor& reactor) { reactor.checkInFailed(*edit); });
        return answer;
    }
    for (const XoDbObjectId id : back.primary.ids)
        if (isExternal && !back.primary.inPlace.contains(id))
            file.keepAdded(id, mapping.valueOf(id));
    if (!keepObjects) {
        for (const XoDbObjectId id : back.copies)
            eraseObject(id);
        for (const auto& [copy, original] : edit->m_blocks)
            eraseObject(copy);
    }
    reactors().notify([&](XoApLongTransactionReactor& reactor) { reactor.endCheckIn(*edit); });
    if (isExternal)
        answer = file.letGo(true);
    dropKeptDrawOrder(edit->m_destinationBlock);
    edit->erase();
    return answer;
}

ErrorStatus XoApLongTransactionManager::abort(XoDbObjectId transaction) {
    const XoDbWriteScope<XoDbLongTransaction> edit(transaction);
    if (!edit)
        return edit.status();
    const std::unique_ptr<XoDbWorkSetIterator> members(edit->workSet(false, true));
    for (; !members->done(); members->step())
        if (members->originId() != members->id())  // objects that were not copied belong to their editor
            eraseObject(members->id());
    for (const auto& [copy, original] : edit->m_blocks)
        eraseObject(copy);
    reactors().notify([&](XoApLongTransactionReactor& reactor) { reactor.abortLongTransaction(*edit); });
    dropKeptDrawOrder(edit->m_destinationBlock);
    return edit->erase();
}
