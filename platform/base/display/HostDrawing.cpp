/*
 * Each drawing call of the host goes to the stream through underTraits, which puts the drawable's
 * transform and traits on the stream, draws, and takes them off again. The constructor reads the
 * viewport, view direction and starting traits from the stream once. Nothing is kept between
 * calls, so the order in which the host makes them is the order in which the stream gets the
 * graphics.
 */
#include "base/display/HostDrawing.h"

#include "base/display/StreamVolo.h"
#include "siblings/modeler/Ostrel.h"

ZelHostDrawing::ZelHostDrawing(ZelStreamVolo& stream)
    : XoGiDrawingPass(stream.database(), stream.regenType()), m_stream(stream) {
    XoGiViewInfo view;
    view.viewport = stream.viewportId();
    view.direction = stream.viewDirection();
    setView(view);
    traits() = stream.currentTraits();  // for drawables that don't set any
}

// Draws with the drawable's present traits and transform. The stream already has the entity's traits, but parts of the
// entity can have others, and blocks that it draws itself have their own position.
template <class Draw>
void ZelHostDrawing::underTraits(Draw draw) {
    const XoGiTraits traits = shownTraits();
    const bool isMoved = !modelToWorld().isEqualTo(XoGeMatrix3d::kIdentity);
    // The test is made once and used again after drawing, so that a push is matched by exactly one
    // pop.
    if (isMoved)
        m_stream.pushModelTransform(modelToWorld());
    m_stream.pushLayer(traits.layer);
    m_stream.pushColor(traits.color);
    m_stream.pushLinetype(traits.linetype);
    m_stream.pushLinetypeScale(traits.linetypeScale);
    m_stream.pushLineweight(traits.lineweight);
    m_stream.pushMarker(traits.marker);
    // The fill type is set rather than pushed, so the earlier value is kept here and put back by
    // hand. Without that, a filled drawable would change how the stream shows what follows.
    const auto fillBefore = m_stream.fillType();
    m_stream.setFillType(traits.fillType);
    draw();
    m_stream.setFillType(fillBefore);
    m_stream.popMarker();
    m_stream.popLineweight();
    m_stream.popLinetypeScale();
    m_stream.popLinetype();
    m_stream.popColor();
    m_stream.popLayer();
    if (isMoved)
        m_stream.popModelTransform();
}

void ZelHostDrawing::polyline(const XoGePoint3d* points, int count, bool isClosed) {
    underTraits([&] { m_stream.drawPolyline(points, count, isClosed); });
}

void ZelHostDrawing::polygon(const XoGePoint3d* points, const uint8_t* edgeFlags, int count) {
    underTraits([&] {
        // This has to be asked inside the callback, because underTraits sets the fill type of this
        // drawable just before it. A filled polygon goes out as a closed polyline of the kind from
        // which ZelStreamBody makes a face. Its edge flags are not passed on.
        if (m_stream.fillType() == XoGiFillType::Filled)
            m_stream.drawPolyline(points, count, true, ZelStreamVolo::kFilledArea);
        else
            m_stream.drawPolygon(points, edgeFlags, count);
    });
}

void ZelHostDrawing::circularArc(const XoGeCircArc3d& arc) {
    underTraits([&] { m_stream.drawCircularArc(arc); });
}

void ZelHostDrawing::xline(const XoGePoint3d& point, const XoGePoint3d& otherPoint) {
    underTraits([&] { m_stream.drawXline(point, otherPoint); });
}

void ZelHostDrawing::ray(const XoGePoint3d& start, const XoGePoint3d& through) {
    underTraits([&] { m_stream.drawRay(start, through); });
}

void ZelHostDrawing::text(const XoGiText& text) {
    underTraits([&] { m_stream.drawText(text); });
}

void ZelHostDrawing::shell(const XoGePoint3d* points, int count, const int* faces, int faceListLength,
                           const uint8_t* edgeFlags) {
    // The stream takes each count before its array, the reverse of the host's order.
    underTraits([&] { m_stream.drawShell(count, points, faceListLength, faces, edgeFlags); });
}

void ZelHostDrawing::mesh(int rows, int columns, const XoGePoint3d* points) {
    underTraits([&] { m_stream.drawMesh(rows, columns, points); });
}

void ZelHostDrawing::solid(const XoGePolyhedron& body) {
    underTraits([&] { m_stream.drawBody(Ostrel::Body(body)); });
}
