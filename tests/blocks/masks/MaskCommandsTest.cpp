/*
 * Drives the mask commands through a session and checks that a mask hides what lies inside its
 * profile. The usual path is to define and place a mask, tie it to an object for one view with
 * attach(), and compare drawnLength(), where hidden pieces show up as missing length. Other tests
 * read back the definitions, their additional graphics and the context menu for a selection.
 * Values for a dialog are given with answer() before the command that opens it is run.
 */
#include "app/CoreServices.h"
#include "base/anchors/CurveAnchor.h"
#include "base/display/CollectingStreams.h"
#include "base/entity/Prisms.h"
#include "base/profiles/Polygon.h"
#include "host/db/entities/Arcs.h"
#include "host/db/entities/Lines.h"
#include "host/db/tables/SymbolTables.h"
#include "host/ed/CommandRunner.h"
#include "tests/support/MaskTest.h"
#include "ui/cmd/CommandGroupManager.h"
#include "util/selection/Pickfirst.h"

using Volo::ErrorStatus;
using XoDb::OpenMode;

namespace {

class MaskCommands : public MaskTest {
protected:
    // The numbers in shape become drawing coordinates as they are. The append is checked with
    // EXPECT because ASSERT cannot be used in a function that returns a value.
    XoDbObjectId addPolygon(const std::string& shape) {
        auto polygon = std::make_unique<ZelDbPolygon>();
        polygon->initFromDatabase(database());
        polygon->setProfile(std::make_unique<ZelGeProfile>(profileOf(shape)));
        XoDbObjectId id;
        EXPECT_EQ(Zel::appendToCurrentSpace(std::move(polygon), &id), ErrorStatus::Ok);
        return id;
    }

    double drawnLength(XoDbObjectId id) const {
        // The stream collects the curves the entity draws with its masks applied, so the sum falls
        // by what a mask covers.
        ZelStreamCurves stream(database());
        stream.streamEntity(XoDbOpened<XoDbEntity>(id).get());
        double length = 0;
        for (const auto& curve : stream.curves())
            length += curve->length();
        return length;
    }

    void attach(XoDbObjectId mask, XoDbObjectId object, const XoGePoint3d& onObject, const wchar_t* view) {
        // The answer has to be there before run() works off the tokens, since the command opens
        // the dialog on the way. Only the named view of the object gets masked.
        answer(L"ZelUiDlgSelectView", {{L"view", view}});
        session().feed(Token::select({mask}));
        session().type(L"ZelMaskAttach ");
        session().feed(Token::pick(object, onObject));
        run();
    }

    XoDbObjectId definition(const wchar_t* name) const { return ZelDbMaskBlockDefDictionary(database()).idOf(name); }
    XoDbObjectId graphicsOf(const wchar_t* name) const {
        // The definition has to exist; a null id means that it has no additional graphics.
        return XoDbOpened<ZelDbMaskBlockDef>(definition(name))->additionalGraphicsId();
    }
};

}  // namespace

TEST_F(MaskCommands, AttachOncePerViewAndDetachFromAll) {
    auto made = std::make_unique<ZelDbWall>();
    made->initFromDatabase(database());
    made->setSize(1000, 100, 100);
    XoDbObjectId wall;
    ASSERT_EQ(Zel::appendToCurrentSpace(std::move(made), &wall), ErrorStatus::Ok);
    // Covers x from 300 to 400 and y from -200 to 200, right across the wall.
    const XoDbObjectId mask = place(define(L"M", "0,0 100,0 100,400 0,400"), at(300, -200));
    const XoGePoint3d onWall(0, 0, 0), onMask(350, 200, 0);
    const double whole = drawnLength(wall);

    attach(mask, wall, onWall, L"WallModel");
    EXPECT_TRUE(said(L"Masks attached: 1."));
    EXPECT_DOUBLE_EQ(drawnLength(wall), whole) << "the plan is not masked yet";
    attach(mask, wall, onWall, L"WallPlan");
    EXPECT_TRUE(said(L"Masks attached: 1."));
    // Each of the two long edges loses the 100 under the mask.
    EXPECT_NEAR(drawnLength(wall), whole - 200, 1e-9);
    attach(mask, wall, onWall, L"WallPlan");
    EXPECT_TRUE(said(L"Masks attached: 0."));
    attach(mask, mask, onMask, L"MaskBlock");
    EXPECT_TRUE(said(L"Masks attached: 0."));

    // 350,200 is on the upper edge of the mask, so the pick hits the mask. 0,0 hits the wall and
    // removes both attachments, the one for WallModel and the one for WallPlan.
    runOn({mask}, L"ZelMaskDetach 350,200 ");
    EXPECT_TRUE(said(L"the mask itself"));
    runOn({mask}, L"ZelMaskDetach 0,0 ");
    EXPECT_TRUE(said(L"Attachments removed: 2."));
    EXPECT_DOUBLE_EQ(drawnLength(wall), whole);
}

TEST_F(MaskCommands, MaskHidesLinesAndArcsInsideIt) {
    constexpr double kPi = 3.141592653589793;
    const char* const box = "-500,40 500,40 500,60 -500,60";  // its perimeter is 2040
    const char* const circle = "-50,50,1 50,50,1";            // half of it lies in the square
    // The expected lengths are the perimeter less what is covered. The square takes 100 from each
    // of two edges, 2040 - 200; the hole from 10 to 30 gives back 20 on each, 1880; at scale -3
    // each edge loses 300, 1440. The circle of radius 50 measures 100 pi, and half of it is left.
    const struct {
        const char *name, *object, *mask;
        XoGeScale3d scale;
        double shown, tolerance = 1e-6;
    } cases[] = {
        {"two edges cross it", box, kSquare, {}, 1840},
        {"a hole shows what is in it", box, "0,0 100,0 100,100 0,100 / 10,10 10,90 30,90 30,10", {}, 1880},
        {"scaled and mirrored", box, kSquare, {-3, 1, 1}, 1440},
        {"an edge on its outline stays", "-500,0 500,0 500,-20 -500,-20", kSquare, {}, 2040},
        {"arcs", circle, kSquare, {}, 50 * kPi},
        {"arcs under an uneven scale", circle, kSquare, {2, 1, 1}, 50 * kPi, 0.1},
    };
    for (const auto& c : cases) {
        // In a new drawing M can be defined again, and no mask of the case before is in the way.
        session().newDocument();
        const XoDbObjectId polygon = addPolygon(c.object);
        // This corner is on the polygon's outline and outside the mask in each of the cases, so
        // the pick finds the polygon.
        const XoGePoint2d corner = profileOf(c.object).ringAt(0)->segmentAt(0)->start();
        attach(place(define(L"M", c.mask), {}, c.scale), polygon, {corner.x, corner.y, 0}, L"Polygon");
        EXPECT_NEAR(drawnLength(polygon), c.shown, c.tolerance) << c.name;
    }
}

TEST_F(MaskCommands, MaskAlsoHidesInsideAnExternalReference) {
    const XoDbObjectId polygon = addPolygon("-500,40 500,40 500,60 -500,60");
    attach(place(define(L"M")), polygon, {-500, 40, 0}, L"Polygon");
    const std::wstring path = session().home() + L"/masked.dwg";
    // Saved after attaching, because the new drawing gets the mask and its attachment from the
    // file.
    ASSERT_EQ(database()->saveAs(path.c_str()), ErrorStatus::Ok);
    ASSERT_EQ(session().closeDocument(document()), ErrorStatus::Ok);

    session().newDocument();
    run(L"XATTACH " + path + L"\n700,300\n");
    const XoDbObjectId reference = Zel::objectsOfClass(database(), xorxFindClass(L"XoDbBlockReference")).at(0);
    EXPECT_NEAR(drawnLength(reference), 1840 + 400, 1e-6);  // the rest of the polygon, and the mask's outline
}

TEST_F(MaskCommands, ErasingOrMovingMaskRedrawsTheMaskedObject) {
    // The lower edge runs through the middle of the square. The click at 50,50 is thus on the
    // polygon and 50 away from the mask's own outline.
    const XoDbObjectId polygon = addPolygon("-500,50 500,50 500,400"), mask = place(define(L"M"));
    const auto canPickInsideMask = [&] {
        session().feed(Token::select({}));
        session().feed(Token::click({50.0, 50.0}));
        bool isPicked = false;
        // Stands between the click and the cancel, to read the selection before it is dropped.
        // isPicked is set during run(), so it must not be returned earlier.
        session().check([&] {
            XoDbObjectIdArray ids;
            Zelu::getPickfirstIds(ids);
            isPicked = ids.contains(polygon);
        });
        session().feed(Token::cancel());
        run();
        return isPicked;
    };
    attach(mask, polygon, {-400, 50, 0}, L"Polygon");
    EXPECT_FALSE(canPickInsideMask());
    // The move takes the mask to x 200 to 300, where it still covers part of the edge but not
    // 50,50. The undo puts things back for the next round.
    for (const wchar_t* command : {L"ERASE ", L"MOVE 0,0 200,0 "}) {
        runOn({mask}, command);
        EXPECT_TRUE(canPickInsideMask());
        run(L"U ");
        EXPECT_FALSE(canPickInsideMask());
    }
}

TEST_F(MaskCommands, MaskThatIsAnchoredToTheWallItHidesCanBeTurned) {
    const auto anchorTo = [](XoDbObjectId host, XoDbObjectId id) {
        auto anchor = std::make_unique<ZelDbCurveAnchor>();
        EXPECT_EQ(anchor->setHostId(host), ErrorStatus::Ok);
        EXPECT_EQ(XoDbOpened<ZelDbAnchorableEntity>(id, OpenMode::ForWrite)->setAnchor(std::move(anchor)),
                  ErrorStatus::Ok);
    };
    auto made = std::make_unique<ZelDbWall>();
    made->initFromDatabase(database());
    made->setSize(1000, 100, 100);
    XoDbObjectId wall, line;
    ASSERT_EQ(Zel::appendToCurrentSpace(std::move(made), &wall), ErrorStatus::Ok);
    ASSERT_EQ(Zel::appendToCurrentSpace(std::make_unique<XoDbLine>(XoGePoint3d(), XoGePoint3d(1000, 0, 0)), &line),
              ErrorStatus::Ok);
    const XoDbObjectId mask = place(define(L"M", "0,0 100,0 100,400 0,400"), at(300, -200));
    // The dependence runs in a circle: the wall carries the mask, and the drawing of the wall
    // depends on the mask. The rotation set below has to outlast the updates this sets off.
    anchorTo(line, wall);
    anchorTo(wall, mask);
    attach(mask, wall, {0, 50, 0}, L"WallPlan");
    ASSERT_TRUE(said(L"Masks attached: 1."));
    xoedCommandRunner().runModeless(L"OPM_CHGPROP",
                                    [&] { XoDbOpened<ZelDbMaskBlockRef>(mask, OpenMode::ForWrite)->setRotation(1); });
    EXPECT_NEAR(XoDbOpened<ZelDbMaskBlockRef>(mask)->rotation(), 1, 1e-9);
}

TEST_F(MaskCommands, DefinitionUsesTheAxesOfTheUcs) {
    // The UCS lies ten million units out and is turned by 90 degrees. 20,10 picks the rectangle,
    // 10,10 is the base point and 55,15 is on the circle.
    run(L"UCS Origin 10000000,0 UCS 3 0,0 0,1 -1,0 ZOOM Window -100,-100 100,100 RECTANG 10,10 30,20 CIRCLE 50,15 5 "
        L"-ZelMaskDefine New M\nGraphics 20,10 No 10,10 55,15 \n\n\n");
    // 30 - 10 and 20 - 10 along the UCS axes; along the world axes the box would reach to 0 and
    // 20. Coordinates this large keep fewer decimals, hence the wide tolerance.
    EXPECT_NEAR(profileOf(shapeOf(definition(L"M"))).box().maxX, 20, 1e-5);
    EXPECT_NEAR(profileOf(shapeOf(definition(L"M"))).box().maxY, 10, 1e-5);
    XoDbObjectIdArray graphics;
    Zel::blockEntityIds(graphicsOf(L"M"), graphics);
    ASSERT_EQ(graphics.length(), 1);
    EXPECT_TRUE(XoDbOpened<XoDbCircle>(graphics[0])->center().isEqualTo({40, 5, 0}, {1e-6}));
}

TEST_F(MaskCommands, RefusedGraphicsStayInTheDrawing) {
    const XoDbObjectId inner = place(define(L"Inner"), at(500, 0));
    // 550,0 is on the lower edge of Inner, so that reference goes into the graphics of Outer.
    run(L"RECTANG 0,0 10,10 -ZelMaskDefine New Outer\nGraphics 5,0 No 0,0 550,0 \n\n\n");
    ASSERT_FALSE(graphicsOf(L"Outer").isNull());
    const XoDbObjectId outer = place(definition(L"Outer"), at(0, 300));
    // Make also makes the layer current, so the second circle is on the locked layer and the first
    // is not.
    run(L"CIRCLE 200,200 5 LAYER Make Locked\nLOck Locked\n\nCIRCLE 300,200 5 ");
    const auto blockCount = [&] { return Zel::objectsOfClass(database(), XoDbBlockTableRecord::desc()).length(); };
    const int blocks = blockCount();
    XoDbObjectIdArray before;
    Zel::blockEntityIds(database()->modelSpaceId(), before);

    for (const wchar_t* graphics : {L"5,300 ", L"205,200 305,200 "}) {  // Inner inside itself; one on a locked layer
        // One unsuitable object refuses the whole selection: the circle at 200,200 has to stay in
        // the drawing as well.
        run(std::wstring(L"-ZelMaskDefine Edit Inner\nGraphics 5,0 No 1,1 ") + graphics + L"\n\n\n");
        EXPECT_TRUE(said(L"cannot be the additional graphics"));
        EXPECT_TRUE(graphicsOf(L"Inner").isNull());
        // No block made for the graphics may be left over either.
        EXPECT_EQ(blockCount(), blocks);
        XoDbObjectIdArray after;
        Zel::blockEntityIds(database()->modelSpaceId(), after);
        // An entity may come back at another place in model space, so the order is taken out of
        // the comparison. before is not sorted and has to be in ascending order as read.
        std::ranges::sort(after);
        EXPECT_EQ(after, before);
    }

    // A file can hold what the command refuses.
    XoDbOpened<ZelDbMaskBlockDef>(definition(L"Inner"), OpenMode::ForWrite)
        ->setAdditionalGraphicsId(graphicsOf(L"Outer"));
    // Inner now draws the block that holds a reference to Inner, so drawing has to stop by itself.
    ASSERT_EQ(XoDbOpened<XoDbEntity>(inner)->ownerId(), graphicsOf(L"Outer"));
    // 40 for the 10 by 10 outline of Outer and 40 for Inner, which took that outline in the edits
    // above although their graphics were refused. The Inner within Inner adds nothing.
    EXPECT_NEAR(drawnLength(outer), 80, 1e-9);
}

TEST_F(MaskCommands, DialogsGetTheSelectedMasksAndTheirDefinition) {
    const XoDbObjectId first = place(define(L"A")), second = place(define(L"B"), at(200, 0));
    answer(L"ZelUiDlgMaskBlockDefDict", {{L"description", L"Second"}});
    // 250,0 is on the lower edge of the second mask, so B gets the description.
    runOn({first, second}, L"ZelMaskDefEdit 250,0 \n");  // two definitions: it asks again
    EXPECT_EQ(XoDbOpened<ZelDbMaskBlockDef>(definition(L"B"))->description(), L"Second");

    answer(L"ZelUiPromptGenericBlockModify", {{L"DefinitionName", L"B"}, {L"XScale", L"2"}});
    // 50,0 picks the first mask, which changes from A to B and takes the new scale in one command.
    run(L"ZelMask Modify 50,0 \n\n");
    EXPECT_TRUE(said(L"Mask [Add/Properties/DEFinitions/ATtach/DETach]"));
    EXPECT_EQ(XoDbOpened<ZelDbMaskBlockRef>(first)->blockRefDefinitionId(), definition(L"B"));
    EXPECT_EQ(XoDbOpened<ZelDbMaskBlockRef>(first)->blockRefScale().sx, 2);

    answer(L"ZelUiPromptGenericBlockModify", {{L"XScale", L"3"}});
    runOn({first, second}, L"-ZelMaskModify ");
    answer(L"ZelUiObjectProperties", {{L"YScale", L"4"}});
    runOn({second}, L"ZelMaskProps ");
    // Read after both commands: XScale went to both masks, and setting YScale on the second left
    // its XScale at 3.
    EXPECT_EQ(XoDbOpened<ZelDbMaskBlockRef>(first)->blockRefScale().sx, 3);
    EXPECT_EQ(XoDbOpened<ZelDbMaskBlockRef>(second)->blockRefScale().sx, 3);
    EXPECT_EQ(XoDbOpened<ZelDbMaskBlockRef>(second)->blockRefScale().sy, 4);
}

TEST_F(MaskCommands, ContextMenuDependsOnTheSelection) {
    const XoDbObjectId a = define(L"A"), one = place(a), alike = place(a, at(200, 0));
    const XoDbObjectId other = place(define(L"B"), at(400, 0));
    const auto menuOf = [](const XoDbObjectIdArray& ids) {
        return itemsOf(zelCommandGroupManager()->buildPopUpMenu(ZelDbMaskBlockRef::desc(), ids));
    };
    // The bars tie the match to the plain item; the form in parentheses would not match.
    EXPECT_NE(menuOf({one}).find(L"Edit Profile In Place|"), std::wstring::npos);
    EXPECT_NE(menuOf({one}).find(L"|Edit Mask Definition...|"), std::wstring::npos);
    // Two masks of one definition lose the profile item and have the definition item in
    // parentheses; masks of different definitions have no definition item.
    EXPECT_EQ(menuOf({one, alike}).find(L"Edit Profile"), std::wstring::npos);
    EXPECT_NE(menuOf({one, alike}).find(L"(Edit Mask Definition...)"), std::wstring::npos);
    EXPECT_EQ(menuOf({one, other}).find(L"Definition"), std::wstring::npos);

    // Starts the in-place edit from the menu, with a right click on the lower edge of the first
    // mask. While it runs, the item is in parentheses for the other mask too.
    for (const Token& token :
         {Token::select({one}), Token::rightClick({50.0, 0.0}), Token::menu(L"Edit Profile In Place")})
        session().feed(token);
    run();
    for (const XoDbObjectId mask : {one, other})
        EXPECT_NE(menuOf({mask}).find(L"(Edit Profile In Place)"), std::wstring::npos);
    // Ends the edit, so that the test does not leave it open.
    run(L"ZelInplaceEditDiscard ");
}
