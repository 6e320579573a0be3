// Reads and writes objects, texts and numbers in a fixed byte form, over a file on the disk or in memory.
//
//   number       its bytes, the lowest first
//   count        16 bits; from 0xFFFF on that value and then 32 bits
//   text         count of 16-bit units, then UTF-16
//   object       32-bit tag, then the object's own record
//                  0            no object, and no record
//                  0xFFFFFFFF   first object of a class: 16-bit schema, 16-bit length, name in ASCII
//                  0x80000000+k another object of the k-th class that came, from 1 on
//
// What is read may come from anywhere: a count is tested against the bytes that are left before memory is taken,
// nesting has a limit, and whatever makes no sense throws CArchiveException. An object that is written twice is read as
// two.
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
    // Writes what is still held back; throws when it can't. Without it the destructor writes it, and says nothing.
    void close();

    void write(const void* bytes, size_t count);
    void read(void* buffer, size_t count);  // all of them, or throws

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
    // `smallest` is what one element takes at least, in bytes.
    size_t readCount(size_t smallest = 1);

    void writeObject(const CObject* object);
    // Null for the tag 0. An object of a class that doesn't derive from T throws.
    template <std::derived_from<CObject> T>
    std::unique_ptr<T> readObject() {
        return std::unique_ptr<T>(static_cast<T*>(readObject(&T::classRecord).release()));
    }
    std::unique_ptr<CObject> readObject(const CRuntimeClass* expected);

    // The schema that the innermost object read by its tag was written with. -1 when there is none around: its
    // Serialize was called directly, or the archive is storing.
    int objectSchema() const { return m_schemas.empty() ? -1 : m_schemas.back(); }

    // A record that nests without tags holds one of these while it reads or writes its inner ones; throws at depth 64.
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
    size_t m_used = 0, m_filled = 0;  // storing: bytes held back; loading: bytes taken of those fetched
    std::vector<KnownClass> m_classes;
    std::vector<int> m_schemas;
    int m_depth = 0;
};
