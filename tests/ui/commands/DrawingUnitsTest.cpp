#include "app/documents/CoreDocumentData.h"
#include "base/units/DwgSetup.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/db/entities/Lines.h"
#include "host/ed/commands/HostCommands.h"
#include "system/text/Format.h"
#include "tests/graphics/DrawingTest.h"

namespace {

class DrawingUnits : public DrawingTest {
protected:
    DrawingUnits() {
        line = xoedAddToCurrentSpace(std::make_unique<XoDbLine>(XoGePoint3d(), XoGePoint3d(10, 0, 0)));
        Zel::setupId(database(), true);  // inches
    }
    ZelDwgSetupValues values() { return Zel::setupValues(database()); }
    double length() {
        double length = 0;
        XoDbOpened<XoDbLine>(line)->length(length);
        return length;
    }
    XoDbObjectId line;
};

}  // namespace

TEST_F(DrawingUnits, ChangingUnitsScalesDrawing) {
    const double before = values().annotationHeight;
    run(L"-ZelDwgUnits\n3\n\n\n\n\n\n\n");
    // 10 inches are 10 * 25.4 = 254 millimetres. Height, insertion units and the units of area and
    // volume follow, and a single undo takes back both the length and the unit.
    EXPECT_NEAR(length(), 254, 1e-9);
    EXPECT_EQ(values().linearUnit, Zel::kMillimetre);
    EXPECT_EQ(values().displayFormat, 2);
    EXPECT_EQ(values().area.unit, Zel::kSquareMetre);
    EXPECT_EQ(values().volume.unit, Zel::kCubicMetre);
    EXPECT_EQ(values().volume.suffix, L"Cubic Meters");
    EXPECT_NEAR(values().annotationHeight, before * 25.4, 1e-9);
    EXPECT_EQ(database()->header().integer(XoDbSetting::InsertionUnits), Zel::kMillimetre);
    EXPECT_FALSE(ZelDocumentDataZelCore::current()->unitsScalingInProgress);
    run(L"U\n");
    EXPECT_NEAR(length(), 10, 1e-9);
    EXPECT_EQ(values().linearUnit, Zel::kInch);
}

TEST_F(DrawingUnits, PromptsShowLengthsInTheChosenForm) {
    const std::wstring path = session().home() + L"/older.dwg";
    const auto saveAsEarlierVersions = [&] {  // They didn't tell the host about the form.
        database()->header().set(XoDbSetting::DistanceFormat, ZelDistanceFormat::kDecimal);
        ASSERT_EQ(database()->saveAs(path.c_str()), ErrorStatus::Ok);
        ASSERT_NE(session().openDocument(path.c_str()), nullptr);
    };
    // The rows build on each other, so their order matters: U takes back the change of the row
    // before it, and the last row reopens the drawing that the row before it has set up. The width
    // is 720 inches, which is 60 feet in form 4.
    const struct {
        const wchar_t *typed, *width;
    } cases[] = {{L"", L"720.0000"},      {L"-ZelDwgUnits\n1\n4\n4\n\n\n", L"60'-0\""},
                 {L"U\n", L"720.0000"},   {L"-ZelDwgUnits\n1\n4\n4\n\n\nU\nREDO\n", L"60'-0\""},
                 {L"NEW\n", L"720.0000"}, {L"-ZelDwgUnits\n1\n5\n1\n\n\n", L"720"},
                 {nullptr, L"720"}};
    for (const auto& c : cases) {
        c.typed ? run(c.typed) : saveAsEarlierVersions();
        output();
        run(L"ZelLayoutGridAdd WIdth \x03\x03");
        EXPECT_TRUE(said(xoFormat(L"Width <%s>", c.width))) << xoToUtf8(c.typed ? c.typed : L"reopened");
    }
}

TEST_F(DrawingUnits, PromptsReadLengthsAsTheyShowThem) {
    // 63 1/2 inches are 5 * 12 + 3 1/2, hence 5'-3 1/2". In form 5 a blank may lead to a fraction,
    // but if a word follows, as in "63 WIdth 1/2", the 63 ends there and the next width, 1/2, is
    // the one that stays.
    const struct {
        const wchar_t *form, *typed, *width;
    } cases[] = {{L"4", L"5'-3 1/2\"", L"5'-3 1/2\""},
                 {L"4", L"3 1/2\"", L"3 1/2\""},
                 {L"5", L"63 1/2", L"63 1/2"},
                 {L"5", L"63 WIdth 1/2", L"1/2"},
                 {L"2", L"63 1/2", L"63.0000"}};  // There, a blank always ends the answer.
    for (const auto& c : cases) {
        run(xoFormat(L"-ZelDwgUnits\n1\n%s\n4\n\n\n", c.form));
        output();
        // The second WIdth asks again, and its prompt shows what was stored from the first answer.
        run(xoFormat(L"ZelLayoutGridAdd WIdth %s\nWIdth \x03\x03", c.typed));
        EXPECT_TRUE(said(xoFormat(L"Width <%s>", c.width))) << xoToUtf8(c.typed);
    }
}

TEST_F(DrawingUnits, OnlyObjectsOfTheUserAreCounted) {
    run(L"-ZelDwgUnits\n3\n\n\n\n\n\n\n");
    EXPECT_TRUE(said(L"\n1 object(s) have their new size."));
    // The fixture's line gave the count 1. Nothing has been drawn in the new drawing, so the count
    // there is 0.
    run(L"NEW\n-ZelDwgUnits\n3\n\n\n\n\n\n\n");
    EXPECT_TRUE(said(L"\n0 object(s) have their new size."));
}

TEST_F(DrawingUnits, UnitsChangeOnlyAfterLastQuestion) {
    const ZelDwgSetupValues before = values();
    // Cancels after the unit, at two later questions and at the very first one. None of these may
    // leave a half-made change behind.
    for (const wchar_t* typed : {L"6\n\x03", L"6\n\n\x03", L"6\n\n\n\x03", L"\x03"}) {
        run(std::wstring(L"-ZelDwgUnits\n") + typed);
        EXPECT_EQ(values(), before) << xoToUtf8(typed);
    }
    EXPECT_TRUE(said(L"6. Meters"));
    // The answers are feet, the offered form, three decimals, and No to scaling at the end. Area
    // units and text height stay as they were, and the line keeps its length of 10.
    run(L"-ZelDwgUnits\n2\n\n3\nNo\n\nNo\n");  // feet, in decimals
    EXPECT_EQ(values().linearUnit, Zel::kFoot);
    EXPECT_EQ(values().area, before.area);
    EXPECT_EQ(values().annotationHeight, before.annotationHeight);
    EXPECT_EQ(values().precision, 3);
    EXPECT_FALSE(values().scaleObjects);
    EXPECT_FALSE(said(L"1/256"));
    EXPECT_NEAR(length(), 10, 1e-9);
}

TEST_F(DrawingUnits, CancellingLastQuestionScalesNothing) {
    const auto rowIncrement = [this] { return database()->header().real(XoDbSetting::DimensionRowIncrement); };
    const double before = rowIncrement();
    // A value of 0 would stay 0 even when scaled, and the comparison below would prove nothing.
    ASSERT_GT(before, 0);
    // Unlike a cancel at an earlier question, this one comes after the units were accepted. They
    // change to feet, while the Yes to scaling has no effect.
    run(L"-ZelDwgUnits\n2\n\n\n\n\nYes\n\x03");
    EXPECT_EQ(values().linearUnit, Zel::kFoot);
    EXPECT_EQ(rowIncrement(), before);
    EXPECT_NEAR(length(), 10, 1e-9);
}

TEST_F(DrawingUnits, CannotBeChangedDuringAReferenceEdit) {
    const XoDbObjectId block = addBlock(L"B");
    addLine({0, 0, 0}, {10, 0, 0}, block);
    addReference(block, {100, 0, 0});
    // The reference is inserted at x = 100 and its line is 10 long, so 105,0 hits the middle of
    // it. Until the edit is closed, the units command refuses to run.
    run(L"REFEDIT 105,0\n\n-ZelDwgUnits\n");
    EXPECT_TRUE(said(L"Finish the edit"));
    run(L"REFCLOSE Save\n-ZelDwgUnits\n3\n\n\n\n\n\n\n");
    EXPECT_EQ(values().linearUnit, Zel::kMillimetre);
}

TEST_F(DrawingUnits, CanBeChosenBeforeAnythingIsDrawn) {
    run(L"NEW\n");
    ASSERT_TRUE(Zel::setupId(database()).isNull());
    // The No is given while the drawing has no setup yet, and it must survive the creation of the
    // setup by the second command.
    run(L"-ZelSyncInsunits\nNo\n-ZelDwgUnits\n3\n\n\n\n\nNo\n");
    EXPECT_EQ(values().linearUnit, Zel::kMillimetre);
    EXPECT_FALSE(values().insertionUnitsFollow);
}

TEST_F(DrawingUnits, InsertionUnitsFollowIfEnabled) {
    run(L"-ZelSyncInsunits\nNo\n");
    EXPECT_FALSE(values().insertionUnitsFollow);
    database()->header().set(XoDbSetting::InsertionUnits, 0);
    // An empty answer keeps the present No, so the 0 stays. The Yes further down writes the
    // drawing's unit at once, without waiting for the next change of units.
    run(L"-ZelSyncInsunits\n\n");
    EXPECT_EQ(database()->header().integer(XoDbSetting::InsertionUnits), 0);
    run(L"-ZelSyncInsunits\nYes\n");
    EXPECT_EQ(database()->header().integer(XoDbSetting::InsertionUnits), Zel::kInch);
}
