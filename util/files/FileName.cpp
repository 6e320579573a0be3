/*
 * Splits a path into drive, folder, base name and extension, and looks up the file's type, icon
 * and server. The constructor for a path first passes it through the host's file search; setPath()
 * and the other setters don't. Splitting is layered: setPath() uses splitExtension(), which uses
 * splitFolder(). Type, icon and server are loaded together by whichever of their getters is called
 * first.
 */
#include "util/files/FileName.h"

#include "host/ap/HostServices.h"
#include "host/rx/ResultBuffer.h"
#include "system/files/Pal.h"
#include "system/files/Path.h"
#include "system/process/Environment.h"
#include "system/process/Shell.h"
#include "system/registry/RegistryTree.h"
#include "util/text/CoreTexts.h"

using Brennix::Morvane::PAL::FileSystem;

namespace {

constexpr int32_t kTypeOfExtension = 11842;

constexpr const wchar_t* kSystemKey = L"Software\\Microsoft\\Windows NT\\CurrentVersion";
constexpr const wchar_t* kShellFoldersKey = L"Software\\Microsoft\\Windows\\CurrentVersion\\Explorer\\Shell Folders";

bool isSeparator(wchar_t c) {
    return c == L'\\' || c == L'/';
}

// setPath() needs the last separator: without it, the last step of C:\Windows would become the
// base name.
ZelRmCString asFolder(ZelRmCString path) {
    if (path.empty() || path.back() != L'\\')
        path += L'\\';
    return path;
}

// Caches the last search: lists and dialogs ask for the same name repeatedly, and a search visits all the host's
// folders.
struct LastFound {
    ZelRmCString asked, found;
};
LastFound lastFound;

ZelRmCString findAsHost(const ZelRmCString& path) {
    const std::wstring found = XoPath::isAbsolute(path) ? std::wstring() : xoapFindFile(path);
    return found.empty() ? path : ZelRmCString(found);
}

std::optional<std::wstring> defaultValue(const std::wstring& classKey) {
    return XoRegKey::open(XoRegRoot::Classes, classKey).readText(L"");
}

}  // namespace

ZelFileName::ZelFileName(const ZelRmCString& path) {
    if (!path.equalsNoCase(lastFound.asked))
        lastFound = {path, findAsHost(path)};
    setPath(lastFound.found);
}

ZelFileName::ZelFileName(SpecialPath kind) {
    setSpecialPath(kind);
}

void ZelFileName::setPath(const ZelRmCString& path) {
    splitExtension(path, &m_folder, &m_baseName, &m_extension);
    const bool hasDrive = path.size() > 1 && path[1] == L':';
    m_drive = hasDrive ? path.substr(0, 2) : L"";
    if (hasDrive)
        m_folder.erase(0, 2);
}

void ZelFileName::setSpecialPath(SpecialPath kind) {
    switch (kind) {
        case ProgramFile:
            setPath(xoProgramFile());
            break;
        case ProgramFolder:
            setPath(xoProgramFile());
            m_baseName.clear();
            m_extension.clear();
            break;
        case WindowsFolder:
        case SystemFolder: {
            // If the value can't be read, the path stays as it was. From C:\Windows, the system
            // folder becomes C:\Windows\System32\.
            const auto root = XoRegKey::open(XoRegRoot::Machine, kSystemKey).readText(L"SystemRoot");
            if (root)
                setPath(asFolder(kind == SystemFolder ? asFolder(*root) + L"System32" : *root));
            break;
        }
        case TemporaryFolder:
            setPath(FileSystem::temp_directory_path());
            break;
        case Desktop:
            shellFolder(L"Desktop");
            break;
        case Favorites:
            shellFolder(L"Favorites");
            break;
        case NewTemporaryFile:
            setPath(FileSystem::unique_path(XoPath::joined(FileSystem::temp_directory_path(), L"~%")));
            break;
    }
}

void ZelFileName::shellFolder(const wchar_t* name) {
    if (const auto path = XoRegKey::open(XoRegRoot::User, kShellFoldersKey).readText(name))
        setPath(asFolder(*path));
}

// Passing null for the folder keeps the current drive and folder. A folder inside the name is
// dropped, and a name without a dot clears the extension.
void ZelFileName::setFileName(const ZelRmCString& name) {
    splitExtension(name, nullptr, &m_baseName, &m_extension);
}

// Both dwk and .dwk give .dwk; an empty text removes the extension together with its dot.
void ZelFileName::setExtension(const ZelRmCString& extension) {
    const bool needsDot = !extension.empty() && extension[0] != L'.';
    m_extension = (needsDot ? L"." : L"") + extension;
}

bool ZelFileName::exists() const {
    return FileSystem::exists(fullPath());
}

ZelRmCString ZelFileName::typeName() {
    loadFileInfo();
    return m_typeName;
}
ZelRmCString ZelFileName::serverPath() {
    loadFileInfo();
    return m_serverPath;
}
const XoIcon* ZelFileName::icon() {
    loadFileInfo();
    return m_icon ? &*m_icon : nullptr;
}

void ZelFileName::loadFileInfo() {
    if (m_isInfoLoaded)
        return;
    // Set before the work, so a file without an icon or a type isn't looked up again.
    m_isInfoLoaded = true;
    if (const auto icon = XoShell::fileIcon(fullPath()))
        m_icon.emplace(*icon);
    if (m_extension.empty())
        return;
    // The extension is known to start with a dot here, so substr(1) cuts just that. This name is a
    // fallback, which a registered type overwrites.
    m_typeName = xoUpper(m_extension.substr(1)) + zelText(kTypeOfExtension);
    loadRegisteredType();
}

// Follows the registry entries: extension -> program id -> class id -> server program.
void ZelFileName::loadRegisteredType() {
    // A missing link ends the chain, and what was found until then stays.
    const auto programId = defaultValue(m_extension);
    if (!programId || programId->empty())
        return;
    const auto typeName = defaultValue(*programId);
    if (!typeName)
        return;
    m_typeName = *typeName;
    const auto classId = defaultValue(*programId + L"\\CLSID");
    if (!classId)
        return;
    const std::wstring classKey = L"CLSID\\" + *classId;
    const bool isLocal = XoRegKey::open(XoRegRoot::Classes, classKey + L"\\LocalServer32").isOpen();
    if (const auto server = defaultValue(classKey + (isLocal ? L"\\LocalServer32" : L"\\LocalServer")))
        m_serverPath = *server;
}

ZelRmCString ZelFileName::splitFolder(const ZelRmCString& path, ZelRmCString* folder) {
    size_t nameStart = path.size();
    while (nameStart > 0 && !isSeparator(path[nameStart - 1]))
        --nameStart;
    const bool hasDrive = path.size() > 1 && path[1] == L':';
    // Without this, C:house.dwg would keep its drive in the name, and setPath() would join the
    // parts as C:C:house.dwg.
    if (nameStart <= 1 && hasDrive)
        nameStart = 2;
    // folder must not point to path itself, which is read again below.
    if (folder)
        *folder = path.substr(0, nameStart);
    return path.substr(nameStart);
}

void ZelFileName::splitExtension(const ZelRmCString& path, ZelRmCString* folder, ZelRmCString* baseName,
                                 ZelRmCString* extension) {
    const ZelRmCString name = splitFolder(path, folder);
    // Without a dot, rfind() gives npos, which min() turns into the full length, so the extension
    // is empty. Dots in folders don't count because only the name is searched; a.tar.gz gives
    // a.tar and .gz.
    const size_t dot = std::min(name.rfind(L'.'), name.size());
    if (baseName)
        *baseName = name.substr(0, dot);
    if (extension)
        *extension = name.substr(dot);
}
