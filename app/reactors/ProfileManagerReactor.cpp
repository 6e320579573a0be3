// Has the system tools read the user's settings again when the user switches to another host profile.
#include "app/Components.h"
#include "base/app/SystemTools.h"
#include "host/ap/ProfileManager.h"

class ZelCoreProfileManagerReactor : public XoApProfileManagerReactor {
public:
    ZelCoreProfileManagerReactor() {
        if (XoApProfileManager* profiles = xoapProfileManager())
            profiles->addReactor(this);
        ZelSystemTools::refreshProfile(true, 0);
    }
    ~ZelCoreProfileManagerReactor() override { ZelSystemTools::refreshProfile(false, 0); }

    void currentProfileChanged(const wchar_t*) override { ZelSystemTools::refreshProfile(true, 0); }
};

std::shared_ptr<ZelCoreProfileManagerReactor> newProfileManagerReactor() {
    return std::make_shared<ZelCoreProfileManagerReactor>();
}
