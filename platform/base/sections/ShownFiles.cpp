/*
 * Computes one check sum for the contents of the external files that a set of objects shows. The
 * constructor goes through the reference blocks of the drawing once, giving each file an index
 * into the sums and listing these indices under each block reference that shows it. sumFor then
 * only looks up the objects, collects the indices and adds the sums.
 */
#include "base/sections/ShownFiles.h"

#include "base/data/DbObject.h"
#include "base/sections/SectionCollector.h"
#include "host/db/Opened.h"
#include "host/db/entities/Viewport.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/db/xref/ExternalReferences.h"

namespace {

// Returns whether a section can look different after objects of this class have changed. Display properties don't
// count, because the first view of a drawing adds missing ones.
bool areShown(const XoRxClass& kind) {
    // Entities are decided here alone: the section collector must be able to show them, and
    // viewports never count.
    if (kind.isDerivedFrom(XoDbEntity::desc()))
        return ZelSectionCollector::canShow(&kind) && !kind.isDerivedFrom(XoDbViewport::desc());
    return kind.isDerivedFrom(XoDbBlockTableRecord::desc()) || kind.isDerivedFrom(XoDbLayerTableRecord::desc()) ||
           kind.isDerivedFrom(ZelDbStyle::desc());
}

}  // namespace

ZelShownFiles::ZelShownFiles(const XoDbDatabase* drawing) {
    for (const XoDbObjectId id : drawing ? xodbReferenceBlocks(*drawing) : XoDbObjectIdArray()) {
        const XoDbOpened<XoDbBlockTableRecord> block(id);
        // With directOnly false, references that are nested in other blocks are listed too. If the
        // block can't be opened, the list stays empty and the loop moves on before the block is
        // used below.
        XoDbObjectIdArray references;
        if (block)
            block->referenceIds(references, /*directOnly=*/false);
        if (references.isEmpty())
            continue;
        // The size of m_sums is the index that the sum gets when it is appended below, so nothing
        // may skip that append. A file that is not loaded takes an index as well, with an empty
        // sum.
        for (const XoDbObjectId reference : references)
            m_files[reference].push_back(m_sums.size());
        const XoDbDatabase* const file = block->referenceDatabase();
        m_sums.push_back(file ? xodbReferenceContentsSum(*file, &areShown) : std::nullopt);
    }
}

uint64_t ZelShownFiles::sumFor(const XoDbObjectIdArray& objects) const {
    // The set counts a file once, however many objects show it. If one object shows file 0 with
    // the sum 5 and another shows files 0 and 1, the latter with the sum 7, the total is 12.
    // Addition also makes the order of the objects irrelevant.
    std::set<size_t> shown;
    if (!m_files.empty())
        for (const XoDbObjectId id : objects)
            if (const auto found = m_files.find(id); found != m_files.end())
                shown.insert(found->second.begin(), found->second.end());
    uint64_t total = 0;
    for (const size_t file : shown) {
        if (!m_sums[file])
            return 0;
        total += *m_sums[file];
    }
    return total;
}
