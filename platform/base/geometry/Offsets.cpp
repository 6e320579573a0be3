/*
 * Moves the outlines of rings and profiles sideways and returns the results as new objects,
 * leaving the source unchanged. Both profile methods rely on offsetNonuniform, whose outcome tells
 * a failed offset from a ring that has vanished. The copy of a whole profile also resolves
 * overlaps between its moved rings.
 */
#include "base/geometry/Profile.h"
#include "host/ge/PlanarOffset.h"

// Distances go by segment index, so their count must match. One ring can become several, which are
// appended to `rings` and inherit this ring's value.
XoGeOutcome ZelGeRing::offsetNonuniform(const std::vector<double>& distances,
                                        std::vector<std::unique_ptr<ZelGeRing>>& rings) const {
    if (distances.size() != m_segments.size())
        return XoGeOutcome::failed;
    std::vector<XoGeRing2d> moved;
    const XoGeOutcome outcome = offsetRing2d(edges(), distances, moved);
    if (outcome == XoGeOutcome::done)
        for (const XoGeRing2d& ring : moved) {
            rings.push_back(std::make_unique<ZelGeRing>(ring));
            rings.back()->setValue(m_value);
        }
    return outcome;
}

std::unique_ptr<ZelGeProfile> ZelGeProfile::offsetRing(int ring, double distance) const {
    const ZelGeRing* const source = ringAt(ring);
    if (!source)
        return nullptr;
    std::vector<std::unique_ptr<ZelGeRing>> moved;
    const XoGeOutcome outcome = source->offsetNonuniform(std::vector<double>(source->segmentCount(), distance), moved);
    // A hole runs against the profile as a whole. If it vanishes, the profile merely loses a hole,
    // but a vanished outline leaves no result.
    const bool isHole = (source->signedArea() < 0) != (area() < 0);
    if (outcome == XoGeOutcome::failed || (outcome == XoGeOutcome::empty && !isHole))
        return nullptr;
    auto result = std::make_unique<ZelGeProfile>(*this);
    result->takeRing(ring);
    for (auto& made : moved)
        result->addRing(std::move(made));
    return result;
}

std::unique_ptr<ZelGeProfile> ZelGeProfile::offsetCopy(double distance) const {
    auto result = std::make_unique<ZelGeProfile>(*this);
    // Makes outlines count +1 and holes -1, as the region test below requires.
    if (area() < 0)
        result->reverse();
    std::vector<XoGeEdge2d> edges;
    for (const auto& ring : std::exchange(result->m_rings, {})) {
        std::vector<std::unique_ptr<ZelGeRing>> moved;
        if (ring->offsetNonuniform(std::vector<double>(ring->segmentCount(), distance), moved) == XoGeOutcome::failed)
            return nullptr;
        for (auto& made : moved) {
            const XoGeRing2d ofRing = made->edges();
            edges.insert(edges.end(), ofRing.begin(), ofRing.end());
            result->addRing(std::move(made));
        }
    }
    if (result->ringCount() > 1) {  // areas can overlap now, and holes can extend beyond their outline
        std::vector<XoGeRing2d> rings;
        // Two overlapping outlines give 2 and merge, a hole within an outline gives 0, and a part
        // of a hole beyond it gives -1 and is dropped.
        if (XoGeArrangement2d(edges).region([](const int* winding) { return *winding > 0; }, rings) !=
            XoGeOutcome::done)
            return nullptr;
        result->m_rings.clear();
        for (const XoGeRing2d& ring : rings)
            result->addRing(ZelGeRing(ring));
    }
    return result->isEmpty() ? nullptr : std::move(result);
}
