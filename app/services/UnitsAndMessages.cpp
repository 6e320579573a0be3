// Services for texts: values in the drawing's units, symbols for scripts, and messages to the user.
#include "app/services/EditorServices.h"
#include "base/app/Application.h"
#include "base/app/VariableNames.h"
#include "host/db/Database.h"
#include "host/ed/input/UnitText.h"
#include "ui/cmd/dialogs/Warning.h"
#include "util/commands/TaskDialogs.h"
#include "util/documents/DocLockWrite.h"
#include "util/documents/LispSymbols.h"
#include "util/documents/SysVarStack.h"
#include "util/text/CoreTexts.h"

using Volo::ErrorStatus;

// --- Values as texts ---

static ZelRmCString& assign(ZelRmCString& text, std::wstring value) {
    constexpr size_t kLongest = 99;  // callers copy the text into buffers of 100 characters
    // The minimum keeps a short text from being padded with nulls. The limit of 99 leaves room for
    // the terminating null in the callers' buffers.
    value.resize(std::min(value.size(), kLongest));
    return text = value;
}

ZelRmCString& ZelAppEditorServicesVolo::formatDistance(double value, ZelRmCString& text, int unitMode, int precision) {
    return assign(text, xodbRToS(value, unitMode, precision));
}
ZelRmCString& ZelAppEditorServicesVolo::formatAngle(double value, ZelRmCString& text, int unitMode, int precision) {
    return assign(text, xodbAngToS(value, unitMode, precision));
}
ZelRmCString& ZelAppEditorServicesVolo::formatRawAngle(double value, ZelRmCString& text, int unitMode, int precision) {
    return formatAngle(value, text, unitMode, precision);  // drawings have no angle base
}

// Zero suppression is not an argument of xodbRToS, so the drawing's setting is exchanged around
// the call of formatDistance. Without a drawing or a lock the caller still gets a text, formatted
// with the setting as it stands.
ZelRmCString& ZelAppEditorServicesVolo::formatDistanceWithSetting(double value, ZelRmCString& text, int unitMode,
                                                                  int precision, int zeroSuppression) {
    XoDbDatabase* const db = xodbWorkingDatabase();
    ZelDocLockWrite access(db);  // reports a failure
    if (!db || access.lock(true) != ErrorStatus::Ok)
        return formatDistance(value, text, unitMode, precision);
    // This temporary change notifies no reactors and is not recorded for undo.
    XoDbDrawingHeader& header = db->header();
    // Must be read before the setting is overwritten below, as it is the only copy of the
    // drawing's own value.
    const int former = header.integer(XoDbSetting::ZeroSuppression);
    header.setSilently(XoDbSetting::ZeroSuppression, int64_t{zeroSuppression});
    formatDistance(value, text, unitMode, precision);
    // Without this step the drawing would keep the caller's suppression for later texts.
    header.setSilently(XoDbSetting::ZeroSuppression, int64_t{former});
    return text;
}

bool ZelAppEditorServicesVolo::parseDistance(const wchar_t* text, double& value, int unitMode) {
    constexpr int kDecimal = 2, kFeetAndInches = 3;
    value = 0;
    // A mode below 1 takes the units from the drawing, so it fails when there is no working
    // drawing. A mode from 1 up works without one.
    if (!text || (unitMode < 1 && !xodbWorkingDatabase()))
        return false;
    // Modes below 1 all become -1, and decimal texts are read in the mode for feet and inches. So
    // 0 gives -1, 2 gives 3, and 4 stays 4.
    return xodbDisToF(text, unitMode < 1 ? -1 : unitMode == kDecimal ? kFeetAndInches : unitMode, value);
}
bool ZelAppEditorServicesVolo::parseAngle(const wchar_t* text, double& value, int unitMode) {
    value = 0;
    // Unlike for distances, 0 is a mode of its own here, and only negative modes need a working
    // drawing. They all become -1: -5 gives -1, while 0 stays 0. The tests come first, so a null
    // text is never parsed.
    return text && (unitMode >= 0 || xodbWorkingDatabase()) && xodbAngToF(text, std::max(unitMode, -1), value);
}
// No base is taken off the angle, which matches formatRawAngle.
bool ZelAppEditorServicesVolo::parseRawAngle(const wchar_t* text, double& value, int unitMode) {
    return parseAngle(text, value, unitMode);
}

// --- Settings ---

void ZelAppEditorServicesVolo::getHatchDefaults(XoDbDatabase* db, ZelHatchDefaults& out) {
    // The statuses below are dropped. A variable that can't be read leaves its target as it was,
    // so the caller should fill `out` with usable values first. Only isDouble has a default here,
    // and becomes false.
    int isDouble = 0;
    Zelu::getSysVar(Zel::Variable::kHatchName, out.patternName, db);
    Zelu::getSysVar(Zel::Variable::kHatchAngle, out.angle, db);
    Zelu::getSysVar(Zel::Variable::kHatchScale, out.scale, db);
    Zelu::getSysVar(Zel::Variable::kHatchSpacing, out.spacing, db);
    Zelu::getSysVar(Zel::Variable::kHatchDouble, isDouble, db);
    out.isDouble = isDouble != 0;
}
ErrorStatus ZelAppEditorServicesVolo::getHatchGapTolerance(double& value) {
    // Gives the caller a defined value even if the read fails. The status tells a real 0 from a
    // failure.
    value = 0;
    return Zelu::getSysVar(L"HPGAPTOL", value);
}
ErrorStatus ZelAppEditorServicesVolo::getMeasureInit(int& value) {
    value = 0;
    return Zelu::getSysVar(L"MEASUREINIT", value);
}
bool ZelAppEditorServicesVolo::isVpLayerOverridesMode() {
    // A variable that can't be read counts as off.
    int value = 0;
    Zelu::getSysVar(L"VPLAYEROVERRIDESMODE", value);
    return value != 0;
}

// --- Symbols ---

ErrorStatus ZelAppEditorServicesVolo::setLispString(const wchar_t* symbol, const wchar_t* value, XoDbDatabase* db) {
    return Zelu::queueSetq(symbol, value, db);
}
ErrorStatus ZelAppEditorServicesVolo::setLispReal(const wchar_t* symbol, double value, XoDbDatabase* db) {
    return Zelu::setLispSymbol(symbol, value, db);
}
ErrorStatus ZelAppEditorServicesVolo::setLispShort(const wchar_t* symbol, int16_t value, XoDbDatabase* db) {
    // The braces allow only a conversion that can't lose anything, and every int16_t fits an int.
    return Zelu::setLispSymbol(symbol, int{value}, db);
}

// --- Messages ---

namespace {}  // namespace

void ZelAppEditorServicesVolo::printToCommandLine(const wchar_t* text) {
    // A null text prints as an empty one.
    xoutPrint(text ? text : L"");
}
int ZelAppEditorServicesVolo::showWarningBox(const wchar_t* text) {
    return Zelu::taskDialog(text, Zelu::DialogStyle::kWarning);
}
int ZelAppEditorServicesVolo::showErrorBox(const wchar_t* text) {
    return Zelu::taskDialog(text, Zelu::DialogStyle::kError);
}
int ZelAppEditorServicesVolo::showInformationBox(const wchar_t* text) {
    return Zelu::taskDialog(text, Zelu::DialogStyle::kInformation);
}

// The setting "stubmsg" chooses the way: 1 shows a box, 2 prints, and any other number keeps
// quiet. Without settings the box is shown. The box sets the text into a longer message, whereas
// the command line gets the text alone.
void ZelAppEditorServicesVolo::showNotImplementedMessage(const wchar_t* text) {
    constexpr int32_t kNotAvailable = 11853;
    enum { kShow = 1, kPrint = 2 };
    const ZelRegistryInfo* settings = zelBaseAppSettings();
    const int way = settings ? settings->getInt(L"Messages", L"stubmsg", kShow) : kShow;
    if (way == kShow)
        showInformationBox(xoFormat(zelText(kNotAvailable), text).c_str());
    else if (way == kPrint)
        printToCommandLine(text);
}

bool ZelAppEditorServicesVolo::showWarningWithButtons(const wchar_t* id, const wchar_t* mainText,
                                                      const wchar_t* content, const wchar_t* secondText,
                                                      const wchar_t* checkBoxText, const ExtraButtons& buttons,
                                                      int type) {
    // The cast keeps the bits of the type, even for a negative number: -1 becomes 0xFFFFFFFF. The
    // dialog object lives only for this call, and the result is that of show().
    return ZelUiDlgWarning(id, mainText, content, secondText, checkBoxText, buttons, static_cast<uint32_t>(type))
        .show();
}
bool ZelAppEditorServicesVolo::showWarning4(const wchar_t* id, const wchar_t* mainText, const wchar_t* content,
                                            const wchar_t* secondText, int type) {
    // Same dialog, but without a check box text and extra buttons.
    return ZelUiDlgWarning(id, mainText, content, secondText, static_cast<uint32_t>(type)).show();
}
bool ZelAppEditorServicesVolo::showWarning3(const wchar_t* id, const wchar_t* mainText, const wchar_t* content,
                                            int type) {
    // Leaves out the second text too.
    return ZelUiDlgWarning(id, mainText, content, static_cast<uint32_t>(type)).show();
}
