#pragma once

#include <algorithm>
#include <cstdint>

// A rectangle of pixels.
struct ZelRectangle {
    int32_t x = 0, y = 0, width = 0, height = 0;

    bool operator==(const ZelRectangle&) const = default;

    // Along an axis on which the two do not overlap, the result has start 0 and size 0.
    ZelRectangle intersected(const ZelRectangle& other) const {
        ZelRectangle common = *this;
        narrow(common.x, common.width, other.x, other.width);
        narrow(common.y, common.height, other.y, other.height);
        return common;
    }

private:
    static void narrow(int32_t& start, int32_t& size, int32_t otherStart, int32_t otherSize) {
        const int32_t first = std::max(start, otherStart);
        const int64_t end = std::min(int64_t{start} + size, int64_t{otherStart} + otherSize);
        start = end > first ? first : 0;
        size = end > first ? static_cast<int32_t>(end - first) : 0;
    }
};
