// One edge of a ring or of linework.
#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "host/ge/Curves3d.h"
#include "host/ge/PlanarEdge.h"
#include "system/text/Arrays.h"

class ZelStreamVolo;

// A line or an arc in the plane, from its start to its end point.
class ZelGeSegment {
public:
    ZelGeSegment() = default;
    ZelGeSegment(const XoGePoint2d& start, const XoGePoint2d& end, double bulge = 0);
    explicit ZelGeSegment(const XoGeCurve2d& curve);  // a line segment or an arc; anything else gives its chord

    const XoGePoint2d& start() const { return m_edge.start; }
    const XoGePoint2d& end() const { return m_edge.end; }
    void setStart(const XoGePoint2d& point) { m_edge.start = point; }  // the bulge stays
    void setEnd(const XoGePoint2d& point) { m_edge.end = point; }
    double bulge() const { return m_edge.bulge; }  // tan(sweep / 4), above 0 counter-clockwise
    void setBulge(double bulge) { m_edge.bulge = bulge; }
    bool isLine() const { return m_edge.isLine(); }
    bool isArc() const { return !m_edge.isLine(); }
    XoGePoint2d middle() const { return m_edge.middle(); }
    double length() const { return m_edge.length(); }

    std::unique_ptr<XoGeCurve2d> curve() const;  // XoGeLineSeg2d or XoGeCircArc2d
    void setCurve(const XoGeCurve2d& curve);     // the marks stay
    bool toCircArc(XoGeCircArc2d& arc) const;    // false for a line
    // From start to end in the plane z = 0: a clockwise arc has the normal -Z.
    std::unique_ptr<XoGeCurve3d> curve3d() const;

    // Both marks are on at first, and pieces inherit them.
    bool visible() const { return m_edge.marks & kVisible; }  // shown or hidden by the user
    void setVisible(bool on) { setMark(kVisible, on); }
    bool keep() const { return m_edge.marks & kKeep; }  // for whoever turns rings back into linework
    void setKeep(bool on) { setMark(kKeep, on); }

    // Becomes the arc through its ends and the point, or a line when the point lies on it. False, with nothing changed,
    // for a point through which no arc leads: an end, or one beyond the ends in line with them.
    bool bendThrough(const XoGePoint2d& point);
    // Cuts this segment where it is nearest to the point, and moves the new vertex to the point itself: of an arc each
    // half keeps its sweep. Answers the second half; none when the point is one of the ends.
    std::optional<ZelGeSegment> splitAt(const XoGePoint2d& point);
    // Takes in the segment that follows: two lines become one line, with an arc among them one arc through both far
    // ends and the common point. False, with nothing changed, when it doesn't start at this end.
    bool joinNext(const ZelGeSegment& next);
    void reverse() { m_edge = m_edge.reversed(); }
    // Uses the 2D part of the matrix. False, with nothing changed, when an arc would become an ellipse.
    static bool transform(std::vector<ZelGeSegment>& segments, const XoGeMatrix3d& matrix);
    // Appends points on the segment, close enough to draw it.
    void tessellate(XoArray<XoGePoint2d>& points, bool withEnd) const;
    void draw(ZelStreamVolo& stream) const;

    const XoGeEdge2d& edge() const { return m_edge; }
    explicit ZelGeSegment(const XoGeEdge2d& edge) : m_edge(edge) {}

private:
    enum Mark : uint32_t { kVisible = 1, kKeep = 2 };
    void setMark(Mark mark, bool on) { m_edge.marks = on ? m_edge.marks | mark : m_edge.marks & ~mark; }

    XoGeEdge2d m_edge{.start = {}, .end = {}, .marks = kVisible | kKeep};
};
