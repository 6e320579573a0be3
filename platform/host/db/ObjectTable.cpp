#include "host/db/ObjectTable.h"

#include "host/db/ObjectAccess.h"

XoDbObjectTable::~XoDbObjectTable() {
    deleteObjects();
}

XoDbObjectSlot* XoDbObjectTable::find(XoDbHandle handle) const {
    const uint64_t wanted = handle.value();
    const auto isIn = [&](size_t run) {
        return run < m_runs.size() && wanted >= m_runs[run].firstHandle &&
               wanted - m_runs[run].firstHandle < lengthOf(run);
    };
    if (!isIn(m_lastRun)) {
        const auto after = std::upper_bound(m_runs.begin(), m_runs.end(), wanted,
                                            [](uint64_t value, const Run& run) { return value < run.firstHandle; });
        if (after == m_runs.begin() || !isIn(static_cast<size_t>(after - m_runs.begin() - 1)))
            return nullptr;
        m_lastRun = static_cast<size_t>(after - m_runs.begin() - 1);
    }
    return &slot(m_runs[m_lastRun].firstSlot + (wanted - m_runs[m_lastRun].firstHandle));
}

XoDbObjectSlot& XoDbObjectTable::add(XoDbHandle handle) {
    if (m_runs.empty() || handle.value() != m_runs.back().firstHandle + lengthOf(m_runs.size() - 1))
        m_runs.push_back({handle.value(), m_size});
    if (m_size % kChunk == 0)
        m_chunks.push_back(std::make_unique<XoDbObjectSlot[]>(kChunk));
    skipHandlesTo(XoDbHandle(handle.value() + 1));
    return slot(m_size++);
}

void XoDbObjectTable::skipHandlesTo(XoDbHandle next) {
    m_nextHandle = std::max(m_nextHandle, next.value());
}

void XoDbObjectTable::reserve(const std::set<XoDbHandle>& handles) {
    for (const XoDbHandle handle : handles)
        if (handle >= nextHandle()) {
            XoDbObjectSlot& slot = add(handle);
            slot.record = XoDbObject::desc();  // No object is of this class itself.
            slot.set(XoDbObjectSlot::kErased);
        }
}

XoDbObjectSlot* XoDbObjectTable::findReserved(XoDbHandle handle) const {
    XoDbObjectSlot* const slot = find(handle);
    return slot && slot->record == XoDbObject::desc() ? slot : nullptr;
}

void XoDbObjectTable::deleteObjects() {
    for (size_t i = m_size; i-- > 0;)
        XoDbObjectAccess::release(std::exchange(slot(i).object, nullptr));
    m_runs.clear();
    m_chunks.clear();
    m_size = m_lastRun = 0;
}
