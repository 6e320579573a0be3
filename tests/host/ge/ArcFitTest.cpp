/*
 * Checks that fitArcs2d replaces a parametric curve by a short chain of arcs. A curve is a
 * function that returns the point and the derivative at a parameter, and the knots give its range
 * and its kinks. Each result is tested for its number of edges, its distance from 1001 sampled
 * points, and joints without gaps or new kinks.
 */
#include <gtest/gtest.h>

#include <numbers>

#include "host/ge/ArcFit.h"

namespace {

void ellipse(double t, XoGePoint2d& point, XoGeVector2d& direction) {
    point = {100 * std::cos(t), 40 * std::sin(t)};
    direction = {-100 * std::sin(t), 40 * std::cos(t)};
}

// A wave with a kink at parameter 1. Its derivative is zero at parameter 0.
void wave(double t, XoGePoint2d& point, XoGeVector2d& direction) {
    const double s = t * t;
    point = {50 * s, 20 * std::abs(std::sin(std::numbers::pi * s))};
    // With s = t x t the chain rule gives the factor 2t. The sign flips after 1, where the sine
    // turns negative and its absolute value is used.
    direction = {100 * t, 40 * std::numbers::pi * t * std::cos(std::numbers::pi * s) * (t <= 1 ? 1 : -1)};
}

void line(double t, XoGePoint2d& point, XoGeVector2d& direction) {
    point = {3 * t, 4 * t}, direction = {3, 4};
}

TEST(ArcFit, ApproximatesCurvesWithoutAddingKinks) {
    const struct {
        const char* name;
        XoGeCurveFunction curve;
        std::vector<double> knots;
        size_t mostEdges;
    } cases[] = {
        {"an ellipse", ellipse, {0, 2 * std::numbers::pi}, 60},
        {"a wave with a kink", wave, {0, 1, 1.4}, 60},
        {"a straight line", line, {0, 1}, 1},
    };
    for (const auto& c : cases) {
        const auto edges = fitArcs2d(c.curve, c.knots);
        ASSERT_FALSE(edges.empty()) << c.name;
        EXPECT_LE(edges.size(), c.mostEdges) << c.name;
        XoGeBox2d box;
        for (const auto& edge : edges)
            box.add(edge.box());
        XoGePoint2d point, corner;
        XoGeVector2d direction;
        for (int i = 0; i <= 1000; ++i) {
            c.curve(c.knots.front() + (c.knots.back() - c.knots.front()) * i / 1000, point, direction);
            double distance = 1e20;
            for (const auto& edge : edges)
                distance = std::min(distance, edge.closestPoint(point).distanceTo(point));
            // The limit grows with the size: the ellipse is about 215 across its box, which allows
            // 0.024.
            ASSERT_LE(distance, 1.1e-4 * box.diagonal()) << c.name << " at " << i;
        }
        // Only the wave has an inner knot. For the other curves this is the end of the last edge,
        // which the loop doesn't visit, so no joint of theirs is excused.
        c.curve(c.knots[1], corner, direction);
        for (size_t i = 0; i + 1 < edges.size(); ++i) {
            EXPECT_TRUE(edges[i].end.isEqualTo(edges[i + 1].start)) << c.name;
            const double kink = edges[i].directionAt(1).angleTo(edges[i + 1].directionAt(0));
            EXPECT_TRUE(kink < 1e-4 || edges[i].end.isEqualTo(corner)) << c.name << " at " << i;
        }
    }
}

}  // namespace
