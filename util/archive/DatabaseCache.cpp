#include "util/archive/DatabaseCache.h"

#include "host/ap/HostServices.h"
#include "system/files/Path.h"
#include "util/archive/MemoryMappedArchive.h"
#include "util/text/TextConversion.h"

ZelUiDatabaseCache::~ZelUiDatabaseCache() {
    for (const auto& [name, path] : m_files)
        XoFile::remove(path);
}

void ZelUiDatabaseCache::save(const std::wstring& name, ZelArchivable& object) {
    auto file = m_files.find(name);
    if (file == m_files.end()) {
        const std::wstring folder = xodbHostApplicationServices()->tempFolder();
        if (folder.empty())
            return;
        ZelRmCString newName;
        file = m_files.emplace(name, XoPath::joined(folder, Zelu::newGuidString(newName))).first;
    }
    ZelMemoryMappedArchive archive(file->second, ZelArchive::kStoring);
    serialize(archive, object);
}

void ZelUiDatabaseCache::load(const std::wstring& name, ZelArchivable& object) {
    const auto file = m_files.find(name);
    if (file == m_files.end())
        return;
    if (XoFile().open(file->second, XoFileMode::Read) != XoFileStatus::Ok) {
        m_files.erase(file);
        return;
    }
    ZelMemoryMappedArchive archive(file->second, ZelArchive::kLoading);
    serialize(archive, object);
}

void ZelUiDatabaseCache::serialize(ZelArchive& archive, ZelArchivable& object) {
    if (!Zel::isArchivable(object))
        throw ZelArchiveException{ZelArchiveException::kNotArchivable};
    object.serialize(archive);
}
