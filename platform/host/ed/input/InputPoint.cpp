/*
 * Tells the monitors, reactors and filters of one document about the cursor and the prompts, and
 * finds the face under a point. runMonitors() hands a cursor position to the monitors and joins
 * their texts in m_tooltip, which stays until the next run. notifyContext() and askFilters() pass
 * a callback through the lists. findFace() lets the pick engine collect candidates and the
 * sub-selection filters choose among them.
 */
#include "host/ed/input/InputPoint.h"

#include "host/ap/Document.h"
#include "host/db/Opened.h"
#include "host/db/entities/Entity.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/ed/input/InputContext.h"
#include "host/gs/PickEngine.h"
#include "host/gs/ViewState.h"

XO_HOST_CLASS_BODY(XoEdInputPointMonitor, XoRxObject, nullptr, nullptr)
XO_HOST_CLASS_BODY(XoEdSubSelectFilter, XoRxObject, nullptr, nullptr)

namespace {

// Moves the point towards the eye until it lies in front of all the entities.
XoGePoint3d inFrontOf(const XoDbObjectIdArray& entities, const XoGePoint3d& point, const XoGeVector3d& toEye) {
    // The box starts as the point itself, so it is valid without entities, and an entity that
    // cannot be opened or measured is simply left out.
    XoDbExtents all(point, point);
    for (const XoDbObjectId id : entities) {
        const XoDbOpened<XoDbEntity> entity(id);
        if (XoDbExtents box; entity && entity->getGeomExtents(box) == Volo::ErrorStatus::Ok)
            all.addExt(box);
    }
    // Nothing in the box is farther from the point than the diagonal, and twice the diagonal
    // leaves a margin. A box of 3 by 4 by 0 has the diagonal 5 and moves the point by 10 times
    // toEye. Without entities the point stays where it is.
    return point + toEye * (2 * all.size().length());
}

}  // namespace

XoEdInputPointManager::XoEdInputPointManager(XoApDocument* document) : m_document(document) {}
XoEdInputPointManager::~XoEdInputPointManager() = default;

void XoEdInputPointManager::addPointMonitor(XoEdInputPointMonitor* monitor) {
    m_monitors.add(monitor);
}
void XoEdInputPointManager::removePointMonitor(XoEdInputPointMonitor* monitor) {
    m_monitors.remove(monitor);
}
void XoEdInputPointManager::addInputContextReactor(XoEdInputContextReactor* reactor) {
    m_contextReactors.add(reactor);
}
void XoEdInputPointManager::removeInputContextReactor(XoEdInputContextReactor* reactor) {
    m_contextReactors.remove(reactor);
}
void XoEdInputPointManager::addSelectionFilter(XoEdSSGetFilter* filter) {
    m_selectionFilters.add(filter);
}
void XoEdInputPointManager::removeSelectionFilter(XoEdSSGetFilter* filter) {
    m_selectionFilters.remove(filter);
}
void XoEdInputPointManager::addSubSelectFilter(XoEdSubSelectFilter* filter) {
    m_subSelectFilters.add(filter);
}

void XoEdInputPointManager::forcePicking(bool on) {
    // The count stops at 0, so that a surplus false cannot cancel a later true: false and then
    // true gives 1.
    m_forcedPicking = std::max(0, m_forcedPicking + (on ? 1 : -1));
}

void XoEdInputPointManager::runMonitors(const XoEdInputPoint& input) {
    m_tooltip.clear();
    // The whole list hears of the move before the first monitor gets the position.
    m_monitors.notify([](XoEdInputPointMonitor& monitor) { monitor.mouseHasMoved(); });
    m_monitors.notify([&](XoEdInputPointMonitor& monitor) {
        XoEdInputPointMonitorResult result;
        // The status is ignored: a monitor without a tooltip can return a failure.
        monitor.monitorInputPoint(input, result);
        const std::wstring& text = result.additionalTooltipString();
        if (!text.empty())
            m_tooltip += (m_tooltip.empty() ? L"" : L"\n") + text;
    });
}

void XoEdInputPointManager::notifyContext(const std::function<void(XoEdInputContextReactor&)>& notice) {
    m_contextReactors.notify(notice);
    // A filter can be in both lists. It was then notified with the reactors and is skipped here.
    m_selectionFilters.notify([&](XoEdSSGetFilter& filter) {
        if (!m_contextReactors.contains(&filter))
            notice(filter);
    });
}

void XoEdInputPointManager::askFilters(const std::function<void(XoEdSSGetFilter&)>& question) {
    m_selectionFilters.notify(question);
}

// All entities are tested with the same ray, so that a filter can compare their distances. A filter reports a hit only
// if it is the nearest so far, and the last hit therefore wins.
bool XoEdInputPointManager::findFace(const XoGePoint3d& worldPoint, XoDbFullSubentPath& face) {
    constexpr uint32_t kFaces = 0x80;
    const XoGeVector3d toEye = XoGsViewState::current(m_document->database()).viewDirection();
    const XoGsPickEngine engine(currentSpaceId(m_document->database()));
    XoDbObjectIdArray entities;
    // One object can give several hits. It is kept once, so that a filter tests it once.
    for (const XoGsHit& hit : engine.at(worldPoint, engine.pickAperture(), {.areas = true}))
        if (!entities.contains(hit.topEntity()))
            entities.append(hit.topEntity());
    const XoGePoint3d from = inFrontOf(entities, worldPoint, toEye);

    XoArray<XoDbFullSubentPath> paths;
    m_subSelectFilters.notify([&](XoEdSubSelectFilter& filter) {
        XoDbObjectId nearest;
        for (const XoDbObjectId id : entities) {
            const XoDbOpened<XoDbEntity> entity(id);
            if (entity && filter.servesClass(entity->isA()) && filter.hitTest(entity.get(), kFaces, from, -toEye))
                nearest = id;
        }
        // Without a hit, `nearest` is still null and the filter is not asked for paths.
        if (const XoDbOpened<XoDbEntity> entity(nearest); entity)
            filter.selectSubentities(entity.get(), from, -toEye, paths);
    });
    // The filters share one list, and distances are not compared between filters. `face` is
    // unchanged if the list stays empty.
    if (!paths.empty())
        face = paths.front();
    return !paths.empty();
}
