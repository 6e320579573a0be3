/*
 * Moves numbers, texts and objects between memory and a CFile through one buffer, which is used in
 * a single direction per archive. Everything passes through write() and read(); counts, texts and
 * object tags are built on them. writeObject() and readObject() each build the table m_classes in
 * the same order, so that a class is named once and afterwards referred to by its place in the
 * table. Call close() after storing to learn of a failed write.
 */
#include "system/objects/Archive.h"

#include "system/text/Text.h"

namespace {

constexpr uint32_t kNewClass = 0xFFFFFFFF, kKnownClass = 0x80000000;
constexpr uint16_t kLongCount = 0xFFFF;

}  // namespace

// With an empty buffer, read() would ask the file for 0 bytes and take that for its end.
CArchive::CArchive(CFile& file, Mode mode, size_t bufferSize)
    : m_file(file), m_mode(mode), m_buffer(std::max<size_t>(bufferSize, 1)) {}

CArchive::~CArchive() {
    try {
        close();
    } catch (const CArchiveException&) {
    }
}

void CArchive::close() {
    if (isStoring()) {
        flush();
    } else if (m_used < m_filled) {  // returns the unused bytes to the file
        // The file is ahead by what was buffered: at position 4096 with 100 of 4096 bytes used, it
        // goes back to 100, where the next reader continues.
        m_file.seek(m_file.position() - (m_filled - m_used));
        m_used = m_filled = 0;
    }
}

void CArchive::flush() {
    // The buffer counts as empty before the write is tried, so that close() in the destructor
    // doesn't write the same bytes again after a failure.
    const size_t held = std::exchange(m_used, 0);
    if (m_file.write(m_buffer.data(), held) != held)
        throw CArchiveException(CArchiveException::WriteFailed);
}

void CArchive::write(const void* bytes, size_t count) {
    if (m_used + count > m_buffer.size())
        flush();
    // A block larger than the buffer goes straight to the file. The flush above has already
    // written the earlier bytes, which keeps the order.
    if (count > m_buffer.size()) {
        if (m_file.write(bytes, count) != count)
            throw CArchiveException(CArchiveException::WriteFailed);
    } else if (count) {
        std::memcpy(m_buffer.data() + m_used, bytes, count);
        m_used += count;
    }
}

void CArchive::read(void* buffer, size_t count) {
    auto* to = static_cast<uint8_t*>(buffer);
    while (count) {
        // The buffer is refilled only when it is used up, so a large read takes several rounds. At
        // a premature end, the bytes copied so far stay in the caller's buffer.
        if (m_used == m_filled) {
            m_used = 0;
            m_filled = m_file.read(m_buffer.data(), m_buffer.size());
            if (m_filled == 0)
                throw CArchiveException(CArchiveException::EndOfFile);
        }
        const size_t taken = std::min(count, m_filled - m_used);
        std::memcpy(to, m_buffer.data() + m_used, taken);
        m_used += taken;
        to += taken;
        count -= taken;
    }
}

size_t CArchive::bytesLeft() const {
    const uint64_t length = m_file.length(), position = m_file.position();
    // Bytes that are buffered but unused have left the file's remainder and are added again.
    return static_cast<size_t>(length > position ? length - position : 0) + (m_filled - m_used);
}

void CArchive::writeCount(size_t count) {
    // 65534 still fits the short form; 65535 is the marker itself and needs the long one.
    if (count >= kLongCount)
        *this << kLongCount << static_cast<uint32_t>(count);
    else
        *this << static_cast<uint16_t>(count);
}

size_t CArchive::readCount(size_t smallest) {
    uint16_t shortCount = 0;
    *this >> shortCount;
    uint32_t count = shortCount;
    if (shortCount == kLongCount)
        *this >> count;
    // Dividing avoids the overflow that multiplying the count by the size could cause. With 11
    // bytes left and 2 per element, 5 is the highest count accepted.
    if (count > bytesLeft() / std::max<size_t>(smallest, 1))
        throw CArchiveException(CArchiveException::BadCount);
    return count;
}

CArchive& CArchive::operator<<(const std::wstring& text) {
    const std::u16string units = xoToUtf16(text);
    writeCount(units.size());
    write(units.data(), units.size() * sizeof(char16_t));
    return *this;
}

CArchive& CArchive::operator>>(std::wstring& text) {
    // readCount() has compared the count with the bytes left before this memory is allocated.
    std::u16string units(readCount(sizeof(char16_t)), u'\0');
    read(units.data(), units.size() * sizeof(char16_t));
    text = xoFromUtf16(units);
    return *this;
}

CArchive::Level::Level(CArchive& archive) : m_archive(archive) {
    constexpr int kDeepest = 64;
    // Throws before counting: the destructor doesn't run for a Level whose constructor failed, so
    // the depth stays balanced. 64 levels can be open at once.
    if (archive.m_depth >= kDeepest)
        throw CArchiveException(CArchiveException::TooDeep);
    ++archive.m_depth;
}

void CArchive::writeObject(const CObject* object) {
    if (!object) {
        *this << uint32_t{0};
        return;
    }
    const Level level(*this);
    const CRuntimeClass* const record = object->runtimeClass();
    // Classes are compared by the address of their record, not by name.
    const auto known = std::find_if(m_classes.begin(), m_classes.end(),
                                    [&](const KnownClass& candidate) { return candidate.record == record; });
    // The first class in the table gets the tag 0x80000001, the second 0x80000002.
    if (known != m_classes.end()) {
        *this << (kKnownClass + static_cast<uint32_t>(known - m_classes.begin()) + 1);
    } else {
        const std::string_view name = record->name();
        *this << kNewClass << static_cast<uint16_t>(record->schema()) << static_cast<uint16_t>(name.size());
        write(name.data(), name.size());
        // The class must be entered before Serialize runs, because nested objects may refer to it
        // or add classes of their own. readClass() does so at the same point.
        m_classes.push_back({record, record->schema()});
    }
    const_cast<CObject*>(object)->Serialize(*this);  // not const, since it also reads
}

// Returns null for the tag 0.
const CRuntimeClass* CArchive::readClass(int& schema) {
    uint32_t tag = 0;
    *this >> tag;
    if (tag == 0)
        return nullptr;
    if (tag == kNewClass) {
        uint16_t newSchema = 0, length = 0;
        *this >> newSchema >> length;
        constexpr size_t kLongestName = 255;
        if (length > kLongestName)
            throw CArchiveException(CArchiveException::BadClass);
        std::string name(length, '\0');
        read(name.data(), length);
        const CRuntimeClass* const record = CRuntimeClass::find(name);
        if (!record)
            throw CArchiveException(CArchiveException::BadClass);
        // Keeps the schema from the archive, not the one of the running program, so that Serialize
        // can recognize older records.
        m_classes.push_back({record, newSchema});
    } else if (tag <= kKnownClass || tag - kKnownClass > m_classes.size()) {
        throw CArchiveException(CArchiveException::BadObject);
    }
    // k counts from 1, the table from 0. The check above has ruled out k = 0 and any k beyond the
    // table.
    const KnownClass& known = tag == kNewClass ? m_classes.back() : m_classes[tag - kKnownClass - 1];
    schema = known.schema;
    return known.record;
}

std::unique_ptr<CObject> CArchive::readObject(const CRuntimeClass* expected) {
    const Level level(*this);
    int schema = 0;
    const CRuntimeClass* const record = readClass(schema);
    if (!record)
        return nullptr;
    // The class is checked against the expected one before an object is created, which makes the
    // cast in the template readObject() valid.
    std::unique_ptr<CObject> object = record->isDerivedFrom(expected) ? record->createObject() : nullptr;
    if (!object)
        throw CArchiveException(CArchiveException::BadClass);

    // Removes the schema even if Serialize throws, so that objectSchema() again refers to the
    // enclosing object.
    struct SchemaScope {
        std::vector<int>& schemas;
        ~SchemaScope() { schemas.pop_back(); }
    };
    m_schemas.push_back(schema);
    const SchemaScope scope{m_schemas};
    object->Serialize(*this);
    return object;
}
