#include "util/text/StringIntMap.h"

#include <gtest/gtest.h>

TEST(StringIntMap, SurvivesAnArchive) {
    CMemFile file;
    {
        ZelStringIntMap map;
        map.setName(L"Door");
        map.addName(L"Wall");
        map.setName(L"WALL");  // a separate name, which lookups now find for both
        map.startIteration();
        CArchive archive(file, CArchive::Store);
        archive.writeObject(&map);
    }
    file.seek(0);
    CArchive archive(file, CArchive::Load);
    const auto map = archive.readObject<ZelStringIntMap>();
    ASSERT_TRUE(map);
    EXPECT_TRUE(map->isSet(L"DOOR"));
    EXPECT_TRUE(map->isSet(L"wall"));
    EXPECT_FALSE(map->isSet(L"Window"));

    std::wstring names;
    for (ZelRmCString name; map->getNext(name);) {  // the iteration was restored too
        names += name + L" ";
        map->remove(L"wall");  // the last entry
    }
    EXPECT_EQ(names, L"Door Wall ");
    EXPECT_FALSE(map->isSet(L"wall"));
}
