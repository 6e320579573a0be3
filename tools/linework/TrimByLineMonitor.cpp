/*
 * Lets the user point at the side of a line to trim and shows what would go. pickTrimSide streams
 * the targets into curves, and the monitor splits them at the line and sorts the pieces into a
 * left and a right list. Both lists are filled before the prompt starts, so a cursor move only
 * chooses a list and draws it. The pieces are kept in the plane's coordinates and taken back to
 * the world when drawn.
 */
#include "tools/linework/TrimByLineMonitor.h"

#include "base/display/CollectingStreams.h"
#include "base/display/DisplayObjects.h"
#include "host/db/Database.h"
#include "host/db/entities/Entity.h"
#include "tools/drafting/DraftingTexts.h"
#include "tools/drafting/DraftingTools.h"
#include "tools/picking/PreviewStream.h"
#include "util/ClassAnnouncement.h"
#include "util/text/CoreTexts.h"

ZEL_CORE_CLASS_BODY(ZelTrimByLineMonitor, XoEdInputPointMonitor, nullptr)

namespace {

XoGePoint3d inPlane(const XoGePoint2d& point) {
    return {point.x, point.y, 0};
}

bool addTargets(ZelTrimByLineMonitor& monitor, const XoDbObjectIdArray& targets) {
    const auto configuration = ZelUiCmdDraftingTools::openCurrentDisplayObject();
    if (!configuration)
        return false;
    ZelStreamCurves segments(xodbWorkingDatabase(), true);
    segments.pushContext(configuration->get());
    for (const XoDbObjectId id : targets)
        segments.streamEntity(XoDbOpened<XoDbEntity>(id).get());
    for (const auto& segment : segments.curves())
        monitor.addSegment(segment->startPoint(), segment->endPoint());
    return true;
}

}  // namespace

ZelTrimByLineMonitor::ZelTrimByLineMonitor(const XoGeLine2d& line, const XoGeMatrix3d& worldToPlane)
    : m_line(line), m_worldToPlane(worldToPlane) {}

// Dropping the z coordinate projects the segment onto the plane. One that is perpendicular to the
// plane shrinks to a point and is left out.
void ZelTrimByLineMonitor::addSegment(const XoGePoint3d& start, const XoGePoint3d& end) {
    XoGePoint2d from = (m_worldToPlane * start).convert2d();
    const XoGePoint2d to = (m_worldToPlane * end).convert2d();
    if (from.isEqualTo(to))
        return;
    // Each crossing ends one piece and starts the next. From (0,0) to (10,0) with a line at x = 4,
    // the loop adds 0 to 4, and the call after it adds 4 to 10.
    for (const XoGePoint2d& crossing : XoGeLineSeg2d(from, to).intersectWith(m_line))
        addPiece(std::exchange(from, crossing), crossing);
    addPiece(from, to);
}

// The midpoint decides the side because an end point can lie on the line itself. A segment that
// begins on the line can yield a first piece without length, which is dropped.
void ZelTrimByLineMonitor::addPiece(const XoGePoint2d& start, const XoGePoint2d& end) {
    if (const XoGeLineSeg2d piece(start, end); !start.isEqualTo(end))
        (m_line.isLeft(piece.midPoint()) ? m_leftPieces : m_rightPieces).push_back(piece);
}

Volo::ErrorStatus ZelTrimByLineMonitor::monitorInputPoint(const XoEdInputPoint& input,
                                                          XoEdInputPointMonitorResult& result) {
    if (!input.drawContext())
        return Volo::ErrorStatus::Ok;
    ZelPreviewStream stream(input.drawContext());
    stream.useConstructionLayer();
    stream.pushModelTransform(m_worldToPlane.inverse());
    stream.drawXline(inPlane(m_line.evalPoint(0)), inPlane(m_line.evalPoint(1)));
    for (const XoGeLineSeg2d& piece : isOnLeft(input.rawPoint()) ? m_leftPieces : m_rightPieces)
        stream.drawLineSegment(inPlane(piece.startPoint()), inPlane(piece.endPoint()));
    result.setAdditionalTooltipString(zelText(ZelDrafting::TrimSide));
    return Volo::ErrorStatus::Ok;
}

bool pickTrimSide(const XoGeLine2d& line, const XoGeMatrix3d& worldToPlane, const XoDbObjectIdArray& targets,
                  bool& isRightSide) {
    ZelTrimByLineMonitor monitor(line, worldToPlane);
    const auto point =
        addTargets(monitor, targets) ? ZelUiCmdDraftingTools::askPoint(ZelDrafting::TrimSide) : std::nullopt;
    // The result is written only when a point was given, so a cancel leaves the caller's value.
    if (point)
        isRightSide = !monitor.isOnLeft(*point);
    return point.has_value();
}
