// Numbers for the nodes or the cells of a grid whose lines change. A place keeps its number for good, also while one of
// its lines is missing.
//
// A place is named by the keys of its lines, one for each axis (see ZelLayoutAxis). Places that have no number yet are
// numbered a box at a time, along X first:
//
//    keys of Y
//        1 | 4 5 6 | 8     Here 3 x 2 places were numbered first, and later those on a fourth line of X.
//        0 | 1 2 3 | 7
//          +----------
//            0 1 2   3   keys of X
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <vector>

#include "host/rx/ErrorStatus.h"

class XoDbDwgFiler;

class ZelPlaceNumbers {
public:
    using Keys = std::array<int32_t, 3>;  // 0 on an axis that the grid does not have

    // Numbers all places whose keys are below these limits. Returns false, with nothing changed, if that takes more
    // numbers than there are.
    bool extendTo(const Keys& limits);

    int32_t numberOf(const Keys& place) const;  // from 1 on, or 0 if the place has none
    std::optional<Keys> placeOf(int32_t number) const;

    void fileOut(XoDbDwgFiler& filer) const;
    Volo::ErrorStatus fileIn(XoDbDwgFiler& filer);

private:
    struct Box {
        Keys begin, end;

        bool isSound() const;
        int64_t size() const;  // more than kMostNumbers stands for any larger size
        bool overlaps(const Box& other) const;
        void appendPartsOutside(const Box& other, std::vector<Box>& parts) const;
    };
    static constexpr int64_t kMostNumbers = INT32_MAX;

    bool append(const std::vector<Box>& boxes);

    std::vector<Box> m_boxes;  // without overlaps, in the order of their numbers
};
