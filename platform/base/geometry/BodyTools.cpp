/*
 * Measures outlines by their area and uses that measure to strip a transformed facet body of
 * degenerate faces before stitching it.
 */
#include "base/geometry/BodyTools.h"

#include "base/app/Messages.h"
#include "base/geometry/Constants.h"
#include "siblings/modeler/Ostrel.h"

namespace {

constexpr int32_t kModelerError = 13511;

}  // namespace

double Zel::polygonArea(const XoGePoint3d* points, int count) {
    // The triangles of a fan around the first point are added as vectors, so those outside a
    // concave outline subtract. Fewer than three points give 0.
    XoGeVector3d sum;
    for (int i = 2; i < count; ++i)
        sum += (points[i - 1] - points[0]).crossProduct(points[i] - points[0]);
    return sum.length() / 2;
}

void Zel::cleanUpBody(Ostrel::Body& body, const XoGeMatrix3d& matrix) {
    XoGePolyhedron shape = body.polyhedron();
    shape.transformBy(matrix);
    std::erase_if(shape.faces, [&](const XoGePolyhedron::Face& face) {
        const auto outline = shape.loopPoints(face.loops.front());
        return polygonArea(outline.data(), static_cast<int>(outline.size())) <= ZelGe::smallArea;
    });
    body = Ostrel::Body(std::move(shape));
    body.stitchFaces();
}

void Zel::reportModelerError(int code) {
    printMessage(L"ZelBase80", kModelerError, code);
}
