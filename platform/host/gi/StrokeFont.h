// Draws text as lines. All characters have the same width, so that text can be measured and wrapped without a font.
// In local coordinates, the base line of the first line starts at the origin and runs along X. Further lines are below.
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
    // Returns the transformed corners, counter-clockwise from the lower left one.
    std::array<XoGePoint3d, 4> corners(const XoGeMatrix3d& toWorld) const;
};

class XoGiStrokeFont {
public:
    static constexpr double kAdvance = 0.8;         // from one character to the next, relative to the height
    static constexpr double kLineStep = 5.0 / 3.0;  // from one base line to the next, relative to the height

    // Returns the strokes as pairs of points. "\n" begins a new line. A character without a glyph is drawn as a box
    // with marks that depend on the character, so that different texts always look different.
    static std::vector<XoGePoint2d> strokes(std::wstring_view text, double height, double widthFactor = 1,
                                            double oblique = 0);
    static std::vector<XoGePoint3d> strokes(const XoGiText& text);  // in the coordinates of the text's position

    // Returns the box from the last base line to the top of the first line, including blanks; empty for an empty text.
    static XoGiTextBox textBox(std::wstring_view text, double height, double widthFactor = 1, double oblique = 0);

    // Breaks lines at blanks so that they fit the width. A word that is too long gets its own line. If the width is not
    // positive, breaks only at "\n".
    static std::vector<std::wstring> wrap(std::wstring_view text, double height, double widthFactor, double width);
};

// Returns the transformation from the text's local coordinates to those of its position.
XoGeMatrix3d xogiTextToWorld(const XoGiText& text);
// Returns the transformed text. A mirrored text gets the opposite normal, and a skewed one an oblique angle.
XoGiText xogiTransformed(const XoGiText& text, const XoGeMatrix3d& matrix);
