/*
 * Wraps the prompts of the user interface so that commands get plain optional values or ids. Each
 * function sets up one prompt with its limits and default, runs it, and turns every result other
 * than a value into an empty answer. The numeric questions share `answerTo`, whose second form
 * also sets the start of the rubber band. Lengths are in the unit of the working drawing, so
 * callers convert fixed sizes with `fromInches`.
 */
#include "layout/LayoutPrompts.h"

#include "app/CoreServices.h"
#include "base/units/Ucs.h"
#include "base/units/Units.h"
#include "host/db/Database.h"
#include "host/ed/WinMsg.h"
#include "ui/cmd/CommandGroupManager.h"
#include "ui/prompts/KeywordChoice.h"
#include "ui/prompts/PrEntity.h"
#include "ui/prompts/PrEntitySet.h"
#include "ui/prompts/PrValues.h"
#include "ui/prompts/create/PropertiesPalette.h"
#include "util/selection/Pickfirst.h"
#include "util/text/CoreTexts.h"

namespace {

template <class Prompt>
auto answerTo(Prompt& prompt) {
    // The value is read only after the prompt has reported one.
    return prompt.go() == PromptResult::Value ? std::optional(prompt.value()) : std::nullopt;
}

template <class Prompt>
std::optional<double> answerTo(Prompt& prompt, const ZelLayout::RubberBand& from) {
    // The prompt takes its base point in the user's coordinate system, so the world point is
    // converted. Without a point no base is set.
    if (from)
        prompt.setBasePoint(Zel::wcsToUcs(*from));
    return answerTo(prompt);
}

}  // namespace

double ZelLayout::fromInches(double inches) {
    // The unit is looked up at each call, so the result follows the drawing: 120 inches give 10 in
    // a drawing in feet.
    return Zel::convertUnits(inches, Zel::kInch, zelBaseUnitCode(xodbWorkingDatabase()));
}

double ZelLayout::defaultLength() {
    // In inches, 10 times 12, as `fromInches` expects.
    constexpr double kTenFeet = 120;
    return fromInches(kTenFeet);
}

std::optional<double> ZelLayout::askSize(int32_t message, double byDefault, const RubberBand& from) {
    ZelUiPrDistDef prompt(zelText(message), {}, PromptMode::Positive, byDefault, L"");
    return answerTo(prompt, from);
}

std::optional<double> ZelLayout::askOffset(int32_t message, double byDefault) {
    ZelUiPrDistDef prompt(zelText(message), {}, PromptMode::NoNegative, byDefault, L"");
    return answerTo(prompt);
}

std::optional<double> ZelLayout::askSweep(int32_t message, double byDefault, const RubberBand& from) {
    ZelUiPrAngleDef prompt(zelText(message), {}, PromptAngleMode::NoZero, byDefault);
    return answerTo(prompt, from);
}

std::optional<double> ZelLayout::askAngularOffset(int32_t message) {
    ZelUiPrAngleDef prompt(zelText(message), {}, PromptAngleMode::Any, 0);
    return answerTo(prompt);
}

std::optional<int32_t> ZelLayout::askCount(int32_t message, int32_t byDefault) {
    ZelUiPrIntDef prompt(zelText(message), {}, PromptMode::Positive, byDefault);
    return answerTo(prompt);
}

std::optional<ZelLayoutMode> ZelLayout::askMode(const ModeQuestion& question) {
    // The picked number is cast straight to `ZelLayoutMode`, so the order of these rows must match
    // the values of the enum. Reordering either one alone would return the wrong mode.
    const Zelu::KeywordRow rows[] = {
        {L"Manual", question.keywords[0]}, {L"Repeat", question.keywords[1]}, {L"Space", question.keywords[2]}};
    const std::optional<int> picked =
        Zelu::askChoice(question.message, rows, static_cast<int>(ZelLayoutMode::Manual), Zelu::ListedKeywords::All);
    return picked ? std::optional(static_cast<ZelLayoutMode>(*picked)) : std::nullopt;
}

XoDbObjectIdArray ZelLayout::selectObjects(int32_t message, XoRxClass* objectClass) {
    ZelUiPrEntitySet prompt(zelText(message));
    prompt.addAllowedClass(objectClass);
    prompt.setRejectLocked(true);
    return prompt.go() == PromptResult::Value ? prompt.selectedIds() : XoDbObjectIdArray();
}

XoDbObjectId ZelLayout::selectObject(int32_t message, XoRxClass* objectClass, LockedLayers locked) {
    ZelUiPrEntitySetSingle prompt(zelText(message));
    prompt.addAllowedClass(objectClass);
    prompt.setRejectLocked(locked == LockedLayers::Refused);
    // The list is checked before its front is taken, so an empty selection gives the null id too.
    return prompt.go() == PromptResult::Value && !prompt.selectedIds().isEmpty() ? prompt.selectedIds().front()
                                                                                 : XoDbObjectId();
}

XoDbObjectId ZelLayout::pickObject(int32_t message, XoRxClass* objectClass) {
    ZelUiPrEntity prompt(zelText(message));
    prompt.addAllowedClass(objectClass);
    return prompt.go() == PromptResult::Value ? prompt.objectId() : XoDbObjectId();
}

void ZelLayout::requestProperties(XoRxClass* objectClass, const XoDbObjectIdArray& ids) {
    bool isShown = false;
    // With no ids the command group is not asked at all.
    if (!ids.isEmpty())
        zelCommandGroupManager()->showProperties(objectClass, ids, VoloGetCurrentDwgView(), isShown, true);
}

bool ZelLayout::showInPalette(const XoDbObjectIdArray& ids) {
    showPropertiesPalette();
    // The result tells only about the selection, not whether the palette opened.
    return Zelu::setPickfirstIds(ids);
}
