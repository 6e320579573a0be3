// Ties an entity to a curve. Three positions say where the box around the entity lies in the curve's frame:
//
//                      +--------+   across: to the left of the curve
//                      | entity |   vertical: up from its plane
//                      +--------+
//   start o-----------------+------------o end
//         |----- along ---->|
//
// The entity's X axis follows the tangent; it is then turned about Z by the rotation, and flipped. If the curve is
// mirrored, the entity gets to the other side and is mirrored too.
#pragma once

#include <array>

#include "base/anchors/Anchor.h"
#include "base/anchors/HostCurve.h"

class ZelDbCurveAnchor : public ZelDbAnchor {
    XO_CLASS(ZelDbCurveAnchor)

public:
    // The part of the entity's box that lies at the distance.
    enum Alignment : int32_t { kMiddle = 0, kLowerEdge = 1, kUpperEdge = 2 };
    enum VerticalAlignment : int32_t { kTop = 0, kCenter = 1, kBottom = 2 };
    enum ReferenceEnd : int32_t { kStart = 0, kEnd = 1, kNeitherEnd = 2 };  // the last counts from the middle

    struct PositionAlong {
        int32_t alignment = kMiddle;
        double distance = 0;  // towards the end of the curve, so it is negative when counted from there
        int32_t referenceEnd = kStart;
    };
    struct Position {
        int32_t alignment = 0;
        double distance = 0;
    };

    // Returns InvalidInput for a host that ZelHostCurve refuses, and for one that follows the anchored entity.
    Volo::ErrorStatus setHostId(XoDbObjectId host) override;
    std::optional<ZelHostCurve> hostCurve() const { return ZelHostCurve::of(hostId()); }

    const PositionAlong& positionAlongCurve() const { return m_along; }
    const Position& positionAcrossCurve() const { return m_across; }
    const Position& positionVertical() const { return m_vertical; }
    Volo::ErrorStatus setPositionAlongCurve(const PositionAlong& position) { return assign(m_along, position); }
    Volo::ErrorStatus setPositionAcrossCurve(const Position& position) { return assign(m_across, position); }
    Volo::ErrorStatus setPositionVertical(const Position& position) { return assign(m_vertical, position); }

    // The position along a curve of that length as a distance from its start, whichever end it is counted from.
    double distanceFromStart(double length) const;
    Volo::ErrorStatus setDistanceFromStart(double distance, double length);
    // Counts from the other end without moving the entity. Returns NotApplicable without a host or a reference end.
    Volo::ErrorStatus swapReferenceEnd();

    double rotation() const { return m_rotation; }
    Volo::ErrorStatus setRotation(double angle) { return assign(m_rotation, angle); }
    bool flipX() const { return m_flips[0]; }
    bool flipY() const { return m_flips[1]; }
    bool flipZ() const { return m_flips[2]; }
    Volo::ErrorStatus setFlipX(bool on) { return assign(m_flips[0], on); }
    Volo::ErrorStatus setFlipY(bool on) { return assign(m_flips[1], on); }
    Volo::ErrorStatus setFlipZ(bool on) { return assign(m_flips[2], on); }

    ZelRmCString describe() const override;
    Volo::ErrorStatus place(ZelDbAnchorableEntity& entity) override;
    // Keeps the alignments and the reference end. An entity that was only moved keeps its rotation against the curve.
    Volo::ErrorStatus takePlaceOf(const ZelDbAnchorableEntity& entity) override;
    // The same, but the entity keeps its direction in the world even if it has not been turned.
    Volo::ErrorStatus takeExactPlaceOf(const ZelDbAnchorableEntity& entity, const ZelHostCurve& curve);
    Volo::ErrorStatus transformWithSizes(const XoGeMatrix3d& matrix) override;

protected:
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    // Mirrors the positions if the host was mirrored since they were set. Must be called before they are used,
    // and before the host is replaced.
    void followMirroring(const ZelHostCurve& curve);
    XoGeMatrix3d orientation() const;  // the entity's axes in the curve's frame
    XoGeVector3d alignedPoint(const XoDbExtents& entityBox) const;
    XoGeMatrix3d entityFrame(const ZelHostCurve& curve, const XoDbExtents& entityBox) const;
    void takeOrientation(const XoGeMatrix3d& axesInCurveFrame);
    Volo::ErrorStatus derive(const ZelDbAnchorableEntity& entity, const ZelHostCurve& curve, bool keepsWorldAxes);

    PositionAlong m_along;
    Position m_across{kMiddle}, m_vertical{kBottom};
    double m_rotation = 0;
    std::array<bool, 3> m_flips{};
    bool m_isHostMirrored = false;  // when the positions were set
};
