// Adds, merges, compares and writes the curves of a difference tree.
#include "graphics/compare/BinaryFields.h"
#include "graphics/compare/CompareSettings.h"
#include "graphics/compare/VDiffSpatialTree.h"

using Volo::ErrorStatus;
using Tree = ZelVDiffSpatialTree;
using ZelVisualCompare::useCompareTolerance;

namespace {

bool isLineEnd(const ZelVDiffNode& node) {
    return node.partner && node.data && !node.isArc;
}

// Overlapping lines can be merged in several ways. Going by place, not by id, makes equal drawings merge equally.
bool comesFirstByPlace(const ZelVDiffNode* a, const ZelVDiffNode* b) {
    const int byOwnEnd = ZelVisualRecord::compareCoordinates(a->point, b->point);
    return (byOwnEnd != 0 ? byOwnEnd : ZelVisualRecord::compareCoordinates(a->partner->point, b->partner->point)) < 0;
}

bool canJoin(const ZelVDiffNode& a, const ZelVDiffNode& b) {
    return &a != &b && isLineEnd(b) && a.point.isEqualTo(b.point) &&
           ZelGraphicsVectorCurve::areColinear(a.point, a.partner->point, b.partner->point) &&
           a.data->matches(b.data.get(), useCompareTolerance());
}

double distanceBetweenCurves(const ZelVDiffNode& a, const ZelVDiffNode& b) {
    double distance = a.point.distanceTo(b.point) + a.partner->point.distanceTo(b.partner->point);
    if (a.data->arcData && b.data->arcData)
        distance += a.data->arcData->center.distanceTo(b.data->arcData->center);
    return distance;
}

ZelVisualRecord recordOf(const ZelVDiffNode& end) {
    if (end.data->arcData)
        return {ZelGraphicsVectorArc(*end.data->arcData), {}, *end.data};
    return {ZelGraphicsVectorLine(end.point, end.partner->point), {}, *end.data};
}

}  // namespace

// --- Adding ---

// Returns the node at the start.
ZelVDiffNode& Tree::addEnds(const XoGePoint3d& start, const XoGePoint3d& end, const ZelVDiffCurveData& data,
                            bool isArc) {
    const auto shared = std::make_shared<const ZelVDiffCurveData>(data);
    ZelVDiffNode& first = addNode({start, shared, nullptr, isArc});
    first.partner = &addNode({end, shared, &first, isArc});
    ++m_curveCount;
    return first;
}

void Tree::addCurve(const ZelVisualRecord& record) {
    ZelVDiffCurveData data{record.traits()};
    XoGePoint3d start, end;
    if (const auto* arc = dynamic_cast<const ZelGraphicsVectorArc*>(&record.curve())) {
        data.arcData = *arc;
        start = arc->toCircArc().startPoint();
        end = arc->toCircArc().endPoint();
    } else if (const auto* line = dynamic_cast<const ZelGraphicsVectorLine*>(&record.curve())) {
        start = line->start;
        end = line->end;
    }
    if (!containsCurve(start, end, data, data.arcData.has_value()))
        addEnds(start, end, data, data.arcData.has_value());
}

bool Tree::containsCurve(const XoGePoint3d& start, const XoGePoint3d& end, const ZelVDiffCurveData& data, bool isArc) {
    const Nodes near = nodesNear(start, /*useCompareTolerance=*/false);
    return std::any_of(near.begin(), near.end(), [&](const ZelVDiffNode* node) {
        return node->isArc == isArc && node->partner && node->point.isEqualTo(start) &&
               node->partner->point.isEqualTo(end) && data.matches(node->data.get(), useCompareTolerance());
    });
}

// --- Merging ---

void Tree::mergeColinearCurves() {
    Nodes lineEnds = nodes();
    std::erase_if(lineEnds, [](const ZelVDiffNode* end) { return !isLineEnd(*end); });
    std::stable_sort(lineEnds.begin(), lineEnds.end(), &comesFirstByPlace);
    Ids pending;  // Joining destroys nodes, so pointers would not do.
    for (const ZelVDiffNode* end : lineEnds)
        pending.push_back(end->id);
    for (const uint64_t each : pending)
        if (ZelVDiffNode* end = node(each); !isRemoved(end))
            mergeColinearAt(end, nodesNear(end->point, /*useCompareTolerance=*/false));
}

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

void Tree::joinColinear(ZelVDiffNode& a, ZelVDiffNode& b) {
    const std::array<ZelVDiffNode*, 4> ends = {a.partner, &a, &b, b.partner};
    const XoGePoint3d origin = a.partner->point;
    const XoGeVector3d along = a.point - origin;
    const auto isBefore = [&](const ZelVDiffNode* one, const ZelVDiffNode* other) {
        return (one->point - origin).dotProduct(along) < (other->point - origin).dotProduct(along);
    };
    ZelVDiffNode* const first = *std::min_element(ends.begin(), ends.end(), isBefore);
    ZelVDiffNode* const last = *std::max_element(ends.begin(), ends.end(), isBefore);
    const std::shared_ptr<const ZelVDiffCurveData> data = a.data;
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
    const bool isTolerant = useCompareTolerance();
    const XoGeTol tolerance = ZelVisualCompare::matchTolerance(isTolerant);
    ZelVDiffNode* best = nullptr;
    std::pair<bool, double> bestRank;
    for (ZelVDiffNode* candidate : nodesNear(foreign.point, isTolerant)) {
        if (!candidate->matches(foreign, tolerance, isTolerant))
            continue;
        const bool isUsed = differenceFlags(candidate->id) & kOnlyInOther;
        if (const std::pair rank(isUsed, distanceBetweenCurves(*candidate, foreign)); !best || rank < bestRank) {
            best = candidate;
            bestRank = rank;
        }
    }
    return best;
}

void Tree::setCurveFlags(const ZelVDiffNode& end, uint8_t flags) {
    m_differenceFlags[end.id] = m_differenceFlags[end.partner->id] = flags;
}

bool Tree::compareWith(Tree* other) {
    if (!other)
        return false;
    m_differenceFlags.clear();
    other->clearDifferenceFlags(other->ids());
    for (const uint64_t each : ids())
        m_differenceFlags[each] = kOnlyHere;

    bool hasCopied = false;
    for (const ZelVDiffNode* foreign : other->nodes()) {
        if (other->hasBit8(foreign->id) || !foreign->partner || !foreign->data)
            continue;
        other->setCurveFlags(*foreign, kHandled);
        const ZelVDiffNode* match = findMatchingCurve(*foreign);
        if (!match) {
            match = &addEnds(foreign->point, foreign->partner->point, {{}, foreign->data->arcData}, foreign->isArc);
            hasCopied = true;
        }
        // A curve that was copied in has no kOnlyHere, so a second match does not turn it into a common one.
        setCurveFlags(*match, static_cast<uint8_t>((differenceFlags(match->id) & kOnlyHere) | kOnlyInOther));
    }
    return hasCopied;
}

// --- Writing ---

uint32_t Tree::writeCurves(CFile& file) {
    uint32_t count = 0;
    for (const ZelVDiffNode* end : nodes()) {
        if (isRemoved(end) || !end->partner || !end->data)
            continue;
        recordOf(*end).writeTo(file);
        ZelBinaryFields::write(file, uint8_t{0});
        markRemoved({end->id, end->partner->id});
        ++count;
    }
    return count;
}
