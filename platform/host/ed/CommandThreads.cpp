/*
 * Passes control between threads so that a waiting command keeps its call stack while the main
 * loop goes on elsewhere. In sleep(), a thread puts its command's state away, wakes a ready
 * sleeper or a new loop thread, and blocks on its own semaphore. The main loop gives control back
 * through keepsLoop(), and a loop thread that ends does so in runLoop(). endWork() makes
 * mustCancel() true for the threads concerned and sleeps until their work is gone. The lists have
 * no locks, so they may be touched only by the thread that has control.
 */
#include "host/ed/CommandThreads.h"

#include "host/ap/CurrentState.h"
#include "host/ap/DocumentManager.h"
#include "host/ed/CommandVariable.h"
#include "host/ed/HostLoop.h"
#include "host/rx/DynamicLinker.h"
#include "system/resources/ResourceModule.h"

namespace {

// The module that handles a message, and the one whose resources are searched first.
class RunningModule : public XoEdSwappedState {
public:
    // The thread that goes on starts with module 0 and no current resources. The values returned
    // by the two setters are kept for the way back.
    Restore putAway() override {
        XoRxDynamicLinker* const linker = xorxDynamicLinker();
        const int module = linker ? linker->setCurrentModule(0) : 0;
        XoResourceModule* const resources = XoResourceModule::setCurrent(nullptr);
        return [linker, module, resources] {
            if (linker)
                linker->setCurrentModule(module);
            XoResourceModule::setCurrent(resources);
        };
    }
};

// Keeps signals away from a sleeping thread, so that they interrupt the one that waits for the user.
class BlockedSignals {
public:
    // The mask applies to the calling thread only, but a thread created meanwhile inherits it.
    // That is why startLoop() gets the former mask.
    BlockedSignals() {
        sigset_t all;
        sigfillset(&all);
        pthread_sigmask(SIG_BLOCK, &all, &m_former);
    }
    ~BlockedSignals() { pthread_sigmask(SIG_SETMASK, &m_former, nullptr); }
    BlockedSignals(const BlockedSignals&) = delete;
    BlockedSignals& operator=(const BlockedSignals&) = delete;

    const sigset_t& former() const { return m_former; }

private:
    sigset_t m_former;
};

}  // namespace

// Lives on the stack of sleep(), as does the reference to the caller's condition, which stays
// valid because that caller is blocked. The semaphore is shared so that the waking thread can
// still hold it when the woken one has already left sleep().
struct XoEdCommandThreads::Sleeper {
    const std::function<bool()>& isReady;
    std::shared_ptr<Signal> wakes = std::make_shared<Signal>(0);
};

XoEdCommandThreads& XoEdCommandThreads::instance() {
    static auto* threads = new XoEdCommandThreads;
    // Its constructor enters it among the states that XoEdStatePutAway puts away, so the pointer
    // itself isn't needed.
    static auto* module = new RunningModule;
    (void)module;
    return *threads;
}

// ---- what waits where ----

XoEdCommandThreads::Work::Work(const XoApDocument* document)
    : m_document(document), m_thread(std::this_thread::get_id()) {
    instance().m_work.push_back(this);
}
XoEdCommandThreads::Work::~Work() {
    std::erase(instance().m_work, this);
}

// Work of the calling threads is left out, because they can't finish it while they wait for the
// ending.
bool XoEdCommandThreads::Ending::concerns(const Work& work) const {
    return (!document || work.m_document == document) && std::ranges::find(callers, work.m_thread) == callers.end();
}

bool XoEdCommandThreads::isLeft(const Ending& ending) const {
    return std::ranges::any_of(m_work, [&](const Work* work) { return ending.concerns(*work); });
}

bool XoEdCommandThreads::isEnding(std::thread::id thread) const {
    return std::ranges::any_of(m_work, [&](const Work* work) {
        return work->m_thread == thread &&
               std::ranges::any_of(m_endings, [&](const Ending* ending) { return ending->concerns(*work); });
    });
}

// Takes over the callers of all endings in progress. If thread 1 ends the work of thread 2, and
// thread 2 calls endWork() while it is cancelled, waiting for thread 1 there would block both
// forever.
XoEdCommandThreads::Ending XoEdCommandThreads::endingFromHere(const XoApDocument* document) const {
    Ending ending{document, {std::this_thread::get_id()}};
    for (const Ending* outer : m_endings)
        ending.callers.insert(ending.callers.end(), outer->callers.begin(), outer->callers.end());
    return ending;
}

bool XoEdCommandThreads::mustCancel() const {
    return isEnding(std::this_thread::get_id());
}

bool XoEdCommandThreads::hasWorkOnOtherThreads() const {
    return isLeft(endingFromHere(nullptr));
}

bool XoEdCommandThreads::endWork(const XoApDocument* document) {
    const Ending ending = endingFromHere(document);
    if (isLeft(ending)) {
        const XoApCurrentState own = XoApCurrentState::now();
        // Must be in the list before sleep() looks for a ready thread, since the cancelled prompts
        // become ready only through isEnding().
        m_endings.push_back(&ending);
        sleep([&] { return !isLeft(ending); }, Turn::First);
        std::erase(m_endings, &ending);
        own.restore();
    }
    // Unlike isLeft(), this also counts the work of the callers, which the wait has passed over.
    return std::ranges::none_of(m_work, [&](const Work* work) { return !document || work->m_document == document; });
}

bool XoEdCommandThreads::canEndWork(const XoApDocument* document) const {
    const Ending ending = endingFromHere(document);
    return std::ranges::none_of(m_work, [&](const Work* work) {
        return (!document || work->m_document == document) && !ending.concerns(*work);
    });
}

// ---- passing control on ----

void XoEdCommandThreads::sleepUntil(const std::function<bool()>& isReady) {
    const std::thread::id own = std::this_thread::get_id();
    // Other threads evaluate this condition, so it uses the id taken here. mustCancel() would ask
    // about the wrong thread.
    sleep([&] { return isReady() || isEnding(own); }, Turn::First);
}

bool XoEdCommandThreads::keepsLoop() {
    if (firstReady()) {
        const auto isThis = [](const std::thread& loop) { return loop.get_id() == std::this_thread::get_id(); };
        // A loop thread simply leaves and passes control on in runLoop(). The first thread has to
        // stay, so it sleeps below, always ready but last in turn.
        if (std::ranges::any_of(m_loops, isThis))
            return false;
        sleep([] { return true; }, Turn::Last);
        if (m_failure)
            std::rethrow_exception(std::exchange(m_failure, {}));
    }
    if (std::exchange(m_hasSwitched, false))
        xoapDocManager()->setCurDocument(xoapDocManager()->activeDocument());
    return true;
}

// Searches from the back. With sleepers first, A, B, where the first thread sleeps with Turn::Last
// and all are ready, B goes on, then A, then the first thread.
XoEdCommandThreads::Sleeper* XoEdCommandThreads::firstReady() const {
    const auto ready =
        std::find_if(m_sleepers.rbegin(), m_sleepers.rend(), [](const Sleeper* sleeper) { return sleeper->isReady(); });
    return ready == m_sleepers.rend() ? nullptr : *ready;
}

void XoEdCommandThreads::sleep(const std::function<bool()>& isReady, Turn turn) {
    const BlockedSignals blocked;
    const XoEdStatePutAway state;
    Sleeper self{isReady};
    // Chosen before this thread enters the list, so that it can't pick itself.
    Sleeper* const ready = firstReady();
    const std::shared_ptr<Signal> next = ready ? ready->wakes : startLoop(blocked.former());
    m_sleepers.insert(turn == Turn::First ? m_sleepers.end() : m_sleepers.begin(), &self);
    // From here the other thread has control, so nothing shared may be touched until acquire()
    // returns.
    next->release();

    self.wakes->acquire();
    std::erase(m_sleepers, &self);
    joinFinished();
    m_hasSwitched = true;
}

std::shared_ptr<XoEdCommandThreads::Signal> XoEdCommandThreads::startLoop(const sigset_t& signals) {
    const auto starts = std::make_shared<Signal>(0);
    m_loops.emplace_back([this, starts, signals] {
        starts->acquire();
        // This thread now runs the main loop, so it must receive the signals that its creator had
        // blocked.
        pthread_sigmask(SIG_SETMASK, &signals, nullptr);
        joinFinished();
        runLoop();
    });
    return starts;
}

// At the end, the first thread sleeps or another one is ready, because the loop has left no work behind.
void XoEdCommandThreads::runLoop() {
    try {
        xoedHostLoop().run();
    } catch (...) {
        // An exception that left the thread's function would end the program, so it is kept for
        // keepsLoop() to throw again in the first thread.
        m_failure = std::current_exception();
        endWork(nullptr);
    }
    // Set before the release, because the woken thread looks for it at once in joinFinished().
    m_finished = std::this_thread::get_id();
    firstReady()->wakes->release();
}

// The thread that has passed control on may still be exiting. Waits for it, so that it can't run beside this one.
void XoEdCommandThreads::joinFinished() {
    const auto isFinished = [this](const std::thread& loop) { return loop.get_id() == m_finished; };
    if (const auto finished = std::ranges::find_if(m_loops, isFinished); finished != m_loops.end()) {
        finished->join();
        m_loops.erase(finished);
        m_finished = {};  // The next thread can get the same id.
    }
}
