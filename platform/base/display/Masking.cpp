// A curve is cut wherever its projection crosses the edge of an area. Each piece is then entirely inside or outside, so
// that testing its midpoint is enough.
#include "base/display/Masking.h"

#include <algorithm>

#include "base/app/Decorators.h"
#include "base/geometry/Linework.h"
#include "base/geometry/Profile.h"

ZEL_CLASS_BODY(ZelMaskingOverride, ZelOverride, nullptr)

namespace {

constexpr double kShortestSpan = 1e-12;

// Adds the fractions of the curve's length at which it crosses the profile. All segments of the projected curve must
// have the same length.
void addCuts(const ZelGeLinework& projected, const ZelGeProfile& profile, std::vector<double>& cuts) {
    std::vector<ZelGeLinework::Crossing> crossings;
    for (int i = 0; i < profile.ringCount(); ++i)
        projected.intersect(*profile.ringAt(i), crossings);
    for (const ZelGeLinework::Crossing& crossing : crossings)
        cuts.push_back((crossing.position.segment + crossing.position.parameter) / projected.segmentCount());
}

bool isHidden(const std::vector<ZelMaskArea>& areas, const XoGePoint3d& point) {
    return std::ranges::any_of(areas, [&](const ZelMaskArea& area) {
        return area.profile->place((area.toProfile * point).convert2d()) == ZelGePlace::inside;
    });
}

template <class PointAt>
std::vector<Zel::CurveSpan> shownSpans(const std::vector<ZelMaskArea>& areas, std::vector<double> cuts,
                                       PointAt pointAt) {
    std::ranges::sort(cuts);
    cuts.push_back(1);
    std::vector<Zel::CurveSpan> spans;
    double from = 0;
    for (const double to : cuts) {
        if (to - from < kShortestSpan)
            continue;
        if (!isHidden(areas, pointAt((from + to) / 2))) {
            if (!spans.empty() && spans.back().to == from)
                spans.back().to = to;
            else
                spans.push_back({from, to});
        }
        from = to;
    }
    return spans;
}

// Returns the arc as two segments, because one segment cannot be a full circle.
ZelGeLinework halvesOf(const XoGeCircArc3d& arc) {
    const XoGePoint2d middle = arc.evalPoint(arc.startAng() + arc.sweep() / 2).convert2d();
    const double bulge = std::copysign(std::tan(arc.sweep() / 8), arc.normal().z);
    return ZelGeLinework({ZelGeSegment(arc.evalPoint(arc.startAng()).convert2d(), middle, bulge),
                          ZelGeSegment(middle, arc.evalPoint(arc.endAng()).convert2d(), bulge)});
}

}  // namespace

std::vector<Zel::CurveSpan> Zel::unmaskedSpans(const std::vector<ZelMaskArea>& areas, const XoGePoint3d& start,
                                               const XoGePoint3d& end) {
    std::vector<double> cuts;
    for (const ZelMaskArea& area : areas) {
        const ZelGeSegment projected((area.toProfile * start).convert2d(), (area.toProfile * end).convert2d());
        if (!projected.start().isEqualTo(projected.end()))
            addCuts(ZelGeLinework(std::vector{projected}), *area.profile, cuts);
    }
    return shownSpans(areas, std::move(cuts), [&](double fraction) { return start + (end - start) * fraction; });
}

std::optional<std::vector<Zel::CurveSpan>> Zel::unmaskedSpans(const std::vector<ZelMaskArea>& areas,
                                                              const XoGeCircArc3d& arc) {
    std::vector<double> cuts;
    for (const ZelMaskArea& area : areas) {
        XoGeCircArc3d projected = arc;
        if (!projected.transformBy(area.toProfile) || !projected.normal().isParallelTo(XoGeVector3d::kZAxis))
            return std::nullopt;
        addCuts(halvesOf(projected), *area.profile, cuts);
    }
    return shownSpans(areas, std::move(cuts),
                      [&](double fraction) { return arc.evalPoint(arc.startAng() + arc.sweep() * fraction); });
}
