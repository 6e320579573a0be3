/*
 * Reads and writes text through a read-ahead buffer on top of CFile. While bytes are held in
 * m_ahead, the underlying file is already further on than the caller, so position(), seek(),
 * write() and close() account for them or drop them.
 */
#include "system/files/TextFile.h"

#include "system/objects/Exceptions.h"
#include "system/text/Text.h"

bool XoCStdioFile::fill() {
    if (m_taken < m_ahead.size())
        return true;
    constexpr size_t kChunk = 32768;
    m_ahead.resize(kChunk);
    // The base class is called directly, since this class's read() would take from the buffer
    // being filled.
    m_ahead.resize(CFile::read(m_ahead.data(), kChunk));
    m_taken = 0;
    return !m_ahead.empty();
}

bool XoCStdioFile::readLine(std::wstring& line) {
    // Tells the end of the file from an empty line, which returns true.
    if (!fill())
        return false;
    std::string bytes;
    bool isWhole = false;
    // A line can span several chunks. Its bytes are collected before decoding, so that a character
    // split between chunks stays whole.
    while (!isWhole && fill()) {
        const auto start = m_ahead.begin() + static_cast<ptrdiff_t>(m_taken);
        const auto end = std::find(start, m_ahead.end(), '\n');
        bytes.append(start, end);
        isWhole = end != m_ahead.end();
        // Adds 1 to skip the line feed if one was found.
        m_taken = static_cast<size_t>(end - m_ahead.begin()) + isWhole;
    }
    if (isWhole && bytes.ends_with('\r'))
        bytes.pop_back();
    line = xoFromUtf8(bytes);
    return true;
}

int XoCStdioFile::peek() {
    // The cast keeps the byte 0xFF apart from -1.
    return fill() ? static_cast<unsigned char>(m_ahead[m_taken]) : -1;
}

void XoCStdioFile::writeText(std::wstring_view text) {
    const std::string bytes = xoToUtf8(text);
    if (write(bytes.data(), bytes.size()) != bytes.size())
        throw CFileException(static_cast<int>(XoFileStatus::Full));
}

size_t XoCStdioFile::read(void* buffer, size_t count) {
    const size_t held = std::min(count, m_ahead.size() - m_taken);
    if (held)
        std::memcpy(buffer, m_ahead.data() + m_taken, held);
    m_taken += held;
    return held == count ? count : held + CFile::read(static_cast<char*>(buffer) + held, count - held);
}

size_t XoCStdioFile::write(const void* bytes, size_t count) {
    if (m_taken < m_ahead.size())
        seek(position());  // continue where reading stopped
    return CFile::write(bytes, count);
}

uint64_t XoCStdioFile::position() const {
    // After a chunk of 32768 bytes of which 10 are taken, this is 32768 - 32758 = 10.
    return CFile::position() - (m_ahead.size() - m_taken);
}

void XoCStdioFile::seek(uint64_t position) {
    m_ahead.clear();
    m_taken = 0;
    CFile::seek(position);
}

void XoCStdioFile::close() {
    m_ahead.clear();
    m_taken = 0;
    CFile::close();
}
