/*
 * Checks the text files that hold strings, menus and pictures, first those of the program and then
 * small ones written by each test. A file lies in a folder for its kind and, below that, one for
 * its module; GetResourceHandle finds the module by name and merges its files. Lines that can't be
 * used don't stop the loading but are collected in problems, which the tests count.
 */
#include "system/resources/ResourceModule.h"

#include "tests/support/TestHome.h"

// Checks all resource files of the program for invalid lines and duplicate numbers.
TEST(Resources, FilesHaveNoErrors) {
    // A set, because one module can have a folder under several kinds.
    std::set<std::string> modules;
    for (const auto& kind : std::filesystem::directory_iterator(xoSettings().resources)) {
        if (!kind.is_directory() || kind.path().filename() == "support")
            continue;
        for (const auto& module : std::filesystem::directory_iterator(kind))
            modules.insert(module.path().filename());
    }
    // Without this check, a wrong resource folder with no modules in it would let the test pass
    // with nothing examined.
    ASSERT_TRUE(modules.contains("ZelCore80"));
    for (const std::string& name : modules) {
        const XoResourceModule* const module = ZelRm::GetResourceHandle(xoFromUtf8(name));
        ASSERT_NE(module, nullptr) << name;
        // Reports each problem and goes on, so that one run shows them all.
        for (const std::wstring& problem : module->problems())
            ADD_FAILURE() << xoToUtf8(problem);
    }
}

namespace {

// Creates resource files for a test. Each test needs different module names, since modules stay loaded.
class ResourceFiles : public TestHome {
protected:
    ResourceFiles() { xoSettings().resources = m_home; }
    void put(const std::string& file, const std::string& text) {
        std::filesystem::create_directories((m_home / file).parent_path());
        // The stream is a temporary and closes at the end of the statement, so the text is
        // complete when a module is loaded.
        std::ofstream(m_home / file) << text;
    }
};

}  // namespace

TEST_F(ResourceFiles, MergesTextsOfAllFiles) {
    put("strings/Texts/a.txt", "; comment\n100\tA \\\"%s\\\"\\n\nclass name\tWall\n");
    put("strings/Texts/b.txt", "101\tB\n100\tagain\nno tab\n");
    XoResourceModule* const module = ZelRm::GetResourceHandle(L"texts");
    ASSERT_NE(module, nullptr);
    // In the file, the backslash and n become a line break, while a backslash before a quotation
    // mark stays.
    EXPECT_EQ(module->loadString(100), L"A \\\"%s\\\"\n");
    EXPECT_EQ(module->loadString(101), L"B");
    ZelRmCString text(L"kept");
    EXPECT_FALSE(module->loadString(102, text));
    EXPECT_EQ(text, L"kept");
    EXPECT_TRUE(module->loadString(L"class name", text));
    EXPECT_EQ(text, L"Wall");
    // The second text for 100, which doesn't replace the first, and the line without a tab.
    EXPECT_EQ(module->problems().size(), 2u);
    // The folder exists, but a name that contains a path must not reach it.
    EXPECT_EQ(ZelRm::GetResourceHandle(L"../strings/Texts"), nullptr);

    EXPECT_EQ(XoResourceModule::findModuleOf(XoResourceModule::Kind::String, 101), module);
    EXPECT_EQ(XoResourceModule::findModuleOf(XoResourceModule::Kind::String, 102), nullptr);
}

TEST_F(ResourceFiles, LibrariesFromOtherFoldersBringTheirOwn) {
    put("strings/Known/a.txt", "1\tof the program\n");
    put("other/strings/Known/a.txt", "1\tof the library\n");
    put("other/strings/Own/a.txt", "1\tbefore\n");
    const std::wstring folder = xoFromUtf8((m_home / "other").string());
    EXPECT_EQ(ZelRm::GetResourceHandle(L"Own"), nullptr);
    // The folder is added twice and so must be removed twice: its module is still found after the
    // first removal and gone after the second. The file changes at the end of the first pass, so
    // "after" in the second shows that the module was read anew.
    for (const wchar_t* text : {L"before", L"after"}) {
        XoResourceModule::addFolder(folder);
        XoResourceModule::addFolder(folder);  // of a second library
        EXPECT_EQ(ZelRm::GetResourceHandle(L"Known")->loadString(1), L"of the program");
        XoResourceModule::removeFolder(folder);
        const XoResourceModule* const own = ZelRm::GetResourceHandle(L"Own");
        ASSERT_NE(own, nullptr);
        EXPECT_EQ(own->loadString(1), text);
        put("other/strings/Own/a.txt", "1\tafter\n");
        XoResourceModule::removeFolder(folder);
        EXPECT_EQ(ZelRm::GetResourceHandle(L"Own"), nullptr);
    }
}

TEST_F(ResourceFiles, EditsMenusByPositionAndCommandNumber) {
    put("menus/Menus/a.txt",
        "menu 8307\nitem 1 Edit...\\tCtrl+E\nseparator\npopup Vertex\n  item 2 Add\n  item 3 Remove\nend\nitem 4 Last\n"
        "menu 8308\npopup Open\n");
    const XoResourceModule* const module = ZelRm::GetResourceHandle(L"Menus");
    // The menu 8308 has a popup without an end.
    EXPECT_EQ(module->problems().size(), 1u);
    EXPECT_EQ(module->loadMenu(1), nullptr);

    const int before = xoGuiCount(XoGuiKind::User);
    const std::unique_ptr<CMenu> menu = module->loadMenu(8307);
    ASSERT_NE(menu, nullptr);
    // One for the menu and one for its popup.
    EXPECT_EQ(xoGuiCount(XoGuiKind::User), before + 2);
    ASSERT_EQ(menu->count(), 4);
    EXPECT_EQ(menu->textAt(0), L"Edit...\tCtrl+E");
    EXPECT_EQ(menu->stateAt(1), kMenuSeparator);
    CMenu* const vertex = menu->subMenuAt(2);
    ASSERT_NE(vertex, nullptr);

    EXPECT_TRUE(menu->enable(3, kMenuGreyed));  // a command number, which is in the sub-menu
    EXPECT_EQ(vertex->stateAt(1), kMenuGreyed);
    // By position, 3 means the fourth entry of this menu, "Last", and not the command 3 in the
    // popup.
    EXPECT_TRUE(menu->check(3, kMenuByPosition | kMenuChecked));
    EXPECT_EQ(menu->stateAt(3), kMenuChecked);

    CMenu shared;
    shared.append(0, 9, L"Shared");
    // Here 4 is a command number, so "More" goes in front of "Last". Removing command 4 then takes
    // "Last" away and leaves "More" at position 3. A second removal finds no such command.
    menu->insert(4, 0, std::move(shared), L"More");
    EXPECT_TRUE(menu->remove(4));
    EXPECT_EQ(menu->textAt(3), L"More");
    EXPECT_EQ(menu->idAt(3), -1);
    EXPECT_EQ(menu->textOf(9), L"Shared");
    EXPECT_FALSE(menu->remove(4));
}

TEST_F(ResourceFiles, PicturesDependOnTheirNumbers) {
    put("images/Pictures/a.txt", "icon 100 16 16\nicon 101 16 16\nbitmap 100 24 20\nbitmap 100 8 8\ncursor 1 2 3\n");
    const XoResourceModule* const module = ZelRm::GetResourceHandle(L"Pictures");
    // The second bitmap 100 and the cursor line. An icon and a bitmap may share a number, as each
    // kind has its own.
    EXPECT_EQ(module->problems().size(), 2u);
    const int before = xoGuiCount(XoGuiKind::Drawing);
    {
        const auto icon = module->loadIcon(100, 32, 32), other = module->loadIcon(101, 32, 32);
        ASSERT_TRUE(icon && other);
        EXPECT_EQ(icon->image.width, 32);
        EXPECT_NE(icon->image, other->image);
        EXPECT_EQ(icon->image, module->loadIcon(100, 32, 32)->image);
        EXPECT_EQ(module->loadIcon(102, 32, 32), nullptr);
        const CBitmap bitmap = module->loadBitmap(100);
        EXPECT_EQ(bitmap.recordedDimension().height, 20);
        EXPECT_TRUE(module->loadBitmap(101).isEmpty());
        // Two icons and one bitmap are alive; the icon loaded for the comparison is already gone,
        // and failed loads count for nothing.
        EXPECT_EQ(xoGuiCount(XoGuiKind::Drawing), before + 3);
    }
    EXPECT_EQ(xoGuiCount(XoGuiKind::Drawing), before);
}
