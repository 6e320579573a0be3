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

static bool isFile(const std::wstring& path) {
    return XoFile::exists(path) && !XoFile::isFolder(path);
}

std::wstring xoapFindFile(const std::wstring& name) {
    const XoApDocument* document = xoapCurrentDocument();
    const std::wstring folder = document && document->isNamed() ? XoPath::folder(document->fileName()) : L"";
    for (const std::wstring& candidate : {name, XoPath::joined(folder, name)})
        if (isFile(candidate))
            return XoPath::full(candidate);
    return xoapFindSupportFile(name);
}

std::wstring xoapFindSupportFile(const std::wstring& name) {
    if (name.starts_with(L".."))
        return {};
    const std::wstring folders = XoRxVariablesDictionary::theDictionary()->getText(L"VOLOPREFIX");
    for (size_t start = 0; start < folders.size();) {
        const size_t end = std::min(folders.find(L';', start), folders.size());
        const std::wstring file = XoPath::joined(folders.substr(start, end - start), name);
        if (end > start && isFile(file))
            return XoPath::full(file);
        start = end + 1;
    }
    return {};
}

int xoedFindFile(const wchar_t* name, wchar_t* found, size_t size) {
    const std::wstring path = xoapFindFile(name ? name : L"");
    if (path.empty() || !found || path.size() >= size)
        return XoResult::Error;
    std::copy(path.c_str(), path.c_str() + path.size() + 1, found);
    return XoResult::Normal;
}
