/*
 * Implements the flat grid by deriving everything visible or selectable from a pattern, which is
 * built on demand from the axes or the custom lines and dropped before either of them changes.
 * Clipping is applied on top of the pattern at each query, so it never alters a number. Changes of
 * axes come in through the base class, which calls `prepareForAxes` before it stores them, while
 * custom lines go through `prepareForNewLines`, which first saves the present numbers. Points are
 * brought into the grid's own coordinates before the pattern is asked, and results are brought
 * back to the world.
 */
#include "base/layout/LayoutGrid2d.h"

#include "base/display/DisplayObjects.h"
#include "base/display/StreamVolo.h"
#include "base/geometry/Constants.h"
#include "base/layout/GridClip.h"
#include "host/db/Opened.h"
#include "host/db/tables/BlockTableRecord.h"
#include "system/com/Identifiers.h"

using Volo::ErrorStatus;

ZEL_DB_CLASS_BODY(ZelDbLayoutGrid2d, ZelDbCellHost, xorxMake<ZelDbLayoutGrid2d>, L"ZEL_LAYOUT_GRID2D")
ZEL_DB_CLASS_BODY(ZelDbColumnGrid, ZelDbLayoutGrid2d, xorxMake<ZelDbColumnGrid>, L"ZEL_COLUMN_GRID")

namespace {

const ZelStandardRepresentation kGridRepresentation(
    L"LayoutGrid2d", ZelStandardRepresentation::kPlanSet | ZelStandardRepresentation::kModelSet,
    [] { return new ZelDbDispRep(L"ZelDbLayoutGrid2d", ZelDbDispRep::View::Plan); });

constexpr size_t kFlatAxisCount = 2;

// A drawing can hold any integer here, and `fileIn` casts it unchecked, so this decides whether it
// is a shape. The value 2, for example, is none.
bool isShape(ZelGridShape shape) {
    return shape == ZelGridShape::Rectangular || shape == ZelGridShape::Radial || shape == ZelGridShape::Custom;
}

XoGePoint3d inSpace(const XoGePoint2d& point) {
    return {point.x, point.y, 0};
}

// Appends the numbers of those of the `count` nodes or cells whose place is not clipped.
ErrorStatus listShown(int32_t count, const std::function<int32_t(int32_t)>& numberAt,
                      const std::function<XoGePoint2d(int32_t)>& placeOf, const ZelGridClip& clip,
                      XoArray<int32_t>& numbers) {
    // The limit applies to all places, even those that are clipped, and is checked before anything
    // is appended.
    if (count > ZelDbNodeHost::kMaxListed)
        return ErrorStatus::OutOfRange;
    for (int32_t position = 0; position < count; ++position)
        if (const int32_t number = numberAt(position); clip.shows(placeOf(number)))
            numbers.append(number);
    return ErrorStatus::Ok;
}

void drawLines(const std::vector<ZelGridLine>& lines, ZelStreamVolo& stream) {
    for (const ZelGridLine& line : lines) {
        // The parts that clipping leaves of one line share its marker, so each of them stands for
        // the same line.
        stream.pushMarker(line.marker);
        ZelGeSegment(line.edge).draw(stream);
        stream.popMarker();
    }
}

}  // namespace

ZelDbLayoutGrid2d::ZelDbLayoutGrid2d() : ZelLayoutGrid(kFlatAxisCount) {}
ZelDbLayoutGrid2d::~ZelDbLayoutGrid2d() = default;

// --- Shape and axes ---

ErrorStatus ZelDbLayoutGrid2d::setShape(ZelGridShape shape) {
    if (!isShape(shape))
        return ErrorStatus::InvalidInput;
    if (const ErrorStatus status = prepareForNewPattern(); status != ErrorStatus::Ok)
        return status;
    const bool isRadial = shape == ZelGridShape::Radial;
    // Custom counts as not radial here. Going from rectangular to radial turns Y into one bay of
    // half a turn; going back with an X extent of 12 gives Y one bay of 12. Between rectangular
    // and custom, Y is not restarted.
    if (isRadial != (m_shape == ZelGridShape::Radial))
        restartAxis(kZelAxisY, isRadial ? ZelGe::halfTurn : axis(kZelAxisX).extent());
    if (shape == ZelGridShape::Custom)
        for (ZelLayoutAxis& unused : m_axes)
            unused.setMode(ZelLayoutMode::Manual);
    m_shape = shape;
    return ErrorStatus::Ok;
}

ErrorStatus ZelDbLayoutGrid2d::prepareForAxes(const ZelLayoutAxes& axes) {
    if (m_shape == ZelGridShape::Custom)
        return ErrorStatus::InvalidInput;
    // The tolerance lets a full turn pass whose sum of bays is slightly too large through
    // rounding. Refused axes return before the pattern is dropped or the object is made writable.
    const bool overlapsItself =
        m_shape == ZelGridShape::Radial && axes[kZelAxisY].span() > ZelGe::fullTurn + ZelGe::smallLength;
    return overlapsItself ? ErrorStatus::OutOfRange : prepareForNewPattern();
}

// To be called before the change. Until the new values are stored, nothing may call `pattern()`,
// or it would build and keep a pattern of the old ones. If the object is not writable, dropping
// the pattern costs only a rebuild.
ErrorStatus ZelDbLayoutGrid2d::prepareForNewPattern() {
    const ErrorStatus status = assertWritable();
    m_pattern.reset();
    return status;
}

// The reference is valid until the next reset of `m_pattern`. Whatever changes the shape, the axes
// or the custom lines has to reset it, since nothing here notices that the pattern is out of date.
const ZelGridPattern& ZelDbLayoutGrid2d::pattern() const {
    if (!m_pattern)
        m_pattern = m_shape == ZelGridShape::Custom
                        ? ZelGridPattern::custom(m_customLines, m_customNumbers, m_joinsRoundedEnds)
                    : m_shape == ZelGridShape::Radial ? ZelGridPattern::radial(*this)
                                                      : ZelGridPattern::rectangular(*this);
    return *m_pattern;
}

// --- Clipping ---

ZelGridClip ZelDbLayoutGrid2d::clip() const {
    const ZelGridClip none({}, {}, worldToLocal()), clipping(m_clipBoundary, m_clipHoles, worldToLocal());
    if (clipPolylines().isEmpty())
        return none;
    // The lines decide, not the nodes or cells. A boundary that lies wholly inside one bay shows
    // no part of a line, so the grid appears unclipped.
    const std::vector<ZelGridLine> lines = pattern().lines();
    const auto isShown = [&](const ZelGridLine& line) { return !clipping.shownParts(line.edge).empty(); };
    return std::any_of(lines.begin(), lines.end(), isShown) ? clipping : none;
}

XoDbObjectIdArray ZelDbLayoutGrid2d::clipPolylines() const {
    XoDbObjectIdArray polylines = m_clipHoles;
    if (!m_clipBoundary.isNull())
        polylines.append(m_clipBoundary);
    return polylines;
}

// The pattern does not depend on the clipping, so it is kept here and in the methods below.
ErrorStatus ZelDbLayoutGrid2d::setClipBoundary(XoDbObjectId polyline) {
    if (!polyline.isNull() && !ZelGridClip::canClip(polyline, worldToLocal()))
        return ErrorStatus::InvalidInput;
    const ErrorStatus status = assign(m_clipBoundary, polyline);
    // A hole that becomes the boundary stops being a hole. As `addClipHole` refuses the boundary,
    // no polyline gets both roles through these methods.
    if (status == ErrorStatus::Ok)
        m_clipHoles.remove(polyline);
    return status;
}

ErrorStatus ZelDbLayoutGrid2d::addClipHole(XoDbObjectId polyline) {
    if (!ZelGridClip::canClip(polyline, worldToLocal()))
        return ErrorStatus::InvalidInput;
    if (polyline == m_clipBoundary || m_clipHoles.contains(polyline))
        return ErrorStatus::AlreadyThere;
    const ErrorStatus status = assertWritable();
    if (status == ErrorStatus::Ok)
        m_clipHoles.append(polyline);
    return status;
}

ErrorStatus ZelDbLayoutGrid2d::removeClip(XoDbObjectId polyline) {
    // Without the test for null, a null id would match a boundary that is not set, and the answer
    // would not be NotThere.
    if (!polyline.isNull() && polyline == m_clipBoundary)
        return setClipBoundary({});
    if (!m_clipHoles.contains(polyline))
        return ErrorStatus::NotThere;
    const ErrorStatus status = assertWritable();
    if (status == ErrorStatus::Ok)
        m_clipHoles.remove(polyline);
    return status;
}

ErrorStatus ZelDbLayoutGrid2d::clearClip() {
    const ErrorStatus status = assign(m_clipHoles, XoDbObjectIdArray());
    return status == ErrorStatus::Ok ? setClipBoundary({}) : status;
}

void ZelDbLayoutGrid2d::relations(ZelRelations& out) const {
    ZelDbCellHost::relations(out);
    for (const XoDbObjectId polyline : clipPolylines())
        out.append({polyline, ZelRelationKind::AnchorHost});
}

void ZelDbLayoutGrid2d::follow(XoDbObjectId cause) {
    ZelDbCellHost::follow(cause);
    // Only the ids of the clip polylines are stored, so a change of their shape changes what the
    // grid shows without touching a member.
    noteChangedSource();
}

// --- Custom lines ---

// The nodes and cells keep the numbers that they have before the change. While lines are added one after the other,
// this is worked out only once.
ErrorStatus ZelDbLayoutGrid2d::prepareForNewLines() {
    const ErrorStatus status = assertWritable();
    // This has to come before the flag is set and the pattern is dropped. Otherwise `pattern()`
    // could be rebuilt with rounded ends joined, and the saved numbers would not be those from
    // before the change.
    if (status == ErrorStatus::Ok && canHaveAnchors() && !m_isAddingLines)
        m_customNumbers = pattern().customNumbers();
    if (status == ErrorStatus::Ok)
        m_joinsRoundedEnds = true;
    m_pattern.reset();
    return status;
}

int32_t ZelDbLayoutGrid2d::addElement(const XoGeCurve2d& curve) {
    if (prepareForNewLines() != ErrorStatus::Ok)
        return 0;
    // Set only after the preparation, so that the first line of a series saves the numbers and the
    // following ones do not. `updateElements` ends the series. Of three lines added in a row, only
    // the first makes `prepareForNewLines` ask the pattern for its numbers.
    m_isAddingLines = true;
    m_customLines.push_back({ZelGeSegment(curve).edge(), m_nextMarker});
    // The counter only goes up and is filed, so the marker of a removed line is not given to a new
    // one. A result of 0 means failure.
    return m_nextMarker++;
}

ErrorStatus ZelDbLayoutGrid2d::removeCustomLine(int64_t marker) {
    const auto line = std::find_if(m_customLines.begin(), m_customLines.end(),
                                   [&](const ZelGridLine& one) { return one.marker == marker; });
    // The search comes first, so an unknown marker does not count as a change. The iterator stays
    // valid because the preparation leaves `m_customLines` alone.
    const ErrorStatus status = line == m_customLines.end() ? ErrorStatus::KeyNotFound : prepareForNewLines();
    if (status == ErrorStatus::Ok)
        m_customLines.erase(line);
    return status;
}

// --- Nodes and cells ---

int32_t ZelDbLayoutGrid2d::nodeAt(const XoGePoint3d& point) const {
    const XoGePoint2d place = (worldToLocal() * point).convert2d();
    const int32_t number = pattern().nearestNode(place);
    const std::optional<XoGePoint2d> node = pattern().node(number);
    const bool isNear = node && node->distanceTo(place) <= nodeReach(pattern().smallestBayAt(number), point);
    // Clipping is tested last, on the nearest node only. If that one is clipped, the result is
    // `kNone`, even if a visible node is also within reach.
    return isNear && clip().shows(*node) ? number : kNone;
}

ErrorStatus ZelDbLayoutGrid2d::nodes(XoArray<int32_t>& numbers) const {
    return listShown(
        pattern().nodeCount(), [&](int32_t position) { return pattern().nodeNumber(position); },
        [&](int32_t number) { return *pattern().node(number); }, clip(), numbers);
}

ErrorStatus ZelDbLayoutGrid2d::nodePoint(int32_t number, XoGePoint3d& point) const {
    const std::optional<XoGePoint2d> node = pattern().node(number);
    if (!node)
        return ErrorStatus::KeyNotFound;
    point = localToWorld() * inSpace(*node);
    return ErrorStatus::Ok;
}

int32_t ZelDbLayoutGrid2d::cellAt(const XoGePoint3d& point) const {
    const XoGePoint2d place = (worldToLocal() * point).convert2d();
    // Here the point itself must be visible, whereas `cells` tests the centre of each cell. A cell
    // whose centre is clipped is therefore not listed, but is found at a point in the part that
    // still shows.
    return clip().shows(place) ? pattern().cellAt(place, XoGeContext::gTol.at(point).equalPoint) : kNone;
}

ErrorStatus ZelDbLayoutGrid2d::cells(XoArray<int32_t>& numbers) const {
    return listShown(
        pattern().cellCount(), [&](int32_t position) { return pattern().cellNumber(position); },
        [&](int32_t number) { return pattern().cell(number)->centre; }, clip(), numbers);
}

ErrorStatus ZelDbLayoutGrid2d::cellFrame(int32_t number, XoGeMatrix3d& frame, XoGeVector3d& size) const {
    const std::optional<ZelGridPattern::Cell> cell = pattern().cell(number);
    if (!cell)
        return ErrorStatus::KeyNotFound;
    // The origin of the frame is the centre of the cell, not a corner. Clipping is not asked, so
    // objects on a clipped cell keep their frame.
    frame = worldFrameAt(inSpace(cell->centre), {cell->xDirection.x, cell->xDirection.y, 0});
    size = {cell->size.x, cell->size.y, 0};
    return ErrorStatus::Ok;
}

// --- As an entity ---

const wchar_t* ZelDbLayoutGrid2d::layerKeyName() const {
    return L"LAYOUTGRID";
}

XoGuid ZelDbLayoutGrid2d::automationClass() const {
    return XoIds::kLayoutGrid2DWrapper;
}

void ZelDbLayoutGrid2d::displayItems(const ZelDbDispRep&, ZelDispItems& items) const {
    const ZelGridClip clipping = clip();
    std::vector<ZelGridLine> shown;
    for (const ZelGridLine& line : pattern().lines())
        for (const XoGeEdge2d& part : clipping.shownParts(line.edge))
            shown.push_back({part, line.marker});
    // The item owns its clipped lines, so drawing it reads neither the grid nor the pattern, which
    // may have been dropped by then.
    items.push_back(
        std::make_unique<ZelDispItem>(id(), L"Lines", ZelMarker::kFirstComponent,
                                      [lines = std::move(shown)](ZelStreamVolo& stream) { drawLines(lines, stream); }));
}

void ZelDbLayoutGrid2d::scaleSizes(double factor) {
    // In another unit, other rounded ends can meet, so the present numbers are kept. If none of them is new, the former
    // list stays, since it also has the nodes and cells that are only missing in this unit.
    const ZelCustomGridNumbers present = pattern().customNumbers();
    // The numbers were taken above, while the pattern still had the old unit. If the last stored
    // node number is 12 and the present one is also 12, the former list stays; with 13 it is
    // replaced, provided nothing else decides it already.
    if (present.nodes.last > m_customNumbers.nodes.last || present.cells.last > m_customNumbers.cells.last)
        m_customNumbers = present;
    m_pattern.reset();
    m_axes[kZelAxisX].scaleBy(factor);
    // The Y axis of a radial grid holds angles, which no unit changes. With a factor of 1000, a
    // radius of 5 becomes 5000 and half a turn stays half a turn.
    if (m_shape != ZelGridShape::Radial)
        m_axes[kZelAxisY].scaleBy(factor);
    // The bulge of an arc is a ratio, so scaling the ends is enough.
    for (ZelGridLine& line : m_customLines)
        for (XoGePoint2d* const end : {&line.edge.start, &line.edge.end})
            *end = XoGePoint2d() + end->asVector() * factor;
    m_customNumbers.scaleBy(factor);
}

ErrorStatus ZelDbLayoutGrid2d::fileOut(XoDbDwgFiler* filer) const {
    ZelDbCellHost::fileOut(filer);
    // The order below has to match `fileIn`, which expects the numbers from version 2 on and the
    // flag for rounded ends from version 3 on. A further field belongs at the end, with a higher
    // version.
    ZelClassVersion::write(filer, 3);
    filer->writeInt32(static_cast<int32_t>(m_shape));
    fileAxesOut(*filer);
    filer->writeSoftPointerId(m_clipBoundary);
    filer->writeIds(XoDbReferenceKind::SoftPointer, m_clipHoles);
    filer->writeInt32(m_nextMarker);
    filer->writeCount(m_customLines.size());
    for (const ZelGridLine& line : m_customLines) {
        filer->writeInt64(line.marker);
        filer->writePoint2d(line.edge.start);
        filer->writePoint2d(line.edge.end);
        filer->writeDouble(line.edge.bulge);
    }
    fileNumbersOut(*filer);
    m_customNumbers.fileOut(*filer);
    return filer->writeBool(m_joinsRoundedEnds);
}

ErrorStatus ZelDbLayoutGrid2d::fileIn(XoDbDwgFiler* filer) {
    int16_t version = 0;
    int32_t shape = 0;
    m_pattern.reset();
    ZelDbCellHost::fileIn(filer);
    if (const ErrorStatus status = ZelClassVersion::read(filer, version, 3); status != ErrorStatus::Ok)
        return status;
    filer->readInt32(shape);
    m_shape = static_cast<ZelGridShape>(shape);
    if (const ErrorStatus status = fileAxesIn(*filer); status != ErrorStatus::Ok)
        return status;
    if (!isShape(m_shape))
        return ErrorStatus::DamagedDrawing;
    filer->readSoftPointerId(m_clipBoundary);
    filer->readIds(XoDbReferenceKind::SoftPointer, m_clipHoles);
    ErrorStatus status = fileCustomLinesIn(*filer);
    // An object can be read again over its former state. Numbers left from before would be wrong
    // for version 1, which has none to replace them, and a series of added lines left open would
    // keep the next change from saving its numbers.
    m_customNumbers = {};
    m_isAddingLines = false;
    if (status == ErrorStatus::Ok && version >= 2)
        status = fileNumbersIn(*filer);
    if (status == ErrorStatus::Ok && version >= 2)
        status = m_customNumbers.fileIn(*filer);
    m_joinsRoundedEnds = false;
    return status == ErrorStatus::Ok && version >= 3 ? filer->readBool(m_joinsRoundedEnds) : status;
}

ErrorStatus ZelDbLayoutGrid2d::fileCustomLinesIn(XoDbDwgFiler& filer) {
    size_t count = 0;
    filer.readInt32(m_nextMarker);
    // The count is checked before memory is taken for the lines.
    if (const ErrorStatus status = filer.readCount(count); status != ErrorStatus::Ok)
        return status;
    m_customLines.assign(count, {});
    for (ZelGridLine& line : m_customLines) {
        filer.readInt64(line.marker);
        filer.readPoint2d(line.edge.start);
        filer.readPoint2d(line.edge.end);
        filer.readDouble(line.edge.bulge);
        // A coordinate that is infinite or not a number carries through to the length, so one test
        // covers both ends.
        if (!std::isfinite(line.edge.length()))
            return ErrorStatus::DamagedDrawing;
    }
    return filer.status();
}

bool Zel::isOwnedColumnGrid(XoDbObjectId id) {
    // An id that does not open as a column grid gives false. A grid owned directly by a block
    // table record stands in the drawing by itself; with an owner of another class it belongs to
    // that object.
    const XoDbOpened<ZelDbColumnGrid> grid(id);
    const XoRxClass* const ownerClass = grid ? grid->ownerId().runtimeClass() : nullptr;
    return ownerClass && !ownerClass->isDerivedFrom(XoDbBlockTableRecord::desc());
}
