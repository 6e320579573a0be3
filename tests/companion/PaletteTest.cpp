// Tests what the properties palette shows, and how it reads what the user types.
#include "companion/Palette.h"

#include "base/profiles/Polygon.h"
#include "host/ap/DocumentManager.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/db/entities/Entity.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/ed/Ucs.h"
#include "host/ed/input/InputQueue.h"
#include "tests/support/HostTest.h"

namespace {

using Token = XoEdInputToken;

class Palette : public HostTest {
protected:
    // The selection is merely queued by feed; run makes the host take it, after which the palette
    // shows these objects.
    void select(const XoDbObjectIdArray& ids) {
        session().feed(Token::select(ids));
        run();
    }
    // Lists the entities of the model space in their order, so back() is the newest one.
    XoDbObjectIdArray all() { return XoDbOpened<XoDbBlockTableRecord>(database()->modelSpaceId())->entityIds(); }
    static ZelCompanionPalette& palette() { return *ZelCompanionPalette::current(); }
    // Returns "none" if no line has the property. The equals sign is part of the comparison, so a
    // property isn't mistaken for a longer one that starts with the same letters.
    static std::string shown(const std::wstring& property) {
        for (const std::wstring& line : palette().lines())
            if (line.starts_with(property + L"="))
                return xoToUtf8(line.substr(property.size() + 1));
        return "none";
    }
    // Returns what the palette shows afterwards, or what it has printed if it refuses the value.
    std::string change(const std::wstring& property, const std::wstring& value) {
        // Throws away what was printed earlier, so that a refusal is returned without other
        // messages.
        output();
        return palette().changeProperty(property, value) ? shown(property) : xoToUtf8(xoTrimmed(output()));
    }
};

// Types each shown value back unchanged, which must be accepted and show the same text again. That
// fails if a value is shown in a form that the palette can't read, or if it is rounded differently
// the second time.
TEST_F(Palette, TakesEveryValueThatItShows) {
    // Nothing resets these settings, so the round with the other UCS also runs with the changed
    // units.
    for (const wchar_t* const setting : {L"", L"-ZelDwgUnits\n1\n4\n4\n\n\n", L"UCS 3Point 10,0 20,10 0,10\n"}) {
        SCOPED_TRACE(xoToUtf8(setting));
        run(setting);
        for (const wchar_t* const command :
             {L"LINE 3,4 10,0\n\n", L"ZelPolygonAdd 3,4 90,0 90,90 Close\n", L"ZelLayoutGridAdd 3,4 30\n\n",
              L"ZelGridVolumeAdd 3,4 30\n\n", L"LINE 0,0 9,0\n\nZelCustomLayoutGridAdd Last\n\nYes\n",
              L"LINE 0,0 90,0\n\nZelLayoutCurveAdd Last Repeat 10 10 20\n"}) {
            run(command);
            select({all().back()});
            // A copy, because each change in the loop below makes the palette build its lines
            // again.
            const std::vector<std::wstring> lines = palette().lines();
            // Keeps an empty palette from passing, as the loop would then check nothing.
            EXPECT_GE(lines.size(), 3u);
            for (const std::wstring& line : lines) {
                const size_t sign = line.find(L'=');
                const std::wstring name = line.substr(0, sign), value = line.substr(sign + 1);
                EXPECT_EQ(change(name, value), xoToUtf8(value)) << xoToUtf8(command + name);
            }
        }
    }
}

TEST_F(Palette, ReadsValuesAsPromptsDoAndSaysWhyItRefusesOne) {
    run(L"UCS 3Point 10,0 20,10 0,10\nZelLayoutGridAdd 0,0 0\n\n");
    select(all());
    // The rows change one grid after another, so their order counts. "@10<0" is taken from the
    // point 1,2 set just before and gives 11,2. Depth is refused once the shape has become Radial.
    // 30' are 360 inches, 1r is one radian or about 57 degrees, and N45dE lies halfway between
    // north and east, at 45 degrees. Keywords may be shortened and written in any case.
    const struct {
        const wchar_t *property, *value;
        const char* result;
    } cases[] = {
        {L"Width", L"30'", "360.0000"},
        {L"Width", L"-5", "Width cannot be set to \"-5\": it must not be negative."},
        {L"Width", L"1e300", "Width cannot be set to \"1e300\": it is not a length."},
        {L"XBayCount", L"2.5", "XBayCount cannot be set to \"2.5\": it is not an integer."},
        {L"XMode", L"m", "Manual"},
        {L"XMode", L"often", "XMode cannot be set to \"often\": the choices are Manual, Repeat, Space."},
        {L"Shape", L"RAdial", "Radial"},
        {L"Angle", L"1r", "57"},
        {L"BayAngle", L"361", "BayAngle cannot be set to \"361\": it is more than a full turn."},
        {L"Depth", L"5", "Depth cannot be set to \"5\": the object has no such property."},
        {L"Location", L"1,2", "1.0000,2.0000,0.0000"},
        {L"Location", L"@10<0", "11.0000,2.0000,0.0000"},
        {L"Location", L"here", "Location cannot be set to \"here\": it is not a point, such as x,y or x,y,z."},
        {L"Rotation", L"N45dE", "45"},
        {L"Layer", L"None", "Layer cannot be set to \"None\": the drawing has nothing of that name."},
        {L"Color", L"red", "red"},
    };
    for (const auto& c : cases)
        EXPECT_EQ(change(c.property, c.value), c.result);
}

// The line is 100 long and the layout starts at 30. An end offset of 71 needs 101 and leaves no
// room, while 50 leaves 20 and is taken. This last change also shows that the refused 500 and 71
// weren't kept.
TEST_F(Palette, RefusesLayoutsWithoutNodes) {
    run(L"LINE 0,0 100,0\n\nZelLayoutCurveAdd Last Space 30 0 3\n");
    select({all().back()});
    const std::string reason = "it is too large or too small for the object.";
    EXPECT_EQ(change(L"StartOffset", L"500"), "StartOffset cannot be set to \"500\": " + reason);
    EXPECT_EQ(change(L"EndOffset", L"71"), "EndOffset cannot be set to \"71\": " + reason);
    EXPECT_EQ(change(L"EndOffset", L"-1"), "EndOffset cannot be set to \"-1\": it must not be negative.");
    EXPECT_EQ(change(L"Nodes", L"0"), "Nodes cannot be set to \"0\": it must not be zero.");
    EXPECT_EQ(change(L"EndOffset", L"50"), "50.0000");
}

// Drags the corner 10,10 to 15,15 and changes a property before the drag ends. Whatever the change
// does to the polygon, the corner must end up under the cursor. The second UCS is turned and lies
// ten million units away, where lost digits would show.
TEST_F(Palette, ChangesDuringADragLeaveTheGripUnderTheCursor) {
    for (const wchar_t* const ucs : {L"World\n", L"3Point 10000000,10000000 10000003,10000004 9999996,10000003\n"}) {
        run(L"UCS " + std::wstring(ucs) + L"ZelPolygonAdd 0,0 10,0 10,10 0,10 Close\nZOOM Extents\n");
        const XoDbObjectId polygon = all().back();
        // Input tokens take world points, while the polygon is typed in the UCS.
        const XoGePoint3d corner = xoedUcsToWorld({10, 10, 0}), cursor = xoedUcsToWorld({15, 15, 0});
        const struct {
            const wchar_t *property, *value;
            const char* shown;
        } cases[] = {
            {L"Location", L"5,0", "5.0000,0.0000,0.0000"}, {L"Rotation", L"45", "45"}, {L"Color", L"red", "red"}};
        for (const auto& c : cases) {
            SCOPED_TRACE(xoToUtf8(ucs + std::wstring(c.property)));
            // The order is that of a user: select, take the grip, move, type into the palette, and
            // end the drag with Enter. The probe sits before Enter, so it sees what the palette
            // shows while the drag is still going on.
            for (const Token& token : {Token::select({polygon}), Token::grip(polygon, corner), Token::move(cursor),
                                       Token::palette(c.property, c.value),
                                       Token::probe([&] { EXPECT_EQ(shown(c.property), c.shown); }), Token::enter()})
                session().feed(token);
            run();
            {
                const XoDbOpened<ZelDbPolygon> changed(polygon);
                // The third segment starts at the third corner typed, which is 10,10 and thus the
                // one that was dragged. It is in the polygon's own coordinates and has to be
                // brought into the world.
                const XoGePoint2d vertex = changed->profile()->ringAt(0)->segmentAt(2)->start();
                EXPECT_TRUE(
                    (changed->localToWorld() * XoGePoint3d(vertex.x, vertex.y, 0)).isEqualTo(cursor, {1e-6, 1e-6}));
            }
            // Puts the polygon back, so that the next property starts from the same place.
            run(L"U\n");
        }
    }
}

// MOVE has its base point 0,0 and waits for the second one when the palette puts the polygon at
// 5,5. The point 1,1 then moves it on from there to 6,6; a command that had kept the old place
// would end at 1,1.
TEST_F(Palette, ChangesLeaveACommandWaiting) {
    run(L"ZelPolygonAdd 0,0 10,0 10,10 0,10 Close\n");
    select({all().back()});
    session().type(L"MOVE 0,0 ");
    session().feed(Token::palette(L"Location", L"5,5"));
    run(L"1,1\n");
    EXPECT_TRUE(XoDbOpened<ZelDbPolygon>(all().back())->location().isEqualTo({6, 6, 0}));
}

// One of each kind: the line has no rotation, the polygon is on a locked layer, and the grid can
// be changed. The change counts as made because one object took it.
TEST_F(Palette, SaysHowManySelectedObjectsItSkipped) {
    run(L"LINE 0,0 1,0\n\nZelPolygonAdd 0,0 9,0 9,9 Close\nZelLayoutGridAdd 0,0 0\n\nLAYER Lock A-POLY\n\n");
    select(all());
    EXPECT_EQ(shown(L"Layer"), "*varies*");
    EXPECT_EQ(shown(L"Rotation"), "none") << "The line has none.";
    output();
    EXPECT_TRUE(palette().changeProperty(L"Rotation", L"20"));
    EXPECT_EQ(xoToUtf8(output()),
              "\nRotation=20: 1 of 3 objects changed."
              "\nSkipped 1: the object has no such property."
              "\nSkipped 1: the object is on a locked layer.");
    // Takes back the change made by the palette; the grid, which is the last object, must show 0
    // again.
    run(L"U\n");
    select({all().back()});
    EXPECT_EQ(shown(L"Rotation"), "0");
}

// Switches between two drawings while a command waits in the second. The palette must show and
// change what belongs to the current drawing, and the red chosen for the unfinished polygon must
// still apply when its drawing comes back.
TEST_F(Palette, BelongsToTheCurrentDrawing) {
    run(L"LINE 0,0 1,0\n\n");
    const XoDbObjectId line = all().back();
    XoApDocument* const first = document();
    XoApDocument* const second = session().newDocument();
    run();
    // The command stays open after its first point, so the color goes to the polygon that is being
    // drawn.
    session().feed(Token::typed(L"ZelPolygonAdd 0,0 "));
    session().feed(Token::palette(L"Color", L"red"));
    // The drawings are switched from within a probe, as that runs at its place in the queue,
    // between the tokens for one drawing and those for the other.
    session().feed(Token::probe([&] {
        EXPECT_EQ(shown(L"Color"), "red");
        xoapDocManager()->activateDocument(first);
    }));
    session().feed(Token::select({line}));
    session().feed(Token::probe([&] {
        EXPECT_EQ(change(L"Color", L"green"), "green");
        EXPECT_EQ(shown(L"Rotation"), "none");
        xoapDocManager()->activateDocument(second);
    }));
    session().feed(Token::typed(L"9,0 9,9 Close "));
    run();
    // The second drawing is current again, so this is the new polygon and not the line that was
    // made green.
    EXPECT_EQ(XoDbOpened<XoDbEntity>(all().back())->color().colorNameForDisplay(), L"red");
}

}  // namespace
