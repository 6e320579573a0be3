// Called only by other modules.
// Small pictures beside the cursor, of which one is shown at a time.
#pragma once

#include <span>

#include "base/grip/WinMessageHandler.h"
#include "grips/SupplementCursorBitmap.h"

class ZelCursorBadgeSet {
public:
    static constexpr int kNoBadge = -1;

    // Bitmaps that cannot be loaded are left out. Throws std::invalid_argument if none is left. Shows no badge yet.
    ZelCursorBadgeSet(std::span<const int32_t> bitmapIds, XoResourceModule* resources);

    int count() const { return static_cast<int>(m_bitmaps.size()); }
    int currentIndex() const { return m_current; }
    bool select(int index);  // Returns false for an index outside the set.
    bool next() { return select((m_current + 1) % count()); }
    bool previous() { return select(m_current > 0 ? m_current - 1 : count() - 1); }

private:
    std::vector<CBitmap> m_bitmaps;
    int m_current = kNoBadge;
    std::unique_ptr<ZelSupplementCursorBitmap> m_badge;
};

// Steps to the next badge whenever a key is released.
class ZelCursorBadgeMessageHandler : public ZelWinMessageHandler {
public:
    ZelCursorBadgeMessageHandler(ZelCursorBadgeSet& badges, int32_t key) : m_badges(badges), m_key(key) {}
    void handleMessage(const XoWindowMessage* message) override;

private:
    ZelCursorBadgeSet& m_badges;
    int32_t m_key;
};
