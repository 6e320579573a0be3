#include "host/ed/input/CommandInput.h"

#include "host/ap/DocumentManager.h"
#include "host/ed/CommandRunner.h"
#include "host/ed/input/InputQueue.h"
#include "system/process/Output.h"

namespace {

int runNamed(const XoEdInputItem& name) {
    if (name.kind != XoEdInputItem::Kind::Text)
        return name.kind == XoEdInputItem::Kind::Cancel ? XoResult::Cancel : XoResult::Normal;
    XoEdCommandRunner& runner = xoedCommandRunner();
    XoEdCommand* const command = runner.findTyped(name.text);
    if (!command) {
        xoutPrintf(L"\nUnknown command \"%s\".", name.text);
        return XoResult::Error;
    }
    if (runner.isBarred(*command, xoapCurrentDocument()))
        return XoResult::Rejected;
    XoEdOutcome outcome = XoEdOutcome::Failed;
    if (runner.run(command, false, &outcome) != Volo::ErrorStatus::Ok)
        return XoResult::Rejected;
    return outcome == XoEdOutcome::Ended       ? XoResult::Normal
           : outcome == XoEdOutcome::Cancelled ? XoResult::Cancel
                                               : XoResult::Error;
}

// If arguments are left when a command has ended, the first of them names the next command.
int runAll(XoEdInputQueue::Arguments& arguments) {
    int result = XoResult::Normal;
    while (!arguments.isEmpty() && result == XoResult::Normal)
        result = runNamed(arguments.takeFirst());
    return result;
}

// A command that xoedCommandC has scheduled.
struct Noted {
    XoEdCommandContinuation continuation;
    void* data;
    XoResbufPtr list;
    bool tellsOfCancel = false;
    XoEdInputQueue::Arguments* arguments = nullptr;  // Null unless the command is running.
};
std::weak_ptr<Noted> lastNoted;
Noted* continuing = nullptr;  // The command whose continuation is running now.

void callForMore(Noted& noted) {
    struct Continuing {
        explicit Continuing(Noted& noted) : outer(std::exchange(continuing, &noted)) {}
        ~Continuing() { continuing = outer; }
        Noted* outer;
    } const whileAsked(noted);
    noted.continuation(noted.data, false);
}

void runNoted(const std::shared_ptr<Noted>& noted) {
    XoEdInputQueue::Arguments arguments(xoapCurrentDocument(), noted->list.get(), [&] {
        if (noted->continuation)
            callForMore(*noted);
    });
    if (arguments.isEmpty())
        return;
    noted->arguments = &arguments;
    const int result = runNamed(arguments.takeFirst());
    noted->arguments = nullptr;
    const bool isCancelled = result != XoResult::Normal;
    if (noted->continuation && (!isCancelled || noted->tellsOfCancel))
        noted->continuation(noted->data, isCancelled);
}

}  // namespace

int xoedCmdS(const resbuf* list, bool, void*) {
    XoApDocument* const document = xoapCurrentDocument();
    if (!document)
        return XoResult::Error;
    XoEdInputQueue::Arguments arguments(document, list);
    return runAll(arguments);
}

int xoedCommandCList(XoEdCommandContinuation continuation, void* data, const resbuf* list) {
    if (continuing && continuing->arguments) {
        continuing->continuation = continuation;
        continuing->data = data;
        continuing->arguments->add(list);
        return XoResult::Normal;
    }
    if (!list || xoedCommandRunner().frames(xoapCurrentDocument()).empty())
        return XoResult::Error;
    auto noted = std::make_shared<Noted>(Noted{continuation, data, XoResbufPtr(xoutCopyRb(list))});
    lastNoted = noted;
    xoedCommandRunner().afterHandler([noted] { runNoted(noted); });
    return XoResult::Normal;
}

int xoedCallBackOnCancel() {
    const auto noted = lastNoted.lock();
    if (!noted)
        return XoResult::Error;
    noted->tellsOfCancel = true;
    return XoResult::Normal;
}

void xoedInitCommandVersion(int) {}
