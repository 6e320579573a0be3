/*
 * Turns three axes of line distances into numbered nodes, numbered cells and drawn line segments.
 * A query by point goes from world to local coordinates, then to one index on each axis, then
 * through nodePlaces() or cellPlaces() to a number. A query by number takes the same path
 * backwards. Distances are local throughout, so the frame of the grid enters only where points and
 * frames are converted. The limit in canBeDrawn() is applied in prepareForAxes() and again at the
 * end of fileIn().
 */
#include "base/layout/LayoutGrid3d.h"

#include "base/display/DisplayObjects.h"
#include "base/display/StreamVolo.h"
#include "system/com/Identifiers.h"

using Volo::ErrorStatus;

ZEL_DB_CLASS_BODY(ZelDbLayoutGrid3d, ZelDbVolumeHost, xorxMake<ZelDbLayoutGrid3d>, L"ZEL_LAYOUT_GRID3D")

namespace {

const ZelStandardRepresentation kPlan(L"LayoutGrid3dPlan", ZelStandardRepresentation::kPlanSet,
                                      [] { return new ZelDbDispRep(L"ZelDbLayoutGrid3d", ZelDbDispRep::View::Plan); });
const ZelStandardRepresentation kModel(L"LayoutGrid3dModel", ZelStandardRepresentation::kModelSet, [] {
    return new ZelDbDispRep(L"ZelDbLayoutGrid3d", ZelDbDispRep::View::Model);
});

constexpr size_t kAxisCount = 3;
// For a given sum of the three products in canBeDrawn(), the number of nodes is greatest when the
// axes have equally many lines. That is about 577 each, and 577 x 577 x 577 is about 192 million.
constexpr int64_t kMaxDrawnLines = 1'000'000;  // this also keeps the number of nodes within 32 bits

using Indices = ZelGridPlaces::Indices;

// The count is compared before the first append, so a grid with too many places leaves the array
// as it was. Numbers are added behind whatever the array already holds.
ErrorStatus listNumbers(const ZelGridPlaces& places, XoArray<int32_t>& numbers) {
    if (places.count() > ZelDbNodeHost::kMaxListed)
        return ErrorStatus::OutOfRange;
    for (int32_t position = 0; position < places.count(); ++position)
        numbers.append(places.numberAt(position));
    return ErrorStatus::Ok;
}

// The indices are not checked here. Callers must pass positions of existing lines, because a
// negative index would turn into a huge size_t.
XoGePoint3d crossing(const ZelLayoutAxes& axes, const Indices& at) {
    const auto line = [&](ZelGridAxis which) { return axes[which].lines()[static_cast<size_t>(at[which])]; };
    return {line(kZelAxisX), line(kZelAxisY), line(kZelAxisZ)};
}

bool canBeDrawn(const ZelLayoutAxes& axes) {
    const int64_t x = axes[kZelAxisX].lineCount(), y = axes[kZelAxisY].lineCount(), z = axes[kZelAxisZ].lineCount();
    // This is the number of segments that drawModel() draws: z levels with x + y lines each, and x
    // * y uprights. With 4, 3 and 2 lines that is 2 * 7 + 12 = 26, the same as 12 + 6 + 8. The
    // 64-bit operands keep the products from wrapping at 32 bits.
    return x * y + y * z + x * z <= kMaxDrawnLines;
}

void drawLevel(const ZelLayoutAxes& axes, double z, ZelStreamVolo& stream) {
    for (const double x : axes[kZelAxisX].lines())
        stream.drawLineSegment({x, 0, z}, {x, axes[kZelAxisY].span(), z});
    for (const double y : axes[kZelAxisY].lines())
        stream.drawLineSegment({0, y, z}, {axes[kZelAxisX].span(), y, z});
}

void drawPlan(const ZelLayoutAxes& axes, ZelStreamVolo& stream) {
    const std::vector<double>& levels = axes[kZelAxisZ].lines();
    // A grid without Z lines still has a plan, drawn at height 0. Calling front() on the empty
    // vector would be undefined.
    drawLevel(axes, levels.empty() ? 0 : levels.front(), stream);
}

void drawModel(const ZelLayoutAxes& axes, ZelStreamVolo& stream) {
    for (const double z : axes[kZelAxisZ].lines())
        drawLevel(axes, z, stream);
    for (const double y : axes[kZelAxisY].lines())
        for (const double x : axes[kZelAxisX].lines())
            stream.drawLineSegment({x, y, 0}, {x, y, axes[kZelAxisZ].span()});
}

}  // namespace

ZelDbLayoutGrid3d::ZelDbLayoutGrid3d() : ZelLayoutGrid(kAxisCount) {}

ErrorStatus ZelDbLayoutGrid3d::prepareForAxes(const ZelLayoutAxes& axes) {
    // The limit is tested first, so axes with too many lines are turned down before write access
    // is requested.
    return canBeDrawn(axes) ? assertWritable() : ErrorStatus::OutOfRange;
}

int32_t ZelDbLayoutGrid3d::nodeAt(const XoGePoint3d& point) const {
    const XoGePoint3d place = worldToLocal() * point;
    const ZelLayoutAxis &x = axis(kZelAxisX), &y = axis(kZelAxisY), &z = axis(kZelAxisZ);
    // The axes are perpendicular in local coordinates, so the nearest line of each axis, found on
    // its own, gives the nearest crossing.
    const Indices nearest{x.nearestLine(place.x), y.nearestLine(place.y), z.nearestLine(place.z)};
    const int32_t number = nodePlaces().numberOf(nearest);
    // The reach follows from the narrowest bay on the three axes, so one narrow bay anywhere
    // affects it for the whole grid.
    const double reach = nodeReach(std::min({x.smallestBay(), y.smallestBay(), z.smallestBay()}), point);
    // The number must be tested before the distance, because crossing() reads the lines without a
    // check and may only get indices of a numbered node.
    return number != kNone && crossing(axes(), nearest).distanceTo(place) <= reach ? number : kNone;
}

ErrorStatus ZelDbLayoutGrid3d::nodes(XoArray<int32_t>& numbers) const {
    return listNumbers(nodePlaces(), numbers);
}

// An unknown number gives KeyNotFound and leaves the point unchanged.
ErrorStatus ZelDbLayoutGrid3d::nodePoint(int32_t number, XoGePoint3d& point) const {
    const std::optional<Indices> at = nodePlaces().find(number);
    if (!at)
        return ErrorStatus::KeyNotFound;
    point = localToWorld() * crossing(axes(), *at);
    return ErrorStatus::Ok;
}

int32_t ZelDbLayoutGrid3d::cellAt(const XoGePoint3d& point) const {
    const XoGePoint3d place = worldToLocal() * point;
    const double tolerance = XoGeContext::gTol.at(point).equalPoint;
    return cellPlaces().numberOf({axis(kZelAxisX).bayAt(place.x, tolerance), axis(kZelAxisY).bayAt(place.y, tolerance),
                                  axis(kZelAxisZ).bayAt(place.z, tolerance)});
}

ErrorStatus ZelDbLayoutGrid3d::cells(XoArray<int32_t>& numbers) const {
    return listNumbers(cellPlaces(), numbers);
}

ErrorStatus ZelDbLayoutGrid3d::cellFrame(int32_t number, XoGeMatrix3d& frame, XoGeVector3d& size) const {
    const std::optional<Indices> at = cellPlaces().find(number);
    if (!at)
        return ErrorStatus::KeyNotFound;
    const auto [x, y, z] = *at;
    const XoGePoint3d corner = crossing(axes(), *at);
    // Cell i of an axis lies between its lines i and i + 1. With X lines at 0, 4 and 9, cell 1
    // starts at 4 and is 5 long. This relies on cellPlaces() giving only bays that have a line at
    // their far end.
    size = crossing(axes(), {x + 1, y + 1, z + 1}) - corner;
    // The frame sits in the middle of the cell, not at its corner: at x = 4 + 5 / 2 = 6.5 in the
    // example above.
    frame = worldFrameAt(corner + size / 2, XoGeVector3d::kXAxis);
    return ErrorStatus::Ok;
}

const wchar_t* ZelDbLayoutGrid3d::layerKeyName() const {
    return L"GRIDVOLUME";
}

XoGuid ZelDbLayoutGrid3d::automationClass() const {
    return XoIds::kLayoutGrid3DWrapper;
}

void ZelDbLayoutGrid3d::displayItems(const ZelDbDispRep& representation, ZelDispItems& items) const {
    const auto draw = representation.view() == ZelDbDispRep::View::Plan ? &drawPlan : &drawModel;
    // The item captures a copy of the axes and no pointer to the grid, so its drawing does not
    // depend on the grid staying unchanged or alive.
    items.push_back(std::make_unique<ZelDispItem>(id(), L"Lines", ZelMarker::kFirstComponent,
                                                  [draw, all = axes()](ZelStreamVolo& stream) { draw(all, stream); }));
}

void ZelDbLayoutGrid3d::scaleSizes(double factor) {
    for (ZelLayoutAxis& one : m_axes)
        one.scaleBy(factor);
}

// The order of the writes is the file format, and fileIn() must read in the same order. Errors of
// single writes are not looked at one by one; the status of the filer reports them at the end.
ErrorStatus ZelDbLayoutGrid3d::fileOut(XoDbDwgFiler* filer) const {
    ZelDbVolumeHost::fileOut(filer);
    ZelClassVersion::write(filer, 2);
    filer->writeInt32(m_shape);
    fileAxesOut(*filer);
    fileNumbersOut(*filer);
    return filer->status();
}

ErrorStatus ZelDbLayoutGrid3d::fileIn(XoDbDwgFiler* filer) {
    int16_t version = 0;
    ZelDbVolumeHost::fileIn(filer);
    if (const ErrorStatus status = ZelClassVersion::read(filer, version, 2); status != ErrorStatus::Ok)
        return status;
    filer->readInt32(m_shape);
    ErrorStatus status = fileAxesIn(*filer);
    // Data of version 1 ends after the axes. Reading numbers from it would consume whatever
    // follows in the stream.
    if (status == ErrorStatus::Ok && version >= 2)
        status = fileNumbersIn(*filer);
    // Axes from a drawing have to keep the same limit as those given to prepareForAxes(). An error
    // from reading is passed on as it is and not replaced by DamagedDrawing.
    return status == ErrorStatus::Ok && !canBeDrawn(axes()) ? ErrorStatus::DamagedDrawing : status;
}
