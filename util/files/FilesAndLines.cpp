/*
 * Writes lines to the output or to a file that the user picks, reads file times and status, asks
 * for paths, and combines addresses. For the latter, combineUrl() splits both addresses into
 * parts, fills the gaps of the relative one from the base and resolves the dot steps in its path.
 */
#include "util/files/FilesAndLines.h"

#include "host/ap/FileDialog.h"
#include "system/files/FileReplacement.h"
#include "system/process/Failures.h"
#include "system/process/Output.h"
#include "system/ui/TaskDialog.h"
#include "util/text/CoreTexts.h"

namespace {

// The parts of an address: "http", "//a.b", "/c/d", "?q" and "#f". All but the scheme include their separators.
struct Address {
    std::wstring scheme, server, path, query, fragment;
};

// Cuts from the end: the fragment goes first because it can contain a question mark, and the query
// second because it can contain slashes and colons.
Address split(std::wstring_view text) {
    Address address;
    const auto cutFrom = [&text](size_t at) {
        at = std::min(at, text.size());
        const std::wstring rest(text.substr(at));
        text = text.substr(0, at);
        return rest;
    };
    address.fragment = cutFrom(text.find(L'#'));
    address.query = cutFrom(text.find(L'?'));
    // A colon counts only before the first slash, so a/b:c has no scheme.
    const size_t colon = text.find_first_of(L":/");
    if (colon != std::wstring_view::npos && text[colon] == L':' && colon > 0) {
        address.scheme = text.substr(0, colon);
        text.remove_prefix(colon + 1);
    }
    if (text.starts_with(L"//"))
        address.path = cutFrom(text.find(L'/', 2));
    (text.starts_with(L"//") ? address.server : address.path) = text;
    return address;
}

// The first step, empty for a path with a leading slash, is never removed, so .. can't climb above
// the root. /c/../d gives /d. After a final dot step, an empty one is added for the closing slash:
// /c/d/.. gives /c/.
std::wstring withoutDots(std::wstring_view path) {
    std::vector<std::wstring_view> steps;
    bool isFolder = false;
    for (size_t start = 0; start <= path.size();) {
        const size_t end = std::min(path.find(L'/', start), path.size());
        const std::wstring_view step = path.substr(start, end - start);
        isFolder = step == L"." || step == L"..";
        if (step == L".." && steps.size() > 1)
            steps.pop_back();
        else if (!isFolder)
            steps.push_back(step);
        start = end + 1;
    }
    if (isFolder)
        steps.push_back({});
    std::wstring result;
    for (size_t i = 0; i < steps.size(); ++i)
        (result += i > 0 ? L"/" : L"") += steps[i];
    return result;
}

// A part is taken from the base only if those before it are missing too, and the base's fragment
// is never used. With the base path /c/d and query ?q, e gives /c/e without a query, ../e gives
// /e, and an empty text keeps /c/d?q.
std::wstring combined(const Address& base, Address relative) {
    if (relative.scheme.empty()) {
        relative.scheme = base.scheme;
        if (relative.server.empty()) {
            relative.server = base.server;
            if (relative.path.empty()) {
                relative.path = base.path;
                if (relative.query.empty())
                    relative.query = base.query;
            } else if (relative.path[0] != L'/') {
                const size_t folder = base.path.rfind(L'/') + 1;  // npos + 1 is 0
                relative.path = (folder ? base.path.substr(0, folder) : L"/") + relative.path;
            }
        }
    }
    return relative.scheme + L":" + relative.server + withoutDots(relative.path) + relative.query + relative.fragment;
}

enum Text : int32_t { kAskReplace = 30100, kWriteFailed = 30101 };

// Any answer but Yes keeps the file, and No is preselected.
bool mayReplace(const std::wstring& path) {
    if (!XoFile::exists(path))
        return true;
    WqHostTaskDialog dialog(kZelCoreName, nullptr);
    dialog.setMainText(xoFormat(zelText(kAskReplace), path));
    dialog.setCommonButtons(WqHostTaskDialog::kYes | WqHostTaskDialog::kNo);
    dialog.setDefaultButton(static_cast<int32_t>(WqButton::No));
    return dialog.show() == static_cast<int32_t>(WqButton::Yes);
}

}  // namespace

void Zelu::exportLines(bool toFile, const ZelRmCStringArray& lines) {
    if (!toFile) {
        xoutPrint(L"\n");
        for (const ZelRmCString& line : lines)
            xoutPrint(line + L"\n");
        return;
    }
    resbuf* answer = nullptr;
    if (xoedGetFileNavDialog(L"", L"", L"CSV", L"", XoFileDialog::Save, answer) != XoResult::Normal)
        return;
    const XoResbufPtr path(answer);
    if (!mayReplace(path->text))
        return;
    // The whole text is built before the file is touched, so it is written in one call.
    std::string text;
    for (const ZelRmCString& line : lines)
        text += xoToUtf8(line) + "\n";
    if (xoReplaceFile(path->text, text.data(), text.size()) != XoFileStatus::Ok)
        xoutReportFailure(xoFormat(zelText(kWriteFailed), path->text));
}

// 0 stands for a null path or a file whose facts can't be read.
uint64_t Zelu::getFileLastWriteTime(const wchar_t* path) {
    XoFileFacts facts;
    return path && XoFile::facts(path, facts) == XoFileStatus::Ok ? facts.written : 0;
}

bool Zelu::GetFileStatus(const wchar_t* path, CFileStatus& status) {
    status = {};
    return path && CFile::getStatus(path, status);
}

// The returned pointer belongs to result and is valid until that changes. Null counts as empty,
// and a base without a scheme gives an empty result even if relative is complete. Longer results
// are cut to 1024 characters.
const wchar_t* Zelu::combineUrl(const wchar_t* base, const wchar_t* relative, ZelRmCString& result) {
    const Address from = split(base ? base : L"");
    result = from.scheme.empty() ? std::wstring() : combined(from, split(relative ? relative : L"")).substr(0, 1024);
    return result.c_str();
}

Volo::ErrorStatus showFileNavigationDialog(uint8_t flags, const wchar_t* title, const wchar_t* defaultName,
                                           const wchar_t* extensions, const wchar_t* dialogName, ZelRmCString& path,
                                           bool forFolder, bool extra) {
    // flags has 8 bits and can't hold kAlways, so it is added here: flags of 0x1 for a folder give
    // 0x111.
    enum { kAlways = 0x100, kFolder = 0x10, kExtra = 0x4 };
    resbuf* answer = nullptr;
    const int result = xoedGetFileNavDialog(title, defaultName, extensions, dialogName,
                                            flags | kAlways | (forFolder ? kFolder : 0) | (extra ? kExtra : 0), answer);
    const XoResbufPtr owned(answer);
    // A normal result without a list counts as a failure too, and path then stays as it was.
    if (result != XoResult::Normal || !answer)
        return Volo::ErrorStatus::InvalidInput;
    path = answer->text;
    return Volo::ErrorStatus::Ok;
}
