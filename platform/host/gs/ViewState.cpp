/*
 * Reads the view of a viewport into a plain state, converts between world, display and pixel
 * coordinates with it, and writes it back. A viewport can be an entity on a sheet or a record of
 * the Model tab; read() handles both and remembers the id, which store() needs. Changes to a
 * state, such as those by zoomTo(), reach the drawing only through store(). The screen size is
 * shared by all states.
 */
#include "host/gs/ViewState.h"

#include "host/db/Database.h"
#include "host/db/EventSink.h"
#include "host/db/Opened.h"
#include "host/db/entities/Viewport.h"
#include "host/db/objects/Layout.h"
#include "host/db/tables/Styles.h"
#include "host/ge/Plane.h"
#include "host/gs/GraphicsManager.h"

static XoGePoint2d screenSizeInPixels(1000, 800);

static constexpr int kCurrentViewport = 0, kOverallViewport = 1, kModelTabViewport = 2;  // viewport numbers

// Returns the height of a floating viewport in pixels, which depends on how the sheet is zoomed.
static double heightInPixels(const XoDbViewport& viewport) {
    // Zero makes pixelSize() and sizeInPixels() use the screen size. This also ends a recursion,
    // because reading the sheet below calls this function again for the overall viewport.
    if (viewport.number() == kOverallViewport)
        return 0;
    XoGsViewState sheet;
    const bool isOnSheet = XoGsViewState::readNumber(viewport.database(), kOverallViewport, sheet) && sheet.height > 0;
    // A viewport 100 units high on a sheet that shows 400 units on a screen of 800 pixels is 200
    // pixels high.
    return isOnSheet ? viewport.height() / sheet.height * XoGsViewState::screenSize().y : 0;
}

XoGsViewState XoGsViewState::current(XoDbDatabase* database) {
    XoGsViewState state;
    if (!database)
        database = xodbWorkingDatabase();
    if (database)
        read(xodbCurrentViewId(database), state);
    return state;
}

bool XoGsViewState::read(XoDbObjectId viewport, XoGsViewState& state) {
    const XoDbOpened<XoDbObject> object(viewport);
    const XoDbViewData* data = object ? xodbViewData(object.get()) : nullptr;
    if (!data)
        return false;
    // Clears what an earlier read left, since the view data fills only the base part. This happens
    // after the last check, so a failed read doesn't change the state.
    state = {};
    static_cast<XoDbViewData&>(state) = *data;
    state.viewportId = viewport;
    if (const auto* entity = xoCast<XoDbViewport>(object.get())) {
        state.viewportNumber = entity->number();
        // The qualifier is needed because the member of the same name hides the function.
        state.heightInPixels = ::heightInPixels(*entity);
    } else if (const auto* record = xoCast<XoDbViewportTableRecord>(object.get())) {
        state.viewportNumber = record->number();
    }
    return true;
}

static XoDbObjectId viewportWithNumber(const XoDbDatabase& database, int number) {
    if (number == kCurrentViewport)
        return xodbCurrentViewId(&database);
    const XoDbObjectId overall = paperSpaceViewportId(&database);
    // Answered before the tab is checked, so the overall viewport can also be read while the Model
    // tab is current.
    if (number == kOverallViewport)
        return overall;
    const bool isModelTab = database.header().integer(XoDbSetting::TileMode) != 0;
    if (isModelTab)
        return number == kModelTabViewport ? xodbGetCurVportTableRecordId(&database) : XoDbObjectId();
    if (const XoDbOpened<XoDbLayout> layout(xodbLayoutManager().currentLayout(&database)); layout)
        for (const XoDbObjectId id : layout->viewports())
            if (const XoDbOpened<XoDbViewport> viewport(id); viewport && viewport->number() == number)
                return id;
    return {};
}

bool XoGsViewState::readNumber(XoDbDatabase* database, int viewportNumber, XoGsViewState& state) {
    return database && read(viewportWithNumber(*database, viewportNumber), state);
}

static Volo::ErrorStatus write(XoDbObjectId viewport, const XoDbViewData& view) {
    // Changing the view doesn't change the contents of the viewport's layer.
    const XoDbOpened<XoDbObject> object(viewport, XoDb::OpenMode::ForWrite, {.onLockedLayer = true});
    return object ? xodbSetViewData(object.get(), view) : object.status();
}

Volo::ErrorStatus XoGsViewState::store() const {
    if (viewportId.isNull())
        return Volo::ErrorStatus::NotApplicable;
    XoDbDatabase* const database = viewportId.database();
    // Events are sent only for the current view; others are written silently.
    if (!database || viewportId != xodbCurrentViewId(database))
        return write(viewportId, *this);
    // Compares with the direction still stored in the drawing, so this has to come before the
    // write.
    const bool turns = !(current(database).direction - direction).isZeroLength();
    if (turns)
        xodbEventSink()->variableWillChange(database, L"VIEWDIR");
    const auto status = write(viewportId, *this);
    // Sent even if writing failed, so that each announcement of a change is followed by its end;
    // the last argument tells whether it succeeded. The event for the view follows only on
    // success.
    if (turns)
        xodbEventSink()->variableChanged(database, L"VIEWDIR", status == Volo::ErrorStatus::Ok);
    if (status == Volo::ErrorStatus::Ok)
        xodbEventSink()->viewChanged(database);
    return status;
}

XoGeVector3d XoGsViewState::viewDirection() const {
    // A state without a direction looks along the Z axis, so the axes below are defined for it
    // too.
    return direction.isZeroLength() ? XoGeVector3d::kZAxis : direction.normal();
}

XoGeVector3d XoGsViewState::rightVector() const {
    const auto z = viewDirection();
    // A positive twist turns the axes clockwise as seen by the viewer, so the picture turns the
    // other way. If the direction is Z and the orthogonal vector X, a twist of 90 degrees makes -Y
    // point right and X up.
    return XoGeContext::gOrthoVector(z).rotateBy(-twist, z);
}

XoGeVector3d XoGsViewState::upVector() const {
    return viewDirection().crossProduct(rightVector());
}

XoGePoint3d XoGsViewState::centrePoint() const {
    // The centre is in display coordinates, whose origin is the target.
    return displayToWorld() * XoGePoint3d(centre.x, centre.y, 0);
}

XoGeMatrix3d XoGsViewState::worldToDisplay() const {
    return displayToWorld().inverse();
}

XoGeMatrix3d XoGsViewState::displayToWorld() const {
    return XoGeMatrix3d().setCoordSystem(target, rightVector(), upVector(), viewDirection());
}

XoGeMatrix3d XoGsViewState::worldToPixels() const {
    const double pixels = 1 / pixelSize();
    // Moves the lower left corner of the view to the origin before scaling. With a width of 20 and
    // a centre at x = 5, the left edge is at -5 and the shift is 5.
    const XoGeVector3d toCorner(width / 2 - centre.x, height / 2 - centre.y, 0);
    return XoGeMatrix3d::scaling(pixels) * XoGeMatrix3d::translation(toCorner) * worldToDisplay();
}

double XoGsViewState::pixelSize() const {
    // A view 8 units high on 800 pixels gives 0.01 units per pixel.
    return height / (heightInPixels > 0 ? heightInPixels : screenSizeInPixels.y);
}

XoGePoint2d XoGsViewState::sizeInPixels() const {
    // The width follows from the proportions of the view: 200 pixels high with a view of 30 x 20
    // gives 300 x 200.
    return heightInPixels > 0 ? XoGePoint2d(heightInPixels * width / height, heightInPixels) : screenSizeInPixels;
}

XoGiViewInfo XoGsViewState::viewInfo() const {
    XoGiViewInfo info;
    info.number = viewportNumber;
    info.viewport = viewportId;
    info.direction = viewDirection();
    info.pixelSize = pixelSize();
    // With a 2D wireframe style, the view pointer keeps its default.
    if (visualStyle().type() != XoGiVisualStyle::k2dWireframe)
        info.view = xogsGetManager()->currentView(viewportNumber);
    return info;
}

XoGiVisualStyle XoGsViewState::visualStyle() const {
    XoGiVisualStyle style;
    // The result is ignored on purpose: without a record, the style stays at its default.
    xogsReadVisualStyle(visualStyleId, style);
    return style;
}

bool xogsReadVisualStyle(XoDbObjectId id, XoGiVisualStyle& style) {
    const XoDbOpened<XoDbVisualStyle> record(id);
    if (record)
        style = XoGiVisualStyle(record->type());
    return static_cast<bool>(record);
}

void XoGsViewState::zoomTo(const XoDbExtents& world, double room) {
    if (world.isEmpty() || !(width > 0) || !(height > 0))
        return;
    XoDbExtents box = world;
    box.transformBy(worldToDisplay());
    const auto size = box.size();
    const double aspect = width / height;
    // The room is added on both sides. With an aspect of 2, a box of 30 x 10 and a room of 0.1,
    // the larger of 10 and 15 is taken times 1.2, so the view becomes 36 x 18.
    const double needed = std::max(size.y, size.x / aspect) * (1 + 2 * room);
    centre = box.centre().convert2d();
    // A box without a size, such as that of a single point, only moves the centre and keeps the
    // zoom.
    if (needed > XoGeContext::gTol.equalPoint) {
        height = needed;
        width = needed * aspect;
    }
}

XoGePoint2d XoGsViewState::screenSize() {
    return screenSizeInPixels;
}

void XoGsViewState::setScreenSize(double width, double height) {
    // Smaller sizes and NaN are ignored, which keeps the divisor in pixelSize() above zero.
    if (width >= 1 && height >= 1)
        screenSizeInPixels = {width, height};
}
