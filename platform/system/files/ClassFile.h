// The class library's files, on the disk (CFile) or in memory (CMemFile). Archives can use either.
#pragma once

#include "system/files/File.h"

struct CFileStatus : XoFileFacts {
    std::wstring fullName;
    bool isReadOnly = false, isFolder = false;
};

class CFile {
public:
    CFile() = default;
    // Throws CFileException.
    CFile(std::wstring_view path, XoFileMode mode, XoFileShare share = XoFileShare::Everything);
    virtual ~CFile() = default;

    bool open(std::wstring_view path, XoFileMode mode, XoFileShare share = XoFileShare::Everything);
    XoFileStatus status() const { return m_status; }                     // of the last open
    static bool getStatus(std::wstring_view path, CFileStatus& status);  // false if there is no such file

    // Return the number of bytes read or written.
    virtual size_t read(void* buffer, size_t count) { return m_file.read(buffer, count); }
    virtual size_t write(const void* bytes, size_t count) { return m_file.write(bytes, count); }
    virtual uint64_t position() const { return m_file.position(); }
    virtual void seek(uint64_t position) { m_file.seek(position); }
    virtual uint64_t length() const { return m_file.size(); }
    virtual void close() { m_file.close(); }
    bool flush() { return m_file.flush() == XoFileStatus::Ok; }

private:
    XoFile m_file;
    XoFileStatus m_status = XoFileStatus::Ok;
};

class CMemFile : public CFile {
public:
    CMemFile() = default;
    explicit CMemFile(std::vector<uint8_t> bytes) : m_bytes(std::move(bytes)) {}
    const std::vector<uint8_t>& bytes() const { return m_bytes; }

    size_t read(void* buffer, size_t count) override;
    size_t write(const void* bytes, size_t count) override;
    uint64_t position() const override { return m_position; }
    // Past the end, read() returns 0 and write() fills the gap with zeros.
    void seek(uint64_t position) override { m_position = static_cast<size_t>(position); }
    uint64_t length() const override { return m_bytes.size(); }
    void close() override {}  // keeps the bytes

private:
    std::vector<uint8_t> m_bytes;
    size_t m_position = 0;
};
