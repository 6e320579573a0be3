/*
 * Takes small models through sectioning and compares the finished lines with values that can be
 * worked out by hand. Tests build objects, pass them to elevation or generate, and read the result
 * as text, in which a component number is followed by its line count and total length. Two tests
 * call the classifying and the merging step directly instead. Others change, move, undo or save
 * the drawing, and check that a result notices the change, finds its edited lines again and keeps
 * its place.
 */
#include "base/app/Application.h"
#include "base/app/Settings.h"
#include "base/blocks/MvBlockDef.h"
#include "base/blocks/MvBlockRef.h"
#include "base/display/CollectingStreams.h"
#include "graphics/sections/MaterialMerge.h"
#include "graphics/sections/SectionLinework.h"
#include "host/db/entities/Faces.h"
#include "system/ui/UiScript.h"
#include "tests/graphics/sections/SectionTest.h"
#include "tests/support/Boxes.h"
#include "tests/support/ProfileText.h"
#include "util/documents/SysVarStack.h"

namespace {

using LineworkTest = SectionTest;
using StyleComponent = ZelDbSection2dStyle::Component;

TEST_F(LineworkTest, ElevationShowsHiddenLinesOnlyWhenTheStyleAsks) {
    // Seen along y, the boxes cover x 2 to 12, z 0 to 10 and x 8 to 18, z 5 to 15. The nearer one
    // shows 4 lines of total length 40. Of the farther one 6 + 10 + 10 + 5 = 31 stay visible,
    // which makes 8 lines and 71.
    const XoDbObjectIdArray boxes = {addBox({2, 5, 0}, {10, 10, 10}), addBox({8, 20, 5}, {10, 10, 10})};
    XoDbObjectId result = elevation(boxes);
    EXPECT_EQ(summaryOf(result), "3:8/71");
    EXPECT_EQ(read(result)->layer(), L"A-ELEV");
    EXPECT_TRUE(XoGePoint2d(m_extents.minX, m_extents.minY).isEqualTo({2, 0}));
    EXPECT_TRUE(XoGePoint2d(m_extents.maxX, m_extents.maxY).isEqualTo({18, 15}));

    write<ZelDbSection2dStyle>(style())->setShowsHidden(true);
    Zelu::setSysVar(L"ZELENABLESECTIONCLEANUP", 1);
    result = elevation(boxes);
    // The nearer box covers 4 of the farther one's bottom edge and 5 of its left edge, hence 2
    // lines and 9. The back outlines of both boxes are hidden as well, but they fall on lines that
    // are already there and must not be counted again.
    EXPECT_EQ(summaryOf(result), "1:2/9 3:8/71");
    EXPECT_GE(findLine(result, {8, 5}, {12, 5}), 0);
}

TEST_F(LineworkTest, CutsAndElevationsAreTheSameWhereverTheModelStands) {
    const XoDbObjectId merging = addMaterial(L"Concrete", true), plain = addMaterial(L"Brick", false);
    const XoDbObjectId seeThrough = addMaterial(L"Steel", false, true);
    // The two boxes stand side by side and measure 20 by 10 together: 60 around as one shape, 2 *
    // 40 = 80 as two. With y = 5 they are behind the plane at y = 0, with y = -5 the plane cuts
    // them. Component 13 has 60 even when the material does not merge, because it follows the
    // outside of the whole cut.
    const auto twoBoxes = [](double y, XoDbObjectId material) {
        const XoDbObjectId turned = withMaterial(addBox({10, y, 0}, {10, 10, 10}), material);
        write<ZelDbMassElem>(turned)->setRotation(std::numbers::pi);  // so that faces of different tags meet
        return XoDbObjectIdArray{withMaterial(addBox({0, y, 0}, {10, 10, 10}), material), turned};
    };
    const auto tube = [] {
        auto element = std::make_unique<ZelDbMassElem>();
        element->setExtrusion(profileOf("0,0 10,0 10,10 0,10 / 3,3 3,7 7,7 7,3"), 10);
        // Local z points to -y and starts at y = 5, so the extrusion of 10 ends at y = -5 and the
        // plane cuts it halfway.
        element->setCoordinateSystem(XoGeMatrix3d().setCoordSystem({0, 5, 0}, {1, 0, 0}, {0, 0, 1}, {0, -1, 0}));
        return add(std::move(element));
    };
    // The face crosses y = 0 at x = 3. There it gives one cut line of height 5, and the part
    // behind the plane, x 3 to 6, adds 3 + 3 + 5 = 11 in three lines.
    const auto slantedFace = [] {
        return add(std::make_unique<XoDbFace>(XoGePoint3d(0, -4, 0), XoGePoint3d(6, 4, 0), XoGePoint3d(6, 4, 5),
                                              XoGePoint3d(0, -4, 5)));
    };
    using Ids = XoDbObjectIdArray;
    const struct {
        const char* name;
        std::function<Ids()> make;
        const char* expected;
    } cases[] = {
        {"a cut box",
         [] {
             // The same outline of 40 is expected twice, as cut lines in component 0 and as the
             // outer boundary in component 13.
             return Ids{addBox({0, -5, 0}, {10, 10, 10})};
         },
         "0:4/40 13:4/40"},
        {"a box that starts in the plane",
         [] {
             // Touching the plane is not being cut: the face at y = 0 gives ordinary lines of the
             // first zone and nothing in 0 or 13.
             return Ids{addBox({0, 0, 0}, {10, 10, 10})};
         },
         "3:4/40"},
        {"boxes in front",
         [] {
             // The first box ends exactly in the plane and must leave no line, so only the unit
             // box behind it counts.
             return Ids{addBox({0, -10, 0}, {10, 10, 10}), addBox({0, 3, 0}, {1, 1, 1})};
         },
         "3:4/4"},
        {"a cut hides, its hole does not",
         [&] {
             // The cut covers x 0 to 3 and 7 to 10 of the line behind it. What remains is 2 on the
             // left, 4 seen through the hole and 2 on the right, so 3 lines and 8. The boundary of
             // 40 goes to component 13 and that of the hole, 4 * 4 = 16, to 14; component 0 holds
             // both, 56.
             return Ids{tube(), addLine({-2, 9, 5}, {12, 9, 5})};
         },
         "0:8/56 3:3/8 13:4/40 14:4/16"},
        {"one material that merges", [&] { return twoBoxes(5, merging); }, "3:4/60"},
        {"one that does not", [&] { return twoBoxes(5, plain); }, "3:8/80"},
        {"cut, merging", [&] { return twoBoxes(-5, merging); }, "0:4/60 13:4/60"},
        {"cut, not merging", [&] { return twoBoxes(-5, plain); }, "0:8/80 13:4/60"},
        {"a material that shows its hidden lines",
         [&] {
             // Both smaller boxes are behind the wall, but only the one with the see-through
             // material may show. Its front and back outlines have 4 lines of length 1 each, which
             // gives 8/8. The box with edges of 2 adds nothing.
             return Ids{addBox({0, 1, 0}, {10, 1, 10}), withMaterial(addBox({2, 5, 2}, {1, 1, 1}), seeThrough),
                        addBox({6, 5, 6}, {2, 2, 2})};
         },
         "1:8/8 3:4/40"},
        {"a line through the plane",
         [] {
             // The line meets the plane at x = 2, and only the part behind it, x 2 to 8, is drawn.
             return Ids{addLine({0, -2, 0}, {8, 6, 0})};
         },
         "3:1/6"},
        {"a face through the plane", [&] { return Ids{slantedFace()}; }, "0:1/5 3:3/11"},
    };
    std::vector<Placement> places = placements();
    // A mirroring reverses handedness, which moving and turning cannot do, so it is tested as a
    // placement of its own.
    places.push_back({"mirrored", XoGeMatrix3d::mirroring({}, {1, 0, 0})});
    for (const Placement& place : places)
        for (const auto& c : cases) {
            // Objects are made anew for each placement, because transformBy changes them for good.
            // Those of earlier rounds are not passed to elevation.
            const Ids objects = c.make();
            for (const XoDbObjectId id : objects)
                write(id)->transformBy(place.matrix);
            EXPECT_EQ(summaryOf(elevation(objects, addSource(place.matrix))), c.expected)
                << c.name << ", " << place.name;
        }
}

TEST_F(LineworkTest, ZonesKeyColoursAndObjectPropertiesReachTheResult) {
    const XoDbObjectId source = addSource(), red = addLayer(L"Red", 1);
    ASSERT_EQ(write<ZelDbSectionSource>(source)->setSubdivisions({10, 20}), ErrorStatus::Ok);
    // The front faces stand at y = 5, 10 and 30, and the subdivisions at 10 and 20. So the lines
    // fall into components 3, 4 and 5, and a face exactly on a subdivision belongs to the zone
    // behind it. The first box reaches back to y = 25, but its edges along y are seen as points
    // and add nothing to the other zones.
    const XoDbObjectIdArray boxes = {addBox({0, 5, 0}, {1, 20, 1}), addBox({2, 10, 0}, {2, 1, 2}),
                                     addBox({5, 30, 0}, {3, 1, 3})};
    write(boxes[0])->setLayerId(red);
    EXPECT_EQ(summaryOf(elevation(boxes, source)), "3:4/4 4:4/8 5:4/12");

    // The style component asks for colour 1, which the first box gets from its layer. Its 4 lines
    // therefore leave component 3 for 15 and carry the number 25, while the other two boxes keep
    // their zones.
    write<ZelDbSection2dStyle>(style())->setComponents({{StyleComponent::kFirstZone, XoCmColor::ofIndex(1), 25}});
    write<ZelDbSection2dStyle>(style())->setKeepsObjectProperties(true);
    const XoDbObjectId result = elevation(boxes, source);
    EXPECT_EQ(summaryOf(result), "4:4/8 5:4/12 15:4/4");
    const ZelSectionLine line = read<ZelDbSection2dResult>(result)->lines().at(findLine(result, {0, 0}, {1, 0}));
    EXPECT_EQ(line.number, 25);
    ASSERT_TRUE(line.traits);
    EXPECT_EQ(line.traits->layer, red);
}

TEST_F(LineworkTest, ClassifiesByCodeUnlessAStyleComponentCatchesTheLine) {
    ZelDbSection2dStyle style;
    // The first entry catches cut lines and the third zone in colour 1, the second catches hidden
    // lines in colour 2. The last values decide where a caught line goes: 3 leads to component 2,
    // and 25 to component 15.
    style.setComponents({{StyleComponent::kCutLines | StyleComponent::kFirstZone << 2, XoCmColor::ofIndex(1), 3},
                         {StyleComponent::kHiddenLines, XoCmColor::ofIndex(2), 25}});
    // Without a match the marker decides: 50003 gives component 3 + 2 = 5, and 4 gives 6 even in
    // colour 1, as the mask holds only the third zone. A caught line has kind 0, though the same
    // marker 101000 has kind 2 otherwise. A hidden line needs a style component or a material that
    // shows it, and for 50001 the material is not enough.
    const struct {
        int color;
        int64_t marker;
        bool isHidden, materialShowsHidden;
        int component, kind;  // component -1: dropped
    } cases[] = {
        {7, 101000, false, false, 0, 2}, {7, 50003, false, false, 5, 1},  {7, 1002, false, false, 14, 0},
        {7, 11, false, false, -1, 0},    {1, 101000, false, false, 2, 0}, {1, 3, false, false, 2, 0},
        {1, 4, false, false, 6, 0},      {2, 50001, true, false, 15, 0},  {7, 1, true, false, -1, 0},
        {7, 1, true, true, 1, 0},        {7, 50001, true, true, -1, 1},
    };
    for (const auto& c : cases) {
        ZelSectionLine line;
        const bool isKept = classifySectionSegment(style, {.color = XoCmColor::ofIndex(c.color), .marker = c.marker},
                                                   c.isHidden, c.materialShowsHidden, line);
        EXPECT_EQ(isKept ? line.component : -1, c.component) << c.marker;
        // The kind is compared for dropped lines too, as the last case expects 1 there.
        EXPECT_EQ(line.kind, c.kind) << c.marker;
    }
}

TEST_F(LineworkTest, MergingNeverLosesABody) {
    const XoDbObjectId material = addMaterial(L"Concrete", true, true);
    const auto representation = read<ZelDbDispRep>(Zel::materialRepresentation(sectionSet()));
    // Three unit cubes in a row become one body. Six faces mean that the touching faces are gone
    // and the sides in one plane are joined, while 3 * 6 = 18 mean that the cubes were only put
    // together. A limit of 0 forces the latter, but only with the new algorithm.
    const struct {
        const char* name;
        int limit;
        bool usesNewAlgorithm, isFirstOpen;
        size_t items;
        int facesOfLast;
    } cases[] = {
        {"united", 500, true, false, 1, 6},
        {"above the limit only combined", 0, true, false, 1, 18},
        {"the old algorithm has no limit", 0, false, false, 1, 6},
        {"a union fails", 500, true, true, 2, 6},
        {"a union fails under the old algorithm", 500, false, true, 2, 6},
    };
    for (const auto& c : cases) {
        ZelSectionItems items;
        for (const double x : {0.0, 1.0, 2.0}) {
            XoGePolyhedron shape = boxBody({{x, 0, 0}, {x + 1, 1, 1}}).polyhedron();
            // Without one face the cube at x = 0 is no closed solid, so it must stay an item of
            // its own while the other two unite.
            if (c.isFirstOpen && x == 0)
                shape.faces.pop_back();
            items.push_back(std::make_unique<ZelSectionItem>());
            items.back()->graphics = ZelSectionItem::Body{ZelSolidBody(Ostrel::Body(shape))};
            items.back()->traits.material = material;
        }
        ZelSectionMergeCommonMaterialMap map;
        map.faceCountLimit = c.limit;
        map.usesNewAlgorithm = c.usesNewAlgorithm;
        XoDbObjectIdArray showingHidden;
        // Testing before decrementing visits the last index down to 0 without wrapping the
        // unsigned value. Going backwards also keeps the smaller indexes valid if an item at or
        // after the current one is removed.
        for (size_t index = items.size(); index-- > 0;)
            map.addItem(*representation, items, index, showingHidden);
        map.finish();
        // Must hold before the last item is read below, hence the assertion that ends the test.
        ASSERT_EQ(items.size(), c.items) << c.name;
        const Ostrel::Body& last = std::get<ZelSectionItem::Body>(items.back()->graphics).solid.facetBody();
        EXPECT_EQ(last.faceCount(), c.facesOfLast) << c.name;
        // One remaining item holds all three cubes, 4 - 1 = 3. With two items the last one holds
        // the two closed cubes, 4 - 2 = 2.
        EXPECT_NEAR(last.volume(), 4.0 - c.items, 1e-9) << c.name;
        // Three items share the material, yet it may be listed only once.
        EXPECT_EQ(showingHidden, XoDbObjectIdArray{material}) << c.name;
    }
}

TEST_F(LineworkTest, EditsFindTheirLinesAgainOrStayInACopy) {
    const XoDbObjectId still = addBox({0, 5, 0}, {4, 4, 4}), moving = addBox({10, 5, 0}, {4, 4, 4});
    const XoDbObjectId result = elevation({still, moving});
    write<ZelDbSection2dResult>(result)->setLocation({100, 0, 0});
    // Lines are looked up in the result's own coordinates, so moving the result to x = 100 does
    // not change the points given here. The assertion leaves only this lambda, not the test.
    const auto edit = [&](const XoGePoint2d& start, const XoGePoint2d& end, int16_t component) {
        const int line = findLine(result, start, end);
        ASSERT_EQ(write<ZelDbSection2dResult>(result)->editLine(line, component), ErrorStatus::Ok);
    };
    // This is the top edge of the box that stays, so the edit can be found again after every
    // update below.
    edit({0, 4}, {4, 4}, ZelSectionComponent::kHiddenLines);
    inCommand([&] { write(moving)->transformBy(XoGeMatrix3d::translation({1, 0, 0})); });
    EXPECT_EQ(stateOf(result), ZelDbSection2dResult::kOutOfDate);
    generate({}, result, L"\n");
    EXPECT_EQ(stateOf(result), ZelDbSection2dResult::kCurrent);
    EXPECT_EQ(read<ZelDbSection2dResult>(result)->editCount(), 1);
    EXPECT_TRUE(read<ZelDbSection2dResult>(result)->location().isEqualTo({100, 0, 0}));
    // The result is updated in place: it is still the last entity, so neither a new section nor a
    // copy was added.
    EXPECT_EQ(entitiesOf().back(), result);
    EXPECT_FALSE(said(L"copy"));

    // This is the top edge of the box that moves. Raising the box by 1 puts the edge at 5, so the
    // next complete update finds no line for this edit.
    edit({11, 4}, {15, 4}, ZelSectionLine::kErased);
    inCommand([&] { write(moving)->transformBy(XoGeMatrix3d::translation({0, 0, 1})); });
    // The scripted answer breaks the update off. The result must then be as before, with both
    // edits and still out of date, and the break must not be reported as an empty section.
    XoUiScript::instance().expect(L"ZelUiDlgProgressCancel", L"", {.button = 2, .fields = {}});
    generate({}, result, L"\n");
    EXPECT_EQ(read<ZelDbSection2dResult>(result)->editCount(), 2);
    EXPECT_EQ(stateOf(result), ZelDbSection2dResult::kOutOfDate);
    EXPECT_FALSE(said(L"nothing to section"));

    const XoDbObjectId copyStyle = style(L"Leftovers");
    zelBaseAppSettings()->setText(L"GenerateSection", L"CopyStyleName", L"Leftovers");
    generate({}, result, L"\n");
    EXPECT_TRUE(said(L"kept in a copy"));
    const XoDbObjectId copy = entitiesOf().back();
    // The copy holds only the line whose edit found no match, the former top edge of length 4. It
    // is back in component 3, although the edit had erased it, and it has the configured style and
    // no source.
    EXPECT_EQ(summaryOf(copy), "3:1/4");
    EXPECT_EQ(read<ZelDbSection2dResult>(copy)->styleId(), copyStyle);
    EXPECT_TRUE(read<ZelDbSection2dResult>(copy)->sourceId().isNull());
    EXPECT_GE(findLine(result, {11, 5}, {15, 5}), 0);

    // One undo takes back the whole update: the copy disappears and the result has both edits
    // again.
    run(L"U ");
    EXPECT_EQ(entitiesOf().back(), result);
    EXPECT_EQ(read<ZelDbSection2dResult>(result)->editCount(), 2);
}

TEST_F(LineworkTest, ResultIsOutOfDateAfterChangesToItsSourceAndObjects) {
    const XoDbObjectId block = addBlock(L"Desk"), inner = addBox({0, 5, 0}, {1, 1, 1}, block);
    const XoDbObjectId reference = addReference(block), other = addBox({9, 5, 0}, {1, 1, 1}), source = addSource();
    const XoDbObjectId otherSource = addSource();
    XoDbObjectId result, otherResult;
    inCommand([&] {
        // Made first, so that the section below can include it. The box called other is shown here
        // only, and changing it must not reach the second result.
        otherResult = elevation({other}, otherSource);
        result = elevation({reference, otherSource, otherResult}, source);
    });
    const struct {
        const char* name;
        XoDbObjectId changed;
        bool isErased;
        int state;
    } cases[] = {
        {"an object that is not shown", other, false, ZelDbSection2dResult::kCurrent},
        {"another section line, though it is included", otherSource, false, ZelDbSection2dResult::kCurrent},
        {"another section, though it is included", otherResult, false, ZelDbSection2dResult::kCurrent},
        {"an object in a shown block", inner, false, ZelDbSection2dResult::kOutOfDate},
        {"the source moves", source, false, ZelDbSection2dResult::kOutOfDate},
        {"the source is erased", source, true, ZelDbSection2dResult::kSourceLost},
    };
    // Each change runs as a command of its own, so a single U takes it back. The result must then
    // be current again, not just marked by the latest event, and the next case starts from the
    // same state.
    for (const auto& c : cases) {
        inCommand([&] {
            c.isErased ? write(c.changed)->erase()
                       : write(c.changed)->transformBy(XoGeMatrix3d::translation({1, 0, 0}));
        });
        EXPECT_EQ(stateOf(result), c.state) << c.name;
        run(L"U ");
        EXPECT_EQ(stateOf(result), ZelDbSection2dResult::kCurrent) << c.name;
    }

    run(L"ZelVisualAudit\n\n");
    EXPECT_EQ(stateOf(result), ZelDbSection2dResult::kCurrent) << "the audit only hides objects for a moment";

    const std::string lines = summaryOf(result);
    // The selection is queued before the command starts, so that EXPLODE finds it when it asks for
    // objects.
    session().feed(Token::select({reference}));
    run(L"EXPLODE\n");
    ASSERT_TRUE(reference.isErased());
    // The reference the result was made from no longer exists. The update must go on with the
    // pieces that took its place and arrive at the same lines.
    generate({}, result, {}, false);
    EXPECT_EQ(summaryOf(result), lines) << "the section shows the pieces";
    // Two undos, one for the update and one for EXPLODE, bring the reference back for the last
    // step.
    run(L"U\nU\n");

    // The other section line and the other section are still included, but they do not count as
    // something to cut. Without the reference the result is therefore empty and gets erased.
    inCommand([&] { write(reference)->erase(); });
    generate({}, result, {}, false);
    EXPECT_TRUE(said(L"nothing to section. The former section has been erased."));
    EXPECT_TRUE(result.isErased());
}

TEST_F(LineworkTest, ResultIsOutOfDateAfterChangesToADefinition) {
    // The second block stays empty, so switching the definition to it takes the desk out of the
    // view.
    const XoDbObjectId front = addBlock(L"Front"), otherFront = addBlock(L"Other front");
    const XoDbObjectId box = addBox({0, 5, 0}, {1, 1, 1}, front);
    auto* const made = new ZelDbMvBlockDef;
    XoDbObjectId definition;
    ASSERT_EQ(ZelDbMvBlockDefDictionary(database()).add(L"Desk", made, &definition), ErrorStatus::Ok);
    const auto show = [&](ZelDbMvBlockDef& shown, XoDbObjectId block) {
        shown.setViewBlockSet({Zel::mvBlockRepresentation(database(), ZelDbDispRepMvBlockRef::desc()),
                               {ZelViewBlock::seenFrom(block, {ZelViewBlock::kFront, ZelViewBlock::kOther})}});
    };
    show(*made, front);
    // From here on the definition is reached through its id only, as the cases below open it again
    // for writing.
    made->close();
    auto desk = std::make_unique<ZelDbMvBlockRef>();
    desk->initFromDatabase(database());
    desk->setDefinition(definition);
    const XoDbObjectId placed = add(std::move(desk)), material = addMaterial(L"Brick", false);
    const XoDbObjectId wall = withMaterial(addBox({9, 5, 0}, {1, 1, 1}), material);
    XoDbObjectId result;
    inCommand([&] { result = elevation({placed, wall}); });
    const struct {
        const char* name;
        std::function<void()> change;
    } cases[] = {
        {"another view block", [&] { show(*write<ZelDbMvBlockDef>(definition), otherFront); }},
        {"an object in the view block",
         [&] {
             write(box)->transformBy(XoGeMatrix3d::translation({1, 0, 0}));
         }},
        {"the look of a material",
         [&] {
             const XoDbObjectId representation = Zel::materialRepresentation(sectionSet());
             write<ZelMaterialDisplayProps>(Zel::materialDisplayProps(material, representation))->setShowHidden(true);
         }},
    };
    // None of the changes touches an object that was passed to elevation. They reach the result
    // through the definition, its view block or the material, and U must make it current again.
    for (const auto& c : cases) {
        inCommand(c.change);
        EXPECT_EQ(stateOf(result), ZelDbSection2dResult::kOutOfDate) << c.name;
        run(L"U ");
        EXPECT_EQ(stateOf(result), ZelDbSection2dResult::kCurrent) << c.name;
    }
}

TEST_F(LineworkTest, UpdateKeepsWhatIsShownHoweverLineResultAndObjectsWereMoved) {
    // Taking the lines to world coordinates makes them comparable even when the result itself has
    // been moved or mirrored.
    const auto worldLines = [](XoDbObjectId id) {
        const auto result = read<ZelDbSection2dResult>(id);
        std::vector<std::pair<XoGePoint3d, XoGePoint3d>> lines;
        for (const ZelSectionLine& line : result->lines())
            lines.emplace_back(result->localToWorld() * XoGePoint3d(line.start.x, line.start.y, 0),
                               result->localToWorld() * XoGePoint3d(line.end.x, line.end.y, 0));
        return lines;
    };
    // Counts the lines of one list without a partner in the other, whatever their order or
    // direction. A surplus line shows only when the lists are swapped, so the test calls it both
    // ways.
    const auto countMissing = [](const auto& expected, const auto& actual) {
        return std::ranges::count_if(expected, [&](const auto& line) {
            return std::ranges::none_of(actual, [&](const auto& other) {
                const auto isNear = [](const XoGePoint3d& a, const XoGePoint3d& b) { return a.distanceTo(b) < 1e-6; };
                return (isNear(line.first, other.first) && isNear(line.second, other.second)) ||
                       (isNear(line.first, other.second) && isNear(line.second, other.first));
            });
        });
    };
    // Mirrors at x = 10, so a point at x = 2 goes to 18. This matrix is its own inverse, so the
    // way back below mirrors a second time.
    const XoGeMatrix3d unmoved, mirrored = XoGeMatrix3d::mirroring({10, 0, 0}, XoGeVector3d::kXAxis);
    const XoGeMatrix3d moved = XoGeMatrix3d::translation({5, 7, 9}) * XoGeMatrix3d::rotation(1, XoGeVector3d::kZAxis);
    const struct {
        const char* name;
        XoGeMatrix3d line, result, objects;
    } cases[] = {
        {"all moved and turned", moved, moved, moved},
        {"all mirrored", mirrored, mirrored, mirrored},
        {"all mirrored and moved", moved * mirrored, moved * mirrored, moved * mirrored},
        {"line and objects moved", moved, unmoved, moved},
        {"only the line mirrored, about its middle", mirrored, unmoved, unmoved},
        {"only the result mirrored", unmoved, mirrored, unmoved},
    };
    enum class MirroredAlone { Never, Before, After };
    // Three of the six cases move line and result alike, so only those run with the extra
    // mirroring. That makes 6 + 3 + 3 = 12 runs for each start, and each run updates twice, there
    // and back.
    for (const bool startsMirrored : {false, true})
        for (const MirroredAlone alone : {MirroredAlone::Never, MirroredAlone::Before, MirroredAlone::After})
            for (const auto& c : cases) {
                if (alone != MirroredAlone::Never && !c.line.isEqualTo(c.result))
                    continue;  // mirroring the line and then the section is like mirroring both together
                // One box is cut by the plane and the other stands behind it, and they differ in
                // size, so a mirrored drawing cannot pass for the unmirrored one.
                const XoDbObjectIdArray boxes = {addBox({2, -1, 0}, {4, 4, 4}), addBox({9, 5, 0}, {1, 2, 3})};
                const XoDbObjectId source = addSource(startsMirrored ? mirrored : unmoved);
                const XoDbObjectId result = elevation(boxes, source);
                const auto mirrorResult = [&] { inCommand([&] { write(result)->transformBy(mirrored); }); };
                // Places the result away from its source, so an update that put it back at the
                // section line would be noticed.
                inCommand([&] { write(result)->transformBy(XoGeMatrix3d::translation({100, 50, 0})); });
                write<ZelDbSection2dResult>(result)->editLine(0, ZelSectionComponent::kHiddenLines);
                for (const bool isBack : {false, true}) {
                    if (alone == MirroredAlone::Before)
                        mirrorResult();
                    inCommand([&] {
                        const auto transform = [&](XoDbObjectId id, const XoGeMatrix3d& matrix) {
                            write(id)->transformBy(isBack ? matrix.inverse() : matrix);
                        };
                        transform(source, c.line);
                        transform(result, c.result);
                        for (const XoDbObjectId box : boxes)
                            transform(box, c.objects);
                    });
                    if (alone == MirroredAlone::After)
                        mirrorResult();
                    // Taken after the moves and just before the update: whatever is shown at that
                    // moment must still be there afterwards.
                    const auto before = worldLines(result);
                    const XoGeMatrix3d placement = read<ZelDbSection2dResult>(result)->localToWorld();
                    generate({}, result, {}, false);
                    const auto after = worldLines(result);
                    EXPECT_EQ(countMissing(before, after) + countMissing(after, before), 0)
                        << c.name << (isBack ? ", and back" : "") << (startsMirrored ? ", from a mirrored line" : "")
                        << ", and the section alone: " << static_cast<int>(alone);
                    EXPECT_TRUE(read<ZelDbSection2dResult>(result)->localToWorld().isEqualTo(placement))
                        << c.name << ": references to the section are placed by its coordinates";
                    EXPECT_EQ(read<ZelDbSection2dResult>(result)->editCount(), 1) << c.name;
                }
            }
}

TEST_F(LineworkTest, SurfaceHatchesShowOnlyOnVisibleFaces) {
    const XoDbObjectId brick = addMaterial(L"Brick", false, true);
    {
        // The pointer ends with this block, so the properties are no longer held for writing when
        // elevation reads them.
        const auto properties =
            write<ZelMaterialDisplayProps>(Zel::materialDisplayProps(brick, Zel::materialRepresentation(sectionSet())));
        properties->setLook(ZelMaterialDisplayProps::kSurfaceHatch, {});
        properties->setHatch(ZelMaterialDisplayProps::kSurfaceHatch, {.spacing = 1});
        properties->setHatchedSides(ZelMaterialDisplayProps::kFront | ZelMaterialDisplayProps::kBack);
    }
    // The wall is 3.5 high, so hatch lines at 1, 2 and 3 stay clear of its top edge. The second
    // box covers x 6 to 10, which leaves 6 of each line: 3 * 6 = 18. The material shows hidden
    // lines, but that must not bring back the covered part of the hatch.
    const XoDbObjectId wall = withMaterial(addBox({0, 5, 0}, {10, 1, 3.5}), brick);
    const auto result = read<ZelDbSection2dResult>(elevation({wall, addBox({6, 2, -1}, {9, 1, 9})}));
    double hatchLength = 0;
    for (const ZelSectionLine& line : result->lines())
        if (line.kind == ZelSectionLine::kHatch && line.start.y > 0.5) {
            EXPECT_EQ(line.material, brick);
            hatchLength += line.start.distanceTo(line.end);
        }
    EXPECT_NEAR(hatchLength, 3 * 6, 1e-9);
}

TEST_F(LineworkTest, AHatchedFaceSeenEdgeOnAddsNoLinesUntilItsBlockIsTurned) {
    const XoDbObjectId brick = addMaterial(L"Brick", true), block = addBlock(L"Wall");
    {
        const auto properties =
            write<ZelMaterialDisplayProps>(Zel::materialDisplayProps(brick, Zel::materialRepresentation(sectionSet())));
        properties->setLook(ZelMaterialDisplayProps::kSurfaceHatch, {});
        // A double hatch also runs upright, and on a side face seen edge-on those lines would fall
        // on the outline.
        properties->setHatch(ZelMaterialDisplayProps::kSurfaceHatch, {.spacing = 1, .isDouble = true});
        properties->setHatchedSides(ZelMaterialDisplayProps::kLeft | ZelMaterialDisplayProps::kRight);
    }
    withMaterial(addBox({5, 5, 0}, {10, 2.5, 3.5}, block), brick);
    const XoDbObjectId reference = addReference(block);
    // Just the outline, 2 * (10 + 3.5) = 27. The hatched sides at x = 5 and x = 15 are seen
    // edge-on and must add neither lines nor length.
    EXPECT_EQ(summaryOf(elevation({reference})), "3:4/27");

    // A quarter turn about the origin takes the block to x -7.5 to -5 and y 5 to 15. It stays
    // behind the plane, and a hatched side now faces the viewer.
    write(reference)->transformBy(XoGeMatrix3d::rotation(std::numbers::pi / 2, XoGeVector3d::kZAxis));
    const auto turned = read<ZelDbSection2dResult>(elevation({reference}));
    EXPECT_TRUE(std::any_of(turned->lines().begin(), turned->lines().end(),
                            [](const ZelSectionLine& line) { return line.kind == ZelSectionLine::kHatch; }));
}

TEST_F(LineworkTest, SourceAndResultsAreTheSameAfterSavingAndOpening) {
    // Describes the current drawing, so the same function serves before saving and after opening.
    // The stream writes six significant digits, which hides tiny differences in the coordinates.
    const auto describeAll = [] {
        std::ostringstream text;
        for (const XoDbObjectId id : entitiesOf()) {
            ZelStreamCurves stream(id.database());
            // A slanted view direction keeps heights and depths apart, which a view along an axis
            // would not.
            stream.pushViewDirection({1, 1, 1});
            stream.streamEntity(read(id).get());
            for (const auto& curve : stream.curves())
                for (const XoGePoint3d& end : {curve->startPoint(), curve->endPoint()})
                    text << end.x << ',' << end.y << ',' << end.z << ' ';
            text << summaryOf(id) << '\n';
            if (const auto source = read<ZelDbSectionSource>(id); source)
                text << source->includedObjects().size() << ' ' << source->upperHeight() << '\n';
        }
        return text.str();
    };
    std::string before;
    const std::wstring path = saveDrawing(L"Sections.dwg", [&] {
        write<ZelDbSection2dStyle>(style())->setKeepsObjectProperties(true);
        // The objects differ in type so that the 3D model below gets several kinds of graphics.
        // The box, the line and the face cross the plane, the circle and the point lie behind it.
        const XoDbObjectIdArray objects = {
            addBox({0, -5, 0}, {10, 10, 10}), addCircle({20, 9, 0}, 3), addLine({30, -1, 0}, {34, 3, 4}),
            add(std::make_unique<XoDbPoint>(XoGePoint3d(40, 1, 1))),
            add(std::make_unique<XoDbFace>(XoGePoint3d(50, -4, 0), XoGePoint3d(56, 4, 0), XoGePoint3d(56, 4, 5),
                                           XoGePoint3d(50, -4, 5)))};
        const XoDbObjectId source = addSource(), flat = elevation(objects, source);
        // A point is drawn as a line whose two ends coincide.
        EXPECT_GE(findLine(flat, {40, 1}, {40, 1}), 0);
        // Erasing a line puts an edit into the drawing, so saving has more to keep than freshly
        // generated lines.
        const int bottom = findLine(flat, {0, 0}, {10, 0});
        EXPECT_EQ(write<ZelDbSection2dResult>(flat)->editLine(bottom, ZelSectionLine::kErased), ErrorStatus::Ok);
        generate(source, {}, L"T\n3D\n0,100\n");
        // Counts the different alternatives of the graphics variant, so that the comparison after
        // opening really covers six kinds of item.
        std::set<size_t> kinds;
        const auto model = read<ZelDbSection3dResult>(entitiesOf().back());
        for (const ZelSectionItem& item : model->items())
            kinds.insert(item.graphics.index());
        EXPECT_EQ(kinds.size(), 6u);
        before = describeAll();
    });
    // If opening failed, the next line would describe some other drawing, so the test stops here.
    ASSERT_NE(session().openDocument(path.c_str()), nullptr);
    EXPECT_EQ(describeAll(), before);
}

}  // namespace
