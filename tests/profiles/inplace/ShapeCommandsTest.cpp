/*
 * Runs the commands, grips and menu that change the shape of a component during an in-place edit.
 * Most tests are tables: each case starts an edit of its own in a new drawing, feeds one command,
 * and compares the edited profile and the messages with what the case expects. Nothing is saved in
 * those, so they read the component; the grip test goes on to save and reads the definition.
 */
#include "app/CoreServices.h"
#include "host/db/entities/Arcs.h"
#include "host/gs/ViewState.h"
#include "tests/profiles/inplace/InplaceTest.h"
#include "ui/cmd/CommandGroupManager.h"

namespace {

// A square of 100 with a hole of 20 by 20, which leaves an area of 10000 - 400 = 9600.
constexpr const char* kWithHole = "0,0 100,0 100,100 0,100 / 10,10 10,30 30,30 30,10";

}  // namespace

TEST_F(InplaceTest, RingsAreAddedRemovedAndReplaced) {
    const struct {
        const char *name, *shape;
        const wchar_t *circle, *typed;
        int rings;
        // A circle of radius 10 has an area of 314.16, so as a hole it leaves 9685.84 and as
        // another area it gives 10314.16. The circle of radius 20 is centred on the right edge, so
        // half of it, 628.32, is added by joining or taken off by subtracting.
        double area;
        // The circle is gone only if the question was answered with Yes and the change was made; a
        // No, a cancel or a refusal leaves it.
        int circlesLeft;
        const wchar_t* message = nullptr;
    } cases[] = {
        {"a hole", kSquare, L"50,50 10 ", L"AddRing 60,50 Yes ", 2, 9685.84, 0},
        {"another area", kSquare, L"150,50 10 ", L"AddRing 160,50 No ", 2, 10314.16, 1},
        {"joined by default", kSquare, L"100,50 20 ", L"AddRing 120,50 Yes \n", 1, 10628.32, 0},
        {"subtracted", kSquare, L"100,50 20 ", L"AddRing 120,50 Yes Subtract ", 1, 9371.68, 0},
        {"the question is cancelled", kSquare, L"100,50 20 ", L"AddRing 120,50 Yes ", 1, 10000, 1},
        {"a ring around everything", kSquare, L"50,50 200 ", L"AddRing 250,50 Yes ", 1, 10000, 1},
        {"the hole is removed", kWithHole, L"500,0 1 ", L"RemoveRing 20,10 ", 1, 10000, 1},
        {"a ring with a hole stays", kWithHole, L"500,0 1 ", L"RemoveRing 70,0 ", 2, 9600, 1, L"has a hole"},
        {"the only ring stays", kSquare, L"500,0 1 ", L"RemoveRing ", 1, 10000, 1, L"only ring"},
        {"the only ring is replaced", kSquare, L"200,0 10 ", L"ReplaceRing 210,0 Yes ", 1, 314.16, 0},
        {"a hole is replaced by a hole", kWithHole, L"60,60 10 ", L"ReplaceRing 20,10 70,60 Yes ", 2, 9685.84, 0},
        {"by one outside", kWithHole, L"200,0 10 ", L"ReplaceRing 20,10 210,0 Yes ", 2, 9600, 1, L"not be a valid"},
    };
    for (const auto& c : cases) {
        startInNewDrawing(c.shape);
        run(std::wstring(L"CIRCLE ") + c.circle);
        // Takes away what was said so far, so the message checked below comes from the command of
        // this case.
        output();
        runOn({component()}, std::wstring(L"ZelInplaceEdit") + c.typed);
        EXPECT_EQ(edited().ringCount(), c.rings) << c.name;
        EXPECT_NEAR(edited().area(), c.area, 0.01) << c.name;
        EXPECT_EQ(Zel::objectsOfClass(database(), XoDbCircle::desc()).length(), c.circlesLeft) << c.name;
        // Rings are highlighted while the command asks, and this must be undone on each way out, a
        // cancel included.
        EXPECT_EQ(XoDbOpened<XoDbEntity>(component())->highlightCount(), 0) << c.name;
        EXPECT_TRUE(c.message ? said(c.message) : !said(L"valid")) << c.name;
    }
}

TEST_F(InplaceTest, VerticesAreAddedAndRemoved) {
    // A new vertex goes into the edge nearest to its place in the outline, as 50,-10 between 0,0
    // and 100,0. A case that expects a refusal lists the shape that is left, such as the triangle
    // that keeps 0,0 after 0,100 was removed.
    const struct {
        const char *name, *shape;
        const wchar_t* typed;
        const char* expected;
        const wchar_t* message = nullptr;
    } cases[] = {
        {"two are added", kSquare, L"AddVertex 50,-10 110,50 \n", "0,0 50,-10 100,0 110,50 100,100 0,100"},
        {"down to a triangle", kSquare, L"RemoveVertex 0,100 0,0 ", "0,0 100,0 100,100", L"needs all"},
        {"a triangle is not asked about", "0,0 9,0 9,9", L"RemoveVertex ", "0,0 9,0 9,9", L"A triangle"},
        {"the outline would cut the hole", kWithHole, L"RemoveVertex 0,0 \n", kWithHole, L"cross itself"},
        {"a small hole keeps its own", "0,0 99,0 99,99 0,99 / 10,10 10,30 30,10", L"RemoveVertex 10,10 \n",
         "0,0 99,0 99,99 0,99 / 10,10 10,30 30,10", L"its last vertices"},
    };
    for (const auto& c : cases) {
        startInNewDrawing(c.shape);
        output();
        run(std::wstring(L"ZelInplaceEdit") + c.typed);
        EXPECT_EQ(textOf(edited()), c.expected) << c.name;
        EXPECT_TRUE(c.message ? said(c.message) : !said(L"cross")) << c.name;
    }
}

TEST_F(InplaceTest, GripsChangeTheComponentAndZoomFindsIt) {
    m_mask = place(m_definition, at(5000, 0));
    start();
    run(L"ZelInplaceEditZoomTo ");
    // The square lies from 5000 to 5100, so its centre is 5050,50, and the view is a tenth higher
    // than its 100 units.
    EXPECT_TRUE(XoGsViewState::current().centrePoint().isEqualTo({5050, 50, 0}, {1e-6}));
    EXPECT_NEAR(XoGsViewState::current().height, 110, 1e-6);

    // The component is selected first so that its grips are there to be taken. The points are
    // world coordinates, so the corner dropped at 5090,80 is saved as 90,80.
    for (const Token& token :
         {Token::select({component()}), Token::grip(component(), {5100, 100, 0}), Token::click({5090, 80, 0})})
        session().feed(token);
    run(L"ZelInplaceEditSaveAll ");
    EXPECT_EQ(shapeOf(m_definition), "0,0 100,0 90,80 0,100");
}

TEST_F(InplaceTest, ContextMenuOffersWhatTheShapeAllows) {
    // A triangle cannot lose a vertex and a single ring cannot be removed, so the first menu lacks
    // both items.
    const struct {
        const char* shape;
        const wchar_t* items;
    } cases[] = {
        {"0,0 9,0 9,9", L"Add Vertex|-|Add Ring|Replace Ring|-|Save Changes|Discard All Changes"},
        {kWithHole, L"Add Vertex|Remove Vertex|-|Add Ring|Remove Ring|Replace Ring|-|Save Changes|Discard All Changes"},
    };
    for (const auto& c : cases) {
        startInNewDrawing(c.shape);
        const std::wstring menu =
            itemsOf(zelCommandGroupManager()->buildPopUpMenu(ZelDbEditInPlaceProfile::desc(), {component()}));
        // Only the beginning is compared, since further items may follow.
        EXPECT_TRUE(menu.starts_with(std::wstring(L"Drafting Tools|-|") + c.items)) << xoToUtf8(menu);
    }
    // The last case's edit is still running. The click at 50,0 is on the lower edge of its
    // component, and the menu item must end the edit just as the typed command does.
    session().feed(Token::rightClick({50.0, 0.0}));
    session().feed(Token::menu(L"Discard All Changes"));
    run();
    EXPECT_EQ(state(), "");
}
