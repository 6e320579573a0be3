// The product's own libraries enter the host in their order, and leave it without a trace.
#include <gtest/gtest.h>

#include "host/rx/DynamicLinker.h"
#include "host/rx/SystemRegistry.h"
#include "system/process/Output.h"

using Volo::ErrorStatus;

namespace {

// Loading walks this list forwards and unloading walks it backwards, so a module is gone before
// those loaded ahead of it.
constexpr const wchar_t* kModules[] = {L"ZelBase.vrk", L"ZelCore.qpo", L"ZelCompanion.qpo"};

TEST(ProductModules, LoadAndUnloadAgainAndAgain) {
    std::wstring output;
    // Collects what is printed during the rounds. A failed load or unload shows it with its
    // status, and at the end it must be empty.
    const XoOutputSink earlier = xoSetOutputSink([&](std::wstring_view text) { output += text; });
    XoRxDynamicLinker& linker = *xorxDynamicLinker();
    const size_t classesBefore = xorxAllClasses().size(), services = xorxServiceDictionary()->size();
    size_t classesWith = 0;
    for (int round = 0; round < 3; ++round) {
        for (const wchar_t* module : kModules)
            ASSERT_EQ(linker.loadModule(module, true), ErrorStatus::Ok) << xoToUtf8(output);
        EXPECT_GT(xorxAllClasses().size(), classesBefore);
        // Round 0 has no earlier count to compare with. Each later round must register exactly as
        // many classes as the one before.
        EXPECT_TRUE(round == 0 || xorxAllClasses().size() == classesWith);
        classesWith = xorxAllClasses().size();
        std::set<std::wstring> names;
        for (const XoRxClass* record : xorxAllClasses()) {
            EXPECT_TRUE(names.insert(record->name()).second) << xoToUtf8(record->name());
            // The root class is the only one that may lack a parent.
            EXPECT_TRUE(record->parent() || record == XoRxObject::desc()) << xoToUtf8(record->name());
        }

        // The test comes before the decrement, so the body sees 2, 1, 0 and the unsigned index
        // does not wrap there.
        for (size_t i = std::size(kModules); i-- > 0;)
            ASSERT_EQ(linker.unloadModule(kModules[i]), ErrorStatus::Ok) << xoToUtf8(output);
        EXPECT_EQ(xorxAllClasses().size(), classesBefore);
        EXPECT_EQ(xorxServiceDictionary()->size(), services);
    }
    EXPECT_EQ(xoToUtf8(output), "");
    xoSetOutputSink(earlier);
}

}  // namespace
