#pragma once

class XoApDocument;
class XoEdInputPointMonitor;

// Tells a monitor every place of the cursor in the document that is current now, with the objects under it, until its
// own end. Without a document it does nothing.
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
