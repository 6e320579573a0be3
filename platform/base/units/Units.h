// Units of length, area and volume.
#pragma once

#include "system/text/Text.h"

class XoDbDatabase;

namespace Zel {

enum Unit : int {  // lengths by the codes that drawings keep (XoDbUnits)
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
bool isImperial(const XoDbDatabase* db);  // null: the working drawing; metric without one
ZelRmCString unitName(int unit);          // empty for an unknown code
// A value in `from` times this is the value in `to`. 1 when the two can't be converted, or one is no unit.
double unitFactor(int from, int to);
inline double convertUnits(double value, int from, int to) {
    return value * unitFactor(from, to);
}

// Points closer than 1e-8 inch, in the drawing's unit, are one from now on. The flag has no effect.
void setGlobalTolerancesBasedOnDatabaseUnits(const XoDbDatabase* db, bool = false);
void resetGlobalTolerancesBasedOnDatabaseUnits();  // as without a drawing

}  // namespace Zel

int zelBaseUnitCode(const XoDbDatabase* db);  // of the drawing's lengths
