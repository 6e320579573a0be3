/*
 * Checks the commands that subtract, crop, obscure, merge, trim, divide, extend and shrinkwrap
 * linework. Tables of cases hold a target, the typed answers and the expected text, and the tests
 * run them in a loop that ends with eraseAll(), since drawing() would otherwise include the
 * objects of earlier cases. Further tests follow what the text can't show: object ids, attached
 * data, undo, draw order and shared block definitions. The last one calls functions of the engine
 * directly, without a command.
 */
#include "base/profiles/PolygonStyle.h"
#include "host/db/ExtendedData.h"
#include "host/db/entities/Lines.h"
#include "host/db/objects/Dictionary.h"
#include "host/db/objects/Xrecord.h"
#include "host/rx/ResultBuffer.h"
#include "tests/tools/drafting/DraftingTest.h"
#include "tools/linework/LineworkEngine.h"
#include "tools/linework/LineworkPieces.h"
#include "util/selection/Pickfirst.h"

namespace {

const std::string kPlate = "0,0 100,0 100,60 0,60", kCircle = "circle 10,0,1 -10,0,1";

// One run of a command on one target. The first blank in the typed text ends the command name. An
// Enter right after it chooses a rectangle by two corners, and trim and divide take two points of
// a line instead.
struct Cut {
    const char* name;
    std::string target;
    const wchar_t* typed;
    const char* expected;
};

// The rectangle 80,40 120,80 shares 20 by 20 with the plate: 6000 - 400 = 5600, and merged 6000 +
// 1600 - 400 = 7200. Linework on the border of a rectangle survives both subtract and crop. The
// third point of a trim names the side that goes. A leg lying on the dividing line isn't split off
// but stays with a neighbour, as in 40 + 20 = 60. If the neighbours of such a leg are on the same
// side, the three stay joined, and only a later crossing, here at 40,36, divides the polyline.
const Cut kCuts[] = {
    {"subtract a corner", "closed " + kPlate, L"ZelLineworkSubtract \n80,40 120,80 ", "Polyline 0,0 100,60 area 5600"},
    {"crop a corner", "closed " + kPlate, L"ZelLineworkCrop \n80,40 120,80 ", "Polyline 80,40 100,60 area 400"},
    {"obscure a corner", "closed " + kPlate, L"ZelLineworkObscure \n80,40 120,80 ",
     "Polyline 0,0 100,60 length 280; hidden Line 100,40 100,60 length 20; hidden Line 80,60 100,60 length 20"},
    {"merge", "closed " + kPlate, L"ZelLineworkMerge \n80,40 120,80 ", "Polyline 0,0 120,80 area 7200"},
    {"subtract from a circle", kCircle, L"ZelLineworkSubtract \n0,-20 20,20 ", "Polyline -10,-10 0,10 area 157.08"},
    {"obscure a round polyline", "closed 10,0,1 -10,0,1", L"ZelLineworkObscure \n0,-20 20,20 ",
     "Polyline -10,-10 0,10 length 31.42; hidden Arc 0,-10 10,0 length 15.71; hidden Arc 0,0 10,10 length 15.71"},
    {"subtract the tip of a star", "closed 50,60 20,0 100,40 0,40 80,0", L"ZelLineworkSubtract \n40,50 60,70 ",
     "Polyline 0,0 100,50 length 390.69"},
    {"crop around a circle", kCircle, L"ZelLineworkCrop \n-20,-20 20,20 ", "Circle -10,-10 10,10 area 314.16"},
    {"subtract from a line", "open 0,0 100,0", L"ZelLineworkSubtract \n40,-5 70,5 ",
     "Line 0,0 40,0 length 40; Line 70,0 100,0 length 30"},
    {"subtract all of a line", "open 0,0 3,1", L"ZelLineworkSubtract \n-1,-5 70,5 ", ""},
    {"subtract along the border", "open 0,0 30,0", L"ZelLineworkSubtract \n-5,0 70,5 ", "Line 0,0 30,0 length 30"},
    {"crop along the border", "open 0,0 30,0", L"ZelLineworkCrop \n-5,0 70,5 ", "Line 0,0 30,0 length 30"},
    {"crop a loop that crosses twice in one place", "open -10,0 0,0 10,5 10,-5 0,0 -10,5",
     L"ZelLineworkCrop \n0,-20 20,20 ", "Polyline 0,-5 10,5 area 50"},
    {"obscure an arc", "open 10,0,1 -10,0", L"ZelLineworkObscure \n0,-20 20,20 ",
     "Arc -10,0 0,10 length 15.71; hidden Arc 0,0 10,10 length 15.71"},
    {"obscure a hatch", "hatch " + kPlate, L"ZelLineworkObscure \n80,40 120,80 ", "Hatch 0,0 100,60 area 5600"},
    {"subtract a hole from a polygon", "polygon " + kPlate, L"ZelLineworkSubtract \n10,10 20,20 ",
     "Polygon 0,0 100,60 area 5900"},
    {"trim a flipped shape", "flipped " + kPlate, L"ZelLineworkTrim 40,0 40,10 70,5 ", "Polyline 0,0 40,60 area 2400"},
    {"trim the left side", "closed " + kPlate, L"ZelLineworkTrim 40,0 40,10 7,5 ", "Polyline 40,0 100,60 area 3600"},
    {"trim without a direction", "open 0,0 100,0", L"ZelLineworkTrim 40,0 40,0,5 ", "Line 0,0 100,0 length 100"},
    {"divide a line", "open 0,0 100,0", L"ZelLineworkDivide 40,0 40,10 ",
     "Line 0,0 40,0 length 40; Line 40,0 100,0 length 60"},
    {"trim a polyline that doubles back", "open 0,0 100,0 50,0", L"ZelLineworkTrim 80,0 80,10 90,5 ",
     "Polyline 0,0 80,0 length 80; Polyline 50,0 80,0 length 30"},
    {"divide a polyline that doubles back", "open 0,0 100,0 50,0", L"ZelLineworkDivide 80,0 80,10 ",
     "Polyline; Polyline 0,0 80,0 length 80; Polyline 50,0 80,0 length 30"},  // One piece runs there and back.
    {"divide a polyline at its corner", "open 0,0 80,30 100,0", L"ZelLineworkDivide 80,0 80,10 ",
     "Polyline 0,0 80,30 length 85.44; Polyline 80,0 100,30 length 36.06"},
    {"divide along a leg", "open 0,0 40,0 40,20 100,20", L"ZelLineworkDivide 40,0 40,10 ",
     "Polyline 0,0 40,20 length 60; Polyline 40,20 100,20 length 60"},
    {"divide along a leg between others on one side", "open 100,0 40,0 40,20 100,30 0,40",
     L"ZelLineworkDivide 40,0 40,10 ", "Polyline 0,36 40,40 length 40.2; Polyline 40,0 100,36 length 201.13"},
    {"divide along the first leg", "open 40,0 40,20 0,20 100,40", L"ZelLineworkDivide 40,0 40,10 ",
     "Polyline 0,0 40,28 length 100.79; Polyline 40,28 100,40 length 61.19"},
    {"divide beside a leg", "open 40,0 40,20 100,20", L"ZelLineworkDivide 40,0 40,10 ",
     "Polyline 40,0 100,20 length 80"},
    {"trim beside a leg", "open 0,0 40,0 40,20 100,20", L"ZelLineworkTrim 40,0 40,10 7,5 ",
     "Polyline 40,0 100,20 length 80"},
    {"divide a polygon", "polygon " + kPlate, L"ZelLineworkDivide 40,0 40,10 ",
     "Polygon 0,0 40,60 area 2400; Polygon 40,0 100,60 area 3600"},
};

// The kinds of linework that a cut treats differently, all across the line x = 40 and around the point (40, 30).
const char* const kKinds[] = {
    "open 0,30 100,30",
    "open 60,30,0.5 20,30",
    "open 0,30 50,30 50,60",
    "closed 0,0 100,0 100,60 0,60",
    "flipped 0,0 100,0 100,60 0,60",
    "closed 50,60 20,0 100,40 0,40 80,0",  // It crosses itself.
    "circle 60,30,1 20,30,1",
    "hatch 0,0 100,0 100,60 0,60",
    "polygon 0,0 100,0 100,60 0,60",
};

class LineworkTest : public DraftingTest {
protected:
    // Other tests pick frames by index, so a new one belongs at the end. At 1e7 neighbouring
    // doubles are about 2e-9 apart, so the far frames show whether the tolerances allow for
    // rounded coordinates.
    static std::vector<std::pair<const char*, XoGeMatrix3d>> frames() {
        const XoGeMatrix3d tilt = XoGeMatrix3d::rotation(0.7, XoGeVector3d(1, 2, 3).normal());
        return {
            {"world", {}},
            {"raised", XoGeMatrix3d::translation({0, 0, 5})},
            {"upside down", XoGeMatrix3d::translation({0, 0, 5}) * XoGeMatrix3d::rotation(std::numbers::pi, {1, 0, 0})},
            {"tilted", XoGeMatrix3d::translation({3, 4, 5}) * tilt},
            {"tilted and far", XoGeMatrix3d::translation({1e7, 1e7, -1e7}) * tilt},
            {"far", XoGeMatrix3d::translation({1e7, -1e7, 0}) * XoGeMatrix3d::rotation(0.3, {0, 0, 1})}};
    }
};

}  // namespace

TEST_F(LineworkTest, CutsGiveTheSameResultInEveryPlaneAndOneUndoRestoresTheDrawing) {
    for (const auto& [frameName, frame] : frames()) {
        useFrame(frame);
        for (const Cut& cut : kCuts) {
            SCOPED_TRACE(std::string(cut.name) + ", " + frameName);
            const XoDbObjectId target = draw(cut.target);
            const std::string before = drawing();
            on({target}, cut.typed);
            EXPECT_EQ(drawing(), cut.expected);
            // The target goes only if nothing is left of it. In all other cases it lives on as one
            // of the pieces.
            EXPECT_EQ(target.isErased(), drawing().empty());
            // A single undo has to bring back everything, however many objects the command has
            // changed, added or erased.
            run(L"U ");
            EXPECT_EQ(drawing(), before);
            EXPECT_FALSE(target.isErased());
            eraseAll();
        }
    }
}

TEST_F(LineworkTest, LinesInThePlaneAreCutAndExtendedWhateverUcsTheyWereDrawnIn) {
    // A line along x lies in the plane of the UCS whichever normal it carries. Its normal alone
    // therefore mustn't get it skipped, and both normals here are perpendicular to the line.
    for (const XoGeVector3d& up : {XoGeVector3d(0, 1, 0), XoGeVector3d(0, 1, 1).normal()}) {
        const XoDbObjectId target = draw("open 0,0 90,0"), edge = draw("open 100,-30 100,30");
        write<XoDbLine>(target)->setNormal(up);
        write<XoDbLine>(target)->setThickness(5);
        // The first point picks the edge at x = 100 and the second the end at 90, which is moved
        // to 100. The edge is erased before the cut so that only pieces of the target remain.
        on({target}, L"ZelLineworkExtend 100,20 80,0 ");
        write(edge)->erase();
        on({target}, L"ZelLineworkSubtract \n40,-5 70,5 ");
        EXPECT_FALSE(said(L"skipped"));
        EXPECT_EQ(drawing(), "Line 0,0 40,0 length 40; Line 70,0 100,0 length 30") << up.y;
        ASSERT_EQ(entitiesOf().length(), 2);
        for (const XoDbObjectId piece : entitiesOf()) {
            const auto line = read<XoDbLine>(piece);
            // Both pieces, the one that keeps the id and the new one, have to take over normal and
            // thickness.
            EXPECT_TRUE(line->normal().isEqualTo(up));
            EXPECT_EQ(line->thickness(), 5);
        }
        eraseAll();
    }
}

TEST_F(LineworkTest, ShortLinesFarFromTheOriginAreCutInATiltedUcs) {
    // This is the frame "tilted and far". Rounding moves the ends slightly out of the plane, and
    // on a line only about 2 long this changes the direction more than on a long one.
    useFrame(frames()[4].second);
    // Each line runs from x = 19 to x = 21 with a rise of 0 to 6, so it crosses x = 20 once and 40
    // lines become 80.
    for (int i = 0; i < 40; ++i)
        run(xoFormat(L"LINE 19,%d 21,%d \n", i, i + i % 7));
    on(entitiesOf(), L"ZelLineworkDivide 20,0 20,10 ");
    EXPECT_FALSE(said(L"skipped"));
    EXPECT_EQ(entitiesOf().length(), 80);
}

TEST_F(LineworkTest, WhatACutLeavesWholeStaysTheSameObject) {
    const XoDbObjectId block = addBlock(L"Shared");
    draw("closed 0,0 100,0 100,60 0,60", block);
    // The block is referenced twice, so a needless private copy of its definition would show as a
    // changed blockTableRecord().
    XoDbObjectIdArray targets{addReference(block)};
    addReference(block, {500, 0, 0});
    for (const char* const kind : kKinds)
        targets.append(draw(kind));
    const XoDbObjectIdArray all = entitiesOf();
    const std::string before = drawing();
    // None of these cuts meets a target: the rectangles and lines at 200 and -50 lie beside them,
    // and the crop encloses them all. The last line runs downwards, which swaps its two sides.
    for (const wchar_t* typed : {L"ZelLineworkSubtract \n200,0 210,10 ", L"ZelLineworkObscure \n200,0 210,10 ",
                                 L"ZelLineworkCrop \n-50,-50 150,150 ", L"ZelLineworkTrim 200,0 200,10 300,5 ",
                                 L"ZelLineworkDivide 200,0 200,10 ", L"ZelLineworkDivide -50,10 -50,0 "}) {
        on(targets, typed);
        // Comparing ids and not only the text shows that no object was replaced by an equal one.
        EXPECT_EQ(entitiesOf(), all) << typed;
        EXPECT_EQ(drawing(), before) << typed;
        EXPECT_EQ(read<XoDbBlockReference>(targets[0])->blockTableRecord(), block) << typed;
        EXPECT_FALSE(said(L"skipped")) << typed;
    }
    // A line that lies on the dividing line has no part on either side. It must neither vanish nor
    // be taken into both halves.
    const XoDbObjectId along = draw("open 40,0 40,10");
    on({along}, L"ZelLineworkDivide 40,-5 40,20 ");
    EXPECT_EQ(entitiesOf().length(), all.length() + 1);
    EXPECT_FALSE(along.isErased());
}

TEST_F(LineworkTest, TheFirstPieceKeepsTheIdAndAllPiecesTheData) {
    xodbRegApp(L"NOTES");
    // Returns whether the object has the extended data and whether its extension dictionary holds
    // the note. Without a dictionary the record id stays null, and the second value is false.
    const auto noteOf = [](XoDbObjectId id) {
        const auto entity = read(id);
        XoDbObjectId record;
        if (const auto dictionary = read<XoDbDictionary>(entity->extensionDictionaryId()))
            dictionary->find(L"NOTE", record);
        const bool hasData = XoResbufPtr(entity->extendedData(L"NOTES")) != nullptr;
        return std::pair(hasData, read<XoDbXrecord>(record) ? true : false);
    };
    // Nine kinds and six cuts make 54 combinations. All kinds cross x = 40 and the rectangle from
    // 30,10 to 50,70, so each cut has to change something. Trim runs twice, so that each side is
    // the one that stays once.
    for (const char* const kind : kKinds)
        for (const wchar_t* typed : {L"ZelLineworkSubtract \n30,10 50,70 ", L"ZelLineworkCrop \n30,10 50,70 ",
                                     L"ZelLineworkObscure \n30,10 50,70 ", L"ZelLineworkTrim 40,0 40,10 70,5 ",
                                     L"ZelLineworkTrim 40,0 40,10 7,5 ", L"ZelLineworkDivide 40,0 40,10 "}) {
            SCOPED_TRACE(std::string(kind) + xoToUtf8(typed));
            const XoDbObjectId target = draw(kind);
            {
                // The entity is closed at the end of this block, before the command needs to open
                // it.
                const auto entity = write(target);
                // Group 1001 names the application, which must be registered before data can be
                // attached under its name, and 1000 holds a string.
                const XoResbufPtr data(xoutBuildList(1001, L"NOTES", 1000, L"kept", 0));
                ASSERT_EQ(entity->setExtendedData(data.get()), ErrorStatus::Ok);
                ASSERT_EQ(entity->makeExtensionDictionary(), ErrorStatus::Ok);
                auto* const record = new XoDbXrecord;
                XoDbObjectId id;
                // The dictionary takes the new record into the database. From then on it is closed
                // and not deleted here.
                ASSERT_EQ(write<XoDbDictionary>(entity->extensionDictionaryId())->add(L"NOTE", record, id),
                          ErrorStatus::Ok);
                record->close();
            }
            const std::string before = drawing();
            on({target}, typed);
            const std::string after = drawing();
            EXPECT_NE(after, before);
            EXPECT_FALSE(target.isErased());
            // Every piece needs the data, including hidden ones and those that were created as new
            // objects.
            for (const XoDbObjectId id : entitiesOf())
                EXPECT_EQ(noteOf(id), std::pair(true, true)) << describe({id});
            run(L"U ");
            EXPECT_EQ(drawing(), before);
            // Redo must give the same drawing as the command did, which fails if a step was left
            // out of the undo record.
            run(L"REDO ");
            EXPECT_EQ(drawing(), after);
            eraseAll();
        }
}

TEST_F(LineworkTest, AnOutlineStillBeginsWhereItDid) {
    // The same plate is drawn in both directions. Cutting off the far corner leaves the start and
    // its two neighbours alone, so the first two vertices tell whether start and direction were
    // kept.
    for (const char* const text : {"closed 0,0 100,0 100,60 0,60", "closed 0,0 0,60 100,60 100,0"}) {
        const XoDbObjectId outline = draw(text);
        on({outline}, L"ZelLineworkSubtract \n80,40 120,80 ");
        const auto polyline = read<XoDbPolyline>(outline);
        EXPECT_TRUE(polyline->pointAt(0).isEqualTo({0, 0})) << text;
        // The character at index 11 begins the second vertex: it is '1' in "100,0" and '0' in
        // "0,60".
        EXPECT_TRUE(polyline->pointAt(1).isEqualTo(text[11] == '0' ? XoGePoint2d(0, 60) : XoGePoint2d(100, 0))) << text;
    }
}

// A reference is cut once as a whole and once after being exploded, and both ways must describe
// the same linework. The second reference to the same block has to look as before, so the cut may
// not change the shared definition.
TEST_F(LineworkTest, CuttingAReferenceEqualsCuttingItsContentsAndLeavesOtherReferencesAlone) {
    const XoDbObjectId inner = addBlock(L"Inner"), outer = addBlock(L"Outer");
    // With the origin at 10 and the insertion at 12,1 the contents are shifted by 2,1. A cut that
    // ignores the origin would miss by 10.
    write<XoDbBlockTableRecord>(inner)->setOrigin({10, 0, 0});
    for (const std::string& shape : {"closed " + kPlate, kCircle, std::string("open 0,-5,0.5 90,20 0,70")})
        draw(shape, inner);
    add(std::make_unique<XoDbBlockReference>(XoGePoint3d(12, 1, 0), inner), outer);
    const XoDbObjectId other = addReference(outer, {500, 0, 0});
    const std::string otherBefore = describe({other});

    // The mirrored placement reverses the sense of the arcs. The last one is twice as large and 3
    // above the UCS, where the cut must still reach it, since its plane is parallel.
    const XoGeMatrix3d placements[] = {{},
                                       XoGeMatrix3d::rotation(0.4, {0, 0, 1}),
                                       XoGeMatrix3d::mirroring({30, 0, 0}, {1, 0, 0}),
                                       XoGeMatrix3d::translation({0, 0, 3}) * XoGeMatrix3d::scaling(2.0)};
    // The reference at 500 is left out of selection, description and erasing, so it lives through
    // all runs.
    const auto withoutOther = [&] {
        XoDbObjectIdArray ids = entitiesOf();
        std::erase(ids, other);
        return ids;
    };
    for (const XoGeMatrix3d& placement : placements) {
        for (const wchar_t* typed : {L"ZelLineworkSubtract \n5,-3 50,45 ", L"ZelLineworkCrop \n5,-3 50,45 ",
                                     L"ZelLineworkTrim 7,0 20,30 90,0 ", L"ZelLineworkDivide 7,0 20,30 "}) {
            std::string results[2];
            for (const bool isExploded : {false, true}) {
                write(addReference(outer))->transformBy(placement);
                // Two rounds are needed: the first frees the inner reference, the second its
                // linework.
                for (int level = 0; isExploded && level < 2; ++level)
                    on(withoutOther(), L"EXPLODE ");
                on(withoutOther(), typed);
                results[isExploded] = describe(withoutOther());
                on(withoutOther(), L"ERASE ");
            }
            // Two empty results would also be equal, so something must be left.
            EXPECT_NE(results[0], "");
            EXPECT_EQ(results[0], results[1]) << typed;
            EXPECT_EQ(describe({other}), otherBefore) << typed;
        }
    }
}

// Three targets can't be cut: one is on a locked layer, one lies in a tilted plane and one is a
// solid. The cuts in the first loop would meet all of them, so each is reported and none may gain
// a piece beside it.
TEST_F(LineworkTest, TargetsThatCannotBeCutStayWholeAndAreNotDoubled) {
    const XoDbObjectId block = addBlock(L"Shared");
    draw("open 0,9 100,9", block);
    const XoDbObjectId locked = addReference(block);
    addReference(block, {0, 50, 0});
    lock(locked);
    const XoDbObjectId tilted = add(std::make_unique<XoDbCircle>(XoGePoint3d(40, 0, 0), XoGeVector3d(0, 1, 1), 10));
    const XoDbObjectId box = addBox({30, 0, 0}, {20, 20, 20});
    const XoDbObjectIdArray before = entitiesOf();
    for (const wchar_t* typed : {L"ZelLineworkDivide 40,0 40,10 ", L"ZelLineworkSubtract \n35,-50 45,50 "}) {
        on({locked, tilted, box}, typed);
        EXPECT_EQ(entitiesOf(), before) << typed;
        EXPECT_EQ(read<XoDbBlockReference>(locked)->blockTableRecord(), block);
        EXPECT_EQ(describe({locked}), "Line 0,9 100,9 length 100");
        EXPECT_TRUE(said(L"3 object(s) skipped")) << typed;
    }
    // These cuts pass the targets by or enclose them. An object that the cut wouldn't change
    // doesn't count as skipped, even if it couldn't be cut.
    for (const wchar_t* typed : {L"ZelLineworkTrim 200,0 200,10 300,5 ", L"ZelLineworkSubtract \n200,0 210,10 ",
                                 L"ZelLineworkCrop \n-50,-50 150,150 ", L"ZelLineworkDivide 200,0 200,10 "}) {
        on({locked, tilted, box}, typed);
        EXPECT_EQ(entitiesOf(), before) << typed;
        EXPECT_FALSE(said(L"skipped")) << typed << " meets none of them";
    }
}

TEST_F(LineworkTest, BoundaryIsKeptIfATargetCannotTakeItUp) {
    const XoDbObjectId locked = draw("closed " + kPlate), boundary = draw("closed 80,40 120,40 120,80 80,80");
    lock(locked);
    for (const wchar_t* typed : {L"ZelLineworkMerge 120,60 \nYes ", L"ZelLineworkSubtract 120,60 \nYes "}) {
        // The point 120,60 lies on the right edge of the boundary, and "Yes" asks for it to be
        // erased. The second target can be changed and the locked one can't, and that alone is
        // enough to keep the boundary.
        on({locked, draw("closed 110,50 130,50 130,70 110,70")}, typed);
        EXPECT_FALSE(boundary.isErased()) << typed;
        EXPECT_TRUE(said(L"can be changed.\nThe boundary was kept.")) << typed;
    }
}

TEST_F(LineworkTest, ObscuringHalfACircleLeavesAnOpenHalfAndHiddenArcs) {
    // Obscuring adds no edge along x = 0. The visible half stays open with a length of 10 pi =
    // 31.42, whereas subtracting gives a closed half with an area.
    on({draw(kCircle)}, L"ZelLineworkObscure \n0,-20 20,20 ");
    EXPECT_EQ(
        drawing(),
        "Polyline -10,-10 0,10 length 31.42; hidden Arc 0,-10 10,0 length 15.71; hidden Arc 0,0 10,10 length 15.71");
}

TEST_F(LineworkTest, MergeJoinsDistantShapesOnlyOutsideBlocks) {
    const XoDbObjectId block = addBlock(L"Plate");
    draw("closed " + kPlate, block);
    // The rectangle at 200 doesn't touch the plate. A reference doesn't take it in, which leaves
    // the plate at 6000 and doesn't count as skipped.
    on({addReference(block)}, L"ZelLineworkMerge \n200,0 210,10 ");
    EXPECT_EQ(drawing(), "Polyline 0,0 100,60 area 6000");
    EXPECT_FALSE(said(L"skipped"));
    const XoDbObjectId boundary = draw("closed 200,0 210,0 210,10 200,10");
    // The boundary would be lost if it were erased here, because no target contains it now.
    on({entitiesOf()[0]}, L"ZelLineworkMerge 205,0 \nYes ");
    EXPECT_FALSE(boundary.isErased()) << "nothing has taken it up";
    EXPECT_TRUE(said(L"The boundary was kept."));
    eraseAll();
    // Outside a block the same rectangle is added as a second outline of 10 by 10.
    on({draw("closed " + kPlate)}, L"ZelLineworkMerge \n200,0 210,10 ");
    EXPECT_EQ(drawing(), "Polyline 0,0 100,60 area 6000; Polyline 200,0 210,10 area 100");
}

TEST_F(LineworkTest, BoundaryObjectsAreErasedOnRequestUnlessTheyAreTargets) {
    // In the third case the window of picks also hits the target at 0,30. If it counted as a
    // boundary it would be subtracted from itself and nothing would be left. In the last case an
    // open line encloses no area, so it isn't erased despite the "Yes".
    const struct {
        const char* name;
        std::string boundary;
        const wchar_t* typed;
        const char* expected;
        const wchar_t* message = nullptr;
    } cases[] = {
        {"kept by default", "circle 60,30,1 40,30,1", L"ZelLineworkCrop 60,30 \n\n",
         "Circle 40,20 60,40 area 314.16; Circle 40,20 60,40 area 314.16"},
        {"erased", "circle 60,30,1 40,30,1", L"ZelLineworkCrop 60,30 \nYes ", "Circle 40,20 60,40 area 314.16"},
        {"the target is no boundary", "closed 80,40 120,40 120,80 80,80", L"ZelLineworkSubtract 0,30 120,60 \nYes ",
         "Polyline 0,0 100,60 area 5600"},
        {"an inner circle hides nothing", "circle 60,30,1 40,30,1", L"ZelLineworkObscure 60,30 \n",
         "Circle 40,20 60,40 area 314.16; Polyline 0,0 100,60 area 6000"},
        {"no area", "open 50,30 70,30", L"ZelLineworkSubtract 60,30 \nYes ",
         "Line 50,30 70,30 length 20; Polyline 0,0 100,60 area 6000", L"Nothing was subtracted"},
    };
    for (const auto& c : cases) {
        draw(c.boundary);
        on({draw("closed " + kPlate)}, c.typed);
        EXPECT_EQ(drawing(), c.expected) << c.name;
        // Without a message of its own a case requires that no text beginning with "Nothing was"
        // appears, so a cut that fails silently and one that complains needlessly both show.
        EXPECT_EQ(said(c.message ? c.message : L"Nothing was"), c.message != nullptr) << c.name;
        eraseAll();
    }
}

TEST_F(LineworkTest, ACancelledRectangleIsAskedForOnceMore) {
    const XoDbObjectId line = draw("open 0,0 100,0");
    session().feed(Token::select({line}));
    session().type(L"ZelLineworkCrop \n");
    // The cancel answers the question for the first corner. The command must go on and accept two
    // new corners instead of ending.
    session().feed(Token::cancel());
    run(L"10,-5 20,5 ");
    EXPECT_EQ(drawing(), "Line 10,0 20,0 length 10");
}

TEST_F(LineworkTest, PiecesLookLikeTheirSourceAndHiddenOnesLikeTheirLayer) {
    const XoDbObjectId source = draw("open 0,0 50,0 50,50");
    {
        const auto polyline = write<XoDbPolyline>(source);
        polyline->setColorIndex(1);
        polyline->setThickness(3);
        // Different widths on the two legs show which leg a piece came from. The cut at 50,20 lies
        // on the second leg, so the hidden piece must have the width 4.
        polyline->setWidthsAt(0, 2, 2);
        polyline->setWidthsAt(1, 4, 4);
        xodbRegApp(L"NOTES");
        const XoResbufPtr data(xoutBuildList(1001, L"NOTES", 1000, L"kept", 0));
        ASSERT_EQ(polyline->setExtendedData(data.get()), ErrorStatus::Ok);
    }
    on({source}, L"ZelLineworkObscure \n40,20 60,60 ");
    const XoDbObjectIdArray pieces = entitiesOf();
    ASSERT_EQ(pieces.length(), 2);
    // The visible part comes first because it keeps the id of the source, and the hidden one is
    // added after it.
    const auto shown = read<XoDbPolyline>(pieces[0]), hidden = read<XoDbPolyline>(pieces[1]);
    ASSERT_TRUE(shown && hidden);
    EXPECT_EQ(shown->colorIndex(), 1);
    // Only the colour goes back to the layer, so that hidden linework looks hidden. Thickness and
    // widths stay those of the source.
    EXPECT_TRUE(hidden->color().isByLayer());
    EXPECT_EQ(shown->vertices()[0].startWidth, 2);
    EXPECT_EQ(shown->vertices()[1].startWidth, 4);
    EXPECT_EQ(hidden->vertices()[0].endWidth, 4);
    EXPECT_EQ(hidden->thickness(), 3);
    EXPECT_TRUE(XoResbufPtr(shown->extendedData(L"NOTES")));
}

TEST_F(LineworkTest, CropSendsPiecesToTheBottomAndHidingPolygonsToTheTop) {
    // Both polygons are drawn before the line, and only the first one meets the cropping
    // rectangle.
    const XoDbObjectId over = draw("polygon 10,-5 20,-5 20,5"), beside = draw("polygon 10,15 20,15 20,25");
    ZelDbPolygonStyleDictionary(database()).open();
    const XoDbObjectId style = read<ZelDbPolygon>(over)->styleId();
    write<ZelDbPolygonStyle>(style)->setHidesLineworkBelow(true);
    on({draw("open 0,0 100,0")}, L"ZelLineworkCrop \n5,-9 50,9 ");
    // The order of creation was over, beside, line. The expected order is the reverse: the cropped
    // line is below everything and the polygon that hides it is on top.
    EXPECT_EQ(xodbDrawOrder(*read<XoDbBlockTableRecord>(currentSpaceId())),
              XoDbObjectIdArray({entitiesOf().back(), beside, over}));
}

TEST_F(LineworkTest, TrimAsksBeforeItMakesDynamicBlocksStatic) {
    const XoDbObjectId block = addBlock(L"Bar");
    draw("open 0,0 100,0", block);
    const XoDbObjectId reference = addReference(block);
    write<XoDbBlockReference>(reference)->setDynamic(true);
    // Enter takes the default answer, which leaves the block dynamic and ends the command before
    // anything is cut.
    on({reference}, L"ZelLineworkTrim \n");
    EXPECT_TRUE(read<XoDbBlockReference>(reference)->isDynamic());
    // "Yes" comes before the points of the trim, as the question is asked first. The half towards
    // 70,5 is removed.
    on({reference}, L"ZelLineworkTrim Yes 40,0 40,10 70,5 ");
    EXPECT_FALSE(read<XoDbBlockReference>(reference)->isDynamic());
    EXPECT_EQ(drawing(), "Line 0,0 40,0 length 40");
}

TEST_F(LineworkTest, ExtendLengthensTheNearerEndUpToTheEdge) {
    const std::string wall = "open 20,-30 20,30", ring = "circle 25,0,1 15,0,1";
    // The first point picks the edge and the second the end to be moved. On the ring the pick also
    // decides between its two crossings: 25,0 gives a length of 25 and 15,0 one of 15. The arc has
    // the bulge tan(22.5 degrees), a quarter of a circle with radius 20, and grows to a half: 20
    // pi = 62.83. Targets stay as they are if they are closed, parallel to the edge or lengthened
    // away from it.
    const struct {
        const char* name;
        std::string target, boundary;
        const wchar_t* typed;
        const char* expected;
    } cases[] = {
        {"a line", "open 0,0 10,0", wall, L"20,20 12,2 ", "Line 0,0 20,0 length 20"},
        {"the start of a line", "open 12,5 0,5", wall, L"20,20 12,2 ", "Line 0,5 20,5 length 20"},
        {"the end that points away", "open 0,0 10,0", wall, L"20,20 -1,0 ", "Line 0,0 10,0 length 10"},
        {"a parallel line", "open 20,40 20,50", wall, L"20,20 20,40 ", "Line 20,40 20,50 length 10"},
        {"the far side of a circle", "open 0,0 10,0", ring, L"25,0 12,2 ", "Line 0,0 25,0 length 25"},
        {"the near side of a circle", "open 0,0 10,0", ring, L"15,0 12,2 ", "Line 0,0 15,0 length 15"},
        {"a polyline", "open 0,9 0,0 10,0", wall, L"20,20 12,2 ", "Polyline 0,0 20,9 length 29"},
        {"an arc", "open 0,20,0.41421356237309503 -20,0", "open 0,-40 0,-10", L"0,-20 -20,0 ",
         "Arc -20,-20 0,20 length 62.83"},
        {"a closed polyline", "closed 0,0 10,0 10,9", wall, L"20,20 12,2 ", "Polyline 0,0 10,9 area 45"},
    };
    for (const auto& c : cases) {
        draw(c.boundary);
        const XoDbObjectId target = draw(c.target);
        on({target}, std::wstring(L"ZelLineworkExtend ") + c.typed);
        // The edge is still in the drawing, so only the target is described.
        EXPECT_EQ(describe({target}), c.expected) << c.name;
        eraseAll();
    }
}

TEST_F(LineworkTest, ShrinkwrapSelectsOneOutlineForEachRing) {
    // The circle and the square overlap by half the circle: 314.16 + 400 - 157.08 = 557.08. The
    // triangle touches neither and gets an outline of its own.
    on({draw(kCircle), draw("closed 0,-10 20,-10 20,10 0,10"), draw("closed 50,0 60,0 60,10")},
       L"ZelLineworkShrinkwrap ");
    XoDbObjectIdArray outlines;
    // The new outlines are left selected, so a following command can use them directly.
    Zelu::getPickfirstIds(outlines);
    EXPECT_EQ(describe(outlines), "Polyline -10,-10 20,10 area 557.08; Polyline 50,0 60,10 area 50");
    on({draw("open 0,50 9,50")}, L"ZelLineworkShrinkwrap ");
    EXPECT_TRUE(said(L"enclose no area"));
    // Three shapes, two outlines and the open line make six: the sources are kept, and the last
    // run has added nothing.
    EXPECT_EQ(entitiesOf().length(), 6);
}

TEST_F(LineworkTest, BlocksAndProductObjectsCountWithTheOutlineThatTheyShow) {
    const XoDbObjectId inner = addBlock(L"Inner"), outer = addBlock(L"Outer");
    add(std::make_unique<XoDbCircle>(XoGePoint3d(), XoGeVector3d::kZAxis, 2), inner);
    // This circle stands upright on the plane. With a radius of 50 it would reach far beyond the
    // rectangle if it were counted.
    add(std::make_unique<XoDbCircle>(XoGePoint3d(), XoGeVector3d::kXAxis, 50), inner);
    add(std::make_unique<XoDbBlockReference>(XoGePoint3d(5, 5, 0), inner), outer);
    draw("closed 0,0 20,0 20,10 0,10", outer);
    const XoDbObjectId reference = addReference(outer, {40, 0, 0}), box = addBox({50, 0, 0}, {20, 10, 20});

    // The pick at 45,0 hits the lower edge of the reference. Its area from 40 to 60 counts as a
    // whole, and the small circle inside doesn't make a hole that would leave a bit of the line.
    on({draw("open 0,5 50,5")}, L"ZelLineworkSubtract 45,0\n\nNo ");
    EXPECT_EQ(describe({entitiesOf().back()}), "Line 0,5 40,5 length 40");

    // The reference covers 40 to 60 and the box 50 to 70, both 10 high, so the common outline has
    // 30 times 10 = 300.
    on({reference, box}, L"ZelLineworkShrinkwrap ");
    EXPECT_EQ(describe({entitiesOf().back()}), "Polyline 40,0 70,10 area 300");
}

TEST_F(LineworkTest, DividingBesideABlockLeavesNoEmptyReference) {
    const XoDbObjectId block = addBlock(L"Bar");
    draw("open 0,0 100,0", block);
    addReference(block);
    // The two lines pass the bar on the left and on the right, so each side is empty once. An
    // empty half must not leave a reference that shows nothing.
    for (const wchar_t* line : {L"-5,0 -5,10 ", L"105,0 105,10 "}) {
        on(entitiesOf(), L"ZelLineworkDivide " + std::wstring(line));
        EXPECT_EQ(entitiesOf().length(), 1) << line;
        EXPECT_EQ(drawing(), "Line 0,0 100,0 length 100") << line;
    }
}

TEST_F(LineworkTest, DividingABlockAlongOneOfItsLinesKeepsThisLineOnce) {
    const XoDbObjectId block = addBlock(L"Cross");
    // The second line lies on the dividing line and belongs to neither side.
    for (const char* const line : {"open 0,0 100,0", "open 40,0 40,30"})
        draw(line, block);
    addReference(block);
    on(entitiesOf(), L"ZelLineworkDivide 40,0 40,10 ");
    EXPECT_EQ(entitiesOf().length(), 2);
    // The block has become two references. Exploding them shows that the upright line went into
    // just one of them.
    run(L"EXPLODE ALL  ");
    EXPECT_EQ(drawing(), "Line 0,0 40,0 length 40; Line 40,0 100,0 length 60; Line 40,0 40,30 length 30");
}

TEST_F(LineworkTest, OtherModulesCanCallTheStepsOfTheEngine) {
    bool isSameSense = true;
    // A turn of 1 radian gives another plane. Half a turn gives the same plane seen from behind,
    // which is reported as equal with isSameSense set to false.
    EXPECT_FALSE(comparePlaneMatrices({}, XoGeMatrix3d::rotation(1, {1, 0, 0}), isSameSense));
    EXPECT_TRUE(comparePlaneMatrices({}, XoGeMatrix3d::rotation(std::numbers::pi, {1, 0, 0}), isSameSense));
    EXPECT_FALSE(isSameSense);

    const auto source = read(draw("closed " + kPlate));
    ZelGeProfile corner = profileOf("80,40 120,40 120,80 80,80"), far = profileOf("200,0 210,0 210,10");
    XoDbObjectIdArray pieces;
    // The far profile doesn't overlap the plate, so nothing is hidden and the result is false.
    EXPECT_FALSE(hideInsideProfile(*source, profileOf(kPlate), far, {}, {}, {}, pieces));
    EXPECT_TRUE(
        hideInsideProfile(*source, profileOf(kPlate), corner, XoGeMatrix3d::translation({1, 0, 0}), {}, {}, pieces));
    // The pieces are found in the coordinates of the profiles and then placed by the matrix, which
    // moves x = 100 to 101 and 80 to 81.
    EXPECT_EQ(describe(pieces), "hidden Line 101,40 101,60 length 20; hidden Line 81,60 101,60 length 20");
    EXPECT_NE(
        addLineworkPiece(source->id(), std::make_unique<XoDbLine>(), *source, ZelPieceWriter::Look::Hidden, pieces),
        ErrorStatus::Ok);

    // A request without boundary ids and without a profile can't be carried out. Both the request
    // and the operation must report this instead of going on.
    ZelUiDraftingToolCmdParams request({source->id()}, {}, ZelLineworkOperation::Line, nullptr, nullptr, false);
    EXPECT_EQ(request.getBoundary(), ZelLineworkResult::NoBoundary);
    EXPECT_EQ(lineworkOperation(&request), ZelLineworkResult::NoBoundary);
    request.boundaryProfile = std::make_unique<ZelGeProfile>(far);
    // The copy has a profile of its own: it still holds the outline after the original has given
    // up its profile.
    const ZelUiDraftingToolCmdParams copy(request);
    request.boundaryProfile.reset();
    EXPECT_EQ(textOf(*copy.boundaryProfile), textOf(far));
    EXPECT_EQ(copy.targetClass, XoDbPolyline::desc());
}
