// Takes care of the objects that follow a curve, such as layout curves, tags and sections, when a command cuts,
// extends, explodes or converts it. Objects that are anchored to the curve itself are left to the ZelAnchorReactor
// while it remains a curve.
//
// What continues the curve takes over its id, and so the followers. They stay where they are, although the curve can
// now begin elsewhere or be of another class. What cannot be anchored to that class is released.
#pragma once

#include <unordered_map>

#include "base/layout/LayoutCurve.h"

class ZelCutFollowers {
public:
    // Must be called before the curve changes. `mayLosePieces` is false if the user chooses what remains of the curve.
    void record(const XoDbCurve& curve, bool mayLosePieces);
    // Also prints how many objects were released, including those that were before, and how many have lost pieces of
    // what they follow.
    void finish(int released);

private:
    void recordLayouts(const XoDbCurve& curve);
    void putLayoutsBack();
    void keepReferencesShown();
    int settleAnchors() const;  // returns the number of released objects

    std::unordered_map<XoDbObjectId, double> m_lengths;  // of the recorded curves that may lose pieces
    std::unordered_map<XoDbObjectId, const XoRxClass*> m_recorded;
    std::unordered_map<XoDbObjectId, std::vector<ZelDbLayoutCurve::PlacedNode>> m_layouts;  // their former nodes
    std::unordered_map<XoDbObjectId, XoGeMatrix3d> m_references;  // where entity references showed the curves
};
