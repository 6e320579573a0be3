#pragma once

// Counts the operating-system resources that this process would use on a system with windows. Bitmaps, palettes, icons
// and image lists are drawing objects; windows, menus and icons are user objects.
enum class XoGuiKind { Drawing, User };

int xoGuiCount(XoGuiKind kind);
void xoChangeGuiCount(XoGuiKind kind, int change);

// A class that represents such a resource has a member of this type, which counts it from construction to destruction.
template <XoGuiKind kind>
class XoGuiCounted {
public:
    XoGuiCounted() { xoChangeGuiCount(kind, 1); }
    XoGuiCounted(const XoGuiCounted&) : XoGuiCounted() {}
    XoGuiCounted& operator=(const XoGuiCounted&) { return *this; }
    ~XoGuiCounted() { xoChangeGuiCount(kind, -1); }
};
