/*
 * Provides the default ways to break complex primitives down into simpler ones. A solid becomes a
 * shell plus line segments for its edges, a shell becomes one polygon per face, and a mesh becomes
 * four-sided polygons. Faces with holes pass through a collector that joins their loops into a
 * single outline.
 */
#include "host/gi/DrawContext.h"

#include "host/ge/Polyhedron.h"

namespace {

class OutlineWithHoles {
public:
    // Each loop is stored with its first point repeated and a hidden edge after it. Outline A B C
    // D and hole E F G give A B C D A E F G E, where the automatic closing edge from E to A
    // retraces A to E. From the second hole on, A is added again first, so that each hole is
    // reached from the same point.
    void addLoop(const XoGePoint3d* points, int pointCount, const int* indices, int count, const uint8_t* edgeFlags) {
        const bool isHole = !m_points.empty();
        if (isHole && m_loops++ > 0)
            add(m_points.front(), false);
        for (int i = 0; i <= count; ++i) {
            const int index = indices[i % count];
            if (index >= 0 && index < pointCount)
                add(points[index], i < count && (!edgeFlags || edgeFlags[i]));
        }
    }

    void finishFace(int face, const XoGiFaceCall& call) {
        if (m_loops == 0 && !m_points.empty()) {
            m_points.pop_back();  // without holes, the repeated first point is not needed
            m_flags.pop_back();
        }
        if (m_points.size() >= 3)
            call(face, m_points.data(), m_flags.data(), static_cast<int>(m_points.size()));
        *this = {};
    }

private:
    void add(const XoGePoint3d& point, bool edgeShows) {
        m_points.push_back(point);
        m_flags.push_back(edgeShows);
    }

    std::vector<XoGePoint3d> m_points;
    std::vector<uint8_t> m_flags;
    int m_loops = 0;  // number of holes
};

}  // namespace

XoGiGeometry::~XoGiGeometry() = default;
XoGiCommonDraw::~XoGiCommonDraw() = default;

void XoGiGeometry::lineSegment(const XoGePoint3d& start, const XoGePoint3d& end) {
    const XoGePoint3d points[] = {start, end};
    polyline(points, 2);
}

void xogiForEachFace(const XoGePoint3d* points, int count, const int* faces, int faceListLength,
                     const uint8_t* edgeFlags, const XoGiFaceCall& call) {
    OutlineWithHoles face;
    int number = -1;
    for (int at = 0; at < faceListLength;) {
        const int loopLength = std::abs(faces[at]);
        // A zero length would never end, and one beyond the list would read past it. Faces
        // collected so far are still delivered.
        if (loopLength == 0 || loopLength > faceListLength - at - 1)
            break;
        // A positive length ends the previous face. At the first one nothing is collected yet, so
        // no call is made and the number goes from -1 to 0.
        if (faces[at] > 0)
            face.finishFace(number++, call);
        face.addLoop(points, count, faces + at + 1, loopLength, edgeFlags);
        // The flags have no entries for the lengths, so they advance by one less than the face
        // list.
        edgeFlags = edgeFlags ? edgeFlags + loopLength : nullptr;
        at += loopLength + 1;
    }
    face.finishFace(number, call);
}

void XoGiGeometry::shell(const XoGePoint3d* points, int count, const int* faces, int faceListLength,
                         const uint8_t* edgeFlags) {
    xogiForEachFace(
        points, count, faces, faceListLength, edgeFlags,
        [this](int, const XoGePoint3d* outline, const uint8_t* flags, int length) { polygon(outline, flags, length); });
}

void XoGiGeometry::mesh(int rows, int columns, const XoGePoint3d* points) {
    for (int row = 0; row + 1 < rows; ++row)
        for (int column = 0; column + 1 < columns; ++column) {
            // The corners go round the cell; row order would make the outline cross itself.
            const XoGePoint3d* corner = points + row * columns + column;
            const XoGePoint3d cell[] = {corner[0], corner[1], corner[columns + 1], corner[columns]};
            polygon(cell, nullptr, 4);
        }
}

void XoGiGeometry::solid(const XoGePolyhedron& body) {
    std::vector<int> faces;
    for (const auto& face : body.faces)
        for (const auto& loop : face.loops) {
            const int length = static_cast<int>(loop.size());
            // Compares addresses to find the first loop, the outline, so `loop` must remain a
            // reference. Later loops get negative lengths, which mark holes.
            faces.push_back(&loop == &face.loops.front() ? length : -length);
            faces.insert(faces.end(), loop.begin(), loop.end());
        }
    const std::vector<uint8_t> hidden(faces.size(), 0);  // edges are drawn below, each only once
    shell(body.vertices.data(), static_cast<int>(body.vertices.size()), faces.data(), static_cast<int>(faces.size()),
          hidden.data());
    for (const auto& edge : body.edges())
        if (!edge.approximates)
            lineSegment(body.vertices[edge.from], body.vertices[edge.to]);
}
