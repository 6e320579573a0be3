// The menu in which the user picks what the current view shows of the product's objects.
//
//   ZelRmConfigsCMenu menu;
//   if (menu.fill())
//       menu.onCommand(xoTrackPopupMenu(menu));
#pragma once

#include "host/db/ObjectId.h"
#include "system/resources/Menu.h"

class ZelDisplayManager;

class ZelRmConfigsCMenu : public ZelRmCMenu {
public:
    // Lists the drawing's display configurations and checks the one in use. On the sheet of a layout the user is asked
    // for viewports first; else the menu works on the current one. False when he gives up, and without configurations.
    bool fill();
    // Applies the picked item: 1 when the views have it now. 0, and nothing changed, for a dismissed menu, the item
    // that stands for different configurations, and a name that is gone.
    int onCommand(int32_t item);

    // In model space the drawing's configuration, else that of the first viewport.
    bool isCurrent(XoDbObjectId configuration) const;
    bool isVarying() const;  // the viewports have different ones
    void refresh();          // draws again what depends on them

private:
    void add(const ZelRmCString& text, bool isChecked);
    bool isFilledForLayout() const { return !m_viewports.isEmpty() && !m_viewports.front().isNull(); }

    XoDbObjectIdArray m_viewports;  // a null id: model space
    int32_t m_lastItem = 0;
};
