#pragma once

// How many objects of the two kinds an operating system would have to keep for this process. Bitmaps, icons and image
// lists are drawing objects; windows and menus are user objects.
enum class XoGuiKind { Drawing, User };

int xoGuiCount(XoGuiKind kind);
void xoChangeGuiCount(XoGuiKind kind, int change);

// A member of whatever takes one such object: counts it from construction to destruction.
template <XoGuiKind kind>
class XoGuiCounted {
public:
    XoGuiCounted() { xoChangeGuiCount(kind, 1); }
    XoGuiCounted(const XoGuiCounted&) : XoGuiCounted() {}
    XoGuiCounted& operator=(const XoGuiCounted&) { return *this; }
    ~XoGuiCounted() { xoChangeGuiCount(kind, -1); }
};
