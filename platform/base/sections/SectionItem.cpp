/*
 * Measures, draws and files the graphics of a section item, and computes the area and outline of a
 * cut surface. Each operation on an item is a visitor with one overload for each alternative of
 * the variant, so a new alternative doesn't compile until all four visitors handle it. In a file,
 * an item consists of its traits, the index of its alternative and the data of that alternative.
 * Reading first creates an empty alternative from the index and then lets the visitor fill it.
 */
#include "base/sections/SectionItem.h"

#include "base/display/StreamVolo.h"
#include "base/sections/SectionFiling.h"
#include "host/db/filing/ArcFiling.h"
#include "host/db/filing/PolyhedronFiling.h"
#include "host/gi/DrawRecorder.h"

using Volo::ErrorStatus;
using Item = ZelSectionItem;

namespace {

void addPoints(const std::vector<XoGePoint3d>& points, XoDbExtents& box) {
    for (const XoGePoint3d& point : points)
        box.addPoint(point);
}

struct Measure {
    XoDbExtents& box;

    void operator()(const Item::PointList& list) const { addPoints(list.points, box); }
    void operator()(const Item::Point& point) const { box.addPoint(point.place); }
    // An arc is measured by the points of its chords.
    void operator()(const Item::Arc& arc) const { addPoints(xogiChords(arc.arc), box); }
    void operator()(const Item::Body& body) const { box.addExt(body.solid.facetBody().interval()); }
    void operator()(const Item::Polyline& area) const { addPoints(area.vertices, box); }
    void operator()(const Item::SegmentList&) const {}
    void operator()(const Item::ExtentsOnly& only) const { box.addExt(only.box); }
};

struct Draw {
    ZelStreamVolo& stream;

    void operator()(const Item::PointList& list) const {
        stream.drawPolyline(list.points.data(), static_cast<int>(list.points.size()));
    }
    void operator()(const Item::Point& point) const { stream.drawPolyline(&point.place, 1); }
    void operator()(const Item::Arc& arc) const { stream.drawCircularArc(arc.arc); }
    void operator()(const Item::Body& body) const {
        stream.setBodyOption(body.option);
        stream.drawBody(body.solid.facetBody());
        // The option belongs to the stream, so it is reset; otherwise the bodies drawn later would
        // inherit it.
        stream.setBodyOption(0);
    }
    void operator()(const Item::Polyline& area) const {
        stream.drawPolygon(area.vertices.data(), area.edgeFlags.data(), static_cast<int>(area.vertices.size()));
    }
    void operator()(const Item::SegmentList& list) const {
        // Takes the ends in pairs: of five ends, 0-1 and 2-3 are drawn and the last is ignored.
        // Adding to `i` rather than subtracting from the unsigned size keeps an empty list from
        // wrapping round.
        for (size_t i = 0; i + 1 < list.ends.size(); i += 2)
            if (list.ends[i].isEqualTo(list.ends[i + 1]))
                stream.drawPolyline(&list.ends[i], 1);
            else
                stream.drawLineSegment(list.ends[i], list.ends[i + 1]);
    }
    void operator()(const Item::ExtentsOnly&) const {}
};

struct Write {
    XoDbDwgFiler& filer;

    void operator()(const Item::PointList& list) const { Zel::writePoints(filer, list.points); }
    void operator()(const Item::Point& point) const { filer.writePoint3d(point.place); }
    void operator()(const Item::Arc& item) const { xodbWriteArc(filer, item.arc); }
    void operator()(const Item::Body& body) const {
        // The cast keeps all 16 bits, and Read casts back: 40000 is filed as -25536 and becomes
        // 40000 again.
        filer.writeInt16(static_cast<int16_t>(body.option));
        xodbWritePolyhedron(filer, body.solid.facetBody().polyhedron());
    }
    void operator()(const Item::Polyline& area) const {
        Zel::writePoints(filer, area.vertices);
        // The flags have no count of their own. Read expects one for each vertex, so both vectors
        // must have the same length. Any flag other than 0 comes back as 1.
        for (const uint8_t flag : area.edgeFlags)
            filer.writeBool(flag != 0);
    }
    void operator()(const Item::SegmentList& list) const {
        filer.writeInt32(list.kind);
        Zel::writePoints(filer, list.ends);
    }
    void operator()(const Item::ExtentsOnly& only) const {
        filer.writePoint3d(only.box.minPoint());
        filer.writePoint3d(only.box.maxPoint());
    }
};

struct Read {
    XoDbDwgFiler& filer;

    void operator()(Item::PointList& list) const { Zel::readPoints(filer, list.points); }
    void operator()(Item::Point& point) const { filer.readPoint3d(point.place); }
    void operator()(Item::Arc& item) const { xodbReadArc(filer, item.arc); }
    void operator()(Item::Body& body) const {
        int16_t option = 0;
        XoGePolyhedron shape;
        filer.readInt16(option);
        xodbReadPolyhedron(filer, shape);
        body = {ZelSolidBody(Ostrel::Body(std::move(shape))), static_cast<uint16_t>(option)};
    }
    void operator()(Item::Polyline& area) const {
        Zel::readPoints(filer, area.vertices);
        for (size_t i = 0; i < area.vertices.size(); ++i) {
            bool isShown = false;
            filer.readBool(isShown);
            // Appending is enough because fileIn has just replaced the graphics with an empty
            // alternative.
            area.edgeFlags.push_back(isShown);
        }
    }
    void operator()(Item::SegmentList& list) const {
        filer.readInt32(list.kind);
        Zel::readPoints(filer, list.ends);
    }
    void operator()(Item::ExtentsOnly& only) const {
        XoGePoint3d low, high;
        filer.readPoint3d(low);
        filer.readPoint3d(high);
        only.box = {low, high};
    }
};

}  // namespace

void ZelSectionItem::addTo(XoDbExtents& box) const {
    std::visit(Measure{box}, graphics);
}

void ZelSectionItem::draw(ZelStreamVolo& stream) const {
    std::visit(Draw{stream}, graphics);
}

ErrorStatus ZelSectionItem::fileOut(XoDbDwgFiler& filer) const {
    Zel::writeTraits(filer, traits);
    // The index is part of the file format: a SegmentList is stored as 5. Reordering the
    // alternatives of Graphics would change the meaning of existing drawings.
    filer.writeInt8(static_cast<int8_t>(graphics.index()));
    std::visit(Write{filer}, graphics);
    return filer.status();
}

ErrorStatus ZelSectionItem::fileIn(XoDbDwgFiler& filer) {
    // Must list the alternatives in the order of Graphics, since the filed index selects from it.
    const Graphics kinds[] = {PointList{}, Point{}, Arc{}, Body{}, Polyline{}, SegmentList{}, ExtentsOnly{}};
    int8_t kind = 0;
    Zel::readTraits(filer, traits);
    filer.readInt8(kind);
    // An unknown kind has data of unknown length, so reading can't continue. The status is also
    // set on the filer, because that is where readList looks before it reads the next item.
    if (kind < 0 || kind >= std::ssize(kinds)) {
        filer.setStatus(ErrorStatus::DamagedDrawing);
        return ErrorStatus::DamagedDrawing;
    }
    graphics = kinds[kind];
    std::visit(Read{filer}, graphics);
    return filer.status();
}

// Adds up the triangles between the first point and each following edge; the result is positive if
// the ring is counter-clockwise. For the square (0,0), (1,0), (1,1), (0,1) the two cross products
// are 1 each, which gives 2 / 2 = 1. Fewer than three points give 0.
double ZelSectionSurface::signedArea() const {
    double twice = 0;
    for (size_t i = 2; i < ring.size(); ++i)
        twice += (ring[i - 1] - ring[0]).crossProduct(ring[i] - ring[0]);
    return twice / 2;
}

// Draws only the outline, because a filled ring would also hide what is visible through its holes. The cut faces of the
// bodies hide what is behind them.
void ZelSectionSurface::draw(ZelStreamVolo& stream) const {
    std::vector<XoGePoint3d> points;
    for (const XoGePoint2d& point : ring)
        points.emplace_back(point.x, point.y, 0);
    // The last argument closes the ring, so its first point needn't be repeated at the end.
    stream.drawPolyline(points.data(), static_cast<int>(points.size()), true);
}
