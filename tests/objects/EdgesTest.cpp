// Where TRIM and other commands find the edges of objects.
#include <array>

#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/db/Spaces.h"
#include "host/db/entities/Lines.h"
#include "host/db/entities/Viewport.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/db/tables/SymbolTables.h"
#include "host/gs/PickEngine.h"
#include "tests/objects/Trial.h"

using EdgesOfEveryKind = Trial;
using Edges = ScriptedProgram;

// These also stop lines where they draw nothing: on the axis of a wall, between the nodes of a layout curve and on the
// hidden edges of a polygon.
static bool isMetOnItsCurve(const XoDbEntity& entity) {
    // isKindOf also holds for derived classes, so whatever is based on these three is left out
    // too.
    return std::ranges::any_of(std::array{L"ZelDbAxialBox", L"ZelDbLayoutCurve", L"ZelDbPolygon"},
                               [&](const wchar_t* name) { return entity.isKindOf(xorxFindClass(name)); });
}

// Sends slanted lines across the box of each entity and asks the pick engine at the points where
// they meet it. An intersection where nothing of the entity can be picked is an edge that is not
// drawn.
TEST_P(EdgesOfEveryKind, LieOnWhatItDraws) {
    make();
    script("%view 0,0,1");
    const XoDbObjectId model = database()->modelSpaceId();
    const XoGsPickEngine engine(model);
    for (const XoDbObjectId id : XoDbOpened<XoDbBlockTableRecord>(model)->entityIds()) {
        const XoDbOpened<XoDbEntity> entity(id);
        XoDbExtents box;
        if (isMetOnItsCurve(*entity) || entity->getGeomExtents(box) != Volo::ErrorStatus::Ok)
            continue;
        const XoGeVector3d size = box.maxPoint() - box.minPoint();
        // The lines start and end 1 outside the box and slope, so they don't run along level
        // edges. In a box from 0,0 to 10,10, the part 0.3 gives a line from -1,3 to 11,7, and 0.8
        // one from -1,8 to 11,2. The part 0.52 is nearly level but misses no side and is not quite
        // horizontal.
        for (const double part : {0.3, 0.52, 0.8}) {
            const XoDbLine line({box.minPoint().x - 1, box.minPoint().y + part * size.y, 0},
                                {box.maxPoint().x + 1, box.maxPoint().y - part * size.y, 0});
            XoArray<XoGePoint3d> points;
            line.intersectWith(entity.get(), XoDbEntity::kExtendNone, points);
            for (const XoGePoint3d& point : points) {
                // The tolerance grows with the object: a flat box of 300 by 400 has a diagonal of
                // 500, which allows 0.0005.
                const auto hits = engine.at(point, 1e-6 * size.length());
                EXPECT_TRUE(std::ranges::any_of(hits, [&](const XoGsHit& hit) { return hit.topEntity() == id; }))
                    << point.x << "," << point.y << "\n"
                    << description();
            }
        }
    }
}

INSTANTIATE_TEST_SUITE_P(Objects, EdgesOfEveryKind, testing::ValuesIn(kObjectKinds),
                         [](const auto& info) { return info.param.name; });

static const std::string kOnLayerA = "LAYER\nMake\nA\n\nLINE\n0,20\n50,20\n\nLAYER\nMake\n0\n\n";
// The block has one line on layer 0 at height 10 and one on layer A at height 20. The first takes
// the layer of the block reference, the second keeps its own, so the height where TRIM stops tells
// which of them counted.
static const std::string kInBlock = kOnLayerA + "LINE\n0,10\n50,10\n\n%block B last last-1\n";

// The upright line at x = 10 is trimmed from above with no edges chosen, so it ends at the highest
// one that counts. An end at 200 means that there was none. With A off, the block leaves the edge
// at 10; with the layer C of its reference off, the line on layer 0 disappears and the one on A
// remains, at 20.
TEST_F(Edges, AreOnlyWhatIsShown) {
    const struct {
        const char* name;
        std::string drawn;
        const char* end;
    } cases[] = {
        {"a grid", "-ZelLayoutGridAdd\nWIdth\n90\nDepth\n90\nXSpacing\n30\nYSpacing\n30\n0,0\n0\n\n", "90, 0"},
        {"a line", kOnLayerA, "20, 0"},
        {"a layer that is off", kOnLayerA + "LAYER\nOFf\nA\n\n", "200, 0"},
        {"a frozen layer", kOnLayerA + "LAYER\nFreeze\nA\n\n", "200, 0"},
        {"a hidden object", kOnLayerA + "%select last\nHIDEOBJECTS\n", "200, 0"},
        {"a hidden line in a block", kInBlock + "INSERT\nB\n0,0\n1\n0\nLAYER\nOFf\nA\n\n", "10, 0"},
        {"a hidden line in a block whose own layer is off",
         kInBlock + "LAYER\nMake\nC\n\nINSERT\nB\n0,0\n1\n0\nLAYER\nMake\n0\n\nLAYER\nOFf\nC\n\n", "20, 0"},
        {"a multi-view block from the front",
         "ZelMvBlock\nHardwire\nAdd\n10,0\n\n\n%view 0,-1,0\nUCS\n3Point\n0,-0.5,0\n1,-0.5,0\n0,-0.5,1\n", "-0.5, 1"},
    };
    for (const auto& c : cases) {
        script("%new\n" + c.drawn + "LINE\n10,-20\n10,200\n\nTRIM\n\n10,150\n\n%show object last\n%expect to (10, " +
               c.end + ")\n%close");
        // HasFailure covers the whole test so far, so the first name that is printed is that of
        // the case that failed.
        EXPECT_FALSE(HasFailure()) << c.name << log();
    }
}

// Such large coordinates are rounded to a millionth, so partitions don't end exactly on their wall.
TEST_F(Edges, AreMetAfterAMoveFromNationalCoordinates) {
    // Partition i stands at x = 137 i and is chosen as the edge at height 1000. The wall line is
    // then picked 60 to the left of it. For i = 2 that is 214, between the partitions at 137 and
    // 274, so each TRIM takes away the next piece and needs the partition to reach the line.
    std::string partitions, trims;
    for (int i = 1; i <= 20; ++i) {
        const std::string x = std::to_string(137 * i), before = std::to_string(137 * i - 60);
        partitions += "LINE\n" + x + ",0\n" + x + ",2500\n\n";
        trims += "TRIM\n" + x + ",1000\n\n" + before + ",0\n\n";
    }
    // The partitions are drawn in a turned coordinate system far from the origin. After the move,
    // the same turn is set up at 0,0, so that the coordinates in the trims fit again.
    script("%new metric\nUCS\n3Point\n3500000000,5400000000\n3500000037,5400000041\n3499999959,5400000037\n" +
           partitions + "LINE\n0,0\n3000,0\n\nUCS\nWorld\nMOVE\nAll\n\n3500000000,5400000000\n0,0\n" +
           "UCS\n3Point\n0,0\n37,41\n-41,37\nZOOM\nExtents\n" + trims + "%reject No edge\n");
    // An edge can also end beside the line that is extended to it.
    script(
        "%new metric\nLINE\n20,-0.0000015\n22,10\n\nLINE\n0,0\n10,0\n\nZOOM\nExtents\nEXTEND\n\n8,0\n\n"
        "%show object last\n%expect to (20, 0, 0)");
}

TEST_F(Edges, AreNotOnLayersThatTheViewportFreezes) {
    const struct {
        const wchar_t* layer;
        std::string drawn;
    } cases[] = {{L"A", kInBlock + "INSERT\nB\n0,0\n1\n0\n"},
                 {L"plan|A", kOnLayerA + "LINE\n0,10\n50,10\n\nSAVEAS\nC:\\plan.dwg\n%close\n%new\nXATTACH\n"
                                         "C:\\plan.dwg\n0,0\n"}};
    for (const auto& c : cases) {
        script("%new\n" + c.drawn + "%viewport\n");
        // The layer plan|A exists only once the file is attached, so it is looked up after the
        // script has run.
        const XoDbObjectId layer = xodbFindRecord(*database(), XoDbTable::Layers, c.layer);
        session().check([&] {
            xoScriptChangeDrawing([&](XoDbDatabase& drawing) {
                const auto onSheet = XoDbOpened<XoDbBlockTableRecord>(drawing.spaces().currentBlock())->entityIds();
                // The viewport is the last entity of the current space, because %viewport came
                // last. Nothing may be drawn in between.
                const XoDbOpened<XoDbViewport> viewport(onSheet.back(), XoDb::OpenMode::ForWrite);
                EXPECT_EQ(viewport->freezeLayersInViewport({layer}), Volo::ErrorStatus::Ok);
            });
        });
        // The layer is frozen in this viewport alone, so the line must be drawn and trimmed inside
        // it, after MSPACE. It passes the line at height 20 and stops at 10.
        script("MSPACE\nLINE\n10,-20\n10,200\n\nTRIM\n\n10,150\n\n%show object last\n%expect to (10, 10, 0)");
    }
}
