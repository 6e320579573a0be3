// ZelCreateHLR creates a flat block with the visible lines of the selected objects.
#include "app/views/KernelDescriptor.h"
#include "base/app/VariableNames.h"
#include "base/data/Append.h"
#include "base/display/DisplayManager.h"
#include "base/display/StreamMakeEntities.h"
#include "base/session/Session.h"
#include "base/units/Ucs.h"
#include "graphics/hiddenlines/StreamPelkoHlr.h"
#include "host/db/Opened.h"
#include "host/db/entities/BlockReference.h"
#include "host/db/objects/Layout.h"
#include "ui/commands/core/CoreCommandTexts.h"
#include "ui/commands/core/CoreCommands.h"
#include "ui/prompts/PrEntitySet.h"
#include "ui/prompts/PromptValues.h"
#include "ui/prompts/utilities/PromptUtilities.h"
#include "util/documents/SysVarStack.h"
#include "util/text/CoreTexts.h"

using Volo::ErrorStatus;
namespace Text = ZelCoreCommandText;

namespace {

// The user's answers, complete only if no prompt was cancelled.
struct Request {
    XoDbObjectIdArray objects;
    // In world coordinates, already converted from the UCS.
    XoGePoint3d insertionPoint;
    bool liesInPlan = true;  // otherwise the block faces the viewer
};

// A copy of the current view's camera and size, so that drawing and placing the block work from
// the same values. Position minus target points toward the viewer.
struct View {
    XoGePoint3d position, target;
    XoGeVector3d up;
    bool isPerspective = false;
    XoDbObjectId viewport;
    double width = 0, height = 0, twist = 0;
};

// Switches a layer off for the length of a scope, if it exists and is on.
class LayerOffScope {
public:
    // Remembers whether this object did the switching. A layer that is missing, already off or not
    // changeable gives false, and the destructor then leaves it alone.
    explicit LayerOffScope(XoDbObjectId layer) : m_layer(layer), m_wasSwitched(switchOff(true)) {}
    ~LayerOffScope() {
        if (m_wasSwitched)
            switchOff(false);
    }
    // A copy would switch the layer on again while the original scope still needs it off.
    LayerOffScope(const LayerOffScope&) = delete;
    LayerOffScope& operator=(const LayerOffScope&) = delete;

private:
    // Returns true only if the state really changed. Being in the requested state already counts
    // as false, which keeps a layer that the user had switched off from being switched on at the
    // end.
    bool switchOff(bool isOff) const {
        const XoDbOpened<XoDbLayerTableRecord> layer(m_layer, XoDb::OpenMode::ForWrite);
        return layer && layer->isOff() != isOff && layer->setOff(isOff) == ErrorStatus::Ok;
    }

    // Must stay declared before m_wasSwitched, whose initializer calls switchOff and reads this
    // id.
    XoDbObjectId m_layer;
    bool m_wasSwitched;
};

// Asks for the objects, the insertion point and the orientation, in this order. A cancel at any
// prompt returns nothing, so the caller never sees half an answer.
std::optional<Request> askForRequest() {
    ZelUiPrEntitySet selection;
    if (selection.go() != PromptResult::Value)
        return std::nullopt;
    ZelUiPromptPoint place(zelText(Text::kBlockInsertionPoint));
    if (place.go() != PromptResult::Value)
        return std::nullopt;
    // The prompt returns the point in the current UCS, while the block reference is positioned in
    // world coordinates.
    Request request{selection.selectedIds(), Zel::ucsToWcs(place.point)};
    if (Zelu::getYesNo(zelText(Text::kInsertInPlan).c_str(), request.liesInPlan, true) != PromptResult::Value)
        return std::nullopt;
    return request;
}

// Reads the camera through a temporary view that is set from the current viewport, and takes size
// and twist from system variables. Any failure returns nothing.
std::optional<View> currentView() {
    // Declared before the view so that it is destroyed after it; the view was created with this
    // kernel.
    const ZelGsKernelHolder kernel;
    XoGsManager& manager = *xogsGetManager();
    // The manager created the view and must also delete it, so a plain delete would be wrong here.
    const auto deleteView = [&](XoGsView* view) { manager.deleteView(view); };
    const std::unique_ptr<XoGsView, decltype(deleteView)> copy(manager.createView(kernel.kernel()), deleteView);
    if (!copy || !manager.setViewFromViewport(copy.get(), 0))
        return std::nullopt;

    View view{copy->position(), copy->target(), copy->upVector(), copy->isPerspective(), xoedGetCurViewportObjectId()};
    XoGePoint2d screen;
    if (Zelu::getSysVar(Zel::Variable::kScreenSize, screen) != ErrorStatus::Ok ||
        Zelu::getSysVar(Zel::Variable::kViewHeight, view.height) != ErrorStatus::Ok ||
        Zelu::getSysVar(Zel::Variable::kViewTwist, view.twist) != ErrorStatus::Ok)
        return std::nullopt;
    // Only the height is available as a variable, so the width follows from the proportions of the
    // screen. A screen of 1600 by 800 with a view height of 10 gives a width of 20.
    view.width = screen.x * view.height / screen.y;
    return view;
}

// A configuration set for the viewport itself wins over the drawing's current one. The id is null
// if the drawing has no display manager.
XoDbObjectId configurationOf(const View& view, XoDbDatabase* database) {
    ZelDisplayManager* manager = zelBaseDisplayManager(zelBaseSession(), database);
    if (!manager)
        return {};
    const XoDbObjectId own = manager->ownConfigurationOf(view.viewport);
    return own.isNull() ? manager->currentConfiguration() : own;
}

// Sends the visible objects through the hidden line stream, whose output collects the resulting
// entities in `made`. Camera, view and configuration are set before the first object is streamed.
ErrorStatus drawHiddenLines(const XoDbObjectIdArray& objects, const View& view, XoDbDatabase* database,
                            ZelStreamMakeEntities::Entities& made) {
    const XoDbOpened<ZelDbDispRepConfig> configuration(configurationOf(view, database));
    if (!configuration)
        return configuration.status();
    // The stream keeps a pointer to this output, so the output is declared first and outlives it.
    ZelStreamMakeEntities output(database, made);
    ZelStreamPelkoHlr stream(database, &output);
    stream.setStreamSwitch2(true);
    stream.setCamera(view.position, view.target, view.up, view.width, view.height, view.isPerspective);
    stream.setView(view.viewport, (view.position - view.target).normal());
    stream.initRenderer();
    stream.pushOption(true);
    stream.pushContext(configuration.get());

    // Keeps the layer of the dimensions' definition points out of the drawing. The scope lasts
    // until the return expression has been evaluated, so the layer is still off while the results
    // are computed.
    const LayerOffScope definitionPoints(xodbLayerId(*database, L"Defpoints"));
    for (const XoDbObjectId id : objects)
        if (const XoDbOpened<XoDbEntity> entity(id); entity && entity->isVisible())
            stream.streamEntity(entity.get(), true);
    // A stream without results is not an error: the status is Ok and finish() isn't called.
    return stream.getResults() ? output.finish() : ErrorStatus::Ok;
}

// Takes ownership of the entity. If it isn't a block reference, it is deleted on return and
// WrongClass is reported.
ErrorStatus placeBlock(std::unique_ptr<XoDbEntity> made, const Request& request, const View& view) {
    auto* reference = xoCast<XoDbBlockReference>(made.get());
    if (!reference)
        return ErrorStatus::WrongClass;
    // Turns the block's plane toward the viewer. Otherwise the reference keeps the normal it was
    // made with.
    if (!request.liesInPlan)
        reference->setNormal((view.position - view.target).normal());
    // The sign is reversed to turn the block against the twist of the view: a twist of 0.5 gives a
    // rotation of -0.5.
    reference->setRotation(-view.twist);
    reference->setPosition(request.insertionPoint);
    return Zel::appendToCurrentSpace(std::move(made));
}

}  // namespace

void ZelCoreCommands::createHiddenLineBlock() {
    XoDbDatabase* database = xodbWorkingDatabase();
    if (!zelBaseDatabaseData(zelBaseSession(), database))
        return;
    const std::optional<Request> request = askForRequest();
    const std::optional<View> view = request ? currentView() : std::nullopt;
    if (!view)
        return;
    ZelStreamMakeEntities::Entities made;
    ErrorStatus status = drawHiddenLines(request->objects, *view, database, made);
    // Places the result only if it is a single entity. Any other number leaves the drawing
    // unchanged with the status still Ok.
    if (status == ErrorStatus::Ok && made.size() == 1)
        status = placeBlock(std::move(made.front()), *request, *view);
    zelBaseReportStatus(status);
}
