// Editing the objects of an external reference in its host drawing.
#include "app/documents/CoreDatabaseData.h"
#include "app/documents/PathContainers.h"
#include "app/reactors/LongTransactionReactor.h"
#include "base/blocks/MaskBlockDef.h"
#include "base/blocks/MaskBlockRef.h"
#include "base/data/Access.h"
#include "base/data/Append.h"
#include "base/data/BlockRefPaths.h"
#include "base/entity/MassElem.h"
#include "base/materials/MaterialDef.h"
#include "base/sections/Section2dResult.h"
#include "base/session/Session.h"
#include "host/ap/LongTransactionManager.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/db/entities/BlockReference.h"
#include "host/db/entities/Lines.h"
#include "host/db/objects/Dictionary.h"
#include "host/db/xref/ExternalReferences.h"
#include "tests/support/HostTest.h"
#include "tests/support/ProfileText.h"

using Volo::ErrorStatus;

namespace {

// Fixture for round trips. A drawing in inches is attached at (1000,0) to a drawing in
// millimetres, REFEDIT brings its objects in 25.4 times larger, and REFCLOSE S writes them back.
// The tests compare the text that described() makes of the open drawing with the one that saved()
// makes of the file on disk.
class ReferenceEdits : public HostTest {
protected:
    // Saves a drawing in inches: a box at (10,0,0) with a width of 20, and the block N at (0,30,0), which contains a
    // line with a length of 2.
    std::wstring saveSource(const wchar_t* name) {
        // A database of its own without a document, which ends with this method. What the tests
        // use afterwards is the file.
        XoDbDatabase drawing({.withoutDocument = true});
        drawing.header().set(XoDbSetting::InsertionUnits, 31);
        auto* box = new ZelDbMassElem;
        box->setSize(20, 20, 20);
        box->setLocation({10, 0, 0});
        EXPECT_EQ(Zel::appendToCurrentSpace(box, false, &drawing), ErrorStatus::Ok);
        XoDbBlockTableRecord* block = nullptr;
        XoDbObjectId blockId, lineId;
        EXPECT_EQ(Zel::createBlock(L"N", &drawing, block, blockId), ErrorStatus::Ok);
        auto* line = new XoDbLine({0, 0, 0}, {2, 0, 0});
        block->append(line, lineId);
        line->close();
        // The block is closed before the reference to it is added.
        block->close();
        // The height of 30 determines where the tests pick: 30 * 25.4 = 762.
        EXPECT_EQ(Zel::appendToCurrentSpace(new XoDbBlockReference({0, 30, 0}, blockId), false, &drawing),
                  ErrorStatus::Ok);
        const std::wstring path = session().home() + L"/" + name;
        EXPECT_EQ(drawing.saveAs(path.c_str()), ErrorStatus::Ok);
        return path;
    }

    // Describes the objects of a space in order: "box <x> <width>", "block <scale> line <length>".
    static std::string described(XoDbObjectId space) {
        std::string text;
        const XoDbOpened<XoDbBlockTableRecord> block(space);
        for (const XoDbObjectId id : block->entityIds()) {
            // Starts empty for each object, so an object of another kind adds nothing to the text.
            char part[100] = "";
            // An object of another class can't be opened as a mass element, which makes the
            // condition false and leads to the next test.
            if (const XoDbOpened<ZelDbMassElem> box(id); box) {
                std::snprintf(part, sizeof part, "box %.4g %.4g ", box->location().x, box->width());
            } else if (const XoDbOpened<XoDbBlockReference> reference(id); reference) {
                const XoDbOpened<XoDbBlockTableRecord> shown(reference->blockTableRecord());
                // Expects at least one entity in the block. That of the external reference begins
                // with the box, so it can't be opened as a line.
                const XoDbOpened<XoDbLine> line(shown->entityIds()[0]);
                if (line)  // skips the external reference
                    std::snprintf(part, sizeof part, "block %.4g line %.4g ", reference->scaleFactors().sx,
                                  line->startPoint().distanceTo(line->endPoint()));
            }
            text += part;
        }
        return text;
    }
    static std::string saved(const std::wstring& path) {
        // Created without default contents, since these come from the file. Reading from disk
        // shows what REFCLOSE has really written.
        XoDbDatabase drawing({.defaultContents = false, .withoutDocument = true});
        EXPECT_EQ(drawing.readDwgFile(path.c_str()), ErrorStatus::Ok);
        return described(drawing.modelSpaceId());
    }

    void attach(const std::wstring& path) {
        // The unit has to be set before attaching, as the scale of the reference follows from the
        // units of both drawings.
        database()->header().set(XoDbSetting::InsertionUnits, 25);
        run(L"XATTACH " + path + L"\n1000,0\n");
    }
    static constexpr const char* kInInches = "box 10 20 block 1 line 2 ";
    // The same objects in the host: the box at 1000 + 10 * 25.4 = 1254 with a width of 20 * 25.4 =
    // 508, and the line with 2 * 25.4 = 50.8. The scale of the block stays 1, because its
    // definition is what grows.
    static constexpr const char* kInMillimetres = "box 1254 508 block 1 line 50.8 ";
    // N is inserted at (0,30) in inches, which is (1000 + 0, 30 * 25.4) = (1000,762) in the host.
    static constexpr const wchar_t* kEditAll = L"REFEDIT 1000,762\n\n";  // picked at the line of N
};

// --- Containers of block reference paths ---

class PathContainers : public ReferenceEdits {
protected:
    // Adds a container with an entry for each object.
    static void note(XoDbDatabase* db, const XoDbObjectIdArray& objects) {
        XoDbObjectId id;
        const XoDbOpened<XoDbDictionary> root(db->rootDictionaryId(), XoDb::OpenMode::ForWrite);
        auto* container = new ZelDbBlockRefPathContainer;
        ASSERT_EQ(root->add(ZelDbBlockRefPathContainer::kKey, container, id), ErrorStatus::Ok);
        for (const XoDbObjectId object : objects) {
            XoDbObjectId holderId;
            auto* holder = new XoDbDictionary;
            // Each path gets a holder dictionary of its own, and freeName() keeps their keys
            // apart.
            ASSERT_EQ(root->add(root->freeName(L"Holder").c_str(), holder, holderId), ErrorStatus::Ok);
            holder->close();
            auto* path = new ZelDbBlockRefPath(ZelStoredPath({db->modelSpaceId()}, object), holderId);
            EXPECT_EQ(container->add(path), ErrorStatus::Ok);
            path->close();
        }
        container->close();
    }
    // Describes the drawing's containers: "new" or "old" (set aside), each with its number of entries.
    static std::string containers(const XoDbDatabase* db) {
        std::string text;
        const XoDbOpened<XoDbDictionary> root(db->rootDictionaryId());
        // The normal key comes first, so a drawing with both containers would give a text such as
        // "new 1 old 3 ".
        for (const std::wstring key : {L"", L"_REFEDIT"}) {
            XoDbObjectId id;
            root->find((ZelDbBlockRefPathContainer::kKey + key).c_str(), id);
            const XoDbOpened<ZelDbBlockRefPathContainer> container(id);
            // A container that doesn't exist can't be opened and is left out of the text.
            if (!container)
                continue;
            const XoDbObjectIdArray entries = container->entries();
            // Counts only the entries that belong to this container, so an entry that is listed
            // here but owned elsewhere doesn't count.
            const auto live = std::ranges::count_if(
                entries, [&](XoDbObjectId entry) { return XoDbOpened<ZelDbBlockRefPath>(entry)->ownerId() == id; });
            text += (key.empty() ? "new " : "old ") + std::to_string(live) + " ";
        }
        return text;
    }
};

}  // namespace

// Goes through the round trip twice. The second time the host drawing is saved, closed and opened
// in the middle of the edit, so whatever is needed to convert the sizes back must be stored in the
// drawing.
TEST_F(ReferenceEdits, ObjectsKeepTheirRealSize) {
    const std::wstring path = saveSource(L"inches.dwg");
    attach(path);
    run(kEditAll);
    EXPECT_EQ(described(database()->modelSpaceId()), kInMillimetres);
    run(L"REFCLOSE S\n");
    EXPECT_EQ(saved(path), kInInches);

    run(L"U\n");  // resumes the edit
    EXPECT_EQ(described(database()->modelSpaceId()), kInMillimetres);
    const std::wstring host = session().home() + L"/host.dwg";
    run(L"SAVE " + host + L"\n");
    session().closeDocument(document());
    // From here on database() is that of the reopened document.
    run(L"OPEN " + host + L"\n");
    EXPECT_EQ(described(database()->modelSpaceId()), kInMillimetres);
    run(L"REFCLOSE S\n");
    EXPECT_EQ(saved(path), kInInches);
}

// The sizes must be converted back even though the reference, which carries the scale, is gone by
// the time of the check-in.
TEST_F(ReferenceEdits, SizesSurviveErasingTheReference) {
    const std::wstring path = saveSource(L"inches.dwg");
    attach(path);
    // Read before the edit, while the reference is the first entity in model space.
    const XoDbObjectId reference = XoDbOpened<XoDbBlockTableRecord>(database()->modelSpaceId())->entityIds()[0];
    run(kEditAll);
    XoDbOpened<XoDbEntity>(reference, XoDb::OpenMode::ForWrite)->erase();
    run(L"REFCLOSE S\n");
    EXPECT_EQ(saved(path), kInInches);
}

TEST_F(ReferenceEdits, FailedCheckInLeavesSizesUnchanged) {
    const std::wstring path = saveSource(L"inches.dwg");
    attach(path);
    run(kEditAll);
    const XoDbObjectId edit = xodbCurrentLongTransaction(*database());
    // A copy of the entry, so it stays valid after the transaction is closed at the end of this
    // line.
    const XoDbLongTransaction::Member member = XoDbOpened<XoDbLongTransaction>(edit)->workSet().front();
    XoDbOpened<XoDbEntity>(member.id, XoDb::OpenMode::ForWrite)->setColorIndex(1);
    session().defineCommand(L"BlockedCheckIn", 0, [&] {
        // Keeps the original object open during the check-in, which therefore can't write to it
        // and fails. It is closed again when the command ends.
        const XoDbOpened<XoDbObject> blocker(member.origin);
        XoDbIdMapping errors;
        EXPECT_NE(xoapLongTransactionManagerPtr()->checkIn(edit, errors), ErrorStatus::Ok);
    });
    run(L"BlockedCheckIn\n");
    // Had the failed check-in left its conversion to inches behind, the box would be 20 wide here
    // instead of 508.
    EXPECT_EQ(described(database()->modelSpaceId()), kInMillimetres);
    // After undoing the blocked command, the same edit can be closed normally and gives the right
    // sizes.
    run(L"U\nREFCLOSE S\n");
    EXPECT_EQ(saved(path), kInInches);
}

// A definition is used by the edited objects without being one of them, yet it has to be converted
// in both directions too.
TEST_F(ReferenceEdits, CopiedDefinitionsTakeTheDestinationsUnit) {
    const std::wstring path = saveSource(L"inches.dwg");
    {
        XoDbDatabase drawing({.defaultContents = false, .withoutDocument = true});
        ASSERT_EQ(drawing.readDwgFile(path.c_str()), ErrorStatus::Ok);
        auto* const definition = new ZelDbMaskBlockDef;
        ASSERT_EQ(definition->setProfile(profileOf("0,0 10,0 10,5")), ErrorStatus::Ok);
        XoDbObjectId id;
        ZelDbMaskBlockDefDictionary masks(&drawing);
        ASSERT_EQ(masks.add(L"M", definition, &id), ErrorStatus::Ok);
        definition->close();
        // The reference makes the definition part of what the edit brings in.
        auto mask = std::make_unique<ZelDbMaskBlockRef>();
        mask->setStyleId(id);
        ASSERT_EQ(Zel::appendToCurrentSpace(std::move(mask), nullptr, &drawing), ErrorStatus::Ok);
        ASSERT_EQ(drawing.saveAs(path.c_str()), ErrorStatus::Ok);
    }
    // Returns the profile of the definition M as text, or "none" if the drawing has no such
    // definition.
    const auto shapeIn = [](XoDbDatabase* drawing) {
        const XoDbOpened<ZelDbMaskBlockDef> definition(ZelDbMaskBlockDefDictionary(drawing).idOf(L"M"));
        return definition ? textOf(*definition->profile()) : "none";
    };
    attach(path);
    // The second round finds a file that has been written by the first. A definition that was
    // converted twice or not at all would show here: 10 * 25.4 = 254 and 5 * 25.4 = 127 are
    // expected both times.
    for (int round = 0; round < 2; ++round) {
        run(kEditAll);
        EXPECT_EQ(shapeIn(database()), "0,0 254,0 254,127");
        run(L"REFCLOSE S\n");
    }
    XoDbDatabase drawing({.defaultContents = false, .withoutDocument = true});
    ASSERT_EQ(drawing.readDwgFile(path.c_str()), ErrorStatus::Ok);
    EXPECT_EQ(shapeIn(&drawing), "0,0 10,0 10,5");
}

// The section that is moved only points to its material, so the material isn't copied along with it.
TEST_F(ReferenceEdits, SectionsKeepTheirMaterials) {
    const auto addBrick = [](XoDbDatabase* drawing) {
        XoDbObjectId id;
        auto* const brick = new ZelDbMaterialDef;
        EXPECT_EQ(ZelDbMaterialDefDictionary(drawing).add(L"Brick", brick, &id), ErrorStatus::Ok);
        brick->close();
        return id;
    };
    // The host drawing lacks the material Brick in the first pass and has its own in the second.
    // The section must find the one in the file in both cases.
    for (const bool isInDrawing : {false, true}) {
        SCOPED_TRACE(isInDrawing);
        if (isInDrawing)
            addBrick(database());
        // Both passes attach to the same drawing, so each has its own file name.
        const std::wstring path = saveSource(isInDrawing ? L"second.dwg" : L"first.dwg");
        XoDbDatabase file({.defaultContents = false, .withoutDocument = true});
        ASSERT_EQ(file.readDwgFile(path.c_str()), ErrorStatus::Ok);
        const XoDbObjectId brick = addBrick(&file);
        // The box is the first entity because saveSource() adds it first.
        const XoDbObjectId box = XoDbOpened<XoDbBlockTableRecord>(file.modelSpaceId())->entityIds()[0];
        // The box uses the material as well, so the section isn't its only user.
        XoDbOpened<ZelDbMassElem>(box, XoDb::OpenMode::ForWrite)->assignComponentMaterials({1}, {brick});
        auto section = std::make_unique<ZelDbSection2dResult>();
        section->setLinework({{.end = {5, 5}, .material = brick}}, {});
        // Appended after everything else, which makes it the object that MOVE Last takes and the
        // last entity of the edited file.
        ASSERT_EQ(Zel::appendToCurrentSpace(std::move(section), nullptr, &file), ErrorStatus::Ok);
        ASSERT_EQ(file.saveAs(path.c_str()), ErrorStatus::Ok);

        attach(path);
        run(kEditAll);
        // Moves by 254 / 25.4 = 10 inches. The final ERASE clears away the last object before the
        // next pass attaches at the same point.
        run(L"MOVE Last\n\n0,0 254,0 REFCLOSE S\nERASE Last\n\n");
        XoDbDatabase edited({.defaultContents = false, .withoutDocument = true});
        ASSERT_EQ(edited.readDwgFile(path.c_str()), ErrorStatus::Ok);
        const XoDbObjectId last = XoDbOpened<XoDbBlockTableRecord>(edited.modelSpaceId())->entityIds().back();
        const XoDbOpened<ZelDbSection2dResult> moved(last);
        ASSERT_TRUE(moved);
        EXPECT_TRUE(moved->location().isEqualTo({10, 0, 0}));
        EXPECT_EQ(moved->lines()[0].material, ZelDbMaterialDefDictionary(&edited).idOf(L"Brick"));
        // Two null ids would be equal too, so the comparison above isn't enough.
        EXPECT_FALSE(moved->lines()[0].material.isNull());
    }
}

TEST_F(ReferenceEdits, NewObjectsAreSavedInTheirRealSize) {
    const std::wstring path = saveSource(L"inches.dwg");
    attach(path);
    run(kEditAll);
    auto* box = new ZelDbMassElem;
    box->setSize(254, 254, 254);
    // In the file this becomes (1508 - 1000) / 25.4 = 20, with a width of 254 / 25.4 = 10.
    box->setLocation({1508, 0, 0});
    ASSERT_EQ(Zel::appendToCurrentSpace(box), ErrorStatus::Ok);
    run(L"REFCLOSE S\n");
    // An object created during the edit goes to the end of the file's objects.
    EXPECT_EQ(saved(path), std::string(kInInches) + "box 20 10 ");
}

// The first edit stays open while the second one begins and ends in another document. The state of
// an edit must therefore belong to its document.
TEST_F(ReferenceEdits, TwoDocumentsCanEditAtTheSameTime) {
    XoApDocument* const first = document();
    const std::wstring paths[] = {saveSource(L"one.dwg"), saveSource(L"two.dwg")};
    attach(paths[0]);
    run(kEditAll);
    session().newDocument(true);
    attach(paths[1]);
    run(kEditAll);
    run(L"REFCLOSE S\n");
    // REFCLOSE works on the active document, so the first one has to be activated again.
    xoapDocManager()->activateDocument(first);
    run(L"REFCLOSE S\n");
    EXPECT_EQ(saved(paths[0]), kInInches);
    EXPECT_EQ(saved(paths[1]), kInInches);
}

// Ends one edit by discarding and another by saving, so the log contains both endings.
TEST_F(ReferenceEdits, BaseLibraryIsNotifiedOfEachStage) {
    ZelLongTransactionHandler& handler = *zelBaseLongTransactionHandler(zelBaseSession());
    attach(saveSource(L"inches.dwg"));
    run(kEditAll);
    run(L"REFCLOSE D\n");
    run(kEditAll);
    run(L"REFCLOSE S\n");
    std::vector<std::wstring> stages;
    // Cuts each entry at the first space from position 10 on. An entry without one is kept whole.
    for (const std::wstring& line : handler.log())
        stages.push_back(line.substr(0, line.find(L' ', 10)));
    EXPECT_EQ(stages.size(), 8u) << joined(handler.log());
}

TEST_F(ReferenceEdits, BlockIdsAreOnlyCollectedInTheSameDrawing) {
    // Returns the status together with the number of ids, so that one comparison covers both. The
    // array is new for each call.
    const auto collected = [](const XoDbLongTransaction& edit) {
        XoDbObjectIdArray ids;
        const int32_t result = collectSameDrawingBlockIds(edit, ids);
        return std::pair(result, ids.length());
    };
    // The opened transaction that is returned lives until the end of the calling statement, so it
    // is still open while collected() reads it.
    const auto current = [&] { return XoDbOpened<XoDbLongTransaction>(xodbCurrentLongTransaction(*database())); };
    attach(saveSource(L"inches.dwg"));
    run(kEditAll);
    EXPECT_EQ(collected(*current()), std::pair(static_cast<int>(XoDbLongTransaction::kExternalReference), 0));
    // Binding turns the external reference into a block of this drawing. The same pick then starts
    // an edit whose originals are in the same drawing, and ids are collected.
    run(L"REFCLOSE D\nXREF Bind inches\n" + std::wstring(kEditAll));
    EXPECT_EQ(collected(*current()), std::pair(toNumber(ErrorStatus::Ok), 2)) << "the box and the block";
    // A transaction that was never part of a drawing has no block to look in.
    EXPECT_EQ(collected(XoDbLongTransaction()), std::pair(toNumber(ErrorStatus::NullObjectId), 0));
}

TEST_F(PathContainers, AreSetAsideAndMerged) {
    // Five points give four lines. The first three get entries, and the last is kept for the final
    // case.
    run(L"LINE 0,0 1,0 2,0 3,0 4,0 \n");
    const XoDbObjectIdArray lines = XoDbOpened<XoDbBlockTableRecord>(database()->modelSpaceId())->entityIds();
    attach(saveSource(L"inches.dwg"));
    note(database(), {lines[0], lines[1], lines[2]});

    // The cases build on each other, as each begins with the container that the one before has
    // left. The third notes a line that has an entry already and ends with three. The fourth notes
    // a line without one, so 3 + 1 = 4, and must stay last because each edit is expected to begin
    // with three.
    const struct {
        XoDbObjectIdArray noted;  // during the edit
        const wchar_t* end;
        const char* expected;
    } cases[] = {{{}, L"REFCLOSE D\n", "new 3 "},
                 {{}, L"REFCLOSE S\n", "new 3 "},
                 {{lines[0]}, L"REFCLOSE D\n", "new 3 "},
                 {{lines[3]}, L"REFCLOSE S\n", "new 4 "}};
    for (const auto& each : cases) {
        run(kEditAll);
        EXPECT_EQ(containers(database()), "old 3 ");
        // note() would create a container even for an empty list, but these cases are about
        // closing an edit during which none was made.
        if (!each.noted.isEmpty())
            note(database(), each.noted);
        run(each.end);
        EXPECT_EQ(containers(database()), each.expected);
    }
}
