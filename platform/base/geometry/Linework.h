#pragma once

#include <vector>

#include "base/geometry/Ring.h"

// An open chain of lines and arcs, each of which starts where the previous one ends.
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
    explicit ZelGeLinework(const ZelGeRing& ring);  // a chain that ends at its own start

    int segmentCount() const { return static_cast<int>(m_segments.size()); }
    ZelGeSegment* segmentAt(int index);  // null if out of range; valid until a segment is added
    const ZelGeSegment* segmentAt(int index) const;
    const std::vector<ZelGeSegment>& segments() const { return m_segments; }
    void addSegment(const ZelGeSegment& segment) { m_segments.push_back(segment); }
    XoGePoint2d start() const { return m_segments.empty() ? XoGePoint2d() : m_segments.front().start(); }
    XoGePoint2d end() const { return m_segments.empty() ? XoGePoint2d() : m_segments.back().end(); }
    double length() const;

    bool transformBy(const XoGeMatrix3d& matrix);  // see ZelGeProfile
    // Both append the common points, ordered along this linework. Of an overlap, both ends are appended.
    void intersect(const ZelGeRing& ring, std::vector<Crossing>& crossings) const;
    void intersect(const XoGeLine2d& line, std::vector<Crossing>& crossings) const;
    // Returns a copy of the part between two positions, or null if it has no length.
    std::unique_ptr<ZelGeLinework> part(const Position& from, const Position& to) const;
    void draw(ZelStreamVolo& stream) const;

private:
    std::vector<ZelGeSegment> m_segments;
};
