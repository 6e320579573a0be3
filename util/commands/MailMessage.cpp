#include "util/commands/MailMessage.h"

#include "system/windows/Window.h"
#include "util/commands/TaskDialogs.h"
#include "util/text/CoreTexts.h"

namespace {

constexpr int32_t kMailFailed = 12097;

// Disables the owner window while the mail program is open.
class ModalOwner {
public:
    explicit ModalOwner(CWnd& window) : m_window(window) {
        CWnd::setCapture(&m_window);
        m_window.isEnabled = false;
    }
    ~ModalOwner() {
        CWnd::setCapture(nullptr);
        m_window.isEnabled = true;
        m_window.setFocus();
    }
    ModalOwner(const ModalOwner&) = delete;
    ModalOwner& operator=(const ModalOwner&) = delete;

private:
    CWnd& m_window;
};

}  // namespace

bool ZelMailMessage::send(uint32_t flags) {
    placeAttachments();
    noteText = xoToUtf8(body);
    uint32_t result = std::numeric_limits<uint32_t>::max();
    if (sendMail) {
        CWnd* const owner = Zelu::getAppMainWindow();
        const ModalOwner modal(*owner);
        result = sendMail(owner, *this, flags | kLogOnDialog);
    }
    clearNames();
    if (result == Sent || result == Cancelled || result == LogOnFailed)
        return true;
    Zelu::taskDialog(zelText(kMailFailed).c_str(), Zelu::DialogStyle::kOk);
    return false;
}

// Mail programs replace one character of the body by the icon of each file.
void ZelMailMessage::placeAttachments() {
    for (Attachment& attachment : attachments) {
        attachment.position = static_cast<int32_t>(body.size());
        body += L' ';
    }
}

void ZelMailMessage::clearNames() {
    for (Recipient& recipient : recipients)
        recipient.name.clear();
    for (Attachment& attachment : attachments) {
        attachment.path.clear();
        attachment.fileName.clear();
    }
}
