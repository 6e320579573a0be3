// Highlights the face under the cursor for a ZelUiFaceSelector.
#pragma once

#include "base/display/FaceDisplay.h"
#include "base/grip/WinMessageHandler.h"
#include "graphics/faces/FaceRayPick.h"
#include "host/ed/input/InputPoint.h"
#include "util/documents/SysVarStack.h"
#include "util/monitors/PointMonitorLink.h"

class XoGiCommonDraw;
class ZelFaceSelectionMonitor;
class ZelUiFaceSelector;

// Switches the monitor to the neighbouring face when Tab is released. It listens in the working drawing while it lives.
class ZelFaceSelectionMessageHandler : public ZelWinMessageHandler {
public:
    explicit ZelFaceSelectionMessageHandler(ZelFaceSelectionMonitor& monitor);
    ~ZelFaceSelectionMessageHandler() override;
    ZelFaceSelectionMessageHandler(const ZelFaceSelectionMessageHandler&) = delete;
    ZelFaceSelectionMessageHandler& operator=(const ZelFaceSelectionMessageHandler&) = delete;

    void handleMessage(const XoWindowMessage* message) override;
    void nudgeCursor();  // Sends a mouse move, so that the host calls the monitor again.

private:
    ZelFaceSelectionMonitor& m_monitor;
    XoDbDatabase* m_database;
    int m_nudge = 1;  // In pixels; it alternates, so that the cursor does not drift.
};

// It monitors the current document, with forced picking, for as long as it lives.
class ZelFaceSelectionMonitor : public XoEdInputPointMonitor {
    XO_CLASS(ZelFaceSelectionMonitor)

public:
    explicit ZelFaceSelectionMonitor(ZelUiFaceSelector* owner) : m_owner(owner) {}

    Volo::ErrorStatus monitorInputPoint(const XoEdInputPoint& input, XoEdInputPointMonitorResult& result) override;

    // Without picked entities the last face stays highlighted.
    virtual void pickFace(const XoGePoint3d& point, const XoDbObjectIdArray& picked, XoGiCommonDraw* context);
    virtual void drawHighlight(XoGiCommonDraw* context);
    virtual void drawSelectedFaces(XoGiCommonDraw* context);  // Those that the owner has chosen.
    virtual void clear();
    std::vector<ZelPickedBody> collectPickedBodies(const XoDbObjectIdArray& picked) const;  // Those the owner accepts.
    void highlightFace(const Ostrel::Face* face);
    void resetDisplayObject() { m_display = ZelFaceDisplay(); }

    const ZelFaceOutline* highlight() const { return m_highlight ? &*m_highlight : nullptr; }
    XoDbObjectId entity() const { return m_hit ? m_hit->owner.entity : XoDbObjectId(); }

    // In edge mode the face with the edge nearest to the cursor is picked, and Tab changes to the other side of it.
    void setEdgeMode(bool on);
    virtual void installTabHandler();
    void removeTabHandler() { m_tabHandler.reset(); }
    // Changes to the face across the recorded edge. Returns false outside edge mode and on an open border.
    bool cycleFace();

    // Switch object snaps off while a face is picked, since they would pull the cursor's point off the face.
    void saveAndClearSnapModes() { m_variables.push(L"OSMODE", 0); }
    void restoreSnapModes() { m_variables.remove(L"OSMODE"); }

private:
    friend class ZelFaceSelectionMessageHandler;

    ZelUiFaceSelector* m_owner;
    ZelFaceDisplay m_display;
    std::optional<ZelFaceHit> m_hit;
    std::optional<ZelFaceOutline> m_highlight;
    ZelSysVarStack m_variables;
    bool m_isEdgeMode = false;
    int m_redrawCount = 0;  // Input points that only redraw the highlight instead of picking.
    std::unique_ptr<ZelFaceSelectionMessageHandler> m_tabHandler;
    ZelPointMonitorLink m_link{*this};
};
