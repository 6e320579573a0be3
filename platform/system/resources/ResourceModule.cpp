#include "system/resources/ResourceModule.h"

#include "system/files/Path.h"
#include "system/files/TextFile.h"
#include "system/process/Settings.h"
#include "system/text/Escapes.h"
#include "system/text/Format.h"

namespace {

// The loaded modules, in the order of their first use.
std::vector<std::unique_ptr<XoResourceModule>>& modules() {
    static std::vector<std::unique_ptr<XoResourceModule>> instance;
    return instance;
}

// The folders of libraries from outside the program's folder. Two libraries can share one.
std::vector<std::wstring>& foldersOfLibraries() {
    static std::vector<std::wstring> instance;
    return instance;
}

XoResourceModule*& currentModule() {
    static XoResourceModule* module = nullptr;
    return module;
}

// Returns the text up to the next blank or tab, and removes it and the white space after it from `rest`.
std::wstring takeWord(std::wstring_view& rest) {
    const size_t end = std::min(rest.find_first_of(L" \t"), rest.size());
    const std::wstring word(rest.substr(0, end));
    rest.remove_prefix(std::min(rest.find_first_not_of(L" \t", end), rest.size()));
    return word;
}

bool readNumber(const std::wstring& word, int32_t& number) {
    if (word.empty() || word.size() > 9 || word.find_first_not_of(L"0123456789") != std::wstring::npos)
        return false;
    number = std::stoi(word);
    return true;
}

// Returns a different colour for every number below 2^24: the factor is odd, so the low 24 bits of the products differ.
uint32_t colourOf(int32_t number) {
    return 0xFF000000 | (static_cast<uint32_t>(number) * 2654435761u & 0xFFFFFF);
}

// Adds the items that the lines from index `at` on describe, up to the end of the menu or sub-menu. Advances `at`.
void fillMenu(CMenu& menu, const std::vector<std::wstring>& lines, size_t& at) {
    while (at < lines.size()) {
        std::wstring_view rest = lines[at++];
        const std::wstring word = takeWord(rest);
        int32_t id = 0;
        if (word == L"end") {
            return;
        } else if (word == L"separator") {
            menu.appendSeparator();
        } else if (word == L"popup") {
            CMenu popup;
            fillMenu(popup, lines, at);
            menu.append(0, std::move(popup), xoUnescaped(rest));
        } else if (readNumber(takeWord(rest), id)) {
            menu.append(0, id, xoUnescaped(rest));
        }
    }
}

}  // namespace

struct XoResourceModule::File {
    XoResourceModule& module;
    std::wstring path;
    XoCStdioFile text;
    int line = 0;

    // Reads the next line that is neither empty nor a comment, without leading blanks. Returns false at the end.
    bool readLine(std::wstring& content) {
        while (text.readLine(content)) {
            ++line;
            const size_t start = content.find_first_not_of(L' ');
            content.erase(0, start);
            if (!content.empty() && content[0] != L';')
                return true;
        }
        return false;
    }
    void addProblem(std::wstring_view what) {
        module.m_problems.push_back(xoFormat(L"%s, line %d: %s", path, line, what));
    }
};

XoResourceModule::XoResourceModule(const std::wstring& folder, std::wstring_view name)
    : m_folder(folder), m_name(name) {
    const struct {
        const wchar_t* folder;
        void (XoResourceModule::*read)(File&);
    } kinds[] = {{L"strings", &XoResourceModule::readStrings},
                 {L"menus", &XoResourceModule::readMenus},
                 {L"images", &XoResourceModule::readImages}};
    for (const auto& kind : kinds) {
        const std::wstring files = m_folder + L"/" + kind.folder + L"/" + m_name + L"/";
        for (const std::wstring& fileName : XoFile::list(files + L"*.txt")) {
            File file{*this, files + fileName, {}};
            if (file.text.open(file.path, XoFileMode::Read))
                (this->*kind.read)(file);
            else
                file.addProblem(L"can't be read");
        }
    }
}

void XoResourceModule::readStrings(File& file) {
    for (std::wstring line; file.readLine(line);) {
        const size_t tab = line.find(L'\t');
        const std::wstring key = line.substr(0, tab);
        int32_t number = 0;
        if (tab == std::wstring::npos || key.empty()) {
            file.addProblem(L"no tab between number and text");
            continue;
        }
        const std::wstring text = xoUnescaped(line.substr(tab + 1));
        const bool isNew =
            readNumber(key, number) ? m_strings.emplace(number, text).second : m_namedStrings.emplace(key, text).second;
        if (!isNew)
            file.addProblem(key + L" is given twice");
    }
}

void XoResourceModule::readMenus(File& file) {
    std::vector<std::wstring>* menu = nullptr;
    int openPopups = 0;
    for (std::wstring line; file.readLine(line);) {
        std::wstring_view rest = line;
        const std::wstring word = takeWord(rest);
        const std::wstring argument = takeWord(rest);
        int32_t number = 0;
        if (word == L"menu" && readNumber(argument, number)) {
            if (openPopups)
                file.addProblem(L"the menu above has a popup without end");
            if (m_menus.contains(number))
                file.addProblem(L"menu " + argument + L" is given twice");
            menu = &m_menus[number];
            menu->clear();
            openPopups = 0;
            continue;
        }
        const bool isItem = word == L"item" && readNumber(argument, number);
        const bool isPopup = word == L"popup";
        const bool isEnd = word == L"end" && openPopups > 0;
        if (!menu || !(isItem || isPopup || isEnd || word == L"separator")) {
            file.addProblem(L"not understood");
            continue;
        }
        openPopups += isPopup - isEnd;
        menu->push_back(line);
    }
    if (openPopups)
        file.addProblem(L"a popup has no end");
}

void XoResourceModule::readImages(File& file) {
    for (std::wstring line; file.readLine(line);) {
        std::wstring_view rest = line;
        const std::wstring kind = takeWord(rest);
        int32_t number = 0;
        CBitmap::Dimension size;
        const bool isNumbered = readNumber(takeWord(rest), number) && readNumber(takeWord(rest), size.width) &&
                                readNumber(takeWord(rest), size.height) && size.width > 0 && size.height > 0;
        if (!isNumbered || (kind != L"icon" && kind != L"bitmap"))
            file.addProblem(L"not understood");
        else if (!(kind == L"icon" ? m_icons : m_bitmaps).emplace(number, size).second)
            file.addProblem(kind + L" " + std::to_wstring(number) + L" is given twice");
    }
}

ZelRmCString XoResourceModule::loadString(int32_t number) const {
    ZelRmCString text;
    loadString(number, text);
    return text;
}

bool XoResourceModule::loadString(int32_t number, ZelRmCString& text) const {
    const auto found = m_strings.find(number);
    if (found == m_strings.end())
        return false;
    text = found->second;
    return true;
}

bool XoResourceModule::loadString(std::wstring_view name, ZelRmCString& text) const {
    const auto found = m_namedStrings.find(name);
    if (found == m_namedStrings.end())
        return false;
    text = found->second;
    return true;
}

std::unique_ptr<CMenu> XoResourceModule::loadMenu(int32_t number) const {
    const auto found = m_menus.find(number);
    if (found == m_menus.end())
        return nullptr;
    auto menu = std::make_unique<CMenu>();
    size_t at = 0;
    fillMenu(*menu, found->second, at);
    return menu;
}

std::unique_ptr<XoIcon> XoResourceModule::loadIcon(int32_t number, int width, int height) const {
    XoImage picture(width, height, colourOf(number));
    return m_icons.contains(number) && !picture.isEmpty() ? std::make_unique<XoIcon>(std::move(picture)) : nullptr;
}

CBitmap XoResourceModule::loadBitmap(int32_t number) const {
    const auto found = m_bitmaps.find(number);
    if (found == m_bitmaps.end())
        return {};
    CBitmap bitmap(XoImage(found->second.width, found->second.height, colourOf(number)), 32);
    bitmap.setRecordedDimension(found->second);
    return bitmap;
}

XoResourceModule* XoResourceModule::current() {
    return currentModule();
}
XoResourceModule* XoResourceModule::setCurrent(XoResourceModule* module) {
    return std::exchange(currentModule(), module);
}

bool XoResourceModule::has(Kind kind, int32_t number) const {
    switch (kind) {
        case Kind::String:
            return m_strings.contains(number);
        case Kind::Menu:
            return m_menus.contains(number);
        case Kind::Icon:
            return m_icons.contains(number);
        case Kind::Bitmap:
            return m_bitmaps.contains(number);
    }
    return false;
}

XoResourceModule* XoResourceModule::findModuleOf(Kind kind, int32_t number) {
    if (current() && current()->has(kind, number))
        return current();
    for (const auto& module : modules()) {
        if (module->has(kind, number))
            return module.get();
    }
    return nullptr;
}

void XoResourceModule::addFolder(const std::wstring& folder) {
    foldersOfLibraries().push_back(folder);
}

void XoResourceModule::removeFolder(const std::wstring& folder) {
    std::vector<std::wstring>& folders = foldersOfLibraries();
    if (const auto one = std::ranges::find(folders, folder); one != folders.end())
        folders.erase(one);
    if (std::ranges::find(folders, folder) != folders.end())
        return;
    if (current() && current()->m_folder == folder)
        setCurrent(nullptr);
    std::erase_if(modules(), [&](const auto& module) { return module->m_folder == folder; });
}

XoResourceModule* ZelRm::GetResourceHandle(std::wstring_view name) {
    for (const auto& module : modules()) {
        if (xoEqualNoCase(module->name(), name))
            return module.get();
    }
    if (name.empty() || name.find_first_of(L"./\\") != std::wstring_view::npos)
        return nullptr;
    std::vector<std::wstring> folders = foldersOfLibraries();
    folders.insert(folders.begin(), xoFromUtf8(xoSettings().resources));
    for (const std::wstring& folder : folders)
        for (const wchar_t* kind : {L"/strings/", L"/menus/", L"/images/"})
            if (XoFile::isFolder(folder + kind + std::wstring(name)))
                return modules().emplace_back(new XoResourceModule(folder, name)).get();
    return nullptr;
}
