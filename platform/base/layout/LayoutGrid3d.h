// A grid volume: a box that three axes divide into cells. New nodes and cells are numbered along X, then Y, then Z.
#pragma once

#include "base/layout/Hosts.h"
#include "base/layout/LayoutGrid.h"

class ZelDbLayoutGrid3d : public ZelDbVolumeHost, public ZelLayoutGrid {
    XO_CLASS(ZelDbLayoutGrid3d)

public:
    static constexpr int32_t kBox = 2;

    ZelDbLayoutGrid3d();

    // Other codes than kBox are for derived classes that read their Y and Z values as angles.
    int32_t shape() const { return m_shape; }
    Volo::ErrorStatus setShape(int32_t shape) { return assign(m_shape, shape); }

    int32_t nodeAt(const XoGePoint3d& point) const override;
    Volo::ErrorStatus nodes(XoArray<int32_t>& numbers) const override;
    Volo::ErrorStatus nodePoint(int32_t number, XoGePoint3d& point) const override;
    int32_t cellAt(const XoGePoint3d& point) const override;
    Volo::ErrorStatus cells(XoArray<int32_t>& numbers) const override;
    Volo::ErrorStatus cellFrame(int32_t number, XoGeMatrix3d& frame, XoGeVector3d& size) const override;

    const wchar_t* layerKeyName() const override;
    XoGuid automationClass() const override;
    // A plan shows the X and Y lines once, at the lowest level. Other views show every level and the upright lines.
    void displayItems(const ZelDbDispRep& representation, ZelDispItems& items) const override;

protected:
    bool canHaveAnchors() const override { return isPersistent(); }
    Volo::ErrorStatus prepareForAxes(const ZelLayoutAxes& axes) override;
    void scaleSizes(double factor) override;
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    int32_t m_shape = kBox;
};
