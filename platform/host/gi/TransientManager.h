// Shows drawables on top of the drawing that are not part of it.
#pragma once

#include <memory>
#include <vector>

#include "system/text/Arrays.h"

class XoGiDrawable;
class XoGiRecorder;
class XoRxLibraryRange;

class XoGiTransientManager {
public:
    struct Shown {
        XoGiDrawable* drawable;
        int mode, subMode;
        XoArray<int> viewports;                       // numbers; empty for all, drawn as in the current one
        std::shared_ptr<const XoGiRecorder> picture;  // null after addUnchanging

        // Returns the picture. If there is none, it is drawn for the caller.
        std::shared_ptr<const XoGiRecorder> visiblePicture() const;
    };

    // Draws the drawable immediately. It must exist until it is erased. Returns false if it is null or already shown.
    bool add(XoGiDrawable* drawable, int mode, int subMode, const XoArray<int>& viewports);
    // Like add, for a drawable that always draws the same, in every view. It is drawn each time that its picture is
    // asked for, and not before: a picture of a million lines takes hundreds of megabytes.
    bool addUnchanging(XoGiDrawable* drawable, int mode, int subMode, const XoArray<int>& viewports);
    // Erases the drawable from the given viewports, or from all if the list is empty. A drawable that was added for all
    // viewports is always erased from all. Returns false if it was not shown there.
    bool erase(XoGiDrawable* drawable, const XoArray<int>& viewports);
    bool update(XoGiDrawable* drawable);  // draws it again, if there is a picture
    const std::vector<Shown>& shown() const { return m_shown; }
    size_t removeThoseOf(const XoRxLibraryRange& library);  // returns how many drawables those were

private:
    std::vector<Shown> m_shown;
};

// Returns null while transient graphics are switched off.
XoGiTransientManager* xogiGetTransientManager();
void xogiSwitchTransientGraphics(bool on);
