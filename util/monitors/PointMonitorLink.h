#pragma once

class XoApDocument;
class XoEdInputPointMonitor;

// Attaches a monitor to the current document for the length of a scope. The monitor is notified of each cursor position
// and the objects there. Does nothing if there is no document.
class ZelPointMonitorLink {
public:
    explicit ZelPointMonitorLink(XoEdInputPointMonitor& monitor);
    ~ZelPointMonitorLink();
    ZelPointMonitorLink(const ZelPointMonitorLink&) = delete;
    ZelPointMonitorLink& operator=(const ZelPointMonitorLink&) = delete;

private:
    XoEdInputPointMonitor& m_monitor;
    XoApDocument* m_document;
};
