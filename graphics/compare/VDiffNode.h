// How a difference tree stores a curve: as two end nodes that point to each other and share the curve's data.
#pragma once

#include <optional>

#include "graphics/compare/VisualRecord.h"

struct ZelVDiffCurveData : ZelVisualTraits {
    std::optional<ZelVDiffArcData> arcData{};  // Lines have none.

    Volo::ErrorStatus set(const ZelVisualTraits& traits, const std::optional<ZelVDiffArcData>& arc);
    void freeArcData() { arcData.reset(); }

    // Compares the traits, unless ZelVisualRecord::geometryOnly is on, and the arc data if both have some.
    bool matches(const ZelVDiffCurveData* other, bool useCompareTolerance) const;
};

struct ZelVDiffNode {
    XoGePoint3d point;
    const ZelVDiffCurveData* data = nullptr;  // Owned by the tree.
    ZelVDiffNode* partner = nullptr;
    uint32_t id = 0;  // Given by the tree.
    bool isArc = false;

    // Whether both nodes are the same end of the same curve. `points` is the tolerance for the end points.
    bool matches(const ZelVDiffNode& other, const XoGeTol& points, bool useCompareTolerance) const;
};
