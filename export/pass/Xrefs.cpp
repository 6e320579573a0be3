/*
 * Finds the resolved external references of a drawing by the status of their block records, and
 * binds them by name through the host. A record that cannot be opened counts as not resolved and
 * is passed over. Binding works from a list of names made beforehand, so this code holds no block
 * record open while the host changes the drawing.
 */
#include "export/pass/Xrefs.h"

#include "export/ExportTexts.h"
#include "export/pass/Pass.h"
#include "host/db/Opened.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/db/xref/ExternalReferences.h"

using Volo::ErrorStatus;

bool ZelExport::hasResolvedXrefs(const XoDbDatabase& database) {
    const XoDbOpened<XoDbSymbolTable> table(database.tableId(XoDbTable::Blocks));
    return !table || std::ranges::any_of(table->records(), [](XoDbObjectId id) {
        const XoDbOpened<XoDbBlockTableRecord> block(id);
        return block && block->referenceStatus() == XoDbBlockTableRecord::kResolved;
    });
}

bool ZelExport::resolveXrefs(XoDbDatabase& database) {
    xoedXrefResolve(&database, true);  // What did not load does not count as resolved.
    return hasResolvedXrefs(database);
}

ZelStrObjIdList ZelExport::collectTopLevelXrefs(const XoDbDatabase& database) {
    ZelStrObjIdList list;
    for (const XoDbObjectId id : xodbReferenceBlocks(database))
        if (const XoDbOpened<XoDbBlockTableRecord> block(id);
            block && block->referenceStatus() == XoDbBlockTableRecord::kResolved)
            list.append(block->name(), id);
    return list;
}

ErrorStatus ZelExport::bindXrefs(XoDbDatabase& database, const ZelStrObjIdList& references, const Options& options) {
    // With binding switched off, the loop still prints each name and ends with Ok. After a
    // failure, nothing here takes back the references bound before it.
    for (int i = 0; i < references.length(); ++i) {
        const ZelRmCString& name = references.nameAt(i);
        zelPrint(options.bindXrefs ? ZelExportText::kBinding : ZelExportText::kLeftUnbound, name);
        if (!options.bindXrefs)
            continue;
        const ErrorStatus status = xoedXrefBind(name.c_str(), options.bindType == kInsert, false, &database);
        if (report(ZelExportText::kNotBindable, status) != ErrorStatus::Ok)
            return status;
    }
    return ErrorStatus::Ok;
}

bool ZelExport::mayContinueAfterBinding(ErrorStatus status) {
    // The refusal must be tested first: && then skips succeeded(), which is given the message to
    // print.
    return status != ErrorStatus::RefusedByUser && succeeded(status, ZelExportText::kBindingFailed);
}
