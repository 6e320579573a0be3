#include "host/db/entities/Chains.h"
#include "host/ge/PlanarOffset.h"

using Volo::ErrorStatus;

namespace {

XoGeRing2d edgesOf(const XoDbFlatChain& chain, bool isClosed) {
    XoGeRing2d edges;
    for (size_t i = 0; i < (isClosed ? chain.size() : chain.size() - 1); ++i) {
        const XoGePoint2d& end = chain[(i + 1) % chain.size()].point;
        if (!chain[i].point.isEqualTo(end))
            edges.push_back({chain[i].point, end, chain[i].bulge, 0, static_cast<int32_t>(i), 0});
    }
    return edges;
}

XoDbPolyline::Vertex vertexOf(const XoGeEdge2d& edge, const XoDbFlatChain& sources) {
    XoDbPolyline::Vertex vertex = sources[edge.source];
    vertex.point = edge.start;
    vertex.bulge = edge.bulge;
    return vertex;
}

// An open chain is offset as a ring: the chain itself, offset by the distance, and the way back along it with distance
// 0. This function extracts the result from the offset ring: the runs of pieces at the full distance. Pieces that
// connect the chain with a run are dropped. Within a run, such pieces connect moved edges that no longer meet, and are
// kept.
void appendOffsetRuns(const XoGeRing2d& chainEdges, double distance, const XoGeRing2d& ring,
                      const XoDbFlatChain& sources, std::vector<XoDbFlatChain>& chains) {
    enum Place { OnChain, Between, AtDistance };
    std::vector<const XoGeEdge2d*> edgeFrom(sources.size());
    for (const XoGeEdge2d& edge : chainEdges)
        edgeFrom[edge.source] = &edge;
    std::vector<Place> places;
    for (const XoGeEdge2d& piece : ring) {
        const double apart = edgeFrom[piece.source]->closestPoint(piece.middle()).distanceTo(piece.middle());
        places.push_back(apart < 1e-6 * distance ? OnChain : apart < (1 - 1e-6) * distance ? Between : AtDistance);
    }
    const size_t count = ring.size(), start = std::find(places.begin(), places.end(), OnChain) - places.begin();
    for (size_t i = 0; i < count;) {
        // The run goes from the first to the last piece at the full distance before the ring returns to the chain.
        size_t end = i, last = i;
        while (end < count && places[(start + end) % count] != OnChain)
            if (places[(start + end++) % count] == AtDistance)
                last = end;
        while (i < last && places[(start + i) % count] == Between)
            ++i;
        if (i < last) {
            XoDbFlatChain& chain = chains.emplace_back();
            for (; i < last; ++i)
                chain.push_back(vertexOf(ring[(start + i) % count], sources));
            chain.push_back({ring[(start + last - 1) % count].end});
        }
        i = end + 1;
    }
}

void reverseChain(XoDbFlatChain& chain) {
    XoDbPolyline polyline;
    polyline.setVertices(std::move(chain));
    polyline.reverse();
    chain = polyline.vertices();
}

}  // namespace

ErrorStatus xodbOffsetChain(const XoDbFlatChain& chain, bool isClosed, double distance,
                            std::vector<XoDbFlatChain>& moved) {
    if (!isClosed && distance < 0) {
        XoDbFlatChain back = chain;
        reverseChain(back);
        const auto status = xodbOffsetChain(back, false, -distance, moved);
        std::for_each(moved.begin(), moved.end(), reverseChain);
        return status;
    }
    if (chain.size() < 2)
        return ErrorStatus::InvalidInput;
    XoGeRing2d ring = edgesOf(chain, isClosed);
    if (ring.empty() || distance == 0)
        return ErrorStatus::InvalidInput;
    std::vector<double> distances(ring.size(), distance);
    const XoGeRing2d chainEdges = ring;
    if (!isClosed)
        for (size_t i = chainEdges.size(); i-- > 0;) {
            ring.push_back(chainEdges[i].reversed());
            distances.push_back(0);
        }
    std::vector<XoGeRing2d> rings;
    switch (offsetRing2d(ring, distances, rings)) {
        case XoGeOutcome::failed:
            return ErrorStatus::DegenerateGeometry;
        case XoGeOutcome::empty:
            return ErrorStatus::Ok;
        case XoGeOutcome::done:
            break;
    }
    for (const XoGeRing2d& result : rings) {
        if (!isClosed) {
            appendOffsetRuns(chainEdges, distance, result, chain, moved);
            continue;
        }
        XoDbFlatChain& closed = moved.emplace_back();
        for (const XoGeEdge2d& edge : result)
            closed.push_back(vertexOf(edge, chain));
    }
    return ErrorStatus::Ok;
}
