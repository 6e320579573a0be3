// How a difference tree stores a curve: as two end nodes that point to each other and share the curve's data.
#pragma once

#include <deque>
#include <optional>

#include "graphics/compare/VisualRecord.h"

struct ZelVDiffCurveData : ZelVisualTraits {
    std::optional<ZelVDiffArcData> arcData{};  // Lines have none.

    Volo::ErrorStatus set(const ZelVisualTraits& traits, const std::optional<ZelVDiffArcData>& arc);
    void freeArcData() { arcData.reset(); }

    // Compares the traits, unless ZelVisualRecord::geometryOnly is on, and the arc data if both have some.
    bool matches(const ZelVDiffCurveData* other, bool useCompareTolerance) const;
};

// A curve in one of its two directions.
struct ZelVDiffCurve {
    XoGePoint3d start, end;
    const ZelVDiffCurveData* data;  // Owned by the tree that made it.

    bool isArc() const { return data->arcData.has_value(); }
    ZelVDiffCurve reversed() const { return {end, start, data}; }
    // Compares the ends, within `points`, and the data, but not whether both curves are arcs.
    bool matches(const ZelVDiffCurve& other, const XoGeTol& points, bool useCompareTolerance) const;
    double distanceTo(const ZelVDiffCurve& other) const;
};
using ZelVDiffCurves = std::deque<ZelVDiffCurve>;

struct ZelVDiffNode {
    XoGePoint3d point;
    const ZelVDiffCurveData* data = nullptr;  // Owned by the tree.
    ZelVDiffNode* partner = nullptr;
    uint32_t id = 0;  // Given by the tree.
    bool isArc = false;

    ZelVDiffCurve curve() const { return {point, partner->point, data}; }  // From here to the partner.
    // Whether both nodes are the same end of the same curve. `points` is the tolerance for the end points.
    bool matches(const ZelVDiffNode& other, const XoGeTol& points, bool useCompareTolerance) const;
};
