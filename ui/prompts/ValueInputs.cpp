/*
 * Completes a ZelUiQuestion for each kind of value with the host's function, its flags, the check
 * of the answer and the reaction to Enter, and then runs it. Negative numbers, zero and empty
 * answers are refused by the host through flags; ranges and limits are checked here after a normal
 * answer, with a message on failure. The lambdas refer to the input object and to local variables,
 * so they must not outlive the call that runs the question.
 */
#include "ui/prompts/ValueInputs.h"

#include "host/ed/input/GetInput.h"
#include "host/ed/input/UnitText.h"
#include "util/documents/HostValues.h"
#include "util/documents/SysVarStack.h"
#include "util/text/CoreTexts.h"

namespace {

constexpr int32_t kAtLeastLimit = 11877, kAtMostLimit = 11878, kNotNegative = 11879, kNotPositive = 11880;
constexpr int32_t kOutsideRange = 11881, kOutsideIntRange = 11882, kOutsideBaseRange = 11883;
constexpr int kDecimal = 2;  // units

// The mode is the index: Positive is 3 and gives NoNegative and NoZero together. InRange is 4,
// past the end of the table, so it gives no flags and is left to checkMode, as are AtLeast and
// AtMost.
int refusedBy(int32_t mode) {
    constexpr int kRefused[] = {0, XoInit::NoNegative, XoInit::NoZero, XoInit::NoNegative | XoInit::NoZero};
    return mode >= 0 && mode < static_cast<int32_t>(std::size(kRefused)) ? kRefused[mode] : 0;
}
int emptyFlag(bool takesEmpty) {
    return takesEmpty ? 0 : XoInit::NoEmpty;
}
int rubberBandFlags(bool dashed, bool noLimits) {
    return (noLimits ? XoInit::NoLimits : 0) | (dashed ? XoInit::Dashed : 0);
}

std::optional<int> valueIf(bool holds) {
    return holds ? std::optional<int>(PromptResult::Value) : std::nullopt;
}

// Makes Enter accept the default without checking its range.
template <class Number>
void setDefault(ZelUiQuestion& question, Number& value, const Number* byDefault, const std::wstring& text) {
    if (!byDefault)
        return;
    question.defaultText = text;
    // Replaces the initial reaction to Enter, which is Cancelled. The default is read through the
    // pointer only when Enter is pressed, so it must exist until the question ends.
    question.onEmpty = [&value, byDefault] {
        value = *byDefault;
        return int{PromptResult::Value};
    };
}

}  // namespace

// Both ends belong to the range: with 1 to 10, 10 passes and 11 prints the message. In the other
// modes every value passes here.
bool ZelUiIntInput::checkMode() const {
    const bool fits = mode != PromptMode::InRange || (minimum <= value && value <= maximum);
    if (!fits)
        zelPrint(kOutsideIntRange, minimum, maximum);
    return fits;
}

int ZelUiIntInput::askFor(ZelUiQuestion question, const int32_t* byDefault) {
    question.flags = refusedBy(mode) | emptyFlag(byDefault != nullptr);
    question.ask = [this](const wchar_t* prompt) { return xoedGetShort(prompt, value); };
    question.accept = [this] { return valueIf(checkMode()); };
    // The text is built before setDefault tests the pointer, so null needs a number here. That 0
    // is never shown.
    setDefault(question, value, byDefault, std::to_wstring(byDefault ? *byDefault : 0));
    return question.run();
}

bool ZelUiDoubleInput::checkMode() const {
    const auto text = [this](double number) { return xodbRToS(number, units, precision); };
    if (mode == PromptMode::InRange) {
        if (minimum <= value && value <= maximum)
            return true;
        zelPrint(kOutsideRange, text(minimum), text(maximum));
        return false;
    }
    // Without a limit there is nothing to compare with, so these modes accept every number.
    if (!limit || (mode != PromptMode::AtLeast && mode != PromptMode::AtMost))
        return true;
    const bool isLowerBound = mode == PromptMode::AtLeast;
    // The limit itself is accepted: with AtLeast and 2.5, 2.5 passes and 2.4 is refused.
    if (isLowerBound ? value >= *limit : value <= *limit)
        return true;
    // A limit that is zero within the tolerance gets a message of its own, without a number.
    if (std::abs(*limit) <= XoGeContext::gTol.equalPoint)
        zelPrint(isLowerBound ? kNotNegative : kNotPositive);
    else
        zelPrint(isLowerBound ? kAtLeastLimit : kAtMostLimit, text(*limit));
    return false;
}

bool ZelUiDoubleInput::checkBaseRange() const {
    const bool fits = !hasBaseRange || (baseMinimum <= value && value <= baseMaximum);
    // The base range is shown in decimal units, whatever `units` says.
    if (!fits)
        zelPrint(kOutsideBaseRange, xodbRToS(baseMinimum, kDecimal, precision),
                 xodbRToS(baseMaximum, kDecimal, precision));
    return fits;
}

// The common part for numbers and distances. The caller must have set `ask` before, and its
// question is changed in place.
int ZelUiDoubleInput::askFor(ZelUiQuestion& question, const double* byDefault, const std::wstring& defaultText,
                             bool takesEmpty) {
    // The host has to let Enter through if there is a default, or onEmpty would never be called.
    question.flags = refusedBy(mode) | emptyFlag(takesEmpty || byDefault);
    // The base range is only checked once the mode is satisfied, so a refused answer prints one
    // message, not two.
    question.accept = [this] { return valueIf(checkMode() && checkBaseRange()); };
    setDefault(question, value, byDefault,
               byDefault && defaultText.empty() ? xodbRToS(*byDefault, units, precision) : defaultText);
    return question.run();
}

int ZelUiDoubleInput::askFor(ZelUiQuestion question, const double* byDefault) {
    question.ask = [this](const wchar_t* prompt) { return xoedGetReal(prompt, value); };
    return askFor(question, byDefault, {}, false);
}

int ZelUiDistInput::askFor(ZelUiQuestion question, const double* byDefault, const std::wstring& defaultText) {
    question.ask = [this](const wchar_t* prompt) { return xoedGetDist(basePointUsed(), prompt, value); };
    // The class name is needed because this class's own askFor hides those of the base.
    return ZelUiDoubleInput::askFor(question, byDefault, defaultText, nullAllowed);
}

// The angles are compared as plain numbers, without wrapping at a full circle: a range from 6 to 1
// would accept nothing.
bool ZelUiAngleInput::validate() const {
    const bool fits = mode != PromptAngleMode::InRange || (minimum <= value && value <= maximum);
    if (!fits)
        zelPrint(kOutsideRange, xodbAngToS(minimum, units, precision), xodbAngToS(maximum, units, precision));
    return fits;
}

int ZelUiAngleInput::askFor(ZelUiQuestion question, const double* byDefault) {
    question.flags = (mode == PromptAngleMode::NoZero ? XoInit::NoZero : 0) | emptyFlag(nullAllowed || byDefault);
    question.ask = [this](const wchar_t* prompt) { return xoedGetOrient(basePointUsed(), prompt, value); };
    question.accept = [this] { return valueIf(validate()); };
    // In mode NoZero, the default is written as a sweep instead of a direction. The messages of
    // validate don't need this choice, as they only appear in mode InRange.
    const auto toText = mode == PromptAngleMode::NoZero ? &xodbSweepToS : &xodbAngToS;
    setDefault(question, value, byDefault, byDefault ? toText(*byDefault, units, precision) : std::wstring());
    return question.run();
}

int ZelUiPointInput::askFor(ZelUiQuestion question) {
    question.flags = emptyFlag(nullAllowed) | rubberBandFlags(dashed, noLimits);
    question.ask = [this](const wchar_t* prompt) { return xoedGetPoint(basePointUsed(), prompt, point); };
    question.accept = [this] {
        // Only an accepted point gets here; Enter or a cancel leaves the variable as it was.
        const resbuf last = Zelu::toBuffer(point);
        ZelSysVarStack::setVar(L"LASTPOINT", &last);  // reports failures itself; the point is valid nevertheless
        return valueIf(true);
    };
    question.onEmpty = [] { return int{PromptResult::Empty}; };
    return question.run();
}

int ZelUiCornerInput::askFor(ZelUiQuestion question) {
    question.flags = XoInit::NoEmpty | rubberBandFlags(dashed, noLimits);
    // The base point is passed in any case, so it must be set before.
    question.ask = [this](const wchar_t* prompt) { return xoedGetCorner(&basePoint, prompt, corner); };
    question.accept = [] { return valueIf(true); };
    return question.run();
}

int zelAskKeyword(ZelUiQuestion question, bool takesEmpty) {
    question.flags = emptyFlag(takesEmpty);
    // The host reports a typed keyword as a normal answer here, so the result is Value and not
    // Keyword. `inputText` refers to the caller's string, which therefore holds the keyword after
    // the return, although the question is a copy.
    question.ask = [&question](const wchar_t* prompt) { return xoedGetKword(prompt, question.inputText); };
    question.accept = [] { return valueIf(true); };
    return question.run();
}

int zelAskText(const wchar_t* message, const ZelRmCString* byDefault, bool allowsSpaces,
               ZelUiQuestion::Interruption interruption, ZelRmCString& value) {
    // A question must refer to a string for keywords, but texts have none, so this one stays
    // unused.
    ZelRmCString noKeyword;
    ZelUiQuestion question(message, noKeyword, interruption);
    if (byDefault)
        question.defaultText = *byDefault;
    ZelRmCString answer;
    question.ask = [&](const wchar_t* prompt) { return xoedGetString(allowsSpaces, prompt, answer); };
    // The host returns an empty text as a normal answer, so Enter is handled here and not in
    // onEmpty. Without a default, `value` becomes empty and the result is still Value. After a
    // cancel, `value` is unchanged.
    question.accept = [&] {
        value = byDefault && answer.isEmpty() ? *byDefault : answer;
        return valueIf(true);
    };
    return question.run();
}
