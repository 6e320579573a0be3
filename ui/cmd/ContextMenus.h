// The handlers from which the host gets context menus: one for all drawing objects, and one for the default menu of an
// application.
#pragma once

#include "host/ed/UiContext.h"

class ZelAppQpo;

class ZelEdUiContext : public XoEdUIContext {
    XO_CLASS(ZelEdUiContext)

public:
    ZelEdUiContext();
    ~ZelEdUiContext() override;
    CMenu* getMenuContext(const XoRxClass*, const XoDbObjectIdArray& ids,
                          const XoArray<XoDbFullSubentPath>& subentities) override;
    CMenu* getMenuContext(const XoRxClass*, const XoDbObjectIdArray& ids) override;
    void onCommand(uint32_t command) override;

private:
    CMenu* keep(CMenu* menu);
    std::unique_ptr<CMenu> m_menu;  // the menu that the host got last; it doesn't own it
};

XoRxObject* makeZelEdUiContext();

class ZelEdUiContextApp : public XoEdUIContext {
public:
    explicit ZelEdUiContextApp(ZelAppQpo* application);
    ~ZelEdUiContextApp() override;
    using XoEdUIContext::getMenuContext;
    CMenu* getMenuContext(const XoRxClass*, const XoDbObjectIdArray& ids) override;
    void onCommand(uint32_t command) override;

private:
    ZelAppQpo* m_application;
    std::unique_ptr<CMenu> m_menu;
};
