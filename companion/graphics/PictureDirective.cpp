// Saves what the screen would show: the model, or a sheet with the model in its viewports, and above it the temporary
// graphics, such as the differences that COMPARE has found.
#include "graphics/bitmap/StreamBitmap.h"
#include "graphics/bitmap/ViewSettings.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/db/entities/Viewport.h"
#include "host/db/objects/AnnotationScales.h"
#include "host/db/objects/Layout.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/ed/script/ScriptEntries.h"
#include "host/ge/PlanarEdge.h"
#include "host/gi/TransientManager.h"
#include "host/gs/Screen.h"
#include "host/gs/ViewState.h"
#include "system/files/Path.h"
#include "system/process/Output.h"
#include "util/images/Bitmaps.h"

namespace {

// A picture of 8192 x 8192 pixels with four bytes each already takes 256 MiB.
constexpr int64_t kLargestSize = 8192;
constexpr uint16_t kBitsWithoutAlpha = 24;  // The device never writes the fourth byte of a pixel.

// The range is tested on the 64-bit value, so the cast at the end cannot lose digits: 8192 passes,
// while 0 and 8193 end in an error.
int32_t sizeInPixels(const XoScriptArguments& arguments, size_t index) {
    const int64_t size = arguments.integer(index);
    if (size < 1 || size > kLargestSize)
        throw XoScriptError{xoFormat(L"width and height must lie between 1 and %d", kLargestSize)};
    return static_cast<int32_t>(size);
}

void drawBlock(ZelStreamBitmap& stream, XoDbObjectId id) {
    const XoDbOpened<XoDbBlockTableRecord> block(id);
    xoScriptRequire(block.status());
    stream.streamBlockRecord(block.get());
}

// Draws the temporary graphics of a viewport.
void drawTransients(ZelStreamBitmap& stream, int viewportNumber, bool isCurrent) {
    // Graphics that name no viewport go to the current one only. Graphics that name some go to
    // each of those, current or not.
    if (const XoGiTransientManager* const manager = xogiGetTransientManager())
        for (const XoGiTransientManager::Shown& shown : manager->shown())
            if (shown.viewports.isEmpty() ? isCurrent : shown.viewports.contains(viewportNumber))
                stream.drawDrawable(shown.drawable);
    // The screen's vectors are drawn with the current viewport only. Otherwise a sheet with
    // several viewports would repeat them in each.
    if (!isCurrent)
        return;
    for (const XoGsScreen::Vector& vector : XoGsScreen::of(stream.database()).vectors()) {
        // The exclusive-or marker is replaced by white before it is pushed as a colour.
        stream.pushColor(vector.color == XoGsScreen::kExclusiveOr ? int{XoCmColor::kWhite} : vector.color);
        stream.drawLineSegment(vector.from, vector.to);
        stream.popColor();
    }
}

// A sheet as it lies in the picture. Pixels are counted from the lower left corner.
class SheetPicture {
public:
    SheetPicture(ZelStreamBitmap& stream, XoDbDatabase& drawing) : m_stream(stream), m_drawing(drawing) {
        // The camera must already know the size of the picture, so beginFromView() has to run
        // before this object is made. The size is kept in m_all, because drawSpace() later changes
        // the camera for each viewport.
        const ZelGsCamera& camera = *stream.camera();
        m_all.add(XoGePoint2d());
        m_all.add(XoGePoint2d(camera.viewportWidth(), camera.viewportHeight()));
    }

    // The models are drawn first and the sheet last, so that the linework of the sheet lies above
    // what its viewports show.
    void draw() {
        const XoDbOpened<XoDbLayout> layout(xodbLayoutManager().currentLayout(&m_drawing));
        // A layout that did not open gives a null id here, so the one test of the sheet's status
        // covers both failures.
        const XoDbOpened<XoDbViewport> sheet(layout ? layout->overallViewportId() : XoDbObjectId());
        xoScriptRequire(sheet.status());
        const XoGePoint2d screen = XoGsViewState::screenSize();
        XoDbViewData view = sheet->view();
        // The height of the view is kept and the width follows the proportions of the screen: a
        // view 10 high on a screen of 1600 x 800 becomes 20 wide.
        view.width = view.height * screen.x / screen.y;
        // The smaller scale lets the whole view fit. A view of 20 x 10 in a picture of 800 x 600
        // gives min(40, 60) = 40 pixels per unit, and the spare height shows more of the sheet.
        m_pixelsPerUnit = std::min(m_all.maxX / view.width, m_all.maxY / view.height);
        m_centre = view.centre;
        // The overall viewport shows the sheet itself, which is drawn after the loop, so it is
        // skipped here.
        for (const XoDbObjectId id : layout->viewports())
            if (const XoDbOpened<XoDbViewport> viewport(id); viewport && viewport->isOn() && id != sheet->id())
                drawModelIn(*viewport);
        drawSpace(*sheet, layout->blockId(), view, m_pixelsPerUnit, m_all.centre(), m_all);
    }

private:
    // Draws the part of the viewport that lies inside the picture.
    void drawModelIn(const XoDbViewport& viewport) {
        // With 40 pixels per unit and the view centred at (10, 5), a viewport centred at (12, 6)
        // has its middle at (400 + 80, 300 + 40) = (480, 340) in a picture of 800 x 600.
        const XoGePoint2d middle = m_all.centre() + (viewport.centerPoint().convert2d() - m_centre) * m_pixelsPerUnit;
        const XoGeVector2d toCorner = XoGeVector2d(viewport.width(), viewport.height()) * (m_pixelsPerUnit / 2);
        const XoGePoint2d from = middle - toCorner, to = middle + toCorner;
        XoGeBox2d visible;
        visible.minX = std::max(from.x, m_all.minX), visible.minY = std::max(from.y, m_all.minY);
        visible.maxX = std::min(to.x, m_all.maxX), visible.maxY = std::min(to.y, m_all.maxY);
        if (visible.minX >= visible.maxX || visible.minY >= visible.maxY)
            return;
        XoDbViewData view = viewport.view();
        // The scale comes from the height alone and the width is made to match it, so that a unit
        // is as long across as it is up. A viewport 200 pixels high with a view 50 units high gets
        // 4 pixels per unit.
        const double pixelsPerUnit = 2 * toCorner.y / view.height;
        view.width = 2 * toCorner.x / pixelsPerUnit;
        drawSpace(viewport, m_drawing.modelSpaceId(), view, pixelsPerUnit, middle, visible);
    }

    // `middle` is where the picture shows the centre of the view.
    void drawSpace(const XoDbViewport& viewport, XoDbObjectId space, const XoDbViewData& view, double pixelsPerUnit,
                   const XoGePoint2d& middle, const XoGeBox2d& visible) {
        ZelGsCamera& camera = *m_stream.camera();
        const ZelViewSettings parameters = ZelViewSettings::ofView(view);
        parameters.aim(camera);
        camera.setFocalLength(parameters.focalLengthFor(view.width, view.height));
        // Where the picture cuts a viewport off, the centre of the visible part is not the centre
        // of the view. A viewport from -100 to 300 has its middle at 100, but its visible part
        // from 0 to 300 is centred at 150; at 4 pixels per unit the camera must move 12.5 units to
        // the right.
        const XoGeVector2d shift = (visible.centre() - middle) / pixelsPerUnit;
        // In a plan view, up is Y and the direction is Z, and their cross product is X. With the
        // operands swapped, the shift would go to the left.
        const XoGeVector3d right = parameters.up.crossProduct(view.direction.normal());
        // In a perspective view the shift grows with the distance: a direction of length 100 and a
        // focal length of 50 double it.
        const double atTarget = view.isPerspective ? view.direction.length() / camera.focalLength() : 1;
        camera.setViewCenter(camera.viewCenter() + (right * shift.x + parameters.up * shift.y) * atTarget);
        const XoGeVector2d size(visible.maxX - visible.minX, visible.maxY - visible.minY);
        camera.setFieldWidth(size.x / pixelsPerUnit);
        camera.setFieldHeight(size.y / pixelsPerUnit);
        camera.update();
        camera.screenScale() = size / 2;
        camera.screenOffset() = visible.centre().asVector();

        // Lives to the end of the function, so that both the block and the temporary graphics are
        // drawn under it.
        const XoDbDrawnViewportScope annotationScale(viewport.id());
        m_stream.setView(viewport.id(), view.direction);
        drawBlock(m_stream, space);
        drawTransients(m_stream, viewport.number(), viewport.id() == xoedGetCurViewportObjectId());
    }

    ZelStreamBitmap& m_stream;
    XoDbDatabase& m_drawing;
    XoGeBox2d m_all;
    XoGePoint2d m_centre;  // of the view, on the sheet
    // Of the sheet, not of a model. draw() sets it, and m_centre, before drawModelIn() reads them.
    double m_pixelsPerUnit = 1;
};

void savePicture(const XoScriptArguments& arguments) {
    const std::wstring& path = arguments.word(0);
    if (!xoEqualNoCase(XoPath::extension(path), L".bmp"))
        throw XoScriptError{L"the name of the picture must end with .bmp"};
    const int32_t width = sizeInPixels(arguments, 1), height = sizeInPixels(arguments, 2);
    XoDbDatabase& drawing = xoScriptDrawing();

    ZelStreamBitmap stream(&drawing, width, height);
    stream.beginFromView();
    if (!stream.bitmapHandle())
        throw XoScriptError{L"the picture is too large"};
    // This is a reference, so the count at the end sees the finished pixels. The background is
    // copied now, while nothing has been drawn yet.
    const std::vector<uint32_t>& pixels = stream.bitmapHandle()->image()->pixels;
    const uint32_t background = pixels.front();
    // With TileMode on, model space fills the picture, seen by the camera as beginFromView() left
    // it, and its viewport counts as the current one.
    if (drawing.header().integer(XoDbSetting::TileMode)) {
        drawBlock(stream, drawing.modelSpaceId());
        drawTransients(stream, XoGsViewState::current(&drawing).viewportNumber, true);
    } else {
        SheetPicture(stream, drawing).draw();
    }
    stream.flush();

    ZelDib dib = Zelu::bitmapToDib(stream.bitmapHandle(), 0, kBitsWithoutAlpha);
    if (Zelu::saveDib(path.c_str(), dib) != Zelu::DibResult::Written)
        throw XoScriptError{L"cannot write " + path};
    // What is drawn in the very colour of the background is not counted.
    const auto drawn = std::count_if(pixels.begin(), pixels.end(), [&](uint32_t pixel) { return pixel != background; });
    xoutPrintf(L"\npicture %s: %d x %d, %d pixels drawn\n", path, width, height, drawn);
}

const XoScriptDirective kPicture(L"picture FILE WIDTH HEIGHT",
                                 L"Saves what the screen shows as a wireframe \".bmp\" file.", &savePicture);

}  // namespace
