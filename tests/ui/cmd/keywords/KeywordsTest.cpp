/*
 * Checks the two ways of offering keywords at a prompt: an array that builds the prompt texts, and
 * a menu whose picks are typed into the command line. Both produce a keyword string with the local
 * names first, then an underscore, then the global names in the same order. Names, ranges and ids
 * are followed through enabling, disabling and picking.
 */
#include <filesystem>

#include "system/process/Settings.h"
#include "tests/support/HostTest.h"
#include "ui/cmd/keywords/KeywordArray.h"
#include "ui/cmd/keywords/KeywordMenu.h"

namespace {

class XoApHostDialogMissing : public XoApHostDialog {};
class Keywords : public HostTest {};

std::string join(std::initializer_list<ZelRmCString> texts) {
    std::string joined;
    for (const ZelRmCString& text : texts)
        joined += (joined.empty() ? "" : ";") + xoToUtf8(text);
    return joined;
}

}  // namespace

TEST_F(Keywords, BuildPromptTextsFromKeywords) {
    XoApHostDialogMissing missing;
    ZelKeywordArray keywords(L"ZelCore80");
    keywords.addKeyword(L"Anlegen", L"Add", L"anlegen");
    keywords.addKeyword(L"Bewegen", L"Move");
    keywords.addKeyword(L"Hidden", L"Hidden", false, true);
    keywords.addKeyword(L"Dialog", L"Dialog", true, true, ZelUiCmd::HostDialogList().add(&missing));
    ZelRmCString name, text;
    const auto lists = [&] {
        // A braced list is evaluated from left to right, so name and text are read after
        // displayListWithDefault has filled them.
        return join({keywords.displayList(), keywords.displayListWithDefault(name, text, true), name, text});
    };
    // Hidden can be typed but is not displayed. Dialog appears in neither text, although it was
    // added with the same flag as its last one; it is tied to the dialog above.
    EXPECT_EQ(keywords.initGetString(), L"Anlegen Bewegen Hidden _ Add Move Hidden");
    EXPECT_EQ(lists(), "[anlegen/Bewegen];[anlegen/Bewegen];;");
    keywords.setDefault(0);
    EXPECT_EQ(lists(), "[Bewegen];[anlegen/Bewegen];Add;anlegen");
    keywords.enable(false, 2, 1);  // not a valid range
    // There are four keywords, so 9 is past the end. Bewegen at index 1 stays enabled, which shows
    // that such a range is ignored and not cut to fit.
    keywords.enable(false, 1, 9);
    EXPECT_EQ(keywords.displayList(), L"[Bewegen]");
    keywords.enable(false);
    EXPECT_EQ(join({keywords.initGetString(), keywords.displayList()}), " _ ;");

    int index = -1;
    EXPECT_TRUE(keywords.findGlobal(L"Move", index) && index == 1);
    EXPECT_FALSE(keywords.findGlobal(L"move", index));
    keywords.enable(true, 1, 2);
    EXPECT_TRUE(keywords.findEnabled(2, index) && index == 2);
    EXPECT_FALSE(keywords.findEnabled(3, index));
}

TEST_F(Keywords, AddKeywordsRejectsListsOfDifferentLengths) {
    const std::filesystem::path folder = xoSettings().home + "/words/strings/Words";
    std::filesystem::create_directories(folder);
    // The stream is a temporary and closes at the end of the statement, so the file is complete
    // before a keyword array reads it.
    std::ofstream(folder / "words.txt") << "1\tJa/Nein\n2\tyes/no\n";
    xoSettings().resources = xoSettings().home + "/words";

    const auto add = [&](const wchar_t* globals, int dialogs) {
        ZelKeywordArray keywords(L"Words");
        const int result =
            keywords.addKeywords(1, globals, 2, std::vector<ZelUiCmd::HostDialogList>(static_cast<size_t>(dialogs)));
        EXPECT_EQ(keywords.count(), result == 0 ? 2 : 0);
        return result;
    };
    // The word lists hold two entries. Too many global names give 1, too few 2, too many dialog
    // lists 3, too few 4; no dialog lists at all is accepted. After an error the array stays
    // empty.
    EXPECT_EQ(add(L"Yes/No/Maybe", 0), 1);
    EXPECT_EQ(add(L"Yes", 0), 2);
    EXPECT_EQ(add(L"Yes/No", 3), 3);
    EXPECT_EQ(add(L"Yes/No", 1), 4);
    EXPECT_EQ(add(L"Yes/No", 2), 0);
    EXPECT_EQ(add(L"Yes/No", 0), 0);
}

// An entry has up to three parts, divided by bars. A missing label falls back to the keyword, not
// to the menu text, and the short form after a comma is dropped.
TEST(KeywordMenu, SplitsEntriesIntoKeywordMenuTextAndLabel) {
    const struct {
        const wchar_t* entry;
        const char* tokenMenuLabel;
    } cases[] = {
        {L"Add|Add one|New", "Add;Add one;New"},
        {L"Add|Add one", "Add;Add one;Add"},
        {L"Delete", "Delete;Delete;Delete"},
        {L"Width,W", "Width;Width;Width"},
    };
    for (const auto& c : cases)
        EXPECT_EQ(join({ZelRmCString(zelKeywordToken(c.entry)), ZelUiMenu::menuText(c.entry),
                        ZelUiMenu::shownLabel(c.entry)}),
                  c.tokenMenuLabel);
}

TEST_F(Keywords, MenuPicksAreTypedIntoCommandLine) {
    ZelUiMenu menu;
    EXPECT_EQ(menu.initGetString(), L"");
    menu.addSeparator();
    EXPECT_EQ(menu.initGetString(), L" _");
    menu.addItem(L"Breite,B|Die Breite", L"Width");
    menu.addKeyword(L"Secret", ZelUiMenu::NotInMenu);
    menu.beginSubMenu(L"More");
    menu.addItem(L"Mod", L"Other");
    menu.addItem(L"Other", L"Mod", ZelUiMenu::Checked);
    menu.disableItem(L"Width");
    menu.endSubMenu();
    menu.endSubMenu();  // one more than was begun
    menu.addCancelItem(L"Cancel");
    EXPECT_EQ(menu.initGetString(), L"Secret Mod Other _ Secret Other Mod");
    menu.enableItem(L"Breite");
    EXPECT_EQ(menu.initGetString(), L"Breite,B Secret Mod Other _ Width Secret Other Mod");
    EXPECT_EQ(menu.displayList(), L"Breite/Secret/Mod/Other");
    // The item at index 4 has the local name Mod, the one at index 5 the global name Mod, and the
    // latter wins.
    EXPECT_EQ(menu.findItem(L"Mod and more"), 5);  // global names are searched first

    EXPECT_FALSE(menu.onMenuPick(102));  // not built yet
    const std::unique_ptr<CMenu> built = menu.buildMenu(100);
    ASSERT_EQ(built->count(), 4);
    EXPECT_EQ(join({built->textAt(1), built->textAt(2), built->textAt(3)}), "Die Breite;More;Cancel");
    // An id is the base plus 1 plus the index of the entry. Entries that don't show up in the menu
    // use up a number too: Secret, and both ends of the sub-menu. Cancel is therefore entry 8 and
    // gets 100 + 1 + 8 = 109.
    EXPECT_EQ(built->idAt(1), 102);
    EXPECT_EQ(built->idAt(3), 109);
    EXPECT_EQ(built->subMenuAt(2)->stateAt(1), kMenuChecked);

    int picked = 0;
    session().defineCommand(L"Pick", XoEdCommandFlag::Modal, [&] {
        for (int32_t id : {100, 101, 104, 106, 109}) {  // outside, separator, sub-menu, "Mod", cancel
            const bool isTaken = menu.onMenuPick(id);
            EXPECT_EQ(isTaken, id >= 106) << id;
        }
    });
    // Id 106 belongs to the item shown as Other. Its global name Mod is what gets typed, so this
    // command runs once.
    session().defineCommand(L"Mod", XoEdCommandFlag::Modal, [&] { ++picked; });
    run(L"PICK ");
    EXPECT_EQ(picked, 1);
}
