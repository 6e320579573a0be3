/*
 * Fills the request record that the other steps of generating a section work from. When a result
 * is being replaced, its data and source are read first, because the source found there decides
 * which objects and display set are read next. Without a result the caller's source is used
 * directly.
 */
#include "graphics/sections/SectionRequest.h"

#include "base/relations/RelationGraph.h"
#include "base/sections/Section2dResult.h"
#include "base/sections/SectionSource.h"
#include "base/session/Session.h"
#include "host/db/Opened.h"

namespace {

bool fillFromResult(ZelUiDlgGenerateSectionParams& request, XoDbObjectId& sourceId) {
    const XoDbOpened<ZelDbSectionResult> result(request.resultId);
    if (!result)
        return false;
    sourceId = result->sourceId();
    // The cast gives null for a 3D result, whose insertion point, style and edit flag are then
    // left as the caller set them.
    const auto* flat = xoCast<ZelDbSection2dResult>(result.get());
    request.kind = flat ? ZelSectionKind::k2d : ZelSectionKind::k3d;
    if (flat) {
        request.insertionPoint = flat->location();
        request.styleId = flat->styleId();
        request.resultHasEdits = flat->hasEdits();
    }
    return true;
}

void fillFromSource(ZelUiDlgGenerateSectionParams& request, XoDbObjectId sourceId) {
    const XoDbOpened<ZelDbSectionSource> source(sourceId);
    if (!source)
        return;
    request.includedObjects.clear();
    // Objects that no longer open, such as erased ones, are left out. The excluded ids are copied
    // without this test.
    for (const XoDbObjectId id : source->includedObjects())
        if (const XoDbOpened<XoDbEntity> entity(id); entity)
            request.includedObjects.append(id);
    request.excludedObjects = source->excludedObjects();
    request.displaySetId = source->displaySetId();
    request.sourceObjects.append(sectionSourceObjects(sourceId));
}

}  // namespace

XoDbObjectIdArray sectionSourceObjects(XoDbObjectId sourceId) {
    XoDbObjectIdArray objects{sourceId}, shown;
    // Without a relation graph the list holds just the source. The second array is required by the
    // call, but its contents aren't used.
    if (ZelRelationGraph* graph = zelBaseSession()->relationGraph(sourceId.database()))
        graph->linkedObjects(sourceId, objects, shown);
    return objects;
}

void fillGenerateSectionParams(ZelUiDlgGenerateSectionParams& request, XoDbObjectId& sourceId, XoDbObjectId resultId) {
    request.mode = resultId.isNull() ? ZelSectionMode::kNew : ZelSectionMode::kReplace;
    if (!resultId.isNull()) {
        request.resultId = resultId;
        if (!fillFromResult(request, sourceId))
            return;
    }
    fillFromSource(request, sourceId);
    request.filled = true;
}
