/*
 * Checks how the manager merges the context menus of command groups, sends picks and requests back
 * to them, and collects their menu pictures. Menus are written as short texts, turned into real
 * menus by a parser, handed to the manager by a fake group, and turned back into text for
 * comparison. The fake group also records what it was asked, so a test can tell which group a call
 * reached.
 */
#include <gtest/gtest.h>

#include "host/db/SubentityPath.h"
#include "host/db/entities/Entity.h"
#include "ui/cmd/CommandGroupManager.h"

using Volo::ErrorStatus;

namespace {

// Menus as text: "a@0B" is an item with its ordering byte, "|" a separator, "s{x y}" a sub-menu.
class MenuText {
public:
    explicit MenuText(const std::string& text) : m_words(text) {}
    // Reads words up to the end of the text or a closing brace. A word with an opening brace makes
    // the method call itself on the same stream, so the inner call uses up the sub-menu's words
    // and the outer one goes on behind its brace. Ids count from 1 across sub-menus too: in "s{ x
    // y } z" they are x = 1, y = 2 and z = 3.
    CMenu menu() {
        CMenu made;
        for (std::string word; m_words >> word && word != "}";) {
            const size_t at = word.find('@'), brace = word.find('{');
            const std::wstring name = xoFromUtf8(word.substr(0, std::min(at, brace)));
            if (word == "|")
                made.appendSeparator();
            else if (brace != std::string::npos)
                made.append(kMenuPopup, menu(), name);
            else
                made.append(0, ++m_lastId, name);
            // The item was just appended, so it is the last one. The byte is hexadecimal and may
            // follow an opening brace: "s{@01" gives the sub-menu s the value 1.
            if (at != std::string::npos)
                made.setDataAt(made.count() - 1, std::stoul(word.substr(at + 1), nullptr, 16));
        }
        return made;
    }

private:
    std::istringstream m_words;
    int32_t m_lastId = 0;
};

std::string textOf(CMenu& menu) {
    std::string text;
    for (int i = 0; i < menu.count(); ++i) {
        text += text.empty() ? "" : " ";
        if (CMenu* subMenu = menu.subMenuAt(i))
            text += xoToUtf8(menu.textAt(i)) + "{ " + textOf(*subMenu) + " }";
        else
            text += menu.stateAt(i) & kMenuSeparator ? "|" : xoToUtf8(menu.textAt(i));
    }
    return text;
}

class Group : public ZelUiCmd {
public:
    Group(XoRxClass* served, std::string menu) : m_served(served), m_menu(std::move(menu)) {}
    using ZelUiCmd::getContextMenu;
    CMenu* getContextMenu(XoRxClass*, const XoDbObjectIdArray&) override {
        // Parses the text anew for each call, so the ids start at 1 again in every menu it
        // returns.
        return m_menu.empty() ? nullptr : new CMenu(MenuText(m_menu).menu());
    }
    int onMenuCommand(int32_t item) override { return picked = item; }
    void getServedClasses(XoArray<XoRxClass*>& classes) override { classes.append(m_served); }
    ErrorStatus setObjectDefaults(XoDbObject*, XoDbDatabase*) override { return defaultsStatus; }
    // Says yes to a query if the flag is set, but the real request fails in either case. That lets
    // a test tell "serves this kind" from "did it".
    int setDefinitionFromDrawing(XoRxObject*, bool queryOnly) override { return queryOnly && ownsDefinitions; }
    // Counts the call, returns 0 and leaves the flag alone, so a flag that comes back true was set
    // by the manager.
    int editDefinitions(XoRxObject*, CWnd*, bool&) override { return ++asked * 0; }

    int picked = 0, asked = 0;
    ErrorStatus defaultsStatus = ErrorStatus::InvalidInput;
    bool ownsDefinitions = false;

private:
    XoRxClass* m_served;
    std::string m_menu;
};

std::string merged(const std::vector<std::pair<XoRxClass*, std::string>>& menus) {
    ZelUiCmdMgr manager;
    // The manager is given plain pointers. Holding the groups by unique_ptr keeps their addresses
    // valid while the vector grows.
    std::vector<std::unique_ptr<Group>> groups;
    for (const auto& [served, menu] : menus)
        manager.addCommandGroup(groups.emplace_back(std::make_unique<Group>(served, menu)).get());
    const std::unique_ptr<CMenu> menu(manager.buildPopUpMenu(XoDbEntity::desc(), {}));
    return menu ? textOf(*menu) : "none";
}

// In the "sections" case, b@0B and c@1B share the low digit B and land in one section, where the
// high digits put b (0) before c (1). The item a@02 forms a section before them, and the item
// without a byte comes ahead of both.
TEST(ContextMenu, MergesTheMenusOfAllGroupsInOrder) {
    XoRxClass *entity = XoDbEntity::desc(), *object = XoDbObject::desc();
    const struct {
        const char* name;
        std::vector<std::pair<XoRxClass*, std::string>> menus;
        const char* expected;
    } cases[] = {
        {"no group has items", {{entity, ""}}, "none"},
        {"groups of one class follow each other", {{entity, "a b"}, {entity, "c"}}, "a b c"},
        {"general classes come first", {{entity, "a"}, {object, "b"}}, "b | a"},
        {"without sections only separators are tidied", {{entity, "| a | | b |"}}, "a | b"},
        {"sections", {{entity, "c@1B b@0B a@02 first"}}, "first | a | b c"},
        {"sub-menus keep their items and find their section", {{entity, "s{@01 x y } plain"}}, "plain | s{ x y }"},
        {"an empty sub-menu is dropped", {{entity, "a s{ }"}}, "a"},
    };
    for (const auto& c : cases)
        EXPECT_EQ(merged(c.menus), c.expected) << c.name;
}

TEST(ContextMenu, PickedItemReachesItsGroupWithOriginalId) {
    ZelUiCmdMgr manager;
    // Within their own groups the items have the ids a = 1, b = 2 and c = 1, d = 2. In the merged
    // menu they become 12000 to 12003 in the order in which the groups were added, so 12001 is b
    // and 12003 is d.
    Group first(XoDbEntity::desc(), "a b"), second(XoDbEntity::desc(), "c d@01");
    manager.addCommandGroup(&first);
    manager.addCommandGroup(&second);
    for (int round = 0; round < 2; ++round) {  // each build numbers its items from the start
        const std::unique_ptr<CMenu> menu(manager.buildPopUpMenu(XoDbEntity::desc(), {}));
        EXPECT_EQ(menu->idAt(0), 12000);
        manager.onMenuCommand(12001);
        manager.onMenuCommand(12003);  // moved to its section
        manager.onMenuCommand(13000);  // in no menu
        EXPECT_EQ(first.picked, 2);
        EXPECT_EQ(second.picked, 2);
    }
    manager.removeCommandGroup(&first);
    // This was item a, whose own id is 1. Had it still reached the group, picked would have
    // changed from 2 to 1.
    manager.onMenuCommand(12000);
    EXPECT_EQ(first.picked, 2) << "the menu that is still open forgets the items of a removed group";
    manager.removeCommandGroup(&second);
    EXPECT_EQ(manager.buildPopUpMenu(XoDbEntity::desc(), {}), nullptr);
}

class Thing : public XoDbEntity {
public:
    // Reports the entity class itself, so a group for that class and one for its parent both fit.
    XoRxClass* isA() const override { return XoDbEntity::desc(); }
};

TEST(CommandGroups, RequestsAreOfferedToParentClassesUntilHandled) {
    ZelUiCmdMgr manager;
    Thing thing;
    EXPECT_EQ(manager.setObjectDefaults(&thing, nullptr), ErrorStatus::NotDone);

    Group ofEntities(XoDbEntity::desc(), ""), ofObjects(XoDbObject::desc(), "");
    manager.addCommandGroup(&ofEntities);
    manager.addCommandGroup(&ofObjects);
    // Both groups refuse, and their error is returned instead of the NotDone that stands for
    // "nobody was asked".
    EXPECT_EQ(manager.setObjectDefaults(&thing, nullptr), ErrorStatus::InvalidInput);
    ofObjects.defaultsStatus = ErrorStatus::Ok;
    EXPECT_EQ(manager.setObjectDefaults(&thing, nullptr), ErrorStatus::Ok);

    bool handled = false;
    EXPECT_FALSE(manager.editDefinitions(&thing, nullptr, handled));
    EXPECT_TRUE(handled);
    EXPECT_EQ(ofEntities.asked + ofObjects.asked, 2);
    EXPECT_FALSE(manager.setDefinitionFromDrawing(&thing, false));
    ofEntities.ownsDefinitions = true;
    EXPECT_TRUE(manager.setDefinitionFromDrawing(&thing, true));
    EXPECT_FALSE(manager.setDefinitionFromDrawing(&thing, false));  // the group serves this kind, but failed
}

TEST(MenuImages, KeepFirstPictureOfItem) {
    ZelUiCmdMenuImages images, others;
    XoIcon red(XoImage(32, 32, 0xFFFF0000)), blue(XoImage(8, 8, 0xFF0000FF));
    EXPECT_TRUE(images.addIcon(7, &red, false));
    EXPECT_FALSE(images.addIcon(7, &blue, false));
    EXPECT_FALSE(images.addIcon(8, nullptr, true));
    others.addIcon(7, &blue, false);
    others.addIcon(9, &blue, false);
    // Item 7 is in both sets and stays red; item 9 is new and moves over. The source ends up
    // empty, and the stored pictures are 16 by 16 whether the icon was 32 or 8 wide.
    images.takeAll(others);
    EXPECT_EQ(others.count(), 0u);
    EXPECT_EQ(images.find(7)->image, XoImage(16, 16, 0xFFFF0000));
    EXPECT_EQ(images.find(9)->image, XoImage(16, 16, 0xFF0000FF));
}

}  // namespace
