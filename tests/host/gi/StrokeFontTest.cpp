/*
 * Checks the built-in stroke font: that characters can be told apart and stay in their cell, that
 * lines wrap at spaces, and that text boxes and transformed texts agree with the strokes. Strokes
 * come as a flat list of points, two for each segment.
 */
#include <gtest/gtest.h>

#include "host/gi/DrawContext.h"
#include "host/gi/StrokeFont.h"

// Pictures go into a set, so two characters that look alike would make it smaller than the count.
// At most one character may therefore be blank. At height 6 a cell is 4 wide.
TEST(StrokeFont, EveryCharacterLooksDifferent) {
    std::set<std::vector<std::pair<double, double>>> pictures;
    int characters = 0;
    for (wchar_t character = L' '; character < 0x250; ++character, ++characters) {
        std::vector<std::pair<double, double>> picture;
        for (const auto& point : XoGiStrokeFont::strokes(std::wstring(1, character), 6)) {
            EXPECT_TRUE(point.x >= 0 && point.x <= 4 && point.y >= 0 && point.y <= 6) << int(character);
            picture.emplace_back(point.x, point.y);
        }
        EXPECT_EQ(picture.size() % 2, 0u);
        pictures.insert(picture);
    }
    EXPECT_EQ(pictures.size(), size_t(characters));
}

TEST(StrokeFont, Wrapping) {
    using Lines = std::vector<std::wstring>;
    const struct {
        const wchar_t* text;
        double characters;  // that fit
        Lines lines;
    } cases[] = {
        {L"one two three", 7, {L"one two", L"three"}},
        {L"one two", 3, {L"one", L"two"}},
        {L"one two", 0, {L"one two"}},
        {L"a longword b", 4, {L"a", L"longword", L"b"}},
        {L"a\n\nb c", 1, {L"a", L"", L"b", L"c"}},
        {L"longword", 2, {L"longword"}},
    };
    // At height 10 a character takes up 8, so room for 7 is 56 and just holds "one two". A width
    // of 0 means no wrapping, and a word that is too long stays whole on its own line.
    for (const auto& c : cases)
        EXPECT_EQ(XoGiStrokeFont::wrap(c.text, 10, 1, c.characters * 8), c.lines) << c.text;
}

TEST(StrokeFont, BoxHoldsTheStrokes) {
    const auto box = XoGiStrokeFont::textBox(L"Ab\nW", 3, 0.5, 0.2);
    for (const auto& point : XoGiStrokeFont::strokes(L"Ab\nW", 3, 0.5, 0.2))
        EXPECT_TRUE(point.x >= box.min.x && point.x <= box.max.x && point.y >= box.min.y && point.y <= box.max.y);
    // The second line lies 5 below the first, which is 5/3 of the height of 3.
    EXPECT_DOUBLE_EQ(box.height(), 3 + 5);
}

TEST(StrokeFont, TextsFollowAnyMatrix) {
    const XoGiText text{{1, 2, 3}, {0, 0, 1}, {1, 1, 0}, 3, 0.5, 0.2, L"Fg"};
    const XoGeMatrix3d matrices[] = {
        XoGeMatrix3d::rotation(1, {1, 2, 3}),
        XoGeMatrix3d::mirroring({0, 0, 0}, {1, 3, 0}),
        XoGeMatrix3d::scaling(XoGeScale3d(2, -1, 3)),
    };
    // Transforming the text must give the same strokes as transforming each point. The uneven
    // scale also slants the letters, so width and slant have to be adapted along with the height.
    for (const XoGeMatrix3d& matrix : matrices) {
        const auto strokes = XoGiStrokeFont::strokes(text),
                   moved = XoGiStrokeFont::strokes(xogiTransformed(text, matrix));
        for (size_t i = 0; i < strokes.size(); ++i)
            EXPECT_LT(moved[i].distanceTo(matrix * strokes[i]), 1e-9);
    }
}
