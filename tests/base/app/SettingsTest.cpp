/*
 * Checks that user settings follow the current host profile and that a write to the shared
 * defaults has no effect.
 */
#include <gtest/gtest.h>

#include "base/app/Settings.h"
#include "host/ap/ProfileManager.h"

TEST(Settings, UserSettingsBelongToTheHostProfile) {
    const std::unique_ptr<ZelRegistryInfo> user(ZelRegistryInfo::create(true, L"ZEL", L"Test80"));
    const wchar_t* section = L"Preferences\\Test80";
    user->setReal(section, L"Size", 0.1);
    user->setBool(section, L"On", true);
    EXPECT_EQ(user->getReal(section, L"Size", 2), 0.1);

    xoapProfileManager()->setCurrent(L"Other");
    // 2 is the fallback passed in, so the new profile holds no Size of its own.
    EXPECT_EQ(user->getReal(section, L"Size", 2), 2);
    EXPECT_FALSE(user->getBool(section, L"On", false));
    xoapProfileManager()->setCurrent(L"Default");
    EXPECT_TRUE(user->getBool(section, L"On", false));

    // With mode 0 the stored true is no longer returned, and the caller's fallback comes back
    // instead.
    user->setMode(0);
    EXPECT_FALSE(user->getBool(section, L"On", false));
}

TEST(Settings, DefaultsCannotBeWritten) {
    // Written straight to the registry key, because setText() has no effect on settings of this
    // kind.
    XoRegKey::make(XoRegRoot::Machine, L"Software\\Brennix\\Zel\\Preferences").writeText(L"Name", L"common");
    const std::unique_ptr<ZelRegistryInfo> defaults(ZelRegistryInfo::create(false, L"ZEL", L"Test80"));
    defaults->setText(L"Preferences", L"Name", L"mine");
    EXPECT_EQ(defaults->getText(L"Preferences", L"Name", L""), L"common");
}
