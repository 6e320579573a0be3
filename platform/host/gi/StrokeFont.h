// Text as lines. Every character is as wide as any other, so boxes and wrapping need no font.
// Local coordinates: the first line's base line starts at the origin and runs along X; further lines go down.
#pragma once

#include <array>
#include <string>
#include <string_view>
#include <vector>

#include "host/ge/Matrix3d.h"

struct XoGiText;

struct XoGiTextBox {
    XoGePoint2d min, max;
    double width() const { return max.x - min.x; }
    double height() const { return max.y - min.y; }
    // From the lower left one counter-clockwise, as the matrix places the text.
    std::array<XoGePoint3d, 4> corners(const XoGeMatrix3d& toWorld) const;
};

class XoGiStrokeFont {
public:
    static constexpr double kAdvance = 0.8;         // of the height: from one character to the next
    static constexpr double kLineStep = 5.0 / 3.0;  // of the height: from one base line to the next

    // Strokes as pairs of points. Lines end at "\n". A character without a glyph is a box with ticks that differ
    // from character to character, so that another text always looks different.
    static std::vector<XoGePoint2d> strokes(std::wstring_view text, double height, double widthFactor = 1,
                                            double oblique = 0);
    static std::vector<XoGePoint3d> strokes(const XoGiText& text);  // in the coordinates of the text's position

    // From the lowest base line to the top of the first line. Blanks count; no characters: no width.
    static XoGiTextBox textBox(std::wstring_view text, double height, double widthFactor = 1, double oblique = 0);

    // Breaks lines at blanks so that they fit the width; a longer word stands alone. A width of 0 or less breaks
    // at "\n" only.
    static std::vector<std::wstring> wrap(std::wstring_view text, double height, double widthFactor, double width);
};

// From the text's local coordinates to those of its position.
XoGeMatrix3d xogiTextToWorld(const XoGiText& text);
// The text as a matrix shows it: mirrored it looks from the other side, skewed it is slanted.
XoGiText xogiTransformed(const XoGiText& text, const XoGeMatrix3d& matrix);
