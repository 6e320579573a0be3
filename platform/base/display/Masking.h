// Mask areas hide the lines and arcs that an object draws inside them.
#pragma once

#include <optional>
#include <vector>

#include "base/data/Override.h"
#include "host/ge/Curves3d.h"

class ZelGeProfile;

// A profile that extends without limit along its normal. Lines that lie exactly on its edge are not hidden.
struct ZelMaskArea {
    std::shared_ptr<const ZelGeProfile> profile;
    XoGeMatrix3d toProfile;  // from the coordinates of the hidden graphics; can scale unevenly
};

// An override that hides part of its object.
class ZelMaskingOverride : public ZelOverride {
    XO_CLASS(ZelMaskingOverride)

public:
    // Returns the area for one display representation, in the coordinates of the object's block.
    virtual std::optional<ZelMaskArea> maskArea(XoDbObjectId representation) const = 0;
};

namespace Zel {

// A piece of a curve, as fractions of its length.
struct CurveSpan {
    double from = 0, to = 1;
};

// Both functions return the pieces of the curve that lie outside all of the areas, in order.
std::vector<CurveSpan> unmaskedSpans(const std::vector<ZelMaskArea>& areas, const XoGePoint3d& start,
                                     const XoGePoint3d& end);
// Returns nullopt if the arc becomes an ellipse in the plane of one of the areas. The caller then masks its chords.
std::optional<std::vector<CurveSpan>> unmaskedSpans(const std::vector<ZelMaskArea>& areas, const XoGeCircArc3d& arc);

}  // namespace Zel
