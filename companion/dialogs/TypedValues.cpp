/*
 * Translates between what people type and the values that dialogs use, and words the complaints
 * when that fails. The readers return an empty optional instead of raising an error, which leaves
 * it to the caller to choose a complaint and build the full sentence with refusal(). Points go
 * through the current UCS and elevation, so the same text can give another world point after the
 * UCS changes.
 */
#include "companion/dialogs/TypedValues.h"

#include "host/ed/Ucs.h"
#include "host/ed/input/InputText.h"
#include "host/ed/input/UnitText.h"
#include "system/text/Format.h"

using Volo::ErrorStatus;

namespace {

// "REctangular" is shown as "Rectangular".
std::wstring shownName(const XoPropertyChoice& choice) {
    const std::wstring name = choice.name;
    // The name must have at least one character, because substr(1) throws on an empty string.
    return name.substr(0, 1) + xoLower(name.substr(1));
}

}  // namespace

std::optional<double> ZelTyped::number(std::wstring_view text) {
    double value = 0;
    return xodbDisToF(text, -1, value) ? std::optional(value) : std::nullopt;
}

std::optional<int32_t> ZelTyped::integer(std::wstring_view text) {
    int32_t value = 0;
    return xodbIntToF(text, value) ? std::optional(value) : std::nullopt;
}

std::optional<double> ZelTyped::angle(std::wstring_view text) {
    double radians = 0;
    return xodbAngToF(text, -1, radians) ? std::optional(radians) : std::nullopt;
}

// The result has three states: "OFF" gives an optional that holds false, while "2" matches no pair
// and gives an empty one. Callers must test for a value before they read it.
std::optional<bool> ZelTyped::flag(std::wstring_view text) {
    constexpr std::pair<const wchar_t*, const wchar_t*> kNames[] = {
        {L"yes", L"no"}, {L"y", L"n"}, {L"on", L"off"}, {L"true", L"false"}, {L"1", L"0"}};
    for (const auto& [on, off] : kNames)
        if (const bool isOn = xoEqualNoCase(text, on); isOn || xoEqualNoCase(text, off))
            return isOn;
    return std::nullopt;
}

std::optional<XoGePoint3d> ZelTyped::point(std::wstring_view text, const XoGePoint3d& from) {
    // `from` is a world point, but typed text is read in the UCS, so the base is converted on the
    // way in and the result on the way out.
    const auto typed = xoedReadTypedPoint(text, xoedWorldToUcs(from), xoedElevation());
    return typed ? std::optional(xoedUcsToWorld(typed->point)) : std::nullopt;
}

std::optional<int32_t> ZelTyped::choice(std::wstring_view text, std::span<const XoPropertyChoice> choices) {
    std::wstring keywords;
    for (const XoPropertyChoice& choice : choices) {
        // An exact number is tried before the names, and it must be the value of a listed choice.
        if (text == std::to_wstring(choice.value))
            return choice.value;
        // The keywords are in the order of `choices`, which the index below relies on. Blanks
        // separate them, so a name must not contain one.
        keywords += (keywords.empty() ? L"" : L" ") + std::wstring(choice.name);
    }
    const int number = XoEdKeywords(keywords.c_str()).match(text);
    // match() counts from 1: a result of 2 stands for choices[1]. Zero or less is no match.
    return number > 0 ? std::optional(choices[static_cast<size_t>(number) - 1].value) : std::nullopt;
}

std::wstring ZelTyped::pointText(const XoGePoint3d& world) {
    const XoGePoint3d point = xoedWorldToUcs(world);
    // The coordinates are in the UCS and separated by commas, the same form that point() reads.
    return xodbRToS(point.x) + L"," + xodbRToS(point.y) + L"," + xodbRToS(point.z);
}

std::wstring ZelTyped::choiceText(int32_t value, std::span<const XoPropertyChoice> choices) {
    for (const XoPropertyChoice& choice : choices)
        if (choice.value == value)
            return shownName(choice);
    // A value that is not among the choices is shown as its number rather than hidden.
    return std::to_wstring(value);
}

std::wstring ZelTyped::complaint(XoPropertyKind kind, std::span<const XoPropertyChoice> choices) {
    switch (kind) {
        case XoPropertyKind::Number:
            return L"it is not a number";
        case XoPropertyKind::Count:
            return L"it is not an integer";
        case XoPropertyKind::Length:
            return L"it is not a length";
        case XoPropertyKind::Angle:
        case XoPropertyKind::Direction:
            return L"it is not an angle";
        case XoPropertyKind::Point:
            return L"it is not a point, such as x,y or x,y,z";
        case XoPropertyKind::Flag:
            return L"it is neither yes nor no";
        case XoPropertyKind::Choice: {
            std::vector<std::wstring> names;
            // Choices "REctangular" and "ROund" become "the choices are Rectangular, Round".
            std::ranges::transform(choices, std::back_inserter(names), &shownName);
            return complaint(names);
        }
        case XoPropertyKind::Text:
            // Text has no format that could be wrong, so it gets the general complaint below.
            break;
    }
    return L"it is not possible here";
}

std::wstring ZelTyped::complaint(std::span<const std::wstring> choices) {
    std::wstring list;
    for (const std::wstring& choice : choices)
        list += (list.empty() ? L"the choices are " : L", ") + choice;
    return list;
}

std::wstring ZelTyped::reasonFor(ErrorStatus status) {
    switch (status) {
        case ErrorStatus::Ok:
            return {};
        case ErrorStatus::NotApplicable:
            return L"the object has no such property";
        case ErrorStatus::KeyNotFound:
            return L"the drawing has nothing of that name";
        case ErrorStatus::OnLockedLayer:
            return L"the object is on a locked layer";
        case ErrorStatus::OutOfRange:
            return L"it is too large or too small for the object";
        case ErrorStatus::InvalidInput:
            return L"the object does not allow this value";
        default: {
            const std::wstring text = voloErrorStatusText(status);
            // The reason lands in the middle of the sentence that refusal() builds, so its first
            // letter is lowered. The status text must not be empty, or substr(1) throws.
            return xoLower(text.substr(0, 1)) + text.substr(1);
        }
    }
}

// The reason must start in lower case and have no full stop, since both are supplied here: field
// "scale", text "abc" and the complaint for a number give: scale cannot be set to "abc": it is not
// a number.
std::wstring ZelTyped::refusal(std::wstring_view field, std::wstring_view text, std::wstring_view reason) {
    return xoFormat(L"%s cannot be set to \"%s\": %s.", std::wstring(field), std::wstring(text), std::wstring(reason));
}
