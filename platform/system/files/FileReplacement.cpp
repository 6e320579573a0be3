#include "system/files/FileReplacement.h"

#include "system/files/Path.h"
#include "system/text/Format.h"

namespace {

std::wstring folderOf(const std::wstring& path) {
    const std::wstring folder = XoPath::folder(path);
    return folder.empty() ? L"." : folder;
}

// The name of a temporary file begins with this, so that it can be assigned to its target. It is short, because the
// target's own name may already be as long as the file system allows.
std::wstring prefixFor(const std::wstring& path) {
    const size_t hash = std::hash<std::wstring>()(xoUpper(XoPath::name(path)));
    return xoFormat(L"xo%08x", static_cast<uint32_t>(hash));
}

}  // namespace

XoFileReplacement::XoFileReplacement(std::wstring_view path) : m_path(XoFile::linkTarget(path)) {
    m_status = XoFile::makeTemp(folderOf(m_path), prefixFor(m_path), L".tmp", m_temporary);
    if (m_status == XoFileStatus::Ok)
        m_status = m_file.open(m_temporary, XoFileMode::Update, XoFileShare::Nothing);
}

XoFileReplacement::~XoFileReplacement() {
    m_file.close();
    if (!m_temporary.empty())
        XoFile::remove(m_temporary);
}

XoFileStatus XoFileReplacement::write(const void* bytes, size_t count) {
    if (m_status == XoFileStatus::Ok && m_file.write(bytes, count) != count)
        m_status = XoFileStatus::Full;
    return m_status;
}

XoFileStatus XoFileReplacement::finish(std::wstring_view backup, XoFile* own) {
    if (m_status == XoFileStatus::Ok)
        m_status = m_file.flush();
    m_file.close();
    if (m_status != XoFileStatus::Ok)
        return m_status;
    m_status = XoFile::replace(m_temporary, m_path, backup, own);
    if (m_status != XoFileStatus::Ok && !backup.empty()) {
        m_backupStatus = m_status;
        m_status = XoFile::replace(m_temporary, m_path, {}, own);
    }
    if (m_status == XoFileStatus::Ok)
        m_temporary.clear();
    return m_status;
}

void XoFileReplacement::removeUnfinished(std::wstring_view path) {
    const std::wstring target = XoFile::linkTarget(path), folder = folderOf(target);
    for (const std::wstring& name : XoFile::list(XoPath::joined(folder, prefixFor(target) + L"????????.tmp")))
        XoFile::remove(XoPath::joined(folder, name));  // fails while another process is writing it
}

XoFileStatus xoReplaceFile(std::wstring_view path, const void* bytes, size_t count) {
    XoFileReplacement replacement(path);
    replacement.write(bytes, count);
    return replacement.finish();
}
