// Adds, merges, compares and writes the curves of a difference tree.
#include <cstring>

#include "graphics/compare/BinaryFields.h"
#include "graphics/compare/CompareSettings.h"
#include "graphics/compare/MemoryPortions.h"
#include "graphics/compare/VDiffSpatialTree.h"

using Volo::ErrorStatus;
using Tree = ZelVDiffSpatialTree;
using ZelVisualCompare::useCompareTolerance;

namespace {

// joinColinear clears the partners of the ends it drops, so these no longer pass here.
bool isLineEnd(const ZelVDiffNode& node) {
    return node.partner && node.data && !node.isArc;
}

// Overlapping lines can be merged in several ways. Going by place, not by id, makes equal drawings merge equally.
bool comesFirstByPlace(const ZelVDiffNode* a, const ZelVDiffNode* b) {
    // Lines that share this end are ordered by their far ends.
    const int byOwnEnd = ZelVisualRecord::compareCoordinates(a->point, b->point);
    return (byOwnEnd != 0 ? byOwnEnd : ZelVisualRecord::compareCoordinates(a->partner->point, b->partner->point)) < 0;
}

// Reads the partner and data of a without a check, so a must have passed isLineEnd. The data of b
// may be matched with the wider compare tolerance, but its end point may not.
bool canJoin(const ZelVDiffNode& a, const ZelVDiffNode& b) {
    return &a != &b && isLineEnd(b) && a.point.isEqualTo(b.point) &&
           ZelGraphicsVectorCurve::areColinear(a.point, a.partner->point, b.partner->point) &&
           a.data->matches(b.data, useCompareTolerance());
}

// Leaves out only lines that ZelGraphicsVectorCurve::areColinear would refuse by far.
bool areNearlyColinear(const XoGePoint3d& shared, const XoGePoint3d& a, const XoGePoint3d& b) {
    constexpr double kSine = 0.01, kTolerances = 1e6;
    const XoGeVector3d toA = a - shared, toB = b - shared;
    const double lengthA = toA.length(), lengthB = toB.length();
    // The cross product's length is the product of both lengths and the sine of the angle, so this
    // allows about 0.57 degrees. With lengths 10 and 5, a cross product up to 0.5 passes. Lines
    // that fold back pass too, since their sine is just as small. A very short line passes at any
    // angle, because a tiny shift of its end turns it a lot.
    return toA.crossProduct(toB).length() <= kSine * lengthA * lengthB ||
           std::min(lengthA, lengthB) <= kTolerances * XoGeContext::gTol.at(shared).equalPoint;
}

template <class Numbers>
bool hasSameNumbers(const Numbers& a, const Numbers& b) {
    // Comparing bytes makes sense only for plain numbers, and padding could make equal values
    // differ. The comparison has no tolerance, and even 0.0 and -0.0 count as different.
    static_assert(std::is_trivially_copyable_v<Numbers> && sizeof(Numbers) % sizeof(double) == 0);
    return std::memcmp(&a, &b, sizeof a) == 0;
}

ZelVisualRecord recordOf(const ZelVDiffNode& end) {
    if (end.data->arcData)
        return {ZelGraphicsVectorArc(*end.data->arcData), {}, *end.data};
    return {ZelGraphicsVectorLine(end.point, end.partner->point), {}, *end.data};
}

}  // namespace

// --- Adding ---

const ZelVDiffCurveData* Tree::keepData(const ZelVisualTraits& traits, const std::optional<ZelVDiffArcData>& arc) {
    // An arc gets an entry of its own, while lines with equal traits share one. m_lastLineData
    // saves the lookup as long as successive lines have the same traits.
    if (arc)
        return &m_arcData.emplace_back(ZelVDiffCurveData{traits, arc});
    if (!m_lastLineData || *m_lastLineData != traits)
        m_lastLineData = &m_lineData.try_emplace(traits, ZelVDiffCurveData{traits}).first->second;
    return m_lastLineData;
}

// Whatever is not an arc is cast to a line, so a further curve type would need its own branch
// here.
ZelVDiffCurve Tree::curveOf(const ZelGraphicsVectorCurve& curve, const ZelVisualTraits& traits) {
    if (curve.curveType() == ZelGraphicsVectorCurve::kArc) {
        const ZelVDiffArcData arc = static_cast<const ZelGraphicsVectorArc&>(curve).byShape();
        // The ends are taken from the stored shape and not from the original arc, so that the
        // nodes agree with the arc data they point to.
        const XoGeCircArc3d shape = arc.toCircArc();
        return {shape.startPoint(), shape.endPoint(), keepData(traits, arc)};
    }
    const auto& line = static_cast<const ZelGraphicsVectorLine&>(curve);
    return {line.start, line.end, keepData(traits, {})};
}

// Returns the node at the start.
ZelVDiffNode& Tree::addEnds(const ZelVDiffCurve& curve) {
    constexpr size_t kBytesPerCurve = 200;
    zelRequirePortion(m_curveCount, kBytesPerCurve);
    ZelVDiffNode& first = addNode({.point = curve.start, .data = curve.data, .isArc = curve.isArc()});
    // The ends hold plain pointers to each other, so nodes must stay where they are when others
    // are added. The second node can name its partner at once; the first has to wait until the
    // second exists.
    first.partner = &addNode({.point = curve.end, .data = curve.data, .partner = &first, .isArc = curve.isArc()});
    ++m_curveCount;
    return first;
}

void Tree::addUnlessKnown(const ZelVDiffCurve& curve) {
    if (!containsCurve(curve.start, curve.end, *curve.data, curve.isArc()))
        addEnds(curve);
}

void Tree::addCurve(const ZelGraphicsVectorCurve& curve, const ZelVisualTraits& traits) {
    addUnlessKnown(curveOf(curve, traits));
}

// Only sets the curve aside, in the order of drawing. The search for duplicates waits until
// addRecordedCurves.
void Tree::recordCurve(const ZelGraphicsVectorCurve& curve, const ZelVisualTraits& traits) {
    zelRequirePortion(m_recorded.size(), sizeof(ZelVDiffCurve));
    m_recorded.push_back(curveOf(curve, traits));
}

void Tree::addRecordedCurves() {
    // A curve needs two nodes. Duplicates make this more than is needed, never less.
    m_index.reserve(m_slots.size() + 2 * m_recorded.size());
    // Goes in recording order, so of several equal curves the first is kept. Dropping the records
    // on the way keeps both copies from being held in full.
    for (; !m_recorded.empty(); m_recorded.pop_front())
        addUnlessKnown(m_recorded.front());
}

// A quick test for drawings recorded alike. The same curves in another order, a different count or
// an end that differs in its last bit give false, though a full compare might still find no
// difference.
bool Tree::hasRecordedLike(const Tree& other) const {
    const auto areEqual = [](const ZelVDiffCurve& a, const ZelVDiffCurve& b) {
        return hasSameNumbers(a.start, b.start) && hasSameNumbers(a.end, b.end) && a.isArc() == b.isArc() &&
               (!a.isArc() || hasSameNumbers(*a.data->arcData, *b.data->arcData)) &&
               (ZelVisualRecord::geometryOnly() || ZelVisualTraits(*a.data) == *b.data);
    };
    return std::equal(m_recorded.begin(), m_recorded.end(), other.m_recorded.begin(), other.m_recorded.end(), areEqual);
}

// Looking around the start alone also finds reversed duplicates, since a stored curve has a node
// at both ends: for A-B, a search for B-A meets the node at B, whose partner is at A. The kind is
// compared here because the data of a line and an arc can match.
bool Tree::containsCurve(const XoGePoint3d& start, const XoGePoint3d& end, const ZelVDiffCurveData& data, bool isArc) {
    const Nodes& near = nodesNear(start, /*useCompareTolerance=*/false);
    return std::any_of(near.begin(), near.end(), [&](const ZelVDiffNode* node) {
        return node->isArc == isArc && node->partner && node->point.isEqualTo(start) &&
               node->partner->point.isEqualTo(end) && data.matches(node->data, useCompareTolerance());
    });
}

// --- Merging ---

// Whether another line ends at the same point and goes on in about the same direction, or is very short. Lines that are
// joined later don't change that.
bool Tree::mayJoin(const ZelVDiffNode& end) {
    const auto goesOn = [&end](const ZelVDiffNode& other) {
        // The partner is left out because both ends of a very short line can lie within tolerance
        // of each other.
        return &other != &end && &other != end.partner && isLineEnd(other) && end.point.isEqualTo(other.point) &&
               areNearlyColinear(end.point, end.partner->point, other.partner->point);
    };
    bool hasFound = false;
    // Ids count up from kFirstId, so the difference is the node's number in the index and in
    // m_slots alike.
    m_index.visitNeighbours(static_cast<ZelPointIndex::Number>(end.id - kFirstId),
                            toleranceBox(end.point, /*useCompareTolerance=*/false),
                            [&](ZelPointIndex::Number number) { hasFound = hasFound || goesOn(m_slots[number].node); });
    return hasFound;
}

void Tree::mergeColinearCurves() {
    Nodes lineEnds;
    for (Slot& slot : m_slots)
        if (isLineEnd(slot.node) && mayJoin(slot.node))
            lineEnds.push_back(&slot.node);
    std::stable_sort(lineEnds.begin(), lineEnds.end(), &comesFirstByPlace);
    for (ZelVDiffNode* end : lineEnds)
        if (!isRemoved(end))
            mergeColinearAt(end, nodesNear(end->point, /*useCompareTolerance=*/false));
}

// Joins at most one line. Among several that fit, the first by place wins, so the order of the
// candidates does not matter. Ok is also returned if nothing could be joined.
ErrorStatus Tree::mergeColinearAt(ZelVDiffNode* node, const Nodes& candidates) {
    if (!node)
        return ErrorStatus::InvalidInput;
    ZelVDiffNode* chosen = nullptr;
    if (isLineEnd(*node))
        for (ZelVDiffNode* candidate : candidates)
            if (canJoin(*node, *candidate) && (!chosen || comesFirstByPlace(candidate, chosen)))
                chosen = candidate;
    if (chosen)
        joinColinear(*node, *chosen);
    return ErrorStatus::Ok;
}

// Keeps the two outermost of the four ends, measured along a's line from its far end. For 0-10 and
// 10-4, which share the point 10, the products are 0, 100, 100 and 40, so the result is 0-10 and
// the overlap disappears.
void Tree::joinColinear(ZelVDiffNode& a, ZelVDiffNode& b) {
    const std::array<ZelVDiffNode*, 4> ends = {a.partner, &a, &b, b.partner};
    const XoGePoint3d origin = a.partner->point;
    const XoGeVector3d along = a.point - origin;
    const auto isBefore = [&](const ZelVDiffNode* one, const ZelVDiffNode* other) {
        return (one->point - origin).dotProduct(along) < (other->point - origin).dotProduct(along);
    };
    ZelVDiffNode* const first = *std::min_element(ends.begin(), ends.end(), isBefore);
    ZelVDiffNode* const last = *std::max_element(ends.begin(), ends.end(), isBefore);
    // Read before the removal, since a itself may be one of the dropped ends. Where the traits of
    // the two lines differ slightly, those of a win.
    const ZelVDiffCurveData* const data = a.data;
    for (ZelVDiffNode* end : ends)
        end->partner = nullptr;
    for (ZelVDiffNode* end : ends)
        if (end != first && end != last)
            removeNode(end);
    first->partner = last;
    last->partner = first;
    first->data = last->data = data;
    --m_curveCount;
}

// --- Comparing ---

ZelVDiffNode* Tree::findMatchingCurve(const ZelVDiffNode& foreign) {
    // Both ends of a curve are nodes, so a foreign curve drawn in the opposite direction is found
    // from the other end.
    const bool isTolerant = useCompareTolerance();
    const XoGeTol tolerance = ZelVisualCompare::matchTolerance(isTolerant);
    ZelVDiffNode* best = nullptr;
    std::pair<bool, double> bestRank;
    for (ZelVDiffNode* candidate : nodesNear(foreign.point, isTolerant)) {
        if (!candidate->matches(foreign, tolerance, isTolerant))
            continue;
        const bool isUsed = differenceFlags(candidate->id) & kOnlyInOther;
        // False sorts before true, so a curve not matched yet beats a used one even if it lies
        // farther away: unused at 0.001 wins over used at 0. The test for best is needed because
        // the initial rank of false and 0 could not be beaten.
        if (const std::pair rank(isUsed, candidate->curve().distanceTo(foreign.curve())); !best || rank < bestRank) {
            best = candidate;
            bestRank = rank;
        }
    }
    return best;
}

void Tree::setCurveFlags(const ZelVDiffNode& end, uint8_t flags) {
    setDifferenceFlags(end.id, flags);
    setDifferenceFlags(end.partner->id, flags);
}

// An id of 0 marks a slot without a node, which gets no flags.
void Tree::resetDifferenceFlags(uint8_t flags) {
    for (Slot& slot : m_slots) {
        slot.hasDifferenceFlags = slot.node.id != 0;
        slot.differenceFlags = slot.hasDifferenceFlags ? flags : uint8_t{0};
    }
}

// Curves here start as kOnlyHere, 2, and a match adds kOnlyInOther, 4, which makes kInBoth, 6.
// Curves without a match keep 2, and copied ones end with 4. The result tells only whether
// something was copied in, so it is false even if this tree has curves that the other lacks.
bool Tree::compareWith(Tree* other) {
    if (!other)
        return false;
    other->resetDifferenceFlags(0);
    resetDifferenceFlags(kOnlyHere);

    bool hasCopied = false;
    for (size_t i = 0, count = other->m_slots.size(); i < count; ++i) {
        const ZelVDiffNode& foreign = other->m_slots[i].node;
        if (foreign.id == 0 || other->hasBit8(foreign.id) || !foreign.partner || !foreign.data)
            continue;
        // Marks both ends, so that the curve is not handled again when the loop reaches its
        // partner.
        other->setCurveFlags(foreign, kHandled);
        const ZelVDiffNode* match = findMatchingCurve(foreign);
        if (!match) {
            // The copy gets the geometry with default traits, not the foreign ones.
            match = &addEnds({foreign.point, foreign.partner->point, keepData({}, foreign.data->arcData)});
            hasCopied = true;
        }
        // A curve that was copied in has no kOnlyHere, so a second match does not turn it into a common one.
        setCurveFlags(*match, static_cast<uint8_t>((differenceFlags(match->id) & kOnlyHere) | kOnlyInOther));
    }
    return hasCopied;
}

// Empties the tree but leaves the curve data with it, so the tree must outlive the curves it
// returns.
ZelVDiffCurves Tree::takeCurves() && {
    // The index refers to slots by number, which no longer holds once slots are taken from the
    // front.
    m_index.clear();
    ZelVDiffCurves curves;
    for (; !m_slots.empty(); m_slots.pop_front()) {
        const ZelVDiffNode& end = m_slots.front().node;
        if (end.id == 0 || !end.partner || !end.data)
            continue;
        curves.push_back(end.curve());
        end.partner->partner = nullptr;  // So that the curve is not taken again from there.
    }
    m_curveCount = 0;
    return curves;
}

// --- Writing ---

uint32_t Tree::writeCurves(CFile& file) {
    uint32_t count = 0;
    for (const ZelVDiffNode* end : nodes()) {
        if (isRemoved(end) || !end->partner || !end->data)
            continue;
        recordOf(*end).writeTo(file);
        ZelBinaryFields::write(file, uint8_t{0});
        // Marking both ends keeps the partner from writing the same curve again. It also means
        // that writing uses the tree up.
        markRemoved({end->id, end->partner->id});
        ++count;
    }
    return count;
}
