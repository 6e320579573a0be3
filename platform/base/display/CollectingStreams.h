// Streams that keep what objects draw, in world coordinates: as a box, as curves, as bodies.
#pragma once

#include <memory>
#include <vector>

#include "base/display/StreamVolo.h"
#include "host/ge/Curves3d.h"
#include "host/ge/Extents.h"

class ZelStreamExtents : public ZelStreamVolo {
    XO_CLASS(ZelStreamExtents)

public:
    using ZelStreamVolo::ZelStreamVolo;

    const XoDbExtents& extents() const { return m_extents; }  // empty when nothing was drawn
    void clear() { m_extents = {}; }

    using ZelStreamVolo::text;
    void text(const XoGePoint3d& position, const XoGeVector3d& normal, const XoGeVector3d& direction,
              const wchar_t* string, int length, bool isRaw, double height, double widthFactor,
              double oblique) override;
    void circularArc(const XoGeCircArc3d& arc) override;
    int lineSegment(const XoGePoint3d& start, const XoGePoint3d& end) override;
    void polygon(const XoGePoint3d* vertices, const uint8_t* edgeFlags, int count) override;
    void endlessLine(const XoGePoint3d&, const XoGeVector3d&, bool) override {}  // has no box

private:
    XoDbExtents m_extents;
};

// Everything as line segments and circular arcs; other curves in short pieces.
class ZelStreamCurves : public ZelStreamVolo {
    XO_CLASS(ZelStreamCurves)

public:
    ZelStreamCurves() = default;
    explicit ZelStreamCurves(XoDbDatabase* database, bool arcsAsSegments = false);

    const std::vector<std::unique_ptr<XoGeCurve3d>>& curves() const { return m_curves; }
    std::vector<std::unique_ptr<XoGeCurve3d>> takeCurves() { return std::exchange(m_curves, {}); }

    void circularArc(const XoGeCircArc3d& arc) override;
    int lineSegment(const XoGePoint3d& start, const XoGePoint3d& end) override;  // none for two equal points

private:
    std::vector<std::unique_ptr<XoGeCurve3d>> m_curves;
    bool m_arcsAsSegments = false;
};
