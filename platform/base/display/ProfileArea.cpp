/*
 * Fills a flat profile by drawing each of its separate areas as a shell with one face, at z = 0
 * under the plane's transform.
 */
#include "base/display/FaceDisplay.h"
#include "base/display/StreamVolo.h"
#include "base/geometry/Profile.h"

void ZelStreamVolo::drawProfileArea(const XoGeMatrix3d& planeToWorld, const ZelFaceDisplay& display,
                                    const ZelGeProfile& profile) {
    if (!display.fillsArea())
        return;
    pushModelTransform(planeToWorld);
    for (const auto& area : profile.splitAreas()) {
        std::vector<XoGePoint3d> vertices;
        std::vector<int> face;
        for (int i = 0; i < area->ringCount(); ++i) {
            XoArray<XoGePoint2d> points;
            for (int k = 0; k < area->ringAt(i)->segmentCount(); ++k)
                area->ringAt(i)->segmentAt(k)->tessellate(points, false);
            // Each ring starts with its number of points, negative for a hole. A square with a
            // triangular hole gives 4 0 1 2 3 -3 4 5 6.
            face.push_back(i == 0 ? points.length() : -points.length());
            for (const auto& point : points) {
                face.push_back(static_cast<int>(vertices.size()));
                vertices.push_back({point.x, point.y, 0});
            }
        }
        // Rings are closed and so have as many edges as vertices, which makes one flag per vertex
        // enough.
        const std::vector<uint8_t> hidden(vertices.size(), 0);
        drawShell(static_cast<int>(vertices.size()), vertices.data(), static_cast<int>(face.size()), face.data(),
                  hidden.data());
    }
    popModelTransform();
}
