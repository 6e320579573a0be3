// How the planar engine grows with its input: twice the edges should take little more than twice the time.
#include <chrono>
#include <cmath>
#include <cstdio>
#include <numbers>
#include <random>

#include "base/geometry/Union.h"
#include "host/ge/PlanarArrangement.h"
#include "host/ge/PlanarOffset.h"

namespace {

using Edges = std::vector<XoGeEdge2d>;

// The remainder closes the ring: of four points, the last edge runs from point 3 back to point 0.
// The bulge goes to every edge.
void addRing(Edges& edges, const std::vector<XoGePoint2d>& points, double bulge = 0) {
    for (size_t i = 0; i < points.size(); ++i)
        edges.push_back({points[i], points[(i + 1) % points.size()], bulge});
}

// Spread so that each overlaps a few others, however many there are.
Edges scattered(int count, bool round) {
    // The fixed seed repeats the same shapes in each run, so times can be compared.
    std::mt19937 random(7);
    // The side of the field grows with the root of the count, which keeps 100 by 100 of room for
    // each shape. Shapes are 80 wide on average, so the overlaps per shape stay about the same at
    // 10000 and at 200000.
    std::uniform_real_distribution<double> place(0, 100 * std::sqrt(count)), size(30, 130);
    Edges edges;
    for (int i = 0; i < count; ++i) {
        // Four numbers are drawn for circles as well, though they use no height. Both kinds thus
        // get the same places and widths from the same seed.
        const double x = place(random), y = place(random), w = size(random), h = size(random);
        if (round)
            addRing(edges, {{x - w / 2, y}, {x + w / 2, y}}, 1);
        else
            addRing(edges, {{x, y}, {x + w, y}, {x + w, y + h}, {x, y + h}});
    }
    return edges;
}

Edges turned(Edges edges, double angle) {
    for (auto& edge : edges) {
        edge.start = XoGePoint2d() + edge.start.asVector().rotateBy(angle);
        edge.end = XoGePoint2d() + edge.end.asVector().rotateBy(angle);
    }
    return edges;
}

Edges saw(int corners) {  // a disc with teeth
    std::vector<XoGePoint2d> points;
    for (int i = 0; i < corners; ++i) {
        // Odd corners lie at radius 1000 and even ones further in. The depth shrinks like the
        // distance between corners: with 50000 corners, a tooth is 0.18 deep and 0.25 wide. The
        // teeth so keep their shape at every count. The corner count has to be even for the
        // pattern to close.
        const double angle = 2 * std::numbers::pi * i / corners, radius = i % 2 ? 1000 : 1000 - 9000. / corners;
        points.emplace_back(radius * std::cos(angle), radius * std::sin(angle));
    }
    Edges edges;
    addRing(edges, points);
    return edges;
}

// Boards side by side, turned: long edges whose boxes all overlap.
Edges boards(int count) {
    Edges edges;
    // The upper edge of each board coincides with the lower edge of the next, so the engine has to
    // merge shared edges as well as long ones.
    for (int i = 0; i < count; ++i)
        addRing(edges, {{0, 10. * i}, {4000, 10. * i}, {4000, 10. * i + 10}, {0, 10. * i + 10}});
    return turned(edges, 0.7);
}

void measure(const char* name, const Edges& edges, bool onlyValidity = false) {
    double best = 1e9;
    size_t found = 0;
    // The fastest of five runs counts, since disturbances by the system can only lengthen a run.
    for (int run = 0; run < 5; ++run) {
        const auto start = std::chrono::steady_clock::now();
        const XoGeArrangement2d arrangement(edges, 1e-8);
        if (onlyValidity) {
            // A ring that runs counterclockwise without crossing itself winds once around its
            // inside and not at all around the rest. A number such as 2 or -1 marks an overlap or
            // a reversed part.
            found = arrangement.isSimple([](const int* winding) { return winding[0] == 0 || winding[0] == 1; });
        } else {
            std::vector<XoGeRing2d> rings;
            // What any shape covers belongs to the union, however often it is covered: two
            // overlapping rectangles give a winding of 2 there.
            arrangement.region([](const int* winding) { return winding[0] != 0; }, rings);
            found = rings.size();
        }
        const std::chrono::duration<double, std::milli> time = std::chrono::steady_clock::now() - start;
        best = std::min(best, time.count());
    }
    std::printf("%-28s %8zu edges %9.1f ms  (%zu)\n", name, edges.size(), best, found);
}

template <class Work>
void measureOnce(const char* name, size_t edges, Work work) {
    const auto start = std::chrono::steady_clock::now();
    const size_t found = work();
    const std::chrono::duration<double, std::milli> time = std::chrono::steady_clock::now() - start;
    std::printf("%-28s %8zu edges %9.1f ms  (%zu)\n", name, edges, time.count(), found);
}

// Most edges of the jagged ring vanish on the way.
void measureOffset(int corners) {
    std::mt19937 random(7);
    // The depth falls with the distance between corners. At 2000 corners it is at most 4.5,
    // against a distance of 3.1, so the ring stays equally jagged at every count.
    std::uniform_real_distribution<double> depth(0, 9000. / corners);
    std::vector<XoGePoint2d> points;
    for (int i = 0; i < corners; ++i)
        points.push_back(XoGePoint2d() +
                         XoGeVector2d(1000 - depth(random), 0).rotateBy(2 * std::numbers::pi * i / corners));
    Edges ring;
    addRing(ring, points);
    measure("validity of a jagged ring", ring, true);
    measureOnce("offset of a jagged ring", ring.size(), [&] {
        std::vector<XoGeRing2d> rings;
        // The offset takes one distance for each edge, here the same for all. The result is the
        // corner count of the first ring, or 0 if nothing is left.
        offsetRing2d(ring, std::vector(ring.size(), -30.0), rings, 1e-8);
        return rings.empty() ? 0 : rings.front().size();
    });
}

// Two rough discs with a neck between them, which parts on the way.
void measureSplittingOffset(int corners) {
    std::mt19937 random(7);
    std::uniform_real_distribution<double> depth(0, 1800. / corners);
    std::vector<XoGePoint2d> points;
    for (int i = 0; i < corners; ++i) {
        const double angle = 2 * std::numbers::pi * i / corners;
        // The radius is 1000 at 0 and 180 degrees but 200 at 90 and 270, where the neck is. The
        // roughness adds at most 7.2 at 250 corners, so an offset of 220 from both sides uses up
        // the neck and leaves a ring in each disc.
        const double radius = 600 + 400 * std::cos(2 * angle) + depth(random);
        points.push_back(XoGePoint2d() + XoGeVector2d(radius, 0).rotateBy(angle));
    }
    Edges ring;
    addRing(ring, points);
    measureOnce("offset that splits", ring.size(), [&] {
        std::vector<XoGeRing2d> rings;
        offsetRing2d(ring, std::vector(ring.size(), -220.0), rings, 1e-8);
        return rings.size();
    });
}

// Rectangles that lie `spacing` apart on average.
void measureUnionOfAreas(const char* name, int count, double spacing) {
    std::mt19937 random(7);
    // An average rectangle covers 80 by 80, or 6400. At a spacing of 20 each has 400 to itself,
    // which makes 16 layers; at 200 it has 40000, so most places stay empty.
    std::uniform_real_distribution<double> place(0, spacing * std::sqrt(count)), size(30, 130);
    std::vector<ZelGeProfile> areas;
    for (int i = 0; i < count; ++i) {
        const double x = place(random), y = place(random), w = size(random), h = size(random);
        areas.emplace_back(ZelGeRing(std::vector<XoGePoint2d>{{x, y}, {x + w, y}, {x + w, y + h}, {x, y + h}}));
    }
    // The edge count is worked out before the work runs, which matters because the union then
    // moves the areas away. For the same reason the work can run only once.
    measureOnce(name, 4 * areas.size(), [&] {
        ZelGeProfile all;
        Zel::uniteAll(std::move(areas), all);
        return static_cast<size_t>(all.ringCount());
    });
}

void measureSmallBooleans(int pairs) {
    Edges edges;
    addRing(edges, {{0, 0}, {2, 0}, {2, 2}, {0, 2}});
    addRing(edges, {{1, 1}, {3, 1}, {3, 3}, {1, 3}});
    // The squares overlap in one corner, and each union has just eight edges. This shows the fixed
    // cost of setting up an arrangement, which the large inputs hide.
    measureOnce("unions of two squares", edges.size() * static_cast<size_t>(pairs), [&] {
        std::vector<XoGeRing2d> rings;
        for (int i = 0; i < pairs; ++i)
            XoGeArrangement2d(edges, 1e-8).region([](const int* winding) { return winding[0] != 0; }, rings);
        return rings.size();
    });
}

}  // namespace

int main() {
    for (const int count : {2'000, 8'000, 32'000})
        measureOffset(count);
    for (const int count : {250, 1'000, 4'000})
        measureSplittingOffset(count);
    for (const int count : {2'500, 25'000})
        measureUnionOfAreas("union, 16 deep", count, 20);
    for (const int count : {2'500, 25'000})
        measureUnionOfAreas("union of scattered areas", count, 200);
    measureSmallBooleans(10'000);
    for (const int count : {10'000, 20'000, 40'000, 200'000}) {
        measure("union of rectangles", scattered(count, false));
        measure("union of turned rectangles", turned(scattered(count, false), 0.3));
        measure("union of circles", scattered(count, true));
    }
    for (const int count : {50'000, 100'000, 200'000, 1'000'000})
        measure("validity of a ring", saw(count), true);
    for (const int count : {5'000, 10'000, 20'000})
        measure("union of long boards", boards(count));
}
