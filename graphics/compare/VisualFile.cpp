// The ".vif" format:
//
//   256 bytes   the header text, filled up with zeros
//     8         the version, which is not checked
//    97         the camera
//     4         the number of records; a negative one means none
//               that many records (see ZelVisualRecord::writeTo), each followed by a flag byte that readers ignore
#include "graphics/compare/VisualFile.h"

#include "graphics/compare/BinaryFields.h"
#include "graphics/compare/CompareSettings.h"
#include "graphics/compare/VDiffSpatialTree.h"
#include "host/db/Database.h"
#include "system/files/FileReplacement.h"
#include "system/process/Failures.h"
#include "system/text/Format.h"

using Volo::ErrorStatus;

namespace {

constexpr char kHeaderText[] = "Brennix, Inc. Visual File";
constexpr double kVersion = 0.99;
using Header = std::array<char, 256>;

void writeHeader(CFile& file) {
    Header header{};
    // The range takes in the closing zero of the text, 26 characters in all. readHeader compares
    // the same 26, so a longer text with this beginning is refused, while the rest of the 256
    // bytes is not looked at.
    std::copy(std::begin(kHeaderText), std::end(kHeaderText), header.begin());
    ZelBinaryFields::write(file, header, kVersion);
}

bool readHeader(CFile& file) {
    Header header{};
    uint64_t version = 0;
    return ZelBinaryFields::read(file, header, version) &&
           std::equal(std::begin(kHeaderText), std::end(kHeaderText), header.begin());
}

bool readRecords(CFile& file, std::vector<ZelVisualRecord>& records) {
    int32_t count = 0;
    if (!ZelBinaryFields::read(file, count))
        return false;
    // A negative count skips the loop and still succeeds. The vector grows record by record rather
    // than by the count, so a count larger than the file ends at the first record that cannot be
    // read.
    for (int32_t i = 0; i < count; ++i) {
        if (!records.emplace_back().readFrom(file) || !ZelVisualFlags().readFrom(file))
            return false;
    }
    return true;
}

void writeRecords(CFile& file, const ZelVisualFile::Records& records) {
    ZelBinaryFields::write(file, static_cast<uint32_t>(records.size()));
    for (const auto& [record, flags] : records) {
        record.writeTo(file);
        flags.writeTo(file);
    }
}

void writeCurves(CFile& file, ZelVDiffSpatialTree& tree) {
    const uint64_t countPosition = file.position();
    // The number is known only after the curves are written, so a zero holds its place until then.
    // Afterwards the position is right behind the count, so anything written next would overwrite
    // the records.
    ZelBinaryFields::write(file, uint32_t{0});
    const uint32_t count = tree.writeCurves(file);
    file.seek(countPosition);
    ZelBinaryFields::write(file, count);
}

// Reading field by field from the disk would be slow.
CMemFile restOf(CFile& file) {
    std::vector<uint8_t> bytes(static_cast<size_t>(file.length() - file.position()));
    // Fewer bytes may arrive than were asked for, and the zeros left in the buffer must not pass
    // for contents. With a file of 1000 bytes, 1000 - 264 = 736 are left after the header and
    // version.
    bytes.resize(file.read(bytes.data(), bytes.size()));
    return CMemFile(std::move(bytes));
}

}  // namespace

void ZelVisualCamera::writeTo(CFile& file) const {
    // The order must be the same as in readFrom, as the file holds no field names. Three times
    // three coordinates, one byte and three numbers make 72 + 1 + 24 = 97 bytes.
    ZelBinaryFields::write(file, position, target, upVector, isPerspective, fieldHeight, fieldWidth, viewTwist);
}

bool ZelVisualCamera::readFrom(CFile& file) {
    return ZelBinaryFields::read(file, position, target, upVector, isPerspective, fieldHeight, fieldWidth, viewTwist);
}

void ZelVisualFlags::writeTo(CFile& file) const {
    ZelBinaryFields::write(file, value);
}

bool ZelVisualFlags::readFrom(CFile& file) const {
    uint8_t skipped = 0;
    return ZelBinaryFields::read(file, skipped);
}

void ZelVisualFlags::writeText(CFile& file) const {
    ZelBinaryFields::writeText(file, std::to_wstring(value));
}

ZelVisualFile::ZelVisualFile() = default;
ZelVisualFile::~ZelVisualFile() = default;

ZelVisualFile::ZelVisualFile(const ZelVisualCamera& camera) : m_camera(camera) {}

ZelVisualFile::ZelVisualFile(const ZelVisualFile& other)
    : templateRecord(other.templateRecord), options(other.options), m_records(other.m_records) {}

ZelVisualFile& ZelVisualFile::operator=(const ZelVisualFile& other) {
    templateRecord = other.templateRecord;
    options = other.options;
    cameraDifferences = other.cameraDifferences;
    m_records = other.m_records;
    m_camera = other.m_camera;
    return *this;
}

ZelVDiffSpatialTree* ZelVisualFile::tree() const {
    // std::exchange clears the flag as it reads it, so a step is not repeated on the next call.
    // The recorded curves must become nodes before lines can be merged, hence the order.
    if (std::exchange(m_isTreeBehind, false))
        m_tree->addRecordedCurves();
    if (std::exchange(m_mustMergeTree, false))
        m_tree->mergeColinearCurves();
    return m_tree.get();
}

size_t ZelVisualFile::headerLength() {
    return std::size(kHeaderText) - 1;
}

ErrorStatus ZelVisualFile::save(const CMemFile& contents, const wchar_t* path) {
    const std::vector<uint8_t>& bytes = contents.bytes();
    const bool isWritten = path && xoReplaceFile(path, bytes.data(), bytes.size()) == XoFileStatus::Ok;
    return isWritten ? ErrorStatus::Ok : ErrorStatus::InvalidInput;
}

ErrorStatus ZelVisualFile::writeFile(const wchar_t* path) {
    const bool isTreeMode = ZelVisualCompare::treeMode();
    if (isTreeMode && !m_tree)
        return ErrorStatus::InvalidInput;
    // Everything is put together in memory first, so an existing file stays as it is until the
    // contents are complete.
    CMemFile contents;
    writeHeader(contents);
    m_camera.writeTo(contents);
    // Calls tree instead of using m_tree, so that curves still waiting are added and merged before
    // they are written.
    if (isTreeMode)
        writeCurves(contents, *tree());
    else
        writeRecords(contents, m_records);

    const ErrorStatus status = save(contents, path);
    if (status != ErrorStatus::Ok)
        xoutReportFailure(xoFormat(L"Can not write to file: %s\n", path));
    return status;
}

ErrorStatus ZelVisualFile::readFile(const wchar_t* path) {
    CFile file;
    if (!file.open(path, XoFileMode::Read))
        return ErrorStatus::InvalidInput;
    if (!readHeader(file))
        return ErrorStatus::NotVisualFile;
    CMemFile contents = restOf(file);
    // Read into locals, so that a damaged file leaves the camera and the records of this object as
    // they were.
    ZelVisualCamera camera;
    std::vector<ZelVisualRecord> records;
    if (!camera.readFrom(contents) || !readRecords(contents, records))
        return ErrorStatus::NotVisualFile;

    m_camera = camera;
    beginAdding();
    for (const ZelVisualRecord& record : records)
        if (ZelVisualCompare::treeMode())
            recordCurve(record.curve(), record.handle(), record.traits());
        else
            addRecord(record);
    finishAdding();
    return ErrorStatus::Ok;
}
