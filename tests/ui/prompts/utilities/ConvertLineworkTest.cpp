/*
 * Tests how selected lines, arcs and circles are turned into the elements of a grid, either a new
 * one or one that exists. FreeGrid stands in for a real grid: it takes curves through addElement,
 * stores them as segments and files them. The tests select linework, run the conversion as a
 * command and answer its questions, then compare the elements in world coordinates. They also
 * check whether the linework was erased, and use undo to get back to the state before.
 */
#include "ui/prompts/utilities/ConvertLinework.h"

#include "base/entity/DbEntity.h"
#include "base/entity/LineworkElements.h"
#include "base/geometry/Segment.h"
#include "host/db/Opened.h"
#include "host/db/entities/Arcs.h"
#include "host/db/entities/Lines.h"
#include "host/db/filing/DwgFiler.h"
#include "host/ed/commands/HostCommands.h"
#include "host/ed/input/InputQueue.h"
#include "tests/support/AskingTest.h"
#include "ui/prompts/PromptImp.h"

using Volo::ErrorStatus;

namespace {

constexpr double kDegree = std::numbers::pi / 180;
constexpr int kUsesSelected = XoEdCommandFlag::UsePickfirst | XoEdCommandFlag::Redraw;

// A grid of lines and arcs, which are stored with their ends and bulges.
class FreeGrid : public ZelDbEntity, public ZelLineworkElements {
    XO_CLASS(FreeGrid)
public:
    int32_t addElement(const XoGeCurve2d& curve) override {
        assertWritable();
        m_elements.emplace_back(curve);
        // The key is 100 plus the new number of elements, so the first element gets 101.
        return 100 + static_cast<int32_t>(m_elements.size());
    }
    void updateElements() override { ++updates; }
    const std::vector<ZelGeSegment>& elements() const { return m_elements; }
    static inline int updates = 0;

protected:
    // Writes the count and then start, end and bulge of each element. fileIn must read them in
    // this same order, so change both together.
    ErrorStatus fileOut(XoDbDwgFiler* filer) const override {
        ZelDbEntity::fileOut(filer);
        ErrorStatus status = filer->writeCount(m_elements.size());
        for (const ZelGeSegment& element : m_elements) {
            filer->writePoint2d(element.start());
            filer->writePoint2d(element.end());
            status = filer->writeDouble(element.bulge());
        }
        return status;
    }
    ErrorStatus fileIn(XoDbDwgFiler* filer) override {
        ZelDbEntity::fileIn(filer);
        size_t count = 0;
        ErrorStatus status = filer->readCount(count);
        // Old elements are cleared first, because filing can also read into an object that already
        // has some. The loop ends early if a read fails, so a wrong count can't keep it going.
        for (m_elements.clear(); count > 0 && status == ErrorStatus::Ok; --count) {
            XoGePoint2d start, end;
            double bulge = 0;
            filer->readPoint2d(start);
            filer->readPoint2d(end);
            status = filer->readDouble(bulge);
            m_elements.emplace_back(start, end, bulge);
        }
        return status;
    }

private:
    std::vector<ZelGeSegment> m_elements;
};
XO_CLASS_BODY_NAMED(FreeGrid, L"FreeGrid", L"ZelDbEntity", xorxMake<FreeGrid>, 0, L"FREEGRID", nullptr)

class ConvertingLinework : public AskingTest {
protected:
    // The class has to be registered before the database can work with its objects.
    ConvertingLinework() { FreeGrid::rxInit(); }

    template <class Entity, class... Args>
    XoDbObjectId add(Args... args) {
        return xoedAddToCurrentSpace(std::make_unique<Entity>(args...));
    }
    XoDbObjectId addLine(const XoGePoint3d& from, const XoGePoint3d& to) { return add<XoDbLine>(from, to); }

    // Converts the objects to a new grid.
    ErrorStatus convert(const XoDbObjectIdArray& linework, std::wstring_view answers) {
        // The selection is fed first, as the command takes it over through UsePickfirst. The
        // answers are for the questions that follow.
        session().feed(XoEdInputToken::select(linework));
        // The test keeps no pointer to the new grid: the conversion takes it over, and only its id
        // comes back. The status travels as a number because a command's result is an int.
        begin([this] { return toNumber(Zelu::convertSelectedEntities(new FreeGrid, grid)); }, kUsesSelected);
        run(answers);
        return ErrorStatus{result()};
    }
    // Returns the start, middle and end of each element in world coordinates.
    std::string elementsOf(XoDbObjectId id) {
        const XoDbOpened<FreeGrid> opened(id);
        std::ostringstream text;
        for (const ZelGeSegment& element : opened->elements()) {
            for (const XoGePoint2d& point : {element.start(), element.middle(), element.end()}) {
                const XoGePoint3d world = opened->localToWorld() * XoGePoint3d(point.x, point.y, 0);
                // Rounding to three places hides tiny errors of the transformations. Adding 0.0
                // turns a negative zero into a plain one, so that the text never has "-0".
                text << std::round(world.x * 1e3) / 1e3 + 0.0 << ',' << std::round(world.y * 1e3) / 1e3 + 0.0 << ' ';
            }
            text << "/ ";
        }
        return text.str();
    }

    XoDbObjectId grid;
};

}  // namespace

TEST_F(ConvertingLinework, CreatesObjectWhereLineworkIs) {
    const XoDbObjectIdArray linework{addLine({0, 0, 0}, {10, 0, 0}), addLine({10, 0, 0}, {10, 5, 0}),
                                     add<XoDbCircle>(XoGePoint3d(20, 0, 0), XoGeVector3d::kZAxis, 2.0)};
    // "Yes" answers the question whether to erase the linework.
    EXPECT_EQ(convert(linework, L"Yes\n"), ErrorStatus::Ok);
    // A circle has no ends, so it becomes two half circles, from (22, 0) over (20, 2) to (18, 0)
    // and back over (20, -2). With the two lines this makes four elements.
    EXPECT_EQ(elementsOf(grid), "0,0 5,0 10,0 / 10,0 10,2.5 10,5 / 22,0 20,2 18,0 / 18,0 20,-2 22,0 / ");
    {
        const XoDbOpened<FreeGrid> made(grid);
        EXPECT_TRUE(made->elements()[1].end().isEqualTo({10, -5})) << "its plane is left-handed";
    }
    for (const XoDbObjectId id : linework)
        EXPECT_EQ(XoDbOpened<XoDbEntity>(id).status(), ErrorStatus::WasErased);
    // A single undo must bring back the linework and remove the grid, so both changes belong to
    // one step.
    run(L"U\n");
    for (const XoDbObjectId id : linework)
        EXPECT_TRUE(XoDbOpened<XoDbEntity>(id));
    EXPECT_FALSE(XoDbOpened<XoDbEntity>(grid));
}

TEST_F(ConvertingLinework, NeedsLineworkThatDefinesPlane) {
    const XoGeVector3d z = XoGeVector3d::kZAxis;
    // A plane needs three places that are not on one line. Two lines in a row have none, while an
    // arc can supply its middle: with radius 10 from 30 to 150 degrees, that is (0, 10). In the
    // last case both ends of the arc lie on the line, so only its middle (5, 5) settles the plane.
    const struct {
        const char* name;
        XoDbObjectIdArray linework;
        ErrorStatus status;
        const char* elements;
    } cases[] = {
        {"lines on one line",
         {addLine({0, 0, 0}, {10, 0, 0}), addLine({20, 0, 0}, {30, 0, 0})},
         ErrorStatus::InvalidInput,
         ""},
        {"an arc whose third place is its middle",
         {add<XoDbArc>(XoGePoint3d(), z, 10.0, 30 * kDegree, 150 * kDegree)},
         ErrorStatus::Ok,
         "8.66,5 0,10 -8.66,5 / "},
        {"a line and an arc that leaves it",
         {addLine({0, 0, 0}, {10, 0, 0}), add<XoDbArc>(XoGePoint3d(5, 0, 0), z, 5.0, 0.0, 180 * kDegree)},
         ErrorStatus::Ok,
         "0,0 5,0 10,0 / 10,0 5,5 0,0 / "},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        // Clears the id of the case before, so that a failed conversion can be told by a null id.
        grid = {};
        // Enter takes the default of the last question, which is to keep the linework.
        EXPECT_EQ(convert(c.linework, L"\n"), c.status);
        EXPECT_EQ(grid.isNull(), c.status != ErrorStatus::Ok);
        EXPECT_EQ(grid.isNull() ? "" : elementsOf(grid), c.elements);
        EXPECT_TRUE(XoDbOpened<XoDbEntity>(c.linework[0])) << "the user chose not to erase it";
    }
    EXPECT_EQ(convert({cases[1].linework[0]}, L"\x03"), ErrorStatus::InvalidInput) << "cancelled at the last question";
}

TEST_F(ConvertingLinework, AddsLineworkInPlaneOfExistingObject) {
    auto made = std::make_unique<FreeGrid>();
    made->setLocation({100, 0, 0});
    // The grid's X axis now points along the world's Y axis. The line's start (100, 10, 0) is 10
    // along that axis from the location, hence (10, 0) in the grid. The line's end is 7 above the
    // plane, which must not stop the conversion.
    made->setRotation(90 * kDegree);
    const XoDbObjectId existing = xoedAddToCurrentSpace(std::move(made));
    const XoDbObjectId line = addLine({100, 10, 0}, {100, 30, 7});
    // Enter gives the default distance of 48, and "None" gives -1. Cancelling leaves -1 too, but
    // it ends the conversion with no element and no key.
    const struct {
        const wchar_t* label;
        double distance;
        size_t elements;
    } cases[] = {{L"\n", 48, 1}, {L"12.5\n", 12.5, 1}, {L"None\n", -1, 1}, {L"\x03", -1, 0}};
    for (const auto& c : cases) {
        double distance = 0;
        std::vector<int32_t> keys;
        XoDbObjectId none;
        // The grid itself is part of the selection, so the conversion has to leave it out when it
        // erases the linework.
        session().feed(XoEdInputToken::select({line, existing}));
        const auto convert = [&] {
            ZelDbEntity* opened = nullptr;
            // The grid is handed over open for reading, and the test doesn't close it.
            xodbOpenObject(opened, existing, XoDb::OpenMode::ForRead);
            return toNumber(Zelu::convertSelectedEntities(opened, none, distance, keys));
        };
        // The question about erasing comes only after a distance was given, so a cancelled case
        // has no answer for it.
        const int status = askWith(convert, std::wstring(c.label) + (c.elements ? L"Yes\n" : L""), kUsesSelected);
        EXPECT_EQ(ErrorStatus{status}, c.elements ? ErrorStatus::Ok : ErrorStatus::InvalidInput);
        EXPECT_EQ(distance, c.distance);
        EXPECT_EQ(keys, std::vector<int32_t>(c.elements, 101));
        if (c.elements) {
            ASSERT_TRUE(XoDbOpened<FreeGrid>(existing)) << "not erased with the linework";
            EXPECT_TRUE(XoDbOpened<FreeGrid>(existing)->elements()[0].start().isEqualTo({10, 0}));
            // Brings back the erased line and empties the grid. The next case needs both: it
            // selects the line again and expects the key 101.
            run(L"U\n");
        }
    }
}

TEST_F(ConvertingLinework, LabelDistanceDependsOnDrawingUnit) {
    double distance = 0;
    // Both defaults are passed in, and the unit of the current drawing decides: 48 for an imperial
    // drawing, 1200 for a metric one.
    for (const bool isMetric : {false, true}) {
        session().newDocument(isMetric);
        EXPECT_EQ(askWith([&] { return Zelu::promptLabelDistance(48, 1200, distance); }, L"\n"), PromptResult::Value);
        EXPECT_EQ(distance, isMetric ? 1200 : 48);
    }
}
