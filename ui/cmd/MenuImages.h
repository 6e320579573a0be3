// The pictures of one context menu's items, by item id.
#pragma once

#include <map>

#include "system/windows/Images.h"

class ZelUiCmdMenuImages {
public:
    static constexpr int kSize = 16;

    size_t count() const { return m_images.size(); }
    // Keeps a picture of the icon in the size of menus; `destroyIcon` deletes the icon when its picture was taken.
    // False for null and for an id that has one.
    bool addIcon(uint32_t item, XoIcon* icon, bool destroyIcon);
    bool remove(uint32_t item, bool deleteBitmap);  // false when there is none
    Gdiplus::Bitmap* find(uint32_t item) const;     // stays owned here; null when there is none

    static Gdiplus::Bitmap* makeBitmap(const XoIcon* icon);  // for the caller; null for null
    static Gdiplus::Bitmap* makeBitmapFromImage(Gdiplus::Bitmap* image);
    static bool deleteBitmap(Gdiplus::Bitmap* bitmap);  // false for null

    void takeAll(ZelUiCmdMenuImages& other);  // an id that is here already keeps its picture
    void clear() { m_images.clear(); }

private:
    std::map<uint32_t, std::unique_ptr<Gdiplus::Bitmap>> m_images;
};
