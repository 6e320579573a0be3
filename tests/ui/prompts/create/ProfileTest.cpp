// Tests outlines that are drawn with the host's commands, and unique names.
#include "host/db/Opened.h"
#include "host/db/entities/Polyline.h"
#include "system/text/Format.h"
#include "tests/support/AskingTest.h"
#include "ui/prompts/create/PromptProfile.h"
#include "ui/prompts/create/UniqueNames.h"
#include "util/selection/Pickfirst.h"

namespace {

// The fixture is itself the callback, so the prompt hands its outline straight to the test's
// members.
class ProfilePrompt : public AskingTest, protected ZelUiPromptProfile::OutputProfileCallback {
protected:
    // Returns the outline that the callback got, as vertices "x,y" with "(" before an arc, or "nothing" if it was not
    // called.
    std::string draw(std::wstring_view typed) {
        // Stays as it is if the callback isn't called, which tells a missing call from an empty
        // outline.
        story = "nothing";
        // The status is cast to int because begin() takes a function with an int result; result()
        // returns it later.
        begin([&] { return static_cast<int>(prompt.go(nullptr, this, true)); });
        run(typed);
        return story;
    }
    void profileDrawn(XoDbObjectId profile, XoDbObjectIdArray&) override {
        // Kept so that a test can check after the prompt whether the outline was erased.
        id = profile;
        const XoDbOpened<XoDbPolyline> polyline(profile);
        ASSERT_TRUE(polyline);
        story.clear();
        // A bulge of 1 is a half circle, marked with a bracket on the vertex where the arc starts.
        for (const XoDbPolyline::Vertex& vertex : polyline->vertices())
            story += xoToUtf8(xoFormat(L"%g,%g%s ", vertex.point.x, vertex.point.y, vertex.bulge == 1 ? L"(" : L""));
        story += polyline->isClosed() ? "closed" : "open";
        elevation = polyline->elevation();
    }

    ZelUiPromptProfile prompt;
    std::string story;
    XoDbObjectId id;
    double elevation = 0;
};

}  // namespace

TEST_F(ProfilePrompt, CallbackGetsDrawnOutline) {
    // The first corner can be typed at once, without choosing Rectangle. The corners would run
    // anticlockwise from 0,0 to 10,0, but the callback gets them clockwise, starting with 0,5.
    EXPECT_EQ(draw(L"0,0\n10,5\n"), "0,0 0,5 10,5 10,0 closed");
    // By default the outline is deleted once the prompt is done, so the callback must read it
    // during the call.
    EXPECT_TRUE(id.isErased());
    EXPECT_TRUE(said(L"\nFirst corner of the profile or [Rectangle/Circle/POlygon/PLine] <Rectangle>: 0,0"));
    EXPECT_EQ(draw(L"\n0,0\n10,-5\n"), "0,0 10,0 10,-5 0,-5 closed");  // already clockwise
    // A circle arrives as two half circles that meet at 5,0 again, so it counts as open. Its
    // centre's height of 7 becomes the elevation.
    EXPECT_EQ(draw(L"C\n0,0,7\n5\n"), "5,0( -5,0( 5,0 open");
    EXPECT_EQ(elevation, 7);
    prompt.setCloseProfile(true);
    prompt.setDeleteProfile(false);
    // The polyline was drawn open, and setCloseProfile() closes it before the callback sees it.
    EXPECT_EQ(draw(L"PL\n0,0\n0,5\n5,5\n\n"), "0,0 0,5 5,5 closed");
    EXPECT_FALSE(id.isErased());
}

TEST_F(ProfilePrompt, CallbackIsNotCalledAfterCancel) {
    // Here the cancel comes after the first corner, while the host's drawing command is running.
    EXPECT_EQ(draw(L"0,0\n\x03"), "nothing");
    EXPECT_TRUE(said(L"\n is canceled."));
    EXPECT_EQ(draw(L"\x03"), "nothing");
    // Cancelled at the very first question, so no drawing command began.
    EXPECT_EQ(result(), static_cast<int>(PromptExEventStatus::NotStarted));
}

class UniqueNames : public HostTest {};

TEST_F(UniqueNames, OwnNameIsAllowed) {
    ZelUniqueNameValidator names;
    names.reservedNames.insert(L"Standard");
    names.addName(L"Wall");
    names.addName(L"Door");
    names.setOwnName(L"Wall");
    const auto valid = [&](const wchar_t* name) { return names.isValidName(name, false); };
    // Names are compared without surrounding blanks and without regard to case. The own name is
    // allowed although it is in the list, so an object can keep its name. Other listed names,
    // reserved ones and blank ones are refused.
    EXPECT_TRUE(valid(L" Wall "));
    EXPECT_FALSE(valid(L"door\t"));
    EXPECT_FALSE(valid(L"STANDARD"));
    EXPECT_FALSE(valid(L" \n"));

    names.renameName(L"Wall", L"Roof");  // renames the own name, so the others don't change
    EXPECT_TRUE(valid(L"Wall"));
    EXPECT_TRUE(names.contains(L"ROOF"));
    names.setOwnName(L"Door");
    // Roof was allowed only as the own name; now that Door is, it counts as taken.
    EXPECT_FALSE(valid(L"Roof"));
    names.removeName(L"DOOR");
    EXPECT_FALSE(names.contains(L"Door"));
    // Renames an entry that is not the own name: the old name becomes free and the new one taken.
    names.renameName(L"Roof", L"Slab");
    EXPECT_TRUE(valid(L"Roof"));
    EXPECT_FALSE(valid(L"Slab"));
}
