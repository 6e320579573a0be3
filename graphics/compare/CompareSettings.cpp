/*
 * Supplies the compare settings from three sources. Colours, filters and the tolerance come from
 * the editor's variables, the three modes from a static struct, and the merge preference from the
 * application's registry settings. The tolerance is read once and then served from a shared cache
 * until a caller asks for a refresh.
 */
#include "graphics/compare/CompareSettings.h"

#include <cwchar>

#include "app/reactors/BaseEditorReactor.h"
#include "base/app/Application.h"
#include "host/ed/Variables.h"
#include "ui/prompts/Question.h"
#include "ui/prompts/utilities/PromptUtilities.h"
#include "util/text/CoreTexts.h"

namespace {

constexpr double kDefaultTolerance = 0.1;

// The setters change just these fields and store nothing, so a new process starts again with these
// values.
struct {
    bool usesTolerance = false, usesTrees = true, opensDocuments = false;
} modes;

const XoRxVariablesDictionary& variables() {
    return *XoRxVariablesDictionary::theDictionary();
}

XoCmColor colorFrom(const wchar_t* variable, std::array<uint8_t, 3> components) {
    const std::wstring text = variables().getText(variable);
    const wchar_t* at = text.c_str();
    // Each number replaces one default until the text ends: "10,20" with the defaults 153, 153,
    // 153 gives 10, 20, 153.
    for (uint8_t& component : components) {
        wchar_t* end = nullptr;
        const long value = std::wcstol(at, &end, 10);
        // wcstol leaves `end` at the start if it finds no number, so an empty text keeps all the
        // defaults.
        if (end == at)
            break;
        component = static_cast<uint8_t>(value);
        if (*end != L',')
            break;
        at = end + 1;
    }
    return XoCmColor::ofRgb(components[0], components[1], components[2]);
}

}  // namespace

XoCmColor ZelVisualCompare::oldColor() {
    return colorFrom(L"ZELVCOMPAREOLDCOLOR", {255, 0, 0});
}

XoCmColor ZelVisualCompare::newColor() {
    return colorFrom(L"ZELVCOMPARENEWCOLOR", {0, 255, 0});
}

XoCmColor ZelVisualCompare::unchangedColor() {
    return colorFrom(L"ZELVCOMPAREUNCHANGEDCOLOR", {153, 153, 153});
}

bool ZelVisualCompare::ignoreText() {
    return variables().getInt16(L"ZELVCOMPAREIGNORETEXT", 0) != 0;
}

// Without the variable hatches are ignored, whereas texts are compared by default.
bool ZelVisualCompare::ignoreHatch() {
    return variables().getInt16(L"ZELVCOMPAREIGNOREHATCH", 1) != 0;
}

double ZelVisualCompare::tolerance(bool refresh) {
    // This is a reference to the shared cache, so a value refreshed here also reaches later
    // callers.
    std::optional<double>& cached = zelCompareTolerance();
    if (refresh || !cached)
        cached = variables().getReal(L"ZELVCOMPARETOLERANCE", kDefaultTolerance);
    return *cached;
}

XoGeTol ZelVisualCompare::matchTolerance(bool withCompareTolerance) {
    XoGeTol result = XoGeContext::gTol;
    // Only the point tolerance is widened, up to kXoGeEndless; the vector tolerance stays the
    // global one.
    if (withCompareTolerance && tolerance() > result.equalPoint)
        result.equalPoint = std::min(tolerance(), kXoGeEndless);
    return result;
}

bool ZelVisualCompare::useCompareTolerance() {
    return modes.usesTolerance;
}

void ZelVisualCompare::setUseCompareTolerance(bool on) {
    modes.usesTolerance = on;
}

bool ZelVisualCompare::treeMode() {
    return modes.usesTrees;
}

void ZelVisualCompare::setTreeMode(bool on) {
    modes.usesTrees = on;
}

bool ZelVisualCompare::openDocumentsMode() {
    return modes.opensDocuments;
}

void ZelVisualCompare::setOpenDocumentsMode(bool on) {
    modes.opensDocuments = on;
}

int ZelVisualCompare::askOpenDocumentsMode() {
    return Zelu::getYesNo(L"whether to open doc for visual compare:", modes.opensDocuments, modes.opensDocuments);
}

bool ZelVisualCompare::readMergeOption(uint8_t& options) {
    const ZelAppVrk* const application = zelBaseFindApp(kZelCoreName);
    const ZelRegistryInfo* const settings = application ? application->registryInfo() : nullptr;
    // Merging is on if the application or its registry settings are not available.
    const bool merges =
        !settings || settings->getBool(L"Preferences\\ZelVisualFidelity\\VDiff", L"MergeColinear", true);
    // Bit 0 is cleared before it is set again, so the other options survive: 7 becomes 6 without
    // merging, and 6 becomes 7 with it.
    options = static_cast<uint8_t>((options & ~1) | (merges ? 1 : 0));
    return merges;
}
