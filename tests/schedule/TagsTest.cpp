/*
 * Plays picks, typed text and dialog answers through the tag commands, then compares the tags,
 * leaders and property values in the drawing with expected text. Each test starts from the three
 * walls, the property set definition and the tag definition that the fixture's constructor makes.
 * A dialog answer is registered before the command that asks for it runs, the input is queued
 * next, and `run` plays it. Many tests go through a table of cases in one drawing and undo each
 * round, so the number of U commands has to match the commands of that round. Others open a new
 * document per case, after which ids from the earlier document no longer apply.
 */
#include <filesystem>

#include "app/subsystems/Schedule.h"
#include "base/blocks/MvBlockDef.h"
#include "base/profiles/PolygonStyle.h"
#include "base/relations/Updates.h"
#include "base/units/DwgSetup.h"
#include "host/db/entities/Viewport.h"
#include "host/db/objects/AnnotationScales.h"
#include "host/db/objects/Layout.h"
#include "host/db/tables/Styles.h"
#include "host/ed/Ucs.h"
#include "layers/keys/SetupChange.h"
#include "schedule/commands/ScheduleDataCommands.h"
#include "schedule/tags/MvCreateJig.h"
#include "schedule/tags/TagCreatePrompt.h"
#include "schedule/tags/TagDragging.h"
#include "schedule/tags/TagGeometry.h"
#include "siblings/project/Project.h"
#include "system/files/File.h"
#include "tests/schedule/ScheduleTest.h"
#include "util/transfer/XrefWriteLock.h"

namespace {

// Turns degrees into radians, which rotations take here: 90 * kDegree is about 1.5708.
constexpr double kDegree = std::numbers::pi / 180;

class Tags : public ScheduleTest {
protected:
    // The property set definition has to exist before the tag, because the attribute of the tag
    // refers to Hardwired:Integer.
    Tags() {
        addThreeWalls();
        hardwire();
        tagDefinition = defineTag();
    }
    void startTool(Fields fields = {}) {
        // `insert` leaves a key that is already there, so the values of a test win over these
        // defaults: a test that passes `edit` as `yes` keeps it.
        fields.insert({{L"symbol", L"Tag"}, {L"edit", L"no"}});
        answer(L"ZelToolScheduleTagGetValue", fields);
        // The command is left waiting for picks. The caller queues them and ends the tool with an
        // empty line.
        type(L"ZelScheduleTag\n");
    }
    void tagFirstWall(const Fields& fields = {}) {
        startTool(fields);
        // Picks W1 on its upper edge and puts the tag at 7,3. With the default fields the drawing
        // then reads "7,3=234", which many tests build on.
        click(5, 0.5), click(7, 3);
        run(L"\n");
    }
    // Starts the command-line loop, which other modules call.
    void startLoop(const std::wstring& folder = {}, const std::wstring& library = {}) {
        // The strings are captured by value, so the loop still has them after `startLoop` has
        // returned and its arguments are gone. The locks are declared before the prompt that
        // points to them and outlive it.
        begin([=] {
            ZelXrefWriteLockSet locks;
            ZelUiPromptScheduleTagCreate(&locks).go(folder, library, L"TAGS", XoGeScale3d(1), 1, false, 0, 0);
            return 0;
        });
    }
    // Serves as an answer to the loop's question for a data drawing when a test wants no
    // definitions from there.
    std::wstring emptyDataDrawing() {
        return saveDrawing(L"props.dwg", [](XoDbDatabase&) {});
    }
    // `selected` may be the tagged object or the tag itself; in both cases the value goes to the
    // object, and the tag shows it.
    void editValue(XoDbObjectId selected, const wchar_t* value) {
        answer(L"ZelUiWshtEditScheduleData", {{L"Hardwired:Integer", value}});
        select({selected});
        run(L"ZelPropertyDataEdit\n");
    }
    void addDimstyle(const wchar_t* name, XoDbDatabase& drawing, bool isAnnotative = false) {
        auto* const style = new XoDbDimensionStyleTableRecord;
        XoDbObjectId id;
        style->setName(name);
        style->setAnnotative(isAnnotative);
        // The table is open for the length of this statement, while the new style stays open until
        // it is closed below. `drawing` need not be the current one, so a style can be put into a
        // library as well.
        Opened<XoDbSymbolTable>(drawing.tableId(XoDbTable::DimensionStyles), kWrite)->add(style, id);
        style->close();
    }
    XoDbObjectId addTextStyle(const wchar_t* name) {
        auto* const style = new XoDbTextStyleTableRecord;
        XoDbObjectId id;
        style->setName(name);
        Opened<XoDbSymbolTable>(database()->tableId(XoDbTable::TextStyles), kWrite)->add(style, id);
        style->close();
        return id;
    }
    // The first view block is the one that `defineTag` has drawn, with its four lines and the
    // attribute.
    XoDbObjectId tagBlock() { return Opened<ZelDbMvBlockDef>(tagDefinition)->viewBlockIds()[0]; }
    static std::wstring textStyleOf(XoDbObjectId tag) {
        std::wstring name;
        // If a tag has several attributes, the last one decides. The tag of the fixture has a
        // single one.
        Opened<ZelDbMvBlockRef>(tag)->forEachAttribute(
            [&](const XoDbAttribute& text) { name = xoScriptName(text.textStyle()); });
        return name;
    }

    // Goes to the sheet and adds a viewport of 200 by 100 there. It shows the surroundings of the point 10,20 of the
    // view at the scale 2.
    void addViewport(const XoGePoint3d& centre, const XoGeVector3d& direction = XoGeVector3d::kZAxis) {
        // The switch to the sheet comes first, because `currentSpaceId` below must name the sheet
        // and not the model.
        run(L"SETVAR TILEMODE 0\n");
        auto* const viewport = new XoDbViewport;
        viewport->setCenterPoint(centre);
        viewport->setWidth(200);
        viewport->setHeight(100);
        // A width of 100 fills 200 on the sheet, so a sheet point is the centre plus twice the
        // distance from 10,20. With the centre 150,100, the model point 30,25 appears at 150 + 40
        // = 190 and 100 + 10 = 110.
        viewport->setView({.centre = {10, 20},
                           .height = 50,
                           .width = 100,
                           .target = {},
                           .direction = direction,
                           .visualStyleId = {}});
        add(viewport, currentSpaceId());
        // The window takes in a viewport centred at x = 150 and another at x = 400, which reaches
        // to 500, so both can be picked without another zoom.
        run(L"ZOOM W 0,0 600,200\n");
    }

    // Belongs to the document of the constructor. Tests that open a new document define or import
    // a tag there instead of using this id.
    XoDbObjectId tagDefinition;
};

}  // namespace

TEST_F(Tags, MultipleRepeatsTheOffsetAndAsksBeforeTaggingTwice) {
    startTool();
    // What is repeated is the distance to the left of the wall, 3 for W1. W2 runs along +Y, so its
    // left is -X and the tag lands at 20 - 3 = 17; W3 gives 20 + 3 = 23. The 2 units along W1 are
    // dropped.
    click(5, 0.5), click(7, 3), type(L"Multiple\n"), click(20.5, 5), click(3, 20.5), type(L"\n");
    // W2 has its tag by now, so picking it again raises the question. With this answer it gets no
    // second one, and the list below holds three tags.
    answer(XoUiScript::kTaskDialog, {}, 7);
    type(L"Multiple\n"), click(20.5, 5);
    run(L"\n\n");
    EXPECT_EQ(tags(), L"7,3=234 17,5=234 3,23=234");
    EXPECT_TRUE(contains(XoUiScript::instance().transcript().back(), L"One of the selected objects has this tag"));
    // A single U takes back the tags and the property set on W1, so the whole run of the tool is
    // one undo step.
    run(L"U\n");
    EXPECT_EQ(tags() + setsOf(w1), L"");
}

TEST_F(Tags, AlwaysShowThePresentValue) {
    tagFirstWall();
    const XoDbObjectId tag = all<ZelDbMvBlockRef>()[0];
    // Within this test the lambda hides the `define` of the fixture and works through the dialogs
    // instead.
    const auto define = [&](const wchar_t* dialog, const wchar_t* command, const Fields& fields) {
        answer(dialog, fields);
        run(command);
    };
    // The steps build on each other and cannot be reordered: the undo and redo need the two edits
    // before them, and the value 2 has to survive both changes of definition.
    const struct {
        std::function<void()> step;
        const wchar_t* shown;
    } steps[] = {
        {[&] { editValue(w1, L"1"); }, L"1"},
        {[&] { editValue(tag, L"2"); }, L"2"},
        {[&] { run(L"U\n"); }, L"1"},
        {[&] { run(L"REDO\n"); }, L"2"},
        {[&] {
             // The 8 is the new default. It doesn't replace the stored 2, and comes to light after
             // the purge, when a freshly attached set starts from it and the tag reads "#8-dude".
             define(L"ZelUiDlgPropertySetDefDict", L"ZelPropertySetDefine\n",
                    {{L"name", L"Hardwired"}, {L"properties", L"Integer:Integer:8:WestCoast"}});
         },
         L"like-2-dude"},
        {[&] {
             // The prefix alone is changed, so the ending "-dude" of the format remains.
             define(L"ZelUiDlgScheduleDataFormatDict", L"ZelPropertyFormatDefine\n",
                    {{L"name", L"WestCoast"}, {L"prefix", L"#"}});
         },
         L"#2-dude"},
        {[&] {
             // Overwrites the text behind the tag's back. The tag has to restore its value by the
             // end of the command, so the x must not be seen.
             inCommand([&] {
                 Opened<ZelDbMvBlockRef>(tag, kWrite)->changeAttributes([](auto& text) { text.setTextString(L"x"); });
             });
         },
         L"#2-dude"},
        {[&] { run(L"ZelPropertySetPurge 5,0.5\n\n"); }, L"?"},
        {[&] { run(L"SETVAR ZELPSDAUTOATTACH 1\n"); }, L"#8-dude"},
        {[&] { saveAndReopen(), editValue(modelEntities()[0], L"3"); }, L"#3-dude"},
    };
    for (const auto& [step, shown] : steps) {
        step();
        EXPECT_EQ(tags(), std::wstring(L"7,3=") + shown);
    }
}

TEST_F(Tags, LeadersEndAtTheTagAndTheUcsMovesNothing) {
    for (const double angle : {0, 30}) {
        const std::wstring turned = angle == 0 ? L"" : L"<30";
        inCommand([&] {
            // The origin of the UCS is moved as well as turned. Tags take their rotation from it,
            // but the places compared below are the same for both angles.
            xoedSetCurrentUCS(XoGeMatrix3d::translation({3, 4, 0}) *
                              XoGeMatrix3d::rotation(angle * kDegree, XoGeVector3d::kZAxis));
        });
        startTool({{L"leader", L"straight"}});
        // The empty line before Multiple ends the points of the leader. The distance is counted
        // from where the leader starts, 5 - 0.5 = 4.5, and the second leader starts on the axis of
        // W2, so its tag lies at 20 - 4.5 = 15.5.
        click(5, 0.5), click(5, 5), type(L"\nMultiple\n"), click(20.5, 5);
        run(L"\n\n");
        EXPECT_EQ(tags(), L"5,5" + turned + L"=234 15.5,5" + turned + L"=234");
        // The leader stops at the edge of the square. Upright that is 0.5 before the centre;
        // turned by 30 degrees it is 0.5 / cos 30 = 0.57735, hence 5 - 0.57735 = 4.42265 and 15.5
        // + 0.57735 = 16.07735.
        EXPECT_EQ(leaders(), angle == 0 ? L"5,0.5>5,4.5 20,5>16,5" : L"5,0.5>5,4.42265 20,5>16.07735,5");
        EXPECT_EQ(Opened<XoDbLeader>(all<XoDbLeader>()[0])->annotationId(), all<ZelDbMvBlockRef>()[0]);
        run(L"U\n");

        startTool();
        click(5, 0.5), click(7, 3), type(L"Multiple\n"), click(20.5, 5);
        run(L"\n\n");
        EXPECT_EQ(tags(), L"7,3" + turned + L"=234 17,5" + turned + L"=234");
        run(L"U\n");
    }
}

TEST_F(Tags, LeadersGoAlongWithTheirTagAndItsObject) {
    // The values are bits, so a case can move several objects together: 3 stands for the wall and
    // the tag.
    enum Moved { kWall = 1, kTag = 2, kLeader = 4 };
    // A tag that is moved itself and also follows its wall must move once: by 3 from 5 to 8, not
    // to 11. When the tag goes below the wall, its leader arrives from above and ends at -4 + 0.5
    // = -3.5.
    const struct {
        const wchar_t* constrained;
        int moved;
        const wchar_t *typed, *tags, *leaders;
    } cases[] = {
        {L"yes", kWall, L"MOVE 0,0 0,3\n", L"5,8=234", L"5,3.5>5,7.5"},
        {L"yes", kWall, L"ROTATE 0,0 90\n", L"-5,5=234", L"-0.5,5>-4.5,5"},
        {L"yes", kTag, L"MOVE 0,0 0,-9\n", L"5,-4=234", L"5,0.5>5,-3.5"},
        {L"yes", kWall | kTag, L"MOVE 0,0 0,3\n", L"5,8=234", L"5,3.5>5,7.5"},
        {L"yes", kWall | kTag | kLeader, L"MOVE 0,0 0,3\n", L"5,8=234", L"5,3.5>5,7.5"},
        {L"no", kWall, L"MOVE 0,0 0,3\n", L"5,5=234", L"5,0.5>5,4.5"},
        {L"no", kTag, L"MOVE 0,0 0,-9\n", L"5,-4=234", L"5,0.5>5,-3.5"},
        {L"no", kWall | kTag, L"MOVE 0,0 0,3\n", L"5,8=234", L"5,3.5>5,7.5"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(xoToUtf8(c.constrained) + " " + std::to_string(c.moved));
        startTool({{L"constrained", c.constrained}, {L"leader", L"straight"}});
        click(5, 0.5), click(5, 5);
        run(L"\n\n");
        XoDbObjectIdArray moved;
        if (c.moved & kWall)
            moved.append(w1);
        if (c.moved & kTag)
            moved.append(all<ZelDbMvBlockRef>()[0]);
        if (c.moved & kLeader)
            moved.append(all<XoDbLeader>()[0]);
        select(moved);
        run(c.typed);
        EXPECT_EQ(tags(), c.tags);
        EXPECT_EQ(leaders(), c.leaders);
        run(L"U\n");
        // The two texts are joined without a space, "5,5=234" and "5,0.5>5,4.5". The first U takes
        // back the move with everything that followed it, the second one removes the tag and its
        // leader for the next case.
        EXPECT_EQ(tags() + leaders(), L"5,5=2345,0.5>5,4.5");
        run(L"U\n");
    }
}

TEST_F(Tags, CopiedLeadersFollowOnlyTagsThatWereCopiedWithThem) {
    const struct {
        bool withTag;
        const wchar_t* expected;  // after the original tag and its copy, if any, were moved by 0,2 and 0,4
    } cases[] = {{false, L"5,0.5>5,6.5 105,0.5>105,4.5"}, {true, L"5,0.5>5,6.5 105,0.5>105,8.5"}};
    for (const auto& c : cases) {
        startTool({{L"leader", L"straight"}});
        click(5, 0.5), click(5, 5);
        run(L"\n\n");
        const XoDbObjectId tag = all<ZelDbMvBlockRef>()[0], leader = all<XoDbLeader>()[0];
        // Without its tag the copied leader has nothing to follow, so its end stays at 4.5. With
        // it, the ends become 4.5 + 2 = 6.5 for the original and 4.5 + 4 = 8.5 for the copy.
        select(c.withTag ? XoDbObjectIdArray{leader, tag} : XoDbObjectIdArray{leader});
        run(L"COPY 0,0 100,0\n");
        select({tag});
        run(L"MOVE 0,0 0,2\n");
        if (c.withTag) {
            // The copy was added after the original, so it is the second tag of the space.
            select({all<ZelDbMvBlockRef>()[1]});
            run(L"MOVE 0,0 0,4\n");
        }
        EXPECT_EQ(leaders(), c.expected);
        // One U for each command: the tool, COPY and MOVE, and a second MOVE if the tag was
        // copied.
        run(c.withTag ? L"U\nU\nU\nU\n" : L"U\nU\nU\n");
    }
}

TEST_F(Tags, MultipleOnATurnedBlockGivesTheTurnedTagAndLeader) {
    const XoDbObjectId block = newBlock(L"B");
    addWall({0, 0, 0}, {10, 0, 0}, block);
    // Turned by 90 degrees the wall runs from 40,0 up to 40,10; turned by 180 the other one runs
    // from 70,0 back to 60,0. Their centres are 40,5 and 65,0.
    Opened<XoDbBlockReference>(add(new XoDbBlockReference({40, 0, 0}, block)), kWrite)->setRotation(90 * kDegree);
    Opened<XoDbBlockReference>(add(new XoDbBlockReference({70, 0, 0}, block)), kWrite)->setRotation(180 * kDegree);
    const Fields turning{{L"constrained", L"yes"}, {L"rotates", L"yes"}};

    startTool(turning);
    click(40.5, 5), type(L"\nMultiple\n"), click(65, 0.5);
    run(L"\n\n");
    EXPECT_EQ(tags(), L"40,5<90=234 65,0<180=234");
    run(L"U\n");

    Fields withLeader = turning;
    // With two leader points given in advance the leader ends by itself, so no empty line comes
    // before Multiple.
    withLeader.insert({{L"leader", L"straight"}, {L"leaderPoints", L"2"}});
    startTool(withLeader);
    click(39.5, 5), click(35, 5), type(L"Multiple\n"), click(65, 0.5), click(5, 0.5);
    run(L"\n\n");
    // The first tag lies 4.5 to the left of a wall that runs up. Left of the wall that runs along
    // -X is down, which gives -4.5, and left of W1 is up, which gives 4.5.
    EXPECT_EQ(tags(), L"35,5<90=234 65,-4.5<180=234 5,4.5=234");
    EXPECT_EQ(leaders(), L"39.5,5>35.5,5 65,0>65,-4 5,0>5,4");

    select({all<XoDbBlockReference>()[0]});
    // The tag is tied to the wall inside the block, so it has to follow when the reference moves:
    // 5 + 10 = 15, with its rotation kept.
    run(L"MOVE 0,0 0,10\n");
    EXPECT_TRUE(tags().starts_with(L"35,15<90"));
}

TEST_F(Tags, MultipleKeepsTheOffsetFromObjectsInScaledBlocks) {
    const XoDbObjectId block = newBlock(L"B");
    addWall({0, 0, 0}, {100, 0, 0}, block);
    // At a tenth of its size the wall runs from 40,0 to 50,0 and is 0.1 wide. Its edge is at y =
    // 0.05, which is where the cases pick it.
    Opened<XoDbBlockReference>(add(new XoDbBlockReference({40, 0, 0}, block)), kWrite)
        ->setScaleFactors(XoGeScale3d(0.1));
    const struct {
        XoGePoint2d first, other;
        const wchar_t *leader, *tags;
    } cases[] = {{{45, 0.05}, {5, 0.5}, L"none", L"45,4=234 5,4=234"},
                 {{5, 0.5}, {45, 0.05}, L"none", L"5,4=234 45,4=234"},
                 {{45, 0}, {5, 0.5}, L"straight", L"45,4=234 5,4=234"}};
    // The distance of 4 has to hold in units of the drawing, whichever object comes first. Taken
    // in units of the block it would turn into 0.4 or 40.
    for (const auto& c : cases) {
        startTool({{L"leader", c.leader}, {L"leaderPoints", L"2"}});
        click(c.first.x, c.first.y), click(c.first.x, 4), type(L"Multiple\n"), click(c.other.x, c.other.y);
        run(L"\n\n");
        EXPECT_EQ(tags(), c.tags);
        run(L"U\n");
    }
}

TEST_F(Tags, ShowNoValueOnceTheirObjectOrItsReferenceIsErased) {
    const XoDbObjectId block = newBlock(L"B");
    addWall({0, 0, 0}, {10, 0, 0}, block);
    add(new XoDbBlockReference({40, 0, 0}, block));
    // At 5 the pick hits W1 itself and at 45 the wall within the reference. ERASE at the second
    // place removes the reference, while the wall stays in its block.
    for (const std::wstring x : {L"5", L"45"}) {
        startTool();
        click(std::stod(x), 0.5), click(7, 3);
        run(L"\n");
        EXPECT_EQ(tags(), L"7,3=234");
        run(L"ERASE " + x + L",0.5\n\n");
        EXPECT_EQ(tags(), L"7,3=?");
        // The first U brings the object back and the tag finds its value again; the second removes
        // the tag for the next round.
        run(L"U\n");
        EXPECT_EQ(tags(), L"7,3=234");
        run(L"U\n");
    }
}

TEST_F(Tags, PlainObjectsAndSpacesAreTaggedAtTheirCentre) {
    // Lines and block references are no walls, so the definition has to apply to all classes
    // before its value can be shown for them.
    Opened<ZelDbPropertySetDef>(definitionId(L"Hardwired"), kWrite)->setAppliesToAll(true);
    const XoDbObjectId block = newBlock(L"B");
    add(new XoDbLine({0, 0, 0}, {4, 0, 0}), block);
    const XoDbObjectId reference = add(new XoDbBlockReference({40, 0, 0}, block));
    Opened<XoDbBlockReference>(reference, kWrite)->setRotation(90 * kDegree);
    // The line lies far from the origin, so a centre that was worked out or printed with too few
    // digits would differ from 10000001,1.
    const XoDbObjectId line = add(new XoDbLine({1e7, 0, 0}, {1e7 + 2, 2, 0})), space = add(new ZelDbSpace);
    ZelUiPromptScheduleTagCreate prompt(nullptr);
    prompt.setSymbolName(L"tag", true);
    prompt.loadReferencedDefinitions();
    prompt.editScheduleData = false;
    for (const XoDbObjectId first : {reference, space}) {
        // The offset is set anew each round. For objects without an axis it must be dropped, and
        // if the 9,9 survived, the tags would miss the centres 40,2 and 10000001,1.
        prompt.tagOffset = {9, 9, 0};
        EXPECT_EQ(prompt.makeTagOffsetRelative(first, {}), ErrorStatus::Ok);
        inCommand([&] { EXPECT_TRUE(prompt.tagObjectSet({{reference, {}}, {line, {}}})); });
        EXPECT_EQ(tags(), L"40,2=234 10000001,1=234");
        run(L"U\n");
    }

    // An object that is drawn as an elevation has its Y axis along the normal of the UCS.
    const XoGeMatrix3d upright = XoGeMatrix3d::rotation(90 * kDegree, XoGeVector3d::kXAxis);
    EXPECT_TRUE(tagFrameAlong(upright, XoGeVector3d::kZAxis, {}).isEqualTo(XoGeMatrix3d::kIdentity));
}

TEST_F(Tags, PicksThroughAViewportAreMappedToTheSheet) {
    // The wall has to be added before the viewport, since that switches to the sheet and a later
    // wall would go there.
    addWall({25, 24.5, 0}, {45, 24.5, 0});
    addViewport({150, 100, 0});
    startTool({{L"leader", L"straight"}});
    click(190, 110), click(190, 130);
    run(L"\n\n");
    // The second tag gets an empty answer for its place and goes to the centre of the wall. That
    // is 35,24.5 in the model, so 150 + 50 = 200 and 100 + 9 = 109 on the sheet.
    startTool();
    click(210, 110);
    run(L"\n\n");
    // The tag was drawn 1 wide in the model, where that prints as 1/96.
    EXPECT_EQ(tags() + L" " + leaders(), L"190,130=234 200,109=234 190,110>190,129.994792");
    EXPECT_FALSE(contains(output(), L"Multiple"));
}

TEST_F(Tags, ConstrainedTagsOnASheetFollowWhatTheViewportsShow) {
    XoDbObjectId wall = addWall({25, 24.5, 0}, {45, 24.5, 0});
    addViewport({150, 100, 0});
    // This viewport looks along +Y, so it shows X to the right and Z upwards. The top of the wall
    // at z = 3 appears at 100 - 34 = 66, where it is picked, and its foot at 100 - 40 = 60.
    addViewport({400, 100, 0}, -XoGeVector3d::kYAxis);
    startTool({{L"constrained", L"yes"}, {L"rotates", L"yes"}});
    click(190, 110), type(L"\n"), click(440, 66);
    run(L"\n\n");
    EXPECT_EQ(tags(), L"200,109=234 450,60=234");

    const auto transform = [&](const XoGeMatrix3d& matrix) {
        inCommand([&] { Opened<XoDbEntity>(wall, kWrite)->transformBy(matrix); });
    };
    // Doubled by the scale, the first tag moves by 2,4 for X and Y. The second moves by 2,10,
    // because its viewport shows the 5 in Z and not the 2 in Y.
    transform(XoGeMatrix3d::translation({1, 2, 5}));
    EXPECT_EQ(tags(), L"202,113=234 452,70=234");
    saveAndReopen();
    // The old id belongs to the closed drawing. The tags are on the sheet, so this wall is the
    // last entity of the model.
    wall = modelEntities().back();
    transform(XoGeMatrix3d::rotation(90 * kDegree, XoGeVector3d::kZAxis, {26, 26.5, 0}));
    // The wall turns about its start, and its centre goes to 26,36.5, which is 182,133 on the
    // sheet. The front view now sees it end on, and the tag there stays as it was.
    EXPECT_EQ(tags(), L"182,133<90=234 452,70=234");
}

TEST_F(Tags, CancelledPlacementsLeaveNothing) {
    // The last case starts a new leader and ends it after one point, which brings the message
    // about two points. The others cancel before or after a first leader point.
    const struct {
        const wchar_t *leader, *typed;
    } cases[] = {
        {L"none", L"\x03"}, {L"straight", L"\x03"}, {L"straight", L"9,9\n\x03"}, {L"straight", L"New 9,9\n\n"}};
    for (const auto& c : cases) {
        startTool({{L"leader", c.leader}});
        click(5, 0.5);
        run(c.typed);
        // `setsOf` is checked as well, because the tool attaches a property set on the way and a
        // cancelled placement must not leave it behind.
        EXPECT_EQ(tags() + leaders() + setsOf(w1), L"") << xoToUtf8(c.typed);
    }
    EXPECT_TRUE(contains(output(), L"at least two points"));
}

TEST_F(Tags, AddSelectedCopiesSettingsLayerAndValuesAlsoIntoAReference) {
    tagFirstWall({{L"scale", L"2"}, {L"layerKey", L"MARKS"}});
    editValue(w1, L"5");
    const std::wstring path = saveFloor();
    attachReference(path, L"40,0");
    ZelProject::setLevelInPath(database(), 1);
    select({all<ZelDbMvBlockRef>()[0]});
    type(L"ZelTagAddSelected\n"), click(45, 0.5), click(45, 3);
    run(L"\n");
    EXPECT_EQ(tags(), L"7,3=5 45,3=5");
    const Opened<ZelDbMvBlockRef> copy(all<ZelDbMvBlockRef>()[1]);
    EXPECT_TRUE(copy->layer() == L"MARKS" && copy->blockRefScale().sx == 2);
    // The two values are read from the saved drawing and joined, 5 and then 2. The 5 is the value
    // of W1, so it was copied through the reference into its drawing.
    EXPECT_EQ(savedValue(path, L"Hardwired:Integer") + savedValue(path, L"Hardwired:AutoIncrement"), L"52");
}

TEST_F(Tags, AddSelectedMakesATagAsLargeAsThePlainBlockThatWasSelected) {
    auto* const block = new ZelDbMvBlockRef;
    block->setDefinition(tagDefinition);
    // This is a block reference without an anchor, so the size of the new tag can only come from
    // its scale.
    block->blockRefSetScale({9, 9, 9});
    select({add(block)});
    type(L"ZelTagAddSelected\n"), click(5, 0.5), click(5, 30);
    run(L"\n");
    // Stops the test if no tag was made, as the next line reads the second element.
    ASSERT_EQ(all<ZelDbMvBlockRef>().size(), 2u);
    EXPECT_EQ(Opened<ZelDbMvBlockRef>(all<ZelDbMvBlockRef>()[1])->blockRefScale().sx, 9);
}

TEST_F(Tags, KeepTheirNumbersInADrawingThatKeepsItsOwnInAnotherUnit) {
    run(L"-ZelDwgUnits\n6\n\n\n\n\nNo\n");
    EXPECT_NEAR(Opened<ZelDbMvBlockDef>(tagDefinition)->newTagScale(), 1, 1e-9);
}

TEST_F(Tags, ALockedReferenceIsReportedOnceAndKeepsItsFile) {
    const std::wstring path = saveFloor();
    attachReference(path, L"40,0");
    ZelProject::setLevelInPath(database(), 1);
    XoFile otherProcess;
    // The handle lets others read but not write, so the reference can still be shown while saving
    // into it fails. It has to stay open until the picks are done.
    ASSERT_EQ(otherProcess.open(path, XoFileMode::Update, XoFileShare::Reading), XoFileStatus::Ok);
    // Throws away what was printed so far, so the name of the drawing is counted from here on.
    output();
    startTool();
    click(45, 0.5), click(45, 3), click(45, 0.5), click(45, 6);
    run(L"\n");
    const std::wstring printed = output();
    EXPECT_TRUE(contains(printed, L"floor.dwg"));
    // The first and the last place of the name are the same, so it was printed once although the
    // object was tagged twice.
    EXPECT_EQ(printed.find(L"floor.dwg"), printed.rfind(L"floor.dwg"));
    EXPECT_EQ(tags(), L"45,3=? 45,6=?");
}

TEST_F(Tags, StyleBasedSetsGoToTheStyleAndLimitThePicks) {
    // With a set that belongs to styles, walls no longer qualify. The first pick below is on W1
    // and must be passed over, and the polygon is taken by the second.
    Opened<ZelDbPropertySetDef>(definitionId(L"Hardwired"), kWrite)->setAppliesTo({L"ZelDbPolygonStyle"}, true);
    run(L"ZelPolygonAdd 40,0 44,0 44,4 \n");
    const XoDbObjectId polygon = modelEntities().back();
    startTool();
    click(5, 0.5), click(42, 0), click(50, 0);
    run(L"\n");
    editValue(polygon, L"6");
    // The joined text has nothing between the tag and "Hardwired@0": the polygon carries no set,
    // and its style has the one with the edited value 6.
    EXPECT_EQ(tags() + setsOf(polygon) + setsOf(Opened<ZelDbEntity>(polygon)->styleId()), L"50,0=6Hardwired@0");

    define(L"Walls", {L"ZelDbWall", L"ZelDbSpace"}), define(L"Spaces", {L"ZelDbSpace"});
    // The classes found are those that all the definitions have in common. Walls and Spaces share
    // ZelDbSpace, and adding Locked leaves none. A missing name makes the result false, but the
    // classes of the others are still given.
    const struct {
        ZelRmCStringArray definitions, classes;
        bool areAllFound;
    } cases[] = {{{L"Walls", L"Spaces"}, {L"ZelDbSpace"}, true},
                 {{L"Spaces", L"Locked", L"Walls"}, {}, true},
                 {{L"Locked", L"Missing"}, {L"ZelDbWall"}, false}};
    for (const auto& c : cases) {
        ZelRmCStringArray classes;
        EXPECT_EQ(ZelUiPromptScheduleTagCreate::collectTaggableClasses(
                      c.definitions, ZelDbPropertySetDefDictionary(database()), classes),
                  c.areAllFound);
        EXPECT_EQ(classes, c.classes);
    }
}

TEST_F(Tags, AToolWithoutASymbolOnlyAttachesSets) {
    // `startTool` is not used, because it would add a symbol to the answer.
    answer(L"ZelToolScheduleTagGetValue", {{L"sets", L"Locked"}});
    answer(L"ZelUiWshtEditScheduleData", {{L"Locked:Text", L"new"}});
    type(L"ZelApplyToolPSD\n"), click(5, 0.5), click(20.5, 5);
    run(L"\n");
    EXPECT_EQ(tags() + valueOf(w1, L"Locked:Text") + valueOf(w2, L"Locked:Text") + setsOf(w3), L"newnew");

    // The second name is misspelt on purpose, to get the message about an unknown definition.
    answer(L"ZelToolScheduleTagGetValue", {{L"sets", L"Locked,Loked"}});
    run(L"ZelApplyToolPSD\n");
    EXPECT_TRUE(contains(output(), L"There is no property set definition \"Loked\"."));
}

TEST_F(Tags, TheLoopImportsWhatIsMissingFromTheLibraryAndTheDataDrawing) {
    // The drawing of the fixture, in inches, becomes the library of a new drawing in millimetres.
    addDimstyle(L"Arrows", *database(), true);
    // The attribute is the last entity of the block. Its own text style shows later whether styles
    // come along with the imported definition.
    Opened<XoDbText>(entitiesIn(tagBlock()).back(), kWrite)->setTextStyle(addTextStyle(L"Narrow"));
    Zel::setupId(database(), true);
    const std::wstring library = session().home() + L"/library.dwg", folder = session().home() + L"/sub/";
    ASSERT_EQ(database()->saveAs(library.c_str()), ErrorStatus::Ok);
    saveDrawing(L"props.dwg", [&](XoDbDatabase& drawing) {
        define(L"Hardwired", {L"ZelDbWall"}, &drawing, {{.name = L"Integer", .defaultData = L"imported"}});
    });
    std::filesystem::create_directory(xoToUtf8(folder));
    session().newDocument(true);
    addThreeWalls();
    // Tests with this name that the prompt offers the style of the new drawing, before Arrows has
    // been imported.
    addDimstyle(L"Standard$7", *database());

    startLoop(folder, library);
    // Each wrong answer must lead to a message and another question, not to the end of the loop.
    // The first pick comes before a symbol is chosen, and a bare Dimstyle lists what is current.
    type(L"unknown\nprops\n"), click(5, 0.5), type(L"Symbol Nothing\nSymbol Tag\nDimstyle Missing\nDimstyle\n");
    type(L"\nDimstyle Arrows\n"), click(5, 0.5), click(7, 3);
    run(L"\n");
    // Multiple is missing from the first list of options and present in the second, because it
    // needs a placed tag whose distance it can repeat.
    const std::wstring printed = output();
    for (const wchar_t* const part : {L"\"unknown.dwg\" was not found", L"\"Missing\" was not found", L"<Standard$7>",
                                      L"[Symbol/Leader/Dimstyle/Edit/", L"[Symbol/Leader/Dimstyle/Multiple/"})
        EXPECT_TRUE(contains(printed, part));
    EXPECT_TRUE(contains(XoUiScript::instance().transcript().at(0), L"No tag definition is set."));
    EXPECT_TRUE(contains(XoUiScript::instance().transcript().at(1), L"The tag definition was not found."));
    // The value is the default from the definition in the data drawing, so that definition was
    // brought in and attached to the wall.
    EXPECT_EQ(tags(), L"7,3=imported");
    EXPECT_EQ(textStyleOf(all<ZelDbMvBlockRef>().at(0)), L"Narrow");
    if (const Opened<ZelDbMvBlockRef> tag(all<ZelDbMvBlockRef>().at(0)); tag) {
        const Opened<ZelDbMvBlockDef> definition(tag->blockRefDefinitionId());
        // The definition remembers that it was drawn in inches, 25.4 mm each, although the new
        // drawing is in millimetres.
        EXPECT_NEAR(definition->unitLength(), 25.4, 1e-9);
        EXPECT_NEAR(definition->unitLength() * tag->unitFactor() * tag->blockRefScale().sx, 250,
                    1e-9);  // 2.5 mm at 1:100
        EXPECT_EQ(tag->layer(), L"TAGS");
    }

    // The next run starts with the same data drawing, symbol and dimension style.
    startLoop();
    type(L"\nLE SPline\n"), click(20.5, 5);
    run(L"25,5 30,9\n\n\n");
    const Opened<XoDbLeader> leader(all<XoDbLeader>().at(0));
    EXPECT_EQ(xoScriptName(leader->dimensionStyle()), L"Arrows");
    // The style Arrows was made annotative, and its leaders have to take that over.
    EXPECT_TRUE(leader->isSplined() && leader->perScaleData()->isAnnotative());
}

TEST_F(Tags, ATagFromALibraryHasItsSizeOnPaper) {
    const std::wstring library = session().home() + L"/library.dwg";
    Zel::setupId(database(), true);
    tagFirstWall();  // what happens to the definition in the library doesn't count
    run(L"ERASE Last\n\n");
    ASSERT_EQ(database()->saveAs(library.c_str()), ErrorStatus::Ok);
    // The width is 2.5 mm times the annotation scale and the tag scale: 2.5 * 20 * 2 = 100. On the
    // sheet the annotation scale is left out, so 2.5 remains. In inches the size on paper is 3/32,
    // and 20 times that is 47.625 mm.
    const struct {
        int unit;
        const wchar_t *annotationScale, *tagScale, *leader;
        bool isOnSheet;
        double width;  // in millimetres, where 1:100 prints 250 as 2.5
    } cases[] = {
        {Zel::kMillimetre, L"1:100", L"1", L"none", false, 250}, {Zel::kMetre, L"1:100", L"1", L"none", false, 250},
        {Zel::kMetre, L"1:20", L"2", L"none", false, 100},       {Zel::kMetre, L"1:20", L"2", L"straight", false, 100},
        {Zel::kMetre, L"1:1", L"1", L"straight", false, 2.5},    {Zel::kCentimetre, L"1:100", L"1", L"none", true, 2.5},
        {Zel::kInch, L"1:20", L"1", L"none", false, 47.625},
    };
    for (const auto& c : cases) {
        session().newDocument(!Zel::isImperial(c.unit));
        Zel::storeSetupValue(database(), &ZelDwgSetupValues::linearUnit, c.unit);
        run(xoFormat(L"SETVAR CANNOSCALE %s\n", c.annotationScale));
        // Both spaces are prepared in every case. The wall goes into the model before the viewport
        // changes the space, and cases for the model switch back afterwards.
        addWall({25, 24.5, 0}, {45, 24.5, 0});
        addViewport({150, 100, 0});
        if (!c.isOnSheet)
            run(L"SETVAR TILEMODE 1\nZOOM W 0,0 90,70\n");
        startTool({{L"library", library}, {L"scale", c.tagScale}, {L"leader", c.leader}});
        c.isOnSheet ? (click(190, 110), click(190, 130)) : (click(35, 25), click(35, 40));
        // With a leader, one more empty line is needed to end its points.
        run(std::wstring_view(c.leader) == L"none" ? L"\n" : L"\n\n");
        ASSERT_EQ(all<ZelDbMvBlockRef>().size(), 1u);
        XoDbExtents box;
        Opened<XoDbEntity>(all<ZelDbMvBlockRef>()[0])->getGeomExtents(box);
        EXPECT_NEAR(Zel::convertUnits(box.size().x, c.unit, Zel::kMillimetre), c.width, 1e-6)
            << c.unit << xoToUtf8(c.annotationScale) << xoToUtf8(c.leader);
    }
}

TEST_F(Tags, NewTagsAndArrowsHaveTheSameSizeOnPaperAtEachScale) {
    const std::wstring library = session().home() + L"/library.dwg";
    ASSERT_EQ(database()->saveAs(library.c_str()), ErrorStatus::Ok);
    // Divides by the factor of the annotation scale, so results from different scales can be
    // compared directly.
    const auto widthOnPaper = [](XoDbObjectId id, double scale) {
        XoDbExtents box;
        Opened<XoDbEntity>(id)->getGeomExtents(box);
        return box.size().x / scale;
    };
    for (const std::wstring& firstLibrary : {std::wstring(), library}) {
        session().newDocument(false);
        addThreeWalls();
        if (firstLibrary.empty())
            hardwire(), defineTag();
        // A 0 means that the first measured size becomes the measure for the rest. With the tag of
        // the drawing the size is known in advance, so it is checked from the first case on.
        double width = firstLibrary.empty() ? 1.0 / 96 : 0, arrow = 0, x = 1;  // drawn 1 wide at 1:96
        const struct {
            const wchar_t *scale, *leader, *library;
            double factor;
        } cases[] = {{L"1:20", L"straight", firstLibrary.c_str(), 20},
                     {L"1:1", L"none", L"", 1},
                     {L"1:100", L"straight", L"", 100},
                     {L"1:1", L"none", library.c_str(), 1}};
        for (const auto& c : cases) {
            SCOPED_TRACE(xoToUtf8(c.scale));
            run(xoFormat(L"SETVAR CANNOSCALE %s\n", c.scale));
            startTool({{L"leader", c.leader}, {L"library", c.library}});
            click(x, 0.5), click(x, 60);
            run(L"\n\n");
            // Moves on along W1, so the next pick doesn't land on the leader that starts at the
            // last place.
            x += 2;
            const double now = widthOnPaper(all<ZelDbMvBlockRef>().back(), c.factor);
            width = width == 0 ? now : width;
            EXPECT_NEAR(now, width, 1e-9);
            // This case has made no leader, and the last one in the space was made at another
            // scale.
            if (std::wstring_view(c.leader) == L"none")
                continue;
            const double arrowNow = widthOnPaper(all<XoDbLeader>().back(), c.factor);
            arrow = arrow == 0 ? arrowNow : arrow;
            EXPECT_GT(arrow, 0);
            EXPECT_NEAR(arrowNow, arrow, 1e-9);
        }
    }
}

TEST_F(Tags, FollowTheAnnotationScaleHoweverTheirDefinitionCame) {
    // The name hides the `all` of the fixture, which is why the tags are fetched through `this`
    // below.
    const std::wstring all = session().home() + L"/all.dwg", part = session().home() + L"/part.dwg";
    tagFirstWall();
    run(L"WBLOCK\n" + part + L"\n0,0\nALL\n\n");
    ASSERT_EQ(database()->saveAs(all.c_str()), ErrorStatus::Ok);
    // Five ways for a definition to arrive: opening, inserting the whole or the exported part,
    // binding a reference, and saving an edited reference. Whatever a way does to units or scales
    // must not show in the size on paper.
    const struct {
        bool isMetric;
        std::wstring typed;
    } roads[] = {{false, L"OPEN\n" + part + L"\n"},
                 {false, L"INSERT\n" + all + L"\n100,100 1 0\n"},
                 {true, L"INSERT\n" + part + L"\n100,100 1 0\n"},
                 {false, L"XATTACH\n" + all + L"\n100,100\nXREF Bind all\n"},
                 {false, L"XATTACH\n" + all + L"\n100,100\nZOOM Extents\nREFEDIT 105,100.5 ALL\n\nREFCLOSE S\nOPEN\n" +
                             all + L"\n"}};
    for (const auto& road : roads) {
        session().newDocument(road.isMetric);
        run(road.typed);
        addThreeWalls();
        double width = 0;
        for (const int scale : {20, 100}) {
            run(xoFormat(L"SETVAR CANNOSCALE 1:%d\nZOOM W 0,0 30,30\n", scale));
            startTool();
            click(1, 0.5), click(1, 25);
            run(L"\n");
            XoDbExtents box;
            Opened<XoDbEntity>(this->all<ZelDbMvBlockRef>().back())->getGeomExtents(box);
            // The size at 1:20 is the measure for the one at 1:100, so the tag itself has to be
            // five times as large there.
            width = width > 0 ? width : box.size().x / scale;
            EXPECT_NEAR(box.size().x / scale, width, 1e-9) << xoToUtf8(road.typed);
        }
    }
}

TEST_F(Tags, NewTagsKeepTheirRealSizeAfterAChangeOfUnit) {
    Zel::setupId(database(), true);
    const auto widthOfNewTag = [&] {
        // The 0 after the comma gives the lambda a value to return, and the result of placing the
        // tag is dropped.
        askWith([&] { return placeTagByDragging(L"ZelDbWall", w1, tagDefinition, L"TAGS"), 0; }, L"7,3\n");
        XoDbExtents box;
        Opened<XoDbEntity>(all<ZelDbMvBlockRef>().back())->getGeomExtents(box);
        return Zel::convertUnits(box.size().x, Zel::setupValues(database()).linearUnit, Zel::kInch);
    };
    const double width = widthOfNewTag();
    ASSERT_GT(width, 0);
    // The changes add up, since each unit follows on the one before. The width is compared in
    // inches, so it must stay the same while the numbers in the drawing change.
    for (const wchar_t* const unit : {L"3", L"6", L"2"}) {
        run(xoFormat(L"-ZelDwgUnits\n%s\n\n\n\n\n\n\n", unit));
        EXPECT_NEAR(widthOfNewTag(), width, 1e-6) << xoToUtf8(unit);
    }
}

TEST_F(Tags, EachViewportHasItsOwnScale) {
    const auto scale = [&] { return Zel::dimensionScale(database()); };
    run(L"SETVAR CANNOSCALE 1:20\n");
    EXPECT_EQ(scale(), 20);
    run(L"SETVAR CANNOSCALE 1:1\n");
    EXPECT_EQ(scale(), 1);
    // The scale is part of the undo history. The first pair gives the list its element type, which
    // the braces after it take on.
    for (const auto& [typed, expected] : {std::pair(L"U\n", 20), {L"REDO\n", 1}, {L"U\n", 20}}) {
        run(typed);
        EXPECT_EQ(scale(), expected);
    }
    addViewport({150, 100, 0});
    EXPECT_EQ(scale(), 1);
    run(L"MSPACE\n");
    // Without an annotation scale of its own the viewport goes by its zoom: 50 units fill a height
    // of 100, so the scale is 50 / 100 = 0.5. Once a scale is set, as below, that one counts.
    EXPECT_EQ(scale(), 0.5);
    const XoDbObjectId hundred = xodbAnnotationScales(database())->find(L"1:100");
    inCommand([&] { Opened<XoDbViewport>(xoedGetCurViewportObjectId(), kWrite)->setAnnotationScaleId(hundred); });
    EXPECT_EQ(scale(), 100);
}

TEST_F(Tags, TypingLInTheLoopChoosesLeaderInsteadOfTheLastObject) {
    startLoop();
    // The answers follow the questions of the loop: the data drawing, then one option after the
    // other. The L is the point here, because at an object prompt it could also mean the last
    // object.
    type(emptyDataDrawing() + L"\nSymbol Tag\nL None\nConstrained\n\nRotation Object\nEdit Yes\n");
    answer(L"ZelUiWshtEditScheduleData", {{L"Hardwired:Integer", L"4"}});
    click(20.5, 5), click(25, 5);
    run(L"\n");
    EXPECT_TRUE(contains(output(), L"Leader type [STraight/SPline] <None>"));
    EXPECT_EQ(tags(), L"25,5<90=4");

    ZelUiPromptScheduleTagCreate prompt(nullptr);
    prompt.textRotationMode = 1;
    EXPECT_TRUE(prompt.adjustAttributeRotation(all<ZelDbMvBlockRef>()[0]));
    Opened<ZelDbMvBlockRef>(all<ZelDbMvBlockRef>()[0])->forEachAttribute([](const XoDbAttribute& text) {
        // The tag is turned by 90 degrees, so its text has to be turned by -90 to be level. The
        // sine is -1 for -90 as well as for 270, so either form passes.
        EXPECT_NEAR(std::sin(text.rotation()), -1, 1e-9);  // level in the drawing
    });
}

TEST_F(Tags, DraggingAttachesAllAvailableSets) {
    const struct {
        const wchar_t *typed, *tags, *leaders;
    } cases[] = {{L"7,3\n", L"7,3=234", L""},
                 {L"Centered\n", L"5,0=234", L""},
                 {L"Leader Type STraight Dimstyle Missing\n5,0 5,5\n\n", L"5,5=234", L"5,0>5,4.5"},
                 {L"Leader 5,0 \x03", L"", L""}};
    ZelDwgSetupValues setup = Zel::setupValues(database());
    setup.scaleValue = 2;
    // The height is divided by the scale that was just set, so their product, and with it the size
    // of new tags, stays the same.
    setup.annotationHeight = Zel::tagScale(database(), Zel::kNoUnit) / setup.scaleValue;  // as when it was defined
    Opened<ZelDbDwgSetup>(Zel::setupId(database(), true), kWrite)->setValues(setup);
    for (const auto& c : cases) {
        askWith([&] { return placeTagByDragging(L"ZelDbWall", w1, tagDefinition, L"TAGS"), 0; }, c.typed);
        EXPECT_EQ(tags() + L"/" + leaders(), std::wstring(c.tags) + L"/" + c.leaders);
        // An empty text stands for the cancelled case, after which the wall must not keep the sets
        // that were attached for the placement.
        EXPECT_EQ(setsOf(w1), *c.tags ? L"Hardwired@0 Locked@0" : L"");
        run(L"U\n");
    }
}

TEST_F(Tags, AnchorCommandsTieExistingTagsToOtherObjects) {
    tagFirstWall();
    const XoDbObjectId tag = all<ZelDbMvBlockRef>()[0];
    // W2 gets a value of its own, so the number in the tag tells which wall it is tied to: 2 for
    // W2 and 234 for W1.
    setValue(attach({w2, {}}, definitionId(L"Hardwired")), L"Integer", 2);
    // 7.5,3 is on the right edge of the tag. It is picked as the tag and also as the object, which
    // is refused, before W2 is accepted.
    type(L"ZelTagAnchor Attach\n"), click(7.5, 3), click(7.5, 3), click(7.5, 3), click(20.5, 5);
    run(L"Yes Yes\n\n");
    const std::wstring printed = output();
    EXPECT_TRUE(contains(printed, L"cannot be anchored to itself") && contains(printed, L"The tag is anchored."));
    select({w2});
    run(L"MOVE 0,0 1,0\n");
    // The tag has turned with W2 and followed it by 1 in X, so its edge is at 8.5 for the picks
    // further down.
    EXPECT_EQ(tags(), L"8,3<90=2");

    select({tag});
    type(L"ZelTagAnchorSet\n"), click(5, 0.5);
    // With No the tag takes the value of W1 but keeps its place, so moving W1 by 1 leaves it at
    // 8,3.
    run(L"No\n");
    select({w1});
    run(L"MOVE 0,0 1,0\n");
    EXPECT_EQ(tags(), L"8,3<90=234");

    type(L"ZelTagAnchorAdd\n"), click(8.5, 3), click(21.5, 5);
    run(L"No\n\n");
    EXPECT_EQ(tags(), L"8,3<90=2");
}

TEST_F(Tags, ARefusedAnchorLeavesTheTagAsItWas) {
    tagFirstWall();
    startTool({{L"constrained", L"yes"}, {L"rotates", L"yes"}});
    click(20.5, 5), click(17, 5);
    run(L"\n");
    ASSERT_EQ(tags(), L"7,3=234 17,5<90=234");
    // Ties the second tag to the first. The attempt below to tie the first to the second would
    // close a circle, which has to be refused.
    type(L"ZelTagAnchorAdd\n"), click(17.5, 5), click(7.5, 3);
    run(L"No\n\n");
    // Taken after the second tag was tied, because that command may already change what it shows.
    const std::wstring before = tags();
    select({all<ZelDbMvBlockRef>()[0]});  // the other tag follows this one
    type(L"ZelTagAnchorSet\n"), click(17.5, 5);
    run(L"Yes Yes\n");
    EXPECT_TRUE(contains(output(), L"The tag could not be anchored."));
    EXPECT_EQ(tags(), before);
}

TEST_F(Tags, ARefusedDefinitionChangesNothing) {
    tagFirstWall();
    const XoDbObjectId tag = all<ZelDbMvBlockRef>()[0], line = add(new XoDbLine({0, 40, 0}, {5, 40, 0}));
    // Counts blocks as well as objects, so a block left over from a refused definition would be
    // noticed even if nothing in the model differed.
    const auto drawing = [&] {
        const auto blocks = Opened<XoDbSymbolTable>(database()->tableId(XoDbTable::Blocks))->records().size();
        return xoFormat(L"%s, %d objects, %d blocks", tags(), modelEntities().size(), blocks);
    };
    const std::wstring before = drawing();
    const struct {
        XoDbObjectIdArray selected;
        // The case with the locked layer has to be the last, as the lock stays on until it is
        // removed after the loop.
        const wchar_t *setUp, *name, *properties, *message;
    } cases[] = {{{line, tag}, L"", L"Tag", L"", L"one of the selected objects shows it already"},
                 {{line}, L"", L"Other", L"Hardwired:Intger", L"\"Hardwired\" has no property \"Intger\""},
                 {{line}, L"", L"Other", L"Hardwire:Integer", L"no property set definition \"Hardwire\""},
                 {{line}, L"LAYER LOck 0\n\n", L"Other", L"", L"locked layer"}};
    for (const auto& c : cases) {
        run(c.setUp);
        answer(L"ZelUiWshtTagWizard", {{L"name", c.name}, {L"properties", c.properties}});
        select(c.selected);
        run(L"ZelDefineTag\n");
        EXPECT_TRUE(contains(output(), c.message));
        EXPECT_EQ(drawing(), before);
    }
    run(L"LAYER Unlock 0\n\n");
    answer(L"ZelUiWshtTagWizard", {{L"name", L"Other"}});
    select({line});
    run(L"ZelDefineTag\n");
    // On success the line leaves the model and becomes part of the definition, in contrast to the
    // refused cases.
    EXPECT_TRUE(!modelEntities().contains(line) && ZelDbMvBlockDefDictionary(database()).has(L"Other"));
}

TEST_F(Tags, ATagLikeAnotherShowsThePropertiesOfItsOwnStyle) {
    Opened<ZelDbPropertySetDef>(definitionId(L"Hardwired"), kWrite)->setAppliesTo({L"ZelDbPolygonStyle"}, true);
    auto* const glass = new ZelDbPolygonStyle;
    ZelDbPolygonStyleDictionary(database()).add(L"Glass", glass);
    glass->close();
    run(L"ZelPolygonAdd 40,0 44,0 44,4 \nZelPolygonAdd 50,0 54,0 54,4 \n");
    const XoDbObjectId second = modelEntities().back();
    select({second});
    // The palette input is queued ahead of the tool, so the second polygon has the style Glass
    // before anything is tagged.
    session().feed(XoEdInputToken::palette(L"StyleName", L"Glass"));
    startTool();
    click(42, 0), click(42, 8);
    run(L"\n");
    select({all<ZelDbMvBlockRef>()[0]});
    // The sheet is answered without a change. The new tag must get its 234 from a set on Glass,
    // since the one on the style of the first polygon doesn't reach it.
    answer(L"ZelUiWshtEditScheduleData");
    type(L"ZelTagAddSelected\n"), click(52, 0), click(52, 8);
    run(L"\n");
    EXPECT_EQ(tags(), L"42,8=234 52,8=234");
}

TEST_F(Tags, ATagLikeAScaledOneHasItsSize) {
    tagFirstWall();
    select({all<ZelDbMvBlockRef>()[0]});
    // Changes the scale as a user would after placing the tag, so the size must be read from the
    // tag and not from the settings it was made with.
    session().feed(XoEdInputToken::palette(L"XScale", L"3"));
    run();
    select({all<ZelDbMvBlockRef>()[0]});
    answer(L"ZelUiWshtEditScheduleData");
    type(L"ZelTagAddSelected\n"), click(20.5, 5), click(17, 5);
    run(L"\n");
    EXPECT_EQ(Opened<ZelDbMvBlockRef>(all<ZelDbMvBlockRef>().at(1))->blockRefScale().sx, 3);
}

TEST_F(Tags, TheContextMenuIsOfferedForTagsOnlyAndSendsItsCommands) {
    tagFirstWall();
    const XoDbObjectId tag = all<ZelDbMvBlockRef>()[0];
    ZelUiCmdScheduleData group;
    // A wall in the selection is enough to withhold the menu, even with a tag beside it.
    EXPECT_FALSE(group.getContextMenu(ZelDbAnchorableEntity::desc(), {tag, w1}));

    const auto choose = [&](const wchar_t* item) {
        // The selection comes first because the menu acts on it. The right click is at an empty
        // place, far from the walls and the tag.
        select({tag});
        session().feed(XoEdInputToken::rightClick({60, 60}));
        session().feed(XoEdInputToken::menu(item));
        run();
    };
    answer(L"ZelUiWshtEditScheduleData", {{L"Hardwired:Integer", L"8"}});
    choose(L"Edit Property Data...");
    EXPECT_EQ(tags(), L"7,3=8");
    choose(L"Release Tag Anchor");
    EXPECT_FALSE(Opened<ZelDbMvBlockRef>(tag)->isAnchored());
}

TEST_F(Tags, KeepTheirObjectWhenItsDrawingIsReplacedByTheNextVersionOfADxf) {
    Opened<ZelDbPropertySetDef>(definitionId(L"Hardwired"), kWrite)->setAppliesToAll(true);
    const std::wstring path = session().home() + L"/rooms.dwg", received = session().home() + L"/rooms.dxf";
    const auto receive = [&](const std::map<int, const char*>& rooms) {  // handles by place
        std::ofstream file(xoToUtf8(received));
        // The seed for new handles is above the highest handle used below, 2D, so objects added on
        // reading cannot take one of the circles' handles.
        file << "0\nSECTION\n2\nHEADER\n9\n$HANDSEED\n5\n2E\n0\nENDSEC\n0\nSECTION\n2\nENTITIES\n";
        // The map is ordered by place, so the circles are written from left to right. Code 5
        // carries the handle, and the radius is 2.
        for (const auto& [x, handle] : rooms)
            file << "0\nCIRCLE\n5\n" << handle << "\n10\n" << x << "\n20\n0\n40\n2\n";
        file << "0\nENDSEC\n0\nEOF\n";
        // Writes out what is still buffered, before the drawing is read by its name.
        file.close();
        XoDbDatabase drawing({.defaultContents = false, .withoutDocument = true});
        EXPECT_EQ(drawing.dxfIn(received.c_str()), ErrorStatus::Ok);
        EXPECT_EQ(drawing.saveAs(path.c_str()), ErrorStatus::Ok);
    };
    receive({{0, "2A"}, {10, "2B"}, {20, "2C"}});
    const XoDbObjectId reference = attachReference(path, L"40,0");
    answer(L"ZelUiWshtEditScheduleData", {{L"Hardwired:Integer", L"5"}});
    startTool({{L"edit", L"yes"}});
    // The circle 2B is at 10 in a reference at 40, so its centre is 50,0 and the pick at 52,0 is
    // on its edge.
    click(52, 0), click(50, 1);
    run(L"\n");
    EXPECT_EQ(tags(), L"50,1=5");

    // 2B is now the first circle instead of the second. The tag and the value 5 must stay with its
    // handle, and 2C, which has taken its former position, must not inherit them.
    receive({{10, "2B"}, {20, "2C"}, {30, "2D"}});
    run(L"XREF Reload rooms\n");
    EXPECT_EQ(tags(), L"50,1=5");
    const XoDbObjectIdArray rooms = shownBy(reference);
    ASSERT_EQ(rooms.length(), 3);
    EXPECT_EQ(valueOf({rooms[0], {reference}}, L"Hardwired:Integer"), L"5");
    EXPECT_EQ(valueOf({rooms[1], {reference}}, L"Hardwired:Integer"), L"none");

    // With 2B gone, the tag must show no value and must not move over to 2A.
    receive({{0, "2A"}});
    run(L"XREF Reload rooms\n");
    EXPECT_EQ(tags(), L"50,1=?");
}

TEST_F(Tags, DetachingAPropertySetPassesOverFreeOnes) {
    tagFirstWall();
    select(all<ZelDbMvBlockRef>());
    // The tag is now free but still part of the selection All. It has no object to detach a set
    // from, and the walls must be handled all the same.
    run(L"ZelTagAnchorRelease\n");
    answer(L"ZelUiWshtEditScheduleData", {{L"detach", L"Hardwired"}});
    run(L"ZelPropertyDataEdit\nAll\n\n");
    EXPECT_EQ(setsOf(w1), L"");
}

TEST_F(Tags, FollowValuesThatAreWrittenIntoAReference) {
    const std::wstring path = saveFloor();
    attachReference(path, L"40,0");
    ZelProject::setLevelInPath(database(), 1);
    answer(L"ZelUiWshtEditScheduleData", {{L"Hardwired:Integer", L"1"}});
    startTool({{L"edit", L"yes"}});
    click(45, 0.5), click(45, 3);
    run(L"\n");
    // The value in the tag and the one in the saved drawing are joined, so "11" at the end is a 1
    // from each.
    EXPECT_EQ(tags() + savedValue(path, L"Hardwired:Integer"), L"45,3=11");
    editValue(all<ZelDbMvBlockRef>()[0], L"2");
    EXPECT_EQ(tags() + savedValue(path, L"Hardwired:Integer"), L"45,3=22");
    run(L"U\n");  // The referenced file keeps the new value.
    EXPECT_EQ(tags() + savedValue(path, L"Hardwired:Integer"), L"45,3=22");

    run(L"REFEDIT 45,0.5\n\n");
    // While the reference is being edited, its wall is in this drawing as the last one. Closing
    // with S writes the new value back to the referenced drawing.
    editValue(all<ZelDbWall>().back(), L"3");
    run(L"REFCLOSE S\n");
    EXPECT_EQ(tags() + savedValue(path, L"Hardwired:Integer"), L"45,3=33");
}

TEST_F(Tags, TheJigAlsoAcquiresDistancesAndAngles) {
    ZelUiPromptMvCreate jig;
    // An empty answer takes this distance. The third case asks for an angle and must leave the 4
    // untouched.
    jig.defaultDistance = 4;
    const struct {
        ZelUiPromptMvCreate::DragMode mode;
        const wchar_t* typed;
        double distance, degrees;
    } cases[] = {{ZelUiPromptMvCreate::DragMode::Distance, L"2.5\n", 2.5, 0},
                 {ZelUiPromptMvCreate::DragMode::Distance, L"\n", 4, 0},
                 {ZelUiPromptMvCreate::DragMode::Angle, L"90\n", 4, 90}};
    for (const auto& c : cases) {
        jig.dragMode = c.mode;
        EXPECT_EQ(askWith([&] { return jig.drag(); }, c.typed), XoEdJig::kNormal);
        EXPECT_DOUBLE_EQ(jig.distance, c.distance);
        EXPECT_NEAR(jig.rotation, c.degrees * kDegree, 1e-9);
    }
}

TEST_F(Tags, ALeaderIsRemovedIfItsTagCannotBeMade) {
    ZelUiPromptScheduleTagCreate prompt(nullptr);
    prompt.setSymbolName(L"Tag", true);
    prompt.loadReferencedDefinitions();
    // A scale of 0 makes the tag fail after its leader was drawn, so the leader and the attached
    // set have to be taken back.
    prompt.scale = XoGeScale3d(0);
    askWith([&] { return prompt.placeTags(), 0; }, L"5,0.5 5,5\n\n");
    EXPECT_TRUE(contains(output(), L"Next point of the leader, or Enter"));
    EXPECT_EQ(tags() + leaders() + setsOf(w1), L"");
}

TEST_F(Tags, UndoingAReloadKeepsTheReloadedValueAndAllowsRedo) {
    const auto saveFloorWith = [&](int value) {
        return saveFloor([&](XoDbDatabase& floor, XoDbObjectId wall) {
            const ZelPropertyDef integer{.name = L"Integer", .type = ZelPropertyType::Integer, .defaultData = value};
            // The value is the default of the definition, so saving the drawing again with another
            // default changes what the tag shows after a reload.
            attach({wall, {}}, define(L"Hardwired", {L"ZelDbWall"}, &floor, {integer}));
        });
    };
    attachReference(saveFloorWith(1), L"40,0");
    ZelProject::setLevelInPath(database(), 1);
    startTool();
    click(45, 0.5), click(45, 3);
    run(L"\n");
    saveFloorWith(2);
    run(L"XREF Reload floor\n");
    select({w1});
    run(L"ERASE\n");

    // Takes back the erasing and the reload. The tag still reads 2, because undo in this drawing
    // doesn't bring back the earlier content of the referenced one.
    run(L"U\nU\n");
    EXPECT_EQ(tags(), L"45,3=2");
    run(L"REDO\nREDO\n");
    EXPECT_EQ(tags(), L"45,3=2");
    // The second REDO has to erase W1 again, which shows that the update of the tag didn't cut off
    // the redo history.
    EXPECT_TRUE(w1.isErased());
}

TEST_F(Tags, ShowTheValueOfAStyleThatIsChosenInThePalette) {
    Opened<ZelDbPropertySetDef>(definitionId(L"Hardwired"), kWrite)->setAppliesTo({L"ZelDbPolygonStyle"}, true);
    run(L"ZelPolygonAdd 40,0 44,0 44,4 \n");
    const XoDbObjectId polygon = modelEntities().back();
    auto* const glass = new ZelDbPolygonStyle;
    XoDbObjectId glassId;
    ZelDbPolygonStyleDictionary(database()).add(L"Glass", glass, &glassId);
    glass->close();
    // Glass gets its value before the polygon uses it, so the tag can show 9 only by following the
    // change of style.
    setValue(attach({glassId, {}}, definitionId(L"Hardwired")), L"Integer", 9);
    startTool();
    click(42, 0), click(50, 0);
    run(L"\n");

    select({polygon});
    session().feed(XoEdInputToken::palette(L"StyleName", L"Glass"));
    run();
    EXPECT_EQ(tags(), L"50,0=9");
    run(L"U\n");
    EXPECT_EQ(tags(), L"50,0=234");
}

TEST_F(Tags, TurningTagsLieInATiltedUcs) {
    const XoGeMatrix3d tilt = XoGeMatrix3d::rotation(45 * kDegree, XoGeVector3d::kXAxis);
    inCommand([&] { xoedSetCurrentUCS(tilt); });
    startTool({{L"constrained", L"yes"}, {L"rotates", L"yes"}});
    click(5, 0.5), type(L"\nMultiple\n"), click(20.5, 5);
    run(L"\n\n");
    EXPECT_EQ(tags(), L"5,0=234 20,5<90=234");
    // The comparison above shows just X and Y, so the tilt is checked through the normal.
    for (const XoDbObjectId tag : all<ZelDbMvBlockRef>())
        EXPECT_TRUE(Opened<ZelDbMvBlockRef>(tag)->normal().isEqualTo(tilt * XoGeVector3d::kZAxis));

    addWall({30, 10, 10}, {36, 10, 10});
    startTool();
    click(33, 10.5);
    run(L"\n\n");
    // The pick is given at z = 0, but the tag goes to the centre of the wall at its height of 10.
    EXPECT_TRUE(Opened<ZelDbMvBlockRef>(all<ZelDbMvBlockRef>().back())->location().isEqualTo({33, 10, 10}));
}

TEST_F(Tags, AddSelectedCopiesAnnotationScalesAndTheTextStyleMode) {
    // Tags of an annotative block keep a list of scales. The first one gets 1:20 here, and the
    // second is made at 1:100 and must have both.
    Opened<XoDbBlockTableRecord>(tagBlock(), kWrite)->setAnnotative(true);
    run(L"SETVAR CANNOSCALE 1:20\n");
    tagFirstWall();
    const XoDbObjectId first = all<ZelDbMvBlockRef>()[0], style = addTextStyle(L"Narrow");
    run(L"SETVAR CANNOSCALE 1:100\n");
    inCommand([&] {
        database()->header().set(XoDbSetting::CurrentTextStyle, style);
        // Leader and text style mode are stored in the tag directly, so they can reach the second
        // tag only by being copied from the first.
        ZelTagSettings{.leaderType = ZelLeaderType::kStraight,
                       .textStyleMode = ZelUiPromptScheduleTagCreate::kCurrentTextStyle}
            .apply(*Opened<ZelDbMvBlockRef>(first, kWrite));
    });
    select({first});
    type(L"ZelTagAddSelected\n"), click(3, 20.5), click(3, 30);
    run(L"\n\n");

    const XoDbObjectId second = all<ZelDbMvBlockRef>().at(1);
    EXPECT_EQ(Opened<ZelDbMvBlockRef>(second)->scaleCount(), 2);
    // The square is 1 wide at 1:96, so at 1:100 its half is 0.5 * 100 / 96 = 0.520833 and the
    // leader ends at 30 - 0.520833.
    EXPECT_EQ(leaders(), L"3,20.5>3,29.479167");  // At 1:100 both tags are five times as large as at 1:20.
    // The mode applies to tags made from now on, so the first one keeps its style.
    EXPECT_EQ(textStyleOf(first) + L" " + textStyleOf(second), L"Standard Narrow");
}

TEST_F(Tags, UpdatingAllAnchorsCatchesUpWithChangesThatWereNotFollowed) {
    tagFirstWall({{L"constrained", L"yes"}});
    inCommand([&] {
        // As long as this object lives, tags don't follow. It has to cover both the move and the
        // new value, or the tag would already be up to date below.
        const ZelUpdateHold hold(database());
        Opened<XoDbEntity>(w1, kWrite)->transformBy(XoGeMatrix3d::translation({1, 0, 0}));
        setValue(Zel::findPropertySet(w1, definitionId(L"Hardwired")), L"Integer", 5);
    });
    EXPECT_EQ(tags(), L"7,3=234");
    inCommand([&] { updateTagsOfAnchors(database()); });
    EXPECT_EQ(tags(), L"8,3=5");
}

TEST_F(Tags, AnObjectThatCannotBeWrittenKeepsTheEarlierChangesToItsReference) {
    const std::wstring path = saveFloor([&](XoDbDatabase& floor, XoDbObjectId) {
        addWall({0, 5, 0}, {10, 5, 0}, floor.modelSpaceId());
        define(L"Locked", {L"ZelDbWall"}, &floor);
    });
    const XoDbObjectIdArray walls = shownBy(attachReference(path));
    inCommand([&] {
        ZelXrefWriteLockSet locks;
        const ZelUiPromptScheduleTagCreate prompt(&locks);
        prompt.attachPropertySets({L"Locked"}, {walls[0], {}});
        // The open wall cannot be opened for writing, so attaching fails for it. It has to stay
        // open during that call, which the scope of the `if` ensures.
        if (const Opened<XoDbEntity> busy(walls[1]); busy)
            prompt.attachPropertySets({L"Locked"}, {walls[1], {}});
        locks.saveAndReleaseAll();
    });
    // The saved drawing has the 7 of the first wall, and the second wall has no set. The failure
    // must not have thrown away what was waiting to be saved.
    EXPECT_EQ(savedValue(path, L"Locked:Number") + setsOf(walls[1]), L"7");
}

TEST_F(Tags, KeepTheirValuesWhenTheirDefinitionIsMadeAnew) {
    const auto defineAnew = [&](Fields fields) {
        answer(L"ZelUiWshtTagWizard", std::move(fields));
        // The selected line is used up by the command, which leaves a tag in its place, so every
        // call needs a new line.
        select({add(new XoDbLine({0, 40, 0}, {5, 40, 0}))});
        run(L"ZelDefineTag\n");
    };
    tagFirstWall();
    editValue(w1, L"1");
    defineAnew({{L"name", L"Tag"}, {L"properties", L"Hardwired:Integer,Hardwired:Real"}});
    // The existing tag gets the second attribute and keeps its 1. The space at the end belongs to
    // the comparison: another tag follows, the one that took the place of the line.
    EXPECT_TRUE(tags().starts_with(L"7,3=1=123.456 ")) << xoToUtf8(tags());
    run(L"U\n");
    EXPECT_EQ(tags(), L"7,3=1");
    run(L"REDO\n");
    editValue(w1, L"3");
    EXPECT_TRUE(tags().starts_with(L"7,3=3=123.456 ")) << xoToUtf8(tags());

    defineAnew({{L"properties", L"Hardwired:Integer"}});
    defineAnew({{L"properties", L"Hardwired:Integer"}});  // the wizard proposes another name
    // The first tag and one for each of the three definitions, as the undone one was brought back
    // by REDO.
    EXPECT_EQ(all<ZelDbMvBlockRef>().size(), 4u);
    EXPECT_TRUE(ZelDbMvBlockDefDictionary(database()).has(L"New Tag_2"));
    EXPECT_TRUE(tags().starts_with(L"7,3=3=123.456 ")) << xoToUtf8(tags());
}
