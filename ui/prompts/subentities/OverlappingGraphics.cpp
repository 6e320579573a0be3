/*
 * Follows the drawing of an entity and keeps the curve nearest to the pick ray. pushDisplayRep and
 * drawItem record what is being drawn before they hand over to the base class; lines and arcs that
 * arrive meanwhile go through test, which credits them to the innermost component. setPickRay has
 * to come before streaming. The hit and the counts are not reset between entities, so they add up
 * over several calls of streamEntity.
 */
#include "ui/prompts/subentities/OverlappingGraphics.h"

#include "base/display/DisplayItems.h"
#include "base/entity/DbEntity.h"
#include "host/db/Opened.h"
#include "util/ClassAnnouncement.h"

ZEL_CORE_CLASS_BODY(ZelStreamDisplayResolveOverlappingGraphics, ZelStreamVolo,
                    xorxMake<ZelStreamDisplayResolveOverlappingGraphics>)

int ZelOverlappingGraphicsDisplayCompInfoArray::addOrCount(XoDbObjectId owner, const ZelRmCString& name) {
    const auto found = std::find_if(m_infos.begin(), m_infos.end(),
                                    [&](const auto& info) { return info.owner == owner && info.name == name; });
    // Taken before emplace_back invalidates found. With three entries and no match, found is the
    // end and the index is 3, that of the entry added below.
    const int index = static_cast<int>(found - m_infos.begin());
    if (found != m_infos.end()) {
        ++found->drawCount;
        return index;
    }
    ZelOverlappingGraphicsDisplayCompInfo& added = m_infos.emplace_back();
    added.owner = owner;
    added.name = name;
    return index;
}

int32_t ZelOverlappingGraphicsDisplayCompInfoArray::drawCount(XoDbObjectId owner, const ZelRmCString& name) const {
    const auto found = std::find_if(m_infos.begin(), m_infos.end(),
                                    [&](const auto& info) { return info.owner == owner && info.name == name; });
    return found == m_infos.end() ? 0 : found->drawCount;
}

void ZelStreamDisplayResolveOverlappingGraphics::streamEntity(XoDbEntity* entity, bool) {
    ZelStreamVolo::streamEntity(entity, true);
}

void ZelStreamDisplayResolveOverlappingGraphics::drawItem(ZelDispItem* item) {
    if (!item)
        return;
    m_components.push_back({item->owner(), item->name(), m_itemCounts.empty() ? -1 : m_itemCounts.back()++});
    // Counted before the base class draws, so that a hit during the component's first drawing
    // reads 1, not 0.
    m_drawn.addOrCount(item->owner(), item->name());
    ZelStreamVolo::drawItem(item);
    m_components.pop_back();
}

void ZelStreamDisplayResolveOverlappingGraphics::pushDisplayRep(ZelDbDispRep* representation) {
    m_itemCounts.push_back(0);
    ZelStreamVolo::pushDisplayRep(representation);
}

void ZelStreamDisplayResolveOverlappingGraphics::popDisplayRep() {
    ZelStreamVolo::popDisplayRep();
    if (!m_itemCounts.empty())
        m_itemCounts.pop_back();
}

void ZelStreamDisplayResolveOverlappingGraphics::circularArc(const XoGeCircArc3d& arc) {
    test(arc);
}

int ZelStreamDisplayResolveOverlappingGraphics::lineSegment(const XoGePoint3d& start, const XoGePoint3d& end) {
    if (!start.isEqualTo(end))
        test(XoGeLineSeg3d(start, end));
    return 0;
}

void ZelStreamDisplayResolveOverlappingGraphics::test(const XoGeCurve3d& curve) {
    const double tolerance = XoGeContext::gTol.equalPoint;
    XoGePoint3d onCurve, onRay;
    curve.closestPoints(m_ray, onCurve, onRay);
    const double distance = onCurve.distanceTo(onRay), depth = m_ray.pointOnLine().distanceTo(onRay);
    const bool isAsNear = std::abs(distance - m_distance) <= tolerance;
    if (!isAsNear && distance > m_distance)
        return;
    // A curve as near as the hit counts even if it lies deeper and the next check drops it. A
    // nearer one starts again at 1.
    m_candidateCount = isAsNear ? m_candidateCount + 1 : 1;
    if (isAsNear && depth > m_depth + tolerance)
        return;
    // Unchanged for equally near curves, so that tolerances don't add up: with a tolerance of 0.1
    // and distances of 2, 2.08 and 2.16, the third is still compared with 2 and dropped.
    if (!isAsNear)
        m_distance = distance;
    m_depth = depth;
    m_hit = m_components.empty() ? Component() : m_components.back();
    if (const int32_t count = m_drawn.drawCount(m_hit.owner, m_hit.name); count > 0)
        m_hitDrawCount = count;
}
