/*
 * Applies sizes that the user drags to a layout axis while keeping its mode: an evenly divided
 * axis gets a new bay count, another one a new bay size. A size that cannot be used leaves the
 * axis as it was.
 */
#include "layout/create/DraggedSizes.h"

#include "base/geometry/Constants.h"

namespace {

constexpr double kRounding = 1e-9;  // relative; a length that went through a turned UCS is not exact

bool isDivided(const ZelLayoutAxis& axis) {
    return axis.mode() == ZelLayoutMode::SpaceEvenly;
}

double roomOf(const ZelLayoutAxis& axis) {
    return axis.extent() - axis.startOffset() - axis.endOffset();
}

void makeOneBayUnlessDivided(ZelLayoutAxis& axis) {
    // The bay takes all the room between the offsets: an extent of 100 with offsets of 10 and 20
    // gives one bay of 70.
    if (!isDivided(axis))
        axis.repeatBays(roomOf(axis));
}

struct DraggedBay {
    double size;
    double lengthToFill;
    bool fits;
};

void applyBay(ZelLayoutAxis& axis, const DraggedBay& bay, int32_t mostBays) {
    if (bay.size <= ZelGe::smallLength)
        return;
    const double count = bay.fits ? Zel::wholeBays(bay.lengthToFill, bay.size) + 1 : 1;
    // Too many bays refuse the drag; the count is not cut down to the limit.
    if (count > mostBays)
        return;
    if (isDivided(axis))
        axis.divideIntoBays(static_cast<int32_t>(count));
    else if (bay.fits)
        axis.repeatBays(bay.size);
}

bool isSmallerThanExtent(const ZelLayoutAxis& axis, double size) {
    // With an extent of 1000, a size must be below 999.999999 to count as smaller.
    return size < axis.extent() * (1 - kRounding);
}

}  // namespace

void ZelLayout::dragExtent(ZelLayoutAxis& axis, double extent) {
    if (axis.setExtent(extent) == Volo::ErrorStatus::Ok)
        makeOneBayUnlessDivided(axis);
}

void ZelLayout::dragInsideRadius(ZelLayoutAxis& axis, double radius) {
    if (!isSmallerThanExtent(axis, radius))
        return;
    // Read before the offset changes, since the new offset can alter the count.
    const bool isOneBay = axis.bayCount() == 1;
    axis.setStartOffset(radius);
    if (isOneBay)
        makeOneBayUnlessDivided(axis);
}

void ZelLayout::dragBaySize(ZelLayoutAxis& axis, double size, int32_t mostBays) {
    applyBay(axis, {size, axis.extent(), isSmallerThanExtent(axis, size)}, mostBays);
}

void ZelLayout::dragRadialBaySize(ZelLayoutAxis& axis, double size, int32_t mostBays) {
    // The start offset holds the inside radius, so only the length beyond it is filled.
    applyBay(axis, {size, axis.extent() - axis.startOffset(), isSmallerThanExtent(axis, size)}, mostBays);
}

void ZelLayout::dragBayAngle(ZelLayoutAxis& axis, double angle, int32_t mostBays) {
    applyBay(axis, {angle, axis.extent(), angle <= roomOf(axis) * (1 + kRounding)}, mostBays);
}
