#pragma once

#include "system/files/ClassFile.h"

// The host's text file, in UTF-8. Lines and bytes can be read alternately.
class XoCStdioFile : public CFile {
public:
    XoCStdioFile() = default;
    XoCStdioFile(std::wstring_view path, XoFileMode mode) : CFile(path, mode) {}  // throws CFileException
    ~XoCStdioFile() override = default;

    // Reads the next line without its line feed and the carriage return before it. Returns false at the end.
    bool readLine(std::wstring& line);
    int peek();                              // the next byte, without reading past it; -1 at the end
    void writeText(std::wstring_view text);  // throws CFileException on a full disk and other failures

    size_t read(void* buffer, size_t count) override;
    size_t write(const void* bytes, size_t count) override;
    uint64_t position() const override;
    void seek(uint64_t position) override;
    void close() override;

private:
    bool fill();  // false at the end of the file

    std::vector<char> m_ahead;  // read from the file but not yet taken
    size_t m_taken = 0;
};
