// Services for views, coordinate systems, and the way objects are drawn.
#include "app/documents/CoreDocumentData.h"
#include "app/services/EditorServices.h"
#include "app/views/KernelDescriptor.h"
#include "app/views/ProgressiveUpdate.h"
#include "base/app/VariableNames.h"
#include "base/session/CommandMarks.h"
#include "base/session/Session.h"
#include "base/session/ViewState.h"
#include "base/units/Ucs.h"
#include "host/ap/DocumentManager.h"
#include "host/db/Database.h"
#include "host/db/entities/BlockReference.h"
#include "host/db/objects/Layout.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/ed/selection/Rollover.h"
#include "host/gi/TransientManager.h"
#include "host/gs/GraphicsManager.h"
#include "host/gs/Screen.h"
#include "host/gs/ViewState.h"
#include "host/rx/ResultBuffer.h"
#include "util/ClassAnnouncement.h"
#include "util/documents/Documents.h"
#include "util/documents/SysVarStack.h"
#include "util/view/Coordinates.h"

using Volo::ErrorStatus;

ZEL_CORE_CLASS_BODY(ZelAppEditorServicesVolo, ZelAppEditorServices, nullptr)

namespace {

// Returns the value of a system variable, or `value` if it can't be read.
template <class Value>
Value variable(const wchar_t* name, Value value) {
    // The status can be dropped because a failed read leaves the argument alone. The default also
    // fixes the type that is asked for: 0 reads a whole number, 0.0 a real one.
    Zelu::getSysVar(name, value);
    return value;
}

// Can return null, so callers must check the result before using it.
XoGsView* viewOf(int viewport) {
    return xogsGetManager()->currentView(viewport);
}

// One active clip plane is enough. A state that can't be read counts as not clipped.
bool isClipped(const XoGsView& view) {
    XoGsViewState state;
    return XoGsViewState::read(view.viewportId(), state) && (state.isFrontClipOn || state.isBackClipOn);
}

}  // namespace

ZelAppEditorServicesVolo::ZelAppEditorServicesVolo() = default;

// Hands the last direction and height to the base library while the service can still read them.
// The qualified names show which versions run: in a destructor, virtual calls don't reach a
// derived class, whose part is already gone.
ZelAppEditorServicesVolo::~ZelAppEditorServicesVolo() {
    zelBaseSetLastViewDirection(ZelAppEditorServicesVolo::getViewDirection());
    zelBaseSetLastViewHeight(ZelAppEditorServicesVolo::getViewHeight());
}

// --- The current view ---

XoDbObjectId ZelAppEditorServicesVolo::getCurrentViewportId() {
    return xoedGetCurViewportObjectId();
}
int ZelAppEditorServicesVolo::getCurrentViewportNumber() {
    // -1 marks a number that couldn't be read. The variant below gives 0 in that case.
    return variable(Zel::Variable::kViewportNumber, -1);
}
int ZelAppEditorServicesVolo::getCurrentViewportNumberOrZero() {
    return variable(Zel::Variable::kViewportNumber, 0);
}
XoGeVector3d ZelAppEditorServicesVolo::getViewDirection() {
    // Has length 1, as the cross products in getViewFrame need. The next method returns the same
    // direction with its length unchanged.
    return Zelu::viewDirection().normal();
}
XoGeVector3d ZelAppEditorServicesVolo::getViewDirectionUcsToWorld() {
    return Zelu::viewDirection();
}
XoGePoint3d ZelAppEditorServicesVolo::getViewCentre() {
    XoGePoint3d centre;
    // The variable holds UCS coordinates. Only a value that was really read is converted; after a
    // failure the default point is returned as it is.
    return Zelu::getSysVar(Zel::Variable::kViewCentre, centre) == ErrorStatus::Ok ? Zel::ucsToWcs(centre) : centre;
}
double ZelAppEditorServicesVolo::getViewHeight() {
    constexpr double kWithoutView = 100;
    return variable(Zel::Variable::kViewHeight, kWithoutView);
}
double ZelAppEditorServicesVolo::getViewTwist() {
    return variable(Zel::Variable::kViewTwist, 0.0);
}
double ZelAppEditorServicesVolo::resolveViewSize(double size) {
    return Zelu::viewRelativeSize(nullptr, size);
}
double ZelAppEditorServicesVolo::getPixelSize() {
    return Zelu::pixelSize();
}
int ZelAppEditorServicesVolo::getGripSize() {
    return variable(L"GRIPSIZE", 3);
}
XoGePoint2d ZelAppEditorServicesVolo::worldToDisplay(const XoGePoint3d& point) {
    return Zelu::wcsToDcs(point);
}
bool ZelAppEditorServicesVolo::isWorldUcs() {
    return variable(Zel::Variable::kUcsIsWorld, 0) != 0;
}
bool ZelAppEditorServicesVolo::isPaperSpaceViewportCurrent(XoDbDatabase* db) {
    return Zelu::isPaperSpaceActive(db);
}

// Computed from system variables, so no 3D view is needed.
ErrorStatus ZelAppEditorServicesVolo::getViewFrame(XoGePoint3d& centre, XoGeVector3d& xAxis, XoGeVector3d& upVector,
                                                   XoGeVector3d& direction, XoGePoint3d& corner1,
                                                   XoGePoint3d& corner2) {
    // The variable holds UCS coordinates, while the results are all in world coordinates.
    centre = Zel::ucsToWcs(variable(Zel::Variable::kViewCentre, centre));
    const XoGePoint2d screen = variable(Zel::Variable::kScreenSize, XoGePoint2d(1, 1));
    // The width follows from the shape of the screen: with 1600 by 800 pixels and a height of 10
    // it is 1600 * 10 / 800 = 20. The default height is 0 here, not the 100 of getViewHeight, so
    // that a missing view shows up in the test of the corners.
    const double height = variable(Zel::Variable::kViewHeight, 0.0), width = screen.x * height / screen.y;

    const XoGeVector3d towardsEye = getViewDirection();
    // Finds the up direction of a view without twist. Seen from above, with X as the perpendicular
    // vector, Z cross X gives Y.
    const XoGeVector3d unturned = towardsEye.crossProduct(towardsEye.perpVector().normal()).normal();
    // A twist turns the picture, so the up direction turns the opposite way in the drawing, hence
    // the minus. For the view from above, Z cross Y gives -X, which is the left.
    const XoGeVector3d up = unturned.rotateBy(-getViewTwist(), towardsEye), left = towardsEye.crossProduct(up);
    const XoGeVector3d toCorner = up * (height / 2) + left * (width / 2);
    // The first corner is the upper left and the second the lower right. With a height of 10 and a
    // width of 20, seen from above, they lie at (-10, 5) and (10, -5) from the centre.
    corner1 = centre + toCorner;
    corner2 = centre - toCorner;
    // Equal corners mean a view without size. By now the centre and the corners are already set,
    // but the three vectors are not.
    if (corner1.isEqualTo(corner2))
        return ErrorStatus::InvalidInput;
    xAxis = -left;
    upVector = up;
    direction = towardsEye;
    return ErrorStatus::Ok;
}

// --- 3D views ---

ErrorStatus ZelAppEditorServicesVolo::getViewMatrix(int viewport, bool& isPerspective, bool& isClipped,
                                                    XoGeMatrix3d& viewing) {
    // Set before the search, so it is defined even if there is no view. The other two results are
    // then left untouched.
    isClipped = false;
    const XoGsView* view = viewOf(viewport);
    if (!view)
        return ErrorStatus::NotApplicable;
    isPerspective = view->isPerspective();
    // The parameter hides the helper of the same name, so the call needs the `::`.
    isClipped = ::isClipped(*view);
    viewing = view->viewingMatrix();
    return ErrorStatus::Ok;
}

ErrorStatus ZelAppEditorServicesVolo::getViewParameters(int viewport, ZelViewParameters& out) {
    const XoGsView* view = viewOf(viewport);
    // As in getViewMatrix, this is the only member that is set when the view is missing.
    out.isClipped = false;
    if (!view)
        return ErrorStatus::NotApplicable;
    out.isPerspective = view->isPerspective();
    out.isClipped = isClipped(*view);
    out.position = view->position();
    out.target = view->target();
    out.upVector = view->upVector();
    out.viewing = view->viewingMatrix();
    out.projection = view->projectionMatrix();
    out.screen = view->screenMatrix();
    // No transformation of an object is known here, so object coordinates are taken to be world
    // coordinates.
    out.worldToDevice = out.objectToDevice = view->worldToDeviceMatrix();
    return ErrorStatus::Ok;
}
ErrorStatus ZelAppEditorServicesVolo::getCurrentViewParameters(ZelViewParameters& out) {
    return getViewParameters(getCurrentViewportNumber(), out);
}

ErrorStatus ZelAppEditorServicesVolo::queryGraphicsView(int viewport, XoGePoint2d& lowerLeft, XoGePoint2d& upperRight,
                                                        bool inPixels) {
    const XoGsView* view = viewOf(viewport);
    if (!view)
        return ErrorStatus::NotApplicable;
    const XoGeMatrix3d toWanted = inPixels ? view->screenMatrix() : XoGeMatrix3d();
    // In pixels, the corners are those of the square from -1 to 1, which the screen matrix maps to
    // the device. Otherwise the matrix is the identity and the corners lie around the middle of
    // the view: a field of 20 by 10 gives (-10, -5) and (10, 5).
    const XoGeVector2d half = inPixels ? XoGeVector2d(1, 1) : XoGeVector2d(view->fieldWidth(), view->fieldHeight()) / 2;
    lowerLeft = (toWanted * XoGePoint3d(-half.x, -half.y, 0)).convert2d();
    upperRight = (toWanted * XoGePoint3d(half.x, half.y, 0)).convert2d();
    return ErrorStatus::Ok;
}

// The result is the position of the camera as a vector from the origin, not its direction. If
// there is no view and none can be created, `out` keeps its value.
XoGeVector3d& ZelAppEditorServicesVolo::getViewCameraVector(XoGeVector3d& out) {
    const int viewport = getCurrentViewportNumber();
    if (const XoGsView* view = viewOf(viewport))
        return out = view->position().asVector();
    // Without a 3D view, a temporary one is set up from the viewport just to read its camera. The
    // holder is declared outside the `if`, so it outlives the view, which is deleted first.
    const ZelGsKernelHolder holder;
    if (XoGsView* view = xogsGetManager()->createView(holder.kernel(), viewport, getCurrentViewportId())) {
        xogsGetManager()->setViewFromViewport(view, viewport);
        out = view->position().asVector();
        xogsGetManager()->deleteView(view);
    }
    return out;
}

// --- Render modes ---

namespace {

// Render modes are the kinds of visual styles, 1 to 7, and two for output.
enum RenderMode : int { kWireframe = 1, kNoVisualStyle = 2, kFirstShaded = 4, kHiddenOnPaper = 8, kRendered = 9 };

// Returns the mode for rendering or plotting, or 0 when drawing on the screen.
int modeOfOutput(int regenerationType) {
    const ZelDocumentDataZelCore* data = ZelDocumentDataZelCore::ofDatabase(xodbWorkingDatabase());
    // Rendering is tested first, so it wins if both flags are set.
    if (data && data->renderInProgress)
        return kRendered;
    const bool isPlotted = data && data->plotInProgress;
    if (isPlotted && regenerationType == kXoGiRender)
        return kRendered;
    // A plot with another regeneration type also gives 0, so the caller then goes by the visual
    // style, as on the screen.
    return isPlotted && regenerationType == kXoGiHideOrShade ? kHiddenOnPaper : 0;
}

int renderModeOf(const XoGiCommonDraw* context) {
    if (!context)
        return kWireframe;
    // 0 is not a mode, so it can mean "no output" and lets the code go on to the view.
    if (const int mode = modeOfOutput(context->regenType()))
        return mode;
    const XoGsView* view = context->view();
    XoGiVisualStyle style;
    if (!view)
        return kWireframe;
    // A view whose style can't be read gives mode 2, whereas no view at all gives wireframe.
    return view->visualStyle(style) ? Zel::visualStyleKind(style) : kNoVisualStyle;
}

// Appends the references around the object being drawn, up to the first other object.
void appendReferences(const XoGiCommonDraw* context, XoDbObjectIdArray& ids) {
    if (!context)
        return;
    for (const XoGiPathLink& link : context->path()) {
        const auto* reference = xoCast<XoDbBlockReference>(link.drawable);
        // A link without a drawable still has its id. A drawable that is not a block reference
        // gets a null id on purpose, since that ends the walk below.
        const XoDbObjectId id = link.drawable ? (reference ? reference->id() : XoDbObjectId()) : link.id;
        // Stops rather than skips, so the ids form an unbroken chain from the start of the path.
        // Ids that the caller already had in the array stay there.
        if (id.isNull())
            return;
        ids.append(id);
    }
}

}  // namespace

static bool isShaded(const XoGsView* view, ZelAppEditorServicesVolo& services) {
    XoGePoint3d ignored;
    // Kinds from 4 up count as shaded, so 3 does not. The saved point itself is of no interest,
    // only whether there is one, and it can make the answer true even without a view.
    return (view && zelBaseVisualStyleKind(view) >= kFirstShaded) ||
           services.getRenderSavedPoint(ignored, xodbWorkingDatabase());
}
bool ZelAppEditorServicesVolo::isShadedViewportDraw(XoGiViewportDraw* context) {
    return context && isShaded(context->view(), *this);
}
bool ZelAppEditorServicesVolo::isShadedViewport(int viewport) {
    return isShaded(viewOf(viewport), *this);
}

int ZelAppEditorServicesVolo::getViewportRenderMode(int viewport, int regenerationType) {
    // Rendering and plotting come before the viewport's own style, as in renderModeOf.
    if (const int mode = modeOfOutput(regenerationType))
        return mode;
    // Viewport 0 stands for no view and gives wireframe.
    const XoGsView* view = viewport ? viewOf(viewport) : nullptr;
    const int kind = view ? zelBaseVisualStyleKind(view) : kWireframe;
    // When a wireframe view is regenerated for rendering, 1 becomes 2. Without a view the result
    // stays 1.
    return view && kind == kWireframe && regenerationType == kXoGiRender ? kNoVisualStyle : kind;
}
int ZelAppEditorServicesVolo::getViewportDrawRenderMode(XoGiViewportDraw* context) {
    return renderModeOf(context);
}
int ZelAppEditorServicesVolo::getWorldDrawRenderMode(XoGiWorldDraw* context) {
    return renderModeOf(context);
}
bool ZelAppEditorServicesVolo::hasViewportGraphicsView(XoGiViewportDraw* context) {
    return context && context->view();
}
bool ZelAppEditorServicesVolo::hasWorldGraphicsView(XoGiWorldDraw* context) {
    return context && context->view();
}
void ZelAppEditorServicesVolo::getDrawablePathIds(XoGiWorldDraw* context, XoDbObjectIdArray& ids) {
    appendReferences(context, ids);
}
void ZelAppEditorServicesVolo::getViewportDrawablePathIds(XoGiViewportDraw* context, XoDbObjectIdArray& ids) {
    appendReferences(context, ids);
}

// --- Colours and highlights ---

static uint8_t split(uint32_t color, uint8_t& red, uint8_t& green, uint8_t& blue) {
    // Red is in the lowest byte: 0xFF8040 gives red 64, green 128 and blue 255. The shift binds
    // more tightly than the `&`, so no parentheses are needed.
    red = color & 0xFF;
    green = color >> 8 & 0xFF;
    return blue = color >> 16 & 0xFF;
}

bool ZelAppEditorServicesVolo::getBackgroundColor(XoDbDatabase* db, XoCmColor& color) {
    XoEdColorSettings settings;
    if (!db || !xoedGetCurrentColors(settings))
        return false;
    // Model space and layouts have backgrounds of their own, and TileMode is 1 while the model tab
    // is current.
    const bool isModel = db->header().integer(XoDbSetting::TileMode) == 1;
    uint8_t red, green, blue;
    split(isModel ? settings.modelBackground : settings.layoutBackground, red, green, blue);
    color.setRGB(red, green, blue);
    return true;
}
uint8_t ZelAppEditorServicesVolo::getRgbOfColorIndex(int index, uint8_t& red, uint8_t& green, uint8_t& blue) {
    // The returned value is the blue part again.
    return split(xoedGetRGB(index), red, green, blue);
}

bool ZelAppEditorServicesVolo::isSelectionAnnoDisplay() {
    return variable(L"SELECTIONANNODISPLAY", 0) != 0;
}
bool ZelAppEditorServicesVolo::isHighlightedForRollover(const XoDbFullSubentPath& path) {
    // An empty path is ruled out first, since it would equal an empty rollover path and so count
    // as highlighted.
    return !path.objectIds.isEmpty() && XoEdRollover::current() == path;
}
int ZelAppEditorServicesVolo::getPreviewEffect() {
    return variable(L"PREVIEWEFFECT", 0);
}
int ZelAppEditorServicesVolo::getPreviewFaceEffect() {
    return variable(L"PREVIEWFACEEFFECT", 0);
}
void* ZelAppEditorServicesVolo::queryGraphicsConfig() {
    return Zelu::queryGraphicsConfig();
}

// --- Temporary graphics ---

ZelStreamGrDraw* ZelAppEditorServicesVolo::getDrawStream() {
    // Each call clears and returns the same member. A pointer from an earlier call therefore shows
    // the new contents, and the service keeps ownership.
    m_drawStream.reset();
    m_drawStream.setDatabase(xodbWorkingDatabase());
    return &m_drawStream;
}

bool ZelAppEditorServicesVolo::addTransientToView(XoGiDrawable* drawable, XoGsView* view) {
    enum { kTopmost = 4, kSubMode = 1 };
    // Without a view, the graphics go to the viewport that is current now.
    if (!view)
        view = viewOf(getCurrentViewportNumberOrZero());
    if (!view || !drawable)
        return false;
    if (XoGiTransientManager* transients = xogiGetTransientManager())
        transients->add(drawable, kTopmost, kSubMode, {view->viewportNumber()});
    view->update();
    return true;
}
// Pass the same view as when adding, since only its viewport is searched. If null is passed both
// times and another viewport has become current in between, the graphics are not found.
bool ZelAppEditorServicesVolo::eraseTransientFromView(XoGiDrawable* drawable, XoGsView* view) {
    if (!view)
        view = viewOf(getCurrentViewportNumberOrZero());
    if (!view || !drawable)
        return false;
    if (XoGiTransientManager* transients = xogiGetTransientManager())
        transients->erase(drawable, {view->viewportNumber()});
    view->update();
    return true;
}

int ZelAppEditorServicesVolo::startProgressiveUpdateTimer() {
    const XoApDocument* document = xoapCurrentDocument();
    // Without a document the update starts with a null view.
    return static_cast<int>(zelStartProgressiveUpdate(document ? document->view() : nullptr));
}

ErrorStatus ZelAppEditorServicesVolo::updateEntities(const XoDbObjectIdArray& ids) {
    ErrorStatus status = ErrorStatus::Ok;
    for (const XoDbObjectId id : ids) {
        // Starts empty for every id, so no name is carried over from the entity before. An entity
        // that can't be updated doesn't stop the loop, and an empty list gives Ok.
        XoDbEntityName name = {};
        xodbGetEntityName(name, id);
        status = xodbEntUpd(name) == XoResult::Normal ? ErrorStatus::Ok : ErrorStatus::InvalidInput;
    }
    return status;  // of the last entity
}
