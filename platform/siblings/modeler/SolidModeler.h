// Bodies of the solid modeler. They are stored as facet bodies, because their faces are planar too.
#pragma once

#include <functional>
#include <memory>

#include "siblings/modeler/Ostrel.h"

class XoDb3dSolid;
class ZelStreamVolo;

class ZelSolidBody {
public:
    ZelSolidBody() = default;
    explicit ZelSolidBody(Ostrel::Body body) : m_body(std::move(body)) {}

    const Ostrel::Body& facetBody() const { return m_body; }
    bool isEmpty() const { return m_body.faceCount() == 0; }
    bool isValid() const { return m_body.isValid(); }

    // Whether the body was converted to the modeler's own form. Both forms are drawn in the same way.
    bool isConverted() const { return m_isConverted; }
    void convert() { m_isConverted = true; }

    // Throws like Ostrel::Body::united. The result is converted if this body is.
    ZelSolidBody unite(const ZelSolidBody& other) const;
    void combine(const ZelSolidBody& other);  // Adds the faces of the other body without cutting either.
    void tidy();                              // Stitches the faces and merges neighbours in the same plane.

    struct RayHit {
        int face = -1;         // index in the facet body
        int edge = -1;         // The edge of the face, counted loop after loop, if the ray hits its border.
        double parameter = 0;  // distance from the ray's start
    };
    // Finds the first face that the ray hits within the length. Returns false if there is none.
    bool rayTest(const XoGePoint3d& start, const XoGeVector3d& direction, double length, RayHit& hit) const;

    void facetInto(ZelStreamVolo& stream) const;  // Draws the faces without edges.
    // Calls the function for each edge. The marker is 0, or for an edge that only approximates a curved surface, one
    // that is never drawn.
    using PolylineCall = std::function<void(const XoGePoint3d* points, int count, int64_t marker)>;
    void edgePolylines(const PolylineCall& call) const;
    // Returns null unless the body is closed. The solid is in no drawing.
    std::unique_ptr<XoDb3dSolid> makeSolid() const;

private:
    Ostrel::Body m_body;
    bool m_isConverted = false;
};

class ZelSolidModeler {
public:
    // Declares the modeler's module to the host as loaded. Call it before making solids.
    static void load();
};
