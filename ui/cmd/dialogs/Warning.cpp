#include "ui/cmd/dialogs/Warning.h"

#include "host/ap/HostServices.h"
#include "host/rx/Dictionary.h"
#include "host/rx/SystemRegistry.h"
#include "system/registry/RegistryTree.h"
#include "util/commands/Commands.h"
#include "util/text/CoreTexts.h"

namespace {

enum Message : int32_t { kTitle = 12055, kDoNotShowAgain = 12056 };

ZelRmCString withoutLeadingBlank(const ZelRmCString& text) {
    return !text.empty() && text.front() <= L' ' ? ZelRmCString(text.substr(1)) : text;
}

std::wstring productName() {
    const XoRegKey key = XoRegKey::open(XoRegRoot::Machine, xodbHostApplicationServices()->machineProductKey());
    return key.readText(L"ProductName").value_or(L"");
}

uint32_t commonButtons(uint32_t type) {
    constexpr uint32_t kButtons[] = {WqHostTaskDialog::kOk, WqHostTaskDialog::kYes | WqHostTaskDialog::kNo,
                                     WqHostTaskDialog::kClose};
    return type < std::size(kButtons) ? kButtons[type] : uint32_t{WqHostTaskDialog::kCancel};
}

}  // namespace

ZelUiDlgWarning::ZelUiDlgWarning(const ZelRmCString& id, const ZelRmCString& mainText, const ZelRmCString& content,
                                 const ZelRmCString& secondText, const ZelRmCString& checkBoxText,
                                 const ExtraButtons& buttons, uint32_t type, CWnd* parent)
    : m_id(id),
      m_mainText(mainText),
      m_content(withoutLeadingBlank(content)),
      m_secondText(secondText),
      m_checkBoxText(checkBoxText),
      m_buttons(buttons),
      m_type(type),
      m_parent(parent) {}

bool ZelUiDlgWarning::onTaskDialogNotification(const WqHostTaskDialog::Notification& notification) {
    const bool isLink = notification.code == WqHostTaskDialog::kHyperlinkClicked;
    if (isLink)
        Zelu::showHelpTopic(notification.link.c_str());
    return isLink;
}

uint32_t ZelUiDlgWarning::showForButton() {
    const auto textOr = [](const ZelRmCString& text, int32_t byDefault) {
        return text.empty() ? zelText(byDefault) : text;
    };
    if (!m_parent)
        m_parent = xodbHostApplicationServices()->mainWindow();
    WqHostTaskDialog dialog(kZelCoreName, m_parent);
    dialog.setId(m_id);
    const std::wstring product = productName();
    dialog.setTitle((product.empty() ? product : product + L" - ") + textOr(m_title, kTitle));
    dialog.setMainText(m_mainText);
    dialog.setContentText(m_content);
    dialog.setFurtherText(m_secondText);
    dialog.setMainIcon(WqHostTaskDialog::kWarning);
    uint32_t flags = m_buttons.empty() ? WqHostTaskDialog::kCancellable : WqHostTaskDialog::kCommandLinks;
    if (!m_helpLink.empty()) {
        flags |= WqHostTaskDialog::kHyperlinks;
        dialog.setHelpLink(m_helpLink);
        dialog.setNotificationHandler(&onTaskDialogNotification);
    }
    dialog.setFlags(flags);
    if (m_type != kNoButtons) {
        dialog.setVerificationText(textOr(m_checkBoxText, kDoNotShowAgain));
        dialog.setCommonButtons(commonButtons(m_type));
    }
    for (const auto& [id, text] : m_buttons)
        dialog.addButton(id, text);
    return static_cast<uint32_t>(dialog.show());
}

void ZelUiDlgWarning::showNotice(CWnd* ownerOfPage) {
    const XoRxDictionary* const services = xorxServiceDictionary();
    if (!services || !services->at(L"ZelUtilities80")) {  // the module that defines the pages
        show();
        return;
    }
    using Handler = WqHostTaskDialog::NotificationHandler;
    WqTaskDialog::show(m_id, ownerOfPage, m_helpLink.empty() ? Handler() : Handler(&onTaskDialogNotification));
}

bool ZelUiDlgWarning::show() {
    const auto button = static_cast<WqButton>(showForButton());
    return m_type == kOk ? button == WqButton::Ok : button == WqButton::Yes || button == WqButton::Close;
}
