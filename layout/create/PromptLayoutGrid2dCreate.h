#pragma once

#include "layout/create/PromptGridCreate.h"

class ZelDbLayoutGrid2d;

// Places rectangular and radial grids. The palette switches between the two shapes, and each keeps its own sizes.
class ZelUiPromptLayoutGrid2dCreateEx : public ZelUiPromptGridCreate {
public:
    ZelUiPromptLayoutGrid2dCreateEx();

protected:
    const wchar_t* toolName() const override { return L"LayoutGrid2dAdd"; }
    bool canBeDragged() const override;  // false for a custom grid
    std::vector<Drag> sizingDrags() const override;
    int32_t dragPrompt(Drag drag) const override;
    void dragBayCorner(ZelLayoutAxes& axes, const XoGeVector2d& corner) const override;
    void exchangeSettings(ZelJigSettings& settings) override;
    void readBackFromObject() override;
    void applyValues() override;
    void afterPlacing() override;
    void afterMatch(const ZelDbEntity& source, ZelDbEntity& object) override;
    HRESULT OnChanged(int32_t propertyId) override;

private:
    ZelDbLayoutGrid2d& flatGrid() const;
    bool isRadial() const;

    void promptAngle();
    void promptBayAngle();
    void promptInsideRadius();
    void setFromPolyline();
    void matchGrid();

    // The Y axis of m_values always holds the lengths of the rectangular shape.
    bool m_wasRadial = false;
    double m_angle = 1, m_bayAngle = 1, m_insideRadius = 0;
};
