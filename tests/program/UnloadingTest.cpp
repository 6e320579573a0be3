// Tests loading and unloading a module. This program is not linked with it, so the library really leaves the process.
#include <gtest/gtest.h>

#include <filesystem>

#include "host/rx/DynamicLinker.h"
#include "host/rx/LinkedLibraries.h"
#include "host/rx/SystemRegistry.h"
#include "system/process/Output.h"
#include "tests/program/Process.h"

namespace {

using Volo::ErrorStatus;

constexpr const wchar_t* kModule = L"TestModule.qpo";

class Unloading : public testing::Test {
protected:
    Unloading() {
        unsetenv("TEST_MODULE_BEHAVIOUR");
        m_earlier = xoSetOutputSink([this](std::wstring_view text) { m_output += text; });
    }
    ~Unloading() override { xoSetOutputSink(m_earlier); }

    std::wstring m_output;
    XoRxDynamicLinker& m_linker = *xorxDynamicLinker();

private:
    XoOutputSink m_earlier;
};

TEST_F(Unloading, RemovesEverythingTheModuleRegistered) {
    const size_t classes = xorxAllClasses().size();
    for (int round = 0; round < 2; ++round) {
        ASSERT_EQ(m_linker.loadModule(kModule, true), ErrorStatus::Ok) << xoToUtf8(m_output);
        EXPECT_TRUE(xorxAppIsLoaded(L"C:\\somewhere\\TESTMODULE.QPO"));
        EXPECT_EQ(m_linker.loadModule(kModule, true), ErrorStatus::AlreadyInState);
        EXPECT_TRUE(isInProcess("TestModule.qpo"));
        EXPECT_EQ(xorxAllClasses().size(), classes + 1);
        std::unique_ptr<XoRxObject> thing(xorxFindClass(L"TestModuleThing")->create());
        EXPECT_EQ(thing->isA(), xorxFindClass(L"TestModuleThing"));
        thing.reset();
        EXPECT_EQ(xorxNamedHooks(L"TestModuleHooks").size(), 1u);

        ASSERT_EQ(m_linker.unloadModule(kModule), ErrorStatus::Ok);
        EXPECT_FALSE(isInProcess("TestModule.qpo"));
        EXPECT_EQ(xorxFindClass(L"TestModuleThing"), nullptr);
        EXPECT_TRUE(xorxNamedHooks(L"TestModuleHooks").empty());
        EXPECT_EQ(m_linker.unloadModule(kModule), ErrorStatus::KeyNotFound);
    }
    EXPECT_EQ(m_output, L"");
}

TEST_F(Unloading, RemovesForgottenReactors) {
    setenv("TEST_MODULE_BEHAVIOUR", "forgets", 1);
    ASSERT_EQ(m_linker.loadModule(kModule, true), ErrorStatus::Ok);
    ASSERT_EQ(m_linker.unloadModule(kModule), ErrorStatus::Ok);
    EXPECT_NE(m_output.find(L"left behind: a reactor"), std::wstring::npos);
    m_linker.declareModule(L"some.dll");  // A reactor that was left would be called in the closed library.
    m_linker.withdrawModule(L"some.dll");
}

TEST_F(Unloading, ReportsLoadErrors) {
    const struct {
        const char* behaviour;
        const wchar_t* file;
        ErrorStatus status;
        const wchar_t* line;
    } cases[] = {
        {"", L"NoSuchModule.qpo", ErrorStatus::FileNotFound, L"there is no such file"},
        {"", L"/proc/self/maps", ErrorStatus::NotDone, L"Cannot load /proc/self/maps"},
        {"", L"libxohost.so", ErrorStatus::InvalidInput, L"it is no module of this host"},
        {"refuses", kModule, ErrorStatus::InvalidInput, L"it refused to start: Invalid input"},
        {"throws", kModule, ErrorStatus::InvalidInput, L"no luck"},
    };
    for (const auto& c : cases) {
        m_output.clear();
        setenv("TEST_MODULE_BEHAVIOUR", c.behaviour, 1);
        EXPECT_EQ(m_linker.loadModule(c.file, true), c.status) << xoToUtf8(c.file);
        EXPECT_NE(m_output.find(c.line), std::wstring::npos) << xoToUtf8(m_output);
        EXPECT_FALSE(m_linker.isLoaded(c.file));
    }
    EXPECT_FALSE(isInProcess("TestModule.qpo"));
}

// A module that another one is linked with can be in a folder that only the library file names.
TEST(LinkedLibraries, AreFoundInTheFoldersThatTheFileNames) {
    const std::filesystem::path program = std::filesystem::read_symlink("/proc/self/exe");
    EXPECT_EQ(xorxFindLinkedLibrary(program, L"libxohost.so"), program.parent_path() / "libxohost.so");
    EXPECT_EQ(xorxFindLinkedLibrary(program, L"NoSuchModule.qpo"), "");
}

}  // namespace
