/*
 * Shows a picture beside the cursor for the lifetime of an object. Both constructors convert a
 * bitmap to an image and offer it to the host; the host's answer decides whether the destructor
 * has anything to remove.
 */
#include "grips/SupplementCursorBitmap.h"

#include "base/app/Application.h"
#include "host/ed/WinMsg.h"
#include "util/images/Bitmaps.h"

ZelSupplementCursorBitmap::ZelSupplementCursorBitmap(const CBitmap* bitmap)
    : m_image(Zelu::bitmapToImage(bitmap)), m_isShown(xoedAddSupplementalCursorImage(m_image.get(), 0)) {}

ZelSupplementCursorBitmap::ZelSupplementCursorBitmap(int32_t number, XoResourceModule* resources) {
    const CBitmap bitmap = load(number, resources);
    m_image = Zelu::bitmapToImage(&bitmap);
    m_isShown = xoedAddSupplementalCursorImage(m_image.get(), 0);
}

ZelSupplementCursorBitmap::~ZelSupplementCursorBitmap() {
    // The host was given a raw pointer. The image is a member, so it still exists here and is
    // freed only after this call.
    if (m_isShown)
        xoedRemoveSupplementalCursorImage(m_image.get());
}

bool ZelSupplementCursorBitmap::areWanted() {
    const ZelRegistryInfo* const settings = zelBaseAppSettings();
    return settings && settings->getBool(L"Editor", L"CursorBadges", true);
}

CBitmap ZelSupplementCursorBitmap::load(int32_t number, XoResourceModule* resources) {
    // The search begins at the current module, so the given one is current just for the lookup.
    XoResourceModule* const former = XoResourceModule::setCurrent(resources);
    const XoResourceModule* const holder = XoResourceModule::findModuleOf(XoResourceModule::Kind::Bitmap, number);
    XoResourceModule::setCurrent(former);
    return holder ? holder->loadBitmap(number) : CBitmap();
}
