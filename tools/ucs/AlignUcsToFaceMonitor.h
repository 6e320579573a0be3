// Finds the face of a solid object under the cursor, shows it filled, and derives a coordinate system that lies in it.
// It monitors the current document, with forced picking, for as long as it lives.
#pragma once

#include "base/display/FaceDisplay.h"
#include "graphics/faces/FaceRayPick.h"
#include "host/ed/input/InputPoint.h"
#include "util/documents/SysVarStack.h"
#include "util/monitors/PointMonitorLink.h"

class ZelAlignUcsToFaceMonitor : public XoEdInputPointMonitor {
    XO_CLASS(ZelAlignUcsToFaceMonitor)

public:
    Volo::ErrorStatus monitorInputPoint(const XoEdInputPoint& input, XoEdInputPointMonitorResult& result) override;

    // The owner brackets its point prompt with these.
    void saveAndClearOsmode() { m_variables.push(L"OSMODE", 0); }
    void restoreOsmode() { m_variables.remove(L"OSMODE"); }

    // The face under the cursor. Without one the profile is null and the rest has default values.
    const ZelGeProfile* faceProfile() const { return m_outline ? &m_outline->profile : nullptr; }
    // The face in its body, the object, and the point at which the line of sight meets the face; null without one.
    const ZelFaceHit* hit() const { return m_hit ? &*m_hit : nullptr; }
    XoGeMatrix3d faceCoordinateSystem() const { return m_outline ? m_outline->frame : XoGeMatrix3d(); }

    bool holdsFace = false;  // Keeps the present face instead of following the cursor.

private:
    void pickFace(const XoGePoint3d& cursor, const XoDbObjectIdArray& picked);

    std::optional<ZelFaceHit> m_hit;
    std::optional<ZelFaceOutline> m_outline;
    ZelFaceDisplay m_display;
    ZelSysVarStack m_variables;
    ZelPointMonitorLink m_link{*this};
};
