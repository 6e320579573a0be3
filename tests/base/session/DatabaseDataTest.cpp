/*
 * Checks the data objects a session keeps for each drawing, the settings stored with a drawing,
 * and the loading of the interface state. CountedData logs its creation and removal, settings are
 * compared after saving and reading back, and an archive in memory can end at a chosen byte to
 * test partial loading.
 */
#include "base/session/DrawingEvents.h"
#include "base/session/RegDefs.h"
#include "host/db/ChangeJournal.h"
#include "host/db/Opened.h"
#include "host/db/objects/Dictionary.h"
#include "tests/support/BaseTest.h"

using Volo::ErrorStatus;

class CountedData : public ZelDatabaseData {
    XO_CLASS(CountedData)
public:
    // The minus is logged only while the object still knows its database; the base part is still
    // alive here, so it can be asked.
    ~CountedData() override { log += database() ? "-" : ""; }
    void init() override { log += "+"; }
    static std::string log;
};
XO_CLASS_BODY(CountedData, ZelDatabaseData, xorxMake<CountedData>)
std::string CountedData::log;

namespace {

using DatabaseData = BaseTest;

TEST_F(DatabaseData, EveryDrawingHasOneObjectOfEachClass) {
    CountedData::rxInit();
    CountedData::log.clear();
    EXPECT_EQ(ZelDatabaseDataRegistry::registerClass(L"Test80", CountedData::desc()), ErrorStatus::Ok);
    EXPECT_EQ(ZelDatabaseDataRegistry::registerClass(L"Test80", CountedData::desc()), ErrorStatus::DuplicateKey);
    // The class must derive from ZelDatabaseData, which a database does not.
    EXPECT_EQ(ZelDatabaseDataRegistry::registerClass(L"Other80", XoDbDatabase::desc()), ErrorStatus::InvalidInput);
    XoDbDatabase* second = newDrawing();
    zelBaseDatabaseConstructed(second);  // a second call does nothing
    const ZelDatabaseDataRegistration* registration = ZelDatabaseDataRegistry::registration(L"Test80");
    EXPECT_EQ(registration->find(second)->database(), second);
    closeDrawing(second);
    EXPECT_EQ(registration->find(second), nullptr);
    EXPECT_EQ(ZelDatabaseDataRegistry::unregisterClass(L"Test80"), ErrorStatus::Ok);
    // The fixture's drawing and the second one add a plus each. Closing the second and
    // unregistering the class, which ends the object of the drawing still open, give the two
    // minuses.
    EXPECT_EQ(CountedData::log, "++--");
}

TEST_F(DatabaseData, SettingsAreSavedWithTheDrawingWithoutUndoSteps) {
    ZelRegDefsUi settings(m_database, nullptr, L"ZelPolygonAdd");
    EXPECT_EQ(settings.getLength(L"Width", 18000), 18000);
    settings.setLength(L"Width", 0.1);
    settings.setText(L"StyleName", L"Mine");
    zelBaseDatabaseData(zelBaseSession(), m_database)->storeSettings();
    EXPECT_EQ(m_database->journal()->undoDepth(), 0);
    EXPECT_FALSE(m_database->isModified());
    const std::wstring file = xoFromUtf8((m_home / "plan.dwg").string());
    ASSERT_EQ(m_database->saveAs(file.c_str()), ErrorStatus::Ok);

    XoDbDatabase* copy = newDrawing(false);
    ASSERT_EQ(copy->readDwgFile(file.c_str()), ErrorStatus::Ok);
    // The names here and below differ in case from those written and must still be found.
    const ZelRegDefsUi read(copy, nullptr, L"ZELPOLYGONADD");
    EXPECT_EQ(read.getLength(L"width", 18000), 0.1);
    EXPECT_EQ(read.getText(L"StyleName", L""), L"Mine");
    EXPECT_EQ(read.getInt(L"StyleName", 7), 7);
    closeDrawing(copy);
}

TEST_F(DatabaseData, ReadingSettingsAddsNothingToTheDrawing) {
    const ZelRegDefsUi settings(m_database, nullptr, L"ZelPolygonAdd");
    settings.getText(L"StyleName", L"");
    zelBaseDatabaseData(zelBaseSession(), m_database)->storeSettings();
    const XoDbOpened<XoDbDictionary> root(m_database->rootDictionaryId());
    // Asking with a default must not create an entry, so storing has nothing to write.
    EXPECT_FALSE(root->has(L"XoZel"));
}

TEST_F(DatabaseData, IsNullWhileWithheld) {
    zelBaseSession()->withhold(ZelBaseSession::Service::DatabaseData, m_database);
    EXPECT_EQ(zelBaseDatabaseData(zelBaseSession(), m_database), nullptr);
    zelBaseSession()->restore(ZelBaseSession::Service::DatabaseData, m_database);
    EXPECT_NE(zelBaseDatabaseData(zelBaseSession(), m_database), nullptr);
}

// Keeps its bytes in memory; `limit` cuts it short.
class MemoryArchive : public ZelArchive {
public:
    // The bytes belong to the caller and must outlive the archive. Without a limit the largest
    // size_t applies, so the string's own length decides.
    MemoryArchive(Mode mode, std::string& bytes, size_t limit = ~size_t{0})
        : ZelArchive(mode), m_bytes(bytes), m_limit(limit) {}
    void header() override {}
    bool write(const void* bytes, uint32_t count) override {
        m_bytes.append(static_cast<const char*>(bytes), count);
        return true;
    }
    bool read(void* buffer, uint32_t count) override {
        // A read gets all its bytes or none: at 4 with a limit of 6, asking for 4 fails and the
        // position stays at 4.
        if (m_at + count > std::min(m_limit, m_bytes.size()))
            return false;
        std::memcpy(buffer, m_bytes.data() + m_at, count);
        m_at += count;
        return true;
    }

private:
    std::string& m_bytes;
    size_t m_limit, m_at = 0;
};

TEST(UiState, IsLoadedCompletelyOrNotAtAll) {
    ZelUiState state;
    state.viewports[2] = {XoDbObjectId(1, XoDbHandle(5)), 12.5};
    state.texts[L"panel"] = L"left";
    state.bytes.assign(100000, 7);
    std::string bytes;
    MemoryArchive out(ZelArchive::kStoring, bytes);
    state.serialize(out);

    ZelUiState read;
    MemoryArchive in(ZelArchive::kLoading, bytes);
    read.serialize(in);
    EXPECT_TRUE(read == state);
    // Cuts at each length up to 100, then at 10099, 20098 and so on, to pass quickly through the
    // large byte array. At least one byte is missing each time.
    for (size_t length = 0; length < bytes.size(); length += length < 100 ? 1 : 9999) {
        ZelUiState untouched;
        MemoryArchive cut(ZelArchive::kLoading, bytes, length);
        untouched.serialize(cut);
        EXPECT_TRUE(untouched == ZelUiState()) << length;
    }
}

}  // namespace
