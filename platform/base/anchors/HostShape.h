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
    ZelHostShape(const XoDbEntity& host, double toOriginalUnit);

    bool isSameAs(const ZelHostShape& other) const;
    // Returns the frame that the host has got within its former one by being reshaped, but not moved, or the identity.
    // `follower` is the former place of the anchored entity within the host's former frame.
    XoGeMatrix3d frameChange(const ZelHostShape& now, const XoGePoint3d& follower) const;

    Volo::ErrorStatus fileOut(XoDbDwgFiler& filer) const;
    Volo::ErrorStatus fileIn(XoDbDwgFiler& filer);

private:
    XoGeMatrix3d motionTo(const ZelHostShape& now, const XoGePoint3d& follower) const;
    std::optional<XoGeMatrix3d> turnTo(const ZelHostShape& now) const;
    std::optional<XoGeMatrix3d> shiftTo(const ZelHostShape& now, const XoGePoint3d& follower) const;
    bool isPartOf(const ZelHostShape& other) const { return piecesOn(other) == m_points.size() / 2; }
    bool becomes(const ZelHostShape& now, const XoGeMatrix3d& motion) const;
    XoGeMatrix3d frameThrough(size_t point, double side) const;
    std::unique_ptr<XoGeCurve3d> curve() const;
    size_t piecesOn(const ZelHostShape& other) const;
    double tolerance() const;

    std::wstring m_className;
    XoGeMatrix3d m_frame;
    bool m_hasOwnDirection = false;
    std::vector<XoGePoint3d> m_points;  // of a curve: its start, then the middle and the end of each piece
};
