// Reads what a user types to choose among existing names: one name, or several names and wildcard patterns (Wildcard.h)
// with commas between them. A part that is a name means only that, whatever wildcards it contains.
//
//   const XoNameList wanted(L"Doors, Level #1, A-*", isLayer);
//   wanted.matches(L"Level 21");  // false if there is a layer "Level #1"
#pragma once

#include <functional>
#include <string>
#include <vector>

class XoNameList {
public:
    struct Part {
        std::wstring text;
        bool isName = false;  // otherwise a pattern

        bool matches(std::wstring_view name) const;  // ignores case
    };

    // `isName` returns whether there is exactly this name, ignoring case. Each part is looked up as it was typed and
    // then without the blanks around it.
    XoNameList(std::wstring_view typed, const std::function<bool(const std::wstring&)>& isName);

    const std::vector<Part>& parts() const { return m_parts; }
    bool matches(std::wstring_view name) const;

private:
    std::vector<Part> m_parts;
};
