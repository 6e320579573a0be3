// Numbers, distances and angles to and from text, in the units of a drawing.
#pragma once

#include <string>
#include <string_view>

class XoDbDatabase;

// -1 as units or precision means the setting of the current drawing.
enum class XoDbDistanceUnits {
    Current = -1,
    Scientific = 1,
    Decimal = 2,
    Engineering = 3,
    Architectural = 4,
    Fractional = 5
};
enum class XoDbAngleUnits {
    Current = -1,
    Degrees = 0,
    DegreesMinutesSeconds = 1,
    Grads = 2,
    Radians = 3,
    Surveyor = 4
};

// Precision: digits after the point; for fractions the power of two of the smallest one. Feet and inches take a drawing
// unit as an inch.
std::wstring xodbRToS(double value, int units = -1, int precision = -1);
std::wstring xodbAngToS(double radians, int units = -1, int precision = -1);

// False, and `out` untouched, for text that is no such value as a whole. Every way of writing is read whatever the
// drawing's setting: 12.5, 1.25e1, 5'6", 5'-6 1/2", 3/4, 1-1/2.
bool xodbDisToF(std::wstring_view text, int units, double& out);
// Without a mark of its own (45d30'15", 50g, 0.5r, N45dE) a number counts as degrees.
bool xodbAngToF(std::wstring_view text, int units, double& radians);
