// Converts numbers, distances and angles to text and back, in the units of a drawing.
#pragma once

#include <cstdint>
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

// The precision is the number of decimals. For fractions it is the exponent of the denominator: 3 means eighths. With
// feet and inches, a drawing unit is an inch.
std::wstring xodbRToS(double value, int units = -1, int precision = -1);
std::wstring xodbAngToS(double radians, int units = -1, int precision = -1);
// The same for an angle that is a size: a full turn is "360" and not the direction "0".
std::wstring xodbSweepToS(double radians, int units = -1, int precision = -1);

// Returns false unless the whole text is a distance. All notations are accepted, whatever the units of the drawing:
// 12.5, 1.25e1, 5'6", 5'-6 1/2", 3/4, 1-1/2. A distance beyond 1e50 is refused, because sizes that are computed from it
// could become infinite.
bool xodbDisToF(std::wstring_view text, int units, double& out);
// The same for an integer.
bool xodbIntToF(std::wstring_view text, int32_t& out);
// A number without a unit is in degrees. Others are written like 45d30'15", 50g, 0.5r or N45dE.
bool xodbAngToF(std::wstring_view text, int units, double& radians);
