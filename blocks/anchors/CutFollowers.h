// Takes care of the objects that follow a curve, such as layout curves and sections, when a command cuts, extends or
// explodes it. Objects that are anchored to the curve itself are left to the ZelAnchorReactor.
//
// The first piece of the curve takes over its id, so the followers then follow only that piece. The nodes of layout
// curves are put back in their places, so that the objects on them don't move.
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
