// Lets the user give a signed distance along a fixed direction. A copy of the source follows the cursor; the copy of a
// circle grows or shrinks instead.
#pragma once

#include "tools/picking/DimensionJig.h"

class ZelOffsetJig : public ZelDimensionJig {
public:
    enum class Mode {
        SingleStep,  // One drag, or a value typed into the dimension.
        ThreeStep,   // A drag to the new offset, then the present offset, typed or as two points.
    };

    // The source must outlive the jig. The direction has unit length.
    ZelOffsetJig(const XoDbEntity& source, const XoGePoint3d& basePoint, const XoGeVector3d& direction, Mode mode);

    Result run();
    // In three-step mode this is the new offset minus the present one.
    double offsetDistance() const;

    int32_t sampler() override;
    bool update() override;
    Volo::ErrorStatus setDimValue(const XoEdDimData* data, double value) override;

private:
    enum class Step { Offset, FirstPoint, Distance };

    double offsetAt(const XoGePoint3d& cursor) const;
    XoGePoint3d pointAt(double offset) const { return m_basePoint + m_direction * offset; }

    const XoDbEntity& m_source;
    XoGePoint3d m_basePoint;
    XoGeVector3d m_direction;
    Mode m_mode;
    Step m_step = Step::Offset;
    XoGePoint3d m_cursor;
    double m_sampledOffset = 0, m_lastOffset = 0;
    double m_firstDistance = 0, m_acquiredDistance = 0;
    bool m_isValueTyped = false;
};
