/*
 * Checks the drawing of bitmaps from the bottom up: first the pixel device alone, then the
 * camera's arithmetic, and last the stream that draws entities and segments through both. Most
 * pixel results are turned into text by litPixels, so an expected picture is a short string of
 * coordinates. Row 0 is the top of an image, so a greater y in the drawing means a smaller row.
 * The stream tests need a host session for their view and entities, and they call beginFromView
 * before they draw.
 */
#include "graphics/bitmap/StreamBitmap.h"
#include "host/ed/Ucs.h"
#include "tests/graphics/DrawingTest.h"

namespace {

// Masks off the top byte of a pixel, so a pixel with only that byte set still counts as black.
constexpr uint32_t kColorBytes = 0xFFFFFF;
constexpr ZelColor kWhite{255, 255, 255};

// The pixels that are not black, row by row: "x,y x,y".
std::string litPixels(const XoImage& image) {
    // Scanning by rows makes the text independent of the order in which pixels were drawn, so a
    // line and its reverse can be compared.
    std::string text;
    for (int y = 0; y < image.height; ++y)
        for (int x = 0; x < image.width; ++x)
            if (image.at(x, y) & kColorBytes)
                text += (text.empty() ? "" : " ") + std::to_string(x) + "," + std::to_string(y);
    return text;
}

class Bitmap : public DrawingTest {
protected:
    static const XoImage& imageOf(const ZelStreamBitmap& stream) { return *stream.bitmapHandle()->image(); }
};

}  // namespace

TEST(BitmapDevice, WalksLinesInEveryOctantAndClipsThem) {
    // A pixel exactly between two columns goes to the one nearer the start. From (2, 0) to (0, 4)
    // the line is at x = 1.5 in row 1 and lights column 2, while the reverse line lights column 1
    // there. The last case starts and ends outside the 5 x 5 image and keeps only its diagonal.
    const struct {
        int x0, y0, x1, y1;
        const char* expected;
    } cases[] = {
        {2, 2, 2, 2, "2,2"},
        {0, 0, 3, 1, "0,0 1,0 2,1 3,1"},
        {3, 1, 0, 0, "0,0 1,0 2,1 3,1"},
        {2, 0, 0, 4, "2,0 2,1 1,2 1,3 0,4"},
        {0, 4, 2, 0, "2,0 1,1 1,2 0,3 0,4"},
        {-10, -10, 10, 10, "0,0 1,1 2,2 3,3 4,4"},
    };
    for (const auto& c : cases) {
        ZelBitmapDevice device(5, 5);
        device.drawLine(kWhite, c.x0, c.y0, c.x1, c.y1);
        EXPECT_EQ(litPixels(device.bitmap()->image()), c.expected);
    }
}

TEST(BitmapDevice, FillsCopiesAndResizes) {
    ZelBitmapDevice device(3, 2), other(2, 2);
    // The last two numbers are width and height: this rectangle covers columns -5 to -1 and
    // touches nothing.
    device.fillRectangle(kWhite, {-5, 0, 5, 2});
    EXPECT_EQ(litPixels(device.bitmap()->image()), "") << "entirely to the left";
    // Columns 2 to 10 and rows -1 to 0 leave just pixel (2, 0) inside the 3 x 2 image.
    device.fillRectangle(kWhite, {2, -1, 9, 2});
    // Marks the top byte to show that setPixel replaces only the colour below it, with red in the
    // highest of the three bytes.
    device.bitmap()->image().at(0, 1) = 0xAB000000;
    device.setPixel({1, 2, 3}, 0, 1);
    EXPECT_EQ(device.bitmap()->image().at(0, 1), 0xAB010203u);
    EXPECT_EQ(litPixels(device.bitmap()->image()), "2,0 0,1");

    // Copies columns 1 to 2 and rows 0 to 1 to (0, 1). Pixel (2, 0) arrives at (1, 1), the lit
    // pixel in column 0 is not in the source, and the second source row falls below the target.
    other.copyBitmap(*device.bitmap(), {1, 0, 2, 2}, 0, 1);
    EXPECT_EQ(litPixels(other.bitmap()->image()), "1,1");

    device.setFlag();
    EXPECT_FALSE(device.setSize(0, 4));
    // Setting the same size keeps the bitmap and the flag, while a new size drops both.
    EXPECT_TRUE(device.setSize(3, 2) && device.bitmap() && device.isFlagSet());
    EXPECT_TRUE(device.setSize(4, 4) && !device.bitmap() && !device.isFlagSet());
}

TEST(Camera, RefusesValuesAndLocksAFieldThatIsNotPositive) {
    ZelGsCamera camera;
    EXPECT_FALSE(camera.setViewDirection({}));
    EXPECT_TRUE(camera.setUpVector({0, 0, 5}));
    EXPECT_TRUE(camera.upVector().isZeroLength());
    // A width that is not positive is accepted once and then locks the field: the later 5 is
    // refused.
    EXPECT_TRUE(camera.setFieldWidth(-1));
    EXPECT_FALSE(camera.setFieldWidth(5));
    EXPECT_FALSE(camera.setViewport({0, 0, 32, 32}));
    camera.setPixelsPerUnit(4, 4);
    // At 4 pixels per unit the 40 rows give a field height of 10. The 100 columns would give a
    // width of 25, but the locked width stays at -1.
    EXPECT_TRUE(camera.setViewport({0, 0, 100, 40}));
    EXPECT_EQ(camera.fieldWidth(), -1);
    EXPECT_EQ(camera.fieldHeight(), 10);
}

TEST(Camera, ClipsAtItsPlanesAndInvertsItsView) {
    for (const bool isPerspective : {false, true}) {
        ZelGsCamera camera;
        camera.setPerspective(isPerspective);
        camera.setTarget({1, 2, 3});
        // The direction has length 10, so the eye is at (7, 2, 11). Clip distances count from the
        // target towards the eye: the front plane passes through (4, 2, 7) and the back plane
        // through (-2, 2, -1).
        camera.setViewDirection({6, 0, 8});
        camera.setUpVector({0, 0, 1});
        camera.setViewCenter({1, 2.5, 3});
        camera.setFrontClipOn(true);
        camera.setFrontClipDistance(5);
        camera.setBackClipOn(true);
        camera.setBackClipDistance(-5);
        camera.update();

        const ZelGsMatrix identity = camera.viewToWorld() * camera.worldToView();
        for (int i = 0; i < 16; ++i)
            EXPECT_NEAR(identity.entry[i / 4][i % 4], i / 4 == i % 4, 1e-12);
        EXPECT_NEAR(ZelGsPoint4d(camera.viewMatrix(), camera.viewCenter()).x, 0, 1e-12);

        // Along the line of sight, from behind the eye to far behind the target.
        ZelGsPoint4d a(camera.viewMatrix(), {13, 2, 19}), b(camera.viewMatrix(), {-11, 2, -13});
        // False means that part of the line remains. The ends then lie on the planes, at depth 0
        // in front and -1 at the back.
        ASSERT_FALSE(ZelGsCamera::clipLine(a, b, true, true));
        EXPECT_NEAR(a.z / a.w, 0, 1e-12);
        EXPECT_NEAR(b.z / b.w, -1, 1e-12);
        // Both ends are 20 and 30 units from the target on the eye's side, thus before the front
        // plane, and nothing is left.
        ZelGsPoint4d c(camera.viewMatrix(), {13, 2, 19}), d(camera.viewMatrix(), {19, 2, 27});
        EXPECT_TRUE(ZelGsCamera::clipLine(c, d, true, true));
    }
}

TEST_F(Bitmap, ZoomsToExtentsAndDrawsInTheLayersColor) {
    const XoDbObjectId line = addLine({0, 0, 0}, {10, 5, 0});
    write(line)->setLayerId(addLayer(L"Green", 3));
    ZelStreamBitmap stream(database(), 103, 53);
    stream.beginFromView();
    stream.addExtents({{0, 0, 0}, {10, 5, 0}});
    stream.zoomExtents();
    stream.streamEntity(read(line).get());

    // At 10 pixels per unit the line takes 100 x 50 steps, which leaves a border in an image of
    // 103 x 53. The field is the image size divided by that scale: 10.3 x 5.3.
    EXPECT_DOUBLE_EQ(stream.camera()->pixelsPerUnitX(), 10);
    EXPECT_DOUBLE_EQ(stream.camera()->fieldWidth(), 10.3);
    EXPECT_DOUBLE_EQ(stream.camera()->fieldHeight(), 5.3);
    const std::string lit = litPixels(imageOf(stream));
    // Each lit pixel has one comma in the text. 100 steps along x light 101 pixels, both ends
    // included.
    EXPECT_EQ(std::count(lit.begin(), lit.end(), ','), 101);
    EXPECT_EQ(imageOf(stream).at(1, 51) & kColorBytes, 0x00FF00u);
    EXPECT_EQ(imageOf(stream).at(101, 1) & kColorBytes, 0x00FF00u);

    stream.setColorOverride(1);
    stream.streamEntity(read(line).get());
    EXPECT_EQ(imageOf(stream).at(1, 51) & kColorBytes, 0xFF0000u);
}

TEST_F(Bitmap, AgreesWithTheScreenFromVariablesAndFromTheViewRecord) {
    XoGsViewState view = XoGsViewState::current();
    view.target = {1e7, -1e7, 5};
    view.direction = {3, -2, 1};
    view.twist = 0.4;
    view.centre = {7, -3};
    view.height = 80;
    view.width = 100;
    ASSERT_EQ(view.store(), ErrorStatus::Ok);
    // The user coordinate system is changed after the view is stored and must not move the
    // picture.
    xoedSetCurrentUCS(XoGeMatrix3d::rotation(1, {1, 1, 0}, {5, 5, 5}));
    // The view of 100 x 80 units fills 100 x 80 pixels, one per unit. The point lies 20.5 right of
    // the centre and 10.5 above it, so it falls at 50 + 20.5 and 40 - 10.5, in pixel (70, 29). Its
    // depth of -500 does not matter in a parallel view.
    const XoGePoint3d point = view.displayToWorld() * XoGePoint3d(7 + 20.5, -3 + 10.5, -500);
    XoDbDatabase* const drawing = database();

    for (const bool isWorking : {true, false}) {
        // A new document makes another drawing the current one, so the view must now come from the
        // drawing passed to the stream.
        if (!isWorking)
            session().newDocument();
        ZelStreamBitmap stream(drawing, 100, 80);
        stream.beginFromView();
        stream.drawLineSegment(point, point);
        EXPECT_EQ(litPixels(imageOf(stream)), "70,29") << isWorking;
    }
}

TEST_F(Bitmap, UsesTheScreensScaleAndHidesWhatIsBehindAPerspectiveEye) {
    lookFrom({0, 0, 50}, 100);
    ZelStreamBitmap stream(database(), 200, 200);
    stream.beginFromView();
    stream.setCameraFromView(database(), true);
    // Fitting the view's 100 units into 200 pixels would give 2 pixels per unit. The screen's
    // scale of 8 is used instead, and 200 / 8 leaves a field 25 units high.
    EXPECT_DOUBLE_EQ(stream.camera()->pixelsPerUnitY(), 8);
    EXPECT_DOUBLE_EQ(stream.camera()->fieldHeight(), 25);

    stream.camera()->setPerspective(true);
    stream.fitToBox({0, 0, 0}, 10, 10, 0, 8);
    const double eye = stream.camera()->viewDirection().z;
    // Both ends lie beyond the eye on the line of sight. Without clipping, a perspective division
    // would mirror them back into the picture.
    stream.drawLineSegment({0, 0, eye + 1}, {1, 1, eye + 9});
    EXPECT_EQ(litPixels(imageOf(stream)), "");
    // The scale is 200 / 11, about 18.18 pixels per unit. The point is 90.9 pixels from the centre
    // each way, at (190.9, 9.1).
    stream.drawLineSegment({5, 5, 0}, {5, 5, 0});
    EXPECT_EQ(litPixels(imageOf(stream)), "190,9") << "10 units and a margin of 1 fill 200 pixels";
}
