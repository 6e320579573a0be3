/*
 * Edits objects of a block or an external reference inside another block. checkOut creates a long
 * transaction, gathers related objects, copies or moves what has to change place, and stores the
 * edit's starting state. checkIn leaves the changes of the originals to CheckIn and then clears
 * up, while abort throws the copies away. All three work on the same XoDbLongTransaction, whose
 * lists of members, definitions and records are filled at check-out and decide later what is
 * erased. Reactors are told of the stages while the transaction is open, so they can read and
 * extend it.
 */
#include "host/ap/LongTransactionManager.h"

#include "host/ap/CheckIn.h"
#include "host/ap/Document.h"
#include "host/db/DatabaseParts.h"
#include "host/db/ObjectAccess.h"
#include "host/db/cloning/CloneEngine.h"
#include "host/db/entities/BlockReference.h"
#include "host/db/filing/DrawingSections.h"
#include "host/db/filing/IdFilers.h"
#include "host/db/objects/Dictionary.h"
#include "host/db/objects/HiddenObjects.h"
#include "host/db/objects/SortentsTable.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/db/xref/AlikeObjects.h"
#include "host/db/xref/BindReferences.h"
#include "host/db/xref/ExternalReferences.h"
#include "host/db/xref/ReferenceFiles.h"

using Volo::ErrorStatus;

XO_HOST_CLASS_BODY(XoApLongTransactionReactor, XoRxObject, nullptr, nullptr)

namespace {

// The copy lies under this key in the extension dictionary of the destination block. Its presence
// also tells saveDrawOrder that an order has been saved already.
constexpr wchar_t kSavedOrderKey[] = L"VOLO_REFEDIT";

// Copied objects get a duplicate in the destination. Listed ones are on a layout already and are
// only entered as members. Moved ones have no block as owner, so the destination block takes them
// over.
enum class Transfer { Copied, Listed, Moved };

// Returns how an object is brought into the destination block; see checkOut.
Transfer transferOf(const XoDbObject& object, const XoDbDatabase& destination) {
    // The owner decides. An entity inside a block definition of this drawing is copied just like
    // one from another drawing, because the definition must stay unchanged during the edit. A null
    // `block` means that the owner is something else, such as an editor.
    const auto* block = XoDbObjectAccess::peek<XoDbBlockTableRecord>(object.ownerId());
    if (object.database() != &destination || (block && !block->isLayout()))
        return Transfer::Copied;
    return block ? Transfer::Listed : Transfer::Moved;
}

// Gives a null id if the block has no references or if the id is not that of a block.
// pathTransform then stops at this block.
XoDbObjectId firstReferenceTo(XoDbObjectId block) {
    XoDbObjectIdArray references;
    if (const auto* record = XoDbObjectAccess::peek<XoDbBlockTableRecord>(block))
        record->referenceIds(references);
    return references.empty() ? XoDbObjectId() : references.front();
}

// Returns the transform from a block's coordinates to those of the destination. It goes through the first reference to
// each enclosing block.
XoGeMatrix3d pathTransform(XoDbObjectId block, XoDbObjectId destination, XoDbObjectId throughReference) {
    // Works outward from the inner block. If A is shown by a reference in B, and B by one in the
    // destination, the first pass gives T(A) and the second T(B) * T(A), so a point goes through
    // the innermost transform first. The set of visited blocks ends the loop if blocks contain
    // each other.
    XoGeMatrix3d transform;
    std::unordered_set<XoDbObjectId> visited;
    while (block != destination && visited.insert(block).second) {
        // The block has just been inserted, so a size of 1 means the first pass. Only there does
        // the caller's reference apply; the enclosing blocks have to make do with their first one.
        const XoDbObjectId id = visited.size() == 1 ? throughReference : firstReferenceTo(block);
        const auto* reference = XoDbObjectAccess::peek<XoDbBlockReference>(id);
        // A block that nothing shows ends the path early. The result is then the transform
        // collected so far, which is the identity if this happens in the first pass.
        if (!reference)
            break;
        transform.preMultBy(reference->blockTransform());
        block = reference->ownerId();
    }
    return transform;
}

// The caller keeps ownership of `transaction` if this fails, and must give it up if it succeeds.
// The dictionary for transactions is created when the first one is added.
ErrorStatus addTransaction(XoDbDatabase& drawing, XoDbLongTransaction* transaction, XoDbObjectId& id) {
    XoDbObjectId home = drawing.dictionaryId(XoDbHostDictionary::LongTransactions);
    if (home.isNull()) {
        const XoDbWriteScope<XoDbDictionary> root(drawing.rootDictionaryId());
        auto made = std::make_unique<XoDbDictionary>();
        const auto refused =
            root ? root->add(xodbDictionaryKey(XoDbHostDictionary::LongTransactions), made.get(), home) : root.status();
        if (refused != ErrorStatus::Ok)
            return refused;
        // From here on the drawing owns the dictionary. Releasing it before `add` has succeeded
        // would leak it on a refusal.
        made.release()->close();
    }
    const XoDbWriteScope<XoDbDictionary> transactions(home);
    return transactions ? transactions->add(transactions->freeName(L"T").c_str(), transaction, id)
                        : transactions.status();
}

// ---- the draw order of the destination, of which a copy is stored during the edit ----

void saveDrawOrder(XoDbObjectId block) {
    // Expects an existing block, which checkOut has tested at its start.
    const auto* record = XoDbObjectAccess::peek<XoDbBlockTableRecord>(block);
    const auto* found = XoDbObjectAccess::peek<XoDbDictionary>(record->extensionDictionaryId());
    XoDbObjectId order;
    // Without a stored draw order there is nothing to copy. A copy that is there already is kept,
    // since it shows an earlier state than the present one would.
    if (!found || found->find(kXoDbSortentsKey, order) != ErrorStatus::Ok || found->has(kSavedOrderKey))
        return;
    std::unique_ptr<XoDbObject> copy(xoCast<XoDbObject>(XoDbObjectAccess::peek(order)->clone()));
    const XoDbWriteScope<XoDbDictionary> dictionary(found->id());
    XoDbObjectId id;
    // The dictionary takes the copy over only if it accepts it. Otherwise the unique_ptr deletes
    // it, and the edit goes on without a saved order.
    if (dictionary && copy && dictionary->add(kSavedOrderKey, copy.get(), id) == ErrorStatus::Ok)
        copy.release()->close();
}

// Does nothing if the block, its extension dictionary or the copy is missing, so checkIn and abort
// can call it whether or not an order was saved.
void eraseSavedDrawOrder(XoDbObjectId block) {
    const auto* record = XoDbObjectAccess::peek<XoDbBlockTableRecord>(block);
    const auto* dictionary = record ? XoDbObjectAccess::peek<XoDbDictionary>(record->extensionDictionaryId()) : nullptr;
    XoDbObjectId copy;
    if (dictionary && dictionary->find(kSavedOrderKey, copy) == ErrorStatus::Ok)
        if (const XoDbWriteScope<XoDbObject> opened(copy); opened)
            opened->erase();
}

// Returns whether an entity can be transformed and back. An unevenly scaled reference would turn circles into ellipses.
bool canTransformAndBack(const XoDbEntity& entity, const XoGeMatrix3d& matrix) {
    // Evenly scaled matrices need no trial. For others, a temporary clone is transformed there and
    // back, so that the entity itself decides what it supports and the original isn't touched.
    if (matrix.isScaledOrtho())
        return true;
    const std::unique_ptr<XoRxObject> copy(entity.clone());
    auto* const probe = xoCast<XoDbEntity>(copy.get());
    return probe && probe->transformBy(matrix) == ErrorStatus::Ok &&
           probe->transformBy(matrix.inverse()) == ErrorStatus::Ok;
}

// Returns whether a copy of the object is being edited already. Of two edits, the later one to end would replace what
// the other has saved.
bool isCheckedOut(XoDbObjectId id) {
    const XoDbObjectSlot* slot = XoDbObjectAccess::slotOf(id);
    return slot && slot->has(XoDbObjectSlot::kCheckedOut);
}

// Erases the given records unless the drawing uses them. Some are only used by others of them.
void eraseUnused(XoDbDatabase& drawing, const XoDbObjectIdArray& records) {
    xodbDetachUnused(drawing, records);  // references that the edited objects show
    // Erasing one record can free another, for instance a layer that only an erased block has
    // used, so the search is repeated. The flag is cleared before each pass and set again only by
    // an object that is really erased. One that refuses to be erased therefore can't keep the loop
    // running.
    for (bool hasErased = true; std::exchange(hasErased, false);) {
        XoDbObjectIdArray unused = records;
        if (xodbPurgeTogether(drawing, unused) != ErrorStatus::Ok)
            return;
        for (const XoDbObjectId id : unused) {
            xoapEraseObject(id);
            hasErased |= id.isErased();
        }
    }
}

}  // namespace

// The list is created on first use, so reactors can also be added while other static objects are
// still being constructed. It is static because the helper classes notify the same reactors
// without having a manager.
XoReactorList<XoApLongTransactionReactor>& XoApLongTransactionManager::reactors() {
    static XoReactorList<XoApLongTransactionReactor> all;
    return all;
}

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

// The steps of one check-out.
class XoApLongTransactionManager::CheckOut {
public:
    // The block must belong to a drawing, because its database is dereferenced here. checkOut
    // returns InvalidInput before it gets this far with any other id.
    CheckOut(XoDbObjectId destinationBlock, XoDbIdMapping& errors)
        : m_destinationBlock(destinationBlock), m_destination(*destinationBlock.database()), m_errors(errors) {}

    // Adds a transaction to the destination drawing. Locks the file if the objects are in an external reference.
    ErrorStatus createTransaction(const XoDbObjectIdArray& ids, XoDbObjectId throughReference) {
        // The checks and the file lock come before the transaction is added to the drawing. A
        // refusal by one of them leaves no transaction there that would have to be erased.
        auto made = std::make_unique<XoDbLongTransaction>();
        made->m_originBlock = originBlockOf(ids);
        if (!XoDbObjectAccess::peek<XoDbBlockTableRecord>(made->m_originBlock))
            return ErrorStatus::DamagedDrawing;  // The first object names an owner that is no block or doesn't exist.
        made->m_destinationBlock = m_destinationBlock;
        // An origin block that differs from the destination needs a reference that places it. If
        // the two are the same, nothing is copied and the transform stays the identity.
        if (throughReference.isNull() && made->m_originBlock != m_destinationBlock)
            throughReference = firstReferenceTo(made->m_originBlock);
        made->m_throughReference = throughReference;
        made->m_transform = pathTransform(made->m_originBlock, m_destinationBlock, throughReference);
        // The later steps compare drawings with this one, so it has to be set before any of them
        // runs.
        m_origin = made->m_originBlock.database();
        auto file = std::make_unique<XoApHeldFile>(m_destination);
        if (m_origin != &m_destination) {
            made->m_type = XoDbLongTransaction::kExternalReference;
            made->m_reference = recordOfOrigin(throughReference);
            const XoDbLoadedReference* const loaded = xodbLoadedReference(made->m_reference);
            if (!loaded)
                return ErrorStatus::NoDatabase;
            // Two edits of the same file would each save their own version of it. The search
            // begins at the root drawing, so that it also covers edits begun elsewhere in the tree
            // of references.
            if (xodbIsBeingEdited(*m_destination.rootDatabase(), loaded->path))
                return ErrorStatus::AlreadyInState;
            // Recorded at the beginning, because the check-in has to find out whether others have
            // changed the file since then.
            made->m_fileChanges = loaded->changesByOthers;
            made->m_fileUnit = m_origin->header().integer(XoDbSetting::InsertionUnits);
            if (const auto refused = file->lock(made->m_reference); refused != ErrorStatus::Ok)
                return refused;
        }
        XoDbObjectId id;
        if (const auto refused = addTransaction(m_destination, made.get(), id); refused != ErrorStatus::Ok)
            return refused;
        // The drawing owns the transaction now, but it is still open. checkOut closes it at its
        // end, or erases and closes it if copying fails.
        m_edit = made.release();
        // The held file is stored under the transaction's id, which exists only after the
        // transaction has been added.
        XoApHeldFile::of(id, std::move(file));
        return ErrorStatus::Ok;
    }

    // May be used only after createTransaction has returned Ok; before that, there is no
    // transaction to refer to.
    XoDbLongTransaction& transaction() const { return *m_edit; }

    // Appends the objects that the given ones refer to, such as those to which they are anchored. Copies could not
    // refer to originals.
    void addReferenced(XoDbObjectIdArray& ids) const {
        // `known` keeps out duplicates and also ends the search when objects refer to each other.
        // `waiting` holds those whose own references haven't been read yet. If a hatch is anchored
        // to a polyline of the same block, the polyline is appended and then searched in turn.
        std::unordered_set<XoDbObjectId> known(ids.begin(), ids.end());
        std::vector<XoDbObjectId> waiting(ids.begin(), ids.end());
        while (!waiting.empty()) {
            const XoDbObject* object = XoDbObjectAccess::peek(waiting.back());
            waiting.pop_back();
            XoDbIdCollector found;
            // The object writes itself to a filer that keeps only the ids, sorted by kind of
            // reference. This finds the references of any class without knowing its members.
            if (object && object->database() == m_origin)
                object->dwgOut(&found);
            // Owned objects such as vertices are searched too, but not appended to `ids`: they are
            // copied together with their owner.
            for (const XoDbObjectId id : found.hardOwned)
                if (known.insert(id).second)
                    waiting.push_back(id);
            for (const XoDbObjectIdArray* pointers : {&found.hardPointers, &found.softPointers})
                for (const XoDbObjectId id : *pointers) {
                    const auto* entity = id.isErased() ? nullptr : XoDbObjectAccess::peek<XoDbEntity>(id);
                    // Only entities directly in the origin block qualify. Layers, styles and the
                    // like are left to the clone engine, and an entity in another edit stays out,
                    // so that its original isn't changed by two edits.
                    if (!entity || entity->ownerId() != m_edit->m_originBlock || isCheckedOut(id) ||
                        !known.insert(id).second)
                        continue;
                    ids.append(id);
                    waiting.push_back(id);
                }
        }
    }

    // Appends what follows the objects, and what that refers to, until nothing is missing. Leaves out what is in
    // another edit.
    void addFollowers(XoDbObjectIdArray& ids) const {
        // Repeats until a pass adds nothing. With 3 ids, reactors may append 2, of which 1 is in
        // another edit: 4 remain, and a second pass looks for followers of the new one. Reactors
        // must append only ids that are not listed yet, since the list would otherwise grow in
        // each pass and the loop would not end.
        for (size_t known = 0; known != ids.size();) {
            known = ids.size();
            reactors().notify([&](XoApLongTransactionReactor& reactor) { reactor.addFollowers(*m_edit, ids); });
            // Only what the reactors have just appended is filtered. Objects the caller chose stay
            // in the list, so that addObjects can report them as errors.
            ids.erase(std::remove_if(ids.begin() + static_cast<ptrdiff_t>(known), ids.end(), &isCheckedOut), ids.end());
            addReferenced(ids);
        }
    }

    // Adds the objects that are not copied to the transaction, and determines which ones copyObjects has to copy.
    void addObjects(const XoDbObjectIdArray& ids) {
        std::unordered_set<XoDbObjectId> seen;
        for (const XoDbObjectId id : ids) {
            if (!seen.insert(id).second)
                continue;
            const auto* entity = XoDbObjectAccess::peek<XoDbEntity>(id);
            // One edit has a single origin drawing. Objects of a third drawing can't be written
            // back with it and are reported as errors. Null ids, duplicates and erased entities
            // are skipped without an error.
            const bool isFromElsewhere =
                entity && entity->database() != &m_destination && entity->database() != m_origin;
            if (!entity || isFromElsewhere || isCheckedOut(id)) {
                if (!id.isNull())
                    xoapAddError(id, m_errors);
            } else if (!entity->isErased()) {
                addEntity(*entity);
            }
        }
    }

    // Fails if no object could be copied.
    ErrorStatus copyObjects() {
        const auto* const origin = XoDbObjectAccess::peek<XoDbBlockTableRecord>(m_edit->m_originBlock);
        std::unordered_map<XoDbObjectId, size_t> places;  // in the draw order
        for (const XoDbObjectId id : origin ? xodbDrawOrder(*origin) : XoDbObjectIdArray())
            places.emplace(id, places.size());
        // Sorts the originals as they are drawn, so that the copies are created in that order and
        // overlap in the same way. An object without a place gets 0 from the map and moves to the
        // front; the stable sort keeps ties in the order of the list.
        std::ranges::stable_sort(m_toCopy, {}, [&](XoDbObjectId id) { return places[id]; });

        // From another drawing, the blocks that the copies use are copied too, and get unused names. So do definitions
        // that differ from those of the destination, or that need such blocks.
        XoDbCloneRequest request;
        request.source = m_origin;
        request.target = &m_destination;
        request.owner = m_destinationBlock;
        request.transform = m_edit->placement();
        request.ids = m_toCopy;
        request.rename = [this](const XoDbObject& object, const std::wstring& name) {
            const auto* block = xoCast<XoDbBlockTableRecord>(&object);
            return block && !block->isLayout() ? xodbFreeRecordName(m_destination, XoDbTable::Blocks, name) : name;
        };
        request.renameTaken = [this](const XoDbObject& definition, const XoDbObject& present,
                                     const std::wstring& name) {
            // A definition that uses blocks is compared alone, because the copies of its blocks
            // get new names and would make it look different each time.
            const XoDbCompared compared = needsBlocks(definition) ? XoDbCompared::Alone : XoDbCompared::Together;
            if (!xodbKeepsBoth(definition, present, compared))
                return std::wstring();
            return name;  // gets a number
        };
        XoDbIdMapping mapping;
        mapping.setContext(XoDbIdMapping::kReferenceEdit);
        // An edit may consist only of listed or moved objects. Having nothing to copy is therefore
        // a success.
        const auto status = m_toCopy.empty() ? ErrorStatus::Ok : xodbClone(request, mapping);
        xodbAdoptReferences(mapping);
        // If some objects were copied before the failure, the edit continues with those. Only an
        // empty mapping makes the check-out fail.
        if (status != ErrorStatus::Ok && mapping.length() == 0)
            return status;
        XoDbObjectIdArray originals, copies;
        for (const XoDbIdPair& pair : mapping)
            if (pair.isCloned) {
                addCopy(pair);
                originals.append(pair.key);
                copies.append(pair.value);
            }
        xodbListHiddenCopies(originals, copies);
        return ErrorStatus::Ok;
    }

private:
    // The block that contains the first object to be copied, or the destination if none has to be.
    XoDbObjectId originBlockOf(const XoDbObjectIdArray& ids) const {
        // The first object that must be copied decides for the whole edit, even if objects on a
        // layout precede it in the list.
        for (const XoDbObjectId id : ids)
            if (const XoDbObject* object = XoDbObjectAccess::peek(id);
                object && transferOf(*object, m_destination) == Transfer::Copied)
                return object->ownerId();
        return m_destinationBlock;
    }

    // Returns the block record that shows the external reference, if possible the one that the user edits.
    XoDbObjectId recordOfOrigin(XoDbObjectId throughReference) const {
        // Several block records can show the same file. The one behind the user's reference is
        // taken if it has loaded the origin drawing; otherwise, as when the reference shows a
        // block nested in that drawing, the drawing's own record is used.
        const auto* reference = XoDbObjectAccess::peek<XoDbBlockReference>(throughReference);
        const XoDbObjectId block = reference ? reference->blockTableRecord() : XoDbObjectId();
        const XoDbLoadedReference* loaded = xodbLoadedReference(block);
        return loaded && loaded->drawing.get() == m_origin ? block : m_origin->xrefBlockId();
    }

    // Objects to be copied are only collected here, since copyObjects sorts and clones them
    // together. The others become members at once, after a moved one has been taken over by the
    // destination block.
    void addEntity(const XoDbEntity& entity) {
        const XoDbObjectId id = entity.id();
        const Transfer transfer = transferOf(entity, m_destination);
        if (transfer == Transfer::Copied) {
            if (canTransformAndBack(entity, m_edit->placement()))
                m_toCopy.push_back(id);
            else
                xoapAddError(id, m_errors);
            return;
        }
        if (transfer == Transfer::Moved) {
            const XoDbWriteScope<XoDbBlockTableRecord> block(m_destinationBlock);
            if (!block || block->takeOver(id) != ErrorStatus::Ok)
                return xoapAddError(id, m_errors);
        }
        // Equal ids mark a member that was not copied. abort relies on this to leave such objects
        // alone.
        m_edit->m_members.push_back({.id = id, .origin = id});
    }

    // Sorts a copy into the lists of the transaction. Entities in any block become members, also
    // those within block definitions that came along. Objects that are neither entities nor blocks
    // become definitions. A named record is listed together with its original as well, so a copied
    // layer is in two lists.
    void addCopy(const XoDbIdPair& pair) {
        const auto* entity = XoDbObjectAccess::peek<XoDbEntity>(pair.value);
        if (entity && XoDbObjectAccess::peek<XoDbBlockTableRecord>(entity->ownerId()))
            m_edit->m_members.push_back({.id = pair.value, .origin = pair.key, .isSecondary = !pair.isPrimary});
        else if (!entity && !XoDbObjectAccess::peek<XoDbBlockTableRecord>(pair.value))
            m_edit->m_definitions.push_back(pair.value);  // vertices and attributes belong to their owner
        if (xoapIsNamedRecord(pair.value))
            m_edit->m_records.push_back({pair.value, pair.key});
    }

    // Looks through all ids that the definition would write when copied, so it also finds a block
    // that only a minor setting uses, such as the arrowhead of a dimension style.
    static bool needsBlocks(const XoDbObject& definition) {
        return std::ranges::any_of(xodbImageOf(definition, XoDbDwgFiler::kCopyFiler)->ids, [](XoDbObjectId id) {
            return XoDbObjectAccess::peek<XoDbBlockTableRecord>(id) != nullptr;
        });
    }

    XoDbObjectId m_destinationBlock;
    XoDbDatabase& m_destination;
    XoDbIdMapping& m_errors;
    // The drawing of the origin block. It equals the destination if a block definition of the same
    // drawing is edited.
    XoDbDatabase* m_origin = nullptr;
    // Owned by the destination drawing once createTransaction has succeeded, and not by this
    // object.
    XoDbLongTransaction* m_edit = nullptr;
    XoDbObjectIdArray m_toCopy;
};

ErrorStatus XoApLongTransactionManager::checkOut(XoDbObjectId& transaction, XoDbObjectIdArray& ids,
                                                 XoDbObjectId destinationBlock, XoDbIdMapping& errors,
                                                 XoDbObjectId throughReference) {
    XoDbDatabase* const destination = destinationBlock.database();
    if (!destination || !XoDbObjectAccess::peek<XoDbBlockTableRecord>(destinationBlock))
        return ErrorStatus::InvalidInput;
    // If only some objects are in another edit, the check-out goes on and addObjects reports
    // those. An empty list is let through and begins an edit without members.
    if (!ids.isEmpty() && std::ranges::all_of(ids, &isCheckedOut))
        return ErrorStatus::AlreadyInState;
    CheckOut checkOut(destinationBlock, errors);
    if (const auto refused = checkOut.createTransaction(ids, throughReference); refused != ErrorStatus::Ok)
        return refused;
    XoDbLongTransaction& edit = checkOut.transaction();
    // If the two blocks are the same, nothing is copied, and references between the objects stay
    // valid without further ones being added.
    if (edit.m_originBlock != destinationBlock) {
        checkOut.addReferenced(ids);
        checkOut.addFollowers(ids);
    }
    // Reactors may still extend the list, so they are called before addObjects, which tests their
    // additions like all other ids.
    reactors().notify([&](XoApLongTransactionReactor& reactor) { reactor.beginCheckOut(edit, ids); });
    checkOut.addObjects(ids);
    if (const auto failed = checkOut.copyObjects(); failed != ErrorStatus::Ok) {
        // Reactors hear of the failure while the transaction is still open and readable. It is
        // erased only after that.
        reactors().notify([&](XoApLongTransactionReactor& reactor) { reactor.abortLongTransaction(edit); });
        edit.erase();
        edit.close();
        return failed;
    }
    // Taken after copying, so the copies have lower handles than this. Objects that are created
    // later in the edit can be told from them by their handles.
    edit.m_firstNewHandle = static_cast<int64_t>(destination->objects().nextHandle().value());
    edit.markOriginals(true);
    saveDrawOrder(destinationBlock);
    transaction = edit.id();
    reactors().notify([&](XoApLongTransactionReactor& reactor) { reactor.endCheckOut(edit); });
    edit.m_states = edit.states();  // What the reactors have converted is no change by the user.
    return edit.close();
}

// The blocks and definitions that were copied because the edited objects use them.
XoDbObjectIdArray XoApLongTransactionManager::recordsThatCameAlong(const XoDbLongTransaction& edit) {
    XoDbObjectIdArray records;
    for (const auto& [copy, original] : edit.m_records)
        records.append(copy);
    // addCopy may have put the same copy into both lists, so those already taken from the records
    // are skipped.
    for (const XoDbObjectId id : edit.m_definitions)
        if (xoapIsNamedRecord(id) && !records.contains(id))
            records.append(id);
    return records;
}

ErrorStatus XoApLongTransactionManager::checkIn(XoDbObjectId transaction, XoDbIdMapping& errors, bool keepObjects,
                                                bool evenIfChanged) {
    const XoDbWriteScope<XoDbLongTransaction> edit(transaction);
    if (!edit)
        return edit.status();
    // The origin has no database if its external reference has been unloaded since the check-out.
    if (!edit->originBlock().database())
        return ErrorStatus::NoDatabase;
    for (const XoDbObjectId block : {edit->originBlock(), edit->destinationBlock()})
        if (!XoDbObjectAccess::peek<XoDbBlockTableRecord>(block))
            return ErrorStatus::DamagedDrawing;
    CheckIn checkIn(*edit, errors);
    if (const auto refused = checkIn.lockFile(evenIfChanged); refused != ErrorStatus::Ok)
        return refused;
    checkIn.begin();
    if (const auto failed = checkIn.changeOriginals(); failed != ErrorStatus::Ok) {
        // The transaction, the copies and the saved draw order all stay, so the user can go on
        // editing and try again.
        reactors().notify([&](XoApLongTransactionReactor& reactor) { reactor.checkInFailed(*edit); });
        return failed;
    }
    if (!keepObjects)
        checkIn.eraseCopies();
    // The reactors come before the cleanup, since they may still need the transaction and the
    // saved draw order.
    reactors().notify([&](XoApLongTransactionReactor& reactor) { reactor.endCheckIn(*edit); });
    eraseSavedDrawOrder(edit->m_destinationBlock);
    edit->erase();
    // With `keepObjects`, the copies stay and still use these records. Otherwise they are erased
    // by now, so records that only they used count as unused. The transaction is erased but still
    // open, so its lists can be read.
    if (!keepObjects)
        eraseUnused(*edit->database(), recordsThatCameAlong(*edit));
    return ErrorStatus::Ok;
}

ErrorStatus XoApLongTransactionManager::abort(XoDbObjectId transaction) {
    const XoDbWriteScope<XoDbLongTransaction> edit(transaction);
    if (!edit)
        return edit.status();
    for (const XoDbLongTransaction::Member& member : edit->workSet())
        if (member.origin != member.id)  // objects that were not copied belong to their editor
            xoapEraseObject(member.id);
    reactors().notify([&](XoApLongTransactionReactor& reactor) { reactor.abortLongTransaction(*edit); });
    eraseSavedDrawOrder(edit->m_destinationBlock);
    // The result of this is returned, but the records are cleaned up in either case. That has to
    // follow the erasing of the copies, which would otherwise still use them.
    const auto status = edit->erase();
    eraseUnused(*edit->database(), recordsThatCameAlong(*edit));
    return status;
}
