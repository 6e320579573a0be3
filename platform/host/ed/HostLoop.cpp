#include "host/ed/HostLoop.h"

#include "host/ap/DocumentManager.h"
#include "host/ed/CommandRunner.h"
#include "host/rx/DynamicLinker.h"
#include "system/process/Output.h"

namespace {

XoInputSource* inputSource = nullptr;

// Catches exceptions from modules, so that they can't end the host and lose unsaved drawings.
template <class Work>
void guarded(const Work& work) {
    try {
        work();
    } catch (const std::exception& problem) {
        xoutPrintf(L"\nFailed: %s\n", problem.what());
    }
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
    XoEdCommandRunner& runner = xoedCommandRunner();
    while (!m_quits) {
        pump();
        const bool hasWorked = idle();
        if (m_quits || !inputSource)
            return;
        const XoIdleInput input = inputSource->takeAtIdle(xoapDocManager()->curDocument());
        switch (input.kind) {
            case XoIdleInput::UsedUp:
                if (!hasWorked && m_expressions.empty() && m_posted.empty())
                    return;
                break;
            case XoIdleInput::Done:
                break;
            case XoIdleInput::Item:
                runner.runTyped(input.text);
                break;
            case XoIdleInput::Enter:
                runner.repeatLast();
                break;
        }
        m_wasBusy |= input.kind == XoIdleInput::Item || input.kind == XoIdleInput::Enter;
    }
}

// Runs only the work that is queued at the start, so that input is still read if the work queues more of its kind.
bool XoHostLoop::idle() {
    XoApDocManager& documents = *xoapDocManager();
    if (XoApDocument* document = documents.curDocument(); document && std::exchange(m_wasBusy, false) && inputSource)
        inputSource->quiescent(*document);
    for (const IdleCallback callback : std::vector(m_idleCallbacks))
        if (std::find(m_idleCallbacks.begin(), m_idleCallbacks.end(), callback) != m_idleCallbacks.end())
            guarded(callback);

    size_t expressions = m_expressions.size();
    size_t posted = m_posted.size();
    const bool hasWork = expressions + posted > 0;
    for (; expressions > 0 && !m_expressions.empty(); --expressions) {
        const Expression expression = std::move(m_expressions.front());
        m_expressions.pop_front();
        XoApDocument* const former = documents.curDocument();
        documents.setCurDocument(expression.document);
        xoedCommandRunner().runLisp(expression.text);
        documents.setCurDocument(former);
    }
    for (; posted > 0 && !m_posted.empty(); --posted) {
        std::function<void()> work = std::move(m_posted.front());
        m_posted.pop_front();
        guarded([&] {
            documents.executeInApplicationContext([](void* data) { (*static_cast<std::function<void()>*>(data))(); },
                                                  &work);
        });
    }
    m_wasBusy |= hasWork;
    return hasWork;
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
    m_posted.push_back(std::move(work));
}

void XoHostLoop::documentGone(const XoApDocument* document) {
    std::erase_if(m_expressions, [&](const Expression& expression) { return expression.document == document; });
}

std::vector<std::wstring> XoHostLoop::removeThoseOf(const XoRxLibraryRange& library) {
    const size_t callbacks = std::erase_if(m_idleCallbacks, [&](IdleCallback callback) {
        return library.contains(reinterpret_cast<const void*>(callback));
    });
    const size_t posted = std::erase_if(m_posted, [&](const auto& work) { return library.contains(work); });
    std::vector<std::wstring> removed(callbacks, L"an idle callback");
    removed.resize(callbacks + posted, L"posted work");
    return removed;
}

void XoHostLoop::reset() {
    *this = {};
}
