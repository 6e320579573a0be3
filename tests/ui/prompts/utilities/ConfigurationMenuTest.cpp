/*
 * Tests the context menu that sets display configurations, either for selected viewports or for
 * the whole drawing. The fixture adds two named configurations, and its pick helper scripts the
 * user's choice, runs the menu command and returns the menu as it was listed. Since the list is
 * written before the choice takes effect, its check mark shows the state before the pick; the
 * tests read the new state from the display manager.
 */
#include "ui/prompts/utilities/ConfigurationMenu.h"

#include "base/data/Access.h"
#include "base/display/DisplayManager.h"
#include "base/session/Session.h"
#include "host/db/Opened.h"
#include "host/db/entities/Viewport.h"
#include "host/db/objects/Layout.h"
#include "host/ed/commands/HostCommands.h"
#include "host/ed/input/InputQueue.h"
#include "system/ui/UiScript.h"
#include "tests/support/AskingTest.h"

using Volo::ErrorStatus;

namespace {

class ConfigurationMenu : public AskingTest {
protected:
    ConfigurationMenu() {
        manager().currentConfiguration();
        for (const wchar_t* name : {L"Plan", L"Section"}) {
            auto* const made = new ZelDbDispRepConfig;
            XoDbObjectId id;
            EXPECT_EQ(manager().configurations().add(name, made, &id), ErrorStatus::Ok);
            // The dictionary keeps the new object after add, so it is closed here and not deleted.
            made->close();
        }
    }
    ZelDisplayManager& manager() { return *zelBaseDisplayManager(zelBaseSession(), database()); }
    XoDbObjectId configuration(const wchar_t* name) { return manager().configurations().idOf(name); }
    // The viewports are 50 wide, so centres at 50 and 150 keep them apart: they cover 25 to 75 and
    // 125 to 175.
    static XoDbObjectId addViewport(double x) {
        auto made = std::make_unique<XoDbViewport>();
        made->setCenterPoint({x, 50, 0});
        made->setWidth(50);
        made->setHeight(50);
        return xoedAddToCurrentSpace(std::move(made));
    }
    // Picks an item of the menu, and returns the line of the transcript that lists the items.
    std::wstring pick(int32_t item) {
        // With item 0 no answer is scripted, so the menu is only listed and nothing is chosen.
        if (item)
            XoUiScript::instance().expect(XoUiScript::kMenu, L"", {item, {}});
        run(L"ZelDisplayManagerConfigsSelection\n");
        return XoUiScript::instance().transcript().back();
    }
};

}  // namespace

TEST_F(ConfigurationMenu, SetsConfigurationOfViewports) {
    xodbSwitchTileMode(*database(), false);
    const XoDbObjectIdArray viewports{addViewport(50), addViewport(150)};
    // Only the first viewport gets a configuration of its own. The two then differ, which is why
    // the menu checks "Varies".
    manager().setConfiguration(viewports[0], configuration(L"Section"));
    const auto pickFor = [&](int32_t item) {
        session().feed(XoEdInputToken::select(viewports));
        return pick(item);
    };
    const std::wstring offered =
        L"menu: [11926 Standard] [11931 Plan] [11935 Section] [11940 As the drawing] [11941 Varies (checked)]";
    // Only the start of the line is compared, so that items after these don't matter.
    EXPECT_EQ(pickFor(0).substr(0, offered.size()), offered);
    // Choosing "Varies" must leave both viewports as they are.
    pickFor(11941);
    EXPECT_EQ(manager().ownConfigurationOf(viewports[0]), configuration(L"Section"));
    EXPECT_TRUE(manager().ownConfigurationOf(viewports[1]).isNull());
    pickFor(11931);
    for (const XoDbObjectId viewport : viewports)
        EXPECT_EQ(manager().ownConfigurationOf(viewport), configuration(L"Plan"));
    {
        ASSERT_EQ(database()->saveAs(L"C:\\plan.dwg"), ErrorStatus::Ok);
        XoApDocument* const first = document();
        ASSERT_NE(session().openDocument(L"C:\\plan.dwg"), nullptr);
        // The ids belong to the first drawing. Handles survive saving, so they find the same
        // viewports in the copy, which is now the current database.
        for (const XoDbObjectId viewport : viewports)
            EXPECT_EQ(manager().ownConfigurationOf(Zel::objectByText(Zel::handleText(viewport).c_str(), database())),
                      configuration(L"Plan"));
        session().closeDocument(document());
        ASSERT_EQ(document(), first);
    }
    // The list still has Plan checked, as set above; the pick then takes away the viewports' own
    // configuration, which leaves a null id.
    EXPECT_NE(pickFor(11940).find(L"[11931 Plan (checked)]"), std::wstring::npos);
    EXPECT_TRUE(manager().ownConfigurationOf(viewports[0]).isNull());
}

TEST_F(ConfigurationMenu, ReportsViewportOnLockedLayer) {
    xodbSwitchTileMode(*database(), false);
    const XoDbObjectId viewport = addViewport(50);
    // The new viewport is on layer 0, so locking that layer protects it from the change.
    run(L"LAYER LOck 0\n\n");
    output();
    session().feed(XoEdInputToken::select({viewport}));
    pick(11931);
    EXPECT_TRUE(said(L"The object is on a locked layer"));
    EXPECT_TRUE(manager().ownConfigurationOf(viewport).isNull());
}

TEST_F(ConfigurationMenu, SetsConfigurationOfDrawingInModelSpace) {
    // No viewport is selected here, so the choice goes to the drawing itself and there is no
    // drawing setting to fall back to.
    EXPECT_EQ(pick(11931).find(L"As the drawing"), std::wstring::npos);
    EXPECT_EQ(manager().currentConfigurationId(), configuration(L"Plan"));

    ZelRmConfigsCMenu menu;
    ASSERT_TRUE(menu.fill());
    // The menu remembers the names it was filled with. After the rename, item 11935 no longer
    // finds its configuration, and the command must leave the current one alone.
    manager().configurations().rename(L"Section", L"Elevation");
    EXPECT_EQ(menu.onCommand(11935), 0) << "the configuration was renamed";
    EXPECT_EQ(manager().currentConfigurationId(), configuration(L"Plan"));
}
