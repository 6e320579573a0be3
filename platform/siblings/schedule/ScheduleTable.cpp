#include "siblings/schedule/ScheduleTable.h"

#include "base/display/DisplayObjects.h"
#include "base/display/StreamVolo.h"

using Volo::ErrorStatus;

ZEL_DB_CLASS_BODY(ZelDbScheduleTable, ZelDbEntity, xorxMake<ZelDbScheduleTable>, L"ZEL_SCHEDULE_TABLE")

namespace {

constexpr int64_t kFrameMarker = 1, kRowsMarker = 2;
constexpr double kMargin = 0.25;  // around the text, in row heights

const ZelStandardRepresentation kGeneral(L"ScheduleTableGeneral",
                                         ZelStandardRepresentation::kPlanSet | ZelStandardRepresentation::kModelSet,
                                         [] {
                                             return new ZelDbDispRep(L"ZelDbScheduleTable", ZelDbDispRep::View::Plan);
                                         });

}  // namespace

ErrorStatus ZelDbScheduleTable::setRowSize(double width, double height) {
    if (!(width > 0 && height > 0))
        return ErrorStatus::InvalidInput;
    const ErrorStatus status = assign(m_width, width);
    return status == ErrorStatus::Ok ? assign(m_rowHeight, height) : status;
}

void ZelDbScheduleTable::displayItems(const ZelDbDispRep&, ZelDispItems& items) const {
    items.push_back(std::make_unique<ZelDispItem>(id(), L"Frame", kFrameMarker,
                                                  [this](ZelStreamVolo& stream) { drawFrame(stream); }));
    items.push_back(
        std::make_unique<ZelDispItem>(id(), L"Rows", kRowsMarker, [this](ZelStreamVolo& stream) { drawRows(stream); }));
}

void ZelDbScheduleTable::drawFrame(ZelStreamVolo& stream) const {
    const double bottom = -m_rowHeight * static_cast<double>(std::max<size_t>(m_rows.size(), 1));
    const XoGePoint3d corners[] = {{0, 0, 0}, {0, bottom, 0}, {m_width, bottom, 0}, {m_width, 0, 0}};
    stream.drawPolyline(corners, 4, true);
}

void ZelDbScheduleTable::drawRows(ZelStreamVolo& stream) const {
    XoGiText text;
    text.height = m_rowHeight * (1 - 2 * kMargin);
    text.position = {m_rowHeight * kMargin, m_rowHeight * kMargin, 0};
    for (const std::wstring& row : m_rows) {
        text.position.y -= m_rowHeight;
        text.string = row;
        stream.drawText(text);
    }
}

void ZelDbScheduleTable::scaleSizes(double factor) {
    ZelDbEntity::scaleSizes(factor);
    m_width *= factor;
    m_rowHeight *= factor;
}

ErrorStatus ZelDbScheduleTable::fileOut(XoDbDwgFiler* filer) const {
    ZelDbEntity::fileOut(filer);
    ZelClassVersion::write(filer, 1);
    filer->writeDouble(m_width);
    filer->writeDouble(m_rowHeight);
    filer->writeBool(m_isAutoUpdate);
    filer->writeBool(m_isAutoAdd);
    filer->writeCount(m_rows.size());
    for (const std::wstring& row : m_rows)
        filer->writeString(row);
    return filer->status();
}

ErrorStatus ZelDbScheduleTable::fileIn(XoDbDwgFiler* filer) {
    int16_t version = 0;
    ErrorStatus status = ZelDbEntity::fileIn(filer);
    if (status == ErrorStatus::Ok)
        status = ZelClassVersion::read(filer, version, 1);
    if (status != ErrorStatus::Ok)
        return status;
    filer->readDouble(m_width);
    filer->readDouble(m_rowHeight);
    filer->readBool(m_isAutoUpdate);
    filer->readBool(m_isAutoAdd);
    size_t count = 0;
    filer->readCount(count);
    m_rows.clear();
    while (m_rows.size() < count && filer->status() == ErrorStatus::Ok)
        filer->readString(m_rows.emplace_back());
    return filer->status();
}
