// Called only by other modules.
// Previews of the profile that a click at the cursor would make.
#pragma once

#include <memory>

#include "host/ed/input/InputPoint.h"
#include "host/ge/Matrix3d.h"
#include "system/text/Text.h"

class ZelGeProfile;

// Draws the preview in green, or in red and with a tooltip if the profile is not valid.
class ZelPointMonitorProfile : public XoEdInputPointMonitor {
    XO_CLASS(ZelPointMonitorProfile)

public:
    ZelPointMonitorProfile();  // attaches the monitor
    ~ZelPointMonitorProfile() override;

    Volo::ErrorStatus monitorInputPoint(const XoEdInputPoint& input, XoEdInputPointMonitorResult& result) override;
    virtual XoGePoint2d toProfilePoint(const XoGePoint3d& worldPoint) = 0;
    virtual void setTransform(const XoGeMatrix3d& profileToWorld) { m_profileToWorld = profileToWorld; }
    virtual std::unique_ptr<ZelGeProfile> previewProfile(const XoGePoint2d& point) = 0;  // null if there is no preview

    void attach();  // to the current document, with forced picking
    void detach();

private:
    XoApDocument* m_document = nullptr;  // null while detached
    ZelRmCString m_invalidTip;
    XoGeMatrix3d m_profileToWorld;
};

// Previews a profile with a new vertex at the cursor or, while Shift or Ctrl is held, without the nearest vertex. Of
// several profiles, the one nearest to the cursor is changed.
class ZelPointMonitorProfileVertexAddRemove : public ZelPointMonitorProfile {
    XO_CLASS(ZelPointMonitorProfileVertexAddRemove)

public:
    std::unique_ptr<ZelGeProfile> previewProfile(const XoGePoint2d& point) override;
    virtual std::vector<const ZelGeProfile*> candidateProfiles() = 0;  // null elements are skipped
};
