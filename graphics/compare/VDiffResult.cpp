/*
 * Compares two lists of curves and keeps one merged list with a flag value for each curve, from
 * which the views are drawn. The constructor does the whole compare: it walks through the other
 * drawing's curves, looks for a partner at the expected place, then by position, and copies in
 * what it can't find. The curves point to data owned by the trees they came from, so those trees
 * must outlive the result.
 */
#include "graphics/compare/VDiffResult.h"

#include "graphics/compare/CompareSettings.h"
#include "graphics/compare/MemoryPortions.h"
#include "graphics/compare/VDiffSpatialTree.h"
#include "graphics/compare/VisualCompareDrawable.h"

using ZelVisualCompare::useCompareTolerance;

ZelVDiffResult::ZelVDiffResult(ZelVDiffCurves here, ZelVDiffCurves other)
    : m_curves(std::move(here)), m_flags(m_curves.size(), kOnlyHere) {
    const double tolerance = ZelVisualCompare::matchTolerance(useCompareTolerance()).equalPoint;
    // Stays empty until the first search, so drawings that agree in order never pay for it.
    ZelPointIndex ends(ZelPointIndex::cellSizeFor(tolerance), [this](ZelPointIndex::Number number) {
        const ZelVDiffCurve& curve = m_curves[number / 2];
        return number % 2 == 0 ? &curve.start : &curve.end;
    });
    // Most curves are the same in both drawings, and in the same order. The others are searched for.
    for (size_t next = 0; !other.empty(); other.pop_front()) {
        const ZelVDiffCurve& foreign = other.front();
        size_t match = isUnusedTwin(next, foreign) ? next : findMatch(foreign, ends);
        if (match == kNone) {
            match = m_curves.size();
            copyIn(foreign);
        } else {
            next = match + 1;
        }
        // A curve that was copied in has no kOnlyHere, so a second match does not turn it into a common one.
        m_flags[match] = static_cast<uint8_t>((m_flags[match] & kOnlyHere) | kOnlyInOther);
    }
}

bool ZelVDiffResult::isUnusedTwin(size_t at, const ZelVDiffCurve& foreign) const {
    if (at >= m_curves.size() || m_flags[at] != kOnlyHere)
        return false;
    const ZelVDiffCurve& curve = m_curves[at];
    // At distance 0 an unused curve has the best possible rank, so a search could find nothing
    // better.
    return curve.isArc() == foreign.isArc() && curve.distanceTo(foreign) == 0 &&
           curve.data->matches(foreign.data, useCompareTolerance());
}

// Chooses like ZelVDiffSpatialTree::findMatchingCurve. In the index, curve number n has its ends under 2n and 2n + 1.
size_t ZelVDiffResult::findMatch(const ZelVDiffCurve& foreign, ZelPointIndex& ends) const {
    if (ends.count() == 0)
        ends.reserve(2 * m_curves.size());
    // Also adds the ends of curves copied in since the last search.
    while (ends.count() < 2 * m_curves.size())
        ends.add();
    const bool isTolerant = useCompareTolerance();
    const XoGeTol tolerance = ZelVisualCompare::matchTolerance(isTolerant);
    size_t best = kNone;
    std::pair<bool, double> bestRank;
    ends.visitNear(ZelVDiffSpatialTree::toleranceBox(foreign.start, isTolerant), [&](ZelPointIndex::Number number) {
        const size_t at = number / 2;
        // An odd number is the curve's end, so the curve is turned round to start near the foreign
        // start. Number 7 is curve 3, reversed.
        const ZelVDiffCurve candidate = number % 2 == 0 ? m_curves[at] : m_curves[at].reversed();
        if (candidate.isArc() != foreign.isArc() || !candidate.matches(foreign, tolerance, isTolerant))
            return;
        const bool isUsed = m_flags[at] & kOnlyInOther;
        if (const std::pair rank(isUsed, candidate.distanceTo(foreign)); best == kNone || rank < bestRank) {
            best = at;
            bestRank = rank;
        }
    });
    return best;
}

// Copies the geometry alone.
void ZelVDiffResult::copyIn(const ZelVDiffCurve& foreign) {
    zelRequirePortion(m_curves.size(), sizeof(ZelVDiffCurve) + sizeof(ZelVDiffCurveData));
    const ZelVDiffCurveData* const data =
        foreign.isArc() ? &m_arcData.emplace_back(ZelVDiffCurveData{{}, foreign.data->arcData}) : &m_lineData;
    m_curves.push_back({foreign.start, foreign.end, data});
    // Keeps both lists equally long. The constructor sets the flag afterwards.
    m_flags.push_back(0);
}

bool ZelVDiffResult::hasDifferences() const {
    return std::any_of(m_flags.begin(), m_flags.end(), [](uint8_t flags) { return flags != kInBoth; });
}

// Arcs are drawn from both of their ends, like lines.
void ZelVDiffResult::showFlagged(uint8_t flag, const XoCmColor& color) const {
    auto drawable = std::make_unique<ZelVisualCompareDrawable>();
    drawable->color = color;
    for (size_t i = 0; i < m_curves.size(); ++i) {
        // Compares the whole value, since kInBoth contains the bits of both other flags.
        if (m_flags[i] != flag)
            continue;
        if (m_curves[i].isArc())
            drawable->arcs.insert(drawable->arcs.end(), 2, m_curves[i].data->arcData->toCircArc());
        else
            drawable->addLine(m_curves[i].start, m_curves[i].end);
    }
    // Called even if no curve has the flag, so an empty drawable replaces an older one.
    showDrawable(flag, std::move(drawable));
}
