// Fills a snapshot from a drawing, and merges the colinear lines in its map.
#include "base/display/DisplayManager.h"
#include "base/session/Session.h"
#include "graphics/compare/CompareSettings.h"
#include "graphics/compare/StreamVisualFidelity.h"
#include "graphics/compare/VDiffSpatialTree.h"
#include "graphics/compare/VisualFile.h"
#include "host/ap/HostServices.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/db/entities/Entity.h"
#include "host/ed/WinMsg.h"
#include "system/process/Output.h"

namespace {

// Flags a record, until it has been merged, that several entities draw. It bears the handle of the first of them, so
// merging it would make the result depend on the order of the entities.
constexpr uint8_t kShared = 8;

using Entry = std::pair<ZelVisualRecord, ZelVisualFlags>;

// Points that coincide within the tolerance are equal keys, so the multimap also finds lines whose
// ends touch without being identical.
struct PointOrder {
    bool operator()(const XoGePoint3d& a, const XoGePoint3d& b) const { return ZelVisualRecord::orderPoints(a, b) < 0; }
};

// Merges the lines among the records of one entity.
class LineMerger {
public:
    // Lists each line under both its ends; other curves have no ends and pass through unmerged.
    // The size must come from the member m_entries, which is declared and filled first, because
    // the parameter has been moved from.
    explicit LineMerger(std::vector<Entry> entries) : m_entries(std::move(entries)), m_isAbsorbed(m_entries.size()) {
        for (size_t i = 0; i < m_entries.size(); ++i)
            for (const XoGePoint3d& end : endsOf(i))
                m_linesByEnd.emplace(end, i);
    }

    std::vector<Entry> merged() {
        for (size_t i = 0; i < m_entries.size(); ++i)
            while (!m_isAbsorbed[i] && absorbNeighbour(i)) {
            }
        std::vector<Entry> left;
        for (size_t i = 0; i < m_entries.size(); ++i)
            if (!m_isAbsorbed[i])
                left.push_back(m_entries[i]);
        return left;
    }

private:
    std::vector<XoGePoint3d> endsOf(size_t index) const {
        const auto* line = dynamic_cast<const ZelGraphicsVectorLine*>(&m_entries[index].first.curve());
        return line ? std::vector{line->start, line->end} : std::vector<XoGePoint3d>();
    }

    bool absorbNeighbour(size_t index) {
        ZelVisualRecord& record = m_entries[index].first;
        for (const XoGePoint3d& end : endsOf(index))
            for (auto [at, last] = m_linesByEnd.equal_range(end); at != last; ++at) {
                const size_t other = at->second;
                // Equality covers the handle and all traits, marker and class included, so lines
                // of different colours stay apart. Absorbed lines are still listed by their ends
                // and must be passed over.
                if (other == index || m_isAbsorbed[other] || record != m_entries[other].first)
                    continue;
                if (auto line = record.curve().mergeWith(m_entries[other].first.curve())) {
                    record.setCurve(std::move(line));
                    m_isAbsorbed[other] = true;
                    return true;
                }
            }
        return false;
    }

    std::vector<Entry> m_entries;
    std::vector<bool> m_isAbsorbed;
    std::multimap<XoGePoint3d, size_t, PointOrder> m_linesByEnd;
};

}  // namespace

void ZelVisualFile::recordEntities(const XoDbObjectIdArray& ids, XoDbObjectId contextId) {
    // Comes before the context is opened, so a context that cannot be opened leaves the map empty.
    m_records.clear();
    const XoDbOpened<XoDbObject> context(contextId);
    if (!context)
        return;
    beginAdding();
    ZelStreamVisualFidelity stream(this, xodbWorkingDatabase());
    stream.pushContext(context.get());
    stream.pushModelTransform(XoGeMatrix3d::scaling(scale));
    for (const XoDbObjectId id : ids)
        stream.streamEntity(XoDbOpened<XoDbEntity>(id).get(), true);
    stream.popModelTransform();
    stream.popContext();
    finishAdding();
}

// Uses the configuration of the entities' drawing, because styles and objects store their display settings under the
// representations of that drawing.
void ZelVisualFile::recordCurrentView(const XoDbObjectIdArray& ids) {
    XoDbDatabase* const database = ids.isEmpty() ? xodbWorkingDatabase() : ids.front().database();
    // Without a session or a manager the map keeps what it had, since recordEntities is what
    // clears it.
    if (ZelDisplayManager* manager = zelBaseSession() ? zelBaseSession()->displayManager(database) : nullptr)
        recordEntities(ids, manager->currentConfiguration());
}

void ZelVisualFile::recordCurve(const ZelGraphicsVectorCurve& curve, XoDbHandle handle, const ZelVisualTraits& traits) {
    if (!ZelVisualCompare::treeMode())
        return addRecord({curve, handle, traits});
    if (!m_tree)
        beginAdding();
    m_tree->recordCurve(curve, traits);
    m_isTreeBehind = true;
}

bool ZelVisualFile::hasRecordedLike(const ZelVisualFile& other) const {
    const auto hasOnlyRecorded = [](const ZelVisualFile& file) {
        // The flag is tested first because m_tree may be null. A count of 0 shows that the tree
        // has not yet taken in any curves.
        return file.m_isTreeBehind && file.m_tree->curveCount() == 0;
    };
    return hasOnlyRecorded(*this) && hasOnlyRecorded(other) && m_mustMergeTree == other.m_mustMergeTree &&
           m_tree->hasRecordedLike(*other.m_tree);
}

void ZelVisualFile::addRecord(const ZelVisualRecord& record) {
    const auto [entry, isNew] = m_records.try_emplace(record);
    // The record already there keeps its handle and traits: if entities A and B draw the same
    // line, it stays with A and is marked. The mark is set only while merging is on, because
    // mergeColinearSegments removes it.
    if (!isNew && mergeColinear() && entry->first != record)
        entry->second.value |= kShared;
}

void ZelVisualFile::beginAdding() {
    if (ZelVisualCompare::treeMode() && !tree())  // Asking for the tree adds what was recorded before.
        m_tree = std::make_unique<ZelVDiffSpatialTree>(xodbWorkingDatabase());
}

void ZelVisualFile::finishAdding() {
    if (!mergeColinear())
        return;
    if (ZelVisualCompare::treeMode())
        m_mustMergeTree = true;
    else
        mergeColinearSegments();
}

// A run is a sequence of records with one handle. Returns the record that follows it.
ZelVisualFile::Records::iterator ZelVisualFile::mergeRun(Records::iterator first) {
    const auto endsRun = [first](const auto& entry) {
        return entry.first.handle() != first->first.handle() || (entry.second.value & kShared);
    };
    const auto last = std::find_if(first, m_records.end(), endsRun);
    // A shared record at the start gives an empty run and is passed over unchanged. For the
    // handles A, A, A (shared), B the runs are the first two records, the shared one and B.
    if (last == first || last == std::next(first))
        return std::next(first);
    const std::vector<Entry> merged = LineMerger({first, last}).merged();
    // A longer line can have another place in the order, so the records are taken out and inserted
    // anew. If the map already holds an equal record, the merged one is dropped. Erasing and
    // inserting leave `last` valid.
    m_records.erase(first, last);
    m_records.insert(merged.begin(), merged.end());
    return last;
}

void ZelVisualFile::mergeColinearSegments() {
    if (m_records.empty())
        return;
    constexpr int kWhole = 100;
    const auto meter = xodbHostApplicationServices()->newProgressMeter();
    meter->setLimit(kWhole);
    meter->start(nullptr);
    xoutPrint(L"\nMerging colinear segments\nEsc to cancel merging\n");

    const size_t total = m_records.size();
    size_t runs = 0;
    for (auto run = m_records.begin(); run != m_records.end();) {
        run = mergeRun(run);
        // Adds the runs done and the records that have vanished: if 3 runs leave 80 of 100
        // records, that is 3 + 20 = 23. A merged line can sort behind the current place and be
        // visited again, so the sum is capped below.
        const size_t done = ++runs + total - m_records.size();
        meter->step(static_cast<int>(std::min(done, total) * kWhole / total) - meter->position());
        if (xoedUsrBrk())
            break;
    }
    meter->stop();
    // Done after a cancel too, because a mark left behind would make exact comparisons of the
    // flags fail.
    for (auto& [record, flags] : m_records)
        flags.value &= static_cast<uint8_t>(~kShared);
}
