// Keeps one side database for each style file that was read, until the host quits or the library is unloaded.
#pragma once

#include <map>
#include <memory>

#include "host/ed/EditorReactors.h"
#include "system/text/Text.h"

class ZelDiImpDatabaseCache : public XoEditorReactor {
public:
    static ZelDiImpDatabaseCache& instance();
    static void release();

    ZelDiImpDatabaseCache();
    ~ZelDiImpDatabaseCache() override;

    // Paths are compared without case. Returns null if the file cannot be read; the next call tries again.
    XoDbDatabase* getDatabase(const ZelRmCString& path);
    // Also detaches associative hatches from their boundaries, so that importing a block brings nothing else along.
    static Volo::ErrorStatus readStyleFile(XoDbDatabase* db, const ZelRmCString& path);

    void quitWillStart() override;

private:
    std::map<std::wstring, std::unique_ptr<XoDbDatabase>> m_databases;
};
