// The result of comparing two drawings. It shows the same as a difference tree after compareWith, but takes less than
// half of the memory, because its curves have no nodes.
#pragma once

#include "graphics/compare/PointIndex.h"
#include "graphics/compare/VDiffDisplay.h"
#include "graphics/compare/VDiffNode.h"

class ZelVDiffResult : public ZelVDiffDisplay {
public:
    // Compares the curves of two trees. The tree that `here` comes from owns their data, so it must outlive the result.
    ZelVDiffResult(ZelVDiffCurves here, ZelVDiffCurves other);
    ZelVDiffResult(const ZelVDiffResult&) = delete;
    ZelVDiffResult& operator=(const ZelVDiffResult&) = delete;

    bool hasDifferences() const;
    void showFlagged(uint8_t flag, const XoCmColor& color) const override;

private:
    static constexpr size_t kNone = ~size_t{0};

    // Whether that curve is equal to the other drawing's curve, and to none before it.
    bool isUnusedTwin(size_t at, const ZelVDiffCurve& foreign) const;
    size_t findMatch(const ZelVDiffCurve& foreign, ZelPointIndex& ends) const;  // kNone without a match.
    void copyIn(const ZelVDiffCurve& foreign);

    ZelVDiffCurves m_curves;      // Those of `here`, then those that only `other` has.
    std::deque<uint8_t> m_flags;  // Of each curve.
    ZelVDiffCurveData m_lineData;
    std::deque<ZelVDiffCurveData> m_arcData;  // Of the curves that were copied in.
};
