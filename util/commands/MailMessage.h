#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "system/text/Text.h"

class CWnd;

// A message with files for the user's mail program, which shows it before it goes out. Whoever fills it also names the
// function of the mail program.
class ZelMailMessage {
public:
    enum Result : uint32_t { Sent = 0, Cancelled = 1, LogOnFailed = 3 };  // any other number: why it failed
    static constexpr uint32_t kLogOnDialog = 1;                           // flag: the user may be asked to log on

    struct Recipient {
        std::string name, address;
    };
    struct Attachment {
        std::string path, fileName;
        int32_t position = -1;  // of its picture in the body
    };
    using SendFunction = uint32_t (*)(CWnd* owner, const ZelMailMessage& message, uint32_t flags);

    std::string subject;
    std::vector<Recipient> recipients;
    std::vector<Attachment> attachments;
    ZelRmCString body;
    std::string noteText;  // the body as the mail program gets it
    SendFunction sendMail = nullptr;

    // Waits until the user is done. False after a failure, which is told. A message is sent once: the names and paths
    // of its lists are empty afterwards.
    bool send(uint32_t flags);

private:
    void placeAttachments();
    void clearNames();
};
