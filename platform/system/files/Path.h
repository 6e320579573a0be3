// Paths as modules write them ("C:\Plans\a.dwg", "\\server\share\a.dwg", "/home/ann/a.dwg") and their conversion to
// real file names. Backslash and slash are equivalent.
#pragma once

#include <initializer_list>
#include <string>
#include <string_view>

// All functions but `full`, `relative`, `isSame`, `real` and `realRoot` look only at the text.
class XoPath {
public:
    static bool isAbsolute(std::wstring_view path);         // false for "C:a.dwg"
    static std::wstring folder(std::wstring_view path);     // with the last separator; empty if there is none
    static std::wstring name(std::wstring_view path);       // the part after the folder
    static std::wstring extension(std::wstring_view path);  // with the dot; empty if there is none
    // Replaces the extension. The new one can be given with or without its dot; an empty one removes the extension.
    static std::wstring withExtension(std::wstring_view path, std::wstring_view extension);
    // Reads the name of a file as people type it: drops blanks and quotes around it, and adds the first of the endings,
    // such as ".dwg", unless it ends in one of them, in whatever case. "plan 1.5" thus becomes "plan 1.5.dwg".
    static std::wstring typed(std::wstring_view text, std::initializer_list<std::wstring_view> endings = {});
    // Returns `path` if it is absolute, otherwise the path of `path` in `folder`.
    static std::wstring joined(std::wstring_view folder, std::wstring_view path);
    // Returns the absolute path with "." and ".." resolved. ".." never leads out of a drive or a share.
    static std::wstring full(std::wstring_view path);
    // Returns the path that leads from the folder to the file, such as "../refs/room.dwg". Returns the full path if
    // they are on different drives or shares.
    static std::wstring relative(std::wstring_view folder, std::wstring_view path);
    static bool isSame(std::wstring_view a, std::wstring_view b);  // compares the full paths, ignoring case

    // Returns the absolute name of the real file in UTF-8. A drive stands for the folder that the settings assign to
    // it, or else for "drives/<letter>" in the home folder; servers are folders in "drives/unc" there. Where a folder
    // or file doesn't exist as written, takes the first one that differs only in case, or else keeps the spelling.
    // Returns an empty text for an empty path.
    static std::string real(std::wstring_view path);
    // Returns the real folder of the path's drive, or the one that contains all servers; "/" for other paths.
    static std::string realRoot(std::wstring_view path);
};
