// What "%show" prints about the grips of product objects.
#include "base/grip/EditMode.h"
#include "base/grip/GripManager.h"
#include "host/ed/script/ScriptEntries.h"
#include "system/text/Format.h"

namespace {

// An asterisk flags the mode in which a drag would start.
std::wstring modeNames(const ZelGripEditModeSwitchBase& modes) {
    std::wstring names;
    // A mode without a name is listed by its number. If mode 0 is called "Stretch", mode 1 has no
    // name and the start mode is 1, the result is "Stretch, *1".
    for (const auto& [number, mode] : modes.modes())
        names += xoFormat(L"%s%s%s", names.empty() ? L"" : L", ", number == modes.startModeNumber() ? L"*" : L"",
                          mode->name().empty() ? std::to_wstring(number) : mode->name());
    return names;
}

void listGrips(const XoScriptArguments& arguments, XoScriptLines& lines) {
    const XoDbObjectId id = arguments.object(0);
    // Objects whose grips come from another provider print nothing, because the manager is asked
    // only about the objects that it serves.
    if (xoedGripProvider(id) != &ZelGripManager::instance())
        return;
    for (const ZelRefPtr<ZelGrip>& grip : ZelGripManager::instance().grips(id)) {
        std::wstring line = L"grip " + xoScriptPoint(grip->point());
        // The tooltip and the modes are left out when they are empty, so a plain grip prints only
        // its point.
        if (const ZelRmCString tooltip = grip->toolTip(); !tooltip.isEmpty())
            line += L" \"" + tooltip + L"\"";
        if (const ZelGripEditModeSwitchBase* const modes = grip->editModeSwitch(); modes && !modes->modes().empty())
            line += L" modes " + modeNames(*modes);
        // A tooltip can contain line breaks. They become spaces so that each grip stays on one
        // line of the output.
        std::replace(line.begin(), line.end(), L'\n', L' ');
        lines.push_back(line);
    }
}

void listHoverDimensions(const XoScriptArguments&, XoScriptLines& lines) {
    xoScriptListDimensions(ZelGripManager::instance().hoverDimensions(), lines);
}

const XoScriptSubject kSubjects[] = {
    {L"grips H", L"The place, tooltip and edit modes of each grip of a product object.", &listGrips},
    {L"dimensions", L"The dimensions beside the grip under the cursor.", &listHoverDimensions},
};

}  // namespace
