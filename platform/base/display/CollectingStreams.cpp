/*
 * Gathers what is drawn into it, either by growing a box around texts, arcs, segments and polygons
 * or by keeping segments and arcs as curve objects. Both streams override the drawing calls of
 * their base class, and what they gather adds up until it is cleared or taken.
 */
#include "base/display/CollectingStreams.h"

#include "base/app/Decorators.h"
#include "host/gi/StrokeFont.h"

ZEL_CLASS_BODY(ZelStreamExtents, ZelStreamVolo, xorxMake<ZelStreamExtents>)
ZEL_CLASS_BODY(ZelStreamCurves, ZelStreamVolo, xorxMake<ZelStreamCurves>)

void ZelStreamExtents::text(const XoGePoint3d& position, const XoGeVector3d& normal, const XoGeVector3d& direction,
                            const wchar_t* string, int length, bool, double height, double widthFactor,
                            double oblique) {
    // A negative length means that the string ends with a zero; otherwise exactly that many
    // characters are read.
    const std::wstring shown = length < 0 ? std::wstring(string) : std::wstring(string, length);
    const auto toWorld = xogiTextToWorld({position, normal, direction, height, widthFactor, oblique, shown});
    const auto box = XoGiStrokeFont::textBox(shown, height, widthFactor, oblique);
    // Text can be turned or slanted in space, so each corner of its box is added in world
    // coordinates.
    for (const XoGePoint3d& corner : box.corners(toWorld))
        m_extents.addPoint(corner);
}

void ZelStreamExtents::circularArc(const XoGeCircArc3d& arc) {
    m_extents.addExt(arc.extents());
}

int ZelStreamExtents::lineSegment(const XoGePoint3d& start, const XoGePoint3d& end) {
    m_extents.addPoint(start);
    m_extents.addPoint(end);
    return 0;
}

void ZelStreamExtents::polygon(const XoGePoint3d* vertices, const uint8_t*, int count) {
    // The edge flags are ignored, since a face takes up space even where its edges are hidden.
    for (int i = 0; i < count; ++i)
        m_extents.addPoint(vertices[i]);
}

ZelStreamCurves::ZelStreamCurves(XoDbDatabase* database, bool arcsAsSegments)
    : ZelStreamVolo(database), m_arcsAsSegments(arcsAsSegments) {}

void ZelStreamCurves::circularArc(const XoGeCircArc3d& arc) {
    if (m_arcsAsSegments)
        ZelStreamVolo::circularArc(arc);
    else
        m_curves.push_back(arc.copy());
}

int ZelStreamCurves::lineSegment(const XoGePoint3d& start, const XoGePoint3d& end) {
    if (!start.isEqualTo(end))
        m_curves.push_back(std::make_unique<XoGeLineSeg3d>(start, end));
    return 0;
}
