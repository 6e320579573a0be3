/*
 * Describes one drafting operation so that command groups can take it over, and finds its
 * boundary. The constructors derive the common classes from the object lists once; later changes
 * to the lists don't update them. `getBoundary` is called on a finished request and asks the user
 * only if the operation needs a boundary and no objects were given.
 */
#include "ui/cmd/DraftingToolRequests.h"

#include "base/data/Access.h"
#include "base/geometry/Profile.h"
#include "ui/prompts/utilities/RectanglePick.h"

ZelUiDraftingToolCmdParams::ZelUiDraftingToolCmdParams() = default;
// Defined here because the header only declares the profile class, and the owning pointer needs
// the full type to delete it.
ZelUiDraftingToolCmdParams::~ZelUiDraftingToolCmdParams() = default;

// The profile and the plane are owned, so they are duplicated. The line and its plane are only
// pointed to, so they must outlive the copy as well.
ZelUiDraftingToolCmdParams::ZelUiDraftingToolCmdParams(const ZelUiDraftingToolCmdParams& other)
    : targets(other.targets),
      boundary(other.boundary),
      operation(other.operation),
      line(other.line),
      linePlane(other.linePlane),
      eraseBoundary(other.eraseBoundary),
      boundaryProfile(other.boundaryProfile ? other.boundaryProfile->clone() : nullptr),
      boundaryPlane(other.boundaryPlane ? std::make_unique<XoGeMatrix3d>(*other.boundaryPlane) : nullptr),
      targetClass(other.targetClass),
      boundaryClass(other.boundaryClass) {}

ZelUiDraftingToolCmdParams::ZelUiDraftingToolCmdParams(const XoDbObjectIdArray& targets,
                                                       const XoDbObjectIdArray& boundary,
                                                       ZelLineworkOperation operation, const XoGeLine2d* line,
                                                       const XoGeMatrix3d* linePlane, bool eraseBoundary)
    : ZelUiDraftingToolCmdParams(targets, boundary, operation, line, nullptr, {}, linePlane, eraseBoundary) {}

ZelUiDraftingToolCmdParams::ZelUiDraftingToolCmdParams(const XoDbObjectIdArray& targets,
                                                       const XoDbObjectIdArray& boundary,
                                                       ZelLineworkOperation operation, const XoGeLine2d* line,
                                                       const XoGeCircArc2d* boundaryCircle,
                                                       const XoGePoint2d& pickPoint, const XoGeMatrix3d* linePlane,
                                                       bool eraseBoundary)
    : targets(targets),
      boundary(boundary),
      operation(operation),
      line(line),
      boundaryCircle(boundaryCircle),
      pickPoint(pickPoint),
      linePlane(linePlane),
      eraseBoundary(eraseBoundary),
      targetClass(Zel::commonClass(targets)),
      boundaryClass(Zel::commonClass(boundary)) {}

ZelLineworkResult ZelUiDraftingToolCmdParams::getBoundary() {
    if (operation == ZelLineworkOperation::Line)
        return ZelLineworkResult::NoBoundary;
    if (!boundary.isEmpty())
        return ZelLineworkResult::Done;
    boundaryPlane = std::make_unique<XoGeMatrix3d>();
    // The plane is allocated beforehand because it is filled through a reference. It stays set
    // after a cancel, so callers must go by the result and not by the plane.
    const int answer = Zelu::getRectangle(boundaryProfile, *boundaryPlane);
    if (answer == XoResult::Cancel)
        return ZelLineworkResult::Cancelled;
    return answer == XoResult::Normal ? ZelLineworkResult::Done : ZelLineworkResult::NoBoundary;
}

ZelUiDraftingToolMenuParams::ZelUiDraftingToolMenuParams(const XoDbObjectIdArray& ids, uint32_t menuKind)
    : ids(ids), menuKind(menuKind), commonClass(Zel::commonClass(ids)) {}
