/*
 * Holds the table of known units and answers questions about them by looking up their codes: name,
 * system and conversion factor. Round lengths and the global point tolerance build on these
 * answers. An unknown code is no error; it gives a neutral result, such as an empty name or a
 * factor of 1.
 */
#include "base/units/Units.h"

#include "base/session/Session.h"
#include "host/db/Database.h"
#include "host/ge/Tolerance.h"

namespace {

struct UnitRow {
    int code;
    const wchar_t* name;
    int dimension;    // 1 length, 2 area, 3 volume
    double inMetres;  // or square or cubic metres
    bool isImperial;
};
constexpr double kFootInMetres = 0.3048;
constexpr UnitRow kUnits[] = {
    {Zel::kMetre, L"Meters", 1, 1, false},
    {Zel::kDecimetre, L"Decimeters", 1, 0.1, false},
    {Zel::kCentimetre, L"Centimeters", 1, 0.01, false},
    {Zel::kMillimetre, L"Millimeters", 1, 0.001, false},
    {Zel::kFoot, L"Feet", 1, kFootInMetres, true},
    {Zel::kInch, L"Inches", 1, 0.0254, true},
    {Zel::kSquareMetre, L"Square Meters", 2, 1, false},
    {Zel::kSquareFoot, L"Square Feet", 2, kFootInMetres* kFootInMetres, true},
    {Zel::kCubicMetre, L"Cubic Meters", 3, 1, false},
    {Zel::kCubicFoot, L"Cubic Feet", 3, kFootInMetres* kFootInMetres* kFootInMetres, true},
};

// Returns null for a code without a row, which each caller has to check.
const UnitRow* find(int code) {
    const auto at =
        std::find_if(std::begin(kUnits), std::end(kUnits), [&](const UnitRow& row) { return row.code == code; });
    return at == std::end(kUnits) ? nullptr : at;
}

}  // namespace

bool Zel::isImperial(int unit) {
    const UnitRow* row = find(unit);
    return row && row->isImperial;
}

bool Zel::isImperial(const XoDbDatabase* db) {
    if (!db)
        db = xodbWorkingDatabase();
    return db && isImperial(zelBaseUnitCode(db));
}

ZelRmCString Zel::unitName(int unit) {
    const UnitRow* row = find(unit);
    return row ? row->name : L"";
}

// Goes through metres: feet to millimetres is 0.3048 / 0.001 = 304.8. Units of different
// dimensions, such as a length and an area, give 1.
double Zel::unitFactor(int from, int to) {
    const UnitRow *source = find(from), *target = find(to);
    return source && target && source->dimension == target->dimension ? source->inMetres / target->inMetres : 1;
}

// Picks one of two separately stored lengths, so the result is round in either system. Unknown
// units use the millimetres.
double Zel::RoundLength::in(int unit) const {
    return isImperial(unit) ? convertUnits(inches, kInch, unit) : convertUnits(millimetres, kMillimetre, unit);
}

double Zel::RoundLength::in(const XoDbDatabase* db) const {
    const XoDbDatabase* const drawing = db ? db : xodbWorkingDatabase();
    return in(drawing ? zelBaseUnitCode(drawing) : kNoUnit);
}

void Zel::setGlobalTolerancesBasedOnDatabaseUnits(const XoDbDatabase* db, bool) {
    constexpr double kInches = 1e-7;  // smaller differences get lost far from the origin
    // In a millimetre drawing this is 2.54e-6. The flag below records that the global value was
    // changed.
    XoGeContext::gTol.equalPoint = convertUnits(kInches, kInch, zelBaseUnitCode(db));
    if (ZelBaseSession* session = zelBaseSession())
        session->tolerancesMustBeReset = true;
}

void Zel::resetGlobalTolerancesBasedOnDatabaseUnits() {
    // Restores the whole tolerance object to its defaults, not just equalPoint.
    XoGeContext::gTol = {};
    if (ZelBaseSession* session = zelBaseSession())
        session->tolerancesMustBeReset = false;
}
