/*
 * Records signals in flags that the rest of the program polls, because little else may be done
 * inside a signal handler. `install` comes first; then `waitForInput` sleeps until there is input
 * or a flag to look at, and the `take` functions clear a flag as they report it. A stop request is
 * not cleared.
 */
#include "program/Signals.h"

#include <poll.h>
#include <unistd.h>

#include <csignal>

namespace {

constexpr unsigned kSecondsToStop = 10;
constexpr int kHandled[] = {SIGINT, SIGHUP, SIGTERM, SIGPIPE, SIGCONT};

volatile std::sig_atomic_t stopRequested = false, cancelRequested = false, wasContinued = false;
volatile std::sig_atomic_t interruptCancels = false;

void handle(int signal) {
    if (signal == SIGCONT) {
        wasContinued = true;
    } else if (signal == SIGINT && interruptCancels) {
        cancelRequested = true;
    } else if (!stopRequested) {
        stopRequested = true;
        // No handler is installed for the alarm, so it kills the process. Further stop signals do
        // not extend the time.
        alarm(kSecondsToStop);
    }
}

bool take(volatile std::sig_atomic_t& flag) {
    if (!flag)
        return false;
    flag = false;
    return true;
}

}  // namespace

void Signals::install() {
    std::signal(SIGXFSZ, SIG_IGN);  // Writing beyond the limit for file sizes then fails like on a full disk.
    for (const int signal : kHandled) {
        struct sigaction action = {};
        sigaction(signal, nullptr, &action);
        if (action.sa_handler == SIG_IGN)  // As under nohup.
            continue;
        action.sa_handler = &handle;
        // Interrupted reads and writes resume by themselves; `ppoll` returns early regardless.
        action.sa_flags = SA_RESTART;
        sigaction(signal, &action, nullptr);
    }
}

bool Signals::isStopRequested() {
    return stopRequested;
}

void Signals::setInterruptCancels(bool cancels) {
    interruptCancels = cancels;
}

bool Signals::takeCancel() {
    return take(cancelRequested);
}

bool Signals::takeContinued() {
    return take(wasContinued);
}

// The signals are blocked between looking at the flags and waiting, so that none is missed.
bool Signals::waitForInput(int descriptor) {
    sigset_t handled, previous;
    sigemptyset(&handled);
    for (const int signal : kHandled)
        sigaddset(&handled, signal);
    sigprocmask(SIG_BLOCK, &handled, &previous);
    pollfd input = {descriptor, POLLIN, 0};
    // `ppoll` restores the previous mask and sleeps in one step. A signal held back until then
    // interrupts it, which gives -1 and so false.
    const bool isReady =
        !stopRequested && !cancelRequested && !wasContinued && ppoll(&input, 1, nullptr, &previous) > 0;
    sigprocmask(SIG_SETMASK, &previous, nullptr);
    return isReady;
}
