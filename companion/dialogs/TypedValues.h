// Reads and shows the values in the palette and the dialogs with the functions that the prompts use, so that everything
// that can be typed at a prompt can be typed there, too.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "host/ge/PointsAndVectors.h"
#include "host/rx/ErrorStatus.h"
#include "system/com/Automation.h"

namespace ZelTyped {

// These return none if the text is not a value of the kind.
std::optional<double> number(std::wstring_view text);  // also a length, such as 5'6"
std::optional<int32_t> integer(std::wstring_view text);
std::optional<double> angle(std::wstring_view text);  // in radians; degrees unless the text names another unit
std::optional<bool> flag(std::wstring_view text);     // yes or no, on or off, true or false, 1 or 0
// UCS coordinates in, world coordinates out. "@" counts from the world point `from`.
std::optional<XoGePoint3d> point(std::wstring_view text, const XoGePoint3d& from = {});
// The name of a choice, or its value as a number. A name can be shortened like a keyword.
std::optional<int32_t> choice(std::wstring_view text, std::span<const XoPropertyChoice> choices);

std::wstring pointText(const XoGePoint3d& world);
std::wstring choiceText(int32_t value, std::span<const XoPropertyChoice> choices);

// Says what a text of the kind must be like, as the end of a sentence: "it is not a length".
std::wstring complaint(XoPropertyKind kind, std::span<const XoPropertyChoice> choices = {});
std::wstring complaint(std::span<const std::wstring> choices);
// The same for a status with which an object refused a value; empty for Ok.
std::wstring reasonFor(Volo::ErrorStatus status);
// Returns the sentence that reports a value which was not accepted.
std::wstring refusal(std::wstring_view field, std::wstring_view text, std::wstring_view reason);

}  // namespace ZelTyped
