// Tooltips for the object under a resting cursor. Monitors are called in order of priority, and each can add a text.
#pragma once

#include "host/ed/input/InputPoint.h"
#include "host/rx/Properties.h"
#include "host/rx/ReactorPointer.h"
#include "system/text/Text.h"

struct ZelInspectorProperty {
    ZelRmCString name;
    XoValue value;
    int32_t tag = 0;
};
struct ZelInspectorTooltipData {
    ZelRmCString title;
    XoArray<ZelInspectorProperty> properties;
};

class ZelRolloverContext {
public:
    ZelRolloverContext(const XoEdInputPoint& input, XoEdInputPointMonitorResult& result)
        : m_input(input), m_result(result) {}
    virtual ~ZelRolloverContext() = default;
    virtual const XoEdInputPoint& inputPoint() const { return m_input; }
    virtual XoEdInputPointMonitorResult& result() const { return m_result; }
    virtual void format(const ZelInspectorTooltipData& data, ZelRmCString& text) const;  // one line each

private:
    const XoEdInputPoint& m_input;
    XoEdInputPointMonitorResult& m_result;
};

// The results of both functions are ignored.
class ZelRolloverPointMonitorBase : public XoListedReactor {
public:
    // For callers without a context. It can be left empty.
    virtual int monitorInputPoint(const XoEdInputPoint& input, XoEdInputPointMonitorResult& result) = 0;
    virtual int monitor(ZelRolloverContext& context) = 0;  // called when the cursor rests
};

struct ZelRolloverEntry {
    XoReactorPointer<ZelRolloverPointMonitorBase> monitor;
    int32_t priority;
    bool endsRun;  // if it adds a text, the remaining monitors are not called
};

class ZelRollover {
public:
    // The list must have ascending priorities. Its owner passes null before deleting it.
    static void setMonitors(const std::vector<ZelRolloverEntry>* entries);
    static void run(const XoEdInputPoint& input, XoEdInputPointMonitorResult& result);
};
