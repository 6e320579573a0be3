// How it works:
// 1. End points that are closer together than the tolerance become one vertex.
// 2. Edges whose boxes touch are tested against each other. An end point close to another edge is a common point. Where
//    edges cross elsewhere, a new vertex is added.
// 3. Every edge is cut into pieces at the vertices close to it.
// 4. Since these vertices are only close to the edge, its pieces can be slightly bent. They may then pass other
//    vertices on the wrong side or cross other pieces. In that case the pieces are cut again, until none is bent any
//    more. Exact drawings need only one round.
#include "host/ge/EdgeCutter.h"

#include <cmath>

#include "host/ge/BoxTree.h"
#include "host/ge/Buckets.h"
#include "host/ge/Carrier.h"

namespace {

// Finds the vertex at a point, or adds one. The vertices are in a hash table of square cells.
class VertexFinder {
public:
    VertexFinder(XoGeCutEdges& result, const XoGePoint2d& origin, double tol, size_t expected)
        : m_result(result), m_origin(origin), m_tol(tol), m_perCell(1 / (kCellSize * tol)) {
        size_t size = 64;
        while (size < expected * 2)
            size *= 2;
        m_table.assign(size, kNone);
    }

    uint32_t at(const XoGePoint2d& local) { return at(local, local + m_origin.asVector()); }
    uint32_t at(const XoGePoint2d& local, const XoGePoint2d& exact) {
        // Near the border of a cell, the vertex can be in the neighbouring cell.
        const double x = local.x * m_perCell, y = local.y * m_perCell;
        const auto column = static_cast<int64_t>(std::floor(x)), row = static_cast<int64_t>(std::floor(y));
        const int64_t left = static_cast<int64_t>(std::floor(x - kReach)),
                      right = static_cast<int64_t>(std::floor(x + kReach));
        const int64_t below = static_cast<int64_t>(std::floor(y - kReach)),
                      above = static_cast<int64_t>(std::floor(y + kReach));
        uint32_t found = kNone;  // the oldest one, so that a point always yields the same vertex
        for (int64_t i = left; i <= right; ++i)
            for (int64_t j = below; j <= above; ++j)
                for (size_t slot = slotOf(i, j); m_table[slot] != kNone; slot = (slot + 1) & (m_table.size() - 1))
                    if ((m_result.vertices[m_table[slot]] - local).lengthSqrd() <= m_tol * m_tol)
                        found = std::min(found, m_table[slot]);
        return found != kNone ? found : add(local, exact, column, row);
    }

private:
    static constexpr uint32_t kNone = UINT32_MAX;
    static constexpr double kCellSize = 64;  // in tolerances
    static constexpr double kReach = 1.001 / kCellSize;

    size_t slotOf(int64_t column, int64_t row) const {
        uint64_t key =
            static_cast<uint64_t>(column) * 0x9E3779B97F4A7C15u ^ static_cast<uint64_t>(row) * 0xC2B2AE3D27D4EB4Fu;
        key ^= key >> 32;
        return key * 0x9E3779B97F4A7C15u >> 20 & (m_table.size() - 1);
    }
    uint32_t add(const XoGePoint2d& local, const XoGePoint2d& exact, int64_t column, int64_t row) {
        if (m_result.vertices.size() * 2 >= m_table.size())
            grow();
        const auto vertex = static_cast<uint32_t>(m_result.vertices.size());
        m_result.vertices.push_back(local);
        m_result.exact.push_back(exact);
        put(vertex, column, row);
        return vertex;
    }
    void put(uint32_t vertex, int64_t column, int64_t row) {
        size_t slot = slotOf(column, row);
        while (m_table[slot] != kNone)
            slot = (slot + 1) & (m_table.size() - 1);
        m_table[slot] = vertex;
    }
    void grow() {
        m_table.assign(m_table.size() * 2, kNone);
        for (uint32_t vertex = 0; vertex < m_result.vertices.size(); ++vertex) {
            const XoGePoint2d& p = m_result.vertices[vertex];
            put(vertex, static_cast<int64_t>(std::floor(p.x * m_perCell)),
                static_cast<int64_t>(std::floor(p.y * m_perCell)));
        }
    }

    XoGeCutEdges& m_result;
    XoGePoint2d m_origin;
    double m_tol, m_perCell;
    std::vector<uint32_t> m_table;
};

// A line, or an arc of at most half a turn.
struct Curve : XoGeCarrier2d {
    XoGePoint2d end, middle;
    double middleToEndSquared;
    double bulge;
    uint32_t startVertex, endVertex, edge;

    Curve(const std::vector<XoGePoint2d>& vertices, uint32_t startVertex, uint32_t endVertex, double bulge,
          uint32_t edge)
        : XoGeCarrier2d(XoGeEdge2d{vertices[startVertex], vertices[endVertex], bulge}),
          end(vertices[endVertex]),
          middle(start + chord() / 2 - chord().perpVector() * (bulge / 2)),
          middleToEndSquared((end - middle).lengthSqrd()),
          bulge(bulge),
          startVertex(startVertex),
          endVertex(endVertex),
          edge(edge) {}

    XoGeVector2d chord() const { return end - start; }
    // Returns whether a point of the infinite line or full circle is between the ends of the curve.
    bool holds(const XoGePoint2d& p) const { return (p - middle).lengthSqrd() < middleToEndSquared; }
    bool endsAt(uint32_t vertex) const { return vertex == startVertex || vertex == endVertex; }
    // A sort key for points near the curve: it increases from the start of the curve to its end.
    double order(const XoGePoint2d& p) const {
        if (bulge == 0)
            return (p - start).dotProduct(chord());
        const XoGePoint2d foot = p - normalAt(p) * offside(p);
        return (foot - start).lengthSqrd() / (foot - end).lengthSqrd();  // accurate near both ends
    }

    double bulgeBetween(const XoGePoint2d& p, const XoGePoint2d& q) const {
        const XoGeVector2d part = q - p;
        const double size = quickLength(part);
        return curvature * size / 2 / (1 + part.crossProduct(normalAt(p)) / size);
    }
    XoGeBox2d box(double tol) const {
        const XoGeVector2d depth = chord().perpVector() * (-bulge / 2);
        const double left = std::min(0.0, depth.x), right = std::max(0.0, depth.x);
        const double below = std::min(0.0, depth.y), above = std::max(0.0, depth.y);
        return {std::min(start.x, end.x) + left - tol, std::min(start.y, end.y) + below - tol,
                std::max(start.x, end.x) + right + tol, std::max(start.y, end.y) + above + tol};
    }
};

class Cutter {
public:
    Cutter(const std::vector<XoGeEdge2d>& edges, const XoGePoint2d& origin, double tol, XoGeCutEdges& result)
        : m_edges(edges),
          m_origin(origin),
          m_tol(tol),
          m_reach(tol / 2),
          m_result(result),
          m_finder(result, origin, tol, edges.size()) {}

    void run() {
        findEnds();
        makeCurves();
        constexpr int kMostRounds = 10;
        for (int round = 1; cutCurves() && round < kMostRounds; ++round) {
            m_curves.clear();
            for (const auto& piece : m_result.pieces)
                addCurve(piece.from, piece.to, piece.bulge, piece.edge);
        }
    }

private:
    struct Cut {
        uint32_t curve, vertex;
    };

    void findEnds() {
        const size_t count = m_edges.size();
        m_result.vertices.reserve(count * 2);
        m_result.exact.reserve(count * 2);
        m_result.startOf.resize(count);
        m_result.endOf.resize(count);
        const auto follows = [this](size_t next, size_t edge) {
            return m_edges[next].start.x == m_edges[edge].end.x && m_edges[next].start.y == m_edges[edge].end.y;
        };
        for (size_t i = 0; i < count; ++i)
            m_result.startOf[i] = vertexAt(m_edges[i].start);
        for (size_t i = 0; i < count; ++i)  // most edges end where the next one starts
            m_result.endOf[i] = i + 1 < count && follows(i + 1, i) ? m_result.startOf[i + 1] : vertexAt(m_edges[i].end);
    }
    uint32_t vertexAt(const XoGePoint2d& point) { return m_finder.at(point - m_origin.asVector(), point); }

    void makeCurves() {
        m_curves.reserve(m_edges.size());
        for (uint32_t i = 0; i < m_edges.size(); ++i) {
            const uint32_t start = m_result.startOf[i], end = m_result.endOf[i];
            const double bulge = m_edges[i].bulge;
            if (std::abs(bulge) > 1) {  // two halves, so that no curve starts and ends in the same vertex
                const uint32_t middle = m_finder.at(m_edges[i].middle() - m_origin.asVector());
                const double half = std::tan(std::atan(bulge) / 2);
                addCurve(start, middle, half, i);
                addCurve(middle, end, half, i);
            } else {
                addCurve(start, end, bulge, i);
            }
        }
    }
    void addCurve(uint32_t start, uint32_t end, double bulge, uint32_t edge) {
        if (start != end)
            m_curves.emplace_back(m_result.vertices, start, end, bulge, edge);
    }

    void meet(uint32_t a, uint32_t b) {
        if (m_curves[a].bulge == 0 && m_curves[b].bulge == 0)
            meetLines(a, b);
        else
            meetArcs(a, b);
    }

    // A faster version of meetArcs, since most pairs are lines.
    void meetLines(uint32_t indexA, uint32_t indexB) {
        const Curve &a = m_curves[indexA], &b = m_curves[indexB];
        const double startOfB = a.offside(b.start), endOfB = a.offside(b.end);
        if ((startOfB > m_reach && endOfB > m_reach) || (startOfB < -m_reach && endOfB < -m_reach))
            return;
        const double startOfA = b.offside(a.start), endOfA = b.offside(a.end);
        if ((startOfA > m_reach && endOfA > m_reach) || (startOfA < -m_reach && endOfA < -m_reach))
            return;
        bool touch = a.endsAt(b.startVertex) || a.endsAt(b.endVertex);
        touch |= cutIfOn(indexA, b.startVertex, startOfB);
        touch |= cutIfOn(indexA, b.endVertex, endOfB);
        touch |= cutIfOn(indexB, a.startVertex, startOfA);
        touch |= cutIfOn(indexB, a.endVertex, endOfA);
        if (!touch && startOfB * endOfB < 0 && startOfA * endOfA < 0)
            crossAt(indexA, indexB, b.start + b.chord() * (startOfB / (startOfB - endOfB)));
    }

    void meetArcs(uint32_t indexA, uint32_t indexB) {
        const Curve &a = m_curves[indexA], &b = m_curves[indexB];
        XoGePoint2d crossings[2];
        const int count = a.cross(b, m_reach, crossings);
        bool hasVertex[2] = {};
        const auto touch = [&](const XoGePoint2d& p) {  // the nearest crossing needs no vertex of its own
            hasVertex[count == 2 && (crossings[1] - p).lengthSqrd() < (crossings[0] - p).lengthSqrd()] = true;
        };
        for (const uint32_t vertex : {b.startVertex, b.endVertex})
            if (a.endsAt(vertex) || cutIfOn(indexA, vertex, a.offside(m_result.vertices[vertex])))
                touch(m_result.vertices[vertex]);
        for (const uint32_t vertex : {a.startVertex, a.endVertex})
            if (cutIfOn(indexB, vertex, b.offside(m_result.vertices[vertex])))
                touch(m_result.vertices[vertex]);
        for (int i = 0; i < count; ++i)
            if (!hasVertex[i] && a.holds(crossings[i]) && b.holds(crossings[i]))
                crossAt(indexA, indexB, crossings[i]);
    }

    // Cuts the curve at the vertex if it is on the curve, and returns whether it is.
    bool cutIfOn(uint32_t curve, uint32_t vertex, double offside) {
        if (std::abs(offside) > m_reach || m_curves[curve].endsAt(vertex) ||
            !m_curves[curve].holds(m_result.vertices[vertex]))
            return false;
        m_cuts.push_back({curve, vertex});
        m_hasBent |= std::abs(offside) > m_tol / 1000;  // a smaller distance is due to rounding
        return true;
    }

    void crossAt(uint32_t a, uint32_t b, const XoGePoint2d& point) {
        const uint32_t vertex = m_finder.at(point);
        for (const uint32_t curve : {a, b})
            if (!m_curves[curve].endsAt(vertex))
                m_cuts.push_back({curve, vertex});
        m_hasBent |= (m_result.vertices[vertex] - point).lengthSqrd() > m_tol * m_tol / 1e6;
        // A third curve through this vertex is found when it is tested against one of these two, unless they cross at a
        // small angle. Only then the neighbourhood is searched, which would take a fifth of the time for all crossings.
        if (std::abs(m_curves[a].normalAt(point).crossProduct(m_curves[b].normalAt(point))) < 0.9)
            m_sharpCrossings.push_back(vertex);
    }

    // Returns whether pieces are bent.
    bool cutCurves() {
        std::vector<XoGeBox2d> boxes;
        boxes.reserve(m_curves.size());
        for (const Curve& curve : m_curves)
            boxes.push_back(curve.box(m_tol));
        const XoGeBoxTree tree(boxes);
        m_cuts.clear();
        m_hasBent = false;
        m_sharpCrossings.clear();
        tree.visitPairs([this](uint32_t a, uint32_t b) { meet(a, b); });
        for (const uint32_t vertex : m_sharpCrossings) {
            const XoGePoint2d& p = m_result.vertices[vertex];
            tree.visitIn({p.x, p.y, p.x, p.y},
                         [&](uint32_t curve) { cutIfOn(curve, vertex, m_curves[curve].offside(p)); });
        }
        makePieces();
        return m_hasBent;
    }

    void makePieces() {
        XoGeBuckets cutsOf(m_curves.size(), m_cuts.size(), [this](uint32_t cut) { return m_cuts[cut].curve; });
        m_result.pieces.clear();
        m_result.pieces.reserve(m_curves.size() + m_cuts.size());
        std::vector<std::pair<double, uint32_t>> inOrder;
        for (size_t i = 0; i < m_curves.size(); ++i) {
            const Curve& curve = m_curves[i];
            inOrder.clear();
            for (const uint32_t cut : cutsOf[i])
                inOrder.emplace_back(curve.order(m_result.vertices[m_cuts[cut].vertex]), m_cuts[cut].vertex);
            if (inOrder.size() > 1)
                std::sort(inOrder.begin(), inOrder.end());
            uint32_t from = curve.startVertex;
            for (const auto& [order, vertex] : inOrder) {
                if (vertex != from)
                    addPiece(curve, from, vertex);
                from = vertex;
            }
            addPiece(curve, from, curve.endVertex);
        }
    }
    void addPiece(const Curve& curve, uint32_t from, uint32_t to) {
        const bool isWhole = from == curve.startVertex && to == curve.endVertex;
        const double bulge = curve.bulge == 0 || isWhole
                                 ? curve.bulge
                                 : curve.bulgeBetween(m_result.vertices[from], m_result.vertices[to]);
        m_result.pieces.push_back({from, to, bulge, curve.edge});
    }

    const std::vector<XoGeEdge2d>& m_edges;
    XoGePoint2d m_origin;
    double m_tol;
    double
        m_reach;  // a vertex this close is on an edge; with the full tolerance, close vertices could bend it endlessly
    XoGeCutEdges& m_result;
    VertexFinder m_finder;
    std::vector<Curve> m_curves;
    std::vector<Cut> m_cuts;
    std::vector<uint32_t> m_sharpCrossings;
    bool m_hasBent = false;
};

}  // namespace

XoGeCutEdges::XoGeCutEdges(const std::vector<XoGeEdge2d>& edges, const XoGePoint2d& origin, double tol) {
    Cutter(edges, origin, tol, *this).run();
}
