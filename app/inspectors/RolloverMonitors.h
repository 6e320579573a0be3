// The monitors that run while the cursor rests over a drawing, by ascending priority.
#pragma once

#include "base/session/Rollover.h"
#include "host/rx/ErrorStatus.h"

class ZelRolloverMonitorList {
public:
    // Monitors are not owned. They are removed when they are destroyed or their library is unloaded. Returns
    // DuplicateKey if the monitor is already listed or the priority is taken. With `endsRun`, later monitors are
    // skipped once this one has supplied a text.
    Volo::ErrorStatus add(ZelRolloverPointMonitorBase* monitor, int32_t priority, bool endsRun);
    Volo::ErrorStatus remove(const ZelRolloverPointMonitorBase* monitor);  // KeyNotFound if it isn't listed
    Volo::ErrorStatus copyTo(ZelRolloverMonitorList& other) const;  // returns NotApplicable if this list is empty
    const std::vector<ZelRolloverEntry>& entries() const { return m_entries; }

private:
    std::vector<ZelRolloverEntry> m_entries;
};
