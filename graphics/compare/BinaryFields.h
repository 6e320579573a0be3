// Reads and writes the fields of a ".vif" file: little-endian, without padding.
#pragma once

#include <bit>
#include <cmath>

#include "host/db/Handle.h"
#include "host/ge/PointsAndVectors.h"
#include "system/files/ClassFile.h"
#include "system/text/Text.h"

namespace ZelBinaryFields {

// Values are stored as they lie in memory. A handle's low word comes first.
static_assert(std::endian::native == std::endian::little);
static_assert(sizeof(XoGePoint3d) == 24 && sizeof(XoGeVector3d) == 24 && sizeof(XoDbHandle) == 8);

// Rejects numbers that are not finite, or so large that their squares would not be.
inline bool isSound(double value) {
    constexpr double kLargest = 1e100;
    return std::abs(value) <= kLargest;
}
inline bool isSound(const XoGeVector3d& vector) {
    return isSound(vector.x) && isSound(vector.y) && isSound(vector.z);
}
inline bool isSound(const XoGePoint3d& point) {
    return isSound(point.asVector());
}
template <class Integer>
bool isSound(const Integer&) {
    return true;
}

// Errors are not reported: callers write into a memory file, and check the single write that copies it to the disk.
template <class... Fields>
void write(CFile& file, const Fields&... fields) {
    (file.write(&fields, sizeof fields), ...);
}

// Returns false at the end of the file and for a number that is not sound.
template <class... Fields>
bool read(CFile& file, Fields&... fields) {
    return ((file.read(&fields, sizeof fields) == sizeof fields && isSound(fields)) && ...);
}

inline void writeText(CFile& file, std::wstring_view text) {
    const std::string bytes = xoToUtf8(text);
    file.write(bytes.data(), bytes.size());
}

}  // namespace ZelBinaryFields
