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
    // The common buttons. With kNoButtons, the warning has only the extra buttons, and no check box.
    enum Type : uint32_t { kOk = 0, kYesNo = 1, kClose = 2, kCancel = 3, kNoButtons = 0xFFFFFFFF };
    using ExtraButtons = std::map<int32_t, ZelRmCString>;  // by id

    // The answer is remembered under the id. A blank or line break at the start of `content` is removed. Without a
    // parent, the warning is shown over the host's main window.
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
    void setHelpLink(const ZelRmCString& text) { m_helpLink = text; }  // a text with links to help topics
    void setTitle(const ZelRmCString& text) { m_title = text; }

    // Returns whether the user agreed: with OK if the type is kOk, otherwise with Yes or Close.
    bool show();
    bool confirm() { return show(); }
    uint32_t showForButton();  // the pressed button's id
    // For notices: shows the page that the product's utilities module defines for this id if that module is loaded,
    // otherwise this warning.
    void showNotice(CWnd* ownerOfPage);
    // Opens the help topic of a clicked link. Other dialogs use it, too.
    static bool onTaskDialogNotification(const WqHostTaskDialog::Notification& notification);

private:
    ZelRmCString m_id, m_mainText, m_content, m_secondText, m_helpLink, m_checkBoxText, m_title;
    ExtraButtons m_buttons;
    uint32_t m_type;
    CWnd* m_parent;
};
