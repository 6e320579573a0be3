// What follows the curves that a command cuts, extends or explodes, apart from objects that are anchored to the curves
// themselves.
//
// The first piece of a curve takes over its id, so that is what the followers have afterwards. The nodes of layout
// curves are kept in their places, so that the objects on them don't move.
#pragma once

#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "base/layout/LayoutCurve.h"

class ZelCutFollowers {
public:
    // Must be called before the curve changes. `mayLosePieces` is false if the user chooses what remains of the curve.
    void record(const XoDbCurve& curve, bool mayLosePieces);
    void finish();  // also prints how many objects have lost pieces of what they follow

private:
    std::unordered_map<XoDbObjectId, double> m_lengths;  // of the recorded curves that may lose pieces
    std::unordered_set<XoDbObjectId> m_recorded;
    std::unordered_map<XoDbObjectId, std::vector<ZelDbLayoutCurve::PlacedNode>> m_layouts;  // their former nodes
};
