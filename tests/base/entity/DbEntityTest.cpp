/*
 * Checks what an entity class gets from ZelDbEntity: a location and rotation that survive
 * transformations, defaults taken from the drawing, and a list of numbered overrides. Bench and
 * Cushion are the smallest entity and override that can be registered, and the fixture registers
 * both before a test clones them. The override tests work through clone, which writes an object
 * and reads it back, so they also cover what would happen in a file.
 */
#include "base/entity/DbEntity.h"

#include <numbers>

#include "base/units/DwgSetup.h"
#include "base/units/Ucs.h"
#include "host/db/Opened.h"
#include "host/db/tables/BlockTableRecord.h"
#include "tests/support/BaseTest.h"

using Volo::ErrorStatus;

// Names its layer key and its style dictionary, and has one size, width, to tell the two kinds of
// transformation apart. transformBy leaves width alone, and transformWithSizes reaches it through
// scaleSizes.
class Bench : public ZelDbEntity {
    XO_CLASS(Bench)
public:
    const wchar_t* layerKeyName() const override { return L"BENCH"; }
    const wchar_t* styleDictionaryKey() const override { return L"ZEL_BENCH_STYLES"; }
    double width = 10;

protected:
    void scaleSizes(double factor) override { width *= factor; }
};
XO_CLASS_BODY_NAMED(Bench, L"Bench", L"ZelDbEntity", xorxMake<Bench>, 0, L"BENCH", nullptr)

class Cushion : public ZelOverride {
    XO_CLASS(Cushion)
public:
    int32_t colour = 0;
    // The base class writes its part first, and fileIn has to read in the same order. Otherwise
    // colour would receive a value that belongs to the base class.
    ErrorStatus fileOut(XoDbDwgFiler* filer) const override {
        ZelOverride::fileOut(filer);
        return filer->writeInt32(colour);
    }
    ErrorStatus fileIn(XoDbDwgFiler* filer) override {
        ZelOverride::fileIn(filer);
        return filer->readInt32(colour);
    }
};
XO_CLASS_BODY(Cushion, ZelOverride, xorxMake<Cushion>)

namespace {

constexpr double k30 = std::numbers::pi / 6;

class Entities : public BaseTest {
protected:
    Entities() {
        Bench::rxInit();
        Cushion::rxInit();
    }
};

TEST_F(Entities, TransformationsKeepAxesOfUnitLength) {
    const struct {
        const char* name;
        XoGeMatrix3d matrix;
        XoGePoint3d location;
        double rotation;
    } cases[] = {
        {"moved", XoGeMatrix3d::translation({1, 2, 3}), {3, 2, 3}, 0},
        {"turned", XoGeMatrix3d::rotation(k30, {0, 0, 1}), {2 * std::cos(k30), 2 * std::sin(k30), 0}, k30},
        {"scaled", XoGeMatrix3d::scaling(3), {6, 0, 0}, 0},
        {"mirrored", XoGeMatrix3d::mirroring({0, 0, 0}, {1, 0, 0}), {-2, 0, 0}, std::numbers::pi},
    };
    for (const auto& c : cases) {
        Bench bench;
        // Away from the origin, so that each matrix but the plain move has a visible effect on the
        // location: scaling by 3 takes x from 2 to 6, and mirroring takes it to -2.
        bench.setLocation({2, 0, 0});
        EXPECT_EQ(bench.transformBy(c.matrix), ErrorStatus::Ok) << c.name;
        EXPECT_TRUE(bench.location().isEqualTo(c.location)) << c.name;
        // Without the sign, because half a turn may come out as plus or minus pi.
        EXPECT_NEAR(std::abs(bench.rotation()), c.rotation, 1e-9) << c.name;
        // A mirrored frame has the determinant -1. Scaling must show in the location and not in
        // the axes, or the value would be 27 for the factor 3.
        EXPECT_NEAR(std::abs(bench.localToWorld().det()), 1, 1e-12) << c.name;
        EXPECT_EQ(bench.width, 10) << c.name;
    }
    Bench bench;
    bench.transformWithSizes(XoGeMatrix3d::scaling(3));
    EXPECT_EQ(bench.width, 30);
    // A factor of 0 would leave axes without direction, so the matrix is refused.
    EXPECT_EQ(bench.transformBy(XoGeMatrix3d::scaling(0)), ErrorStatus::InvalidInput);
}

TEST_F(Entities, NewEntitiesAreAlignedWithTheUcs) {
    // Both axes are turned by 30 degrees, so that they stay perpendicular.
    m_database->header().set(XoDbSetting::UcsXAxis, XoGePoint3d(std::cos(k30), std::sin(k30), 0));
    m_database->header().set(XoDbSetting::UcsYAxis, XoGePoint3d(-std::sin(k30), std::cos(k30), 0));
    Bench bench;
    Zel::setUpNewEntity(bench, m_database);
    EXPECT_NEAR(bench.rotation(), k30, 1e-12);
    // ucsAngle is -30 degrees here: it is what has to be added to a world angle to get the angle
    // in the UCS.
    EXPECT_NEAR(0 - Zel::ucsAngle(m_database), k30, 1e-12);  // the world angle of a typed 0
}

TEST_F(Entities, DefaultsComeFromTheDrawing) {
    Bench bench;
    // The drawing has no setup until initFromDatabase makes one.
    EXPECT_TRUE(Zel::setupId(m_database).isNull());
    bench.initFromDatabase(m_database);
    EXPECT_EQ(bench.layer(), L"BENCH");
    EXPECT_FALSE(Zel::setupId(m_database).isNull());
    EXPECT_TRUE(bench.styleId().isNull());
    // Model space is a block table record and not a style.
    EXPECT_EQ(bench.setStyleId(m_database->modelSpaceId()), ErrorStatus::WrongClass);
}

TEST_F(Entities, OverridesAreFiledAndNumbersAreNotReused) {
    Bench bench;
    for (int colour = 1; colour <= 3; ++colour) {
        auto cushion = std::make_unique<Cushion>();
        cushion->colour = colour;
        bench.appendOverride(std::move(cushion));
    }
    // The index counts from 0, so this removes the override with number 3. Indexes 0 and 1 remain,
    // and the same call then fails.
    EXPECT_EQ(bench.removeOverrideAt(2), ErrorStatus::Ok);
    EXPECT_EQ(bench.removeOverrideAt(2), ErrorStatus::OutOfRange);
    const std::unique_ptr<XoRxObject> clone(bench.clone());
    auto& copy = static_cast<Bench&>(*clone);
    ASSERT_EQ(copy.overrideCount(), 2);
    EXPECT_EQ(static_cast<const Cushion*>(copy.overrideAt(1))->colour, 2);
    copy.appendOverride(std::make_unique<Cushion>());
    // The next number is filed along with the overrides. Without it the copy would see 1 and 2 and
    // hand out 3 again.
    EXPECT_EQ(copy.overrideAt(2)->number(), 4);
}

TEST_F(Entities, KeepOverridesWhoseClassIsMissing) {
    Bench bench;
    auto cushion = std::make_unique<Cushion>();
    cushion->colour = 7;
    bench.appendOverride(std::move(cushion));
    // The descriptor is kept so that the class can be put back under the same name. This happens
    // before the first assertion, which could leave the test early and the class missing for later
    // tests.
    XoRxClass* const record = Cushion::desc();
    xorxClassDictionary()->remove(L"Cushion");
    const std::unique_ptr<XoRxObject> without(bench.clone());
    // A second copy without the class shows that the unread data is also written again, and not
    // just held.
    const std::unique_ptr<XoRxObject> stillWithout(without->clone());
    xorxClassDictionary()->put(L"Cushion", record);
    const std::unique_ptr<XoRxObject> again(stillWithout->clone());

    const ZelOverride* const kept = static_cast<const Bench&>(*stillWithout).overrideAt(0);
    ASSERT_NE(kept, nullptr);
    // A plain ZelOverride takes the place of the cushion and keeps its number.
    EXPECT_EQ(kept->isA(), ZelOverride::desc());
    EXPECT_EQ(kept->number(), 1);
    const auto* const back = dynamic_cast<const Cushion*>(static_cast<const Bench&>(*again).overrideAt(0));
    ASSERT_NE(back, nullptr);
    EXPECT_EQ(back->colour, 7);
}

}  // namespace
