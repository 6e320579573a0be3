// Streams that keep what objects draw, in world coordinates: as a box, as curves, as bodies.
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

    const XoDbExtents& extents() const { return m_extents; }  // empty when nothing was drawn
    void clear() { m_extents = {}; }

    using ZelStreamVolo::text;
    void text(const XoGePoint3d& position, const XoGeVector3d& normal, const XoGeVector3d& direction,
              const wchar_t* string, int length, bool isRaw, double height, double widthFactor,
              double oblique) override;
    void circularArc(const XoGeCircArc3d& arc) override;
    int lineSegment(const XoGePoint3d& start, const XoGePoint3d& end) override;
    void polygon(const XoGePoint3d* vertices, const uint8_t* edgeFlags, int count) override;
    void endlessLine(const XoGePoint3d&, const XoGeVector3d&, bool) override {}  // has no box

private:
    XoDbExtents m_extents;
};

// Everything as line segments and circular arcs; other curves in short pieces.
class ZelStreamCurves : public ZelStreamVolo {
    XO_CLASS(ZelStreamCurves)

public:
    ZelStreamCurves() = default;
    explicit ZelStreamCurves(XoDbDatabase* database, bool arcsAsSegments = false);

    const std::vector<std::unique_ptr<XoGeCurve3d>>& curves() const { return m_curves; }
    std::vector<std::unique_ptr<XoGeCurve3d>> takeCurves() { return std::exchange(m_curves, {}); }

    void circularArc(const XoGeCircArc3d& arc) override;
    int lineSegment(const XoGePoint3d& start, const XoGePoint3d& end) override;  // none for two equal points

private:
    std::vector<std::unique_ptr<XoGeCurve3d>> m_curves;
    bool m_arcsAsSegments = false;
};

// A face of a body that a stream collected.
struct ZelBodyFace {
    int bodyId = 0;  // bodies are numbered from 1 in drawing order
    int index = -1;  // of the face in its body
    XoGePolyhedron::Face face;
    XoGePlane plane;                                   // outward normal, world coordinates
    std::optional<XoGePolyhedron::Cylinder> cylinder;  // of a facet that approximates one

    int tag() const { return face.tag(); }
};

// Everything that has faces, as bodies by material. What was drawn as single areas stays open.
class ZelStreamBody : public ZelStreamVolo {
    XO_CLASS(ZelStreamBody)

public:
    using ZelStreamVolo::ZelStreamVolo;

    void reset();  // forgets the bodies; what was pushed stays
    int materialCount() const;
    XoDbObjectId materialAt(int index) const;      // in drawing order; null for an index outside
    double quantity(XoDbObjectId material) const;  // volume
    std::vector<Ostrel::Body> bodiesOf(XoDbObjectId material) const;
    Ostrel::Body takeBody();  // all that was drawn, as one; the stream is empty then

    // The face on which the point lies. False, `face` unchanged, when it lies on none.
    bool faceAt(const XoGePoint3d& point, ZelBodyFace& face) const;
    // The nearest face with the tag, of equally near ones that of the body. `fits`: the point still lies on it.
    bool matchingFace(const XoGePoint3d& point, int bodyId, int tag, ZelBodyFace& face, bool& fits) const;
    // Moves the point along the line of sight onto the face that is nearest to the viewer. Returns false, with both
    // unchanged, if the line meets no face that is turned towards the viewer.
    bool frontFace(XoGePoint3d& point, const XoGeVector3d& towardsViewer, ZelBodyFace& face) const;
    XoGePoint3d closestPoint(const ZelBodyFace& face,
                             const XoGePoint3d& point) const;  // the face is one of this stream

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
