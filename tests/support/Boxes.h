// Makes boxes as bodies, and provides placements at which geometry tests run.
#pragma once

#include <algorithm>
#include <random>

#include "siblings/modeler/Ostrel.h"

// Vertices 0 to 3 go round the bottom and 4 to 7 round the top, in the same order. Each loop runs
// counterclockwise seen from outside, so the normals point outwards.
inline Ostrel::Body boxBody(const XoDbExtents& box, const XoGeMatrix3d& placement = {}) {
    const XoGePoint3d &low = box.minPoint(), &high = box.maxPoint();
    XoGePolyhedron shape;
    for (const double z : {low.z, high.z})
        shape.vertices.insert(shape.vertices.end(),
                              {{low.x, low.y, z}, {high.x, low.y, z}, {high.x, high.y, z}, {low.x, high.y, z}});
    for (const XoGePolyhedron::Loop& loop : std::initializer_list<XoGePolyhedron::Loop>{
             {0, 3, 2, 1}, {4, 5, 6, 7}, {0, 1, 5, 4}, {1, 2, 6, 5}, {2, 3, 7, 6}, {3, 0, 4, 7}})
        shape.faces.push_back({{loop}});
    shape.transformBy(placement);
    return Ostrel::Body(std::move(shape));
}

// Its corners have whole coordinates from 0 to `cells`, so such boxes often touch and share planes.
inline XoDbExtents randomGridBox(std::mt19937& random, int cells, int largest) {
    double low[3], high[3];
    for (int axis = 0; axis < 3; ++axis) {
        // `cells` and `largest` must be at least 1. Each side is at least 1 long: with 4 cells, a
        // start of 3 and a length of 3, the end is cut from 6 to 4.
        const int start = static_cast<int>(random() % cells);
        low[axis] = start;
        high[axis] = std::min(cells, start + 1 + static_cast<int>(random() % largest));
    }
    return {{low[0], low[1], low[2]}, {high[0], high[1], high[2]}};
}

struct Placement {
    const char* name;
    XoGeMatrix3d matrix;
};
inline std::vector<Placement> placements() {
    // At 1e7 neighbouring doubles are about 2e-9 apart, so the last placement shows whether
    // tolerances cope with rounding.
    const XoGeMatrix3d turn = XoGeMatrix3d::rotation(0.7, XoGeVector3d(1, 2, 3).normal());
    return {{"at the origin", {}},
            {"turned", turn},
            {"turned and far away", XoGeMatrix3d::translation({1e7, -1e7, 1e7}) * turn}};
}
