#include "host/rx/ReactorList.h"

#include <algorithm>
#include <unordered_set>

#include "host/rx/CaughtException.h"
#include "host/rx/LibraryRange.h"
#include "system/process/Failures.h"
#include "system/process/Memory.h"

namespace {

// The lists that are not empty. Never destroyed, because lists in other libraries can outlive this library's statics.
std::unordered_set<XoReactorListBase*>& listsInUse() {
    static auto* lists = new std::unordered_set<XoReactorListBase*>;
    return *lists;
}

void reportProblem(const std::wstring& problem) {
    xoutReportFailure(L"\nFailed: " + problem + L"\n");
}

std::vector<XoReactorFailureHandler> failureHandlers{&reportProblem};  // The last one is used.
const XoRxLeftoverCheck kForgetsHandlers(L"a handler for failures of reactors", [](const XoRxLibraryRange& library) {
    return library.eraseFrom(failureHandlers);
});

}  // namespace

void xorxSetReactorFailureHandler(XoReactorFailureHandler handler) {
    if (handler) {
        failureHandlers.push_back(handler);
        return;
    }
    const auto host = XoRxLibraryRange::around(reinterpret_cast<const void*>(&reportProblem));
    std::erase_if(failureHandlers, [&](XoReactorFailureHandler one) { return !host.owns(one); });
}

void xorxBreakOffCommand() {
    failureHandlers.back()(xoutCaughtProblem());
}

void XoReactorListBase::handleException() {
    xorxBreakOffCommand();
}

bool XoListedReactor::takeVeto() {
    return std::exchange(m_vetoed, false);
}

XoListedReactor::~XoListedReactor() {
    while (!m_lists.empty())
        m_lists.back()->remove(this);
}

XoReactorListBase::~XoReactorListBase() {
    for (XoListedReactor* reactor : m_reactors)
        if (reactor)
            std::erase(reactor->m_lists, this);
    listsInUse().erase(this);
}

bool XoReactorListBase::contains(const XoListedReactor* reactor) const {
    return reactor && std::find(m_reactors.begin(), m_reactors.end(), reactor) != m_reactors.end();
}

bool XoReactorListBase::add(XoListedReactor* reactor) {
    if (!reactor || contains(reactor))
        return false;
    const XoMemoryReserve::Scope memory(XoMemoryReserve::Use::Allowed);
    if (m_count++ == 0)
        listsInUse().insert(this);
    m_reactors.push_back(reactor);
    reactor->m_lists.push_back(this);
    return true;
}

bool XoReactorListBase::remove(XoListedReactor* reactor) {
    const auto at = std::find(m_reactors.begin(), m_reactors.end(), reactor);
    if (!reactor || at == m_reactors.end())
        return false;
    std::erase(reactor->m_lists, this);
    drop(at - m_reactors.begin());
    return true;
}

void XoReactorListBase::drop(size_t index) {
    if (m_walks > 0)
        m_reactors[index] = nullptr;
    else
        m_reactors.erase(m_reactors.begin() + index);
    if (--m_count == 0)
        listsInUse().erase(this);
}

void XoReactorListBase::sweep(const std::function<bool(const void*)>& isStale, const std::function<void()>& found) {
    const auto lists = std::vector<XoReactorListBase*>(listsInUse().begin(), listsInUse().end());
    for (XoReactorListBase* list : lists)
        for (size_t i = list->m_reactors.size(); i-- > 0;)
            if (list->m_reactors[i] && isStale(list->m_reactors[i])) {
                list->drop(i);
                found();
            }
}

XoReactorListBase::Walk::~Walk() {
    if (--m_list.m_walks == 0)
        std::erase(m_list.m_reactors, nullptr);
}

XoListedReactor* XoReactorListBase::Walk::next() {
    while (m_at < m_end)
        if (XoListedReactor* reactor = m_list.m_reactors[m_at++])
            return reactor;
    return nullptr;
}
