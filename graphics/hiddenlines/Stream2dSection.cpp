/*
 * Turns section geometry into window coordinates before it reaches the renderer, so the device
 * calls replace the base class's model-space ones. setSection has to run before initRenderer,
 * which hands on the resolution computed here, and before any primitive, because toDevice uses its
 * rotation and device transform.
 */
#include "graphics/hiddenlines/Stream2dSection.h"

#include "util/ClassAnnouncement.h"

ZEL_CORE_CLASS_BODY(ZelStream2dSection, ZelStreamPelkoHlr, xorxMake<ZelStream2dSection>)

void ZelStream2dSection::setSection(const XoGePoint3d& position, const XoGePoint3d& target, const XoGeVector3d& up,
                                    double fieldWidth, double fieldHeight, bool isPerspective, XoDbExtents& extents) {
    const XoGeVector3d ahead = (target - position).normal();
    m_position = position;
    m_rotation = XoGeMatrix3d().setCoordSystem({}, ahead.crossProduct(up).normal(), up.normal(), ahead).inverse();
    setCamera(position, target, up, fieldWidth, fieldHeight, isPerspective);
    // Must come before the extents are converted below, since the camera expects their centre in
    // model coordinates.
    const double resolution = m_rendition.camera.resolutionAt(extents.isEmpty() ? position : extents.centre());

    extents.transformBy(m_rotation * XoGeMatrix3d::translation(-position.asVector()));
    setExtents(extents);
    const XoGeMatrix3d& device = deviceTransform();
    // The finer of the two picture scales counts: extents 200 wide and 100 high give 499.5 and
    // 999, so 999 is used.
    m_deviceResolution = {resolution * std::max(device(0, 0), device(1, 1)), resolution * device(2, 2)};
}

XoGePoint3d ZelStream2dSection::toDevice(const XoGePoint3d& point) const {
    return deviceTransform() * (XoGePoint3d() + m_rotation * (point - m_position));
}

void ZelStream2dSection::sendPolygon(PT_Polygon outline) {
    std::vector<XoGePoint3d> inWindow;
    inWindow.reserve(outline.size());
    for (const XoGePoint3d& point : outline)
        inWindow.push_back(toDevice(point));
    m_renderer->devicePolygon(inWindow);
}

void ZelStream2dSection::sendSegment(const XoGePoint3d& start, const XoGePoint3d& end) {
    m_renderer->devicePolyline(m_rendition, toDevice(start), toDevice(end));
}

void ZelStream2dSection::sendPoint(const XoGePoint3d& point) {
    m_renderer->deviceMarker(m_rendition, toDevice(point));
}

void ZelStream2dSection::polyline(const XoGePoint3d* vertices, int count, bool isClosed, int kind, int64_t marker) {
    // A lone vertex has no segment to draw, so it becomes a marker.
    if (kind == kLines && count == 1) {
        if (recordAttributes(vertices[0]))
            sendPoint(vertices[0]);
        return;
    }
    if (kind == kFilledArea && count > 0 && recordAttributes(vertices[0]))
        sendPolygon({vertices, static_cast<size_t>(count)});
    // While solid() sends facets, only fills are wanted and the outline is left out.
    if (!m_isFillsOnly)
        ZelStreamVolo::polyline(vertices, count, isClosed, kind, marker);
}
