#include "ui/cmd/ContextMenus.h"

#include "app/AppQpo.h"
#include "app/CoreServices.h"
#include "base/data/Access.h"
#include "host/db/SubentityPath.h"
#include "ui/cmd/CommandGroupManager.h"

// The application registers this function, so that the host can create the object.
XO_CLASS_BODY_NAMED(ZelEdUiContext, L"ZelEdUiContext", L"XoEdUiContext", &makeZelEdUiContext, 1, nullptr, nullptr)

XoRxObject* makeZelEdUiContext() {
    return new ZelEdUiContext;
}

ZelEdUiContext::ZelEdUiContext() = default;
ZelEdUiContext::~ZelEdUiContext() = default;

// If the new menu is empty, the previous one is kept.
CMenu* ZelEdUiContext::keep(CMenu* menu) {
    std::unique_ptr<CMenu> owned(menu);
    if (!owned || owned->count() == 0)
        return nullptr;
    m_menu = std::move(owned);
    return m_menu.get();
}

// The class that the host passes is that of a single object, so the common class is determined here.
CMenu* ZelEdUiContext::getMenuContext(const XoRxClass*, const XoDbObjectIdArray& ids,
                                      const XoArray<XoDbFullSubentPath>& subentities) {
    ZelUiCmdMgr* manager = zelCommandGroupManager();
    return manager ? keep(manager->buildPopUpMenu(Zel::commonClass(ids), ids, subentities)) : nullptr;
}

CMenu* ZelEdUiContext::getMenuContext(const XoRxClass*, const XoDbObjectIdArray& ids) {
    ZelUiCmdMgr* manager = zelCommandGroupManager();
    return manager ? keep(manager->buildPopUpMenu(Zel::commonClass(ids), ids)) : nullptr;
}

void ZelEdUiContext::onCommand(uint32_t command) {
    if (ZelUiCmdMgr* manager = zelCommandGroupManager())
        manager->onMenuCommand(command);
}

ZelEdUiContextApp::ZelEdUiContextApp(ZelAppQpo* application) : m_application(application) {}
ZelEdUiContextApp::~ZelEdUiContextApp() = default;

CMenu* ZelEdUiContextApp::getMenuContext(const XoRxClass*, const XoDbObjectIdArray&) {
    m_application->prepareAppMenu();
    std::unique_ptr<CMenu> menu(m_application->getAppMenu());
    if (!menu || menu->count() == 0)
        return nullptr;
    m_menu = std::move(menu);
    return m_menu.get();
}

void ZelEdUiContextApp::onCommand(uint32_t command) {
    m_application->onMenuCommand(static_cast<int32_t>(command));
}
