/*
 * Converts between an entity's place in the world and three positions, a rotation and flips
 * relative to a host curve. place() goes from the stored values to the entity; takePlaceOf() and
 * takeExactPlaceOf() go back through derive(), which solves for the distance along the curve. Both
 * directions share alignedPoint() and orientation(), so a change to either alters placing and
 * deriving together. The stored values hold for the mirroring state in m_isHostMirrored, and
 * followMirroring() has to bring them up to date before they are used.
 */
#include "base/anchors/CurveAnchor.h"

#include <cmath>

#include "base/anchors/Frames.h"
#include "base/data/Access.h"
#include "base/entity/AnchorableEntity.h"
#include "system/text/Format.h"

using Volo::ErrorStatus;

ZEL_DB_CLASS_BODY(ZelDbCurveAnchor, ZelDbAnchor, xorxMake<ZelDbCurveAnchor>, L"ZEL_CURVE_ANCHOR")

namespace {

// On a bent curve the distance and the entity's direction depend on each other, and are found by iteration.
constexpr int kMaximumIterations = 40;
constexpr double kSettledDistance = 1e-11;
constexpr double kSmallestCurvature = 1e-7;  // Edges that bend less are straight, apart from rounding errors.

// A code that is neither edge counts as the middle, also when it was read from a file.
double aligned(int32_t alignment, double lower, double upper) {
    return alignment == ZelDbCurveAnchor::kLowerEdge   ? lower
           : alignment == ZelDbCurveAnchor::kUpperEdge ? upper
                                                       : (lower + upper) / 2;
}

// The vertical codes have their own numbering: 1 is the centre here but the lower edge in
// aligned(), so the two functions cannot stand in for each other.
double alignedVertically(int32_t alignment, double lower, double upper) {
    return alignment == ZelDbCurveAnchor::kBottom ? lower
           : alignment == ZelDbCurveAnchor::kTop  ? upper
                                                  : (lower + upper) / 2;
}

double referenceDistance(int32_t referenceEnd, double length) {
    return referenceEnd == ZelDbCurveAnchor::kStart ? 0 : referenceEnd == ZelDbCurveAnchor::kEnd ? length : length / 2;
}

}  // namespace

ErrorStatus ZelDbCurveAnchor::setHostId(XoDbObjectId host) {
    const auto curve = ZelHostCurve::of(host);
    // The stored values must first catch up with the former host, because the flag that shows they
    // are behind is overwritten below.
    if (const auto former = hostCurve(); former)
        followMirroring(*former);
    const ErrorStatus status = curve ? ZelDbAnchor::setHostId(host) : ErrorStatus::InvalidInput;
    // The values are taken over unchanged as relative to the new host. An Ok status implies that
    // the curve is there.
    if (status == ErrorStatus::Ok)
        m_isHostMirrored = curve->isMirrored();
    return status;
}

void ZelDbCurveAnchor::followMirroring(const ZelHostCurve& curve) {
    // If the anchor cannot be written, the flag stays as it was too, so that a later call still
    // finds the difference.
    if (m_isHostMirrored == curve.isMirrored() || assertWritable() != ErrorStatus::Ok)
        return;
    m_isHostMirrored = curve.isMirrored();
    // Reflects the entity across the curve. One that is 2 deep with its lower edge at 3 covers 3
    // to 5; afterwards its upper edge is at -3 and it covers -5 to -3. The middle stays the
    // middle.
    m_across.distance = -m_across.distance;
    if (m_across.alignment != kMiddle)
        m_across.alignment = m_across.alignment == kLowerEdge ? kUpperEdge : kLowerEdge;
    // Reflecting a turned entity equals turning it the opposite way after flipping its Y axis, so
    // both values change together.
    m_rotation = -m_rotation;
    m_flips[1] = !m_flips[1];
}

double ZelDbCurveAnchor::distanceFromStart(double length) const {
    return referenceDistance(m_along.referenceEnd, length) + m_along.distance;
}

ErrorStatus ZelDbCurveAnchor::setDistanceFromStart(double distance, double length) {
    // On a curve of length 10, a distance of 7 from the start is stored as -3 when counted from
    // the end, and as 2 when counted from the middle.
    return assign(m_along.distance, distance - referenceDistance(m_along.referenceEnd, length));
}

ErrorStatus ZelDbCurveAnchor::swapReferenceEnd() {
    const auto curve = hostCurve();
    if (!curve || (m_along.referenceEnd != kStart && m_along.referenceEnd != kEnd))
        return ErrorStatus::NotApplicable;
    // Must be taken before the reference end changes, since it is computed from it.
    const double fromStart = distanceFromStart(curve->length());
    const ErrorStatus status = assign(m_along.referenceEnd, m_along.referenceEnd == kStart ? kEnd : kStart);
    return status == ErrorStatus::Ok ? setDistanceFromStart(fromStart, curve->length()) : status;
}

ZelRmCString ZelDbCurveAnchor::describe() const {
    const wchar_t* const end = m_along.referenceEnd == kStart ? L"start"
                               : m_along.referenceEnd == kEnd ? L"end"
                                                              : L"middle";
    const double rounded = std::round(m_along.distance * 1e6) / 1e6 + 0.0;  // adding zero turns -0 into 0
    return xoFormat(L"curve %s at %g from its %s", hostHandle(), rounded, end);
}

// --- Placing the entity ---

XoGeMatrix3d ZelDbCurveAnchor::orientation() const {
    const auto sign = [](bool isFlipped) { return isFlipped ? -1.0 : 1.0; };
    // The flips act on the entity's own axes first, and the rotation then turns the result.
    // takeOrientation() relies on this order.
    return XoGeMatrix3d::rotation(m_rotation, XoGeVector3d::kZAxis) *
           XoGeMatrix3d::scaling(XoGeScale3d(sign(flipX()), sign(flipY()), sign(flipZ())));
}

// The vector from the entity's location to the point of its box that the three positions name, in the curve's frame.
XoGeVector3d ZelDbCurveAnchor::alignedPoint(const XoDbExtents& entityBox) const {
    if (entityBox.isEmpty())
        return {};
    XoDbExtents box = entityBox;
    // The alignments refer to the box after turning. A box from 0 to 4 in X and 0 to 2 in Y,
    // turned by 90 degrees, reaches from -2 to 0 along the curve and from 0 to 4 across it, so its
    // middle along the curve is at -1.
    box.transformBy(orientation());
    const XoGePoint3d &lower = box.minPoint(), &upper = box.maxPoint();
    return {aligned(m_along.alignment, lower.x, upper.x), aligned(m_across.alignment, lower.y, upper.y),
            alignedVertically(m_vertical.alignment, lower.z, upper.z)};
}

XoGeMatrix3d ZelDbCurveAnchor::entityFrame(const ZelHostCurve& curve, const XoDbExtents& entityBox) const {
    // Subtracting the aligned point puts that point, not the entity's location, at the three
    // distances. With an aligned point at -1 along the curve, the location comes to lie 1 beyond
    // the distance.
    const XoGeVector3d offset = XoGeVector3d(0, m_across.distance, m_vertical.distance) - alignedPoint(entityBox);
    return curve.frameAt(distanceFromStart(curve.length())) * XoGeMatrix3d::translation(offset) * orientation();
}

ErrorStatus ZelDbCurveAnchor::place(ZelDbAnchorableEntity& entity) {
    const auto curve = hostCurve();
    if (!curve)
        return ErrorStatus::Ok;
    followMirroring(*curve);
    const XoGeMatrix3d frame = entityFrame(*curve, entity.anchoredExtents());
    // An entity that is already in place is not written to.
    return Zel::isSameFrame(frame, entity.localToWorld()) ? ErrorStatus::Ok : entity.setCoordinateSystem(frame);
}

// --- Deriving the positions from the entity ---

ErrorStatus ZelDbCurveAnchor::takePlaceOf(const ZelDbAnchorableEntity& entity) {
    const auto curve = hostCurve();
    if (!curve)
        return ErrorStatus::Ok;
    followMirroring(*curve);
    const XoGeMatrix3d onCurve = curve->frameAt(distanceFromStart(curve->length()));
    // Compares with the axes that the anchor gives at its stored distance, before that distance is
    // derived anew. A mere move along a bend therefore does not count as turning.
    const bool isTurned = !Zel::hasSameAxes(onCurve * orientation(), entity.localToWorld());
    return derive(entity, *curve, isTurned);
}

ErrorStatus ZelDbCurveAnchor::takeExactPlaceOf(const ZelDbAnchorableEntity& entity, const ZelHostCurve& curve) {
    followMirroring(curve);
    return derive(entity, curve, true);
}

// A tilt against the curve's plane cannot be expressed and is dropped.
void ZelDbCurveAnchor::takeOrientation(const XoGeMatrix3d& axesInCurveFrame) {
    // The X flip is kept and undone here, because the same axes can also be expressed without it
    // by half a turn and another Y flip. Rotation and Y flip then follow uniquely: an X axis
    // pointing backwards with Y to the left gives half a turn and a Y flip, or neither if X was
    // flipped already.
    const XoGeVector3d x = axesInCurveFrame * XoGeVector3d::kXAxis * (flipX() ? -1.0 : 1.0);
    const XoGeVector3d y = axesInCurveFrame * XoGeVector3d::kYAxis;
    m_rotation = std::atan2(x.y, x.x);
    m_flips[1] = x.crossProduct(y).z < 0;
    m_flips[2] = (axesInCurveFrame * XoGeVector3d::kZAxis).z < 0;
}

// Expects followMirroring() to have been called for this curve. With keepsWorldAxes the rotation
// is found anew at each distance tried; otherwise it stays fixed against the curve.
ErrorStatus ZelDbCurveAnchor::derive(const ZelDbAnchorableEntity& entity, const ZelHostCurve& curve,
                                     bool keepsWorldAxes) {
    const XoDbExtents box = entity.anchoredExtents();
    if (Zel::isSameFrame(entityFrame(curve, box), entity.localToWorld()))
        return ErrorStatus::Ok;
    if (const ErrorStatus status = assertWritable(); status != ErrorStatus::Ok)
        return status;

    double distance = curve.extendedDistanceOf(entity.location());
    XoGeVector3d rest;  // from the curve to the aligned point
    for (int i = 0; i < kMaximumIterations; ++i) {
        const XoGeMatrix3d onCurve = curve.frameAt(distance);
        // Only the axes are inverted, with the origin at zero, because a vector and directions are
        // converted.
        const XoGeMatrix3d toCurve = Zel::frameAt(onCurve, {}).inverse();
        if (keepsWorldAxes)
            takeOrientation(toCurve * entity.localToWorld());
        // Its X component is how far the aligned point still lies ahead of the distance tried; the
        // search is over when that is practically zero.
        rest = toCurve * (entity.location() - Zel::originOf(onCurve)) + alignedPoint(box);
        // In a corner of a room, another edge can be nearer to the middle of the entity than the one it stands at.
        const double along = distance + rest.x;
        const XoGeMatrix3d there = curve.frameAt(along);
        const XoGeVector3d bend = there * XoGeVector3d::kXAxis - onCurve * XoGeVector3d::kXAxis;
        // The edge counts as the same if going straight on by rest.x leads to the frame that the
        // curve has there. The step along it is then exact; otherwise the aligned point is
        // projected onto the curve.
        const bool isOnSameEdge = bend.length() <= kSmallestCurvature * std::abs(rest.x) &&
                                  Zel::isSameFrame(there, onCurve * XoGeMatrix3d::translation({rest.x, 0, 0}));
        const double next = isOnSameEdge ? along : curve.extendedDistanceOf(onCurve * (XoGePoint3d() + rest));
        // Leaves before the distance is replaced, so that rest and rotation belong to the distance
        // that is stored, also when the iterations run out.
        if (std::abs(next - distance) <= kSettledDistance || i + 1 == kMaximumIterations)
            break;
        distance = next;
    }
    m_across.distance = rest.y;
    m_vertical.distance = rest.z;
    return setDistanceFromStart(distance, curve.length());
}

ErrorStatus ZelDbCurveAnchor::transformWithSizes(const XoGeMatrix3d& matrix) {
    if (const ErrorStatus status = assertWritable(); status != ErrorStatus::Ok)
        return status;
    // Rotation, flips and alignments do not depend on the scale.
    for (double* distance : {&m_along.distance, &m_across.distance, &m_vertical.distance})
        *distance *= matrix.scale();
    return ErrorStatus::Ok;
}

// --- Filing ---

ErrorStatus ZelDbCurveAnchor::fileOut(XoDbDwgFiler* filer) const {
    ZelDbAnchor::fileOut(filer);
    ZelClassVersion::write(filer, 2);
    for (const int32_t code : {m_along.alignment, m_along.referenceEnd, m_across.alignment, m_vertical.alignment})
        filer->writeInt32(code);
    for (const double value : {m_along.distance, m_across.distance, m_vertical.distance, m_rotation})
        filer->writeDouble(value);
    for (const bool isFlipped : m_flips)
        filer->writeBool(isFlipped);
    return filer->writeBool(m_isHostMirrored);
}

ErrorStatus ZelDbCurveAnchor::fileIn(XoDbDwgFiler* filer) {
    int16_t version = 0;
    ErrorStatus status = ZelDbAnchor::fileIn(filer);
    if (status == ErrorStatus::Ok)
        status = ZelClassVersion::read(filer, version, 2);
    if (status != ErrorStatus::Ok)
        return status;
    for (int32_t* code : {&m_along.alignment, &m_along.referenceEnd, &m_across.alignment, &m_vertical.alignment})
        filer->readInt32(*code);
    for (double* value : {&m_along.distance, &m_across.distance, &m_vertical.distance, &m_rotation})
        filer->readDouble(*value);
    for (bool& isFlipped : m_flips)
        filer->readBool(isFlipped);
    // Version 1 has no such flag, so its values are taken as set on a curve that was not mirrored.
    m_isHostMirrored = false;
    return version >= 2 ? filer->readBool(m_isHostMirrored) : filer->status();
}
