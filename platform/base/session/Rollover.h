// Tooltips for what lies under a resting cursor: monitors in order of priority, of which each may add a text.
#pragma once

#include "host/ed/input/InputPoint.h"
#include "host/rx/Properties.h"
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
    virtual void format(const ZelInspectorTooltipData& data, ZelRmCString& text) const;  // title, then "name: value"

private:
    const XoEdInputPoint& m_input;
    XoEdInputPointMonitorResult& m_result;
};

// What both operations answer has no effect.
class ZelRolloverPointMonitorBase {
public:
    // For those who have no context; a monitor may leave it out.
    virtual int monitorInputPoint(const XoEdInputPoint& input, XoEdInputPointMonitorResult& result) = 0;
    virtual int monitor(ZelRolloverContext& context) = 0;  // what a resting cursor runs
    virtual ~ZelRolloverPointMonitorBase() = default;
};

struct ZelRolloverEntry {
    ZelRolloverPointMonitorBase* monitor;  // not owned
    int32_t priority;
    bool endsRun;  // when it gave a text, the others are not asked
};

class ZelRollover {
public:
    // The list, in ascending priority, stays its owner's: null when it goes.
    static void setMonitors(const std::vector<ZelRolloverEntry>* entries);
    static void run(const XoEdInputPoint& input, XoEdInputPointMonitorResult& result);
};
