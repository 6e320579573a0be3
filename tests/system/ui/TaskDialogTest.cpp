#include "system/ui/TaskDialog.h"

#include "tests/support/TestHome.h"

using TaskDialog = TestHome;

constexpr auto kYes = static_cast<int32_t>(WqButton::Yes), kNo = static_cast<int32_t>(WqButton::No);

TEST_F(TaskDialog, RemembersAnswersOfDescribedDialogs) {
    WqHostTaskDialog dialog;
    dialog.setId(L"Old drawing");
    dialog.setCommonButtons(WqHostTaskDialog::kYes | WqHostTaskDialog::kNo);
    dialog.setDefaultButton(kNo);
    auto* const remembered = WqTaskDialog::GetHideableDialogSettingsDictionary();

    XoUiScript::instance().clear();
    EXPECT_FALSE(remembered->SetResult(L"Old drawing", kYes)) << "not described yet";
    EXPECT_EQ(dialog.show(), kNo);
    remembered->Describe({L"Old drawing", L"Files", L"An old drawing is opened"});
    XoUiScript::instance().expect(L"task", L"Old", {kYes, {{L"checked", L"1"}}});
    EXPECT_EQ(dialog.show(), kYes);
    EXPECT_EQ(dialog.show(), kYes) << "remembered";
    EXPECT_EQ(XoUiScript::instance().transcript().size(), 2u);
    EXPECT_TRUE(remembered->SetResult(L"Old drawing", 0));
    EXPECT_EQ(dialog.show(), kNo);
}
