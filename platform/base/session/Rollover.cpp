/*
 * Builds one tooltip from the texts of several monitors while the cursor rests. run() gives each
 * monitor a result of its own, joins the texts that are not empty with line breaks, and writes to
 * the caller's result once at the end. The list of monitors belongs to the caller of
 * setMonitors(); only a pointer to it is kept.
 */
#include "base/session/Rollover.h"

#include "host/rx/CaughtException.h"
#include "system/text/Format.h"

namespace {

const std::vector<ZelRolloverEntry>* monitors = nullptr;

std::wstring textOf(const XoValue& value) {
    return std::visit(
        [](const auto& held) -> std::wstring {
            using Held = std::decay_t<decltype(held)>;
            // double has to be tested before the arithmetic types, which would format it with %d.
            if constexpr (std::is_same_v<Held, std::monostate>)
                return {};
            else if constexpr (std::is_same_v<Held, double>)
                return xoFormat(L"%g", held);
            else if constexpr (std::is_same_v<Held, XoDbObjectId>)
                return xoFormat(L"%X", held.handle().value());
            else if constexpr (std::is_arithmetic_v<Held>)
                return xoFormat(L"%d", held);
            else
                return xoFormat(L"%s", held);
        },
        value.holder());
}

}  // namespace

void ZelRolloverContext::format(const ZelInspectorTooltipData& data, ZelRmCString& text) const {
    text = data.title;
    for (const ZelInspectorProperty& property : data.properties)
        text += L"\n" + property.name + L": " + textOf(property.value);
}

void ZelRollover::setMonitors(const std::vector<ZelRolloverEntry>* entries) {
    monitors = entries;
}

void ZelRollover::run(const XoEdInputPoint& input, XoEdInputPointMonitorResult& result) {
    if (!monitors || !input.isResting())
        return;
    std::wstring all;
    // Goes over a copy, so the list may change while a monitor runs.
    for (const ZelRolloverEntry& entry : std::vector(*monitors)) {
        if (!entry.monitor)
            continue;
        XoEdInputPointMonitorResult own;
        ZelRolloverContext context(input, own);
        try {
            entry.monitor->monitor(context);
        } catch (...) {  // The other monitors still show their texts.
            xorxBreakOffCommand();
            continue;
        }
        const std::wstring& text = own.additionalTooltipString();
        if (text.empty())
            continue;
        all += (all.empty() ? L"" : L"\n") + text;
        // A monitor that adds no text does not get here, so it cannot end the run.
        if (entry.endsRun)
            break;
    }
    if (!all.empty())
        result.setAdditionalTooltipString(all);
}
