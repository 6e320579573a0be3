// Units of length, area and volume.
#pragma once

#include "system/text/Text.h"

class XoDbDatabase;

namespace Zel {

enum Unit : int {  // the codes that are stored in drawings (XoDbUnits)
    kNoUnit = 0,
    kMetre = 2,
    kDecimetre = 23,
    kCentimetre = 24,
    kMillimetre = 25,
    kFoot = 30,
    kInch = 31,
    kSquareMetre = 55,
    kSquareFoot = 56,
    kCubicMetre = 96,
    kCubicFoot = 130,
};

bool isImperial(int unit);
bool isImperial(const XoDbDatabase* db);  // null for the working drawing
ZelRmCString unitName(int unit);          // empty for an unknown code
// Returns the factor that converts a value, or 1 if the two units do not measure the same quantity.
double unitFactor(int from, int to);
inline double convertUnits(double value, int from, int to) {
    return value * unitFactor(from, to);
}

// A length that is a round number in both systems of measurement, such as the default of a question.
struct RoundLength {
    double inches, millimetres;
    // In an imperial unit, this is the number of inches; in a metric one, that of millimetres.
    double in(int unit) const;
    double in(const XoDbDatabase* db = nullptr) const;  // in the drawing's unit; null for the working drawing
};

// Sets the global tolerance for equal points to 1e-7 inch, in the drawing's unit. The flag is not used.
void setGlobalTolerancesBasedOnDatabaseUnits(const XoDbDatabase* db, bool = false);
void resetGlobalTolerancesBasedOnDatabaseUnits();  // restores the defaults

}  // namespace Zel

int zelBaseUnitCode(const XoDbDatabase* db);  // of the drawing's lengths
