// A warning that the user can ask not to see again.
//
//   ZelUiDlgWarning warning(L"ZelUiBase.NewerVersionOpen", text, explanation, ZelUiDlgWarning::kClose);
//   warning.show();
#pragma once

#include <map>

#include "system/text/Text.h"
#include "system/ui/TaskDialog.h"

class ZelUiDlgWarning {
public:
    // The common buttons. Without any there is no check box either: the extra buttons are all.
    enum Type : uint32_t { kOk = 0, kYesNo = 1, kClose = 2, kCancel = 3, kNoButtons = 0xFFFFFFFF };
    using ExtraButtons = std::map<int32_t, ZelRmCString>;  // by id

    // The id is the key under which the answer is remembered. A blank or line break at the start of `content` is left
    // out. Without a parent the warning stands over the host's main window.
    ZelUiDlgWarning(const ZelRmCString& id, const ZelRmCString& mainText, const ZelRmCString& content, uint32_t type,
                    CWnd* parent = nullptr)
        : ZelUiDlgWarning(id, mainText, content, {}, {}, {}, type, parent) {}
    ZelUiDlgWarning(const ZelRmCString& id, const ZelRmCString& mainText, const ZelRmCString& content,
                    const ZelRmCString& secondText, uint32_t type, CWnd* parent = nullptr)
        : ZelUiDlgWarning(id, mainText, content, secondText, {}, {}, type, parent) {}
    ZelUiDlgWarning(const ZelRmCString& id, const ZelRmCString& mainText, const ZelRmCString& content,
                    const ZelRmCString& checkBoxText, const ExtraButtons& buttons, uint32_t type,
                    CWnd* parent = nullptr)
        : ZelUiDlgWarning(id, mainText, content, {}, checkBoxText, buttons, type, parent) {}
    ZelUiDlgWarning(const ZelRmCString& id, const ZelRmCString& mainText, const ZelRmCString& content,
                    const ZelRmCString& secondText, const ZelRmCString& checkBoxText, const ExtraButtons& buttons,
                    uint32_t type, CWnd* parent = nullptr);
    virtual ~ZelUiDlgWarning() = default;

    ZelRmCString dialogId() const { return m_id; }
    void setHelpLink(const ZelRmCString& text) { m_helpLink = text; }  // its links open help topics
    void setTitle(const ZelRmCString& text) { m_title = text; }

    // Whether the user agreed: with OK for that type, else with Yes or Close.
    bool show();
    bool confirm() { return show(); }
    uint32_t showForButton();  // the pressed button's id
    // For notices: the family's own page of that id where those are installed, else the warning.
    void showNotice(CWnd* ownerOfPage);
    // Opens the help topic of a clicked link; for other dialogs too.
    static bool onTaskDialogNotification(const WqHostTaskDialog::Notification& notification);

private:
    ZelRmCString m_id, m_mainText, m_content, m_secondText, m_helpLink, m_checkBoxText, m_title;
    ExtraButtons m_buttons;
    uint32_t m_type;
    CWnd* m_parent;
};
