// Task dialogs. XoUiScript supplies the user's answers.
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
    using NotificationHandler = std::function<bool(const Notification&)>;  // returns whether it was handled

    explicit WqHostTaskDialog(const wchar_t* application = nullptr, CWnd* owner = nullptr);

    void setOwner(CWnd* owner) { m_owner = owner; }
    CWnd* owner() const { return m_owner; }
    void setId(const std::wstring& id) { m_id = id; }  // the key for "do not show again"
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

    // Returns the id of the pressed button, or WqButton::Cancel. If the user asked to remember the answer to a dialog
    // with this id, returns that answer without showing anything. In a scripted answer, the field "checked" ticks the
    // check box and "link" names a hyperlink that is clicked first.
    int32_t show();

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

// The answers that the user asked to remember. They are stored in the user's settings by the key of the dialog. The
// answer 0 means that the dialog is shown.
class WqHideableDialogSettingsDictionary {
public:
    struct Description {
        std::wstring key, group, caption;
    };
    // A dialog must be described before its answer can be set, since the list of remembered answers shows these texts.
    void Describe(const Description& description);
    bool IsDescribed(const std::wstring& key) const;
    bool SetResult(const std::wstring& key, int32_t result);  // false if it was not described
    int32_t GetResult(const std::wstring& key) const;

private:
    std::vector<Description> m_descriptions;
};

// Dialogs whose texts and buttons are defined once, in a page, and shown by their id.
class WqTaskDialog {
public:
    static WqHideableDialogSettingsDictionary* GetHideableDialogSettingsDictionary();

    // Defines the dialog with this id. For an undefined id, show() displays the id as text with an OK button.
    static void definePage(const std::wstring& id, const WqHostTaskDialog& dialog);
    static int32_t show(const std::wstring& id, CWnd* owner = nullptr,
                        WqHostTaskDialog::NotificationHandler handler = {});
};
