/*
 * Lets the user select objects and hands them to the host's 3DPRINT command. prepare sorts the
 * selection: solids and block references go in as they are, and for a product entity a temporary
 * solid is built from its display. print3d then makes the result the current selection, notes the
 * temporary solids in the document's data and queues the command. The note has to be there before
 * the command runs, because the solids are erased by it afterwards.
 */
#include "export/Print3d.h"

#include "app/documents/CoreDocumentData.h"
#include "base/data/Append.h"
#include "base/data/Dictionaries.h"
#include "base/display/CollectingStreams.h"
#include "base/display/DisplayManager.h"
#include "base/entity/DbEntity.h"
#include "base/session/Session.h"
#include "export/ExportTexts.h"
#include "host/ap/DocumentManager.h"
#include "host/db/Opened.h"
#include "host/db/entities/BlockReference.h"
#include "host/db/entities/Faces.h"
#include "host/db/objects/Layout.h"
#include "siblings/modeler/SolidModeler.h"
#include "ui/prompts/PrEntitySet.h"
#include "util/selection/Pickfirst.h"

using Volo::ErrorStatus;

namespace {

struct PrintJob {
    XoDbObjectIdArray solids, references;
    XoDbObjectIdArray temporary;  // those of the solids that were made for it
};

XoDbObjectIdArray askForObjects() {
    ZelUiPrEntitySet prompt(zelText(ZelExportText::kSelectToPrint));
    for (XoRxClass* const allowed : {ZelDbEntity::desc(), XoDb3dSolid::desc(), XoDbBlockReference::desc()})
        prompt.addAllowedClass(allowed);
    // A cancelled prompt looks like an empty selection, and print3d then queues nothing.
    return prompt.go() == PromptResult::Value ? prompt.selectedIds() : XoDbObjectIdArray();
}

// Returns null for an entity without a closed body.
std::unique_ptr<XoDb3dSolid> solidOf(ZelDbEntity& entity, ZelStreamBody& stream) {
    // One stream serves all entities, so what is left of the previous one has to go first.
    stream.reset();
    stream.streamEntity(&entity);
    std::unique_ptr<XoDb3dSolid> solid = ZelSolidBody(stream.takeBody()).makeSolid();
    if (solid) {
        // The defaults come first, as they would otherwise overwrite the layer, color and linetype
        // taken from the entity.
        solid->setDatabaseDefaults(stream.database());
        solid->setLayer(entity.layer().c_str());
        solid->setColor(entity.color());
        solid->setLinetype(entity.linetype().c_str());
    }
    return solid;
}

// Neither this nor the erasing of the temporary solids is recorded, so that undoing cannot bring them back.
XoDbObjectId appendTemporary(std::unique_ptr<XoDb3dSolid> solid, XoDbDatabase& database) {
    const Zel::Unrecorded unrecorded(&database);
    XoDbObjectId id;
    // A missing solid and a failed append both give a null id, so the caller has one case to test.
    return solid && Zel::appendToCurrentSpace(std::move(solid), &id) == ErrorStatus::Ok ? id : XoDbObjectId();
}

PrintJob prepare(const XoDbObjectIdArray& ids, XoDbDatabase& database, ZelDisplayManager& display) {
    // A configuration set for the current viewport itself wins over the drawing's current one.
    const XoDbObjectId own = display.ownConfigurationOf(xodbGetCurUserViewportId(&database));
    const XoDbOpened<ZelDbDispRepConfig> configuration(own.isNull() ? display.currentConfiguration() : own);
    // Loaded before the loop, in which solidOf makes its solids.
    ZelSolidModeler::load();
    ZelStreamBody stream(&database);
    stream.pushContext(configuration.get());
    stream.pushViewDirection({1, 1, 1});  // From above, objects draw only their outlines.
    PrintJob job;
    for (const XoDbObjectId id : ids) {
        const XoDbOpened<XoDbEntity> entity(id);
        if (!entity || !entity->isVisible())
            continue;
        auto* const product = xoCast<ZelDbEntity>(entity.get());
        // The prompt lets only three classes through, so what is neither a product entity nor a
        // block reference is a solid.
        if (!product) {
            (xoCast<XoDbBlockReference>(entity.get()) ? job.references : job.solids).append(id);
            continue;
        }
        // Without a display configuration there is nothing to draw the entity by, so it is treated
        // like one without a closed body.
        std::unique_ptr<XoDb3dSolid> solid = configuration ? solidOf(*product, stream) : nullptr;
        // An entity that gave no solid is left out without a message. One solid, one block
        // reference and one convertible product entity give two solids, one reference and one
        // temporary.
        if (const XoDbObjectId made = appendTemporary(std::move(solid), database); !made.isNull()) {
            job.solids.append(made);
            job.temporary.append(made);
        }
    }
    return job;
}

}  // namespace

void ZelExport::print3d() {
    PrintJob job;
    if (const XoDbObjectIdArray ids = askForObjects(); !ids.isEmpty()) {
        XoDbDatabase* const database = xodbWorkingDatabase();
        ZelDisplayManager* const display = zelBaseDisplayManager(zelBaseSession(), database);
        // Returns before the selection is touched, so the user's earlier one remains.
        if (!display)
            return;
        job = prepare(ids, *database, *display);
    }
    XoDbObjectIdArray printed = job.solids;
    printed.append(job.references);
    // Also done for an empty list, in which case no command follows.
    Zelu::setPickfirstIds(printed);
    ZelDocumentDataZelCore* const data = ZelDocumentDataZelCore::current();
    if (printed.isEmpty() || !data)
        return;
    // Only the solids made here are noted. The user's own must not be erased after the print.
    data->printObjectIds = job.temporary;
    data->printObjectsPending = true;
    // The command is queued, not run here, and finds its objects in the selection set above. The
    // blank at the end acts as Enter.
    xoapDocManager()->executeString(xoapCurrentDocument(), L"_3DPRINT ", false, false, false);
}
