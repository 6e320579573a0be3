// A badge: a small picture beside the cursor that shows what a click would do.
#pragma once

#include <memory>

#include "system/resources/ResourceModule.h"

class ZelOwnedImage;

// The badge is shown for as long as the object exists. Nothing is shown if there is no picture or the host rejects it.
class ZelSupplementCursorBitmap {
public:
    explicit ZelSupplementCursorBitmap(const CBitmap* bitmap);
    // Loads the bitmap with this number from the given module, or from any other if that module has none.
    ZelSupplementCursorBitmap(int32_t number, XoResourceModule* resources);
    ~ZelSupplementCursorBitmap();
    ZelSupplementCursorBitmap(const ZelSupplementCursorBitmap&) = delete;
    ZelSupplementCursorBitmap& operator=(const ZelSupplementCursorBitmap&) = delete;

    bool isShown() const { return m_isShown; }

    static bool areWanted();  // whether the user wants badges; false if the base application isn't running
    static CBitmap load(int32_t number, XoResourceModule* resources);  // empty if there is none

private:
    std::unique_ptr<ZelOwnedImage> m_image;
    bool m_isShown = false;
};
