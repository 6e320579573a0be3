/*
 * Writers hand the complete content to one file replacement and return its status, which
 * `requireWritten` turns into an exception for callers that want one.
 */
#include "layers/storage/WholeFiles.h"

#include "system/files/FileReplacement.h"
#include "system/files/TextFile.h"
#include "system/objects/Exceptions.h"
#include "system/text/Text.h"

XoFileStatus Zel::writeWholeFile(std::wstring_view path, const std::vector<uint8_t>& bytes) {
    return xoReplaceFile(path, bytes.data(), bytes.size());
}

XoFileStatus Zel::writeWholeFile(std::wstring_view path, std::wstring_view text) {
    const std::string bytes = xoToUtf8(text);
    return xoReplaceFile(path, bytes.data(), bytes.size());
}

void Zel::requireWritten(XoFileStatus status) {
    if (status != XoFileStatus::Ok)
        throw CFileException(static_cast<int>(status));
}

std::wstring Zel::readWholeTextFile(std::wstring_view path) {
    constexpr wchar_t kByteOrderMark = 0xFEFF;
    XoCStdioFile file(path, XoFileMode::Read);
    std::wstring text;
    for (std::wstring line; file.readLine(line);)
        text += line + L'\n';
    // The mark is looked for after the lines are joined, so it is dropped only at the very start
    // of the text.
    if (text.starts_with(kByteOrderMark))
        text.erase(0, 1);
    return text;
}
