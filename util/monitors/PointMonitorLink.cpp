/*
 * Registers the monitor and turns on forced picking in the constructor, and undoes both in the
 * destructor.
 */
#include "util/monitors/PointMonitorLink.h"

#include "host/ap/DocumentManager.h"
#include "host/ed/input/InputPoint.h"

ZelPointMonitorLink::ZelPointMonitorLink(XoEdInputPointMonitor& monitor)
    : m_monitor(monitor), m_document(xoapCurrentDocument()) {
    if (!m_document)
        return;
    m_document->inputPointManager()->addPointMonitor(&m_monitor);
    m_document->inputPointManager()->forcePicking(true);
}

ZelPointMonitorLink::~ZelPointMonitorLink() {
    // The document may have been closed during the scope, so the stored pointer is checked with
    // the manager before it is used.
    if (!m_document || !xoapDocManager() || !xoapDocManager()->isOpen(m_document))
        return;
    m_document->inputPointManager()->removePointMonitor(&m_monitor);
    m_document->inputPointManager()->forcePicking(false);
}
