/*
 * Checks how one manipulator steers two views at once, what a drawable leaves in a view's picture,
 * and how chained links behave. The view tests start from the same camera, which the fixture sets
 * in both views; a manipulator call changes them, and the result is compared as text or as a
 * picture. A drawable gets its view first, is then added to it and is erased at the end. After a
 * change of camera or style, update() comes before the picture is read.
 */
#include "base/session/Session.h"
#include "graphics/views/GsDrawable.h"
#include "graphics/views/GsLink.h"
#include "graphics/views/GsManipulator.h"
#include "host/db/objects/Dictionary.h"
#include "system/text/Format.h"
#include "tests/graphics/DrawingTest.h"

namespace {

using Orbit = ZelGsManipulator::OrbitMode;
using StandardView = ZelGsManipulator::StandardView;

class Views : public DrawingTest {
protected:
    Views() { reset(); }

    // Puts both views back to an eye at 0,0,100 that looks at the origin. 400x200 pixels show a
    // field of 40x20, so one pixel is 0.1 units, and the expected values of the tests are counted
    // from that.
    void reset(XoGsView::Projection projection = XoGsView::kParallel) {
        for (XoGsView* view : {&m_first, &m_second}) {
            view->setViewport(400, 200);
            view->setView({0, 0, 100}, {0, 0, 0}, {0, 1, 0}, 40, 20, projection);
        }
    }
    // "eye target field" of both views, which must agree.
    std::wstring describe() const {
        const auto text = [](const XoGsView& view) {
            // Adding 0.0 turns a rounded -0 into 0; %g would otherwise print "-0" and the texts
            // would differ.
            const auto number = [](double value) { return std::round(value * 1e3) / 1e3 + 0.0; };
            const auto point = [&](const XoGePoint3d& p) {
                return xoFormat(L"%g,%g,%g", number(p.x), number(p.y), number(p.z));
            };
            return xoFormat(L"%s %s %gx%g", point(view.position()), point(view.target()), number(view.fieldWidth()),
                            number(view.fieldHeight()));
        };
        EXPECT_EQ(text(m_first), text(m_second));
        EXPECT_TRUE(m_first.upVector().isEqualTo(m_second.upVector()));
        return text(m_second);
    }

    XoGsView m_first, m_second;
    // Built after the two views, as members follow their order of declaration, but before the
    // constructor body calls reset(). Its 400x200 must match the viewport set there. Standard
    // views are fitted to the box from 0,0,0 to 10,5,0.
    ZelGsManipulator m_manipulator{m_first, m_second, 400, 200, {{0, 0, 0}, {10, 5, 0}}, true};
};

// Notes the lock and output modes from inside the drawing call, since a check after the call would
// come too late to see them.
struct ObjectViewer : ZelGsDrawable {
    void drawOwnGraphics(ZelStreamVolo& stream) override {
        lockMode = xoapCurrentDocument()->ownLockMode();
        outputModes = zelBaseSession()->outputModes();
        stream.streamEntity(xoCast<XoDbEntity>(stream.currentObject()));
    }
    int lockMode = 0;
    uint32_t outputModes = 0;
};

}  // namespace

TEST_F(Views, ManipulatorChangesBothViews) {
    using M = ZelGsManipulator;
    // At 0.1 units per pixel, a pan by 50 pixels to the right and 20 up moves the camera by -5,-2.
    // The window from 200,99 to 300,79 has its centre 50 pixels right of the middle and 10 above
    // it, hence 5,1; its 10x2 units grow to 10x5 to keep the ratio 2:1. A window without size
    // changes nothing. On the trackball, 40 pixels turn by 30 degrees: 100 * sin 30 = 50 and 100 *
    // cos 30 = 86.603.
    const struct {
        std::function<void(M&)> act;
        const wchar_t* expected;
    } cases[] = {
        {[](M& m) {
             m.zoomByDrag({0, 150}, {0, 50});
         },
         L"0,0,100 0,0,0 20x10"},
        {[](M& m) {
             m.zoomByDrag({0, 50}, {0, 150});
         },
         L"0,0,100 0,0,0 80x40"},
        {[](M& m) {
             m.zoomTowardTarget({0, 150}, {0, 50});
         },
         L"0,0,50 0,0,0 20x10"},
        {[](M& m) {
             m.pan({100, 100}, {150, 80});
         },
         L"-5,-2,100 -5,-2,0 40x20"},
        {[](M& m) {
             m.zoomWindow({200, 99}, {300, 79});
         },
         L"5,1,100 5,1,0 10x5"},
        {[](M& m) {
             m.zoomWindow({7, 7}, {7, 7});
         },
         L"0,0,100 0,0,0 40x20"},
        {[](M& m) {
             m.recenter({300, 49});
         },
         L"10,5,100 10,5,0 40x20"},
        {[](M& m) {
             m.orbit({100, 0}, {0, 0}, 100, Orbit::AboutVertical);
         },
         L"100,0,0 0,0,0 40x20"},
        {[](M& m) {
             m.orbit({0, 0}, {0, 100}, 100, Orbit::AboutHorizontal);
         },
         L"0,100,0 0,0,0 40x20"},
        {[](M& m) {
             m.orbit({200, 99}, {200, 99}, 0, Orbit::Trackball);
         },
         L"0,0,100 0,0,0 40x20"},
        // The trackball takes the model along, so the eye moves the other way.
        {[](M& m) {
             m.orbit({200, 99}, {240, 99}, 0, Orbit::Trackball);
         },
         L"-50,0,86.603 0,0,0 40x20"},
        {[](M& m) {
             m.orbit({200, 99}, {200, 59}, 0, Orbit::Trackball);
         },
         L"0,-50,86.603 0,0,0 40x20"},
        {[](M& m) { m.setStandardView(StandardView::Top); }, L"5,2.5,13.711 5,2.5,0 10.302x5.151"},
        {[](M& m) { m.setUpFromViewVariables(); }, L"5,2.5,100 5,2.5,0 50x25"},
    };
    lookFrom({0, 0, 1}, 100);
    for (const auto& c : cases) {
        reset();
        c.act(m_manipulator);
        EXPECT_EQ(describe(), c.expected);
    }
    // describe() only compares the two up vectors with each other, so the direction itself is
    // checked here.
    EXPECT_TRUE(m_second.upVector().isEqualTo(XoGeVector3d::kYAxis));

    m_manipulator.setStandardView(StandardView::NorthEast);
    EXPECT_TRUE((m_first.position() - m_first.target()).isCodirectionalTo({1, 1, 1}));
    EXPECT_GT(m_first.upVector().z, 0);

    reset(XoGsView::kPerspective);
    m_manipulator.recenter({400, 99});
    // In perspective the eye stays and the target swings around it at the same distance. The right
    // edge is 20 units from the middle, so the ray is 20,0,-100 with length 101.98; shortened to
    // 100 it ends at 19.612,0,1.942.
    EXPECT_EQ(describe(), L"0,0,100 19.612,0,1.942 40x20");
}

TEST_F(Views, ManipulatorRefusesToPassTheLimits) {
    XoGs2dViewLimits::setLimits(2, {.farthestTarget = 8, .smallestHeight = 5});
    // Zooming by 10 would leave a height of 2, below 5, and panning by 100 pixels would take the
    // target 10 units away, beyond 8. Both are refused as a whole instead of going as far as the
    // limit.
    m_manipulator.zoom(10);
    m_manipulator.pan({0, 0}, {100, 0});
    EXPECT_EQ(describe(), L"0,0,100 0,0,0 40x20");
    // A height of 10 is allowed, so this zoom takes effect, yet isLimitReached() is true
    // afterwards.
    m_manipulator.zoom(2);
    EXPECT_EQ(describe(), L"0,0,100 0,0,0 20x10");
    EXPECT_TRUE(m_manipulator.isLimitReached());

    // With false as the last argument the limits do not count: 20x10 becomes 2x1, although that
    // height is below 5.
    ZelGsManipulator(m_first, m_second, 400, 200, {}, false).zoom(10);
    EXPECT_EQ(describe(), L"0,0,100 0,0,0 2x1");
}

TEST_F(Views, DrawableShowsTheRepresentationForTheViewsDirection) {
    ObjectViewer viewer;
    viewer.setObjectId(addBox({1e6, 0, 0}, {2, 3, 4}));
    viewer.setView(&m_first);
    viewer.addToView();
    EXPECT_EQ(m_first.lastPicture().extents().size().z, 0) << "the plan";
    EXPECT_EQ(m_first.lastPicture().extents().size().y, 3);
    m_manipulator.setStandardView(StandardView::SouthWest);
    m_manipulator.update();
    EXPECT_EQ(m_first.lastPicture().extents().size().z, 4);
    EXPECT_EQ(viewer.lockMode, XoApLock::Read);
    EXPECT_EQ(viewer.outputModes, ZelBaseSession::kGraphicsSystem);
    EXPECT_EQ(zelBaseSession()->outputModes(), 0u);

    // Having been drawn does not give the object extents; they are there once a view direction is
    // set and computeExtents() has run.
    XoDbExtents box;
    EXPECT_FALSE(viewer.getExtents(box));
    viewer.setViewDirection({1, 1, 1});
    viewer.computeExtents();
    ASSERT_TRUE(viewer.getExtents(box));
    EXPECT_TRUE(box.minPoint().isEqualTo({1e6, 0, 0}) && box.maxPoint().isEqualTo({1e6 + 2, 3, 4}));

    viewer.eraseFromView();
    EXPECT_TRUE(m_first.lastPicture().records().empty());
}

TEST_F(Views, StreamFollowsTheVisualStyleOfTheDrawablesView) {
    struct : ZelGsDrawable {
        void drawOwnGraphics(ZelStreamVolo& stream) override {
            regenType = stream.regenType();
            // The cast is unchecked and relies on the view handing its drawables a ZelStreamGS.
            isShaded = static_cast<ZelStreamGS&>(stream).styleQuery();
        }
        int regenType = 0;
        bool isShaded = false;
    } drawable;
    drawable.setView(&m_first);
    drawable.addToView();
    EXPECT_EQ(drawable.regenType, kXoGiStandardDisplay);
    EXPECT_FALSE(drawable.isShaded);

    XoDbObjectId style;
    ASSERT_EQ(
        read<XoDbDictionary>(database()->dictionaryId(XoDbHostDictionary::VisualStyles))->find(L"Realistic", style),
        ErrorStatus::Ok);
    m_first.setVisualStyle(style);
    // The two fields hold what the last drawing call saw, so the drawable must be drawn again
    // before they are read.
    m_manipulator.update();
    EXPECT_EQ(drawable.regenType, kXoGiRender);
    EXPECT_TRUE(drawable.isShaded);
    // m_first belongs to the fixture and outlives the local drawable, which therefore leaves the
    // view before it is destroyed.
    drawable.eraseFromView();
}

TEST(GsLink, LinksItsNeighboursWhenDestroyed) {
    ZelGs_Link first, last;
    // The argument is placed after the object that is called, so the chain is first, last.
    first.insertAfter(&last);
    {
        // Its destructor at the end of the block has to join the two neighbours again, or both
        // would point to a destroyed link.
        ZelGs_Link middle;
        EXPECT_EQ(last.insertBefore(&middle), &middle);
        EXPECT_EQ(first.next(), &middle);
        // A successful insertion returns its argument; nullptr means that the chain was left as it
        // was.
        EXPECT_EQ(middle.insertAfter(&first), nullptr) << "already linked";
    }
    EXPECT_EQ(first.next(), &last);
    EXPECT_EQ(last.previous(), &first);
}
