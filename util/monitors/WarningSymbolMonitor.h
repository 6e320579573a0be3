#pragma once

#include "base/session/Rollover.h"

// Tells what is wrong with an object while the cursor rests on its warning symbol. The tooltip is a XAML fragment.
class ZelWarningSymbolMonitor : public ZelRolloverPointMonitorBase {
public:
    // A status as number: 0 with a tooltip, and without a draw context; 3 unless exactly one thing is picked; 21 for
    // what is no product object; 15 for one without a warning there.
    int monitorInputPoint(const XoEdInputPoint& input, XoEdInputPointMonitorResult& result) override;
    int monitor(ZelRolloverContext& context) override;
};
