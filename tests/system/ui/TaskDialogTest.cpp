#include "system/ui/TaskDialog.h"

#include "tests/support/TestHome.h"

using TaskDialog = TestHome;

TEST_F(TaskDialog, RemembersAnAnswerOnceItIsDescribed) {
    WqHostTaskDialog dialog;
    dialog.setId(L"Old drawing");
    dialog.setCommonButtons(WqHostTaskDialog::kYes | WqHostTaskDialog::kNo);
    dialog.setDefaultButton(7);
    auto* const remembered = WqTaskDialog::GetHideableDialogSettingsDictionary();

    XoUiScript::instance().clear();
    EXPECT_FALSE(remembered->SetResult(L"Old drawing", 6)) << "nobody described it";
    EXPECT_EQ(dialog.show(), 7);
    remembered->Describe({L"Old drawing", L"Files", L"An old drawing is opened"});
    XoUiScript::instance().expect(L"task", L"Old", {6, {{L"checked", L"1"}}});
    EXPECT_EQ(dialog.show(), 6);
    EXPECT_EQ(dialog.show(), 6) << "remembered";
    EXPECT_EQ(XoUiScript::instance().transcript().size(), 2u);
    EXPECT_TRUE(remembered->SetResult(L"Old drawing", 0));
    EXPECT_EQ(dialog.show(), 7);
}
