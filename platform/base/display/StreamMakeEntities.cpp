/*
 * Overrides the line primitive, to which the base class reduces the others, so that each segment
 * becomes a line entity with the traits current at that moment; `finish`, called after drawing,
 * moves the lines into one block and appends its reference to the caller's list.
 */
#include "base/display/StreamMakeEntities.h"

#include "base/app/Decorators.h"
#include "base/data/BlockAppend.h"
#include "host/db/entities/BlockReference.h"
#include "host/gi/DrawRecorder.h"

using Volo::ErrorStatus;

ZEL_CLASS_BODY(ZelStreamMakeEntities, ZelStreamVolo, nullptr)

std::unique_ptr<XoDbEntity> Zel::makeLine(const XoGePoint3d& start, const XoGePoint3d& end, const XoGiTraits& traits) {
    XoGiRecord record;
    record.points = {start, end};
    record.traits = traits;
    record.traits.material = {};  // a line has no surface
    return std::unique_ptr<XoDbEntity>(xodbEntityFromRecord(record));
}

ZelStreamMakeEntities::ZelStreamMakeEntities(XoDbDatabase* database, Entities& made)
    : ZelStreamVolo(database), m_made(made) {}

ZelStreamMakeEntities::~ZelStreamMakeEntities() = default;

int ZelStreamMakeEntities::lineSegment(const XoGePoint3d& start, const XoGePoint3d& end) {
    m_lines.push_back(Zel::makeLine(start, end, currentTraits()));
    return 0;
}

ErrorStatus ZelStreamMakeEntities::finish() {
    if (m_lines.empty())
        return ErrorStatus::Ok;
    XoDbObjectId block;
    // The exchange empties `m_lines` even on failure, so a second call without new drawing does
    // nothing.
    const ErrorStatus status = Zel::makeUnnamedBlock(database(), std::exchange(m_lines, {}), block);
    if (status == ErrorStatus::Ok)
        m_made.push_back(std::make_unique<XoDbBlockReference>(XoGePoint3d::kOrigin, block));
    return status;
}
