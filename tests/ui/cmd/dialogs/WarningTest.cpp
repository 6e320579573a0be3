/*
 * Shows a warning once for each scripted button and checks whether the press counts as agreement.
 * The script must be told the answer before the dialog is shown. Buttons 1, 6 and 8 confirm, while
 * 7 and 10 do not.
 */
#include "ui/cmd/dialogs/Warning.h"

#include "system/ui/UiScript.h"
#include "tests/support/HostTest.h"

TEST_F(HostTest, WarningReturnsWhetherUserAgreed) {
    // Listed with the higher id first, so that the check of the shown order below can fail.
    const ZelUiDlgWarning::ExtraButtons extra = {{10, L"Later"}, {6, L"Now"}};
    const struct {
        uint32_t type;
        int32_t pressed;
        bool isConfirmed;
    } cases[] = {
        {ZelUiDlgWarning::kOk, 1, true},        {ZelUiDlgWarning::kYesNo, 6, true},
        {ZelUiDlgWarning::kYesNo, 7, false},    {ZelUiDlgWarning::kClose, 8, true},
        {ZelUiDlgWarning::kNoButtons, 6, true}, {ZelUiDlgWarning::kNoButtons, 10, false},
    };
    for (const auto& c : cases) {
        const bool isOwn = c.type == ZelUiDlgWarning::kNoButtons;
        ZelUiDlgWarning warning(L"Key", L"Main", L"\nContent", {}, isOwn ? extra : ZelUiDlgWarning::ExtraButtons(),
                                c.type);
        XoUiScript::instance().expect(XoUiScript::kTaskDialog, L"Content", {c.pressed, {}, true});
        EXPECT_EQ(warning.show(), c.isConfirmed) << c.type << " " << c.pressed;
    }
    // The last case has its own buttons, so its record shows both their order and the content
    // without its leading line break.
    const std::wstring& last = XoUiScript::instance().transcript().back();
    EXPECT_LT(last.find(L"Now"), last.find(L"Later")) << "by id";
    EXPECT_EQ(last.find(L"\nContent"), std::wstring::npos);
}
