#pragma once

#include "host/ge/Curves3d.h"
#include "host/gi/Color.h"
#include "host/gi/Drawable.h"

// Transient graphics: the curves of one kind of difference, in one colour.
class ZelVisualCompareDrawable : public XoGiDrawable {
public:
    std::vector<XoGeLineSeg3d> segments;
    std::vector<XoGeCircArc3d> arcs;
    XoCmColor color;

protected:
    void subViewportDraw(XoGiViewportDraw* context) override;
};
