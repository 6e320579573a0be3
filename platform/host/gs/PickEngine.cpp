// All tests are made in the display plane of the drawn scene. Arcs are approximated by chords that are fine enough for
// the test; the resulting point is then computed on the arc itself.
#include "host/gs/PickEngine.h"

#include <numbers>

#include "host/db/Opened.h"
#include "host/db/entities/BlockReference.h"
#include "host/db/entities/VertexPolylines.h"
#include "host/db/entities/Viewport.h"
#include "host/db/objects/Layout.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/ge/Curves3d.h"
#include "host/gs/DrawnScene.h"
#include "host/gs/ViewState.h"

namespace {

constexpr double kPickBoxPixels = 3;  // from its centre to its sides
// Lower bound of the tolerance within which sortBestFirst takes two hits as equal.
constexpr double kSameDistance = 1e-9;

using Entity = XoGsDrawnScene::Entity;

// The tests use x and y, while z is carried along to give the depth of the point that is hit.
struct Segment {
    XoGePoint3d start, end;  // display coordinates
    XoGePoint3d at(double t) const { return start + (end - start) * t; }
};

// Computes the part of a segment that is inside a box, as fractions of its length. Returns false if there is none.
bool clip(const Segment& segment, const XoGeBox2d& box, double& from, double& to) {
    // The caller sets the range to start with: 0 to 1 for a segment, more for infinite lines. Each
    // side of the box then narrows it. A negative step means that the segment comes in across that
    // side, which raises `from`; a positive one means that it goes out, which lowers `to`. For x
    // from 0 to 10 and a box from 2 to 6, `from` becomes -2 / -10 = 0.2 and `to` becomes 6 / 10 =
    // 0.6.
    const auto delta = segment.end - segment.start;
    const double steps[] = {-delta.x, delta.x, -delta.y, delta.y};
    const double room[] = {segment.start.x - box.minX, box.maxX - segment.start.x, segment.start.y - box.minY,
                           box.maxY - segment.start.y};
    for (int side = 0; side < 4; ++side) {
        // Parallel to this side, so there is nothing to divide by: the segment is either beyond
        // the side over its whole length or not limited by it.
        if (steps[side] == 0) {
            if (room[side] < 0)
                return false;
        } else if (steps[side] < 0) {
            from = std::max(from, room[side] / steps[side]);
        } else {
            to = std::min(to, room[side] / steps[side]);
        }
    }
    // Equal values mean that the segment touches the box in one point, which counts as inside.
    return from <= to;
}

bool touches(const Segment& segment, const XoGeBox2d& box) {
    double from = 0, to = 1;
    return clip(segment, box, from, to);
}

// Halves the chord between two points of an arc until it is close enough to the arc. Outside the window any chord is.
template <class Call>
void refineChord(const XoGeCircArc3d& arc, double from, double to, const Segment& chord, const XoGeBox2d& window,
                 double tolerance, Call& call) {
    // `beside` is the distance between the middle of the chord and the arc, r * (1 - cos(angle /
    // 2)), written with a sine because the difference would lose its digits at small angles. For a
    // radius of 100 and an angle of 15 degrees it is about 0.86.
    const double sine = std::sin((to - from) / 4), beside = 2 * arc.radius() * sine * sine;
    // The arc can enter the window where its chord just misses it, by up to `beside`, so the
    // window is widened by that much before a chord is given up as outside.
    const XoGeBox2d reached{window.minX - beside, window.minY - beside, window.maxX + beside, window.maxY + beside};
    if (beside <= tolerance || !touches(chord, reached))
        return call(chord);
    const double halfway = (from + to) / 2;
    const XoGePoint3d middle = arc.evalPoint(halfway);
    // Both halves share the same middle point, so the chain of chords has no gaps. Each halving
    // makes the distance to the arc about four times smaller, from 0.86 to 0.21 in the example
    // above.
    refineChord(arc, from, halfway, {chord.start, middle}, window, tolerance, call);
    refineChord(arc, halfway, to, {middle, chord.end}, window, tolerance, call);
}

// Picking at a point passes Visible, so that hidden edges aren't hit. Selections pass All, so a
// window has to enclose the hidden edges too.
enum class Edges { Visible, All };  // of polygons

// Calls call(segment) for all line segments of a record. Infinite lines are clipped to the window. `tolerance` is the
// greatest distance of chords from an arc in the window.
template <class Call>
void forEachSegment(const XoGiRecord& record, const XoGeMatrix3d& toDisplay, const XoGeBox2d& window, double tolerance,
                    Edges edges, Call call) {
    // A record with an arc is handled here whatever its kind is, and its points aren't used. The
    // arc is copied because it is transformed.
    if (record.arc) {
        constexpr double kCoarsest = std::numbers::pi / 12, kFinest = 1e-12;  // an angle; relative to the radius
        XoGeCircArc3d arc = *record.arc;
        arc.transformBy(toDisplay);
        // Chords span at most 15 degrees to start with, so a sweep of 50 degrees takes 4 of them.
        // The sample points have to be evenly spaced, as points[i] is taken to lie at angle(i).
        const int count = static_cast<int>(std::ceil(arc.sweep() / kCoarsest));
        const auto points = arc.getSamplePoints(count + 1);
        const auto angle = [&](int i) { return arc.startAng() + arc.sweep() * i / count; };
        // The lower limit relative to the radius ends the halving on huge arcs, where a finer
        // tolerance would be lost in the rounding of the coordinates.
        for (int i = 0; i < count; ++i)
            refineChord(arc, angle(i), angle(i + 1), {points[i], points[i + 1]}, window,
                        std::max(tolerance, kFinest * arc.radius()), call);
        return;
    }
    const auto& points = record.points;
    const auto segment = [&](size_t a, size_t b) { return Segment{toDisplay * points[a], toDisplay * points[b]}; };
    switch (record.kind) {
        case XoGiRecordKind::Xline:
        case XoGiRecordKind::Ray: {
            const auto line = segment(0, 1);
            // A ray begins at its first point, hence 0; an xline extends both ways.
            double from = record.kind == XoGiRecordKind::Ray ? 0 : -kXoGeEndless, to = kXoGeEndless;
            // A line along the viewing direction is a single point on the display. clip couldn't
            // limit its endless range, so it is left out.
            if ((line.end - line.start).convert2d().length() > 0 && clip(line, window, from, to))
                call(Segment{line.at(from), line.at(to)});
            return;
        }
        case XoGiRecordKind::Text:
            // The points of a text are taken in pairs, each a stroke of its own that isn't joined
            // to the next.
            for (size_t i = 0; i + 1 < points.size(); i += 2)
                call(segment(i, i + 1));
            return;
        case XoGiRecordKind::Polygon:
            // Flag i belongs to the edge from point i to the next one, and the last edge leads
            // back to point 0. Without flags all edges are visible.
            for (size_t i = 0; i < points.size(); ++i)
                if (edges == Edges::All || record.edgeFlags.empty() || record.edgeFlags[i])
                    call(segment(i, (i + 1) % points.size()));
            return;
        default:
            for (size_t i = 0; i + 1 < points.size(); ++i)
                call(segment(i, i + 1));
            // With two points, the closing segment would just repeat the first one backwards.
            if (record.isClosed && points.size() > 2)
                call(segment(points.size() - 1, 0));
            // A single point becomes a segment without length, so that it can be hit and selected
            // like a line.
            if (points.size() == 1)
                call(segment(0, 0));
    }
}

bool isInside(const XoGePoint2d& p, const std::vector<XoGePoint3d>& outline) {
    bool inside = false;
    for (size_t i = 0, j = outline.size() - 1; i < outline.size(); j = i++) {
        const auto &a = outline[i], &b = outline[j];
        // Counts the edges to the right of p at its height; an odd number means inside. For p =
        // (5, 5) in a square from 0 to 10 that is just the edge at x = 10. A vertex at exactly p's
        // height is treated as not above it, which also leaves out horizontal edges and thereby a
        // division by zero.
        if ((a.y > p.y) != (b.y > p.y) && p.x < (b.x - a.x) * (p.y - a.y) / (b.y - a.y) + a.x)
            inside = !inside;
    }
    return inside;
}

bool cross(const Segment& a, const Segment& b) {
    const auto side = [](const Segment& line, const XoGePoint3d& p) {
        return (line.end - line.start).convert2d().crossProduct((p - line.start).convert2d());
    };
    const double a1 = side(b, a.start), a2 = side(b, a.end), b1 = side(a, b.start), b2 = side(a, b.end);
    if (a1 == 0 && a2 == 0) {  // collinear segments touch if their boxes do
        XoGeBox2d first, second;
        first.add(a.start.convert2d()), first.add(a.end.convert2d());
        second.add(b.start.convert2d()), second.add(b.end.convert2d());
        return first.meets(second);
    }
    // Each segment must have its ends on different sides of the other. For (0,0)-(4,4) and
    // (0,4)-(4,0) both products are -16 * 16, so they cross. A product of zero means that an end
    // lies on the other's line, so touching counts as crossing.
    return a1 * a2 <= 0 && b1 * b2 <= 0;
}

XoDbObjectId ownerOf(XoDbObjectId id) {
    const XoDbOpened<XoDbObject> object(id);
    return object ? object->ownerId() : XoDbObjectId();
}

// Sets the entity and its containers from a record's path. Block references are containers of the objects in their
// block. An attribute is reported itself, but its block reference isn't one of its containers. If an object of another
// class draws the contents of a block, these are part of that object.
void setEntityAndContainers(const XoGiRecordPath& path, XoGsHit& hit) {
    // The path must have at least one id.
    hit.top = path.ids.front();
    // Walks from the outermost id inwards. For a reference A that contains a reference B with a
    // line C, the containers become A and B and the entity is C. An attribute is recognized by its
    // owner, which is the reference itself and not the block.
    for (size_t i = 0;; ++i) {
        hit.entity = path.ids[i];
        if (i + 1 == path.ids.size())
            break;
        if (ownerOf(path.ids[i + 1]) == hit.entity) {
            hit.entity = path.ids[i + 1];
            break;
        }
        if (!hit.entity.isKindOf(XoDbBlockReference::desc()))
            break;
        hit.containers.push_back(hit.entity);
    }
    // Without containers, blockToWorld keeps its initial value.
    if (!hit.containers.empty())
        hit.blockToWorld = path.toWorld;
}

// For the older kinds of polyline, replaces the entity by the vertex at which the picked segment starts.
void replaceByVertex(XoGsHit& hit) {
    if (!hit.entity.isKindOf(XoDb2dPolyline::desc()) && !hit.entity.isKindOf(XoDb3dPolyline::desc()))
        return;
    const XoDbOpened<XoDbCurve> polyline(hit.entity);
    if (!polyline)
        return;
    const auto& vertices = static_cast<XoDbVertexPolyline&>(*polyline).vertexIds();
    XoGePoint3d onCurve;
    double parameter = 0;
    // The hit is in world coordinates, but the polyline has those of the block that contains it.
    const auto inBlock = hit.blockToWorld.inverse() * hit.point;
    // The whole part of the parameter is the index of the vertex, so 2.7 gives vertex 2. The clamp
    // keeps the end of a closed polyline in the list: 4.0 with four vertices gives vertex 3. If a
    // step fails, the polyline itself stays the entity.
    if (!vertices.empty() && polyline->closestPoint(inBlock, onCurve) == Volo::ErrorStatus::Ok &&
        polyline->paramAtPoint(onCurve, parameter) == Volo::ErrorStatus::Ok)
        hit.entity = vertices[static_cast<size_t>(std::clamp(parameter, 0.0, vertices.size() - 1.0))];
}

// A record that was hit, before duplicates are removed. `path` points into the drawn scene, so a
// candidate must not be used after the next call of XoGsDrawnScene::of.
struct Candidate {
    XoGsHit hit;
    const XoGiRecordPath* path;
    // The order of the entity, then the index of the record in it, so later records of an entity
    // count as drawn on top.
    std::pair<double, size_t> drawn;  // drawing order
};

// The cursor and the square about it in which entities are hit.
class Aperture {
public:
    Aperture(const XoGsDrawnScene& scene, const XoGePoint3d& world, double half, bool areas)
        : m_toDisplay(scene.worldToDisplay()),
          m_toWorld(m_toDisplay.inverse()),
          m_cursor((m_toDisplay * world).convert2d()),
          m_half(half),
          m_areas(areas) {
        m_box.add(m_cursor - XoGeVector2d(half, half));
        m_box.add(m_cursor + XoGeVector2d(half, half));
    }

    const XoGeBox2d& box() const { return m_box; }

    void test(const Entity& entity, std::vector<Candidate>& found) const {
        for (size_t i = 0; i < entity.records.size(); ++i) {
            const auto& record = entity.records[i];
            Candidate candidate{{}, record.path.get(), {entity.order, i}};
            // The area is tried just if no line is hit, so a polygon that is picked near a visible
            // edge counts as a line and is sorted before areas.
            if (record.path->ids.empty() || !(hitsLine(record, candidate.hit) || hitsArea(record, candidate.hit)))
                continue;
            candidate.hit.marker = record.traits.marker;
            found.push_back(std::move(candidate));
        }
    }

private:
    bool hitsLine(const XoGiRecord& record, XoGsHit& hit) const {
        constexpr double kChordShare = 0.02;  // relative to the aperture
        bool isHit = false;
        forEachSegment(record, m_toDisplay, m_box, m_half * kChordShare, Edges::Visible, [&](const Segment& segment) {
            double from = 0, to = 1;
            if (!clip(segment, m_box, from, to))
                return;
            const auto along = (segment.end - segment.start).convert2d();
            const double length = along.lengthSqrd();
            // The foot of the perpendicular from the cursor, as a fraction of the segment: for
            // (0,0)-(10,0) and a cursor at (4,1) it is 40 / 100 = 0.4. The clamp below keeps the
            // point in the part that is within the square. A segment without length gives its
            // start.
            const double nearest = length > 0 ? (m_cursor - segment.start.convert2d()).dotProduct(along) / length : 0;
            const auto point = segment.at(std::clamp(nearest, from, to));
            const double distance = point.convert2d().distanceTo(m_cursor);
            if (isHit && distance >= hit.distance)
                return;
            isHit = true;
            hit.distance = distance, hit.depth = point.z;
            hit.point = m_toWorld * point;
        });
        // Moves the point from the chord to the arc. The distance and depth remain those of the
        // chord.
        if (isHit && record.arc)
            hit.point = record.arc->closestPoint(hit.point);
        return isHit;
    }

    bool hitsArea(const XoGiRecord& record, XoGsHit& hit) const {
        if (!m_areas || record.kind != XoGiRecordKind::Polygon)
            return false;
        std::vector<XoGePoint3d> outline;
        for (const auto& point : record.points)
            outline.push_back(m_toDisplay * point);
        XoGePlane plane;
        // The plane is needed for the depth under the cursor. Outlines that no plane fits, and
        // planes that the line of sight doesn't intersect, give no hit.
        if (!isInside(m_cursor, outline) || !XoGePlane::fit(outline, plane))
            return false;
        XoGePoint3d point(m_cursor.x, m_cursor.y, 0);
        if (!plane.intersectWith(XoGeLine3d(point, XoGeVector3d::kZAxis), point))
            return false;
        // An area has no distance to the cursor, so sortBestFirst compares its depth instead.
        hit.area = true;
        hit.depth = point.z;
        hit.point = m_toWorld * point;
        return true;
    }

    // The order of these members matters: the constructor computes the inverse and the cursor from
    // m_toDisplay, which must be set first.
    XoGeMatrix3d m_toDisplay, m_toWorld;
    XoGePoint2d m_cursor;
    XoGeBox2d m_box;
    double m_half;
    bool m_areas;
};

// Sorts lines before areas, lines by distance and areas by depth. Hits that are equal within the tolerance are sorted
// by drawing order.
void sortBestFirst(std::vector<Candidate>& candidates, double tolerance) {
    // The depth is negated so that areas with greater z come first: depths of 5 and 2 are compared
    // as -5 and -2.
    const auto measure = [](const Candidate& c) { return c.hit.area ? -c.hit.depth : c.hit.distance; };
    std::sort(candidates.begin(), candidates.end(), [&](const Candidate& a, const Candidate& b) {
        return std::tuple(a.hit.area, measure(a)) < std::tuple(b.hit.area, measure(b));
    });
    // The tolerance can't be part of the first sort, since "equal within a tolerance" isn't
    // transitive and std::sort needs a consistent order. Groups are therefore formed afterwards,
    // measured from their first member: with a tolerance of 1, distances of 0, 0.8 and 1.5 give
    // the groups {0, 0.8} and {1.5}. In each group the topmost comes first.
    for (auto first = candidates.begin(); first != candidates.end();) {
        const auto last = std::find_if(first, candidates.end(), [&](const Candidate& c) {
            return c.hit.area != first->hit.area || measure(c) - measure(*first) > tolerance;
        });
        std::sort(first, last, [](const Candidate& a, const Candidate& b) { return a.drawn > b.drawn; });
        first = last;
    }
}

XoGsViewState viewOf(XoDbObjectId space) {
    XoDbDatabase* database = space.database();
    XoGsViewState state = XoGsViewState::current(database);
    // The current view fits the current space. Otherwise the view comes from the current viewport
    // record for model space, or from the overall viewport for a layout. A block without a layout
    // uses the current view.
    if (!database || currentSpaceId(database) == space)
        return state;
    if (space == database->modelSpaceId()) {
        XoGsViewState::read(xodbGetCurVportTableRecordId(database), state);
        return state;
    }
    if (const XoDbOpened<XoDbBlockTableRecord> block(space); block)
        if (const XoDbOpened<XoDbLayout> layout(block->layoutId()); layout)
            XoGsViewState::read(layout->overallViewportId(), state);
    return state;
}

}  // namespace

// Decides which entities a window, polygon or fence selects. Works in display coordinates.
class XoGsPickEngine::Selector {
public:
    virtual ~Selector() = default;
    // Besides choosing the entities to test, this box is the window to which everySegment clips
    // infinite lines and refines arcs.
    virtual XoGeBox2d box() const = 0;
    // Returns true if everything in the box is selected without further tests.
    virtual bool selectsBox(const XoGeBox2d& box) const = 0;
    // Gets all records of an entity, or for nested selection those of one path.
    virtual bool selects(const std::vector<const XoGiRecord*>& records, const XoGeMatrix3d& toDisplay) const = 0;

protected:
    // Returns whether `test` returns true for every segment.
    template <class Test>
    bool everySegment(const std::vector<const XoGiRecord*>& records, const XoGeMatrix3d& toDisplay, Test test) const {
        constexpr double kChordShare = 0.001;  // relative to the selected area
        const double tolerance = std::max(box().diagonal() * kChordShare, 1e-12);
        // Stays true if there are no segments at all, for example if an infinite line misses the
        // box. Crossing tests therefore ask whether every segment misses and negate the answer, so
        // that nothing drawn means not selected.
        bool isTrueForAll = true;
        for (const auto* record : records)
            forEachSegment(*record, toDisplay, box(), tolerance, Edges::All,
                           [&](const Segment& segment) { isTrueForAll = isTrueForAll && test(segment); });
        return isTrueForAll;
    }
    static bool hasEndless(const std::vector<const XoGiRecord*>& records) {
        return std::any_of(records.begin(), records.end(), [](const XoGiRecord* record) {
            return record->kind == XoGiRecordKind::Xline || record->kind == XoGiRecordKind::Ray;
        });
    }
};

XoGsPickEngine::XoGsPickEngine(XoDbObjectId space) : XoGsPickEngine(space, viewOf(space)) {}

// The view is copied, so later zooming or panning doesn't affect this engine.
XoGsPickEngine::XoGsPickEngine(XoDbObjectId space, const XoGsViewState& view)
    : m_space(space), m_view(std::make_unique<XoGsViewState>(view)) {}

XoGsPickEngine::~XoGsPickEngine() = default;

double XoGsPickEngine::pickAperture() const {
    // With a pixel size of 0.5, the result is 1.5 drawing units.
    return kPickBoxPixels * m_view->pixelSize();
}

std::vector<XoGsHit> XoGsPickEngine::at(const XoGePoint3d& world, double apertureHalf, XoGsPickAlso also) const {
    std::vector<XoGsHit> hits;
    const auto* scene = XoGsDrawnScene::of(m_space, *m_view);
    if (!scene)
        return hits;
    // Shaded styles make areas pickable even if the caller didn't ask for them.
    const Aperture aperture(*scene, world, apertureHalf, also.areas || m_view->visualStyle().isShaded());
    std::vector<Candidate> candidates;
    scene->forEachIn(aperture.box(), [&](const Entity& entity) { aperture.test(entity, candidates); });
    sortBestFirst(candidates, std::max(kSameDistance, XoGeContext::gTol.at(world).equalPoint));

    std::set<std::pair<XoDbObjectId, XoDbObjectIdArray>> reported;
    std::set<const XoGiRecordPath*> pathsDone;
    for (auto& candidate : candidates) {
        // Candidates are sorted, so the first one of a path is its best hit. This check is quick
        // but compares pointers; the one below also catches different paths that lead to the same
        // entity in the same containers.
        if (!pathsDone.insert(candidate.path).second)
            continue;
        setEntityAndContainers(*candidate.path, candidate.hit);
        if (!reported.insert({candidate.hit.entity, candidate.hit.containers}).second)
            continue;
        // Comes after the check for duplicates, so a polyline is reported once, with the vertex of
        // its best hit, and not once for each vertex.
        replaceByVertex(candidate.hit);
        hits.push_back(std::move(candidate.hit));
    }
    // Has to come after the loop: it queries scenes again, which ends the validity of `scene` and
    // of the paths in the candidates. Its hits follow those on the sheet.
    if (also.throughViewports)
        addThroughViewports(world, apertureHalf, also.areas, hits);
    return hits;
}

void XoGsPickEngine::addThroughViewports(const XoGePoint3d& onSheet, double apertureHalf, bool areas,
                                         std::vector<XoGsHit>& hits) const {
    std::map<double, XoDbObjectId, std::greater<>> viewports;  // the topmost first
    XoGsDrawnScene::of(m_space, *m_view)->forEach([&](const Entity& entity) {
        // Entities of other classes are replaced by a null id, so that they aren't opened.
        const XoDbOpened<XoDbViewport> viewport(entity.id.isKindOf(XoDbViewport::desc()) ? entity.id : XoDbObjectId());
        constexpr int kOverallViewport = 1;
        if (!viewport || !viewport->isOn() || viewport->number() <= kOverallViewport)
            return;
        const auto offset = onSheet - viewport->centerPoint();
        if (std::abs(offset.x) <= viewport->width() / 2 && std::abs(offset.y) <= viewport->height() / 2)
            viewports.emplace(entity.order, entity.id);
    });
    // The viewports were collected first because the query below asks for another scene, which
    // would invalidate the one being iterated.
    for (const auto& [order, id] : viewports) {
        XoGsViewState view;
        const XoDbOpened<XoDbViewport> viewport(id);
        if (!XoGsViewState::read(id, view))
            continue;
        // Converts sheet lengths to model lengths. At a scale of 0.01 the factor is 100, so a
        // point 2 units right of the viewport's centre is 200 units right of the view's centre.
        // The aperture grows by the same factor and so keeps its size on the sheet.
        const double toModel = 1 / viewport->customScale();
        const auto offset = (onSheet - viewport->centerPoint()) * toModel;
        const auto inModel = view.displayToWorld() * XoGePoint3d(view.centre.x + offset.x, view.centre.y + offset.y, 0);
        const XoGsPickEngine model(id.database()->modelSpaceId(), view);
        for (auto& hit : model.at(inModel, apertureHalf * toModel, {.areas = areas})) {
            hit.viewport = id;
            // The viewport goes in front because containers are listed from the outermost inwards.
            hit.containers.insert(hit.containers.begin(), id);
            hits.push_back(std::move(hit));
        }
    }
}

std::vector<XoGsHit> XoGsPickEngine::select(const Selector& selector, bool nested) const {
    struct Selected {
        std::pair<double, size_t> drawn;
        XoGsHit hit;
    };
    std::vector<Selected> selected;
    const auto* scene = XoGsDrawnScene::of(m_space, *m_view);
    if (!scene)
        return {};
    const auto& toDisplay = scene->worldToDisplay();
    scene->forEachIn(selector.box(), [&](const Entity& entity) {
        if (entity.records.empty())
            return;
        const auto take = [&](const XoGiRecordPath& path, size_t at) {
            XoGsHit hit;
            hit.entity = hit.top = entity.id;
            if (nested)
                setEntityAndContainers(path, hit);
            selected.push_back({{entity.order, at}, std::move(hit)});
        };
        // A box can decide for the whole entity at once. That doesn't work for nested selection,
        // which decides for each path, or with infinite lines, which the box leaves out.
        if (!nested && !entity.isEndless && selector.selectsBox(entity.box))
            return take(*entity.records.front().path, 0);
        // Without nesting, all records form one group. With it, a group is a run of records with
        // the same path: P, P, Q gives groups that start at 0 and 2.
        for (size_t first = 0, last = 0; first < entity.records.size(); first = last) {
            const auto& path = entity.records[first].path;
            std::vector<const XoGiRecord*> records;
            for (; last < entity.records.size() && (!nested || entity.records[last].path == path); ++last)
                records.push_back(&entity.records[last]);
            if (selector.selects(records, toDisplay))
                take(*path, first);
        }
    });
    // The scene is visited in no particular order, so the hits are put in drawing order here, the
    // lowest first, unlike those of at().
    std::sort(selected.begin(), selected.end(), [](const Selected& a, const Selected& b) { return a.drawn < b.drawn; });
    std::vector<XoGsHit> hits;
    std::set<std::pair<XoDbObjectId, XoDbObjectIdArray>> seen;
    // An entity can be in several groups when nested, and is kept once if one of them is selected.
    // Without nesting each entity gives at most one hit.
    for (auto& one : selected)
        if (!nested || seen.insert({one.hit.entity, one.hit.containers}).second)
            hits.push_back(std::move(one.hit));
    return hits;
}

std::vector<XoGsHit> XoGsPickEngine::window(const XoGePoint3d& corner, const XoGePoint3d& opposite, bool crossing,
                                            bool nested) const {
    class Window : public Selector {
    public:
        Window(const XoGeBox2d& box, bool crossing) : m_box(box), m_isCrossing(crossing) {}
        XoGeBox2d box() const override { return m_box; }
        bool selectsBox(const XoGeBox2d& box) const override {
            return m_box.contains({box.minX, box.minY}) && m_box.contains({box.maxX, box.maxY});
        }
        bool selects(const std::vector<const XoGiRecord*>& records, const XoGeMatrix3d& toDisplay) const override {
            if (m_isCrossing)
                return !everySegment(records, toDisplay, [&](const Segment& s) { return !touches(s, m_box); });
            const auto isIn = [&](const XoGePoint3d& p) { return m_box.contains(p.convert2d()); };
            // Infinite lines must be ruled out beforehand: they arrive clipped to the box, so
            // their ends would pass as inside. For other segments the two ends are enough, because
            // a box is convex.
            return !hasEndless(records) && everySegment(records, toDisplay, [&](const Segment& segment) {
                return isIn(segment.start) && isIn(segment.end);
            });
        }

    private:
        XoGeBox2d m_box;
        bool m_isCrossing;
    };
    const auto* scene = XoGsDrawnScene::of(m_space, *m_view);
    if (!scene)
        return {};
    // The corners can be given in either order. They are converted first, so the window is upright
    // on the screen even in a rotated view.
    XoGeBox2d box;
    for (const auto& point : {corner, opposite})
        box.add((scene->worldToDisplay() * point).convert2d());
    return select(Window(box, crossing), nested);
}

namespace {

std::vector<XoGePoint3d> toDisplay(const XoGsDrawnScene& scene, const std::vector<XoGePoint3d>& points) {
    std::vector<XoGePoint3d> result;
    for (const auto& point : points)
        result.push_back(scene.worldToDisplay() * point);
    return result;
}

XoGeBox2d boxAround(const std::vector<XoGePoint3d>& points) {
    XoGeBox2d box;
    for (const auto& point : points)
        box.add(point.convert2d());
    return box;
}

bool crossesChain(const Segment& segment, const std::vector<XoGePoint3d>& chain, bool isClosed) {
    // A closed chain has one segment more, from the last point to the first: four points give 4
    // segments if closed and 3 if open.
    for (size_t i = 0; i + (isClosed ? 0 : 1) < chain.size(); ++i)
        if (cross(segment, {chain[i], chain[(i + 1) % chain.size()]}))
            return true;
    return false;
}

}  // namespace

std::vector<XoGsHit> XoGsPickEngine::polygon(const std::vector<XoGePoint3d>& points, bool crossing, bool nested) const {
    class Polygon : public Selector {
    public:
        Polygon(std::vector<XoGePoint3d> outline, bool crossing)
            : m_outline(std::move(outline)), m_isCrossing(crossing) {}
        XoGeBox2d box() const override { return boxAround(m_outline); }
        // An entity's box within the polygon's box can still be outside the outline, so the
        // records are tested each time.
        bool selectsBox(const XoGeBox2d&) const override { return false; }
        bool selects(const std::vector<const XoGiRecord*>& records, const XoGeMatrix3d& toDisplay) const override {
            const auto isIn = [&](const XoGePoint3d& p) { return isInside(p.convert2d(), m_outline); };
            const auto meetsOutline = [&](const Segment& segment) { return crossesChain(segment, m_outline, true); };
            if (m_isCrossing)
                return !everySegment(records, toDisplay, [&](const Segment& segment) {
                    // A segment that doesn't meet the outline is wholly inside or wholly outside,
                    // so testing its start is enough.
                    return !isIn(segment.start) && !meetsOutline(segment);
                });
            return !hasEndless(records) && everySegment(records, toDisplay, [&](const Segment& segment) {
                // Ends inside aren't enough here, since a segment can leave a concave outline and
                // come back. One that touches the outline isn't selected either.
                return isIn(segment.start) && isIn(segment.end) && !meetsOutline(segment);
            });
        }

    private:
        std::vector<XoGePoint3d> m_outline;
        bool m_isCrossing;
    };
    const auto* scene = XoGsDrawnScene::of(m_space, *m_view);
    if (!scene || points.size() < 3)
        return {};
    return select(Polygon(toDisplay(*scene, points), crossing), nested);
}

std::vector<XoGsHit> XoGsPickEngine::fence(const std::vector<XoGePoint3d>& points, bool nested) const {
    class Fence : public Selector {
    public:
        explicit Fence(std::vector<XoGePoint3d> chain) : m_chain(std::move(chain)) {}
        XoGeBox2d box() const override { return boxAround(m_chain); }
        bool selectsBox(const XoGeBox2d&) const override { return false; }
        bool selects(const std::vector<const XoGiRecord*>& records, const XoGeMatrix3d& toDisplay) const override {
            // The chain stays open, and what it surrounds without crossing a line isn't selected.
            return !everySegment(records, toDisplay,
                                 [&](const Segment& segment) { return !crossesChain(segment, m_chain, false); });
        }

    private:
        std::vector<XoGePoint3d> m_chain;
    };
    const auto* scene = XoGsDrawnScene::of(m_space, *m_view);
    if (!scene || points.size() < 2)
        return {};
    return select(Fence(toDisplay(*scene, points)), nested);
}

std::vector<XoGsHit> XoGsPickEngine::last() const {
    const auto* scene = XoGsDrawnScene::of(m_space, *m_view);
    XoDbObjectId newest;
    if (scene)
        scene->forEach([&](const Entity& entity) {
            // The greatest id stands for the newest entity. Entities that draw nothing in this
            // view are passed over.
            if (!entity.records.empty())
                newest = std::max(newest, entity.id);
        });
    if (newest.isNull())
        return {};
    XoGsHit hit;
    hit.entity = hit.top = newest;
    return {hit};
}

std::vector<XoGsHit> XoGsPickEngine::all() const {
    std::vector<XoGsHit> hits;
    const XoDbOpened<XoDbBlockTableRecord> block(m_space);
    if (!block)
        return hits;
    std::map<XoDbObjectId, bool> frozenLayers;
    const auto isFrozen = [&](XoDbObjectId layer) {
        const auto [found, isNew] = frozenLayers.try_emplace(layer);
        // Each layer is looked up once; try_emplace tells whether it is new.
        if (isNew)
            found->second = XoGiSurroundings::get().layerLook(layer, m_view->viewportId).isFrozen;
        return found->second;
    };
    // Goes through the block and not the drawn scene, so entities count even if they draw nothing.
    // Of the layer's states, just being frozen excludes them.
    for (const XoDbObjectId id : block->entityIds()) {
        const XoDbOpened<XoDbEntity> entity(id);
        const auto* const viewport = xoCast<XoDbViewport>(entity.get());
        const bool isSheet = viewport && viewport->number() == XoDbViewportNumber::Sheet;
        if (!entity || isSheet || !entity->isVisible() || isFrozen(entity->layerId()))
            continue;
        auto& hit = hits.emplace_back();
        hit.entity = hit.top = id;
    }
    return hits;
}

// For an area hit, `point` is left unchanged and the result is false.
bool XoGsPickEngine::near(const XoGsHit& hit, XoGePoint3d& point) {
    if (!hit.area)
        point = hit.point;
    return !hit.area;
}
