/*
 * Checks the snapshots behind the compare: how records are sorted and merged, how they are written
 * and read, and how two snapshots are matched and reported. Records come from the fixture's
 * helpers or from entities recorded in a drawing, and most results are compared as text. A
 * snapshot works either as a sorted map or as a tree, chosen by a setting for all snapshots. Tests
 * that look at the map switch tree mode off before they record or read. In a result, flag 2 marks
 * the baseline, 4 the other side and 6 both.
 */
#include "graphics/compare/TestMessageHandler.h"
#include "host/db/entities/Attribute.h"
#include "host/db/entities/Hatch.h"
#include "host/db/entities/Polyline.h"
#include "host/gs/Screen.h"
#include "system/process/Faults.h"
#include "tests/graphics/compare/CompareTest.h"
#include "util/documents/SysVarStack.h"

namespace {

using Snapshot = CompareTest;

struct Transcript : ZelTestMessageHandler {
    // Collects the lines instead of printing them. The override receives messages of any level, so
    // it has to ask isShown itself.
    void message(int32_t level, const wchar_t* line, bool) override {
        if (isShown(level))
            text += line + std::wstring(L"\n");
    }
    std::wstring text;
};

std::unique_ptr<XoDbPolyline> polyline(const std::vector<XoGePoint2d>& points) {
    auto made = std::make_unique<XoDbPolyline>();
    for (const XoGePoint2d& point : points)
        made->insertVertex(made->vertexCount(), point);
    return made;
}

}  // namespace

TEST_F(Snapshot, MapDistinguishesCurvesButIgnoresTheDirectionOfLines) {
    XoGeCircArc3d turned = halfCircle();
    // The arc is turned about its own centre: the circle is the same, but the ends differ, so it
    // must count as another curve.
    turned.transformBy(XoGeMatrix3d::rotation(std::numbers::pi / 4, {0, 0, 1}, turned.center()));
    ZelVisualFile snapshot;
    // Nine records go in and six remain. The reversed line, the line that starts 1e-12 off and the
    // repeated arc each match an entry already there.
    fill(snapshot,
         {arc(halfCircle()), arc(turned), line({0, 0}, {10, 0}), line({10, 0}, {10, 10}), line({0, 10}, {10, 10}),
          line({0, 0}, {0, 10}), line({10, 10}, {10, 0}), line({1e-12, 0}, {10, 0}), arc(turned)});
    EXPECT_EQ(describe(snapshot), L"0,0-0,10 0,0-10,0 0,10-10,10 10,0-10,10 arc arc");

    // From here on handles and traits count as well as geometry. The red line still falls together
    // with the plain one, while the heavier line stays apart.
    ZelVisualRecord::setGeometryOnly(false);
    ZelVisualRecord red = line({0, 0}, {1, 0}, 5), heavy = red;
    red.setColor(1);
    heavy.setLineWeight(50);
    ZelVisualFile byTraits;
    fill(byTraits, {heavy, line({0, 0}, {1, 0}, 5), red, line({7, 0}, {8, 0}, 6)});
    EXPECT_EQ(describe(byTraits), L"7,0-8,0 0,0-1,0 0,0-1,0") << "the greater handle first; colour does not count";
}

TEST_F(Snapshot, FileKeepsEveryFieldAndHasTheDocumentedSize) {
    ZelVisualCompare::setTreeMode(false);
    const std::wstring path = pathOf(L"a.vif");
    // Almost every field gets a value of its own, so fields that were swapped or skipped in the
    // file would show in the comparison below.
    const ZelVisualTraits traits{0x7FFFFFF0, XoDbHandle(1, 2), 3,   XoDbHandle(4), 5, 1, 0.5,
                                 3,          XoDbHandle(8),    9.5, XoDbHandle(10)};
    const ZelVisualRecord special(ZelGraphicsVectorArc(ZelVDiffArcData::of(halfCircle())), XoDbHandle(11, 12), traits);
    ZelVisualFile written({.position = {1, 2, 3}, .target = {}, .upVector = {}, .fieldHeight = 7}), loaded;
    fill(written, {line({0, 0}, {9, 0}), line({9, 0}, {9, 9}), line({0, 9}, {9, 9}), line({0, 0}, {0, 9}), special});
    // Flags belong to a comparison and are not kept: the text of the loaded snapshot shows none.
    written.records().begin()->second.value = 6;
    ASSERT_EQ(written.writeFile(path.c_str()), ErrorStatus::Ok);
    const std::string bytes = contentsOf(path);
    EXPECT_EQ(bytes.size(), 1058u);
    EXPECT_EQ(bytes.substr(0, 26), std::string("Brennix, Inc. Visual File\0", 26));
    // The count is the last field of the header, stored with its lowest byte first: five records.
    EXPECT_EQ(bytes.substr(361, 4), std::string("\5\0\0\0", 4));
    // The escapes are octal: 13 is 11 and 14 is 12, the two halves of the arc's handle. The type
    // follows 8 bytes into the record.
    EXPECT_EQ(bytes.substr(881, 12), std::string("\13\0\0\0\14\0\0\0\1\0\0\0", 12)) << "the arc's handle and type";

    EXPECT_EQ(loaded.readFile(path.c_str()), ErrorStatus::Ok);
    // Reading into a snapshot that is already filled must give the same five records again.
    EXPECT_EQ(loaded.readFile(path.c_str()), ErrorStatus::Ok);
    EXPECT_EQ(describe(loaded), L"0,0-0,9 0,0-9,0 0,9-9,9 9,0-9,9 arc");
    // The arc sorts behind the lines, so it is the last entry.
    EXPECT_TRUE(loaded.records().rbegin()->first == special);
    EXPECT_EQ(loaded.records().rbegin()->first.curve().order(special.curve()), 0);
    EXPECT_TRUE(loaded.camera().position.isEqualTo({1, 2, 3}) && loaded.camera().fieldHeight == 7);
}

TEST_F(Snapshot, DamagedFilesChangeNothingAndFailedWritesAreReported) {
    ZelVisualCompare::setTreeMode(false);
    const std::wstring path = pathOf(L"a.vif");
    ZelVisualFile written;
    fill(written, {line({0, 0}, {1, 0}), line({0, 0}, {2, 0})});
    written.writeFile(path.c_str());
    const std::string good = contentsOf(path);
    // Works on a copy, so each case differs from the good file only in its own bytes.
    const auto patched = [&](size_t at, const std::string& bytes) {
        return std::string(good).replace(at, bytes.size(), bytes);
    };
    // Byte 364 is the highest of the count: 0xFF makes it negative, which reads as an empty
    // snapshot, and 0x7F makes it 2130706434, far more than the file holds. Offset 365 + 129 + 8
    // is the type of the second record. Offset 365 + 12 + 6 is the top of the first coordinate,
    // where 0x7FF8 makes it not a number.
    const struct {
        const char* name;
        std::string bytes;
        ErrorStatus status;
        size_t records;
    } cases[] = {
        {"bytes after the header text", patched(40, "xyz"), ErrorStatus::Ok, 2},
        {"negative count", patched(364, "\xFF"), ErrorStatus::Ok, 0},
        {"another header", patched(3, "x"), ErrorStatus::NotVisualFile, 0},
        {"unknown curve type", patched(365 + 129 + 8, "\7"), ErrorStatus::NotVisualFile, 0},
        {"not a number", patched(365 + 12 + 6, "\xF8\x7F"), ErrorStatus::NotVisualFile, 0},
        {"false count", patched(364, "\x7F"), ErrorStatus::NotVisualFile, 0},
        {"cut short", good.substr(0, good.size() - 20), ErrorStatus::NotVisualFile, 0},
    };
    for (const auto& c : cases) {
        store(path, c.bytes);
        ZelVisualFile loaded;
        EXPECT_EQ(loaded.readFile(path.c_str()), c.status) << c.name;
        // When a later record is bad, the good ones read before it are dropped too.
        EXPECT_EQ(loaded.records().size(), c.records) << c.name;
    }
    EXPECT_EQ(written.readFile(pathOf(L"missing.vif").c_str()), ErrorStatus::InvalidInput);
    // The loop left a shortened file behind, so the good one is put back first. The write that
    // breaks off after 100 bytes must leave it as it is.
    store(path, good);
    XoFaults::limitWriting(100);
    EXPECT_EQ(written.writeFile(path.c_str()), ErrorStatus::InvalidInput);
    XoFaults::reset();
    EXPECT_EQ(contentsOf(path), good);
    // On Linux this device can be opened, but each write to it fails for lack of space. The error
    // thus comes up only while writing.
    EXPECT_EQ(written.writeFile(L"/dev/full"), ErrorStatus::InvalidInput);
    EXPECT_TRUE(said(L"Can not write to file: /dev/full"));
}

TEST_F(Snapshot, TreeModeWritesTheMergedCurves) {
    const std::wstring path = pathOf(L"a.vif");
    ZelVisualFile snapshot, loaded;
    // In tree mode there is nothing to write before something was recorded, and the failed attempt
    // must not leave an empty file.
    EXPECT_EQ(snapshot.writeFile(path.c_str()), ErrorStatus::InvalidInput) << "no tree yet";
    EXPECT_FALSE(XoFile::exists(path));

    addLine({0, 0, 0}, {1, 0, 0});
    // Runs backwards and belongs to another entity, yet the tree joins it with the first line at
    // (1, 0).
    addLine({3, 0, 0}, {1, 0, 0});
    ZelVisualCompare::recordDatabase(database(), false, snapshot);
    EXPECT_DOUBLE_EQ(snapshot.camera().fieldWidth, snapshot.camera().fieldHeight * 1.25);
    EXPECT_TRUE(snapshot.camera().upVector.isEqualTo(XoGeVector3d::kYAxis));
    ASSERT_EQ(snapshot.writeFile(path.c_str()), ErrorStatus::Ok);
    // 365 bytes of header and 129 for a single line: the two pieces were merged before writing.
    EXPECT_EQ(contentsOf(path).size(), 494u);
    // The reader fills the map only with tree mode off, and describe looks at the map.
    ZelVisualCompare::setTreeMode(false);
    loaded.readFile(path.c_str());
    EXPECT_EQ(describe(loaded), L"0,0-3,0");
}

TEST_F(Snapshot, MapMergesTouchingLinesOfOneEntityOnly) {
    // The first two segments are collinear and become one. The corner at (3, 0) ends the run.
    add(polyline({{0, 0}, {1, 0}, {3, 0}, {3, 1}}));
    add(polyline({{20, 0}, {15, 5}, {10, 10}}));  // All three points have the same x + y.
    addLine({40, 0, 0}, {41, 0, 0});
    // Touches the line before and has its direction, but it is another entity, so unlike in tree
    // mode both lines stay.
    addLine({41, 0, 0}, {42, 0, 0});
    ZelVisualCompare::setTreeMode(false);
    ZelVisualFile snapshot;
    ZelVisualCompare::recordDatabase(database(), false, snapshot);
    EXPECT_TRUE(said(L"Merging colinear segments"));
    EXPECT_EQ(describe(snapshot), L"0,0-3,0 3,0-3,1 10,10-20,0 40,0-41,0 41,0-42,0");
}

TEST_F(Snapshot, RecordsBlocksWithTheirAttributesAndFollowsTheSettingsForTextAndHatches) {
    const XoDbObjectId block = addBlock(L"B");
    addLine({1, 1, 0}, {0, 0, 0}, block);
    const XoDbObjectId reference = addReference(block, {10, 0, 0});
    // The block's line from (1, 1) to (0, 0) is recorded where the reference at (10, 0) shows it.
    EXPECT_EQ(recorded(), L"10,0-11,1");
    auto* attribute = new XoDbAttribute(XoGePoint3d(), L"7");
    write<XoDbBlockReference>(reference)->appendAttribute(attribute);
    attribute->close();
    // The strokes of the attribute's text join the line, until the setting that ignores text
    // removes them again.
    EXPECT_NE(recorded(), L"10,0-11,1");
    Zelu::setSysVar(L"ZELVCOMPAREIGNORETEXT", 1);
    EXPECT_EQ(recorded(), L"10,0-11,1");

    write(reference)->erase();
    auto made = std::make_unique<XoDbHatch>();
    made->appendLoop(XoDbHatch::Loop{{{{0, 0.5}}, {{3, 0.5}}, {{3, 1.5}}, {{0, 1.5}}}, {}});
    const XoDbObjectId hatch = add(std::move(made));
    // The solid hatch counts by its outline even while hatches are ignored.
    EXPECT_EQ(recorded(), L"0,0.5-0,1.5 0,0.5-3,0.5 0,1.5-3,1.5 3,0.5-3,1.5");
    write<XoDbHatch>(hatch)->setPattern(XoDbHatch::kUserDefined, L"");
    // The same hatch with a line pattern is left out at first. Once the setting is 0, its one
    // pattern line at y = 1 is recorded.
    EXPECT_EQ(recorded(), L"");
    Zelu::setSysVar(L"ZELVCOMPAREIGNOREHATCH", 0);
    EXPECT_EQ(recorded(), L"0,1-3,1");
}

TEST_F(Snapshot, CompareFlagsEachSideAndReportsCounterparts) {
    ZelVisualRecord marked = line({50, 0}, {60, 0}), moved = line({0, 0}, {5, 1}, 0x2A);
    // A record with this marker takes no part in a comparison, so the line at (50, 0) is missing
    // from the result.
    marked.setMarker(ZelVisualFile::kRemovedMarker);
    moved.setColor(3);
    ZelVisualFile baseline, validate, result;
    fill(baseline, {line({0, 0}, {1, 0}, 1), line({0, 0}, {5, 0}, 0x2A), marked});
    fill(validate, {line({1, 0}, {0, 0}, 1), moved});
    bool differ = false;
    // Comparing a snapshot with itself must find nothing, even though it holds a marked record.
    baseline.compare(baseline, result, differ);
    EXPECT_FALSE(differ);
    baseline.compare(validate, result, differ);
    EXPECT_TRUE(differ);
    // The first line is reversed in the other snapshot and still matches, so it gets 2 + 4 = 6.
    // The changed line appears once for each side.
    EXPECT_EQ(describe(result), L"0,0-1,0:6 0,0-5,0:2 0,0-5,1:4");

    Transcript all, details;
    // The two bits select the lines about the target and the twist at the head of the report.
    result.cameraDifferences = 2 | 64;
    result.reportSummary(all, 2);
    // The last number in each pair of brackets is the length: the line to (5, 1) has the root of
    // 26, or 5.099020. No class was set for the entity, so the report has a fallback in place of
    // its name.
    EXPECT_EQ(
        all.text,
        L"Target is different\nViewTwist is different\n2A (Uknown) has differences\nEndPoint is Different\n"
        L"baseline((0.000000,0.000000,0.000000),(5.000000,0.000000,0.000000)(5.000000)) "
        L"validate((0.000000,0.000000,0.000000),(5.000000,1.000000,0.000000)(5.099020))\n"
        L"\tColor is Different; baseline (0), validate(3)\n"
        L"Number of vectors: 3, number in Baseline: 1, number in Validate 1\n1 vectors have only flag(s) (2) set\n");
    // With these two levels the transcript has the entity's differences, but neither the camera
    // lines before them nor the summary after them.
    details.setLevel(1);
    details.setLevel(6);
    result.reportSummary(details, 2);
    EXPECT_TRUE(details.text.starts_with(L"2A") && details.text.ends_with(L"validate(3)\n"));
}

TEST_F(Snapshot, ReportNamesTheOneFieldThatWasChanged) {
    const struct {
        void (*change)(ZelVisualRecord&);
        const wchar_t* line;
    } cases[] = {
        {[](ZelVisualRecord& r) { r.setHandle(XoDbHandle(1)); }, L"Different handles "},
        {[](ZelVisualRecord& r) { r.setLayer(XoDbHandle(1)); }, L"Layer is Different"},
        {[](ZelVisualRecord& r) { r.setLinetype(XoDbHandle(1)); }, L"LineType is Different"},
        {[](ZelVisualRecord& r) { r.setLineWeight(1); }, L"LineWeight is Different"},
        {[](ZelVisualRecord& r) { r.setFillType(1); }, L"fillType is Different"},
        {[](ZelVisualRecord& r) { r.setLinetypeScale(2); }, L"lineTypeScale is Different"},
        {[](ZelVisualRecord& r) { r.setPlotStyleNameType(1); }, L"plotStyleType is Different"},
        {[](ZelVisualRecord& r) { r.setPlotStyleNameId(XoDbHandle(1)); }, L"plotStyleId is Different"},
        {[](ZelVisualRecord& r) { r.setThickness(1); }, L"thickness is Different"},
        {[](ZelVisualRecord& r) { r.setDisplayRep(XoDbHandle(1)); }, L"Display Rep is Different"},
    };
    // The handle 0x2A is printed as 2A, and the class supplies the name in brackets.
    ZelVisualRecord baseline = line({0, 0}, {1, 0}, 0x2A);
    baseline.setEntityClass(XoDbLine::desc());
    for (const auto& c : cases) {
        // Each case starts from a fresh copy and changes one field. The whole text is compared, so
        // a second reported field would fail the case.
        ZelVisualRecord changed = baseline;
        c.change(changed);
        Transcript report;
        baseline.reportDifferences(changed, report);
        EXPECT_EQ(report.text, xoFormat(L"2A (XoDbLine) has differences\n\t%s\n", c.line));
    }
}

TEST_F(Snapshot, CounterpartIsTheNeighbourWithTheSameHandleThenTheNearerOneThenByTraits) {
    const auto at = [](double y, uint64_t handle, double thickness = 0) {
        // The records differ in y, which puts the previous one, the middle at 5 and the next one
        // side by side in the map.
        ZelVisualRecord record = line({0, y}, {1, y}, handle);
        record.setThickness(thickness);
        return record;
    };
    const ZelVisualRecord middle = at(5, 1);
    // The handle comes before the distance: the record at 9 is 4 units away but wins over the one
    // at 4, which has another handle. Between equal distances the traits decide, and when these
    // are alike too there is no counterpart.
    const struct {
        const char* name;
        ZelVisualRecord previous, next;
        double chosenY;  // -1 if there is no counterpart.
    } cases[] = {
        {"only the farther one has the handle", at(4, 2), at(9, 1), 9},
        {"neither has the handle", at(4, 2), at(6, 3), -1},
        {"the nearer one", at(4, 1), at(9, 1), 4},
        {"equally near, the previous one slightly thinner", at(4, 1, -0.25), at(6, 1), 4},
        {"equally near, the previous one slightly thicker", at(4, 1, 0.25), at(6, 1), 6},
        {"equally near and alike", at(4, 1), at(6, 1), -1},
    };
    for (const auto& c : cases) {
        ZelVisualFile snapshot;
        fill(snapshot, {c.previous, middle, c.next});
        const ZelVisualRecord* found = nullptr;
        // Without a counterpart the call must fail and leave the pointer null.
        EXPECT_EQ(snapshot.findCounterpart(middle, found) == ErrorStatus::Ok, c.chosenY >= 0) << c.name;
        EXPECT_EQ(found ? found->curve().extents().minPoint().y : -1, c.chosenY) << c.name;
    }
}

TEST(VisualRecord, DifferencesOfFarApartNumbersKeepTheirSign) {
    EXPECT_EQ(ZelVisualRecord::compareInts(3, 5), -2);
    // The plain difference does not fit into 32 bits and would wrap round to a positive number.
    EXPECT_LT(ZelVisualRecord::compareInts(INT32_MIN, 1), 0);
    // As a signed number this colour would be negative and sort before 1, so colours are compared
    // without a sign.
    EXPECT_GT(ZelVisualRecord::compareColors(0xC3000001, 1), 0);
    // A value that is not a number counts as equal and yields no difference.
    EXPECT_EQ(ZelVisualRecord::compareDoubles(std::nan(""), 1), 0);
}

TEST_F(Snapshot, MessageHandlerPrintsUpToItsLevelAndStacksTexts) {
    Transcript handler;
    // At level 2 a message of level 1 is printed and one of level 5 is not.
    handler.setLevel(2);
    handler.print(1, L"a difference");
    handler.print(5, L"a summary");
    EXPECT_TRUE(said(L"a difference\n"));
    EXPECT_FALSE(said(L"a summary"));

    // Popping from an empty stack must do nothing. Of the three texts pushed next, one pop removes
    // the last.
    handler.popMessage();
    for (const wchar_t* text : {L"first", L"second", L"third"})
        handler.pushMessage(text);
    handler.popMessage();
    EXPECT_EQ(handler.topMessage(), L"second");
}

TEST_F(Snapshot, ComparesWithAFileAndWritesTheReportBesideTheDrawing) {
    // The folder's name contains the drawing's extension too, so replacing the first match instead
    // of the last would spoil the path.
    XoFile::makeFolder(pathOf(L"old.dwg files"));
    const std::wstring stem = pathOf(L"old.dwg files/a");
    addLine({0, 0, 0}, {10, 0, 0});
    const XoDbObjectId second = addLine({0, 5, 0}, {10, 5, 0});
    ASSERT_EQ(xoapDocManager()->saveDocumentAs(document(), (stem + L".dwg").c_str()), ErrorStatus::Ok);
    ZelRmCString path;
    // With true the file must already exist, otherwise the user is asked. With false the name is
    // simply derived from the drawing.
    ZelVisualCompare::currentSnapshotFileName(path, true);
    EXPECT_EQ(path, L"") << "there is no such file yet, and the dialog was dismissed";
    ZelVisualCompare::currentSnapshotFileName(path, false);
    EXPECT_EQ(path, stem + L".vif");
    ZelRmCString ofCapitals;
    // The extension is recognised in capitals as well, and the one inside the folder's name stays.
    ZelVisualCompare::snapshotFileName(L"C:\\x.dwg\\PLAN.DWG", ofCapitals, false);
    EXPECT_EQ(ofCapitals, L"C:\\x.dwg\\PLAN.vif");
    ASSERT_EQ(ZelVisualCompare::recordToFile(path.c_str()), ErrorStatus::Ok);

    // Moves the second line from y = 5 to y = 6 after the snapshot was written, so file and
    // drawing differ in that line only.
    write(second)->transformBy(XoGeMatrix3d::translation({0, 1, 0}));
    ZelVisualFile result;
    EXPECT_EQ(ZelVisualCompare::compareWithFile(result, path.c_str(), true), ErrorStatus::Ok);
    EXPECT_TRUE(ZelVisualCompare::treeMode());
    const auto& drawn = XoGsScreen::of(database()).vectors();
    ASSERT_EQ(drawn.size(), 2u);
    // Only the differences are drawn: the line in the drawing at y = 6, then the one from the file
    // at y = 5 in cyan. The unchanged line is left out.
    EXPECT_TRUE(drawn[0].from.y == 6 && drawn[1].from.y == 5 && drawn[1].color == 4);
    EXPECT_EQ(ZelVisualCompare::writeReport(result), ErrorStatus::Ok);
    // Each row has a number, the start, the end, the length and the flags. The line in both has 6,
    // the one only in the file 2 and the one only in the drawing 4.
    EXPECT_EQ(contentsOf(stem + L".csv"),
              "1,0.000000,0.000000,0.000000,10.000000,0.000000,0.000000,10.000000,6\n"
              "2,0.000000,5.000000,0.000000,10.000000,5.000000,0.000000,10.000000,2\n"
              "3,0.000000,6.000000,0.000000,10.000000,6.000000,0.000000,10.000000,4\n");

    // A drawing is refused as a snapshot, but the result is still filled: all current lines carry
    // flag 4, as if the baseline were empty.
    EXPECT_EQ(ZelVisualCompare::compareWithFile(result, (stem + L".dwg").c_str(), false), ErrorStatus::NotVisualFile);
    EXPECT_EQ(describe(result), L"0,0-10,0:4 0,6-10,6:4");
}

TEST_F(Snapshot, HidesUnchangedEntitiesAndHighlightsChangedOnes) {
    const XoDbObjectId changed = add(polyline({{0, 0}, {9, 0}, {9, 9}})), same = addLine({2, 1, 0}, {3, 1, 0});
    const std::wstring path = pathOf(L"a.vif");
    ZelVisualCompare::setTreeMode(false);
    ZelVisualCompare::recordToFile(path.c_str());
    // Moves only the last corner, so the polyline keeps one unchanged segment beside the changed
    // one.
    write<XoDbPolyline>(changed)->setPointAt(2, {9, 8});
    ZelVisualFile result;
    ZelVisualCompare::compareWithFile(result, path.c_str(), false);
    ASSERT_EQ(describe(result), L"0,0-9,0:6 2,1-3,1:6 9,0-9,8:4 9,0-9,9:2") << "the polyline's records lie apart";

    const XoGsScreen& screen = XoGsScreen::of(database());
    result.redrawUnchanged(-1);
    // The polyline has a record with flag 6 as well, but one changed segment is enough to keep it
    // visible. Since its records are not adjacent, they have to be gathered by handle.
    EXPECT_TRUE(screen.isHidden(same) && !screen.isHidden(changed));
    // An argument of 0 brings the hidden entities back.
    result.redrawUnchanged(0);
    EXPECT_FALSE(screen.isHidden(same));
    result.highlightFlagged(4);
    // The entity is highlighted once through its flagged segment, while the line with only flag 6
    // is left alone.
    EXPECT_EQ(read(changed)->highlightCount(), 1);
    EXPECT_EQ(read(same)->highlightCount(), 0);
}
