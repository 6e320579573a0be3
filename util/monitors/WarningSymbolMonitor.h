#pragma once

#include "base/session/Rollover.h"

// Tells what is wrong with an object while the cursor rests on its warning symbol. The tooltip is a XAML fragment.
class ZelWarningSymbolMonitor : public ZelRolloverPointMonitorBase {
public:
    // The number of an ErrorStatus: Ok with a tooltip, and without a draw context; InvalidInput unless exactly one
    // thing is picked; NotUsableHere for what is no product object; MissingArgument for one without a warning there.
    int monitorInputPoint(const XoEdInputPoint& input, XoEdInputPointMonitorResult& result) override;
    int monitor(ZelRolloverContext& context) override;
};
