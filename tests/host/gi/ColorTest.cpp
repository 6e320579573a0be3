/*
 * Checks how colour indices turn into screen colours and back, and how a colour survives being
 * packed into a number. Names are kept apart from that number and have to be copied separately.
 */
#include <gtest/gtest.h>

#include "host/gi/Color.h"

TEST(Color, ScreenColorsOfIndices) {
    const struct {
        int index;
        uint8_t red, green, blue;
    } cases[] = {{1, 255, 0, 0},    {2, 255, 255, 0},  {8, 128, 128, 128}, {10, 255, 0, 0},  {11, 255, 128, 128},
                 {30, 255, 128, 0}, {50, 255, 255, 0}, {90, 0, 255, 0},    {172, 0, 0, 166}, {253, 153, 153, 153}};
    for (const auto& c : cases) {
        const auto color = XoCmColor::ofIndex(c.index);
        EXPECT_EQ(std::tuple(color.red(), color.green(), color.blue()), std::tuple(c.red, c.green, c.blue)) << c.index;
    }
    // Red is in the lowest byte here, so pure red is 0x0000FF.
    EXPECT_EQ(xoedGetRGB(1), 0x0000FFu);
}

TEST(Color, TrueColorsAnswerTheNearestIndex) {
    EXPECT_EQ(XoCmColor::ofRgb(153, 153, 153).colorIndex(), 253);
    // Indices 1 and 10 are the same red in the table above. The lower one has to win.
    EXPECT_EQ(XoCmColor::ofRgb(250, 3, 1).colorIndex(), 1);
}

TEST(Color, WordAndNamesRoundTrip) {
    auto color = XoCmColor::ofRgb(1, 2, 3);
    ASSERT_TRUE(color.setNames(L"Moss", L"Garden"));
    XoCmColor copy;
    ASSERT_TRUE(copy.setColor(color.color()));
    // The number carries only the colour itself, so the copy differs until it gets the names too.
    EXPECT_FALSE(copy == color);
    ASSERT_TRUE(copy.setNames(L"Moss", L"Garden"));
    EXPECT_TRUE(copy == color);
    EXPECT_EQ(copy.bookName(), L"Garden");

    EXPECT_FALSE(copy.setColor(0x7F000001)) << "no such method";
    EXPECT_FALSE(copy.setColorIndex(257));
    // A refused value must leave the colour and its names untouched.
    EXPECT_TRUE(copy == color);
    EXPECT_FALSE(XoCmColor::byLayer().setNames(L"Moss"));
}
