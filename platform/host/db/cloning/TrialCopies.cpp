/*
 * Clones records on demand into a private drawing and remembers them by the id of the original, so
 * asking again returns the same copy. The drawing is made at the first request, with the header of
 * the source.
 */
#include "host/db/cloning/TrialCopies.h"

#include "host/db/ObjectAccess.h"
#include "host/db/objects/Dictionary.h"
#include "host/db/tables/SymbolTables.h"

XoDbTrialCopies::XoDbTrialCopies(XoDbDatabase& source, Rename rename, Finish finish)
    : m_source(source), m_rename(std::move(rename)), m_finish(std::move(finish)) {
    m_records.setContext(XoDbIdMapping::kReferenceEdit);  // only `finish` converts the copies
}

XoDbTrialCopies::~XoDbTrialCopies() = default;

const XoDbObject* XoDbTrialCopies::copyOf(const XoDbObject& record) {
    if (!m_drawing) {
        m_drawing = std::make_unique<XoDbDatabase>(XoDbDatabaseOptions{.withoutDocument = true});
        m_drawing->setFilename(m_source.getFilename());
        m_drawing->header().copySilently(m_source.header());
    }
    if (!m_records.contains(record.id())) {
        XoDbCloneRequest request;
        request.source = &m_source;
        request.target = m_drawing.get();
        request.ids = {record.id()};
        request.replacesIds = request.replacesOthers = true;  // the default records of the empty drawing
        request.rename = m_rename;
        // Starts with the earlier pairs, so the clone knows what the drawing already holds. If it
        // fails, m_records stays as it was.
        XoDbIdMapping copies = m_records;
        if (xodbClone(request, copies) != Volo::ErrorStatus::Ok)
            return nullptr;
        m_finish(copies);
        for (const XoDbIdPair& pair : copies) {
            const XoDbObject* const original = XoDbObjectAccess::peekOwn(pair.key);
            const XoDbObject* const owner = original ? XoDbObjectAccess::peekOwn(original->ownerId()) : nullptr;
            // Keeps pairs only for records owned by a table or dictionary; an entity inside a
            // block is owned by the block's record and is left out. In later calls, isCloned =
            // false marks the kept pairs as not cloned by that call.
            if (xoCast<XoDbSymbolTable>(owner) || xoCast<XoDbDictionary>(owner))
                m_records.assign({.key = pair.key, .value = pair.value, .isCloned = false});
        }
    }
    return XoDbObjectAccess::peekOwn(m_records.valueOf(record.id()));
}
