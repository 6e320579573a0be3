// What the host asks for context menus: one handler for all drawing objects, one for an application's default menu.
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
    std::unique_ptr<CMenu> m_menu;  // the one that the host got last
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
