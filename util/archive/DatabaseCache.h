#pragma once

#include <map>
#include <string>

#include "base/session/Archive.h"

// Puts one object away for each name, in temporary files that go with the cache. Names are compared with case.
class ZelUiDatabaseCache {
public:
    ZelUiDatabaseCache() = default;
    ZelUiDatabaseCache(const ZelUiDatabaseCache&) = delete;
    ZelUiDatabaseCache& operator=(const ZelUiDatabaseCache&) = delete;
    virtual ~ZelUiDatabaseCache();

    // Both throw ZelArchiveException: for an object of a type that isn't registered, and for a file without its mark.
    void save(const std::wstring& name, ZelArchivable& object);
    void load(const std::wstring& name, ZelArchivable& object);  // a name that wasn't saved changes nothing

    static void serialize(ZelArchive& archive, ZelArchivable& object);

private:
    std::map<std::wstring, std::wstring> m_files;  // by name
};
