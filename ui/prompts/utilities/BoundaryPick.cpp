// Picks one of the areas that drawing objects enclose.
#include "base/app/Messages.h"
#include "base/display/CollectingStreams.h"
#include "base/display/DisplayManager.h"
#include "base/entity/DbEntity.h"
#include "base/geometry/LoopFinder.h"
#include "base/session/Session.h"
#include "base/units/Ucs.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "ui/prompts/PrEntitySet.h"
#include "ui/prompts/PrValues.h"
#include "ui/prompts/utilities/PromptUtilities.h"
#include "util/documents/SysVarStack.h"
#include "util/monitors/BoundaryDetect.h"

namespace {

// Collects what the objects draw as lines and arcs in world coordinates. Returns false if there is no display
// configuration.
bool collectCurves(const XoDbObjectIdArray& ids, std::vector<std::unique_ptr<XoGeCurve3d>>& curves) {
    // The caller treats a false result like a cancelled prompt. The configuration is declared
    // before the stream, so it stays open for as long as the stream uses it as its context.
    XoDbDatabase* const db = xodbWorkingDatabase();
    ZelDisplayManager* const manager = zelBaseDisplayManager(zelBaseSession(), db);
    if (!manager)
        return false;
    const XoDbOpened<ZelDbDispRepConfig> configuration(manager->currentConfiguration());
    if (!configuration) {
        zelBaseReportStatus(configuration.status());
        return false;
    }
    ZelStreamCurves stream(db);
    stream.pushContext(configuration.get());
    for (const XoDbObjectId id : ids) {
        const XoDbOpened<XoDbEntity> entity(id);
        const auto* const product = xoCast<ZelDbEntity>(entity.get());
        // A product entity with a profile contributes that profile instead of its normal display.
        // The profile is in local coordinates, so the product's placement is applied first and
        // then its local-to-world matrix. The transform is popped again before the next object,
        // which would otherwise be displaced by it.
        if (const auto profile = product ? product->profile() : nullptr) {  // includes hidden edges
            stream.pushModelTransform(product->localToWorld() * product->placementTransform());
            profile->draw(stream);
            stream.popModelTransform();
        } else {
            stream.streamEntity(entity.get(), true);
        }
    }
    stream.flush();
    curves = stream.takeCurves();
    return true;
}

// Returns the curves as seen from above in the UCS. Curves that appear as a point, and arcs that are seen edge-on, are
// left out.
std::vector<ZelGeSegment> flatten(const std::vector<std::unique_ptr<XoGeCurve3d>>& curves) {
    // Dropping Z after this transformation is what makes it the view from above.
    const XoGeMatrix3d toPlane = Zel::worldToUcsMatrix();
    std::vector<ZelGeSegment> segments;
    const auto add = [&](const XoGeCurve3d& curve, double from, double to) {
        const auto at = [&](double parameter) { return (toPlane * curve.evalPoint(parameter)).convert2d(); };
        // Starts as the straight chord between the two projected ends, which is also how a curve
        // that is neither line nor arc is passed on.
        ZelGeSegment segment(at(from), at(to));
        if (segment.start().isEqualTo(segment.end()))
            return;
        // An arc is rebuilt through its projected middle. If the three points are on one line, the
        // arc is seen edge-on and is dropped rather than kept as a chord.
        const bool isArc = curve.kind() == XoGeCurveKind::circArc;
        if (!isArc || (segment.bendThrough(at((from + to) / 2)) && segment.isArc()))
            segments.push_back(segment);
    };
    for (const auto& curve : curves) {
        const XoGeInterval range = curve->interval();
        const double from = range.lowerBound(), to = range.upperBound(), middle = (from + to) / 2;
        // The ends of a closed curve coincide, so `add` would drop it as a point. A circle from 0
        // to 2π therefore goes in as 0 to π and π to 2π, bent through π/2 and 3π/2.
        if (curve->isClosed()) {
            add(*curve, from, middle);
            add(*curve, middle, to);
        } else {
            add(*curve, from, to);
        }
    }
    return segments;
}

}  // namespace

// The two output arguments are written only when the result is Value. No detected area and a point
// outside them count as Cancelled, just like a missing display configuration.
int Zelu::pickBoundary(std::unique_ptr<ZelGeProfile>& profile, const ZelRmCString& selectionMessage,
                       const ZelRmCString& pointMessage, bool outerFallback, bool& usedOuterFallback) {
    ZelUiPrEntitySet objects(selectionMessage);
    objects.returnOnModeless = true;
    objects.setKeepPickfirst(true);
    if (const int result = objects.go(); result != PromptResult::Value)
        return result;

    std::vector<std::unique_ptr<XoGeCurve3d>> curves;
    if (!collectCurves(objects.selectedIds(), curves))
        return PromptResult::Cancelled;
    double gap = 0;
    // This is the host's gap tolerance for hatching, so outlines with small gaps are judged by the
    // user's own setting.
    getSysVar(L"HPGAPTOL", gap);
    ZelPointMonitorBoundaryDetect::Profiles boundaries = Zel::findLoops(flatten(curves), gap);
    if (boundaries.empty())
        return PromptResult::Cancelled;

    // Created before the point prompt, so that it exists while the user moves the cursor.
    ZelPointMonitorBoundaryDetect monitor(boundaries, outerFallback);
    ZelUiPrPoint inside(pointMessage);
    inside.returnOnModeless = true;
    if (const int result = inside.go(); result != PromptResult::Value)
        return result;
    // The prompt returns UCS coordinates, but the monitor is asked in world coordinates.
    const int picked = monitor.boundaryFor(Zel::ucsToWcs(inside.point()));
    if (picked == ZelPointMonitorBoundaryDetect::kNone)
        return PromptResult::Cancelled;
    // From here on, the result serves as an index, so kNone must have been ruled out. The profile
    // is moved out only after the last call to the monitor.
    profile = std::move(boundaries[static_cast<size_t>(picked)]);
    usedOuterFallback = picked == ZelPointMonitorBoundaryDetect::kOutline;
    return PromptResult::Value;
}
