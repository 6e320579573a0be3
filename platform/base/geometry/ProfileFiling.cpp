/*
 * Stores a profile as its insertion point and a ring count, then for each ring its value, a
 * segment count and the segments. Reading repeats the calls of writing in the same order, so both
 * must be changed together. A segment is filed without its end, which reading takes from the start
 * of the following one.
 */
#include "base/geometry/ProfileFiling.h"

using Volo::ErrorStatus;

namespace {

enum Mark : int8_t { kHidden = 1, kDropped = 2 };

void writeSegment(XoDbDwgFiler& filer, const ZelGeSegment& segment) {
    filer.writePoint2d(segment.start());
    filer.writeDouble(segment.bulge());
    // Both marks are negations, so a visible segment that is kept is filed as 0. A hidden one that
    // is kept gives 1, and a hidden one that isn't gives 3.
    filer.writeInt8(static_cast<int8_t>((segment.visible() ? 0 : kHidden) | (segment.keep() ? 0 : kDropped)));
}

struct StoredSegment {
    XoGePoint2d start;
    double bulge = 0;
    int8_t marks = 0;
};

ErrorStatus readRing(XoDbDwgFiler& filer, ZelGeRing& ring) {
    int32_t value = 0;
    size_t count = 0;
    filer.readInt32(value);
    if (const ErrorStatus status = filer.readCount(count); status != ErrorStatus::Ok)
        return status;
    std::vector<StoredSegment> stored(count);
    bool isFinite = count >= 2;
    for (StoredSegment& segment : stored) {
        filer.readPoint2d(segment.start);
        filer.readDouble(segment.bulge);
        filer.readInt8(segment.marks);
        // A NaN or an infinity in one of the numbers makes the sum non-finite, so a single test
        // covers them all.
        isFinite &= std::isfinite(segment.start.x + segment.start.y + segment.bulge);
    }
    if (!isFinite)
        return ErrorStatus::DamagedDrawing;
    for (size_t i = 0; i < count; ++i) {
        // The modulo closes the ring: of 3 segments, number 2 ends at the start of number 0.
        ZelGeSegment segment(stored[i].start, stored[(i + 1) % count].start, stored[i].bulge);
        segment.setVisible(!(stored[i].marks & kHidden));
        segment.setKeep(!(stored[i].marks & kDropped));
        ring.insertSegment(static_cast<int>(i), segment);
    }
    ring.setValue(value);
    return filer.status();
}

}  // namespace

ErrorStatus Zel::writeProfile(XoDbDwgFiler& filer, const ZelGeProfile& profile) {
    filer.writePoint2d(profile.insertionPoint());
    filer.writeCount(static_cast<size_t>(profile.ringCount()));
    for (int i = 0; i < profile.ringCount(); ++i) {
        const ZelGeRing& ring = *profile.ringAt(i);
        filer.writeInt32(ring.value());
        filer.writeCount(static_cast<size_t>(ring.segmentCount()));
        for (int k = 0; k < ring.segmentCount(); ++k)
            writeSegment(filer, *ring.segmentAt(k));
    }
    return filer.status();
}

ErrorStatus Zel::readProfile(XoDbDwgFiler& filer, std::shared_ptr<const ZelGeProfile>& profile) {
    auto made = std::make_shared<ZelGeProfile>();
    XoGePoint2d insertionPoint;
    size_t count = 0;
    filer.readPoint2d(insertionPoint);
    ErrorStatus status = filer.readCount(count);
    for (size_t i = 0; i < count && status == ErrorStatus::Ok; ++i) {
        auto ring = std::make_unique<ZelGeRing>();
        status = readRing(filer, *ring);
        if (status == ErrorStatus::Ok)
            made->addRing(std::move(ring));
    }
    if (status != ErrorStatus::Ok)
        return status;
    made->setInsertionPoint(insertionPoint);
    // The caller's pointer is set only here, so after a failure it still holds what it held
    // before.
    profile = std::move(made);
    return status;
}
