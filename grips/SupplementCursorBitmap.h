// A small picture beside the cursor, a badge, that tells what a click would do.
#pragma once

#include <memory>

#include "system/resources/ResourceModule.h"

class ZelOwnedImage;

// Shown from construction to destruction. Without a picture, or when the host refuses it, nothing is shown.
class ZelSupplementCursorBitmap {
public:
    explicit ZelSupplementCursorBitmap(const CBitmap* bitmap);
    // By its number in the given module, or in any other when that one lacks it.
    ZelSupplementCursorBitmap(int32_t number, XoResourceModule* resources);
    ~ZelSupplementCursorBitmap();
    ZelSupplementCursorBitmap(const ZelSupplementCursorBitmap&) = delete;
    ZelSupplementCursorBitmap& operator=(const ZelSupplementCursorBitmap&) = delete;

    bool isShown() const { return m_isShown; }

    static bool areWanted();  // the user's setting; false while the base application doesn't run
    static CBitmap load(int32_t number, XoResourceModule* resources);  // empty without one

private:
    std::unique_ptr<ZelOwnedImage> m_image;
    bool m_isShown = false;
};
