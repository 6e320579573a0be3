/*
 * Checks what the host offers for polygons through the command group manager: the context menu
 * entries for one or several polygons, and the shape and place of a default polygon.
 */
#include "app/CoreServices.h"
#include "tests/profiles/polygons/PolygonsTest.h"
#include "ui/cmd/CommandGroupManager.h"

using Token = XoEdInputToken;

TEST_F(PolygonsTest, ContextMenuSendsPolygonCommands) {
    const XoDbObjectId one = draw('A', "0,0 100,0 100,100 0,100"), other = draw('B', "200,0 209,0 209,9");
    // The menu command works on the selection, so only the two ends of the dividing line are typed
    // afterwards.
    for (const Token& token : {Token::select({one}), Token::rightClick({0.0, 50.0}), Token::menu(L"Divide")})
        session().feed(token);
    run(L"50,-10 50,110 ");
    EXPECT_EQ(drawing(), "A 50,0 100,100 5000; B 200,0 209,9 40.5; + 0,0 50,100 5000");

    const auto offers = [](const XoDbObjectIdArray& ids, std::wstring_view item) {
        const std::unique_ptr<CMenu> menu(zelCommandGroupManager()->buildPopUpMenu(ZelDbPolygon::desc(), ids));
        // A null menu skips the loop and counts as not offering the item.
        for (int i = 0; menu && i < menu->count(); ++i)
            if (menu->textAt(i) == item)
                return true;
        return false;
    };
    for (const wchar_t* item : {L"Vertex", L"Hide Edges", L"Show Edges"}) {
        EXPECT_TRUE(offers({one}, item));
        EXPECT_FALSE(offers({one, other}, item));
    }
    EXPECT_TRUE(offers({one, other}, L"Join"));
}

TEST_F(PolygonsTest, DefaultPolygonIsSquareInCurrentUcs) {
    run(L"UCS Origin 50,0 ");
    ZelDbPolygon polygon;
    ASSERT_EQ(zelCommandGroupManager()->setObjectDefaults(&polygon, database()), Volo::ErrorStatus::Ok);
    // The profile is in the polygon's own coordinates and starts at 0,0; the origin of the UCS
    // shows up in the location instead.
    EXPECT_EQ(textOf(*polygon.profile()), "0,0 100,0 100,100 0,100");
    EXPECT_TRUE(polygon.location().isEqualTo({50, 0, 0}));
}
