/*
 * Completes copies that were made one by one, in two passes over the paired lists. The first pass
 * copies extension dictionary data and gathers the resulting pairs in one mapping. The second
 * walks the copies and what they own, and redirects pointers through that mapping. It has to come
 * second, because a pointer can also lead to data that the first pass copied.
 */
#include "host/db/cloning/RelinkCopies.h"

#include "host/db/Database.h"
#include "host/db/EventSink.h"
#include "host/db/ObjectAccess.h"
#include "host/db/Opened.h"
#include "host/db/cloning/IdMapping.h"
#include "host/db/cloning/LongTransaction.h"
#include "host/db/entities/BlockReference.h"
#include "host/db/filing/IdFilers.h"
#include "host/db/objects/Dictionary.h"

using Volo::ErrorStatus;

ErrorStatus xodbCopyExtensionDictionary(XoDbObjectId original, XoDbObjectId copy, XoDbIdMapping& mapping) {
    const auto* const source = XoDbObjectAccess::peek(original);
    const auto* const dictionary =
        source ? XoDbObjectAccess::peek<XoDbDictionary>(source->extensionDictionaryId()) : nullptr;
    const XoDbWriteScope<XoDbObject> target(copy);
    // Nothing to copy is no error: the result is then just the status of opening the copy. A
    // dictionary that the copy already has is left as it is.
    if (!dictionary || !target || !target->extensionDictionaryId().isNull())
        return target.status();
    if (const auto refused = target->makeExtensionDictionary(); refused != ErrorStatus::Ok)
        return refused;
    XoDbObjectIdArray entries;
    for (const std::unique_ptr<XoDbDictionaryIterator> entry(dictionary->newIterator()); !entry->done(); entry->next())
        entries.append(entry->objectId());
    return copy.database()->deepCloneObjects(entries, target->extensionDictionaryId(), mapping);
}

ErrorStatus xodbRelinkCopies(XoDbObjectId reference, const XoDbObjectIdArray& originals,
                             const XoDbObjectIdArray& copies) {
    XoDbIdMapping mapping;
    mapping.setDatabases(reference.database(), reference.database());
    for (size_t i = 0; i < originals.size(); ++i)
        if (!originals[i].isNull())
            mapping.assign({originals[i], copies[i]});
    for (size_t i = 0; i < originals.size(); ++i) {
        if (originals[i].runtimeClass() != copies[i].runtimeClass())
            continue;  // A piece of another class than its original gets nothing.

        XoDbIdMapping data;  // Reactors go through the whole mapping, so each copy has its own.
        data.assign({originals[i], copies[i]});
        if (const auto failed = xodbCopyExtensionDictionary(originals[i], copies[i], data); failed != ErrorStatus::Ok)
            return failed;
        // From here on, pointers to the data of this original can be redirected too, whichever
        // copy they come from.
        for (const XoDbIdPair& pair : data)
            mapping.assign(pair);
    }

    XoDbObjectIdArray waiting = copies;
    std::unordered_set<XoDbObjectId> known(copies.begin(),
                                           copies.end());  // an object of a damaged drawing can own itself
    for (size_t i = 0; i < waiting.size(); ++i) {          // the loop appends the objects that a copy owns
        const XoDbWriteScope<XoDbObject> copy(waiting[i]);
        if (!copy)
            return copy.status();
        const XoDbImagePtr present = XoDbObjectAccess::stateOf(*copy);
        XoDbObjectImage relinked = *present;
        // With two copies, indices 0 and 1 are the copies themselves, and index 2 is the first
        // object found inside them. A hard pointer is redirected only from index 2 on; one that a
        // copy itself holds keeps its target.
        const bool isOwned = i >= copies.size();  // so it can be data with hard pointers to the originals
        xodbTranslateIds(relinked, [&](XoDbObjectId target, XoDbReferenceKind kind) {
            // Translating doubles as the search for owned objects. The owner reference itself is
            // returned unchanged, since only pointers are looked up in the mapping.
            if (kind == XoDbReferenceKind::HardOwner && !target.isErased() && known.insert(target).second)
                waiting.append(target);
            const bool isPointer =
                kind == XoDbReferenceKind::SoftPointer || (kind == XoDbReferenceKind::HardPointer && isOwned);
            const XoDbIdPair* const pair = isPointer ? mapping.find(target) : nullptr;
            return pair ? pair->value : target;
        });
        // An object whose references all stayed the same is not written.
        if (relinked.ids != present->ids && copy->assertWritable() == ErrorStatus::Ok)
            XoDbObjectAccess::restoreState(*copy, relinked);
    }
    mapping.setExplodedReference(reference);
    xodbEventSink()->deepCloneEnded(mapping);
    return ErrorStatus::Ok;
}
