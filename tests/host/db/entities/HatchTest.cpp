/*
 * Compares the area that a hatch computes, the length of its pattern lines and the faces it draws
 * with areas worked out by hand. Loops come from short texts that loop() turns into vertices, or
 * from curves in a drawing that the hatch follows. lineLength() and drawnArea() each reduce an
 * output to one number, so that a fill can be checked by more than one route.
 */
#include <numbers>

#include "Entities.h"
#include "host/db/entities/Arcs.h"
#include "host/db/entities/Hatch.h"
#include "host/db/entities/Lines.h"
#include "host/gi/DrawRecorder.h"

namespace {

constexpr double kPi = std::numbers::pi;

// The bulge is the tangent of a quarter of the arc's angle, so 1 makes a half circle to the next
// vertex.
XoDbHatch::Loop loop(const char* text) {
    const auto shape = polyline(text);
    XoDbHatch::Loop made;
    for (const XoDbPolyline::Vertex& vertex : shape->vertices())
        made.vertices.push_back({vertex.point, vertex.bulge});
    return made;
}

// Two points in a row are the ends of one line. The condition i + 1 < size() also copes with an
// empty list, where size() - 1 would wrap around.
double lineLength(const XoDbHatch& hatch) {
    std::vector<XoGePoint2d> points;
    EXPECT_TRUE(hatch.patternLines(points));
    double sum = 0;
    for (size_t i = 0; i + 1 < points.size(); i += 2)
        sum += points[i].distanceTo(points[i + 1]);
    return sum;
}

// A hole is part of the outline, to which it is joined by an edge that is drawn in both directions.
double drawnArea(const XoGiRecord& polygon) {
    double area = 0;
    for (size_t i = 0; i < polygon.points.size(); ++i) {
        // Corners are taken relative to the first one to keep the products small. At 1e7 raw
        // products would be near 1e14, where doubles lie about 0.016 apart, far more than the
        // tolerance of 1e-6. The sum is signed: counterclockwise outlines add and clockwise ones
        // subtract.
        const XoGeVector3d from = polygon.points[i] - polygon.points[0],
                           to = polygon.points[(i + 1) % polygon.points.size()] - polygon.points[0];
        area += from.crossProduct(to).z / 2;
    }
    return area;
}

TEST(Hatch, FillsPointsInsideAnOddNumberOfLoops) {
    XoDbHatch hatch;
    hatch.appendLoop(loop("0,0 10,0 10,10 0,10"));
    hatch.appendLoop(loop("3,5,1 7,5,1"));  // a round hole
    hatch.appendLoop(loop("4.5,4.5 5.5,4.5 5.5,5.5 4.5,5.5"));
    double area = 0;
    hatch.area(area);
    // The square of 100 loses a disc of radius 2 and regains the unit square inside it.
    EXPECT_NEAR(area, 100 - 4 * kPi + 1, 1e-9);
    ASSERT_EQ(hatch.setPattern(XoDbHatch::kUserDefined, nullptr), ErrorStatus::Ok);
    hatch.setPatternSpace(0.01);
    // Each line stands for a strip as wide as the spacing, so length times spacing approximates
    // the area.
    EXPECT_NEAR(lineLength(hatch) * 0.01, area, 0.1);
    EXPECT_EQ(hatch.setPattern(XoDbHatch::kPreDefined, L"NO SUCH PATTERN"), ErrorStatus::InvalidInput);
    EXPECT_EQ(hatch.appendLoop(loop("3,5")), ErrorStatus::InvalidInput);

    // A solid fill is drawn as a face with a hole, and another face inside the hole.
    hatch.setPattern(XoDbHatch::kPreDefined, L"solid");
    XoGiRecorder recorder;
    recorder.draw(&hatch);
    EXPECT_FALSE(recorder.records().empty());
    XoDbExtents box;
    hatch.getGeomExtents(box);
    EXPECT_TRUE(isNear(box.maxPoint(), {10, 10, 0}));
}

TEST(Hatch, FillsTheSameAreaHoweverItsLoopsTouch) {
    // What lies inside both loops isn't filled. The crossing squares share 4, which gives 16 + 16
    // - 2 * 4 = 24.
    const struct {
        const char* name;
        std::vector<const char*> loops;
        double area;
    } cases[] = {
        {"three common sides", {"0,0 6,0 6,3 0,3", "0,0 6,0 6,2 0,2"}, 6},
        {"side by side", {"0,0 6,0 6,3 0,3", "6,3 6,0 9,0 9,3"}, 27},
        {"a hole at the edge", {"2,0 4,0 4,1 2,1", "0,0 6,0 6,3 0,3"}, 16},
        {"crossing", {"0,0 4,0 4,4 0,4", "2,2 6,2 6,6 2,6"}, 24},
        {"one inside the other's corner", {"0,0 4,0 4,4", "0,0 4,0 4,4 0,4"}, 8},
    };
    for (const auto& c : cases)
        for (const double distance : {0.0, 1e7}) {
            XoDbHatch hatch;
            for (const char* text : c.loops)
                hatch.appendLoop(loop(text));
            hatch.transformBy(XoGeMatrix3d::translation({distance, distance, 0}));
            double area = 0;
            hatch.area(area);
            EXPECT_NEAR(area, c.area, 1e-6) << c.name << " at " << distance;

            XoGiRecorder recorder;
            recorder.draw(&hatch);
            double drawn = 0;
            for (const XoGiRecord& record : recorder.records())
                drawn += drawnArea(record);
            EXPECT_NEAR(drawn, c.area, 1e-6) << c.name << " at " << distance;
        }
}

TEST(Hatch, JoinsCurvesOfAnyDirectionToALoop) {
    XoDbDatabase drawing;
    // The curves outline a 4 by 2 rectangle with a half disc of radius 1 at its right, 8 + pi / 2.
    // The arc runs from (4,0) to (4,2), so the line and the polyline have to be followed backwards
    // to go round with it.
    const XoDbObjectIdArray sides = {
        place(drawing, std::make_unique<XoDbLine>(XoGePoint3d(4, 0, 0), XoGePoint3d(0, 0, 0))),
        place(drawing, std::make_unique<XoDbArc>(XoGePoint3d(4, 1, 0), XoGeVector3d(0, 0, 1), 1, -kPi / 2, kPi / 2)),
        place(drawing, polyline("0,0 0,2 4,2")),
    };
    auto hatch = std::make_unique<XoDbHatch>();
    hatch->setDatabaseDefaults(&drawing);
    hatch->setAssociative(true);
    ASSERT_EQ(hatch->appendLoop(sides), ErrorStatus::Ok);
    EXPECT_EQ(hatch->appendLoop({sides[0], sides[1]}), ErrorStatus::InvalidInput);  // not closed
    double area = 0;
    hatch->area(area);
    EXPECT_NEAR(area, 8 + kPi / 2, 1e-9);

    // Evaluating the hatch again updates it from its curves. It doesn't change after a curve was erased.
    const XoDbObjectId id = place(drawing, std::move(hatch));
    for (const XoDbObjectId side : sides)
        XoDbOpened<XoDbEntity>(side, OpenMode::ForWrite)->transformBy(XoGeMatrix3d::scaling(2));
    const XoDbOpened<XoDbHatch> placed(id, OpenMode::ForWrite);
    for (int round = 0; round < 2; ++round) {
        EXPECT_EQ(placed->evaluateHatch(), ErrorStatus::Ok);
        placed->area(area);
        EXPECT_NEAR(area, 4 * (8 + kPi / 2), 1e-9);
        // The second round finds the line already erased, so it can only be opened with the erased
        // flag.
        XoDbOpened<XoDbEntity>(sides[0], OpenMode::ForWrite, {.erased = true})->erase();
    }
    EXPECT_FALSE(drawing.isInHatchContourCalculation());
}

TEST(Hatch, TransformByTransformsThePattern) {
    XoDbHatch hatch;
    hatch.appendLoop(loop("0,0 10,0,1 10,6 0,6"));
    hatch.setPattern(XoDbHatch::kUserDefined, nullptr);
    hatch.setPatternAngle(0.4), hatch.setPatternOrigin({1, 1});
    const double length = lineLength(hatch);
    const XoGeMatrix3d matrix =
        XoGeMatrix3d::mirroring({2, 0, 0}, {1, 3, 0}) * XoGeMatrix3d::rotation(1, {1, 1, 1}) * XoGeMatrix3d::scaling(2);
    ASSERT_EQ(hatch.transformBy(matrix), ErrorStatus::Ok);
    // The spacing doubles with the outline, so there are as many lines as before, each twice as
    // long. An unscaled pattern would give about four times the length.
    EXPECT_NEAR(lineLength(hatch), 2 * length, 1e-6);
    // Unequal scaling would turn the arc into part of an ellipse, which a bulge can't describe.
    EXPECT_EQ(hatch.transformBy(XoGeMatrix3d::scaling(XoGeScale3d(1, 2, 1))), ErrorStatus::NeedsOtherClass);
}

}  // namespace
