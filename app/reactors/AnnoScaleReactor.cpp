/*
 * Reacts to a new annotation scale by looking up the display configuration mapped to the scale's
 * name, setting it for the viewport and then updating the tags of anchors. Each step depends on
 * the one before, and the reactor leaves without a message as soon as one has no result. Changes
 * that don't come from the user's work in the current drawing are filtered out first.
 */
#include "app/reactors/AnnoScaleReactor.h"

#include "app/Components.h"
#include "app/documents/CoreDocumentData.h"
#include "app/reactors/QuietTimes.h"
#include "app/subsystems/Schedule.h"
#include "base/display/DisplayManager.h"
#include "base/relations/Updates.h"
#include "base/session/Session.h"
#include "base/units/DwgSetup.h"
#include "host/ap/DocumentManager.h"
#include "host/db/Opened.h"
#include "host/db/entities/Viewport.h"
#include "host/db/objects/AnnotationScales.h"
#include "util/ClassAnnouncement.h"

ZEL_CORE_CLASS_BODY(ZelAnnoScaleReactor, XoDbAnnotationScaleReactor, nullptr)

namespace {

// Whether the user, directly or by a command, changed the scale of the current drawing.
bool isUsersChange(const XoDbDatabase* db) {
    const XoApDocument* document = xoapCurrentDocument();
    // A scale changed in a background drawing, or without a write lock on the document, doesn't
    // count as the user's.
    if (!document || document->database() != db || document->lockMode(true) != XoApLock::Write)
        return false;
    const ZelCompareSession* compare = zelBaseCompareSession(zelBaseSession());
    const ZelDatabaseDataZelBase* drawing = zelBaseDatabaseData(zelBaseSession(), db);
    // Drawings claimed by a comparison, without session data or marked busy are left alone.
    if ((compare && compare->claims(const_cast<XoDbDatabase*>(db))) || !drawing || zelIsDrawingBusy(*drawing))
        return false;
    const ZelDocumentDataZelCore* data = ZelDocumentDataZelCore::current();
    // Undo and the block and view operations flagged here can change the scale as a side effect.
    // Without core data for the document, only the undo check applies.
    return !zelIsCurrentDocumentUndoing() &&
           (!data || !(data->blockEditInProgress || data->blockCloseInProgress || data->placeViewInProgress));
}

// Returns null if the drawing has no configuration for the scale.
XoDbObjectId configurationFor(const ZelDisplayManager& display, const wchar_t* scale) {
    std::map<ZelRmCString, ZelRmCString> configurations;
    display.scaleMap(configurations);
    const auto found = configurations.find(scale);
    if (found == configurations.end() || found->second.isEmpty())
        return {};
    const ZelDict dictionary = display.configurations();
    const XoDbObjectId id = dictionary.idOf(found->second.c_str());
    // The name is read back from the dictionary, and the id counts only if it equals the mapped
    // name.
    return dictionary.nameOf(id) == found->second ? id : XoDbObjectId();
}

}  // namespace

void ZelAnnoScaleReactor::annotationScaleChanged(XoDbDatabase* db, XoDbViewport* viewport,
                                                 const XoDbAnnotationScale* scale, bool isInitializing) {
    if (!db || !scale || isInitializing || !isEnabled || !isUsersChange(db))
        return;
    ZelDisplayManager* const display = zelBaseDisplayManager(zelBaseSession(), db);
    // A drawing without a setup object keeps its configuration.
    if (!display || !XoDbOpened<ZelDbDwgSetup>(Zel::setupId(db)))
        return;
    const XoDbObjectId configuration = configurationFor(*display, scale->name());
    if (configuration.isNull())
        return;
    // Without a viewport, a null id is passed. The tags are updated only if the configuration
    // could be set.
    if (display->setConfiguration(viewport ? viewport->id() : XoDbObjectId(), configuration) != Volo::ErrorStatus::Ok)
        return;
    if (ZelUpdateController* updates = zelBaseDeferredUpdates(zelBaseSession(), db)) {
        // The tag updates are enclosed in one change, and carryOut() follows once it has ended.
        updates->beginChange();
        updateTagsOfAnchors(db);
        updates->endChange();
        updates->carryOut();
    }
}

std::shared_ptr<ZelAnnoScaleReactor> newAnnoScaleReactor() {
    // The host gets a raw pointer, so the caller must hold the returned pointer for as long as the
    // reactor is registered.
    auto reactor = std::make_shared<ZelAnnoScaleReactor>();
    xodbAddAnnotationScaleReactor(reactor.get());
    return reactor;
}
