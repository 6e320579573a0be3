/*
 * Tests archives that store data in files mapped one view at a time, and the cache that keeps
 * objects by name. Data is written in one scope and checked after it, because the archive finishes
 * its file when it is destroyed. Bytes is the object that the cache tests save and load, and a
 * computed pattern shows whether the right bytes come back.
 */
#include "system/files/File.h"
#include "tests/support/TestHome.h"
#include "util/archive/DatabaseCache.h"
#include "util/archive/MemoryMappedArchive.h"

namespace {

constexpr uint32_t kView = 2 * 1024 * 1024;

class Bytes : public ZelArchivable {
public:
    void serialize(ZelArchive& archive) override {
        archive.header();
        if (archive.mode() == ZelArchive::kStoring)
            archive.write(content.data(), static_cast<uint32_t>(content.size()));
        else
            wasComplete = archive.read(content.data(), static_cast<uint32_t>(content.size()));
    }
    std::vector<uint8_t> content;
    bool wasComplete = false;
};

std::vector<uint8_t> pattern(size_t size) {
    std::vector<uint8_t> bytes(size);
    for (size_t i = 0; i < size; ++i)
        bytes[i] = static_cast<uint8_t>(i * 7 + i / 251);
    return bytes;
}

uint64_t sizeOf(std::wstring_view path) {
    XoFileFacts facts;
    // A failed query gives the largest number, which can't be taken for the size of a test file.
    return XoFile::facts(path, facts) == XoFileStatus::Ok ? facts.size : ~0ull;
}

class Archive : public TestHome {
protected:
    // The registration outlives the test, and the cache test needs Bytes to be unknown when it
    // starts.
    ~Archive() override { Zel::registerArchivable(typeid(Bytes), false); }
    const std::wstring m_path = L"C:\\state";
};

}  // namespace

TEST_F(Archive, ReadsBackDataThatSpansViews) {
    // Covers an empty file, a single byte, exactly one view, and two sizes that end in the middle
    // of a third view.
    for (const uint32_t size : {0u, 1u, kView, 2 * kView + 10, 5 * kView / 2 + 7}) {
        const std::vector<uint8_t> written = pattern(size);
        {
            ZelMemoryMappedArchive archive(m_path, ZelArchive::kStoring);
            // Writing nothing returns false, though it still leaves an empty file.
            EXPECT_EQ(archive.write(written.data(), size), size > 0);
        }
        EXPECT_EQ(sizeOf(m_path), size);  // cut to its length, even if the last one was longer

        ZelMemoryMappedArchive archive(m_path, ZelArchive::kLoading);
        std::vector<uint8_t> read(size + 1);
        // Asks for one byte too many: the read fails, but must still deliver all the bytes there
        // are. The extra byte is dropped before comparing.
        EXPECT_FALSE(archive.read(read.data(), size + 1));
        read.pop_back();
        EXPECT_EQ(read, written) << size;
    }
}

TEST_F(Archive, FailsIfFileIsLockedOrDiskIsFull) {
    XoFile holder;
    ASSERT_EQ(holder.open(m_path, XoFileMode::Create, XoFileShare::Nothing), XoFileStatus::Ok);
    {
        ZelMemoryMappedArchive archive(m_path, ZelArchive::kLoading);
        // Opening the locked file doesn't throw yet; the error comes with the first use of the
        // archive.
        EXPECT_THROW(archive.header(), ZelArchiveException);
    }
    holder.close();
    XoFaults::limitWriting(3 * kView);
    const std::vector<uint8_t> bytes = pattern(3 * kView);
    {
        ZelMemoryMappedArchive archive(m_path, ZelArchive::kStoring);
        EXPECT_FALSE(archive.write(bytes.data(), 3 * kView));
    }
    // A missing file would count as the largest size, so this also checks that the file exists.
    EXPECT_LT(sizeOf(m_path), 3 * kView);
}

TEST_F(Archive, CacheKeepsOneObjectForEachName) {
    Bytes object;
    object.content = pattern(1000);
    {
        ZelUiDatabaseCache cache;
        // A type has to be registered before the cache takes its objects.
        EXPECT_THROW(cache.save(L"Layout1", object), ZelArchiveException);
        Zel::registerArchivable(typeid(Bytes));
        cache.save(L"Layout1", object);
        object.content = pattern(10);
        // Names that differ in case are separate entries, so this must not replace the 1000 bytes
        // saved before.
        cache.save(L"layout1", object);

        // Makes room for 1000 bytes and wipes the old content, so that only a real load can bring
        // the pattern back.
        object.content.assign(1000, 0);
        cache.load(L"Layout1", object);
        EXPECT_TRUE(object.wasComplete);
        EXPECT_EQ(object.content, pattern(1000));
        // This entry has just 10 bytes, too few for the 1000 asked for.
        cache.load(L"layout1", object);
        EXPECT_FALSE(object.wasComplete);
        cache.load(L"Layout2", object);
        EXPECT_FALSE(object.wasComplete);
    }
}
