/*
 * Turns a database object into an image and back. An image holds plain values as one run of raw
 * bytes, and object ids apart from them in a list with a parallel list of reference kinds, so ids
 * can be translated without parsing the bytes. The writer appends to both streams and the reader
 * consumes both from the front; neither stores field types, so dwgIn must read the values of each
 * stream in the order dwgOut wrote them.
 */
#include "host/db/filing/ObjectImage.h"

#include <bit>

#include "host/db/Object.h"
#include "host/db/filing/IdFilers.h"
#include "system/text/Text.h"

using Volo::ErrorStatus;

// Values are copied in memory order with no byte swapping, so a big-endian build would produce
// different bytes.
static_assert(std::endian::native == std::endian::little, "images are little-endian, as the files made of them");

namespace {

template <class T>
ErrorStatus append(std::string& bytes, T value) {
    bytes.append(reinterpret_cast<const char*>(&value), sizeof value);
    return ErrorStatus::Ok;
}

// ids and kinds must grow together, because entry i of one describes entry i of the other.
ErrorStatus append(XoDbObjectImage& image, XoDbObjectId id, XoDbReferenceKind kind) {
    image.ids.push_back(id);
    image.kinds.push_back(static_cast<char>(kind));
    return ErrorStatus::Ok;
}

}  // namespace

ErrorStatus XoDbImageWriter::writeHardOwnerId(XoDbObjectId id) {
    return append(m_image, id, XoDbReferenceKind::HardOwner);
}
ErrorStatus XoDbImageWriter::writeSoftOwnerId(XoDbObjectId id) {
    return append(m_image, id, XoDbReferenceKind::SoftOwner);
}
ErrorStatus XoDbImageWriter::writeHardPointerId(XoDbObjectId id) {
    return append(m_image, id, XoDbReferenceKind::HardPointer);
}
ErrorStatus XoDbImageWriter::writeSoftPointerId(XoDbObjectId id) {
    return append(m_image, id, XoDbReferenceKind::SoftPointer);
}
ErrorStatus XoDbImageWriter::writeBool(bool value) {
    return append(m_image.bytes, static_cast<int8_t>(value));
}
ErrorStatus XoDbImageWriter::writeInt8(int8_t value) {
    return append(m_image.bytes, value);
}
ErrorStatus XoDbImageWriter::writeInt16(int16_t value) {
    return append(m_image.bytes, value);
}
ErrorStatus XoDbImageWriter::writeInt32(int32_t value) {
    return append(m_image.bytes, value);
}
ErrorStatus XoDbImageWriter::writeInt64(int64_t value) {
    return append(m_image.bytes, value);
}
ErrorStatus XoDbImageWriter::writeDouble(double value) {
    // NaN and infinity are stored as 0 for kFileFiler only; other filer kinds keep them bit for
    // bit.
    const bool isRefused = m_kind == kFileFiler && !std::isfinite(value);  // reading it would return DamagedDrawing
    return append(m_image.bytes, isRefused ? 0 : value);
}

ErrorStatus XoDbImageWriter::writeString(std::wstring_view text) {
    const std::string utf8 = xoToUtf8(text);
    // The prefix counts UTF-8 bytes, not characters: "é" is stored as length 2 and two bytes, 6
    // bytes in all.
    writeInt32(static_cast<int32_t>(utf8.size()));
    return writeBytes(utf8.data(), utf8.size());
}

ErrorStatus XoDbImageWriter::writeBytes(const void* bytes, size_t count) {
    if (count > 0)
        m_image.bytes.append(static_cast<const char*>(bytes), count);
    return ErrorStatus::Ok;
}

// The reader keeps pointers into the image and copies nothing, so the image must outlive it and
// stay unchanged while it reads.
XoDbImageReader::XoDbImageReader(const XoDbObjectImage& image, int kind)
    : m_bytes(image.bytes),
      m_ids(image.ids.data()),
      m_kinds(image.kinds.data()),
      m_idCount(image.ids.size()),
      m_kind(kind) {}

template <class T>
ErrorStatus XoDbImageReader::read(T& value) {
    // A short read consumes nothing and leaves value untouched: an int32 with 3 bytes left fails,
    // and those 3 bytes remain.
    if (m_status != ErrorStatus::Ok || m_bytes.size() < sizeof value)
        return damaged();
    std::memcpy(&value, m_bytes.data(), sizeof value);
    m_bytes.remove_prefix(sizeof value);
    return ErrorStatus::Ok;
}

ErrorStatus XoDbImageReader::nextId(XoDbObjectId& id) {
    if (m_status != ErrorStatus::Ok || m_idCount == 0)
        return damaged();
    // Both pointers and the count move together, so that takeRest can hand over matching pairs.
    // The stored kind is not compared with anything here.
    id = *m_ids++;
    ++m_kinds;
    --m_idCount;
    return ErrorStatus::Ok;
}

ErrorStatus XoDbImageReader::readBool(bool& value) {
    int8_t stored = 0;
    const auto status = read(stored);
    if (status == ErrorStatus::Ok)
        value = stored != 0;
    return status;
}
ErrorStatus XoDbImageReader::readInt8(int8_t& value) {
    return read(value);
}
ErrorStatus XoDbImageReader::readInt16(int16_t& value) {
    return read(value);
}
ErrorStatus XoDbImageReader::readInt32(int32_t& value) {
    return read(value);
}
ErrorStatus XoDbImageReader::readInt64(int64_t& value) {
    return read(value);
}
ErrorStatus XoDbImageReader::readDouble(double& value) {
    double stored = 0;
    const auto status = read(stored);
    if (status != ErrorStatus::Ok)
        return status;
    if (!std::isfinite(stored) && m_kind == kFileFiler)
        return damaged();
    value = stored;
    return ErrorStatus::Ok;
}

ErrorStatus XoDbImageReader::readString(std::wstring& text) {
    int32_t length = 0;
    // The length is checked against what remains after its own 4 bytes: a length of 5 with 3 bytes
    // left is damaged.
    if (read(length) != ErrorStatus::Ok || length < 0 || static_cast<size_t>(length) > m_bytes.size())
        return damaged();
    text = xoFromUtf8(m_bytes.substr(0, static_cast<size_t>(length)));
    m_bytes.remove_prefix(static_cast<size_t>(length));
    return ErrorStatus::Ok;
}

ErrorStatus XoDbImageReader::readBytes(void* bytes, size_t count) {
    if (m_status != ErrorStatus::Ok || m_bytes.size() < count)
        return damaged();
    // With a count of 0, bytes may be null, which memcpy does not allow.
    if (count > 0)
        std::memcpy(bytes, m_bytes.data(), count);
    m_bytes.remove_prefix(count);
    return ErrorStatus::Ok;
}

// Moves all unread data into rest and leaves the reader empty. The rest must not be the image
// being read, since m_ids and m_kinds point into it.
void XoDbImageReader::takeRest(XoDbObjectImage& rest) {
    rest.bytes = std::exchange(m_bytes, {});
    rest.ids.assign(m_ids, m_ids + m_idCount);
    rest.kinds.assign(m_kinds, m_idCount);
    m_idCount = 0;
}

XoDbImagePtr xodbImageOf(const XoDbObject& object, int filerKind) {
    auto image = std::make_shared<XoDbObjectImage>();
    image->record = object.isA();
    // The record and the erased flag are kept beside the streams, and xodbReadImage does not apply
    // them to the object.
    image->isErased = object.isErased();
    XoDbImageWriter writer(*image, filerKind);
    object.dwgOut(&writer);
    image->bytes.shrink_to_fit();  // Undo keeps many images for a long time.
    return image;
}

ErrorStatus xodbReadImage(XoDbObject& object, const XoDbObjectImage& image, int filerKind) {
    XoDbImageReader reader(image, filerKind);
    return object.dwgIn(&reader);
}

void xodbTranslateIds(XoDbObjectImage& image, const XoDbIdTranslation& translate) {
    // Only ids change; bytes, kinds and the order stay, so the image still reads back in the same
    // sequence.
    for (size_t i = 0; i < image.ids.size(); ++i)
        if (!image.ids[i].isNull())
            image.ids[i] = translate(image.ids[i], image.kind(i));
}
