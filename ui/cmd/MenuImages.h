// The pictures of one context menu's items, by item id.
#pragma once

#include <map>

#include "system/windows/Images.h"

class ZelUiCmdMenuImages {
public:
    static constexpr int kSize = 16;

    size_t count() const { return m_images.size(); }
    // Stores a picture of the icon, scaled to the size for menus, and deletes the icon afterwards if `destroyIcon` is
    // set. Returns false for null, and for an id that already has a picture.
    bool addIcon(uint32_t item, XoIcon* icon, bool destroyIcon);
    bool remove(uint32_t item, bool deleteBitmap);  // false if there is none
    Gdiplus::Bitmap* find(uint32_t item) const;     // still owned by this object; null if there is none

    static Gdiplus::Bitmap* makeBitmap(const XoIcon* icon);  // owned by the caller; null for null
    static Gdiplus::Bitmap* makeBitmapFromImage(Gdiplus::Bitmap* image);
    static bool deleteBitmap(Gdiplus::Bitmap* bitmap);  // false for null

    void takeAll(ZelUiCmdMenuImages& other);  // ids that already have a picture here keep it
    void clear() { m_images.clear(); }

private:
    std::map<uint32_t, std::unique_ptr<Gdiplus::Bitmap>> m_images;
};
