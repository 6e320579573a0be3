// The menu in which the user picks a display configuration for the current view.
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
    // Lists the drawing's display configurations and checks the current one. On the sheet of a layout, first asks for
    // the viewports; otherwise, the menu applies to the current viewport. Returns false if the user cancels or there
    // are no configurations.
    bool fill();
    // Applies the picked configuration and returns 1. Returns 0 without a change if the menu was dismissed, for the
    // item that stands for different configurations, and if the configuration no longer exists.
    int onCommand(int32_t item);

    // Compares with the drawing's configuration in model space, and with that of the first viewport on a layout.
    bool isCurrent(XoDbObjectId configuration) const;
    bool isVarying() const;  // whether the viewports have different configurations
    void refresh();          // redraws the objects that depend on configurations

private:
    void add(const ZelRmCString& text, bool isChecked);
    bool isFilledForLayout() const { return !m_viewports.isEmpty() && !m_viewports.front().isNull(); }

    XoDbObjectIdArray m_viewports;  // a null id means model space
    int32_t m_lastItem = 0;
};
