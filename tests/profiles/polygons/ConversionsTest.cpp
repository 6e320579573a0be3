/*
 * Converts closed polylines to polygons and polygons back to polylines, through the command line,
 * dialog and tool forms of the commands. A test draws its input, then calls convert(), which runs
 * the typed text and keeps what was printed for said() to search. Answers for the properties
 * palette are scripted before the command that opens it. The counts of polygons and polylines left
 * over show whether the sources were erased or kept.
 */
#include "base/profiles/PolygonStyle.h"
#include "host/db/entities/Polyline.h"
#include "system/ui/UiScript.h"
#include "tests/profiles/polygons/PolygonsTest.h"
#include "util/dialogs/PaletteDialog.h"
#include "util/selection/Pickfirst.h"

namespace {

class Conversions : public PolygonsTest {
protected:
    // Two squares, and an open polyline.
    void drawPolylines() {
        run(L"PLINE 0,0 9,0 9,9 0,9 Close PLINE 20,0 29,0 29,9 20,9 Close PLINE 40,0 49,0 49,9 \n");
        // Throws away what drawing printed, so that it can't turn up in the output that convert()
        // keeps.
        output();
    }
    int polylines() const { return Zel::objectsOfClass(database(), XoDbPolyline::desc()).length(); }
    std::wstring style(int index) const {
        return ZelDbPolygonStyleDictionary(database()).nameOf(XoDbOpened<ZelDbPolygon>(polygons()[index])->styleId());
    }
    bool said(std::wstring_view text) const { return m_said.find(text) != std::wstring::npos; }
    void convert(std::wstring_view typed) {
        run(typed);
        // output() returns only the text since its last call, so it is stored here for tests that
        // search the same text several times.
        m_said = output();
    }

private:
    std::wstring m_said;
};

}  // namespace

TEST_F(Conversions, CommandLineFormAsksForStyle) {
    drawPolylines();
    // Stops at the style question, after Yes to erasing. Cancelling there must leave no polygon
    // behind.
    session().type(L"-ZelPolygonConvert \nALL \nYes ");
    session().feed(XoEdInputToken::cancel());
    convert({});
    EXPECT_TRUE(polygons().isEmpty());
    convert(L"-ZelPolygonConvert \nALL \nYes Round\n");
    EXPECT_TRUE(said(L"no style named \"Round\""));
    EXPECT_EQ(polylines(), 3);

    // The question mark lists the styles and asks again; the empty answer then takes Standard. Yes
    // erases the two squares that were converted, so one of three polylines is left.
    convert(L"-ZelPolygonConvert \nALL \nYes ?\n\n");
    EXPECT_EQ(drawing(), "+ 0,0 9,9 81; + 20,0 29,9 81");
    EXPECT_EQ(polylines(), 1);  // the one refused
    EXPECT_EQ(style(0), L"Standard");
    EXPECT_TRUE(said(L"  Standard \n"));
    EXPECT_TRUE(said(L"not closed: 1."));
    EXPECT_TRUE(said(L"Polygons made: 2."));
}

TEST_F(Conversions, DialogFormSelectsNewPolygonsForPalette) {
    drawPolylines();
    convert(L"ZelPolygonConvert PLines ALL \n\n");
    // The empty answer keeps the polylines, unlike Yes in the command line form.
    EXPECT_EQ(polylines(), 3);
    XoDbObjectIdArray selected;
    Zelu::getPickfirstIds(selected);
    EXPECT_EQ(selected, polygons());
    EXPECT_EQ(selected.length(), 2);
    EXPECT_EQ(style(0), L"Standard");
}

TEST_F(Conversions, ToolFormTakesPropertiesFromPalette) {
    drawPolylines();
    run(L"LAYER Make L1\n\n");
    XoUiAnswer answer;
    answer.fields[L"Layer"] = L"L1";
    XoUiScript::instance().expect(L"ZelUiPropertiesPalette", L"", answer);
    convert(L"ZelPolygonToolToPline ALL \n\n");
    ASSERT_EQ(polygons().length(), 2);
    EXPECT_EQ(XoDbOpened<ZelDbPolygon>(polygons()[1])->layer(), L"L1");

    answer.fields[L"Layer"] = L"L2";
    XoUiScript::instance().expect(L"ZelUiPropertiesPalette", L"", answer);
    convert(L"ZelPolygonToolToPline ");
    EXPECT_TRUE(said(L"Layer cannot be set to \"L2\""));
    // Assigning the whole map also drops the Layer entry, so that only the rotation can be
    // refused.
    answer.fields = {{L"Rotation", L"45"}};
    XoUiScript::instance().expect(L"ZelUiPropertiesPalette", L"", answer);
    convert(L"ZelPolygonToolToPline ");
    EXPECT_TRUE(said(L"Rotation cannot be set to \"45\": it follows from what you pick"));
    answer.button = 2;
    XoUiScript::instance().expect(L"ZelUiPropertiesPalette", L"", answer);
    convert(L"ZelPolygonToolToPline ");
    EXPECT_FALSE(said(L"Select")) << "Cancel ends the command.";
}

TEST_F(Conversions, ToolFormShowsAPolygonWithAShapeInThePalette) {
    constexpr const wchar_t* kPalette = L"ZelUiPropertiesPalette";
    XoApHostDialogService& dialogs = XoApHostDialogService::instance();
    // This has to be a copy, because the entry it comes from is removed below and the wrapper
    // still calls it.
    const XoApHostDialogService::Implementation palette = *dialogs.find(kPalette);
    // The starting text differs from "no shape", so a failure tells whether the palette never got
    // a polygon or got one without a profile.
    std::string shape = "not shown";
    dialogs.remove(kPalette);
    dialogs.add(kPalette, [&](XoApHostDialogParams* params) {
        const auto& record = *static_cast<ZelUiPropertiesPaletteParams*>(params);
        if (const auto* polygon = xoCast<ZelDbPolygon>(static_cast<XoDbObject*>(record.firstArgument)))
            shape = polygon->profile() ? textOf(*polygon->profile()) : "no shape";
        return palette(params);
    });
    run(L"ZelPolygonToolToPline \x03");
    // The wrapper refers to local variables of this test, so it must be replaced before they go
    // out of scope. The service is a shared instance that later tests use too.
    dialogs.remove(kPalette);
    dialogs.add(kPalette, palette);
    EXPECT_EQ(shape, "0,0 100,0 100,100 0,100");
}

TEST_F(Conversions, AsPolylineMakesOnePolylinePerRing) {
    // The UCS has its x axis along world y and its y axis along negative world x. The square
    // therefore covers x 41 to 50 and y 50 to 59, which gives the corner 41,50 below.
    run(L"UCS 3Point 50,50 50,60 40,50 ZelPolygonAdd 0,0 9,0 9,9 0,9 \nUCS World ");
    draw('A', "0,0 9,0 9,9 0,9/2,2 2,4 4,4 4,2");
    convert(L"ZelPolygonAsPolyline ALL \n\n");
    // One ring from the first polygon and two from the second, which has a hole.
    EXPECT_TRUE(said(L"Polylines made: 3."));
    XoDbExtents box;
    XoDbOpened<XoDbPolyline>(Zel::objectsOfClass(database(), XoDbPolyline::desc())[0])->getGeomExtents(box);
    EXPECT_TRUE(box.minPoint().isEqualTo({41, 50, 0}));
    EXPECT_EQ(polygons().length(), 2);
    convert(L"ZelPolygonAsPolyline ALL \nYes ");
    EXPECT_TRUE(polygons().isEmpty());
    // The first run kept the polygons, so the second makes three more polylines beside the earlier
    // three.
    EXPECT_EQ(polylines(), 6);
}

TEST_F(Conversions, AsPolylineGoesOnAfterALockedPolygon) {
    run(L"ZelPolygonAdd 0,0 9,0 9,9 \nZelPolygonAdd 20,0 29,0 29,9 \nLAYER Make Fixed\n\n");
    // The layer is set before it is locked, and the temporary object closes the polygon at the end
    // of the statement, before the next command runs.
    XoDbOpened<ZelDbPolygon>(polygons()[0], XoDb::OpenMode::ForWrite)->setLayer(L"Fixed");
    run(L"LAYER LOck Fixed\n\n");
    convert(L"ZelPolygonAsPolyline ALL \nYes ");
    EXPECT_TRUE(said(L"left out: 1."));
    EXPECT_TRUE(said(L"Polylines made: 1."));
    // The locked polygon stays, while the one after it is still converted and erased.
    EXPECT_EQ(polygons().length(), 1);
}
