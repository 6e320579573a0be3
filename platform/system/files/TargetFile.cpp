#include "system/files/TargetFile.h"

XoTargetFile::XoTargetFile(std::wstring_view path)
    : m_path(path), m_isMade(XoFile().open(XoFile::linkTarget(path), XoFileMode::CreateNew) == XoFileStatus::Ok) {
    const bool isLeftBehind =
        !m_isMade && isEmpty() && XoFile().open(path, XoFileMode::Update, XoFileShare::Nothing) == XoFileStatus::Ok;
    if (m_isMade || isLeftBehind)
        m_taken.open(path, XoFileMode::Read);
}

XoTargetFile::~XoTargetFile() {
    if (m_isMade && isEmpty())
        XoFile::remove(XoFile::linkTarget(m_path));
}

bool XoTargetFile::isTakenByOther() const {
    return !isNew() && isEmpty();
}

bool XoTargetFile::isEmpty() const {
    XoFileFacts facts;
    return XoFile::facts(m_path, facts) == XoFileStatus::Ok && facts.size == 0;
}
