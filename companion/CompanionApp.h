// Stands in for the other modules of the product. It does what they do with the core library when the host starts and
// when drawings are opened. Without it, the core library does not register most of its command groups.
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
