// Queries and shows the result of a compare entity by entity.
#include "base/app/Messages.h"
#include "base/entity/DbEntity.h"
#include "base/entity/Holder.h"
#include "graphics/compare/VisualFile.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/gs/Screen.h"

using Flags = ZelVisualFlags;

namespace {

enum RedrawMode : int { kShow = 1, kHide = 2 };

// Records hold handles and no object ids, so the result depends on which drawing is the working
// one. Without a working drawing the id is null.
XoDbObjectId idInWorkingDrawing(XoDbHandle handle) {
    const XoDbDatabase* const database = xodbWorkingDatabase();
    return database ? database->idOfHandle(handle) : XoDbObjectId();
}

// Adds to counts that are already there. The match is exact apart from bit 0, so a record with 6
// is not counted for 2, and an entity without a match gets no entry.
void countByHandle(const ZelVisualFile::Records& records, uint8_t counted, ZelVisualFile::CountsByHandle& counts) {
    for (const auto& [record, flags] : records)
        if (flags.masked() == counted)
            ++counts[record.handle()];
}

}  // namespace

void ZelVisualFile::drawFlagged(uint8_t drawn, ZelStreamVolo& stream) const {
    // Compares the whole value, while drawEntity ignores bit 0: for 2, a record with 3 is drawn
    // there but not here.
    for (const auto& [record, flags] : m_records)
        if (flags.value == drawn)
            record.curve().draw(stream);
}

void ZelVisualFile::drawEntity(XoDbHandle handle, uint8_t drawn, ZelStreamVolo& stream) const {
    for (const auto& [record, flags] : m_records)
        if (!handle.isNull() && record.handle() == handle && flags.masked() == drawn)
            record.curve().draw(stream);
}

void ZelVisualFile::entityExtents(XoDbHandle handle, XoDbExtents& box, std::optional<uint8_t> measured) const {
    for (const auto& [record, flags] : m_records)
        if (!handle.isNull() && record.handle() == handle && (!measured || flags.masked() == *measured))
            box.addExt(record.curve().extents());
}

void ZelVisualFile::countOnlyInBaseline(CountsByHandle& counts) const {
    countByHandle(m_records, Flags::kInBaseline, counts);
}

void ZelVisualFile::countOnlyInValidate(CountsByHandle& counts) const {
    countByHandle(m_records, Flags::kInValidate, counts);
}

void ZelVisualFile::copyEntityRecords(const ZelVisualFile& source, XoDbHandle handle, uint8_t requiredFlags) {
    // Required flags of 0 let every record of the entity through, and 6 only those with both
    // flags. A record that is already here keeps its own flags; a new one with 4 is stored with 4
    // | 2 = 6.
    for (const auto& [record, flags] : source.m_records)
        if (record.handle() == handle && (flags.value & requiredFlags) == requiredFlags)
            m_records.try_emplace(record, Flags{static_cast<uint8_t>(flags.value | Flags::kInBaseline)});
}

void ZelVisualFile::eraseEntityRecords(XoDbHandle handle) {
    std::erase_if(m_records, [handle](const auto& entry) { return entry.first.handle() == handle; });
}

void ZelVisualFile::unchangedEntityIds(XoDbObjectIdArray& ids) const {
    std::map<XoDbHandle, bool> isChanged;
    // One record with other flags marks its entity as changed for good. Bit 0 counts here, so 7 is
    // a change too.
    for (const auto& [record, flags] : m_records)
        isChanged[record.handle()] |= flags.value != Flags::kInBoth;
    ids.clear();
    for (const auto& [handle, hasChanged] : isChanged) {
        const XoDbObjectId id = idInWorkingDrawing(handle);
        // Holders are redrawn whether they have changed or not; only the list is limited to
        // unchanged entities.
        if (const XoDbOpened<ZelDbHolder> holder(id); holder)
            holder->redraw();
        if (!hasChanged && !id.isNull())
            ids.append(id);
    }
}

void ZelVisualFile::redrawUnchanged(int mode) const {
    XoDbObjectIdArray ids;
    unchangedEntityIds(ids);
    xoedRedraw(nullptr, kShow);  // First, because a full redraw shows hidden entities again.
    for (const XoDbObjectId id : ids)
        if (XoDbEntityName name{}; xodbGetEntityName(name, id) == Volo::ErrorStatus::Ok)
            xoedRedraw(&name, mode < 0 ? kHide : kShow);
}

void ZelVisualFile::highlightFlagged(uint8_t highlighted) const {
    // Collected first, so that each entity is opened once and gets all its markers together,
    // without repeats.
    std::map<XoDbHandle, std::set<int64_t>> markersByHandle;
    for (const auto& [record, flags] : m_records)
        if (flags.value == highlighted)
            markersByHandle[record.handle()].insert(record.marker());
    for (const auto& [handle, markers] : markersByHandle) {
        const XoDbObjectId id = idInWorkingDrawing(handle);
        const XoDbOpened<XoDbEntity> entity(id);
        // A handle that the working drawing does not know is reported, and the loop goes on.
        // Product entities highlight by marker, others as a whole.
        if (id.isNull())
            zelBaseReportStatus(Volo::ErrorStatus::NameNotFound);
        else if (const auto* productEntity = xoCast<ZelDbEntity>(entity.get()))
            productEntity->highlightParts(XoArray<int64_t>(markers.begin(), markers.end()), true);
        else if (entity)
            entity->highlight();
    }
}
