/*
 * Runs a point prompt with a highlight monitor beside it and moves the cursor over a mass element.
 * The monitor's marker and point are read while the prompt waits for input. The pointer to the
 * monitor leads to a local of the prompting function, so it may be used only until the point is
 * given.
 */
#include "util/monitors/SubentityHighlight.h"

#include "base/entity/MassElem.h"
#include "host/ed/commands/HostCommands.h"
#include "host/ed/input/InputQueue.h"
#include "tests/support/AskingTest.h"
#include "ui/prompts/PrValues.h"

using Token = XoEdInputToken;
using SubentityHighlight = AskingTest;

TEST_F(SubentityHighlight, RemembersThePartLastUnderTheCursor) {
    auto made = std::make_unique<ZelDbMassElem>();
    made->setSize(10, 10, 10);
    xoedAddToCurrentSpace(std::move(made));
    run(L"ZOOM Extents\n");
    const ZelSubEntityHighlightMonitor* monitor = nullptr;
    begin([&] {
        const ZelSubEntityHighlightMonitor own;
        monitor = &own;
        return ZelUiPrPoint(L"Where").go();
    });
    session().check([&] { EXPECT_EQ(monitor->marker(), 0); });
    // The second position must leave the marker and point as the first one set them, so both
    // passes expect {5, 2, 0}.
    for (const XoEdCursorPoint& place : {XoEdCursorPoint(5, 2), XoEdCursorPoint(5.6, 5.6)}) {
        session().feed(Token::move(place));
        session().check([&] {
            EXPECT_EQ(monitor->marker(), 1);
            EXPECT_TRUE(monitor->point().isEqualTo({5, 2, 0}));
        });
    }
    // Answers the prompt, which also destroys the monitor; picking must not stay forced
    // afterwards.
    run(L"0,0\n");
    EXPECT_FALSE(document()->inputPointManager()->isPickingForced());
}
