// Entities that offer numbered places to which other objects can be anchored.
//
// Nodes and cells are numbered from 1, and 0 means none. Points are in world coordinates.
#pragma once

#include "base/entity/AnchorableEntity.h"

class ZelDbNodeHost : public ZelDbAnchorableEntity {
    XO_CLASS(ZelDbNodeHost)

public:
    static constexpr int32_t kNone = 0;
    static constexpr int64_t kMaxListed = 1'000'000;  // `nodes` and `cells` return OutOfRange for more

    // Returns the nearest node if it is within a tenth of the smallest bay. Of coinciding nodes it returns the first.
    virtual int32_t nodeAt(const XoGePoint3d& point) const = 0;
    // Appends the numbers of all nodes that are shown.
    virtual Volo::ErrorStatus nodes(XoArray<int32_t>& numbers) const = 0;
    // Returns KeyNotFound if there is no such node.
    virtual Volo::ErrorStatus nodePoint(int32_t number, XoGePoint3d& point) const = 0;

protected:
    // Returns how far from a node `nodeAt` still finds it.
    static double nodeReach(double smallestBay, const XoGePoint3d& node);

    // Records that another object from which the places are derived has changed. Undo only reports objects whose own
    // state differs, so without this the host would keep its old graphics and grips after U.
    Volo::ErrorStatus noteChangedSource() { return assign(m_sourceChanges, m_sourceChanges + 1); }

    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    int64_t m_sourceChanges = 0;
};

class ZelDbCellHost : public ZelDbNodeHost {
    XO_CLASS(ZelDbCellHost)

public:
    // Returns the cell that contains the point. A flat host ignores how far the point lies above its plane.
    virtual int32_t cellAt(const XoGePoint3d& point) const = 0;
    // Appends the numbers of all cells that are shown.
    virtual Volo::ErrorStatus cells(XoArray<int32_t>& numbers) const = 0;
    // Gets a right-handed frame at the centre of the cell and the cell's size along the axes of that frame. A flat cell
    // has the height 0. Returns KeyNotFound if there is no such cell.
    virtual Volo::ErrorStatus cellFrame(int32_t number, XoGeMatrix3d& frame, XoGeVector3d& size) const = 0;

protected:
    // Returns the world frame for a centre and an X direction that are given in the host's own coordinates.
    XoGeMatrix3d worldFrameAt(const XoGePoint3d& centre, const XoGeVector3d& xDirection) const;
};

// A host whose cells have a height.
class ZelDbVolumeHost : public ZelDbCellHost {
    XO_CLASS(ZelDbVolumeHost)
};
