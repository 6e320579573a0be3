/*
 * Types whole command lines into the host and then reads the polygon back from the database, as
 * the text of its profile or as a string of edge flags. The helpers look at the first polygon, so
 * a test or case keeps one polygon at a time and erases it before the next. The first point typed
 * after a command picks the polygon, and the later ones name a vertex or an edge by being near it.
 */
#include "host/ap/Document.h"
#include "host/ed/input/InputPoint.h"
#include "host/gi/DrawRecorder.h"
#include "tests/profiles/polygons/PolygonsTest.h"

namespace {

// Its edges in order are bottom, right, top and left, so "0010" from shownEdges() means that the
// top edge alone shows.
const char* const kSquare = "0,0 100,0 100,100 0,100";

class VertexCommands : public PolygonsTest {
protected:
    using Token = XoEdInputToken;
    std::string shape() const { return textOf(*XoDbOpened<ZelDbPolygon>(polygons().front())->profile()); }
    // "1010": which edges of the first ring show.
    std::string shownEdges() const {
        std::string text;
        for (const ZelGeSegment& edge : XoDbOpened<ZelDbPolygon>(polygons().front())->profile()->ringAt(0)->segments())
            text += edge.visible() ? '1' : '0';
        return text;
    }
};

TEST_F(VertexCommands, AddAndRemoveVerticesNearGivenPoints) {
    // In the notch case, a corner at 50,10 would make an edge from 0,0 that is at y = 2 where x is
    // 10, above the notch's tip at 10,1. That point is refused, and the same command then takes
    // 50,-5.
    const struct {
        const char* name;
        const char* before;
        const wchar_t* typed;
        const char* after;
        const wchar_t* message = nullptr;
    } cases[] = {
        {"add", kSquare, L"ZelPolygonAddVertex 0,50 50,-10 \n", "0,0 50,-10 100,0 100,100 0,100"},
        {"add across a notch, then a good one", "0,0 100,0 100,100 12,100 10,1 8,100 0,100",
         L"ZelPolygonAddVertex 0,50 50,10 50,-5 \n", "0,0 50,-5 100,0 100,100 12,100 10,1 8,100 0,100",
         L"cross itself"},
        {"no point", kSquare, L"ZelPolygonAddVertex 0,50 \n", kSquare},
        {"remove", kSquare, L"ZelPolygonRemoveVertex 0,50 99,90 \n", "0,0 100,0 0,100"},
        {"from a triangle", "0,0 100,0 0,100", L"ZelPolygonRemoveVertex 0,50 99,0 ", "0,0 100,0 0,100",
         L"all of its vertices"},
        {"from a small hole", "0,0 100,0 100,100 0,100 / 20,20 20,40 40,20", L"ZelPolygonRemoveVertex 0,50 20,20 \n",
         "0,0 100,0 100,100 0,100 / 20,20 20,40 40,20", L"last vertices"},
        {"by keywords", kSquare, L"ZelPolygonVertex Add 0,50 50,-10 \nRemove 0,50 50,-10 \n\n", kSquare},
    };
    for (const auto& c : cases) {
        draw('A', c.before);
        // Drops what drawing has printed, so that the message has to come from the command of this
        // case.
        output();
        run(c.typed);
        EXPECT_EQ(shape(), c.after) << c.name;
        EXPECT_TRUE(printed(c.message)) << c.name;
        run(L"ERASE ALL \n");
    }
}

TEST_F(VertexCommands, InterpretPointsInCurrentUcs) {
    draw('A', kSquare);
    // The X axis points to world 0,10 and the Y axis to world -10,0, so a typed x,y is world -y,x:
    // 50,0 picks the left edge at 0,50, and 50,10 becomes -10,50.
    run(L"UCS 3Point 0,0 0,10 -10,0 ZelPolygonAddVertex 50,0 50,10 \n");
    EXPECT_EQ(shape(), "0,0 100,0 100,100 0,100 -10,50");
    run(L"ZelPolygonRemoveVertex 50,10 50,10 \n");
    EXPECT_EQ(shape(), kSquare);
}

TEST_F(VertexCommands, ShowEdgePicksPolygonWhoseEdgesAreAllHidden) {
    draw('A', kSquare);
    run(L"ZelPolygonHideEdge 0,50 50,1 99,50 50,99 1,50 \n");
    ASSERT_EQ(shownEdges(), "0000");
    run(L"ZelPolygonShowEdge 0,50 50,1 \n");
    EXPECT_EQ(shownEdges(), "1000");
    // The left edge is still hidden, since the command before showed the bottom one alone.
    run(L"ERASE 0,50 -1,51 \n");
    EXPECT_EQ(polygons().length(), 1) << "Hidden edges can't be picked after the command.";
}

TEST_F(VertexCommands, HideAndShowEdges) {
    // Runs as a probe while the command waits for its next edge. It calls the input point monitors
    // with a recorder as their drawing context, which yields the preview colours edge by edge: 1
    // is red, 3 is green.
    const auto lookAtColors = [&] {
        XoGiRecorder recorder(database());
        XoEdInputPoint::Data data;
        data.drawContext = &recorder;
        document()->inputPointManager()->runMonitors(XoEdInputPoint(data));
        std::string colors;
        for (const auto& record : recorder.records())
            colors += std::to_string(record.traits.color.colorIndex());
        EXPECT_EQ(colors, "1333") << "red where it will be hidden";
        EXPECT_EQ(shownEdges(), "1111") << "until the command ends";
    };
    draw('A', kSquare);
    session().type(L"ZelPolygonHideEdge 0,50 50,1 ");
    session().feed(Token::probe(lookAtColors));
    session().feed(Token::cancel());
    run();
    run(L"ZelPolygonHideEdge 0,50 50,1 99,50 50,-5 0,60 \x1b");
    EXPECT_EQ(shownEdges(), "1111") << "cancelled";
    output();
    // 50,-5 is nearest to the bottom edge, which 50,1 has hidden before, so it brings the message.
    // Bottom, right and left end up hidden.
    run(L"ZelPolygonHideEdge 0,50 50,1 99,50 50,-5 0,60 \n");
    EXPECT_EQ(shownEdges(), "0010");
    EXPECT_NE(output().find(L"hidden already"), std::wstring::npos);
    run(L"QSAVE C:\\edges.dwg\n");
    run(L"CLOSE\nOPEN C:\\edges.dwg\n");
    EXPECT_EQ(shownEdges(), "0010") << "reopened";
    // The pick is on the top edge because no other edge shows at this point.
    run(L"ZelPolygonShowEdge 50,100 50,99 50,1 \n");
    EXPECT_EQ(shownEdges(), "1010");
    EXPECT_NE(output().find(L"shown already"), std::wstring::npos);
}

TEST_F(VertexCommands, UndoTakesBackACommandEvenIfItsChangesCancelEachOther) {
    run(L"ZelPolygonAdd 0,0 100,0 100,100 0,100 \n\n");
    // The outline ends as it began, yet the command counts as a step: U takes back this command
    // and leaves the polygon.
    run(L"ZelPolygonVertex Add 0,50 50,-10 \nRemove 0,50 50,-10 \n\nU\n");
    EXPECT_EQ(polygons().length(), 1);
    run(L"REDO\nU\nU\n");
    EXPECT_EQ(polygons().length(), 0);
    run(L"REDO\nZelPolygonVertex \nU\n");
    EXPECT_EQ(polygons().length(), 0) << "A command without any change is no step.";
}

}  // namespace
