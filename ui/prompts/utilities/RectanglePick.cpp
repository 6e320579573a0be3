/*
 * Lets the user drag a rectangle and turns its world corners into a profile in the UCS plane,
 * returned with the matrix that leads back. If the profile comes out empty, a message appears and
 * the prompt starts again.
 */
#include "ui/prompts/utilities/RectanglePick.h"

#include "base/geometry/Profile.h"
#include "base/units/Ucs.h"
#include "ui/prompts/jigs/Rectangle.h"
#include "util/text/CoreTexts.h"

namespace {

constexpr int32_t kNoSize = 12054;

// The corners are given in the order lower left, upper right, lower right, upper left.
ZelGeProfile profileOf(const XoArray<XoGePoint3d>& corners, const XoGeMatrix3d& worldToPlane) {
    std::vector<XoGePoint2d> outline;
    // Indexes 0, 3, 1, 2 walk around the edge: lower left, upper left, upper right, lower right.
    // The stored order would give a crossing outline.
    if (!corners.isEmpty())
        for (const size_t corner : {0, 3, 1, 2})
            outline.push_back((worldToPlane * corners[corner]).convert2d());
    ZelGeProfile profile{ZelGeRing(outline)};
    profile.normalise();
    return profile;
}

}  // namespace

int Zelu::getRectangle(std::unique_ptr<ZelGeProfile>& profile, XoGeMatrix3d& planeToWorld) {
    for (;;) {
        ZelUiPromptRectangle prompt;
        if (prompt.run() != PromptResult::Value)
            return XoResult::Cancel;
        const XoGeMatrix3d ucsToWorld = Zel::ucsToWorldMatrix();
        if (const ZelGeProfile picked = profileOf(prompt.result, ucsToWorld.inverse()); !picked.isEmpty()) {
            profile = std::make_unique<ZelGeProfile>(picked);
            planeToWorld = ucsToWorld;
            return XoResult::Normal;
        }
        zelPrint(kNoSize);
    }
}
