/*
 * Tests how closed areas and curves are picked, by feeding scripted input to prompts that run in a
 * host session. The fixture draws the lines, and its pick helper starts the prompt, feeds the
 * points and turns the outcome into an area, so that checks can compare a point with a number. The
 * preview test runs no prompt: it calls the point monitor directly with profiles of its own and
 * measures what was drawn.
 */
#include "base/units/Ucs.h"
#include "host/db/entities/Arcs.h"
#include "host/db/entities/Lines.h"
#include "host/ed/Ucs.h"
#include "host/ed/commands/HostCommands.h"
#include "host/ed/input/InputQueue.h"
#include "host/gi/DrawRecorder.h"
#include "host/gs/ViewState.h"
#include "tests/support/AskingTest.h"
#include "tests/support/ProfileText.h"
#include "ui/prompts/PromptImp.h"
#include "ui/prompts/utilities/PromptUtilities.h"
#include "util/documents/SysVarStack.h"
#include "util/monitors/BoundaryDetect.h"

using Token = XoEdInputToken;

namespace {

// A rectangle of 20 by 10, divided at x = 8, with a gap of 0.2 at one corner. The UCS is turned by 90 degrees.
class BoundaryPick : public AskingTest {
protected:
    BoundaryPick() {
        XoGeMatrix3d ucs;
        // A UCS point (x, y) lies at (-y, x) in the world, so the corner (20, 10) is stored as
        // (-10, 20). Mixing up the two systems therefore misses the lines.
        ucs.setCoordSystem({}, XoGeVector3d::kYAxis, -XoGeVector3d::kXAxis, XoGeVector3d::kZAxis);
        xoedSetCurrentUCS(ucs);
        const XoGePoint3d ends[][2] = {{{0, 0, 0}, {20, 0, 0}},
                                       {{20, 0, 0}, {20, 10, 0}},
                                       {{20, 10, 0}, {0, 10, 0}},
                                       {{0, 10, 0}, {0, 0.2, 0}},
                                       {{8, 0, 0}, {8, 10, 0}}};
        for (const auto& [from, to] : ends)
            lines.append(xoedAddToCurrentSpace(std::make_unique<XoDbLine>(Zel::ucsToWcs(from), Zel::ucsToWcs(to))));
    }
    // Returns the size of the picked area, or 0 if there is none.
    double pick(const XoDbObjectIdArray& objects, const std::vector<Token>& tokens, bool outerFallback = false) {
        std::unique_ptr<ZelGeProfile> profile;
        isOutline = false;
        // The selection has to be there before the command begins, because UsePickfirst makes the
        // command start with it. The tokens answer its prompts and so come after begin.
        session().feed(Token::select(objects));
        begin([&] { return Zelu::pickBoundary(profile, L"Objects", L"Inside", outerFallback, isOutline); },
              XoEdCommandFlag::UsePickfirst);
        for (const Token& token : tokens)
            session().feed(token);
        run();
        // A profile must come back exactly when the prompt returns Value. This lets callers read
        // an area of 0 as "no boundary".
        EXPECT_EQ(result() == PromptResult::Value, profile != nullptr);
        return profile ? profile->area() : 0;
    }
    // These two numbers are read in the UCS, whereas the three-dimensional points that the last
    // test passes to click are world points.
    static Token at(double x, double y) { return Token::click({x, y}); }

    XoDbObjectIdArray lines;
    bool isOutline = false;
};

}  // namespace

TEST_F(BoundaryPick, ReturnsAreaAroundPoint) {
    // A tolerance of 0.5 bridges the gap of 0.2, so the left part closes with 8 * 10 = 80. The
    // right part has 12 * 10 = 120.
    Zelu::setSysVar(L"HPGAPTOL", 0.5);
    EXPECT_NEAR(pick(lines, {at(4, 5)}), 80, 1e-6);
    EXPECT_NEAR(pick(lines, {at(12, 5)}), 120, 1e-6);
    // The cursor is over the right part when the point is typed, so 80 shows that the typed point
    // counts.
    EXPECT_NEAR(pick(lines, {Token::move({12, 5}), Token::typed(L"4,5\n")}), 80, 1e-6) << "typed";
    EXPECT_EQ(pick(lines, {at(50, 50)}), 0);
    // With the fallback, a point outside gets the whole outline, 20 * 10 = 200, and isOutline
    // tells the caller so.
    EXPECT_NEAR(pick(lines, {at(50, 50)}, true), 200, 1e-6);
    EXPECT_TRUE(isOutline);
    // The gap is at a corner of the left part, so without a tolerance only that part stops being
    // closed.
    Zelu::setSysVar(L"HPGAPTOL", 0.0);
    EXPECT_NEAR(pick(lines, {at(12, 5)}), 120, 1e-6);
    EXPECT_EQ(pick(lines, {at(4, 5)}), 0) << "open at a corner";

    const XoDbObjectId circle = xoedAddToCurrentSpace(
        std::make_unique<XoDbCircle>(Zel::ucsToWcs(XoGePoint3d(40, 0, 0)), XoGeVector3d::kZAxis, 2));
    EXPECT_NEAR(pick({circle}, {at(40, 0)}), 4 * std::numbers::pi, 1e-6);
}

TEST_F(BoundaryPick, PreviewsAreaUnderCursor) {
    XoGsViewState::setScreenSize(1280, 960);
    XoGsViewState view = XoGsViewState::current();
    view.height = 480;  // two pixels are one unit
    view.store();
    ZelPointMonitorBoundaryDetect::Profiles profiles;
    for (const char* shape : {"0,0 20,0 20,10 0,10", "0,0 8,0 8,10 0,10"})
        profiles.push_back(std::make_unique<ZelGeProfile>(profileOf(shape)));
    // One unit is two pixels, and the preview lies that far inside an area but outside the
    // outline: 8 by 10 becomes 6 by 8, and 20 by 10 becomes 22 by 12. A width of 0 stands for no
    // preview.
    const struct {
        XoGePoint3d cursor;
        bool takesOutline;
        double width, height;  // of the preview in the UCS
    } cases[] = {
        {{4, 5, 0}, false, 6, 8}, {{4, 5, 0}, true, 6, 8}, {{12, 5, 0}, false, 0, 0}, {{12, 5, 0}, true, 22, 12}};
    for (const auto& c : cases) {
        ZelPointMonitorBoundaryDetect monitor(profiles, c.takesOutline);
        XoGiRecorder recorder(database());
        XoEdInputPoint::Data data;
        data.drawContext = &recorder;
        data.rawPoint = data.computedPoint = Zel::ucsToWcs(c.cursor);
        XoEdInputPointMonitorResult result;
        monitor.monitorInputPoint(XoEdInputPoint(data), result);
        EXPECT_EQ(result.additionalTooltipString(), c.width > 0 ? L"" : L"No boundary detected");
        EXPECT_EQ(recorder.records().empty(), c.width == 0);
        if (c.width == 0)
            continue;
        const XoDbExtents seen = recorder.extents();  // the UCS X axis is the world's Y axis
        EXPECT_NEAR(seen.maxPoint().y - seen.minPoint().y, c.width, 1e-6);
        EXPECT_NEAR(seen.maxPoint().x - seen.minPoint().x, c.height, 1e-6);
    }
}

TEST_F(BoundaryPick, SelectCurveAsksAgainForOpenCurve) {
    const XoDbObjectId circle =
        xoedAddToCurrentSpace(std::make_unique<XoDbCircle>(XoGePoint3d(40, 0, 0), XoGeVector3d::kZAxis, 2));
    XoDbObjectId id;
    // One Enter ends the last point and the next ends the polyline, which stays open with two
    // segments.
    run(L"PLINE 60,0 70,0 70,10\n\nZOOM Extents\n");
    begin([&] { return Zelu::selectCurve(L"Outline", id); });
    session().feed(Token::click(Zel::ucsToWcs(XoGePoint3d(65, 0, 0))));
    session().feed(Token::click(XoGePoint3d(42, 0, 0)));
    run();
    EXPECT_EQ(result(), 1);
    EXPECT_EQ(id, circle);
    EXPECT_TRUE(said(L"has no closed outline"));
}
