// Tests the host's own commands by typing them.
#include "host/db/Database.h"
#include "host/db/entities/Arcs.h"
#include "host/db/entities/Attribute.h"
#include "host/db/entities/BlockReference.h"
#include "host/db/entities/Polyline.h"
#include "host/db/entities/Viewport.h"
#include "host/db/objects/SortentsTable.h"
#include "host/ed/Ucs.h"
#include "host/ed/Variables.h"
#include "host/ed/input/InputQueue.h"
#include "host/ed/input/UnitText.h"
#include "host/gs/ViewState.h"
#include "system/files/File.h"
#include "system/process/Faults.h"
#include "system/process/Output.h"
#include "system/ui/UiScript.h"
#include "tests/host/ed/input/Drawing.h"

namespace {

using HostCommands = HostTest;

// Every row is typed into the same drawing, so the expected text depends on all rows before it and
// the rows can't be reordered or run alone. In the fourth row, u takes back 2,2, so the first line
// runs from 1,1 to 3,3, and c adds the one from 4,3 back to 1,1.
TEST_F(HostCommands, DrawEraseAndUndoLines) {
    const struct {
        const wchar_t* typed;
        // Holds the whole drawing after the row, not just what the row changed.
        const char* expected;
    } steps[] = {
        {L"LINE 0,0 10,0 10,5\n\n", "0,0 10,0; 10,0 10,5"},
        {L"U\n", ""},
        {L"REDO\n", "0,0 10,0; 10,0 10,5"},
        {L"line 1,1 2,2 u 3,3 4,3 c\n", "0,0 10,0; 10,0 10,5; 1,1 3,3; 3,3 4,3; 4,3 1,1"},
        {L"ERASE L\n\n", "0,0 10,0; 10,0 10,5; 1,1 3,3; 3,3 4,3"},
        {L"UNDO 2\n", "0,0 10,0; 10,0 10,5"},
        {L"MOVE ALL\n\n0,0 0,1\n", "0,1 10,1; 10,1 10,6"},
        {L"ERASE Window 9,0 11.7 11,7\n\n", "0,1 10,1"},  // A mistyped corner is asked for again.
        {L"U\nLINE 9,9", "0,1 10,1; 10,1 10,6"},          // The end of the input cancels the command.
    };
    for (const auto& step : steps) {
        run(step.typed);
        // The text after << is evaluated only if the check fails, so a passing row doesn't call
        // output().
        EXPECT_EQ(lines(database()), step.expected) << xoToUtf8(step.typed) << xoToUtf8(output());
    }
    // The last row stops in the middle of LINE. A value of 0 shows that the command has ended and
    // isn't still waiting for a point.
    EXPECT_EQ(XoRxVariablesDictionary::theDictionary()->getInt16(L"CMDACTIVE"), 0);
}

// The rows build on each other here too. From the fourth row on, the origin is at 5,0, so the
// mirror axis typed as 0,0 0,1 is the world line x = 5: the line at x = 0 lands at x = 10. In the
// last row, 25 times 1e308 exceeds the largest double, about 1.8e308, and nothing may change.
TEST_F(HostCommands, CopyAndTransformInUcs) {
    const struct {
        const wchar_t* typed;
        const char* expected;
    } steps[] = {
        {L"LINE 0,0 10,0\n\nCOPY ALL\n\n0,0 0,5\n", "0,0 10,0; 0,5 10,5"},
        {L"ROTATE L\n\n0,5 90\n", "0,0 10,0; 0,5 0,15"},
        {L"SCALE L\n\n0,5 2\n", "0,0 10,0; 0,5 0,25"},
        {L"UCS Origin 5,0,0\nMIRROR ALL\n\n0,0 0,1 Yes\n", "10,0 0,0; 10,5 10,25"},
        {L"MIRROR L\n\n0,0 0,1 No\n", "10,0 0,0; 10,5 10,25; 0,5 0,25"},
        {L"U\nU\n", "0,0 10,0; 0,5 0,25"},
        {L"SCALE ALL\n\n0,0 1e308\n", "0,0 10,0; 0,5 0,25"},  // refused: the coordinates would overflow
    };
    for (const auto& step : steps) {
        run(step.typed);
        EXPECT_EQ(lines(database()), step.expected) << xoToUtf8(step.typed) << xoToUtf8(output());
    }
}

TEST_F(HostCommands, WblockAndInsertCopyObjects) {
    const std::wstring file = session().home() + L"/part";  // The commands add ".dwg".
    run(L"SETVAR INSBASE 5,5\nLINE 3,0 13,0\n\nWBLOCK\n" + file + L"\n3,0\nALL\n\nERASE ALL\n\n");
    run(L"XATTACH\n" + file + L"\n0,7\n");
    // ERASE ALL emptied the drawing before, so the one object is the new reference.
    EXPECT_EQ(modelObjects(database()).size(), 1u) << xoToUtf8(output());
    // The reference has to go first, so that part means the inserted block when the second INSERT
    // asks for it by name.
    run(L"XREF Detach part\n");
    // The first INSERT takes the file and leaves scale and rotation at their defaults. The second
    // takes the block by name with scale 2 and rotation 0, so the line of length 10 becomes 0,9
    // 20,9.
    run(L"INSERT\n" + file + L"\n0,7\n\n\nINSERT\npart\n0,9 2 0\nEXPLODE ALL\n\n");
    EXPECT_EQ(lines(database()), "0,7 10,7; 0,9 20,9") << xoToUtf8(output());
    // After EXPLODE no reference uses the block part any more, which makes it the one record to
    // purge.
    run(L"PURGE\n");
    EXPECT_NE(output().find(L"1 unused records erased."), std::wstring::npos);
    EXPECT_TRUE(xodbFindRecord(*database(), XoDbTable::Blocks, L"part").isNull());
}

// Here INSBASE does count, since SAVE writes the whole drawing with it. With the base 3,0 and
// scale 2, the end 13,0 lands at (13 - 3) * 2 = 20, so the line is 0,7 20,7.
TEST_F(HostCommands, InsertPutsTheBasePointOfAFileAtTheGivenPoint) {
    const std::wstring file = session().home() + L"/part.dwg";
    run(L"LINE 3,0 13,0\n\nSETVAR INSBASE 3,0\nSAVE\n" + file + L"\n");
    run(L"NEW\nINSERT\n" + file + L"\n0,7 2 0\nEXPLODE ALL\n\n");
    EXPECT_EQ(lines(database()), "0,7 20,7") << xoToUtf8(output());
}

TEST_F(HostCommands, ReferencesAreFoundFromOtherFolders) {
    const std::wstring home = session().home() + L"/", old = home + L"old/";
    XoFile::makeFolder(old);
    // The line and the plan end up side by side in the old folder, so that the plain name line.dwg
    // typed for XATTACH is found from the plan.
    run(L"LINE 0,0 10,0\n\nWBLOCK\n" + old + L"line.dwg\n0,0\nALL\n\nNEW\nSAVE\n" + old + L"plan.dwg\n");
    run(L"XATTACH\nline.dwg\n0,0\nQSAVE\n");
    const auto pathOf = [&](const wchar_t* name) {
        const XoDbOpened<XoDbBlockTableRecord> block(xodbFindRecord(*database(), XoDbTable::Blocks, name));
        // The text for a missing block makes a failed comparison say so, where an empty path would
        // be ambiguous.
        return block ? xoToUtf8(block->pathName()) : "no block";
    };
    // An ASSERT in a lambda leaves just the lambda, so the test goes on with the other folders
    // after one failure. The block existing isn't enough: it must also have a loaded database.
    const auto expectLoaded = [&](const char* when) {
        const XoDbOpened<XoDbBlockTableRecord> block(xodbFindRecord(*database(), XoDbTable::Blocks, L"line"));
        ASSERT_TRUE(block) << when << xoToUtf8(output());
        EXPECT_NE(block->referenceDatabase(), nullptr) << when << xoToUtf8(output());
    };
    expectLoaded("attached");
    // Makes the next SAVE fail. A path already rewritten for the home folder would then be wrong,
    // because the drawing still lies in the old one. The limit has to be reset before the files
    // below are written.
    XoFaults::limitWriting(0);
    run(L"SAVE\n" + home + L"failed.dwg\n");  // The path stays relative, so that both files can be moved together.
    XoFaults::reset();
    EXPECT_EQ(pathOf(L"line"), "line.dwg") << xoToUtf8(output());
    // Both commands write a file into another folder without moving the drawing there. The written
    // files need a path that leads back to the old folder, while the open drawing keeps its own.
    // The OPEN steps below check the files.
    run(L"WBLOCK\n" + home + L"part.dwg\n0,0\nALL\n\nSAVE\n" + home + L"moved.dxf\n");
    EXPECT_EQ(pathOf(L"line"), "line.dwg") << "the drawing itself is still in the old folder";
    // U and REDO come between SAVE and QSAVE, so the file that is opened next holds the path as it
    // stands after a redo.
    run(L"SAVE\n" + home + L"moved.dwg\nU\nREDO\nQSAVE\nCLOSE\n");
    run(L"OPEN\n" + home + L"moved.dwg\n");
    expectLoaded("saved in another folder");
    run(L"OPEN\n" + home + L"part.dwg\n");
    expectLoaded("written to another folder");
    run(L"OPEN\n" + home + L"moved.dxf\n");
    expectLoaded("written to another folder as an exchange file");
    run(L"NEW\nINSERT\n" + old + L"plan.dwg\n0,0\n\n\n");
    expectLoaded("inserted");
    // Has to come before the file is removed, since the messages expected after that contain these
    // words.
    EXPECT_EQ(output().find(L"not found"), std::wstring::npos);
    // From here on the reference can't be loaded. Both messages must show the path as it is
    // stored, line.dwg, not a full one.
    XoFile::remove(old + L"line.dwg");
    run(L"OPEN\n" + old + L"plan.dwg\n");
    EXPECT_NE(output().find(L"The external reference line was not found: line.dwg"), std::wstring::npos);
    run(L"XREF Reload line\n");
    EXPECT_NE(output().find(L"The file of line was not found: line.dwg"), std::wstring::npos);
}

// Both folders get a room.dwg. A relative path that is resolved from the wrong folder would
// therefore still load a file, so it isn't enough to check that the reference is loaded: its file
// name must be the one in the old folder.
TEST_F(HostCommands, UndoAfterSavingInAnotherFolderLeadsToTheSameFile) {
    const std::wstring old = session().home() + L"/old/", other = session().home() + L"/other/";
    run(L"LINE 0,0 10,0\n\n");
    for (const std::wstring& folder : {old, other}) {
        XoFile::makeFolder(folder);
        run(L"WBLOCK\n" + folder + L"room\n0,0\nALL\n\n");
    }
    const auto expectRoom = [&] {
        const XoDbOpened<XoDbBlockTableRecord> block(xodbFindRecord(*database(), XoDbTable::Blocks, L"room"));
        ASSERT_TRUE(block && block->referenceDatabase()) << xoToUtf8(output());
        EXPECT_EQ(block->referenceDatabase()->getFilename(), old + L"room.dwg");
    };
    // Each of these changes touches the reference in a different way, and U must bring back the
    // same reference after each. The word also names the drawing, which gives every round files of
    // its own.
    for (const std::wstring change : {L"Bind", L"Detach", L"Unload", L"Path"}) {
        SCOPED_TRACE(xoToUtf8(change));
        run(L"NEW\nSAVE\n" + old + change + L"\nXATTACH\nroom\n0,0\n");
        // Path asks for one more answer, the new file; the other three need just the name of the
        // reference.
        run(L"XREF " + change + L" room\n" + (change == L"Path" ? L"../other/room\n" : L""));
        // The change is made while the drawing is in the old folder and taken back while it is in
        // the other one. If U restored the former relative path as it was, it would now lead to
        // other/room.dwg.
        run(L"SAVE\n" + other + change + L"\nU\n");
        expectRoom();
        // The same in the opposite direction: the change is redone in the other folder, the
        // drawing returns to the old one under a new name, and U takes the change back there.
        run(L"REDO\nSAVE\n" + old + change + L" again\nU\n");
        expectRoom();
    }
}

// Two files are called desk.dwg. The plan in the room folder refers to ../desk, the one in the
// home folder, while the house already has the room's file under the name desk. Inserting the plan
// must give its reference the name desk_2 and keep it on the home folder's file.
TEST_F(HostCommands, InsertedReferencesKeepTheirFileBesideOneOfTheSameName) {
    const std::wstring home = session().home() + L"/", room = home + L"room/";
    XoFile::makeFolder(room);
    run(L"LINE 0,0 10,0\n\nWBLOCK\n" + home + L"desk\n0,0\nALL\n\nWBLOCK\n" + room + L"desk\n0,0\nALL\n\n");
    run(L"NEW\nSAVE\n" + room + L"plan\nXATTACH\n../desk\n0,0\nQSAVE\n");
    run(L"NEW\nSAVE\n" + home + L"house\nXATTACH\n" + room + L"desk\n0,0\nINSERT\n" + room + L"plan\n0,0\n\n\n");
    // The name desk belongs to the reference that the house attached itself, so the one from the
    // plan has to be looked up under its new name.
    const XoDbOpened<XoDbBlockTableRecord> inserted(xodbFindRecord(*database(), XoDbTable::Blocks, L"desk_2"));
    ASSERT_TRUE(inserted && inserted->referenceDatabase()) << xoToUtf8(output());
    EXPECT_EQ(inserted->referenceDatabase()->getFilename(), home + L"desk.dwg");
}

TEST_F(HostCommands, AttachAndInsertFollowTheUcsAndTakeAnyFileName) {
    // The long folder name and the comma and blank in the file name have to pass through the
    // prompt whole, although a blank or a comma can separate answers elsewhere.
    const std::wstring folder = session().home() + L"/" + std::wstring(250, L'x');
    const std::wstring file = folder + L"/plan, 1.dwg";
    XoFile::makeFolder(folder);
    // The UCS has its origin at 5,0, its x axis along world y and its y axis along world -x. The
    // point 2,0 is therefore 5,2 in the world, and a line of length 10 along x ends at 5,12.
    run(L"LINE 0,0 10,0\n\nWBLOCK\n" + file + L"\n0,0\nALL\n\nERASE ALL\n\nUCS 3 5,0,0 5,1,0 4,0,0\n");
    // The first letter of the command tells the two apart. INSERT asks for scale and rotation as
    // well, answered with two empty lines. XATTACH needs a Bind before its content can be
    // exploded, under a name in which an underscore stands for the comma.
    for (const wchar_t* command : {L"XATTACH\n", L"INSERT\n"}) {
        run(command + file + L"\n2,0\n" + (*command == L'I' ? L"\n\n" : L""));
        run(*command == L'X' ? L"XREF\nBind\nplan_ 1\nEXPLODE ALL\n\n" : L"EXPLODE ALL\n\n");
        EXPECT_EQ(lines(database()), "5,2 5,12") << xoToUtf8(output());
        run(L"ERASE ALL\n\n");
    }
    // Drops the text of the commands above, which may mention an insertion point, so that the
    // check below sees the answer to the next command alone.
    output();
    run(L"XATTACH\nnowhere.dwg\n");
    const std::wstring refusal = output();
    EXPECT_NE(refusal.find(L"File not found"), std::wstring::npos);
    // A missing file has to be refused at once, before the user is asked where to put it.
    EXPECT_EQ(refusal.find(L"insertion point"), std::wstring::npos);
}

// The rectangle falls into 4 lines, which makes 5 objects with the line that was there. The line
// has no parts, so it must keep its id and its place and be counted in the message.
TEST_F(HostCommands, ExplodeKeepsObjectsWithoutParts) {
    run(L"LINE 0,0 10,0\n\nRECTANG 0,0 4,2\n");
    const XoDbObjectId line = modelObjects(database())[0];
    run(L"EXPLODE ALL\n\n");
    EXPECT_EQ(modelObjects(database()).size(), 5u);
    EXPECT_EQ(modelObjects(database())[0], line);
    EXPECT_NE(output().find(L"1 of 2 objects were not changed"), std::wstring::npos);
}

TEST_F(HostCommands, InsertOnLockedLayerKeepsAttributes) {
    const std::wstring file = session().home() + L"/tag";
    xoedAddToCurrentSpace(std::make_unique<XoDbAttributeDefinition>(XoGePoint3d(), L"none", L"ROOM", L"Room"));
    run(L"WBLOCK\n" + file + L"\n0,0\nALL\n\nERASE ALL\n\n");
    // INSERT gets the point, two empty answers for scale and rotation, and Kitchen for the
    // attribute. Layer 0 is locked by then, and the attribute must still be added to the new
    // reference.
    run(L"LAYER LOck 0 \n\nINSERT\n" + file + L"\n5,5\n\n\nKitchen\n");  // The blank is no part of the name.
    const XoDbOpened<XoDbBlockReference> reference(modelObjects(database()).at(0));
    ASSERT_TRUE(reference);
    EXPECT_EQ(reference->attributeIds().length(), 1) << xoToUtf8(output());
}

TEST_F(HostCommands, AttachTheSameFileByAnyOfItsPaths) {
    const std::wstring home = session().home() + L"/";
    run(L"LINE 0,0 10,0\n\nWBLOCK\n" + home + L"part\n0,0\nALL\n\nERASE ALL\n\nSAVE\n" + home + L"plan\n");
    // These are three spellings of one file, since the drawing was saved in the same folder. A
    // second record made for one of them would take the name part_2, which the file in the other
    // folder is expected to get below.
    for (const std::wstring& path : {std::wstring(L"part.dwg"), std::wstring(L"./part.dwg"), home + L"part.dwg"})
        run(L"XATTACH\n" + path + L"\n0,0\n");
    EXPECT_EQ(modelObjects(database()).size(), 3u) << xoToUtf8(output());
    XoFile::makeFolder(home + L"other");
    run(L"WBLOCK\n" + home + L"other/part\n0,0\nALL\n\n");
    for (int i = 0; i < 2; ++i) {  // The second time, the record of the first one is used.
        run(L"XATTACH\n" + home + L"other/part.dwg\n0,0\n");
        EXPECT_NE(output().find(L"The name of the reference is part_2."), std::wstring::npos);
    }
    EXPECT_TRUE(xodbFindRecord(*database(), XoDbTable::Blocks, L"part_3").isNull());
    // Detaching frees the name, so the block that INSERT makes from the same file can take part_2
    // again.
    run(L"XREF Detach\npart_2\nINSERT\n" + home + L"other/part.dwg\n0,0\n\n\n");
    EXPECT_NE(output().find(L"The name of the block is part_2."), std::wstring::npos);
}

// Both commands must turn the exchange file down by its name, before they ask for a point.
TEST_F(HostCommands, InsertOnlyDrawingFiles) {
    const std::wstring file = session().home() + L"/plan.dxf";
    run(L"LINE 0,0 10,0\n\nSAVE\n" + file + L"\n");
    for (const wchar_t* command : {L"INSERT\n", L"XATTACH\n"}) {
        output();
        run(command + file + L"\n");
        const std::wstring refusal = output();
        EXPECT_NE(refusal.find(L"Only \".dwg\" files can be inserted."), std::wstring::npos) << xoToUtf8(refusal);
        EXPECT_EQ(refusal.find(L"insertion point"), std::wstring::npos);
    }
}

TEST_F(HostCommands, WblockWritesExchangeFiles) {
    const std::wstring file = session().home() + L"/part.dxf";
    run(L"LINE 0,0 10,0\n\nWBLOCK\n" + file + L"\n3,0\nALL\n\n");
    // A database of its own reads the file back, so the result doesn't depend on the drawing that
    // is open.
    XoDbDatabase drawing({.withoutDocument = true});
    EXPECT_EQ(drawing.dxfIn(file.c_str()), Volo::ErrorStatus::Ok);
    // The base point 3,0 is subtracted from both ends: 0 - 3 = -3 and 10 - 3 = 7.
    EXPECT_EQ(lines(&drawing), "-3,0 7,0");
}

TEST_F(HostCommands, WblockLeavesOutViewports) {
    const std::wstring file = session().home() + L"/part";
    // TILEMODE 0 leaves model space for a sheet, so the line and the viewport are both drawn
    // there.
    run(L"SETVAR TILEMODE 0\nLINE 0,0 10,0\n\n");
    xoedAddToCurrentSpace(std::make_unique<XoDbViewport>());
    run(L"WBLOCK\n" + file + L"\n0,0\nALL\n\n");
    EXPECT_NE(output().find(L"Left out: viewports (1)."), std::wstring::npos);
    run(L"OPEN\n" + file + L"\n");
    // The one object is the line. It was drawn on a sheet but has to arrive in the model space of
    // the written file.
    EXPECT_EQ(modelObjects(database()).size(), 1u) << xoToUtf8(output());
}

// Saving the drawing does not save the changes in the file of the reference.
TEST_F(HostCommands, ReferenceMustBeClosedBeforeItsDrawing) {
    const std::wstring part = session().home() + L"/part", host = session().home() + L"/host";
    run(L"LINE 0,0 10,0\n\nWBLOCK\n" + part + L"\n0,0\nALL\n\nERASE ALL\n\nXATTACH\n" + part + L"\n0,0\n");
    // The line is moved up by 3 while the reference is being edited. QSAVE succeeds in that state,
    // but XREF Detach and CLOSE must not: either would lose the edit that the reference's file
    // doesn't have yet.
    run(L"REFEDIT 5,0\n\nMOVE 5,0\n\n0,0 0,3\nQSAVE\n" + host + L"\nXREF Detach\nCLOSE\n");
    ASSERT_TRUE(database()) << xoToUtf8(output());
    EXPECT_FALSE(xodbFindRecord(*database(), XoDbTable::Blocks, L"part").isNull());
    // REFCLOSE Save writes the edit to the part, after which the drawing can be closed. Opening
    // the part itself shows that the move reached its file.
    run(L"REFCLOSE Save\nCLOSE\nYes\nOPEN\n" + part + L"\n");
    ASSERT_TRUE(database()) << xoToUtf8(output());
    EXPECT_EQ(lines(database()), "0,3 10,3");
}

// EXPLODE both adds pieces and erases the whole. If the erasing is refused, the pieces must not
// stay either, or the shape would be in the drawing twice.
TEST_F(HostCommands, ExplodeAddsNothingIfTheObjectCannotBeErased) {
    class Permanent : public XoDbPolyline {
        Volo::ErrorStatus subErase(bool) override { return Volo::ErrorStatus::NotApplicable; }
    };
    auto polyline = std::make_unique<Permanent>();
    polyline->setVertices({{{0, 0}}, {{4, 0}}, {{4, 2}}});
    const XoDbObjectId id = xoedAddToCurrentSpace(std::move(polyline));
    run(L"EXPLODE ALL\n\n");
    // Compares the whole list, so a leftover piece would fail the check as well as a lost
    // polyline.
    EXPECT_EQ(modelObjects(database()), XoDbObjectIdArray{id});
}

// The circle is above the polyline and below the line that was moved to the top.
TEST_F(HostCommands, PiecesKeepThePlaceOfWhatIsExploded) {
    run(L"RECTANG 0,0 5,2\nLINE 0,9 5,9\n\nCIRCLE 0,0 2\n");
    const XoDbObjectIdArray drawn = modelObjects(database());
    // Spells the draw order from bottom to top: T is the line that is moved to the top, C the
    // circle, L any other line and P anything else, which here means the rectangle or the
    // viewport.
    const auto order = [&] {
        std::string letters;
        for (const XoDbObjectId id : xodbDrawOrder(*XoDbOpened<XoDbBlockTableRecord>(database()->modelSpaceId())))
            letters += id == drawn[1] ? 'T' : id == drawn[2] ? 'C' : XoDbOpened<XoDbLine>(id) ? 'L' : 'P';
        return letters;
    };
    {
        // The record and the table are open for writing inside these braces and closed at their
        // end, before order() opens the record again to read it. The table comes as a plain
        // pointer and has to be closed by hand.
        const XoDbOpened<XoDbBlockTableRecord> model(database()->modelSpaceId(), XoDb::OpenMode::ForWrite);
        XoDbSortentsTable* table = nullptr;
        ASSERT_EQ(model->openDrawOrder(table, XoDb::OpenMode::ForWrite, true), Volo::ErrorStatus::Ok);
        table->moveToTop({drawn[1]});
        table->close();
    }
    ASSERT_EQ(order(), "PCT");
    xoedAddToCurrentSpace(std::make_unique<XoDbViewport>());  // shows something else, so it can't be exploded
    // The viewport is added above the circle but below the line, which stays on top of later
    // objects.
    ASSERT_EQ(order(), "PCPT");
    run(L"EXPLODE ALL\n\n");
    // The four sides take the place of the rectangle at the bottom. Added as ordinary new objects,
    // they would lie above the circle.
    EXPECT_EQ(order(), "LLLLCPT");
    run(L"LINE 0,0 9,9\n\n");
    EXPECT_EQ(order(), "LLLLCPLT") << "The line stays above new objects.";
    // The first U takes back the line, the second the EXPLODE, and the rectangle must be in its
    // former place again.
    run(L"U\nU\n");
    EXPECT_EQ(order(), "PCPT");

    const std::wstring file = session().home() + L"/part.dwg";
    run(L"WBLOCK\n" + file + L"\n0,0\nALL\n\n");
    XoDbDatabase part({.defaultContents = false, .withoutDocument = true});
    ASSERT_EQ(part.readDwgFile(file.c_str()), Volo::ErrorStatus::Ok) << xoToUtf8(output());
    const XoDbObjectIdArray written = xodbDrawOrder(*XoDbOpened<XoDbBlockTableRecord>(part.modelSpaceId()));
    // Four objects were chosen, but WBLOCK leaves out the viewport.
    ASSERT_EQ(written.length(), 3);
    EXPECT_TRUE(XoDbOpened<XoDbLine>(written.back())) << "A written block keeps the draw order too.";
}

// The rectangle is moved to the top, so its four sides must inherit that too: the circle drawn
// afterwards goes below them and comes first in the order, although it is the newest object.
TEST_F(HostCommands, PiecesStayAboveNewObjectsIfTheWholeDid) {
    run(L"RECTANG 0,0 5,2\n");
    const XoDbObjectIdArray whole = modelObjects(database());
    {
        const XoDbOpened<XoDbBlockTableRecord> model(database()->modelSpaceId(), XoDb::OpenMode::ForWrite);
        XoDbSortentsTable* table = nullptr;
        ASSERT_EQ(model->openDrawOrder(table, XoDb::OpenMode::ForWrite, true), Volo::ErrorStatus::Ok);
        ASSERT_EQ(table->moveToTop(whole), Volo::ErrorStatus::Ok);
        table->close();
    }
    run(L"EXPLODE ALL\n\nCIRCLE 0,0 2\n");
    const XoDbObjectIdArray order = xodbDrawOrder(*XoDbOpened<XoDbBlockTableRecord>(database()->modelSpaceId()));
    EXPECT_EQ(order.length(), 5);
    EXPECT_FALSE(XoDbOpened<XoDbLine>(order.front()));
}

// Lists the lines by their numbers, from the bottom up.
TEST_F(HostCommands, PiecesOfACutLineLieTogetherInTheDrawOrder) {
    run(L"LINE 0,0 9,0\n\nLINE 0,1 9,1\n\nLINE 0,2 9,2\n\nLINE 0,3 9,3\n\n");
    const XoDbObjectId model = database()->modelSpaceId(), line = modelObjects(database())[1];
    // Each line lies at a height of its own, and the pieces of a cut line share it. The string
    // thus shows which pieces lie together: 01233 means that the line at y = 3 is in two pieces.
    const auto order = [&] {
        std::string numbers;
        for (const XoDbObjectId id : xodbDrawOrder(*XoDbOpened<XoDbBlockTableRecord>(model)))
            numbers += std::to_string(std::lround(XoDbOpened<XoDbLine>(id)->startPoint().y));
        return numbers;
    };
    const struct {
        const wchar_t* typed;
        const char* order;
    } steps[] = {{L"BREAK 3,3 5,3\n", "01233"},    {L"BREAK 3,2 5,2\n", "012233"},    {L"LINE 0,4 9,4\n\n", "0122334"},
                 {L"BREAK 7,2 8,2\n", "01222334"}, {L"BREAK 3,0 5,0\n", "001222334"}, {L"U\nU\n", "0122334"},
                 {L"REDO\n", "01222334"}};
    // The rows continue one drawing. The first cuts the topmost line, where a piece added at the
    // end would look right as well. The second is the one that tells: such a piece would give
    // 012332 and not 012233. U twice takes back the last two cuts, and REDO repeats one.
    for (const auto& step : steps) {
        run(step.typed);
        EXPECT_EQ(order(), step.order) << xoToUtf8(step.typed);
    }
    {
        const XoDbOpened<XoDbBlockTableRecord> block(model, XoDb::OpenMode::ForWrite);
        XoDbSortentsTable* table = nullptr;
        ASSERT_EQ(block->openDrawOrder(table, XoDb::OpenMode::ForWrite, true), Volo::ErrorStatus::Ok);
        // Moves the line at y = 1 to the top, which turns 01222334 into 02223341.
        table->moveToTop({line});
        table->close();
    }
    // Cutting the top line gives 022233411. The new line goes below both pieces, 0222334511, and
    // the last two cuts double the 5 and then the 4.
    run(L"BREAK 3,1 5,1\nLINE 0,5 9,5\n\nBREAK 3,5 5,5\nBREAK 3,4 5,4\n");
    EXPECT_EQ(order(), "022233445511");
}

TEST_F(HostCommands, SaveCloseAndReopenDrawings) {
    const std::wstring file = session().home() + L"/plan.dwg";
    // U removes the second line before the drawing is saved, and No drops the one drawn after
    // that. Just the first line can be in the file.
    run(L"LINE 0,0 10,0\n\nLINE 0,5 10,5\n\nU\nQSAVE\n" + file + L"\nLINE 1,1 2,2\n\nCLOSE\nNo\n");
    EXPECT_FALSE(database());
    run(L"OPEN\n" + file + L"\n");
    ASSERT_TRUE(database()) << xoToUtf8(output());
    EXPECT_EQ(lines(database()), "0,0 10,0");
    run(L"LINE 3,3 4,4\n\nQUIT\n\x03");  // Esc cancels QUIT, and the drawing stays open.
    EXPECT_FALSE(session().hasQuit());
    run(L"QUIT\nYes\n");
    EXPECT_TRUE(session().hasQuit());
}

TEST_F(HostCommands, NewDrawingIsSavedAndAllAreClosedTogether) {
    const auto count = [] { return xoapDocManager()->documents().size(); };
    const std::wstring file = session().home() + L"/copy.dwg";
    run(L"LINE 0,0 10,0\n\nNEW\n");
    EXPECT_EQ(count(), 2u);
    // The second drawing has been saved, but the first still has changes. Esc at the question
    // about them must keep both open, including the one that could be closed without asking.
    run(L"LINE 3,3 4,4\n\nSAVE\n" + file + L"\nCLOSEALL\n\x03");
    EXPECT_EQ(count(), 2u) << "cancelled, since the first drawing has changes";
    run(L"CLOSEALL\nNo\n");
    EXPECT_EQ(count(), 0u);
    run(L"OPEN\n" + file + L"\nAUDIT\n");
    ASSERT_TRUE(database());
    EXPECT_EQ(lines(database()), "3,3 4,4");
    EXPECT_NE(output().find(L" objects checked, 0 cannot be read."), std::wstring::npos);
}

// A path that ends in a slash or in two dots names a folder and no file. The command must ask
// again and take the third answer, to which it adds the extension.
TEST_F(HostCommands, FilesWithoutNameAreAskedForAgain) {
    const std::wstring folder = session().home() + L"/plans/";
    XoFile::makeFolder(folder);
    run(L"LINE 0,0 10,0\n\nSAVEAS " + folder + L"\n" + folder + L"..\n" + folder + L"house\n");
    EXPECT_EQ(document()->fileName(), folder + L"house.dwg") << xoToUtf8(output());
    run(L"WBLOCK " + folder + L"\n" + folder + L"part\n0,0\nALL\n\n");
    EXPECT_TRUE(XoFile::exists(folder + L"part.dwg")) << xoToUtf8(output());
    // The script answers the file dialog that SAVEAS opens when no path is typed. It gives the
    // bare folder, so the dialog's answer has to pass the same check as a typed one.
    XoUiAnswer answer;
    answer.fields = {{L"path", folder}};
    XoUiScript::instance().expect(XoUiScript::kFileDialog, L"", answer);
    run(L"SAVEAS\n");
    EXPECT_NE(output().find(L"The name of the file is missing: "), std::wstring::npos);
    // Adding the extension to the bare folder would have made a file with this name.
    EXPECT_FALSE(XoFile::exists(folder + L".dwg"));
}

// A blank can end a point or stand inside a length such as 4 1/2\". In the architectural form,
// 5'-3 1/2\" is 5 * 12 + 3.5 = 63.5. Without the inch mark, 3,4 1/2,5 is two points, 3,4 and
// 0.5,5.
TEST_F(HostCommands, PointsAreReadAsLengthsAreShown) {
    using enum XoDbDistanceUnits;
    const struct {
        XoDbDistanceUnits form;
        const wchar_t* typed;
        const char* drawn;
    } cases[] = {
        {Architectural, L"5'-3 1/2\",0\" @3 1/2\"<90", "0,0 63.5,0; 63.5,0 63.5,3.5"},
        {Architectural, L"@-0'-0 1/4\",5'-3 1/2\",0\" 9,9", "0,0 -0.25,63.5; -0.25,63.5 9,9"},
        {Fractional, L"63 1/2,2 1/4", "0,0 63.5,2.25"},
        {Fractional, L"9,0 1/2,5", "0,0 9,0; 9,0 0.5,5"},  // Nobody writes 0 1/2.
        {Architectural, L"3\",4 1/2\" 0\",5'-3 1/2\"", "0,0 3,4.5; 3,4.5 0,63.5"},
        {Architectural, L"3,4 1/2,5", "0,0 3,4; 3,4 0.5,5"},
        {Decimal, L"3,4 1/2,5", "0,0 3,4; 3,4 0.5,5"},
    };
    for (const auto& c : cases) {
        // The form has to be set before the points are typed, since it decides how they are split.
        database()->header().set(XoDbSetting::DistanceFormat, static_cast<int>(c.form));
        run(std::wstring(L"LINE 0,0 ") + c.typed + L"\n\n");
        EXPECT_EQ(lines(database()), c.drawn) << xoToUtf8(output());
        run(L"ERASE ALL\n\n");
    }
}

// 3,4 is already a complete centre, so 1/2\" must be the radius and not part of the y value. In
// the same way, 4 is the number of sides of the polygon and 1/2,0 its centre.
TEST_F(HostCommands, FractionsAfterWholeAnswersAreTheNextAnswer) {
    database()->header().set(XoDbSetting::DistanceFormat, static_cast<int>(XoDbDistanceUnits::Architectural));
    run(L"CIRCLE 3,4 1/2\"\nPOLYGON 4 1/2,0 1\n");
    const XoDbObjectIdArray ids = modelObjects(database());
    ASSERT_EQ(ids.size(), 2u) << xoToUtf8(output());
    const XoDbOpened<XoDbCircle> circle(ids[0]);
    EXPECT_TRUE(circle->center().isEqualTo({3, 4, 0}));
    EXPECT_EQ(circle->radius(), 0.5);
}

TEST_F(HostCommands, CurvesAreDrawnInUcs) {
    // The x axis of this UCS is world y and its y axis is world z, so its normal is world x. The
    // point 1,2 becomes 10,1,2. The last UCS with an empty answer goes back to world coordinates.
    run(L"UCS 3\n10,0,0 10,1,0 10,0,1\nCIRCLE 1,2 3\nRECTANG 0,0 4,2\nPOLYGON 4 0,0 1\nUCS\n\n");
    const XoDbObjectIdArray ids = modelObjects(database());
    ASSERT_EQ(ids.size(), 3u) << xoToUtf8(output());
    const XoDbOpened<XoDbCircle> circle(ids[0]);
    EXPECT_TRUE(circle->center().isEqualTo({10, 1, 2}));
    EXPECT_TRUE(circle->normal().isEqualTo(XoGeVector3d::kXAxis));
    const XoDbOpened<XoDbPolyline> rectangle(ids[1]);
    EXPECT_TRUE(rectangle->isClosed());
    // The third corner is the one typed as 4,2, opposite the start.
    EXPECT_TRUE(rectangle->worldPointAt(2).isEqualTo({10, 4, 2}));
    XoGeMatrix3d ucs;
    xoedGetCurrentUCS(ucs);
    EXPECT_TRUE(ucs.isEqualTo({}));
}

TEST_F(HostCommands, UcsIsAlignedToTheStartOfACurve) {
    // The line break at the end belongs to the string, so that it ends the answer wherever the
    // name is typed below.
    const std::wstring part = session().home() + L"/part\n";
    const struct {
        std::wstring drawn;
        // The direction expected for the x axis, in world coordinates. A repeated first point of a
        // polyline has no direction and is skipped. A line along z has none in the plane, so world
        // x is expected, not the x axis of the UCS in which it was drawn.
        XoGeVector3d x;
    } cases[] = {
        {L"LINE 0,0 3,4\n\n", {0.6, 0.8, 0}},
        {L"PLINE 0,0 3,4 -1,7 c\n", {0.6, 0.8, 0}},
        {L"PLINE 0,0 3,4 -1,7\n\n", {0.6, 0.8, 0}},
        {L"PLINE 0,0 0,0 3,4 -1,7\n\n", {0.6, 0.8, 0}},
        {L"CIRCLE 0,0 5\n", {1, 0, 0}},
        {L"UCS 3Point 0,0 0,1 -1,0\nLINE 0,0 0,0,5\n\n", {1, 0, 0}},
        {L"LINE 0,0 5,0\n\nWBLOCK\n" + part + L"0,0\nL\n\nINSERT\n" + part + L"9,0\n\n\nMIRROR L\n\n0,0 0,1 Yes\n",
         {-1, 0, 0}},
    };
    for (const auto& c : cases) {
        run(c.drawn + L"UCS OBject L\n");
        XoGeMatrix3d ucs;
        xoedGetCurrentUCS(ucs);
        EXPECT_TRUE((ucs * XoGeVector3d::kXAxis).isEqualTo(c.x)) << xoToUtf8(c.drawn);
        // The z axis has to stay upright even for the mirrored block, where just x is reversed.
        EXPECT_TRUE((ucs * XoGeVector3d::kZAxis).isEqualTo(XoGeVector3d::kZAxis)) << xoToUtf8(c.drawn);
        // The points of the next case are read in the current UCS, so it must be the world again.
        run(L"UCS\n\n");
    }
}

TEST_F(HostCommands, CutCurvesKeepTheirIdAndFirstPiece) {
    const struct {
        const char* name;
        // The two texts are typed separately, because the id of the first object has to be read
        // between them.
        const wchar_t *drawn, *typed;
        const char* expected;
    } cases[] = {
        {"break", L"LINE 0,0 10,0\n\n", L"BREAK 4,0 6,0\n", "0,0 4,0; 6,0 10,0"},
        {"break the last object", L"LINE 0,0 10,0\n\n", L"BREAK Last F 4,0 6,0\n", "0,0 4,0; 6,0 10,0"},
        {"break backwards", L"LINE 0,0 10,0\n\n", L"BREAK 6,0 4,0\n", "0,0 4,0; 6,0 10,0"},
        {"break at a point", L"LINE 0,0 10,0\n\n", L"BREAK 4,0 4,0\n", "0,0 4,0; 4,0 10,0"},
        {"break off the start", L"LINE 0,0 10,0\n\n", L"BREAK 4,0 -3,0\n", "4,0 10,0"},
        {"trim an end", L"LINE 0,0 10,0\n\nLINE 5,-5 5,5\n\n", L"TRIM\n\n8,0\n\n", "0,0 5,0; 5,-5 5,5"},
        {"trim the middle", L"LINE 0,0 10,0\n\nLINE 3,-5 3,5\n\nLINE 7,-5 7,5\n\n", L"TRIM\n\n5,0\n\n",
         "0,0 3,0; 3,-5 3,5; 7,-5 7,5; 7,0 10,0"},
        {"trim at a piece that is left of an edge",
         L"LINE 0,0 10,0\n\nLINE 3,-5 3,5\n\nLINE 7,-5 7,5\n\nLINE 9,-5 9,5\n\n", L"TRIM\n\n5,0 9,-3\n\n",
         "0,0 3,0; 3,-5 3,5; 7,-5 7,5; 9,0 9,5; 7,0 10,0"},
        {"trim, taken back", L"LINE 0,0 10,0\n\nLINE 5,-5 5,5\n\n", L"TRIM\n\n8,0 U\n\n", "0,0 10,0; 5,-5 5,5"},
        {"extend", L"LINE 0,0 3,0\n\nLINE 5,-5 5,5\n\nLINE 7,-5 7,5\n\n", L"EXTEND\n\n2,0\n\n",
         "0,0 5,0; 5,-5 5,5; 7,-5 7,5"},
        {"extend again, to the next edge", L"LINE 0,0 3,5\n\nLINE 9,0 9,45\n\nLINE 15,0 15,45\n\n",
         L"EXTEND\n\n2.4,4 7.5,12.5\n\n", "0,0 15,25; 9,0 9,45; 15,0 15,45"},
        {"extend the other end finds nothing", L"LINE 0,0 3,0\n\nLINE 5,-5 5,5\n\n", L"EXTEND\n\n1,0\n\n",
         "0,0 3,0; 5,-5 5,5"},
        {"stretch", L"LINE 0,0 10,0\n\nLINE 10,0 12,0\n\n", L"STRETCH C 8,-1 13,1\n\n0,0 0,5\n", "0,0 10,5; 10,5 12,5"},
    };
    for (const auto& c : cases) {
        run(c.drawn);
        const XoDbObjectId first = modelObjects(database())[0];
        run(c.typed);
        EXPECT_EQ(lines(database()), c.expected) << c.name << xoToUtf8(output());
        // The object that was cut has to live on as one of the pieces, so that ids kept elsewhere
        // still lead to it.
        EXPECT_EQ(modelObjects(database())[0], first) << c.name;
        run(L"U\n");
        // The next case takes the first object as its subject, so nothing may be left over.
        run(L"ERASE ALL\n\n");
    }
    run(L"CIRCLE 0,0 5\n");
    const XoDbObjectId circle = modelObjects(database())[0];
    // The quarter from 5,0 to 0,5 is removed and three quarters remain, 1.5 times pi. Going
    // clockwise would leave a quarter.
    run(L"BREAK 5,0 0,5\n");  // counter-clockwise from the first point
    {
        const XoDbOpened<XoDbArc> arc(circle);
        ASSERT_TRUE(arc);
        EXPECT_NEAR(arc->totalAngle(), 1.5 * std::acos(-1.0), 1e-9);
    }
    run(L"U\n");
    // A circle becomes an arc under the same id. Opening the id as one class or the other shows
    // which of them U and REDO have put there.
    EXPECT_TRUE(XoDbOpened<XoDbCircle>(circle));
    run(L"REDO\n");
    EXPECT_TRUE(XoDbOpened<XoDbArc>(circle));
}

TEST_F(HostCommands, TrimKeepsCurvesThatNoEdgeDivides) {
    // The two edges touch the line just at its ends, so no piece lies between a cut and an end.
    // The line must stay and not vanish as a whole.
    run(L"LINE 0,0 10,0\n\nLINE 0,-5 0,5\n\nLINE 10,-5 10,5\n\nTRIM\n\n5,0\n\n");
    EXPECT_EQ(lines(database()), "0,0 10,0; 0,-5 0,5; 10,-5 10,5");
    EXPECT_NE(output().find(L"No edge meets it there."), std::wstring::npos);
    // The vertical line ends in the centre of the circle and crosses it once, at 10,4. One cut
    // doesn't divide a closed curve.
    run(L"CIRCLE 10,5 1\nTRIM\n\n10,6\n\n");
    EXPECT_TRUE(XoDbOpened<XoDbCircle>(modelObjects(database()).back()));
    EXPECT_NE(output().find(L"No edge meets it there."), std::wstring::npos);
}

TEST_F(HostCommands, ExtendIgnoresEdgesBeyondTheOtherEnd) {
    // From 10,15 the polyline would go on down along x = 10, but the edge reaches only to x = 5,
    // so that end must stay. The start at 0,10 goes down along x = 0 and meets the edge at 0,0.
    run(L"PLINE 0,10 0,20 10,20 10,15\n\nLINE -5,0 5,0\n\nEXTEND\n\n10,16 0,11\n\n");
    const XoDbOpened<XoDbPolyline> polyline(modelObjects(database())[0]);
    EXPECT_TRUE(polyline->worldPointAt(0).isEqualTo({0, 0, 0}));
    EXPECT_TRUE(polyline->worldPointAt(3).isEqualTo({10, 15, 0}));
}

TEST_F(HostCommands, EscapeAtTheFirstQuestionCancelsTrimAndExtend) {
    allowUnknownCommands();
    run(L"LINE 0,0 10,0\n\nLINE 5,-5 5,5\n\n");
    for (const wchar_t* command : {L"TRIM\n", L"EXTEND\n"}) {
        session().type(command);
        // Esc comes while the command asks for its edges. If it merely ended that question, the
        // command would take 8,0 as a pick and change the line.
        session().feed(XoEdInputToken::cancel());
        run(L"8,0\n");
        EXPECT_EQ(lines(database()), "0,0 10,0; 5,-5 5,5");
        EXPECT_NE(output().find(L"Unknown command"), std::wstring::npos);  // no command takes the point
    }
}

// REFCLOSE puts the edited line back into its block.
TEST_F(HostCommands, RefeditChangesObjectsOfBlock) {
    XoDbObjectId line;
    session().check([&] {
        auto record = std::make_unique<XoDbBlockTableRecord>();
        record->setName(L"B");
        XoDbObjectId id;
        const XoDbOpened<XoDbSymbolTable> table(database()->tableId(XoDbTable::Blocks), XoDb::OpenMode::ForWrite);
        ASSERT_EQ(table->add(record.get(), id), Volo::ErrorStatus::Ok);
        auto content = std::make_unique<XoDbLine>(XoGePoint3d(0, 0, 0), XoGePoint3d(10, 0, 0));
        ASSERT_EQ(record->append(content.get(), line), Volo::ErrorStatus::Ok);
        // The pointers give up their objects only once these have been added. They are closed here
        // so that the commands below can open them.
        content.release()->close();
        record.release()->close();
    });
    // The block stands at 20,0, so the end of its line shows at 30,0, inside the crossing window.
    // Moving it up by 5 must give 10,5 in the coordinates of the block itself.
    run(L"INSERT B\n20,0\n\n\nREFEDIT 25,0\n\nSTRETCH C 29,-1 31,1\n\n0,0 0,5\nREFCLOSE S\n");
    const XoDbOpened<XoDbLine> edited(line);
    ASSERT_TRUE(edited);
    EXPECT_TRUE(edited->endPoint().isEqualTo({10, 5, 0})) << xoToUtf8(output());
    // The reference alone is left: what was laid out for editing is gone again.
    EXPECT_EQ(modelObjects(database()).size(), 1u);

    // The point 25,2.5 is the middle of the line as changed above, from 20,0 to 30,5. REFCLOSE D
    // drops the edit, so the line in the block must survive the ERASE.
    run(L"REFEDIT 25,2.5\n\nERASE ALL\n\nREFCLOSE D\n");
    EXPECT_FALSE(line.isErased());
    EXPECT_EQ(modelObjects(database()).size(), 1u) << "ALL left the reference alone";
}

TEST_F(HostCommands, LayerCommandChangesLayersByName) {
    // The new layer becomes current, is locked through a pattern and gets colour 3 after 999 has
    // been refused and asked for again.
    run(L"LAYER M Walls\nLO W*\nC 999 3 Walls\n\n");
    const XoDbOpened<XoDbLayerTableRecord> layer(xodbLayerId(*database(), L"Walls"));
    ASSERT_TRUE(layer) << xoToUtf8(output());
    EXPECT_TRUE(layer->isLocked());
    EXPECT_EQ(layer->color().colorIndex(), 3);
    EXPECT_EQ(database()->header().id(XoDbSetting::CurrentLayer), layer->id());
    // The line is drawn on the current layer, Walls, which is locked. ERASE ALL must pass over it.
    run(L"LINE 0,0 1,1\n\nERASE ALL\n\n");
    EXPECT_EQ(lines(database()), "0,0 1,1") << "on a locked layer";
    run(L"CLASSICLAYER Make Doors\n\n");
    EXPECT_EQ(database()->header().id(XoDbSetting::CurrentLayer), xodbLayerId(*database(), L"Doors"));
}

TEST_F(HostCommands, LayersThatAreTurnedOffAndOnAgainAreAnUndoStep) {
    // The layer ends as it began, yet the command has changed it twice. The first U must take back
    // that command and not the line before it.
    run(L"LINE 0,0 10,0\n\nLAYER OFF 0\nON 0\n\nU\n");
    EXPECT_EQ(lines(database()), "0,0 10,0");
    run(L"U\n");
    EXPECT_EQ(lines(database()), "");
}

TEST_F(HostCommands, LayerMadeCurrentIsShown) {
    // Layer 0 is made current before the others are hidden, because the current layer can't be
    // frozen.
    run(L"LAYER Make Walls\nMake Doors\nMake 0\nFreeze Walls\nOFF Doors\n\n");
    for (const wchar_t* const name : {L"Walls", L"Doors"}) {
        output();
        run(std::wstring(L"LAYER Make ") + name + L"\n\n");
        const XoDbOpened<XoDbLayerTableRecord> layer(xodbLayerId(*database(), name));
        EXPECT_TRUE(layer && !layer->isFrozen() && !layer->isOff()) << xoToUtf8(name);
        EXPECT_NE(output().find(L"was hidden. It is shown again."), std::wstring::npos) << xoToUtf8(name);
    }
    // Takes back the last LAYER command alone, so Doors is turned off again as before.
    run(L"U\n");
    const XoDbObjectId doors = xodbLayerId(*database(), L"Doors");
    EXPECT_TRUE(XoDbOpened<XoDbLayerTableRecord>(doors)->isOff());

    run(L"LAYER ON Doors\n\nSETVAR TILEMODE 0\n");
    // Freezes the layer in the current viewport, which is separate from the frozen state of the
    // layer itself. Making the layer current has to lift this too.
    ASSERT_EQ(xoedVPLayer({}, {doors}, XoVpLayerOperation::Freeze), Volo::ErrorStatus::Ok);
    run(L"LAYER Make Doors\n\n");
    EXPECT_FALSE(XoDbOpened<XoDbViewport>(database()->spaces().currentViewport())->isLayerFrozen(doors));
}

TEST_F(HostCommands, LayerCommandTakesNamesBeforePatterns) {
    // Some names contain signs that also have a meaning in patterns. Layer 0 comes last and stays
    // current, which leaves the others free to be frozen.
    for (const wchar_t* const name : {L"Walls", L"Doors", L"~draft", L"Level #1", L"Level 21", L"0"})
        run(std::wstring(L"LAYER Make ") + name + L"\n\n");
    // Thaws all layers first, so that the result shows the one Freeze and nothing from earlier
    // calls.
    const auto frozenAfter = [&](const std::wstring& typed) {
        run(L"LAYER Thaw *\nFreeze " + typed + L"\n\n");
        std::wstring frozen;
        for (const XoDbObjectId id : XoDbOpened<XoDbSymbolTable>(database()->tableId(XoDbTable::Layers))->records())
            if (const XoDbOpened<XoDbLayerTableRecord> layer(id); layer->isFrozen())
                frozen += layer->name() + std::wstring(L";");
        return frozen;
    };
    EXPECT_EQ(frozenAfter(L"Walls, Doors"), L"Walls;Doors;");
    EXPECT_EQ(frozenAfter(L"~draft"), L"~draft;");
    // In the usual rules for patterns, # stands for one digit, which would match Level 21 instead.
    // The layer with exactly this name has to win.
    EXPECT_EQ(frozenAfter(L"Level #1"), L"Level #1;");
    output();
    // One entry of the list is a pattern and two match nothing. Those are reported one by one and
    // don't keep the pattern from working.
    EXPECT_EQ(frozenAfter(L"Level*, Roofs, Stairs"), L"Level #1;Level 21;");
    EXPECT_NE(output().find(L"No layer matches Roofs.\nNo layer matches Stairs."), std::wstring::npos);

    // Level* is still frozen from the call above and 0 is still current. Clearing the flag first
    // shows whether the repeated settings write anything.
    database()->setModified(false);
    run(L"LAYER Freeze Level*\nColor 7 Walls\nMake 0\n\n");
    EXPECT_FALSE(database()->isModified()) << "every layer was as wanted already";
}

TEST_F(HostCommands, MessagesSayWhyNothingWasDone) {
    const struct {
        const wchar_t *typed, *message;
    } cases[] = {
        {L"LAYER Freeze 0\n\n", L"Layer 0 is the current layer"},
        {L"MSPACE\n", L"needs a layout sheet"},
        {L"PSPACE\n", L"from a viewport"},
        {L"XREF Reload annex\n", L"no external reference named annex"},
        {L"INSERT \"old annex\"\n", L"no block or drawing file old annex."},
        {L"ZOOM near 2X\n", L"not a point, a scale factor"},
        {L"RECTANG 0,0 0,5 5,5\n", L"needs a width and a height"},
        {L"UCS 3 1000,2000 1004,2003 997,2004\nRECTANG 15500,4000 21000,4000 21000,5000\nUCS\n\n",
         L"needs a width and a height"},
    };
    // In the first RECTANG the corners 0,0 and 0,5 have no width, and 5,5 is then accepted. The
    // last case has no height, 4000 in both corners, in a turned UCS: its axes run along 4,3 and
    // -3,4, so rounding may leave a tiny height that must still count as none.
    for (const auto& c : cases) {
        run(c.typed);
        EXPECT_NE(output().find(c.message), std::wstring::npos) << xoToUtf8(c.typed);
    }
}

TEST_F(HostCommands, ZoomUpdatesViewVariables) {
    run(L"LINE 0,0 100,50\n\nZOOM E\n");
    // Reads the variable anew at each call, so it shows whether ZOOM has updated it.
    const auto height = [] { return XoRxVariablesDictionary::theDictionary()->getReal(L"VIEWSIZE"); };
    const double whole = height();
    EXPECT_GE(whole, 50);
    run(L"ZOOM 2X\n");
    EXPECT_NEAR(height(), whole / 2, 1e-9);
    // Factors this extreme would leave no usable view, so both are refused and the height stays as
    // it was.
    run(L"ZOOM 1e300\nZOOM 1e-300\n");
    EXPECT_NEAR(height(), whole / 2, 1e-9) << "there is no way back from nowhere";
    // The window is 10 high with its centre at 15,15. The height is compared loosely, the centre
    // exactly.
    run(L"ZOOM 10,10 20,20\n");
    EXPECT_NEAR(height(), 10, 1);
    EXPECT_NEAR(XoGsViewState::current().centrePoint().x, 15, 1e-9);
}

TEST_F(HostCommands, TransparentCommandsRunInsidePrompts) {
    // The apostrophe runs ZOOM while LINE waits for its second point. ZOOM takes 2X and nothing
    // more, so 5,0 goes to LINE.
    run(L"LINE 0,0 'ZOOM 2X 5,0\n\n");
    EXPECT_EQ(lines(database()), "0,0 5,0") << xoToUtf8(output());
}

TEST_F(HostCommands, SetvarRefusesInvalidValues) {
    // One line sets four variables in turn. A refusal must not disturb the next one, and 99999
    // doesn't fit the 16 bits with which ORTHOMODE is read below.
    run(L"SETVAR LTSCALE 2.5 SETVAR CMDNAMES SETVAR NOSUCH SETVAR ORTHOMODE 99999\n");
    EXPECT_EQ(XoRxVariablesDictionary::theDictionary()->getReal(L"LTSCALE"), 2.5);
    EXPECT_EQ(XoRxVariablesDictionary::theDictionary()->getInt16(L"ORTHOMODE"), 0);
    // Kept in a variable, since all three messages are looked for in the same text.
    const std::wstring text = output();
    for (const wchar_t* part : {L"CMDNAMES can only be read", L"no variable NOSUCH", L"ORTHOMODE does not take"})
        EXPECT_NE(text.find(part), std::wstring::npos) << xoToUtf8(text);
}

}  // namespace
