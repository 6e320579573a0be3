#pragma once

#include "siblings/modeler/Ostrel.h"

namespace Ostrel {

// The faces of a polyhedron, linked by their edges.
struct Parts {
    explicit Parts(std::shared_ptr<const XoGePolyhedron> shape);
    Parts(const Parts&) = delete;
    Parts& operator=(const Parts&) = delete;

    std::vector<Vertex> vertices;
    std::vector<Edge> edges;  // both sides of each, in the order of the faces
    std::vector<Face> faces;
};

void dropUnusedVertices(XoGePolyhedron& shape);
// Removes vertices where only two edges meet and these are collinear.
void dropStraightVertices(XoGePolyhedron& shape);

}  // namespace Ostrel
