// The texts, menus and pictures of a library, which its code loads by number. A resource module consists of text files
// in the folder "resources", one for each folder of code. They are read when the module is first used:
//
//   strings/<module>/<folder>.txt     number or name, tab, text       (\n, \t and \\ as escapes)
//   menus/<module>/<folder>.txt       menu 8307
//                                     item 12249 Edit...
//                                     separator
//                                     popup Vertex                    (a sub-menu; its items follow)
//                                     item 12250 Add
//                                     end
//   images/<module>/<folder>.txt      icon 13326 16 16              (number, width, height)
//                                     bitmap 13268 16 16
//
// A library that was loaded from another folder than the program brings its own folder "resources" beside it.
//
// In all files, a line that begins with ";" is a comment. Pictures are plain squares with a different colour for each
// number. Functions report missing resources, and some callers rely on that.
#pragma once

#include <cstdint>
#include <map>
#include <memory>

#include "system/resources/Menu.h"
#include "system/windows/Images.h"

class XoResourceModule {
public:
    const ZelRmCString& name() const { return m_name; }

    ZelRmCString loadString(int32_t number) const;  // empty if missing
    bool loadString(int32_t number, ZelRmCString& text) const;
    bool loadString(std::wstring_view name, ZelRmCString& text) const;              // case-sensitive
    std::unique_ptr<CMenu> loadMenu(int32_t number) const;                          // null if missing
    std::unique_ptr<XoIcon> loadIcon(int32_t number, int width, int height) const;  // null if missing
    CBitmap loadBitmap(int32_t number) const;  // empty if missing; its recorded dimension is set

    // Describes each error in the module's files, such as a duplicate number or an invalid line.
    const std::vector<std::wstring>& problems() const { return m_problems; }

    // The module that findModuleOf searches first; initially null.
    static XoResourceModule* current();
    static XoResourceModule* setCurrent(XoResourceModule* module);  // returns the previous one
    // Returns the current module if it has the resource, otherwise the first loaded module that has it, or null.
    enum class Kind { String, Menu, Icon, Bitmap };
    static XoResourceModule* findModuleOf(Kind kind, int32_t number);

    // Called when a library from another folder is loaded and unloaded, with that folder's "resources". Its modules are
    // searched after those of the program, which they can't change, and end with removeFolder.
    static void addFolder(const std::wstring& folder);
    static void removeFolder(const std::wstring& folder);

private:
    friend struct ZelRm;
    struct File;  // one file being read
    XoResourceModule(const std::wstring& folder, std::wstring_view name);
    void readStrings(File& file);
    void readMenus(File& file);
    void readImages(File& file);
    bool has(Kind kind, int32_t number) const;

    std::wstring m_folder;
    ZelRmCString m_name;
    std::map<int32_t, std::wstring> m_strings;
    std::map<std::wstring, std::wstring, std::less<>> m_namedStrings;
    // The lines that describe each menu. loadMenu creates a new menu from them every time.
    std::map<int32_t, std::vector<std::wstring>> m_menus;
    std::map<int32_t, CBitmap::Dimension> m_icons, m_bitmaps;
    std::vector<std::wstring> m_problems;
};

struct ZelRm {
    // Returns null if there is no module with that name. Ignores case.
    static XoResourceModule* GetResourceHandle(std::wstring_view module);
};
