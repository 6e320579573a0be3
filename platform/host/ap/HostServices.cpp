#include "host/ap/HostServices.h"

#include "host/ap/DocumentManager.h"
#include "host/db/Database.h"
#include "host/ed/Variables.h"
#include "host/rx/ResultBuffer.h"
#include "system/files/File.h"
#include "system/files/Pal.h"
#include "system/files/Path.h"
#include "system/process/Settings.h"
#include "system/windows/Window.h"

XoDbHostApplicationServices* xodbHostApplicationServices() {
    static auto* services = new XoDbHostApplicationServices;
    return services;
}

XoDbDatabase* XoDbHostApplicationServices::workingDatabase() const {
    return xodbWorkingDatabase();
}
void XoDbHostApplicationServices::setWorkingDatabase(XoDbDatabase* database) {
    xodbSetWorkingDatabase(database);
}

CWnd* XoDbHostApplicationServices::mainWindow() const {
    static auto* window = new CWnd;
    return window;
}

std::wstring XoDbHostApplicationServices::tempFolder() const {
    return Brennix::Morvane::PAL::FileSystem::temp_directory_path();
}
std::wstring XoDbHostApplicationServices::documentsFolder() const {
    const std::wstring folder = xoFromUtf8(xoSettings().home) + L"/documents";
    XoFile::makeFolder(folder);  // If this fails, writing a file there reports it.
    return folder;
}

const wchar_t* XoDbHostApplicationServices::productText(bool withEdition) const {
    return withEdition ? L"Morvane 2026" : L"Morvane";
}

const wchar_t* XoDbHostApplicationServices::machineProductKey() const {
    return L"Software\\Brennix\\Morvane";
}

std::wstring xoapFindFile(const std::wstring& name) {
    if (name.empty())
        return {};
    std::vector<std::wstring> candidates{name};
    if (!XoPath::isAbsolute(name)) {
        const XoApDocument* document = xoapCurrentDocument();
        if (document && document->isNamed())
            candidates.push_back(XoPath::joined(XoPath::folder(document->fileName()), name));
        const std::wstring folders = XoRxVariablesDictionary::theDictionary()->getText(L"VOLOPREFIX");
        for (size_t start = 0; start < folders.size();) {
            const size_t end = std::min(folders.find(L';', start), folders.size());
            if (end > start)
                candidates.push_back(XoPath::joined(folders.substr(start, end - start), name));
            start = end + 1;
        }
    }
    for (const std::wstring& candidate : candidates)
        if (XoFile::exists(candidate) && !XoFile::isFolder(candidate))
            return XoPath::full(candidate);
    return {};
}

int xoedFindFile(const wchar_t* name, wchar_t* found, size_t size) {
    const std::wstring path = xoapFindFile(name ? name : L"");
    if (path.empty() || !found || path.size() >= size)
        return XoResult::Error;
    std::copy(path.c_str(), path.c_str() + path.size() + 1, found);
    return XoResult::Normal;
}
