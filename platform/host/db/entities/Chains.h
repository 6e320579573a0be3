// Functions that all kinds of polylines share. The parameter of a point on a polyline is the index of the vertex before
// it plus its relative position on the segment, from 0 to 1.
#pragma once

#include "host/db/entities/Polyline.h"

using XoDbFlatChain = std::vector<XoDbPolyline::Vertex>;

// Converts the arc to space. It keeps its direction and starts at its reference vector.
XoGeCircArc3d xodbArcInSpace(const XoGeCircArc2d& arc, const XoGeMatrix3d& planeToWorld);

// Convert between parameters of a polyline and those of the curve that geCurve returns. `rate` receives the length of
// the segment's parameter range in that curve.
double xodbVertexToGe(const XoGeCurve3d& chain, double parameter, double& rate);
double xodbVertexFromGe(const XoGeCurve3d& chain, double geParameter);

// The previous indices of the vertex and the segment that have index i after the chain was reversed. A closed chain
// keeps its first vertex.
struct XoDbReversedIndices {
    int vertex, segment;
};
inline XoDbReversedIndices xodbReversedIndices(int i, int count, bool isClosed) {
    return isClosed ? XoDbReversedIndices{(count - i) % count, count - 1 - i}
                    : XoDbReversedIndices{count - 1 - i, (2 * count - 2 - i) % count};
}

void xodbDrawChain(const XoDbCurve& curve, XoGiWorldDraw& context);
// Appends a line or an arc for each segment, with the properties of the curve.
Volo::ErrorStatus xodbExplodeChain(const XoDbCurve& curve, const XoGeVector3d& normal, double thickness,
                                   XoArray<XoDbEntity*>& pieces);

// Appends the chains at the given distance; positive distances are to the right. There are none if the chain vanishes.
// Segments keep their widths.
Volo::ErrorStatus xodbOffsetChain(const XoDbFlatChain& chain, bool isClosed, double distance,
                                  std::vector<XoDbFlatChain>& moved);
