/*
 * Finds out which objects differ from an earlier state. The constructor walks from the given
 * objects through what they own or hard-point to, storing a sum per object and, in reverse, who
 * uses it. changedSince() is called on the newer states, compares sums by id and then climbs from
 * the differences to the users. Only sums are filed, so states that were read in serve as
 * `former`, but as the newer side they could not spread a change to users.
 */
#include "host/db/cloning/ObjectStates.h"

#include "host/db/ObjectAccess.h"
#include "host/db/filing/ObjectImage.h"
#include "host/db/tables/BlockTableRecord.h"

using Volo::ErrorStatus;

// Returns the FNV-1a sum of the object's bytes and of the handles that it refers to.
static uint64_t sumOf(const XoDbObjectImage& image) {
    constexpr uint64_t kStart = 14695981039346656037u, kFactor = 1099511628211u;
    uint64_t sum = kStart;
    const auto add = [&sum](uint64_t value) { sum = (sum ^ value) * kFactor; };
    for (const char byte : image.bytes)
        add(static_cast<uint8_t>(byte));
    for (const XoDbObjectId id : image.ids)
        add(id.isErased() ? 0 : id.handle().value());  // as in a file
    return sum;
}

XoDbObjectStates::XoDbObjectStates(const XoDbObjectIdArray& objects) {
    std::vector<XoDbObjectId> waiting(objects.begin(), objects.end());
    while (!waiting.empty()) {
        const XoDbObjectId id = waiting.back();
        waiting.pop_back();
        const XoDbObject* object = id.isErased() ? nullptr : XoDbObjectAccess::peek(id);
        if (!object || m_sums.contains(id))
            continue;
        // The entry exists before the class is tested. A layer thus keeps the sum 0, equals its
        // former state whatever its properties are, and nothing that it refers to is visited.
        uint64_t& sum = m_sums[id];
        if (object->isKindOf(XoDbSymbolTableRecord::desc()) && !object->isKindOf(XoDbBlockTableRecord::desc()))
            continue;
        const XoDbImagePtr image = xodbImageOf(*object, XoDbDwgFiler::kFileFiler);
        sum = sumOf(*image);
        for (size_t i = 0; i < image->ids.size(); ++i)
            if (image->isOwned(i) || image->kind(i) == XoDbReferenceKind::HardPointer) {
                m_users[image->ids[i]].push_back(id);
                waiting.push_back(image->ids[i]);
            }
    }
}

std::unordered_set<XoDbObjectId> XoDbObjectStates::changedSince(
    const XoDbObjectStates& former, const std::function<bool(XoDbObjectId)>& isChangedAlone) const {
    std::vector<XoDbObjectId> waiting;
    for (const auto& [id, sum] : m_sums)
        if (const auto known = former.m_sums.find(id); known == former.m_sums.end() || known->second != sum)
            waiting.push_back(id);
    std::unordered_set<XoDbObjectId> changed;
    while (!waiting.empty()) {
        const XoDbObjectId id = waiting.back();
        waiting.pop_back();
        // Ends cycles and drops users that were queued twice.
        if (!changed.insert(id).second)
            continue;
        // If a line in a block changes, the block's own sum can stay equal, and the block is
        // reported only through this step.
        if (const auto users = m_users.find(id); users != m_users.end() && !isChangedAlone(id))
            waiting.insert(waiting.end(), users->second.begin(), users->second.end());
    }
    return changed;
}

void XoDbObjectStates::forget(const std::unordered_set<XoDbObjectId>& objects) {
    for (const XoDbObjectId id : objects)
        m_sums.erase(id);
}

void XoDbObjectStates::fileOut(XoDbDwgFiler& filer) const {
    filer.writeCount(m_sums.size());
    for (const auto& [id, sum] : m_sums) {
        filer.writeSoftPointerId(id);
        filer.writeInt64(static_cast<int64_t>(sum));
    }
}

void XoDbObjectStates::fileIn(XoDbDwgFiler& filer) {
    size_t count = 0;
    filer.readCount(count);
    // Stops at the first failure, so a wrong count can't keep the loop running.
    for (size_t i = 0; i < count && filer.status() == ErrorStatus::Ok; ++i) {
        XoDbObjectId id;
        int64_t sum = 0;
        filer.readSoftPointerId(id);
        filer.readInt64(sum);
        m_sums[id] = static_cast<uint64_t>(sum);
    }
}
