// ZelConvertTo3dSolids creates host solids from the bodies that the product's objects draw in the current view.
#include "base/blocks/MaskBlockRef.h"
#include "base/data/Append.h"
#include "base/display/CollectingStreams.h"
#include "base/display/DisplayManager.h"
#include "base/session/Session.h"
#include "host/db/Opened.h"
#include "host/db/entities/Faces.h"
#include "host/gs/ViewState.h"
#include "host/rx/ResultBuffer.h"
#include "siblings/modeler/SolidModeler.h"
#include "ui/commands/core/CoreCommandTexts.h"
#include "ui/commands/core/CoreCommands.h"
#include "ui/prompts/PrEntitySet.h"
#include "ui/prompts/utilities/PromptUtilities.h"
#include "util/commands/TaskDialogs.h"
#include "util/objects/EntitySymbolNames.h"
#include "util/objects/ObjectToucher.h"
#include "util/text/CoreTexts.h"

using Volo::ErrorStatus;
namespace Text = ZelCoreCommandText;

namespace {

using HostString = std::unique_ptr<wchar_t, void (*)(wchar_t*)>;

// Warns in plan view, where most objects draw no body.
bool userAcceptsView() {
    // Compared with a squared length, so the two vectors count as equal when they differ by less
    // than 1e-8.
    constexpr double kSameDirection = 1e-16;
    const bool isPlan = (XoGsViewState::current().viewDirection() - XoGeVector3d::kZAxis).lengthSqrd() < kSameDirection;
    // The dialog appears only in plan view, and only an explicit No stops the command.
    return !isPlan || Zelu::taskDialog(zelText(Text::kConvertInPlanView).c_str(), Zelu::DialogStyle::kYesNo) !=
                          static_cast<int>(WqButton::No);
}

// Drops objects that can't be opened, are invisible or are mask blocks, and tells the user how
// many were dropped. With 10 selected and 7 kept, the message gets 3 and 10.
XoDbObjectIdArray convertibleOf(const XoDbObjectIdArray& selected) {
    XoDbObjectIdArray kept;
    for (const XoDbObjectId id : selected)
        if (const XoDbOpened<XoDbEntity> entity(id);
            entity && entity->isVisible() && !xoCast<ZelDbMaskBlockRef>(entity.get()))
            kept.append(id);
    zelPrintSkipped(Text::kObjectsLeftOut, selected.length() - kept.length(), selected.length());
    return kept;
}

// Draws one object into the shared stream and turns the collected body into a solid. The result is
// null if the object can't be opened or its body yields no solid; the caller then leaves that
// object alone.
std::unique_ptr<XoDb3dSolid> solidOf(XoDbObjectId id, ZelStreamBody& stream) {
    const XoDbOpened<XoDbEntity> entity(id);
    if (!entity)
        return nullptr;
    stream.streamEntity(entity.get());
    // The stream serves all objects in turn, so the body is taken out right after its own object
    // was drawn.
    std::unique_ptr<XoDb3dSolid> solid = ZelSolidBody(stream.takeBody()).makeSolid();
    if (solid) {
        // The defaults come first, since they also set color, layer and linetype and would
        // overwrite the values copied from the object below.
        solid->setDatabaseDefaults(stream.database());
        solid->setColor(entity->color());
        // The name is a buffer that the caller must free, which the deleter of HostString does. A
        // null name leaves the default in place.
        if (const HostString layer(entityLayerName(entity.get()), &xoutDelString); layer)
            solid->setLayer(layer.get());
        if (const HostString linetype(entityLinetypeName(entity.get()), &xoutDelString); linetype)
            solid->setLinetype(linetype.get());
    }
    return solid;
}

// Returns the number of solids. With `replaces`, they take the places of the objects.
int convert(const XoDbObjectIdArray& objects, XoDbDatabase* database, bool replaces) {
    const ZelObjectToucher toucher(objects);
    ZelDisplayManager* manager = zelBaseDisplayManager(zelBaseSession(), database);
    const XoDbOpened<ZelDbDispRepConfig> configuration(manager ? manager->currentConfiguration() : XoDbObjectId());
    // Without a current display configuration there is nothing to draw with, so the count is 0 and
    // no object is touched.
    if (!configuration)
        return {};
    ZelSolidModeler::load();
    ZelStreamBody stream(database);
    // The configuration goes to the stream before any object is drawn, and it stays open until the
    // function returns.
    stream.pushContext(configuration.get());
    // All bodies are made before the first object is replaced, because some objects draw others.
    std::vector<std::pair<XoDbObjectId, std::unique_ptr<XoDb3dSolid>>> solids;
    // Objects without a solid don't enter the list, so they are not replaced even if `replaces` is
    // set.
    for (const XoDbObjectId id : objects)
        if (auto solid = solidOf(id, stream); solid)
            solids.emplace_back(id, std::move(solid));
    int converted = 0;
    // A comparison adds 1 or 0, so only solids that were really added are counted. Ownership of
    // the solid moves into the call, along with the id of the object it came from.
    for (auto& [id, solid] : solids)
        converted += Zel::addConverted(std::move(solid), id, replaces) == ErrorStatus::Ok;
    return converted;
}

}  // namespace

// Asks everything first, then filters the selection with convertibleOf and passes the rest to
// convert. Cancelling either the selection or the question about erasing ends the command before
// any drawing data is changed.
void ZelCoreCommands::convertTo3dSolids() {
    if (!userAcceptsView())
        return;
    ZelUiPrEntitySet selection(zelText(Text::kSelectToConvert));
    selection.addAllowedClass(ZelDbEntity::desc());
    selection.setRejectLocked(true);
    bool erasesObjects = false;
    if (selection.go() != PromptResult::Value ||
        Zelu::getYesNo(zelText(Text::kEraseSelected).c_str(), erasesObjects) != PromptResult::Value)
        return;
    XoDbDatabase* database = xodbWorkingDatabase();
    if (!zelBaseDatabaseData(zelBaseSession(), database))
        return;

    const XoDbObjectIdArray objects = convertibleOf(selection.selectedIds());
    const int converted = convert(objects, database, erasesObjects);
    zelPrint(Text::kSolidsMade, converted);
    // Counts against the filtered list, so objects already reported by convertibleOf don't appear
    // twice. With 7 objects left and 5 solids added, the message gets 2 and 7. The 2 include
    // solids that were made but couldn't be added.
    zelPrintSkipped(Text::kNoSolidsMade, objects.length() - converted, objects.length());
}
