#include "host/ed/input/CommandInput.h"

#include "host/ap/DocumentManager.h"
#include "host/ed/CommandRunner.h"
#include "host/ed/CommandVariable.h"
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
struct ScheduledCommand {
    XoEdCommandContinuation continuation;
    void* data;
    XoResbufPtr list;
    bool reportsCancel = false;
    XoEdInputQueue::Arguments* arguments = nullptr;  // Null unless the command is running.
};
XoEdCommandVariable<std::weak_ptr<ScheduledCommand>> lastScheduled;
XoEdCommandVariable<ScheduledCommand*> continuing;  // The command whose continuation is running now.

void callForMore(ScheduledCommand& command) {
    struct Continuing {
        explicit Continuing(ScheduledCommand& command) : outer(std::exchange(*continuing, &command)) {}
        ~Continuing() { *continuing = outer; }
        ScheduledCommand* outer;
    } const whileAsked(command);
    command.continuation(command.data, false);
}

void runScheduled(const std::shared_ptr<ScheduledCommand>& command) {
    XoEdInputQueue::Arguments arguments(xoapCurrentDocument(), command->list.get(), [&] {
        if (command->continuation)
            callForMore(*command);
    });
    if (arguments.isEmpty())
        return;
    command->arguments = &arguments;
    const int result = runNamed(arguments.takeFirst());
    command->arguments = nullptr;
    const bool isCancelled = result != XoResult::Normal;
    if (command->continuation && (!isCancelled || command->reportsCancel))
        command->continuation(command->data, isCancelled);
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
    if (ScheduledCommand* const command = *continuing; command && command->arguments) {
        command->continuation = continuation;
        command->data = data;
        command->arguments->add(list);
        return XoResult::Normal;
    }
    if (!list || xoedCommandRunner().frames(xoapCurrentDocument()).empty())
        return XoResult::Error;
    auto command =
        std::make_shared<ScheduledCommand>(ScheduledCommand{continuation, data, XoResbufPtr(xoutCopyRb(list))});
    *lastScheduled = command;
    xoedCommandRunner().afterHandler([command] { runScheduled(command); });
    return XoResult::Normal;
}

int xoedCallBackOnCancel() {
    const auto command = lastScheduled->lock();
    if (!command)
        return XoResult::Error;
    command->reportsCancel = true;
    return XoResult::Normal;
}

void xoedInitCommandVersion(int) {}
