// The curve of an anchor's host, measured by length. It is a copy and does not change with the host.
#pragma once

#include <memory>
#include <optional>

#include "host/ge/Curves3d.h"
#include "host/ge/Matrix3d.h"

class XoDbCurve;
class XoDbObjectId;

class ZelHostCurve {
public:
    // Nothing for a curve without a finite length, and for a product entity that is no anchor host curve.
    static std::optional<ZelHostCurve> of(const XoDbCurve& host);
    static std::optional<ZelHostCurve> of(XoDbObjectId host);
    // The same for any curve on which a layout curve can lie, such as a polygon.
    static std::optional<ZelHostCurve> ofBase(const XoDbCurve& base);
    static std::optional<ZelHostCurve> ofBase(XoDbObjectId base);

    double length() const { return m_length; }
    bool isClosed() const { return m_isClosed; }
    bool isSameCopy(const ZelHostCurve& other) const { return m_curve == other.m_curve; }
    XoGePoint3d startPoint() const { return m_curve->startPoint(); }
    XoGePoint3d endPoint() const { return m_curve->endPoint(); }

    bool isMirrored() const { return m_isMirrored; }  // always false for a product entity

    // The frame at a distance from the start: X along the curve, Y to its left, Z up from its plane. At a corner, X
    // leads away from it. An open curve continues beyond its ends along their tangents; a closed one repeats.
    XoGeMatrix3d frameAt(double distance) const;
    XoGePoint3d pointAt(double distance) const;
    // The distance from the start of the nearest point of the curve.
    double distanceOf(const XoGePoint3d& point) const;
    // The same on the continued curve, so the result may be negative or exceed the length.
    double extendedDistanceOf(const XoGePoint3d& point) const;
    // Whether the nearest point of the curve is in its first half, judged by the parameter. The exact middle is not.
    bool isInFirstHalf(const XoGePoint3d& point) const;

    bool isMotionOf(const ZelHostCurve& former) const;  // whether it was only moved
    // Returns where something is now that was at a distance along the former shape of this curve. It stays in its place
    // if its edge only got longer or shorter, and otherwise keeps its share of the edge. What stands at a corner stays
    // at that corner. On a single line or arc, it keeps its distance from the end that was moved less. Beyond a
    // shortened free end, the result is not on the curve.
    double distanceAfter(const ZelHostCurve& former, double distance) const;

    bool contains(const XoGePoint3d& point) const;
    bool contains(const ZelHostCurve& piece) const;  // judged by sample points

private:
    XoGeVector3d directionAt(double parameter) const;
    ZelHostCurve(std::unique_ptr<XoGeCurve3d> curve, const XoGeVector3d& up, bool isMirrored);

    std::shared_ptr<const XoGeCurve3d> m_curve;
    XoGeVector3d m_up;
    bool m_isMirrored;
    double m_length;
    bool m_isClosed;
};

namespace Zel {

// Returns the curve in the direction in which lengths are measured along it, or null. A full circle begins where the X
// axis of its frame points, and mirrored arcs and circles run backwards. What lies along a curve therefore stays in its
// place on it when the curve is turned or mirrored.
std::unique_ptr<XoGeCurve3d> measuredCurve(const XoDbCurve& curve);

// Whether the point lies to the left of the directed line, or on it, as seen from the tip of `up`.
bool pointSideOfLine(const XoGePoint3d& point, const XoGePoint3d& onLine, const XoGeVector3d& direction,
                     const XoGeVector3d& up);

}  // namespace Zel
