#include "host/ge/ArcFit.h"

#include <cmath>

namespace {

struct Station {
    double parameter;
    XoGePoint2d point;
    XoGeVector2d direction;  // unit length
};

class Fitter {
public:
    Fitter(const XoGeCurveFunction& curve, double deviation) : m_curve(curve), m_deviation(deviation) {}

    // Fits the part of the curve between two neighbouring kinks or ends.
    void fit(double from, double to) {
        // At a kink the curve has two directions. Slightly inside this part it has the one that belongs to the part.
        const double inset = (to - from) * 1e-9;
        Station start = station(from + inset, from + (to - from) * 1e-3),
                end = station(to - inset, to - (to - from) * 1e-3);
        start.point = pointAt(from), end.point = pointAt(to);
        fit(start, end, 0);
    }

    XoGePoint2d pointAt(double parameter) const {
        XoGePoint2d point;
        XoGeVector2d direction;
        m_curve(parameter, point, direction);
        return point;
    }

    std::vector<XoGeEdge2d> edges;

private:
    // `aside` is a parameter close to `parameter`. It yields the direction where the derivative is zero.
    Station station(double parameter, double aside) const {
        Station result{parameter, {}, {}};
        m_curve(parameter, result.point, result.direction);
        if (result.direction.length() < 1e-12 * (pointAt(aside) - result.point).length())
            result.direction = (pointAt(aside) - result.point) * (aside - parameter);
        result.direction = result.direction.normal();
        return result;
    }

    void fit(const Station& a, const Station& b, int depth) {
        constexpr int kDeepest = 16;
        const auto [first, second] = tangentArcs(a, b);
        if (depth < kDeepest && !isClose(first, second, a.parameter, b.parameter)) {
            const double middle = (a.parameter + b.parameter) / 2;
            const Station between = station(middle, middle + (b.parameter - a.parameter) * 1e-3);
            fit(a, between, depth + 1);
            fit(between, b, depth + 1);
        } else if (first.isLine() && second.isLine()) {
            edges.push_back({a.point, b.point});
        } else {
            edges.push_back(first);
            edges.push_back(second);
        }
    }

    // Returns two arcs that are tangent to each other, to `a` at its start and to `b` at its end. Of the many such
    // pairs it is the one whose tangents at `a` and `b` are equally long up to the common tangent at the joint.
    std::pair<XoGeEdge2d, XoGeEdge2d> tangentArcs(const Station& a, const Station& b) const {
        const XoGeVector2d chord = b.point - a.point, sum = a.direction + b.direction;
        const double along = chord.dotProduct(sum), bend = 2 * (1 - a.direction.dotProduct(b.direction));
        const double root = std::sqrt(along * along + bend * chord.lengthSqrd());
        const double length = along + root > 0 ? chord.lengthSqrd() / (along + root) : 0;
        const XoGePoint2d joint = a.point + (chord + (a.direction - b.direction) * length) / 2;
        return {arc(a.point, joint, a.direction, 1), arc(joint, b.point, b.direction, -1)};
    }

    // Returns the arc that has this direction at its start (`side` 1) or at its end (`side` -1).
    XoGeEdge2d arc(const XoGePoint2d& start, const XoGePoint2d& end, const XoGeVector2d& direction, int side) const {
        const XoGeVector2d chord = end - start;
        const double bulge = side * direction.crossProduct(chord) / (chord.length() + direction.dotProduct(chord));
        const bool isStraight = std::abs(bulge) * chord.length() < m_deviation * 1e-4;
        return {start, end, isStraight || !std::isfinite(bulge) ? 0 : bulge};
    }

    bool isClose(const XoGeEdge2d& first, const XoGeEdge2d& second, double from, double to) const {
        constexpr int kSamples = 12;
        for (int i = 1; i < kSamples; ++i) {
            const XoGePoint2d point = pointAt(from + (to - from) * i / kSamples);
            if (std::min(first.closestPoint(point).distanceTo(point), second.closestPoint(point).distanceTo(point)) >
                m_deviation)
                return false;
        }
        return true;
    }

    const XoGeCurveFunction& m_curve;
    double m_deviation;
};

}  // namespace

std::vector<XoGeEdge2d> fitArcs2d(const XoGeCurveFunction& curve, const std::vector<double>& knots, double deviation) {
    if (deviation <= 0) {
        XoGeBox2d box;
        for (size_t i = 0; i + 1 < knots.size(); ++i)
            for (int part = 0; part <= 16; ++part)
                box.add(Fitter(curve, 0).pointAt(knots[i] + (knots[i + 1] - knots[i]) * part / 16));
        deviation = 1e-4 * box.diagonal();
    }
    Fitter fitter(curve, deviation);
    for (size_t i = 0; i + 1 < knots.size(); ++i)
        if (knots[i + 1] > knots[i])
            fitter.fit(knots[i], knots[i + 1]);
    return std::move(fitter.edges);
}
