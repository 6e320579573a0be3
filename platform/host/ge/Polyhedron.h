// Plain facet data: what a solid stores in a drawing and what the modelers read and write.
#pragma once

#include <cstdint>
#include <vector>

#include "host/ge/Extents.h"
#include "host/ge/Plane.h"

struct XoGePolyhedron {
    using Loop = std::vector<int32_t>;  // indices of vertices

    struct Cylinder {
        XoGePoint3d origin;
        XoGeVector3d axis;
        double radius = 0;  // 0: curved, but no longer round, after an uneven scale
    };

    // A planar face. Seen from outside, the first loop runs counter-clockwise round it, the others clockwise round
    // holes.
    struct Face {
        std::vector<Loop> loops;
        uint8_t flags = 0;     // kHiddenFacet and the tag
        int32_t surface = -1;  // index of the cylinder that this facet approximates, -1 for a really flat face

        int tag() const { return flags & kTagMask; }
    };
    static constexpr uint8_t kHiddenFacet = 0x80;
    static constexpr uint8_t kTagMask = 0x7F;

    struct Edge {
        int32_t from, to;           // as the left face runs
        int32_t left, right;        // faces; right is -1 on an open border
        bool approximates = false;  // lies within one curved surface: never drawn as a line
    };

    std::vector<XoGePoint3d> vertices;
    std::vector<Face> faces;
    std::vector<Cylinder> cylinders;
    int32_t color = 0;

    bool isEmpty() const { return faces.empty(); }
    // Indices in range, loops of 3 and more, finite numbers: what data from outside must pass before anything else.
    bool isSound() const;
    std::vector<XoGePoint3d> loopPoints(const Loop& loop) const;
    XoGePlane facePlane(int face) const;  // outward normal
    std::vector<Edge> edges() const;      // each once, in the order of the faces
    double area() const;
    double volume() const;  // below 0 when the faces look inward; meaningless for an open body
    XoDbExtents extents() const;
    // Mirroring turns the loops over.
    void transformBy(const XoGeMatrix3d& matrix);
};
