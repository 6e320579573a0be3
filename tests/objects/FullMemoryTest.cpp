// What must work although a command has used up the memory.
#include "tests/objects/FullMemory.h"

#include <limits>
#include <optional>

#include "host/ap/DocumentManager.h"
#include "host/db/Database.h"
#include "host/db/cloning/LongTransaction.h"
#include "host/ed/CommandStack.h"
#include "host/ed/Editor.h"
#include "host/ed/Variables.h"
#include "host/rx/ResultBuffer.h"
#include "system/files/File.h"
#include "system/process/Memory.h"
#include "tests/objects/ScriptedProgram.h"

using FullMemoryOfCommands = ScriptedProgram;

// An exception that leaves a destructor ends the program.
TEST_F(FullMemoryOfCommands, LetsDestructorsDoTheirWork) {
    script("%new");
    auto drawing = std::make_unique<XoDbDatabase>();
    ASSERT_EQ(xoapDocManager()->lockDocument(document(), XoApLock::Write), Volo::ErrorStatus::Ok);
    resbuf value;
    value.type = XoRb::Short;
    value.int16 = 1;
    const std::function<void()> works[] = {
        [&] { drawing.reset(); },
        [&] { EXPECT_EQ(xoapDocManager()->unlockDocument(document()), Volo::ErrorStatus::Ok); },
        [&] { EXPECT_EQ(xoedSetVar(L"ORTHOMODE", &value), XoResult::Normal); },
        [] { EXPECT_TRUE(xoedCommandStack()); },  // It notifies its reactors of the end of a command.
    };
    for (const auto& work : works) {
        XoMemoryReserve::refill();
        const XoMemoryReserve::Scope inCommand(XoMemoryReserve::Use::ForExceptions);
        const FullMemory memory(0);
        EXPECT_NO_THROW(work());
    }
}

// The properties of the new grid are set in a dialog, and the pick draws the scene.
TEST_F(FullMemoryOfCommands, EndsNoProgram) {
    constexpr int kMoments = 150;
    const std::string command = "REGENALL\nZelCustomLayoutGridAdd\nAll\n\nNo";
    script("%new\nLINE\n0,0\n10,0\n\nLINE\n0,0\n0,10\n\n");
    const XoScriptLines before = shown(L"objects");
    const int64_t start = FullMemory::allocations();
    script(command);
    const int64_t needed = FullMemory::allocations() - start;
    const size_t objects = shown(L"objects").size();
    EXPECT_GT(objects, before.size());
    for (int i = 0; i < kMoments; ++i) {
        script("U");
        ASSERT_EQ(shown(L"objects"), before);
        {
            const FullMemory memory(needed * i / kMoments);
            tryScript(command);
        }
        tryScript("%esc");
        if (shown(L"objects").size() != objects)
            script(command);
    }
}

// The memory can run out when the file has just been written. It is still the program's own file, which the next try
// can replace. The drawing that shows it as a reference is in another unit, so the edit is converted first.
TEST_F(FullMemoryOfCommands, KnowsTheFilesThatItHasWritten) {
    constexpr int kMoments = 120;
    const struct {
        std::string edit, save;
    } cases[] = {
        {"%open C:\\part.dwg\nLINE\n0,5\n10,5\n\n", "QSAVE"},
        {"%new metric\nXATTACH\nC:\\part.dwg\n0,0\nREFEDIT\nL\n\nLINE\n0,127\n254,127\n\n", "REFCLOSE\nSave"},
    };
    for (const auto& each : cases) {
        int64_t needed = 0;
        for (int i = 0; i <= kMoments; ++i) {
            SCOPED_TRACE(each.save + " " + std::to_string(i));
            XoFile::remove(L"C:\\part.dwg");
            script("%new\nLINE\n0,0\n10,0\n\nSAVEAS\nC:\\part.dwg\n%close\n" + each.edit);
            const int64_t start = FullMemory::allocations();
            bool isSaved = false;
            {
                const FullMemory memory(i == 0 ? std::numeric_limits<int32_t>::max() : needed * i / kMoments);
                isSaved = tryScript(each.save);
            }
            if (i == 0)
                needed = FullMemory::allocations() - start;
            tryScript("%esc");
            // If only a reactor lacked memory at the start of REFCLOSE, that is reported, but the edit was saved.
            const bool hasEnded = each.save != "QSAVE" && xodbCurrentLongTransaction(*database()).isNull();
            if (!isSaved && !hasEnded)
                script(each.save);
            script("%close\n%open C:\\part.dwg\n%show objects\n%expect (0, 5, 0) (10, 5, 0)\n%close");
        }
    }
}

// One entity reference shows another. If the memory runs out right after a palette has changed that, nothing may follow
// the change at the end of the next command: an undo that changes something itself can't be redone.
TEST_F(FullMemoryOfCommands, LeavesNothingOfAPaletteChangeToFollow) {
    struct Reactor : XoEditorReactor {
        std::optional<FullMemory> memory;
        bool isFull = false;
        void modelessOperationEnded(const wchar_t*) override {
            if (isFull)
                memory.emplace(0);
        }
    } reactor;
    unloadModules();
    xoedEditor()->addReactor(&reactor);  // It is notified before the product.
    loadModules();
    script("%new\nLINE\n0,0\n50,10\n\nZelEntRefAdd\n25,5\n0,0\n0,90\n0\nZelEntRefAdd\n25,95\n5,91\n0,110\n20");
    script("LINE\n0,0\n9,9\n\n");
    const XoScriptLines before = shown(L"objects");
    reactor.isFull = true;
    EXPECT_FALSE(tryScript("%select last-2\n%palette Layer=0"));
    reactor.memory.reset();
    reactor.isFull = false;
    EXPECT_EQ(shown(L"objects"), before);
    script("U");
    EXPECT_EQ(shown(L"objects").size(), before.size() - 1);
    script("REDO");
    EXPECT_EQ(shown(L"objects"), before);
}
