/*
 * Splits paths in Windows or Unix form into a root and parts, and maps them to real files. Names
 * and extensions are found from the last separator and dot alone. full(), relative(), isSame(),
 * real() and realRoot() rely on parse(), which yields a drive or server flag and parts without "."
 * and "..". full() joins these parts again as text, whereas real() appends them one by one to a
 * root folder from the settings and looks on the disk for the spelling of each.
 */
#include "system/files/Path.h"

#include <sys/stat.h>

#include <algorithm>
#include <filesystem>

#include "system/process/Memory.h"
#include "system/process/Settings.h"
#include "system/text/Text.h"

namespace {

constexpr std::wstring_view kSeparators = L"\\/";
constexpr size_t kNone = std::wstring_view::npos;
constexpr wchar_t kLowerCaseBit = 0x20;  // the difference between upper-case and lower-case letters in ASCII

bool isSeparator(wchar_t c) {
    return c == L'\\' || c == L'/';
}

bool hasDrive(std::wstring_view path) {
    // Setting bit 0x20 turns "C" (0x43) into "c" (0x63), so one range covers both cases.
    return path.size() >= 2 && path[1] == L':' &&
           ((path[0] | kLowerCaseBit) >= L'a' && (path[0] | kLowerCaseBit) <= L'z');
}

bool isOnServer(std::wstring_view path) {
    return path.size() >= 2 && isSeparator(path[0]) && isSeparator(path[1]);
}

// Returns the index at which the part after the folder begins.
size_t nameStart(std::wstring_view path) {
    const size_t last = path.find_last_of(kSeparators);
    // In "C:a.dwg" there is no separator, and the name begins at 2, behind the drive.
    return last != kNone ? last + 1 : hasDrive(path) ? 2 : 0;
}

size_t extensionStart(std::wstring_view path) {
    const size_t dot = path.rfind(L'.');
    // A dot in a folder's name doesn't count: in "a.b/c" it is at 1, before the name at 4. A name
    // such as ".profile" consists entirely of its extension.
    return dot == kNone || dot < nameStart(path) ? path.size() : dot;
}

struct Parsed {
    wchar_t drive = 0;  // upper case; 0: none
    bool isOnServer = false;
    std::vector<std::wstring> parts;  // folders and file; a server path begins with server and share

    // ".." must not remove these parts, or a path could leave its share.
    size_t rootParts() const { return isOnServer ? 2 : 0; }
    void add(std::wstring_view path) {
        for (size_t at = 0; at < path.size();) {
            // Without a further separator, the part reaches to the end of the text, and `at` then
            // passes the size, which ends the loop.
            const size_t end = std::min(path.find_first_of(kSeparators, at), path.size());
            const std::wstring_view part = path.substr(at, end - at);
            if (part == L"..") {
                if (parts.size() > rootParts())
                    parts.pop_back();
            } else if (!part.empty() && part != L".") {
                // Empty parts come from doubled, leading or final separators and are dropped like
                // ".".
                parts.emplace_back(part);
            }
            at = end + 1;
        }
    }
};

Parsed parse(std::wstring_view path) {
    // real() passes names to the system as C strings, which end at the first null character, so
    // the rest is cut off before anything is resolved.
    path = path.substr(0, path.find(L'\0'));
    Parsed parsed;
    if (hasDrive(path)) {
        parsed.drive = path[0] & ~kLowerCaseBit;
        // What follows the drive is always taken from its root: "C:a.dwg" gives the same parts as
        // "C:\a.dwg".
        path.remove_prefix(2);
    } else if (isOnServer(path)) {
        // The two leading separators can stay, since add() skips the empty parts that they
        // produce.
        parsed.isOnServer = true;
    } else if (!XoPath::isAbsolute(path)) {
        std::error_code error;  // if the current folder was deleted, "/" is used
        // The current folder's parts come first, so that ".." in the path can remove them: "../a"
        // in "/home/ann" becomes "/home/a".
        parsed.add(xoFromUtf8(std::filesystem::current_path(error).string()));
    }
    parsed.add(path);
    return parsed;
}

std::string driveFolder(wchar_t drive) {
    const XoSettings& settings = xoSettings();
    const auto named = settings.drives.find(drive);
    // The settings are searched by the upper-case letter, but the default folder has a lower-case
    // one: "drives/d" for D.
    return named != settings.drives.end() ? named->second
                                          : settings.home + "/drives/" + static_cast<char>(drive | kLowerCaseBit);
}

std::string rootOf(const Parsed& path) {
    // The root of other paths is empty rather than "/", because callers put a slash before each
    // part.
    return path.drive ? driveFolder(path.drive) : path.isOnServer ? xoSettings().home + "/drives/unc" : "";
}

// Returns how `part` is spelled in `folder`: exactly so, or as the first name that differs only in case. Returns `part`
// if there is neither.
std::string existingName(const std::string& folder, const std::wstring& part) {
    const std::string exact = xoToUtf8(part);
    struct stat facts;
    // lstat doesn't follow symbolic links, so a link whose target is missing still counts as an
    // existing name.
    if (lstat((folder + "/" + exact).c_str(), &facts) == 0)
        return exact;
    std::string found;
    const XoMemoryReserve::Scope memory(XoMemoryReserve::Use::Allowed);  // The library can't report a lack of it.
    std::error_code error;
    // The added slash makes an empty `folder` mean the root. If the folder can't be read, the loop
    // ends and the names found so far decide.
    for (std::filesystem::directory_iterator entry(folder + "/", error), end; !error && entry != end;
         entry.increment(error)) {
        const std::string name = entry->path().filename().string();
        // The entries come in no fixed order. Taking the smallest name makes the choice
        // repeatable: of "A.dwg" and "a.DWG", "a.dwg" finds "A.dwg".
        if ((found.empty() || name < found) && xoEqualNoCase(xoFromUtf8(name), part))
            found = name;
    }
    return found.empty() ? exact : found;
}

}  // namespace

bool XoPath::isAbsolute(std::wstring_view path) {
    return hasDrive(path) ? path.size() > 2 && isSeparator(path[2]) : !path.empty() && isSeparator(path[0]);
}

std::wstring XoPath::folder(std::wstring_view path) {
    return std::wstring(path.substr(0, nameStart(path)));
}
std::wstring XoPath::name(std::wstring_view path) {
    return std::wstring(path.substr(nameStart(path)));
}
std::wstring XoPath::extension(std::wstring_view path) {
    return std::wstring(path.substr(extensionStart(path)));
}

std::wstring XoPath::withExtension(std::wstring_view path, std::wstring_view extension) {
    std::wstring result(path.substr(0, extensionStart(path)));
    if (!extension.empty() && extension[0] != L'.')
        result += L'.';
    return result.append(extension);
}

std::wstring XoPath::typed(std::wstring_view text, std::initializer_list<std::wstring_view> endings) {
    std::wstring path = xoTrimmed(text);
    // The size is checked so that a lone quote isn't taken for both the opening and the closing
    // one.
    if (path.size() > 1 && path.starts_with(L'"') && path.ends_with(L'"'))
        path = path.substr(1, path.size() - 2);
    const bool isComplete = std::ranges::any_of(
        endings, [end = extension(path)](std::wstring_view ending) { return xoEqualNoCase(end, ending); });
    return path.empty() || isComplete || endings.size() == 0 ? path : path.append(*endings.begin());
}

std::wstring XoPath::joined(std::wstring_view folder, std::wstring_view path) {
    // "C:a.dwg" isn't absolute, but it names its own drive and so can't be placed in a folder.
    if (folder.empty() || isAbsolute(path) || hasDrive(path))
        return std::wstring(path);
    std::wstring result(folder);
    // The new separator follows the folder's first character: slash after "/home", backslash after
    // "C:\Plans" or "\\server\share".
    if (!isSeparator(folder.back()))
        result += folder[0] == L'/' ? L'/' : L'\\';
    return result.append(path);
}

std::wstring XoPath::full(std::wstring_view path) {
    const Parsed parsed = parse(path);
    const wchar_t separator = parsed.drive || parsed.isOnServer ? L'\\' : L'/';
    // A server path starts with one backslash here; the one put before the first part makes it
    // two.
    std::wstring result = parsed.drive ? std::wstring{parsed.drive, L':'} : parsed.isOnServer ? L"\\" : L"";
    for (const std::wstring& part : parsed.parts)
        result += separator + part;
    // Without parts, the root still needs its separator: "C:\" or "/".
    return parsed.parts.empty() ? result + separator : result;
}

std::wstring XoPath::relative(std::wstring_view folder, std::wstring_view path) {
    const Parsed from = parse(folder), to = parse(path);
    const auto [up, down] = std::ranges::mismatch(from.parts, to.parts, &xoEqualNoCase);
    const auto common = static_cast<size_t>(up - from.parts.begin());
    // Fewer than two common parts on servers means that the server or the share differs, and ".."
    // can't cross that.
    if (from.drive != to.drive || from.isOnServer != to.isOnServer || common < from.rootParts())
        return full(path);
    std::wstring result;
    // From "/a/b" to "/a/c/d.dwg" one part is common, so there is one "../" for "b", followed by
    // "c/d.dwg". Equal paths give an empty text.
    for (size_t i = common; i < from.parts.size(); ++i)
        result += L"../";
    for (auto part = down; part != to.parts.end(); ++part)
        result += part == down ? *part : L'/' + *part;
    return result;
}

bool XoPath::isSame(std::wstring_view a, std::wstring_view b) {
    return xoEqualNoCase(full(a), full(b));
}

std::string XoPath::real(std::wstring_view path) {
    if (path.empty())
        return {};  // not the current folder
    const Parsed parsed = parse(path);
    std::string result = rootOf(parsed);
    // Each part is searched for in the folder resolved so far, so the order matters: a folder's
    // real spelling must be known before its contents can be listed.
    for (const std::wstring& part : parsed.parts)
        result += "/" + existingName(result, part);
    return result.empty() ? "/" : result;
}

std::string XoPath::realRoot(std::wstring_view path) {
    const std::string root = rootOf(parse(path));
    return root.empty() ? "/" : root;
}
