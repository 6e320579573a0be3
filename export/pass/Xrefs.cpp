#include "export/pass/Xrefs.h"

#include "base/display/NestedView.h"
#include "base/session/RecordImport.h"
#include "export/ExportTexts.h"
#include "export/pass/Pass.h"
#include "host/db/Opened.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/db/xref/ExternalReferences.h"

using Volo::ErrorStatus;

namespace {

// `parent` stays unmarked even if the references form a circle.
void markBelow(const XoDbXrefGraphNode& node, const XoDbXrefGraphNode& parent) {
    for (int i = 0; i < node.numOut(); ++i) {
        XoDbXrefGraphNode& child = *node.out(i);
        if (child.isMarked() || &child == &parent || child.btrId().isNull())
            continue;
        child.setMarked(true);
        markBelow(child, parent);
    }
}

// A reference can choose a display configuration of the drawing it shows. Binding does not bring that along.
ErrorStatus importChosenConfigurations(XoDbDatabase& database, XoDbObjectId block) {
    XoDbObjectIdArray references, chosen;
    if (const XoDbOpened<XoDbBlockTableRecord> opened(block); opened)
        opened->referenceIds(references);
    for (const XoDbObjectId reference : references) {
        const XoDbObjectId configuration = Zel::xrefDisplayConfiguration({reference});
        if (!configuration.isNull() && configuration.database() != &database && !chosen.contains(configuration))
            chosen.append(configuration);
    }
    return chosen.isEmpty() ? ErrorStatus::Ok : Zel::importRecords(chosen, &database);
}

}  // namespace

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

ZelStrObjIdList ZelExport::collectTopLevelXrefs(XoDbDatabase& database) {
    ZelStrObjIdList list;
    XoDbXrefGraph graph;
    if (xoedGetCurDwgXrefGraph(&database, graph, false) != ErrorStatus::Ok || graph.isEmpty())
        return list;
    std::vector<const XoDbXrefGraphNode*> candidates;
    for (int i = 0; i < graph.hostDwg()->numOut(); ++i) {
        const XoDbXrefGraphNode& node = *graph.hostDwg()->out(i);
        if (node.xrefStatus() != XoDbBlockTableRecord::kResolved || !node.database() || node.isMarked())
            continue;
        candidates.push_back(&node);
        markBelow(node, node);
    }
    for (const XoDbXrefGraphNode* const node : candidates)
        if (const XoDbOpened<XoDbBlockTableRecord> block(node->btrId()); block && !node->isMarked())
            list.append(block->name(), block->id());
    return list;
}

ErrorStatus ZelExport::bindXrefs(XoDbDatabase& database, const ZelStrObjIdList& references, const Options& options) {
    for (int i = 0; i < references.length(); ++i) {
        const ZelRmCString& name = references.nameAt(i);
        zelPrint(options.bindXrefs ? ZelExportText::kBinding : ZelExportText::kLeftUnbound, name);
        if (!options.bindXrefs)
            continue;
        ErrorStatus status = importChosenConfigurations(database, references.idAt(i));
        if (status == ErrorStatus::Ok)
            status = xoedXrefBind(name.c_str(), options.bindType == kInsert, false, &database);
        if (report(ZelExportText::kNotBindable, status) != ErrorStatus::Ok)
            return status;
    }
    return ErrorStatus::Ok;
}

bool ZelExport::mayContinueAfterBinding(ErrorStatus status) {
    return status != ErrorStatus::RefusedByUser && succeeded(status, ZelExportText::kBindingFailed);
}
