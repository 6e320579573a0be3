// The questions that the anchor commands share. Messages are given by number. Each returns nothing, or no ids, if the
// user cancels.
#pragma once

#include <optional>

#include "host/db/ObjectId.h"
#include "host/ge/PointsAndVectors.h"
#include "host/rx/Class.h"

namespace ZelAnchors {

struct AnchorFilter {
    std::vector<const XoRxClass*> classes{};  // none accepts any anchor
    bool matchesDerived = true;
    bool rejectsLocked = true;
};

// Drops and counts the objects without a fitting anchor, and asks again if none is left.
XoDbObjectIdArray selectAnchoredObjects(const AnchorFilter& filter);
std::optional<XoDbObjectId> selectOneAnchoredObject(int32_t message, const XoRxClass* anchorClass);

// Prints a message and returns false if the object cannot have an anchor.
bool confirmAnchorable(XoDbObjectId id);
// Picks an object that can carry an anchor and is not on a locked layer.
std::optional<XoDbObjectId> pickAnchorable(int32_t message);

struct HostPick {
    XoDbObjectId id;
    XoGePoint3d point;  // the click, in world coordinates

    XoGePoint3d snappedPoint() const;  // the nearest point of the host's lines, if there is one under the cursor
};
std::optional<HostPick> pickHost(int32_t message, XoRxClass* hostClass);
// The same, but picking `object` itself is refused with a message.
std::optional<HostPick> pickHostFor(XoDbObjectId object, int32_t message, XoRxClass* hostClass);

std::optional<double> askAngle(int32_t message, double byDefault = 0);
std::optional<double> askDistance(int32_t message, int32_t promptMode);  // the default is 0
std::optional<XoGePoint3d> askWorldPoint(int32_t message);

}  // namespace ZelAnchors
