/*
 * Records the curves and face outlines that an entity draws and then answers questions about them
 * by number. The constructor streams the entity once into a local stream, which fills the two
 * lists. The queries read these lists, so they don't see a later change of the entity. Only
 * nearestEdge goes back to the entity, to offer candidates to the filters.
 */
#include "base/display/SubentityPicker.h"

#include <algorithm>

#include "base/constraints/ConstraintSupport.h"
#include "base/display/StreamVolo.h"
#include "host/db/entities/Entity.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/gs/PickEngine.h"
#include "siblings/modeler/Ostrel.h"

namespace {

class PartsStream : public ZelStreamVolo {
public:
    PartsStream(XoDbDatabase* database, std::vector<ZelSubentityPicker::Edge>& edges,
                std::vector<ZelSubentityPicker::Face>& faces)
        : ZelStreamVolo(database), m_edges(edges), m_faces(faces) {
        // Parts on hidden layers count too, so the numbers don't depend on the state of the
        // layers.
        setHonourLayers(false);
    }

    void circularArc(const XoGeCircArc3d& arc) override { m_edges.push_back({arc.copy(), currentMarker()}); }
    int lineSegment(const XoGePoint3d& start, const XoGePoint3d& end) override {
        // A line without length gets no number, so the edges after it move up by one.
        if (!start.isEqualTo(end))
            m_edges.push_back({std::make_unique<XoGeLineSeg3d>(start, end), currentMarker()});
        return 0;
    }
    void body(const Ostrel::Body& body) override {
        const XoGePolyhedron& shape = body.polyhedron();
        for (const auto& face : shape.faces) {
            auto& loops = m_faces.emplace_back();
            for (const auto& loop : face.loops)
                loops.push_back(shape.loopPoints(loop));
        }
        // The base class still gets the body, since only its faces have been recorded here.
        ZelStreamVolo::body(body);
    }

private:
    std::vector<ZelSubentityPicker::Edge>& m_edges;
    std::vector<ZelSubentityPicker::Face>& m_faces;
};

// Converts a number that starts at 1 to an element. Of 3 parts, number 3 gives parts[2], while 0
// and 4 give null.
template <class T>
const T* numbered(const std::vector<T>& parts, int64_t number) {
    return number >= 1 && number <= static_cast<int64_t>(parts.size()) ? &parts[number - 1] : nullptr;
}

}  // namespace

ZelSubentityPicker::ZelSubentityPicker(const XoDbEntity& entity) : m_entity(&entity) {
    PartsStream stream(entity.database(), m_edges, m_faces);
    stream.streamEntity(const_cast<XoDbEntity*>(&entity));  // drawing doesn't change the entity
}

XoDbSubentId ZelSubentityPicker::nearestEdge(const XoGePoint3d& point, int64_t marker) const {
    std::vector<std::pair<double, int64_t>> candidates;  // distance and number of each edge
    for (size_t i = 0; i < m_edges.size(); ++i)
        if (!marker || m_edges[i].marker == marker)
            candidates.emplace_back(m_edges[i].curve->distanceTo(point), static_cast<int64_t>(i) + 1);
    if (candidates.empty())
        return {};
    // Pairs compare by distance first, so of two edges at the same distance the lower number wins.
    if (ZelSubentityFilters::isEmpty())
        return {XoDbSubentId::kEdge, std::ranges::min(candidates).second};

    std::ranges::sort(candidates);
    // With the nearest edge at distance 2 and an aperture of 5, edges up to distance 7 are offered
    // to the filters, nearest first. If they reject all of these, the result is null rather than a
    // remote edge.
    const double reach = candidates.front().first + XoGsPickEngine(currentSpaceId()).pickAperture();
    for (const auto& [distance, number] : candidates)
        if (distance <= reach && ZelSubentityFilters::accept(*m_entity, {XoDbSubentId::kEdge, number}))
            return {XoDbSubentId::kEdge, number};
    return {};
}

XoDbSubentId ZelSubentityPicker::nearestEnd(const XoDbSubentId& edge, const XoGePoint3d& point) const {
    const XoGeCurve3d* curve = edgeCurve(edge);
    if (!curve)
        return {};
    // At equal distances the start wins. For edge 3, the start is vertex 6 and the end is vertex
    // 7.
    const bool isEnd = curve->endPoint().distanceTo(point) < curve->startPoint().distanceTo(point);
    return {XoDbSubentId::kVertex, 2 * edge.index + isEnd};
}

const XoGeCurve3d* ZelSubentityPicker::edgeCurve(const XoDbSubentId& edge) const {
    const Edge* found = edge.type == XoDbSubentId::kEdge ? numbered(m_edges, edge.index) : nullptr;
    return found ? found->curve.get() : nullptr;
}

bool ZelSubentityPicker::vertexPoint(const XoDbSubentId& vertex, XoGePoint3d& point) const {
    // Vertex 7 gives edge 3 and, being odd, its end. Vertices 0 and 1 would belong to edge 0,
    // which doesn't exist. The point is left unchanged on failure.
    const Edge* edge = vertex.type == XoDbSubentId::kVertex ? numbered(m_edges, vertex.index / 2) : nullptr;
    if (edge)
        point = vertex.index % 2 ? edge->curve->endPoint() : edge->curve->startPoint();
    return edge != nullptr;
}

Volo::ErrorStatus ZelSubentityPicker::draw(const XoDbSubentId& part, ZelStreamVolo& stream) const {
    if (part.type == XoDbSubentId::kFace) {
        const Face* face = numbered(m_faces, part.index);
        if (!face)
            return Volo::ErrorStatus::KeyNotFound;
        for (const auto& loop : *face)
            stream.drawPolyline(loop.data(), static_cast<int>(loop.size()), true);
        return Volo::ErrorStatus::Ok;
    }
    // Both vertices of an edge lead to the same curve: 6 and 7 give edge 3.
    const int64_t number = part.type == XoDbSubentId::kVertex ? part.index / 2 : part.index;
    const XoGeCurve3d* curve = part.isNull() ? nullptr : edgeCurve({XoDbSubentId::kEdge, number});
    if (!curve)
        return Volo::ErrorStatus::KeyNotFound;
    stream.drawCurve(*curve);
    return Volo::ErrorStatus::Ok;
}
