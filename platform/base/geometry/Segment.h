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
    explicit ZelGeSegment(const XoGeCurve2d& curve);  // uses the chord if the curve is not a line segment or an arc

    const XoGePoint2d& start() const { return m_edge.start; }
    const XoGePoint2d& end() const { return m_edge.end; }
    void setStart(const XoGePoint2d& point) { m_edge.start = point; }  // keeps the bulge, as does setEnd
    void setEnd(const XoGePoint2d& point) { m_edge.end = point; }
    double bulge() const { return m_edge.bulge; }  // tan(sweep / 4); positive if counter-clockwise
    void setBulge(double bulge) { m_edge.bulge = bulge; }
    bool isLine() const { return m_edge.isLine(); }
    bool isArc() const { return !m_edge.isLine(); }
    XoGePoint2d middle() const { return m_edge.middle(); }
    double length() const { return m_edge.length(); }

    std::unique_ptr<XoGeCurve2d> curve() const;  // XoGeLineSeg2d or XoGeCircArc2d
    void setCurve(const XoGeCurve2d& curve);     // keeps the flags
    bool toCircArc(XoGeCircArc2d& arc) const;    // false for a line
    // Returns the curve in the plane z = 0, from start to end. A clockwise arc has the normal -Z.
    std::unique_ptr<XoGeCurve3d> curve3d() const;

    // Both flags are set by default. If a segment is divided, its parts have the same flags.
    bool visible() const { return m_edge.marks & kVisible; }  // false if the user has hidden the edge
    void setVisible(bool on) { setMark(kVisible, on); }
    bool keep() const { return m_edge.marks & kKeep; }  // false if conversions to linework leave it out
    void setKeep(bool on) { setMark(kKeep, on); }

    // Replaces the segment by an arc through its ends and the point, or by a line if the point is on the chord. Returns
    // false, with nothing changed, if there is no such arc, because the point is one of the ends or in line with them
    // but not between them.
    bool bendThrough(const XoGePoint2d& point);
    // Splits the segment at its nearest position to the point and moves the new vertex to the point. The sweep of an
    // arc is divided between the two parts. Returns the second part, or nullopt if the point is one of the ends.
    std::optional<ZelGeSegment> splitAt(const XoGePoint2d& point);
    // Merges the next segment into this one. Two lines become a line. If one of them is an arc, the result is the arc
    // through the outer ends and the common point. Returns false, with nothing changed, if `next` doesn't start at the
    // end of this segment.
    bool joinNext(const ZelGeSegment& next);
    void reverse() { m_edge = m_edge.reversed(); }
    // Uses the 2D part of the matrix. Returns false, with nothing changed, if an arc would become an ellipse.
    static bool transform(std::vector<ZelGeSegment>& segments, const XoGeMatrix3d& matrix);
    // Appends points on the segment that are close enough together to draw it as lines.
    void tessellate(XoArray<XoGePoint2d>& points, bool withEnd) const;
    void draw(ZelStreamVolo& stream) const;

    const XoGeEdge2d& edge() const { return m_edge; }
    explicit ZelGeSegment(const XoGeEdge2d& edge) : m_edge(edge) {}

private:
    enum Mark : uint32_t { kVisible = 1, kKeep = 2 };
    void setMark(Mark mark, bool on) { m_edge.marks = on ? m_edge.marks | mark : m_edge.marks & ~mark; }

    XoGeEdge2d m_edge{.start = {}, .end = {}, .marks = kVisible | kKeep};
};
