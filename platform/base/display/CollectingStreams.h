// Streams that collect what objects draw, in world coordinates: as a bounding box, as curves or as bodies.
#pragma once

#include <memory>
#include <optional>
#include <utility>
#include <vector>

#include "base/display/StreamVolo.h"
#include "host/ge/Curves3d.h"
#include "host/ge/Extents.h"
#include "siblings/modeler/Ostrel.h"

class ZelStreamExtents : public ZelStreamVolo {
    XO_CLASS(ZelStreamExtents)

public:
    using ZelStreamVolo::ZelStreamVolo;

    const XoDbExtents& extents() const { return m_extents; }  // empty if nothing was drawn
    void clear() { m_extents = {}; }

    using ZelStreamVolo::text;
    void text(const XoGePoint3d& position, const XoGeVector3d& normal, const XoGeVector3d& direction,
              const wchar_t* string, int length, bool isRaw, double height, double widthFactor,
              double oblique) override;
    void circularArc(const XoGeCircArc3d& arc) override;
    int lineSegment(const XoGePoint3d& start, const XoGePoint3d& end) override;
    void polygon(const XoGePoint3d* vertices, const uint8_t* edgeFlags, int count) override;
    void endlessLine(const XoGePoint3d&, const XoGeVector3d&, bool) override {}  // has no extents

private:
    XoDbExtents m_extents;
};

// Collects line segments and circular arcs. All other curves become short line segments.
class ZelStreamCurves : public ZelStreamVolo {
    XO_CLASS(ZelStreamCurves)

public:
    ZelStreamCurves() = default;
    explicit ZelStreamCurves(XoDbDatabase* database, bool arcsAsSegments = false);

    const std::vector<std::unique_ptr<XoGeCurve3d>>& curves() const { return m_curves; }
    std::vector<std::unique_ptr<XoGeCurve3d>> takeCurves() { return std::exchange(m_curves, {}); }

    void circularArc(const XoGeCircArc3d& arc) override;
    int lineSegment(const XoGePoint3d& start, const XoGePoint3d& end) override;  // ignores segments without length

private:
    std::vector<std::unique_ptr<XoGeCurve3d>> m_curves;
    bool m_arcsAsSegments = false;
};

// A face of a body that a stream collected.
struct ZelBodyFace {
    int bodyId = 0;  // bodies are numbered from 1 in drawing order
    int index = -1;  // index of the face in its body
    XoGePolyhedron::Face face;
    XoGePlane plane;                                   // outward normal, world coordinates
    std::optional<XoGePolyhedron::Cylinder> cylinder;  // set if the face is a facet of a cylinder

    int tag() const { return face.tag(); }
};

// Collects everything that has faces as bodies, each with its material. Shells, meshes and filled areas become bodies
// that need not be closed.
class ZelStreamBody : public ZelStreamVolo {
    XO_CLASS(ZelStreamBody)

public:
    using ZelStreamVolo::ZelStreamVolo;

    void reset();  // removes the bodies but keeps what was pushed
    int materialCount() const;
    XoDbObjectId materialAt(int index) const;      // in drawing order; null if the index is out of range
    double quantity(XoDbObjectId material) const;  // the volume of all bodies of the material
    std::vector<Ostrel::Body> bodiesOf(XoDbObjectId material) const;
    Ostrel::Body takeBody();  // returns all bodies merged into one and empties the stream

    // Finds the face on which the point lies. Returns false, with `face` unchanged, if there is none.
    bool faceAt(const XoGePoint3d& point, ZelBodyFace& face) const;
    // Finds the face with this tag that is nearest to the point. Among equally near ones, a face of the given body is
    // preferred. `fits` is set to whether the point lies on the face. Returns false if no face has the tag.
    bool matchingFace(const XoGePoint3d& point, int bodyId, int tag, ZelBodyFace& face, bool& fits) const;
    // Moves the point along the line of sight onto the face that is nearest to the viewer. Returns false, with both
    // unchanged, if the line meets no face that is turned towards the viewer.
    bool frontFace(XoGePoint3d& point, const XoGeVector3d& towardsViewer, ZelBodyFace& face) const;
    // Returns the point of the face that is nearest to `point`. The face must come from this stream.
    XoGePoint3d closestPoint(const ZelBodyFace& face, const XoGePoint3d& point) const;

    void body(const Ostrel::Body& body) override;
    void polyline(const XoGePoint3d* vertices, int count, bool isClosed, int kind, int64_t marker) override;
    void polygon(const XoGePoint3d*, const uint8_t*, int) override {}
    void shell(int vertexCount, const XoGePoint3d* vertices, int faceListSize, const int* faces,
               const uint8_t* edgeFlags = nullptr, const ZelFaceData* faceData = nullptr) override;
    void mesh(int rows, int columns, const XoGePoint3d* vertices, const ZelFaceData* faceData = nullptr) override;
    bool streamQuery5() const override { return false; }
    bool streamQuery6() const override { return true; }

private:
    struct Collected {
        XoDbObjectId material;
        Ostrel::Body body;
    };
    double tolerance() const;
    template <class Accept>
    double nearestFace(const XoGePoint3d& point, Accept accept, ZelBodyFace& face) const;

    std::vector<Collected> m_bodies;
};
