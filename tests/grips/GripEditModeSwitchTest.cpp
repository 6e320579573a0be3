/*
 * Checks the switch that takes a grip through its edit modes with the Ctrl key, the badge and
 * dimensions that a mode can bring along, and the working plane that replaces the UCS for a while.
 * Modes are added first; activate() and begin() then make the switch follow keys, and end() stops
 * it. The switch is tied to one drawing, so a test changes the working database between the calls.
 * A working plane is likewise activated and deactivated, but an active one keeps others from
 * taking effect.
 */
#include "grips/GripEditModeSwitch.h"

#include "base/grip/Grip.h"
#include "grips/WorkingPlaneUCS.h"
#include "grips/dimensions/DimensionsLength.h"
#include "host/db/Database.h"
#include "host/ed/Ucs.h"
#include "host/ed/WinMsg.h"
#include "tests/grips/GripTest.h"

namespace {

using Volo::ErrorStatus;

// Three modes make a wrongly counted key visible: one press leads from 0 to 1, and a press for the
// other drawing or after end() would lead on to 2.
TEST_F(GripTest, EditModesOnlyFollowKeysOfTheirDrawing) {
    XoDbDatabase* const here = database();
    session().newDocument();
    XoDbDatabase* const elsewhere = database();
    ZelGrip grip;
    auto modes = std::make_unique<ZelGripEditModeSwitch>(&grip);
    EXPECT_EQ(modes->activate(), ErrorStatus::InvalidInput) << "no modes yet";
    for (int i = 0; i < 3; ++i)
        EXPECT_EQ(modes->addMode(new ZelGripEditMode), ErrorStatus::Ok);
    ZelGripEditMode surplus;
    // Position 1 is already taken. surplus lives on the stack, so a refused mode has to stay with
    // the caller and must not be deleted by the switch.
    EXPECT_EQ(modes->addMode(1, &surplus), ErrorStatus::InvalidInput);

    const auto press = [&] {
        xoedPressKey(document(), kXoEdControlKey, true);
        xoedPressKey(document(), kXoEdControlKey, false);
        return modes->currentModeNumber();
    };
    xodbSetWorkingDatabase(here);
    EXPECT_EQ(modes->activate(), ErrorStatus::Ok);
    modes->begin();
    EXPECT_EQ(press(), 1);
    xodbSetWorkingDatabase(elsewhere);
    EXPECT_EQ(press(), 1) << "the key belongs to the other drawing";
    modes->end();
    xodbSetWorkingDatabase(here);
    EXPECT_EQ(press(), 1);

    modes->activate();
    modes->begin();
    xodbSetWorkingDatabase(elsewhere);
    // Destroyed without end() and while the other drawing is the working one, the switch must
    // still detach from the drawing in which it began. Otherwise the key sent below would reach a
    // deleted object.
    modes.reset();
    xodbSetWorkingDatabase(here);
    xoedPressKey(document(), kXoEdControlKey, false);  // the switch no longer exists
    xodbSetWorkingDatabase(elsewhere);
}

TEST_F(GripTest, EditModesShowTheirBadges) {
    ZelGrip grip;
    ZelGripEditModeSwitch modes(&grip);
    XoResourceModule* const resources = ZelRm::GetResourceHandle(L"ZelResUI");
    // The second bitmap does not exist. Its mode is answered with InvalidInput but is selected
    // below all the same, and the output then has to mention the badge.
    for (const uint16_t bitmap : {22721, 1}) {
        auto* const mode = new ZelGripEditMode;
        mode->setBadge(bitmap, resources);
        EXPECT_EQ(modes.addMode(mode), bitmap == 1 ? ErrorStatus::InvalidInput : ErrorStatus::Ok);
    }
    modes.activate();
    modes.begin();
    EXPECT_EQ(xoedSupplementalCursorImages().size(), 1u);
    modes.setCurrentMode(1);
    EXPECT_NE(output().find(L"badge"), std::wstring::npos) << "the bitmap is missing";
    modes.end();
    EXPECT_TRUE(xoedSupplementalCursorImages().empty());
}

TEST_F(GripTest, BadgesMatchModesAddedInAnyOrder) {
    ZelGrip grip;
    ZelGripEditModeSwitch modes(&grip);
    auto* const withBadge = new ZelGripEditMode;
    withBadge->setBadge(22721, ZelRm::GetResourceHandle(L"ZelResUI"));
    // Adding position 1 before position 0 separates the order of adding from the mode number. A
    // badge kept by order of adding would appear with mode 1.
    EXPECT_EQ(modes.addMode(1, new ZelGripEditMode), ErrorStatus::Ok);
    EXPECT_EQ(modes.addMode(0, withBadge), ErrorStatus::Ok);
    modes.activate();
    modes.begin();
    for (const int32_t mode : {1, 0, 1}) {
        modes.setCurrentMode(mode);
        EXPECT_EQ(xoedSupplementalCursorImages().size(), mode == 0 ? 1u : 0u) << mode;
    }
    modes.end();
}

TEST_F(GripTest, EditModesShowTheirDimensionsAlsoIfTheyShareThem) {
    ZelGrip grip;
    ZelGripEditModeSwitch modes(&grip);
    const auto newSet = [&] {
        return new ZelGripDimensionsLength(&grip, {}, {}, {0, 1, 0}, {0, 0, 1}, {0, 0, 1}, 0, 0, 0);
    };
    ZelGripDimensions* const sets[] = {newSet(), newSet(), newSet()};
    // Each set is shared by two modes. From mode 0 to mode 1, set 1 has to stay visible: switching
    // on the sets of the new mode and then switching off those of the old one would give 001
    // instead of 011.
    for (const auto& used : {std::array{0, 1}, std::array{1, 2}, std::array{2, 0}}) {
        auto* const mode = new ZelGripEditMode;
        for (const int set : used)
            mode->addDimensions(sets[set]);
        modes.addMode(mode);
    }
    const char* const expected[] = {"110", "011", "101"};
    for (const int32_t mode : {0, 1, 2, 0}) {
        modes.setCurrentMode(mode);
        std::string shown;
        for (const ZelGripDimensions* const set : sets)
            shown += set->isInactive() ? '0' : '1';
        EXPECT_EQ(shown, expected[mode]) << mode;
    }
}

TEST_F(GripTest, WorkingPlaneChangesTheUcsUntilDeactivated) {
    // The first plane is given by two axes, whose cross product 0,-1,0 is its normal; the second
    // is given by the normal itself.
    const XoGePlane front({1, 2, 3}, {1, 0, 0}, {0, 0, 1}), below({}, {0, 0, -1});
    const auto origin = [] {
        XoGeMatrix3d ucs;
        xoedGetCurrentUCS(ucs);
        return ucs.translation();
    };
    session().check([&] {
        XoGePlane plane;
        // A plane parallel to the UCS is taken as it is, even if its normal points down, while
        // kKeepSameSide turns it to the side of the UCS. A plane that crosses the UCS is replaced
        // by the UCS.
        ZelWorkingPlaneUCS parallel(below), sameSide(below, ZelWorkingPlaneUCS::kKeepSameSide), crossing(front);
        parallel.getPlane(plane);
        EXPECT_TRUE(plane.normal().isEqualTo({0, 0, -1}));
        for (ZelWorkingPlaneUCS* const other : {&sameSide, &crossing}) {
            other->getPlane(plane);
            EXPECT_TRUE(plane.normal().isEqualTo({0, 0, 1})) << "the UCS itself";
        }

        ZelWorkingPlaneUCS first(XoGePlane({4, 5, 0}, {0, 0, 1})), second(XoGePlane({6, 7, 0}, {0, 0, 1}));
        EXPECT_EQ(first.activate(), ErrorStatus::Ok);
        // Activating a second plane reports Ok but leaves it inactive and the UCS at 4,5,0. The
        // result code therefore does not tell whether a plane took effect; isActive() does.
        EXPECT_EQ(second.activate(), ErrorStatus::Ok);
        EXPECT_FALSE(second.isActive());
        EXPECT_TRUE(origin().isEqualTo({4, 5, 0}));
        first.deactivate();
        EXPECT_TRUE(origin().isEqualTo({}));
        EXPECT_TRUE(ZelWorkingPlaneUCS::canActivate());

        ZelGrip grip;
        grip.setXDirection({1, 0, 0});
        grip.setYDirection({0, 1, 0});
        // The two axes of the grip span the plane, and the caller owns the object returned.
        const std::unique_ptr<ZelWorkingPlaneUCS> made(ZelWorkingPlaneUCS::create(&grip, {0, 0, 1}));
        made->getPlane(plane);
        EXPECT_TRUE(plane.normal().isEqualTo({0, 0, -1})) << "opposite to the given direction";
        EXPECT_EQ(ZelWorkingPlaneUCS::create(nullptr, {0, 0, 1}), nullptr);
    });
    run();
}

}  // namespace
