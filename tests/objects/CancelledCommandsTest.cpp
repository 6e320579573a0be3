// What a command prepares enters the drawing with its first result, so a command that is cancelled leaves no trace.
#include "tests/objects/ScriptedProgram.h"

using CancelledCommands = ScriptedProgram;

TEST_F(CancelledCommands, StoreNothingOfTheProductInAPlainDrawing) {
    const auto hasProductData = [] {
        return std::ranges::any_of(shown(L"dictionary"),
                                   [](const std::wstring& line) { return line.starts_with(L"ZEL_"); });
    };
    const char* const start = "%new\nRECTANG\n0,0\n100,100";
    int count = 0;
    script(start);
    for (const std::wstring& name : shown(L"commands")) {
        if (!name.starts_with(L"Zel") && !name.starts_with(L"-Zel"))
            continue;
        ++count;
        tryScript(xoToUtf8(name) + "\n%esc\n%esc\n%esc");
        if (hasProductData()) {
            ADD_FAILURE() << xoToUtf8(name);
            script(start);
        }
    }
    EXPECT_GT(count, 100);
}

// Only at a terminal can Esc be pressed while a command is at work.
TEST_F(CancelledCommands, AreNotThoseThatWereDoneBeforeAnEscInAScript) {
    script("%new\nLINE\n0,0\n0,100\n\n%box 20,0,0 30,10,5\nZelLineworkArray\nLast\n\n0,50\nEnter\n4\n%esc");
    EXPECT_EQ(shown(L"objects").size(), 5u) << log();
    script("-ZelLayoutGridAdd\n0,1000\n0\n\nZelNodeAnchorCopyTo\n25,0\n0,1100\n%esc\n%expect 35 copies made");
}
