#pragma once

#include "host/ge/PlanarArrangement.h"
#include "host/ge/PointNumbers.h"
#include "siblings/modeler/Ostrel.h"

namespace Ostrel {

// Puts a body together from faces that were worked out one by one.
class BodyBuilder {
public:
    // What a face has besides its loops.
    struct FaceKind {
        uint8_t flags = 0;
        int32_t surface = -1;
        bool operator==(const FaceKind&) const = default;
    };

    // Takes over the vertices and cylinders of a body that is being worked on, so that the result keeps their exact
    // coordinates. Returns the number by which the other calls name that body.
    int addSource(const XoGePolyhedron& shape);
    // Facets of the same cylinder have the same kind, whichever source they come from.
    FaceKind kindOf(int source, const XoGePolyhedron::Face& face) const;

    void keepFace(int source, const XoGePolyhedron::Face& face);
    // Adds a face for each area of the region, which lies in the plane. Throws if the region can't be worked out.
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
