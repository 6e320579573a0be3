/*
 * Types answers into the prompts that collect what a section is generated from, and checks the
 * request they fill in. runStage() queues the answers and runs one pass of the prompter, so a test
 * can repeat it on the same request to see what was kept. generate() goes on to leave a result in
 * the drawing. Choices of a finished pass become the defaults of the next request, so the order of
 * the calls in a test matters.
 */
#include "base/app/Application.h"
#include "base/app/Settings.h"
#include "graphics/sections/GenerateSectionPrompter.h"
#include "tests/graphics/sections/SectionTest.h"

namespace {

using Request = ZelUiDlgGenerateSectionParams;

class PrompterTest : public SectionTest {
protected:
    // The answers are queued before run() starts the command that reads them. True means that the
    // prompter itself returned true. Escape is fed as a token after the typed text.
    bool runStage(Request& request, std::wstring_view typed, bool endsWithEscape = false) {
        begin([&] { return ZelGenerateSectionPrompter(&request).run() ? 1 : 0; });
        session().type(typed);
        if (endsWithEscape)
            session().feed(Token::cancel());
        run();
        return result() == 1;
    }
    static Request newRequest(XoDbObjectId source, XoDbObjectId result = {}, bool dialog = false) {
        Request request(dialog, true);
        fillGenerateSectionParams(request, source, result);
        return request;
    }
};

TEST_F(PrompterTest, MakesA3dResultAndRemembersTheChoices) {
    const XoDbObjectId defpoints = addLayer(L"Defpoints");
    // The source line lies at y = 0 and looks towards +Y, so only the half from y = 0 to 5 shows
    // and the result is 10 by 5 by 10.
    addBox({0, -5, 0}, {10, 10, 10});
    // This line counts among the 2 chosen objects, but if it were drawn, the result would reach
    // further in x than the box does.
    write(addLine({0, 9, 0}, {50, 9, 0}))->setLayerId(defpoints);
    const XoDbObjectId source = addSource();
    run(L"UCS Origin 100,0 ");
    // After D, ? lists the sets, Nowhere is refused and Model is taken. The point is read in the
    // UCS, so 5,6,7 becomes 105,6,7.
    generate(source, {}, L"T\n3D\nO\nAll\n\nD\n?\nNowhere\nModel\n5,6,7\n");
    const std::wstring printed = output();
    for (const wchar_t* text : {L"2 object(s)", L"\n  Section_Elev", L"Display set Nowhere not found"})
        EXPECT_NE(printed.find(text), std::wstring::npos) << text;

    const XoDbObjectId result = entitiesOf().back();
    const auto expectBoxAt = [&](const XoGePoint3d& high) {
        XoDbExtents box;
        ASSERT_EQ(read<ZelDbSection3dResult>(result)->getGeomExtents(box), ErrorStatus::Ok);
        EXPECT_TRUE(box.minPoint().isEqualTo({105, 6, 7}));
        EXPECT_TRUE(box.maxPoint().isEqualTo(high));
    };
    expectBoxAt({115, 11, 17});
    EXPECT_EQ(read(result)->layer(), L"MODEL");

    // The box was added first. It now reaches y = 7, so the far corner moves from 6 + 5 = 11 to 6
    // + 7 = 13.
    write(entitiesOf().front())->transformBy(XoGeMatrix3d::translation({0, 2, 0}));
    generate({}, result, L"\n");
    expectBoxAt({115, 13, 17});

    Request next = newRequest(addSource());
    ASSERT_TRUE(runStage(next, L"\n"));
    EXPECT_TRUE(next.insertionPoint.isEqualTo({105, 6, 7}));
    EXPECT_EQ(next.styleId, style());
    EXPECT_EQ(read<ZelDbDispRepSet>(next.displaySetId)->objectName(), L"Model");
}

TEST_F(PrompterTest, EscapeChangesNeitherRequestNorProfile) {
    style(L"Heavy");
    addBox({0, 5, 0}, {1, 1, 1});
    Request request = newRequest(addSource());
    EXPECT_FALSE(runStage(request, L"S\nHeavy\nO\nAll\n\n", true));
    EXPECT_TRUE(request.styleId.isNull());
    EXPECT_TRUE(request.includedObjects.isEmpty());
    EXPECT_FALSE(zelBaseAppSettings()->findText(L"GenerateSection", L"StyleName"));

    // A remembered name that no style has must fall back to the standard style.
    zelBaseAppSettings()->setText(L"GenerateSection", L"StyleName", L"Purged");
    ASSERT_TRUE(runStage(request, L"\n"));
    EXPECT_EQ(request.styleId, style());
}

TEST_F(PrompterTest, SwitchesBetweenReplacingAndMakingANewResult) {
    const XoDbObjectId kept = addBox({0, 5, 0}, {4, 4, 4}), dropped = addBox({10, 5, 0}, {4, 4, 4}),
                       source = addSource();
    const XoDbObjectId result = elevation({kept, dropped}, source);
    write<ZelDbSection2dResult>(result)->setLocation({0, 50, 0});
    write<ZelDbSection2dResult>(result)->editLine(0, ZelSectionComponent::kHiddenLines);

    Request request = newRequest(source);
    // The pick only finds the result. The insertion point is the location of that result, 0,50,
    // and not the typed 2,50.
    ASSERT_TRUE(runStage(request, L"R\n2,50\n"));
    EXPECT_EQ(request.mode, ZelSectionMode::kReplace);
    EXPECT_EQ(request.resultId, result);
    EXPECT_TRUE(request.resultHasEdits);
    EXPECT_TRUE(request.insertionPoint.isEqualTo({0, 50, 0}));

    request = newRequest({}, result);
    // 14,7 is on the right edge of the second box, which spans x = 10 to 14 and y = 5 to 9.
    ASSERT_TRUE(runStage(request, L"O\nAll\nRemove\n14,7\n\nN\n1,2\n"));
    EXPECT_EQ(request.mode, ZelSectionMode::kNew);
    EXPECT_EQ(request.includedObjects, XoDbObjectIdArray{kept});  // neither the source nor its result
    EXPECT_EQ(request.excludedObjects, XoDbObjectIdArray{dropped});
}

TEST_F(PrompterTest, EscapeWhileChoosingObjectsKeepsThemAndSaysHowMany) {
    const XoDbObjectId box = addBox({0, 5, 0}, {1, 1, 1});
    Request request = newRequest(addSource());
    begin([&] { return ZelGenerateSectionPrompter(&request).run() ? 1 : 0; });
    session().type(L"O\nAll\n\n");
    // Drops what the first choice printed, so that the later check sees only the count printed
    // after Escape.
    session().check([this] { output(); });
    session().type(L"O\n");
    session().feed(Token::cancel());
    session().check([this] { EXPECT_TRUE(said(L"1 object(s)")); });
    // Escape ended only the choosing of objects; the prompter still waits for this Enter.
    run(L"\n");
    EXPECT_EQ(request.includedObjects, XoDbObjectIdArray{box});
}

TEST_F(PrompterTest, BeforeTheDialogOnlyAsksForThePoint) {
    const XoDbObjectId source = addSource();
    Request request = newRequest(source, {}, true);
    // D ends the pass with the dialog still wanted, while a point clears the flag.
    ASSERT_TRUE(runStage(request, L"D\n"));
    EXPECT_TRUE(request.dialog);
    ASSERT_TRUE(runStage(request, L"3,4\n"));
    EXPECT_FALSE(request.dialog);
    EXPECT_TRUE(request.insertionPoint.isEqualTo({3, 4, 0}));
}

TEST_F(PrompterTest, ReadsThePickPointOnlyOfAPickedObject) {
    addLine({0, 0, 0}, {10, 0, 0});
    for (const bool isPicked : {true, false}) {
        // Keeps its initial value when nothing was picked, hence the 0 expected for All.
        XoGePoint3d point;
        const auto selectAndRead = [&] {
            XoEdSetName set;
            XoDbEntityName entity;
            EXPECT_EQ(xoedSSGet(nullptr, nullptr, set), XoResult::Normal);
            const bool isRead = getPickedEntityAndPoint(set, 0, entity, point);
            xoedSSFree(set);
            return isRead ? 1 : 0;
        };
        EXPECT_EQ(askWith(selectAndRead, isPicked ? L"4,0\n\n" : L"All\n\n"), isPicked);
        EXPECT_NEAR(point.x, isPicked ? 4 : 0, 1e-9);
    }
}

}  // namespace
