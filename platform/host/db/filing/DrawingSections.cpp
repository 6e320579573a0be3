/*
 * Builds, splits and repairs what precedes the bodies of a drawing file: a fixed FileStart, then
 * header, classes and directory, whose sizes and check sums it holds. Splitting walks the sections
 * in the order in which they were joined and returns views into the file, so the file must outlive
 * them. Repair edits the file in place and uses the split itself as its test of success.
 */
#include "host/db/filing/DrawingSections.h"

#include <bit>
#include <cstring>

namespace {

constexpr char kSignature[] = "\x58\x4F\x44\x57\x47\x0D\x0A\x1A";
constexpr int32_t kFormat = 1;
enum Section { kHeader, kClasses, kDirectory, kBodies, kSections };

// What a file begins with, as it is stored.
#pragma pack(push, 1)
struct FileStart {
    char signature[8] = {};
    int32_t format = kFormat, version = 0;
    struct {
        uint64_t size = 0;
        uint32_t checkSum = 0;  // 0 for the bodies
    } sections[kSections];
};
#pragma pack(pop)

// An odd factor has an inverse modulo 2^32, which lets xodbCorrectBit step a sum backwards.
constexpr uint32_t kSumFactor = 16777619, kInverseSumFactor = 899433627;
static_assert(kSumFactor * kInverseSumFactor == 1u);

// Returns false if the file is not a drawing.
bool readStart(std::string_view file, FileStart& start) {
    if (file.size() < sizeof start)
        return false;
    std::memcpy(&start, file.data(), sizeof start);
    return std::memcmp(start.signature, kSignature, sizeof start.signature) == 0 && start.format == kFormat;
}

// CutShort leaves the length of the bodies unchecked, so this also accepts a copy that ends after
// the directory.
bool isStartSound(std::string_view file) {
    XoDbDrawingSections sections;
    return xodbSplitDrawing(file, sections, XoDbSplitting::CutShort);
}

// The last eight bytes hold the size of the copy just before them. In a file of 1000 bytes with a
// size of 200, end is 992 and the copy starts at 792.
bool restoreFromCopy(std::string& file) {
    uint64_t size = 0;
    if (file.size() < sizeof size)
        return false;
    const size_t end = file.size() - sizeof size;
    std::memcpy(&size, file.data() + end, sizeof size);
    const std::string copy = size > end ? std::string() : file.substr(end - size, size);
    if (!isStartSound(copy))
        return false;
    file.replace(0, copy.size(), copy);
    return true;
}

bool correctSections(std::string& file) {
    FileStart start;
    if (!readStart(file, start))
        return false;
    size_t place = sizeof start;
    // Each size is checked before it is added, so place never exceeds the file size and the
    // subtraction can't wrap around.
    for (int i = 0; i < kBodies && start.sections[i].size <= file.size() - place; ++i) {
        const auto& [size, checkSum] = start.sections[i];
        std::string section = file.substr(place, size);
        if (xodbCheckSum(section) != checkSum && xodbCorrectBit(section, checkSum))
            file.replace(place, size, section);
        place += size;
    }
    return isStartSound(file);
}

// FileStart has no check sum, so this tries each of its bits.
bool correctFileStart(std::string& file) {
    for (size_t bit = 0; bit < sizeof(FileStart) * 8 && file.size() >= sizeof(FileStart); ++bit) {
        const auto flip = [&] { file[bit / 8] = static_cast<char>(file[bit / 8] ^ (1 << bit % 8)); };
        flip();
        if (isStartSound(file))
            return true;
        flip();
    }
    return false;
}

}  // namespace

// FNV-1a. Without the cast to uint8_t, a negative char would also change the upper bits of the
// sum.
uint32_t xodbCheckSum(std::string_view bytes) {
    uint32_t sum = 2166136261u;
    for (const char byte : bytes)
        sum = (sum ^ static_cast<uint8_t>(byte)) * kSumFactor;
    return sum;
}

std::string xodbStartOfDrawing(const XoDbDrawingSections& sections) {
    FileStart start;
    std::memcpy(start.signature, kSignature, sizeof start.signature);
    start.version = sections.version;
    start.sections[kBodies].size = sections.bodies.size();
    std::string bytes(sizeof start, '\0');
    for (int i = 0; const std::string_view section : {sections.header, sections.classes, sections.directory}) {
        start.sections[i].size = section.size();
        start.sections[i++].checkSum = xodbCheckSum(section);
        bytes += section;
    }
    std::memcpy(bytes.data(), &start, sizeof start);
    return bytes;
}

bool xodbSplitDrawing(std::string_view file, XoDbDrawingSections& sections, XoDbSplitting splitting) {
    FileStart start;
    if (!readStart(file, start))
        return false;
    sections.version = start.version;
    file.remove_prefix(sizeof start);
    for (int i = 0; std::string_view* const section : {&sections.header, &sections.classes, &sections.directory}) {
        const auto& [size, checkSum] = start.sections[i++];
        *section = file.substr(0, size);
        // substr clips at the end of the file, so a short section means that the file is cut off.
        if (section->size() != size || xodbCheckSum(*section) != checkSum)
            return false;
        file.remove_prefix(size);
    }
    const bool isWhole = splitting == XoDbSplitting::Whole;
    // Whole ignores whatever follows the bodies, while CutShort takes all that is left.
    sections.bodies = isWhole ? file.substr(0, start.sections[kBodies].size) : file;
    return !isWhole || sections.bodies.size() == start.sections[kBodies].size;
}

// Calculates back from the actual and the expected sum. At the wrong byte, the two differ in just the wrong bit.
bool xodbCorrectBit(std::string& bytes, uint32_t checkSum) {
    uint32_t actual = xodbCheckSum(bytes), expected = checkSum;
    for (size_t i = bytes.size(); i-- > 0;) {
        actual *= kInverseSumFactor;
        expected *= kInverseSumFactor;
        // Both sums are now as they were before the multiplication for byte i. If the last byte is
        // 0x43 instead of 0x41, they differ by 0x02, and flipping that bit gives 0x41.
        if (const uint32_t difference = actual ^ expected; difference <= 0xFF && std::has_single_bit(difference)) {
            bytes[i] = static_cast<char>(bytes[i] ^ static_cast<char>(difference));
            return true;
        }
        actual ^= static_cast<uint8_t>(bytes[i]);
        expected ^= static_cast<uint8_t>(bytes[i]);
    }
    return false;
}

// The copy comes first because it can undo any amount of damage, the others only single bits. The
// outcome isn't reported; splitting the file afterwards shows it.
void xodbRestoreStart(std::string& file) {
    if (!isStartSound(file) && !restoreFromCopy(file) && !correctSections(file))
        correctFileStart(file);
}
