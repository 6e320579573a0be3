#include "host/ap/FileDialog.h"

#include "system/files/Path.h"
#include "system/ui/UiScript.h"

int xoedGetFileNavDialog(const wchar_t* title, const wchar_t* defaultName, const wchar_t* extensions,
                         const wchar_t* dialogName, int flags, resbuf*& result) {
    XoUiQuestion question;
    question.kind = XoUiScript::kFileDialog;
    for (const wchar_t* text : {title, defaultName, extensions, dialogName})
        question.texts.push_back(text ? text : L"");
    question.texts.push_back(flags & XoFileDialog::Save ? L"save" : L"open");
    question.fields = {{L"path", L"", L"Enter cancels"}};

    const XoUiAnswer answer = XoUiScript::instance().ask(question);
    std::wstring path = XoPath::typed(answer.field(L"path"));
    if (path.empty())
        return XoResult::Cancel;

    const size_t name = path.find_last_of(L"/\\:") + 1;  // npos + 1 is 0
    const std::wstring endings = extensions ? extensions : L"";
    const std::wstring ending = endings.substr(0, endings.find(L';'));
    if (path.find(L'.', name) == std::wstring::npos && !ending.empty())
        path += L"." + ending;

    result = xoutNewRb(XoRb::Text);
    result->text = path;
    return XoResult::Normal;
}
