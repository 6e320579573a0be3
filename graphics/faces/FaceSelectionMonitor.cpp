/*
 * Picks a face at each input point and draws its highlight. monitorInputPoint either picks anew
 * through pickFace, which fills m_hit and then m_highlight, or only redraws the present highlight.
 * In edge mode, releasing Tab makes the message handler call cycleFace, which moves the hit across
 * its edge, and then send a mouse move to get the new highlight drawn. m_redrawCount links the two
 * paths, as it keeps the next input points from picking over the face that Tab chose.
 */
#include "graphics/faces/FaceSelectionMonitor.h"

#include "base/display/StreamXoGi.h"
#include "graphics/faces/FaceSelector.h"
#include "host/db/Database.h"
#include "host/gs/Screen.h"
#include "util/ClassAnnouncement.h"
#include "util/monitors/WinMessages.h"
#include "util/windows/CursorMessages.h"

ZEL_CORE_CLASS_BODY(ZelFaceSelectionMonitor, XoEdInputPointMonitor, nullptr)

namespace {

constexpr int kHighlightColor = 1;
constexpr int kRedrawsAfterTab = 2;  // The nudge itself, and the move that follows it.

}  // namespace

// --- The Tab key ---

ZelFaceSelectionMessageHandler::ZelFaceSelectionMessageHandler(ZelFaceSelectionMonitor& monitor)
    : m_monitor(monitor), m_database(xodbWorkingDatabase()) {
    Zelu::addWinMessageHandler(m_database, this);
}

ZelFaceSelectionMessageHandler::~ZelFaceSelectionMessageHandler() {
    // Uses the database stored at registration, because the working database may have changed
    // since then.
    Zelu::removeWinMessageHandler(m_database, this);
}

void ZelFaceSelectionMessageHandler::handleMessage(const XoWindowMessage* message) {
    if (!zelIsKeyRelease(message, kXoEdTabKey) || !m_monitor.cycleFace())
        return;
    // Must be set before the nudge, since SendMessageW returns only after the mouse move has been
    // handled.
    m_monitor.m_redrawCount = kRedrawsAfterTab;
    nudgeCursor();
    xoedUpdateDisplay();
}

void ZelFaceSelectionMessageHandler::nudgeCursor() {
    CWnd* const view = VoloGetCurrentDwgView();
    CPoint cursor;
    if (!view || !GetCursorPos(&cursor))
        return;
    CWnd* const formerFocus = view->setFocus();
    // Only the message is offset, the real cursor stays put. With the cursor at (400, 300), one
    // Tab uses (401, 301) and the next (399, 299).
    SendMessageW(view, WM_MOUSEMOVE, 0, zelMousePosition(*view, {cursor.x + m_nudge, cursor.y + m_nudge}));
    if (formerFocus)
        formerFocus->setFocus();
    m_nudge = -m_nudge;
}

void ZelFaceSelectionMonitor::setEdgeMode(bool on) {
    m_isEdgeMode = on;
    if (on)
        installTabHandler();
    else
        removeTabHandler();
}

void ZelFaceSelectionMonitor::installTabHandler() {
    if (!m_tabHandler)
        m_tabHandler = std::make_unique<ZelFaceSelectionMessageHandler>(*this);
}

bool ZelFaceSelectionMonitor::cycleFace() {
    // A hit from nearestFace has no edge, so one that was picked before edge mode was switched on
    // cannot be cycled.
    if (!m_isEdgeMode || !m_hit || !m_hit->edge || !m_hit->edge->partner())
        return false;
    m_hit->edge = m_hit->edge->partner();
    m_hit->face = m_hit->edge->face();
    highlightFace(m_hit->face);
    return true;
}

// --- Following the cursor ---

Volo::ErrorStatus ZelFaceSelectionMonitor::monitorInputPoint(const XoEdInputPoint& input,
                                                             XoEdInputPointMonitorResult&) {
    // Returning here also leaves m_redrawCount alone, so a point that cannot be drawn does not use
    // up a redraw.
    if (!input.drawContext())
        return Volo::ErrorStatus::Ok;
    if (m_owner)
        m_owner->drawChosenOutlines(kHighlightColor);
    // After Tab the count goes 2, 1, 0 over two redraws, and the third point picks again. Without
    // a highlight the count is dropped at once.
    if (m_highlight && m_redrawCount > 0) {
        --m_redrawCount;
        drawHighlight(input.drawContext());
    } else {
        m_redrawCount = 0;
        pickFace(input.computedPoint(), input.pickedEntities(), input.drawContext());
    }
    return Volo::ErrorStatus::Ok;
}

std::vector<ZelPickedBody> ZelFaceSelectionMonitor::collectPickedBodies(const XoDbObjectIdArray& picked) const {
    XoDbObjectIdArray accepted;
    // An entity may be listed more than once, but gives only one body. Without an owner, every
    // entity is accepted.
    for (const XoDbObjectId id : picked)
        if (!accepted.contains(id) && (!m_owner || m_owner->acceptEntity(id)))
            accepted.append(id);
    return ZelFaceRayPick::bodiesOf(accepted);
}

void ZelFaceSelectionMonitor::pickFace(const XoGePoint3d& point, const XoDbObjectIdArray& picked,
                                       XoGiCommonDraw* context) {
    if (!picked.isEmpty()) {
        clear();
        const std::vector<ZelPickedBody> bodies = collectPickedBodies(picked);
        m_hit = m_isEdgeMode ? ZelFaceRayPick::faceWithNearestEdge(bodies, point)
                             : ZelFaceRayPick::nearestFace(bodies, point);
        // The face belongs to the body inside m_hit, so the hit has to be stored first. If nothing
        // was hit, the old highlight goes.
        highlightFace(m_hit ? m_hit->face : nullptr);
    }
    drawHighlight(context);
}

void ZelFaceSelectionMonitor::highlightFace(const Ostrel::Face* face) {
    // The outline can be missing even for a hit, when the face's first loop fits no plane. Then
    // nothing is drawn, and the selector has nothing to add.
    m_highlight = face ? ZelFaceOutline::of(*face) : std::nullopt;
}

void ZelFaceSelectionMonitor::clear() {
    m_highlight.reset();
    m_hit.reset();
}

void ZelFaceSelectionMonitor::drawHighlight(XoGiCommonDraw* context) {
    if (!m_highlight)
        return;
    ZelStreamXoGi stream(xodbWorkingDatabase(), context);
    stream.pushColor(kHighlightColor);
    m_highlight->draw(stream, m_display);
}

void ZelFaceSelectionMonitor::drawSelectedFaces(XoGiCommonDraw* context) {
    if (!m_owner)
        return;
    ZelStreamXoGi stream(xodbWorkingDatabase(), context);
    stream.pushColor(kHighlightColor);
    for (const ZelSelectedFaceInfo& face : m_owner->chosenFaces())
        face.draw(stream, m_display);
}
