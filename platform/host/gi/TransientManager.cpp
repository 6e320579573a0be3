/*
 * Keeps a list of drawables that are shown beside the drawing, in the order in which they were
 * added. Each entry has either a stored picture, made when it is added and again by update, or
 * none, in which case visiblePicture records one for its caller. All pictures are made by
 * pictureOf, which takes the current database and views from XoGiSurroundings. The drawables are
 * found by address and not owned here.
 */
#include "host/gi/TransientManager.h"

#include "host/gi/DrawRecorder.h"
#include "host/rx/LibraryRange.h"

static bool areTransientsOn = true;

static std::shared_ptr<const XoGiRecorder> pictureOf(XoGiDrawable* drawable, const XoArray<int>& viewports) {
    const auto& surroundings = XoGiSurroundings::get();
    const auto picture = std::make_shared<XoGiRecorder>(surroundings.currentDatabase());
    // Viewports {2, 3} put the strokes of both views into one picture; an empty list draws once,
    // for number 0.
    for (const int number : viewports.isEmpty() ? XoArray<int>{0} : viewports) {
        picture->setView(surroundings.viewInfo(number));
        picture->draw(drawable);
    }
    return picture;
}

static auto findShown(std::vector<XoGiTransientManager::Shown>& list, const XoGiDrawable* drawable) {
    return std::find_if(list.begin(), list.end(), [&](const auto& shown) { return shown.drawable == drawable; });
}

std::shared_ptr<const XoGiRecorder> XoGiTransientManager::Shown::visiblePicture() const {
    return picture ? picture : pictureOf(drawable, viewports);
}

bool XoGiTransientManager::add(XoGiDrawable* drawable, int mode, int subMode, const XoArray<int>& viewports) {
    if (!drawable || findShown(m_shown, drawable) != m_shown.end())
        return false;
    m_shown.push_back({drawable, mode, subMode, viewports, pictureOf(drawable, viewports)});
    return true;
}

bool XoGiTransientManager::addUnchanging(XoGiDrawable* drawable, int mode, int subMode, const XoArray<int>& viewports) {
    if (!drawable || findShown(m_shown, drawable) != m_shown.end())
        return false;
    m_shown.push_back({drawable, mode, subMode, viewports, nullptr});
    return true;
}

bool XoGiTransientManager::erase(XoGiDrawable* drawable, const XoArray<int>& viewports) {
    const auto shown = findShown(m_shown, drawable);
    if (shown == m_shown.end())
        return false;
    // An entry for all viewports has no numbers to remove, so any request erases it whole. With
    // {2, 3}, erasing {3} leaves {2}, and erasing {2} then removes the entry.
    bool wasThere = viewports.isEmpty() || shown->viewports.isEmpty();
    for (const int number : viewports)
        wasThere |= shown->viewports.remove(number);
    if (viewports.isEmpty() || shown->viewports.isEmpty())
        m_shown.erase(shown);
    return wasThere;
}

bool XoGiTransientManager::update(XoGiDrawable* drawable) {
    const auto shown = findShown(m_shown, drawable);
    if (shown == m_shown.end())
        return false;
    if (shown->picture)
        shown->picture = pictureOf(drawable, shown->viewports);
    return true;
}

size_t XoGiTransientManager::removeThoseOf(const XoRxLibraryRange& library) {
    return library.eraseFrom(m_shown, &Shown::drawable);
}

XoGiTransientManager* xogiGetTransientManager() {
    // The manager outlives switching off: its list is kept and is there again after switching on.
    static XoGiTransientManager manager;
    return areTransientsOn ? &manager : nullptr;
}

void xogiSwitchTransientGraphics(bool on) {
    areTransientsOn = on;
}
