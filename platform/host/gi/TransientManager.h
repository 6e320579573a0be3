// Drawables that are shown on top of the drawing without being part of it.
#pragma once

#include <memory>
#include <vector>

#include "system/text/Arrays.h"

class XoGiDrawable;
class XoGiRecorder;

class XoGiTransientManager {
public:
    struct Shown {
        XoGiDrawable* drawable;
        int mode, subMode;
        XoArray<int> viewports;  // numbers; empty: all, drawn as the current one shows it
        std::shared_ptr<const XoGiRecorder> picture;
    };

    // Draws the drawable at once; it must live until it is erased. False for null and for one that is shown already.
    bool add(XoGiDrawable* drawable, int mode, int subMode, const XoArray<int>& viewports);
    // From the given viewports, from all with an empty list; one shown in all goes entirely. False: it wasn't there.
    bool erase(XoGiDrawable* drawable, const XoArray<int>& viewports);
    bool update(XoGiDrawable* drawable);  // draws it again
    const std::vector<Shown>& shown() const { return m_shown; }

private:
    std::vector<Shown> m_shown;
};

// Null while transient graphics are switched off.
XoGiTransientManager* xogiGetTransientManager();
void xogiSwitchTransientGraphics(bool on);
