// Drags the grips of points and polylines with simulated mouse and keyboard input.
#include "base/grip/GripManager.h"
#include "base/grip/RefPtr.h"
#include "host/ap/DocumentManager.h"
#include "host/db/ChangeJournal.h"
#include "host/db/Opened.h"
#include "host/db/entities/Lines.h"
#include "host/db/entities/Polyline.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/ed/commands/HostCommands.h"
#include "host/ed/input/InputQueue.h"
#include "host/ed/input/Jig.h"
#include "host/ed/selection/Selection.h"
#include "host/gi/DrawRecorder.h"
#include "system/text/Format.h"
#include "tests/base/grip/TestGrips.h"
#include "tests/support/HostTest.h"

namespace {

using Token = XoEdInputToken;

class PointGrip : public ZelGrip {
public:
    using ZelGrip::ZelGrip;
    Volo::ErrorStatus moveObject(XoDbEntity* object, const XoGeVector3d& offset) override {
        auto* const point = static_cast<XoDbPoint*>(object);
        return point->setPosition(point->position() + offset);
    }
};

// The order is a contract: handler i stands for value i in the setter set, the constraint and the
// dimensions.
std::vector<ZelRefPtr<ZelGripDimSetValue>> handlersFor(ZelGrip* grip, size_t count) {
    std::vector<ZelRefPtr<ZelGripDimSetValue>> handlers;
    for (size_t i = 0; i < count; ++i)
        handlers.push_back(ZelRefPtr<ZelGripDimSetValue>(new ZelGripDimSetValue(grip)));
    return handlers;
}

// Lets a grip move along the axes, with a dimension for each. `Target` is the grip or one of its modes.
template <class Target>
void moveAlong(Target& target, ZelGrip* grip, const std::vector<XoGeVector3d>& axes) {
    const auto handlers = handlersFor(grip, axes.size());
    ZelRefPtr<ZelGripConstraint> constraint(new TestAxes(grip, axes));
    auto* const setters = new ZelGripDimSetValueSet(grip, constraint.get());
    // TestAxes::setValue() uses this number directly as the index of its axis.
    for (size_t i = 0; i < handlers.size(); ++i)
        setters->add(static_cast<int32_t>(i), handlers[i]);
    target.setConstraint(constraint);
    target.setValueSetters(ZelRefPtr<ZelGripDimSetValueSet>(setters));
    target.addDimensions(new TestPosition(grip, axes, handlers));
}

// feed() and check() only queue steps, and run() plays them in order, so a check can look at a
// drag that is still going on. `m_object` is the entity being dragged.
class GripDrag : public HostTest {
protected:
    void TearDown() override {
        // The manager is a shared instance: a factory left behind would serve the next test, with
        // a maker that may refer to locals of this one.
        ZelGripManager::instance().removeFactories(L"test");
        HostTest::TearDown();
    }
    void offer(XoRxClass* served, TestFactory::Maker maker) {
        ZelGripManager::instance().addFactory(new TestFactory(served, std::move(maker)));
    }
    // Adds a point object with a single grip, which `equip` sets up.
    void offerPoint(const XoGePoint3d& position, const std::function<void(ZelGrip&)>& equip) {
        // `equip` is copied because the factory keeps the maker and calls it after offerPoint()
        // has returned.
        offer(XoDbPoint::desc(), [equip](ZelGripFactory* factory, XoDbEntity* object, ZelGripPointArray2& grips) {
            ZelRefPtr<ZelGrip> grip(new PointGrip(factory, object));
            grip->setPoint(static_cast<XoDbPoint*>(object)->position());
            equip(*grip);
            grips.push_back(grip);
        });
        // Nothing is verified here: check() adds the point as a queued step, so `m_object` is set
        // only by the run() below.
        session().check([&] { m_object = xoedAddToCurrentSpace(std::make_unique<XoDbPoint>(position)); });
        run();
    }
    // Selects the object and clicks its grip, so that the input that follows belongs to the drag.
    void grab(const XoGePoint3d& at) {
        session().feed(Token::select({m_object}));
        session().feed(Token::grip(m_object, at));
    }
    void type(const wchar_t* text) { session().feed(Token::typed(text)); }
    std::string position() const {
        const XoDbOpened<XoDbPoint> point(m_object);
        // Rounds to four decimals: 17.320508 becomes 17.3205. Adding 0.0 turns a negative zero
        // into a plain one; without it -0.00001 would be printed as "-0".
        const auto rounded = [](double value) { return std::round(value * 1e4) / 1e4 + 0.0; };
        return point ? xoToUtf8(xoFormat(L"%g,%g,%g", rounded(point->position().x), rounded(point->position().y),
                                         rounded(point->position().z)))
                     : "";
    }

    XoDbObjectId m_object;
};

const std::vector<XoGeVector3d> kXAndY = {XoGeVector3d::kXAxis, XoGeVector3d::kYAxis};

// The cursor's offset is (3, 4, 7), but the grip has only an X and a Y axis, so Z is dropped and
// the point ends at (13, 24, 0).
TEST_F(GripDrag, DragMovesPointAndUndoAndCancelRestoreIt) {
    offerPoint({10, 20, 0}, [](ZelGrip& grip) {
        moveAlong(grip, &grip, kXAndY);
        grip.setWorkingPlane(ZelRefPtr<ZelWorkingPlane>(new TestPlane));
        grip.setDisplay(ZelRefPtr<ZelGripDisplay>(new ZelGripDisplay(&grip, 8)));
    });
    const auto isWorldUcs = [] {
        XoGeMatrix3d ucs;
        xoedGetCurrentUCS(ucs);
        return ucs.isEqualTo({});
    };
    grab({10, 20, 0});
    session().feed(Token::move({13, 24, 7}));
    // Has to run before the click, while a drag is current. A failed ASSERT leaves only this
    // lambda; the queued click is still played.
    session().check([&] {
        const XoEdRunningDrag* const drag = XoEdRunningDrag::current();
        ASSERT_TRUE(drag && drag->dimensions.size() == 2);
        EXPECT_EQ(drag->dimensions[0]->dimension->measurement(), 3);
        EXPECT_EQ(drag->dimensions[1]->dimension->measurement(), 4);
        EXPECT_EQ(position(), "10,20,0") << "only a copy moves";
        EXPECT_FALSE(isWorldUcs());
        ASSERT_FALSE(drag->feedback->records().empty());
        EXPECT_EQ(drag->feedback->records()[0].traits.color.colorIndex(), ZelGripManager::instance().hotColor());
    });
    session().feed(Token::click({13, 24, 7}));
    run();
    EXPECT_EQ(position(), "13,24,0") << xoToUtf8(output());
    EXPECT_TRUE(isWorldUcs());
    run(L"U\n");
    EXPECT_EQ(position(), "10,20,0");

    // A baseline for the cancelled drag: the flag is cleared because the work above has already
    // changed the database.
    const int steps = database()->journal()->undoDepth();
    database()->setModified(false);
    grab({10, 20, 0});
    session().feed(Token::move({13, 24, 7}));
    session().feed(Token::cancel());
    run();
    EXPECT_EQ(position(), "10,20,0");
    EXPECT_TRUE(isWorldUcs());
    EXPECT_EQ(database()->journal()->undoDepth(), steps);
    EXPECT_FALSE(database()->isModified());
}

// Values are distances from (10, 20) along their axes. Along Y and -X, 5 and 3 give y = 20 + 5 and
// x = 10 - 3. With the cursor at x = 5 the projection on X is negative, so
// TestLength::signedValue() turns 3 into -3 and x becomes 7.
TEST_F(GripDrag, TypedValuesAreMeasuredFromTheBasePoint) {
    const struct {
        const char* name;
        std::vector<XoGeVector3d> axes;
        // Tab wraps around: after 5, Tab, Tab the 6 replaces the 5, so x is 16. A value not typed
        // follows the cursor, so a click at (99, 30) with x locked at 15 gives (15, 30).
        std::vector<Token> tokens;
        const char* expected;
    } cases[] = {
        {"axes rotated by 90 degrees, cursor still on the grip",
         {XoGeVector3d::kYAxis, -XoGeVector3d::kXAxis},
         {Token::typed(L"5"), Token::tab(), Token::typed(L"3\n")},
         "7,25,0"},
        {"one value typed, the cursor sets the other",
         kXAndY,
         {Token::typed(L"5"), Token::tab(), Token::click({99, 30})},
         "15,30,0"},
        {"the cursor decides the side", kXAndY, {Token::move({5, 20}), Token::typed(L"3\n")}, "7,20,0"},
        {"a value typed again",
         kXAndY,
         {Token::typed(L"5"), Token::tab(), Token::tab(), Token::typed(L"6"), Token::tab(), Token::typed(L"\n")},
         "16,20,0"},
        {"a typed point", kXAndY, {Token::typed(L"12,21\n")}, "12,21,0"},
    };
    for (const auto& c : cases) {
        // Otherwise the factory of the case before would still make grips for points, with its own
        // axes.
        ZelGripManager::instance().removeFactories(L"test");
        offerPoint({10, 20, 0}, [&](ZelGrip& grip) { moveAlong(grip, &grip, c.axes); });
        grab({10, 20, 0});
        for (const Token& token : c.tokens)
            session().feed(token);
        run();
        EXPECT_EQ(position(), c.expected) << c.name << xoToUtf8(output());
        run(L"ERASE\n");
    }
}

// Releasing Ctrl goes from mode 0 to mode 1, whose axes are Y, Z, X. So 2, 3 and 4 give y = 20 +
// 2, z = 3 and x = 10 + 4.
TEST_F(GripDrag, EditModeIsRememberedForTheDrawing) {
    int startMode = -1;
    offerPoint({10, 20, 0}, [&](ZelGrip& grip) {
        auto* const modes = new TestModes(&grip);
        grip.setEditModeSwitch(modes);
        const XoGeVector3d axes[] = {XoGeVector3d::kXAxis, XoGeVector3d::kYAxis, XoGeVector3d::kZAxis};
        for (size_t i = 0; i < 3; ++i) {
            auto* const mode = new ZelGripEditMode;
            moveAlong(*mode, &grip, {axes[i], axes[(i + 1) % 3], axes[(i + 2) % 3]});
            modes->addMode(mode);
        }
        startMode = modes->startModeNumber();
    });
    grab({10, 20, 0});
    session().feed(Token::keyDown(kXoEdControlKey));
    session().feed(Token::keyUp(kXoEdControlKey));
    type(L"2");
    session().feed(Token::tab());
    type(L"3");
    session().feed(Token::tab());
    type(L"4\n");
    run();
    EXPECT_EQ(position(), "14,22,3") << xoToUtf8(output());
    // Called for its side effect: the maker runs again and stores the mode its new switch would
    // start in.
    ZelGripManager::instance().grips(m_object);
    EXPECT_EQ(startMode, 1);
    session().newDocument();
    session().check([&] { m_object = xoedAddToCurrentSpace(std::make_unique<XoDbPoint>()); });
    run();
    ZelGripManager::instance().grips(m_object);
    EXPECT_EQ(startMode, 0) << "another drawing";
}

// The radius and the angle about the origin.
class PolarDimensions : public ZelGripDimensions {
public:
    PolarDimensions(ZelGrip* grip, std::vector<ZelRefPtr<ZelGripDimSetValue>> handlers)
        : ZelGripDimensions(grip, 0), m_handlers(std::move(handlers)) {}
    void deleteDimensions() override { m_dimensions.clear(); }
    void createFixedDimension(XoDbObjectId, double, XoEdDimDataArray&) override {}
    void createEditableDimension(XoDbObjectId, double, XoEdDimDataArray& list) override {
        // The centre is the origin, the same as the test gives to TestPolar. A base point there
        // would leave the radius without a direction.
        const XoGePoint3d center, base = grip->basePoint();
        m_dimensions.push_back(
            std::make_unique<TestLength>(center, base, (base - center).normal(), false, m_handlers[0].get()));
        m_dimensions.push_back(std::make_unique<TestAngle>(center, base, m_handlers[1].get()));
        for (const auto& dimension : m_dimensions)
            dimension->appendHostDimension(list);
    }
    // Only the radius follows the cursor, as TestAngle ignores moving points.
    // createEditableDimension() has to have filled the list.
    void update() override { m_dimensions[0]->setMovingPoint(grip->currentPoint()); }
    void setInactive(bool) override {}

private:
    std::vector<ZelRefPtr<ZelGripDimSetValue>> m_handlers;
    std::vector<std::unique_ptr<ZelEditDimension>> m_dimensions;
};

// A radius of 20 at 30 degrees is (20 cos 30, 20 sin 30) = (17.3205, 10), whichever is typed
// first; 150 degrees only flips the sign of x.
TEST_F(GripDrag, RadiusAndAngleCanBeTypedInAnyOrder) {
    const struct {
        bool isAngleFirst;
        const wchar_t *first, *second;
        const char* expected;
    } cases[] = {
        {false, L"20", L"30\n", "17.3205,10,0"},
        {true, L"30", L"20\n", "17.3205,10,0"},
        {false, L"20", L"150\n", "-17.3205,10,0"},
    };
    for (const auto& c : cases) {
        // On the grip, behind the centre and below it. With both values typed, the cursor may not
        // matter, unlike for a length along an axis.
        for (const XoGePoint3d cursor : {XoGePoint3d(10, 0, 0), XoGePoint3d(-7, 3, 0), XoGePoint3d(2, -9, 0)}) {
            ZelGripManager::instance().removeFactories(L"test");
            offerPoint({10, 0, 0}, [](ZelGrip& grip) {
                const auto handlers = handlersFor(&grip, 2);
                ZelRefPtr<ZelGripConstraint> constraint(new TestPolar(&grip, {}));
                auto* const setters = new ZelGripDimSetValueSet(&grip, constraint.get());
                setters->add(0, handlers[0]);
                setters->add(1, handlers[1]);
                grip.setConstraint(constraint);
                grip.setValueSetters(ZelRefPtr<ZelGripDimSetValueSet>(setters));
                grip.addDimensions(new PolarDimensions(&grip, handlers));
            });
            grab({10, 0, 0});
            session().feed(Token::move(cursor));
            // The radius comes first, so a Tab reaches the angle, and the Tab below then wraps
            // back to the radius.
            if (c.isAngleFirst)
                session().feed(Token::tab());
            type(c.first);
            session().feed(Token::tab());
            type(c.second);
            run();
            EXPECT_EQ(position(), c.expected)
                << xoToUtf8(c.first) << " " << xoToUtf8(c.second) << " cursor " << cursor.x;
            run(L"ERASE\n");
        }
    }
}

// Moves the bottom edge of a rectangle by moving its two vertices.
class EdgeGrip : public ZelGrip {
public:
    using ZelGrip::ZelGrip;
    // Vertices 0 and 1 are the bottom edge only in a rectangle drawn as the test draws it.
    Volo::ErrorStatus moveObject(XoDbEntity* object, const XoGeVector3d& offset) override {
        auto* const outline = static_cast<XoDbPolyline*>(object);
        for (int i = 0; i < 2; ++i)
            outline->setPointAt(i, outline->pointAt(i) + offset.convert2d());
        return Volo::ErrorStatus::Ok;
    }
};

// The axis points down, out of the 10 by 6 rectangle. Below the edge, a typed 2 gives 10 * (6 + 2)
// = 80; above it the value becomes -2, giving 10 * (6 - 2) = 40. Enter alone keeps the cursor's
// offset: 10 * (6 + 3) = 90.
TEST_F(GripDrag, SideOfTheCursorDecidesWhetherTypedLengthGrowsOrShrinks) {
    offer(XoDbPolyline::desc(), [](ZelGripFactory* factory, XoDbEntity* object, ZelGripPointArray2& grips) {
        ZelRefPtr<ZelGrip> grip(new EdgeGrip(factory, object));
        grip->setPoint({5, 0, 0});
        moveAlong(*grip, grip.get(), {-XoGeVector3d::kYAxis});
        grips.push_back(grip);
    });
    const auto areaAfter = [&](double cursorY, const std::vector<Token>& tokens) {
        run(L"RECTANG 0,0 10,6\n");
        const XoDbOpened<XoDbBlockTableRecord> space(currentSpaceId());
        // The entity added last is the rectangle just drawn.
        m_object = space->entityIds().back();
        grab({5, 0, 0});
        // Overshoots to 1.4 and returns to exactly 1.0. Offsets added up from sample to sample,
        // instead of measured from the base point, would give a wrong area.
        for (const double share : {0.2, 0.5, 1.4, 0.9, 1.0})
            session().feed(Token::move({7, cursorY * share}));
        for (const Token& token : tokens)
            session().feed(token);
        run();
        double area = 0;
        const XoDbOpened<XoDbPolyline> outline(m_object);
        outline->area(area);
        return area;
    };
    EXPECT_NEAR(areaAfter(-3, {Token::typed(L"2\n")}), 80, 1e-9);
    EXPECT_NEAR(areaAfter(3, {Token::typed(L"2\n")}), 40, 1e-9);
    EXPECT_NEAR(areaAfter(-3, {Token::typed(L"\n")}), 90, 1e-9) << "exactly at the last sample";
}

TEST(RefPtr, DeletesObjectWithTheLastReference) {
    struct Counted {
        explicit Counted(int& living) : living(living) { ++living; }
        virtual ~Counted() { --living; }
        int& living;
    };
    int living = 0;
    {
        ZelRefPtr<Counted> first(new Counted(living)), second = first, none;
        EXPECT_EQ(first.useCount(), 2u);
        // An empty pointer reports a count of 1, not 0.
        EXPECT_EQ(none.useCount(), 1u);
        // Self-assignment and a reset to the object already held have to leave the count at 2:
        // nothing lost, nothing counted twice.
        second = second;
        second.reset(second.get());
        EXPECT_EQ(first.useCount(), 2u);
        second.reset(new Counted(living));
        EXPECT_EQ(first.useCount(), 1u);
        EXPECT_EQ(living, 2);
        // Drops the last reference to the first object, which dies here; both pointers then share
        // the second one.
        first = second;
        EXPECT_EQ(living, 1);
    }
    EXPECT_EQ(living, 0);
}

}  // namespace
