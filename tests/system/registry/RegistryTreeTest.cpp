/*
 * Writes registry keys, loads them again by choosing the home folder anew, and checks what comes
 * back. Names are found whatever their case, and values written by the user take the place of the
 * defaults.
 */
#include "system/registry/RegistryTree.h"

#include "tests/support/TestHome.h"

using RegistryTree = TestHome;

TEST_F(RegistryTree, KeepsValuesAndTheirOrderAfterReload) {
    XoRegKey key = XoRegKey::make(XoRegRoot::User, L"Software\\new\\Tags");
    EXPECT_TRUE(key.writeText(L"Last", L"a\tb\\n\n[c]"));
    EXPECT_TRUE(key.writeInt(L"Count", -3));
    EXPECT_TRUE(key.writeText(L"last", L""));  // the same value
    EXPECT_TRUE(key.writeText(L"", L"a\tb\\n\n[c]"));
    // Going to another home and back drops the values in memory, so the later reads must come from
    // disk.
    xoUseHome(m_home / "other");
    EXPECT_FALSE(XoRegKey::open(XoRegRoot::User, L"Software\\new").isOpen());

    xoUseHome(m_home);
    key = XoRegKey::open(XoRegRoot::User, L"SOFTWARE\\New").subkey(L"tags");
    ASSERT_TRUE(key.isOpen());
    // Writing "last" replaced the text of "Last" but kept its spelling and place. The value with
    // the empty name is number 2, so 3 is past the end.
    EXPECT_EQ(key.valueName(0), L"Last");
    EXPECT_EQ(key.valueName(1), L"Count");
    EXPECT_EQ(key.valueName(3), std::nullopt);
    EXPECT_EQ(key.readText(L"Last"), L"");
    EXPECT_EQ(key.readInt(L"count"), -3);
    EXPECT_EQ(key.readText(L""), L"a\tb\\n\n[c]");
    EXPECT_EQ(key.readText(L"Count"), std::nullopt);
    EXPECT_FALSE(key.writeInt(L"Count", 4));  // opened for reading
}

TEST_F(RegistryTree, UserValuesReplaceDefaults) {
    const auto product = [] {
        return XoRegKey::open(XoRegRoot::Machine, L"Software\\Brennix\\Morvane").readText(L"ProductName");
    };
    EXPECT_EQ(product(), L"Morvane");
    XoRegKey::make(XoRegRoot::Machine, L"Software\\Brennix\\Morvane").writeText(L"ProductName", L"Mine");
    xoUseHome(m_home);
    EXPECT_EQ(product(), L"Mine");
    EXPECT_FALSE(XoRegKey::make(XoRegRoot::User, L"a\n[machine]").isOpen());
}
