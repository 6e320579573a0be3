// Which monitors run while the cursor rests over a drawing, and in which order. The base library runs the newest list.
#pragma once

#include "base/session/Rollover.h"
#include "host/rx/ErrorStatus.h"

class ZelRolloverMonitorList {
public:
    // Ascending priority. The monitors stay their owners'. DuplicateKey when the monitor or the priority is taken;
    // with `endsRun` no later monitor is asked once this one gave a text.
    Volo::ErrorStatus add(ZelRolloverPointMonitorBase* monitor, int32_t priority, bool endsRun);
    Volo::ErrorStatus remove(const ZelRolloverPointMonitorBase* monitor);  // KeyNotFound
    Volo::ErrorStatus copyTo(ZelRolloverMonitorList& other) const;         // NotApplicable for an empty list
    const std::vector<ZelRolloverEntry>& entries() const { return m_entries; }

private:
    std::vector<ZelRolloverEntry> m_entries;
};
