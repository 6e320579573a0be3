/*
 * Redraws lines and arcs as if sketched by hand, each as several wobbly polylines. The drawing
 * callbacks pass their curves to sketchCurve, which either appends a plain copy or lets a Sketcher
 * produce the strokes. Each stroke is a random walk along the curve, flattened into a plane and
 * thickened near its ends. New entities receive the stream's current attributes, translated to its
 * database, and go into m_output; without an output nothing is made.
 */
#include "graphics/streams/StreamNapkin.h"

#include "base/data/ForeignTraits.h"
#include "host/db/entities/Arcs.h"
#include "host/db/entities/Lines.h"
#include "host/db/entities/Polyline.h"
#include "host/db/tables/SymbolTables.h"
#include "system/process/Random.h"
#include "util/ClassAnnouncement.h"

ZEL_CORE_CLASS_BODY(ZelStreamNapkin, ZelStreamVolo, nullptr)

namespace {

constexpr double kLargestRandom = 32767;
constexpr double kMostSteps = 50000;  // Keeps a tiny step on a long curve from exhausting the memory.

// A curve of fewer steps than `steps` takes its step and its deviation as shares of its length.
constexpr struct {
    double steps, stepShare, deviationShare;
} kShortCurves[] = {{10, 0.1, 0.005}, {15, 0.075, 0.01}, {20, 0.05, 0.015}};  // By style.

double randomUpTo(double limit) {
    // Gives 0 to `limit` inclusive, provided that xoRand stays within 0 to kLargestRandom.
    return xoRand() / kLargestRandom * limit;
}

std::unique_ptr<XoDbEntity> plainCopy(const XoGeCurve3d& curve) {
    const auto* arc = dynamic_cast<const XoGeCircArc3d*>(&curve);
    // Whatever is not a circular arc becomes a straight line between its ends.
    if (!arc)
        return std::make_unique<XoDbLine>(curve.startPoint(), curve.endPoint());
    if (arc->isFullCircle())
        return std::make_unique<XoDbCircle>(arc->center(), arc->normal(), arc->radius());
    return std::make_unique<XoDbArc>(*arc);
}

// Makes the strokes for one curve.
class Sketcher {
public:
    Sketcher(const XoGeCurve3d& curve, const ZelStreamNapkin::Parameters& parameters, uint32_t style)
        : m_curve(curve),
          m_length(curve.length()),
          m_step(std::max(parameters.step, m_length / kMostSteps)),
          m_deviation(std::isfinite(parameters.deviation) ? std::abs(parameters.deviation) : 0),
          m_overshoots(parameters.overshootsEnds) {
        // For style 0, a step of 1 and a length of 8, 1 * 10 exceeds 8, so the step becomes 0.8
        // and the deviation 0.04. Styles beyond the table keep the given values.
        if (style < std::size(kShortCurves) && parameters.step * kShortCurves[style].steps > m_length) {
            m_step = m_length * kShortCurves[style].stepShare;
            m_deviation = m_length * kShortCurves[style].deviationShare;
        }
    }

    std::unique_ptr<XoDbPolyline> stroke() const {
        std::unique_ptr<XoDbPolyline> polyline = flatten(wander());
        const double startWidth = randomUpTo(m_deviation), endWidth = randomUpTo(m_deviation);
        swell(*polyline, 1, startWidth);
        // The last inner vertex. In a stroke of three vertices it is also the first one, and the
        // end width replaces the start width.
        swell(*polyline, polyline->vertexCount() - 2, endWidth);
        return polyline;
    }

private:
    double parameterAt(double distance) const {
        const XoGeInterval range = m_curve.interval();
        // Maps distance to parameter in proportion, which is exact for lines and circular arcs.
        // With an interval from 0 to 2 and a length of 10, distance 5 gives 1. The length can't be
        // 0, as sketchCurve sorts out such curves.
        return range.lowerBound() + range.length() * distance / m_length;
    }
    XoGeVector3d directionAt(double distance) const { return m_curve.derivative(parameterAt(distance)).normal(); }
    XoGeVector3d sideways(const XoGeVector3d& direction) const {
        // Shifts the range to both sides: a deviation of 0.04 gives 0 to 0.08, less 0.04.
        return direction.perpVector().normal() * (randomUpTo(2 * m_deviation) - m_deviation);
    }
    XoGePoint3d beyond(const XoGePoint3d& end, const XoGeVector3d& outwards) const {
        const double overshoot = randomUpTo(m_step);
        return end + outwards * overshoot + sideways(outwards);
    }

    std::vector<XoGePoint3d> wander() const {
        std::vector<XoGePoint3d> points;
        XoGeVector3d direction = directionAt(0);
        if (m_overshoots)
            points.push_back(beyond(m_curve.startPoint(), -direction));
        points.push_back(m_curve.startPoint());
        // Each advance is random between 0 and one step, so there are usually more points than
        // length / step. The curve's own start and end are added without any displacement.
        for (double distance = randomUpTo(m_step); distance < m_length; distance += randomUpTo(m_step)) {
            direction = directionAt(distance);
            points.push_back(m_curve.evalPoint(parameterAt(distance)) + sideways(direction));
        }
        points.push_back(m_curve.endPoint());
        if (m_overshoots)
            points.push_back(beyond(m_curve.endPoint(), direction));
        return points;
    }

    XoGeVector3d planeNormal() const {
        if (const auto* arc = dynamic_cast<const XoGeCircArc3d*>(&m_curve))
            return arc->normal();
        const XoGeVector3d direction = directionAt(0);
        // The plane contains the line and the same perpendicular that sideways uses, so flattening
        // loses none of a line's wobble. For an arc, the part of the wobble that leaves its plane
        // is lost.
        return direction.perpVector().crossProduct(direction).normal();
    }

    // Projects the points onto the plane of the curve.
    std::unique_ptr<XoDbPolyline> flatten(const std::vector<XoGePoint3d>& points) const {
        const XoGeVector3d normal = planeNormal();
        const XoGeMatrix3d toPlane = XoGeMatrix3d::planeToWorld(normal).inverse();
        std::vector<XoDbPolyline::Vertex> vertices;
        for (const XoGePoint3d& point : points)
            vertices.push_back({(toPlane * point).convert2d()});
        auto polyline = std::make_unique<XoDbPolyline>();
        polyline->setVertices(std::move(vertices));
        polyline->setNormal(normal);
        // The 2D vertices have lost their height above the origin, so the elevation restores it
        // from the start point.
        polyline->setElevation((toPlane * m_curve.startPoint()).z);
        return polyline;
    }

    // Widens the two segments that meet at the vertex. The polyline ignores an index that it does not have.
    static void swell(XoDbPolyline& polyline, int vertex, double width) {
        // The width grows from 0 towards the vertex and shrinks back to 0 after it.
        polyline.setWidthsAt(vertex - 1, 0, width);
        polyline.setWidthsAt(vertex, width, 0);
    }

    // Held by reference, so the curve must outlive the Sketcher.
    const XoGeCurve3d& m_curve;
    double m_length, m_step, m_deviation;
    bool m_overshoots;
};

XoDbObjectId recordIn(XoDbDatabase* database, XoDbObjectId record, XoDbTable table, const wchar_t* fallbackName) {
    // `record` is both source and result of the mapping. A null id, or any id when there is no
    // database, is returned as it is; after a failed mapping the fallback name is looked up.
    if (!database || record.isNull() || Zel::mapRecordToDatabase(record, database, record) == Volo::ErrorStatus::Ok)
        return record;
    return xodbFindRecord(*database, table, fallbackName);
}

// Returns the null id if the drawing has no plot style of that name.
XoDbObjectId plotStyleIn(XoDbDatabase* database, XoDbObjectId plotStyle) {
    XoDbObjectId mapped;
    Zel::mapPlotStyleToDatabase(plotStyle, database, mapped);
    return mapped;
}

}  // namespace

// The pointers are borrowed: m_output still owns the entities.
std::vector<XoDbEntity*> ZelStreamNapkin::entities() const {
    std::vector<XoDbEntity*> made;
    if (m_output)
        for (const auto& entity : *m_output)
            made.push_back(entity.get());
    return made;
}

int ZelStreamNapkin::lineSegment(const XoGePoint3d& start, const XoGePoint3d& end) {
    sketchCurve(XoGeLineSeg3d(start, end));
    return 0;
}

void ZelStreamNapkin::polyline(const XoGePoint3d* vertices, int count, bool isClosed, int, int64_t) {
    if (!vertices || count <= 0)
        return;
    // Each segment is sketched on its own, so neighboring strokes need not meet exactly when they
    // overshoot.
    for (int i = 0; i + 1 < count; ++i)
        lineSegment(vertices[i], vertices[i + 1]);
    if (isClosed)
        lineSegment(vertices[count - 1], vertices[0]);
}

void ZelStreamNapkin::circularArc(const XoGeCircArc3d& arc) {
    sketchCurve(arc);
}

void ZelStreamNapkin::sketchCurve(const XoGeCurve3d& curve) {
    if (!m_output)
        return;
    const double length = curve.length();
    // Written as a negation so that a NaN step or length also ends in a plain copy. Curves shorter
    // than one step are copied too, which keeps a length of 0 away from the Sketcher's divisions.
    if (!(m_parameters.step > 0 && m_parameters.step <= length && std::isfinite(length)))
        return append(plainCopy(curve));
    const Sketcher sketcher(curve, m_parameters, m_style);
    // The strokes differ, because each call draws new random numbers.
    for (int32_t i = 0; i < m_parameters.strokes; ++i)
        append(sketcher.stroke());
}

void ZelStreamNapkin::append(std::unique_ptr<XoDbEntity> entity) {
    applyCurrentAttributes(*entity);  // A plot style that is refused leaves the entity's default in place.
    // Relies on sketchCurve having checked m_output.
    m_output->push_back(std::move(entity));
}

Volo::ErrorStatus ZelStreamNapkin::applyCurrentAttributes(XoDbEntity& entity) {
    entity.setLayerId(recordIn(database(), currentLayer(), XoDbTable::Layers, L"0"));
    entity.setLinetypeId(recordIn(database(), currentLinetype(), XoDbTable::Linetypes, L"Continuous"));
    entity.setLineweight(currentLineweight());
    entity.setLinetypeScale(currentLinetypeScale());
    entity.setColor(currentColor());
    XoDbObjectId plotStyle;
    // This call also fills `plotStyle`, so it must come before the id is mapped.
    const auto type = static_cast<XoDbEntity::PlotStyleType>(currentPlotStyle(plotStyle));
    return entity.setPlotStyle(type, plotStyleIn(database(), plotStyle));
}
