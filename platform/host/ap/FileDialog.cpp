#include "host/ap/FileDialog.h"

#include "system/files/Path.h"
#include "system/process/Output.h"
#include "system/ui/UiScript.h"

int xoedGetFileNavDialog(const wchar_t* title, const wchar_t* defaultName, const wchar_t* extensions,
                         const wchar_t* dialogName, int flags, resbuf*& result) {
    XoUiQuestion question;
    question.kind = XoUiScript::kFileDialog;
    for (const wchar_t* text : {title, defaultName, extensions, dialogName})
        question.texts.push_back(text ? text : L"");
    question.texts.push_back(flags & XoFileDialog::Save ? L"save" : L"open");
    question.fields = {{L"path", L"", L"Enter cancels"}};

    const std::wstring endings = extensions ? extensions : L"";
    const std::wstring ending = endings.substr(0, endings.find(L';'));
    std::wstring path;
    do {
        path = XoPath::typed(XoUiScript::instance().ask(question).field(L"path"));
        if (path.empty())
            return XoResult::Cancel;
        if (XoPath::name(path).find(L'.') == std::wstring::npos && !ending.empty())
            path += L"." + ending;
    } while ((flags & XoFileDialog::Save) && !xoapHasFileName(path));

    result = xoutNewRb(XoRb::Text);
    result->text = path;
    return XoResult::Normal;
}

bool xoapHasFileName(const std::wstring& path) {
    const std::wstring name = XoPath::withExtension(XoPath::name(path), L"");
    const bool hasName = name.find_first_not_of(L". ") != std::wstring::npos;  // "plans/.dwg" has none
    if (!hasName)
        xoutPrintf(L"\nThe name of the file is missing: %s", path);
    return hasName;
}
