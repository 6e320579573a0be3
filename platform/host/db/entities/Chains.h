// What polylines of all kinds share. Their parameter is the number of the vertex plus the share of the segment.
#pragma once

#include "host/db/entities/Polyline.h"

using XoDbFlatChain = std::vector<XoDbPolyline::Vertex>;

// The flat arc in space, running the same way: from its reference vector on.
XoGeCircArc3d xodbArcInSpace(const XoGeCircArc2d& arc, const XoGeMatrix3d& planeToWorld);

// Between vertex parameters and those of the chain that geCurve gives; `rate` is the range of the segment.
double xodbVertexToGe(const XoGeCurve3d& chain, double parameter, double& rate);
double xodbVertexFromGe(const XoGeCurve3d& chain, double geParameter);

// Which vertex and which segment stand at index i after the chain was turned round. A closed one keeps its start.
struct XoDbReversedIndices {
    int vertex, segment;
};
inline XoDbReversedIndices xodbReversedIndices(int i, int count, bool isClosed) {
    return isClosed ? XoDbReversedIndices{(count - i) % count, count - 1 - i}
                    : XoDbReversedIndices{count - 1 - i, (2 * count - 2 - i) % count};
}

void xodbDrawChain(const XoDbCurve& curve, XoGiWorldDraw& context);
// A line or arc for each segment, with the properties of the curve.
Volo::ErrorStatus xodbExplodeChain(const XoDbCurve& curve, const XoGeVector3d& normal, double thickness,
                                   XoArray<XoDbEntity*>& pieces);

// Chains at that distance, to the right above 0; none when nothing is left. Widths are those of the source segments.
Volo::ErrorStatus xodbOffsetChain(const XoDbFlatChain& chain, bool isClosed, double distance,
                                  std::vector<XoDbFlatChain>& moved);
