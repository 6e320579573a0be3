// Compares the maps of two snapshots and reports the result.
#include "graphics/compare/BinaryFields.h"
#include "graphics/compare/TestMessageHandler.h"
#include "graphics/compare/VisualFile.h"
#include "system/text/Format.h"

using Volo::ErrorStatus;
using Record = ZelVisualRecord;
using Flags = ZelVisualFlags;
using Curve = ZelGraphicsVectorCurve;

namespace {

// A name's index is its bit number in cameraDifferences, so the order must follow the fields of
// ZelVisualCamera. The value 9 has bits 0 and 3 set and reports Position and IsPerspective.
constexpr const wchar_t* kCameraFields[] = {L"Position",    L"Target",     L"UpVector", L"IsPerspective",
                                            L"FieldHeight", L"FieldWidth", L"ViewTwist"};

// The last trait in which the previous record differs from `record` decides.
Curve::Choice chooseByTraits(const Record& record, const Record& previous) {
    Curve::Choice choice = Curve::kNeither;
    // Each difference overwrites the choice, so later calls have the higher priority. A negative
    // order chooses the previous record: a line weight of 13 against 25 gives -12 and thus kFirst,
    // unless a later trait differs too.
    const auto consider = [&choice](double order) {
        if (order != 0)
            choice = order < 0 ? Curve::kFirst : Curve::kSecond;
    };
    consider(Record::compareHandles(previous.layer(), record.layer()));
    consider(previous.color() != record.color());
    consider(Record::compareHandles(previous.linetype(), record.linetype()));
    consider(Record::compareInts(previous.lineWeight(), record.lineWeight()));
    consider(Record::compareInts(previous.fillType(), record.fillType()));
    consider(Record::compareDoubles(previous.linetypeScale(), record.linetypeScale()));
    consider(Record::compareInts(previous.plotStyleNameType(), record.plotStyleNameType()));
    consider(Record::compareHandles(previous.plotStyleNameId(), record.plotStyleNameId()));
    consider(Record::compareDoubles(previous.thickness(), record.thickness()));
    consider(Record::compareHandles(previous.displayRep(), record.displayRep()));
    return choice;
}

// By the handle, then by the curve, then by the traits. Returns null if none of them decides.
const Record* chooseNeighbour(const Record& record, const Record& previous, const Record& next) {
    const bool isPreviousOwn = previous.handle() == record.handle(), isNextOwn = next.handle() == record.handle();
    // A neighbour of the same entity wins over one of another entity, whatever their curves. If
    // neither is of the same entity, there is no counterpart.
    if (!isPreviousOwn || !isNextOwn)
        return isPreviousOwn ? &previous : isNextOwn ? &next : nullptr;
    // Only a tie, kBoth, goes on to the traits, and these look at the previous record alone.
    Curve::Choice choice = record.curve().closerOf(previous.curve(), next.curve());
    if (choice == Curve::kBoth)
        choice = chooseByTraits(record, previous);
    return choice == Curve::kFirst ? &previous : choice == Curve::kSecond ? &next : nullptr;
}

}  // namespace

void ZelVisualFile::compare(const ZelVisualFile& validate, ZelVisualFile& result, bool& differ) const {
    ZelVisualFile validated(validate);  // A copy, so `result` may be the same object.
    validated.removeMarkedRecords();
    result = *this;
    result.removeMarkedRecords();
    for (auto& [record, flags] : result.m_records)
        flags.value = Flags::kInBaseline;
    // A record that is equal in the map's order gets 2 | 4 = 6 and keeps the baseline's traits; a
    // new one starts at 0 and gets 4. While geometryOnly is on, equal curves with different traits
    // therefore count as present in both.
    for (const auto& [record, flags] : validated.m_records)
        result.m_records[record].value |= Flags::kInValidate;
    // With 10 baseline records, 9 of them matched, and 1 new record, the result holds 11 records
    // but only 9 with both flags, so the snapshots differ. Two empty snapshots give 0 and 0, which
    // is no difference.
    differ = differ || result.countFlagged(Flags::kInBoth) != result.m_records.size();
}

size_t ZelVisualFile::removeMarkedRecords() {
    return std::erase_if(m_records, [](const auto& entry) { return entry.first.marker() == kRemovedMarker; });
}

void ZelVisualFile::clearFlags() {
    for (auto& [record, flags] : m_records)
        flags = {};
}

size_t ZelVisualFile::countFlagged(uint8_t flags) const {
    // The match is exact apart from bit 0: a value of 7 counts as 6, but a 6 does not count as 2.
    // Asking for flags that include bit 0 finds nothing.
    return static_cast<size_t>(std::count_if(m_records.begin(), m_records.end(),
                                             [flags](const auto& entry) { return entry.second.masked() == flags; }));
}

// --- Reports ---

ErrorStatus ZelVisualFile::findCounterpart(const Record& record, const Record*& counterpart) const {
    const auto entry = m_records.find(record);
    if (entry == m_records.end())
        return ErrorStatus::InvalidInput;
    const Record* const previous = entry == m_records.begin() ? nullptr : &std::prev(entry)->first;
    const Record* const next = std::next(entry) == m_records.end() ? nullptr : &std::next(entry)->first;
    // At either end of the map the only neighbour is taken without looking at its handle. A map
    // with a single record offers none, which ends in InvalidInput.
    const Record* const found = previous && next ? chooseNeighbour(entry->first, *previous, *next)
                                : previous       ? previous
                                                 : next;
    if (!found)
        return ErrorStatus::InvalidInput;
    // Written only on success. It points into the map and stays valid until that entry is erased.
    counterpart = found;
    return ErrorStatus::Ok;
}

void ZelVisualFile::reportCameraDifferences(ZelTestMessageHandler& handler) const {
    for (size_t bit = 0; bit < std::size(kCameraFields); ++bit)
        if (cameraDifferences >> bit & 1)
            handler.message(ZelTestMessageHandler::kCameraLevel,
                            xoFormat(L"%s is different", kCameraFields[bit]).c_str());
}

void ZelVisualFile::reportSummary(ZelTestMessageHandler& handler, uint8_t reportedFlags) const {
    reportCameraDifferences(handler);
    int notInValidate = 0, notInBaseline = 0;
    for (const auto& [record, flags] : m_records) {
        notInValidate += !(flags.value & Flags::kInValidate);
        notInBaseline += !(flags.value & Flags::kInBaseline);
        const Record* counterpart = nullptr;
        if (flags.masked() == reportedFlags && findCounterpart(record, counterpart) == ErrorStatus::Ok)
            record.reportDifferences(*counterpart, handler);
    }
    for (const std::wstring& line :
         {xoFormat(L"Number of vectors: %d, number in Baseline: %d, number in Validate %d", m_records.size(),
                   notInValidate, notInBaseline),
          xoFormat(L"%d vectors have only flag(s) (%d) set", countFlagged(reportedFlags), int{reportedFlags})})
        handler.message(ZelTestMessageHandler::kSummaryLevel, line.c_str());
}

// --- Text rows ---

void ZelVisualFile::writeRows(CFile& file, std::optional<XoDbHandle> handle) const {
    size_t number = 0;
    for (const auto& [record, flags] : m_records) {
        // Counted before the filter, so a row for one entity bears the same number as in the full
        // list: the 3rd and 7th records keep 3 and 7.
        ++number;
        if (handle && record.handle() != *handle)
            continue;
        ZelBinaryFields::writeText(file, xoFormat(L"%d,", number));
        record.writeText(file);
        ZelBinaryFields::writeText(file, L",");
        flags.writeText(file);
        ZelBinaryFields::writeText(file, L"\n");
    }
}

void ZelVisualFile::writeText(CFile& file) const {
    // The empty optional switches the filter off. A null handle does not: it selects the records
    // whose handle is null.
    writeRows(file, {});
}

void ZelVisualFile::writeTextForHandle(CFile& file, XoDbHandle handle) const {
    writeRows(file, handle);
}

ErrorStatus ZelVisualFile::writeTextFile(const wchar_t* path) const {
    CMemFile rows;
    writeText(rows);
    return save(rows, path);
}

ErrorStatus ZelVisualFile::writeTextFileForHandle(const wchar_t* path, XoDbHandle handle) const {
    CMemFile rows;
    writeTextForHandle(rows, handle);
    return save(rows, path);
}
