#include "system/ui/TaskDialog.h"

#include <algorithm>

#include "system/registry/RegistryTree.h"

namespace {

constexpr const wchar_t* kRememberedAnswers = L"Software\\Brennix\\Dialogs";

constexpr struct {
    uint32_t flag;
    WqButton button;
    const wchar_t* text;
} kCommonButtons[] = {
    {WqHostTaskDialog::kOk, WqButton::Ok, L"OK"},
    {WqHostTaskDialog::kYes, WqButton::Yes, L"Yes"},
    {WqHostTaskDialog::kNo, WqButton::No, L"No"},
    {WqHostTaskDialog::kRetry, WqButton::Retry, L"Retry"},
    {WqHostTaskDialog::kCancel, WqButton::Cancel, L"Cancel"},
    {WqHostTaskDialog::kClose, WqButton::Close, L"Close"},
};

std::map<std::wstring, WqHostTaskDialog>& pages() {
    static std::map<std::wstring, WqHostTaskDialog> all;
    return all;
}

}  // namespace

WqHostTaskDialog::WqHostTaskDialog(const wchar_t* application, CWnd* owner)
    : m_application(application ? application : L""), m_owner(owner) {}

void WqHostTaskDialog::addButton(int32_t id, const std::wstring& text, const std::wstring& note) {
    m_buttons.push_back({id, note.empty() ? text : text + L" (" + note + L")"});
}

XoUiQuestion WqHostTaskDialog::question() const {
    XoUiQuestion question;
    question.kind = XoUiScript::kTaskDialog;
    question.texts = {m_id, m_title, m_texts[0], m_texts[1], m_texts[2], m_helpLink, m_verificationText};
    question.buttons = m_buttons;
    for (const auto& common : kCommonButtons) {
        if (m_commonButtons & common.flag)
            question.buttons.push_back({static_cast<int32_t>(common.button), common.text});
    }
    if (question.buttons.empty())
        question.buttons.push_back({static_cast<int32_t>(WqButton::Ok), L"OK"});

    constexpr auto cancel = static_cast<int32_t>(WqButton::Cancel);
    const auto has = [&](int32_t id) {
        return std::any_of(question.buttons.begin(), question.buttons.end(),
                           [&](const XoUiButton& b) { return b.id == id; });
    };
    if ((m_flags & kCancellable) && !has(cancel))
        question.buttons.push_back({cancel, L""});  // the close button of the window
    question.defaultButton = has(m_defaultButton) ? m_defaultButton : cancel;
    question.icon = m_icon;
    return question;
}

int32_t WqHostTaskDialog::show() {
    auto* const remembered = WqTaskDialog::GetHideableDialogSettingsDictionary();
    if (!m_id.empty()) {
        if (const int32_t result = remembered->GetResult(m_id))
            return result;
    }
    const XoUiAnswer answer = XoUiScript::instance().ask(question());
    if (const std::wstring link = answer.field(L"link"); !link.empty() && m_handler)
        m_handler({kHyperlinkClicked, link});
    const std::wstring checked = answer.field(L"checked");
    m_isChecked = !checked.empty() && checked != L"0";
    if (m_isChecked && !m_id.empty()) {
        if (!remembered->IsDescribed(m_id))
            remembered->Describe({m_id, m_title, m_texts[0]});
        remembered->SetResult(m_id, answer.button);
    }
    return answer.button;
}

void WqHideableDialogSettingsDictionary::Describe(const Description& description) {
    const auto at = std::find_if(m_descriptions.begin(), m_descriptions.end(),
                                 [&](const Description& known) { return known.key == description.key; });
    if (at == m_descriptions.end())
        m_descriptions.push_back(description);
    else
        *at = description;
}

bool WqHideableDialogSettingsDictionary::IsDescribed(const std::wstring& key) const {
    return std::any_of(m_descriptions.begin(), m_descriptions.end(),
                       [&](const Description& known) { return known.key == key; });
}

bool WqHideableDialogSettingsDictionary::SetResult(const std::wstring& key, int32_t result) {
    return IsDescribed(key) && XoRegKey::make(XoRegRoot::User, kRememberedAnswers).writeInt(key, result);
}

int32_t WqHideableDialogSettingsDictionary::GetResult(const std::wstring& key) const {
    return XoRegKey::open(XoRegRoot::User, kRememberedAnswers).readInt(key).value_or(0);
}

WqHideableDialogSettingsDictionary* WqTaskDialog::GetHideableDialogSettingsDictionary() {
    static WqHideableDialogSettingsDictionary dictionary;
    return &dictionary;
}

void WqTaskDialog::definePage(const std::wstring& id, const WqHostTaskDialog& dialog) {
    WqHostTaskDialog page = dialog;
    page.setNotificationHandler({});  // show() sets the caller's; a stored handler could outlive its library
    pages().insert_or_assign(id, std::move(page));
}

int32_t WqTaskDialog::show(const std::wstring& id, CWnd* owner, WqHostTaskDialog::NotificationHandler handler) {
    WqHostTaskDialog dialog(nullptr, owner);
    if (const auto page = pages().find(id); page != pages().end()) {
        dialog = page->second;
        dialog.setOwner(owner);
    } else {
        dialog.setCommonButtons(WqHostTaskDialog::kOk);
        dialog.setDefaultButton(static_cast<int32_t>(WqButton::Ok));
    }
    dialog.setId(id);
    if (handler)
        dialog.setNotificationHandler(std::move(handler));
    return dialog.show();
}
