// The drag that lays out copies side by side, perpendicular to a reference line.
//
//   line   originals   copies, towards the cursor
//    |       [ ]        [ ]        [ ]
//    |       |--offset--|  |-clear-|
#pragma once

#include "host/ed/input/InputPoint.h"
#include "host/ge/Matrix3d.h"
#include "tools/picking/DimensionJig.h"

struct ZelArrayLayout {
    XoGePoint3d basePoint;        // The middle of the reference line.
    XoGeVector3d lineDirection;   // Both directions have unit length.
    XoGeVector3d arrayDirection;  // To the left of the line.
    // The extent of the originals from the base point, along arrayDirection, lineDirection and their cross product.
    XoGeVector3d minCorner{}, maxCorner{};
    double spacing = 0;
    bool measureToEdge = true;  // True if the spacing is the offset, false if it is the clear distance.
    bool cursorOnLeft = true;
    int32_t count = 0;  // The number of copies.

    XoGeVector3d cursorDirection() const { return cursorOnLeft ? arrayDirection : -arrayDirection; }
    double step() const { return spacing + (measureToEdge ? 0 : maxCorner.x - minCorner.x); }
    XoGeVector3d offsetOf(int32_t copy) const { return cursorDirection() * (copy * step()); }
    void reachTo(const XoGePoint3d& cursor);  // Sets the side and the count, which is at least 1.
};

// Updates the layout at every move of the cursor, and previews the copies as boxes.
class ZelArrayMonitor : public XoEdInputPointMonitor {
    XO_CLASS(ZelArrayMonitor)
public:
    explicit ZelArrayMonitor(ZelArrayLayout& layout) : m_layout(layout) {}

    Volo::ErrorStatus monitorInputPoint(const XoEdInputPoint& input, XoEdInputPointMonitorResult& result) override;

private:
    ZelArrayLayout& m_layout;
};

class ZelArrayJig : public ZelDimensionJig {
public:
    ZelArrayJig(const XoDbEntity& referenceLine, const ZelArrayLayout& layout);

    Result run();
    const ZelArrayLayout& layout() const { return m_layout; }

    int32_t sampler() override;
    bool update() override { return false; }  // The monitor draws the preview.
    Volo::ErrorStatus setDimValue(const XoEdDimData* data, double value) override;

private:
    int32_t dragOnce(const std::wstring& message);
    bool askSpacing();
    bool askCount();
    void updateDimension();

    ZelArrayLayout m_layout;
    bool m_isValueTyped = false;
};
