/*
 * Checks what comes out of the display streams when primitives and entities are drawn into them.
 * Watcher stands at the far end and keeps the segments and arcs that arrive, while the later tests
 * read from a recorder or from the streams that collect extents, curves and bodies. The Streams
 * fixture makes the test drawing the working database and fills it with the blocks and layers an
 * entity refers to. The last test needs no drawing and checks a triangulation by its area.
 */
#include "Crate.h"
#include "base/display/BodyDrawer.h"
#include "base/display/CollectingStreams.h"
#include "base/display/StreamXoGi.h"
#include "host/db/Opened.h"
#include "host/db/entities/Arcs.h"
#include "host/db/entities/BlockReference.h"
#include "host/db/entities/Lines.h"
#include "host/db/entities/Text.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/gi/DrawRecorder.h"
#include "siblings/modeler/Ostrel.h"
#include "tests/support/BaseTest.h"

using Volo::ErrorStatus;

namespace {

// Records the line segments and arcs that reach the stream, with their traits.
class Watcher : public ZelStreamVolo {
public:
    using ZelStreamVolo::ZelStreamVolo;
    struct Line {
        XoGePoint3d start, end;
        int color;
        XoDbObjectId layer;
        int64_t marker;
    };
    std::vector<Line> lines;
    std::vector<XoGeCircArc3d> arcs;
    int entities = 0;

    // Counts before it hands over to the base class, so an entity on a hidden layer is counted
    // too. The base class comes back here for the contents of a block, which are therefore counted
    // as well.
    void streamEntity(XoDbEntity* entity, bool flag) override {
        ++entities;
        ZelStreamVolo::streamEntity(entity, flag);
    }
    // Keeps the arc and doesn't call the base class, so an arc that arrives whole adds nothing to
    // lines.
    void circularArc(const XoGeCircArc3d& arc) override { arcs.push_back(arc); }
    int lineSegment(const XoGePoint3d& start, const XoGePoint3d& end) override {
        // The traits are copied now because they belong to the drawing in progress and may be
        // popped before the test looks at them.
        lines.push_back({start, end, currentColorIndex(), currentLayer(), currentMarker()});
        return 0;
    }
};

class Streams : public BaseTest {
protected:
    // The class of Crate has to be registered before a test makes one. The destructor resets the
    // working database, and it runs before that of BaseTest.
    Streams() {
        Crate::rxInit();
        xodbSetWorkingDatabase(m_database);
    }
    ~Streams() override { xodbSetWorkingDatabase(nullptr); }

    template <class Record>
    XoDbObjectId addRecord(XoDbTable kind, const wchar_t* name) {
        auto record = std::make_unique<Record>();
        record->setName(name);
        XoDbObjectId id;
        const XoDbOpened<XoDbSymbolTable> table(m_database->tableId(kind), XoDb::OpenMode::ForWrite);
        if (table->add(record.get(), id) == ErrorStatus::Ok)
            record.release()->close();
        return id;
    }
    // Works like addRecord: the entity is released and closed if the block has taken it, and
    // deleted here otherwise.
    template <class T>
    XoDbObjectId add(std::unique_ptr<T> entity, XoDbObjectId block) {
        XoDbObjectId id;
        const XoDbOpened<XoDbBlockTableRecord> owner(block, XoDb::OpenMode::ForWrite);
        if (owner->append(entity.get(), id) == ErrorStatus::Ok)
            entity.release()->close();
        return id;
    }
    // Takes the setter as a member pointer, so that switching off and freezing share one way of
    // opening the layer. The temporary lives to the end of the statement, which keeps the layer
    // open during the call.
    void setLayer(XoDbObjectId layer, ErrorStatus (XoDbLayerTableRecord::*set)(bool), bool on) {
        (*XoDbOpened<XoDbLayerTableRecord>(layer, XoDb::OpenMode::ForWrite).*set)(on);
    }
};

}  // namespace

TEST_F(Streams, PrimitivesAreReducedToLineSegments) {
    const XoGePoint3d corners[] = {{0, 0, 0}, {1, 0, 0}, {1, 1, 0}, {0, 1, 0}};
    // One flag for each edge of the polygon. Two of the four are set, so two segments are
    // expected.
    const uint8_t twoEdges[] = {1, 0, 1, 0};
    // The number of vertices comes first and their indexes follow, which makes 5 numbers for a
    // face with 4 corners.
    const int face[] = {4, 0, 1, 2, 3};
    const struct {
        const char* name;
        std::function<void(ZelStreamVolo&)> draw;
        size_t lines;
    } cases[] = {
        {"open polyline", [&](auto& s) { s.drawPolyline(corners, 4); }, 3},
        {"closed polyline", [&](auto& s) { s.drawPolyline(corners, 4, true); }, 4},
        {"a point", [&](auto& s) { s.drawPolyline(corners, 1); }, 1},
        {"polygon", [&](auto& s) { s.drawPolygon(corners, twoEdges, 4); }, 2},
        {"shell", [&](auto& s) { s.drawShell(4, corners, 5, face); }, 4},
        {"mesh of one cell", [&](auto& s) { s.drawMesh(2, 2, corners); }, 4},
        {"mesh whose cell isn't shown",
         [&](auto& s) {
             // 2 by 2 points make a single cell, so one zero is enough to hide the whole mesh.
             const ZelFaceData none{{0}};
             s.drawMesh(2, 2, corners, &none);
         },
         0},
        {"bound block",
         [&](auto& s) {
             // A corner and three edge vectors give a box, which has 12 edges.
             s.drawBoundBlock({{0, 0, 0}, {1, 0, 0}, {0, 1, 0}, {0, 0, 1}});
         },
         12},
        {"collinear arc",
         [&](auto& s) {
             // No circle passes through three points on one line. The arc becomes two segments,
             // from 0 to 1 and from 1 to 2.
             s.drawCircularArc({0, 0, 0}, {1, 0, 0}, {2, 0, 0});
         },
         2},
        {"endless line",
         [&](auto& s) {
             s.drawXline({0, 0, 0}, {1, 0, 0});
         },
         1},
    };
    for (const auto& c : cases) {
        // Each case has its own Watcher, because lines would otherwise add up from case to case.
        Watcher stream(m_database);
        c.draw(stream);
        EXPECT_EQ(stream.lines.size(), c.lines) << c.name;
    }
}

TEST_F(Streams, TextStrokesDependOnTheString) {
    // Turns a string into plain numbers that can be compared with ==. Each stroke gives the x and
    // y of its start and its end.
    const auto picture = [&](const wchar_t* string) {
        Watcher stream(m_database);
        const XoDbText text({0, 0, 0}, string, {}, 1);
        stream.streamEntity(const_cast<XoDbText*>(&text), false);
        std::vector<std::array<double, 4>> lines;
        for (const auto& line : stream.lines)
            lines.push_back({line.start.x, line.start.y, line.end.x, line.end.y});
        return lines;
    };
    // This comes first because two empty pictures would also be equal, and the last check would
    // then prove nothing.
    EXPECT_FALSE(picture(L"A").empty());
    EXPECT_NE(picture(L"A"), picture(L"B"));
    EXPECT_EQ(picture(L"A"), picture(L"A"));
}

TEST_F(Streams, BlockReferenceStreamsItsContentsWithItsTraits) {
    const auto block = addRecord<XoDbBlockTableRecord>(XoDbTable::Blocks, L"Wheel");
    const auto walls = addRecord<XoDbLayerTableRecord>(XoDbTable::Layers, L"Walls");
    auto circle = std::make_unique<XoDbCircle>(XoGePoint3d(0, 0, 0), XoGeVector3d::kZAxis, 1);
    add(std::move(circle), block);
    auto line = std::make_unique<XoDbLine>(XoGePoint3d(0, 0, 0), XoGePoint3d(1, 0, 0));
    // Neither the colour nor the layer of this line is its own: the colour is by block, and the
    // layer is left at the default. Both have to come from the reference, as colour 3 and layer
    // Walls.
    line->setColor(XoCmColor::byBlock());
    add(std::move(line), block);

    XoDbBlockReference reference({100, 0, 0}, block);
    reference.setDatabaseDefaults(m_database);
    reference.setLayerId(walls);
    reference.setColorIndex(3);
    Watcher even(m_database);
    even.streamEntity(&reference, false);
    // The reference itself, the circle and the line.
    EXPECT_EQ(even.entities, 3);
    ASSERT_EQ(even.arcs.size(), 1u);
    EXPECT_TRUE(even.arcs[0].center().isEqualTo({100, 0, 0}));
    ASSERT_EQ(even.lines.size(), 1u);
    // The line ends at 1,0,0 in the block, and the reference moves it by 100.
    EXPECT_TRUE(even.lines[0].end.isEqualTo({101, 0, 0}));
    EXPECT_EQ(even.lines[0].color, 3) << "by block";
    EXPECT_EQ(even.lines[0].layer, walls) << "layer 0 inside a block";

    // With different factors for X and Y the circle is no longer a circle and can't be passed on
    // as an arc. It arrives as 72 segments, and the line in the block adds one more.
    reference.setScaleFactors({2, 1, 1});
    Watcher uneven(m_database);
    uneven.streamEntity(&reference, false);
    EXPECT_TRUE(uneven.arcs.empty());
    EXPECT_EQ(uneven.lines.size(), 72u + 1);
}

TEST_F(Streams, HiddenLayersAreStreamedButNotDrawn) {
    const auto walls = addRecord<XoDbLayerTableRecord>(XoDbTable::Layers, L"Walls");
    Crate crate;
    crate.setDatabaseDefaults(m_database);
    crate.setLayerId(walls);
    const auto linesOf = [&](bool honourLayers) {
        Watcher stream(m_database);
        stream.setHonourLayers(honourLayers);
        stream.streamEntity(&crate, false);
        // The entity reaches the stream whether or not its layer is visible. What a hidden layer
        // suppresses is the lines.
        EXPECT_EQ(stream.entities, 1);
        return stream.lines.size();
    };
    EXPECT_EQ(linesOf(true), 5u);
    setLayer(walls, &XoDbLayerTableRecord::setOff, true);
    EXPECT_EQ(linesOf(true), 0u);
    // The layer is still off here, but a stream that doesn't honour layers draws the crate all the
    // same.
    EXPECT_EQ(linesOf(false), 5u);
    // The layer is switched on again before it is frozen, so that freezing alone accounts for the
    // next zero.
    setLayer(walls, &XoDbLayerTableRecord::setOff, false);
    setLayer(walls, &XoDbLayerTableRecord::setFrozen, true);
    EXPECT_EQ(linesOf(true), 0u);
}

TEST_F(Streams, HostStreamAppliesPushedTraitsAndRestoresTheContext) {
    XoGiRecorder recorder(m_database);
    {
        // The stream lives in a block of its own, so that the recorder's traits are checked after
        // its destructor has run.
        ZelStreamXoGi stream(m_database, &recorder);
        stream.pushColor(1);
        stream.pushModelTransform(XoGeMatrix3d::translation({5, 0, 0}));
        stream.drawLineSegment({0, 0, 0}, {1, 0, 0});
        stream.drawXline({0, 0, 0}, {0, 1, 0});
        // Undone in reverse order of the pushes. The circle that follows is drawn without the
        // colour and without the shift.
        stream.popModelTransform();
        stream.popColor();
        stream.drawCircle({0, 0, 0}, 2, {0, 0, 1});
    }
    ASSERT_EQ(recorder.records().size(), 3u);
    EXPECT_EQ(recorder.records()[0].traits.color.colorIndex(), 1);
    // The end at x = 1 is shifted by 5 before it is recorded.
    EXPECT_TRUE(recorder.records()[0].points[1].isEqualTo({6, 0, 0}));
    // This stream passes an endless line on as such, whereas the Watcher receives a segment for
    // it.
    EXPECT_EQ(recorder.records()[1].kind, XoGiRecordKind::Xline);
    EXPECT_TRUE(recorder.records()[2].traits.color.isByLayer());
    EXPECT_EQ(recorder.records()[2].kind, XoGiRecordKind::Arc);
    EXPECT_TRUE(recorder.traits().color.isByLayer());
}

TEST_F(Streams, CollectExtentsAndCurves) {
    ZelStreamExtents extents(m_database);
    EXPECT_TRUE(extents.extents().isEmpty());
    // The arc runs from 0 to 3.2 radians and so passes its highest point, y = 10, at a quarter
    // turn. Chords would stay a little below that, which the tolerance of 1e-9 would reveal.
    extents.drawCircularArc(XoGeCircArc3d({0, 0, 0}, {0, 0, 1}, {1, 0, 0}, 10, 0, 3.2));
    // An endless line must not widen the extents: the largest y is still 10 afterwards.
    extents.drawXline({0, 0, 0}, {1, 1, 0});
    EXPECT_NEAR(extents.extents().maxPoint().y, 10, 1e-9) << "the top of the arc, not of its chords";

    for (const bool arcsAsSegments : {false, true}) {
        ZelStreamCurves curves(m_database, arcsAsSegments);
        curves.drawCircle({0, 0, 0}, 1, {0, 0, 1});
        // A segment without length leaves no curve, so the circle alone is counted: as one curve,
        // or as 72 segments.
        curves.drawLineSegment({0, 0, 0}, {0, 0, 0});
        EXPECT_EQ(curves.curves().size(), arcsAsSegments ? 72u : 1u);
    }
}

TEST_F(Streams, CollectBodiesAndFindTheirFaces) {
    ZelStreamBody stream(m_database);
    // The id is used as a key here, and no material is added to the drawing for it.
    const XoDbObjectId stone(7);
    XoGePolyhedron box;
    // The three bits of i choose x, y and z. Vertex 5, for example, has bits 0 and 2 set and lies
    // at 10,0,10.
    for (int i = 0; i < 8; ++i)
        box.vertices.push_back({i & 1 ? 10. : 0, i & 2 ? 10. : 0, i & 4 ? 10. : 0});
    // The tags count the loops from 1. The second loop, 4 5 7 6, consists of the vertices at z =
    // 10, which is why kTop is 2.
    uint8_t tag = 1;
    for (const auto& loop : std::vector<XoGePolyhedron::Loop>{
             {0, 2, 3, 1}, {4, 5, 7, 6}, {0, 1, 5, 4}, {2, 6, 7, 3}, {0, 4, 6, 2}, {1, 3, 7, 5}})
        box.faces.push_back({{loop}, tag++});
    constexpr int kTop = 2;
    ASSERT_TRUE(stream.pushMaterial(stone));
    // A null id is refused and nothing is pushed, so one popMaterial below is enough.
    EXPECT_FALSE(stream.pushMaterial({}));
    stream.drawBody(Ostrel::Body(box));
    stream.pushModelTransform(XoGeMatrix3d::translation({20, 0, 0}));
    stream.drawBody(Ostrel::Body(box));
    stream.popModelTransform();
    stream.popMaterial();
    const XoGePoint3d area[] = {{0, 0, -5}, {1, 0, -5}, {1, 1, -5}};
    // As a filled area the triangle becomes a face, collected after the material has been popped.
    // The same outline without the flag adds nothing.
    stream.drawPolyline(area, 3, true, ZelStreamVolo::kFilledArea);
    stream.drawPolyline(area, 3, true);

    // The stone, and the group without a material that holds the triangle.
    EXPECT_EQ(stream.materialCount(), 2);
    EXPECT_EQ(stream.materialAt(0), stone);
    // Two cubes of 10 by 10 by 10.
    EXPECT_NEAR(stream.quantity(stone), 2000, 1e-9);
    EXPECT_EQ(stream.bodiesOf(stone).size(), 2u);

    ZelBodyFace face;
    bool fits = false;
    // The second box spans x from 20 to 30, so the point lies on its top face. At z = 9 it would
    // be inside the box and on no face.
    ASSERT_TRUE(stream.faceAt({25, 5, 10}, face));
    EXPECT_EQ(face.bodyId, 2);
    EXPECT_EQ(face.tag(), kTop);
    EXPECT_TRUE(face.plane.normal().isEqualTo({0, 0, 1}));
    EXPECT_FALSE(stream.faceAt({25, 5, 9}, face));
    // The face is found by body number and tag, although the point is 2 above it. That distance is
    // reported through fits and isn't a failure, while an unknown tag is.
    ASSERT_TRUE(stream.matchingFace({5, 5, 12}, 1, kTop, face, fits));
    EXPECT_EQ(face.bodyId, 1);
    EXPECT_FALSE(fits);
    EXPECT_FALSE(stream.matchingFace({5, 5, 12}, 1, 77, face, fits));

    // Takes the collected bodies out of the stream and leaves it empty, so the queries have to
    // come before. The 13 faces are 6 for each box and the triangle, and the area is 2 * 600 +
    // 0.5.
    const auto all = stream.takeBody();
    EXPECT_EQ(all.polyhedron().faces.size(), 13u);
    EXPECT_NEAR(all.polyhedron().area(), 1200 + 0.5, 1e-9);
    EXPECT_EQ(stream.materialCount(), 0);
}

TEST(Triangulate, CoversTheAreaWithItsHoles) {
    using Loop = std::vector<XoGePoint3d>;
    const Loop square = {{0, 0, 5}, {10, 0, 5}, {10, 10, 5}, {0, 10, 5}};
    // The same square with extra vertices in the middle of two edges, where three neighbours lie
    // on one line.
    const Loop withStraightVertices = {{0, 0, 5}, {5, 0, 5}, {10, 0, 5}, {10, 5, 5}, {10, 10, 5}, {0, 10, 5}};
    // Holes run clockwise, against the direction of the outer loop.
    const Loop hole = {{2, 2, 5}, {2, 4, 5}, {4, 4, 5}, {4, 2, 5}};
    const Loop otherHole = {{6, 6, 5}, {6, 8, 5}, {8, 8, 5}, {8, 6, 5}};
    // The square without its upper right part of 8 by 8, which leaves 100 - 64 = 36.
    const Loop corner = {{0, 0, 5}, {10, 0, 5}, {10, 2, 5}, {2, 2, 5}, {2, 10, 5}, {0, 10, 5}};
    const struct {
        const char* name;
        std::vector<Loop> loops;
        double area;
    } cases[] = {
        {"square", {square}, 100},
        {"straight vertices", {withStraightVertices}, 100},
        {"L", {corner}, 36},
        {"one hole", {square, hole}, 96},
        {"two", {square, hole, otherHole}, 92},
    };
    for (const auto& c : cases) {
        const auto corners = Zel::triangulate(c.loops);
        double area = 0;
        // Three corners make a triangle. The areas are signed, so a triangle that is turned over
        // lowers the sum.
        for (size_t i = 0; i + 2 < corners.size(); i += 3)
            area += (corners[i + 1] - corners[i]).crossProduct(corners[i + 2] - corners[i]).z / 2;
        EXPECT_NEAR(area, c.area, 1e-9) << c.name;
    }
}
