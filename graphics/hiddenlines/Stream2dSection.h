#pragma once

#include "graphics/hiddenlines/StreamPelkoHlr.h"

// The hidden-line stream for sections and elevations. Its results stay in the stream, in the frame of the section's
// camera: x to the right of the view, y along the up vector, z along the direction of view.
class ZelStream2dSection : public ZelStreamPelkoHlr {
    XO_CLASS(ZelStream2dSection)

public:
    ZelStream2dSection() = default;
    explicit ZelStream2dSection(XoDbDatabase* database) : ZelStreamPelkoHlr(database) {}

    // `extents` must contain everything that will be drawn, and is converted to the camera's frame. The up vector must
    // be perpendicular to the direction of view.
    virtual void setSection(const XoGePoint3d& position, const XoGePoint3d& target, const XoGeVector3d& up,
                            double fieldWidth, double fieldHeight, bool isPerspective, XoDbExtents& extents);

    bool usesOutputTransform() const override { return false; }
    void polyline(const XoGePoint3d* vertices, int count, bool isClosed, int kind, int64_t marker) override;

protected:
    void sendPolygon(PT_Polygon outline) override;
    void sendSegment(const XoGePoint3d& start, const XoGePoint3d& end) override;
    void sendPoint(const XoGePoint3d& point) override;

private:
    XoGePoint3d toDevice(const XoGePoint3d& point) const;

    XoGePoint3d m_position;
    XoGeMatrix3d m_rotation;  // onto the camera's axes
};
