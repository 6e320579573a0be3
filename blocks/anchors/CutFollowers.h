// Takes care of the objects that follow a curve, such as layout curves, tags and sections, when a command cuts,
// extends, explodes or converts it. Objects that are anchored to the curve itself are left to the ZelAnchorReactor
// while it remains a curve.
//
// What continues the curve takes over its id, and so the followers. They stay where they are, although the curve can
// now begin elsewhere or be of another class. What cannot be anchored to that class is released.
#pragma once

#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "app/subsystems/Blocks.h"
#include "base/layout/LayoutCurve.h"
#include "blocks/anchors/AnchorRecord.h"
#include "host/db/filing/ObjectImage.h"

class ZelCutFollowers {
public:
    // Must be called before the curve changes. `mayLosePieces` is false if the user chooses what remains of the curve.
    void record(const XoDbCurve& curve, bool mayLosePieces);
    void noteAppended(XoDbObjectId curve) { m_appended.append(curve); }
    // For a check-in, lets the objects on the curve that are not edited make the motions from before it was first
    // reshaped. If the check-in fails, call the second function.
    void followFirstMotion(const ZelReshapedHost& host, const std::unordered_set<XoDbObjectId>& edited);
    void takeBackMotions();
    void recordAlong(const ZelReshapedHost& host);  // for a check-in, what is anchored along the curve and its pieces
    // Also prints how many objects were released, and how many have lost pieces of what they follow. A check-in gives
    // the curves that were moved as well, and the followers that have their new state already.
    void finish(const std::vector<ZelReshapedHost>& moved = {}, const std::unordered_set<XoDbObjectId>& placed = {});

private:
    struct Edited {
        XoGeMatrix3d frame;
        XoDbImagePtr state;
    };
    void recordLayouts(const XoDbCurve& curve);
    void noteNewFrames();
    void putLayoutsBack(const std::unordered_set<XoDbObjectId>& placed);
    void leadToPieces(const ZelReshapedHost& host, const std::unordered_set<XoDbObjectId>& placed);
    void keepReferencesShown(const std::unordered_set<XoDbObjectId>& placed);
    // Returns the number of released objects. A check-in itself takes care of those that are anchored to whole curves.
    int settleAnchors(const std::vector<ZelReshapedHost>& moved, const std::unordered_set<XoDbObjectId>& placed) const;

    std::unordered_map<XoDbObjectId, double> m_lengths;  // of the recorded curves that may lose pieces
    std::unordered_map<XoDbObjectId, const XoRxClass*> m_recorded;
    std::unordered_map<XoDbObjectId, std::vector<ZelDbLayoutCurve::PlacedNode>> m_layouts;  // their former nodes
    std::unordered_map<XoDbObjectId, XoGeMatrix3d> m_references;  // where entity references showed the curves
    std::unordered_map<XoDbObjectId, Edited> m_edited;            // the recorded curves if something is edited in place
    XoDbObjectIdArray m_appended;                                 // curves that may be pieces of these
    std::unordered_map<XoDbObjectId, std::vector<ZelAnchorRecord>> m_alongCurves;  // see recordAlong
    std::vector<std::pair<XoDbObjectId, XoDbImagePtr>> m_beforeMotions;            // see followFirstMotion
};
