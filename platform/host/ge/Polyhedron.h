// A body with planar faces. Solids store it in drawings, and the modelers read and write it.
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
        double radius = 0;  // 0 if an uneven scale has made the surface elliptical
    };

    // A planar face. Seen from outside, the first loop is its counter-clockwise outline. The others are clockwise
    // outlines of holes.
    struct Face {
        std::vector<Loop> loops;
        uint8_t flags = 0;     // kHiddenFacet and the tag
        int32_t surface = -1;  // index of the cylinder that this facet approximates, or -1

        int tag() const { return flags & kTagMask; }
    };
    static constexpr uint8_t kHiddenFacet = 0x80;
    static constexpr uint8_t kTagMask = 0x7F;

    struct Edge {
        int32_t from, to;           // vertices, in the direction of the left face's loop
        int32_t left, right;        // faces; `right` is -1 at an open border
        bool approximates = false;  // between two facets of one curved surface, so it is not drawn
    };

    std::vector<XoGePoint3d> vertices;
    std::vector<Face> faces;
    std::vector<Cylinder> cylinders;
    int32_t color = 0;

    bool isEmpty() const { return faces.empty(); }
    // Returns whether all indices are in range, all loops have at least 3 vertices and all numbers are finite. Data
    // from files must be checked with this before anything else is called.
    bool isSound() const;
    std::vector<XoGePoint3d> loopPoints(const Loop& loop) const;
    XoGePlane facePlane(int face) const;  // outward normal
    std::vector<Edge> edges() const;      // without duplicates, in the order of the faces
    double area() const;
    double volume() const;  // negative if the faces point inward; meaningless for an open body
    XoDbExtents extents() const;
    // A reflection also reverses the loops, so that the faces still point outward.
    void transformBy(const XoGeMatrix3d& matrix);
};
