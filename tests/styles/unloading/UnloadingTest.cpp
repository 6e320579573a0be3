/*
 * Checks that the style browser goes away with its module and works again after a reload. Each
 * round loads the module, lists styles through a small library that is opened just for that, and
 * unloads the module.
 */
#include <dlfcn.h>

#include "base/blocks/MaskBlockDef.h"
#include "siblings/project/Standards.h"
#include "tests/styles/StylesTest.h"

using Volo::ErrorStatus;

namespace {

using BrowserLifetime = StylesTest;

std::wstring browse() {
    std::wstring listing;
    void* const palette = dlopen(PALETTE_LIBRARY, RTLD_NOW);
    if (!palette)
        return xoFromUtf8(dlerror());
    reinterpret_cast<void (*)(std::wstring&)>(dlsym(palette, "browseStyles"))(listing);
    // An open handle could keep the modules that the library links to in memory, and the unload
    // would not be complete.
    dlclose(palette);
    return listing;
}

TEST_F(BrowserLifetime, IsDestroyedWithTheLibraryAndWorksAfterReloading) {
    const std::wstring path = session().home() + L"/standard.dwg";
    {
        XoDbDatabase standard({.withoutDocument = true});
        addRecord(ZelDbMaskBlockDefDictionary(&standard), L"OnDisk");
        ASSERT_EQ(standard.saveAs(path.c_str()), ErrorStatus::Ok);
    }
    const ZelProjectStandards standards{true, true, {{path.c_str(), {L"ZelDbMaskBlockDef"}}}};
    ZelProject::setCurrentProject(standards);
    XoApDocument* const own = document();
    addRecord(ZelDbMaskBlockDefDictionary(database()), L"Standard");

    for (int round = 0; round < 2; ++round) {
        ASSERT_EQ(session().load(L"ZelCore.qpo"), ErrorStatus::Ok);
        XoApDocument* const other = session().newDocument();
        addRecord(ZelDbMaskBlockDefDictionary(other->database()), L"Open");
        xoapDocManager()->activateDocument(own);
        // OnDisk comes from the standards file and Open from the other drawing. The own drawing's
        // Standard is not listed.
        EXPECT_EQ(browse(), L"ZEL_MASKBLOCK_DEFS current OnDisk Open");

        ASSERT_EQ(session().closeDocument(other), ErrorStatus::Ok);
        session().advance(250);
        run();
        output();
        ASSERT_EQ(session().unload(L"ZelCore.qpo"), ErrorStatus::Ok);
        EXPECT_EQ(output(), L"");  // the host names what a module leaves behind
        // RTLD_NOLOAD loads nothing, so null means that the module is really gone.
        EXPECT_EQ(dlopen("ZelCore.qpo", RTLD_NOW | RTLD_NOLOAD), nullptr);
        ZelProject::setStandards(standards);
        session().advance(250);
        run();
    }
}

}  // namespace
