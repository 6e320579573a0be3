/*
 * Claims the name of a file that is to be written and later tells whether others have claimed or
 * changed it. The constructor tries to create the file, notes its facts and keeps it open if the
 * name is its own; the queries compare the file's present state with that.
 */
#include "system/files/TargetFile.h"

#include "system/process/Memory.h"

XoTargetFile::XoTargetFile(std::wstring_view path)
    : m_path(path),
      m_isMade(XoFile().open(XoFile::linkTarget(path), XoFileMode::CreateNew) == XoFileStatus::Ok),
      m_seen(factsNow()) {
    // An empty file that can be opened without sharing is in nobody else's use, so it is taken
    // over.
    const bool isLeftBehind =
        !m_isMade && isEmpty() && XoFile().open(path, XoFileMode::Update, XoFileShare::Nothing) == XoFileStatus::Ok;
    if (m_isMade || isLeftBehind)
        m_taken.open(path, XoFileMode::Read);
}

XoTargetFile::~XoTargetFile() {
    const XoMemoryReserve::Scope memory(XoMemoryReserve::Use::Allowed);
    if (m_isMade && isEmpty())
        XoFile::remove(XoFile::linkTarget(m_path));
}

bool XoTargetFile::isTakenByOther() const {
    return !isNew() && isEmpty();
}

bool XoTargetFile::isChanged() const {
    const std::optional<XoFileFacts> now = factsNow();
    // A file that has disappeared doesn't count as changed.
    return now &&
           (!m_seen || now->size != m_seen->size || now->written != m_seen->written || now->created != m_seen->created);
}

bool XoTargetFile::isEmpty() const {
    const std::optional<XoFileFacts> now = factsNow();
    return now && now->size == 0;
}

std::optional<XoFileFacts> XoTargetFile::factsNow() const {
    XoFileFacts facts;
    return XoFile::facts(m_path, facts) == XoFileStatus::Ok ? std::optional(facts) : std::nullopt;
}
