#include "profiles/monitors/ProfileMonitor.h"

#include "base/display/StreamXoGi.h"
#include "base/geometry/Profile.h"
#include "base/grip/WinMessageHandler.h"
#include "host/ap/DocumentManager.h"
#include "host/db/Database.h"
#include "profiles/grips/ProfileGripTexts.h"
#include "util/ClassAnnouncement.h"
#include "util/text/CoreTexts.h"
#include "util/view/Coordinates.h"

using Volo::ErrorStatus;

ZEL_CORE_CLASS_BODY(ZelPointMonitorProfile, XoEdInputPointMonitor, nullptr)
ZEL_CORE_CLASS_BODY(ZelPointMonitorProfileVertexAddRemove, ZelPointMonitorProfile, nullptr)

namespace {
constexpr int kRed = 1, kGreen = 3;
}  // namespace

ZelPointMonitorProfile::ZelPointMonitorProfile() : m_invalidTip(zelText(ZelProfileGripText::kInvalidOutline)) {
    attach();
}
ZelPointMonitorProfile::~ZelPointMonitorProfile() {
    detach();
}

void ZelPointMonitorProfile::attach() {
    if (m_document)
        return;
    m_document = xoapDocManager()->curDocument();
    if (!m_document)
        return;
    m_document->inputPointManager()->addPointMonitor(this);
    m_document->inputPointManager()->forcePicking(true);
}
void ZelPointMonitorProfile::detach() {
    if (!m_document)
        return;
    m_document->inputPointManager()->removePointMonitor(this);
    m_document->inputPointManager()->forcePicking(false);
    m_document = nullptr;
}

ErrorStatus ZelPointMonitorProfile::monitorInputPoint(const XoEdInputPoint& input,
                                                      XoEdInputPointMonitorResult& result) {
    std::unique_ptr<ZelGeProfile> profile =
        input.drawContext() ? previewProfile(toProfilePoint(input.rawPoint())) : nullptr;
    if (!profile)
        return ErrorStatus::Ok;
    const bool isValid = profile->isValid();
    if (!isValid)
        result.setAdditionalTooltipString(m_invalidTip.c_str());
    if (auto simpler = profile->displayCopy(Zelu::pixelSize()))
        profile = std::move(simpler);

    ZelStreamXoGi stream(xodbWorkingDatabase(), input.drawContext());
    stream.pushColor(isValid ? kGreen : kRed);
    stream.pushModelTransform(m_profileToWorld);
    profile->draw(stream);
    stream.popModelTransform();
    stream.popColor();
    return ErrorStatus::Ok;
}

std::unique_ptr<ZelGeProfile> ZelPointMonitorProfileVertexAddRemove::previewProfile(const XoGePoint2d& point) {
    const bool isRemoving = Zel::isKeyDownShift() || Zel::isKeyDownControl();
    const auto change = isRemoving ? &ZelGeProfile::removeVertexIfNearer : &ZelGeProfile::addVertexIfNearer;
    double best = std::numeric_limits<double>::max();
    std::unique_ptr<ZelGeProfile> preview;
    for (const ZelGeProfile* const candidate : candidateProfiles()) {
        auto copy = candidate ? std::make_unique<ZelGeProfile>(*candidate) : nullptr;
        if (copy && (copy.get()->*change)(point, best))
            preview = std::move(copy);
    }
    return preview;
}
