// Stretches of a line in the window, measured as distances from the line's start.
#pragma once

#include <vector>

#include "host/ge/PointsAndVectors.h"

namespace HiddenLine {

struct Tolerance {
    double border = 0;  // in the plane of the window
    double depth = 0;
};

struct Line {
    // The two points must differ in the plane of the window.
    Line(const XoGePoint3d& start, const XoGePoint3d& end);

    XoGePoint2d pointAt(double distance) const { return start + direction * distance; }
    double depthAt(double distance) const { return startDepth + (endDepth - startDepth) * distance / length; }
    double distanceAlong(const XoGePoint2d& point) const { return direction.dotProduct(point - start); }
    double distanceLeft(const XoGePoint2d& point) const { return direction.crossProduct(point - start); }

    XoGePoint2d start;
    double length;
    XoGeVector2d direction;
    double startDepth, endDepth;
};

enum class Side : int { Left = 1, Right = -1 };

struct Span {
    double from, to;
};

// Where an outline crosses the line (`onLine`), and where it crosses a parallel line at the distance of one tolerance
// (`beside`). `beside` decides whether two covers join, because it is the same for neighbouring polygons. `onLine` is
// where the line is cut.
struct Crossing {
    double beside, onLine;
};

// A stretch along which one side of the line is covered.
struct Cover {
    Crossing from, to;
};

// The union of the covers of one side of a line.
class CoverSet {
public:
    CoverSet(double length, double tolerance) : m_length(length), m_tolerance(tolerance) {}

    void add(Cover cover);
    bool isComplete() const { return m_isComplete; }  // the whole line is covered
    std::vector<Span> spans() const;                  // in order; ends near those of the line are moved onto them

private:
    std::vector<Cover> m_covers;  // in order, apart from one another
    double m_length, m_tolerance;
    bool m_isComplete = false;
};

// Both lists are in order. Common parts that are no longer than the tolerance are left out.
std::vector<Span> commonSpans(const std::vector<Span>& a, const std::vector<Span>& b, double tolerance);

}  // namespace HiddenLine
