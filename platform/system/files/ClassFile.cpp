#include "system/files/ClassFile.h"

#include "system/files/Path.h"
#include "system/objects/Exceptions.h"

CFile::CFile(std::wstring_view path, XoFileMode mode, XoFileShare share) {
    if (!open(path, mode, share))
        throw CFileException(static_cast<int>(m_status));
}

bool CFile::open(std::wstring_view path, XoFileMode mode, XoFileShare share) {
    close();
    m_status = m_file.open(path, mode, share);
    return m_status == XoFileStatus::Ok;
}

bool CFile::getStatus(std::wstring_view path, CFileStatus& status) {
    if (XoFile::facts(path, status) != XoFileStatus::Ok)
        return false;
    status.fullName = XoPath::full(path);
    status.isReadOnly = XoFile::isReadOnly(path);
    status.isFolder = XoFile::isFolder(path);
    return true;
}

size_t CMemFile::read(void* buffer, size_t count) {
    count = m_position < m_bytes.size() ? std::min(count, m_bytes.size() - m_position) : 0;
    if (count)
        std::memcpy(buffer, m_bytes.data() + m_position, count);
    m_position += count;
    return count;
}

size_t CMemFile::write(const void* bytes, size_t count) {
    if (count == 0)
        return 0;
    if (m_position + count > m_bytes.size())
        m_bytes.resize(m_position + count);
    std::memcpy(m_bytes.data() + m_position, bytes, count);
    m_position += count;
    return count;
}
