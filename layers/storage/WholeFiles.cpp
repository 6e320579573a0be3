#include "layers/storage/WholeFiles.h"

#include "system/files/Path.h"
#include "system/files/TextFile.h"
#include "system/objects/Exceptions.h"
#include "system/text/Text.h"

namespace {

XoFileStatus fill(const std::wstring& path, const std::vector<uint8_t>& bytes) {
    XoFile file;
    if (const XoFileStatus status = file.open(path, XoFileMode::Update); status != XoFileStatus::Ok)
        return status;
    return file.write(bytes.data(), bytes.size()) == bytes.size() ? file.flush() : XoFileStatus::Full;
}

}  // namespace

XoFileStatus Zel::writeWholeFile(std::wstring_view path, const std::vector<uint8_t>& bytes) {
    const std::wstring target = XoFile::linkTarget(XoPath::full(path));
    std::wstring temporary;
    XoFileStatus status = XoFile::makeTemp(XoPath::folder(target), L"Zel", L"tmp", temporary);
    if (status != XoFileStatus::Ok)
        return status;
    status = fill(temporary, bytes);
    if (status == XoFileStatus::Ok)
        status = XoFile::replace(temporary, target);
    if (status != XoFileStatus::Ok)
        XoFile::remove(temporary);
    return status;
}

XoFileStatus Zel::writeWholeFile(std::wstring_view path, std::wstring_view text) {
    const std::string bytes = xoToUtf8(text);
    return writeWholeFile(path, std::vector<uint8_t>(bytes.begin(), bytes.end()));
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
    if (text.starts_with(kByteOrderMark))
        text.erase(0, 1);
    return text;
}
