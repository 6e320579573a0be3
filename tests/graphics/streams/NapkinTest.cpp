/*
 * Sketches curves as hand-drawn strokes, first through the stream alone and then through the
 * command. sketch() returns the entities made from one curve, and pointsOf() turns a stroke into
 * points that can be measured against it. sketchAll() runs the command on the whole drawing with a
 * prepared answer for its dialog.
 */
#include "graphics/streams/StreamNapkin.h"
#include "host/db/entities/Polyline.h"
#include "host/db/xref/ExternalReferences.h"
#include "system/ui/UiScript.h"
#include "tests/graphics/DrawingTest.h"

namespace {

class Napkin : public DrawingTest {
protected:
    ZelStreamNapkin::Entities sketch(const XoGeCurve3d& curve, const ZelStreamNapkin::Parameters& parameters) {
        ZelStreamNapkin::Entities made;
        ZelStreamNapkin stream(database(), &made);
        stream.setParameters(parameters);
        stream.drawCurve(curve);
        return made;
    }
    // The cast to a reference throws if the entity is not a polyline, so a curve that was merely
    // copied cannot pass as a stroke.
    static std::vector<XoGePoint3d> pointsOf(const XoDbEntity& entity) {
        const auto& polyline = dynamic_cast<const XoDbPolyline&>(entity);
        std::vector<XoGePoint3d> points;
        for (int i = 0; i < polyline.vertexCount(); ++i)
            points.push_back(polyline.worldPointAt(i));
        return points;
    }
    void sketchAll(const wchar_t* name) {
        // Has to be set up before run(), because the command opens the dialog while it runs.
        XoUiScript::instance().expect(L"ZelUiDlgNapkinSketch", L"", {1, {{L"name", name}, {L"scale", L"1"}}});
        run(L"ZelNapkin\nALL\n\n");
    }
};

}  // namespace

TEST_F(Napkin, StrokesStayNearTheCurveAndEndOnIt) {
    const XoGeLineSeg3d flat({0, 0, 0}, {5, 0, 0}), far({1e7, 1e7, 3}, {1e7 + 3, 1e7, 7});
    const XoGeCircArc3d arc({1, 2, 3}, {0, 1, 1}, {1, 0, 0}, 2.5, 1, 3);
    for (const XoGeCurve3d* curve : std::initializer_list<const XoGeCurve3d*>{&flat, &far, &arc}) {  // All 5 long.
        const auto strokes = sketch(*curve, {.strokes = 3, .overshootsEnds = false});
        ASSERT_EQ(strokes.size(), 3u);
        // The strokes of one curve must differ from each other, or they would look like a single
        // one.
        EXPECT_NE(pointsOf(*strokes[0])[1].x, pointsOf(*strokes[1])[1].x);
        for (const auto& stroke : strokes) {
            const std::vector<XoGePoint3d> points = pointsOf(*stroke);
            EXPECT_GE(points.size(), 15u);
            EXPECT_TRUE(points.front().isEqualTo(curve->startPoint()) && points.back().isEqualTo(curve->endPoint()));
            for (size_t i = 1; i < points.size(); ++i) {
                // The 1e-7 leaves room for rounding at coordinates around 1e7.
                EXPECT_LE(curve->distanceTo(points[i]), 0.05 + 1e-7);
                EXPECT_LE(curve->closestPoint(points[i]).distanceTo(curve->closestPoint(points[i - 1])), 0.39);
            }
        }
    }
}

TEST_F(Napkin, StrokesOvershootBothEndsAndSwellThere) {
    const auto line = sketch(XoGeLineSeg3d({0, 0, 0}, {5, 0, 0}), {});
    EXPECT_LT(pointsOf(*line[0]).front().x, 0);
    EXPECT_GT(pointsOf(*line[0]).back().x, 5);
    const auto& vertices = static_cast<XoDbPolyline&>(*line[0]).vertices();
    EXPECT_GT(vertices[1].startWidth, 0);
    // Equal widths where two segments meet, so the stroke has no step there.
    EXPECT_EQ(vertices[0].endWidth, vertices[1].startWidth);
    EXPECT_GT(vertices[vertices.size() - 2].startWidth, 0);

    // The half circle starts and ends at y = 0 and runs above it. Without deviation, only
    // overshooting can bring an end below 0.
    const auto half = sketch(XoGeCircArc3d({}, {0, 0, 1}, {1, 0, 0}, 50, 0, std::numbers::pi), {.deviation = 0});
    EXPECT_LT(pointsOf(*half[0]).front().y, 0);
    EXPECT_LT(pointsOf(*half[0]).back().y, 0);
}

TEST_F(Napkin, CopiesCurvesThatTheStepCannotSketch) {
    const XoGeLineSeg3d line({0, 0, 0}, {5, 0, 0});
    // A step longer than the curve, zero, negative or not a number gives one plain copy instead of
    // 3 strokes.
    for (const double step : {10.0, 0.0, -1.0, std::nan("")}) {
        const auto made = sketch(line, {.step = step, .strokes = 3});
        ASSERT_EQ(made.size(), 1u) << step;
        EXPECT_EQ(made[0]->isA(), XoDbLine::desc());
    }
    // Taken literally, this step would need 5e12 points, so the number of points has to be
    // limited.
    EXPECT_LT(pointsOf(*sketch(line, {.step = 1e-12})[0]).size(), 200000u);
}

TEST_F(Napkin, CommandUsesTheDrawingsOwnLayersForReferencesAndIsOneUndoStep) {
    const std::wstring path = saveDrawing(L"other.dwg", [] {
        write(addLine({0, 0, 0}, {50, 0, 0}))->setLayerId(addLayer(L"Walls", 3));
    });
    XoDbObjectId reference;
    ASSERT_EQ(xoedXrefAttach(path.c_str(), L"", reference), ErrorStatus::Ok);

    sketchAll(L"Hand");
    // The reference and the sketch, which is a single block reference that holds the strokes.
    ASSERT_EQ(entitiesOf().length(), 2);
    const XoDbObjectIdArray strokes = entitiesOf(read(entitiesOf().back())->shownBlockId());
    ASSERT_EQ(strokes.length(), 2);
    EXPECT_EQ(read(strokes[0])->layer(), L"other|Walls");
    // The id must belong to the host, not to the referenced drawing where the layer comes from.
    EXPECT_EQ(read(strokes[0])->layerId().database(), database());
    EXPECT_EQ(read<XoDbLayerTableRecord>(read(strokes[0])->layerId())->color().colorIndex(), 3);
    run(L"U\n");
    EXPECT_EQ(entitiesOf().length(), 1);
}

TEST_F(Napkin, CommandMakesNothingIfTheBlockCannotBeCreated) {
    addLine({0, 0, 0}, {50, 0, 0});
    // A name with < is not valid for a block, so the command fails after the dialog and only the
    // line remains.
    sketchAll(L"a<b");
    EXPECT_TRUE(said(voloErrorStatusText(ErrorStatus::InvalidInput)));
    EXPECT_EQ(entitiesOf().length(), 1);
}
