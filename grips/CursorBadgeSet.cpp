/*
 * Holds the bitmaps of several cursor badges and shows one at a time, moving on to the next when a
 * key is released.
 */
#include "grips/CursorBadgeSet.h"

#include "util/windows/CursorMessages.h"

// Bitmaps that cannot be loaded are left out, so an index counts the loaded ones: if the second of
// three fails, the third has index 1.
ZelCursorBadgeSet::ZelCursorBadgeSet(std::span<const int32_t> bitmapIds, XoResourceModule* resources) {
    for (const int32_t id : bitmapIds)
        if (CBitmap bitmap = ZelSupplementCursorBitmap::load(static_cast<uint16_t>(id), resources); !bitmap.isEmpty())
            m_bitmaps.push_back(std::move(bitmap));
    if (m_bitmaps.empty())
        throw std::invalid_argument("none of the cursor badges can be loaded");
}

bool ZelCursorBadgeSet::select(int index) {
    if (index < 0 || index >= count())
        return false;
    if (index != m_current) {
        m_current = index;
        // Destroys the old badge first. The assignment alone would construct the new one while the
        // old one still exists.
        m_badge.reset();
        m_badge = std::make_unique<ZelSupplementCursorBitmap>(&m_bitmaps[static_cast<size_t>(index)]);
    }
    return true;
}

void ZelCursorBadgeMessageHandler::handleMessage(const XoWindowMessage* message) {
    if (!zelIsKeyRelease(message, m_key))
        return;
    m_badges.next();
    // The host redraws the cursor only when it moves, so move it by a pixel and back.
    CWnd* const view = VoloGetCurrentDwgView();
    CPoint cursor;
    if (!view || !GetCursorPos(&cursor))
        return;
    PostMessageW(view, WM_MOUSEMOVE, 0, zelMousePosition(*view, {cursor.x + 1, cursor.y}));
    PostMessageW(view, WM_MOUSEMOVE, 0, zelMousePosition(*view, cursor));
}
