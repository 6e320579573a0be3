// The choice of the side to trim away, with a preview of what would be removed.
#pragma once

#include <vector>

#include "host/ed/input/InputPoint.h"
#include "host/ge/Curves2d.h"
#include "util/monitors/PointMonitorLink.h"

// Draws the line and the pieces on the cursor's side. It is attached to the current document for its lifetime.
class ZelTrimByLineMonitor : public XoEdInputPointMonitor {
    XO_CLASS(ZelTrimByLineMonitor)
public:
    // The line is in the plane's coordinates.
    ZelTrimByLineMonitor(const XoGeLine2d& line, const XoGeMatrix3d& worldToPlane);

    // Adds a segment of the targets, given in world coordinates, and splits it where it crosses the line.
    void addSegment(const XoGePoint3d& start, const XoGePoint3d& end);
    bool isOnLeft(const XoGePoint3d& point) const { return m_line.isLeft((m_worldToPlane * point).convert2d()); }

    Volo::ErrorStatus monitorInputPoint(const XoEdInputPoint& input, XoEdInputPointMonitorResult& result) override;

private:
    void addPiece(const XoGePoint2d& start, const XoGePoint2d& end);

    XoGeLine2d m_line;
    XoGeMatrix3d m_worldToPlane;
    std::vector<XoGeLineSeg2d> m_leftPieces, m_rightPieces;
    ZelPointMonitorLink m_link{*this};
};

// Returns false if the user cancels.
bool pickTrimSide(const XoGeLine2d& line, const XoGeMatrix3d& worldToPlane, const XoDbObjectIdArray& targets,
                  bool& isRightSide);
