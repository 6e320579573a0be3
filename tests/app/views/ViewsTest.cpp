// When views are redrawn, and the state of the user interface for each layout.
#include <filesystem>
#include <fstream>

#include "app/documents/CoreDatabaseData.h"
#include "app/reactors/BaseEditorReactor.h"
#include "app/views/KernelDescriptor.h"
#include "app/views/ProgressiveUpdate.h"
#include "base/display/DisplayManager.h"
#include "base/profiles/Polygon.h"
#include "base/profiles/PolygonStyle.h"
#include "base/session/Session.h"
#include "base/session/ViewState.h"
#include "base/units/DwgSetup.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/db/objects/Dictionary.h"
#include "host/db/objects/Layout.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/db/tables/Styles.h"
#include "host/ed/commands/HostCommands.h"
#include "host/ed/input/Jig.h"
#include "host/gi/Drawable.h"
#include "host/gs/DrawnScene.h"
#include "host/gs/Screen.h"
#include "host/gs/ViewState.h"
#include "system/files/Path.h"
#include "system/process/Clock.h"
#include "tests/support/HostTest.h"
#include "util/documents/SysVarStack.h"

using Volo::ErrorStatus;

namespace {

// The helpers depend on order: drawPolygons() must run before changeStyle() and redraws(), because
// it fills m_style and m_polygons. Tests move time by hand in steps of 10 ms, so the display
// updates of each step can be counted.
class Views : public HostTest {
protected:
    // Returns the current view after making it a shaded one, since a wireframe has no 3D view.
    XoGsView& shadedView() {
        const XoDbOpened<XoDbDictionary> styles(database()->dictionaryId(XoDbHostDictionary::VisualStyles));
        XoGsViewState view = XoGsViewState::current();
        styles->find(L"Shaded", view.visualStyleId);
        view.store();
        return *zelCurrentGraphicsView();
    }
    // Starts from the current state, so that only the direction changes and a shaded view stays
    // shaded.
    static void look(const XoGeVector3d& direction) {
        XoGsViewState view = XoGsViewState::current();
        view.direction = direction;
        view.store();
    }
    // Enough polygons for three slices, all of one style.
    void drawPolygons() {
        // A slice holds 100 polygons, so 250 of them give slices of 100, 100 and 50.
        constexpr int kCount = 250;
        auto* const style = new ZelDbPolygonStyle;
        // A failed ASSERT leaves only this function, which must return void for it. The calling
        // test goes on, with no polygons in the list.
        ASSERT_EQ(ZelDbPolygonStyleDictionary(database()).add(L"Glass", style, &m_style), ErrorStatus::Ok);
        style->close();
        for (int i = 0; i < kCount; ++i) {
            auto polygon = std::make_unique<ZelDbPolygon>();
            polygon->setOutline({{0, 0}, {10, 0}, {10, 10}});
            polygon->setStyleId(m_style);
            m_polygons.append(xoedAddToCurrentSpace(std::move(polygon)));
        }
        lookAtDrawing();  // This creates the display settings, so that everything is drawn again.
        // Takes up that second redraw here, so that a count read afterwards rises only through
        // what the test changes.
        lookAtDrawing();
    }
    void changeStyle() {
        session().defineCommand(L"CHANGESTYLE", 0, [&] {
            const XoDbOpened<ZelDbPolygonStyle> style(m_style, XoDb::OpenMode::ForWrite);
            // Toggles the flag rather than setting it, so that each run of the command really
            // changes the style.
            EXPECT_EQ(style->setHidesLineworkBelow(!style->hidesLineworkBelow()), ErrorStatus::Ok);
        });
        run(L"CHANGESTYLE\n");
    }
    void lookAtDrawing() { XoGsDrawnScene::of(database()->modelSpaceId(), XoGsViewState::current()); }
    int redraws() {
        return std::accumulate(m_polygons.begin(), m_polygons.end(), 0,
                               [](int sum, XoDbObjectId id) { return sum + XoGsDrawnScene::redrawCount(id); });
    }
    // Returns how often the display is updated in each of the next steps of 10 ms.
    std::vector<int> displayUpdates(int steps) {
        std::vector<int> counts;
        for (int i = 0; i < steps; ++i) {
            // The difference gives one number for each step: {1, 1, 0} means that the third step
            // updated nothing.
            const int before = XoGsScreen::displayUpdateCount();
            session().advance(10);
            counts.push_back(XoGsScreen::displayUpdateCount() - before);
        }
        return counts;
    }
    // The answer is the result of killing the timer, so asking also disarms it. Ask only after the
    // ticks of interest have been counted.
    bool isTimerArmed() { return Brennix::Morvane::PAL::Timer::kill(document()->view(), 0x2011); }

    XoDbObjectId m_style;
    XoDbObjectIdArray m_polygons;
};

// Takes 25 ms to draw.
class SlowDrawable : public XoGiDrawable {
    bool subWorldDraw(XoGiWorldDraw*) override {
        XoClock::advance(25);
        return true;
    }
};

}  // namespace

TEST_F(Views, ManyObjectsOfAChangedStyleAreDrawnOneSliceATick) {
    XoGsView& view = shadedView();
    drawPolygons();
    const int before = redraws();
    changeStyle();
    EXPECT_EQ(displayUpdates(1), std::vector{1});
    EXPECT_EQ(redraws(), before + 100);
    // These steps draw the remaining 100 and 50, and the last one finds nothing to do: 100 + 100 +
    // 50 = 250.
    EXPECT_EQ(displayUpdates(3), (std::vector{1, 1, 0}));
    EXPECT_EQ(redraws(), before + 250);
    EXPECT_FALSE(isTimerArmed());
    lookAtDrawing();
    EXPECT_EQ(redraws(), before + 250) << "nothing is left to draw";

    changeStyle();
    SlowDrawable slow;
    view.add(&slow);
    // This one update outlasts two steps of 10 ms while the slices wait. It must not swallow them:
    // three updates still follow, then none.
    view.update();  // 25 ms
    // Taken out before the steps are counted, so that their updates don't take 25 ms as well.
    view.erase(&slow);
    EXPECT_EQ(zelBaseProgressiveUpdatePending(), true);
    EXPECT_EQ(displayUpdates(4), (std::vector{1, 1, 1, 0}));

    changeStyle();
    {
        // The drag lasts until the end of this block. Its three steps suffice for the three
        // slices, yet the timer has to be armed afterwards.
        const XoEdRunningDrag drag;
        EXPECT_EQ(displayUpdates(3), (std::vector{1, 1, 1}));
    }
    EXPECT_TRUE(isTimerArmed()) << "a drag needs another tick";
}

TEST_F(Views, ChangedDirectionInvalidatesTheView) {
    XoGsView& view = shadedView();
    const int before = view.invalidateCount();
    // An x of only 1e-9 has to count as no change, while 0.1 below counts as one.
    look({1e-9, 0, 1});
    EXPECT_EQ(view.invalidateCount(), before);
    look({0.1, 0, 1});
    EXPECT_EQ(view.invalidateCount(), before + 1);
}

TEST_F(Views, AnnotationScaleSetsItsDisplayConfiguration) {
    ZelDisplayManager& display = *zelBaseDisplayManager(zelBaseSession(), database());
    const XoDbObjectId standard = display.currentConfiguration();
    XoDbObjectId detailed;
    ASSERT_EQ(display.configurations().copy(standard, L"High Detail", detailed), ErrorStatus::Ok);
    ASSERT_FALSE(Zel::setupId(database(), true).isNull());
    display.setScaleConfiguration(L"1:20", L"High Detail");
    // This name differs from the configuration's in case only, so it matches nothing, and the
    // scale 1:100 leaves the standard configuration current.
    display.setScaleConfiguration(L"1:100", L"high detail");

    const XoGsView& view = shadedView();
    const int before = view.invalidateCount();
    run(L"SETVAR CANNOSCALE 1:100\n");
    EXPECT_EQ(display.currentConfigurationId(), standard) << "names must be equal";
    run(L"SETVAR CANNOSCALE 1:20\n");
    EXPECT_EQ(display.currentConfigurationId(), detailed);
    // Counted from before both commands: the change to 1:100 adds one as well, although it kept
    // the configuration.
    EXPECT_EQ(view.invalidateCount(), before + 2) << "one for each change of the scale";
    run(L"U\n");
    EXPECT_EQ(display.currentConfigurationId(), standard);
    EXPECT_EQ(joined({output()}).find("rror"), std::string::npos);
}

TEST_F(Views, ChangedVisualStyleRedrawsProductObjects) {
    ZelDatabaseDataZelCore::of(database())->addVisualStyleWatch(database()->modelSpaceId(), true);
    const size_t before = xodbQueuedForRegen(*database()).size();
    // A new direction alone must queue nothing. ZOOM E follows each change of the view, so that
    // the queue is read after a complete command.
    look({0, 1, 1});
    run(L"ZOOM E\n");
    EXPECT_EQ(xodbQueuedForRegen(*database()).size(), before);
    shadedView();
    run(L"ZOOM E\n");
    EXPECT_EQ(xodbQueuedForRegen(*database()).size(), before + 1);

    // A command that changes the style several times queues the objects once.
    session().defineCommand(L"CHANGEVIEW", 0, [&] {
        XoGsViewState view = XoGsViewState::current();
        // Storing an empty style and then the old one makes two real changes within one command,
        // and leaves the view as it was.
        const XoDbObjectId shaded = std::exchange(view.visualStyleId, {});
        view.store();
        view.visualStyleId = shaded;
        view.store();
    });
    run(L"CHANGEVIEW\n");
    EXPECT_EQ(xodbQueuedForRegen(*database()).size(), before + 1);
}

TEST_F(Views, EachLayoutHasItsOwnUserInterfaceState) {
    XoDbObjectId ignored;
    xodbLayoutManager().createLayout(L"Second", ignored, ignored);
    // One object serves all layouts: a switch replaces its contents, so this reference stays in
    // use and note() shows what belongs to the current layout.
    ZelUiState& state = *zelBaseUiState(database());
    const std::wstring first = xodbLayoutManager().currentLayoutName();
    const auto note = [&] { return state.texts.contains(L"note") ? state.texts[L"note"] : L"none"; };

    state.texts[L"note"] = L"first";
    xodbLayoutManager().setCurrentLayout(L"Second");
    EXPECT_EQ(note(), L"none");
    xodbLayoutManager().setCurrentLayout(first.c_str());
    EXPECT_EQ(note(), L"first");

    // The type is unregistered for one switch only. The layout has to change even so, and the note
    // must survive the way there and back.
    Zel::registerArchivable(typeid(ZelUiState), false);
    xodbLayoutManager().setCurrentLayout(L"Second");
    EXPECT_EQ(xodbLayoutManager().currentLayoutName(), L"Second");
    Zel::registerArchivable(typeid(ZelUiState));
    xodbLayoutManager().setCurrentLayout(first.c_str());
    EXPECT_EQ(note(), L"first") << "no longer saved";
}

TEST_F(Views, UserInterfaceStatesAreStoredInTemporaryFiles) {
    const std::filesystem::path folder = XoPath::real(session().home() + L"/temporary");
    std::filesystem::create_directory(folder);
    // Set before the first switch, so that the state is written to a folder of the test's own,
    // which starts out empty.
    setenv("TMPDIR", folder.c_str(), 1);
    const auto switchTo = [](const std::wstring& layout) { xodbLayoutManager().setCurrentLayout(layout.c_str()); };
    const std::wstring first = xodbLayoutManager().currentLayoutName();
    ZelUiState& state = *zelBaseUiState(database());
    constexpr size_t kCounts = 12;  // the stored lengths of the state's three lists
    // With the lengths, the data come to 5 MiB + 7 bytes: 12 + 5242875 = 5242887. The 4 bytes of
    // the mark make up the 5242891 expected below. The other two lists are empty and add only
    // their lengths.
    const std::vector<uint8_t> large(5 * 1024 * 1024 + 7 - kCounts, 42);

    state.bytes = large;
    switchTo(L"Layout1");
    ASSERT_FALSE(std::filesystem::is_empty(folder));
    const std::filesystem::path file = std::filesystem::directory_iterator(folder)->path();
    EXPECT_EQ(std::filesystem::file_size(file), 5242891u) << "including the header";
    std::string mark(4, ' ');
    std::ifstream(file, std::ios::binary).read(mark.data(), 4);
    // The length is passed because the mark ends in zero bytes, at which a plain literal would
    // stop.
    EXPECT_EQ(mark, std::string("\xF0\xC0\0\0", 4));
    switchTo(first);
    EXPECT_EQ(state.bytes, large);

    state.bytes.resize(10);
    switchTo(L"Layout1");
    // The same path now has to hold 4 + 12 + 10 = 26 bytes, so nothing of the larger state may
    // remain behind the shorter one.
    EXPECT_EQ(std::filesystem::file_size(file), 4 + kCounts + 10);
    session().closeDocument(document());
    EXPECT_TRUE(std::filesystem::is_empty(folder));
}

TEST_F(Views, NewGraphicsSystemIsUsedIfWantedAndAvailable) {
    // The first row meets all three conditions. Each later row fails just one: the variable is 0,
    // the system isn't there, or it isn't tried.
    const struct {
        bool isTried;
        int variable;
        bool isThere, isExpected;
    } cases[] = {{true, 1, true, true}, {true, 0, true, false}, {true, 1, false, false}, {false, 1, true, false}};
    for (const auto& c : cases) {
        Zelu::setSysVar(L"FASTSHADEDMODE", c.variable);
        xogsGetManager()->setFastGraphics(c.isThere);
        const ZelGs3DDrawingKernelDescriptor descriptor(c.isTried);
        EXPECT_EQ(descriptor.IsNewGSAcquired(), c.isExpected);
        EXPECT_EQ(descriptor[0],
                  c.isExpected ? XoGiKernelDescriptor::kFast3dDrawing : XoGiKernelDescriptor::k3dDrawing);
    }
    xogsGetManager()->setFastGraphics(true);
    // Each descriptor ended with its pass of the loop, so no kernel may still be held here.
    EXPECT_EQ(xogsGetManager()->kernelCount(), 0);
}
