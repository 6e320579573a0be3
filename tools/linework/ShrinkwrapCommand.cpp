// Shrinkwrap, which draws the outline around the selected objects.
#include "base/data/Append.h"
#include "base/geometry/EntityGeometry.h"
#include "base/layerkeys/LayerKeys.h"
#include "host/db/Database.h"
#include "host/db/entities/Entity.h"
#include "tools/drafting/DraftingTexts.h"
#include "tools/drafting/DraftingTools.h"
#include "tools/linework/LineworkPieces.h"
#include "util/selection/Pickfirst.h"
#include "util/text/CoreTexts.h"

using Volo::ErrorStatus;

namespace {

constexpr const wchar_t* kOutlineLayerKey = L"WIDE";

// The ring is in the plane's coordinates, and the transform takes the new entity to the world. The
// defaults come before the layer key, since they would otherwise replace the layer that it sets.
// If the key fails, the entity is not appended, so `outlines` receives only ids that are in the
// drawing.
ErrorStatus addOutline(const ZelGeRing& ring, const XoGeMatrix3d& plane, XoDbObjectIdArray& outlines) {
    auto outline = Zel::entityFromLinework(ZelGeLinework(ring));
    outline->setDatabaseDefaults();
    outline->transformBy(plane);
    XoDbObjectId id;
    ErrorStatus status = Zel::applyLayerKey(*outline, kOutlineLayerKey, xodbWorkingDatabase());
    if (status == ErrorStatus::Ok)
        status = Zel::appendToCurrentSpace(std::move(outline), &id);
    if (status == ErrorStatus::Ok)
        outlines.append(id);
    return status;
}

}  // namespace

void ZelUiCmdDraftingTools::lineworkShrinkwrap() {
    XoDbObjectIdArray ids, outlines;
    if (!selectObjects(ZelDrafting::ShrinkwrapObjects, ids))
        return;
    ZelGeProfile profile;
    XoGeMatrix3d plane;
    if (Zel::profileFromObjects(ids, profile, plane) != ErrorStatus::Ok)
        return zelPrintFailure(ZelDrafting::ShrinkwrapFailed);
    // Each ring becomes an entity of its own, so a profile with two rings gives two outlines. A
    // ring that fails is reported, and the rest are still drawn.
    for (int i = 0; i < profile.ringCount(); ++i)
        zelBaseReportStatus(addOutline(*profile.ringAt(i), plane, outlines));
    zelBaseReportStatus(moveInDrawOrder(outlines, ZelDrawOrderEnd::Top));
    Zelu::setPickfirstIds(outlines);
}
