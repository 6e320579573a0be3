/*
 * Checks that a drawing survives writing and reading, and that damage is either reported or
 * repaired. Strict reading goes through xodbReadDrawing or the factory, recovery through
 * recoverDwgFile, which counts the objects it had to drop. Reading can leave objects in their
 * stored form, so some tests call xodbMakeStoredObjects to bring damage inside them to light.
 * Damage is made on purpose, by flipping bits, cutting off the end or clearing the beginning.
 * Objects are matched between drawings by handle, since an id belongs to one drawing.
 */
#include "Samples.h"
#include "host/db/EventSink.h"
#include "host/db/ObjectTable.h"
#include "host/db/filing/DrawingFile.h"
#include "host/db/filing/ProxyObjects.h"
#include "host/db/objects/Xrecord.h"
#include "host/gi/DrawRecorder.h"
#include "host/rx/DatabaseFactory.h"
#include "system/files/File.h"
#include "system/files/Path.h"
#include "system/process/Faults.h"
#include "system/process/Output.h"
#include "system/text/Text.h"
#include "tests/support/TestHome.h"

namespace {

class DrawingFileTest : public TestHome {
protected:
    DrawingFileTest() { registerSamples(); }

    std::string written(XoDbDatabase& drawing, int version = XoDb::kCurrentVersion) {
        std::string bytes;
        // EXPECT and not ASSERT, because ASSERT can't be used in a function that returns a value.
        EXPECT_EQ(xodbWriteDrawing(drawing, version, bytes), ErrorStatus::Ok);
        return bytes;
    }
    ErrorStatus read(XoDbDatabase& drawing, std::string bytes) {
        // The bytes are passed as a shared constant string, so a drawing can hold on to them after
        // this call.
        return xodbReadDrawing(drawing, std::make_shared<const std::string>(std::move(bytes)));
    }
    std::wstring folder = xoFromUtf8(m_home.string() + "/");
};

TEST_F(DrawingFileTest, SavesOwnedObjectsAndPointersToThem) {
    // The drawing to read into starts without default contents, so what is found in it later came
    // from the bytes.
    XoDbDatabase drawing, reopened({.defaultContents = false});
    auto* object = new SampleObject;
    const XoDbObjectId owned = addEntity(drawing, new SampleEntity);
    object->number = 7;
    object->hardPointer = owned;
    object->softPointer = addEntry(drawing, L"Gone", new SampleObject);
    const XoDbObjectId id = addEntry(drawing, L"A", object);
    {
        const XoDbOpened<XoDbDictionary> root(drawing.rootDictionaryId(), OpenMode::ForWrite);
        root->remove(L"Gone");
    }
    drawing.header().set(XoDbSetting::LinetypeScale, 3.0);
    drawing.fileProperties().summary.title = L"Häuser";

    ASSERT_EQ(read(reopened, written(drawing)), ErrorStatus::Ok);
    // Leads from an id of the first drawing to the object with the same handle in the reopened
    // one.
    const auto here = [&](XoDbObjectId there) { return reopened.idOfHandle(there.handle()); };
    EXPECT_EQ(here(id).runtimeClass(), SampleObject::desc());
    const XoDbOpened<SampleObject> read(here(id));
    ASSERT_TRUE(read);
    EXPECT_EQ(read->number, 7);
    EXPECT_EQ(read->hardPointer, here(owned));
    EXPECT_FALSE(read->softPointer.isValid());  // the object had no owner, so it was not saved
    EXPECT_EQ(reopened.header().real(XoDbSetting::LinetypeScale), 3);
    EXPECT_EQ(reopened.fileProperties().summary.title, L"Häuser");
    EXPECT_EQ(reopened.dbInstanceCount(SampleObject::desc()), 2);
    const XoDbObjectId next = addEntity(reopened, new SampleEntity);
    EXPECT_FALSE(drawing.idOfHandle(next.handle()).isValid());  // handles are never reused
}

TEST_F(DrawingFileTest, SettingsThatAFileLacksKeepTheirDefaults) {
    const XoGePoint3d origin(5, 6, 0);
    XoDbObjectImage image;
    // The image holds a single point, like a file with fewer settings. fileInLater gives it to the
    // sheet origin, finds nothing more and still succeeds, and the X axis keeps its default of (1,
    // 0, 0).
    XoDbImageWriter(image, XoDbDwgFiler::kFileFiler).writePoint3d(origin);
    XoDbDatabase drawing;
    XoDbImageReader filer(image, XoDbDwgFiler::kFileFiler);
    ASSERT_EQ(drawing.header().fileInLater(filer), ErrorStatus::Ok);
    EXPECT_TRUE(drawing.header().point(XoDbSetting::SheetUcsOrigin).isEqualTo(origin));
    EXPECT_TRUE(drawing.header().point(XoDbSetting::SheetUcsXAxis).isEqualTo({1, 0, 0}));
}

TEST_F(DrawingFileTest, ReservesNoMemoryForACountThatIsTooLarge) {
    XoDbObjectImage image;
    // Announces 1000 items with none behind it. The count has to be compared with what is left
    // before a list is sized by it.
    XoDbImageWriter(image, XoDbDwgFiler::kFileFiler).writeCount(1000);
    XoDbImageReader filer(image, XoDbDwgFiler::kFileFiler);
    // The first round meets a count that is too large, the second an image that is used up. Both
    // must set the count to 0, or the 7 would pass for the length of this list.
    for (const char* const reason : {"more than there is", "at the end"}) {
        size_t count = 7;  // that of another list
        EXPECT_EQ(filer.readCount(count), ErrorStatus::DamagedDrawing) << reason;
        EXPECT_EQ(count, 0u) << reason;
    }
}

TEST_F(DrawingFileTest, ReadsDamagedAndTruncatedFilesWithoutCrashing) {
    XoDbDatabase drawing;
    addEntity(drawing, new SampleEntity);
    const std::string good = written(drawing);
    const auto tryReading = [&](std::string bytes) {
        XoDbDatabase damaged({.defaultContents = false, .withoutDocument = true});
        // A refused drawing must be left empty, without a half-read table of objects. An accepted
        // one goes on to be made and written, because damage inside an object may show no earlier
        // than that.
        if (read(damaged, std::move(bytes)) != ErrorStatus::Ok) {
            EXPECT_EQ(damaged.objects().size(), 0u);
            return;
        }
        XoDbDamage damage;
        xodbMakeStoredObjects(damaged, &damage);
        std::string again;
        xodbWriteDrawing(damaged, XoDb::kCurrentVersion, again);
    };
    // Tries each of the first 200 bytes and then every seventh, to limit the time. The XOR with
    // 0x55 flips four bits, so the byte does change.
    for (size_t at = 0; at < good.size(); at += at < 200 ? 1 : 7) {
        std::string bytes = good;
        bytes[at] = static_cast<char>(bytes[at] ^ 0x55);
        tryReading(std::move(bytes));
    }
    // Starts at length 0, so empty input is tried too.
    for (size_t length = 0; length < good.size(); length += 61)
        tryReading(good.substr(0, length));
}

TEST_F(DrawingFileTest, WritesInfiniteValuesAsZero) {
    XoDbDatabase drawing, reopened({.defaultContents = false});
    auto* entity = new SampleEntity;
    // Infinity is accepted in memory and becomes 0 on writing. The file then reads back without
    // being reported as damaged.
    entity->size = std::numeric_limits<double>::infinity();
    const XoDbObjectId id = addEntity(drawing, entity);
    ASSERT_EQ(read(reopened, written(drawing)), ErrorStatus::Ok);
    EXPECT_EQ(xodbMakeStoredObjects(reopened), ErrorStatus::Ok);
    EXPECT_EQ(XoDbOpened<SampleEntity>(reopened.idOfHandle(id.handle()))->size, 0);
}

// Otherwise the damage would be found only when the document is saved.
TEST_F(DrawingFileTest, DamagedObjectsPreventOpeningButNotRecovering) {
    const std::wstring path = folder + L"damaged.dwg";
    {
        XoDbDatabase drawing;
        auto* entity = new SampleEntity;
        // An unusual value, so that its bytes can be searched for in the file. This works because
        // the size is stored just as it lies in memory.
        entity->size = 77.125;
        addEntity(drawing, entity);
        std::string bytes = written(drawing);
        const size_t at = bytes.find(std::string(reinterpret_cast<const char*>(&entity->size), sizeof entity->size));
        ASSERT_NE(at, std::string::npos);
        // Two bytes are changed, since recovery can restore a single flipped bit and would then
        // have nothing to drop.
        bytes[at] ^= 1;
        bytes[at + 1] ^= 1;
        std::ofstream(xoToUtf8(path), std::ios::binary) << bytes;
    }
    const std::unique_ptr<XoDbDatabase> read(xodbDatabaseFactory()->newDatabase(false, false));
    EXPECT_EQ(xodbDatabaseFactory()->read(read.get(), path.c_str()), ErrorStatus::DamagedDrawing);
    XoDbDatabase recovered({.defaultContents = false});
    int dropped = 0;
    EXPECT_EQ(recovered.recoverDwgFile(path.c_str(), &dropped), ErrorStatus::Ok);
    EXPECT_EQ(dropped, 1);
    // What was recovered must be complete enough to be saved, here over the damaged file.
    EXPECT_EQ(recovered.saveAs(path.c_str()), ErrorStatus::Ok);
}

TEST_F(DrawingFileTest, RecoveryFindsEntitiesInDamagedBlocksAndTables) {
    const std::wstring path = folder + L"damaged.dwg";
    XoDbDatabase drawing;
    addEntity(drawing, new SampleEntity);
    const std::string good = written(drawing);
    XoDbDrawingBytes parts;
    // Writes the drawing again in parts to learn where the first part ends. The damage below
    // begins behind it, as the first part has its own test.
    xodbWriteDrawing(drawing, XoDb::kCurrentVersion, parts);
    // Recovery reports what it does, and the many rounds would flood the output. The former sink
    // is put back after the loop.
    const XoOutputSink former = xoSetOutputSink([](std::wstring_view) {});
    int tries = 0, failures = 0;
    for (size_t at = parts.start.size(); at < good.size(); at += 23) {
        std::string bytes = good;
        // From the second round on, this flips the same bit in two neighbouring bytes, more than
        // the single bit that can be restored. The lower bound keeps the change out of the first
        // part.
        for (const size_t wrong : {at, std::max(at - 1, parts.start.size())})
            bytes[wrong] = static_cast<char>(bytes[wrong] ^ (1 << (at % 8)));
        std::ofstream(xoToUtf8(path), std::ios::binary) << bytes;
        XoDbDatabase recovered({.defaultContents = false});
        int dropped = 0;
        ++tries;
        if (recovered.recoverDwgFile(path.c_str(), &dropped) != ErrorStatus::Ok) {
            ++failures;
            continue;
        }
        const XoDbOpened<XoDbBlockTableRecord> model(recovered.modelSpaceId());
        // The entity is either in the model space or counted as the one dropped object; it may not
        // vanish unreported.
        EXPECT_TRUE(model->entityIds().length() == 1 || dropped == 1) << at;
        EXPECT_EQ(recovered.saveAs(path.c_str()), ErrorStatus::Ok) << at;
    }
    xoSetOutputSink(former);
    // Fewer than one round in ten may fail: of 100, at most 9.
    EXPECT_LT(failures * 10, tries);  // Some damage to dictionaries and layouts can't be repaired.
}

TEST_F(DrawingFileTest, RecoveryRestoresTheFirstPartAndSingleBits) {
    const std::wstring path = folder + L"damaged.dwg";
    XoDbDatabase drawing;
    addEntity(drawing, new SampleEntity);
    const std::string good = written(drawing);
    XoDbDrawingBytes parts;
    xodbWriteDrawing(drawing, XoDb::kCurrentVersion, parts);
    const size_t startSize = parts.start.size(), copySize = startSize + sizeof(uint64_t);
    // The written bytes end with a copy of the first part and eight bytes more. Without them,
    // damage to the first part must be repaired from the rest of the file.
    const std::string withoutCopy = good.substr(0, good.size() - copySize);  // as earlier releases wrote it
    std::wstring printed;
    const XoOutputSink former = xoSetOutputSink([&](std::wstring_view text) { printed += text; });
    const auto expectWhole = [&](const std::string& bytes, size_t at) {
        std::ofstream(xoToUtf8(path), std::ios::binary) << bytes;
        XoDbDatabase recovered({.defaultContents = false});
        int dropped = 0;
        printed.clear();
        // ASSERT leaves just the lambda, so the loop goes on with the next position.
        ASSERT_EQ(recovered.recoverDwgFile(path.c_str(), &dropped), ErrorStatus::Ok) << at;
        EXPECT_EQ(dropped, 0) << at;
        EXPECT_EQ(recovered.objects().size(), drawing.objects().size()) << at;
        EXPECT_EQ(printed.find(L"Changed"), std::wstring::npos) << at;
    };
    for (size_t at = 0; at < withoutCopy.size(); at += at < 64 ? 3 : 19) {
        std::string bytes = withoutCopy;
        // The position also picks the bit, so that different bits get their turn: at 9 it is bit
        // 1, as 9 % 8 = 1.
        bytes[at] = static_cast<char>(bytes[at] ^ (1 << (at % 8)));
        expectWhole(bytes, at);
        // A repair has to be reported as "Restored", except for bytes 12 to 15 and 60 to 63, where
        // the message may be missing.
        EXPECT_TRUE((at >= 12 && at < 16) || (at >= 60 && at < 64) || printed.find(L"Restored") != std::wstring::npos)
            << at;
    }
    // Uses the full bytes with the copy at the end, from which even a first part of nothing but
    // zeros is rebuilt.
    expectWhole(std::string(startSize, '\0') + good.substr(startSize), 0);
    xoSetOutputSink(former);
}

TEST_F(DrawingFileTest, RecoveryReadsTheBeginningOfAFileThatIsCutShort) {
    const std::wstring path = folder + L"damaged.dwg";
    XoDbDatabase drawing;
    for (int i = 0; i < 100; ++i)
        addEntity(drawing, new SampleEntity);
    XoDbDrawingBytes parts;
    xodbWriteDrawing(drawing, XoDb::kCurrentVersion, parts);
    // The objects part also contains the copy of the first part and its eight bytes. They are
    // taken off first, so that the cut of 1000 bytes hits the objects themselves.
    const size_t objectsSize = parts.objects.size() - parts.start.size() - sizeof(uint64_t);
    std::ofstream(xoToUtf8(path), std::ios::binary) << parts.start + parts.objects.substr(0, objectsSize - 1000);
    XoDbDatabase recovered({.defaultContents = false});
    int dropped = 0;
    ASSERT_EQ(recovered.recoverDwgFile(path.c_str(), &dropped), ErrorStatus::Ok);
    EXPECT_GT(dropped, 0);
    // Each entity is either present or counted: with 3 dropped, 97 remain.
    EXPECT_EQ(XoDbOpened<XoDbBlockTableRecord>(recovered.modelSpaceId())->entityIds().length(), 100 - dropped);
}

// Draws a line of its size, to show that a proxy keeps the picture.
class Drawn : public SampleEntity {
    XO_CLASS(Drawn)

protected:
    bool subWorldDraw(XoGiWorldDraw* context) override {
        context->geometry().lineSegment({0, 0, 0}, {size, 0, 0});
        return true;
    }
};
XO_CLASS_BODY(Drawn, SampleEntity, &xorxMake<Drawn>)

TEST_F(DrawingFileTest, ProxiesPreserveObjectsOfUnknownClasses) {
    const auto drawnBox = [](XoDbDatabase& drawing, XoDbObjectId id) {
        const XoDbOpened<XoDbEntity> entity(id);
        return xogiDrawnExtents(*entity, &drawing).maxPoint().x;
    };
    Drawn::rxInit();
    std::string bytes;
    // Kept outside the block because it outlives the drawing, which an id would not.
    XoDbHandle handle;
    {
        XoDbDatabase drawing;
        auto* entity = new Drawn;
        entity->size = 9;
        handle = addEntity(drawing, entity).handle();
        bytes = written(drawing);
    }
    // The drawing with the live entity is gone by now, so the class can be retired. The predicate
    // receives the address of a cached class pointer, hence the cast to a pointer to a pointer.
    // From here on the bytes name a class that isn't registered.
    xorxRetireClasses([](const void* cached) { return *static_cast<XoRxClass* const*>(cached) == Drawn::desc(); });
    {
        XoDbDatabase drawing({.defaultContents = false});
        ASSERT_EQ(read(drawing, bytes), ErrorStatus::Ok);
        const XoDbObjectId id = drawing.idOfHandle(handle);
        // The line runs from 0 to 9 in x. The proxy has no drawing code for it and must show the
        // saved picture.
        EXPECT_EQ(drawnBox(drawing, id), 9);
        const XoDbOpened<XoDbProxyEntity> proxy(id);
        ASSERT_TRUE(proxy);
        EXPECT_STREQ(proxy->originalClassName(), L"Drawn");
        EXPECT_TRUE(proxy->standsFor(SampleEntity::desc()));
        XoDbObject* opened = nullptr;
        // The proxy stands for a class derived from SampleEntity but is no such C++ object, so
        // opening it as one has to fail.
        EXPECT_EQ(xodbOpenObjectOfClass(opened, id, SampleEntity::desc(), OpenMode::ForRead), ErrorStatus::WrongClass);
        bytes = written(drawing);
    }
    // Registers the class again by name, with its parent and the same maker, so the next reading
    // can make real objects.
    newXoRxClass(L"Drawn", L"SampleEntity", &xorxMake<Drawn>);
    XoDbDatabase drawing({.defaultContents = false});
    ASSERT_EQ(read(drawing, bytes), ErrorStatus::Ok);
    // These bytes were written by the drawing that held the proxy. A real Drawn of size 9 shows
    // that the proxy passed its data on unchanged.
    const auto* back = dynamic_cast<const Drawn*>(XoDbOpened<XoDbEntity>(drawing.idOfHandle(handle)).get());
    ASSERT_NE(back, nullptr);
    EXPECT_EQ(back->size, 9);
}

TEST_F(DrawingFileTest, FailedSaveKeepsTheOldFile) {
    struct Veto : XoDbEventSink {
        bool saveBegins(XoDbDatabase*, const wchar_t*) override { return false; }
    };
    const std::wstring path = folder + L"failed save.dwg";
    XoDbDatabase drawing;
    ASSERT_EQ(drawing.saveAs(path.c_str()), ErrorStatus::Ok);
    EXPECT_EQ(drawing.getFilename(), path);
    XoFileFacts before, after;
    XoFile::facts(path, before);
    // The drawing now differs from the file, so a save that went through by mistake would change
    // the size or the time.
    addEntity(drawing, new SampleEntity);
    // Taken before the failures, to show that none of them leaves a temporary file behind.
    const auto files = XoFile::list(folder + L"*");

    // Three saves fail in turn: while writing, because the file is held, and by the sink's
    // refusal. Each obstacle is removed before the next, so the expected status can come from one
    // cause.
    XoFaults::limitWriting(100);
    EXPECT_NE(drawing.saveAs(path.c_str()), ErrorStatus::Ok);
    XoFaults::reset();
    {
        XoFile held;
        ASSERT_EQ(held.open(path, XoFileMode::Update, XoFileShare::Reading), XoFileStatus::Ok);
        EXPECT_EQ(drawing.saveAs(path.c_str()), ErrorStatus::FileHeld);
    }
    Veto veto;
    xodbSetEventSink(&veto);
    EXPECT_EQ(drawing.saveAs(path.c_str()), ErrorStatus::InvalidInput);
    // The sink is a local object and would also refuse the save below, so it is taken out here.
    xodbSetEventSink(nullptr);

    XoFile::facts(path, after);
    EXPECT_EQ(after.written, before.written);
    EXPECT_EQ(after.size, before.size);
    EXPECT_EQ(XoFile::list(folder + L"*"), files);
    // The flag asks for a backup, which appears beside the file with the extension .bak.
    EXPECT_EQ(drawing.saveAs(path.c_str(), true), ErrorStatus::Ok);
    EXPECT_TRUE(XoFile::exists(XoPath::withExtension(path, L".bak")));
    XoDbDatabase reopened({.defaultContents = false});
    EXPECT_EQ(reopened.readDwgFile(path.c_str(), 4), ErrorStatus::Ok);
    XoFile::remove(path);
    XoFile::remove(XoPath::withExtension(path, L".bak"));
}

TEST_F(DrawingFileTest, OldestVersionRefusesNamesWithBlanks) {
    XoDbDatabase drawing;
    std::string bytes;
    // Shows that the default contents can be written in the oldest version, so the refusal below
    // is due to the blank in "Door A". The same drawing goes through in version 23.
    written(drawing, XoDb::kOldestVersion);
    addBlock(drawing, L"Door A");
    EXPECT_EQ(xodbWriteDrawing(drawing, XoDb::kOldestVersion, bytes), ErrorStatus::NameNotAllowedInVersion);
    written(drawing, 23);
}

}  // namespace
