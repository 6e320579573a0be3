/*
 * Compares the recorded shapes with the present ones once the command is done and carries the
 * difference over to what hangs on the curves. record() keeps the first shape it is given for a
 * curve, and finish() starts from each curve that was really stretched. From there it walks
 * through the layout curves that follow it and passes the anchor records it finds to follow().
 */
#include "blocks/anchors/StretchedHosts.h"

#include <utility>

#include "base/layout/LayoutCurve.h"
#include "base/relations/FollowingOrder.h"
#include "base/relations/RelationGraph.h"
#include "base/session/Session.h"
#include "blocks/anchors/AnchorRecord.h"
#include "host/db/Opened.h"

using XoDb::OpenMode;

namespace {

void follow(ZelAnchorRecord& record, const ZelHostCurve& curve) {
    // Measured along the new shape from its start, so a middle before the start is negative. On a
    // curve of length 10, a middle at 12 is cut off, while one at 10 still follows.
    const double middle = curve.distanceAfter(record.hostCopy, record.middleDistance());
    const double tolerance = XoGeContext::gTol.at(curve.startPoint()).equalPoint;
    if (middle < -tolerance || middle > curve.length() + tolerance)
        record.cutOff(curve, /*erases=*/true);
    else
        record.followStretch(curve);
}

}  // namespace

bool ZelStretchedHosts::record(const XoDbCurve& curve) {
    const auto shape = m_former.contains(curve.id()) ? std::nullopt : ZelHostCurve::ofBase(curve);
    return shape && m_former.try_emplace(curve.id(), *shape).second;
}

void ZelStretchedHosts::finish(const std::unordered_set<XoDbObjectId>& moved) {
    for (const auto& [id, former] : std::exchange(m_former, {})) {
        const auto curve = ZelHostCurve::ofBase(id);
        if (!curve || curve->isMotionOf(former))
            continue;
        ZelRelationGraph* const graph = zelBaseSession()->relationGraph(id.database());
        XoDbObjectIdArray hosts{id};  // the curve and the layout curves on it
        // The list grows inside the loop, so layout curves on layout curves are reached too; an
        // index stays valid where an iterator might not.
        for (size_t i = 0; graph && i < hosts.size(); ++i) {
            for (const XoDbObjectId follower : Zel::directFollowers(hosts[i], *graph)) {
                if (const XoDbOpened<ZelDbLayoutCurve> layout(follower, OpenMode::ForWrite, {.onLockedLayer = true});
                    layout) {
                    layout->followStretch(former, *curve);
                    hosts.append(follower);
                }
            }
            for (ZelAnchorRecord& record : ZelAnchorRecord::onHost(hosts[i], former))
                if (!moved.contains(record.objectId))
                    follow(record, *curve);
        }
    }
}
