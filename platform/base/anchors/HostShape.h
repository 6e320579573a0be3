// The shape of an anchor's host, as it was when the anchor last placed its entity.
//
// A host in another drawing can change while the anchor's own drawing is closed. The frame of a plain curve begins at
// its first grip point, so by itself it doesn't show whether the curve has moved or was cut. The shape does: a curve
// that still covers a part of its former place was cut, extended or converted there.
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "host/ge/Curves3d.h"
#include "host/rx/ErrorStatus.h"

class XoDbDwgFiler;
class XoDbEntity;

class ZelHostShape {
public:
    ZelHostShape() = default;
    // `toOriginalUnit` scales the coordinates to the unit that the host's drawing had when it was attached.
    ZelHostShape(const XoDbEntity& host, double toOriginalUnit) : ZelHostShape(host, toOriginalUnit, Detail::Stored) {}

    bool isSameAs(const ZelHostShape& other) const;
    // Returns the frame that `host`, which had this shape, has got within its former one by being reshaped, but not
    // moved, or the identity. `follower` is the former place of the anchored entity within the host's former frame.
    XoGeMatrix3d frameChange(const XoDbEntity& host, double toOriginalUnit, const XoGePoint3d& follower) const;

    Volo::ErrorStatus fileOut(XoDbDwgFiler& filer) const;
    Volo::ErrorStatus fileIn(XoDbDwgFiler& filer);

private:
    enum class Detail { Stored, Full };  // Only samples of a curve with many pieces are stored.
    ZelHostShape(const XoDbEntity& host, double toOriginalUnit, Detail detail);

    std::optional<XoGeMatrix3d> motionTo(const ZelHostShape& now, const XoGePoint3d& follower, bool canBeCut) const;
    std::optional<XoGeMatrix3d> turnTo(const ZelHostShape& now) const;
    std::optional<XoGeMatrix3d> shiftTo(const ZelHostShape& now, const XoGePoint3d& follower) const;
    bool isPartOf(const ZelHostShape& other) const;
    bool isPartlyOn(const ZelHostShape& other) const;
    bool isLineAlong(const ZelHostShape& other) const;
    bool becomes(const ZelHostShape& now, const XoGeMatrix3d& motion) const;
    XoGeMatrix3d frameThrough(size_t point, double side) const;
    std::unique_ptr<XoGeCurve3d> curve() const;
    XoDbExtents box() const;
    bool isClosed() const;
    double tolerance() const;

    std::wstring m_className;
    XoGeMatrix3d m_frame;
    bool m_hasOwnDirection = false;
    std::vector<XoGePoint3d> m_points;  // of a curve or body: its start, then the middle and the end of each piece
};
