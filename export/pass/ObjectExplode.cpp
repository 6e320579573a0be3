/*
 * Turns product objects into plain pieces by drawing them through an exploding stream, as seen
 * from a given viewport. The main routine settles view direction and display configuration, holds
 * the annotation scale and suspends the display for the run, and then sends the objects one by one
 * through the same stream. Each object ends up either as loose pieces or as one reference to a
 * block of pieces, and the pass records which object each result came from. The originals are not
 * erased here. Further helpers supply the view direction, lock the annotation scale, and switch
 * off the automatic updates of schedule tables until they are restarted.
 */
#include "export/pass/ObjectExplode.h"

#include "base/display/DisplayManager.h"
#include "base/display/NestedView.h"
#include "base/display/StreamExplode.h"
#include "base/entity/EntRef.h"
#include "base/session/Session.h"
#include "export/ExportTexts.h"
#include "export/pass/ViewportBlocks.h"
#include "host/db/Opened.h"
#include "host/db/entities/BlockReference.h"
#include "host/db/entities/Viewport.h"
#include "host/db/objects/Layout.h"
#include "siblings/schedule/ScheduleTable.h"

using Volo::ErrorStatus;
using namespace ZelExport;
namespace Text = ZelExportText;

namespace {

// Holds the annotation scale and keeps the screen from being drawn again.
class DrawingScope {
public:
    // A failed lock is no error: the run goes on with the scale as it is. The result is kept so
    // that the destructor releases only a lock that was taken here.
    DrawingScope(XoDbDatabase& database, ZelDisplayManager& display, XoDbObjectId viewport)
        : m_database(database),
          m_display(display),
          m_isLocked(lockViewAnnotationScale(&database, viewport) == ErrorStatus::Ok) {
        display.suspend();
    }
    ~DrawingScope() {
        if (m_isLocked)
            unlockAnnotationScale(&m_database);
        m_display.resume();
    }
    // A copy would unlock the scale and resume the display a second time.
    DrawingScope(const DrawingScope&) = delete;
    DrawingScope& operator=(const DrawingScope&) = delete;

private:
    XoDbDatabase& m_database;
    ZelDisplayManager& m_display;
    bool m_isLocked;
};

// The first configuration found wins: the one from the external references on the path, then the
// viewport's own, then the current one.
XoDbObjectId configurationFor(ZelDisplayManager& display, XoDbObjectId viewport, const ReferencePath* path) {
    XoDbObjectId configuration = path ? Zel::xrefDisplayConfiguration(path->references) : XoDbObjectId();
    const XoDbObjectId current = display.currentConfiguration();
    if (configuration.isNull())
        configuration = display.ownConfigurationOf(viewport);
    return configuration.isNull() ? current : configuration;
}

ErrorStatus draw(ZelStreamExplode& stream, XoDbEntity& object, const XoGeMatrix3d& placement) {
    auto* const table = xoCast<ZelDbScheduleTable>(&object);
    // A schedule table has to know that it is being exploded while it is drawn. The status is held
    // back until the flag is cleared, so a failed drawing does not leave it set. For other objects
    // the cast gives null and the flag is skipped.
    if (table)
        table->setExploding(true);
    const ErrorStatus status = stream.explode(object, placement);
    if (table)
        table->setExploding(false);
    return status;
}

// The block of the new reference holds the pieces in the object's own coordinates.
ErrorStatus explodeToReference(Pass& pass, ZelStreamExplode& stream, XoDbEntity& object, XoDbObjectId block) {
    const auto* const product = xoCast<ZelDbEntity>(&object);
    // The same matrix is used for drawing and, further down, as the transform of the reference,
    // which puts the pieces back where the object stands.
    const XoGeMatrix3d placement = product ? object.getEcs() * product->placementTransform() : object.getEcs();
    std::unique_ptr<XoDbBlockReference> reference;
    ErrorStatus status = draw(stream, object, placement);
    if (status == ErrorStatus::Ok)
        status = stream.collect(reference);
    // An object that yields no pieces leaves the reference null. That returns Ok and adds nothing
    // to the block.
    if (status != ErrorStatus::Ok || !reference)
        return status;
    XoDbObjectId id;
    status = reference->setBlockTransform(placement);
    // The block takes over the reference here, so from now on it is known only by its id.
    if (status == ErrorStatus::Ok)
        status = report(Text::kBlockNotWritable, Zel::appendOneToBlock(block, std::move(reference), &id));
    if (status != ErrorStatus::Ok)
        return status;
    // Recorded only after the append succeeded, so the pass does not list a reference that is not
    // in the drawing.
    pass.inserted.insert(id);
    pass.origins[id] = object.id();
    return ErrorStatus::Ok;
}

ErrorStatus explodeObject(Pass& pass, ZelStreamExplode& stream, XoDbObjectId id, XoDbObjectId target) {
    const XoDbOpened<XoDbEntity> object(id);
    // An object erased in the meantime counts as done, as does an invisible one below; other
    // failures to open stop the whole run.
    if (!object)
        return object.status() == ErrorStatus::WasErased ? ErrorStatus::Ok
                                                         : report(Text::kObjectNotOpened, object.status());
    if (!object->isVisible())
        return ErrorStatus::Ok;
    // Without a target the results go into the block that owns the object, next to the original.
    const XoDbObjectId block = target.isNull() ? object->ownerId() : target;
    // With notMaintain an object becomes a single reference. A ZelDbEntRef is excepted and still
    // gives loose pieces.
    if (pass.options.notMaintain && !xoCast<ZelDbEntRef>(object.get()))
        return explodeToReference(pass, stream, *object, block);
    if (const ErrorStatus status = draw(stream, *object, {}); status != ErrorStatus::Ok)
        return status;
    XoDbObjectIdArray pieces;
    const ErrorStatus status = report(Text::kBlockNotWritable, stream.flushInto(block, pieces));
    // Runs before the status is looked at, so pieces listed by a flush that failed part of the way
    // are still traced to their object.
    for (const XoDbObjectId piece : pieces)
        pass.origins[piece] = id;
    return status;
}

}  // namespace

ErrorStatus ZelExport::explodeObjects(Pass& pass, const XoDbObjectIdArray& ids, XoDbObjectId target,
                                      XoDbObjectId viewport, const ReferencePath* path) {
    if (ids.isEmpty())
        return ErrorStatus::Ok;
    ZelDisplayManager* const display = zelBaseDisplayManager(zelBaseSession(), &pass.database);
    if (!display) {
        zelPrintFailure(Text::kNoDisplayData);
        return ErrorStatus::InvalidInput;
    }
    // Only a default: a viewport that is given replaces it with its own direction.
    XoGeVector3d direction = currentViewDirection(&pass.database);
    if (!viewport.isNull()) {
        const XoDbOpened<XoDbViewport> opened(viewport);
        // With isOlderForm, a viewport that fails to open inside a reference path gives
        // NotApplicable instead of the real status, so the caller can tell the two cases apart.
        if (report(Text::kViewportNotOpened, opened.status()) != ErrorStatus::Ok)
            return pass.isOlderForm && path ? ErrorStatus::NotApplicable : opened.status();
        direction = opened->view().direction.normal();
    }
    // Objects reached through a reference path are exploded without progress messages; failures
    // are still reported.
    const bool isVerbose = pass.options.verbose && !path;
    if (isVerbose && !viewport.isNull())
        zelPrint(Text::kExplodingViewport, describe(viewport));
    const XoDbObjectId configuration = configurationFor(*display, viewport, path);
    // Opened only to check that the configuration exists before the scale is locked and the
    // display suspended.
    if (const XoDbOpened<ZelDbDispRepConfig> opened(configuration); !opened) {
        report(Text::kConfigurationNotOpened, opened.status());
        return pass.isOlderForm && !path ? opened.status() : ErrorStatus::NotApplicable;
    }

    // Declared before the stream, so it is destroyed after it, and an early return from the loop
    // also unlocks the scale and resumes the display.
    const DrawingScope scope(pass.database, *display, viewport);
    ZelStreamExplode stream(&pass.database, configuration, path ? path->blockToWorld : XoGeMatrix3d());
    stream.setView(viewport, direction);
    for (const XoDbObjectId id : ids) {
        if (isVerbose)
            zelPrint(Text::kExplodingObject, describe(id));
        // The first failure ends the run. Results of earlier objects stay in their blocks, and the
        // pass still knows their origins.
        if (const ErrorStatus status = explodeObject(pass, stream, id, target); status != ErrorStatus::Ok)
            return status;
    }
    return ErrorStatus::Ok;
}

ErrorStatus ZelExport::explodeIntoBlock(Pass& pass, const ViewportBlock& viewport, const XoDbObjectIdArray& ids) {
    const ErrorStatus status = explodeObjects(pass, ids, viewport.block, viewport.viewport);
    // With no ids the explosion returns Ok without doing anything, and no reference to the empty
    // viewport block is inserted.
    if (status != ErrorStatus::Ok || ids.isEmpty())
        return status;
    XoDbObjectId owner;
    // Asks for erased objects too, since the first one may be gone by now and its owner is still
    // needed. The owner of the first id stands for the whole list, so the ids should share one
    // space.
    if (const XoDbOpened<XoDbObject> first(ids.front(), XoDb::OpenMode::ForRead, {.erased = true}); first)
        owner = first->ownerId();
    return insertViewportBlock(pass, viewport, owner);
}

// With tiled viewports the direction comes from the current viewport record, otherwise from the
// current viewport entity. If that cannot be opened, the result is the Z axis, a view from above.
XoGeVector3d ZelExport::currentViewDirection(const XoDbDatabase* database) {
    if (spaceMode(database) == kModelWithTiles) {
        if (const XoDbOpened<XoDbAbstractViewTableRecord> record(xodbGetCurVportTableRecordId(database)); record)
            return record->view().direction.normal();
    } else if (database) {
        if (const XoDbOpened<XoDbViewport> viewport(xodbGetCurUserViewportId(database)); viewport)
            return viewport->view().direction.normal();
    }
    return XoGeVector3d::kZAxis;
}

ErrorStatus ZelExport::lockViewAnnotationScale(XoDbDatabase* database, XoDbObjectId viewport) {
    XoDbObjectContextCollection* const scales = xodbAnnotationScales(database);
    if (!scales)
        return ErrorStatus::InvalidInput;
    const XoDbOpened<XoDbViewport> opened(viewport);
    const bool isSheet = opened && opened->number() == XoDbViewportNumber::Sheet;
    // The sheet viewport takes the scale set for sheets, another viewport its own. If there is no
    // viewport or its scale id is null, the drawing's current annotation scale is locked instead.
    const XoDbObjectId own = isSheet  ? database->spaces().scaleOfSheets()
                             : opened ? opened->annotationScaleId()
                                      : XoDbObjectId();
    return scales->lock(own.isNull() ? database->header().id(XoDbSetting::AnnotationScale) : own);
}

// Call this only after a successful lock, as DrawingScope does.
ErrorStatus ZelExport::unlockAnnotationScale(XoDbDatabase* database) {
    XoDbObjectContextCollection* const scales = xodbAnnotationScales(database);
    return scales ? scales->unlock() : ErrorStatus::InvalidInput;
}

StoppedScheduleTables::StoppedScheduleTables(XoDbDatabase& database) {
    for (const XoDbObjectId id : liveObjects(database, ZelDbScheduleTable::desc()))
        if (const XoDbOpened<ZelDbScheduleTable> table(id, XoDb::OpenMode::ForWrite); table) {
            // The switches are saved before they are turned off. A table that cannot be opened for
            // write is neither changed nor remembered.
            m_switches.push_back({id, table->isAutoUpdate(), table->isAutoAdd()});
            table->setAutoUpdate(false);
            table->setAutoAdd(false);
        }
}

// Puts back the saved values rather than simply turning both switches on, so a table that had
// auto-update off keeps it off. Tables that can no longer be opened are skipped.
void StoppedScheduleTables::restart() const {
    for (const Switches& switches : m_switches)
        if (const XoDbOpened<ZelDbScheduleTable> table(switches.table, XoDb::OpenMode::ForWrite); table) {
            table->setAutoUpdate(switches.isAutoUpdate);
            table->setAutoAdd(switches.isAutoAdd);
        }
}
