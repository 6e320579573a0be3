#pragma once

#include <vector>

#include "base/display/StreamVolo.h"
#include "host/ge/Matrix3d.h"

// Draws temporary graphics on the screen, which disappear with the next redraw.
//
//   ZelStreamGrDraw stream(database);
//   stream.exclusiveOr.push_back(true);   // drawing the same again removes it
//   stream.streamEntity(entity);
class ZelStreamGrDraw : public ZelStreamVolo {
    XO_CLASS(ZelStreamGrDraw)

public:
    ZelStreamGrDraw() = default;  // doesn't convert points to the UCS
    explicit ZelStreamGrDraw(XoDbDatabase* database);

    // Stacks of modes. The last entry applies; an empty stack means false.
    std::vector<bool> exclusiveOr = {false}, highlight = {false};

    int lineSegment(const XoGePoint3d& start, const XoGePoint3d& end) override;  // the host's result
    void setDatabase(XoDbDatabase* database) override;
    void reset();  // also the modes

private:
    XoGeMatrix3d m_worldToUcs;
};
