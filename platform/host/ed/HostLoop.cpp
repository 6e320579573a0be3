#include "host/ed/HostLoop.h"

#include "host/ap/DocumentManager.h"
#include "host/ed/CommandRunner.h"
#include "host/ed/CommandThreads.h"
#include "host/rx/DynamicLinker.h"
#include "system/process/Failures.h"
#include "system/process/Memory.h"
#include "system/text/Format.h"

namespace {

XoInputSource* inputSource = nullptr;

// Catches exceptions from modules, so that they can't end the host and lose unsaved drawings.
template <class Work>
void guarded(const Work& work) {
    try {
        work();
    } catch (...) {
        try {
            xoutReportFailure(xoFormat(L"\nFailed: %s\n", xoutCaughtProblem()));
        } catch (const std::bad_alloc&) {  // Even the report takes memory.
        }
    }
}

// Finds the first entry whose document is idle. Its command may still wait while another drawing is active.
template <class Entry>
auto findRunnable(std::deque<Entry>& entries) {
    return std::find_if(entries.begin(), entries.end(),
                        [](const Entry& entry) { return xoedCommandRunner().isQuiescent(entry.document); });
}

template <class Entry>
std::optional<Entry> takeRunnable(std::deque<Entry>& entries) {
    const auto found = findRunnable(entries);
    if (found == entries.end())
        return {};
    std::optional<Entry> taken(std::move(*found));
    entries.erase(found);
    return taken;
}

}  // namespace

XoInputSource::~XoInputSource() = default;
XoInputSource* xoedInputSource() {
    return inputSource;
}
void xoedSetInputSource(XoInputSource* sourceOrNull) {
    inputSource = sourceOrNull;
}

XoHostLoop& xoedHostLoop() {
    static auto* loop = new XoHostLoop;
    return *loop;
}

void XoHostLoop::pump() {
    if (m_pumpStep)
        guarded(m_pumpStep);
}

void XoHostLoop::run() {
    XoEdCommandThreads& threads = XoEdCommandThreads::instance();
    while (threads.keepsLoop()) {
        bool goesOn = !m_quits;
        if (goesOn)
            guarded([&] { goesOn = step(); });
        if (goesOn)
            continue;
        if (!threads.hasWorkOnOtherThreads())
            return;
        threads.endWork(nullptr);  // This can leave idle work behind.
    }
}

bool XoHostLoop::step() {
    XoMemoryReserve::refill();
    pump();
    const bool hasWorked = idle();
    if (m_quits || !inputSource)
        return false;
    if (XoEdCommandThreads::instance().isOtherReady())
        return true;  // The work has switched to a drawing whose command waits. The input belongs to that.
    const XoIdleInput input = inputSource->takeAtIdle(xoapDocManager()->curDocument());
    switch (input.kind) {
        case XoIdleInput::UsedUp:
            return hasWorked || findRunnable(m_expressions) != m_expressions.end() ||
                   findRunnable(m_posted) != m_posted.end();
        case XoIdleInput::Done:
            break;
        case XoIdleInput::Item:
            guarded([&] {
                if (!xoedCommandRunner().runTyped(input.text) && input.isTyped)
                    inputSource->dropLine();  // Answers to a mistyped command must not run as commands.
            });
            break;
        case XoIdleInput::Enter:
            guarded([] { xoedCommandRunner().repeatLast(); });
            break;
    }
    m_wasBusy |= input.kind == XoIdleInput::Item || input.kind == XoIdleInput::Enter;
    return true;
}

// Runs only the work that is queued at the start, so that input is still read if the work queues more of its kind.
bool XoHostLoop::idle() {
    XoApDocManager& documents = *xoapDocManager();
    if (XoApDocument* document = documents.curDocument(); document && std::exchange(m_wasBusy, false) && inputSource)
        inputSource->quiescent(*document);
    for (const IdleCallback callback : std::vector(m_idleCallbacks))
        if (std::find(m_idleCallbacks.begin(), m_idleCallbacks.end(), callback) != m_idleCallbacks.end())
            guarded(callback);

    bool hasWorked = false;
    const size_t posted = m_posted.size();
    for (size_t left = m_expressions.size(); left > 0; --left) {
        const std::optional<Expression> expression = takeRunnable(m_expressions);
        if (!expression)
            break;
        hasWorked = true;
        XoApDocument* const former = documents.curDocument();
        documents.setCurDocument(expression->document);
        xoedCommandRunner().runLisp(expression->text);
        documents.setCurDocument(former);
    }
    for (size_t left = posted; left > 0; --left) {
        std::optional<Posted> next = takeRunnable(m_posted);
        if (!next)
            break;
        hasWorked = true;
        guarded([&] {
            documents.executeInApplicationContext([](void* data) { (*static_cast<std::function<void()>*>(data))(); },
                                                  &next->work);
        });
    }
    m_wasBusy |= hasWorked;
    return hasWorked;
}

bool XoHostLoop::addIdleCallback(IdleCallback callback) {
    if (!callback || std::find(m_idleCallbacks.begin(), m_idleCallbacks.end(), callback) != m_idleCallbacks.end())
        return false;
    m_idleCallbacks.push_back(callback);
    return true;
}

bool XoHostLoop::removeIdleCallback(IdleCallback callback) {
    return std::erase(m_idleCallbacks, callback) > 0;
}

void XoHostLoop::queueExpression(XoApDocument* document, std::wstring expression) {
    if (document)
        m_expressions.push_back({document, std::move(expression)});
}

void XoHostLoop::post(std::function<void()> work) {
    m_posted.push_back({xoapCurrentDocument(), std::move(work)});
}

void XoHostLoop::documentGone(const XoApDocument* document) {
    std::erase_if(m_expressions, [&](const Expression& expression) { return expression.document == document; });
    for (Posted& posted : m_posted)
        if (posted.document == document)
            posted.document = nullptr;
}

std::vector<std::wstring> XoHostLoop::removeThoseOf(const XoRxLibraryRange& library) {
    const size_t callbacks = std::erase_if(m_idleCallbacks, [&](IdleCallback callback) {
        return library.contains(reinterpret_cast<const void*>(callback));
    });
    const size_t posted = std::erase_if(m_posted, [&](const Posted& next) { return library.contains(next.work); });
    std::vector<std::wstring> removed(callbacks, L"an idle callback");
    removed.resize(callbacks + posted, L"posted work");
    return removed;
}

void XoHostLoop::reset() {
    *this = {};
}
