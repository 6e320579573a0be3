#include <gtest/gtest.h>

#include "system/windows/DeviceContext.h"

TEST(Images, PacksAndUnpacksRowsOfEveryDepth) {
    XoImage image(5, 3, 0xFF000000);
    image.at(0, 0) = 0xFFFFFFFF;
    image.at(4, 2) = 0xFFFFFFFF;
    const struct {
        int bits;
        size_t size;
    } cases[] = {{1, 12}, {4, 12}, {8, 24}, {16, 36}, {24, 48}, {32, 60}};
    for (const auto& c : cases) {
        const std::vector<uint32_t> colours = xoStandardColours(c.bits);
        const std::vector<uint8_t> rows = xoPackRows(image, c.bits, colours);
        ASSERT_EQ(rows.size(), c.size) << c.bits;
        XoImage back = xoUnpackRows(rows.data(), rows.size(), 5, 3, c.bits, colours);
        ASSERT_FALSE(back.isEmpty());
        if (c.bits == 16)  // white loses its lowest bits
            back.at(0, 0) = back.at(4, 2) = 0xFFFFFFFF;
        EXPECT_EQ(back, image) << c.bits;
        EXPECT_TRUE(xoUnpackRows(rows.data(), rows.size() - 1, 5, 3, c.bits, colours).isEmpty());
    }
    EXPECT_EQ(xoPackRows(image, 24, {})[12], 0xFF);  // the bottom row comes first
}

TEST(Images, ListScalesPicturesToItsSize) {
    CImageList list;
    const XoIcon icon(XoImage(32, 32, 0xFF112233));
    EXPECT_EQ(list.add(icon), -1);
    ASSERT_TRUE(list.create(16, 16));
    EXPECT_EQ(list.add(icon), 0);
    CBitmap colours(XoImage(16, 16, 0xFF445566), 32), mask(XoImage(16, 16, 0xFF000000), 1);
    mask.image()->at(0, 0) = 0xFFFFFFFF;
    EXPECT_EQ(list.add(colours, mask), 1);
    EXPECT_EQ(list.extractIcon(0)->image, XoImage(16, 16, 0xFF112233));
    EXPECT_EQ(list.extractIcon(1)->image.at(0, 0), 0u);
    EXPECT_EQ(list.extractIcon(1)->image.at(1, 0), 0xFF445566);
    EXPECT_EQ(list.extractIcon(2), nullptr);
}

TEST(DeviceContext, ClipsDrawingToItsBitmap) {
    CBitmap bitmap(XoImage(9, 9), 32);
    CDC context;
    context.fillSolidRect({0, 0, 5, 5}, xoRgb(1, 2, 3));  // no bitmap yet
    context.selectBitmap(&bitmap);
    context.drawCircle({4, 4}, 4, xoRgb(1, 2, 3));
    context.drawCircle({4, 4}, 2000000000, xoRgb(1, 2, 3));
    std::string picture;
    for (int y = 0; y < 9; ++y) {
        for (int x = 0; x < 9; ++x)
            picture += bitmap.image()->at(x, y) == 0x010203 ? '#' : '.';
        picture += '\n';
    }
    EXPECT_EQ(picture,
              "...###...\n"
              ".##...##.\n"
              ".#.....#.\n"
              "#.......#\n"
              "#.......#\n"
              "#.......#\n"
              ".#.....#.\n"
              ".##...##.\n"
              "...###...\n");
    context.fillSolidRect({-5, 7, 100, 100}, xoRgb(255, 0, 0));
    EXPECT_EQ(bitmap.image()->at(8, 8), 0xFF0000u);
    EXPECT_EQ(bitmap.image()->at(0, 5), 0x010203u);
}
