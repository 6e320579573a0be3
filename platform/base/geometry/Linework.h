#pragma once

#include <vector>

#include "base/geometry/Ring.h"

// An open chain of lines and arcs, each starting where the one before it ends.
class ZelGeLinework {
public:
    struct Position {
        int segment = 0;
        double parameter = 0;  // 0 at the segment's start, 1 at its end
        auto operator<=>(const Position&) const = default;
    };
    struct Crossing {
        XoGePoint2d point;
        Position position;
    };

    ZelGeLinework() = default;
    explicit ZelGeLinework(std::vector<ZelGeSegment> segments) : m_segments(std::move(segments)) {}
    explicit ZelGeLinework(const ZelGeRing& ring);  // its chain, ending where it starts

    int segmentCount() const { return static_cast<int>(m_segments.size()); }
    ZelGeSegment* segmentAt(int index);  // null outside; holds until a segment is added
    const ZelGeSegment* segmentAt(int index) const;
    const std::vector<ZelGeSegment>& segments() const { return m_segments; }
    void addSegment(const ZelGeSegment& segment) { m_segments.push_back(segment); }
    XoGePoint2d start() const { return m_segments.empty() ? XoGePoint2d() : m_segments.front().start(); }
    XoGePoint2d end() const { return m_segments.empty() ? XoGePoint2d() : m_segments.back().end(); }
    double length() const;

    bool transformBy(const XoGeMatrix3d& matrix);  // see ZelGeProfile
    // Common points are appended, in the order of this linework; of an overlap both ends.
    void intersect(const ZelGeRing& ring, std::vector<Crossing>& crossings) const;
    void intersect(const XoGeLine2d& line, std::vector<Crossing>& crossings) const;
    // Null when nothing lies between the two.
    std::unique_ptr<ZelGeLinework> part(const Position& from, const Position& to) const;
    void draw(ZelStreamVolo& stream) const;

private:
    std::vector<ZelGeSegment> m_segments;
};
