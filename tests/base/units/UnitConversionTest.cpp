/*
 * Converts whole drawings from one unit to another and checks that objects keep their real sizes.
 * The tests fill the fixture's database with entities, pass it through convert() and compare what
 * they read back with sizes worked out by hand. Two tests leave convert() out: one sets the
 * drawing scale and asks for sizes on paper, the other runs the recorder for style lengths by
 * itself. Entities are closed once they are in a block, so that later steps can open them by id.
 */
#include "base/units/UnitConversion.h"

#include "base/entity/MassElem.h"
#include "base/units/DwgSetup.h"
#include "host/db/Opened.h"
#include "host/db/entities/BlockReference.h"
#include "host/db/entities/Dimension.h"
#include "host/db/entities/Lines.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/db/xref/ExternalReferences.h"
#include "tests/support/BaseTest.h"

using Volo::ErrorStatus;
using XoDb::OpenMode;

namespace {

class UnitConversion : public BaseTest {
protected:
    template <class T>
    XoDbObjectId add(T* entity, XoDbObjectId block) {
        XoDbObjectId id;
        const XoDbOpened<XoDbBlockTableRecord> record(block, OpenMode::ForWrite);
        EXPECT_EQ(record->append(entity, id), ErrorStatus::Ok);
        entity->close();
        return id;
    }
    // Runs the steps of a conversion in order: the objects first, then the views, then the
    // refresh. A failing step is recorded, but the following ones still run.
    void convert(int from, int to) {
        ZelUnitConversion conversion(from, to, m_database);
        EXPECT_EQ(conversion.run(L""), ErrorStatus::Ok);
        EXPECT_TRUE(conversion.keepViews(L""));
        conversion.refresh();
    }
    // Measures the block as it appears in the drawing, so the result combines the lines of the
    // block with the scale of the reference.
    double shownWidth(XoDbObjectId reference) {
        XoDbExtents box;
        EXPECT_EQ(XoDbOpened<XoDbBlockReference>(reference)->getGeomExtents(box), ErrorStatus::Ok);
        return box.size().x;
    }
};

}  // namespace

// The same drawing goes from millimetres to inches and back. The second step starts from the
// result of the first, so an error in either direction shows up.
TEST_F(UnitConversion, KeepsRealSizesInBothDirections) {
    const std::wstring path = xoFromUtf8(m_home.string()) + L"/Part.dwg";
    {
        // The inner scope ends the life of this database before its file is attached below.
        XoDbDatabase part;
        part.header().set(XoDbSetting::InsertionUnits, Zel::kMillimetre);
        const XoDbOpened<XoDbBlockTableRecord> space(part.modelSpaceId(), OpenMode::ForWrite);
        auto* line = new XoDbLine({0, 0, 0}, {50.8, 0, 0});
        XoDbObjectId id;
        space->append(line, id);
        line->close();
        ASSERT_EQ(part.saveAs(path.c_str()), ErrorStatus::Ok);
    }
    m_database->header().set(XoDbSetting::InsertionUnits, Zel::kMillimetre);
    XoDbObjectId block;
    {
        const XoDbOpened<XoDbSymbolTable> blocks(m_database->tableId(XoDbTable::Blocks), OpenMode::ForWrite);
        auto* record = new XoDbBlockTableRecord;
        record->setName(L"Door");
        record->setInsertionUnits(Zel::kMillimetre);
        ASSERT_EQ(blocks->add(record, block), ErrorStatus::Ok);
        record->close();
    }
    add(new XoDbLine({0, 0, 0}, {25.4, 0, 0}), block);
    const XoDbObjectId space = m_database->modelSpaceId();
    const XoDbObjectId line = add(new XoDbLine({0, 0, 0}, {254, 0, 0}), space);
    auto* turned = new XoDbBlockReference({508, 0, 0}, block);
    // Uneven and negative factors show that the block's contents are converted and not the
    // reference's scale. The line of 25.4 at factor 2 shows as 50.8 mm, which is 2 inches, while
    // the factors stay 2 and -3.
    turned->setScaleFactors({2, -3, 1});
    const XoDbObjectId reference = add(turned, space);
    auto* crate = new ZelDbMassElem;
    crate->setSize(25.4, 50.8, 76.2);
    const XoDbObjectId box = add(crate, space);
    XoDbObjectId xref;
    ASSERT_EQ(xoedXrefAttach(path.c_str(), L"Part", xref, m_database), ErrorStatus::Ok);

    const struct {
        int from, to;
        // The file of the external reference stays in millimetres, so its reference has to carry
        // the factor: 1 / 25.4 in a drawing in inches, and 1 again after the way back.
        double lineLength, insertion, shown, boxWidth, xrefScale, linetypeScale;
    } steps[] = {{Zel::kMillimetre, Zel::kInch, 10, 20, 2, 1, 1 / 25.4, 1 / 25.4},
                 {Zel::kInch, Zel::kMillimetre, 254, 508, 50.8, 25.4, 1, 1}};
    for (const auto& s : steps) {
        convert(s.from, s.to);
        double length = 0;
        XoDbOpened<XoDbLine>(line)->length(length);
        EXPECT_NEAR(length, s.lineLength, 1e-9);
        // Both are declared inside the loop, so they are gone before the next convert() has to
        // change the same objects.
        const XoDbOpened<XoDbBlockReference> inserted(reference), outside(xref);
        EXPECT_NEAR(inserted->position().x, s.insertion, 1e-9);
        EXPECT_EQ(inserted->scaleFactors().sy, -3);
        EXPECT_NEAR(shownWidth(reference), s.shown, 1e-9);
        EXPECT_NEAR(outside->scaleFactors().sx, s.xrefScale, 1e-9);
        EXPECT_NEAR(XoDbOpened<ZelDbMassElem>(box)->width(), s.boxWidth, 1e-9);
        EXPECT_NEAR(m_database->header().real(XoDbSetting::LinetypeScale), s.linetypeScale, 1e-9);
        EXPECT_EQ(m_database->header().integer(XoDbSetting::InsertionUnits), s.to);
        EXPECT_EQ(XoDbOpened<XoDbBlockTableRecord>(block)->insertionUnits(), s.to);
    }
}

// The block is drawn in millimetres and its reference scales it by 1 / 25.4 to suit a drawing in
// inches. Its line is 1000 mm long, so it must show as 1 in metres. The block itself takes over
// the metre, which brings the reference's factor to 1, and the position of 10 inches becomes
// 0.254.
TEST_F(UnitConversion, BlocksInAnotherUnitGetThatOfTheDrawing) {
    XoDbObjectId block;
    {
        const XoDbOpened<XoDbSymbolTable> blocks(m_database->tableId(XoDbTable::Blocks), OpenMode::ForWrite);
        auto* record = new XoDbBlockTableRecord;
        record->setName(L"Door");
        record->setOrigin({100, 0, 0});
        record->setInsertionUnits(Zel::kMillimetre);
        ASSERT_EQ(blocks->add(record, block), ErrorStatus::Ok);
        record->close();
    }
    add(new XoDbLine({100, 0, 0}, {1100, 0, 0}), block);
    auto* reference = new XoDbBlockReference({10, 0, 0}, block);
    reference->setScaleFactors(XoGeScale3d(1 / 25.4));
    const XoDbObjectId id = add(reference, m_database->modelSpaceId());
    convert(Zel::kInch, Zel::kMetre);
    EXPECT_NEAR(shownWidth(id), 1, 1e-9);
    EXPECT_NEAR(XoDbOpened<XoDbBlockReference>(id)->position().x, 0.254, 1e-9);
    EXPECT_NEAR(XoDbOpened<XoDbBlockReference>(id)->scaleFactors().sx, 1, 1e-9);
    EXPECT_EQ(XoDbOpened<XoDbBlockTableRecord>(block)->insertionUnits(), Zel::kMetre);
}

TEST_F(UnitConversion, SizesOnPaperAreTheSameInAllUnits) {
    const struct {
        int unit;
        // Sizes on paper are in millimetres for metric drawings and in inches for the others. In
        // metres, 10 mm at 1:50 are 500 mm, or 0.5; in feet, 0.6 inches are 30 inches, or 2.5.
        double annotationHeight, size, expected;  // at 1:50
    } cases[] = {{Zel::kMillimetre, 2.5, 10, 500},
                 {Zel::kCentimetre, 2.5, 10, 50},
                 {Zel::kMetre, 2.5, 10, 0.5},
                 {Zel::kInch, 0.125, 0.5, 25},
                 {Zel::kFoot, 0.125, 0.6, 2.5}};
    for (const auto& c : cases) {
        ZelDwgSetupValues values = Zel::setupValues(m_database);
        values.linearUnit = c.unit;
        values.scaleValue = 50;
        values.annotationHeight = c.annotationHeight;
        XoDbOpened<ZelDbDwgSetup>(Zel::setupId(m_database, /*create=*/true), OpenMode::ForWrite)->setValues(values);
        EXPECT_NEAR(Zel::paperToDrawing(c.size, m_database), c.expected, 1e-9) << c.unit;
        // The annotation height is enlarged by the same factor as any size on paper. In
        // millimetres that is 500 / 10 * 2.5 = 125, and asking for metres gives 0.125.
        const double tag = c.expected / c.size * c.annotationHeight;
        EXPECT_NEAR(Zel::tagScale(m_database, Zel::kNoUnit), tag, 1e-9) << c.unit;
        EXPECT_NEAR(Zel::tagScale(m_database, Zel::kMetre), Zel::convertUnits(tag, c.unit, Zel::kMetre), 1e-9);
    }
}

TEST_F(UnitConversion, ScalesTheSizesThatADimensionHasInPlaceOfItsStyle) {
    XoDbDimensionStyleTableRecord style;
    XoDbDimensionData sizes;
    sizes.textHeight = 50.8;
    // The scale is a plain factor and not a length. It must still be 3 when the text height has
    // gone from 50.8 to 2.
    sizes.scale = 3;
    style.setData(sizes);
    auto* const dimension = new XoDbAlignedDimension;
    dimension->setDimensionStyleData(style);
    const XoDbObjectId id = add(dimension, m_database->modelSpaceId());
    convert(Zel::kMillimetre, Zel::kInch);
    EXPECT_NEAR(XoDbOpened<XoDbDimension>(id)->data().textHeight, 2, 1e-9);
    EXPECT_EQ(XoDbOpened<XoDbDimension>(id)->data().scale, 3);
}

TEST_F(UnitConversion, ConvertsTheRecordedLengthsOfStyles) {
    const XoDbObjectId id = m_database->header().id(XoDbSetting::CurrentDimensionStyle);
    // The values are read before the conversion, so the test does not depend on the heights that a
    // new drawing starts with.
    const double height = XoDbOpened<XoDbDimensionStyleTableRecord>(id)->data().textHeight;
    const double scale = XoDbOpened<XoDbDimensionStyleTableRecord>(id)->data().scale;
    const ZelUnitValueRecorder recorder(m_database);
    recorder.convert(Zel::kInch, Zel::kMillimetre);
    EXPECT_NEAR(XoDbOpened<XoDbDimensionStyleTableRecord>(id)->data().textHeight, 25.4 * height, 1e-9);
    EXPECT_EQ(XoDbOpened<XoDbDimensionStyleTableRecord>(id)->data().scale, scale);
}
