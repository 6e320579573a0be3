/*
 * Checks a named dictionary of styles: that its first entry brings it into being, which names it
 * refuses, and what copying and renaming keep. Two further tests store extended data by key on a
 * record and sort the ids that a dictionary writes out by kind of reference.
 */
#include "base/data/Dictionaries.h"

#include "base/data/BinRecord.h"
#include "base/data/RefFiler.h"
#include "base/data/XData.h"
#include "host/db/ChangeJournal.h"
#include "host/db/Opened.h"
#include "tests/support/BaseTest.h"

using Volo::ErrorStatus;

class TestStyle : public ZelDbStyle {
    XO_CLASS(TestStyle)
};
XO_CLASS_BODY_NAMED(TestStyle, L"TestStyle", L"ZelDbStyle", xorxMake<TestStyle>, 0, L"TESTSTYLE", nullptr)

namespace {

class Dictionaries : public BaseTest {
protected:
    Dictionaries() { TestStyle::rxInit(); }
    ErrorStatus add(const wchar_t* name) {
        // The smart pointer keeps the style until the dictionary has accepted it, so a refused
        // style is freed here and an accepted one is only closed.
        auto style = std::unique_ptr<ZelDbDictRecord>(m_styles.newEntry());
        const ErrorStatus status = m_styles.add(name, style.get());
        if (status == ErrorStatus::Ok)
            style.release()->close();
        return status;
    }
    // Members are built before the constructor body runs, so the class has to be registered here
    // already.
    ZelDict m_styles{L"ZEL_TEST_STYLES", TestStyle::rxInit(), m_database};
};

TEST_F(Dictionaries, DictionaryIsCreatedByTheFirstEntry) {
    // Succeeds although there is no dictionary yet, and does not create one.
    EXPECT_TRUE(m_styles.open());
    EXPECT_FALSE(m_styles.exists());
    EXPECT_FALSE(m_styles.has(L"Standard"));
    EXPECT_EQ(add(L"Standard"), ErrorStatus::Ok);
    EXPECT_TRUE(m_styles.exists());

    // Names are compared without regard to case, so STANDARD collides with the Standard added
    // above.
    const struct {
        const wchar_t* name;
        ErrorStatus status;
    } cases[] = {
        {L"STANDARD", ErrorStatus::DuplicateKey}, {L"", ErrorStatus::InvalidInput}, {L"Wide", ErrorStatus::Ok}};
    for (const auto& c : cases)
        EXPECT_EQ(add(c.name), c.status) << xoToUtf8(c.name);
    EXPECT_EQ(m_styles.add(L"Other", nullptr), ErrorStatus::NullObject);
    ZelRmCStringArray names;
    m_styles.names(names);
    EXPECT_EQ(names, (ZelRmCStringArray{L"Standard", L"Wide"}));
}

TEST_F(Dictionaries, RecordsCanBeCopiedAndRenamed) {
    add(L"First");
    {
        const XoDbOpened<ZelDbDictRecord> record(m_styles.idOf(L"first"), XoDb::OpenMode::ForWrite);
        EXPECT_EQ(record->displayName(), L"First");
        record->setDescription(L"for walls");
    }
    XoDbObjectId copy;
    EXPECT_EQ(m_styles.copy(m_styles.idOf(L"First"), L"Second", copy), ErrorStatus::Ok);
    EXPECT_TRUE(m_styles.rename(L"Second", L"Third"));
    EXPECT_FALSE(m_styles.rename(L"Third", L"First"));
    // Opened by the id that copy() returned, which still holds after the renaming.
    const XoDbOpened<ZelDbDictRecord> record(copy);
    EXPECT_EQ(record->objectName(), L"Third");
    EXPECT_EQ(record->description(), L"for walls");
}

TEST_F(Dictionaries, ExtendedDataIsStoredByKey) {
    add(L"First");
    const XoDbOpened<XoDbObject> record(m_styles.idOf(L"First"), XoDb::OpenMode::ForWrite);
    ZelXDataAccess data(L"ZEL_TEST", m_database, ZelXDataAccess::Mode::Write);
    // More than 65535, so the value would not survive being stored in 16 bits.
    data.setInteger(100, 70000);
    data.setText(5, L"a \"b\"");
    ASSERT_EQ(data.write(*record), ErrorStatus::Ok);

    ZelXDataAccess read(L"ZEL_TEST", m_database, ZelXDataAccess::Mode::Read);
    EXPECT_TRUE(read.read(*record));
    EXPECT_EQ(read.integer(100), 70000);
    EXPECT_EQ(read.text(5), L"a \"b\"");
    // Key 100 holds a number, and asking for it as text gives no value rather than a converted
    // one.
    EXPECT_EQ(read.text(100), std::nullopt);
    read.clear();
    // Writing an empty set removes what was stored under this application name, so the read that
    // follows finds nothing.
    EXPECT_EQ(read.write(*record), ErrorStatus::Ok);
    EXPECT_FALSE(read.read(*record));
}

TEST_F(Dictionaries, ReferenceFilerSortsIdsByKindOfReference) {
    add(L"First");
    ZelReferenceFiler filer;
    const XoDbOpened<XoDbObject> dictionary(m_styles.dictionaryId());
    // The filer takes the place of a drawing file and sorts the ids that the dictionary writes.
    dictionary->dwgOut(&filer);
    EXPECT_TRUE(filer.softOwned.contains(m_styles.idOf(L"First")));
    EXPECT_FALSE(filer.needed.contains(m_styles.idOf(L"First")));  // otherwise nothing could be purged
}

}  // namespace
