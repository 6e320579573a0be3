#pragma once

#include <vector>

#include "base/display/StreamVolo.h"
#include "host/ge/Matrix3d.h"

// Draws on the screen alone: what it draws is gone with the next redraw.
//
//   ZelStreamGrDraw stream(database);
//   stream.exclusiveOr.push_back(true);   // drawn a second time, it vanishes
//   stream.streamEntity(entity);
class ZelStreamGrDraw : public ZelStreamVolo {
    XO_CLASS(ZelStreamGrDraw)

public:
    ZelStreamGrDraw() = default;  // points are taken as they are
    explicit ZelStreamGrDraw(XoDbDatabase* database);

    // Stacks of modes: the last entry holds, and none counts as false.
    std::vector<bool> exclusiveOr = {false}, highlight = {false};

    int lineSegment(const XoGePoint3d& start, const XoGePoint3d& end) override;  // the host's result
    void setDatabase(XoDbDatabase* database) override;
    void reset();  // also the modes

private:
    XoGeMatrix3d m_worldToUcs;
};
