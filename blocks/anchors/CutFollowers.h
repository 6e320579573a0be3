// What follows the curves that BREAK or EXPLODE cuts, apart from objects that are anchored to the curves themselves.
//
// The first piece of a curve takes over its id, so that is what the followers have afterwards. The nodes of layout
// curves are kept in their places, so that the objects on them don't move.
#pragma once

#include <unordered_map>
#include <vector>

#include "base/layout/LayoutCurve.h"

class ZelCutFollowers {
public:
    void record(const XoDbCurve& curve);  // must be called before the curve changes
    void finish();                        // also prints how many objects have lost a part of what they follow

private:
    struct FormerLayout {
        std::vector<ZelDbLayoutCurve::PlacedNode> nodes;
        double baseLength;
    };
    std::unordered_map<XoDbObjectId, double> m_lengths;  // of the recorded curves
    std::unordered_map<XoDbObjectId, FormerLayout> m_layouts;
};
