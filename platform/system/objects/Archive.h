// Reads and writes objects, texts and numbers in a fixed byte form, over a file on the disk or in memory.
//
//   number       its bytes, the lowest first
//   count        16 bits; if it is 0xFFFF or more, the value 0xFFFF followed by the count in 32 bits
//   text         count of 16-bit units, then UTF-16
//   object       32-bit tag, then the object's own record
//                  0            no object; no record follows
//                  0xFFFFFFFF   the first object of a class: 16-bit schema, 16-bit length, class name in ASCII
//                  0x80000000+k another object of the k-th class in the archive, counted from 1
//
// Archives can be read from untrusted files: counts are checked against the bytes that are left before memory is
// allocated, nesting is limited, and invalid data throws CArchiveException. An object that is written twice is read as
// two objects.
#pragma once

#include <concepts>
#include <string>
#include <vector>

#include "system/files/ClassFile.h"
#include "system/objects/Exceptions.h"
#include "system/objects/Object.h"

class CArchive {
public:
    enum Mode { Store, Load };
    explicit CArchive(CFile& file, Mode mode, size_t bufferSize = 4096);  // the file must stay open
    ~CArchive();
    CArchive(const CArchive&) = delete;

    bool isStoring() const { return m_mode == Store; }
    bool isLoading() const { return m_mode == Load; }
    // Writes what is still buffered, and throws if that fails. The destructor does the same but ignores failures.
    void close();

    void write(const void* bytes, size_t count);
    void read(void* buffer, size_t count);  // reads all bytes or throws

    template <class T>
    requires std::is_arithmetic_v<T> CArchive& operator<<(T number) {
        write(&number, sizeof number);
        return *this;
    }
    template <class T>
    requires std::is_arithmetic_v<T> CArchive& operator>>(T& number) {
        read(&number, sizeof number);
        return *this;
    }
    CArchive& operator>>(bool& flag) {  // any byte but 0 is true
        uint8_t byte = 0;
        read(&byte, 1);
        flag = byte != 0;
        return *this;
    }
    CArchive& operator<<(const std::wstring& text);
    CArchive& operator>>(std::wstring& text);

    void writeCount(size_t count);
    // Throws if the rest of the file can't hold that many elements of at least `smallest` bytes each.
    size_t readCount(size_t smallest = 1);

    void writeObject(const CObject* object);
    // Returns null for the tag 0. Throws if the object's class doesn't derive from T.
    template <std::derived_from<CObject> T>
    std::unique_ptr<T> readObject() {
        return std::unique_ptr<T>(static_cast<T*>(readObject(&T::classRecord).release()));
    }
    std::unique_ptr<CObject> readObject(const CRuntimeClass* expected);

    // Returns the schema with which the innermost object that readObject() is reading was written. Returns -1 if there
    // is none: the archive is storing, or Serialize was called directly.
    int objectSchema() const { return m_schemas.empty() ? -1 : m_schemas.back(); }

    // Limits nesting: the constructor throws at depth 64. Records that contain other records without tags create a
    // Level while they read or write them; for objects with tags the archive does so itself.
    class Level {
    public:
        explicit Level(CArchive& archive);
        ~Level() { --m_archive.m_depth; }
        Level(const Level&) = delete;

    private:
        CArchive& m_archive;
    };

private:
    size_t bytesLeft() const;
    const CRuntimeClass* readClass(int& schema);
    void flush();

    struct KnownClass {
        const CRuntimeClass* record;
        int schema;
    };
    CFile& m_file;
    Mode m_mode;
    std::vector<uint8_t> m_buffer;
    size_t m_used = 0, m_filled = 0;  // storing: bytes buffered; loading: bytes used of those buffered
    std::vector<KnownClass> m_classes;
    std::vector<int> m_schemas;
    int m_depth = 0;
};
