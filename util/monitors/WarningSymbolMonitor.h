#pragma once

#include "base/session/Rollover.h"

// Shows the warnings of an object while the cursor rests on its warning symbol. The tooltip is a XAML fragment.
class ZelWarningSymbolMonitor : public ZelRolloverPointMonitorBase {
public:
    // Returns the number of an ErrorStatus: Ok after setting a tooltip or if there is no draw context, InvalidInput
    // unless exactly one object is picked, NotUsableHere if it isn't a product object, and MissingArgument if it has no
    // warning at this place.
    int monitorInputPoint(const XoEdInputPoint& input, XoEdInputPointMonitorResult& result) override;
    int monitor(ZelRolloverContext& context) override;
};
