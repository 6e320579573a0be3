/*
 * Finds, for each block reference in the work set of an in-place edit, which objects its
 * definition showed before and which it shows now, and passes these pairs on so that data attached
 * to the former objects reaches the present ones. The search starts at the members of the work set
 * and descends into nested references, so a containing reference comes before those found inside
 * it. The resulting list is handed over in that same order. Without known originals of contents
 * the list is empty and nothing is handed over.
 */
#include "app/reactors/EditedBlocks.h"

#include <unordered_set>

#include "base/relations/ExplodedReferences.h"
#include "host/db/Opened.h"
#include "host/db/cloning/LongTransaction.h"
#include "host/db/entities/BlockReference.h"
#include "host/db/tables/BlockTableRecord.h"

std::vector<ZelOwnDefinition> ownDefinitions(const XoDbLongTransaction& transaction, const XoDbIdMapping& copies) {
    const std::unordered_map<XoDbObjectId, XoDbObjectId> originals = transaction.originalsOfContents();
    const std::unordered_map<XoDbObjectId, XoDbObjectId> saved = transaction.savedContents();
    std::vector<ZelOwnDefinition> definitions;
    if (originals.empty())
        return definitions;
    // Gives the object that stands for `id` after the check-in: its copy if there is one, else
    // `id` itself within the same drawing. Across drawings an object without a copy yields null.
    const auto written = [&](XoDbObjectId id) {
        const XoDbObjectId copy = copies.valueOf(id);
        return copy.isNull() && transaction.type() == XoDbLongTransaction::kSameDrawing ? id : copy;
    };
    XoDbObjectIdArray shown;
    std::unordered_set<XoDbObjectId> nested;
    for (const XoDbLongTransaction::Member& member : transaction.workSet({.secondary = true}))
        shown.append(member.id);
    // Members that aren't block references open as null and are skipped, so entities of every kind
    // can be in the list.
    for (size_t i = 0; i < shown.size(); ++i) {  // the loop appends nested references
        const XoDbOpened<XoDbBlockReference> reference(shown[i]);
        const XoDbOpened<XoDbBlockTableRecord> block(reference ? reference->blockTableRecord() : XoDbObjectId());
        if (!block || block->isFromExternalReference())
            continue;
        ZelOwnDefinition definition{.reference = written(shown[i]), .contents = {}};
        for (const XoDbObjectId id : block->entityIds())
            if (const auto original = originals.find(id); original != originals.end()) {
                // If A was shown before, C stands for it in the edited definition and the check-in
                // copied C to D, the pair is A to D. Without a copy in the same drawing it is A to
                // C.
                definition.contents.assign({.key = original->second, .value = written(id)});
                if (const auto former = saved.find(id); former != saved.end())  // undo has taken back that check-in
                    definition.contents.assign({.key = former->second, .value = written(id)});
                // An object is queued once, even if several references show the same definition.
                if (nested.insert(id).second)
                    shown.append(id);
            }
        if (definition.contents.length() > 0)
            definitions.push_back(std::move(definition));
    }
    return definitions;
}

void handOverContents(const std::vector<ZelOwnDefinition>& definitions, XoDbDatabase* drawing) {
    for (const ZelOwnDefinition& definition : definitions)
        Zel::handOverToCopies(definition.reference, definition.contents, drawing);
}
