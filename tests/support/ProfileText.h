// The product's rings and profiles written as text, for tests.
#pragma once

#include <cmath>
#include <sstream>

#include "base/geometry/Profile.h"

// "0,0 100,0 100,50,1 0,50": vertices, each with the bulge of the segment that starts there.
inline ZelGeRing ringOf(const std::string& vertices) {
    std::istringstream words(vertices);
    std::vector<ZelGeSegment> segments;
    for (std::string word; words >> word;) {
        double x = 0, y = 0, bulge = 0;
        std::sscanf(word.c_str(), "%lf,%lf,%lf", &x, &y, &bulge);
        segments.emplace_back(XoGePoint2d(x, y), XoGePoint2d(), bulge);
    }
    for (size_t i = 0; i < segments.size(); ++i)
        segments[i].setEnd(segments[(i + 1) % segments.size()].start());
    ZelGeRing ring;
    ring.setSegments(std::move(segments));
    return ring;
}

// Rings with "/" between them.
inline ZelGeProfile profileOf(const std::string& text) {
    ZelGeProfile profile;
    std::istringstream rings(text);
    for (std::string ring; std::getline(rings, ring, '/');)
        profile.addRing(ringOf(ring));
    return profile;
}

// Returns a profile in the same form, with up to five decimals and without bulges that are 0.
inline std::string textOf(const ZelGeProfile& profile) {
    std::ostringstream text;
    const auto rounded = [](double value) { return std::round(value * 1e5) / 1e5 + 0.0; };
    for (int i = 0; i < profile.ringCount(); ++i) {
        text << (i ? " /" : "");
        for (const ZelGeSegment& segment : profile.ringAt(i)->segments()) {
            text << (text.tellp() > 0 ? " " : "") << rounded(segment.start().x) << ',' << rounded(segment.start().y);
            if (rounded(segment.bulge()) != 0)
                text << ',' << rounded(segment.bulge());
        }
    }
    return text.str();
}
