/*
 * Stores one owned bitmap per item id until it is removed, cleared or moved into another
 * collection by `takeAll`.
 */
#include "ui/cmd/MenuImages.h"

bool ZelUiCmdMenuImages::addIcon(uint32_t item, XoIcon* icon, bool destroyIcon) {
    if (!icon || m_images.contains(item))
        return false;
    m_images[item].reset(makeBitmap(icon));
    // The bitmap is a scaled copy, so the icon is no longer needed. If the call was refused above,
    // the icon still belongs to the caller.
    if (destroyIcon)
        delete icon;
    return true;
}

bool ZelUiCmdMenuImages::remove(uint32_t item, bool deleteBitmap) {
    const auto at = m_images.find(item);
    if (at == m_images.end())
        return false;
    if (!deleteBitmap)
        at->second.release();  // the caller owns it now
    m_images.erase(at);
    return true;
}

Gdiplus::Bitmap* ZelUiCmdMenuImages::find(uint32_t item) const {
    const auto at = m_images.find(item);
    return at == m_images.end() ? nullptr : at->second.get();
}

Gdiplus::Bitmap* ZelUiCmdMenuImages::makeBitmap(const XoIcon* icon) {
    return icon ? new Gdiplus::Bitmap(icon->image.scaledTo(kSize, kSize)) : nullptr;
}

Gdiplus::Bitmap* ZelUiCmdMenuImages::makeBitmapFromImage(Gdiplus::Bitmap* image) {
    return image ? new Gdiplus::Bitmap(*image->icon()) : nullptr;
}

bool ZelUiCmdMenuImages::deleteBitmap(Gdiplus::Bitmap* bitmap) {
    delete bitmap;
    return bitmap != nullptr;
}

void ZelUiCmdMenuImages::takeAll(ZelUiCmdMenuImages& other) {
    // Ids that exist here already keep their image; their rivals stay in `other` and are dropped
    // with it.
    m_images.merge(other.m_images);
    other.clear();
}
