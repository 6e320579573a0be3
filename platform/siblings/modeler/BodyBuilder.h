#pragma once

#include "host/ge/PlanarArrangement.h"
#include "host/ge/PointNumbers.h"
#include "siblings/modeler/Ostrel.h"

namespace Ostrel {

// Builds a body from faces that were computed separately.
class BodyBuilder {
public:
    // What a face has besides its loops.
    struct FaceKind {
        uint8_t flags = 0;
        int32_t surface = -1;
        bool operator==(const FaceKind&) const = default;
    };

    // Copies the vertices and cylinders of an input body, so that the result keeps their exact coordinates. Returns the
    // number that identifies the body in the other calls.
    int addSource(const XoGePolyhedron& shape);
    // Facets of the same cylinder have the same kind, whichever source they come from.
    FaceKind kindOf(int source, const XoGePolyhedron::Face& face) const;

    void keepFace(int source, const XoGePolyhedron::Face& face);
    // Adds a face for each area of the region, which lies in the plane. Throws if the region can't be computed.
    void addFaces(const XoGeArrangement2d& arrangement, const XoGeArrangement2d::Test& isInside, const XoGePlane& plane,
                  FaceKind kind, bool looksAlongNormal);

    // Splits edges at the vertices of their neighbours, so that every edge can find its partner.
    Body finish();

private:
    struct Source {
        std::vector<int32_t> vertices, cylinders;  // their numbers in the result
    };
    void addFace(XoGePolyhedron::Face face);
    void splitEdgesAtVertices();

    XoGePointNumbers m_vertexNumbers{absoluteTolerance};
    std::vector<Source> m_sources;
    XoGePolyhedron m_shape;
};

}  // namespace Ostrel
