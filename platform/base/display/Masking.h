// Areas in which an object's lines and arcs are left out when it draws itself.
#pragma once

#include <optional>
#include <vector>

#include "base/entity/Override.h"
#include "host/ge/Curves3d.h"

class ZelGeProfile;

// A profile that reaches endlessly along its normal. What lies exactly on its edge is not hidden.
struct ZelMaskArea {
    std::shared_ptr<const ZelGeProfile> profile;
    XoGeMatrix3d toProfile;  // from the coordinates of what it hides; may scale unevenly
};

// An override that hides a part of its object.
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

// Return the pieces that lie in none of the areas, in order.
std::vector<CurveSpan> unmaskedSpans(const std::vector<ZelMaskArea>& areas, const XoGePoint3d& start,
                                     const XoGePoint3d& end);
// Returns nothing if one of the areas sees the arc as an ellipse; the caller then masks its chords.
std::optional<std::vector<CurveSpan>> unmaskedSpans(const std::vector<ZelMaskArea>& areas, const XoGeCircArc3d& arc);

}  // namespace Zel
