#pragma once

#include "system/files/ClassFile.h"

// The host's text file, in UTF-8, which also takes binary reads and writes.
class XoCStdioFile : public CFile {
public:
    XoCStdioFile() = default;
    XoCStdioFile(std::wstring_view path, XoFileMode mode) : CFile(path, mode) {}  // throws CFileException
    ~XoCStdioFile() override = default;

    // The next line without its end, be that a line feed or a carriage return and a line feed. False at the end.
    bool readLine(std::wstring& line);
    int peek();                              // the next byte, which stays; -1 at the end
    void writeText(std::wstring_view text);  // throws CFileException when not all of it could be written

    size_t read(void* buffer, size_t count) override;
    size_t write(const void* bytes, size_t count) override;
    uint64_t position() const override;
    void seek(uint64_t position) override;
    void close() override;

private:
    bool fill();  // false when nothing is left

    std::vector<char> m_ahead;  // read from the file but not yet taken
    size_t m_taken = 0;
};
