/*
 * Sends objects through archives in memory and back, then tries shortened, altered and mismatched
 * data and a disk that refuses to write; two further tests cover the map and the array. The helper
 * stored turns an object into bytes and loaded turns bytes back into a Whole, so that most archive
 * tests join the two. Part and Whole note the schema that the archive reports, which shows the
 * number in force at each depth of nesting.
 */
#include <gtest/gtest.h>

#include "system/objects/Collections.h"
#include "system/process/Faults.h"

namespace {

// A simple object that stores the schema with which it is read.
class Part : public CObject {
    XO_SERIAL(Part)
public:
    void Serialize(CArchive& archive) override {
        if (archive.isStoring()) {
            archive << name << number;
        } else {
            archive >> name >> number;
            schema = archive.objectSchema();
        }
    }
    ZelRmCString name;
    int32_t number = 0;
    // No class here declares 99, so a 4, 1 or -1 found by a test must have come from the archive.
    int schema = 99;
};
XO_SERIAL_BODY(Part, CObject, 4)

// Contains parts with a tag, parts without one, and a map.
class Whole : public CObject {
    XO_SERIAL(Whole)
public:
    // Notes the schema before and after the nested objects: tagged parts switch the archive to
    // schema 4, and it must be back at 1 afterwards. The members go through the same calls in both
    // directions, so their order can't differ between storing and loading.
    void Serialize(CArchive& archive) override {
        schema = archive.objectSchema();
        xoSerialize(archive, tagged);
        xoSerialize(archive, untagged);
        xoSerialize(archive, numbers);
        schemaAfterParts = archive.objectSchema();
    }
    CArray<std::unique_ptr<Part>> tagged;
    CArray<Part> untagged;
    CMap<ZelRmCString, int32_t> numbers;
    int schema = 99, schemaAfterParts = 99;
};
XO_SERIAL_BODY(Whole, CObject, 1)

// Contains itself, so that nesting never ends.
class Endless : public CObject {
    XO_SERIAL(Endless)
public:
    void Serialize(CArchive& archive) override {
        // The cast drops the pointer that was read, since both branches of the conditional need
        // the type void.
        archive.isStoring() ? archive.writeObject(this) : (void)archive.readObject<Endless>();
    }
};
XO_SERIAL_BODY(Endless, CObject, 1)

Whole sample() {
    Whole whole;
    whole.tagged.add(std::make_unique<Part>());
    whole.tagged[0]->name = L"\U0001F600 wall";
    // A null pointer must keep its place, so that the third part is still found at index 2.
    whole.tagged.add(nullptr);
    whole.tagged.add(std::make_unique<Part>());
    whole.tagged[2]->number = -7;
    whole.untagged.add(Part());
    whole.numbers[L"z"] = 1;
    whole.numbers[L"a"] = 2;
    return whole;
}

// Closes the archive before taking the bytes, because data can wait in the archive until then.
std::vector<uint8_t> stored(const CObject& object) {
    CMemFile file;
    CArchive archive(file, CArchive::Store);
    archive.writeObject(&object);
    archive.close();
    return file.bytes();
}

std::unique_ptr<Whole> loaded(std::vector<uint8_t> bytes) {
    CMemFile file(std::move(bytes));
    return CArchive(file, CArchive::Load, 16).readObject<Whole>();
}

}  // namespace

TEST(Archive, ObjectsGetTheSchemaWithWhichTheyWereWritten) {
    const std::unique_ptr<Whole> whole = loaded(stored(sample()));
    ASSERT_TRUE(whole);
    EXPECT_EQ(whole->schema, 1);
    EXPECT_EQ(whole->schemaAfterParts, 1);
    ASSERT_EQ(whole->tagged.getSize(), 3);
    EXPECT_EQ(whole->tagged[0]->name, L"\U0001F600 wall");
    EXPECT_EQ(whole->tagged[0]->schema, 4);
    EXPECT_EQ(whole->tagged[1], nullptr);
    EXPECT_EQ(whole->tagged[2]->number, -7);
    EXPECT_EQ(whole->tagged[2]->schema, 4);
    EXPECT_EQ(whole->untagged[0].schema, 1);  // the schema of the enclosing object
    // The key "z" was added before "a", so finding it first shows that loading keeps the order of
    // insertion and doesn't sort.
    EXPECT_EQ((*whole->numbers.begin()).first, L"z");

    // Calls Serialize directly, without writeObject or readObject. No tag precedes the outer
    // object, so the schema is -1 for it and its untagged parts, while tagged parts still bring
    // their own 4.
    CMemFile file;
    {
        Whole original = sample();
        CArchive archive(file, CArchive::Store);
        original.Serialize(archive);
        EXPECT_EQ(original.schema, -1);
    }
    file.seek(0);
    CArchive archive(file, CArchive::Load);
    Whole direct;
    direct.Serialize(archive);
    EXPECT_EQ(direct.schema, -1);
    EXPECT_EQ(direct.untagged[0].schema, -1);
    EXPECT_EQ(direct.tagged[0]->schema, 4);
}

TEST(Archive, DamagedDataThrows) {
    const std::vector<uint8_t> bytes = stored(sample());
    // Tries each length from 0 to one byte less than the whole; no shortened copy may load.
    for (size_t length = 0; length < bytes.size(); ++length)
        EXPECT_THROW(loaded({bytes.begin(), bytes.begin() + static_cast<ptrdiff_t>(length)}), CArchiveException)
            << length;
    for (size_t i = 0; i < bytes.size(); ++i) {
        // Each mask differs from zero, so the byte really changes: 0x04 becomes 0x05, 0x84 or
        // 0xFB. Any exception of another type leaves the test and fails it.
        for (const uint8_t damage : {0x01, 0x80, 0xFF}) {
            std::vector<uint8_t> damaged = bytes;
            damaged[i] ^= damage;
            try {
                loaded(damaged);  // a changed letter or number can still be valid
            } catch (const CArchiveException&) {
            }
        }
    }
    EXPECT_THROW(loaded(stored(Part())), CArchiveException);  // another class than requested
    EXPECT_THROW(stored(Endless()), CArchiveException);
}

TEST(Archive, ThrowsOnFullDisk) {
    const std::string path = testing::TempDir() + "archive-test";
    CFile file(xoFromUtf8(path), XoFileMode::Create);
    CArchive archive(file, CArchive::Store);
    archive << std::wstring(100, L'x');
    // The text is still in the archive at this point, so the error appears only when close writes
    // it out.
    XoFaults::limitWriting(50);
    EXPECT_THROW(archive.close(), CArchiveException);
    // The limit isn't tied to this file and must end before later code writes.
    XoFaults::reset();
    file.close();
    XoFile::remove(xoFromUtf8(path));
}

TEST(Collections, MapKeepsOrderAndRejectsInvalidPositions) {
    CMap<ZelRmCString, int> map;
    map[L"b"] = 1;
    map[L"a"] = 2;
    map[L"B"] = 3;
    POSITION position = map.startPosition();
    EXPECT_EQ(map.next(position).first, L"b");
    // The position already stands on "a", so removing the pair before it must not disturb the
    // walk.
    EXPECT_TRUE(map.removeKey(L"b"));
    EXPECT_EQ(map.next(position).second, 2);
    EXPECT_EQ(map.next(position).second, 3);
    EXPECT_EQ(position, kNoPosition);
    EXPECT_THROW(map.next(position), CInvalidArgException);
    position = 12345;
    EXPECT_THROW(map.next(position), CInvalidArgException);
}

TEST(Collections, ArrayRejectsInvalidIndexes) {
    CArray<int> array;
    // Inserting beyond the end also creates the elements 0 and 1, which gives a size of 3.
    array.insertAt(2, 7);
    EXPECT_EQ(array.getSize(), 3);
    EXPECT_EQ(array[2], 7);
    EXPECT_THROW(array[3], CInvalidArgException);
    EXPECT_THROW(array.removeAt(-1), CInvalidArgException);
    EXPECT_THROW(array.insertAt(-1, 0), CInvalidArgException);
}
