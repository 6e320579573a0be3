/*
 * Collects what a section shows by acting as the stream into which objects draw. Curves, areas and
 * bodies are clipped at the plane, and what lies on or behind it becomes items with the traits
 * that are current at that moment. In 2D, the cut faces of valid bodies are held back by material
 * in m_cutsByMaterial, because their outlines can be united only when all bodies are known. So
 * finish must come after the last object; it adds these outlines, hands over the items and empties
 * both stores.
 */
#include "base/sections/SectionCollector.h"

#include "base/display/BodyDrawer.h"
#include "base/geometry/Slice.h"
#include "base/materials/MaterialDef.h"
#include "base/materials/MaterialDisplayProps.h"
#include "base/materials/MaterialItems.h"
#include "base/sections/SectionResult.h"
#include "base/sections/SectionSource.h"
#include "host/db/Opened.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/ge/PlanarArrangement.h"
#include "host/gi/DrawRecorder.h"

using Item = ZelSectionItem;

namespace {

bool isMerged(XoDbObjectId material, XoDbObjectId displaySet) {
    // A material whose display properties cannot be opened is not merged.
    const XoDbOpened<ZelMaterialDisplayProps> properties(
        Zel::materialDisplayProps(material, Zel::materialRepresentation(displaySet)));
    return properties && properties->mergeCommonMaterials();
}

}  // namespace

ZelSectionCollector::ZelSectionCollector(XoDbDatabase* database, const XoGePlane& plane,
                                         std::vector<double> subdivisions, bool is2d)
    : ZelStreamVolo(database), m_plane(plane), m_subdivisions(std::move(subdivisions)), m_is2d(is2d) {
    ZelStreamVolo::pushViewDirection(plane.normal());
    if (is2d)
        ZelStreamVolo::pushStreamMode(Zel::kSection2dStreamMode);
    // Looked up once, as itemTraits needs it for every item that has no linetype of its own.
    if (database)
        m_byLayerLinetype = xodbFindRecord(*database, XoDbTable::Linetypes, L"ByLayer");
}

// --- Objects ---

bool ZelSectionCollector::canShow(const XoRxClass* entityClass) {
    // Sections and their sources are left out, so that a section does not show other sections or
    // itself. An unknown class counts as one that can be shown.
    return !entityClass || (!entityClass->isDerivedFrom(ZelDbSectionSource::desc()) &&
                            !entityClass->isDerivedFrom(ZelDbSectionResult::desc()));
}

// Overlays in an external reference, and references that would form a cycle, are never loaded. They don't count as
// missing.
bool ZelSectionCollector::isMissingReference(const XoDbEntity& entity) const {
    const XoDbOpened<XoDbBlockTableRecord> block(entity.shownBlockId());
    // A reference whose database is there has been loaded, so only one without a database can be
    // missing.
    if (!block || !block->isFromExternalReference() || block->referenceDatabase())
        return false;
    // An overlay counts as nested if its block belongs to another drawing than the one being
    // sectioned. An overlay attached directly to this drawing can still be missing.
    const bool isNestedOverlay = block->isFromOverlayReference() && block->database() != database();
    return !isNestedOverlay && block->referenceStatus() != XoDbBlockTableRecord::kRefused;
}

void ZelSectionCollector::streamEntity(XoDbEntity* entity, bool flag) {
    if (!entity || !canShow(entity->isA()))
        return;
    m_hasMetMissingReference = m_hasMetMissingReference || isMissingReference(*entity);
    ZelStreamVolo::streamEntity(entity, flag);
}

// --- Items ---

double ZelSectionCollector::depthOf(const XoGePoint3d& point) const {
    // Positive behind the plane, on the side away from its normal, and negative in front. Values
    // within the tolerance become exactly 0, so that a point on the plane counts as shown and the
    // tests for a change of sign find no crossing there.
    const double depth = -m_plane.signedDistanceTo(point);
    return std::abs(depth) <= Ostrel::absoluteTolerance ? 0 : depth;
}

// The depths must have opposite signs, which the callers test first; equal depths would divide by
// zero. With depths of 1 and -3, the point lies at 1 / (1 + 3), a quarter of the way from a to b.
XoGePoint3d ZelSectionCollector::crossing(const XoGePoint3d& a, const XoGePoint3d& b) const {
    return a + (b - a) * (depthOf(a) / (depthOf(a) - depthOf(b)));
}

XoGiTraits ZelSectionCollector::itemTraits(int64_t code) const {
    XoGiTraits traits = currentTraits();
    // Colours by layer or by block are resolved now, because an item no longer knows the layer or
    // block that it was drawn in.
    if (traits.color.isByLayer() || traits.color.isByBlock())
        traits.color = XoCmColor::ofIndex(currentColorIndex());
    if (traits.linetype.isNull())
        traits.linetype = m_byLayerLinetype;
    traits.material = Zel::isMaterialDef(currentMaterial()) ? currentMaterial() : XoDbObjectId();
    traits.marker = code;
    return traits;
}

// The zone depends on the point that is nearest to the plane.
int64_t ZelSectionCollector::zoneOf(Points points) const {
    double nearest = kXoGeEndless;
    for (const XoGePoint3d& point : points)
        nearest = std::min(nearest, depthOf(point));
    // The subdivisions must be in ascending order. With 5 and 10, a nearest depth of 3 gives the
    // first zone, 5 gives the second and 12 lies beyond the last. The tolerance puts a point just
    // short of 5 into the second zone as well. Without subdivisions everything lies beyond the
    // last zone.
    const auto end =
        std::upper_bound(m_subdivisions.begin(), m_subdivisions.end(), nearest + Ostrel::absoluteTolerance);
    if (end == m_subdivisions.end())
        return ZelSectionCode::kBeyondLastZone;
    return ZelSectionCode::kFirstZone + (end - m_subdivisions.begin());
}

void ZelSectionCollector::add(Item::Graphics graphics, Points points) {
    m_items.push_back(std::make_unique<Item>(Item{std::move(graphics), itemTraits(zoneOf(points))}));
}

// --- Curves ---

void ZelSectionCollector::addRun(std::vector<XoGePoint3d> run) {
    // Clipping can leave a single point or a piece without length, which would add nothing to the
    // drawing.
    if (run.size() < 2 || (run.size() == 2 && run[0].isEqualTo(run[1])))
        return;
    // Surface hatching is recognised by the current marker alone. Its segments are tagged as
    // hatch, so that they can be told from edges later.
    const bool isSurfaceHatch =
        currentMarker() > Zel::kSurfaceHatchMarkers && currentMarker() <= ZelMarker::kLastComponent;
    if (isSurfaceHatch && run.size() == 2)
        add(Item::SegmentList{run, Item::SegmentList::kHatch}, run);
    else
        add(Item::PointList{run}, run);
}

int ZelSectionCollector::lineSegment(const XoGePoint3d& start, const XoGePoint3d& end) {
    const XoGePoint3d ends[] = {start, end};
    polyline(ends, 2, false, kLines, currentMarker());
    return 0;
}

void ZelSectionCollector::polyline(const XoGePoint3d* vertices, int count, bool isClosed, int kind, int64_t) {
    if (kind == kFilledArea)
        return polygon(vertices, nullptr, count);
    // A polyline without length is kept as a point, unless it lies in front of the plane.
    if (count == 1 || (count == 2 && vertices[0].isEqualTo(vertices[1]))) {
        if (depthOf(vertices[0]) >= 0)
            add(Item::Point{vertices[0]}, {vertices, 1});
        return;
    }
    std::vector<XoGePoint3d> run;
    // A closed polyline takes one more step, back to vertex 0. The test of count keeps an empty
    // closed one from dividing by zero in i % count. At i = 0 the point is its own predecessor, so
    // no crossing is found.
    for (int i = 0; count > 0 && i < count + isClosed; ++i) {
        const XoGePoint3d &point = vertices[i % count], &before = vertices[std::max(i - 1, 0)];
        // The crossing ends the run that goes to the front, or begins the one that comes back.
        // Depths of 2, -2 and 2 give two runs, each from an outer vertex to the middle of its
        // segment.
        if (depthOf(point) * depthOf(before) < 0)
            run.push_back(crossing(before, point));
        if (depthOf(point) >= 0)
            run.push_back(point);
        else
            addRun(std::exchange(run, {}));
    }
    addRun(std::move(run));
}

void ZelSectionCollector::circularArc(const XoGeCircArc3d& arc) {
    const std::vector<XoGePoint3d> chords = xogiChords(arc);
    // Only an arc that lies wholly on or behind the plane stays a true arc. This is judged by its
    // chords, and any other arc is left to the base class.
    if (std::all_of(chords.begin(), chords.end(), [&](const XoGePoint3d& point) { return depthOf(point) >= 0; }))
        add(Item::Arc{arc}, chords);
    else
        ZelStreamVolo::circularArc(arc);
}

// --- Areas and bodies ---

void ZelSectionCollector::polygon(const XoGePoint3d* vertices, const uint8_t* edgeFlags, int count) {
    // Clips the outline at the plane. Flag i belongs to the edge that leaves vertex i, so each
    // vertex that is added gets the flag of the edge that now follows it.
    Item::Polyline behind;
    bool isCut = false;
    for (int i = 0; i < count; ++i) {
        const XoGePoint3d &point = vertices[i], &next = vertices[(i + 1) % count];
        const bool isShown = !edgeFlags || edgeFlags[i];
        if (depthOf(point) >= 0) {
            behind.vertices.push_back(point);
            // An edge that would run along the plane, where the front part was cut off, is hidden.
            // With depths of 1, 1, -1 and -1, the new edge between the two crossings is hidden,
            // and the other three keep their flags.
            behind.edgeFlags.push_back(isShown && (depthOf(point) > 0 || depthOf(next) >= 0));
        }
        if (depthOf(point) * depthOf(next) < 0) {
            behind.vertices.push_back(crossing(point, next));
            behind.edgeFlags.push_back(isShown && depthOf(next) > 0);
        }
        isCut = isCut || depthOf(point) < 0;
    }
    if (behind.vertices.size() < 3)
        return;
    add(behind, behind.vertices);
    if (!isCut)
        return;
    // The uncut polygon becomes a body with a single face, whose loop visits the vertices in
    // order, so that addOpenCut can find where it meets the plane.
    XoGePolyhedron whole{{vertices, vertices + count}, {{{XoGePolyhedron::Loop(count)}}}, {}};
    std::iota(whole.faces[0].loops[0].begin(), whole.faces[0].loops[0].end(), 0);
    addOpenCut(Ostrel::Body(std::move(whole)));
}

void ZelSectionCollector::body(const Ostrel::Body& body) {
    const std::vector<XoGePoint3d>& vertices = body.polyhedron().vertices;
    const auto isInFront = [&](const XoGePoint3d& point) { return depthOf(point) < 0; };
    const bool isPartlyInFront = std::any_of(vertices.begin(), vertices.end(), isInFront);
    Ostrel::Body behind;
    try {
        // In 2D the new faces in the plane get a tag, by which addCaps finds them again.
        behind = body.cut(m_plane, m_is2d ? Ostrel::kCutFaceTag : 0);
    } catch (const Ostrel::ErrorCode&) {
        return addFacesOneByOne(body.polyhedron());
    }
    if (behind.faceCount() == 0)
        return;
    add(Item::Body{ZelSolidBody(behind), bodyOption()}, behind.polyhedron().vertices);
    // A body that only touches the plane, or lies behind it, is not cut and gets no outline.
    if (!m_is2d || !isPartlyInFront)
        return;
    // The caps of a valid body form closed outlines, which finish can unite. For others the
    // segments where the body meets the plane are used as they are.
    if (body.isValid())
        addCaps(behind.polyhedron());
    else
        addOpenCut(body);
}

// Adds the faces of a body that the modeler cannot cut, so that the body isn't missing from the section.
void ZelSectionCollector::addFacesOneByOne(const XoGePolyhedron& shape) {
    for (int i = 0; i < std::ssize(shape.faces); ++i)
        bodyDrawer().bridgedFace(shape, i);
    bodyDrawer().edges(shape);
}

// --- The outlines of the cuts ---

void ZelSectionCollector::addCaps(const XoGePolyhedron& shape) {
    // The edges are kept in the coordinates of the plane, where finish unites them. The traits
    // must be read now, because other objects will have changed them by then.
    Cut cut{itemTraits(ZelSectionCode::kCutLine), {}};
    for (const XoGePolyhedron::Face& face : shape.faces)
        for (const XoGePolyhedron::Loop& loop : face.loops)
            for (size_t i = 0; i < loop.size() && face.tag() == Ostrel::kCutFaceTag; ++i)
                cut.edges.push_back({m_plane.toPlane(shape.vertices[loop[i]]),
                                     m_plane.toPlane(shape.vertices[loop[(i + 1) % loop.size()]])});
    if (!cut.edges.empty())
        m_cutsByMaterial[cut.traits.material].push_back(std::move(cut));
}

void ZelSectionCollector::addOpenCut(const Ostrel::Body& body) {
    std::vector<XoGeEdge2d> edges;
    for (const XoGeLineSeg3d& segment : Zel::bodySection(body, m_plane))
        edges.push_back({m_plane.toPlane(segment.startPoint()), m_plane.toPlane(segment.endPoint())});
    // Added as an item at once, since these segments need not close and so cannot be united with
    // others.
    addOutline(edges, itemTraits(ZelSectionCode::kCutLine));
}

void ZelSectionCollector::addOutline(const std::vector<XoGeEdge2d>& edges, const XoGiTraits& traits) {
    Item::SegmentList outline;
    for (const XoGeEdge2d& edge : edges)
        outline.ends.insert(outline.ends.end(), {m_plane.toWorld(edge.start), m_plane.toWorld(edge.end)});
    if (!edges.empty())
        m_items.push_back(std::make_unique<Item>(Item{std::move(outline), traits}));
}

// Appends to both lists without clearing them first. The surfaces may be null if the caller does
// not need them.
void ZelSectionCollector::finish(XoDbObjectId displaySet, ZelSectionItems& items, ZelSectionSurfaces* surfaces) {
    for (const auto& [material, cuts] : m_cutsByMaterial) {
        std::vector<XoGeEdge2d> edges;
        for (const Cut& cut : cuts)
            edges.insert(edges.end(), cut.edges.begin(), cut.edges.end());
        std::vector<XoGeRing2d> united;
        // A place belongs to the region if its winding number is not zero, so overlaps count once
        // and shared edges vanish. Two boxes from 0 to 4 and from 4 to 8 become one ring from 0 to
        // 8.
        const bool isUnited =
            XoGeArrangement2d(edges, Ostrel::absoluteTolerance)
                .region([](const int* windings) { return windings[0] != 0; }, united) == XoGeOutcome::done;
        // A merged outline takes the traits of the first cut of its material. If uniting fails or
        // the material is not merged, each body keeps its own outline and traits.
        if (isUnited && isMerged(material, displaySet))
            for (const XoGeRing2d& ring : united)
                addOutline(ring, cuts.front().traits);
        else
            for (const Cut& cut : cuts)
                addOutline(cut.edges, cut.traits);

        // The surfaces come from the united rings even where the outlines stay separate. The start
        // of each edge is enough, because the ring closes by itself.
        for (size_t i = 0; surfaces && i < united.size(); ++i) {
            surfaces->push_back({material, {}});
            for (const XoGeEdge2d& edge : united[i])
                surfaces->back().ring.push_back(edge.start);
        }
    }
    std::move(m_items.begin(), m_items.end(), std::back_inserter(items));
    m_items.clear();
    m_cutsByMaterial.clear();
}
