// Finds which parts of segments and which points are hidden by flat polygons. Everything is in window space (see
// HiddenLineCamera); nothing is clipped to a window and no pixels are kept.
//
// A piece of a segment is hidden where polygons that are strictly nearer, taken together, cover both its sides. So a
// line along a silhouette stays visible, and a line behind the seam of two polygons does not.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "host/ge/Extents.h"
#include "siblings/hiddenline/Spans.h"

class HiddenLineEngine {
public:
    static constexpr uint32_t kNoTag = 0xFFFFFF;  // The tag of the lines along which polygons pass through each other.

    struct Options {
        bool hidden = false;         // also reports what is hidden
        bool intersections = false;  // adds the lines along which polygons pass through each other
        // The rounding error of the input, if it is larger than the size of the coordinates suggests.
        HiddenLine::Tolerance resolution{};
    };
    struct Segment {
        XoGePoint3d start, end;
        uint32_t tag = kNoTag;
        bool isHidden = false;
    };
    struct Point {
        XoGePoint3d place;
        uint32_t tag = kNoTag;
        bool isHidden = false;
    };

    // Primitives with a coordinate that is not finite are ignored. Polygons only hide: their edges are not drawn.
    void addPolygon(std::span<const XoGePoint3d> outline);
    void addSegment(const XoGePoint3d& start, const XoGePoint3d& end, uint32_t tag);
    void addPoint(const XoGePoint3d& place, uint32_t tag);

    void run(const Options& options);
    const std::vector<Segment>& segments() const { return m_resultSegments; }  // in the order in which they were added
    const std::vector<Point>& points() const { return m_resultPoints; }

private:
    bool extendScene(std::span<const XoGePoint3d> points);
    HiddenLine::Tolerance toleranceFor(const HiddenLine::Tolerance& resolution) const;

    std::vector<std::vector<XoGePoint3d>> m_polygons;
    std::vector<Segment> m_segments, m_resultSegments;
    std::vector<Point> m_points, m_resultPoints;
    XoDbExtents m_scene;
};
