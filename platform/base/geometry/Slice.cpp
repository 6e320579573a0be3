/*
 * Turns the bodies of objects into flat section lines. Each object is streamed with a display set
 * that doesn't depend on the view, and each body it draws is sliced with the plane. The resulting
 * segments are clipped to the wanted range of the plane's X axis and become line entities with the
 * traits current in the stream at that moment. The stream keeps a reference to the caller's list,
 * so the list must outlive it.
 */
#include "base/geometry/Slice.h"

#include "base/data/ForeignTraits.h"
#include "base/display/CollectingStreams.h"
#include "base/display/DisplayManager.h"
#include "base/display/StreamMakeEntities.h"
#include "base/session/Session.h"
#include "host/db/Opened.h"
#include "host/db/entities/Entity.h"
#include "host/ge/PlanarArrangement.h"
#include "siblings/modeler/Slicer.h"

namespace {

using Level = Ostrel::Slicer::Level;

// Cuts each body that is drawn into the stream.
class SliceStream : public ZelStreamBody {
public:
    SliceStream(XoDbDatabase* db, const XoGePlane& plane, double length,
                std::vector<std::unique_ptr<XoDbEntity>>& lines)
        : ZelStreamBody(db), m_plane(plane), m_length(length), m_lines(lines), m_traitMap(db) {}

    void body(const Ostrel::Body& body) override {
        for (const XoGeLineSeg3d& segment : Zel::bodySection(body, m_plane))
            addClipped(segment.startPoint(), segment.endPoint());
    }

private:
    // Shortens a line to the range from 0 to m_length along the plane's X axis and appends it.
    // Lines that end up no longer than the tolerance are dropped.
    void addClipped(XoGePoint3d start, XoGePoint3d end) {
        constexpr double kTolerance = Ostrel::absoluteTolerance;
        // After the swap, `from` is not greater than `to`, which the tests below need. The
        // direction that bodySection gave the line is lost here.
        if (m_plane.toPlane(start).x > m_plane.toPlane(end).x)
            std::swap(start, end);
        const double from = m_plane.toPlane(start).x, to = m_plane.toPlane(end).x;
        if (to < -kTolerance || from > m_length + kTolerance)
            return;
        // Is only called if the line crosses a limit by more than the tolerance, so `to - from` is
        // not zero. With a length of 10 and a line from x = -5 to 15, at(0) is at 5/20 = 0.25 of
        // the line and at(10) at 15/20 = 0.75.
        const auto at = [&](double x) {
            return start + (end - start) * std::clamp((x - from) / (to - from), 0.0, 1.0);
        };
        const XoGePoint3d first = from < -kTolerance ? at(0) : start;
        const XoGePoint3d last = to > m_length + kTolerance ? at(m_length) : end;
        if (first.distanceTo(last) <= kTolerance)
            return;
        XoGiTraits traits = currentTraits();
        traits.layer = m_traitMap.layer(traits.layer);
        traits.linetype = m_traitMap.linetype(traits.linetype);
        traits.plotStyle = m_traitMap.plotStyle(traits.plotStyle);
        m_lines.push_back(Zel::makeLine(first, last, traits));
    }

    XoGePlane m_plane;
    double m_length;
    std::vector<std::unique_ptr<XoDbEntity>>& m_lines;
    ZelTraitMap m_traitMap;
};

// Seen from above, the product's objects draw no bodies. The display set must therefore not depend on the current view.
XoDbObjectId modelDisplaySet(XoDbDatabase* db) {
    ZelDisplayManager* manager = zelBaseDisplayManager(zelBaseSession(), db);
    if (!manager)
        return {};
    const XoDbObjectId configuration = manager->currentConfiguration();
    // A set named "Model" is preferred. Otherwise the configuration chooses the set for an oblique
    // view direction.
    const XoDbObjectId model = manager->sets().idOf(L"Model");
    return model.isNull() ? manager->displaySet(configuration, {1, 1, 1}) : model;
}

}  // namespace

std::vector<XoGeLineSeg3d> Zel::bodySection(const Ostrel::Body& body, const XoGePlane& plane) {
    const XoGePolyhedron& shape = body.polyhedron();
    const Ostrel::Slicer slicer(shape, plane);
    std::vector<XoGeEdge2d> edges;
    // Slicing on both sides of the plane also catches a body that only touches the plane with a
    // face, since one of the two levels then yields edges.
    slicer.slice(Level::JustBelow, 0, edges);
    const size_t edgesBelow = edges.size();
    slicer.slice(Level::JustAbove, 1, edges);
    if (edges.empty())
        return {};

    const bool hasAbove = edges.size() > edgesBelow;
    // The second winding number is only read if the upper slice added edges.
    const auto isCut = [&](const int* windings) { return windings[0] != 0 || (hasAbove && windings[1] != 0); };
    std::vector<XoGeRing2d> rings;
    if (XoGeArrangement2d(edges, Ostrel::absoluteTolerance).region(isCut, rings) == XoGeOutcome::failed) {
        // An open body was cut, whose cut edges don't enclose an area.
        if (edgesBelow > 0)
            edges.resize(edgesBelow);
        rings = {edges};
    }
    std::vector<XoGeLineSeg3d> segments;
    for (const XoGeRing2d& ring : rings)
        for (const XoGeEdge2d& edge : ring)
            segments.emplace_back(plane.toWorld(edge.start), plane.toWorld(edge.end));
    return segments;
}

void Zel::slice(const XoDbObjectIdArray& ids, const XoGeMatrix3d& frame, double length, XoDbDatabase* db,
                std::vector<std::unique_ptr<XoDbEntity>>& lines) {
    XoGePoint3d origin;
    XoGeVector3d x, y, z;
    frame.getCoordSystem(origin, x, y, z);
    SliceStream stream(db, XoGePlane(origin, x, y), length, lines);
    stream.pushDisplaySet(modelDisplaySet(db));
    // Objects that can't be opened are skipped.
    for (const XoDbObjectId id : ids)
        if (const XoDbOpened<XoDbEntity> entity(id); entity)
            stream.streamEntity(entity.get());
}
