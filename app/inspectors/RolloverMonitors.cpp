/*
 * Keeps the monitors sorted by priority at insertion, so that readers of entries() can run them in
 * order without sorting. No two entries share a monitor or a priority.
 */
#include "app/inspectors/RolloverMonitors.h"

using Volo::ErrorStatus;

ErrorStatus ZelRolloverMonitorList::add(ZelRolloverPointMonitorBase* monitor, int32_t priority, bool endsRun) {
    // Entries of destroyed monitors go first, so that their priorities can be used again.
    std::erase_if(m_entries, [](const ZelRolloverEntry& entry) { return !entry.monitor; });
    const auto isTaken = [&](const ZelRolloverEntry& entry) {
        return entry.monitor == monitor || entry.priority == priority;
    };
    if (std::ranges::any_of(m_entries, isTaken))
        return ErrorStatus::DuplicateKey;
    // Finds the first entry with a higher priority. With 10 and 30 in the list, 20 goes in before
    // 30.
    const auto place = std::ranges::lower_bound(m_entries, priority, {}, &ZelRolloverEntry::priority);
    m_entries.insert(place, {monitor, priority, endsRun});
    return ErrorStatus::Ok;
}

ErrorStatus ZelRolloverMonitorList::remove(const ZelRolloverPointMonitorBase* monitor) {
    const auto removed =
        std::erase_if(m_entries, [&](const ZelRolloverEntry& entry) { return entry.monitor == monitor; });
    return removed ? ErrorStatus::Ok : ErrorStatus::KeyNotFound;
}

ErrorStatus ZelRolloverMonitorList::copyTo(ZelRolloverMonitorList& other) const {
    // The copy is made even if this list is empty, which clears the other one.
    other.m_entries = m_entries;
    return m_entries.empty() ? ErrorStatus::NotApplicable : ErrorStatus::Ok;
}
