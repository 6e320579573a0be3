// Bodies of the solid modeler. Their faces are planar here too, so a facet body holds all that they are.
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

    // Whether it is kept in the modeler's own form. Both forms draw the same.
    bool isConverted() const { return m_isConverted; }
    void convert() { m_isConverted = true; }

    // Throws like Ostrel::Body::united. The result is converted if this body is.
    ZelSolidBody unite(const ZelSolidBody& other) const;
    void combine(const ZelSolidBody& other);  // both side by side, uncut
    void tidy();                              // faces that touch become neighbours, neighbours in one plane one face

    struct RayHit {
        int face = -1;         // index in the facet body
        int edge = -1;         // of the face, when the ray meets its border; counted loop after loop
        double parameter = 0;  // distance from the ray's start
    };
    // The first face within that length. False, with `hit` unchanged, without one.
    bool rayTest(const XoGePoint3d& start, const XoGeVector3d& direction, double length, RayHit& hit) const;

    void facetInto(ZelStreamVolo& stream) const;  // the faces alone
    // Edges that only approximate a curved surface come with a marker that is never drawn, the others with 0.
    using PolylineCall = std::function<void(const XoGePoint3d* points, int count, int64_t marker)>;
    void edgePolylines(const PolylineCall& call) const;
    // Null unless the body is closed. Not in a drawing.
    std::unique_ptr<XoDb3dSolid> makeSolid() const;

private:
    Ostrel::Body m_body;
    bool m_isConverted = false;
};

class ZelSolidModeler {
public:
    // Tells the host that the modeler's module is there; loaded on first use by whoever makes solids.
    static void load();
};
