#include "base/geometry/Extrusion.h"

#include "base/geometry/Profile.h"

namespace {

constexpr uint8_t kBottomTag = 1, kTopTag = 2, kFirstSideTag = 3;
constexpr int kSideTagCount = 125;  // a tag has seven bits

// Appends the vertices and side faces of a ring and returns its loop at the bottom. Each vertex of that loop is
// followed by the one above it.
XoGePolyhedron::Loop addSides(const ZelGeRing& ring, double height, int& segmentNumber, XoGePolyhedron& body) {
    XoGePolyhedron::Loop bottom;
    std::vector<uint8_t> tags;
    for (const ZelGeSegment& segment : ring.segments()) {
        XoArray<XoGePoint2d> points;
        segment.tessellate(points, false);
        for (const XoGePoint2d& point : points) {
            bottom.push_back(static_cast<int>(body.vertices.size()));
            body.vertices.emplace_back(point.x, point.y, 0);
            body.vertices.emplace_back(point.x, point.y, height);
        }
        tags.resize(bottom.size(), static_cast<uint8_t>(kFirstSideTag + segmentNumber++ % kSideTagCount));
    }
    for (size_t i = 0; i < bottom.size(); ++i) {
        const int from = bottom[i], to = bottom[(i + 1) % bottom.size()];
        body.faces.push_back({{{from, to, to + 1, from + 1}}, tags[i]});
    }
    return bottom;
}

}  // namespace

XoGePolyhedron Zel::extrude(const ZelGeProfile& profile, double height) {
    XoGePolyhedron body;
    int segmentNumber = 0;
    for (const auto& area : profile.splitAreas()) {
        std::vector<XoGePolyhedron::Loop> bottom, top;
        for (int i = 0; i < area->ringCount(); ++i) {
            const ZelGeRing& ring = *area->ringAt(i);
            XoGePolyhedron::Loop loop = addSides(ring, height, segmentNumber, body);
            const bool isOuter = ring.signedArea() > 0;  // a face lists its outer loop first
            bottom.emplace(isOuter ? bottom.begin() : bottom.end(), loop.rbegin(), loop.rend());
            for (int& vertex : loop)
                ++vertex;
            top.insert(isOuter ? top.begin() : top.end(), loop);
        }
        body.faces.push_back({bottom, kBottomTag});
        body.faces.push_back({top, kTopTag});
    }
    return body;
}
