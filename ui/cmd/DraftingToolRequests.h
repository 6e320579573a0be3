// The requests of the drafting tools. Command groups of other modules can handle a request before the tools do.
#pragma once

#include <memory>

#include "host/db/ObjectId.h"
#include "host/ge/Curves2d.h"

class XoRxClass;
class ZelGeProfile;

enum class ZelLineworkOperation : int32_t {
    Subtract = 0,  // Removes everything inside the boundary.
    Line = 1,      // Keeps everything to the left of a line.
    Crop = 2,      // Keeps everything inside the boundary.
    Obscure = 3,   // Turns everything inside the boundary into hidden linework.
    Merge = 4,     // Unites closed targets with the boundary.
    Extend = 5,    // Lengthens targets up to a line or circle. Only other modules perform this request.
};

enum class ZelLineworkResult : int { Done = 0, NoBoundary = 1, Cancelled = 2 };

// One operation on linework. The line, the circle and the line plane are not owned and must outlive the request.
class ZelUiDraftingToolCmdParams {
public:
    ZelUiDraftingToolCmdParams();
    // The copy gets its own boundary profile and plane, and neither circle nor pick point.
    ZelUiDraftingToolCmdParams(const ZelUiDraftingToolCmdParams& other);
    ZelUiDraftingToolCmdParams(const XoDbObjectIdArray& targets, const XoDbObjectIdArray& boundary,
                               ZelLineworkOperation operation, const XoGeLine2d* line, const XoGeMatrix3d* linePlane,
                               bool eraseBoundary);
    ZelUiDraftingToolCmdParams(const XoDbObjectIdArray& targets, const XoDbObjectIdArray& boundary,
                               ZelLineworkOperation operation, const XoGeLine2d* line,
                               const XoGeCircArc2d* boundaryCircle, const XoGePoint2d& pickPoint,
                               const XoGeMatrix3d* linePlane, bool eraseBoundary);
    ZelUiDraftingToolCmdParams& operator=(const ZelUiDraftingToolCmdParams&) = delete;
    virtual ~ZelUiDraftingToolCmdParams();

    // Asks for a rectangle unless there are boundary objects. Returns NoBoundary for the operation Line.
    ZelLineworkResult getBoundary();

    XoDbObjectIdArray targets;
    XoDbObjectIdArray boundary;  // Empty when the boundary is a rectangle or a line.
    ZelLineworkOperation operation = ZelLineworkOperation::Subtract;
    const XoGeLine2d* line = nullptr;               // Line and Extend; in the line plane.
    const XoGeCircArc2d* boundaryCircle = nullptr;  // Extend; in the line plane.
    XoGePoint2d pickPoint;                          // Extend: where the user pointed at the boundary.
    const XoGeMatrix3d* linePlane = nullptr;        // From the line's plane to the world.
    bool eraseBoundary = false;                     // Erases the boundary objects that are not targets.
    std::unique_ptr<ZelGeProfile> boundaryProfile;  // If set together with its plane, it replaces the objects.
    std::unique_ptr<XoGeMatrix3d> boundaryPlane;    // From the profile's plane to the world.
    XoRxClass* targetClass = nullptr;               // The most derived class that all targets share.
    XoRxClass* boundaryClass = nullptr;
};

// Asks whether the context menu of these objects can offer drafting tools.
class ZelUiDraftingToolMenuParams {
public:
    static constexpr uint32_t kArrangingItems = 2;  // Array, reposition, center and space evenly.

    ZelUiDraftingToolMenuParams() = default;
    ZelUiDraftingToolMenuParams(const XoDbObjectIdArray& ids, uint32_t menuKind);
    virtual ~ZelUiDraftingToolMenuParams() = default;

    XoDbObjectIdArray ids;
    uint32_t menuKind = 0;
    XoRxClass* commonClass = nullptr;
};
