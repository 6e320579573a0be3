#include "host/ed/InputPoint.h"

#include "host/ed/InputContext.h"

XO_HOST_CLASS_BODY(XoEdInputPointMonitor, XoRxObject, nullptr, nullptr)
XO_HOST_CLASS_BODY(XoEdSubSelectFilter, XoRxObject, nullptr, nullptr)

XoEdInputPointManager::XoEdInputPointManager(XoApDocument* document) : m_document(document) {}
XoEdInputPointManager::~XoEdInputPointManager() = default;

void XoEdInputPointManager::addPointMonitor(XoEdInputPointMonitor* monitor) { m_monitors.add(monitor); }
void XoEdInputPointManager::removePointMonitor(XoEdInputPointMonitor* monitor) { m_monitors.remove(monitor); }
void XoEdInputPointManager::addInputContextReactor(XoEdInputContextReactor* reactor) { m_contextReactors.add(reactor); }
void XoEdInputPointManager::removeInputContextReactor(XoEdInputContextReactor* reactor) { m_contextReactors.remove(reactor); }
void XoEdInputPointManager::addSelectionFilter(XoEdSSGetFilter* filter) { m_selectionFilters.add(filter); }
void XoEdInputPointManager::removeSelectionFilter(XoEdSSGetFilter* filter) { m_selectionFilters.remove(filter); }
void XoEdInputPointManager::addSubSelectFilter(XoEdSubSelectFilter* filter) { m_subSelectFilters.add(filter); }
void XoEdInputPointManager::removeSubSelectFilter(XoEdSubSelectFilter* filter) { m_subSelectFilters.remove(filter); }

void XoEdInputPointManager::forcePicking(bool on) { m_forcedPicking = std::max(0, m_forcedPicking + (on ? 1 : -1)); }

void XoEdInputPointManager::runMonitors(const XoEdInputPoint& input) {
    m_tooltip.clear();
    m_monitors.notify([](XoEdInputPointMonitor& monitor) { monitor.mouseHasMoved(); });
    m_monitors.notify([&](XoEdInputPointMonitor& monitor) {
        XoEdInputPointMonitorResult result;
        monitor.monitorInputPoint(input, result);  // one that has nothing to say says so by its status
        const std::wstring& text = result.additionalTooltipString();
        if (!text.empty())
            m_tooltip += (m_tooltip.empty() ? L"" : L"\n") + text;
    });
}

void XoEdInputPointManager::notifyContext(const std::function<void(XoEdInputContextReactor&)>& notice) {
    m_contextReactors.notify(notice);
    m_selectionFilters.notify([&](XoEdSSGetFilter& filter) {
        if (!m_contextReactors.contains(&filter))
            notice(filter);
    });
}

void XoEdInputPointManager::askFilters(const std::function<void(XoEdSSGetFilter&)>& question) {
    m_selectionFilters.notify(question);
}
