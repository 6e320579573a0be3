// Task dialogs. They are asked through XoUiScript; a button answers its id.
#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

#include "system/ui/UiScript.h"

class CWnd;

enum class WqButton : int32_t { None = 0, Ok = 1, Cancel = 2, Retry = 4, Yes = 6, No = 7, Close = 8 };

class WqHostTaskDialog {
public:
    enum CommonButtons : uint32_t { kOk = 1, kYes = 2, kNo = 4, kCancel = 8, kRetry = 16, kClose = 32 };
    enum Flags : uint32_t { kHyperlinks = 1, kCancellable = 8, kCommandLinks = 16 };
    enum Icons : int32_t { kNoIcon = 0, kInformation = 65533, kError = 65534, kWarning = 65535 };
    static constexpr int32_t kHyperlinkClicked = 3;

    struct Notification {
        int32_t code = 0;
        std::wstring link;
    };
    using NotificationHandler = std::function<bool(const Notification&)>;  // true: handled

    explicit WqHostTaskDialog(const wchar_t* application = nullptr, CWnd* owner = nullptr);

    void setOwner(CWnd* owner) { m_owner = owner; }
    CWnd* owner() const { return m_owner; }
    void setId(const std::wstring& id) { m_id = id; }  // the key under which "do not show again" is remembered
    void setFlags(uint32_t flags) { m_flags = flags; }
    uint32_t flags() const { return m_flags; }
    void setCommonButtons(uint32_t buttons) { m_commonButtons = buttons; }
    void setDefaultButton(int32_t id) { m_defaultButton = id; }
    void setMainIcon(int32_t icon) { m_icon = icon; }
    void setTitle(const std::wstring& text) { m_title = text; }
    // The three texts, from the most to the least prominent; empty ones are not shown.
    void setMainText(const std::wstring& text) { m_texts[0] = text; }
    void setContentText(const std::wstring& text) { m_texts[1] = text; }
    void setFurtherText(const std::wstring& text) { m_texts[2] = text; }
    void setHelpLink(const std::wstring& link) { m_helpLink = link; }
    void setVerificationText(const std::wstring& text) { m_verificationText = text; }  // a check box; none when empty
    void addButton(int32_t id, const std::wstring& text, const std::wstring& note = L"");
    void setNotificationHandler(NotificationHandler handler) { m_handler = std::move(handler); }

    // The id of the pressed button, 2 when cancelled. With an id and a remembered answer nothing is shown. An answer's
    // field "checked" ticks the check box, its field "link" clicks a hyperlink first.
    int32_t show();
    bool isVerificationChecked() const { return m_isChecked; }

private:
    XoUiQuestion question() const;

    std::wstring m_application, m_id, m_title, m_helpLink, m_verificationText;
    std::wstring m_texts[3];
    std::vector<XoUiButton> m_buttons;
    NotificationHandler m_handler;
    CWnd* m_owner;
    uint32_t m_flags = 0, m_commonButtons = 0;
    int32_t m_defaultButton = 0, m_icon = kNoIcon;
    bool m_isChecked = false;
};

// The answers that the user asked to remember, by dialog key, kept in the user's settings. 0 shows the dialog.
class WqHideableDialogSettingsDictionary {
public:
    struct Description {
        std::wstring key, group, caption;
    };
    // A dialog must be described before its answer can be set: the settings list shows it by these texts.
    void Describe(const Description& description);
    bool IsDescribed(const std::wstring& key) const;
    bool SetResult(const std::wstring& key, int32_t result);  // false for a dialog that nobody described
    int32_t GetResult(const std::wstring& key) const;

private:
    std::vector<Description> m_descriptions;
};

// Dialogs laid out in a page of the resources and asked for by their id.
class WqTaskDialog {
public:
    static WqHideableDialogSettingsDictionary* GetHideableDialogSettingsDictionary();

    // What the page holds under an id. An id that no page holds shows itself as text, with an OK button.
    static void definePage(const std::wstring& id, const WqHostTaskDialog& dialog);
    static int32_t show(const std::wstring& id, CWnd* owner = nullptr,
                        WqHostTaskDialog::NotificationHandler handler = {});
};
