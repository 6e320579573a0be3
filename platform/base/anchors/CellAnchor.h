// Ties an entity to a cell of a ZelDbCellHost. The host index is the number of the cell, and the place that a node
// anchor takes from its node is the centre of the cell.
#pragma once

#include "base/anchors/NodeAnchor.h"

class ZelDbCellAnchor : public ZelDbNodeAnchor {
    XO_CLASS(ZelDbCellAnchor)

public:
    // With the host flag, the middle of the entity's box is placed at the centre of the cell. Otherwise its location
    // is.
    Volo::ErrorStatus setHostFlag(bool on) { return assign(m_isCentred, on); }
    // With scaling the entity fills the cell, less the scaling distance on each side.
    bool scaling() const { return m_isScaling; }
    Volo::ErrorStatus setScaling(bool on) { return assign(m_isScaling, on); }
    Volo::ErrorStatus setScalingDistance(double distance) { return assign(m_scalingDistance, distance); }

    int32_t indexAt(const XoGePoint3d& point) const override;
    ZelRmCString describe() const override;
    Volo::ErrorStatus place(ZelDbAnchorableEntity& entity) override;
    Volo::ErrorStatus takePlaceOf(const ZelDbAnchorableEntity& entity) override;
    Volo::ErrorStatus transformWithSizes(const XoGeMatrix3d& matrix) override;

protected:
    std::optional<XoGeMatrix3d> hostFrame() const override;
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    struct Cell {
        XoGeMatrix3d frame;
        XoGeVector3d size;  // without a height in a flat grid
    };
    std::optional<Cell> cell() const;
    XoGeVector3d sizeToFill(const Cell& cell) const;
    XoGeMatrix3d frameIn(const Cell& cell, const ZelDbAnchorableEntity& entity) const;
    int32_t indexFor(const ZelDbAnchorableEntity& entity) const;
    void returnToCell(const ZelDbAnchorableEntity& entity);

    bool m_isCentred = false, m_isScaling = false;
    double m_scalingDistance = 0;
};

// The same for a cell of a ZelDbVolumeHost.
class ZelDbVolumeAnchor : public ZelDbCellAnchor {
    XO_CLASS(ZelDbVolumeAnchor)

public:
    ZelRmCString describe() const override;
};
