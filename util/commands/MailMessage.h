// Called only by other modules.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "system/text/Text.h"

class CWnd;

// An e-mail with attachments. The user's mail program shows it before it is sent. The caller also sets `sendMail`, the
// function that passes it to the mail program.
class ZelMailMessage {
public:
    enum Result : uint32_t { Sent = 0, Cancelled = 1, LogOnFailed = 3 };  // other numbers are error codes
    static constexpr uint32_t kLogOnDialog = 1;                           // a flag: the user can be asked to log on

    struct Recipient {
        std::string name, address;
    };
    struct Attachment {
        std::string path, fileName;
        int32_t position = -1;  // of its icon in the body
    };
    using SendFunction = uint32_t (*)(CWnd* owner, const ZelMailMessage& message, uint32_t flags);

    std::string subject;
    std::vector<Recipient> recipients;
    std::vector<Attachment> attachments;
    ZelRmCString body;
    std::string noteText;  // the body as passed to the mail program
    SendFunction sendMail = nullptr;

    // Waits until the user has sent or cancelled the message. Reports a failure and returns false. A message can be
    // sent only once, since the names and paths in its lists are cleared.
    bool send(uint32_t flags);

private:
    void placeAttachments();
    void clearNames();
};
