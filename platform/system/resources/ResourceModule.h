// Texts, menus and pictures that a library's code asks for by number. Each resource module is a set of text files in
// the folder "resources", one for each folder of code, read when the module is first asked for:
//
//   strings/<module>/<folder>.txt     number or name, tab, text       (\n, \t and \\ as escapes)
//   menus/<module>/<folder>.txt       menu 8307
//                                     item 12249 Edit...
//                                     separator
//                                     popup Vertex                    (its items follow)
//                                     item 12250 Add
//                                     end
//   images/<module>/<folder>.txt      icon 13326 16 16              (number, width, height)
//                                     bitmap 13268 16 16
//
// Pictures are plain squares whose colour follows from the number, so that two differ and equal ones agree.
// In all of them a line that begins with ";" is a comment. What no line names is not there, and callers rely on that.
#pragma once

#include <cstdint>
#include <map>
#include <memory>

#include "system/resources/Menu.h"
#include "system/windows/Images.h"

class XoResourceModule {
public:
    const ZelRmCString& name() const { return m_name; }

    ZelRmCString loadString(int32_t number) const;  // empty without one
    bool loadString(int32_t number, ZelRmCString& text) const;
    bool loadString(std::wstring_view name, ZelRmCString& text) const;              // with case
    std::unique_ptr<CMenu> loadMenu(int32_t number) const;                          // null without one
    std::unique_ptr<XoIcon> loadIcon(int32_t number, int width, int height) const;  // null without one
    CBitmap loadBitmap(int32_t number) const;  // empty without one; carries its recorded dimension

    // What is wrong in its files, a line for each: a number given twice, a line that makes no sense.
    const std::vector<std::wstring>& problems() const { return m_problems; }

    // The module that look-ups without one begin with; null at the start.
    static XoResourceModule* current();
    static XoResourceModule* setCurrent(XoResourceModule* module);  // answers the earlier one
    // The current module if it has the resource, else the first of those in use that has it; null without one.
    enum class Kind { String, Menu, Icon, Bitmap };
    static XoResourceModule* findModuleOf(Kind kind, int32_t number);

private:
    friend struct ZelRm;
    struct File;  // one file being read
    explicit XoResourceModule(std::wstring_view name);
    void readStrings(File& file);
    void readMenus(File& file);
    void readImages(File& file);
    bool has(Kind kind, int32_t number) const;

    ZelRmCString m_name;
    std::map<int32_t, std::wstring> m_strings;
    std::map<std::wstring, std::wstring, std::less<>> m_namedStrings;
    // A menu is kept as the lines that make it, since every caller gets a menu of its own.
    std::map<int32_t, std::vector<std::wstring>> m_menus;
    std::map<int32_t, CBitmap::Dimension> m_icons, m_bitmaps;
    std::vector<std::wstring> m_problems;
};

struct ZelRm {
    // Null when there is no module of that name. Names are compared without case.
    static XoResourceModule* GetResourceHandle(std::wstring_view module);
};
