#pragma once

#include <map>
#include <string>

#include "base/session/Archive.h"

// Stores one object for each name in a temporary file. The files are deleted with the cache. Names are case-sensitive.
class ZelUiDatabaseCache {
public:
    ZelUiDatabaseCache() = default;
    ZelUiDatabaseCache(const ZelUiDatabaseCache&) = delete;
    ZelUiDatabaseCache& operator=(const ZelUiDatabaseCache&) = delete;
    virtual ~ZelUiDatabaseCache();

    // Both throw ZelArchiveException if the object's type isn't registered as archivable. Loading also throws it if the
    // file's header is damaged.
    void save(const std::wstring& name, ZelArchivable& object);
    void load(const std::wstring& name, ZelArchivable& object);  // does nothing for an unknown name

    static void serialize(ZelArchive& archive, ZelArchivable& object);

private:
    std::map<std::wstring, std::wstring> m_files;  // by name
};
