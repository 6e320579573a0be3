/*
 * Parses rings from the short text form that tests use, and turns rings into a flat list of edges
 * or a total area. rings() does all the parsing; ring() takes its first result, so its text must
 * hold at least one ring.
 */
#include "tests/support/RingText.h"

std::vector<XoGeRing2d> rings(const std::string& text) {
    std::vector<XoGeRing2d> result;
    std::istringstream shapes(text);
    for (std::string shape; std::getline(shapes, shape, '/');) {
        XoGeRing2d ring;
        std::istringstream words(shape);
        for (std::string word; words >> word;) {
            XoGeEdge2d edge;
            char comma = 0, mark = 0;
            if (word.front() == '@') {
                double x = 0, y = 0, radius = 0;
                std::istringstream(word.substr(1)) >> x >> comma >> y;
                words >> radius;
                // A bulge of 1 is a half circle, so two edges make the circle: "@50,50 20" runs
                // from 70,50 to 30,50 and back. The radius is a separate word.
                ring = {{{x + radius, y}, {x - radius, y}, 1}, {{x - radius, y}, {x + radius, y}, 1}};
                break;
            }
            // With only two numbers, reading stops at the missing second comma and the bulge keeps
            // its default.
            std::istringstream(word) >> edge.start.x >> comma >> edge.start.y >> mark >> edge.bulge;
            ring.push_back(edge);
        }
        // Each edge ends where the next one starts, and the last one at the first.
        for (size_t i = 0; i < ring.size(); ++i)
            ring[i].end = ring[(i + 1) % ring.size()].start;
        result.push_back(ring);
    }
    return result;
}

XoGeRing2d ring(const std::string& text) {
    return rings(text).front();
}

std::vector<XoGeEdge2d> edgesOf(const std::vector<XoGeRing2d>& rings, int group) {
    std::vector<XoGeEdge2d> edges;
    for (const auto& ring : rings)
        for (XoGeEdge2d edge : ring) {
            edge.group = group;
            edges.push_back(edge);
        }
    return edges;
}

double area(const std::vector<XoGeRing2d>& rings) {
    double sum = 0;
    for (const auto& ring : rings)
        sum += signedArea(ring);
    return sum;
}
