/*
 * Gives places in a space of three keys lasting numbers, and finds the place for a number, without
 * storing either one by one. It keeps a list of boxes, and the numbers of a box follow directly on
 * those of the boxes before it. The order of the list therefore is the numbering: boxes may only
 * be added at the end, and none may be changed, moved or removed. extendTo() cuts the wanted range
 * down to the parts without numbers, and append() adds these if the numbers suffice.
 */
#include "base/layout/PlaceNumbers.h"

#include <algorithm>

#include "host/db/filing/DwgFiler.h"

using Volo::ErrorStatus;

// --- Boxes of places ---

bool ZelPlaceNumbers::Box::isSound() const {
    // The end is exclusive, so a sound box holds at least one place on each axis. placeOf()
    // divides by these lengths and depends on that.
    for (size_t axis = 0; axis < begin.size(); ++axis)
        if (begin[axis] < 0 || end[axis] <= begin[axis])
            return false;
    return true;
}

int64_t ZelPlaceNumbers::Box::size() const {
    int64_t size = 1;
    // Stopping above the limit prevents overflow: a factor below 2^31 times a size below 2^31
    // still fits in 64 bits.
    for (size_t axis = 0; axis < begin.size() && size <= kMostNumbers; ++axis)
        size *= end[axis] - begin[axis];
    return size;
}

bool ZelPlaceNumbers::Box::overlaps(const Box& other) const {
    // Boxes that only touch do not overlap: with 0 to 3 and 3 to 4, the larger begin and the
    // smaller end are both 3.
    for (size_t axis = 0; axis < begin.size(); ++axis)
        if (std::max(begin[axis], other.begin[axis]) >= std::min(end[axis], other.end[axis]))
            return false;
    return true;
}

void ZelPlaceNumbers::Box::appendPartsOutside(const Box& other, std::vector<Box>& parts) const {
    if (!overlaps(other))
        return parts.push_back(*this);
    Box rest = *this;
    // On each axis the parts before and after the other box are sliced off and the rest shrinks to
    // what lies between. After the last axis the rest is the overlap itself, which is dropped.
    // Taking 3 x 2 from 4 x 2 places leaves one part, with X from 3 to 4 and both keys of Y.
    for (size_t axis = 0; axis < begin.size(); ++axis) {
        if (rest.begin[axis] < other.begin[axis]) {
            parts.push_back(rest);
            parts.back().end[axis] = rest.begin[axis] = other.begin[axis];
        }
        if (rest.end[axis] > other.end[axis]) {
            parts.push_back(rest);
            parts.back().begin[axis] = rest.end[axis] = other.end[axis];
        }
    }
}

// --- Numbers ---

bool ZelPlaceNumbers::extendTo(const Keys& limits) {
    const Box needed{{}, limits};
    std::vector<Box> missing;
    // A limit of 0 on any axis means that there are no places, and the call succeeds without
    // adding a box.
    if (needed.isSound())
        missing.push_back(needed);
    // Each numbered box is taken out of what is still missing, so the new boxes cannot overlap the
    // old ones.
    for (const Box& numbered : m_boxes) {
        std::vector<Box> parts;
        for (const Box& box : missing)
            box.appendPartsOutside(numbered, parts);
        missing = std::move(parts);
    }
    return append(missing);
}

bool ZelPlaceNumbers::append(const std::vector<Box>& boxes) {
    // The boxes are joined in a copy, so that a failure leaves the numbering untouched.
    std::vector<Box> all = m_boxes;
    all.insert(all.end(), boxes.begin(), boxes.end());
    int64_t count = 0;
    for (const Box& box : all)
        if ((count += box.size()) > kMostNumbers)
            return false;
    m_boxes = std::move(all);
    return true;
}

int32_t ZelPlaceNumbers::numberOf(const Keys& place) const {
    int64_t before = 0;
    for (const Box& box : m_boxes) {
        if (box.overlaps({place, {place[0] + 1, place[1] + 1, place[2] + 1}})) {
            int64_t inBox = 0;
            // Going from the last axis to the first makes X vary fastest. In a first box of 3 x 2
            // places, keys 1, 1, 0 give 0, then 0 * 2 + 1 = 1, then 1 * 3 + 1 = 4, and so number
            // 5.
            for (size_t axis = place.size(); axis-- > 0;)
                inBox = inBox * (box.end[axis] - box.begin[axis]) + place[axis] - box.begin[axis];
            return static_cast<int32_t>(before + inBox + 1);
        }
        before += box.size();
    }
    return 0;
}

std::optional<ZelPlaceNumbers::Keys> ZelPlaceNumbers::placeOf(int32_t number) const {
    int64_t inBox = int64_t{number} - 1;
    if (inBox < 0)
        return std::nullopt;
    for (const Box& box : m_boxes) {
        if (inBox >= box.size()) {
            inBox -= box.size();
            continue;
        }
        Keys place;
        // Undoes the arithmetic of numberOf(). With boxes of 6 and 2 places, number 8 is position
        // 7, so position 1 in the second box. Its X length of 1 leaves key 3 and carries 1 over to
        // Y, which gives the place 3, 1, 0.
        for (size_t axis = 0; axis < place.size(); ++axis) {
            const int64_t length = box.end[axis] - box.begin[axis];
            place[axis] = box.begin[axis] + static_cast<int32_t>(inBox % length);
            inBox /= length;
        }
        return place;
    }
    return std::nullopt;
}

// --- Filing ---

void ZelPlaceNumbers::fileOut(XoDbDwgFiler& filer) const {
    filer.writeCount(m_boxes.size());
    for (const Box& box : m_boxes)
        for (const Keys& corner : {box.begin, box.end})
            for (const int32_t key : corner)
                filer.writeInt32(key);
}

ErrorStatus ZelPlaceNumbers::fileIn(XoDbDwgFiler& filer) {
    // The old numbers go first, so a failed read leaves no numbers at all.
    m_boxes.clear();
    size_t count = 0;
    if (const ErrorStatus status = filer.readCount(count); status != ErrorStatus::Ok)
        return status;
    std::vector<Box> boxes(count);
    for (Box& box : boxes)
        for (Keys* const corner : {&box.begin, &box.end})
            for (int32_t& key : *corner)
                filer.readInt32(key);
    const bool isSound = std::all_of(boxes.begin(), boxes.end(), [](const Box& box) { return box.isSound(); });
    // The filer is asked before the boxes are judged, so that a read error is returned as itself
    // and not as damage.
    if (filer.status() != ErrorStatus::Ok)
        return filer.status();
    return isSound && append(boxes) ? ErrorStatus::Ok : ErrorStatus::DamagedDrawing;
}
