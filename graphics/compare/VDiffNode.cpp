/*
 * Decides whether two curves are the same, going from a node to its curve and on to the shared
 * data. Ends are compared in the given direction, so a caller that accepts reversed curves must
 * try both ends.
 */
#include "graphics/compare/VDiffNode.h"

#include "graphics/compare/CompareSettings.h"

// Thickness and linetype scale are measures and may differ by the tolerance; the other traits must
// be equal.
static bool traitsMatch(const ZelVisualTraits& a, const ZelVisualTraits& b, double tolerance) {
    const auto exactPart = [](const ZelVisualTraits& traits) {
        return std::tie(traits.marker, traits.layer, traits.color, traits.linetype, traits.lineWeight, traits.fillType,
                        traits.plotStyleNameType, traits.plotStyleNameId, traits.displayRep);
    };
    return exactPart(a) == exactPart(b) && std::abs(a.thickness - b.thickness) <= tolerance &&
           std::abs(a.linetypeScale - b.linetypeScale) <= tolerance;
}

Volo::ErrorStatus ZelVDiffCurveData::set(const ZelVisualTraits& traits, const std::optional<ZelVDiffArcData>& arc) {
    *this = {traits, arc};
    return Volo::ErrorStatus::Ok;
}

bool ZelVDiffCurveData::matches(const ZelVDiffCurveData* other, bool useCompareTolerance) const {
    if (!other)
        return false;
    if (!ZelVisualRecord::geometryOnly() &&
        !traitsMatch(*this, *other, ZelVisualCompare::matchTolerance(useCompareTolerance).equalPoint))
        return false;
    // If just one side has arc data, this is true. Callers that must tell lines from arcs compare
    // the kind themselves.
    return !arcData || !other->arcData || arcData->matches(*other->arcData, useCompareTolerance);
}

bool ZelVDiffCurve::matches(const ZelVDiffCurve& other, const XoGeTol& points, bool useCompareTolerance) const {
    return start.isEqualTo(other.start, points) && end.isEqualTo(other.end, points) &&
           data->matches(other.data, useCompareTolerance);
}

// Ranks candidates that already match. Arcs add the distance of their centres: ends off by 0.1 and
// 0.2 and centres by 0.3 give 0.6.
double ZelVDiffCurve::distanceTo(const ZelVDiffCurve& other) const {
    double distance = start.distanceTo(other.start) + end.distanceTo(other.end);
    if (data->arcData && other.data->arcData)
        distance += data->arcData->center.distanceTo(other.data->arcData->center);
    return distance;
}

bool ZelVDiffNode::matches(const ZelVDiffNode& other, const XoGeTol& points, bool useCompareTolerance) const {
    // The partners are checked first because curve() reads them.
    return isArc == other.isArc && partner && other.partner && data &&
           curve().matches(other.curve(), points, useCompareTolerance);
}
