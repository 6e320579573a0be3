// Tests that docs/commands.md lists all commands, and that every menu item starts a command or reports it missing.
#include <filesystem>
#include <fstream>
#include <set>

#include "app/AppQpo.h"
#include "app/CoreServices.h"
#include "host/ed/CommandStack.h"
#include "system/resources/ResourceModule.h"
#include "tests/support/HostTest.h"
#include "ui/cmd/CommandGroup.h"

namespace {

using Commands = HostTest;
using Names = std::set<std::string>;

// Compares in one direction, so the test calls it twice with the sets swapped. {A, B} against {B,
// C} gives "A ", and a first set that lies wholly within the second gives an empty text.
std::string onlyInFirst(const Names& first, const Names& second) {
    std::string names;
    for (const std::string& name : first)
        names += second.contains(name) ? "" : name + " ";
    return names;
}

// Returns the names in the first column of the tables.
Names documentedCommands() {
    // Finds the folder of the running test program by the link that Linux keeps for each process,
    // so the working directory doesn't matter.
    const auto bin = std::filesystem::read_symlink("/proc/self/exe").parent_path();
    // canonical follows links: if resources is a link, docs is looked for beside its target. If
    // the list can't be opened, the loop below reads nothing, and all registered commands are
    // reported as undocumented.
    std::ifstream file(std::filesystem::canonical(bin / "resources").parent_path() / "docs/commands.md");
    Names names;
    for (std::string line; std::getline(file, line);) {
        // In "| `Abc` | text" the closing mark is at 6, so the name is the 3 characters from
        // position 3. Headings and separator rows don't start with a back-quote in the first
        // column and are passed over.
        const size_t end = line.find("` |");
        const bool isCommand = line.starts_with("| `") && end != std::string::npos;
        // The name is inserted within the condition, and just for rows of commands. The insertion
        // fails if the name is already there, which is how a double entry is noticed.
        EXPECT_TRUE(!isCommand || names.insert(line.substr(3, end - 3)).second) << "listed twice: " << line;
    }
    return names;
}

TEST_F(Commands, AreAllDocumented) {
    Names registered;
    for (const XoEdCommand* command : xoedCommandStack()->commands())
        registered.insert(xoToUtf8(command->globalName()));
    const Names documented = documentedCommands();
    EXPECT_EQ(onlyInFirst(registered, documented), "") << "Add these to docs/commands.md.";
    EXPECT_EQ(onlyInFirst(documented, registered), "") << "Remove these from docs/commands.md.";
}

// An item with a sub-menu adds the items below it and not its own number. The set keeps a number
// once even if several menus offer it.
void collectItems(CMenu& menu, std::set<int32_t>& items) {
    for (int i = 0; i < menu.count(); ++i)
        if (CMenu* subMenu = menu.subMenuAt(i))
            collectItems(*subMenu, items);
        else if (!(menu.stateAt(i) & kMenuSeparator))
            items.insert(menu.idAt(i));
}

// Tries all numbers, since groups also serve items that only the menus of other modules contain.
TEST_F(Commands, StartFromEveryMenuItemOrAreReportedMissing) {
    // Bounds both the numbers of menu resources and those of menu items.
    constexpr int32_t kEnd = 32000;
    std::set<int32_t> offered;
    const XoResourceModule* resources = ZelRm::GetResourceHandle(L"ZelCore80");
    for (int32_t number = 0; number < kEnd; ++number)
        if (const std::unique_ptr<CMenu> menu = resources->loadMenu(number))
            collectItems(*menu, offered);
    // Guards against resources that didn't load, since an empty set of items would pass the last
    // check.
    EXPECT_GT(offered.size(), 100u);

    auto* app = dynamic_cast<ZelAppQpo*>(zelBaseFindApp(L"ZelCore80"));
    ASSERT_NE(app, nullptr);
    for (const auto& group : app->commandGroups())
        for (int32_t item = 0; item < kEnd; ++item) {
            if (!group->onMenuCommand(item))
                continue;
            // What is still in the set after all groups were asked belongs to no group.
            offered.erase(item);
            // Carries out what the group has queued; the output and the events are read after
            // that.
            run();
            const std::string printed = xoToUtf8(output());
            const bool hasStarted = !events().empty();
            const bool isReported = printed.find("needs another module") != std::string::npos;
            // Two flags that differ mean that exactly one holds. An item that does nothing fails,
            // and so does one that starts a command and also reports a missing module.
            EXPECT_NE(hasStarted, isReported) << typeid(*group).name() << ", item " << item << ": " << printed;
        }
    offered.erase(11954);  // Stands for the sub-menu of annotation scales.
    for (const int32_t item : offered)
        ADD_FAILURE() << "no group takes the menu item " << item;
}

}  // namespace
