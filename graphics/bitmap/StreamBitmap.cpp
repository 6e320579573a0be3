/*
 * Draws line segments given in world coordinates into its own raster device, through a software
 * camera. beginFromView clears the picture and aims the camera; after that each segment passes
 * through the matrix, the clipping and the mapping to pixels before the device draws it. The
 * fitting methods change only the camera, not what is already drawn, so they have to run before
 * the segments they are meant for. The methods at the end read a view and leave the camera alone.
 */
#include "graphics/bitmap/StreamBitmap.h"

#include "graphics/bitmap/ViewSettings.h"
#include "host/db/Opened.h"
#include "host/gs/Screen.h"
#include "util/ClassAnnouncement.h"
#include "util/commands/TaskDialogs.h"

ZEL_CORE_CLASS_BODY(ZelStreamBitmap, ZelStreamVolo, xorxMake<ZelStreamBitmap>)

namespace {

constexpr double kExtentsMarginInPixels = 3;
// The limit is applied before the conversion, since a double that does not fit an int has no
// defined result there.
constexpr double kFarthestPixel = 1e9;  // Fits an int.

std::optional<ZelViewSettings> viewOf(const XoDbDatabase* database) {
    if (!database)
        return {};
    // Only the working drawing is read as the current view; another one is read from its active
    // viewport record. Either way the result is empty if the view cannot be read.
    if (database == xodbWorkingDatabase()) {
        ZelViewSettings view;
        return ZelViewSettings::readCurrent(view) == Volo::ErrorStatus::Ok ? std::optional(view) : std::nullopt;
    }
    const XoDbOpened<XoDbViewportTableRecord> active(xodbGetCurVportTableRecordId(database));
    return active ? std::optional(ZelViewSettings::ofRecord(*active)) : std::nullopt;
}

// Without a document this is the view from above.
ZelViewSettings currentView() {
    ZelViewSettings view{{}, XoGeVector3d::kYAxis, {}};
    ZelViewSettings::readCurrent(view);
    return view;
}

}  // namespace

ZelStreamBitmap::ZelStreamBitmap(XoDbDatabase* database, int32_t width, int32_t height)
    : ZelStreamVolo(database), m_device(width, height) {
    ZelStreamVolo::pushOption(false);
    // If the colors cannot be read, the background keeps its initial value.
    if (XoEdColorSettings colors; xoedGetCurrentColors(colors))
        m_background = ZelColor::ofColorRef(colors.modelBackground);
}

CBitmap* ZelStreamBitmap::bitmapHandle() const {
    return m_device.bitmap() ? m_device.bitmap()->handle() : nullptr;
}

ZelColor ZelStreamBitmap::currentColor() const {
    // What counts is whether an override is present, not its value, so an override with index 0
    // applies too.
    return ZelColor::ofColorRef(xoedGetRGB(m_overrideColor ? *m_overrideColor : currentColorIndex()));
}

// Returns nothing if the camera cannot project the point, as with w = 0 or a field without a size.
std::optional<CPoint> ZelStreamBitmap::pixelOf(const ZelGsPoint4d& point) {
    if (point.w == 0)
        return {};
    const double x = point.x / point.w * m_camera.screenScale().x + m_camera.screenOffset().x;
    const double y = point.y / point.w * m_camera.screenScale().y + m_camera.screenOffset().y;
    // Written as a negation so that NaN is refused as well: each comparison with it is false.
    if (!(std::abs(x) < kFarthestPixel && std::abs(y) < kFarthestPixel))
        return {};
    // The camera counts y from the bottom, the bitmap counts rows from the top. With a height of
    // 100, y = 0.5 gives row 99 and y = 99.5 gives row 0. The upper edge itself, y = 100, gives
    // row -1, which the bitmap skips.
    return CPoint{static_cast<int>(x), m_camera.viewportHeight() - 1 - static_cast<int>(y)};
}

int ZelStreamBitmap::lineSegment(const XoGePoint3d& start, const XoGePoint3d& end) {
    ZelGsPoint4d a(m_camera.viewMatrix(), start), b(m_camera.viewMatrix(), end);
    // In perspective the near plane is used even if front clipping is off. Points behind the eye
    // have a negative w, and the division would mirror them into the picture.
    if (ZelGsCamera::clipLine(a, b, m_camera.isPerspective() || m_camera.isFrontClipping(), m_camera.isBackClipping()))
        return 0;
    const std::optional<CPoint> from = pixelOf(a), to = pixelOf(b);
    if (from && to)
        m_device.drawLine(currentColor(), from->x, from->y, to->x, to->y);
    return 0;
}

// --- Setting up the camera ---

void ZelStreamBitmap::beginFromView() {
    m_device.fillRectangle(m_background, {0, 0, m_device.width(), m_device.height()});
    // The viewport must be set before the view is read, because the scale is derived from its
    // size. If the drawing has no readable view, the camera keeps its former parameters.
    m_camera.setViewportRect({0, m_camera.viewportY(), m_device.width(), m_device.height()});
    setCameraFromView(database(), false);
    m_camera.update();
}

void ZelStreamBitmap::setScale(double pixelsPerUnit) {
    m_camera.setPixelsPerUnit(pixelsPerUnit, pixelsPerUnit);
    // The field is what the viewport covers at this scale: 400 pixels at 2 per unit make 200
    // units. A locked field size stays as it is.
    m_camera.setFieldWidth(m_camera.viewportWidth() / pixelsPerUnit);
    m_camera.setFieldHeight(m_camera.viewportHeight() / pixelsPerUnit);
}

void ZelStreamBitmap::setCameraFromView(XoDbDatabase* drawing, bool useScreenScale) {
    const std::optional<ZelViewSettings> view = viewOf(drawing);
    if (!view)
        return;
    view->aim(m_camera);
    const double viewWidth = view->data.width, viewHeight = view->data.height;
    const double width = m_camera.viewportWidth(), height = m_camera.viewportHeight();
    if (useScreenScale) {
        m_camera.setFocalLength(view->focalLengthFor(viewWidth, viewHeight));
        // Takes the scale from the view's own height in pixels, so a bitmap of another size shows
        // more or less of the drawing at the same scale.
        setScale(view->heightInPixels / viewHeight);
    } else {
        // The smaller ratio lets the whole view fit. A view of 20 x 10 in 400 x 300 pixels gets
        // the scale 20, not 30, and the field grows to 20 x 15. The focal length is therefore
        // computed for that larger field, not for the view's size.
        const double scale = std::min(width / viewWidth, height / viewHeight);
        m_camera.setFocalLength(view->focalLengthFor(width / scale, height / scale));
        setScale(scale);
    }
}

void ZelStreamBitmap::fitPerspective(const XoGePoint3d& center, const XoGeVector3d& size, double marginInPixels) {
    const double across = (marginInPixels / m_camera.pixelsPerUnitX() + size.x) / m_camera.fieldWidth();
    const double upright = (marginInPixels / m_camera.pixelsPerUnitY() + size.y) / m_camera.fieldHeight();
    // The field is measured at the focal length and grows in proportion to the distance. A box 10
    // wide, with a field of 2, a focal length of 1 and no margin, needs its front face at 5. The
    // target is the centre of the box, so half the depth is added: a depth of 4 gives 7.
    const double distance = size.z / 2 + std::max(across, upright) * m_camera.focalLength();
    m_camera.setTarget(center);
    m_camera.setViewCenter(center);
    // The length of the direction is the distance of the eye from the target, so this moves the
    // eye without turning the view.
    m_camera.setViewDirection(m_camera.viewDirection().normal() * distance);
}

void ZelStreamBitmap::fitParallel(const XoGePoint3d& center, const XoGeVector3d& size, double marginInPixels) {
    // The margin is the total for both sides: 103 pixels less 3 leave 100, which gives a box 10
    // wide the scale 10.
    const double scale = std::min((m_camera.viewportWidth() - marginInPixels) / size.x,
                                  (m_camera.viewportHeight() - marginInPixels) / size.y);
    if (!(scale > 0)) {  // The margin leaves no room for the box.
        Zelu::taskDialog(L"Error while computing extents!", Zelu::DialogStyle::kOk);
        return;
    }
    m_camera.setViewCenter(center);
    setScale(scale);
}

void ZelStreamBitmap::fitToBox(const XoGePoint3d& center, double width, double height, double depth,
                               double marginInPixels) {
    // The parallel fit divides by both sizes. A box without width or height leaves the camera
    // unchanged in either projection.
    if (width == 0 || height == 0)
        return;
    if (m_camera.isPerspective())
        fitPerspective(center, {width, height, depth}, marginInPixels);
    else
        fitParallel(center, {width, height, depth}, marginInPixels);
    m_camera.update();
}

void ZelStreamBitmap::zoomExtents() {
    const XoGeVector3d size = m_extents.size();
    // The depth matters only in perspective, where it moves the eye back.
    fitToBox(m_extents.centre(), size.x, size.y, size.z, kExtentsMarginInPixels);
}

// --- Reading views ---

XoGePoint3d ZelStreamBitmap::getViewTarget() {
    // Nothing is kept between calls: each reader without a parameter reads the current view again.
    return currentView().data.target;
}

XoGePoint3d ZelStreamBitmap::getViewTarget(const XoDbAbstractViewTableRecord& record) {
    return record.view().target;
}

XoGeVector3d ZelStreamBitmap::getViewDirection() {
    return currentView().data.direction;
}

XoGeVector3d ZelStreamBitmap::getViewDirection(const XoDbAbstractViewTableRecord& record) {
    return record.view().direction;
}

XoGeVector3d ZelStreamBitmap::getViewUpVector() {
    return currentView().up;
}

XoGeVector3d ZelStreamBitmap::getViewUpVector(const XoGeVector3d& direction) {
    return ZelViewSettings::upVectorOf(direction);
}

XoGeVector3d ZelStreamBitmap::getViewUpVector(const XoDbAbstractViewTableRecord& record) {
    // The up vector and the centre are taken from the converted settings, whereas the target and
    // the direction come straight from the record.
    return ZelViewSettings::ofRecord(record).up;
}

XoGePoint3d ZelStreamBitmap::getViewCenter() {
    return currentView().center;
}

XoGePoint3d ZelStreamBitmap::getViewCenter(const XoDbAbstractViewTableRecord& record) {
    return ZelViewSettings::ofRecord(record).center;
}
