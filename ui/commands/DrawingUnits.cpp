/*
 * Asks for a drawing's unit, display format and precision, stores them, and then offers to convert
 * the drawing to the new unit. All answers travel in one ZelDwgSetupValues, which supplies the
 * present values to the prompts and receives the new ones. Cancelling one of the main questions
 * leaves the stored setup untouched, but the later questions come after the first store and can't
 * take it back. The existing sizes have to be recorded before that store, because the conversion
 * at the end works from them.
 */
#include "app/documents/CoreDocumentData.h"
#include "base/units/DwgSetup.h"
#include "base/units/UnitConversion.h"
#include "host/db/Opened.h"
#include "host/db/cloning/LongTransaction.h"
#include "host/ed/WinMsg.h"
#include "host/rx/Dictionary.h"
#include "host/rx/SystemRegistry.h"
#include "profiles/inplace/InplaceTexts.h"
#include "ui/commands/VersionInfo.h"
#include "ui/prompts/PromptValues.h"
#include "ui/prompts/utilities/PromptUtilities.h"
#include "util/text/CoreTexts.h"
#include "util/transfer/WholeDrawings.h"

using Volo::ErrorStatus;

namespace {

enum UnitsMessage : int32_t {
    kFollowUnits = 11534,
    kOtherUnit = 11551,  // and the three after it
    kPrecisionHeading = 11559,
    kUnitHeading = 11564,
    kFormatHeading = 11565,
    kKeepViews = 11570,
    kFormat = 11571,
    kPrecision = 11572,
    kScaleObjects = 11575,
    kScaleDrawing = 11576,
    kUnit = 11578,
};

// The position decides the number the user types: askUnit shows index + 1 and reads back number -
// 1, so 3 selects kMillimetre.
constexpr int kUnits[] = {Zel::kInch, Zel::kFoot, Zel::kMillimetre, Zel::kCentimetre, Zel::kDecimetre, Zel::kMetre};
// Numbered from 1; the last three are only for inches.
constexpr int32_t kFormatNames[] = {11577, 11562, 11566, 11560, 11568};
using namespace ZelDistanceFormat;
// The index is the precision itself, and the fraction is 1 divided by 2 to that power: precision 4
// gives 1/16". The length of this table also sets the highest precision that askPrecision accepts,
// 8, for every format.
constexpr const wchar_t* kFractions[] = {L"1\"",    L"1/2\"",  L"1/4\"",   L"1/8\"",  L"1/16\"",
                                         L"1/32\"", L"1/64\"", L"1/128\"", L"1/256\""};

void printRow(int number, const std::wstring& text) {
    xoutPrintf(L"\n  %ld. %s", number, text);
}

// The number goes in as the prompt's present value and comes out as the answer. It stays unchanged
// if the function returns false.
bool askNumber(int32_t message, int32_t from, int32_t to, int32_t& number) {
    ZelUiPromptIntDef prompt(zelText(message), {}, PromptMode::InRange, number);
    prompt.setRange(from, to);
    if (prompt.go() != PromptResult::Value)
        return false;
    number = prompt.value;
    return true;
}

bool askYesNo(int32_t message, bool& answer) {
    return Zelu::getYesNo(zelText(message).c_str(), answer, answer) == PromptResult::Value;
}

// Offers the present unit by its place in kUnits. A unit that isn't in the table leaves the
// offered number at 1, the inch.
bool askUnit(int32_t& unit) {
    zelPrint(kUnitHeading);
    int32_t number = 1;
    for (int i = 0; i < static_cast<int>(std::size(kUnits)); ++i) {
        printRow(i + 1, Zel::unitName(kUnits[i]));
        if (kUnits[i] == unit)
            number = i + 1;
    }
    if (!askNumber(kUnit, 1, std::size(kUnits), number))
        return false;
    unit = kUnits[number - 1];
    return true;
}

bool askFormat(int32_t unit, int32_t& format) {
    // Formats are numbered from 1, so kDecimal also serves as a count: for units other than the
    // inch, the list ends with the decimal format.
    const int count = unit == Zel::kInch ? static_cast<int>(std::size(kFormatNames)) : kDecimal;
    zelPrint(kFormatHeading);
    for (int i = 0; i < count; ++i)
        printRow(i + 1, zelText(kFormatNames[i]));
    return askNumber(kFormat, 1, count, format);
}

bool askPrecision(int32_t format, int32_t& precision) {
    // Only these two formats get a list of fractions. It is numbered from 0, unlike the other
    // lists, because the typed number is stored as the precision without conversion.
    if (format == kArchitectural || format == kFractional) {
        zelPrint(kPrecisionHeading);
        for (int i = 0; i < static_cast<int>(std::size(kFractions)); ++i)
            printRow(i, kFractions[i]);
    }
    return askNumber(kPrecision, 0, std::size(kFractions) - 1, precision);
}

// Converts the values whose units depend on the system of measurement. The height of annotations is always converted
// between inches and millimetres, whatever the two linear units are.
void changeSystem(ZelDwgSetupValues& values, bool toImperial) {
    constexpr double kMillimetresInInch = 25.4;
    // For example, a height of 0.1 becomes 2.54 on the way to metric, and 2.54 becomes 0.1 on the
    // way back.
    values.annotationHeight *= toImperial ? 1 / kMillimetresInInch : kMillimetresInInch;
    // Replaces the whole quantity, so an earlier precision or suffix for areas and volumes is
    // lost.
    const auto quantity = [](int unit) {
        return ZelDwgSetupValues::Quantity{.unit = unit, .precision = 2, .suffix = Zel::unitName(unit)};
    };
    values.area = quantity(toImperial ? Zel::kSquareFoot : Zel::kSquareMetre);
    values.volume = quantity(toImperial ? Zel::kCubicFoot : Zel::kCubicMetre);
}

// Returns false if the user cancels.
bool askUnits(ZelDwgSetupValues& values) {
    const int32_t before = values.linearUnit;
    if (!askUnit(values.linearUnit))
        return false;
    // A new unit resets the format, because the old one may not be offered for it: going from inch
    // to metre selects kDecimal, the last format that askFormat allows there. With an unchanged
    // unit the stored format is kept as the one to offer.
    if (values.linearUnit != before)
        values.displayFormat = values.linearUnit == Zel::kInch ? kArchitectural : kDecimal;
    if (!askFormat(values.linearUnit, values.displayFormat) || !askPrecision(values.displayFormat, values.precision) ||
        !askYesNo(kScaleObjects, values.scaleObjects))
        return false;
    // Compares systems, not units: a change from millimetre to metre leaves the height, area and
    // volume settings alone, while one from foot to metre converts them.
    if (Zel::isImperial(values.linearUnit) != Zel::isImperial(before))
        changeSystem(values, Zel::isImperial(values.linearUnit));
    return true;
}

bool store(XoDbDatabase* db, const ZelDwgSetupValues& values) {
    const XoDbOpened<ZelDbDwgSetup> opened(Zel::setupId(db, /*create=*/true), XoDb::OpenMode::ForWrite);
    // If the setup can't be opened, the status of the opening takes the place of the result of
    // writing, so either failure is reported and returns false.
    const ErrorStatus status = opened ? opened->setValues(values) : opened.status();
    zelBaseReportStatus(status);
    return status == ErrorStatus::Ok;
}

// A missing service dictionary counts as a missing extension.
bool hasHostExtension() {
    const XoRxDictionary* const services = xorxServiceDictionary();
    return services && services->at(L"VivAvuVeve80");
}

// Sets the flag that tells reactors that objects are only being scaled, for the length of a scope.
class ScalingFlag {
public:
    ScalingFlag() { set(true); }
    ~ScalingFlag() { set(false); }
    ScalingFlag(const ScalingFlag&) = delete;
    ScalingFlag& operator=(const ScalingFlag&) = delete;

private:
    static void set(bool on) {
        if (ZelDocumentDataZelCore* const data = ZelDocumentDataZelCore::current())
            data->unitsScalingInProgress = on;
    }
};

// Runs after the new unit has been stored. Declining, or cancelling either question, therefore
// leaves the geometry unscaled while the new unit remains in the setup.
void offerScaling(XoDbDatabase* db, int from, int to, const ZelUnitValueRecorder& sizes) {
    xoutPrint(L"\n");
    // Prints four messages with consecutive numbers, 11551 to 11554, so these have to stay
    // together.
    for (int32_t line = 0; line < 4; ++line)
        zelPrint(kOtherUnit + line);
    xoutPrint(L"\n");
    bool isWanted = true, keepViews = true;
    if (!askYesNo(kScaleDrawing, isWanted) || !isWanted || !askYesNo(kKeepViews, keepViews))
        return;
    sizes.convert(from, to);
    // Set just before the scaling and cleared by the destructor on return, whether or not the
    // scaling succeeds.
    const ScalingFlag scaling;
    if (Zelu::changeDrawingUnits(from, to, keepViews, db) != ErrorStatus::Ok)
        xoutReportFailure(L"\nERROR: Unit scale of drawing database was not 100% successful!");
}

}  // namespace

void zelAskDrawingUnits() {
    XoDbDatabase* const db = xodbWorkingDatabase();
    // At its end, a reference edit puts the objects back as they were placed when it began.
    if (!xodbCurrentLongTransaction(*db).isNull())
        return zelPrintFailure(ZelInplace::AnotherEditRuns);
    xoedTextScr();
    // Must be made before the first store, while the drawing still has its old unit; offerScaling
    // converts these sizes later.
    const ZelUnitValueRecorder sizes(db);
    ZelDwgSetupValues values = Zel::setupValues(db);
    const int32_t before = values.linearUnit;
    if (!askUnits(values) || !store(db, values))
        return;

    // The answer's result is ignored on purpose: the units are stored by now, so cancelling here
    // only keeps the present value and the command carries on.
    askYesNo(kFollowUnits, values.insertionUnitsFollow);
    // Can turn the mark on but not off: once the drawing has been stored without the extension, it
    // stays marked.
    values.hostWithoutExtension |= !hasHostExtension();
    store(db, values);
    // Runs even if the unit is the same, since the format or precision may have changed.
    ZelUnitConversion(before, values.linearUnit, db).refresh();
    if (values.linearUnit != before)
        offerScaling(db, before, values.linearUnit, sizes);
}
