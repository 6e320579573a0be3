// Path texts as modules write them ("C:\Plans\a.dwg", "\\server\share\a.dwg", "/home/ann/a.dwg"), and the real files
// they stand for. Backslash and slash are equal.
#pragma once

#include <string>
#include <string_view>

// Questions about the text alone, but for `full` and `real`.
class XoPath {
public:
    static bool isAbsolute(std::wstring_view path);         // "C:a.dwg" isn't
    static std::wstring folder(std::wstring_view path);     // with its last separator; empty without one
    static std::wstring name(std::wstring_view path);       // the last step
    static std::wstring extension(std::wstring_view path);  // of the last step, dot included; empty without one
    // An extension may come with or without its dot; an empty one leaves none.
    static std::wstring withExtension(std::wstring_view path, std::wstring_view extension);
    // `path` itself when it is absolute, else `path` within `folder`.
    static std::wstring joined(std::wstring_view folder, std::wstring_view path);
    // Absolute, with "." and ".." worked in. They never lead above a drive or a share.
    static std::wstring full(std::wstring_view path);
    static bool isSame(std::wstring_view a, std::wstring_view b);  // the same full path, without case

    // The real name, absolute and in UTF-8. A drive is a folder of the settings or the home folder, a server lies under
    // "drives/unc" there, and a step that isn't there as written is the first that differs only in case. What doesn't
    // exist keeps its spelling. An empty path stays empty, and names nothing.
    static std::string real(std::wstring_view path);
    // Real folder of the path's drive or share; "/" for all others.
    static std::string realRoot(std::wstring_view path);
};
