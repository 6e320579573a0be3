// Objects that are anchored to the nodes and cells of a grid or a layout curve stay with them while this changes.
#include "base/anchors/Frames.h"
#include "base/anchors/NodeAnchor.h"
#include "base/data/Append.h"
#include "base/entity/MassElem.h"
#include "base/units/Ucs.h"
#include "system/text/Format.h"
#include "tests/layout/LayoutTest.h"

namespace {

// A test puts copies of one small box on the nodes and cells of a host, changes the host, and
// compares the places of the copies before and after. Places are matched by index, so this relies
// on the drawing listing the boxes in the same order each time, also after it was saved and
// reopened.
class AnchoredObjects : public LayoutTest {
protected:
    // A change of a grid whose first line along Y starts at the origin.
    struct Change {
        const char* name;
        std::string grid;   // makes it
        std::string steps;  // change it
        // Nodes and cells are counted together: 3 + 2 stands for three objects on nodes and two in
        // cells.
        size_t lost = 0;    // the objects that have lost their node or cell
        size_t moved = 0;   // those whose lines were moved
    };

    using Places = std::vector<XoGePoint3d>;

    // Copies a small box to every node and every cell of the only grid or layout curve.
    void fillGrid() {
        // The source box stays at -9,-9, away from the host, and is not anchored. It is 0.2 wide,
        // so its right edge is at x = -8.9, where the picks below take it.
        session().check([] {
            auto box = std::make_unique<ZelDbMassElem>();
            box->setSize(0.2, 0.2, 0.2);
            box->setLocation({-9, -9, 0});
            Zel::appendToCurrentSpace(std::move(box));
        });
        const XoDbObjectId host = layoutObjects().front();
        const bool isVolume = host.isKindOf(ZelDbLayoutGrid3d::desc());
        play("ZOOM Extents ZelNodeAnchorCopyTo -8.9,-9 0,1");
        // Hosts that are not cell hosts get objects on their nodes alone.
        if (host.isKindOf(ZelDbCellHost::desc()))
            play((isVolume ? "ZelVolumeAnchorCopyTo" : "ZelCellAnchorCopyTo") + std::string(" -8.9,-9 0,1"));
    }

    // Leaves out the source box of fillGrid(), which would not follow the host. An object whose
    // host was erased is still in the list as long as it reports an anchor;
    // AreNotMirroredByAnyGrid depends on this.
    XoDbObjectIdArray boxes() const {
        XoDbObjectIdArray anchored = Zel::objectsOfClass(database(), ZelDbMassElem::desc());
        std::erase_if(anchored, [](XoDbObjectId id) { return !XoDbOpened<ZelDbMassElem>(id)->isAnchored(); });
        return anchored;
    }

    // Element i is the place of boxes()[i]. Comparing places and not ids lets a test go on after
    // saveAndReopen(), when the former ids belong to a closed document.
    Places places() const {
        Places all;
        for (const XoDbObjectId id : boxes())
            all.push_back(XoDbOpened<ZelDbMassElem>(id)->location());
        return all;
    }

    // Makes the steps that follow work from what the file holds. A failing ASSERT returns from
    // this helper but not from the test that called it.
    void saveAndReopen() {
        const std::wstring path = session().home() + L"/grid" + std::to_wstring(++m_saves) + L".dwg";
        ASSERT_EQ(database()->saveAs(path.c_str()), Volo::ErrorStatus::Ok);
        ASSERT_EQ(session().closeDocument(document()), Volo::ErrorStatus::Ok);
        ASSERT_TRUE(session().openDocument(path.c_str()));
    }

    // Counts the indices at which `after` is not `before` shifted by `by`, within 1e-6. Lists of
    // different lengths start at 999, so an object that has disappeared or was added fails against
    // the small counts that the tests expect, even against 0.
    static size_t countMoved(const Places& before, const Places& after, const XoGeVector3d& by = {}) {
        size_t count = before.size() == after.size() ? 0 : 999;
        for (size_t i = 0; i < before.size() && i < after.size(); ++i)
            count += (before[i] + by).distanceTo(after[i]) > 1e-6;
        return count;
    }

private:
    int m_saves = 0;
};

// Three lines each way, 3 apart.
const std::string kRectangular = "ZelLayoutGridAdd WIdth 6 Depth 6 XSpacing 3 YSpacing 3 0,0 0 . ";
// The rings are at 0, 3 and 6 and the rays at 0, 45 and 90 degrees, so three nodes share the
// centre.
const std::string kRadial = "ZelLayoutGridAdd @Shape=1 Radius 6 XSpacing 3 Angle 90 Bay 45 0,0 0 . ";
// Single lines can be added or removed after this, which a repeating axis does not accept. The
// lines keep their places when the mode changes.
const std::string kManual = "$0 ZelLayoutGridXMode . $0 ZelLayoutGridYMode . ";
const std::string kSecond = "ZelLayoutGridAdd WIdth 6 Depth 6 XSpacing 3 YSpacing 3 50,0 0 . $1 ZelLayoutGridXMode . ";
// Three lines on each of the three axes make 27 nodes and 8 cells.
const std::string kVolume = "ZelGridVolumeAdd WIdth 6 Depth 6 Height 6 XSpacing 3 YSpacing 3 ZSpacing 3 0,0 0 . ";
// The same lines as in kRectangular, drawn one by one, so that the counts for 9 nodes and 4 cells
// hold here too.
const std::string kCustom =
    "LINE 0,0 0,6 . LINE 3,0 3,6 . LINE 6,0 6,6 . LINE 0,0 6,0 . LINE 0,3 6,3 . LINE 0,6 6,6 . "
    "ZelCustomLayoutGridAdd All . Yes ";

TEST_F(AnchoredObjects, StayOnTheirLinesWhileTheGridChangesAndFollowItAfterwards) {
    // The boundary passes between the lines at 3 and 6 and hides a part of the grid, whose objects
    // still have to keep their places.
    const std::string clip = "RECTANG -1,-1 4,7 ZelLayoutGridClip Set 0,1 . -1,5 . ";
    // Lines at 0, 3 and 6 become 0, 2, 4 and 6 when the bay is 2: two lines move with three nodes
    // each and two columns with two cells each, 2 * 3 + 2 * 2. Removing the manual line at 6 loses
    // its three nodes and two cells. If the command just before added a line at 5, that line takes
    // them over and they move instead. With another command in between, the three nodes are lost,
    // while the two cells now span 3 to 5 and move.
    const Change changes[] = {
        {"one more bay along X", kRectangular, "$0 ZelLayoutGridDims 9 6"},
        {"along both axes, and back again", kRectangular, "$0 ZelLayoutGridDims 9 12 $0 ZelLayoutGridDims 6 6"},
        {"the width in the palette", kRectangular, "$0 ZelLayoutGridProps @Width=12 ^"},
        {"lines by hand", kRectangular,
         kManual + "$0 ZelLayoutGridXAdd 9 $0 ZelLayoutGridYAdd 7 $0 ZelLayoutGridXAdd 8"},
        {"and repeated again", kRectangular,
         kManual + "$0 ZelLayoutGridYAdd 9 $0 ZelLayoutGridDims 12 9 "
                   "$0 ZelLayoutGridXMode Repeat 0 0 3 $0 ZelLayoutGridYMode Repeat 0 0 3"},
        {"a line is added by hand before they are repeated again", kRectangular,
         kManual + "$0 ZelLayoutGridXAdd 1 $0 ZelLayoutGridXMode Repeat 0 0 3"},
        {"the first line is removed and comes back", kRectangular,
         kManual + "$0 ZelLayoutGridXRemove 1 $0 ZelLayoutGridXMode Repeat 0 0 3"},
        {"a line is added by hand before they are counted in the palette", kRectangular,
         kManual + "$0 ZelLayoutGridXAdd 1 $0 ZelLayoutGridProps @XBayCount=2 ^"},
        {"a line is added to evenly spaced ones before they are repeated again", kRectangular,
         "$0 ZelLayoutGridXMode Space 0 0 $0 ZelLayoutGridXAdd 1 $0 ZelLayoutGridXMode Repeat 0 0 3"},
        {"volume: a level is added by hand before they are repeated again", kVolume,
         "$0 ZelGridVolumeZMode . $0 ZelGridVolumeZAdd 1 $0 ZelGridVolumeZMode Repeat 3"},
        {"another bay size keeps the third line the third", kRectangular, "$0 ZelLayoutGridXMode Repeat 0 0 2", 0,
         2 * 3 + 2 * 2},
        {"wider bays, and what is on the last line stays on it", kRectangular, "$0 ZelLayoutGridXMode Repeat 0 0 6", 2,
         3 + 2},
        {"more bays in the same width move the inner lines", kRectangular,
         "$0 ZelLayoutGridProps @XBayCount=4 @XBayCount=3 @XBayCount=4 ^", 0, 3 + 4},
        {"radial: one more ring and ray", kRadial, "$0 ZelLayoutGridDims 9 135"},
        {"clipped", kRectangular + clip, "$0 ZelLayoutGridDims 9 6"},
        {"clipped later", kRectangular, "$0 ZelLayoutGridDims 9 6 " + clip},
        {"custom: lines beyond it", kCustom,
         "LINE 9,0 9,6 . LINE 6,3 9,3 . ZelCustomLayoutGridAddLines 0,1 9,1 8,3 . Yes"},
        {"volume: one more bay each way", kVolume, "$0 ZelGridVolumeDims 9 9 9"},
        {"volume: one line", kVolume, "$0 ZelGridVolumeXMode . $0 ZelGridVolumeXAdd 9"},
        {"a line is removed", kRectangular, kManual + "$0 ZelLayoutGridXRemove 6", 3 + 2},
        {"a line is moved by hand", kRectangular, kManual + "$0 ZelLayoutGridXAdd 5 $0 ZelLayoutGridXRemove 6", 0,
         3 + 2},
        {"a line is removed after one was added on its neighbour", kRectangular,
         kManual + "$0 ZelLayoutGridXAdd 6 $0 ZelLayoutGridXRemove 3", 3 + 2, 2},
        {"a line is removed some time after another was added", kRectangular,
         kManual + "$0 ZelLayoutGridXAdd 5 LINE 50,0 60,0 . $0 ZelLayoutGridXRemove 6", 3, 2},
        {"a line is removed after one was added to the other axis", kRectangular,
         kManual + "$0 ZelLayoutGridXAdd 5 $0 ZelLayoutGridYAdd 5 $0 ZelLayoutGridXRemove 6", 3, 3},
        {"a line is removed after one was added to another grid", kRectangular,
         kManual + "$0 ZelLayoutGridXAdd 5 " + kSecond + "$1 ZelLayoutGridXAdd 5 $0 ZelLayoutGridXRemove 6", 3, 2},
        {"a line of two grids is moved by hand", kRectangular,
         kManual + kSecond + "$01 ZelLayoutGridXAdd 5 $01 ZelLayoutGridXRemove 6", 0, 3 + 2},
        {"the line that was added last has objects of its own", kRectangular + kManual + "$0 ZelLayoutGridXAdd 5 ",
         "$0 ZelLayoutGridXRemove 6", 3 + 2},
        {"custom: a line is removed", kCustom, "ZelCustomLayoutGridRemoveLines 6,1 .", 3 + 2},
        {"volume: a level is removed", kVolume, "$0 ZelGridVolumeZMode . $0 ZelGridVolumeZRemove 6", 9 + 4},
    };
    for (const Change& c : changes) {
        SCOPED_TRACE(c.name);
        session().newDocument(true);
        play(c.grid);
        fillGrid();
        const Places before = places();
        // If nothing had been copied, the expected counts of 0 would be met by an empty list.
        ASSERT_GT(before.size(), 4u);
        play(c.steps);
        const Places changed = places();
        // When lines at 5 were added to both axes and 6 is removed from X, the upper cells have
        // moved along Y and the right ones along X. That is three of four cells, as one is in both
        // groups.
        EXPECT_EQ(countMoved(before, changed), c.moved);
        // Takes back and repeats the last command, so that the anchors are also tested in the
        // state that undo and redo leave behind.
        play("UNDO 1 REDO");
        saveAndReopen();
        // Only the grid is moved. What still has its node or cell goes along by 100, and what has
        // lost it stays behind and is counted.
        play("$0 MOVE 0,0 0,100");
        EXPECT_EQ(countMoved(changed, places(), {0, 100, 0}), c.lost);
        // Grid and objects are moved together here. The shift must reach every object exactly
        // once, whether it follows the grid or has lost its node.
        play("U MOVE All . 0,0 1,100");
        EXPECT_EQ(countMoved(changed, places(), {1, 100, 0}), 0);
    }
}

// An axis that ends a little short of another one meets it in feet, but not in millimetres.
TEST_F(AnchoredObjects, KeepTheirNodesWhenTheUnitChanges) {
    const std::string toFeet = "-ZelDwgUnits 2 . . . . . . ", toMillimetres = "-ZelDwgUnits 3 . . . . . . ";
    const struct {
        const char* name;
        std::string change;
        size_t lost;  // the objects that have lost their node
    } cases[] = {{"another unit", toMillimetres, 1}, {"and back", toMillimetres + toFeet, 0}};
    for (const auto& c : cases) {
        session().newDocument(true);
        // The gap between 60 and 60.00001 is 0.00001 feet, which becomes 0.003048 millimetres. The
        // junction at 60,30 is therefore a node in one unit and not in the other.
        play(toFeet +
             "LINE 60,0 60,60 . LINE 60.00001,30 90,30 . LINE 0,0 60,0 . LINE 0,60 60,60 . LINE 0,0 0,60 . "
             "ZelCustomLayoutGridAdd All . Yes ");
        fillGrid();
        play(c.change);
        // Taken after the change of unit, so that the scaling does not count as movement.
        const Places before = places();
        // Four corners and the junction are the five nodes, and the closed outline is the one
        // cell. The object without a node must still be there.
        EXPECT_EQ(before.size(), 5u + 1) << c.name;
        play("$0 MOVE 0,0 0,100");
        EXPECT_EQ(countMoved(before, places(), {0, 100, 0}), c.lost) << c.name;
    }
}

// Meanwhile, another node can be where the missing one was.
TEST_F(AnchoredObjects, GoBackToTheirNodeAsSoonAsItIsThereAgain) {
    // A layout curve stays on its base, so the base is moved instead. The pick at 0,0.5 is midway
    // between the nodes at 0 and 1 and misses the boxes on them.
    const std::string moveBase = "MOVE 0,0.5 . 0,0 0,100";
    const struct {
        const char* name;
        std::string host, change, changeBack, move = "$0 MOVE 0,0 0,100";
    } cases[] = {
        {"wider bays", kRectangular, "$0 ZelLayoutGridXMode Repeat 0 0 6", "$0 ZelLayoutGridXMode Repeat 0 0 3"},
        {"wider bays, twice", kRectangular + "$0 ZelLayoutGridXMode Repeat 0 0 1.5 ",
         "$0 ZelLayoutGridXMode Repeat 0 0 2 $0 ZelLayoutGridXMode Repeat 0 0 3",
         "$0 ZelLayoutGridXMode Repeat 0 0 1.5"},
        {"higher levels", kVolume, "$0 ZelGridVolumeZMode Repeat 6", "$0 ZelGridVolumeZMode Repeat 3"},
        {"fewer nodes on a curve", "LINE 0,0 0,4 . ZOOM Extents ZelLayoutCurveAdd 0,2 Space 0 0 5 ",
         "$0 ZelLayoutCurveProps @Nodes=3 ^", "$0 ZelLayoutCurveProps @Nodes=5 ^", moveBase},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        session().newDocument(true);
        play(c.host);
        fillGrid();
        const Places before = places();
        ASSERT_GT(before.size(), 4u);
        // The host moves while nodes are missing: lines at 0, 3 and 6 have become 0 and 6, for
        // example. An object that was left behind has to make up for the 100 when its node
        // returns.
        play(c.change + " UNDO 1 REDO " + c.move);
        saveAndReopen();
        play(c.changeBack);
        EXPECT_EQ(countMoved(before, places(), {0, 100, 0}), 0);
    }
}

// An object 3 above a grid keeps this height when it is moved in plan, and follows the grid from
// there.
TEST_F(AnchoredObjects, StayOnTheirStoreyAndFollowFlatGridsInPlan) {
    const struct {
        const char* name;
        std::string grid, turn;  // `turn` leaves the UCS in the plane of the grid
    } cases[] = {
        {"rectangular", kRectangular, ""},
        {"radial", kRadial, ""},
        {"custom", kCustom, ""},
        {"upright", kRectangular, "UCS 3Point 0,0,0 0,1,0 0,0,1 ROTATE All . 0,0 90 UCS 3Point 0,0,0 0,0,1 0,1,0"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        session().newDocument(true);
        play(c.grid);
        fillGrid();
        // In the upright case, the grid is turned into the world XZ plane and the UCS is laid into
        // it. Its Z axis then points along world -Y, so a height of 3 is 0,-3,0 in world
        // coordinates.
        play(c.turn);
        Places expected = places();
        for (const XoGePoint3d& place : places())
            expected.push_back(place + Zel::ucsToWcs(XoGeVector3d(0, 0, 3)));
        for (const char* const step : {"COPY 0,0,0 0,0,3", "MOVE 0,0 500,0", "MOVE 0,0 -500,0"}) {
            // Selected anew for each step, because the moves must also take the copies that the
            // first step made.
            session().feed(Token::select(boxes()));
            play(step);
        }
        EXPECT_EQ(countMoved(expected, places()), 0);
        play("$0 MOVE 0,0,0 7,8,9");
        EXPECT_EQ(countMoved(expected, places(), Zel::ucsToWcs(XoGeVector3d(7, 8, 9))), 0);
    }
}

// The axes of a grid that was made of linework are left-handed.
TEST_F(AnchoredObjects, AreNotMirroredByAnyGrid) {
    for (const std::string& grid : {kRectangular, kRadial, kCustom, kVolume}) {
        session().newDocument(true);
        play(grid);
        fillGrid();
        // A negative determinant means that the axes of the object are left-handed, that is,
        // mirrored.
        const auto countMirrored = [&] {
            return std::ranges::count_if(
                boxes(), [](XoDbObjectId id) { return XoDbOpened<ZelDbMassElem>(id)->localToWorld().det() < 0; });
        };
        // An empty list would have no mirrored objects either.
        ASSERT_GT(boxes().size(), 4u);
        EXPECT_EQ(countMirrored(), 0) << grid;
        const auto change = [&](const char* typed) {
            session().feed(Token::select(boxes()));
            play(typed);
            EXPECT_EQ(countMirrored(), 0) << grid << typed;
        };
        change("ZelAnchorSetRotation 0 0 30");
        change("ZelAnchorSetNormal 0,0,1");
        play("U $0 ERASE");  // takes the host's axes again, then erases the grid
        saveAndReopen();
        // Gives the boxes a new grid in the same place, whose node at 3,0 they can be anchored to.
        play(kRectangular + "ZOOM Extents");
        change("ZelNodeAnchorSetNode 3,0");  // although the former grid is missing
    }
}

// Several nodes of a radial grid are at its centre.
TEST_F(AnchoredObjects, OnLeadersCanBeMovedNearTheirNodeEvenIfOthersAreThere) {
    play(kRadial);
    fillGrid();
    // The copies on leaders come after the objects on nodes and in cells, so their indices start
    // here.
    const size_t onNodes = boxes().size();
    play("ZelLeaderAnchorCopyTo -8.9,-9 0,1");
    const XoDbObjectIdArray all = boxes();
    ASSERT_GT(all.size(), onNodes);
    for (size_t i = onNodes; i < all.size(); ++i) {
        // Declared outside the block below, so that the box and its host are no longer held open
        // when MOVE runs.
        XoGePoint3d node;
        {
            const XoDbOpened<ZelDbMassElem> label(all[i]);
            const ZelOpenedAnchor<ZelDbNodeAnchor> anchor(*label);
            // The node is taken from the host and index of the anchor, because a place at the
            // centre would not tell which of the nodes there is meant.
            XoDbOpened<ZelDbNodeHost>(anchor->hostId())->nodePoint(anchor->hostIndex(), node);
        }
        const XoGePoint3d from = places()[i], to = node + XoGeVector3d(0.1, 0.05, 0);
        // Selected by id, as a pick near the centre could take another object.
        session().feed(Token::select({all[i]}));
        session().type(xoFormat(L"MOVE\n%.9f,%.9f\n%.9f,%.9f\n", from.x, from.y, to.x, to.y));
        run();
        EXPECT_TRUE(Zel::isSamePlace(places()[i], to)) << i;
    }
}

}  // namespace
