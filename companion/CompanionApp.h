// Plays the sibling libraries of the product: what they do to the core library while the host starts and while drawings
// come. Without it the core library keeps most of its command groups back.
#pragma once

#include "app/AppQpo.h"

class ZelCompanionApp : public ZelAppQpo {
    XO_CLASS(ZelCompanionApp)

public:
    explicit ZelCompanionApp(void* appId);
    ~ZelCompanionApp() override;

    Volo::ErrorStatus init() override;
    Volo::ErrorStatus unload() override;
    void requiredBaseModules(ZelRmCStringArray& names) override;
    void afterRegisterCommands() override;

private:
    struct HostLinks;
    std::unique_ptr<HostLinks> m_links;
};
