#pragma once

#include <deque>

#include "host/ge/Curves3d.h"
#include "host/gi/Color.h"
#include "host/gi/Drawable.h"

// Transient graphics: the curves of one kind of difference, in one colour.
class ZelVisualCompareDrawable : public XoGiDrawable {
public:
    std::vector<XoGeLineSeg3d> segments;
    std::vector<XoGeCircArc3d> arcs;
    XoCmColor color;

    // Adds a line that is drawn in both directions. Lines that follow each other become one polyline, which takes much
    // less memory than segments do, here and on the screen.
    void addLine(const XoGePoint3d& start, const XoGePoint3d& end);

protected:
    void subViewportDraw(XoGiViewportDraw* context) override;

private:
    std::deque<XoGePoint3d> m_corners;  // Of all polylines.
    std::deque<size_t> m_firstCorners;  // Of each polyline.
};
